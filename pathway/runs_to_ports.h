#pragma once

// Connectors, boxes and most devices fetch their runs when they are redimensioned. Components,
// radiators and manifolds do not: whoever has moved or resized one of those brings the runs.

#include <optional>

#include "pathway/base/port_placement.h"
#include "store/transaction.h"

class ZIRNPathwayObject;
class ZIRNPathwaySegment;

/// The part's port, with its reduction, that belongs to the run; nothing when none does. That is
/// not always the one that lies nearest to the run's end.
std::optional<Port> portOfRun(const ZIRNPathwayObject& part, const ZIRNPathwaySegment& run);

/// Moves the end of a run of a component or a device onto its own port; the other end stays. A run
/// that is in place is not opened for write. Works in the current transaction.
///
/// Where the part stands may tell which end is its own, so it must not have moved by more than the
/// run's length.
///
/// False when the run is left where it was, because it would turn round or does not open.
bool bringRunToPort(const ZIRNPathwaySegment& run, const ZIRNPathwayObject& part,
                    OnLock onLock = OnLock::kPassOver);
/// All of the part's runs. False when one is left; the others are brought all the same.
bool bringRunsToPorts(const ZIRNPathwayObject& part, OnLock onLock = OnLock::kPassOver);
