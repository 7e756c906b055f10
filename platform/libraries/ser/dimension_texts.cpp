/*
 * Sorts dimension text formats by what their first field contains, and keeps state for the whole
 * library: two callbacks for the drawing's active format and a list of text styles. The format
 * tests depend on their argument alone. Storing and reading the active format answer false until
 * the matching callback is set.
 */
#include "platform/libraries/ser/zirn_ser.h"

#include "platform/libraries/frame/call_log.h"

#include <vector>

namespace {

constexpr std::u16string_view kBalanceInLitres = u"{Q1}";
constexpr std::u16string_view kBalanceInCubicMetres = u"{Q8}";
constexpr int kRunningIndexProperty = 116;

SetActiveDimFormatCallback setActiveFormat = nullptr;
GetActiveDimFormatCallback getActiveFormat = nullptr;
std::vector<ustr> textStyles;

// Only the text before the first ';' counts, so "a;{Q1}" does not hold "{Q1}". Without a ';' the
// whole format is searched.
bool firstFieldHolds(std::u16string_view format, std::u16string_view text) {
    return format.substr(0, format.find(u';')).find(text) != std::u16string_view::npos;
}

// The prefix must stand directly before the placeholder: "+{Q1}" matches, "+ {Q1}" does not.
bool holdsBalanceBehind(std::u16string_view format, const ustr& prefix) {
    return firstFieldHolds(format, prefix + ustr(kBalanceInLitres)) ||
           firstFieldHolds(format, prefix + ustr(kBalanceInCubicMetres));
}

}  // namespace

bool ser_isFlowBalanceFormat(std::u16string_view format) {
    return holdsBalanceBehind(format, u"");
}

// Each format that passes here is a flow balance format as well.
bool ser_isSignedFormat(std::u16string_view format) {
    return holdsBalanceBehind(format, u"+") || holdsBalanceBehind(format, u"-") ||
           holdsBalanceBehind(format, u"±");
}

bool ser_isSlashFormat(std::u16string_view format) {
    return firstFieldHolds(format, u"/");
}

bool ser_isCubicMetresPerHourFormat(std::u16string_view format) {
    return firstFieldHolds(format, kBalanceInCubicMetres);
}

// Null for any code but the one known here.
const char* ser_propertyCodeText(int propertyCode) {
    return propertyCode == kRunningIndexProperty ? "TC" : nullptr;
}

void setSer_SetActiveDimFormatToDwgCallback(SetActiveDimFormatCallback callback) {
    CallLog::enter("ZirnSer", __func__);
    setActiveFormat = callback;
}

void setSer_GetActiveDimFormatFromDwgCallback(GetActiveDimFormatCallback callback) {
    CallLog::enter("ZirnSer", __func__);
    getActiveFormat = callback;
}

// False may mean that no callback is set or that the callback itself answered false.
bool ser_storeActiveDimFormat(const DimensionTextFormat& item) {
    return setActiveFormat && setActiveFormat(item);
}

bool ser_readActiveDimFormat(int kind, DimensionTextFormat& item) {
    return getActiveFormat && getActiveFormat(kind, item);
}

void vyltxtstyle_release_stylelist() {
    CallLog::enter("ZirnSer", __func__);
    textStyles.clear();
}

void ser_addTextStyle(std::u16string_view name) {
    CallLog::enter("ZirnSer", __func__, 163);
    // Names are appended in order of arrival, duplicates included.
    textStyles.emplace_back(name);
}

std::span<const ustr> ser_textStyles() {
    // A view of the list itself: adding a style may move the elements and releasing the list
    // removes them, so the span must not be kept across either.
    return textStyles;
}
