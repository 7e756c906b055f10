/*
 * Gathers plain bytes in one string and ids in a list with their byte offsets, and merges the two
 * in order when the stream is written to a filer.
 */
#include "tests/support/product/stream.h"

Stream& Stream::raw(std::string_view bytes) {
    bytes_ += bytes;
    return *this;
}

Stream& Stream::padded(std::string_view bytes, std::size_t width) {
    std::string block(bytes);
    // Also cuts a text that is longer than the width.
    block.resize(width);
    return raw(block);
}

Stream& Stream::id(AcDb::ReferenceType type, AcDbObjectId target) {
    references_.push_back({bytes_.size(), type, target});
    return *this;
}

Stream& Stream::then(const Stream& rest) {
    for (const Reference& reference : rest.references_) {
        // Must precede `raw`, which changes the size: behind 4 bytes, offset 2 becomes 6.
        references_.push_back({bytes_.size() + reference.offset, reference.type, reference.target});
    }
    return raw(rest.bytes_);
}

void Stream::operator()(AcDbDwgFiler& filer) const {
    std::size_t written = 0;
    for (const Reference& reference : references_) {
        // Writes nothing between two adjacent ids, whose offsets are equal.
        filer.writeBytes(bytes_.data() + written, reference.offset - written);
        filer.writeId(reference.type, reference.target);
        written = reference.offset;
    }
    filer.writeBytes(bytes_.data() + written, bytes_.size() - written);
}

AcDbMemoryFiler Stream::filer(AcDb::FilerType type) const {
    AcDbMemoryFiler filer(type);
    (*this)(filer);
    return filer;
}
