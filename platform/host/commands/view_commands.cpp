// What the current viewport looks at, and the user coordinate system.

#include "platform/host/barrier.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/tables/named_views.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/geometry/extents.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

// The direction points from what is seen towards the viewer, in world coordinates, and need not
// have unit length.
struct StandardView {
    std::string_view keyword;
    AcGeVector3d direction;
};

// The capitals are the part that has to be typed, which is why BOttom and BAck have two.
// changeView() uses these words both for its prompt and to find the direction, so a new row is all
// that another standard view needs.
constexpr StandardView kStandardViews[] = {
    {"Top", {0, 0, 1}},   {"BOttom", {0, 0, -1}}, {"Front", {0, -1, 0}},  {"BAck", {0, 1, 0}},
    {"Left", {-1, 0, 0}}, {"RIght", {1, 0, 0}},   {"SWiso", {-1, -1, 1}}, {"SEiso", {1, -1, 1}},
    {"NEiso", {1, 1, 1}}, {"NWiso", {-1, 1, 1}},
};

void show(const EditorView& view) {
    require(setCurrentView(view), "Cannot show that view");
}

// The result holds for the view that is current at the time of the call. Once another view is
// shown, the same world point may lie elsewhere on the display.
AcGePoint3d onDisplay(AcGePoint3d point) {
    acedTrans(point, CoordinateSystem::kWorld, CoordinateSystem::kDisplay, point);
    return point;
}

void zoomTo(const AcGePoint3d& centreOnDisplay, double height) {
    EditorView view = currentViewport().view;
    view.centre = centreOnDisplay.convert2d();
    // The width follows in proportion, so the picture keeps its shape: 20 by 10 with a new height
    // of 5 becomes 10 by 5. This has to come before the old height is overwritten.
    view.width *= height / view.height;
    view.height = height;
    show(view);
}

/// A box without width and height is only brought to the middle.
void zoomToFit(const AcDbExtents& boxOnDisplay) {
    const EditorView view = currentViewport().view;
    const AcGeVector3d size = boxOnDisplay.maxPoint() - boxOnDisplay.minPoint();
    // The height is the larger of the box's own and the one at which its width fits. In a view of
    // 20 by 10, a box 30 wide and 5 high needs 30 * 10 / 20 = 15, which wins over 5.
    const double height = std::max(size.y, size.x * view.height / view.width);
    zoomTo(boxOnDisplay.center(), height > 0 ? height : view.height);
}

void zoomToWindow(const AcGePoint3d& corner) {
    const AcGePoint3d opposite = askPoint("Opposite corner: ", &corner);
    zoomToFit({onDisplay(corner), onDisplay(opposite)});
}

void zoomToCentre() {
    const AcGePoint3d centre = askPoint("Centre point: ");
    zoomTo(onDisplay(centre), askPositiveReal("Height: ", currentViewport().view.height));
}

// Brings the extents of each entity in the current space into display coordinates and fits the
// view to their union. With nothing to measure, the view stays as it is.
void zoomToExtents() {
    // The extents of a module's entity may be found by drawing it.
    const UnaskedChange unasked(currentDrawing());
    const EditorViewport viewport = currentViewport();
    const AcGeMatrix3d toDisplay = viewport.view.displayToWorld().inverse();
    AcDbExtents all;
    for (const AcDbObjectId id :
         AcDbObjectPointer<AcDbBlockTableRecord>(viewport.space)->newIterator()) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        AcDbExtents box;
        // The call may run a module's code, so it goes through the barrier. An entity that cannot
        // be opened or gives no extents is passed over, and the others still count.
        if (entity && statusBehindBarrier(Callee::of(*entity), "getGeomExtents", [&] {
                          return entity->getGeomExtents(box);
                      }) == Acad::eOk) {
            // The box is turned and not the entity, so in an oblique view it can be larger than
            // what is drawn, and the picture then fits loosely.
            box.transformBy(toDisplay);
            all.addExt(box);
        }
    }
    if (!all.isEmpty()) {
        zoomToFit(all);
    }
}

// A point counts at once as the first corner of a window. An answer that is neither point nor
// keyword changes nothing.
void zoom() {
    const auto answer = askPointOrKeyword("Corner of the window [Window/Center/Extents/All]: ",
                                          "Window Center Extents All");
    if (const auto* corner = std::get_if<AcGePoint3d>(&answer)) {
        zoomToWindow(*corner);
    } else if (const auto* option = std::get_if<std::string>(&answer)) {
        if (*option == "Window") {
            zoomToWindow(askPoint("First corner: "));
        } else if (*option == "Center") {
            zoomToCentre();
        } else {
            // Extents and All both end here.
            zoomToExtents();
        }
    }
}

void pan() {
    const AcGePoint3d base = askPoint("Base point: ");
    const AcGePoint3d target = askPoint("Target point: ", &base);
    EditorView view = currentViewport().view;
    // The centre moves against the drag, so that the drawing moves with it. Going from x = 2 to x
    // = 5 on the display takes 3 from the centre, and the drawing shifts 3 to the right.
    view.centre -= (onDisplay(target) - onDisplay(base)).convert2d();
    show(view);
}

