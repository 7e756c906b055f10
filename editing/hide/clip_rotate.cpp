/*
 * Cuts a vertical slice out of the model and shows it as an elevation in the current viewport, and
 * takes that back again. `run` asks for position and depth, selects what the slice touches while
 * the view is still a plan, hides the rest, saves view and UCS under names for this viewport, and
 * only then turns the view. `position_`, `direction_`, `halfWidth_` and `depth_` carry the slice
 * from step to step, so the order of calls matters. `unclip` finds the way back through the saved
 * names in the drawing, not through the object that made the slice.
 */
#include "editing/hide/clip_rotate.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <unordered_set>
#include <vector>

#include "annotations/flow_arrow.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/snap_angle.h"
#include "drawing/coordinates/view_transformation.h"
#include "drawing/database_queries.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/command_environment.h"
#include "editing/hide/clip_area_jig.h"
#include "editing/pick/object_searcher.h"
#include "editing/pick/search_area.h"
#include "editing/pick/search_context.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/polyline.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/tables/named_views.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/selection.h"
#include "platform/libraries/duc/dialogs.h"
#include "project/command_scope.h"
#include "project/floor_origin.h"
#include "project/viewports/viewport_options.h"
#include "store/unload_step.h"

namespace {

constexpr CommandScope::Checks kClipCommand{.keepDialogState = true,
                                            .allowWithoutFloorOrigin = true};

constexpr int kPositionPrompt = 32201;
constexpr int kObjectPrompt = 32202;
constexpr int kDepthPrompt = 32203;

constexpr double kUsualClipWidth = 8000;
constexpr double kLeastHalfWidth = 10;
constexpr double kSubstituteHalfWidth = 1000;
constexpr double kLeastDepth = 10;
/// What the elevation shows, in floor coordinates.
constexpr double kBottomLevel = 0;
constexpr double kTopLevel = 5000;
/// How far out the points lie that only tell the host a direction.
constexpr double kReach = 100;
/// The horizontal share of a direction below which it counts as upright.
constexpr double kUpright = 1e-4;
/// How far the axes of a level UCS, and of an upright one, may lean.
constexpr AcGeTol kLevel(1e-4);

/// The keywords of the first prompt, by their places.
enum Keyword { kObject = 1, kWidth = 2 };

/// As the user last chose it.
double clipWidth = kUsualClipWidth;
const UnloadStep forgetWidthAtUnload([] { clipWidth = kUsualClipWidth; });

// A width of 8000 gives 4000. A width of 16 would give 8, which is below the least of 10, so 1000
// is used instead.
double halfClipWidth() {
    return clipWidth / 2 >= kLeastHalfWidth ? clipWidth / 2 : kSubstituteHalfWidth;
}

/// How an entity lies.
struct Course {
    AcGeVector3d direction;
    std::optional<AcGePoint3d> position = {};
};

Course courseBetween(const AcGePoint3d& start, const AcGePoint3d& end) {
    return {end - start, midpoint(start, end)};
}

// Nothing for an entity of any other kind. The direction may have any length and slope;
// `fromEntity` brings it into plan.
std::optional<Course> courseOf(const AcDbEntity& entity) {
    if (const auto* part = ZIRNPart::cast(&entity)) {
        return Course{part->getReferenceDirection(), part->position()};
    }
    if (const auto* arrow = ZIRNFlowArrow::cast(&entity)) {
        return Course{arrow->getVector(), arrow->position()};
    }
    if (const auto* origin = ZIRNFloorOrigo::cast(&entity)) {
        return Course{origin->xDirection(), origin->position()};
    }
    // The first segment alone decides, however many follow. With fewer than two vertices there is
    // none, and the polyline counts as unknown.
    if (const auto* polyline = AcDbPolyline::cast(&entity); polyline && polyline->numVerts() > 1) {
        return courseBetween(polyline->pointAt(0), polyline->pointAt(1));
    }
    if (const auto* line = AcDbLine::cast(&entity)) {
        return courseBetween(line->startPoint(), line->endPoint());
    }
    // Without a position, so the slice stays at the picked point instead of moving to the
    // insertion point.
    if (const auto* reference = AcDbBlockReference::cast(&entity)) {
        return Course{reference->blockTransform().xAxis()};
    }
    return std::nullopt;
}

/// Entities on locked layers stay as they are.
void setVisibility(const AcDbObjectIdArray& ids, AcDb::Visibility visibility) {
    for (const AcDbObjectId id : ids) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        // Opened for reading first and upgraded only where something changes, which spares the
        // other entities a write. On a locked layer the upgrade fails, and the entity is passed
        // over.
        if (entity && entity->visibility() != visibility && entity->upgradeOpen() == Acad::eOk) {
            entity->setVisibility(visibility);
        }
    }
}

