/*
 * Measures outlines in plan and faces in space, and finds the plane or the plan line in which a
 * face lies. Each outline is taken as closed, so its first point need not be repeated. A face's
 * plane comes from its area vector, and only where that all but vanishes from the turns between
 * its edges. The side tests and the plan area rest on the sign of `leftOf`, and no function here
 * keeps any state.
 */
#include "gs/cut/outline.h"

#include <algorithm>
#include <cmath>

namespace {

// Shorter edges are skipped, since rounding has too much say in their direction.
constexpr double kShortestEdge = 0.001;
/// The sine from which two edges span a plane that rounding does not tilt.
constexpr double kClearTurn = 0.001;
/// A sine below this is rounding.
constexpr double kNoTurn = 1e-10;
/// What rounding leaves of no area, as a share of the square of the outline's reach.
constexpr double kNoArea = 1e-6;

std::optional<AcGePlane> planeOfArea(std::span<const AcGePoint3d> points) {
    double reach = 0;
    for (const AcGePoint3d& point : points) {
        reach = std::max(reach, point.distanceTo(points.front()));
    }
    const AcGeVector3d area = areaVector(points);
    // The limit grows with the outline: at a reach of 1000 the area must exceed 1. Written as a
    // negation, the test also turns away an area that is not a number, and an empty outline, for
    // which 0 > 0 fails.
    if (!(area.length() > kNoArea * reach * reach)) {
        return std::nullopt;
    }
    return AcGePlane(points.front(), area.normal());
}

std::optional<AcGePlane> planeOfFirstTurn(std::span<const AcGePoint3d> points) {
    std::optional<AcGeVector3d> firstDirection;
    AcGeVector3d normal;
    // The widest turn so far is kept and the search stops at the first clear one. A face with only
    // slight turns thus still gets a plane, from the best of them.
    for (size_t index = 1; index < points.size() && normal.length() < kClearTurn; ++index) {
        const AcGeVector3d edge = points[index] - points[index - 1];
        const double length = edge.length();
        if (length < kShortestEdge) {
            continue;
        }
        if (!firstDirection) {
            firstDirection = edge / length;
        }
        const AcGeVector3d turn = firstDirection->crossProduct(edge / length);
        if (turn.lengthSqrd() > normal.lengthSqrd()) {
            normal = turn;
        }
    }
    if (normal.length() <= kNoTurn) {
        return std::nullopt;
    }
    return AcGePlane(points.front(), normal / normal.length());
}

}  // namespace

int countRayCrossings(std::span<const AcGePoint2d> outline, const AcGePoint2d& point) {
    int crossings = 0;
    // `from` starts at the last corner, so the closing edge is tested first. An empty outline
    // wraps it round, but then the loop does not run.
    for (size_t from = outline.size() - 1, to = 0; to < outline.size(); from = to++) {
        const bool endsAbove = outline[to].y > point.y;
        // An edge counts when its ends lie on different sides of the ray's height and it passes at
        // greater X. From (5, 0) up to (5, 10), `leftOf` for the point (2, 3) is 30: left of a
        // rising edge, so it is crossed.
        if ((outline[from].y > point.y) != endsAbove &&
            (leftOf(outline[from], outline[to], point) > 0) == endsAbove) {
            ++crossings;
        }
    }
    return crossings;
}

double signedArea(std::span<const AcGePoint2d> outline) {
    double twice = 0;
    for (size_t index = 2; index < outline.size(); ++index) {
        // Triangles fan out from the first corner, and those of a hollow count negative. A square
        // of side 2 gives 4 + 4, halved to 4.
        twice += leftOf(outline[0], outline[index - 1], outline[index]);
    }
    return twice / 2;
}

AcGeVector3d areaVector(std::span<const AcGePoint3d> outline) {
    AcGeVector3d twice;
    for (size_t index = 2; index < outline.size(); ++index) {
        twice += (outline[index - 1] - outline[0]).crossProduct(outline[index] - outline[0]);
    }
    return twice / 2;
}

std::optional<AcGePlane> planeOfFace(std::span<const AcGePoint3d> points) {
    const std::optional<AcGePlane> plane = planeOfArea(points);
    return plane ? plane : planeOfFirstTurn(points);
}

std::optional<double> heightAt(const AcGePlane& plane, const AcGePoint2d& place) {
    const AcGeVector3d& normal = plane.normal();
    if (std::abs(normal.z) <= kNoTurn) {
        return std::nullopt;
    }
    const AcGePoint3d& origin = plane.pointOnPlane();
    return origin.z - normal.convert2d().dotProduct(place - origin.convert2d()) / normal.z;
}

std::optional<std::pair<AcGePoint2d, AcGePoint2d>> planLineOf(std::span<const AcGePoint3d> points,
                                                              double tolerance) {
    const auto farthestFrom = [&](const AcGePoint2d& place) {
        const auto distance = [&](const AcGePoint3d& point) {
            return (point.convert2d() - place).lengthSqrd();
        };
        return std::ranges::max(points, {}, distance).convert2d();
    };
    const AcGePoint2d from = farthestFrom(points.front().convert2d());
    const AcGePoint2d to = farthestFrom(from);
    // `leftOf` is the distance times the length of the line, so the tolerance is scaled by that
    // length too. Points that all share one place in plan pass with 0 <= 0 and give two equal
    // ends.
    const double onLine = tolerance * from.distanceTo(to);
    const bool isUpright = std::ranges::all_of(points, [&](const AcGePoint3d& point) {
        return std::abs(leftOf(from, to, point.convert2d())) <= onLine;
    });
    return isUpright ? std::optional(std::pair(from, to)) : std::nullopt;
}
