#pragma once

#include "platform/host/database/object_id.h"
#include "store/transaction.h"

/// After a run was cut in two: of the accessories, dimension lines, grilles and collars of the kept
/// piece, those that lie along the new piece go over to it, and those that lie along neither are
/// erased. What lies on the cut itself stays. With `moveAll` they all go over, wherever they lie.
///
/// Answers 0, or -1 with nothing changed when one of the two does not open for write as a segment,
/// or a list of the new piece is full.
/// An attachment that does not open stays as it is, unless a lock is why and `onLock` refuses.
int transferAttachments(AcDbObjectId keptId, AcDbObjectId newId, bool moveAll,
                        OnLock onLock = OnLock::kPassOver);
