#pragma once

#include "platform/windows/handles.h"

/// Shows the logo of `module` in the middle of `parent` and returns at once; the window goes by
/// itself. Does nothing while one is showing.
void showSplash(HMODULE module, HWND parent, unsigned milliseconds);

void destroySplash();
