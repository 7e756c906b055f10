/*
 * Works out directions and frames for things that run along an axis, and measures segments against
 * an outline. The one-argument gm_perpendicular sets the zero direction that both rotation
 * functions count from, and the two-argument one falls back on it, as gm_frame does through that.
 * A change to its choice of up therefore shifts the meaning of every angle measured here.
 */
#include "platform/libraries/qgeom/directions.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/host/geometry/angle.h"

namespace {

constexpr double kNearlyVertical = AcGe::toRadians(1);
/// Of a unit vector: less than this is rounding.
constexpr double kNoise = 1e-9;

// Counts the walls crossed by a ray towards positive x; an odd count means inside. For (5, 5) in a
// square from 0 to 10, only the wall at x = 10 counts.
bool isInside(const AcGePoint2d& point, std::span<const AcGePoint2d> outline) {
    bool inside = false;
    for (size_t index = 0; index < outline.size(); ++index) {
        const AcGePoint2d& a = outline[index];
        const AcGePoint2d& b = outline[(index + 1) % outline.size()];
        // One strict and one loose bound: a corner shared by two walls isn't counted twice as the
        // ray passes through, and a level wall is skipped, which keeps the division from dividing
        // by zero.
        if ((a.y > point.y) != (b.y > point.y) &&
            point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y)) {
            inside = !inside;
        }
    }
    return inside;
}

}  // namespace

bool gm_isParallel(const AcGeVector3d& a, const AcGeVector3d& b, double tolerance) {
    if (a.isZeroLength() || b.isZeroLength()) {
        return false;
    }
    // The arctangent needs no unit vectors and stays accurate for tiny angles, where an arccosine
    // would lose digits. The absolute value folds opposite senses together.
    return std::atan2(a.crossProduct(b).length(), std::abs(a.dotProduct(b))) <= tolerance;
}

AcGeVector3d gm_perpendicular(const AcGeVector3d& axis) {
    const AcGeVector3d along = axis.normal();
    // Close to the vertical hardly anything of Z is left across the axis, and its direction would
    // swing with the smallest tilt.
    const AcGeVector3d world = gm_isParallel(along, AcGeVector3d::kZAxis, kNearlyVertical)
                                   ? AcGeVector3d::kYAxis
                                   : AcGeVector3d::kZAxis;
    // The axis enters twice, so its sign cancels out: a run and its reverse get the same up.
    const AcGeVector3d up = (world - along * world.dotProduct(along)).normal();
    // Only the Y case can dip: an axis of (0, 0.01, 1) gives about (0, 1, -0.01), which is turned
    // over. The noise limit keeps rounding from flipping the result for an upright axis.
    return up.z < -kNoise ? -up : up;
}

AcGeVector3d gm_perpendicular(const AcGeVector3d& axis, const AcGeVector3d& wanted) {
    const AcGeVector3d along = axis.normal();
    const AcGeVector3d unit = wanted.normal();
    const AcGeVector3d across = unit - along * unit.dotProduct(along);
    // Both vectors are of unit length here, so the limit is in effect an angle of a millionth of a
    // radian between the two lines.
    return across.length() > 1e-6 ? across.normal() : gm_perpendicular(axis);
}

double gm_rotationAngleAboutAxis(const AcGeVector3d& axis, const AcGeVector3d& reference) {
    const AcGeVector3d zero = gm_perpendicular(axis);
    // `zero` and `quarter` span the plane across the axis. For an axis along X they are Z and -Y,
    // so a reference of -Y measures π/2 and one of Y measures 3π/2.
    const AcGeVector3d quarter = axis.normal().crossProduct(zero);
    const AcGeVector3d across = gm_perpendicular(axis, reference);
    const double angle = std::atan2(across.dotProduct(quarter), across.dotProduct(zero));
    // Rounding must not turn no rotation into a whole one.
    return std::abs(angle) < kNoise ? 0 : AcGe::normalizedAngle(angle);
}

AcGeVector3d gm_rotationVectorAboutAxis(const AcGeVector3d& axis, double angle) {
    const AcGeVector3d zero = gm_perpendicular(axis);
    // Uses the same zero and quarter directions as gm_rotationAngleAboutAxis; the two have to
    // change together, or an angle won't lead back to its vector.
    return zero * std::cos(angle) + axis.normal().crossProduct(zero) * std::sin(angle);
}

AcGePoint3d gm_projectOntoLine(const AcGePoint3d& point, const AcGePoint3d& origin,
                               const AcGeVector3d& direction) {
    const AcGeVector3d along = direction.normal();
    // The line has no ends, so the result may lie behind `origin`.
    return origin + along * (point - origin).dotProduct(along);
}

AcGeMatrix3d gm_frame(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                      const AcGeVector3d& zAxis) {
    const AcGeVector3d x = xAxis.isZeroLength() ? AcGeVector3d::kXAxis : xAxis.normal();
    const AcGeVector3d z = gm_perpendicular(x, zAxis);
    // z and x are square unit vectors, so their product needs no scaling. The order z × x makes
    // the frame right-handed.
    return AcGeMatrix3d::coordSystem(origin, x, z.crossProduct(x), z);
}

double gm_lengthInsideOutline(const AcGePoint3d& start, const AcGePoint3d& end,
                              std::span<const AcGePoint2d> outline) {
    const AcGePoint2d from = start.convert2d();
    const AcGeVector2d along = end.convert2d() - from;

    // Between two crossings of the outline's lines the segment is wholly inside or outside.
    std::vector<double> cuts{0, 1};
    for (size_t index = 0; index < outline.size(); ++index) {
        const AcGeVector2d wall = outline[(index + 1) % outline.size()] - outline[index];
        const double slant = along.crossProduct(wall);
        // Solves for where the segment meets the wall's endless line, as a fraction of the
        // segment. Crossings beyond the wall's own ends only add a needless cut. A parallel wall
        // yields 0, which the next test drops.
        const double at = slant != 0 ? (outline[index] - from).crossProduct(wall) / slant : 0;
        if (at > 0 && at < 1) {
            cuts.push_back(at);
        }
    }
    std::sort(cuts.begin(), cuts.end());

    double share = 0;
    for (size_t index = 1; index < cuts.size(); ++index) {
        // Testing the middle of each piece stays clear of the walls, where the answer would hang
        // on rounding.
        if (isInside(from + along * ((cuts[index - 1] + cuts[index]) / 2), outline)) {
            share += cuts[index] - cuts[index - 1];
        }
    }
    // The share is the same in plan and in space, so slopes are counted at full length. From x =
    // -5 to 15 across a square from 0 to 10, the cuts are 0.25 and 0.75 and half the length is
    // inside. A vertical segment has no cuts and counts wholly or not at all.
    return share * start.distanceTo(end);
}
