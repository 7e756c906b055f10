#pragma once

#include "drawing/coordinates/geometry.h"
#include "platform/libraries/util/strings.h"

/// What a part tells about itself when it is picked: its kind and, when one looks along it, its
/// ends.
struct PartPick : SegmentLineResult {
    ustr name;
};
