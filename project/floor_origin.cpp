/*
 * Holds, files and draws the marker of a drawing's floor. `worldDraw` declines, so the host goes
 * on to `viewportDraw` for each viewport, and that calls `drawMarker`; `explode` runs the same
 * drawing with a world draw instead. The direction is stored and filed as given, and usable axes
 * are derived from it only while drawing. The DWG methods must read and write their fields in the
 * same order.
 */
#include "project/floor_origin.h"

#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/styles/draw_traits_table.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "gs/explode/explode.h"
#include "gs/output/auto_drawer.h"
#include "gs/output/floor_origin_arrow.h"
#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/records/line_kinds.h"
#include "project/foreign_objects.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNFloorOrigo, AcDbEntity, "ZIRNFLOORORIGO", "\"Korvex\"");

namespace {

constexpr double kCircleRadius = 200.0;
/// The floor's outline leaves this much free at the origin, for the arrows.
constexpr double kOutlineGap = 550.0;
constexpr double kUnitLengthTolerance = 0.001;

// Falls back to the world's x axis unless the direction has unit length and is not parallel to z.
// (0.6, 0.8, 0) has length 1 and is used; the initial (0, 0, 0) and (2, 0, 0) fail the length
// test. (0, 0, 1) would leave no y axis, because its cross product with z is zero.
AcGeVector3d drawnXAxis(const AcGeVector3d& direction) {
    const bool isUnit = std::abs(direction.length() - 1.0) < kUnitLengthTolerance;
    const bool isUpright = AcGeVector3d::kZAxis.crossProduct(direction).isZeroLength();
    return isUnit && !isUpright ? direction : AcGeVector3d::kXAxis;
}

// A viewport is asked for its own options. Without one, as when exploding, the general call
// supplies them.
bool showsFloorRectangle(AcGiViewportDraw* draw) {
    ViewportOptions options;
    if (draw) {
        const int number = draw->viewport().acadWindowId();
        findViewportOptions(ViewportKey::inActiveSpace(number, draw->viewportObjectId()), options,
                            true);
    } else {
        getViewportOptions(options);
    }
    return options.main.showFloorRectangle != 0;
}

void addFloorRectangle(GeometryDrawer& drawer, const AcGePoint3d& origin, const AcGeVector3d& x,
                       const AcGeVector3d& y) {
    const AcGeVector3d size = vyp_floorSize();
    // While no project is open the floor has no size.
    if (size.x == 0 && size.y == 0) {
        return;
    }
    const auto at = [&](double along, double across) { return origin + x * along + y * across; };
    // The line stays open at the origin. For a floor of 10000 by 8000 it runs from (550, 0) over
    // (10000, 0), (10000, 8000) and (0, 8000) to (0, 550), measured along the marker's axes.
    drawer.addPolyline(LineKind::kEntity, {at(kOutlineGap, 0), at(size.x, 0), at(size.x, size.y),
                                           at(0, size.y), at(0, kOutlineGap)});
}

}  // namespace

AcGePoint3d ZIRNFloorOrigo::position() const {
    assertReadEnabled();
    return position_;
}

AcGeVector3d ZIRNFloorOrigo::xDirection() const {
    assertReadEnabled();
    return xDirection_;
}

std::int16_t ZIRNFloorOrigo::floorId() const {
    assertReadEnabled();
    return floorId_;
}

ustr ZIRNFloorOrigo::layerName() const {
    return narrowToUstr(layer());
}

// Nothing is checked or normalized here; `drawnXAxis` copes with unusable values.
void ZIRNFloorOrigo::setXDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    xDirection_ = direction;
}

void ZIRNFloorOrigo::setPosition(const AcGePoint3d& position) {
    assertWriteEnabled();
    position_ = position;
}

void ZIRNFloorOrigo::setFloorId(std::int16_t floorId) {
    assertWriteEnabled();
    floorId_ = floorId;
}

bool ZIRNFloorOrigo::existsInModelSpace() {
    return !floorOriginId().isNull();
}

// Without a live project nothing is erased, since marker and project have to change together.
void ZIRNFloorOrigo::removeFromModelSpace() {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return;
    }
    if (const AcDbObjectPointer<ZIRNFloorOrigo> origin{floorOriginId(), AcDb::kForWrite,
                                                       /*openErased=*/false,
                                                       /*openOnLockedLayer=*/true}) {
        // The drawing number goes as well as the origin, but only if the marker could be opened.
        project->record().drawingNumber = 0;
        project->setFloorOrigin(AcGePoint3d::kOrigin);
        origin->erase();
    }
}

// The marker has a single point, which fills both places. The direction is the stored one, so it
// may be zero.
EntityPose ZIRNFloorOrigo::pose() const {
    assertReadEnabled();
    return {floorId_, position_, position_, xDirection_, AcGeVector3d::kZAxis};
}

void ZIRNFloorOrigo::fillDrawTraits(DrawTraitsTable& table) {
    table.setEntry(LineKind::kEntity, {}, linetypeId(), colorIndex(), lineWeight());
}

