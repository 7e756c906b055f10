#pragma once

// The collision check, for sibling modules; see docs/collisions.md. They bind these by name.

#include <cstdint>

#include "platform/windows/exports.h"

/// Clears the last marks and all warnings, lets the user pick a window, and shows what collides in
/// it. If the user's settings say so, the outlines go on that layer, which may be null, in that
/// colour. False when the user cancels, when there is nothing to check, and after an exception.
MODULE_EXPORT bool doCollisionCheckU(const char16_t* markerLayer, std::int16_t markerColour);
/// The name is ANSI.
MODULE_EXPORT bool doCollisionCheckA(const char* markerLayer, std::int16_t markerColour);
