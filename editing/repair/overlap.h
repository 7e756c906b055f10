#pragma once

#include "editing/repair/refusal.h"
#include "platform/host/database/types.h"

/// Refuses neighbours of one fitting or component that lie inside each other: on one line within
/// their sizes, and with an end of one between the ends of the other. Two runs between the same two
/// points pass. Works in the current transaction.
std::optional<Refusal> checkOverlap(const AcDbObjectIdArray& connections);
