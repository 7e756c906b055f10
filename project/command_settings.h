#pragma once

#include <cstdint>

#include "platform/host/database/object_id.h"

class AcDbDatabase;

/// The settings of a drawing that a product command has for itself while it runs. In the drawing's
/// file, and whenever no command runs, they are the user's.
struct CommandSettings {
    AcDbObjectId currentLayer;
    double elevation = 0;
    double angleBase = 0;
    bool anglesClockwise = false;
    std::int16_t dragMode = 0;

    static CommandSettings of(const AcDbDatabase& database);
    /// No undo step of its own, and no change that a user would be asked about. Layer 0 stands in
    /// for a layer that has gone.
    void applyTo(AcDbDatabase& database) const;
};
