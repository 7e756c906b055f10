#pragma once

// Lets tests compare and print points and vectors.

#include <gmock/gmock.h>

#include <ostream>

#include "platform/host/geometry/point.h"

inline void PrintTo(const AcGePoint2d& p, std::ostream* out) {
    *out << '(' << p.x << ", " << p.y << ')';
}

inline void PrintTo(const AcGePoint3d& p, std::ostream* out) {
    *out << '(' << p.x << ", " << p.y << ", " << p.z << ')';
}

inline void PrintTo(const AcGeVector3d& v, std::ostream* out) {
    PrintTo(AcGePoint3d::kOrigin + v, out);
}

/// A point or a vector with these coordinates, but for a millionth.
MATCHER_P3(IsAt, x, y, z, "") {
    return AcGePoint3d(arg.x, arg.y, arg.z).distanceTo(AcGePoint3d(x, y, z)) <= 1e-6;
}
