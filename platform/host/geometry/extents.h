#pragma once

#include "platform/host/geometry/point.h"

/// A box along the world axes. It starts empty and grows around what is added.
class AcDbExtents {
public:
    constexpr AcDbExtents() = default;
    /// Any two opposite corners.
    AcDbExtents(const AcGePoint3d& corner, const AcGePoint3d& opposite) { set(corner, opposite); }

    constexpr bool isEmpty() const { return min_.x > max_.x; }
    /// The corners of an empty box mean nothing.
    constexpr const AcGePoint3d& minPoint() const { return min_; }
    constexpr const AcGePoint3d& maxPoint() const { return max_; }
    constexpr AcGePoint3d center() const { return midpoint(min_, max_); }

    void set(const AcGePoint3d& corner, const AcGePoint3d& opposite);
    void addPoint(const AcGePoint3d& point);
    void addExt(const AcDbExtents& other);
    /// Takes in everything that the box passes when it is moved by `offset`.
    void expandBy(const AcGeVector3d& offset);
    /// Becomes the box around its eight transformed corners.
    void transformBy(const AcGeMatrix3d& matrix);

    /// The faces belong to the box.
    bool contains(const AcGePoint3d& point) const;
    bool intersects(const AcDbExtents& other) const;

private:
    static constexpr double kFar = 1e300;

    AcGePoint3d min_{kFar, kFar, kFar};
    AcGePoint3d max_{-kFar, -kFar, -kFar};
};
