#pragma once

#include <cstddef>
#include <cstdint>

// A program that includes this counts what its main thread asks `operator new` for, and can be
// refused.

namespace allocations {

std::int64_t count();
/// In bytes, since the last call.
std::size_t takeLargest();

}  // namespace allocations

/// One allocation fails, and then all that are made while an exception unwinds: what has to be
/// taken back finds no memory either.
class MemoryShortage {
public:
    /// `allocation` counts from 1.
    explicit MemoryShortage(std::int64_t allocation);
    ~MemoryShortage();
    MemoryShortage(const MemoryShortage&) = delete;
    MemoryShortage& operator=(const MemoryShortage&) = delete;
};
