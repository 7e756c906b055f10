#pragma once

// Reduces primitives to straight pieces, for whoever has to hit or paint them.

#include "platform/host/geometry/extents.h"
#include "platform/host/graphics/primitive.h"

/// Points joined by straight lines.
using Stroke = std::vector<AcGePoint3d>;

struct OutlineFace {
    std::vector<Stroke> loops;  ///< The rim, then the holes; the first point is not repeated.
    std::vector<Stroke> edges;  ///< The visible ones.
    bool filled = false;        ///< Otherwise it only hides what lies behind it.
};

struct Outline {
    std::vector<Stroke> strokes;
    std::vector<OutlineFace> faces;
};

/// A text becomes a filled box without edges. Coordinates and `deviation` are those of the frame
/// that `worldToFrame` leads to.
Outline outlineOf(const DrawnPrimitive& primitive, const AcGeMatrix3d& worldToFrame,
                  double deviation);

/// From a text's own coordinates to the world's: a character is 1 wide and 1 high in them.
AcGeMatrix3d textFrameOf(const DrawnPrimitive& text);

bool isEndless(const DrawnPrimitive& primitive);

/// Exact for arcs too. Of an endless line only the two points that define it count.
AcDbExtents extentsOf(std::span<const DrawnPrimitive> primitives, const AcGeMatrix3d& worldToFrame);
