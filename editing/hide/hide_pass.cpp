/*
 * Works out which lines of each item lie behind other items in the current view, and stores the
 * result: in the project's hide model store for parts, in the view cache for section parts. The
 * pass goes over the items twice. The first round builds a cover from each item that can hide
 * others and puts the covers' boxes into a tree; the second cuts each item's lines by the covers
 * found near it. Covers and error flags share the index of their item, and the tree answers with
 * such indices.
 */
#include "editing/hide/hide_pass.h"

#include <algorithm>
#include <new>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "annotations/section/section_part.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/repair/relink.h"
#include "gs/filters/section_progress.h"
#include "gs/hide/hide_model_store.h"
#include "gs/output/model_helpers.h"
#include "parts/solid_body.h"
#include "pathway/accessory/accessory.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/box_tree.h"
#include "platform/libraries/qgeom/hiding.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/line_kinds.h"
#include "platform/records/part_types.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

constexpr int kHidingTitle = 30803;
/// A view within this angle of the plan counts as the plan.
constexpr double kPlanAngle = AcGe::toRadians(1);

/// The parts that may surround the ends of a part, and so do not hide what lies inside them.
struct Relatives {
    /// What it is joined to, carries or sits on. Where these cover it, its lines run on without a
    /// gap.
    std::unordered_set<AcDbObjectId> neighbours;
    /// What else its fittings join. The pipes of one manifold may cross, and then the lower one has
    /// its gaps.
    std::unordered_set<AcDbObjectId> beyondFittings;
};

/// The lines of one item, in world coordinates.
struct Body {
    GeometryModel lines;
    HiddenLineBlock settings;
    Relatives relatives = {};
    bool isCutPart = false;  ///< It shows a part of the product in a section.
};

// What an item hides others with. An item that hides nothing keeps a default one, whose empty box
// keeps it out of the tree.
struct Cover {
    ModelCover surfaces;
    bool isSingleLine = false;
    bool isCutPart = false;  ///< As for the body.
};

/// Those of the covers near a body, by their item's index.
struct NearbyCovers {
    // An index stands in one list at most, and the body's own in none.
    std::vector<std::uint32_t> neighbours;
    std::vector<std::uint32_t> otherRelatives;
    std::vector<std::uint32_t> strangers;
};

/// That of an accessory is its carrier's. Nothing when that is gone, and for other parts.
std::optional<int> systemTypeOf(const ZIRNPart& part) {
    if (const auto* accessory = ZIRNAccessory::cast(&part)) {
        const AcDbObjectPointer<ZIRNPathwayObject> carrier(accessory->hostId());
        return carrier ? std::optional(carrier->baseSystemType()) : std::nullopt;
    }
    // An empty answer makes isCover refuse the part, so it neither hides others nor gets hidden
    // lines.
    return ZIRNPathwayObject::cast(&part) ? std::optional(part.baseSystemType()) : std::nullopt;
}

Relatives relativesOf(const ZIRNPart& part) {
    if (const auto* accessory = ZIRNAccessory::cast(&part)) {
        return {{accessory->hostId()}, {}};
    }
    const auto* object = ZIRNPathwayObject::cast(&part);
    if (!object) {
        return {};
    }
    AcDbObjectIdArray joined = partsJoinedTo(*object);
    Relatives relatives;
    for (const AcDbObjectId id : joined) {
        if (const AcDbObjectPointer<ZIRNPathwayConnector> fitting(id); fitting) {
            const AcDbObjectIdArray others = partsJoinedTo(*fitting);
            // What a fitting joins may include the part itself or its direct neighbours. Neither
            // does harm: coversNear skips the body's own index and looks among the neighbours
            // first.
            relatives.beyondFittings.insert(others.begin(), others.end());
        }
    }
    // Comes after the loop, which looks for fittings among the joined parts only.
    object->getAttachedAccessories(joined);
    relatives.neighbours.insert(joined.begin(), joined.end());
    return relatives;
}

void transformModelElements(gm_model& model, const AcGeMatrix3d& matrix) {
    // With zero tolerance only an exact identity is skipped; the slightest shift is still applied.
    if (!matrix.isEqualTo(AcGeMatrix3d::kIdentity, AcGeTol(0))) {
        gm_transform(model, matrix);
    }
}

