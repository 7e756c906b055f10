#pragma once

// The guards on which store/transaction.h is built. Its head says when to take which.

#include "platform/host/database/transaction_manager.h"
#include "store/product_error.h"

/// That of the current document; without one, that of the working database; else null.
AcDbTransactionManager* currentTransactionManager();

/// Ends the transaction that it started, once. Unless told otherwise it commits, also on an early
/// return; when its scope is left by an exception it aborts.
class TransactionGuard {
public:
    TransactionGuard() = default;
    TransactionGuard(const TransactionGuard&) = delete;
    TransactionGuard& operator=(const TransactionGuard&) = delete;
    ~TransactionGuard() { finish(); }

    /// Does nothing while the guard's transaction runs.
    void start() { start(currentTransactionManager()); }
    void start(AcDbTransactionManager* manager);
    bool isOpen() const { return manager_ != nullptr; }

    void commit();
    void abort();

    /// For edits that count as failed until they reach their `commit`.
    void setAbortOnFinish(bool abort = true) { abortOnFinish_ = abort; }
    /// What the destructor does.
    void finish();

private:
    AcDbTransactionManager* manager_ = nullptr;
    int exceptionsAtStart_ = 0;
    bool abortOnFinish_ = false;
};

/// Opens an object as a `T` on first use, through the current transaction, which also closes it.
/// A guard must not be used beyond that transaction.
///
/// When the object does not open, `get` of a quiet guard answers null and tries again the next
/// time; any other guard throws a `ProductError` with its message. `->` and `*` throw in either
/// case.
template <class T>
class actrPtr {
public:
    /// A quiet guard.
    actrPtr(AcDbObjectId id, AcDb::OpenMode mode) : id_(id), mode_(mode) {}

    AcDbObjectId id() const { return id_; }

    T* get() const {
        if (!object_ && openObject(object_, id_, mode_) != Acad::eOk && message_) {
            throw ProductError(message_);
        }
        return object_;
    }
    explicit operator bool() const { return get() != nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!get()) {
            throw ProductError(kCannotOpen);
        }
        return *object_;
    }

    static Acad::ErrorStatus openObject(T*& object, AcDbObjectId id, AcDb::OpenMode mode,
                                        bool openErased = false) {
        object = nullptr;
        AcDbTransactionManager* manager = currentTransactionManager();
        return manager ? manager->getObject(object, id, mode, openErased) : Acad::eNoDatabase;
    }

protected:
    actrPtr(AcDbObjectId id, AcDb::OpenMode mode, const char* message)
        : id_(id), mode_(mode), message_(message ? message : kCannotOpen) {}

private:
    static constexpr const char* kCannotOpen = "Cannot open object";

    mutable T* object_ = nullptr;
    AcDbObjectId id_;
    AcDb::OpenMode mode_;
    const char* message_ = nullptr;  ///< Null for a quiet guard.
};

/// With a message, a literal or null for "Cannot open object", the guard throws.
template <class T>
class actrRead : public actrPtr<T> {
public:
    explicit actrRead(AcDbObjectId id) : actrPtr<T>(id, AcDb::kForRead) {}
    actrRead(AcDbObjectId id, const char* message) : actrPtr<T>(id, AcDb::kForRead, message) {}
};

template <class T>
class actrWrite : public actrPtr<T> {
public:
    explicit actrWrite(AcDbObjectId id) : actrPtr<T>(id, AcDb::kForWrite) {}
    actrWrite(AcDbObjectId id, const char* message) : actrPtr<T>(id, AcDb::kForWrite, message) {}
};
