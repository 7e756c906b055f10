#pragma once

#include <cstdint>
#include <map>

/// Which edges of one face are visible. Edge i runs from point i to the next, the last one back to
/// the first. An edge without an entry is visible.
using EdgeFlagMap = std::map<std::int32_t, bool>;

/// Without a map every edge is visible.
inline bool edgeFlagAt(const EdgeFlagMap* flags, std::int32_t edge) {
    if (!flags) {
        return true;
    }
    const auto entry = flags->find(edge);
    return entry == flags->end() || entry->second;
}
