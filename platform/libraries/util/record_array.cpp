#include "platform/libraries/util/record_array.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

constexpr int kFillPattern = 0xCD;

void copyAndPad(void* target, std::size_t targetSize, const void* source, std::size_t sourceSize) {
    std::memset(target, 0, targetSize);
    std::memcpy(target, source, std::min(targetSize, sourceSize));
}

}  // namespace

void* gwAllocFilled(std::size_t size) {
    void* block = gwGrealloc(nullptr, size);
    return block ? std::memset(block, kFillPattern, size) : nullptr;
}

void* gwGrealloc(void* block, std::size_t size) {
    // For size 0 the C library would free the block and answer null, as if memory were out.
    return std::realloc(block, std::max<std::size_t>(size, 1));
}

void gwGfree(void* block) {
    std::free(block);
}

void gwarray_init(gwarraytype& array, std::size_t elementSize) {
    array = {elementSize, {}};
}

bool gwarray_append(gwarraytype& array, const void* record, std::size_t recordSize) {
    if (array.elementSize == 0) {
        return false;
    }
    const std::size_t end = array.bytes.size();
    array.bytes.resize(end + array.elementSize);
    copyAndPad(&array.bytes[end], array.elementSize, record, recordSize);
    return true;
}

bool gwarray_get(const gwarraytype& array, int index, void* record, std::size_t recordSize) {
    if (index < 0 || index >= array.count()) {
        return false;
    }
    copyAndPad(record, recordSize, &array.bytes[index * array.elementSize], array.elementSize);
    return true;
}
