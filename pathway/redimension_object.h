#pragma once

#include "platform/host/database/object_id.h"

/// Has a pathway object redimension itself, in a transaction of its own. After false, also for an
/// id that does not open for write, the object and its runs are as they were.
bool redimensionObject(AcDbObjectId id, bool align = false);
