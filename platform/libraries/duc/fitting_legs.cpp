// Legs depend on sizes and angles only, so that a plain move hardly changes them.

#include <algorithm>
#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/duc/internal/fitting_arms.h"

namespace fitting {
namespace {

/// No bend can be made that turns further than this.
constexpr double kSharpestBend = AcGe::toRadians(135);

/// A sharper branch gets the leg of this angle. That keeps the leg within what the move pass
/// accepts of a branch.
constexpr double kSharpestBranch = AcGe::toRadians(45);

constexpr int kShortestDuctReduction = 50;
constexpr int kShortestPipeReduction = 10;

/// The normal of the plane in which two arms lie.
AcGeVector3d planeOf(const Arm& a, const Arm& b, const LegRules& rules) {
    constexpr double kNoPlane = 1e-6;
    const AcGeVector3d normal = a.outward.crossProduct(b.outward);
    return normal.length() > kNoPlane ? normal : rules.normal;
}

/// The width of an arm across its axis, measured in the plane with this normal.
double widthInPlane(const Arm& arm, const AcGeVector3d& normal, const LegRules& rules) {
    if (!arm.size.isRectangular()) {
        return rules.isPipe && arm.size.second != 0 ? arm.size.second : arm.size.first;
    }
    // The run has not been turned onto its port yet; its up vector will be square to it then.
    const double tilt = arm.up.orthoProject(arm.outward).angleTo(normal);
    return arm.size.first * std::abs(std::cos(tilt)) + arm.size.second * std::sin(tilt);
}

/// How far along `arm` its contour is still inside `other`.
double clearance(const Arm& arm, const Arm& other, const LegRules& rules) {
    const AcGeVector3d normal = planeOf(arm, other, rules);
    const double otherWidth = widthInPlane(other, normal, rules);
    const double angle = std::max(arm.outward.angleTo(other.outward), kSharpestBranch);
    if (angle > AcGe::kHalfPi) {
        return otherWidth / 2 * std::sin(angle);
    }
    const double ownWidth = widthInPlane(arm, normal, rules);
    return (otherWidth + ownWidth * std::cos(angle)) / (2 * std::sin(angle));
}

}  // namespace

double bendLeg(const Arm& a, const Arm& b, const Arm& widest, double radiusPerWidth,
               const LegRules& rules) {
    const double radius = radiusPerWidth * widthInPlane(widest, planeOf(a, b, rules), rules);
    const double turn = AcGe::kPi - a.outward.angleTo(b.outward);
    if (turn <= kSharpestBend) {
        return radius * std::tan(turn / 2);
    }
    const double fading = (AcGe::kPi - turn) / (AcGe::kPi - kSharpestBend);
    return radius * std::tan(kSharpestBend / 2) * fading;
}

double branchLeg(const Arm& arm, Arms all, const LegRules& rules) {
    double longest = 0.0;
    for (const Arm& other : all) {
        if (other.connection != arm.connection) {
            longest = std::max(longest, clearance(arm, other, rules));
        }
    }
    return arm.fitOnLength + longest;
}

double reductionLength(int wanted, SizeTriple a, SizeTriple b, bool isPipe) {
    if (wanted >= 0) {
        return wanted;
    }
    return std::max({isPipe ? kShortestPipeReduction : kShortestDuctReduction,
                     std::abs(a.first - b.first), std::abs(a.second - b.second)});
}

}  // namespace fitting
