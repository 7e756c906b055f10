/*
 * Draws the rectangle of a slice while the user drags its depth. On each move
 * `ClipAreaJig::update` passes base point and cursor to the outline, which derives width and depth
 * from them when it is drawn.
 */
#include "editing/hide/clip_area_jig.h"

#include <array>

#include "platform/host/graphics/draw.h"
#include "platform/libraries/qgeom/directions.h"

namespace {

// An outline always has some depth.
constexpr double kLeastFixedDepth = 1;
// Stands in while the cursor is still on the start, where no direction can be derived.
constexpr AcGeVector3d kLeastFreeDepth{0, 0.1, 0};

// The horizontal perpendicular: for X it gives Y.
AcGeVector3d leftOf(const AcGeVector3d& direction) {
    return AcGeVector3d::kZAxis.crossProduct(direction).normal();
}

}  // namespace

void ClipAreaJigEntity::setEnds(const AcGePoint3d& start, const AcGePoint3d& end) {
    start_ = start;
    end_ = end;
}

AcGeVector3d ClipAreaJigEntity::widthDirection() const {
    const AcGeVector3d along = direction_ ? direction_->normal() : leftOf(end_ - start_);
    return along.isZeroLength() ? AcGeVector3d::kXAxis : along;
}

AcGeVector3d ClipAreaJigEntity::depthVector() const {
    if (!direction_) {
        return start_ == end_ ? kLeastFreeDepth : end_ - start_;
    }
    // Only the part of the way square to the slice counts. With a direction along X, a start at
    // (0, 0) and an end at (300, 400), the projection is (300, 0) and the depth (0, 400).
    const AcGeVector3d depth = end_ - gm_projectOntoLine(start_, end_, leftOf(*direction_));
    return depth.length() > kLeastFixedDepth ? depth : leftOf(*direction_) * kLeastFixedDepth;
}

void ClipAreaJigEntity::viewportDraw(AcGiViewportDraw& draw) {
    const AcGeVector3d width = widthDirection() * halfWidth_;
    // For a start at y = 0 and an end at y = 400, a centred slice has its centre at 200 and spans
    // 0 to 400; any other has it at 0 and spans -400 to 400.
    const AcGeVector3d depth = centred_ ? depthVector() / 2 : depthVector();
    const AcGePoint3d centre = centred_ ? start_ + depth : start_;

    draw.subEntityTraits().setColor(AcDb::kColorWhite);
    draw.geometry().polyline(std::array{centre + depth + width, centre + depth - width,
                                        centre - depth - width, centre - depth + width,
                                        centre + depth + width});
}

ClipAreaJig::ClipAreaJig(const AcGePoint3d& position, std::optional<AcGeVector3d> direction,
                         double halfWidth, bool centred)
    : outline_(std::make_unique<ClipAreaJigEntity>(position, direction, halfWidth, centred)),
      direction_(direction) {
    setBasePoint(position);
}

bool ClipAreaJig::update() {
    // The base point must move before the outline gets it, or the rectangle would lag behind the
    // cursor.
    if (direction_) {
        setBasePoint(gm_projectOntoLine(basePoint(), currentPoint(), leftOf(*direction_)));
    }
    outline_->setEnds(basePoint(), currentPoint());
    return true;
}
