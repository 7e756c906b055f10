/*
 * Answers distance, nearest-point, intersection and transformation questions for an endless plane
 * and for a parallelogram lying in one. The parallelogram leaves the plane part to its own
 * `AcGePlane` and then decides what falls inside its rim. For that it is seen as the overlap of
 * two strips, one between each pair of opposite sides, and a point or line is tested against both.
 * Nearest points outside the rim are sought on the four sides instead. Distances along a normal
 * rely on it having unit length, which the constructors see to.
 */
#include "platform/host/geometry/plane.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/host/geometry/internal/track.h"
#include "platform/host/geometry/matrix.h"

namespace {

/// The room between two opposite sides of a parallelogram.
struct Strip {
    // Zero when the two sides are parallel, in which case the strip tells nothing about a point.
    AcGeVector3d across;  ///< A unit vector.
    AcGeInterval range;   ///< Measured along `across` from the world's origin.

    double offsetOf(const AcGePoint3d& point) const { return point.asVector().dotProduct(across); }

    bool holds(const AcGePoint3d& point, double slack) const {
        // Clamping gives the nearest offset inside the strip, so the difference is how far the
        // point lies outside. With a range from 2 to 5, an offset of 5.5 is out by 0.5 and one of
        // 3 by 0.
        const double offset = offsetOf(point);
        return std::abs(offset - range.clamp(offset)) <= slack;
    }
};

std::array<Strip, 2> stripsOf(const AcGeBoundedPlane& face) {
    const auto strip = [&](const AcGeVector3d& side, const AcGeVector3d& toOpposite) {
        // The part of the other side at right angles to `side` is the direction straight across.
        // For sides (4, 0, 0) and (2, 3, 0) from the origin, the first strip runs along (0, 1, 0)
        // from 0 to 3. As `across` leans towards `toOpposite`, the range never runs backwards.
        const AcGeVector3d across = toOpposite.normal().orthoProject(side).normal();
        const double start = face.pointOnPlane().asVector().dotProduct(across);
        return Strip{across, {start, start + toOpposite.dotProduct(across)}};
    };
    return {strip(face.uAxis(), face.vAxis()), strip(face.vAxis(), face.uAxis())};
}

/// For a point of the face's plane.
bool liesWithin(const AcGeBoundedPlane& face, const AcGePoint3d& point, double slack) {
    const auto [first, second] = stripsOf(face);
    // Without the test of the normal, a parallelogram with no area could accept points on the
    // strength of meaningless strips. The slack counts at right angles to each side, so a sharp
    // corner reaches out further than that.
    return face.normal().length() > 0 && first.holds(point, slack) && second.holds(point, slack);
}

std::array<AcGeLineSeg3d, 4> sidesOf(const AcGeBoundedPlane& face) {
    const AcGePoint3d& corner = face.pointOnPlane();
    const AcGeVector3d& u = face.uAxis();
    const AcGeVector3d& v = face.vAxis();
    // Two sides leave the corner, the other two start from the far ends of these.
    return {{{corner, u}, {corner, v}, {corner + v, u}, {corner + u, v}}};
}

}  // namespace

double AcGePlane::distanceTo(const AcGePoint3d& point) const {
    return std::abs(signedDistanceTo(point));
}

AcGePoint3d AcGePlane::closestPointTo(const AcGePoint3d& point) const {
    // Needs the unit normal. A zero normal gives back the point itself.
    return point - normal_ * signedDistanceTo(point);
}

bool AcGePlane::isOn(const AcGePoint3d& point, const AcGeTol& tol) const {
    return distanceTo(point) <= slackAt(point, tol);
}

bool AcGePlane::isParallelTo(const AcGePlane& other, const AcGeTol& tol) const {
    // Normals that point opposite ways count as parallel too; a zero normal is parallel to
    // nothing.
    return normal_.isParallelTo(other.normal_, tol);
}

std::optional<AcGePoint3d> AcGePlane::intersectWith(const AcGeLinearEnt3d& line,
                                                    const AcGeTol& tol) const {
    const Track track(line);
    const double approach = track.direction.dotProduct(normal_);
    // This also keeps the division below from a zero divisor, as with a plane whose normal is
    // zero.
    if (std::abs(approach) <= tol.equalVector()) {
        return std::nullopt;
    }
    // A step of 1 along the track changes the signed distance by `approach`. From a height of 6
    // with an approach of -0.5, the plane is reached at 12.
    const double distance = -signedDistanceTo(track.anchor) / approach;
    const double onLine = track.range.clamp(distance);
    const AcGePoint3d point = track.at(onLine);
    // A segment that stops short still counts if its end is on the plane within the tolerance. If
    // the track above ended at 10, that end would be at height 1 and there would be no common
    // point.
    if (onLine != distance && !isOn(point, tol)) {
        return std::nullopt;
    }
    return point;
}

