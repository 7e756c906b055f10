/*
 * Finds the transaction manager and runs one transaction at a time per guard: `start` opens it,
 * and `commit`, `abort` or `finish` ends it.
 */
#include "store/open_guards.h"

#include <exception>
#include <utility>

#include "platform/host/database/database.h"
#include "platform/host/editor/documents.h"

AcDbTransactionManager* currentTransactionManager() {
    if (const AcApDocument* document = curDoc()) {
        return document->transactionManager();
    }
    const AcDbDatabase* database = acdbWorkingDatabase();
    return database ? database->transactionManager() : nullptr;
}

void TransactionGuard::start(AcDbTransactionManager* manager) {
    if (isOpen()) {
        return;
    }
    exceptionsAtStart_ = std::uncaught_exceptions();
    if (manager) {
        manager->startTransaction();
    }
    manager_ = manager;
}

void TransactionGuard::commit() {
    if (isOpen()) {
        // The guard lets go of the manager first, so `finish` in the destructor does not end the
        // transaction twice.
        std::exchange(manager_, nullptr)->endTransaction();
    }
}

void TransactionGuard::abort() {
    if (isOpen()) {
        std::exchange(manager_, nullptr)->abortTransaction();
    }
}

void TransactionGuard::finish() {
    // Compared with the count at the start, so a guard started during unwinding can still commit:
    // 1 is not greater than 1.
    if (abortOnFinish_ || std::uncaught_exceptions() > exceptionsAtStart_) {
        abort();
    } else {
        commit();
    }
}
