/*
 * Builds circular arcs, evaluates them and splits them into points. Angles count from the
 * reference vector about the normal. The long constructor brings its input into shape, and
 * through, fromBulge and transformBy all pass through it, so the other methods can take the two
 * vectors as perpendicular units.
 */
#include "platform/host/geometry/arc.h"

#include <algorithm>
#include <cmath>

#include "platform/host/geometry/matrix.h"

AcGeCircArc3d::AcGeCircArc3d(const AcGePoint3d& center, const AcGeVector3d& normal, double radius)
    : AcGeCircArc3d(center, normal, normal.perpVector(), radius) {}

AcGeCircArc3d::AcGeCircArc3d(const AcGePoint3d& center, const AcGeVector3d& normal,
                             const AcGeVector3d& refVec, double radius, double startAngle,
                             double endAngle)
    : center_(center),
      normal_(normal.normal()),
      refVec_(refVec.normal().orthoProject(normal)),
      radius_(radius),
      angles_{startAngle, endAngle} {
    // A reference vector along the normal has nothing left after the projection, so any
    // perpendicular one takes its place.
    refVec_ = refVec_.isZeroLength(AcGeTol()) ? normal_.perpVector() : refVec_.normal();
    if (endAngle < startAngle) {
        // From 270° to 90° the upper angle becomes 270° + 180° = 450°, which keeps the range
        // ascending.
        angles_.upper = startAngle + AcGe::normalizedAngle(endAngle - startAngle);
    }
}

std::optional<AcGeCircArc3d> AcGeCircArc3d::through(const AcGePoint3d& start,
                                                    const AcGePoint3d& via,
                                                    const AcGePoint3d& end) {
    const AcGeVector3d a = via - start;
    const AcGeVector3d b = end - start;
    const AcGeVector3d normal = a.crossProduct(b);
    // Dividing by both lengths would give a sine, so the test does not depend on size. Coinciding
    // points are caught as well, since 0 <= 0.
    if (normal.length() <= AcGeTol::kDefault * a.length() * b.length()) {
        return std::nullopt;
    }
    // For (0,0), (1,1) and (2,0) this gives (8,0,0) / 8, so the centre is (1,0).
    const AcGeVector3d toCenter =
        (b * a.lengthSqrd() - a * b.lengthSqrd()).crossProduct(normal) / (2 * normal.lengthSqrd());
    const double sweep = (-toCenter).angleTo(b - toCenter, normal);
    return AcGeCircArc3d(start + toCenter, normal, -toCenter, toCenter.length(), 0, sweep);
}

std::optional<AcGeCircArc3d> AcGeCircArc3d::fromBulge(const AcGePoint3d& start,
                                                      const AcGePoint3d& end, double bulge,
                                                      const AcGeVector3d& normal) {
    // A chord of 2 with bulge 1 moves the middle by 1, which makes a half circle. Bulge 0 leaves
    // three points in line and so no arc.
    const AcGeVector3d sagitta = (end - start).crossProduct(normal.normal()) * (bulge / 2);
    return through(start, midpoint(start, end) + sagitta, end);
}

AcGePoint3d AcGeCircArc3d::evalPoint(double angle) const {
    return center_ +
           (refVec_ * std::cos(angle) + normal_.crossProduct(refVec_) * std::sin(angle)) * radius_;
}

double AcGeCircArc3d::paramOf(const AcGePoint3d& point) const {
    const AcGeVector3d outwards = point - center_;
    const double angle = std::atan2(outwards.dotProduct(normal_.crossProduct(refVec_)),
                                    outwards.dotProduct(refVec_));
    const double fromStart = AcGe::normalizedAngle(angle - startAng());
    if (fromStart <= sweep()) {
        return startAng() + fromStart;
    }
    // Off the arc, the nearer end wins: for 0° to 90°, a point at 200° is 110° past the end and
    // 160° before the start, so the end is taken.
    return fromStart - sweep() < AcGe::kTwoPi - fromStart ? endAng() : startAng();
}

std::vector<AcGePoint3d> AcGeCircArc3d::approximation(double deviation) const {
    constexpr double kCoarsestStep = AcGe::kTwoPi / 16;
    constexpr double kFinestStep = AcGe::kTwoPi / 1024;
    const double share =
        deviation < std::abs(radius_) ? std::max(deviation, 0.0) / std::abs(radius_) : 1;
    // A chord strays from the arc by r(1 - cos(step / 2)), solved here for the step. A share of
    // 0.01 gives about 0.283, so a full circle takes 23 steps and 24 points.
    const double step = std::clamp(2 * std::acos(1 - share), kFinestStep, kCoarsestStep);
    const double turn = sweep() < AcGe::kTwoPi ? sweep() : AcGe::kTwoPi;
    return samplePoints(static_cast<int>(std::ceil(turn / step)) + 1);
}

AcGeCircArc3d& AcGeCircArc3d::transformBy(const AcGeMatrix3d& matrix) {
    const AcGeVector3d x = matrix * refVec_;
    const AcGeVector3d y = matrix * normal_.crossProduct(refVec_);
    // The normal is rebuilt from the moved axes, so the angles stay valid under a mirroring too.
    // The radius follows x alone, so the matrix must scale evenly.
    return *this = {matrix * center_,     x.crossProduct(y), x,
                    radius_ * x.length(), startAng(),        endAng()};
}
