#pragma once

// What the commands that change entities have in common. Every function opens one entity at a
// time, in the order given, and calls it behind the barrier. A failure ends the command.

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"

class AcDbEntity;
class AcGeMatrix3d;

using EntityIds = std::span<const AcDbObjectId>;

/// Opens each entity for write and hands it to `edit`. Entities that refuse, as proxies do, stay
/// as they are and are counted in a message; those that a reactor has erased meanwhile are skipped.
/// Answers the entities that were changed.
std::vector<AcDbObjectId> editEach(EntityIds ids, const char* call,
                                   const std::function<Acad::ErrorStatus(AcDbEntity&)>& edit);

void transformEach(EntityIds ids, const AcGeMatrix3d& matrix);

/// Erases the entities, and remembers them for OOPS.
void eraseEach(EntityIds ids);
/// The same, but OOPS goes on remembering what it did before.
void eraseEachWithoutOops(EntityIds ids);
/// Brings back what `eraseEach` erased last in the current drawing, once.
void restoreErased();
/// What that would bring back.
std::vector<AcDbObjectId> restorableEntities();

/// One deep clone of the entities into the current space; answers their copies. Proxies are left
/// out, since their copies could not be moved off them.
std::vector<AcDbObjectId> copyEntities(EntityIds originals);

/// Appends a new entity as it is.
AcDbObjectId addToBlock(AcDbObjectId block, std::unique_ptr<AcDbEntity> entity);

/// Appends a new entity to the current space, with the drawing's current layer, colour, linetype
/// and lineweight.
AcDbObjectId addToCurrentSpace(std::unique_ptr<AcDbEntity> entity);

/// Prints "2 objects `what`.", unless the count is 0.
void reportCount(std::size_t count, const std::string& what);
