#include "platform/host/geometry/line.h"

#include "platform/host/geometry/internal/track.h"
#include "platform/host/geometry/matrix.h"

double AcGeLinearEnt3d::paramOf(const AcGePoint3d& point) const {
    const double lengthSqrd = span_.lengthSqrd();
    return lengthSqrd == 0 ? 0 : interval().clamp((point - first_).dotProduct(span_) / lengthSqrd);
}

AcGePoint3d AcGeLinearEnt3d::closestPointTo(const AcGePoint3d& point) const {
    const Track track(*this);
    const double distance = track.distanceOf(point);
    if (distance <= track.range.lower) {
        return first_;
    }
    return distance >= track.range.upper ? evalPoint(1) : track.at(distance);
}

bool AcGeLinearEnt3d::isParallelTo(const AcGeLinearEnt3d& other, const AcGeTol& tol) const {
    return span_.isParallelTo(other.span_, tol);
}

bool AcGeLinearEnt3d::isPerpendicularTo(const AcGeLinearEnt3d& other, const AcGeTol& tol) const {
    return span_.isPerpendicularTo(other.span_, tol);
}

std::optional<AcGePoint3d> AcGeLinearEnt3d::intersectWith(const AcGeLinearEnt3d& other,
                                                          const AcGeTol& tol) const {
    if (isParallelTo(other, tol)) {
        return std::nullopt;
    }
    const AcGeClosestPoints nearest = closestPointsOfLines(*this, other);
    if (nearest.distance() > slackAt(nearest.onThis, tol)) {
        return std::nullopt;
    }
    return nearest.onThis;
}

AcGeLine3d& AcGeLine3d::transformBy(const AcGeMatrix3d& matrix) {
    return *this = {matrix * pointOnLine(), matrix * span()};
}

AcGePoint3d AcGeLineSeg3d::evalPoint(double param) const {
    return param == 1 ? end_ : AcGeLinearEnt3d::evalPoint(param);
}

AcGeLineSeg3d& AcGeLineSeg3d::transformBy(const AcGeMatrix3d& matrix) {
    return *this = {matrix * startPoint(), matrix * end_};
}
