#pragma once

// Plain geometry of polygons, as the cut needs it. An outline closes itself.

#include <optional>
#include <span>
#include <utility>

#include "platform/host/geometry/plane.h"

/// The point that lies `share` of the way from `a` to `b`. What the two have in common, such as a
/// height, it has exactly.
constexpr AcGePoint3d pointBetween(const AcGePoint3d& a, const AcGePoint3d& b, double share) {
    return a + (b - a) * share;
}

/// Positive when `point` lies to the left of the line from `a` to `b`; proportional to its
/// distance.
constexpr double leftOf(const AcGePoint2d& a, const AcGePoint2d& b, const AcGePoint2d& point) {
    return (b - a).crossProduct(point - a);
}

/// How often a ray from `point` along X crosses the outline: odd for a point inside. A corner that
/// lies on the ray counts as below it.
int countRayCrossings(std::span<const AcGePoint2d> outline, const AcGePoint2d& point);

inline bool encloses(std::span<const AcGePoint2d> outline, const AcGePoint2d& point) {
    return countRayCrossings(outline, point) % 2 == 1;
}

/// Positive for an outline that runs counter-clockwise.
double signedArea(std::span<const AcGePoint2d> outline);

/// As long as the area, and pointing to where the outline is seen counter-clockwise.
AcGeVector3d areaVector(std::span<const AcGePoint3d> outline);

/// The plane that fits the whole face. Of an outline that crosses itself and so bounds as much to
/// one side as to the other, that of its first two edges with a clear turn between them. Nothing
/// when all points lie on one line.
std::optional<AcGePlane> planeOfFace(std::span<const AcGePoint3d> points);

/// The height of a plane above a place. Nothing for an upright plane.
std::optional<double> heightAt(const AcGePlane& plane, const AcGePoint2d& place);

/// The ends of the line that an upright face is in plan. Nothing when one of its points, of which
/// it must have some, lies more than `tolerance` beside that line.
std::optional<std::pair<AcGePoint2d, AcGePoint2d>> planLineOf(std::span<const AcGePoint3d> points,
                                                              double tolerance);
