#pragma once

#include <cstdint>
#include <span>

#include "platform/windows/handles.h"

/// Shows the names of the open project's systems whose ids a drawing's table holds.
void ser_showSystemsDialog(HWND parent, std::span<const std::int32_t> table);
