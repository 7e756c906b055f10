#pragma once

// What must hold of the working drawing after any edit. Each check answers one line for a flaw.

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "platform/host/database/types.h"
#include "platform/host/geometry/vector.h"

/// Everything that a part or a dimension line names.
AcDbObjectIdArray linksOf(AcDbObjectId id);

/// Links that are dead or go one way only, values that are not finite, GUIDs that two parts share.
std::vector<std::string> flawsOfData(const AcDbObjectIdArray& entities);

/// What `network::flaws` finds, and runs with a free end, which no edit leaves behind.
std::vector<std::string> flawsOfShape();

/// The direction of each run of the working drawing.
using Ways = std::map<AcDbObjectId, AcGeVector3d>;
Ways waysOfRuns();
/// The runs that lead the other way. Only edits that turn parts may do that.
std::vector<std::string> turnedRuns(const Ways& before, const Ways& after);
/// The branches whose collar would have to be bent. `after` is what holds now.
std::vector<std::string> turnedBranches(const Ways& before, const Ways& after);

/// How far from each part the leaders of its labels begin.
using LeaderGaps = std::map<std::pair<AcDbObjectId, AcDbObjectId>, double>;
LeaderGaps leaderGaps(const AcDbObjectIdArray& entities);
/// The labels that an edit has left behind.
std::vector<std::string> strayLeaders(const LeaderGaps& before, const LeaderGaps& after);
