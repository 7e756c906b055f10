#include "platform/host/database/entities/arc.h"

#include <cmath>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/pieces.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbArc, AcDbCurve, "ARC");

namespace {

enum Grip { kStartGrip, kEndGrip, kMiddleGrip };

}  // namespace

AcDbArc::AcDbArc(const AcGePoint3d& center, const AcGeVector3d& normal, double radius,
                 double startAngle, double endAngle)
    : AcDbCurve(normal),
      center_(center),
      radius_(radius),
      startAngle_(AcGe::normalizedAngle(startAngle)),
      endAngle_(AcGe::normalizedAngle(endAngle)) {}

AcDbArc::AcDbArc(const AcGeCircArc3d& arc) {
    setGeometry(arc);
}

double AcDbArc::sweep() const {
    return sweepBetween(startAngle(), endAngle_);
}

AcGeCircArc3d AcDbArc::geometry() const {
    return {center_, normal(), directionAt(0), radius_, startAngle_, startAngle_ + sweep()};
}

void AcDbArc::setGeometry(const AcGeCircArc3d& arc) {
    write(center_) = arc.center();
    radius_ = arc.radius();
    setNormal(arc.normal());
    const double turn = directionAt(0).angleTo(arc.refVec(), normal());
    startAngle_ = AcGe::normalizedAngle(turn + arc.startAng());
    endAngle_ = AcGe::normalizedAngle(turn + arc.endAng());
}

bool AcDbArc::worldDraw(AcGiWorldDraw& draw) {
    draw.geometry().circularArc(center_, radius_, normal(), directionAt(startAngle_), sweep());
    return true;
}

Acad::ErrorStatus AcDbArc::getTransformedCopy(const AcGeMatrix3d& matrix,
                                              std::unique_ptr<AcDbEntity>& copy) const {
    return copyRoundCurve(*this, Conic::of(geometry()), matrix, copy);
}

void AcDbArc::list() const {
    AcDbEntity::list();
    listValue("Centre", center_);
    listValue("Radius", radius_);
    listAngle("Start angle", startAngle_);
    listAngle("End angle", endAngle_);
}

Acad::ErrorStatus AcDbArc::transform(const AcGeMatrix3d& matrix) {
    const auto image = PlaneImage::of(normal(), matrix);
    if (!image || !image->keepsCircles) {
        return Acad::eCannotScaleNonUniformly;
    }
    center_.transformBy(matrix);
    radius_ *= image->scale;
    startAngle_ = image->angleOf(startAngle_);
    endAngle_ = image->angleOf(endAngle_);
    if (image->mirrored) {
        std::swap(startAngle_, endAngle_);
    }
    transformExtrusion(matrix, image->normal);
    return Acad::eOk;
}

AcDbArc::Points AcDbArc::snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const {
    return Conic::of(geometry()).snaps(mode, sight);
}

AcDbArc::Points AcDbArc::grips() const {
    const AcGeCircArc3d arc = geometry();
    return {arc.startPoint(), arc.endPoint(), arc.evalPoint(startAngle_ + sweep() / 2)};
}

Acad::ErrorStatus AcDbArc::moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) {
    Points points = grips();
    for (const Grip grip : {kStartGrip, kEndGrip, kMiddleGrip}) {
        if (indices.contains(grip)) {
            points[grip] += offset.orthoProject(normal());
        }
    }
    // While its middle is left alone, the arc keeps its angle.
    auto arc =
        indices.contains(kMiddleGrip)
            ? AcGeCircArc3d::through(points[kStartGrip], points[kMiddleGrip], points[kEndGrip])
            : AcGeCircArc3d::fromBulge(points[kStartGrip], points[kEndGrip], std::tan(sweep() / 4),
                                       normal());
    if (!arc) {
        return Acad::eDegenerateGeometry;
    }
    if (arc->normal().dotProduct(normal()) < 0) {
        arc = AcGeCircArc3d::through(points[kEndGrip], points[kMiddleGrip], points[kStartGrip]);
    }
    setGeometry(arc.value_or(geometry()));
    return Acad::eOk;
}

AcDbArc::Points AcDbArc::stretchPoints() const {
    return {startPoint(), endPoint()};
}

AcDbExtents AcDbArc::box() const {
    return extruded(Conic::of(geometry()).box());
}

void AcDbArc::file(FieldFiler& fields) {
    fields(center_, radius_, startAngle_, endAngle_);
    fileExtrusion(fields);
}

void AcDbArc::writeDxf(AcDbDxfFiler& filer) const {
    filer.writeSubclassMarker("AcDbCircle");
    filer.writePoint3d(10, worldToPlane() * center_);
    filer.writeDouble(40, radius_);
    writeExtrusion(filer);
    filer.writeSubclassMarker("AcDbArc");
    filer.writeAngle(50, startAngle_);
    filer.writeAngle(51, startAngle_ == endAngle_ ? endAngle_ + AcGe::kTwoPi : endAngle_);
}
