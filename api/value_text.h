#pragma once

// Values travel through the interface as texts. Numbers are read as the C library reads them:
// leading blanks are skipped, and reading stops at the first character that does not fit.

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "platform/host/database/handle.h"
#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"
#include "platform/host/geometry/vector.h"
#include "platform/libraries/util/strings.h"

namespace api {

/// No coordinate that a caller gives may lie further from 0.
constexpr double kLargestCoordinate = 1e9;

/// The pieces between separators, without the empty ones.
std::vector<ustr> splitPath(std::u16string_view text, char16_t separator = u'/');

/// What lies beyond 32 bits becomes the nearest that fits; nothing wraps.
std::optional<std::int32_t> scanInteger(std::u16string_view text);
/// Reads as many numbers as it can, and answers their count. "nan" and "inf" are numbers here.
std::size_t scanNumbers(std::u16string_view text, std::span<double> numbers);
/// The first of them.
std::optional<double> scanNumber(std::u16string_view text);
/// Both are 0 for a text without a number.
std::int32_t toInteger(std::u16string_view text);
double toDouble(std::u16string_view text);
/// Nothing for fewer than three numbers.
std::optional<AcGePoint3d> scanPoint(std::u16string_view text);
/// False also for what is not finite.
bool isWithinLimits(const AcGePoint3d& point);

ustr integerText(std::int64_t number);
/// With six decimals.
ustr realText(double number);
ustr pointText(const AcGePoint3d& point);
ustr vectorText(const AcGeVector3d& vector);

/// The texts of the items, with a blank between them.
template <class Items, class TextOf>
ustr listText(const Items& items, TextOf textOf) {
    ustr text;
    for (const auto& item : items) {
        text += (text.empty() ? u"" : u" ") + textOf(item);
    }
    return text;
}

/// Hexadecimal, without leading zeros; "0" for the null handle and id.
ustr handleText(AcDbHandle handle);
ustr handleTextOfId(AcDbObjectId id);
/// Null when the working drawing has no such object.
AcDbObjectId idOfHandleText(std::u16string_view text);
/// The same for who edits networks. They lie in model space: a part of a block would be changed in
/// all its insertions.
AcDbObjectId idInModelSpace(std::u16string_view handle);

}  // namespace api
