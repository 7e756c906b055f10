/*
 * Keeps one position with a normal and a thickness, and draws, lists, moves and files it. The
 * position is handled here, while the extrusion is left to the shared helpers of the planar base.
 */
#include "platform/host/database/entities/point.h"

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbPoint, AcDbEntity, "POINT");

bool AcDbPoint::worldDraw(AcGiWorldDraw& draw) {
    const AcGeVector3d extrusion = normal();
    // A polyline of a single vertex; the normal goes along to give the extrusion its direction.
    draw.geometry().polyline({&position_, 1}, &extrusion);
    return true;
}

void AcDbPoint::list() const {
    AcDbEntity::list();
    listValue("Position", position_);
}

Acad::ErrorStatus AcDbPoint::transform(const AcGeMatrix3d& matrix) {
    position_.transformBy(matrix);
    const AcGeVector3d extrusion = matrix * normal();
    // A matrix can flatten the normal to nothing, which has no direction to normalise, so the old
    // normal then stays.
    transformExtrusion(matrix, extrusion.isZeroLength() ? normal() : extrusion.normal());
    return Acad::eOk;
}

AcDbPoint::Points AcDbPoint::snaps(AcDb::OsnapMode mode, const AcGeLine3d&) const {
    return mode == AcDb::kOsModeNear ? grips() : Points{};
}

AcDbPoint::Points AcDbPoint::grips() const {
    return {position_};
}

AcDbExtents AcDbPoint::box() const {
    // Both corners coincide, so only the extrusion can give the box a size.
    return extruded({position_, position_});
}

void AcDbPoint::file(FieldFiler& fields) {
    fields(position_);
    fileExtrusion(fields);
}

void AcDbPoint::writeDxf(AcDbDxfFiler& filer) const {
    filer.writeSubclassMarker("AcDbPoint");
    filer.writePoint3d(10, position_);
    writeExtrusion(filer);
}
