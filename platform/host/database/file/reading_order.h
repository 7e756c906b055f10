#pragma once

#include <vector>

#include "platform/host/database/object_id.h"

enum class ErasedObjects { kLeaveOut, kInclude };

/// The objects of a database in the order in which a file holds them, so that a reader finds what
/// it looks up: the symbol tables with their records, the entities of each block as they were
/// appended, the dictionaries with their objects, then the rest by handle. An owner always stands
/// before what it owns.
std::vector<AcDbObjectId> readingOrderOf(const AcDbDatabase& database, ErasedObjects erased);