AcDbObjectIdArray modelSpaceIds() {
    AcDbObjectIdArray ids;
    collectModelSpaceIds(ids, nullptr);
    return ids;
}

void hideOutside(const AcDbObjectIdArray& inside) {
    const std::unordered_set<AcDbObjectId> kept(inside.begin(), inside.end());
    AcDbObjectIdArray outside = modelSpaceIds();
    std::erase_if(outside, [&](AcDbObjectId id) { return kept.contains(id); });
    setVisibility(outside, AcDb::kInvisible);
}

void showInside(const AcDbObjectIdArray& inside) {
    setVisibility(inside, AcDb::kVisible);
}

void showAll() {
    setVisibility(modelSpaceIds(), AcDb::kVisible);
}

constexpr std::string_view kSavedView = "ZIRN$CLIPVIEW$SAVE$";
constexpr std::string_view kSavedUcs = "ZIRN$CLIPUCS$SAVE$";

/// Under which a viewport record keeps what its viewport showed before the clip.
struct SavedNames {
    // The viewport's number makes the names differ, so several viewports can hold a slice at once:
    // for viewport 3 both names end in 3.
    explicit SavedNames(int viewport)
        : view(std::string(kSavedView) + std::to_string(viewport)),
          ucs(std::string(kSavedUcs) + std::to_string(viewport)) {}

    std::string view;
    std::string ucs;
};

void saveViewAndUcs() {
    const SavedNames names(getCurrentViewportRecord(/*follow=*/false, /*create=*/true));
    acedCommand("_.view", "_s", names.view, "_.ucs", "_s", names.ucs);
}

/// What the slices of all viewports have saved in that table.
std::vector<std::string> savedNames(OptionalTable table, std::string_view prefix) {
    std::vector<std::string> names;
    const AcDbObjectPointer<AcDbSymbolTable> records{
        optionalTableId(*acdbWorkingDatabase(), table)};
    // A drawing without this table gives an empty list.
    for (const AcDbObjectId id : records ? records->memberIds() : AcDbObjectIdArray()) {
        const AcDbObjectPointer<AcDbSymbolTableRecord> record{id};
        if (record && std::string_view(record->name()).starts_with(prefix)) {
            names.emplace_back(record->name());
        }
    }
    return names;
}

/// `command` restores what that table keeps. False when it keeps nothing of that name.
bool restoreAndErase(const std::string& command, OptionalTable table, const std::string& name) {
    const AcDbObjectId id = acdbSymbolId(optionalTableId(*acdbWorkingDatabase(), table), name);
    // Without this check the command would be given a name that it cannot find.
    if (id.isNull()) {
        return false;
    }
    // Restored before it is erased, as the command looks the record up by name.
    acedCommand(command, "_r", name);
    if (const AcDbObjectPointer<AcDbObject> record{id, AcDb::kForWrite}) {
        record->erase();
    }
    return true;
}

/// All tiles share one UCS, so the slice of another one may have left its upright UCS here. That
/// tile keeps what it has saved.
void leaveUcsOfOtherSlice() {
    const std::vector<std::string> saved = savedNames(OptionalTable::kUcs, kSavedUcs);
    // Inside a slice the Y axis of the UCS points up, see `lookIntoSlice`. A level UCS is the
    // user's own and is left alone.
    if (!saved.empty() &&
        currentViewTransformation().yAxis().isCodirectionalTo(AcGeVector3d::kZAxis, kLevel)) {
        acedCommand("_.ucs", "_r", saved.back());
    }
}

void restoreViewAndUcs() {
    const SavedNames names(getCurrentViewportRecord(/*follow=*/false, /*create=*/false));
    VariableHelper ucsFollow(u"UCSFOLLOW");
    // With UCSFOLLOW on, the host switches to a plan view at each change of UCS, so restoring the
    // UCS would throw away the view restored just before.
    ucsFollow.set(0);
    restoreAndErase("_.view", OptionalTable::kView, names.view);
    if (!restoreAndErase("_.ucs", OptionalTable::kUcs, names.ucs)) {
        leaveUcsOfOtherSlice();
    }
}

}  // namespace

