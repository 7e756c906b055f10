#pragma once

#include <array>

#include "platform/host/geometry/line.h"

struct gm_model;

/// The diagonal hatch of an opening: lines at 45 degrees to the sides, 50 apart.
class HatchedRectangle {
public:
    /// The rectangle runs from `origin` along `xAxis`, and half its width to either side.
    HatchedRectangle(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                     const AcGeVector3d& normal, double length, double width);

    /// Appends the hatch lines without the sides. Sizes that are not finite, or would take more
    /// than 100,000 lines, give none.
    void build(gm_model& model) const;

    /// In the rectangle's own XY plane: where the line meets the first two of the left, right,
    /// bottom and top side. Through a corner the two may be the same point.
    bool clipLine(const AcGeLine3d& line, AcGePoint3d& first, AcGePoint3d& second) const;

private:
    AcGePoint3d origin_;
    AcGeVector3d xAxis_;
    AcGeVector3d normal_;
    double width_;
    std::array<AcGeLineSeg3d, 4> sides_;
    double diagonal_;
};
