#pragma once

#include <vector>

#include "gs/cut/pieces.h"

inline AcGePoint3dArray atHeight(double height, const std::vector<AcGePoint2d>& plan) {
    AcGePoint3dArray points;
    for (const AcGePoint2d& place : plan) {
        points.append({place.x, place.y, height});
    }
    return points;
}

inline AcGePoint3dArray slab(double left, double front, double right, double back,
                             double height = 1000) {
    return atHeight(height, {{left, front}, {right, front}, {right, back}, {left, back}});
}

inline const AcGePoint3dArray kSquare = slab(0, 0, 10000, 10000, 0);
/// The square without its quarter beyond the centre.
inline const AcGePoint3dArray kAngle =
    atHeight(0, {{0, 0}, {10000, 0}, {10000, 5000}, {5000, 5000}, {5000, 10000}, {0, 10000}});
/// The square with a slot from y = 3000 on, between x = 4000 and 6000.
inline const AcGePoint3dArray kFork = atHeight(0, {{0, 0},
                                                   {10000, 0},
                                                   {10000, 10000},
                                                   {6000, 10000},
                                                   {6000, 3000},
                                                   {4000, 3000},
                                                   {4000, 10000},
                                                   {0, 10000}});
constexpr double kBottom = 0;
constexpr double kTop = 3000;

/// As long as the area, and pointing to where the outline is seen counter-clockwise.
inline AcGeVector3d areaVector(const AcGePoint3dArray& outline) {
    AcGeVector3d twice;
    for (size_t index = 2; index < outline.size(); ++index) {
        twice += (outline[index - 1] - outline[0]).crossProduct(outline[index] - outline[0]);
    }
    return twice / 2;
}
