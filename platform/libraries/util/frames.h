#pragma once

#include "platform/host/geometry/matrix.h"

/// A place and two directions. The first counts exactly, the second only for the turn about it.
struct UtilFrame {
    AcGePoint3d origin;
    AcGeVector3d first;
    AcGeVector3d second;
};

/// The rigid motion that carries one frame onto the other. It never mirrors or scales; a direction
/// that is zero, or parallel to the first, is replaced by a perpendicular one.
AcGeMatrix3d util_transformOfFrames(const UtilFrame& from, const UtilFrame& onto);  // 30

double util_distance(const AcGePoint3d& first, const AcGePoint3d& second);  // 32
