#pragma once

#include <optional>

#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/curve.h"

/// A circular arc or a full circle. Its parameter is the angle from the reference vector,
/// counter-clockwise as seen from the tip of the normal.
class AcGeCircArc3d : public AcGeCurve3d {
public:
    AcGeCircArc3d() : AcGeCircArc3d({}, AcGeVector3d::kZAxis, 1) {}
    /// A full circle that starts at `normal.perpVector()`.
    AcGeCircArc3d(const AcGePoint3d& center, const AcGeVector3d& normal, double radius);
    /// An end angle below the start angle is taken a full turn later.
    AcGeCircArc3d(const AcGePoint3d& center, const AcGeVector3d& normal, const AcGeVector3d& refVec,
                  double radius, double startAngle = 0, double endAngle = AcGe::kTwoPi);

    /// From `start`, at angle 0, over `via` to `end`. Nothing when the three lie on one line.
    static std::optional<AcGeCircArc3d> through(const AcGePoint3d& start, const AcGePoint3d& via,
                                                const AcGePoint3d& end);
    /// The arc of a polyline's segment: `bulge` is the tangent of a quarter of its angle, positive
    /// counter-clockwise about `normal`. Nothing for a straight segment.
    static std::optional<AcGeCircArc3d> fromBulge(const AcGePoint3d& start, const AcGePoint3d& end,
                                                  double bulge, const AcGeVector3d& normal);

    const AcGePoint3d& center() const { return center_; }
    const AcGeVector3d& normal() const { return normal_; }  ///< A unit vector.
    const AcGeVector3d& refVec() const { return refVec_; }  ///< A unit vector in the arc's plane.
    double radius() const { return radius_; }
    double startAng() const { return angles_.lower; }
    double endAng() const { return angles_.upper; }
    double sweep() const { return angles_.length(); }
    AcGePoint3d startPoint() const { return evalPoint(startAng()); }
    AcGePoint3d endPoint() const { return evalPoint(endAng()); }

    AcGeInterval interval() const override { return angles_; }
    AcGePoint3d evalPoint(double angle) const override;
    double paramOf(const AcGePoint3d& point) const override;
    double length() const override { return radius_ * sweep(); }

    /// The corners of a polyline that strays no farther than `deviation` from the arc.
    std::vector<AcGePoint3d> approximation(double deviation) const;

    /// For matrices that keep circles circles.
    AcGeCircArc3d& transformBy(const AcGeMatrix3d& matrix);

private:
    AcGePoint3d center_;
    AcGeVector3d normal_;
    AcGeVector3d refVec_;
    double radius_;
    AcGeInterval angles_;
};
