#include "platform/host/geometry/polygon.h"

#include <cmath>

namespace AcGe {

// Both count from the first point, so that a place far from the origin costs no precision.

AcGeVector3d areaVector(std::span<const AcGePoint3d> polygon) {
    AcGeVector3d twice;
    for (std::size_t index = 2; index < polygon.size(); ++index) {
        twice += (polygon[index - 1] - polygon[0]).crossProduct(polygon[index] - polygon[0]);
    }
    return twice / 2;
}

AcGePoint3d middleOf(std::span<const AcGePoint3d> points) {
    AcGeVector3d sum;
    for (const AcGePoint3d& point : points) {
        sum += point - points.front();
    }
    return points.front() + sum / static_cast<double>(points.size());
}

bool isFinite(const AcGePoint3d& point) {
    return std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.z);
}

}  // namespace AcGe
