/*
 * Builds the typed reads and writes of a filer on a few virtual calls that move raw bytes and ids.
 * The functions for bytes and ids guard the sticky status: they call the subclass only while it is
 * eOk and keep what it answers. Values made of several parts can therefore be moved without a test
 * after each part.
 */
#include "platform/host/database/dwg_filer.h"

#include <bit>
#include <cstring>
#include <limits>

// Values are filed as they lie in memory.
static_assert(std::endian::native == std::endian::little);
// Values are copied whole, so padding or a wider member would change the filed layout; here it
// stops the build.
static_assert(sizeof(AcGePoint2d) == 16 && sizeof(AcGeVector2d) == 16 && sizeof(AcDbHandle) == 8);
static_assert(sizeof(AcGePoint3d) == 24 && sizeof(AcGeVector3d) == 24 && sizeof(AcGeScale3d) == 24);

bool AcDbDwgFiler::checkCount(std::int64_t count, std::size_t itemSize) {
    // Divides instead of multiplying, so that a huge count cannot overflow. With 20 bytes left and
    // items of 6 bytes, a count of 3 passes and 4 does not.
    if (count < 0 || (itemSize > 0 && static_cast<std::size_t>(count) > bytesLeft() / itemSize)) {
        setFilerStatus(Acad::eDamagedData);
    }
    return status_ == Acad::eOk;
}

Acad::ErrorStatus AcDbDwgFiler::readBytes(void* bytes, std::size_t count) {
    // An empty vector may hand over a null pointer, which must not reach memset.
    if (count == 0) {
        return status_;
    }
    if (status_ == Acad::eOk) {
        setFilerStatus(getBytes(bytes, count));
    }
    if (status_ != Acad::eOk) {
        std::memset(bytes, 0, count);
    }
    return status_;
}

Acad::ErrorStatus AcDbDwgFiler::writeBytes(const void* bytes, std::size_t count) {
    if (status_ == Acad::eOk && count > 0) {
        setFilerStatus(putBytes(bytes, count));
    }
    return status_;
}

Acad::ErrorStatus AcDbDwgFiler::readId(AcDb::ReferenceType type, AcDbObjectId& id) {
    if (status_ == Acad::eOk) {
        setFilerStatus(getId(type, id));
    }
    if (status_ != Acad::eOk) {
        id.setNull();
    }
    return status_;
}

Acad::ErrorStatus AcDbDwgFiler::writeId(AcDb::ReferenceType type, AcDbObjectId id) {
    if (status_ == Acad::eOk) {
        setFilerStatus(putId(type, id));
    }
    return status_;
}

Acad::ErrorStatus AcDbDwgFiler::getId(AcDb::ReferenceType, AcDbObjectId& id) {
    return getBytes(&id, sizeof id);
}

Acad::ErrorStatus AcDbDwgFiler::putId(AcDb::ReferenceType, AcDbObjectId id) {
    return putBytes(&id, sizeof id);
}

Acad::ErrorStatus AcDbDwgFiler::readBool(bool& value) {
    // Read as a number first, since a byte other than 0 or 1 is no valid bool in memory.
    std::uint8_t filed = 0;
    readUInt8(filed);
    value = filed != 0;
    return status_;
}

Acad::ErrorStatus AcDbDwgFiler::readBoolean(bool& value) {
    std::int32_t filed = 0;
    readInt32(filed);
    value = filed != 0;
    return status_;
}

Acad::ErrorStatus AcDbDwgFiler::readString(std::string& text) {
    text.clear();
    char character = 0;
    // A text that runs to the end of the data without its zero is a failure, and the part already
    // read is dropped.
    while (readValue(character) == Acad::eOk && character != 0) {
        text += character;
    }
    if (status_ != Acad::eOk) {
        text.clear();
    }
    return status_;
}

Acad::ErrorStatus AcDbDwgFiler::writeString(std::string_view text) {
    text = text.substr(0, text.find('\0'));
    writeBytes(text.data(), text.size());
    return writeUInt8(0);
}

Acad::ErrorStatus AcDbDwgFiler::readBChunk(std::vector<std::uint8_t>& chunk) {
    std::int16_t length = 0;
    readInt16(length);
    // The length is checked before memory is taken for it; a negative one gives an empty chunk and
    // eDamagedData.
    chunk.assign(checkCount(length, 1) ? length : 0, 0);
    return readBytes(chunk.data(), chunk.size());
}

Acad::ErrorStatus AcDbDwgFiler::writeBChunk(std::span<const std::uint8_t> chunk) {
    // The failure is set before the writes, which then do nothing. Otherwise a size of 40000 would
    // be filed as -25536.
    if (chunk.size() > std::numeric_limits<std::int16_t>::max()) {
        setFilerStatus(Acad::eInvalidInput);
    }
    writeInt16(static_cast<std::int16_t>(chunk.size()));
    return writeBytes(chunk.data(), chunk.size());
}
