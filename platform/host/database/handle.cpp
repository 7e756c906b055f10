/*
 * Turns handles into hexadecimal text and back, 31 to "1F" for example.
 */
#include "platform/host/database/handle.h"

#include <charconv>
#include <cinttypes>
#include <cstdio>

AcDbHandle::AcDbHandle(std::string_view hexadecimal) {
    const char* end = hexadecimal.data() + hexadecimal.size();
    std::uint64_t value = 0;
    const auto [stop, error] = std::from_chars(hexadecimal.data(), end, value, 16);
    // Empty text, "0x1F", which stops at the x, and more than 64 bits all leave null.
    if (error == std::errc() && stop == end) {
        value_ = value;
    }
}

std::string AcDbHandle::ascii() const {
    char digits[2 * sizeof value_ + 1];
    std::snprintf(digits, sizeof digits, "%" PRIX64, value());
    return digits;
}
