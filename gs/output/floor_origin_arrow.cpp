/*
 * Computes a flat arrow outline and adds it to the drawer as one polyline of eight points, the
 * last of which repeats the first to close the shape.
 */
#include "gs/output/floor_origin_arrow.h"

#include "gs/output/geometry_drawer.h"
#include "platform/records/line_kinds.h"

namespace {

struct ArrowSize {
    double length;
    double shaftLength;
    double shaftWidth;
    double headWidth;
};

// The head takes up the last fifth of the length: 100 - 80 = 20 here, and 500 - 400 = 100 for the
// large arrow.
constexpr ArrowSize kSmallArrow{100, 80, 6, 18};
constexpr ArrowSize kLargeArrow{500, 400, 30, 90};

}  // namespace

void addFloorOriginArrowOutline(GeometryDrawer& drawer, const AcGePoint3d& base,
                                const AcGeVector3d& direction, FloorOriginArrowFlags flags) {
    const ArrowSize& size = flags.small ? kSmallArrow : kLargeArrow;
    // For an upright arrow the cross product with the Z axis would be zero and give no side
    // direction.
    const bool isUpright = direction.isParallelTo(AcGeVector3d::kZAxis);
    const AcGeVector3d side =
        direction.crossProduct(isUpright ? AcGeVector3d::kYAxis : AcGeVector3d::kZAxis).normal();
    const AcGeVector3d halfShaft = side * (size.shaftWidth / 2);
    const AcGeVector3d halfHead = side * (size.headWidth / 2);

    const AcGeVector3d forwards = flags.reversed ? -direction : direction;
    // A small reversed arrow has its tail 100 from the base, its neck at 20 and its tip on the
    // base, so it covers the same stretch as the forward one.
    const AcGePoint3d tail = flags.reversed ? base + direction * size.length : base;
    const AcGePoint3d neck = tail + forwards * size.shaftLength;
    const AcGePoint3d tip = tail + forwards * size.length;
    drawer.addPolyline(LineKind::kEntity,
                       {tail + halfShaft, neck + halfShaft, neck + halfHead, tip, neck - halfHead,
                        neck - halfShaft, tail - halfShaft, tail + halfShaft});
}
