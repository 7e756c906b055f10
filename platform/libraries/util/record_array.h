#pragma once

#include <cstddef>
#include <vector>

/// The library's heap. The first fills its block with a pattern, so that use before set shows. Both
/// answer null when memory is out, and then leave `block` as it is.
void* gwAllocFilled(std::size_t size);
void* gwGrealloc(void* block, std::size_t size);
void gwGfree(void* block);

/// A growable array of records whose size its maker chose. Lists cross the programming interface
/// in it.
struct gwarraytype {
    std::size_t elementSize = 0;
    std::vector<std::byte> bytes;

    int count() const { return elementSize ? static_cast<int>(bytes.size() / elementSize) : 0; }
};

/// Empties the array and sets its element size.
void gwarray_init(gwarraytype& array, std::size_t elementSize);

/// Both copy as much as record and element have in common, and zero the rest of the target.
/// Appending fails without an element size, getting for an index outside.
bool gwarray_append(gwarraytype& array, const void* record, std::size_t recordSize);
bool gwarray_get(const gwarraytype& array, int index, void* record, std::size_t recordSize);

template <class Record>
bool gwarray_append(gwarraytype& array, const Record& record) {
    return gwarray_append(array, &record, sizeof record);
}

template <class Record>
bool gwarray_get(const gwarraytype& array, int index, Record& record) {
    return gwarray_get(array, index, &record, sizeof record);
}
