#pragma once

#include "platform/host/geometry/tolerance.h"

class AcGeMatrix3d;

/// Operations that answer a reference change the vector in place. Angles are in radians.
/// `==` holds within the global tolerance.
class AcGeVector2d {
public:
    double x = 0;
    double y = 0;

    static const AcGeVector2d kIdentity;  ///< The zero vector.
    static const AcGeVector2d kXAxis;
    static const AcGeVector2d kYAxis;

    constexpr AcGeVector2d() = default;
    constexpr AcGeVector2d(double newX, double newY) : x(newX), y(newY) {}
    constexpr AcGeVector2d& set(double newX, double newY) { return *this = {newX, newY}; }

    constexpr AcGeVector2d operator+(const AcGeVector2d& v) const { return {x + v.x, y + v.y}; }
    constexpr AcGeVector2d operator-(const AcGeVector2d& v) const { return {x - v.x, y - v.y}; }
    constexpr AcGeVector2d operator-() const { return {-x, -y}; }
    constexpr AcGeVector2d operator*(double factor) const { return {x * factor, y * factor}; }
    constexpr AcGeVector2d operator/(double divisor) const { return {x / divisor, y / divisor}; }
    constexpr AcGeVector2d& operator+=(const AcGeVector2d& v) { return *this = *this + v; }
    constexpr AcGeVector2d& operator-=(const AcGeVector2d& v) { return *this = *this - v; }
    constexpr AcGeVector2d& operator*=(double factor) { return *this = *this * factor; }
    constexpr AcGeVector2d& operator/=(double divisor) { return *this = *this / divisor; }
    constexpr AcGeVector2d& negate() { return *this = -*this; }
    bool operator==(const AcGeVector2d& v) const { return isEqualTo(v); }

    constexpr double dotProduct(const AcGeVector2d& v) const { return x * v.x + y * v.y; }
    /// Positive when `v` points to the left of this vector.
    constexpr double crossProduct(const AcGeVector2d& v) const { return x * v.y - y * v.x; }
    constexpr double lengthSqrd() const { return dotProduct(*this); }
    double length() const;

    /// The unit vector; a zero vector stays zero.
    AcGeVector2d normal() const;
    AcGeVector2d& normalize() { return *this = normal(); }
    /// Turned a quarter turn counter-clockwise.
    constexpr AcGeVector2d perpVector() const { return {-y, x}; }
    AcGeVector2d& rotateBy(double angle);

    /// From the X axis, counter-clockwise: 0 to 2π.
    double angle() const;
    /// 0 to π.
    double angleTo(const AcGeVector2d& v) const;

    bool isZeroLength(const AcGeTol& tol = AcGeContext::gTol) const;
    bool isEqualTo(const AcGeVector2d& v, const AcGeTol& tol = AcGeContext::gTol) const;
    bool isParallelTo(const AcGeVector2d& v, const AcGeTol& tol = AcGeContext::gTol) const;
    bool isCodirectionalTo(const AcGeVector2d& v, const AcGeTol& tol = AcGeContext::gTol) const;
    bool isPerpendicularTo(const AcGeVector2d& v, const AcGeTol& tol = AcGeContext::gTol) const;
};

inline constexpr AcGeVector2d AcGeVector2d::kIdentity{0, 0};
inline constexpr AcGeVector2d AcGeVector2d::kXAxis{1, 0};
inline constexpr AcGeVector2d AcGeVector2d::kYAxis{0, 1};

constexpr AcGeVector2d operator*(double factor, const AcGeVector2d& v) {
    return v * factor;
}

/// Operations that answer a reference change the vector in place. Angles are in radians.
/// `==` holds within the global tolerance.
class AcGeVector3d {
public:
    double x = 0;
    double y = 0;
    double z = 0;

    static const AcGeVector3d kIdentity;  ///< The zero vector.
    static const AcGeVector3d kXAxis;
    static const AcGeVector3d kYAxis;
    static const AcGeVector3d kZAxis;

    constexpr AcGeVector3d() = default;
    constexpr AcGeVector3d(double newX, double newY, double newZ) : x(newX), y(newY), z(newZ) {}
    constexpr AcGeVector3d& set(double newX, double newY, double newZ) {
        return *this = {newX, newY, newZ};
    }