std::optional<AcGeLine3d> AcGePlane::intersectWith(const AcGePlane& other,
                                                   const AcGeTol& tol) const {
    // Its length is the sine of the angle between the planes, hence near zero for parallel ones.
    const AcGeVector3d along = normal_.crossProduct(other.normal_);
    if (along.isZeroLength(tol)) {
        return std::nullopt;
    }
    // One of the two may be anchored at a height that stands for infinity.
    const AcGePoint3d& start =
        origin_.asVector().length() <= other.origin_.asVector().length() ? origin_ : other.origin_;
    // The step leads from `start` to the line at right angles to it, cancelling the signed
    // distances to both planes. For the XY plane and one through (5, 0, 0) with normal X, `along`
    // is Y, the distance to the other is -5 and the step is (5, 0, 0).
    const AcGeVector3d step =
        (normal_ * other.signedDistanceTo(start) - other.normal_ * signedDistanceTo(start))
            .crossProduct(along);
    return AcGeLine3d(start + step / along.lengthSqrd(), along.normal());
}

AcGePlane& AcGePlane::transformBy(const AcGeMatrix3d& matrix) {
    // Under uneven scaling a normal does not stay perpendicular if the matrix is applied to it.
    // Two directions within the plane are carried over instead, and their cross product gives the
    // new normal.
    const AcGeVector3d u = normal_.perpVector();
    const AcGeVector3d normal = (matrix * u).crossProduct(matrix * normal_.crossProduct(u));
    // A mirroring matrix turns the cross product round. Negating it keeps the normal on the side
    // where the points formerly in front of the plane have gone: with Z negated, the XY plane ends
    // up facing -Z.
    return *this = {matrix * origin_, matrix.det() < 0 ? -normal : normal};
}

// The plane is built from unit vectors, so that the lengths of the sides, which may differ
// enormously, have no part in its normal.
AcGeBoundedPlane::AcGeBoundedPlane(const AcGePoint3d& origin, const AcGeVector3d& u,
                                   const AcGeVector3d& v)
    : origin_(origin), u_(u), v_(v), plane_(origin, u.normal(), v.normal()) {}

AcGePoint3d AcGeBoundedPlane::closestPointTo(const AcGePoint3d& point) const {
    const AcGePoint3d foot = plane_.closestPointTo(point);
    // If the foot is outside, the nearest point must be on the rim. A parallelogram without area
    // also takes that way and still gets an answer from its sides.
    if (liesWithin(*this, foot, 0)) {
        return foot;
    }
    const auto distance = [&](const AcGeLineSeg3d& side) { return side.distanceTo(point); };
    return std::ranges::min(sidesOf(*this), {}, distance).closestPointTo(point);
}

double AcGeBoundedPlane::distanceTo(const AcGePoint3d& point) const {
    return closestPointTo(point).distanceTo(point);
}

AcGeClosestPoints AcGeBoundedPlane::closestPointsTo(const AcGeLinearEnt3d& line) const {
    // Tested first, since the candidates below are complete only when line and parallelogram do
    // not cross: the shortest gap then touches the rim or an end of the line.
    if (const std::optional<AcGePoint3d> crossing = intersectWith(line)) {
        return {*crossing, *crossing};
    }
    std::vector<AcGeClosestPoints> candidates;
    for (const AcGeLineSeg3d& side : sidesOf(*this)) {
        candidates.push_back(side.closestPointsTo(line));
    }
    // On an unbounded line these are just two more points. Their distances are true ones, so they
    // cannot spoil the minimum.
    for (const AcGePoint3d& end : {line.evalPoint(0), line.evalPoint(1)}) {
        candidates.push_back({closestPointTo(end), end});
    }
    return std::ranges::min(candidates, {}, &AcGeClosestPoints::distance);
}

bool AcGeBoundedPlane::isOn(const AcGePoint3d& point, const AcGeTol& tol) const {
    return distanceTo(point) <= slackAt(point, tol);
}

std::optional<AcGePoint3d> AcGeBoundedPlane::intersectWith(const AcGeLinearEnt3d& line,
                                                           const AcGeTol& tol) const {
    const std::optional<AcGePoint3d> point = plane_.intersectWith(line, tol);
    return point && liesWithin(*this, *point, slackAt(*point, tol)) ? point : std::nullopt;
}

std::optional<AcGeLineSeg3d> AcGeBoundedPlane::intersectWith(const AcGePlane& other,
                                                             const AcGeTol& tol) const {
    const std::optional<AcGeLine3d> line = plane_.intersectWith(other, tol);
    if (!line) {
        return std::nullopt;
    }
    // Starts as the whole line; each strip cuts away what lies outside it.
    Track track(*line);
    for (const Strip& strip : stripsOf(*this)) {
        const double approach = track.direction.dotProduct(strip.across);
        if (std::abs(approach) > tol.equalVector()) {
            const double entry = (strip.range.lower - strip.offsetOf(track.anchor)) / approach;
            const double exit = (strip.range.upper - strip.offsetOf(track.anchor)) / approach;
            // With a negative `approach` the line enters at the upper bound, so the two are
            // sorted. For a strip from 0 to 3, an offset of 1 and an approach of -0.5, they are 2
            // and -4, which leaves -4 to 2.
            track.range = {std::max(track.range.lower, std::min(entry, exit)),
                           std::min(track.range.upper, std::max(entry, exit))};
        } else if (!strip.holds(track.anchor, slackAt(track.anchor, tol))) {
            return std::nullopt;
        }
    }
    // A range within the point tolerance is a mere touch at a corner, and an unbounded one has no
    // ends to make a segment from.
    if (!track.range.isBounded() || track.range.length() <= tol.equalPoint()) {
        return std::nullopt;
    }
    return AcGeLineSeg3d(track.at(track.range.lower), track.at(track.range.upper));
}
