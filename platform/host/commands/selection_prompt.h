#pragma once

#include <string_view>
#include <vector>

#include "platform/host/database/object_id.h"

/// Whether a command can do with entities on locked layers.
enum class LockedLayers {
    kLeaveOut,  ///< They are left out, and their number is printed.
    kInclude,   ///< For commands that only read.
};

/// Asks for entities of the current space until Enter: by point, "W" or "C" and two corners, "L"
/// (last), "P" (previous), "ALL", or "H" and a handle. Answers each entity once, in the order of
/// selection; the answer may be empty. Throws `CommandCancelled` like every other question.
std::vector<AcDbObjectId> askSelection(LockedLayers locked = LockedLayers::kLeaveOut,
                                       std::string_view prompt = "Select objects: ");

/// `ids` without the entities on locked layers, whose number is printed.
std::vector<AcDbObjectId> withoutLocked(std::vector<AcDbObjectId> ids);
