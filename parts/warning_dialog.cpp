/*
 * Shows the warning list and draws marks for the entries the user picks. showWarnings first gives
 * the library the drawing's coordinate systems, runs the dialog, prepares the garbage layer, and
 * then clears old marks before it draws new ones. markWarning filters each entry by drawing and
 * place, turns its place from floor to world coordinates and draws a cross with the warning's
 * lines. The line style is one shared object, read at each drawing.
 */
#include "parts/warning_dialog.h"

#include "drawing/appending.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/styles/layers.h"
#include "drawing/text/text_conversion.h"
#include "drawing/user/warning_cross.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/records/part_record.h"
#include "project/project.h"
#include "store/unload_step.h"

namespace {

/// From a warning to the corners of the window that shows it.
constexpr AcGeVector3d kZoomReach{3000, 3000, 3000};
/// That of a warning about no part, or about a drawing that has no number.
constexpr int kAnyDrawing = 0;

void tellLibraryOfDrawing() {
    FloorFrame floor;
    floor.setFromModelSpace(acdbWorkingDatabase());
    AcGeMatrix3d ucs;
    getUcsMatrix(ucs);
    warn_setCoordinateSystems(floor.floorToWorld(), ucs);
    if (const ZIRNProject* project = ZIRNProject::ofDatabase()) {
        warn_setFloorNumber(project->drawingNumber());
    }
}

/// In floor coordinates. The origin stands for none.
AcGePoint3d placeOf(const Warning& warning) {
    if (warning.position) {
        return *warning.position;
    }
    return warning.part ? AcGePoint3d(warning.part->position) : AcGePoint3d::kOrigin;
}

bool isInWorkingDrawing(const Warning& warning) {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    // A part whose floorId is 0 counts as any drawing: with drawing number 3, parts of 3 and 0
    // pass and one of 4 does not. Without a project nothing passes.
    const int drawing = warning.part ? warning.part->floorId : kAnyDrawing;
    return project && warning.drawing == acdbWorkingDatabase()->modelSpaceId() &&
           (drawing == kAnyDrawing || drawing == project->drawingNumber());
}

void zoomAround(const AcGePoint3d& point) {
    AcGePoint3d corner = point - kZoomReach;
    AcGePoint3d opposite = point + kZoomReach;
    // The command reads its points in user coordinates, so both corners are converted; around
    // (5000, 5000, 0) they start as (2000, 2000, -3000) and (8000, 8000, 3000).
    wcsToUcs(corner);
    wcsToUcs(opposite);
    acedCommand("_ZOOM", "_W", corner, opposite);
}

void drawLibraryLines() {
    drawPointPairs(warn_ownPoints());
}

void markEnabledWarnings() {
    for (int index = 0; index < warn_count(); ++index) {
        if (warn_isEnabled(index)) {
            markWarning(index, /*zoom=*/false);
        }
    }
}

}  // namespace

int showWarnings(int mode, bool noDialog) {
    tellLibraryOfDrawing();
    int chosen = -1;
    const int result = noDialog
                           ? WarningDialogResult::kClosed
                           : warn_showDialog(adsw_acadMainWnd(), mode == -1 ? 1 : mode, chosen);

    // The layer must exist and be unlocked before old marks are cleared and new ones drawn on it.
    createLayerIfMissing(kGarbageLayerName);
    unlockLayer(kGarbageLayerName);
    if (result & (WarningDialogResult::kMarkChosen | WarningDialogResult::kMarkAll)) {
        clearGarbageEntities();
        drawLibraryLines();
    }
    // When both bits are set, the chosen warning wins and the others stay unmarked.
    if (result & WarningDialogResult::kMarkChosen) {
        markWarning(chosen, /*zoom=*/true);
    } else if (result & WarningDialogResult::kMarkAll) {
        markEnabledWarnings();
    }
    return result;
}

void markWarning(int index, bool zoom) {
    const Warning* warning = warn_at(index);
    if (!warning || !isInWorkingDrawing(*warning)) {
        return;
    }
    const AcGePoint3d onFloor = placeOf(*warning);
    // Tested before the conversion, because the floor's origin may lie elsewhere in the world and
    // would no longer read as no place.
    if (onFloor.x == 0 && onFloor.y == 0 && onFloor.z == 0) {
        return;
    }
    const AcGePoint3d place = fromFloorPoint(onFloor);
    drawWarningCross(place);
    drawPointPairs(warning->points);
    if (zoom) {
        zoomAround(place);
    }
}

WarningMarkerStyle& warningMarkerStyle() {
    static WarningMarkerStyle style;
    return style;
}

const UnloadStep dropAtUnload([] { warningMarkerStyle() = {}; });

void drawPointPairs(std::span<const AcGePoint3d> points) {
    const WarningMarkerStyle& style = warningMarkerStyle();
    for (std::size_t end = 1; end < points.size(); end += 2) {
        const auto line = acdbNewObject<AcDbLine>(points[end - 1], points[end]);
        AcDbObjectId id;
        if (appendToModelSpace(id, line.get()) == Acad::eOk) {
            line->setColorIndex(style.colour);
            line->setLayer(wideToAstr(style.layer));
        }
    }
}
