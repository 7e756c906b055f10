/*
 * Readies the flattener for a primitive of a given line kind. A kind that cannot be selected
 * returns false at once, before anything is applied or drawn. When applying the kind returns
 * false, a short bug point is drawn from the primitive's start along its first direction, and the
 * primitive still follows.
 */
#include "gs/output/line_kind_start.h"

#include "platform/host/geometry/arc.h"
#include "platform/libraries/util/logging.h"
#include "store/product_error.h"

namespace {

constexpr double kMarkerLength = 0.1;

void drawMarker(IFlattener& flattener, const AcGePoint3d& start, const AcGeVector3d& direction) {
    // A zero direction cannot be normalised, so the marker then runs along x.
    const AcGeVector3d along = direction.isZeroLength() ? AcGeVector3d::kXAxis : direction.normal();
    flattener.bugPoint(start, start + along * kMarkerLength);
}

void point_pline(IFlattener& flattener, IFlattener::Points points) {
    if (points.size() < 2) {
        throw ProductError("Invalid points in point_pline");
    }
    const AcGeVector3d direction = points[1] - points[0];
    // This is logged and not thrown, since drawMarker has a direction to fall back on.
    if (direction.isZeroLength()) {
        Logging::getGlobal() << "Invalid direction in point_pline\n";
    }
    drawMarker(flattener, points[0], direction);
}

}  // namespace

bool startLineKind(IFlattener& flattener, std::int16_t kind, IFlattener::Points points) {
    if (!flattener.selectLineKind(kind)) {
        return false;
    }
    if (!flattener.applyLineKind(kind)) {
        point_pline(flattener, points);
    }
    return true;
}

bool startLineKind(IFlattener& flattener, std::int16_t kind, const AcGeCircArc3d& curve) {
    if (!flattener.selectLineKind(kind)) {
        return false;
    }
    if (!flattener.applyLineKind(kind)) {
        const AcGePoint3d start = curve.evalPoint(0);
        // The chord over the first degree stands in for the tangent; drawMarker keeps its
        // direction and sets the length to 0.1.
        drawMarker(flattener, start, curve.evalPoint(AcGe::toRadians(1)) - start);
    }
    return true;
}
