#pragma once

// Between the product's wide texts and the host's narrow ones, which are UTF-8.

#include "platform/libraries/util/strings.h"

/// Null is the empty text.
inline astr makeAstr(const char* text) {
    return text;
}

inline astr wideToAstr(std::u16string_view text) {
    return TCHAR2utf8(text);
}

inline ustr narrowToUstr(std::string_view text) {
    return utf82TCHAR(text);
}

/// Bytes in the ANSI code page: for streams and callers that hold such, never for the host.
inline astr wideToAnsi(std::u16string_view text) {
    return TCHAR2char(text);
}

/// Changes 'a' to 'z', and no other letter.
void upperCaseAscii(ustr& text);
