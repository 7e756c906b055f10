#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/handle.h"
#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"
#include "platform/host/geometry/point.h"
#include "platform/host/geometry/scale.h"

namespace AcDb {

enum FilerType : int {
    kFileFiler = 0,
    kCopyFiler = 1,
    kUndoFiler = 2,
    kIdXlateFiler = 6,
    kDeepCloneFiler = 7,
    kIdFiler = 8,
    kWblockCloneFiler = 9,
};

/// Owners take their targets along into every clone, hard pointers into another drawing; soft
/// pointers keep nothing alive. The numbers stand in drawing files.
enum ReferenceType : std::uint8_t {
    kHardOwnershipRef = 0,
    kSoftOwnershipRef = 1,
    kHardPointerRef = 2,
    kSoftPointerRef = 3,
};

}  // namespace AcDb

/// The stream to which an object writes its fields and from which it reads them: little-endian,
/// without tags or gaps. A subclass moves bytes and ids; all other values are made of bytes here.
///
/// The status is sticky: after the first failure every call answers it and moves nothing, and
/// what is read is zero or empty. So a reader may test once, after a run of fields.
class AcDbDwgFiler {
public:
    /// The layout of the host's own fields.
    static constexpr int kDwgVersion = 1;

    virtual ~AcDbDwgFiler() = default;

    virtual AcDb::FilerType filerType() const = 0;
    virtual int dwgVersion() const { return kDwgVersion; }
    /// What a reader checks its counts against before it allocates.
    virtual std::size_t bytesLeft() const = 0;
    /// Moves the reading position, counted from the start.
    virtual Acad::ErrorStatus seek(std::size_t /*offset*/) { return Acad::eNotImplementedYet; }
    virtual std::size_t tell() const { return 0; }

    Acad::ErrorStatus filerStatus() const { return status_; }
    /// The first failure stays.
    void setFilerStatus(Acad::ErrorStatus status) {
        if (status_ == Acad::eOk) {
            status_ = status;
        }
    }
    void resetFilerStatus() { status_ = Acad::eOk; }

    /// Whether so many items of at least `itemSize` bytes can follow. If not, or for a negative
    /// count, the status becomes `eDamagedData`.
    bool checkCount(std::int64_t count, std::size_t itemSize);

    Acad::ErrorStatus readBytes(void* bytes, std::size_t count);
    Acad::ErrorStatus writeBytes(const void* bytes, std::size_t count);
    Acad::ErrorStatus readId(AcDb::ReferenceType type, AcDbObjectId& id);
    Acad::ErrorStatus writeId(AcDb::ReferenceType type, AcDbObjectId id);

    // clang-format off
    Acad::ErrorStatus readHardOwnershipId(AcDbObjectId& id) { return readId(AcDb::kHardOwnershipRef, id); }
    Acad::ErrorStatus readSoftOwnershipId(AcDbObjectId& id) { return readId(AcDb::kSoftOwnershipRef, id); }
    Acad::ErrorStatus readHardPointerId(AcDbObjectId& id)   { return readId(AcDb::kHardPointerRef, id); }
    Acad::ErrorStatus readSoftPointerId(AcDbObjectId& id)   { return readId(AcDb::kSoftPointerRef, id); }
    Acad::ErrorStatus writeHardOwnershipId(AcDbObjectId id) { return writeId(AcDb::kHardOwnershipRef, id); }
    Acad::ErrorStatus writeSoftOwnershipId(AcDbObjectId id) { return writeId(AcDb::kSoftOwnershipRef, id); }
    Acad::ErrorStatus writeHardPointerId(AcDbObjectId id)   { return writeId(AcDb::kHardPointerRef, id); }
    Acad::ErrorStatus writeSoftPointerId(AcDbObjectId id)   { return writeId(AcDb::kSoftPointerRef, id); }

