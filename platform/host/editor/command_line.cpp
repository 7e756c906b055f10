/*
 * Routes text to the console of the editor state while a host context exists, and to standard
 * output otherwise. Formatted text is built in full first and then goes the same way as plain
 * text.
 */
#include "platform/host/editor/command_line.h"

#include "platform/host/editor/internal/editor_state.h"
#include "platform/windows/ui/message_box.h"
#include "platform/windows/ui/window.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

int acutPrintf(const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    char* text = nullptr;
    const int length = vasprintf(&text, format, arguments);
    va_end(arguments);
    // After a failure the pointer may be undefined, so it is neither read nor freed.
    if (length < 0) {
        return RTERROR;
    }
    // The length goes along, so a zero byte written by %c does not cut the text short.
    acedPrompt({text, static_cast<std::size_t>(length)});
    std::free(text);
    return RTNORM;
}

int acedPrompt(std::string_view text) {
    if (HostContext::current()) {
        editorState().console.print(text);
    } else {
        std::fwrite(text.data(), 1, text.size(), stdout);
    }
    return RTNORM;
}

void printLine(std::string_view text) {
    hostReport(text);
}

void connectCommandLine(std::FILE* stream) {
    editorState().console.connectTo(stream);
}

std::string takePrintedText() {
    return editorState().console.takePrinted();
}

std::string takePromptText() {
    return editorState().console.takePrompts();
}

int acedAlert(std::string_view text) {
    win::messageBox(adsw_acadMainWnd(), text, "Alert", MB_OK | MB_ICONWARNING);
    return RTNORM;
}

HWND adsw_acadMainWnd() {
    return HostContext::current() ? win::mainWindow() : nullptr;
}
