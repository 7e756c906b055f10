#pragma once

// What the variable store and the legacy list have in common. Not for their users.

#include <algorithm>

#include "platform/host/editor/command_line.h"
#include "store/variable_store.h"

inline void reportVariableWithoutKind() {
    acutPrintf("ERROR: Unknown attributetype!");
}

/// As much of the block as fits. No block, and an empty one, zero the whole buffer.
inline bool copyBlockOut(const ByteBlock* block, void* buffer, std::size_t size) {
    auto* bytes = static_cast<std::uint8_t*>(buffer);
    if (block && !block->empty()) {
        std::copy_n(block->begin(), std::min(block->size(), size), bytes);
    } else {
        std::fill_n(bytes, size, 0);
    }
    return block != nullptr;
}
