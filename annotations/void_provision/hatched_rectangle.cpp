/*
 * Fills a rectangle with parallel diagonal lines and appends them to a geometry model. The
 * constructor lays out the sides in the rectangle's own plane; build then moves a line step by
 * step from the top left corner, has clipLine cut it at the sides and turns the piece into world
 * coordinates.
 */
#include "annotations/void_provision/hatched_rectangle.h"

#include <cmath>
#include <numbers>

#include "platform/host/geometry/matrix.h"
#include "platform/libraries/qgeom/building.h"

namespace {

constexpr double kSpacing = 50.0;
constexpr double kMostLines = 100'000;
constexpr int kSpareLines = 5;

std::array<AcGeLineSeg3d, 4> sidesOf(double length, double width) {
    const AcGePoint3d bottomLeft(0, -width / 2, 0);
    const AcGePoint3d topLeft(0, width / 2, 0);
    const AcGePoint3d bottomRight(length, -width / 2, 0);
    const AcGePoint3d topRight(length, width / 2, 0);
    return {AcGeLineSeg3d(bottomLeft, topLeft), AcGeLineSeg3d(bottomRight, topRight),
            AcGeLineSeg3d(bottomLeft, bottomRight), AcGeLineSeg3d(topLeft, topRight)};
}

}  // namespace

HatchedRectangle::HatchedRectangle(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                                   const AcGeVector3d& normal, double length, double width)
    : origin_(origin),
      xAxis_(xAxis),
      normal_(normal),
      width_(width),
      sides_(sidesOf(length, width)),
      diagonal_(std::hypot(length, width)) {}

void HatchedRectangle::build(gm_model& model) const {
    // Comes before the cast to int below, which needs a finite number within range.
    if (!std::isfinite(diagonal_) || diagonal_ / kSpacing > kMostLines) {
        return;
    }
    const AcGeMatrix3d toWorld =
        AcGeMatrix3d::coordSystem(origin_, xAxis_, normal_.crossProduct(xAxis_), normal_);
    const AcGePoint3d topLeft(0, width_ / 2, 0);
    // Divided by the root of 2, because (1, -1) has that length: each step is 50 long and square
    // to the lines.
    const AcGeVector3d step = AcGeVector3d(1, -1, 0) * (kSpacing / std::numbers::sqrt2);
    // No line of the rectangle is farther from the corner than the diagonal. For 300 by 400 that
    // is 500, so 10 steps and 5 spare ones; lines beyond the rectangle are dropped by clipLine.
    const int end = static_cast<int>(diagonal_ / kSpacing) + kSpareLines;

    for (int index = 1; index < end; ++index) {
        AcGePoint3d first;
        AcGePoint3d second;
        if (clipLine(AcGeLine3d(topLeft + step * index, AcGeVector3d(1, 1, 0)), first, second)) {
            gm_addLine(model, LineKind::kEntity, toWorld * first, toWorld * second);
        }
    }
}

bool HatchedRectangle::clipLine(const AcGeLine3d& line, AcGePoint3d& first,
                                AcGePoint3d& second) const {
    bool hasFirst = false;
    for (const AcGeLineSeg3d& side : sides_) {
        const std::optional<AcGePoint3d> crossing = side.intersectWith(line);
        if (crossing && hasFirst) {
            second = *crossing;
            return true;
        }
        if (crossing) {
            first = *crossing;
            hasFirst = true;
        }
    }
    return false;
}
