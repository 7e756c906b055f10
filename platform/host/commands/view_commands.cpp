// What the current viewport looks at, and the user coordinate system.

#include "platform/host/barrier.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/geometry/extents.h"

#include <algorithm>

namespace {

struct StandardView {
    std::string_view keyword;
    AcGeVector3d direction;
};

constexpr StandardView kStandardViews[] = {
    {"Top", {0, 0, 1}},   {"BOttom", {0, 0, -1}}, {"Front", {0, -1, 0}},  {"BAck", {0, 1, 0}},
    {"Left", {-1, 0, 0}}, {"Right", {1, 0, 0}},   {"SWiso", {-1, -1, 1}}, {"SEiso", {1, -1, 1}},
    {"NEiso", {1, 1, 1}}, {"NWiso", {-1, 1, 1}},
};

void show(const EditorView& view) {
    require(setCurrentView(view), "Cannot show that view");
}

AcGePoint3d onDisplay(AcGePoint3d point) {
    acedTrans(point, CoordinateSystem::kWorld, CoordinateSystem::kDisplay, point);
    return point;
}

void zoomTo(const AcGePoint3d& centreOnDisplay, double height) {
    EditorView view = currentViewport().view;
    view.centre = centreOnDisplay.convert2d();
    view.width *= height / view.height;
    view.height = height;
    show(view);
}

/// A box without width and height is only brought to the middle.
void zoomToFit(const AcDbExtents& boxOnDisplay) {
    const EditorView view = currentViewport().view;
    const AcGeVector3d size = boxOnDisplay.maxPoint() - boxOnDisplay.minPoint();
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

void zoomToExtents() {
    // The extents of a module's entity may be found by drawing it.
    const UndoHistory::Aside aside(currentDrawing().undoHistory());
    const EditorViewport viewport = currentViewport();
    const AcGeMatrix3d toDisplay = viewport.view.displayToWorld().inverse();
    AcDbExtents all;
    for (const AcDbObjectId id :
         AcDbObjectPointer<AcDbBlockTableRecord>(viewport.space)->newIterator()) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        AcDbExtents box;
        if (entity && statusBehindBarrier(Callee::of(*entity), "getGeomExtents", [&] {
                          return entity->getGeomExtents(box);
                      }) == Acad::eOk) {
            box.transformBy(toDisplay);
            all.addExt(box);
        }
    }
    if (!all.isEmpty()) {
        zoomToFit(all);
    }
}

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
            zoomToExtents();
        }
    }
}

void pan() {
    const AcGePoint3d base = askPoint("Base point: ");
    const AcGePoint3d target = askPoint("Target point: ", &base);
    EditorView view = currentViewport().view;
    view.centre -= (onDisplay(target) - onDisplay(base)).convert2d();
    show(view);
}

/// What is in the middle of the picture stays there.
void lookFrom(const AcGeVector3d& direction) {
    if (currentViewport().number == kPaperViewportNumber) {
        failCommand("The paper is always seen from above.");
    }
    EditorView view = currentViewport().view;
    const AcGePoint3d middle = view.displayToWorld() * AcGePoint3d(view.centre.x, view.centre.y, 0);
    view.direction = direction;
    view.twist = 0;
    view.centre = (view.displayToWorld().inverse() * middle).convert2d();
    show(view);
}

void viewDirection() {
    std::string keywords;
    for (const StandardView& standard : kStandardViews) {
        keywords += (keywords.empty() ? "" : " ") + std::string(standard.keyword);
    }
    const auto answer = askPointOrKeyword("Direction to the viewer [" + keywords + "]: ", keywords);
    if (const auto* point = std::get_if<AcGePoint3d>(&answer)) {
        lookFrom(*point - currentDrawing().ucsorg());
    } else if (const auto* keyword = std::get_if<std::string>(&answer)) {
        lookFrom(std::find_if(std::begin(kStandardViews), std::end(kStandardViews),
                              [&](const StandardView& each) { return each.keyword == *keyword; })
                     ->direction);
    }
}

void setUcs(const AcGePoint3d& origin, const AcGeVector3d& xAxis, const AcGeVector3d& yAxis) {
    require(currentDrawing().setUcs(origin, xAxis, yAxis), "Cannot set the UCS");
    if (curDoc()->state().ucsFollows && currentViewport().number != kPaperViewportNumber) {
        lookFrom(xAxis.crossProduct(yAxis));
    }
}

void ucs() {
    if (askKeyword("UCS [3point/World] <World>: ", "3point World", "World") == "World") {
        setUcs(AcGePoint3d::kOrigin, AcGeVector3d::kXAxis, AcGeVector3d::kYAxis);
        return;
    }
    const AcGePoint3d origin = askPoint("Origin: ");
    const AcGeVector3d x = (askPoint("Point on the X axis: ", &origin) - origin).normal();
    const AcGeVector3d inPlane = askPoint("Point on the side of positive Y: ", &origin) - origin;
    const AcGeVector3d z = x.crossProduct(inPlane.normal());
    if (z.isZeroLength()) {
        failCommand("The three points lie on one line.");
    }
    setUcs(origin, x, z.normal().crossProduct(x));
}

/// The screen keeps nothing that could need it; reactors still hear of the command.
void redraw() {}

const BuiltInCommands kCommands{
    {"ZOOM", zoom, BuiltInCommand::kTransparent},
    {"PAN", pan, BuiltInCommand::kTransparent},
    {"VIEW", viewDirection, BuiltInCommand::kTransparent},
    {"UCS", ucs},
    {"REDRAW", redraw, BuiltInCommand::kTransparent},
    {"REGEN", acedRegen},
};

}  // namespace
