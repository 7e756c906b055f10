#pragma once

// How the repairs open objects: through the current transaction, and with null for failure.

#include "store/open_guards.h"

template <class T>
const T* readLive(AcDbObjectId id) {
    return actrRead<T>(id).get();
}

template <class T>
const T* readEvenErased(AcDbObjectId id) {
    T* object = nullptr;
    actrPtr<T>::openObject(object, id, AcDb::kForRead, true);
    return object;
}

/// Sets `metLockedLayer`, which may be null, when a lock keeps a live `T` from being changed. An
/// object of another class is never opened for write.
template <class T>
T* writeEvenErased(AcDbObjectId id, bool* metLockedLayer = nullptr) {
    T* object = nullptr;
    if (readEvenErased<T>(id) &&
        actrPtr<T>::openObject(object, id, AcDb::kForWrite, true) == Acad::eOnLockedLayer &&
        metLockedLayer && !id.isErased()) {
        *metLockedLayer = true;
    }
    return object;
}

template <class T>
T* writeLive(AcDbObjectId id, bool* metLockedLayer = nullptr) {
    return id.isErased() ? nullptr : writeEvenErased<T>(id, metLockedLayer);
}
