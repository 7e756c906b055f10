#pragma once

#include <cstdint>
#include <optional>

#include "editing/collision/collision_rules.h"
#include "platform/host/database/types.h"
#include "platform/libraries/qgeom/model.h"

/// An external reference that the window meets.
struct XRefCheckInfo {
    AcDbDatabase* database = nullptr;
    AcGeMatrix3d toWorld;
};

/// One object of a check.
struct CollisionRecord {
    CollisionCategory category = CollisionCategory::kOther;
    AcDbObjectId id;
    /// Where it lies; null for the working drawing.
    const XRefCheckInfo* reference = nullptr;
    /// Not compared with other pipes of its group.
    bool isSmallPipe = false;
    /// Of a network part: its neighbours, and the grilles and collars that sit on it.
    AcDbObjectIdArray connections;

    // In world coordinates.

    GeometryModel plainBody;
    std::int32_t clearance = 0;
    /// Nothing without a clearance.
    std::optional<GeometryModel> grownBody;
};
