#pragma once

#include "platform/windows/handles.h"

#include <cstdio>
#include <string>
#include <string_view>

/// Prints on the command line, verbatim: no line break is added. Answers RTNORM.
[[gnu::format(printf, 1, 2)]] int acutPrintf(const char* format, ...);
int acedPrompt(std::string_view text);

/// Prints a message of the host on a line of its own.
void printLine(std::string_view text);

/// From now on the command line is written to `stream`. Until then it is kept, for the two
/// functions below.
void connectCommandLine(std::FILE* stream);
/// What was printed since the last call, verbatim.
std::string takePrintedText();
/// The prompts with their answers since the last call, as far as CMDECHO let them show.
std::string takePromptText();

/// A message box with an OK button, owned by the main window.
int acedAlert(std::string_view text);

/// Null while there is no host context.
HWND adsw_acadMainWnd();
