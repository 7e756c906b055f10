#pragma once

#include <limits>
#include <vector>

#include "platform/host/geometry/point.h"

/// The range of a curve's parameter; that of an unbounded line is infinite.
struct AcGeInterval {
    double lower = -std::numeric_limits<double>::infinity();
    double upper = std::numeric_limits<double>::infinity();

    double length() const { return upper - lower; }
    bool isBounded() const { return length() < std::numeric_limits<double>::infinity(); }
    double clamp(double param) const {
        return param < lower ? lower : param > upper ? upper : param;
    }
};

/// Where two things come nearest to each other.
struct AcGeClosestPoints {
    AcGePoint3d onThis;
    AcGePoint3d onOther;

    double distance() const { return onThis.distanceTo(onOther); }
};

/// A line, segment, arc or polyline; `dynamic_cast` tells which.
class AcGeCurve3d {
public:
    virtual ~AcGeCurve3d() = default;

    virtual AcGeInterval interval() const = 0;
    virtual AcGePoint3d evalPoint(double param) const = 0;
    /// The parameter of the curve's point that is nearest to `point`.
    virtual double paramOf(const AcGePoint3d& point) const = 0;
    /// Infinite for an unbounded line.
    virtual double length() const = 0;

    virtual AcGePoint3d closestPointTo(const AcGePoint3d& point) const;
    /// Of pairs that are equally near, as on parallel lines, any one.
    AcGeClosestPoints closestPointsTo(const AcGeCurve3d& other) const;
    double distanceTo(const AcGePoint3d& point) const;
    double distanceTo(const AcGeCurve3d& other) const;
    bool isOn(const AcGePoint3d& point, const AcGeTol& tol = AcGeContext::gTol) const;
    bool isClosed(const AcGeTol& tol = AcGeContext::gTol) const;

    /// At least two points at equal steps of the parameter, both ends among them. Only for
    /// bounded curves.
    std::vector<AcGePoint3d> samplePoints(int count) const;

protected:
    AcGeCurve3d() = default;
    AcGeCurve3d(const AcGeCurve3d&) = default;
    AcGeCurve3d& operator=(const AcGeCurve3d&) = default;
};
