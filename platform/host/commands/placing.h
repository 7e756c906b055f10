#pragma once

// What the commands have in common that bring a block, a file or the clipboard into the drawing.

#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/matrix.h"

/// Asks for insertion point, X scale, Y scale and rotation. The matrix carries the world's origin
/// to the point. Blocks and files keep the world's axes, so it turns them by the rotation alone,
/// whatever the user coordinates are.
AcGeMatrix3d askPlacement();

/// Adds a reference to the current space; `placement` says where the block's origin goes.
void placeReference(AcDbObjectId block, const AcGeMatrix3d& placement);

/// Clones the entities of a block, of any database, straight into the current space and transforms
/// each copy. Those that cannot be transformed are left out and counted in a message.
void placeContentOf(AcDbObjectId block, const AcGeMatrix3d& matrix);

/// `ids` without the proxies, whose number is printed.
std::vector<AcDbObjectId> withoutProxies(std::vector<AcDbObjectId> ids);