Acad::ErrorStatus ZIRNFloorOrigo::drawMarker(AcGiWorldDraw* worldDraw,
                                             AcGiViewportDraw* viewportDraw) const {
    if (!worldDraw && !viewportDraw) {
        return Acad::eNotApplicable;
    }
    const AcGeVector3d x = drawnXAxis(xDirection());
    const AcGeVector3d z = AcGeVector3d::kZAxis;
    // Normalized because a tilted x shortens the product: (0.6, 0, 0.8) gives (0, 0.6, 0), which
    // becomes (0, 1, 0).
    const AcGeVector3d y = z.crossProduct(x).normal();

    AutoDrawer scope(worldDraw, viewportDraw, this);
    GeometryDrawer& drawer = scope.drawer();
    drawer.addCircle(LineKind::kEntity, position_, kCircleRadius, z);
    // The first circle lies flat; this one stands upright, so that the marker also shows from the
    // side. Its normal is the world's x axis, not the marker's.
    drawer.addCircle(LineKind::kEntity, position_, kCircleRadius, AcGeVector3d::kXAxis);
    for (const AcGeVector3d& axis : {x, y, z}) {
        addFloorOriginArrowOutline(drawer, position_, axis, {});
    }
    if (showsFloorRectangle(viewportDraw)) {
        addFloorRectangle(drawer, position_, x, y);
    }
    return Acad::eOk;
}

bool ZIRNFloorOrigo::worldDraw(AcGiWorldDraw&) {
    // False makes the host call `viewportDraw`. With true it would not, and the floor outline
    // could not differ between viewports.
    return false;
}

void ZIRNFloorOrigo::viewportDraw(AcGiViewportDraw& draw) {
    assertReadEnabled();
    AcDbEntity::viewportDraw(draw);
    // A regeneration that the user has broken off draws no more.
    if (!draw.regenAbort()) {
        drawMarker(nullptr, &draw);
    }
}

Acad::ErrorStatus ZIRNFloorOrigo::getOsnapPoints(AcDb::OsnapMode mode, int, const AcGePoint3d&,
                                                 const AcGePoint3d&, const AcGeMatrix3d&,
                                                 AcGePoint3dArray& snapPoints,
                                                 AcDbIntArray&) const {
    // All these modes snap to the marker's position, even the nearest one. Other modes add no
    // point and still succeed.
    if (mode == AcDb::kOsModeMid || mode == AcDb::kOsModeCen || mode == AcDb::kOsModeIns ||
        mode == AcDb::kOsModeNear) {
        snapPoints.append(position());
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNFloorOrigo::explode(AcDbEntitySet& pieces) const {
    // The result can be ignored: with a world draw given, `drawMarker` does not answer
    // `eNotApplicable`.
    return explodeOwnEntity(*this, pieces,
                            [this](AcGiWorldDraw& draw) { drawMarker(&draw, nullptr); });
}

void ZIRNFloorOrigo::list() const {
    printMessage("              Layer       : %s\n", layerName());
    // A marker that is not in a database yet has no handle to show.
    if (!objectId().isNull()) {
        printMessage("              Handle      : %s\n", handle().ascii());
        printMessage("              Floor ID    : %hd\n", floorId_);
    }
    // A copy is converted to user coordinates for display; the direction is printed as stored.
    AcGePoint3d shown = position();
    wcsToUcs(shown);
    printMessage("              position, X=%9.4f  Y=%9.4f  Z=%9.4f\n", shown.x, shown.y, shown.z);
    printMessage("           X-direction, X=%9.4f  Y=%9.4f  Z=%9.4f\n\n", xDirection_.x,
                 xDirection_.y, xDirection_.z);
}

Acad::ErrorStatus ZIRNFloorOrigo::dwgInFields(AcDbDwgFiler& filer) {
    if (const Acad::ErrorStatus status = AcDbEntity::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    // The byte must be read although it is unused, or the position and all that follows would be
    // read from the wrong place.
    filer.readInt8(flag_);
    filer.readPoint3d(position_);
    filer.readVector3d(xDirection_);
    filer.readInt16(floorId_);
    // Single reads are not checked; a failed one shows in the filer's status.
    return staysProxyInOtherDrawing(*this) ? Acad::eMakeMeProxy : filer.filerStatus();
}

Acad::ErrorStatus ZIRNFloorOrigo::dwgOutFields(AcDbDwgFiler& filer) const {
    if (const Acad::ErrorStatus status = AcDbEntity::dwgOutFields(filer); status != Acad::eOk) {
        return status;
    }
    filer.writeInt8(flag_);
    filer.writePoint3d(position_);
    filer.writeVector3d(xDirection_);
    return filer.writeInt16(floorId_);
}

Acad::ErrorStatus ZIRNFloorOrigo::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    // The qualified name bypasses virtual dispatch, so an override in a derived class is not run.
    return ZIRNFloorOrigo::dwgOutFields(filer);
}

Acad::ErrorStatus ZIRNFloorOrigo::dxfInFields(AcDbDxfFiler& filer) {
    assertWriteEnabled();
    if (AcDbEntity::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(desc()->name())) {
        return filer.filerStatus();
    }
    DxfGroup group;
    Acad::ErrorStatus status = Acad::eOk;
    // A repeated position replaces the earlier one. Any other group is put back for the next
    // reader. Running out of items is the normal end; other failures become `eInvalidResBuf`.
    while ((status = filer.readItem(group)) == Acad::eOk) {
        if (group.code != AcDb::kDxfXCoord) {
            filer.pushBackItem();
            return Acad::eEndOfFile;
        }
        position_ = group.point;
    }
    return status == Acad::eEndOfFile ? status : Acad::eInvalidResBuf;
}

Acad::ErrorStatus ZIRNFloorOrigo::dxfOutFields(AcDbDxfFiler& filer) const {
    AcDbEntity::dxfOutFields(filer);
    // `dxfInFields` looks for this marker before it reads the position.
    filer.writeSubclassMarker(desc()->name());
    return filer.writePoint3d(AcDb::kDxfXCoord, position_);
}
