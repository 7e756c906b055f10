/*
 * Implements a line segment as two end points plus the extrusion that it shares with other planar
 * entities. Drawing, snapping, grips and filing all start from these two points, and the middle is
 * computed whenever it is needed. The extrusion is transformed, filed and added to the box by
 * inherited helpers, which the methods here call alongside their own work.
 */
#include "platform/host/database/entities/line.h"

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbLine, AcDbCurve, "LINE");

namespace {

// The values are positions in the result of `grips`, so both must keep the same order.
enum Grip { kStartGrip, kEndGrip, kMiddleGrip };

}  // namespace

bool AcDbLine::worldDraw(AcGiWorldDraw& draw) {
    const AcGePoint3d ends[] = {start_, end_};
    const AcGeVector3d extrusion = normal();
    draw.geometry().polyline(ends, &extrusion);
    return true;
}

void AcDbLine::list() const {
    AcDbEntity::list();
    listValue("From", start_);
    listValue("To", end_);
    listValue("Length", start_.distanceTo(end_));
}

Acad::ErrorStatus AcDbLine::transform(const AcGeMatrix3d& matrix) {
    start_.transformBy(matrix);
    end_.transformBy(matrix);
    const AcGeVector3d extrusion = matrix * normal();
    // A matrix that flattens the extrusion direction leaves a zero vector, which has no direction
    // to normalize. The old normal is passed on instead.
    transformExtrusion(matrix, extrusion.isZeroLength() ? normal() : extrusion.normal());
    return Acad::eOk;
}

AcDbLine::Points AcDbLine::snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const {
    switch (mode) {
        case AcDb::kOsModeEnd:
            return {start_, end_};
        case AcDb::kOsModeMid:
            return {midpoint(start_, end_)};
        case AcDb::kOsModeNear:
            return {AcGeLineSeg3d(start_, end_).closestPointsTo(sight).onThis};
        default:
            return {};
    }
}

AcDbLine::Points AcDbLine::grips() const {
    return {start_, end_, midpoint(start_, end_)};
}

Acad::ErrorStatus AcDbLine::moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) {
    // The middle grip carries both ends. Each end moves at most once, even when all three grips
    // are selected.
    const bool whole = indices.contains(kMiddleGrip);
    if (whole || indices.contains(kStartGrip)) {
        start_ += offset;
    }
    if (whole || indices.contains(kEndGrip)) {
        end_ += offset;
    }
    return Acad::eOk;
}

AcDbLine::Points AcDbLine::stretchPoints() const {
    // The middle is left out because it follows from the ends.
    return {start_, end_};
}

AcDbExtents AcDbLine::box() const {
    return extruded({start_, end_});
}

void AcDbLine::file(FieldFiler& fields) {
    fields(start_, end_);
    fileExtrusion(fields);
}

void AcDbLine::writeDxf(AcDbDxfFiler& filer) const {
    filer.writeSubclassMarker("AcDbLine");
    filer.writePoint3d(10, start_);
    filer.writePoint3d(11, end_);
    writeExtrusion(filer);
}
