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

/// A page is freed when its last id is retired, so closed drawings cost nothing.
struct IdPage {
    static constexpr std::uint32_t kSize = 1 << 14;

    IdEntry entries[kSize];
    std::uint32_t validCount = 0;
};

[[gnu::visibility("hidden")]] extern IdPage* idPages[UINT32_MAX / IdPage::kSize + 1];

/// Null when the id is not valid. An entry keeps its address. Inline, since opening and saving ask
/// a dozen times for each object.
inline IdEntry* entryOf(AcDbObjectId id) {
    IdPage* page = idPages[id.value() / IdPage::kSize];
    if (!page) {
        return nullptr;
    }
    IdEntry& entry = page->entries[id.value() % IdPage::kSize];
    return entry.database ? &entry : nullptr;
}
