#pragma once

#include <charconv>
#include <string>

/// A number for people and pictures: at most `places` decimals, no trailing zeros, no "-0".
inline std::string decimal(double value, int places) {
    char digits[400];  // The largest double has 309 before its point.
    char* end =
        std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, places).ptr;
    std::string text(digits, end);
    if (text.find('.') != std::string::npos) {
        text.erase(text.find_last_not_of('0') + 1);
    }
    if (text.ends_with('.')) {
        text.pop_back();
    }
    return text == "-0" ? "0" : text;
}
