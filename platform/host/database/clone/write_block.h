#pragma once

#include <string>
#include <string_view>

#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/types.h"

class AcDbBlockTableRecord;
class AcDbSymbolTable;
class AcGePoint3d;

// Whole groups of entities into a new drawing or a new block. Entities keep their coordinates; the
// base point goes with them as the drawing's insertion base or the block's origin.

/// Names a new record and hands it to the block table, as `AcDbSymbolTable::add` does.
Acad::ErrorStatus addBlock(AcDbDatabase& database, std::string_view name,
                           AcDbBlockTableRecord& record, AcDbObjectId& block);

/// The name, or the first of "name-2", "name-3" and so on that no block of the table has.
std::string freeBlockName(const AcDbSymbolTable& blocks, std::string_view name);

/// The entities of a block that are not erased; none when the id names no block.
AcDbObjectIdArray entitiesOfBlock(AcDbObjectId block);

/// `AcDbDatabase::wblock` without its own notifications: only those of the deep clone are sent.
Acad::ErrorStatus cloneIntoDrawing(AcDbDatabase& source, const AcDbObjectIdArray& entities,
                                   const AcGePoint3d& basePoint, AcDbDatabase& destination);

/// Defines a block of `destination` from entities of `source`, which may be the same. After a
/// failure there is no such block.
Acad::ErrorStatus cloneIntoNewBlock(AcDbDatabase& source, const AcDbObjectIdArray& entities,
                                    const AcGePoint3d& basePoint, AcDb::DeepCloneType context,
                                    AcDbDatabase& destination, std::string_view name,
                                    AcDbObjectId& block);