// Serves a single run for one viewport. It only views the caller's items, which must stay in place
// and in order until run returns, as every index refers to them.
class HidePass {
public:
    HidePass(ZIRNProject& project, std::span<const SectionDrawItem> items, HideReach reach,
             std::int64_t coversPerReference, int viewport, const ModelView& view)
        : project_(project),
          items_(items),
          reach_(reach),
          coversPerReference_(coversPerReference),
          viewport_(viewport),
          view_(view) {
        // Follows the main viewport just as runHidePass does for the viewport number, so options
        // and stored lines belong to the same viewport.
        getCurrentViewportOptions(options_, /*follow=*/true, &project);
    }

    /// False when the user has cancelled.
    bool run();

private:
    /// Calls `visit(index, entity)` for each item that opens; false after a cancel.
    template <class Visit>
    bool forEachItem(Visit visit);
    bool isCover(const AcDbEntity& entity) const;
    bool hasLinesToHide(const AcDbEntity& entity) const;
    bool isShownByBlock(const AcDbEntity& entity) const;

    za2optionstype displayOf(const ZIRNPart& part) const;
    HiddenLineBlock settingsFor(int systemType) const;
    Cover coverOf(const AcDbEntity& entity, const SectionDrawItem& item) const;
    std::vector<BoxTree::Entry> coverBoxes() const;

    void hidePart(const ZIRNPart& part, std::size_t index);
    void hideSectionPart(ZIRNSectionPart& part, std::size_t index);
    HideLevel cut(Body& body, std::size_t index);
    HideLevel cutByNeighbours(Body& body, std::span<const std::uint32_t> neighbours) const;
    NearbyCovers coversNear(const Body& body, std::size_t index, const AcDbExtents& box);

    bool isLeftOut(const SectionDrawItem& item) const;
    void countCovers(std::size_t index, std::span<const std::uint32_t> found);
    void leaveOut(std::int32_t group);

    ZIRNProject& project_;
    std::span<const SectionDrawItem> items_;
    HideReach reach_;
    std::int64_t coversPerReference_;
    int viewport_;
    ModelView view_;
    ViewportOptions options_;
    SectionProgress progress_{kHidingTitle};

    // One for each item.
    std::vector<Cover> covers_;
    std::vector<bool> hasThrown_;

    std::optional<BoxTree> coverTree_;
    /// By the group of an outermost reference.
    std::unordered_map<std::int32_t, std::int64_t> coversFound_;
};

bool HidePass::run() {
    covers_.resize(items_.size());
    hasThrown_.resize(items_.size());
    const auto prepareCover = [this](std::size_t index, AcDbEntity& entity) {
        if (isCover(entity)) {
            covers_[index] = coverOf(entity, items_[index]);
        }
    };
    // All covers must exist before the first cut, because a later item may hide an earlier one.
    if (!forEachItem(prepareCover)) {
        return false;
    }
    coverTree_.emplace(coverBoxes(), BoxTree::Axes::kXY);

    return forEachItem([this](std::size_t index, AcDbEntity& entity) {
        // Asked for each item anew, since a reference can be left out while this round is under
        // way.
        if (isLeftOut(items_[index]) || !hasLinesToHide(entity)) {
            return;
        }
        if (auto* sectionPart = ZIRNSectionPart::cast(&entity)) {
            hideSectionPart(*sectionPart, index);
        } else {
            // The cast succeeds: hasLinesToHide has called isCover, which accepts nothing but
            // section parts and parts.
            hidePart(*ZIRNPart::cast(&entity), index);
        }
    });
}

template <class Visit>
bool HidePass::forEachItem(Visit visit) {
    for (std::size_t index = 0; index < items_.size(); ++index) {
        if (progress_.step()) {
            return false;
        }
        try {
            const AcDbObjectPointer<AcDbEntity> entity(items_[index].objectId);
            // An item that threw in the first round is skipped in the second. It has no cover, so
            // it also hides nothing.
            if (entity && !hasThrown_[index]) {
                visit(index, *entity);
            }
        } catch (const std::bad_alloc&) {
            // Lack of memory is no fault of one part, so it ends the whole pass.
            throw;
        } catch (...) {
            // One damaged part must not cost the others their hidden lines.
            hasThrown_[index] = true;
        }
    }
    return true;
}

