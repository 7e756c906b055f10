#pragma once

// How an edit of several objects opens them, and how it ends.
//
// - A repair, or any edit that looks at more than it changes, takes the functions below.
// - `actrRead` and `actrWrite` are for one object that must be there, and throw a message if not.
// - `AcDbObjectPointer` needs no transaction and works in any drawing: for a look, or one change.
//
//     Transaction transaction;
//     const auto* run = readLive<ZIRNPathwaySegment>(runId);
//     if (!run) { return false; }
//     mustChange(*run).setLength(length);
//     transaction.commit();

#include "platform/host/database/open_object.h"
#include "store/open_guards.h"
#include "store/product_error.h"

/// Runs from its construction, and takes back every change since then unless it is committed. What
/// was opened through it is closed either way.
class Transaction {
public:
    /// In the current document.
    Transaction() : Transaction(currentTransactionManager()) {}
    /// The functions below open nothing through one of another drawing.
    explicit Transaction(AcDbTransactionManager* manager) {
        guard_.setAbortOnFinish();
        guard_.start(manager);
    }

    void commit() { guard_.commit(); }

private:
    TransactionGuard guard_;
};

/// Something has to change and cannot, as on a locked layer. Whoever began the edit catches it,
/// tells the user, and refuses the edit.
class CannotChange : public ProductError {
public:
    CannotChange() : ProductError("Cannot open object") {}
};

/// What is to happen when a live object lies on a locked layer.
enum class OnLock {
    kPassOver,  ///< It counts as not there.
    kRefuse,    ///< `CannotChange` is thrown.
};

// These four answer null for what is gone or of another class. The pointers die with the innermost
// transaction.

template <class T>
const T* readLive(AcDbObjectId id) {
    return actrRead<T>(id).get();
}

template <class T>
const T* readEvenErased(AcDbObjectId id) {
    T* object = nullptr;
    actrPtr<T>::openObject(object, id, AcDb::kForRead, /*openErased=*/true);
    return object;
}

template <class T>
T* writeEvenErased(AcDbObjectId id, OnLock onLock = OnLock::kPassOver) {
    T* object = nullptr;
    // Read first: the collectors of a running command hear of every open for write.
    if (readEvenErased<T>(id) &&
        actrPtr<T>::openObject(object, id, AcDb::kForWrite, /*openErased=*/true) ==
            Acad::eOnLockedLayer &&
        onLock == OnLock::kRefuse && !id.isErased()) {
        throw CannotChange();
    }
    return object;
}

template <class T>
T* writeLive(AcDbObjectId id, OnLock onLock = OnLock::kPassOver) {
    return id.isErased() ? nullptr : writeEvenErased<T>(id, onLock);
}

/// Write access to a live object that has been read. Throws `CannotChange`, whatever the reason.
template <class T>
T& mustChange(const T& object) {
    T* writable = writeLive<T>(object.objectId());
    if (!writable) {
        throw CannotChange();
    }
    return *writable;
}

/// Opens a new copy for write, also on a locked layer: the lock protects what the planner has
/// drawn, and a copy that is passed over would keep the links and the identity of its original.
/// It needs no transaction, since a copy may lie in any drawing.
template <class T>
AcDbObjectPointer<T> openCopy(AcDbObjectId id) {
    return AcDbObjectPointer<T>(id, AcDb::kForWrite, /*openErased=*/false,
                                /*openOnLockedLayer=*/true);
}
