#include "platform/host/database/internal/id_table.h"

#include <limits>
#include <stdexcept>

namespace {

constexpr std::uint32_t kLastId = std::numeric_limits<std::uint32_t>::max();
constexpr std::uint32_t kPageSize = 1 << 14;

/// A page is freed when its last id is retired, so closed drawings cost nothing.
struct Page {
    IdEntry entries[kPageSize];
    std::uint32_t validCount = 0;
};

constinit Page* pages[kLastId / kPageSize + 1] = {};
constinit std::uint32_t lastGiven = 0;

}  // namespace

AcDbObjectId allocateId(AcDbDatabase& database, AcDbHandle handle) {
    if (lastGiven == kLastId) {
        throw std::length_error("The process has used up its object ids");
    }
    const std::uint32_t value = ++lastGiven;
    Page*& page = pages[value / kPageSize];
    if (!page) {
        page = new Page;
    }
    page->entries[value % kPageSize] = {&database, nullptr, handle};
    ++page->validCount;
    return AcDbObjectId::fromValue(value);
}

void retireId(AcDbObjectId id) {
    IdEntry* entry = entryOf(id);
    if (!entry) {
        return;
    }
    *entry = {};
    Page*& page = pages[id.value() / kPageSize];
    if (--page->validCount == 0) {
        delete page;
        page = nullptr;
    }
}

IdEntry* entryOf(AcDbObjectId id) {
    Page* page = pages[id.value() / kPageSize];
    if (!page) {
        return nullptr;
    }
    IdEntry& entry = page->entries[id.value() % kPageSize];
    return entry.database ? &entry : nullptr;
}
