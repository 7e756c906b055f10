#pragma once

#include <optional>

#include "platform/host/geometry/curve.h"

/// What lines and segments share. Parameter 0 is `pointOnLine()`, 1 is a step of `span()` further.
class AcGeLinearEnt3d : public AcGeCurve3d {
public:
    const AcGePoint3d& pointOnLine() const { return first_; }
    /// The direction at the length it was given.
    const AcGeVector3d& span() const { return span_; }
    /// A unit vector; zero when both defining points are the same.
    AcGeVector3d direction() const { return span_.normal(); }

    AcGePoint3d evalPoint(double param) const override { return first_ + span_ * param; }
    double paramOf(const AcGePoint3d& point) const override;
    AcGePoint3d closestPointTo(const AcGePoint3d& point) const override;

    bool isParallelTo(const AcGeLinearEnt3d& other, const AcGeTol& tol = AcGeContext::gTol) const;
    bool isPerpendicularTo(const AcGeLinearEnt3d& other,
                           const AcGeTol& tol = AcGeContext::gTol) const;

    /// Where the two cross or touch. Nothing for parallel ones, even when they overlap.
    std::optional<AcGePoint3d> intersectWith(const AcGeLinearEnt3d& other,
                                             const AcGeTol& tol = AcGeContext::gTol) const;

protected:
    AcGeLinearEnt3d(const AcGePoint3d& first, const AcGeVector3d& span)
        : first_(first), span_(span) {}

private:
    AcGePoint3d first_;
    AcGeVector3d span_;
};

/// Unbounded in both directions; by default the X axis.
class AcGeLine3d : public AcGeLinearEnt3d {
public:
    AcGeLine3d() : AcGeLine3d(AcGePoint3d::kOrigin, AcGeVector3d::kXAxis) {}
    AcGeLine3d(const AcGePoint3d& point, const AcGeVector3d& direction)
        : AcGeLinearEnt3d(point, direction) {}
    AcGeLine3d(const AcGePoint3d& first, const AcGePoint3d& second)
        : AcGeLinearEnt3d(first, second - first) {}

    AcGeInterval interval() const override { return {}; }
    double length() const override { return interval().length(); }

    AcGeLine3d& transformBy(const AcGeMatrix3d& matrix);
};

/// From its start at parameter 0 to its end at 1.
class AcGeLineSeg3d : public AcGeLinearEnt3d {
public:
    AcGeLineSeg3d() : AcGeLineSeg3d(AcGePoint3d::kOrigin, AcGeVector3d::kXAxis) {}
    AcGeLineSeg3d(const AcGePoint3d& start, const AcGeVector3d& span)
        : AcGeLinearEnt3d(start, span), end_(start + span) {}
    AcGeLineSeg3d(const AcGePoint3d& start, const AcGePoint3d& end)
        : AcGeLinearEnt3d(start, end - start), end_(end) {}

    const AcGePoint3d& startPoint() const { return pointOnLine(); }
    const AcGePoint3d& endPoint() const { return end_; }
    AcGePoint3d midPoint() const { return midpoint(startPoint(), end_); }
    /// The unbounded line that the segment lies on.
    AcGeLine3d line() const { return {startPoint(), span()}; }

    AcGeInterval interval() const override { return {0, 1}; }
    AcGePoint3d evalPoint(double param) const override;
    double length() const override { return span().length(); }

    AcGeLineSeg3d& transformBy(const AcGeMatrix3d& matrix);

private:
    AcGePoint3d end_;  // Start plus span would not always give it back to the last bit.
};
