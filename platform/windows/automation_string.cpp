/*
 * Allocates with `new[]` and frees with `delete[]`, which must stay a pair.
 */
#include "platform/windows/automation_string.h"

char16_t* SysAllocString(std::u16string_view text) {
    auto* copy = new char16_t[text.size() + 1]();
    text.copy(copy, text.size());
    return copy;
}

void SysFreeString(char16_t* text) {
    delete[] text;
}
