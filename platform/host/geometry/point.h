/*
 * Holds positions in the plane and in space, as types apart from vectors. The operators keep the
 * two apart: the difference of two points is a vector, and a point moved by a vector is a point
 * again. Distances, comparisons and turns about a centre are therefore worked out on the vector
 * between two points. Small operations are inline and mostly `constexpr`; those that need a
 * complete matrix or plane are only declared here.
 */
#pragma once

#include "platform/host/geometry/vector.h"

// References are all that is needed here, so the name suffices.
class AcGePlane;

/// Operations that answer a reference change the point in place.
/// `==` holds within the global tolerance.
class AcGePoint2d {
public:
    double x = 0;
    double y = 0;

    // Declared here and defined below the class, because a `constexpr` object of the class needs
    // the complete type.
    static const AcGePoint2d kOrigin;

    constexpr AcGePoint2d() = default;
    constexpr AcGePoint2d(double newX, double newY) : x(newX), y(newY) {}
    constexpr AcGePoint2d& set(double newX, double newY) { return *this = {newX, newY}; }
    // The way from the origin to the point.
    constexpr AcGeVector2d asVector() const { return {x, y}; }

    constexpr AcGePoint2d operator+(const AcGeVector2d& v) const { return {x + v.x, y + v.y}; }
    constexpr AcGePoint2d operator-(const AcGeVector2d& v) const { return {x - v.x, y - v.y}; }
    constexpr AcGeVector2d operator-(const AcGePoint2d& p) const { return {x - p.x, y - p.y}; }
    constexpr AcGePoint2d& operator+=(const AcGeVector2d& v) { return *this = *this + v; }
    constexpr AcGePoint2d& operator-=(const AcGeVector2d& v) { return *this = *this - v; }
    // Not transitive, so unfit as a key for sorting or hashing: at a tolerance of 1e-10, points at
    // 0, 0.8e-10 and 1.6e-10 equal their neighbours, but the first does not equal the last.
    bool operator==(const AcGePoint2d& p) const { return isEqualTo(p); }

    AcGePoint2d& rotateBy(double angle, const AcGePoint2d& centre = {0, 0});

    double distanceTo(const AcGePoint2d& p) const { return (*this - p).length(); }
    // Measures the straight distance, not each coordinate, and a distance of exactly the tolerance
    // still counts as equal.
    bool isEqualTo(const AcGePoint2d& p, const AcGeTol& tol = AcGeContext::gTol) const {
        return distanceTo(p) <= tol.equalPoint();
    }
};

inline constexpr AcGePoint2d AcGePoint2d::kOrigin{0, 0};

/// Operations that answer a reference change the point in place; `matrix * point` gives a new one.
/// `==` holds within the global tolerance.
class AcGePoint3d {
public:
    double x = 0;
    double y = 0;
    double z = 0;

    static const AcGePoint3d kOrigin;

    constexpr AcGePoint3d() = default;
    constexpr AcGePoint3d(double newX, double newY, double newZ) : x(newX), y(newY), z(newZ) {}
    constexpr AcGePoint3d& set(double newX, double newY, double newZ) {
        return *this = {newX, newY, newZ};
    }
    constexpr AcGeVector3d asVector() const { return {x, y, z}; }
    /// Without its Z.
    constexpr AcGePoint2d convert2d() const { return {x, y}; }

    // 0 is X, 1 is Y, and any other index answers Z.
    constexpr double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr double& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }

    constexpr AcGePoint3d operator+(const AcGeVector3d& v) const {
        return {x + v.x, y + v.y, z + v.z};
    }
    constexpr AcGePoint3d operator-(const AcGeVector3d& v) const {
        return {x - v.x, y - v.y, z - v.z};
    }
    constexpr AcGeVector3d operator-(const AcGePoint3d& p) const {
        return {x - p.x, y - p.y, z - p.z};
    }
    // Scales about the origin; `scaleBy` takes another centre.
    constexpr AcGePoint3d operator*(double factor) const {
        return {x * factor, y * factor, z * factor};
    }
    constexpr AcGePoint3d operator/(double divisor) const {
        return {x / divisor, y / divisor, z / divisor};
    }
    constexpr AcGePoint3d& operator+=(const AcGeVector3d& v) { return *this = *this + v; }
    constexpr AcGePoint3d& operator-=(const AcGeVector3d& v) { return *this = *this - v; }
    bool operator==(const AcGePoint3d& p) const { return isEqualTo(p); }

    // Unlike a vector, a point is also moved by the translation of the matrix.
    AcGePoint3d& transformBy(const AcGeMatrix3d& matrix);
    AcGePoint3d& rotateBy(double angle, const AcGeVector3d& axis,
                          const AcGePoint3d& centre = {0, 0, 0});
    // The centre stays where it is: factor 3 about (1, 0, 0) takes (2, 0, 0) to (4, 0, 0). A
    // negative factor carries the point to the other side of the centre.
    AcGePoint3d& scaleBy(double factor, const AcGePoint3d& centre = {0, 0, 0});
    AcGePoint3d& mirror(const AcGePlane& plane);

    AcGePoint3d orthoProject(const AcGePlane& plane) const;
    /// Onto the plane along `direction`; orthogonally when that lies in the plane.
    AcGePoint3d project(const AcGePlane& plane, const AcGeVector3d& direction) const;

    double distanceTo(const AcGePoint3d& p) const { return (*this - p).length(); }
    bool isEqualTo(const AcGePoint3d& p, const AcGeTol& tol = AcGeContext::gTol) const {
        return distanceTo(p) <= tol.equalPoint();
    }
};

inline constexpr AcGePoint3d AcGePoint3d::kOrigin{0, 0, 0};

constexpr AcGePoint2d midpoint(const AcGePoint2d& a, const AcGePoint2d& b) {
    return {(a.x + b.x) / 2, (a.y + b.y) / 2};
}

// Exact in its arguments' order, too: swapping `a` and `b` gives the same result.
constexpr AcGePoint3d midpoint(const AcGePoint3d& a, const AcGePoint3d& b) {
    return {(a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2};
}
