#pragma once

#include "drawing/user/progress.h"

/// Thrown by who learns that the user has cancelled the making of a section.
struct SectionProgressException {
    enum Code { kWhileCollecting = -1, kWhileDrawing = -2, kWhileMakingParts = -3 };

    Code code;
};

/// Progress without a known total: the bar fills once for each thousand steps, and the title tells
/// which thousand it is.
class SectionProgress : public ZirnProgress {
public:
    explicit SectionProgress(int titleTextId);

    /// True when the user has cancelled.
    bool step();

private:
    int count_ = 0;  ///< Within the current thousand.
    int thousands_ = 0;
    ustr title_;
};
