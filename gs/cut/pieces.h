#pragma once

// What goes through the breakers, and what comes out of them.

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/host/geometry/arrays.h"

/// A point of an outline, and whether the edge that starts there is visible.
struct FlaggedPoint {
    AcGePoint3d point;
    bool edgeVisible = true;
};
/// Closes itself: the first point is not repeated.
using FaceOutline = std::vector<FlaggedPoint>;

/// A point of a polyline that is left by the cut.
struct brokenPoint_t {
    enum Kind { kInside, kEntry, kExit };

    AcGePoint3d point;
    Kind kind = kInside;
    std::optional<size_t> face;  ///< The side face on which it lies.
};
/// In the order of the polyline.
using brokenPointArray_t = std::vector<brokenPoint_t>;

/// A stretch of a line that lies inside. The normals are unit vectors that point away from it: that
/// of the side face at which it ends, or the line's own direction where there is none, or where the
/// line runs along it.
struct LinePiece {
    AcGePoint3d start;
    AcGePoint3d end;
    AcGeVector3d startNormal;
    AcGeVector3d endNormal;
};

/// A piece of a polyline or of a face. That of a face repeats its first point.
struct PolyPiece {
    AcGePoint3dArray points;
    /// For each point of a face: not 0 when the edge that starts there is visible. Empty for a
    /// polyline.
    std::vector<std::uint8_t> edgeFlags;
};