ClipRotate::ClipRotate() : halfWidth_(halfClipWidth()) {}

void ClipRotate::run() {
    const std::optional<AcGePoint3d> end = pickPosition() ? pickArea() : std::nullopt;
    if (!end) {
        return;
    }
    // Must come before the area is collected and the camera is set, as both use `sight`, which
    // depends on the sign of `direction_`.
    orientDirection(*end);
    const AcDbObjectIdArray inside = collectInArea();
    hideOutside(inside);
    // Has to precede `lookIntoSlice`, which replaces both view and UCS.
    saveViewAndUcs();
    acedCommand("_.view", "_s", "temp_view");

    VariableHelper ucsFollow(u"UCSFOLLOW");
    ucsFollow.set(0);
    lookIntoSlice();
    zoomWindow();
    showInside(inside);
}

void ClipRotate::unclip() {
    // `showAll` keeps no account of what the slice has hidden: it makes all of model space
    // visible, apart from entities that cannot be opened for writing.
    restoreViewAndUcs();
    showAll();
}

// True once there is a place for the slice. A keyword changes the settings and the question is
// asked again; after `kObject` the next point must hit an entity, or the command ends.
bool ClipRotate::pickPosition() {
    ZIRNJig<ZIRNPathwaySegment> jig;
    jig.setPromptsFromText(kPositionPrompt);
    jig.hideDragEntity();

    bool wantsObject = false;
    int keyword = ZIRNAbstractJig::kNoKeyword;
    DragResult result;
    while ((result = jig.dragPoint(position_, keyword)) == DragResult::kKeyword) {
        if (keyword == kObject) {
            jig.showDragEntity();
            jig.setPromptsFromText(kObjectPrompt);
            wantsObject = true;
        } else if (keyword == kWidth) {
            duc_clipWidth(adsw_acadMainWnd(), clipWidth);
            halfWidth_ = halfClipWidth();
        }
    }
    if (result != DragResult::kPoint || !wantsObject) {
        return result == DragResult::kPoint;
    }
    // A slice at an object reaches equally far to both sides of it, rather than from the first
    // point to the second.
    centred_ = false;
    const AcDbObjectPointer<AcDbEntity> entity(findObjectAt(std::floor(jig.pickRadius())));
    // An entity without a usable direction is no failure: the slice keeps the picked point, and
    // its direction follows from the depth.
    if (entity) {
        fromEntity(*entity);
    }
    return static_cast<bool>(entity);
}

AcDbObjectId ClipRotate::findObjectAt(double radius) const {
    const CircleSearchArea area(position_, radius);
    const SearchContextPtr context = newUnfilteredSearchContext();
    ObjectSearcher searcher(area, *context);
    searcher.pick();
    return searcher.resultId();
}

void ClipRotate::fromEntity(const AcDbEntity& entity) {
    const std::optional<Course> course = courseOf(entity);
    if (!course) {
        return;
    }
    // Normalised before it is projected, so that the length is the horizontal share whatever the
    // size of the entity. (3, 0, 4) becomes (0.6, 0, 0.8) and then (0.6, 0, 0), which passes; a
    // riser gives 0 and leaves the direction open.
    const AcGeVector3d inPlan = course->direction.normal().orthoProject(AcGeVector3d::kZAxis);
    if (inPlan.length() > kUpright) {
        direction_ = inPlan.normal();
        position_ = course->position.value_or(position_);
        directionFixed_ = true;
    }
}

std::optional<AcGePoint3d> ClipRotate::pickArea() {
    std::optional<UndoableSnapAngleFromVector> snapAngle;
    if (directionFixed_) {
        // A copy, because the conversion works in place and `direction_` must stay in world
        // coordinates.
        AcGeVector3d along = direction_;
        snapAngle.emplace(currentViewTransformation().vectorToView(along));
    }
    ClipAreaJig jig(position_, directionFixed_ ? std::optional(direction_) : std::nullopt,
                    halfWidth_, centred_);
    jig.setPromptsFromText(kDepthPrompt);
    std::optional<AcGePoint3d> end = jig.askPoint();
    if (!end) {
        return std::nullopt;
    }

    // The jig may have slid the base point along the direction, so the position is taken from it
    // again. The end is then brought to the same level, to measure the depth in plan.
    position_ = jig.basePoint();
    end->z = position_.z;
    // `depth_` reaches to both sides of `position_`. With points 400 apart, a centred slice gets
    // its position halfway and a depth of 200; any other keeps its position and gets 400.
    if (centred_) {
        position_ = midpoint(position_, *end);
    }
    depth_ = position_.distanceTo(*end);
    if (!directionFixed_) {
        // Chosen so that `sight` already points to the end: for an end in Y this gives X, and
        // `sight` turns X into Y.
        direction_ = (*end - position_).crossProduct(AcGeVector3d::kZAxis).normal();
    }
    // Too thin a slice ends the command before anything is hidden. A centred one with points 18
    // apart has a depth of 9 and is refused.
    return depth_ >= kLeastDepth ? end : std::nullopt;
}

