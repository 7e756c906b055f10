#pragma once

// Taking texts apart, the same in every locale.

#include <charconv>
#include <cmath>
#include <optional>
#include <string_view>
#include <vector>

namespace win {

/// Without the white space at both ends. The answers of these four point into `text`.
std::string_view trimmed(std::string_view text);
std::u16string_view trimmed(std::u16string_view text);

/// The pieces between white space of any kind and length.
std::vector<std::string_view> splitWords(std::string_view text);
std::vector<std::u16string_view> splitWords(std::u16string_view text);

/// Nothing unless the whole text is one finite decimal number that fits the type. It may have a
/// sign, but no blanks.
template <class Number>
std::optional<Number> strictNumber(std::string_view text) {
    if (text.starts_with('+') && !text.starts_with("+-")) {
        text.remove_prefix(1);
    }
    Number number{};
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    if (error != std::errc() || stop != end || !std::isfinite(static_cast<double>(number))) {
        return std::nullopt;
    }
    return number;
}

}  // namespace win
