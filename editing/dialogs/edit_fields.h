#pragma once

// Values in edit controls. A control may show less than a value holds, so what the user leaves as
// it is shown is read back as the value that it was.

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "platform/libraries/util/strings.h"
#include "platform/windows/handles.h"

/// Shows the start of the text, and lets the user type no more than that many characters.
void showText(HWND edit, std::u16string_view text, std::size_t longest);
ustr readText(HWND edit, std::u16string_view present, std::size_t longest);

/// To a hundredth.
void showNumber(HWND edit, double number);
/// Both are false, with the number as it was, unless the control holds one within the range.
bool readNumber(HWND edit, double& number, double lowest, double highest);
bool readNumber(HWND edit, std::int16_t& number, int lowest, int highest);
