#pragma once

#include <string_view>

#include "platform/windows/handles.h"

/// Has the host play the lines as a script. False when one fails, and when `window` is not the
/// host's main window.
bool zirnproSendCommand(HWND window, std::string_view lines);
