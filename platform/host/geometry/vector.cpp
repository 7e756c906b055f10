/*
 * Implements lengths, directions, angles, projections and rotations of vectors. Tests of direction
 * compare unit vectors, so the lengths matter only in deciding whether there is a direction at
 * all. The parallel, codirectional and perpendicular tests in the plane, and the unsigned angle,
 * go through their counterparts in space with Z set to 0. Rotations in space are left to the
 * matrix class.
 */
#include "platform/host/geometry/vector.h"

#include <algorithm>
#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/matrix.h"

namespace {

/// How far rounding alone takes a normalised vector from length 1, or an angle from 0.
constexpr double kRounding = 1e-14;

/// DXF takes a normal for "near the Z axis" when its X and Y are both below this.
constexpr double kArbitraryAxisBound = 1.0 / 64;

template <class Vector>
Vector unit(const Vector& v) {
    // A zero vector stays zero instead of being divided by 0. One that is already of unit length
    // stays as it is, so normalising again does not change its last digits.
    const double length = v.length();
    return length == 0 || std::abs(length - 1) <= kRounding ? v : v / length;
}

/// A coarse tolerance for directions must not take theirs from short vectors.
bool haveDirections(const AcGeVector3d& a, const AcGeVector3d& b, const AcGeTol& tol) {
    // At a tolerance of 0.1, a vector of length 0.01 still has a direction, because the bound is
    // then 1e-10. A zero vector has none.
    return std::min(a.length(), b.length()) > std::min(tol.equalVector(), AcGeTol::kDefault);
}

AcGeVector3d inSpace(const AcGeVector2d& v) {
    return {v.x, v.y, 0};
}

}  // namespace

double AcGeVector2d::length() const {
    return std::sqrt(lengthSqrd());
}

AcGeVector2d AcGeVector2d::normal() const {
    return unit(*this);
}

AcGeVector2d& AcGeVector2d::rotateBy(double angle) {
    // Both terms read the old vector, as the assignment comes last.
    return *this = *this * std::cos(angle) + perpVector() * std::sin(angle);
}

double AcGeVector2d::angle() const {
    return AcGe::normalizedAngle(std::atan2(y, x));
}

double AcGeVector2d::angleTo(const AcGeVector2d& v) const {
    return inSpace(*this).angleTo(inSpace(v));
}

bool AcGeVector2d::isZeroLength(const AcGeTol& tol) const {
    return length() <= tol.equalVector();
}

bool AcGeVector2d::isEqualTo(const AcGeVector2d& v, const AcGeTol& tol) const {
    return (*this - v).isZeroLength(tol);
}

bool AcGeVector2d::isParallelTo(const AcGeVector2d& v, const AcGeTol& tol) const {
    return inSpace(*this).isParallelTo(inSpace(v), tol);
}

bool AcGeVector2d::isCodirectionalTo(const AcGeVector2d& v, const AcGeTol& tol) const {
    return inSpace(*this).isCodirectionalTo(inSpace(v), tol);
}

bool AcGeVector2d::isPerpendicularTo(const AcGeVector2d& v, const AcGeTol& tol) const {
    return inSpace(*this).isPerpendicularTo(inSpace(v), tol);
}

double AcGeVector3d::length() const {
    return std::sqrt(lengthSqrd());
}

AcGeVector3d AcGeVector3d::normal() const {
    return unit(*this);
}

AcGeVector3d AcGeVector3d::perpVector() const {
    const AcGeVector3d n = normal();
    // Crossing with Z would give next to nothing for a vector close to Z, so Y takes its place
    // there. Z itself yields X, and X yields Y.
    const bool nearZ = std::abs(n.x) < kArbitraryAxisBound && std::abs(n.y) < kArbitraryAxisBound;
    return (nearZ ? kYAxis : kZAxis).crossProduct(n).normal();
}

AcGeVector3d AcGeVector3d::orthoProject(const AcGeVector3d& planeNormal) const {
    const AcGeVector3d n = planeNormal.normal();
    // A zero normal leaves the vector unchanged.
    return *this - n * dotProduct(n);
}

