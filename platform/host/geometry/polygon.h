#pragma once

#include <span>

#include "platform/host/geometry/point.h"

// A polygon is its corners, the first not repeated. It may be concave.

namespace AcGe {

/// As long as the polygon is large, towards the side from which it runs counter-clockwise.
AcGeVector3d areaVector(std::span<const AcGePoint3d> polygon);

/// The mean of the points, of which there must be one.
AcGePoint3d middleOf(std::span<const AcGePoint3d> points);

bool isFinite(const AcGePoint3d& point);

}  // namespace AcGe
