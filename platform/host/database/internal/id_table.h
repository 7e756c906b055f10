#pragma once

#include "platform/host/database/handle.h"
#include "platform/host/database/object_id.h"

class AcDbObject;

// The one table behind the ids of all databases. It outlives every context, so that an id which a
// module has kept never comes to name another object.

struct IdEntry {
    AcDbDatabase* database = nullptr;
    AcDbObject* object = nullptr;  ///< Null while a file is being read and its turn has not come.
    AcDbHandle handle;
};

AcDbObjectId allocateId(AcDbDatabase& database, AcDbHandle handle);
/// The id stays invalid for good.
void retireId(AcDbObjectId id);
/// Null when the id is not valid. An entry keeps its address.
IdEntry* entryOf(AcDbObjectId id);
