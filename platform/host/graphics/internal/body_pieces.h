#pragma once

#include "platform/host/graphics/internal/outline.h"

/// What is painted in one go in a picture of bodies: a face, a text, or a straight line, which is
/// one edge without any loop.
struct BodyPiece {
    const DrawnPrimitive* primitive;
    OutlineFace face;
    double dashOffset = 0;  ///< How far along its stroke a line starts.
};

/// Takes the primitives apart and cuts what pierces a face. Page coordinates are pixels, with Z
/// towards the viewer.
std::vector<BodyPiece> piecesFarToNear(const DrawList& primitives, const AcGeMatrix3d& worldToPage,
                                       double deviation);
