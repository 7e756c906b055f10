#pragma once

#include "platform/host/geometry/line.h"

/// A line or segment measured in drawing units from a point near the drawing. Parameters from 0 to
/// 1 would lose every digit on a segment whose ends stand for infinity.
struct Track {
    explicit Track(const AcGeLinearEnt3d& line);

    AcGePoint3d at(double distance) const { return anchor + direction * distance; }
    double distanceOf(const AcGePoint3d& point) const {
        return (point - anchor).dotProduct(direction);
    }

    AcGePoint3d anchor;
    AcGeVector3d direction;  ///< A unit vector, or zero.
    AcGeInterval range;
};

AcGeClosestPoints closestPointsOfLines(const AcGeLinearEnt3d& first, const AcGeLinearEnt3d& second);

/// The point tolerance, widened by what rounding costs this far from the origin.
double slackAt(const AcGePoint3d& point, const AcGeTol& tol);
