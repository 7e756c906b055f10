#pragma once

#include "platform/windows/handles.h"

#include <string>
#include <string_view>

/// Prints on the command line, verbatim: no line break is added. Answers RTNORM.
[[gnu::format(printf, 1, 2)]] int acutPrintf(const char* format, ...);
int acedPrompt(std::string_view text);

/// Prints a message of the host on a line of its own.
void printLine(std::string_view text);

/// A message box with an OK button, owned by the main window.
int acedAlert(std::string_view text);

/// Null while there is no host context.
HWND adsw_acadMainWnd();
