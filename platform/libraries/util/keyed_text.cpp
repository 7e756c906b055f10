/*
 * Reads and writes numbers in a text of "key=value" pairs parted by semicolons. Reading and
 * setting share findValue(), so a repeated key is read and changed at its first place.
 */
#include "platform/libraries/util/keyed_text.h"

#include "platform/libraries/catalogue/internal/table_text.h"
#include "platform/windows/code_pages.h"

#include <optional>

namespace {

/// The value of a key, as a part of `text`.
std::optional<std::string_view> findValue(std::string_view text, std::string_view key) {
    while (!text.empty()) {
        const std::string_view pair = text.substr(0, text.find(';'));
        const std::size_t equals = pair.find('=');
        // A part without "=" is skipped, and the whole key must match, so "D" does not find "CD".
        if (equals != std::string_view::npos &&
            win::equalsIgnoringCase(pair.substr(0, equals), key)) {
            return pair.substr(equals + 1);
        }
        // The last pair may lack its semicolon, so the step is limited to what is left.
        text.remove_prefix(std::min(text.size(), pair.size() + 1));
    }
    return std::nullopt;
}

/// Without exponent, since the text also names the product to people.
std::string printValue(double value) {
    // Enough for any finite double: the largest has 309 digits before the point, and tiny ones
    // need fewer than 330 characters.
    char digits[400];
    return {
        digits,
        std::to_chars(std::begin(digits), std::end(digits), value, std::chars_format::fixed).ptr};
}

}  // namespace

std::optional<double> util_findKeyNumber(std::string_view text, std::string_view key) {
    double number = 0;
    return parseCell(findValue(text, key).value_or(""), number) ? std::optional(number)
                                                                : std::nullopt;
}

double util_getKeyNumber(std::string_view text, std::string_view key) {
    return util_findKeyNumber(text, key).value_or(0);
}

bool util_setKeyNumber(std::string& text, std::size_t size, std::string_view key, double value) {
    if (key.empty() || key.find_first_of("=;") != std::string_view::npos || !std::isfinite(value)) {
        return false;
    }
    std::string changed = text;
    if (const auto old = findValue(text, key)) {
        // The found value points into `text`, and its offset there also fits the still identical
        // copy.
        changed.replace(old->data() - text.data(), old->size(), printValue(value));
    } else {
        if (!changed.empty() && changed.back() != ';') {
            changed += ';';
        }
        changed += std::string(key) + '=' + printValue(value) + ';';
    }
    // Equality is refused too, since the terminator needs one more byte.
    if (changed.size() >= size) {
        return false;
    }
    text = std::move(changed);
    return true;
}
