#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "editing/collision/check_volume.h"
#include "platform/libraries/duc/collision_dialog.h"

/// One collision check in the working drawing, from the user's window to the list of warnings.
/// The settings are asked for at the first check, and kept for as long as the module is loaded.
class QmCollisionCheck {
public:
    /// Binds the electrical module and the architecture extension.
    QmCollisionCheck();

    /// False when the user cancels, and when the window holds nothing to check. Layer and colour
    /// count only where the settings ask for a marker layer.
    bool run(std::u16string_view markerLayer, std::int16_t markerColour);

private:
    /// False after a cancel.
    bool askSettings() const;
    std::optional<CheckWindow> pickWindow() const;

    CollisionAvailability available_;
};
