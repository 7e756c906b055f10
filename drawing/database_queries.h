#pragma once

// Small questions to a drawing's database, and tidying up in it. Each function opens what it needs
// for the span of the call.

#include <string_view>

#include "platform/host/database/handle.h"
#include "platform/host/database/types.h"
#include "platform/host/geometry/point.h"
#include "platform/libraries/util/strings.h"

class AcDbEntity;
class AcDbObject;
class AcRxClass;

/// Current during every command of the product. What lies on it is there for the moment only.
inline constexpr std::u16string_view kGarbageLayerName = u"ZIRN_GARBAGE";

/// The handle of what is no entity.
inline constexpr std::uint64_t kNoEntityHandle = 0xFFFFFFFF;

AcDbHandle handleOf(AcDbObjectId id);

/// A block reference's position, a curve's start, else the first grip; the origin without any.
AcGePoint3d entityBasePoint(const AcDbEntity& entity);

/// That of the database's document; without a document, its own. Empty when nothing is known.
ustr getDrawingFileName(const AcDbDatabase* database);
/// The same, but an external reference that was read from a copy names its original.
ustr getDrawingOriginalFileName(const AcDbDatabase* database);
ustr getObjectDrawingFileName(const AcDbObject* object);
/// The working drawing's, in the form of `toProjectRelativePath`.
ustr currentDrawingRelativePath();

/// Appends the entities of model space that are of a class (null: of any), in drawing order. While
/// a layout is current, layers that are frozen in its current viewport count as frozen. A null
/// database is the working one.
void collectModelSpaceIds(AcDbObjectIdArray& ids, const AcRxClass* wanted, bool skipOff = false,
                          bool skipFrozen = false, const AcDbDatabase* database = nullptr);

/// Erases what lies on the garbage layer in the working drawing's model space.
void clearGarbageEntities();

/// Whether the working drawing's model space holds a part, a dimension line or a flow arrow.
bool modelSpaceHasProductObjects(bool includeFloorOrigins);

/// Ends the direct opens that somebody has left on these objects.
void closeLeftOpenObjects(const AcDbObjectIdArray& ids);
