#pragma once

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"
#include "platform/host/result_buffer.h"

#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// One answer to one prompt: a text as it would be typed (empty for Enter), a number, a point in
/// user coordinates, or an entity.
using CommandItem = std::variant<std::string, int, double, AcGePoint3d, AcDbObjectId>;

/// Runs the commands that the items spell, also inside a command or a notification. A command that
/// asks for more than there is gets a cancel. Answers RTNORM when all have ended; else RTCAN or
/// RTERROR, and the remaining items are dropped.
int acedCommandItems(std::vector<CommandItem> items);

/// `acedCommand("_ZOOM", "_W", corner, opposite)`
template <class... Items>
int acedCommand(const Items&... items) {
    return acedCommandItems({CommandItem(items)...});
}