/// So that the camera looks from the position towards the end.
void ClipRotate::orientDirection(const AcGePoint3d& end) {
    if (sight().dotProduct(end - position_) < 0) {
        direction_.negate();
    }
}

AcGeVector3d ClipRotate::sight() const {
    return AcGeVector3d::kZAxis.crossProduct(direction_).normal();
}

AcDbObjectIdArray ClipRotate::collectInArea() const {
    const AcGeVector3d along = direction_ * halfWidth_;
    const AcGeVector3d across = sight() * depth_;
    // In order around the rectangle, since a selection polygon must not cross itself.
    std::vector<AcGePoint3d> corners{position_ + along + across, position_ + along - across,
                                     position_ - along - across, position_ - along + across};
    for (AcGePoint3d& corner : corners) {
        // The selection expects its points in the current UCS, not in world coordinates; the
        // conversion changes the corner itself.
        currentViewTransformation().pointToView(corner).z = 0;
    }
    AcDbObjectIdArray ids;
    // A crossing polygon also takes what the outline merely touches, so a pipe that runs through
    // the slice stays visible.
    acedSSGet("_CP", corners, nullptr, ids);
    return ids;
}

void ClipRotate::lookIntoSlice() const {
    // Back to the world UCS first, as the points given to the next two commands are world
    // coordinates.
    acedCommand("_.ucs", "_w");
    // The camera stands 100 depths back from the target, at 20000 for a depth of 200. The clipping
    // planes are measured from the target, positive towards the camera, so the visible slab is
    // twice `depth_` thick.
    acedCommand("_.dview", "", "_PO", position_, position_ - sight() * (depth_ * kReach), "_CL",
                "_B", -depth_, "_CL", "_F", depth_, "_X");
    // X runs along the slice and Y upwards, which makes Z point to the viewer. `zoomWindow` and
    // `leaveUcsOfOtherSlice` rely on this.
    acedCommand("_.ucs", "3", position_, position_ + direction_ * kReach,
                position_ + AcGeVector3d::kZAxis * kReach);
}

/// The UCS must stand in the slice.
void ClipRotate::zoomWindow() const {
    // The origin of the UCS lies at the position's level. With the floor's bottom at world level
    // 3000 and the position at 4000, the window reaches from -1000 to 4000.
    const double bottom = worldLevelOf(kBottomLevel) - position_.z;
    acedCommand("_.zoom", "_w", AcGePoint3d(-halfWidth_, bottom + kTopLevel - kBottomLevel, 0),
                AcGePoint3d(halfWidth_, bottom, 0));
}

bool isOnlySliceVisible() {
    // Invisible entities alone do not make a slice; without a saved view something else has hidden
    // them.
    if (savedNames(OptionalTable::kView, kSavedView).empty()) {
        return false;
    }
    // Another viewport's ZIRNUCLR shows all, and leaves this one its view.
    return std::ranges::any_of(modelSpaceIds(), [](AcDbObjectId id) {
        const AcDbObjectPointer<AcDbEntity> entity{id};
        return entity && entity->visibility() == AcDb::kInvisible;
    });
}

void clipViewCommand() {
    const CommandScope command(kClipCommand);
    if (!command) {
        return;
    }
    // Position and depth are picked in plan, so the UCS must be level. This also turns down a
    // second clip from within the upright UCS of a slice.
    if (!currentViewTransformation().zAxis().isCodirectionalTo(AcGeVector3d::kZAxis, kLevel)) {
        printMessage("%s", TextId::kInvalidViewDirection.text());
        return;
    }
    // Joins the many host commands and visibility changes into one undo step. It comes after the
    // checks, so a refused command leaves no group behind.
    const UndoGroup undoGroup;
    ClipRotate().run();
}

void unclipViewCommand() {
    if (const CommandScope command(kClipCommand); command) {
        const UndoGroup undoGroup;
        ClipRotate().unclip();
    }
}
