#pragma once

// What sibling modules may ask about, and do to, single entities; see docs/interface.md. They bind
// these by name. A failure shows in the result alone: false, type 0 or -1, also after an exception
// and for a null pointer that is needed. Narrow texts are ANSI. Main thread only.

#include <cstdint>

#include "platform/host/database/object_id.h"
#include "platform/windows/exports.h"

class AcDbEntity;
class AcDbObject;

/// An `EntityKind`. The object is open.
MODULE_EXPORT std::int32_t tavGetEntityType(const AcDbObject* object);
MODULE_EXPORT std::int32_t tavGetEntityTypeById(AcDbObjectId id);
