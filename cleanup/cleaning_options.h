#pragma once

#include "platform/host/database/color.h"

/// What one run does.
struct CleaningOptions {
    enum class Range { kSelection, kModelSpace };

    bool audits = false;
    bool fixesErrors = false;
    bool purges = false;
    bool changesColors = false;
    int color = AcDb::kColorWhite;  ///< 1 to 255, or by layer.
    Range range = Range::kSelection;
};
