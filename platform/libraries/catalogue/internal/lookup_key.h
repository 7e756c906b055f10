#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/windows/code_pages.h"

inline void appendToKey(std::string& key, std::string_view text) {
    if (std::ranges::any_of(text, [](unsigned char byte) { return byte >= 0x80; })) {
        key += win::toUpper(text);
    } else {
        for (const char letter : text) {
            key += letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 'a' + 'A') : letter;
        }
    }
    key += '\0';
}

inline void appendToKey(std::string& key, int number) {
    key += std::to_string(number);
    key += '\0';
}

/// One key of several texts and numbers, the same whatever the case of the texts.
template <class... Values>
std::string lookupKey(const Values&... values) {
    std::string key;
    (appendToKey(key, values), ...);
    return key;
}
