#pragma once

// What LIST prints alike for pathway objects and accessories.

#include <optional>

#include "platform/libraries/util/strings.h"

class ZIRNPart;

/// Group, text and number, such as "G1 TK-007"; nothing for a part without a running index.
std::optional<ustr> listedRunningIndex(const ZIRNPart& part);
void listDeviceId(const ZIRNPart& part);
/// One line, in the user's coordinates.
void listPositionOf(const ZIRNPart& part);
