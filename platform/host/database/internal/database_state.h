/*
 * Gathers the change log, objects, transactions and attachments that belong to one database.
 */
#pragma once

#include <memory>
#include <vector>

#include "platform/host/database/internal/journal.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/transaction_manager.h"

struct AcDbDatabase::State {
    explicit State(AcDbDatabase& database)
        : log(database), objects(database, log), transactions(log) {}

    /* Declared first, since the next two are constructed with it. */
    ChangeLog log;
    ObjectTable objects;
    AcDbTransactionManager transactions;
    std::vector<std::unique_ptr<DatabaseAttachment>> attachments;
};
