#pragma once

#include "platform/host/editor/coordinates.h"

/// From user to world coordinates. Commands draw, turn and mirror in its XY plane.
inline AcGeMatrix3d userPlane() {
    AcGeMatrix3d matrix;
    acdbUcsMatrix(matrix);
    return matrix;
}
