#pragma once

// Showing the warnings, and marking them in the working drawing. Marks lie in model space, and stay
// until the next marks or until the garbage is cleared.

#include <cstdint>
#include <span>

#include "drawing/database_queries.h"
#include "platform/host/geometry/point.h"
#include "platform/libraries/util/strings.h"

/// Runs the dialog, and marks what the user asks for there. `mode` is that of `warn_showDialog`;
/// the answer has its `WarningDialogResult` bits.
int showWarnings(int mode = 0, bool noDialog = false);

/// A cross, and the warning's own lines. Nothing for one without a place, or of another floor.
void markWarning(int index, bool zoom);

/// How the lines of warnings are drawn; the collision check chooses.
struct WarningMarkerStyle {
    static constexpr std::int16_t kByLayer = 256;

    ustr layer{kGarbageLayerName};
    std::int16_t colour = kByLayer;
};

WarningMarkerStyle& warningMarkerStyle();

/// A line in that style for each complete pair.
void drawPointPairs(std::span<const AcGePoint3d> points);
