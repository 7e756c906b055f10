/*
 * Compares two scales as vectors, by the length of their difference.
 */
#include "platform/host/geometry/scale.h"

#include "platform/host/geometry/vector.h"

bool AcGeScale3d::isEqualTo(const AcGeScale3d& s, const AcGeTol& tol) const {
    return AcGeVector3d(sx, sy, sz).isEqualTo({s.sx, s.sy, s.sz}, tol);
}
