#pragma once

#include "platform/windows/exports.h"

/// Whether the current viewport, and the sections and section marks of the working drawing's model
/// space, draw their boundaries. False when model space cannot be opened.
MODULE_EXPORT bool setSectionBoundaryDrawState(bool draw);
