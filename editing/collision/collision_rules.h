#pragma once

// What the settings of a collision check mean.

#include <cstdint>
#include <optional>

#include "platform/records/collision_settings.h"

/// The groups that are checked against each other. The numbers choose a warning's type and text.
enum class CollisionCategory {
    kDuctwork = 1,
    kPipeLow = 2,   ///< Heating, water and sprinklers.
    kPipeHigh = 3,  ///< Sewers.
    kElectrical = 4,
    kArchitecture = 5,
    kOther = 6,
};

/// Ducts, pipes and electrical objects against each other, and no more.
CollisionSettings firstCollisionSettings();

/// Nothing for a system type of no group, and for a group that is checked against none.
std::optional<CollisionCategory> categoryOfSystemType(const CollisionSettings& settings,
                                                      int systemType);

/// In either order.
bool isPairDisabled(const CollisionSettings& settings, CollisionCategory first,
                    CollisionCategory second);

/// What the objects of a group keep free around them.
std::int32_t clearanceOf(const CollisionSettings& settings, CollisionCategory category);
