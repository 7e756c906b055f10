#pragma once

#include "platform/host/database/database_reactor.h"

struct DatabaseRecord;

/// Feeds the collectors and the hide models of one drawing, and drops the option records of its
/// erased viewports. It is attached for as long as it lives.
class ZIRNDatabaseReactor : public AcDbDatabaseReactor {
public:
    ZIRNDatabaseReactor(AcDbDatabase& database, DatabaseRecord& record);
    ~ZIRNDatabaseReactor() override;
    ZIRNDatabaseReactor(const ZIRNDatabaseReactor&) = delete;
    ZIRNDatabaseReactor& operator=(const ZIRNDatabaseReactor&) = delete;

    void objectOpenedForModify(const AcDbDatabase* database, const AcDbObject* object) override;
    void objectErased(const AcDbDatabase* database, const AcDbObject* object, bool erased) override;

private:
    AcDbDatabase& database_;
    DatabaseRecord& record_;
};
