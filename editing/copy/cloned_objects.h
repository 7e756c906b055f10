#pragma once

// The product's share of a deep clone. The collectors append, in the order of the mapping.

#include "platform/host/database/types.h"

class AcDbEntity;
class AcDbIdMapping;

/// Whether the clone makes new objects for the planner, as against merging or binding drawings.
bool isCopyingContext(const AcDbIdMapping& mapping);

/// Whether the entity stands for a product by a label in its extended data. False for null.
bool isLabelledEntity(const AcDbEntity* entity);

/// Parts, floor origins, section parts and dimension lines. Either list may be null.
void collectClonedObjects(const AcDbIdMapping& mapping, AcDbObjectIdArray* sources,
                          AcDbObjectIdArray* clones);
void collectClonedVoidProvisions(const AcDbIdMapping& mapping, AcDbObjectIdArray* sources,
                                 AcDbObjectIdArray* clones);
void collectClonedLabelledEntities(const AcDbIdMapping& mapping, AcDbObjectIdArray& clones);

/// For the end of a deep clone; both do nothing outside the copying contexts.
void renewClonedGuids(const AcDbIdMapping& mapping);
void clearClonedRunningIndexes(const AcDbIdMapping& mapping);
