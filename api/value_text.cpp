/*
 * Converts between the interface's texts and numbers, points and handles. Number texts are
 * narrowed and given to the C library under a fixed locale; `scanNumbers` does this for single
 * doubles and for points, `scanInteger` for whole numbers. In the other direction, reals and
 * vectors lose the sign of a rounded zero before they are formatted. Handles are looked up in the
 * working drawing, so the answer depends on which drawing that is.
 */
#include "api/value_text.h"

#include <algorithm>
#include <array>
#include <clocale>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "drawing/product_entity.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/windows/text.h"

namespace api {
namespace {

// Keeps the decimal sign a point whatever locale the process has set; with a decimal comma "1.5"
// would read as 1. Made once and kept for the life of the process.
locale_t plainLocale() {
    static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
    return locale;
}

/// What would read "-0.000000" becomes 0, since filters compare texts.
double withoutSignOfZero(double number) {
    // At six decimals -4e-7 would print as "-0.000000" and so becomes 0, while -6e-7 still prints
    // as "-0.000001".
    constexpr double kHalfOfLastDecimal = 5e-7;
    return std::abs(number) <= kHalfOfLastDecimal ? 0.0 : number;
}

}  // namespace

std::vector<ustr> splitPath(std::u16string_view text, char16_t separator) {
    std::vector<ustr> pieces;
    for (std::size_t start = 0; start < text.size();) {
        // After the last separator `find` answers npos, which `min` turns into the end of the
        // text; adding 1 to that ends the loop. "/Part//ID" gives "Part" and "ID".
        const std::size_t end = std::min(text.find(separator, start), text.size());
        if (end > start) {
            pieces.emplace_back(text.substr(start, end - start));
        }
        start = end + 1;
    }
    return pieces;
}

std::optional<std::int32_t> scanInteger(std::u16string_view text) {
    using Limits = std::numeric_limits<std::int32_t>;
    const astr narrow = wideToAstr(text);
    char* end = nullptr;
    const long long number = strtoll_l(narrow.c_str(), &end, 10, plainLocale());
    if (end == narrow.c_str()) {
        return std::nullopt;
    }
    // `strtoll_l` itself stops at the 64-bit limits, so clamping holds for longer numbers too:
    // 5000000000 becomes 2147483647.
    return static_cast<std::int32_t>(std::clamp<long long>(number, Limits::min(), Limits::max()));
}

std::size_t scanNumbers(std::u16string_view text, std::span<double> numbers) {
    const astr narrow = wideToAstr(text);
    const char* next = narrow.c_str();
    std::size_t count = 0;
    while (count < numbers.size()) {
        char* end = nullptr;
        const double number = strtod_l(next, &end, plainLocale());
        // An unmoved `end` means that no number starts here. "1 2 x" read into three places gives
        // 2 and leaves the third as it was.
        if (end == next) {
            break;
        }
        numbers[count++] = number;
        next = end;
    }
    return count;
}

std::int32_t toInteger(std::u16string_view text) {
    return scanInteger(text).value_or(0);
}

std::optional<double> scanNumber(std::u16string_view text) {
    double number = 0.0;
    return scanNumbers(text, {&number, 1}) > 0 ? std::optional(number) : std::nullopt;
}

double toDouble(std::u16string_view text) {
    return scanNumber(text).value_or(0.0);
}

std::optional<AcGePoint3d> scanPoint(std::u16string_view text) {
    std::array<double, 3> xyz{};
    if (scanNumbers(text, xyz) != xyz.size()) {
        return std::nullopt;
    }
    return AcGePoint3d(xyz[0], xyz[1], xyz[2]);
}

bool isWithinLimits(const AcGePoint3d& point) {
    return std::abs(point.x) <= kLargestCoordinate && std::abs(point.y) <= kLargestCoordinate &&
           std::abs(point.z) <= kLargestCoordinate;
}

ustr integerText(std::int64_t number) {
    return narrowToUstr(std::to_string(number));
}

ustr realText(double number) {
    return formatText(u"%f", withoutSignOfZero(number));
}

ustr pointText(const AcGePoint3d& point) {
    return vectorText(point.asVector());
}

ustr vectorText(const AcGeVector3d& vector) {
    return formatText(u"%f %f %f", withoutSignOfZero(vector.x), withoutSignOfZero(vector.y),
                      withoutSignOfZero(vector.z));
}

ustr handleText(AcDbHandle handle) {
    return narrowToUstr(handle.ascii());
}

ustr handleTextOfId(AcDbObjectId id) {
    return handleText(id.handle());
}

AcDbObjectId idOfHandleText(std::u16string_view text) {
    const AcDbHandle handle(wideToAstr(win::trimmed(text)));
    const AcDbDatabase* database = acdbWorkingDatabase();
    AcDbObjectId id;
    if (!database || handle.isNull() || database->getAcDbObjectId(id, handle) != Acad::eOk) {
        return {};
    }
    return id;
}

AcDbObjectId idInModelSpace(std::u16string_view handle) {
    const AcDbObjectId id = idOfHandleText(handle);
    // An id that does not open as an entity, the null id included, ends as null, just like an
    // entity outside model space.
    const AcDbObjectPointer<AcDbEntity> entity{id};
    return entity && isInModelSpace(*entity) ? id : AcDbObjectId();
}

}  // namespace api
