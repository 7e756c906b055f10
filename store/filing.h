#pragma once

// Values for which the host's filer has no call. Their layouts are part of the drawing format.
//
// Every function leaves its failure in the filer, whose status is sticky, and answers that status.
// So a reader reads its fields in a row and ends with `return filer.filerStatus()`. Counts are
// checked against the bytes that are left before anything is allocated; a bad one counts as 0.

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/host/database/dwg_filer.h"
#include "platform/host/geometry/arrays.h"
#include "platform/libraries/util/strings.h"
#include "store/store_version.h"

class AcDbObject;
class AcGeMatrix3d;

/// The fewest bytes that an id takes in any filer, for checking counts.
constexpr std::size_t kSmallestFiledId = 4;

/// Reads a count of the type `Count`, of items that take at least `itemSize` bytes each.
template <class Count>
std::size_t readCount(AcDbDwgFiler& filer, std::size_t itemSize) {
    Count count = 0;
    filer.readBytes(&count, sizeof count);
    return filer.checkCount(count, itemSize) ? static_cast<std::size_t>(count) : 0;
}

/// A count that its type cannot hold is `eInvalidInput`: better no save than one out of step.
template <class Count>
Acad::ErrorStatus writeCount(AcDbDwgFiler& filer, std::size_t count) {
    const auto filed = static_cast<Count>(count);
    if (static_cast<std::size_t>(filed) != count) {
        filer.setFilerStatus(Acad::eInvalidInput);
    }
    return filer.writeBytes(&filed, sizeof filed);
}

/// What is filed as it lies in memory: a number such as a float or a char, or a packed record.
template <class Value>
concept RawValue = std::is_arithmetic_v<Value> ||
    (std::is_trivially_copyable_v<Value> && alignof(Value) == 1);

template <RawValue Value>
Acad::ErrorStatus writeRaw(AcDbDwgFiler& filer, const Value& value) {
    return filer.writeBytes(&value, sizeof value);
}

template <RawValue Value>
Acad::ErrorStatus readRaw(AcDbDwgFiler& filer, Value& value) {
    return filer.readBytes(&value, sizeof value);
}

/// A count, then the values: `writeRawArray<std::uint8_t>(filer, reductions)`.
template <class Count, class Values>
requires RawValue<typename Values::value_type> Acad::ErrorStatus writeRawArray(
    AcDbDwgFiler& filer, const Values& values) {
    writeCount<Count>(filer, values.size());
    return filer.writeBytes(values.data(), values.size() * sizeof(typename Values::value_type));
}

template <class Count, RawValue Value>
Acad::ErrorStatus readRawArray(AcDbDwgFiler& filer, std::vector<Value>& values) {
    values.resize(readCount<Count>(filer, sizeof(Value)));
    return filer.readBytes(values.data(), values.size() * sizeof(Value));
}

/// Reads a format version. One that is newer than this release is `eMakeMeProxy`, which the reader
/// must answer at once.
Acad::ErrorStatus readFormatVersion(AcDbDwgFiler& filer, std::int16_t& version);

/// For members of dictionaries, and only in a write block: a hard pointer to the owner, which takes
/// the dictionary along into the other drawing.
Acad::ErrorStatus writeOwnerForWblock(AcDbDwgFiler& filer, const AcDbObject& object);
Acad::ErrorStatus skipOwnerForWblock(AcDbDwgFiler& filer);

// Texts are a byte count and the bytes, without terminator. A text that is read ends at its first
// zero, and a failed read leaves the output alone.

/// Short texts, as parts have them: a 16-bit count. What goes beyond 32,767 bytes is cut off at a
/// whole character, and the cut is logged.
Acad::ErrorStatus writeShortString(AcDbDwgFiler& filer, std::u16string_view text,
                                   TextEncoding encoding);
Acad::ErrorStatus writeShortString(AcDbDwgFiler& filer, std::string_view text,
                                   TextEncoding encoding);
Acad::ErrorStatus readShortString(AcDbDwgFiler& filer, std::u16string& text, TextEncoding encoding);
Acad::ErrorStatus readShortString(AcDbDwgFiler& filer, std::string& text, TextEncoding encoding);

/// Long texts: a 32-bit count. The narrow forms file their bytes as they stand; null is empty.
Acad::ErrorStatus writeCString(AcDbDwgFiler& filer, const char* text);
Acad::ErrorStatus writeAstr(AcDbDwgFiler& filer, std::string_view text);
Acad::ErrorStatus readAstr(AcDbDwgFiler& filer, std::string& text);
Acad::ErrorStatus writeUString(AcDbDwgFiler& filer, const ustr& text, TextEncoding encoding);
Acad::ErrorStatus readUString(AcDbDwgFiler& filer, ustr& text, TextEncoding encoding);

/// An unsigned 32-bit count, then long texts; written in UTF-8.
Acad::ErrorStatus writeStringList(std::span<const ustr> texts, AcDbDwgFiler& filer);
Acad::ErrorStatus readStringList(std::vector<ustr>& texts, AcDbDwgFiler& filer,
                                 TextEncoding encoding);

/// The previous release's texts, all in the ANSI code page. The first two are what the short and
/// the long writer make of that encoding; the terminated ones count their closing zero and are read
/// as long texts.
Acad::ErrorStatus writeLegacyString16(AcDbDwgFiler& filer, std::u16string_view text);
Acad::ErrorStatus writeLegacyString32(AcDbDwgFiler& filer, std::u16string_view text);
Acad::ErrorStatus writeLegacyTerminatedString(std::u16string_view text, AcDbDwgFiler& filer);
Acad::ErrorStatus writeLegacyTerminatedStringList(AcDbDwgFiler& filer, std::span<const ustr> texts);

/// A text in a block of `width` bytes, filled up with zeros and cut so that one is left. The reader
/// also takes a block without any.
Acad::ErrorStatus writeFixedString(AcDbDwgFiler& filer, std::u16string_view text, std::size_t width,
                                   TextEncoding encoding);
Acad::ErrorStatus readFixedString(AcDbDwgFiler& filer, ustr& text, std::size_t width,
                                  TextEncoding encoding);

/// 16 doubles, row by row.
Acad::ErrorStatus writeMatrix(AcDbDwgFiler& filer, const AcGeMatrix3d& matrix);
Acad::ErrorStatus readMatrix(AcDbDwgFiler& filer, AcGeMatrix3d& matrix);

/// A 32-bit count, then the points.
Acad::ErrorStatus writePointArray(AcDbDwgFiler& filer, std::span<const AcGePoint3d> points);
Acad::ErrorStatus readPointArray(AcDbDwgFiler& filer, std::vector<AcGePoint3d>& points);
