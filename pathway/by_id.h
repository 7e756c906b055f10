#pragma once

// Operations for callers that hold ids, not open objects.

#include "platform/host/database/types.h"
#include "platform/host/error_status.h"

class ZIRNAccessory;

/// Through the current transaction, which also closes it. Null unless the answer is `eOk`.
Acad::ErrorStatus getAccessoryInTransaction(ZIRNAccessory*& accessory, AcDbObjectId id,
                                            AcDb::OpenMode mode, bool openErased = false);

// These two pass over what is no pathway object, or does not open for write.

/// Drops the cached shapes. The database is that of the ids; null is the working one.
void clearDrawTraitsOf(const AcDbObjectIdArray& ids, AcDbDatabase* database = nullptr);
/// Tells those that have a product that it has changed, so that they are drawn again. Answers 0.
int reloadProductData(const AcDbObjectIdArray& ids);
