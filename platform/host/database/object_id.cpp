/*
 * Answers questions about an id without opening the object behind it. Each call looks up the id's
 * table entry or the object itself, and an id with neither gives false, null or an empty handle.
 */
#include "platform/host/database/object_id.h"

#include "platform/host/database/internal/id_table.h"
#include "platform/host/database/internal/object_table.h"

namespace {

/// Ends the walk up a ring of owners, which only a damaged drawing has.
constexpr int kMaxOwnerDepth = 256;

}  // namespace

bool AcDbObjectId::isValid() const {
    return entryOf(*this) != nullptr;
}

bool AcDbObjectId::isErased() const {
    const AcDbObject* object = ObjectTable::peek(*this);
    return object && object->isErased();
}

bool AcDbObjectId::isEffectivelyErased() const {
    const IdEntry* entry = entryOf(*this);
    // Starts with the object itself, then follows owner ids. The walk also ends at an owner
    // without an entry or object, and then nothing erased was found.
    for (int depth = 0; entry && entry->object && depth < kMaxOwnerDepth; ++depth) {
        if (entry->object->isErased()) {
            return true;
        }
        entry = entryOf(entry->object->ownerId());
    }
    return false;
}

AcDbDatabase* AcDbObjectId::database() const {
    const IdEntry* entry = entryOf(*this);
    return entry ? entry->database : nullptr;
}

AcDbHandle AcDbObjectId::handle() const {
    const IdEntry* entry = entryOf(*this);
    return entry ? entry->handle : AcDbHandle();
}

AcRxClass* AcDbObjectId::objectClass() const {
    const AcDbObject* object = ObjectTable::peek(*this);
    return object ? object->isA() : nullptr;
}
