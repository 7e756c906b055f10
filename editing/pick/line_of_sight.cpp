/*
 * Measures how close things come to the line of sight, which counts as endless in both directions.
 * Boxes are tested by their faces and host entities by their straight sides, while the search box
 * cuts the line off in depth for a query that needs a volume.
 */
#include "editing/pick/line_of_sight.h"

#include <algorithm>

#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/polyline.h"
#include "platform/host/geometry/plane.h"

namespace {

constexpr double kSearchBoxDepth = 50000;

}  // namespace

AcGeBoundBlock3d LineOfSight::searchBox() const {
    // Half of each edge is taken off the point below, so the block is centred on it and reaches
    // 25000 units either way along the direction.
    const AcGeVector3d depth = direction.normal() * kSearchBoxDepth;
    const AcGeVector3d width = direction.perpVector().normal() * radius;
    const AcGeVector3d height = direction.crossProduct(width).normal() * radius;
    return {point - (depth + width + height) / 2, depth, width, height};
}

bool LineOfSight::passesNear(const AcDbExtents& box) const {
    const AcGePoint3d low = box.minPoint();
    const AcGePoint3d high = box.maxPoint();
    const AcGeVector3d x(high.x - low.x, 0, 0);
    const AcGeVector3d y(0, high.y - low.y, 0);
    const AcGeVector3d z(0, 0, high.z - low.z);
    // Three faces start at the low corner and three run back from the high one. They suffice,
    // since an endless line cannot pass through a box without crossing its surface.
    const AcGeBoundedPlane faces[] = {{low, x, y},    {low, x, z},    {low, y, z},
                                      {high, -x, -y}, {high, -x, -z}, {high, -y, -z}};
    return std::ranges::any_of(faces, [sight = line(), this](const AcGeBoundedPlane& face) {
        return face.intersectWith(sight) || face.closestPointsTo(sight).distance() < radius;
    });
}

std::optional<AcGeClosestPoints> LineOfSight::nearestOn(const AcDbEntity& entity) const {
    if (const auto* straight = AcDbLine::cast(&entity)) {
        return AcGeLineSeg3d(straight->startPoint(), straight->endPoint()).closestPointsTo(line());
    }
    std::optional<AcGeClosestPoints> nearest;
    const auto* polyline = AcDbPolyline::cast(&entity);
    // Four vertices give the sides 0 to 2. Adding to `index`, rather than subtracting from the
    // unsigned count, keeps a polyline without vertices from wrapping round.
    for (unsigned index = 0; polyline && index + 1 < polyline->numVerts(); ++index) {
        if (const std::optional<AcGeLineSeg3d> side = polyline->lineSegAt(index)) {
            const AcGeClosestPoints points = side->closestPointsTo(line());
            if (!nearest || points.distance() < nearest->distance()) {
                nearest = points;
            }
        }
    }
    return nearest;
}
