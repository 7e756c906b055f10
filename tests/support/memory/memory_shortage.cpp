/*
 * Replaces the program's global allocation operators with ones over malloc and free that count, so
 * that one chosen allocation can be made to throw. A MemoryShortage sets the number to refuse, and
 * its destructor lifts it again. The counters are kept per thread, so a shortage touches only the
 * thread that made it.
 */
#include "tests/support/memory/memory_shortage.h"

#include <algorithm>
#include <cstdlib>
#include <exception>
#include <new>
#include <utility>

namespace {

thread_local std::size_t largest = 0;
thread_local std::int64_t made = 0;
/// 0 for none.
thread_local std::int64_t failing = 0;

bool isRefused() {
    return failing > 0 && (made == failing || (made > failing && std::uncaught_exceptions() > 0));
}

}  // namespace

[[gnu::noinline]] void* operator new[](std::size_t size) {
    return operator new(size);
}
[[gnu::noinline]] void* operator new(std::size_t size) {
    largest = std::max(largest, size);
    ++made;
    void* memory = isRefused() ? nullptr : std::malloc(std::max<std::size_t>(size, 1));
    if (!memory) {
        throw std::bad_alloc();
    }
    return memory;
}
[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    return std::malloc(std::max<std::size_t>(size, 1));
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete[](void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete[](void* memory, std::size_t) noexcept {
    std::free(memory);
}

std::int64_t allocations::count() {
    return made;
}

std::size_t allocations::takeLargest() {
    return std::exchange(largest, 0);
}

MemoryShortage::MemoryShortage(std::int64_t allocation) {
    // With 40 made so far and an argument of 1, failing becomes 41, which the very next request
    // reaches, since operator new raises the count before it asks isRefused.
    failing = made + allocation;
}

MemoryShortage::~MemoryShortage() {
    failing = 0;
}
