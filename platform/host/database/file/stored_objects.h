#pragma once

#include <optional>

#include "platform/host/database/file/container.h"
#include "platform/host/database/object_id.h"

// From stored records to objects: real ones where a class reads them, else proxies.

/// Whether the class is one of the host's own, and so is there wherever a drawing is opened.
bool isHostClass(const AcRxClass& objectClass);

/// Gives a reserved id the object of its record; `objectClass` is the usable class of the stored
/// name, or null. Fails only for what no proxy can stand for: the host's tables, their records,
/// dictionaries and layouts.
std::optional<FileFault> readStoredObject(AcDbObjectId id, AcDbObjectId owner,
                                          const AcRxClass* objectClass,
                                          const StoredClass& storedClass,
                                          const StoredRecord& record);

/// Has the proxies of the database tried again whenever new classes become usable.
void watchProxiesOf(AcDbDatabase& database);
