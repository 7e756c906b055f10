#pragma once

// What must hold of the working drawing after any edit. Each check answers one line for a flaw.

#include <string>
#include <vector>

#include "platform/host/database/types.h"

/// Everything that a part or a dimension line names.
AcDbObjectIdArray linksOf(AcDbObjectId id);

/// Links that are dead or go one way only, values that are not finite, GUIDs that two parts share.
std::vector<std::string> flawsOfData(const AcDbObjectIdArray& entities);

/// Ends of runs that lie more than 0.1 from the port of their neighbour, and ports of grilles that
/// lie as far from their run's wall.
std::vector<std::string> gaps();

/// Whether a run is shorter than twice the largest size at its fittings, which may then lack room.
bool hasCrampedRun();
