#pragma once

// A new copy still names the neighbours, hosts and dimension lines of its original. These
// operations make a set of copies a network of its own. They change nothing outside the set, print
// nothing, and pass over ids that do not open.

#include "platform/host/database/types.h"

/// Cuts every link of a copy that leaves the set. The copies may lie in any drawing.
void detachFromUncopied(const AcDbObjectIdArray& copies);

/// Whether a part or a dimension line of the set has such a link. An accessory without a host has.
bool refersOutsideSet(const AcDbObjectIdArray& ids);

/// Cuts the copies loose, erases those that cannot stand alone, fits the others to each other and
/// caps the open ends. What is erased leaves the list. For copies in the working drawing.
void repairCopiedNetwork(AcDbObjectIdArray& copies, bool dropCaches = false);

/// A drawing has one floor origin. The copied ones leave the list too.
void eraseCopiedFloorOrigins(AcDbObjectIdArray& copies);

/// Caps the open ends of the runs among them.
void refitCopiedSegments(const AcDbObjectIdArray& copies);

/// Erases, also on locked layers, and repairs nothing.
void eraseIdList(const AcDbObjectIdArray& copies);

/// False for an empty list.
bool firstLiesInModelSpace(const AcDbObjectIdArray& ids);
