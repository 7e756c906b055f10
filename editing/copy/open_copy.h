#pragma once

#include "platform/host/database/open_object.h"

/// Opens a new copy for write, also on a locked layer: the lock protects what the planner has
/// drawn, and a copy that is passed over would keep the links and the identity of its original.
template <class T>
AcDbObjectPointer<T> openCopy(AcDbObjectId id) {
    return AcDbObjectPointer<T>(id, AcDb::kForWrite, /*openErased=*/false,
                                /*openOnLockedLayer=*/true);
}
