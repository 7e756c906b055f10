/*
 * Decides whether a curve comes near a run by taking the closest pair of points between the run's
 * axis and the curve. `isNear` compares their distance with the tolerance plus the wall's reach in
 * that direction, which each public test supplies for its own cross-section.
 */
#include "pathway/segment/proximity.h"

#include <cmath>

namespace {

/// How far beyond an end a point still counts as beside the run.
constexpr double kEndMargin = 0.5;

bool liesBeside(const AcGeLineSeg3d& axis, const AcGePoint3d& point) {
    // Measures how far the foot of the point overshoots the axis: 0 between the ends, 0.4 for a
    // foot that far past one.
    return axis.distanceTo(axis.line().closestPointTo(point)) <= kEndMargin;
}

/// `reachTowards` answers how far the wall lies from the axis along a unit vector.
template <class Reach>
bool isNear(const AcGeLineSeg3d& axis, const AcGeCurve3d& curve, double tolerance,
            Reach reachTowards) {
    const AcGeClosestPoints closest = axis.closestPointsTo(curve);
    // Near the axis itself the cross-section does not matter. With a positive tolerance this also
    // keeps touching curves, which give no direction, from the step below.
    if (closest.distance() < tolerance) {
        return true;
    }
    const AcGeVector3d towards = (closest.onOther - closest.onThis).normal();
    return liesBeside(axis, closest.onOther) &&
           closest.distance() < tolerance + reachTowards(towards);
}

}  // namespace

bool curveNearSegment(const AcGeLineSeg3d& axis, const AcGeCurve3d& curve, double tolerance,
                      SizeTriple size, const AcGeVector3d& up) {
    const AcGeVector3d side = axis.direction().crossProduct(up);
    return isNear(axis, curve, tolerance, [&](const AcGeVector3d& towards) {
        // For 400 by 200 this gives 200 sideways, 100 upwards, and about 212 at 45 degrees, where
        // the corner reaches farthest.
        return (std::abs(towards.dotProduct(side)) * size.first +
                std::abs(towards.dotProduct(up)) * size.second) /
               2;
    });
}

bool curveNearCircularSegment(const AcGeLineSeg3d& axis, const AcGeCurve3d& curve, double tolerance,
                              double diameter) {
    return isNear(axis, curve, tolerance, [diameter](const AcGeVector3d&) { return diameter / 2; });
}

bool curvesWithin(const AcGeCurve3d& first, const AcGeCurve3d& second, double distance) {
    return first.distanceTo(second) < distance;
}

double distanceToSegment(const AcGePoint3d& start, const AcGePoint3d& end, const AcGePoint3d& point,
                         AcGePoint3d& closest) {
    closest = AcGeLineSeg3d(start, end).closestPointTo(point);
    return closest.distanceTo(point);
}
