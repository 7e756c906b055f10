#pragma once

#include <vector>

#include "platform/host/database/object.h"

class ChangeLog;

/// The nested transactions of one database.
///
/// What a transaction opens stays open until it ends, and conflicts with nothing. An abort restores
/// everything that changed in the database since its start, however it was opened, and into the
/// same objects: pointers stay valid.
class AcDbTransactionManager {
public:
    explicit AcDbTransactionManager(ChangeLog& log) : log_(log) {}

    void startTransaction();
    /// Both act on the innermost one. What it has changed still falls with an abort further out.
    Acad::ErrorStatus endTransaction();
    Acad::ErrorStatus abortTransaction();
    int numActiveTransactions() const { return static_cast<int>(levels_.size()); }

    /// Fails as `acdbOpenObject` does, but for conflicts. An object of another class than `T` is
    /// `eNotThatKindOfClass`, and stays open in the transaction.
    template <class T>
    Acad::ErrorStatus getObject(T*& object, AcDbObjectId id, AcDb::OpenMode mode,
                                bool openErased = false) {
        AcDbObject* opened = nullptr;
        const Acad::ErrorStatus status = open(opened, id, mode, openErased);
        object = T::cast(opened);
        return opened && !object ? Acad::eNotThatKindOfClass : status;
    }

private:
    friend class ObjectTable;

    /// The access that an object had before a level raised it.
    struct Hold {
        AcDbObjectId id;
        AcDbObject::Access before;
    };

    Acad::ErrorStatus open(AcDbObject*& object, AcDbObjectId id, AcDb::OpenMode mode,
                           bool openErased);
    void hold(AcDbObject& object, AcDbObject::Access access);
    void releaseLevel();

    ChangeLog& log_;
    std::vector<std::vector<Hold>> levels_;
};
