#pragma once

// ZirnA2D, the shape library: it turns the record of a part into its picture, its ports and its
// measures. The number behind a function is its ordinal.

#include "platform/libraries/a2d/linetype_dialog.h"
#include "platform/libraries/a2d/manifold.h"
#include "platform/libraries/a2d/part_drawing.h"
#include "platform/libraries/a2d/part_queries.h"
#include "platform/libraries/a2d/shape_registry.h"