void refuseOnPaper() {
    if (currentViewport().number == kPaperViewportNumber) {
        failCommand("The paper is always seen from above.");
    }
}

/// What is in the middle of the picture stays there. The clips go: they belong to the old
/// direction, and no undo takes them away. `towardsRight` lies level in the picture; without it,
/// the world does.
void lookFrom(const AcGeVector3d& direction,
              const std::optional<AcGeVector3d>& towardsRight = std::nullopt) {
    refuseOnPaper();
    EditorView view = currentViewport().view;
    // This must be worked out with the old direction, twist and centre, before any of them
    // changes.
    const AcGePoint3d middle = view.displayToWorld() * AcGePoint3d(view.centre.x, view.centre.y, 0);
    view.direction = direction;
    view.twist = 0;
    if (towardsRight) {
        // With the twist at zero, this is how the vector would appear in the new view. If it
        // pointed straight up, the angle would be 90 degrees, and a twist of -90 degrees lays it
        // level.
        const AcGeVector3d onDisplay = view.displayToWorld().inverse() * *towardsRight;
        view.twist = -std::atan2(onDisplay.y, onDisplay.x);
    }
    view.frontClip = view.backClip = std::nullopt;
    // The conversion depends on direction and twist, so the centre is found only after both are
    // final.
    view.centre = (view.displayToWorld().inverse() * middle).convert2d();
    show(view);
}

/// Asks for a name, and has `fill` fill the record of that name, which may be a new one.
template <class Record, class Fill>
void saveByName(OptionalTable which, Fill fill) {
    const std::string name = askWord("Name to save under: ");
    if (name.empty()) {
        failCommand("A name is needed.");
    }
    const AcDbObjectId tableId = ensureOptionalTable(currentDrawing(), which);
    // A record of that name is overwritten without a question.
    if (const AcDbObjectId id = acdbSymbolId(tableId, name); !id.isNull()) {
        const AcDbObjectPointer<Record> record(id, AcDb::kForWrite);
        require(record.openStatus(), "Cannot save " + name);
        fill(*record);
        return;
    }
    const AcDbObjectPointer<AcDbSymbolTable> table(tableId, AcDb::kForWrite);
    const auto record = acdbNewObject<Record>();
    record->setName(name);
    // The record is named and filled before the table gets it, so the table never holds a
    // half-made one.
    fill(*record);
    require(table ? table->add(record.get()) : table.openStatus(), "Cannot save " + name);
}

// Answers the record opened for reading. Whatever keeps it from opening is reported as a missing
// name.
template <class Record>
AcDbObjectPointer<Record> askSaved(OptionalTable which, const std::string& what) {
    const std::string name = askWord("Name to restore: ");
    AcDbObjectPointer<Record> record(acdbSymbolId(optionalTableId(currentDrawing(), which), name));
    if (!record) {
        failCommand("There is no " + what + " named \"" + name + "\".");
    }
    return record;
}

void saveView() {
    saveByName<AcDbViewTableRecord>(OptionalTable::kView, [](AcDbViewTableRecord& record) {
        record.setView(currentViewport().view);
    });
}

/// A viewport of another shape shows the same height.
void restoreView() {
    // The record is open only for this statement; what remains is a copy of its view, which may be
    // changed freely.
    EditorView view = askSaved<AcDbViewTableRecord>(OptionalTable::kView, "view")->view();
    // The paper can only take a view from straight above without clips. Others are refused there
    // before anything is shown.
    if (!view.direction.isCodirectionalTo(AcGeVector3d::kZAxis) || view.frontClip ||
        view.backClip) {
        refuseOnPaper();
    }
    const EditorView present = currentViewport().view;
    // The present shape is applied to the saved height. If the viewport shows 30 by 15 and the
    // saved height is 10, the width becomes 30 * (10 / 15) = 20.
    view.width = present.width * (view.height / present.height);
    show(view);
}

void changeView() {
    std::string keywords = "Save Restore";
    for (const StandardView& standard : kStandardViews) {
        keywords += ' ' + std::string(standard.keyword);
    }
    const auto answer = askPointOrKeyword("Direction to the viewer [" + keywords + "]: ", keywords);
    const auto* keyword = std::get_if<std::string>(&answer);
    if (const auto* point = std::get_if<AcGePoint3d>(&answer)) {
        // The point is measured from the origin of the user coordinate system. With the origin at
        // (10,0,0), the point (10,0,5) gives (0,0,5), a look from above.
        lookFrom(*point - currentDrawing().ucsorg());
    } else if (keyword && *keyword == "Save") {
        saveView();
    } else if (keyword && *keyword == "Restore") {
        restoreView();
    } else if (keyword) {
        // The search result is used without a test. That relies on every keyword other than Save
        // and Restore coming from kStandardViews, so any further keyword needs its own branch
        // before this one.
        lookFrom(std::find_if(std::begin(kStandardViews), std::end(kStandardViews),
                              [&](const StandardView& each) { return each.keyword == *keyword; })
                     ->direction);
    }
}

