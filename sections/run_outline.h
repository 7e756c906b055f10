#pragma once

// How a section draws a duct or pipe run between the faces at which its volume cuts it. Plain
// geometry, in world coordinates; all of these append.

#include "gs/cut/pieces.h"
#include "platform/libraries/qgeom/model.h"
#include "platform/records/size_records.h"

class LineBreaker;

/// Shorter pieces of a run's axis are not drawn.
inline constexpr double kShortestPiece = 10;

/// What a section needs to know of a run.
struct CutRun {
    AcGePoint3d start;
    AcGePoint3d end;
    AcGeVector3d up;
    /// Of a round run the first is the outer diameter.
    SizeTriple size;
    /// 0 where none is shown.
    int insulation = 0;
    /// An insulated run shows nothing but its insulation.
    bool insulationAlone = false;
    bool hasCentreLine = false;
    /// A flexible duct shows its rings, and its mantle only as a solid.
    bool isRinged = false;
    /// The model will be drawn as it is, never projected.
    bool isSolid = false;
    /// The seam at a collar is not drawn.
    bool collarAtStart = false;
    bool collarAtEnd = false;
    /// Else its axis stands for it.
    bool isOutlined = true;
    /// A `SystemType`, for the end symbols.
    int flow = 0;
};

struct RunOutline {
    GeometryModel model;
    /// The ends of the outlined pieces, in pairs.
    AcGePoint3dArray pipePoints;
};

/// The pieces of a line that lie in the volume and are long enough to be drawn.
std::vector<LinePiece> drawnPieces(const LineBreaker& breaker, const AcGePoint3d& start,
                                   const AcGePoint3d& end);

/// Outline, insulation, rings and centre line of each drawn piece, and an end symbol at each cut
/// that faces the eye. A run without a size, or a rectangular one without an up side, is its axis.
/// `viewDirection` is a unit vector from the eye into the model.
RunOutline buildRunOutline(const CutRun& run, const LineBreaker& volume,
                           const AcGeVector3d& viewDirection);

/// Cuts the polylines of a run's single-line symbol, with a disc of the run's size at each cut, and
/// keeps its circles.
GeometryModel buildSingleLine(const gm_model& symbol, const LineBreaker& breaker,
                              int verticalDiameter);
