#include "editing/collision/grown_boxes.h"

#include <algorithm>
#include <cstddef>
#include <vector>

#include "platform/libraries/qgeom/building.h"

namespace {

constexpr std::size_t kBoxCorners = 8;
// The faces of a box repeat its corners, so vertices nearer than this count as one. A box thinner
// than this yields fewer than eight corners and is not grown.
constexpr double kSameCorner = 0.9;
constexpr double kShortestEdge = 1;
constexpr AcGeTol kSquareness(1e-3);

// The clearance is added at both ends: 100 with a clearance of 25 becomes 150. The lower limit
// gives a flat body some thickness even without a clearance.
double grownLength(double length, double clearance) {
    return std::max(length + 2 * clearance, kShortestEdge);
}

/// Gives up when there are more than a box has.
std::vector<AcGePoint3d> distinctCorners(const gm_model& body) {
    std::vector<AcGePoint3d> corners;
    for (const ModelElement& element : gm_elements(body)) {
        if (!element.isSurface()) {
            continue;
        }
        for (const AcGePoint3d& vertex : element.vertices()) {
            const auto isSame = [&](const AcGePoint3d& known) {
                return known.distanceTo(vertex) < kSameCorner;
            };
            // A ninth corner is still taken, as the sign that there are too many; after it the
            // list stops growing.
            if (corners.size() <= kBoxCorners && std::ranges::none_of(corners, isSame)) {
                corners.push_back(vertex);
            }
        }
    }
    return corners;
}

}  // namespace

GeometryModel growLocalBox(const gm_model& body, const AcGeMatrix3d& frameToWorld,
                           double clearance) {
    // Measured in the frame's own coordinates, a turned body gets a tight box. As the frame is
    // rigid, the lengths hold in the world too.
    GeometryModel local(body);
    gm_transform(local, frameToWorld.inverse());
    GeometryModel grown;
    if (const std::optional<AcDbExtents> box = gm_extents(local)) {
        const AcGeVector3d size = box->maxPoint() - box->minPoint();
        gm_addBox(grown, LineKind::kOutline, frameToWorld * box->center(), frameToWorld.xAxis(),
                  frameToWorld.zAxis(), grownLength(size.x, clearance),
                  grownLength(size.y, clearance), grownLength(size.z, clearance));
    }
    return grown;
}

GeometryModel growBoxModel(const gm_model& body, double clearance) {
    std::vector<AcGePoint3d> corners = distinctCorners(body);
    if (corners.size() != kBoxCorners) {
        return GeometryModel(body);
    }
    // From a corner, the two nearest lie along the two shorter edges, the farthest across the box.
    const AcGePoint3d first = corners.front();
    // For edges of 10, 20 and 50 the distances begin 0, 10, 20, 22.4 and end with 54.8, the
    // diagonal. The corner itself comes first, so the edges are at 1 and 2.
    std::ranges::sort(corners, {}, [&](const AcGePoint3d& each) { return each.distanceTo(first); });
    const AcGeVector3d diagonal = corners.back() - first;
    const AcGeVector3d height = corners[1] - first;
    const AcGeVector3d width = corners[2] - first;
    // The diagonal is the sum of the three edges, which leaves the longest.
    const AcGeVector3d length = diagonal - height - width;
    // Eight corners alone prove no box; a skewed body has them too and is sent back as it is.
    if (!length.isPerpendicularTo(width, kSquareness) ||
        !length.isPerpendicularTo(height, kSquareness) ||
        !width.isPerpendicularTo(height, kSquareness)) {
        return GeometryModel(body);
    }
    GeometryModel grown;
    gm_addBox(grown, LineKind::kOutline, first + diagonal / 2, length.normal(), height.normal(),
              grownLength(length.length(), clearance), grownLength(width.length(), clearance),
              grownLength(height.length(), clearance));
    return grown;
}
