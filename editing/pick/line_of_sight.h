#pragma once

#include <optional>

#include "platform/host/geometry/bound_block.h"
#include "platform/host/geometry/line.h"

class AcDbEntity;

/// Along which the user looks at a picked point, and how far from it a thing still counts as meant.
struct LineOfSight {
    AcGePoint3d point;
    AcGeVector3d direction;  ///< Towards the viewer; of any length.
    double radius = 0;

    AcGeLine3d line() const { return {point, direction}; }

    /// The volume in which the electrical module is asked for its objects.
    AcGeBoundBlock3d searchBox() const;
    bool passesNear(const AcDbExtents& box) const;
    /// Where a line or a polyline of the host comes nearest. Nothing for other entities; arcs and
    /// the closing side of a polyline do not count.
    std::optional<AcGeClosestPoints> nearestOn(const AcDbEntity& entity) const;
};
