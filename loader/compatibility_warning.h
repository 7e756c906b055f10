#pragma once

#include "platform/windows/handles.h"

/// Warns that earlier versions cannot read what this one saves, unless the user has asked not to
/// be told again. It speaks the user's language only with `translate`.
void showCompatibilityWarning(HWND parent, bool translate);
