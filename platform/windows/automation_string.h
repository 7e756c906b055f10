#pragma once

#include <memory>
#include <string_view>

// Automation strings as they cross a C interface: 16-bit characters with a closing 0, which one
// module allocates and another frees. A null string is the empty text.

char16_t* SysAllocString(std::u16string_view text);
void SysFreeString(char16_t* text);

namespace win {

struct FreeAutomationString {
    void operator()(char16_t* text) const { SysFreeString(text); }
};

/// Owns a string that another module has handed out.
using AutomationString = std::unique_ptr<char16_t, FreeAutomationString>;

}  // namespace win
