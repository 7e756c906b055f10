/*
 * Holds three scale factors that start at 1 and multiply axis by axis, with equality judged within
 * a tolerance.
 */
#pragma once

#include "platform/host/geometry/tolerance.h"

/// A scale factor for each axis; a negative one mirrors.
class AcGeScale3d {
public:
    double sx = 1;
    double sy = 1;
    double sz = 1;

    constexpr AcGeScale3d() = default;
    // Explicit, so that a plain number does not silently become a scale where one is expected.
    constexpr explicit AcGeScale3d(double factor) : sx(factor), sy(factor), sz(factor) {}
    constexpr AcGeScale3d(double x, double y, double z) : sx(x), sy(y), sz(z) {}

    constexpr AcGeScale3d operator*(const AcGeScale3d& s) const {
        return {sx * s.sx, sy * s.sy, sz * s.sz};
    }
    constexpr AcGeScale3d operator*(double factor) const { return *this * AcGeScale3d(factor); }
    bool operator==(const AcGeScale3d& s) const { return isEqualTo(s); }

    bool isEqualTo(const AcGeScale3d& s, const AcGeTol& tol = AcGeContext::gTol) const;
};
