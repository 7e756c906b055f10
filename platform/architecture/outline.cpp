/*
 * Holds the polygon on which slabs and spaces are built. isSimple() is the rule that the others
 * lean on: moveTo() tries new corners on a copy and takes them over only if they pass, while
 * scaleBy() and read() change the corners directly and leave the test to the object's isSound().
 * Corners are kept in two dimensions and get a Z of 0 when placedBy() carries them into space.
 */
#include "platform/architecture/outline.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/geometry/line.h"
#include "platform/host/geometry/polygon.h"

namespace {

constexpr AcGeTol kTouching(1e-6, AcGeTol::kDefault);

}  // namespace

bool AecOutline::isSimple() const {
    const std::vector<AcGePoint3d> points = this->points();
    const std::size_t count = points.size();
    // Fewer than three corners, or corners all in one line, enclose no area and end here.
    if (!std::ranges::all_of(points, AcGe::isFinite) ||
        AcGe::areaVector(points).isZeroLength(AcGeTol(kTouching.equalPoint()))) {
        return false;
    }
    const auto edge = [&](std::size_t from) {
        return AcGeLineSeg3d(points[from], points[(from + 1) % count]);
    };
    for (std::size_t one = 0; one < count; ++one) {
        // Step 0 and step 1 are the two ends of the edge itself. In a square, step 2 gives the
        // opposite edge and step 3 the one before.
        for (std::size_t step = 2; step < count; ++step) {
            const std::size_t other = (one + step) % count;
            // The edge before shares a corner with this one and would always intersect it. Its far
            // corner is still tested, which catches an edge that folds back on its neighbour.
            const bool areNeighbours = step == count - 1;
            if (edge(one).isOn(points[other], kTouching) ||
                (!areNeighbours && edge(one).intersectWith(edge(other), kTouching))) {
                return false;
            }
        }
    }
    return true;
}

std::vector<AcGePoint3d> AecOutline::placedBy(const AcGeMatrix3d& placement) const {
    std::vector<AcGePoint3d> points;
    for (const AcGePoint2d& corner : corners) {
        points.push_back(placement * AcGePoint3d(corner.x, corner.y, 0));
    }
    return points;
}

bool AecOutline::moveTo(const std::vector<AcGePoint3d>& points) {
    AecOutline moved;
    for (const AcGePoint3d& point : points) {
        // Z is dropped here, so a caller that cares must look at it first, as the objects do with
        // areLevel().
        moved.corners.push_back(point.convert2d());
    }
    const bool isSound = moved.isSimple();
    if (isSound) {
        *this = std::move(moved);
    }
    return isSound;
}

void AecOutline::scaleBy(const AcGeScale3d& factors) {
    // The outline lies in the XY plane, so factors.sz has no part in it.
    for (AcGePoint2d& corner : corners) {
        corner.set(corner.x * factors.sx, corner.y * factors.sy);
    }
}

void AecOutline::list(const AcGeMatrix3d& placement) const {
    for (const AcGePoint3d& point : placedBy(placement)) {
        listValue("Corner", point);
    }
}

void AecOutline::write(AcDbDwgFiler& filer) const {
    filer.writeInt32(static_cast<std::int32_t>(corners.size()));
    for (const AcGePoint2d& corner : corners) {
        filer.writePoint2d(corner);
    }
}

void AecOutline::read(AcDbDwgFiler& filer) {
    std::int32_t count = 0;
    filer.readInt32(count);
    // The count is checked before it is used to reserve room. A refused one leaves no corners,
    // which isSimple() turns down, so the object ends as damaged data.
    corners.resize(filer.checkCount(count, sizeof(AcGePoint2d)) ? count : 0);
    for (AcGePoint2d& corner : corners) {
        filer.readPoint2d(corner);
    }
}
