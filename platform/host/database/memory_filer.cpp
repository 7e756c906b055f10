/*
 * Files into a byte string that grows at its end, while reads move a separate position.
 */
#include "platform/host/database/memory_filer.h"

#include <cstring>

Acad::ErrorStatus AcDbMemoryFiler::seek(std::size_t offset) {
    if (offset > bytes_.size()) {
        return Acad::eEndOfFile;
    }
    position_ = offset;
    return Acad::eOk;
}

void AcDbMemoryFiler::rewind() {
    position_ = 0;
    resetFilerStatus();
}

void AcDbMemoryFiler::clear() {
    bytes_.clear();
    // Without this the position would exceed the size, and `bytesLeft` would wrap.
    rewind();
}

Acad::ErrorStatus AcDbMemoryFiler::getBytes(void* bytes, std::size_t count) {
    // Subtracting cannot wrap, as the position never passes the size; adding `count` could.
    if (count > bytes_.size() - position_) {
        return Acad::eEndOfFile;
    }
    std::memcpy(bytes, bytes_.data() + position_, count);
    position_ += count;
    return Acad::eOk;
}

Acad::ErrorStatus AcDbMemoryFiler::putBytes(const void* bytes, std::size_t count) {
    bytes_.append(static_cast<const char*>(bytes), count);
    return Acad::eOk;
}
