/*
 * Describes a curve made of straight pieces, which other code can use through the `AcGeCurve3d`
 * interface. The object owns a copy of its points and builds segments on request. It holds at
 * least one point, so n points give n - 1 segments and a parameter range from 0 to n - 1.
 */
#pragma once

#include <span>

#include "platform/host/geometry/line.h"

/// Straight segments through points. Point i lies at parameter i.
class AcGePolyline3d : public AcGeCurve3d {
public:
    /// Without any point it stands at the origin.
    explicit AcGePolyline3d(std::span<const AcGePoint3d> points);

    std::span<const AcGePoint3d> points() const { return points_; }
    int numFitPoints() const { return static_cast<int>(points_.size()); }
    const AcGePoint3d& fitPointAt(int index) const { return points_[index]; }
    const AcGePoint3d& startPoint() const { return points_.front(); }
    const AcGePoint3d& endPoint() const { return points_.back(); }
    int numSegments() const { return numFitPoints() - 1; }
    // Valid from 0 to `numSegments() - 1`; the index is not checked.
    AcGeLineSeg3d segmentAt(int index) const { return {points_[index], points_[index + 1]}; }

    AcGeInterval interval() const override { return {0, static_cast<double>(numSegments())}; }
    AcGePoint3d evalPoint(double param) const override;
    double paramOf(const AcGePoint3d& point) const override;
    double length() const override;

private:
    std::vector<AcGePoint3d> points_;
};