    Acad::ErrorStatus readInt8(std::int8_t& value)       { return readValue(value); }
    Acad::ErrorStatus readUInt8(std::uint8_t& value)     { return readValue(value); }
    Acad::ErrorStatus readInt16(std::int16_t& value)     { return readValue(value); }
    Acad::ErrorStatus readUInt16(std::uint16_t& value)   { return readValue(value); }
    Acad::ErrorStatus readInt32(std::int32_t& value)     { return readValue(value); }
    Acad::ErrorStatus readUInt32(std::uint32_t& value)   { return readValue(value); }
    Acad::ErrorStatus readDouble(double& value)          { return readValue(value); }
    Acad::ErrorStatus readAcDbHandle(AcDbHandle& value)  { return readValue(value); }
    Acad::ErrorStatus readPoint2d(AcGePoint2d& value)    { return readValue(value); }
    Acad::ErrorStatus readPoint3d(AcGePoint3d& value)    { return readValue(value); }
    Acad::ErrorStatus readVector2d(AcGeVector2d& value)  { return readValue(value); }
    Acad::ErrorStatus readVector3d(AcGeVector3d& value)  { return readValue(value); }
    Acad::ErrorStatus readScale3d(AcGeScale3d& value)    { return readValue(value); }

    Acad::ErrorStatus writeInt8(std::int8_t value)       { return writeValue(value); }
    Acad::ErrorStatus writeUInt8(std::uint8_t value)     { return writeValue(value); }
    Acad::ErrorStatus writeInt16(std::int16_t value)     { return writeValue(value); }
    Acad::ErrorStatus writeUInt16(std::uint16_t value)   { return writeValue(value); }
    Acad::ErrorStatus writeInt32(std::int32_t value)     { return writeValue(value); }
    Acad::ErrorStatus writeUInt32(std::uint32_t value)   { return writeValue(value); }
    Acad::ErrorStatus writeDouble(double value)          { return writeValue(value); }
    Acad::ErrorStatus writeAcDbHandle(AcDbHandle value)  { return writeValue(value); }
    Acad::ErrorStatus writePoint2d(AcGePoint2d value)    { return writeValue(value); }
    Acad::ErrorStatus writePoint3d(AcGePoint3d value)    { return writeValue(value); }
    Acad::ErrorStatus writeVector2d(AcGeVector2d value)  { return writeValue(value); }
    Acad::ErrorStatus writeVector3d(AcGeVector3d value)  { return writeValue(value); }
    Acad::ErrorStatus writeScale3d(AcGeScale3d value)    { return writeValue(value); }
    // clang-format on

    /// One byte.
    Acad::ErrorStatus readBool(bool& value);
    Acad::ErrorStatus writeBool(bool value) { return writeUInt8(value); }
    /// Four bytes.
    Acad::ErrorStatus readBoolean(bool& value);
    Acad::ErrorStatus writeBoolean(bool value) { return writeInt32(value); }

    /// The characters and a terminating zero; a text ends at its first zero.
    Acad::ErrorStatus readString(std::string& text);
    Acad::ErrorStatus writeString(std::string_view text);

    /// A signed 16-bit length and the bytes; a longer chunk is `eInvalidInput`.
    Acad::ErrorStatus readBChunk(std::vector<std::uint8_t>& chunk);
    Acad::ErrorStatus writeBChunk(std::span<const std::uint8_t> chunk);

protected:
    /// All of the bytes, or none and a status: `eEndOfFile` when too few are left.
    virtual Acad::ErrorStatus getBytes(void* bytes, std::size_t count) = 0;
    virtual Acad::ErrorStatus putBytes(const void* bytes, std::size_t count) = 0;
    /// Unless overridden, an id is filed as its four bytes, which mean something in this process
    /// only.
    virtual Acad::ErrorStatus getId(AcDb::ReferenceType type, AcDbObjectId& id);
    virtual Acad::ErrorStatus putId(AcDb::ReferenceType type, AcDbObjectId id);

private:
    template <class Value>
    Acad::ErrorStatus readValue(Value& value) {
        return readBytes(&value, sizeof value);
    }
    template <class Value>
    Acad::ErrorStatus writeValue(const Value& value) {
        return writeBytes(&value, sizeof value);
    }

    Acad::ErrorStatus status_ = Acad::eOk;
};
