#pragma once

#include <string>

#include "platform/windows/ui/painter.h"

/// A numbered colour as it shows on white paper.
win::Rgb aciToRgb(int index);

/// "RED" for 1, "Acad-140" for one without a name.
std::string colorName(int index);
