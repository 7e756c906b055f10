#pragma once

#include <map>

/// Whether the edges of one face are visible, by the number of the point at which each starts.
/// An edge without an entry is visible, and so is every edge where no map is given.
using EdgeFlagMap = std::map<int, bool>;

inline bool edgeFlagAt(const EdgeFlagMap* flags, int edge) {
    if (!flags) {
        return true;
    }
    const auto found = flags->find(edge);
    return found == flags->end() || found->second;
}
