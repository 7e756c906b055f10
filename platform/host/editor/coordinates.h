#pragma once

#include "platform/host/geometry/matrix.h"
#include "platform/host/result_buffer.h"

class AcDbDatabase;

enum class CoordinateSystem { kWorld = 0, kUser = 1, kDisplay = 2 };

/// From user to world coordinates; null stands for the working database. False, and `matrix`
/// stays, when there is none. On the paper of a layout, user coordinates are the sheet's own.
bool acdbUcsMatrix(AcGeMatrix3d& matrix, const AcDbDatabase* database = nullptr);

/// Translates a point, or a displacement, for the current viewport. `result` may be the first
/// argument. RTNORM, or RTERROR without a drawing.
int acedTrans(const AcGePoint3d& point, CoordinateSystem from, CoordinateSystem to,
              AcGePoint3d& result);
int acedTrans(const AcGeVector3d& displacement, CoordinateSystem from, CoordinateSystem to,
              AcGeVector3d& result);
