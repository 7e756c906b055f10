#pragma once

#include <utility>

#include "platform/host/database/object.h"

/// Opens an object of class `wanted`, or of one derived from it, until its `close`.
///
/// Reading is always allowed. Writing is refused while any other direct open exists
/// (`eOpenConflict`), for an entity on a locked layer, in a document that is not locked, and for a
/// proxy. After a failure `object` is null and nothing is open.
Acad::ErrorStatus acdbOpenObjectOfClass(AcDbObject*& object, const AcRxClass* wanted,
                                        AcDbObjectId id, AcDb::OpenMode mode, bool openErased,
                                        bool openOnLockedLayer);

template <class T>
Acad::ErrorStatus acdbOpenObject(T*& object, AcDbObjectId id, AcDb::OpenMode mode = AcDb::kForRead,
                                 bool openErased = false, bool openOnLockedLayer = false) {
    AcDbObject* opened = nullptr;
    const Acad::ErrorStatus status =
        acdbOpenObjectOfClass(opened, T::desc(), id, mode, openErased, openOnLockedLayer);
    object = static_cast<T*>(opened);
    return status;
}

/// Holds an object for a scope: closes one that is in a database, deletes one that is not.
///
///     if (AcDbObjectPointer<AcDbLine> line{id, AcDb::kForWrite}) { line->setEndPoint(end); }
template <class T>
class AcDbObjectPointer {
public:
    AcDbObjectPointer() = default;
    explicit AcDbObjectPointer(AcDbObjectId id, AcDb::OpenMode mode = AcDb::kForRead,
                               bool openErased = false, bool openOnLockedLayer = false) {
        open(id, mode, openErased, openOnLockedLayer);
    }
    /// Takes over a new object, or one direct open.
    explicit AcDbObjectPointer(T* object) { acquire(object); }

    AcDbObjectPointer(AcDbObjectPointer&& other) noexcept { swap(other); }
    AcDbObjectPointer& operator=(AcDbObjectPointer&& other) noexcept {
        AcDbObjectPointer(std::move(other)).swap(*this);
        return *this;
    }
    ~AcDbObjectPointer() { close(); }

    Acad::ErrorStatus open(AcDbObjectId id, AcDb::OpenMode mode = AcDb::kForRead,
                           bool openErased = false, bool openOnLockedLayer = false) {
        close();
        return status_ = acdbOpenObject(object_, id, mode, openErased, openOnLockedLayer);
    }
    void acquire(T* object) {
        close();
        object_ = object;
        status_ = object ? Acad::eOk : Acad::eNullObjectPointer;
    }
    /// The caller now closes or deletes the object.
    T* release() {
        status_ = Acad::eNullObjectPointer;
        return std::exchange(object_, nullptr);
    }
    void close() {
        T* object = release();
        if (object && object->objectId().isNull()) {
            delete object;
        } else if (object) {
            object->close();
        }
    }

    Acad::ErrorStatus openStatus() const { return status_; }
    explicit operator bool() const { return object_ != nullptr; }
    T* object() const { return object_; }
    T* get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }

private:
    void swap(AcDbObjectPointer& other) noexcept {
        std::swap(object_, other.object_);
        std::swap(status_, other.status_);
    }

    T* object_ = nullptr;
    Acad::ErrorStatus status_ = Acad::eNullObjectPointer;
};

/// A new object that is closed if it has been added to a database by then, and else deleted.
template <class T, class... Arguments>
AcDbObjectPointer<T> acdbNewObject(Arguments&&... arguments) {
    return AcDbObjectPointer<T>(new T(std::forward<Arguments>(arguments)...));
}