    constexpr double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr double& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }

    constexpr AcGeVector3d operator+(const AcGeVector3d& v) const {
        return {x + v.x, y + v.y, z + v.z};
    }
    constexpr AcGeVector3d operator-(const AcGeVector3d& v) const {
        return {x - v.x, y - v.y, z - v.z};
    }
    constexpr AcGeVector3d operator-() const { return {-x, -y, -z}; }
    constexpr AcGeVector3d operator*(double factor) const {
        return {x * factor, y * factor, z * factor};
    }
    constexpr AcGeVector3d operator/(double divisor) const {
        return {x / divisor, y / divisor, z / divisor};
    }
    constexpr AcGeVector3d& operator+=(const AcGeVector3d& v) { return *this = *this + v; }
    constexpr AcGeVector3d& operator-=(const AcGeVector3d& v) { return *this = *this - v; }
    constexpr AcGeVector3d& operator*=(double factor) { return *this = *this * factor; }
    constexpr AcGeVector3d& operator/=(double divisor) { return *this = *this / divisor; }
    constexpr AcGeVector3d& negate() { return *this = -*this; }
    bool operator==(const AcGeVector3d& v) const { return isEqualTo(v); }

    constexpr double dotProduct(const AcGeVector3d& v) const { return x * v.x + y * v.y + z * v.z; }
    constexpr AcGeVector3d crossProduct(const AcGeVector3d& v) const {
        return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
    }
    constexpr double lengthSqrd() const { return dotProduct(*this); }
    double length() const;

    /// The unit vector. A zero vector stays zero, and one that is a unit vector but for rounding
    /// keeps every bit, so that reading an object back changes none of its filed bytes.
    AcGeVector3d normal() const;
    AcGeVector3d& normalize() { return *this = normal(); }
    /// The unit X axis that the arbitrary-axis rule of DXF gives to this normal: Z gives X.
    AcGeVector3d perpVector() const;
    /// What is left without the component along `planeNormal`.
    AcGeVector3d orthoProject(const AcGeVector3d& planeNormal) const;
    /// Into the plane with `planeNormal`, along `direction`; orthogonally when that lies in the
    /// plane.
    AcGeVector3d project(const AcGeVector3d& planeNormal, const AcGeVector3d& direction) const;
    /// Without its Z.
    constexpr AcGeVector2d convert2d() const { return {x, y}; }

    AcGeVector3d& rotateBy(double angle, const AcGeVector3d& axis);
    AcGeVector3d& mirror(const AcGeVector3d& planeNormal);
    /// The matrix's translation does not act on a vector.
    AcGeVector3d& transformBy(const AcGeMatrix3d& matrix);

    /// 0 to π; 0 when either vector is zero.
    double angleTo(const AcGeVector3d& v) const;
    /// 0 to 2π, counter-clockwise as seen from the tip of `axis`.
    double angleTo(const AcGeVector3d& v, const AcGeVector3d& axis) const;
    /// The rotation about the origin that turns this direction into that of `v`. Opposite vectors
    /// turn about `axis`, or about `perpVector()` when none is given.
    AcGeMatrix3d rotateTo(const AcGeVector3d& v, const AcGeVector3d& axis = {0, 0, 0}) const;

    bool isZeroLength(const AcGeTol& tol = AcGeContext::gTol) const;
    bool isUnitLength(const AcGeTol& tol = AcGeContext::gTol) const;
    bool isEqualTo(const AcGeVector3d& v, const AcGeTol& tol = AcGeContext::gTol) const;

    // These compare directions, whatever the lengths. A zero vector has none: they answer false.

    /// In either sense.
    bool isParallelTo(const AcGeVector3d& v, const AcGeTol& tol = AcGeContext::gTol) const;
    bool isCodirectionalTo(const AcGeVector3d& v, const AcGeTol& tol = AcGeContext::gTol) const;
    bool isPerpendicularTo(const AcGeVector3d& v, const AcGeTol& tol = AcGeContext::gTol) const;
};

inline constexpr AcGeVector3d AcGeVector3d::kIdentity{0, 0, 0};
inline constexpr AcGeVector3d AcGeVector3d::kXAxis{1, 0, 0};
inline constexpr AcGeVector3d AcGeVector3d::kYAxis{0, 1, 0};
inline constexpr AcGeVector3d AcGeVector3d::kZAxis{0, 0, 1};

constexpr AcGeVector3d operator*(double factor, const AcGeVector3d& v) {
    return v * factor;
}
