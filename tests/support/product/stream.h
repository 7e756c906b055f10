#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/memory_filer.h"
#include "store/store_version.h"

/// A stream written by hand, which owes nothing to the product's writers.
///
///     const Stream old = Stream().i16(20054).i32(1).i32(6004).text32("Tuloilma \xE4");
///     EXPECT_EQ(old.readInto(record), Acad::eOk);
///     EXPECT_EQ(filedFields(record), old.bytes());
///
/// It is also a `StreamWriter`, for `appendStoredEntity` and `addStoredObject`.
class Stream {
public:
    Stream& i8(int value) { return number<std::int8_t>(value); }
    Stream& u8(int value) { return number<std::uint8_t>(value); }
    Stream& i16(int value) { return number<std::int16_t>(value); }
    Stream& i32(std::int32_t value) { return number<std::int32_t>(value); }
    Stream& u32(std::uint32_t value) { return number<std::uint32_t>(value); }
    Stream& f32(float value) { return number<float>(value); }
    Stream& f64(double value) { return number<double>(value); }
    /// A point or a vector.
    Stream& xyz(double x, double y, double z) { return f64(x).f64(y).f64(z); }

    Stream& raw(std::string_view bytes);
    Stream& zeros(std::size_t count) { return raw(std::string(count, '\0')); }
    /// The bytes as they stand: behind their count, or filled up with zeros.
    Stream& text16(std::string_view bytes) { return number<std::int16_t>(bytes.size()).raw(bytes); }
    Stream& text32(std::string_view bytes) { return number<std::int32_t>(bytes.size()).raw(bytes); }
    Stream& padded(std::string_view bytes, std::size_t width);

    Stream& id(AcDb::ReferenceType type, AcDbObjectId target);
    Stream& hardPointer(AcDbObjectId target = {}) { return id(AcDb::kHardPointerRef, target); }
    Stream& softPointer(AcDbObjectId target = {}) { return id(AcDb::kSoftPointerRef, target); }

    Stream& then(const Stream& rest);

    void operator()(AcDbDwgFiler& filer) const;
    /// As a memory filer holds it, where an id takes four bytes.
    std::string bytes() const { return filer().bytes(); }
    AcDbMemoryFiler filer(AcDb::FilerType type = AcDb::kCopyFiler) const;

    /// The status of the reader; `eDamagedData` also when it succeeds and leaves bytes unread.
    template <class Object, class... Arguments>
    Acad::ErrorStatus readInto(Object& object, Arguments... arguments) const {
        AcDbMemoryFiler source = filer();
        const Acad::ErrorStatus status = object.dwgInFields(source, arguments...);
        return status == Acad::eOk && source.bytesLeft() > 0 ? Acad::eDamagedData : status;
    }

private:
    struct Reference {
        std::size_t offset;  ///< Of the bytes that follow it.
        AcDb::ReferenceType type;
        AcDbObjectId target;
    };

    template <class Filed>
    Stream& number(auto value) {
        const auto filed = static_cast<Filed>(value);
        return raw({reinterpret_cast<const char*>(&filed), sizeof filed});
    }

    std::string bytes_;
    std::vector<Reference> references_;
};

/// What an object's `dwgOutFields` writes into a memory filer.
template <class Object, class... Arguments>
std::string filedFields(const Object& object, Arguments... arguments) {
    AcDbMemoryFiler filer;
    object.dwgOutFields(filer, arguments...);
    return filer.bytes();
}

/// While it lives, objects write the layout of the previous release.
class PreviousReleaseScope {
public:
    PreviousReleaseScope() { StoreVersion_SetVersion(kStoreVersionOfPreviousRelease); }
    ~PreviousReleaseScope() { StoreVersion_SetVersion(before_); }
    PreviousReleaseScope(const PreviousReleaseScope&) = delete;
    PreviousReleaseScope& operator=(const PreviousReleaseScope&) = delete;

private:
    std::int32_t before_ = StoreVersion_GetVersion();
};
