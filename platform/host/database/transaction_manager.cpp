#include "platform/host/database/transaction_manager.h"

#include "platform/host/database/internal/journal.h"
#include "platform/host/database/internal/object_table.h"

void AcDbTransactionManager::startTransaction() {
    log_.startLevel();
    try {
        levels_.emplace_back();
    } catch (...) {
        log_.commitLevel();
        throw;
    }
}

Acad::ErrorStatus AcDbTransactionManager::endTransaction() {
    if (levels_.empty()) {
        return Acad::eNoActiveTransactions;
    }
    releaseLevel();
    log_.commitLevel();
    return Acad::eOk;
}

Acad::ErrorStatus AcDbTransactionManager::abortTransaction() {
    if (levels_.empty()) {
        return Acad::eNoActiveTransactions;
    }
    releaseLevel();
    log_.abortLevel();
    return Acad::eOk;
}

Acad::ErrorStatus AcDbTransactionManager::open(AcDbObject*& object, AcDbObjectId id,
                                               AcDb::OpenMode mode, bool openErased) {
    object = nullptr;
    if (levels_.empty()) {
        return Acad::eNoActiveTransactions;
    }
    AcDbObject* found = nullptr;
    Acad::ErrorStatus status = ObjectTable::find(found, id, openErased);
    if (status != Acad::eOk) {
        return status;
    }

    const bool writes = mode == AcDb::kForWrite;
    AcDbDatabase& home = *id.database();
    status = writes ? home.objects().prepareWrite(*found, false) : found->subOpen(mode);
    if (status == Acad::eOk && levels_.empty()) {
        status = Acad::eNoActiveTransactions;  // A reactor has ended it.
    }
    if (status == Acad::eOk && writes && &home != &log_.database()) {
        status = log_.rememberForeign(*found);
    }
    if (status == Acad::eOk) {
        hold(*found, writes ? AcDbObject::Access::Write : AcDbObject::Access::Read);
        object = found;
    }
    return status;
}

void AcDbTransactionManager::hold(AcDbObject& object, AcDbObject::Access access) {
    if (object.transactionAccess_ < access) {
        levels_.back().push_back({object.objectId(), object.transactionAccess_});
        object.transactionAccess_ = access;
    }
}

void AcDbTransactionManager::releaseLevel() {
    const std::vector<Hold>& holds = levels_.back();
    for (auto hold = holds.rbegin(); hold != holds.rend(); ++hold) {
        if (AcDbObject* object = ObjectTable::peek(hold->id)) {
            object->transactionAccess_ = hold->before;
        }
    }
    levels_.pop_back();
}
