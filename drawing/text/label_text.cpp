/*
 * Formats numbers for labels, fills in placeholders and asks what a format shows. The three
 * formatters differ only in how they bound the number of decimals that `decimalsFor` finds.
 */
#include "drawing/text/label_text.h"

#include <algorithm>
#include <cmath>

#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/viewport_records.h"

namespace {

constexpr int kMostDecimals = 9;
constexpr double kOneDecimalFrom = 10;

/// What is too small to show even with the most decimals gets one.
int decimalsFor(double value, int digits) {
    // For 3 digits the limit starts at 100 and falls tenfold with each decimal: 457 passes at once
    // with none, 12.3 passes at 10 with one, and 0.0123 passes at 0.01 with four.
    double limit = std::pow(10.0, digits - 1);
    for (int decimals = 0; decimals <= kMostDecimals; ++decimals, limit *= 0.1) {
        if (std::abs(value) >= limit) {
            return decimals;
        }
    }
    return 1;
}

int atLeastOneDecimalFor(double value, int digits) {
    return value >= kOneDecimalFrom ? 1 : std::max(decimalsFor(value, digits), 1);
}

ustr withDecimals(double value, int decimals) {
    return formatText(u"%.*f", decimals, value);
}

std::u16string_view firstField(std::u16string_view text) {
    // Without a ';' the whole text is the first field.
    return text.substr(0, text.find(u';'));
}

}  // namespace

ustr formatSignificant(double value, int digits) {
    return withDecimals(value, decimalsFor(value, digits));
}

ustr formatSignificantOneDecimal(double value, int digits) {
    return withDecimals(value, atLeastOneDecimalFor(value, digits));
}

ustr formatSignificantTwoDecimals(double value, int digits) {
    // 0.0123 with 3 digits would take four decimals and is held to two: "0.01".
    return withDecimals(value, std::min(atLeastOneDecimalFor(value, digits), 2));
}

bool substitutePlaceholder(std::u16string_view text, std::u16string_view token,
                           std::u16string_view replacement, char16_t open, std::size_t maxLength,
                           ustr& out) {
    if (text.find(open) == text.npos) {
        out = ustr(text);
        return true;
    }
    ustr result;  // `out` may be the text itself.
    while (!text.empty()) {
        if (text.front() == open && text.starts_with(token)) {
            // The replacement is not searched again, so a token inside it stays as it is.
            result += replacement;
            const std::size_t close = text.find(u'}');
            // "{Hd:1} m" with the token "{Hd" leaves " m" to copy. Without a '}' the rest of the
            // text is dropped.
            text.remove_prefix(close == text.npos ? text.size() : close + 1);
        } else {
            result += text.front();
            text.remove_prefix(1);
        }
    }
    out = ustr(cutAtCharacter(std::u16string_view(result), maxLength));
    return false;
}

bool hasHdToken(std::u16string_view text) {
    return text.find(u"{Hd}") != text.npos;
}

bool hasNoToken(std::u16string_view text) {
    return firstField(text).find(u"{NO}") != text.npos;
}

bool showsFlowBalance(std::u16string_view format) {
    return ser_isFlowBalanceFormat(firstField(format));
}

bool showsSignedFlow(std::u16string_view format) {
    return ser_isSignedFormat(format);
}

bool showsSlashedValues(std::u16string_view format) {
    return ser_isSlashFormat(format);
}
