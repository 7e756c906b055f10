/*
 * Hands circles, arcs, polylines and faces on to the geometry library's model, first taking out
 * what it would misread: arcs whose ends coincide, and the repeated closing point of a face.
 */
#include "gs/output/gm_model.h"

#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/arc.h"
#include "platform/libraries/qgeom/building.h"

namespace {

constexpr AcGeTol kClosed{0.001};

}  // namespace

void GmModel::addCircle(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal) {
    gm_addCircle(model_, LineKind::kOutline, centre, normal, radius);
}

// A sweep of half a turn or more passes even with equal ends, so a full circle survives while an
// arc of almost no sweep is dropped.
void GmModel::addArc(const AcGeCircArc3d& arc) {
    // The library takes ends that meet for a full circle.
    if (arc.sweep() < AcGe::kPi && arc.startPoint() == arc.endPoint()) {
        return;
    }
    gm_addArc(model_, LineKind::kOutline, arc.center(), arc.normal(), arc.startPoint(),
              arc.endPoint());
}

void GmModel::addPolyline(std::span<const AcGePoint3d> points) {
    gm_addPolyline(model_, LineKind::kOutline, points);
}

void GmModel::addFace(std::span<const AcGePoint3d> points, const EdgeFlagMap* flags) {
    // Five points whose last lies within 0.001 of the first become four, so that the last edge
    // runs from corner 3 back to corner 0.
    if (!points.empty() && points.back().isEqualTo(points.front(), kClosed)) {
        points = points.first(points.size() - 1);
    }
    std::vector<int16_t> edgeKinds;
    for (int edge = 0; flags && edge < std::ssize(points); ++edge) {
        edgeKinds.push_back(edgeFlagAt(flags, edge) ? LineKind::kOutline : LineKind::kInvisible);
    }
    gm_addFace(model_, points, edgeKinds);
}