bool HidePass::isCover(const AcDbEntity& entity) const {
    // For a vertical one the view may be tilted by half a degree from straight down, but not by
    // two degrees.
    if (const auto* sectionPart = ZIRNSectionPart::cast(&entity)) {
        // It has one cache, and a vertical one is always drawn with that of the plan.
        return !sectionPart->isVertical() ||
               gm_angleToView(-AcGeVector3d::kZAxis, view_) <= kPlanAngle;
    }
    // The body of a custom device that a block shows is no more than a substitute.
    const auto* device = ZIRNPathwayDevice::cast(&entity);
    // Other devices shown by a block still hide what lies behind them; they only get no hidden
    // lines of their own.
    if (device && device->partType() == PartType::kCustom && isShownByBlock(*device)) {
        return false;
    }
    const auto* part = ZIRNPart::cast(&entity);
    return part && systemTypeOf(*part);
}

bool HidePass::hasLinesToHide(const AcDbEntity& entity) const {
    // What a block shows is lines of the host.
    return isCover(entity) && !isShownByBlock(entity);
}

bool HidePass::isShownByBlock(const AcDbEntity& entity) const {
    const auto* device = ZIRNPathwayDevice::cast(&entity);
    return device && !device->shownSymbolBlock(options_.main).isNull();
}

za2optionstype HidePass::displayOf(const ZIRNPart& part) const {
    // A copy, because the part may change the modes for itself and options_ serves every item.
    za2optionstype display = options_.main;
    part.chooseDisplayModes(display);
    return display;
}

HiddenLineBlock HidePass::settingsFor(int systemType) const {
    return Classify::systypeIsDuctwork(systemType) ? options_.ductHidden : options_.pipeHidden;
}

Cover HidePass::coverOf(const AcDbEntity& entity, const SectionDrawItem& item) const {
    GeometryModel surfaces;
    if (const auto* sectionPart = ZIRNSectionPart::cast(&entity)) {
        sectionPart->getHideModel(surfaces);
        return {.surfaces = {surfaces, view_}, .isCutPart = sectionPart->fromTav()};
    }
    const auto* part = ZIRNPart::cast(&entity);
    const za2optionstype display = displayOf(*part);
    // The part is built in the coordinates of its block, with the view turned to match, and then
    // moved into the world, where all covers are compared. For a reference inserted at x = 100 the
    // entry takes world 100 to block 0, and its inverse takes 0 back to 100.
    part->buildViewModel(surfaces, viewInBlock(view_, *item.transformEntry), display);
    transformModelElements(surfaces, item.transformEntry->inverse());
    return {{surfaces, view_}, display.presentation == Presentation::kSingleLine};
}

std::vector<BoxTree::Entry> HidePass::coverBoxes() const {
    std::vector<BoxTree::Entry> entries;
    for (std::uint32_t index = 0; index < covers_.size(); ++index) {
        // The index goes in with the box, because skipping empty ones makes positions in this list
        // differ from those of the items.
        if (const AcDbExtents& box = covers_[index].surfaces.box(); !box.isEmpty()) {
            entries.push_back({box, index});
        }
    }
    return entries;
}

void HidePass::hidePart(const ZIRNPart& part, std::size_t index) {
    za2optionstype display = displayOf(part);
    // A solid gets no hidden lines, yet coverOf has no such test, so it still hides others.
    if (display.presentation == Presentation::kSolid) {
        return;
    }
    display.bodyForHide = 1;
    const AcGeMatrix3d& worldToBlock = *items_[index].transformEntry;
    // The system type is present here, as isCover has already required it. Reading value() for an
    // unchecked part could throw.
    Body body{{}, settingsFor(systemTypeOf(part).value()), relativesOf(part)};
    part.buildBodyModel(body.lines, viewInBlock(view_, worldToBlock), display);
    transformModelElements(body.lines, worldToBlock.inverse());

    const HideLevel level = cut(body, index);
    // Nothing is stored for an untouched part, so lines from an earlier pass must have been
    // removed beforehand.
    if (level == HideLevel::kUntouched) {
        return;
    }
    // The empty model is still stored. It says that the part has vanished, whereas no model at all
    // would say that nothing covers it.
    if (level == HideLevel::kWholly && body.settings.lineKind == LineKind::kInvisible) {
        body.lines.clear();
    }
    // Back into block coordinates, since the store receives the lines together with the matrix of
    // the block.
    transformModelElements(body.lines, worldToBlock);
    if (part.database() != acdbWorkingDatabase()) {
        markBody(body.lines, part);
    }
    project_.hideModelStore().storeModel(&part, viewport_, view_.direction, body.lines,
                                         worldToBlock);
}

