#include "loader/messages.h"

#include <cstdarg>
#include <cstdio>

#include "platform/host/editor/command_line.h"
#include "platform/windows/ui/message_box.h"

void printLoaderMessage(const char* format, ...) {
    constexpr std::size_t kLongestMessage = 799;
    char text[kLongestMessage + 1];
    std::va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    if (length > 0) {
        acedPrompt(text);
    }
}

void beepTwice() {
    win::beep();
    win::beep();
}
