#pragma once

#include <optional>
#include <vector>

#include "editing/collision/collision_record.h"
#include "platform/records/collision_settings.h"

class ZirnProgress;

/// Reports the pairs that collide in the order of the list, and answers their number; nothing after
/// a cancel. The records have their bodies, and the progress has a step for each.
std::optional<int> reportCollisions(const std::vector<CollisionRecord>& records,
                                    const CollisionSettings& settings, ZirnProgress& progress);
