/*
 * Gives out object ids from one counter for the whole process and keeps their entries in pages
 * made on demand.
 */
#include "platform/host/database/internal/id_table.h"

#include <limits>
#include <stdexcept>

namespace {

constexpr std::uint32_t kLastId = std::numeric_limits<std::uint32_t>::max();

constinit std::uint32_t lastGiven = 0;

}  // namespace

constinit IdPage* idPages[kLastId / IdPage::kSize + 1] = {};

AcDbObjectId allocateId(AcDbDatabase& database, AcDbHandle handle) {
    // Tested before counting on, since wrapping round would give ids twice.
    if (lastGiven == kLastId) {
        throw std::length_error("The process has used up its object ids");
    }
    const std::uint32_t value = ++lastGiven;
    IdPage*& page = idPages[value / IdPage::kSize];
    if (!page) {
        page = new IdPage;
    }
    // Id 16385 lies in page 1 at entry 1.
    page->entries[value % IdPage::kSize] = {&database, nullptr, handle};
    ++page->validCount;
    return AcDbObjectId::fromValue(value);
}

void retireId(AcDbObjectId id) {
    IdEntry* entry = entryOf(id);
    if (!entry) {
        return;
    }
    *entry = {};
    IdPage*& page = idPages[id.value() / IdPage::kSize];
    // Ids of a freed page stay invalid even if a later id brings the page back, because its
    // entries start blank.
    if (--page->validCount == 0) {
        delete page;
        page = nullptr;
    }
}
