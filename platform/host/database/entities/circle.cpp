/*
 * Keeps a circle as a centre in world coordinates, a radius and the normal held by its base class.
 * Snaps, grips, the box and transformed copies are worked out on a temporary Conic built from
 * these three. A change in place is accepted only while the image is still a circle, and moveGrips
 * relies on the order in which grips returns its points.
 */
#include "platform/host/database/entities/circle.h"

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/pieces.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbCircle, AcDbCurve, "CIRCLE");

namespace {

constexpr int kCenterGrip = 0;

Conic conicOf(const AcDbCircle& circle) {
    return Conic::of(AcGeCircArc3d(circle.center(), circle.normal(), circle.radius()));
}

}  // namespace

AcDbCircle::AcDbCircle(const AcGePoint3d& center, const AcGeVector3d& normal, double radius)
    : AcDbCurve(normal), center_(center), radius_(radius) {}

Acad::ErrorStatus AcDbCircle::setRadius(double radius) {
    // Written as a negation so that NaN is refused along with zero and negative values.
    if (!(radius > 0)) {
        return Acad::eInvalidInput;
    }
    write(radius_) = radius;
    return Acad::eOk;
}

AcGePoint3d AcDbCircle::startPoint() const {
    return center() + directionAt(0) * radius_;
}

bool AcDbCircle::worldDraw(AcGiWorldDraw& draw) {
    draw.geometry().circle(center_, radius_, normal());
    return true;
}

Acad::ErrorStatus AcDbCircle::getTransformedCopy(const AcGeMatrix3d& matrix,
                                                 std::unique_ptr<AcDbEntity>& copy) const {
    return copyRoundCurve(*this, conicOf(*this), matrix, copy);
}

void AcDbCircle::list() const {
    AcDbEntity::list();
    listValue("Centre", center_);
    listValue("Radius", radius_);
}

Acad::ErrorStatus AcDbCircle::transform(const AcGeMatrix3d& matrix) {
    const auto image = PlaneImage::of(normal(), matrix);
    // Tested before a member changes, so a refused matrix leaves the circle as it was.
    if (!image || !image->keepsCircles) {
        return Acad::eCannotScaleNonUniformly;
    }
    center_.transformBy(matrix);
    radius_ *= image->scale;
    transformExtrusion(matrix, image->normal);
    return Acad::eOk;
}

AcDbCircle::Points AcDbCircle::snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const {
    return conicOf(*this).snaps(mode, sight);
}

AcDbCircle::Points AcDbCircle::grips() const {
    const Conic rim = conicOf(*this);
    // The centre must stay first, to match kCenterGrip.
    return {center_, center_ + rim.u, center_ + rim.v, center_ - rim.u, center_ - rim.v};
}

Acad::ErrorStatus AcDbCircle::moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) {
    if (indices.contains(kCenterGrip)) {
        center_ += offset;
        return Acad::eOk;
    }
    // Only the first index counts here. With the centre at the origin, normal z and a grip at (2,
    // 0, 0), an offset of (1, 0, 5) gives (3, 0, 5), which projects to (3, 0, 0): the new radius
    // is 3. A grip dropped on the centre gives 0, which setRadius refuses.
    return setRadius((grips()[indices.first()] + offset - center_).orthoProject(normal()).length());
}

AcDbCircle::Points AcDbCircle::stretchPoints() const {
    return {center_};
}

AcDbExtents AcDbCircle::box() const {
    return extruded(conicOf(*this).box());
}

void AcDbCircle::file(FieldFiler& fields) {
    fields(center_, radius_);
    fileExtrusion(fields);
}

void AcDbCircle::writeDxf(AcDbDxfFiler& filer) const {
    filer.writeSubclassMarker("AcDbCircle");
    // The file holds the centre in the coordinates of the circle's plane, not in those of the
    // world.
    filer.writePoint3d(10, worldToPlane() * center_);
    filer.writeDouble(40, radius_);
    writeExtrusion(filer);
}
