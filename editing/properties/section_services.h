#pragma once

#include <functional>
#include <optional>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"

/// What the editors of sections and marks need of the room that makes sections. The shell fills it
/// at load. While a member is empty, no section is updated, or no point is given.
struct SectionServices {
    /// Shows the section's options and, when they are confirmed, builds it anew.
    std::function<void(AcDbObjectId section)> updateById;
    /// In world coordinates; nothing when the user gives none.
    std::function<std::optional<AcGePoint3d>()> askReferencePoint;
};

/// The module's; empty again after the unload.
SectionServices& sectionServices();
