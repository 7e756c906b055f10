#include "platform/host/geometry/matrix.h"

#include <algorithm>
#include <cmath>

#include "platform/host/geometry/plane.h"

namespace {

/// The matrix that acts on vectors as `map` does and leaves `fixed` where it is.
template <class Map>
AcGeMatrix3d about(const AcGePoint3d& fixed, const Map& map) {
    AcGeMatrix3d matrix = AcGeMatrix3d::coordSystem(
        {}, map(AcGeVector3d::kXAxis), map(AcGeVector3d::kYAxis), map(AcGeVector3d::kZAxis));
    return matrix.setTranslation(fixed - matrix * fixed);
}

/// Makes quarter turns exact, so that what is turned by them stays on the grid.
double withoutRounding(double sineOrCosine) {
    constexpr double kRounding = 1e-15;
    return std::abs(sineOrCosine) < kRounding ? 0 : sineOrCosine;
}

}  // namespace

AcGeMatrix3d AcGeMatrix3d::translation(const AcGeVector3d& offset) {
    return AcGeMatrix3d().setTranslation(offset);
}

AcGeMatrix3d AcGeMatrix3d::rotation(double angle, const AcGeVector3d& axis,
                                    const AcGePoint3d& centre) {
    if (axis.length() == 0) {
        return {};
    }
    const AcGeVector3d n = axis.normal();
    const double sine = withoutRounding(std::sin(angle));
    const double cosine = withoutRounding(std::cos(angle));
    return about(centre, [&](const AcGeVector3d& v) {
        const AcGeVector3d along = n * n.dotProduct(v);
        return along + (v - along) * cosine + n.crossProduct(v) * sine;
    });
}

AcGeMatrix3d AcGeMatrix3d::scaling(double factor, const AcGePoint3d& centre) {
    return scaling(AcGeScale3d(factor), centre);
}

AcGeMatrix3d AcGeMatrix3d::scaling(const AcGeScale3d& factors, const AcGePoint3d& centre) {
    return about(centre, [&](const AcGeVector3d& v) {
        return AcGeVector3d(v.x * factors.sx, v.y * factors.sy, v.z * factors.sz);
    });
}

AcGeMatrix3d AcGeMatrix3d::mirroring(const AcGePlane& plane) {
    return mirroring(plane.pointOnPlane(), plane.normal());
}

AcGeMatrix3d AcGeMatrix3d::mirroring(const AcGePoint3d& pointOnPlane,
                                     const AcGeVector3d& planeNormal) {
    return about(pointOnPlane, [&](AcGeVector3d v) { return v.mirror(planeNormal); });
}

AcGeMatrix3d AcGeMatrix3d::projection(const AcGePlane& plane, const AcGeVector3d& direction) {
    return about(plane.pointOnPlane(),
                 [&](const AcGeVector3d& v) { return v.project(plane.normal(), direction); });
}

AcGeMatrix3d AcGeMatrix3d::coordSystem(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                                       const AcGeVector3d& yAxis, const AcGeVector3d& zAxis) {
    return {{{xAxis.x, yAxis.x, zAxis.x, origin.x},
             {xAxis.y, yAxis.y, zAxis.y, origin.y},
             {xAxis.z, yAxis.z, zAxis.z, origin.z},
             {0, 0, 0, 1}}};
}

AcGeMatrix3d AcGeMatrix3d::alignCoordSys(const AcGePoint3d& fromOrigin, const AcGeVector3d& fromX,
                                         const AcGeVector3d& fromY, const AcGeVector3d& fromZ,
                                         const AcGePoint3d& toOrigin, const AcGeVector3d& toX,
                                         const AcGeVector3d& toY, const AcGeVector3d& toZ) {
    return coordSystem(toOrigin, toX, toY, toZ) *
           coordSystem(fromOrigin, fromX, fromY, fromZ).inverse();
}

AcGeMatrix3d AcGeMatrix3d::planeToWorld(const AcGeVector3d& normal) {
    if (normal.length() == 0) {
        return {};
    }
    const AcGeVector3d z = normal.normal();
    const AcGeVector3d x = z.perpVector();
    return coordSystem({}, x, z.crossProduct(x), z);
}

AcGeMatrix3d AcGeMatrix3d::worldToPlane(const AcGeVector3d& normal) {
    return planeToWorld(normal).inverse();
}

AcGeMatrix3d& AcGeMatrix3d::setCoordSystem(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                                           const AcGeVector3d& yAxis, const AcGeVector3d& zAxis) {
    return *this = coordSystem(origin, xAxis, yAxis, zAxis);
}

AcGeMatrix3d& AcGeMatrix3d::setTranslation(const AcGeVector3d& offset) {
    return setCoordSystem(AcGePoint3d::kOrigin + offset, xAxis(), yAxis(), zAxis());
}

AcGeMatrix3d AcGeMatrix3d::operator*(const AcGeMatrix3d& first) const {
    return coordSystem(*this * first.origin(), *this * first.xAxis(), *this * first.yAxis(),
                       *this * first.zAxis());
}

AcGeMatrix3d AcGeMatrix3d::inverse() const {
    const double volume = det();
    if (volume == 0) {
        return {};
    }
    const AcGeVector3d a = yAxis().crossProduct(zAxis()) / volume;
    const AcGeVector3d b = zAxis().crossProduct(xAxis()) / volume;
    const AcGeVector3d c = xAxis().crossProduct(yAxis()) / volume;
    AcGeMatrix3d result = coordSystem({}, {a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z});
    return result.setTranslation(-(result * translation()));
}

double AcGeMatrix3d::det() const {
    return xAxis().dotProduct(yAxis().crossProduct(zAxis()));
}

double AcGeMatrix3d::scale() const {
    return std::max({xAxis().length(), yAxis().length(), zAxis().length()});
}

bool AcGeMatrix3d::isSingular(const AcGeTol& tol) const {
    return std::abs(det()) <=
           tol.equalVector() * xAxis().length() * yAxis().length() * zAxis().length();
}

bool AcGeMatrix3d::isEqualTo(const AcGeMatrix3d& other, const AcGeTol& tol) const {
    return origin().isEqualTo(other.origin(), tol) && xAxis().isEqualTo(other.xAxis(), tol) &&
           yAxis().isEqualTo(other.yAxis(), tol) && zAxis().isEqualTo(other.zAxis(), tol);
}

bool AcGeMatrix3d::isScaledOrtho(const AcGeTol& tol) const {
    return xAxis().isPerpendicularTo(yAxis(), tol) && yAxis().isPerpendicularTo(zAxis(), tol) &&
           zAxis().isPerpendicularTo(xAxis(), tol);
}

bool AcGeMatrix3d::isUniScaledOrtho(const AcGeTol& tol) const {
    const double shortest = std::min({xAxis().length(), yAxis().length(), zAxis().length()});
    return isScaledOrtho(tol) && scale() - shortest <= tol.equalVector() * scale();
}