void HidePass::hideSectionPart(ZIRNSectionPart& part, std::size_t index) {
    za2optionstype display;
    part.fillDisplayRecord(display);
    if (display.presentation == Presentation::kSolid) {
        return;
    }
    GeometryModel model;
    part.copyModel(model);
    Body body{.settings = settingsFor(part.sourceCode()), .isCutPart = part.fromTav()};
    gm_project(body.lines, model, view_);

    const HideLevel level = cut(body, index);
    const bool isCovered = level != HideLevel::kUntouched;
    // When only some objects took part, finding no cover proves little, as one may lie outside the
    // selection, so the old cache stays. After a pass over all objects it is cleared below.
    if (!isCovered && reach_ != HideReach::kAllObjects) {
        return;
    }
    // The entity was opened for reading and is upgraded only now that something will change. If
    // that fails, the part keeps its old cache.
    if (!part.isWriteEnabled() && part.upgradeOpen() != Acad::eOk) {
        return;
    }
    if (!isCovered) {
        part.clearViewCache();
        return;
    }
    // A wholly covered part still counts as complete when its covered lines are drawn in the
    // hidden line kind, because then there is something to see.
    const bool isGone = level == HideLevel::kWholly && body.settings.lineKind != LineKind::kHidden;
    part.setViewCache(view_.direction, body.lines,
                      isGone ? OutlineState::kHidden : OutlineState::kComplete,
                      display.presentation);
}

HideLevel HidePass::cut(Body& body, std::size_t index) {
    HideTest test(body.lines, view_, body.settings);
    const NearbyCovers near = coversNear(body, index, test.box());
    const auto feed = [&](std::span<const std::uint32_t> covers, CoverBond bond) {
        // Stops at the first cover for which feed answers false. If that happens among the
        // strangers, the other relatives are not fed either.
        return std::ranges::all_of(
            covers, [&](std::uint32_t cover) { return test.feed(covers_[cover].surfaces, bond); });
    };
    if (feed(near.strangers, CoverBond::kNone)) {
        feed(near.otherRelatives, CoverBond::kJoined);
    }
    HideLevel level = test.finish();
    // The first test has finished by now, so the neighbours work on lines that are already cut.
    // When nothing is left in view they are not needed.
    if (level != HideLevel::kWholly && !near.neighbours.empty()) {
        // Keeps the stronger of both results, so neighbours that touch nothing cannot undo a cut
        // made by strangers. This relies on HideLevel rising from untouched to wholly.
        level = std::max(level, cutByNeighbours(body, near.neighbours));
    }
    if (level != HideLevel::kUntouched) {
        // Left until both tests are through, since each of them works on the lines of the body.
        gm_removeLineKind(body.lines, LineKind::kInvisible);
    }
    return level;
}

HideLevel HidePass::cutByNeighbours(Body& body, std::span<const std::uint32_t> neighbours) const {
    // A copy, because the callers read the body's own settings again after the cut.
    HiddenLineBlock withoutGap = body.settings;
    withoutGap.gap = 0;
    HideTest test(body.lines, view_, withoutGap);
    for (const std::uint32_t neighbour : neighbours) {
        // A thread hides nothing of what it is tied to.
        if (!covers_[neighbour].isSingleLine) {
            test.feed(covers_[neighbour].surfaces, CoverBond::kJoined);
        }
    }
    return test.finish();
}

NearbyCovers HidePass::coversNear(const Body& body, std::size_t index, const AcDbExtents& box) {
    NearbyCovers near;
    if (box.isEmpty()) {
        return near;
    }
    const std::vector<std::uint32_t> found = coverTree_->meeting(box);
    // Counting can leave out the body's own reference or that of a cover. Hence the checks after
    // it, for the body and for each cover, although run has already asked once.
    countCovers(index, found);
    if (isLeftOut(items_[index])) {
        return near;
    }
    for (const std::uint32_t other : found) {
        if (other == index || isLeftOut(items_[other])) {
            continue;
        }
        // In another reference of the same block, a neighbour is a stranger.
        const bool isBesideIt = items_[other].transformEntry == items_[index].transformEntry;
        const AcDbObjectId id = items_[other].objectId;
        // Neighbours are tested first, so a part that is also reached through a fitting counts as
        // a neighbour and makes no gap.
        if (isBesideIt && body.relatives.neighbours.contains(id)) {
            near.neighbours.push_back(other);
        } else if ((isBesideIt && body.relatives.beyondFittings.contains(id)) ||
                   (body.isCutPart && covers_[other].isCutPart)) {
            // Parts of a section do not know their neighbours. But no part lies inside a stranger.
            near.otherRelatives.push_back(other);
        } else {
            near.strangers.push_back(other);
        }
    }
    return near;
}

