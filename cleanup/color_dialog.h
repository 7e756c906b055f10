#pragma once

#include <optional>

#include "platform/windows/handles.h"

/// Lets the user choose a colour: 1 to 255, or where that is allowed, by layer. Nothing when the
/// dialog is cancelled.
std::optional<int> selectColor(HWND owner, int current, bool allowsByLayer);
