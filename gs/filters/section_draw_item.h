#pragma once

#include <cstdint>

#include "gs/filters/transform_stack.h"
#include "platform/host/database/object_id.h"

/// One entity to be drawn into a section, and the way by which it was reached.
struct SectionDrawItem {
    static constexpr std::int32_t kNoGroup = -1;

    AcDbObjectId objectId;
    /// The reference whose block holds the entity; in a model space, the entity itself.
    AcDbObjectId referenceId;
    AcDbDatabase* database = nullptr;
    /// From the world to the entity's block: the inverse of its model transform.
    TransformStack::Handle transformEntry = nullptr;
    /// The same, for the geometry library.
    TransformStack::Handle modelTransformEntry = nullptr;
    /// The number, from 1 on, of the outermost block reference on the way.
    std::int32_t group = kNoGroup;
    /// The reference in the drawing's own model space with which the way begins; null for none.
    AcDbObjectId outermostId = {};
};