AcGeVector3d AcGeVector3d::project(const AcGeVector3d& planeNormal,
                                   const AcGeVector3d& direction) const {
    const double approach = direction.dotProduct(planeNormal);
    // The separate test for 0 is needed because `isPerpendicularTo` answers false for a zero
    // vector, which would then lead to a division by 0.
    if (approach == 0 || direction.isPerpendicularTo(planeNormal, AcGeTol())) {
        return orthoProject(planeNormal);
    }
    // The length of the normal cancels out. For (0, 0, 2), normal Z and direction (1, 0, 1), the
    // quotient is 2 and the result (-2, 0, 0).
    return *this - direction * (dotProduct(planeNormal) / approach);
}

AcGeVector3d& AcGeVector3d::rotateBy(double angle, const AcGeVector3d& axis) {
    return transformBy(AcGeMatrix3d::rotation(angle, axis));
}

AcGeVector3d& AcGeVector3d::mirror(const AcGeVector3d& planeNormal) {
    const AcGeVector3d n = planeNormal.normal();
    return *this -= n * (2 * dotProduct(n));
}

AcGeVector3d& AcGeVector3d::transformBy(const AcGeMatrix3d& matrix) {
    // Vectors take up the axes of the matrix but not its translation.
    return *this = matrix * *this;
}

double AcGeVector3d::angleTo(const AcGeVector3d& v) const {
    // Sine and cosine together give an angle from 0 to pi that stays accurate near both ends,
    // where the cosine alone hardly changes.
    const double sine = normal().crossProduct(v.normal()).length();
    const double cosine = normal().dotProduct(v.normal());
    // The cosine of a zero vector may be -0, which would answer a half turn.
    return sine == 0 && cosine == 0 ? 0 : std::atan2(sine, cosine);
}

double AcGeVector3d::angleTo(const AcGeVector3d& v, const AcGeVector3d& axis) const {
    const double angle = angleTo(v);
    // Seen against `axis`, the short way round is clockwise, and the full turn less that angle is
    // the answer: from X to -Y about Z it is three quarters of a turn. The bound keeps rounding on
    // equal directions from answering nearly a full turn.
    const bool clockwise = angle > kRounding && crossProduct(v).dotProduct(axis) < 0;
    return clockwise ? AcGe::kTwoPi - angle : angle;
}

AcGeMatrix3d AcGeVector3d::rotateTo(const AcGeVector3d& v, const AcGeVector3d& axis) const {
    const AcGeTol exact;
    // Unless the vectors are opposite, their cross product is the axis of the shortest turn and
    // `axis` is not used. For equal directions it is zero, which makes the rotation the identity.
    if (!isCodirectionalTo(-v, exact)) {
        return AcGeMatrix3d::rotation(angleTo(v), normal().crossProduct(v.normal()));
    }
    // Opposite vectors have no cross product to turn about. The half turn needs an axis at right
    // angles to this vector, so that part of `axis` is taken, or `perpVector` if nothing remains
    // of it.
    const AcGeVector3d across = axis.orthoProject(*this);
    return AcGeMatrix3d::rotation(AcGe::kPi, across.isZeroLength(exact) ? perpVector() : across);
}

bool AcGeVector3d::isZeroLength(const AcGeTol& tol) const {
    return length() <= tol.equalVector();
}

bool AcGeVector3d::isUnitLength(const AcGeTol& tol) const {
    return std::abs(length() - 1) <= tol.equalVector();
}

bool AcGeVector3d::isEqualTo(const AcGeVector3d& v, const AcGeTol& tol) const {
    return (*this - v).isZeroLength(tol);
}

bool AcGeVector3d::isParallelTo(const AcGeVector3d& v, const AcGeTol& tol) const {
    return isCodirectionalTo(v, tol) || isCodirectionalTo(-v, tol);
}

bool AcGeVector3d::isCodirectionalTo(const AcGeVector3d& v, const AcGeTol& tol) const {
    // The difference of two unit vectors is close to their angle in radians, so a tolerance of
    // 0.01 allows about 0.57 degrees.
    return haveDirections(*this, v, tol) && normal().isEqualTo(v.normal(), tol);
}

bool AcGeVector3d::isPerpendicularTo(const AcGeVector3d& v, const AcGeTol& tol) const {
    // The product of unit vectors is the cosine of their angle. A zero vector is perpendicular to
    // nothing, although its product would be 0.
    return haveDirections(*this, v, tol) &&
           std::abs(normal().dotProduct(v.normal())) <= tol.equalVector();
}