/// The target comes into the middle of the picture.
void askTargetAndCamera(EditorView& view) {
    const AcGePoint3d target = askPoint("Target point: ");
    const AcGeVector3d towardsCamera = askPoint("Camera point: ", &target) - target;
    // This has to be tested before normal(), as a vector without length has no direction.
    if (towardsCamera.isZeroLength()) {
        failCommand("The camera stands on the target.");
    }
    view.target = target;
    view.direction = towardsCamera.normal();
    // Display coordinates start at the target, so a centre of zero is the target itself.
    view.centre = {};
    view.twist = 0;
}

// Back and Front each replace their own clip and leave the other; Off removes both.
void askClip(EditorView& view) {
    const std::string side = askKeyword("Clip [Back/Front/Off] <Off>: ", "Back Front Off", "Off");
    if (side == "Off") {
        view.frontClip = view.backClip = std::nullopt;
    } else {
        (side == "Back" ? view.backClip : view.frontClip) = askReal("Distance from the target: ");
    }
}

/// The view changes at the end, or not at all.
void dynamicView() {
    // What is selected would be shown while the view is dragged, and nothing is dragged here.
    askSelection(LockedLayers::kInclude);
    refuseOnPaper();
    const auto askOption = [] {
        return askKeyword("Option [POints/CLip/eXit] <eXit>: ", "POints CLip eXit", "eXit");
    };
    // The answers gather in this copy. POints replaces target, direction, centre and twist but
    // leaves the clips, so the two options can be given in either order.
    EditorView view = currentViewport().view;
    for (std::string option = askOption(); option != "eXit"; option = askOption()) {
        if (option == "POints") {
            askTargetAndCamera(view);
        } else {
            askClip(view);
        }
    }
    show(view);
}

// The coordinate system is stored first, whatever is current. The paper is tested before the
// follow setting because lookFrom() fails the command there.
void setUcs(const AcGePoint3d& origin, const AcGeVector3d& xAxis, const AcGeVector3d& yAxis) {
    require(currentDrawing().setUcs(origin, xAxis, yAxis), "Cannot set the UCS");
    if (currentViewport().number == kPaperViewportNumber) {
        printLine("These coordinates hold in the model. The paper keeps its own.");
    } else if (curDoc()->state().ucsFollows) {
        // The cross product is the Z axis of the new system, so this is its plan view with the X
        // axis level.
        lookFrom(xAxis.crossProduct(yAxis), xAxis);
    }
}

void askUcsByPoints() {
    const AcGePoint3d origin = askPoint("Origin: ");
    const AcGeVector3d x = (askPoint("Point on the X axis: ", &origin) - origin).normal();
    const AcGeVector3d inPlane = askPoint("Point on the side of positive Y: ", &origin) - origin;
    // Both vectors have unit length, so the test below depends on the angle between them and not
    // on how far apart the points are.
    const AcGeVector3d z = x.crossProduct(inPlane.normal());
    if (z.isZeroLength()) {
        failCommand("The three points lie on one line.");
    }
    // Y is made square to X within the plane of the points. For the origin (0,0,0), X through
    // (1,0,0) and a third point (3,4,0), Z is (0,0,1) and Y is (0,1,0), not the direction of the
    // third point.
    setUcs(origin, x, z.normal().crossProduct(x));
}

void saveUcs() {
    saveByName<AcDbUCSTableRecord>(OptionalTable::kUcs, [](AcDbUCSTableRecord& record) {
        const AcDbDatabase& drawing = currentDrawing();
        record.set(drawing.ucsorg(), drawing.ucsxdir(), drawing.ucsydir());
    });
}

void ucs() {
    const std::string option = askKeyword(
        "UCS [3point/World/Save/Restore] <World>: ", "3point World Save Restore", "World");
    if (option == "World") {
        setUcs(AcGePoint3d::kOrigin, AcGeVector3d::kXAxis, AcGeVector3d::kYAxis);
    } else if (option == "Save") {
        saveUcs();
    } else if (option == "Restore") {
        const auto saved = askSaved<AcDbUCSTableRecord>(OptionalTable::kUcs, "UCS");
        setUcs(saved->origin(), saved->xAxis(), saved->yAxis());
    } else {
        askUcsByPoints();
    }
}

/// The screen keeps nothing that could need it; reactors still hear of the command.
void redraw() {}

// The functions above are reached only through this table. The transparent commands can be given
// while another command is running; DVIEW, UCS and REGEN cannot.
const BuiltInCommands kCommands{
    {"ZOOM", zoom, BuiltInCommand::kTransparent},
    {"PAN", pan, BuiltInCommand::kTransparent},
    {"VIEW", changeView, BuiltInCommand::kTransparent},
    {"DVIEW", dynamicView},
    {"UCS", ucs},
    {"REDRAW", redraw, BuiltInCommand::kTransparent},
    {"REGEN", acedRegen},
};

}  // namespace
