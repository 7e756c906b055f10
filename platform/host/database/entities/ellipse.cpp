/*
 * Stores an ellipse or elliptical arc as a centre, a major axis, a ratio, a start parameter and a
 * sweep; the minor axis is derived from the normal. Most work is done on a Conic: conic builds one
 * from the fields, and setConic takes a changed one back. Callers in this class test flatImage
 * before setConic, because a flat shape has no usable axes.
 */
#include "platform/host/database/entities/ellipse.h"

#include <algorithm>
#include <cmath>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/pieces.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbEllipse, AcDbCurve, "ELLIPSE");

namespace {

constexpr int kCenterGrip = 0;
/// What a ratio may miss of 1 by rounding.
constexpr double kRound = 1e-9;

}  // namespace

AcDbEllipse::AcDbEllipse(const AcGePoint3d& center, const AcGeVector3d& normal,
                         const AcGeVector3d& majorAxis, double radiusRatio, double startParam,
                         double endParam)
    : center_(center) {
    // The major axis is first laid into the plane of the normal. The cross product needs no such
    // step, since a part along the normal adds nothing to it.
    const AcGeVector3d unitNormal = normal.normal();
    const Conic given{center, majorAxis.orthoProject(unitNormal),
                      unitNormal.crossProduct(majorAxis) * radiusRatio, startParam,
                      sweepBetween(startParam, endParam)};
    // Otherwise the fields keep their defaults, which is the state isNull reports.
    if (startParam != endParam && !given.flatImage()) {
        setConic(given);
    }
}

AcDbEllipse::AcDbEllipse(const Conic& conic) {
    setConic(conic);
}

Conic AcDbEllipse::conic() const {
    return {center_, majorAxis_, minorAxis(), startParam_, sweep_};
}

// Brings any pair of conjugate axes back to perpendicular ones before storing them. The conic must
// not be flat, as the length of u is a divisor.
void AcDbEllipse::setConic(const Conic& conic) {
    const Conic axes = conic.onPrincipalAxes();
    center_ = axes.center;
    majorAxis_ = axes.u;
    // Axes of length 4 and 2 give 0.5. The cap stops rounding from pushing the ratio of a circle
    // above 1.
    radiusRatio_ = std::min(1.0, axes.v.length() / axes.u.length());
    startParam_ = axes.isClosed() ? 0 : AcGe::normalizedAngle(axes.start);
    sweep_ = axes.sweep;
    // Taking the normal from u and v in this order makes minorAxis, which is normal × major ·
    // ratio, point along v again.
    setNormal(axes.u.normal().crossProduct(axes.v.normal()));
}

AcGeVector3d AcDbEllipse::minorAxis() const {
    return normal().crossProduct(majorAxis_) * radiusRatio_;
}

bool AcDbEllipse::isNull() const {
    return majorAxis().isZeroLength();
}

AcGePoint3d AcDbEllipse::startPoint() const {
    return conic().at(startParam());
}

AcGePoint3d AcDbEllipse::endPoint() const {
    return conic().at(endParam());
}

bool AcDbEllipse::worldDraw(AcGiWorldDraw& draw) {
    const Conic shape = conic();
    // A true ellipse is drawn as a polyline within the allowed deviation. A ratio within kRound of
    // 1 goes out as an exact circle or arc instead.
    if (radiusRatio_ < 1 - kRound) {
        draw.geometry().polyline(shape.outline(draw.deviation(DeviationType::kCurve, center_)));
    } else if (shape.isClosed()) {
        draw.geometry().circle(center_, majorAxis_.length(), normal());
    } else {
        draw.geometry().circularArc(center_, majorAxis_.length(), normal(),
                                    shape.at(startParam_) - center_, sweep_);
    }
    return true;
}

Acad::ErrorStatus AcDbEllipse::getTransformedCopy(const AcGeMatrix3d& matrix,
                                                  std::unique_ptr<AcDbEntity>& copy) const {
    return copyRoundCurve(*this, conic(), matrix, copy);
}

void AcDbEllipse::list() const {
    AcDbEntity::list();
    listValue("Centre", center_);
    listValue("Major radius", majorAxis_.length());
    listValue("Minor radius", minorAxis().length());
}

Acad::ErrorStatus AcDbEllipse::transform(const AcGeMatrix3d& matrix) {
    // Works on a copy, so a matrix that flattens the ellipse leaves it untouched. Uneven scaling
    // is fine, as setConic finds the new axes.
    const Conic image = conic().transformed(matrix);
    if (image.flatImage()) {
        return Acad::eDegenerateGeometry;
    }
    setConic(image);
    return Acad::eOk;
}

AcDbEllipse::Points AcDbEllipse::snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const {
    return conic().snaps(mode, sight);
}

AcDbEllipse::Points AcDbEllipse::grips() const {
    const AcGeVector3d minor = minorAxis();
    return {center_, center_ + majorAxis_, center_ + minor, center_ - majorAxis_, center_ - minor};
}

Acad::ErrorStatus AcDbEllipse::moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) {
    if (indices.contains(kCenterGrip)) {
        center_ += offset;
        return Acad::eOk;
    }
    Conic changed = conic();
    // Follows the order of grips: 1 and 3 are the ends of the major axis, 2 and 4 those of the
    // minor one.
    AcGeVector3d& axis = indices.first() % 2 == 1 ? changed.u : changed.v;
    const AcGeVector3d reach = grips()[indices.first()] + offset - center_;
    // Only the part of the drag along the axis counts. With u = (4, 0, 0), moving grip 1 by (1, 2,
    // 0) gives a reach of (5, 2, 0) and a new u of (5, 0, 0). The absolute value keeps the
    // direction of the axis when a grip is pulled past the centre or is the opposite end.
    axis = axis.normal() * std::abs(reach.dotProduct(axis.normal()));
    if (changed.flatImage()) {
        return Acad::eDegenerateGeometry;
    }
    setConic(changed);
    return Acad::eOk;
}

AcDbEllipse::Points AcDbEllipse::stretchPoints() const {
    return {center_};
}

AcDbExtents AcDbEllipse::box() const {
    return conic().box();
}

void AcDbEllipse::file(FieldFiler& fields) {
    fields(center_, majorAxis_, radiusRatio_, startParam_, sweep_);
    // Has an effect only when reading. NaN fails the comparisons too, so it is reported as damaged
    // data.
    fields.require(sweep_ > 0 && sweep_ <= 2 * AcGe::kTwoPi);
    fileExtrusion(fields);
}

void AcDbEllipse::writeDxf(AcDbDxfFiler& filer) const {
    if (isNull()) {
        filer.setFilerStatus(Acad::eInvalidResBuf);
        return;
    }
    filer.writeSubclassMarker("AcDbEllipse");
    filer.writePoint3d(10, center_);
    // A vector from the centre, not the position of the axis end.
    filer.writeVector3d(11, majorAxis_);
    writeExtrusion(filer);
    filer.writeDouble(40, radiusRatio_);
    filer.writeDouble(41, startParam_);
    filer.writeDouble(42, endParam());
}
