#pragma once

#include "platform/windows/handles.h"

/// The main module as the system knows it: the holder of its templates and pictures.
HINSTANCE getModuleInstance();

/// The product's icon among the module's resources.
inline constexpr int kApplicationIcon = 9;