bool HidePass::isLeftOut(const SectionDrawItem& item) const {
    // Items without a group are never counted, so they are never left out.
    const auto found = coversFound_.find(item.group);
    return found != coversFound_.end() && found->second >= coversPerReference_;
}

/// For the reference of the body and for that of each cover, once where they are the same.
void HidePass::countCovers(std::size_t index, std::span<const std::uint32_t> found) {
    const auto count = [this](std::int32_t group) {
        // The equality makes leaveOut run once for each group: with a limit of 3 the third cover
        // triggers it, and the fourth finds the count already past it.
        if (group != SectionDrawItem::kNoGroup && ++coversFound_[group] == coversPerReference_) {
            leaveOut(group);
        }
    };
    const std::int32_t own = items_[index].group;
    // Say a body in group 1 finds itself, a cover in group 1 and one in group 2. Group 1 then
    // gains two, one for each cover, and group 2 gains one.
    for (const std::uint32_t other : found) {
        if (other != index) {
            count(own);
        }
        if (items_[other].group != own) {
            count(items_[other].group);
        }
    }
}

void HidePass::leaveOut(std::int32_t group) {
    // Always finds an item, because the group number was taken from one.
    const auto first = std::ranges::find(items_, group, &SectionDrawItem::group);
    printMessage("\n%s\n", formatText(TextId::kReferenceNestsTooMuch.text(),
                                      first->outermostId.handle().ascii()));
    for (std::size_t index = 0; index < items_.size(); ++index) {
        if (items_[index].group == group) {
            covers_[index] = {};
        }
    }
    // The tree still holds the boxes of the emptied covers and must be built anew. The list that
    // coversNear is working through is a vector of its own and outlasts this.
    coverTree_.emplace(coverBoxes(), BoxTree::Axes::kXY);
}

bool isFlatPicture(const SectionDrawItem& item) {
    const AcDbObjectPointer<ZIRNSectionPart> part(item.objectId);
    return part && part->isVertical();
}

/// Nothing when the current viewport has no direction that can be read.
std::optional<ModelView> viewFor(std::span<const SectionDrawItem> items) {
    ModelView view;
    // Vertical section parts are drawn with the cache of the plan, so when there is nothing else
    // the direction of the viewport does not matter. A single other item brings it back into play.
    if (std::ranges::all_of(items, isFlatPicture)) {
        setPlanView(view);
        return view;
    }
    AcGeVector3d towardsViewer;
    if (!currentViewDirection(towardsViewer, /*synchronise=*/true)) {
        return std::nullopt;
    }
    AcGeVector3d right;
    AcGeVector3d up;
    viewAxes(right, up);
    // The view looks away from the viewer, hence the sign: in plan (0, 0, 1) becomes (0, 0, -1),
    // the direction isCover compares with.
    return gm_makeView(-towardsViewer, up);
}

}  // namespace

HideResult runHidePass(ZIRNProject& project, std::span<const SectionDrawItem> items,
                       HideReach reach, std::int64_t coversPerReference) {
    // A missing record is created here, even if there turn out to be no items. Zero means that
    // there is none to store lines under.
    const int viewport = getCurrentViewportRecord(/*follow=*/true, /*create=*/true, &project);
    if (viewport == 0) {
        return HideResult::kFailed;
    }
    if (items.empty()) {
        return HideResult::kDone;
    }
    const std::optional<ModelView> view = viewFor(items);
    if (!view) {
        printText("\nCan not read viewdirection from AutoCAD.\n");
        return HideResult::kFailed;
    }
    HidePass pass(project, items, reach, coversPerReference, viewport, *view);
    // A cancel takes nothing back: items cut before it keep their new lines.
    return pass.run() ? HideResult::kDone : HideResult::kCancelled;
}
