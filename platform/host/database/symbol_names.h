#pragma once

#include <algorithm>
#include <string_view>

inline constexpr std::string_view kNotInSymbolNames = "<>/\\\":;?*|,=`";

/// Whether a layer, a block or another record may be given that name from outside. The tables take
/// more: the host itself names records with '*' and '|'.
inline bool acdbIsValidSymbolName(std::string_view name) {
    return !name.empty() && name.find_first_of(kNotInSymbolNames) == name.npos &&
           std::ranges::none_of(name, [](unsigned char character) { return character < ' '; });
}
