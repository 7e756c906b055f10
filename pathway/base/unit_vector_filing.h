#pragma once

#include "platform/host/database/dwg_filer.h"
#include "platform/host/geometry/vector.h"

/// Normalises what it reads, but not a unit vector: that might change its last bit with every save.
inline void readUnitVector(AcDbDwgFiler& filer, AcGeVector3d& vector) {
    filer.readVector3d(vector);
    if (!vector.isUnitLength()) {
        vector = vector.normal();
    }
}
