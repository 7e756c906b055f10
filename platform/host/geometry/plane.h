#pragma once

#include "platform/host/geometry/line.h"

/// An unbounded plane; by default the world's XY plane.
class AcGePlane {
public:
    static const AcGePlane kXYPlane;

    constexpr AcGePlane() = default;
    AcGePlane(const AcGePoint3d& origin, const AcGeVector3d& normal)
        : origin_(origin), normal_(normal.normal()) {}
    /// Spanned by two vectors; the normal is `u` × `v`.
    AcGePlane(const AcGePoint3d& origin, const AcGeVector3d& u, const AcGeVector3d& v)
        : AcGePlane(origin, u.crossProduct(v)) {}
    /// Seen from the side of the normal, the points follow each other counter-clockwise.
    static AcGePlane through(const AcGePoint3d& a, const AcGePoint3d& b, const AcGePoint3d& c) {
        return {a, b - a, c - a};
    }

    const AcGePoint3d& pointOnPlane() const { return origin_; }
    /// A unit vector; zero when what was given defines no plane.
    const AcGeVector3d& normal() const { return normal_; }

    /// Positive on the side of the normal.
    double signedDistanceTo(const AcGePoint3d& point) const {
        return (point - origin_).dotProduct(normal_);
    }
    double distanceTo(const AcGePoint3d& point) const;
    AcGePoint3d closestPointTo(const AcGePoint3d& point) const;
    bool isOn(const AcGePoint3d& point, const AcGeTol& tol = AcGeContext::gTol) const;
    bool isParallelTo(const AcGePlane& other, const AcGeTol& tol = AcGeContext::gTol) const;

    /// The one common point; the ends of a segment count. Nothing for a line parallel to the
    /// plane, also when it lies in it.
    std::optional<AcGePoint3d> intersectWith(const AcGeLinearEnt3d& line,
                                             const AcGeTol& tol = AcGeContext::gTol) const;
    /// Nothing for parallel planes.
    std::optional<AcGeLine3d> intersectWith(const AcGePlane& other,
                                            const AcGeTol& tol = AcGeContext::gTol) const;

    AcGePlane& transformBy(const AcGeMatrix3d& matrix);

private:
    AcGePoint3d origin_;
    AcGeVector3d normal_ = AcGeVector3d::kZAxis;
};

inline constexpr AcGePlane AcGePlane::kXYPlane{};

/// The parallelogram that two vectors span from a corner. Its rim belongs to it.
///
/// One side may be as long as 2e99, to stand for a wall without top and bottom: results are then
/// still exact near the origin, provided that side runs along a world axis.
class AcGeBoundedPlane {
public:
    AcGeBoundedPlane() : AcGeBoundedPlane({}, AcGeVector3d::kXAxis, AcGeVector3d::kYAxis) {}
    AcGeBoundedPlane(const AcGePoint3d& origin, const AcGeVector3d& u, const AcGeVector3d& v);

    const AcGePoint3d& pointOnPlane() const { return origin_; }
    const AcGeVector3d& uAxis() const { return u_; }
    const AcGeVector3d& vAxis() const { return v_; }
    /// `u` × `v` as a unit vector; zero when the parallelogram has no area.
    const AcGeVector3d& normal() const { return plane_.normal(); }
    const AcGePlane& plane() const { return plane_; }

    AcGePoint3d closestPointTo(const AcGePoint3d& point) const;
    double distanceTo(const AcGePoint3d& point) const;
    AcGeClosestPoints closestPointsTo(const AcGeLinearEnt3d& line) const;
    bool isOn(const AcGePoint3d& point, const AcGeTol& tol = AcGeContext::gTol) const;

    /// The one common point. Nothing for a line parallel to the plane, also when it lies in it.
    std::optional<AcGePoint3d> intersectWith(const AcGeLinearEnt3d& line,
                                             const AcGeTol& tol = AcGeContext::gTol) const;
    /// Nothing when the plane misses the parallelogram, is parallel to it or touches only a corner.
    std::optional<AcGeLineSeg3d> intersectWith(const AcGePlane& other,
                                               const AcGeTol& tol = AcGeContext::gTol) const;

private:
    AcGePoint3d origin_;
    AcGeVector3d u_;
    AcGeVector3d v_;
    AcGePlane plane_;
};
