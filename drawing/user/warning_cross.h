#pragma once

#include "platform/host/geometry/point.h"

/// Marks a world point with two lines in the user's plane. They lie in model space on the garbage
/// layer, which must exist, and go with its next clearing.
void drawWarningCross(const AcGePoint3d& point);
