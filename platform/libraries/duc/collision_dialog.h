#pragma once

#include "platform/records/collision_settings.h"
#include "platform/windows/handles.h"

/// What a collision check can take in, as things stand.
struct CollisionAvailability {
    bool architecture = false;
    bool externalReferences = false;
    bool electrical = false;
};

/// Switches off what is not available.
void duc_applyAvailability(CollisionSettings& settings, const CollisionAvailability& available);

inline constexpr int kCollisionSettingsAccepted = 0;

/// Its fields are named as the record's members. What is not available stays off, and clearances
/// are brought into 0 to 10,000. Any answer but `kCollisionSettingsAccepted` is a cancel, which
/// leaves the record as it was.
int duc_collisionSettings(HWND parent, CollisionSettings& settings,
                          const CollisionAvailability& available);
