#pragma once

// What the objects that stay behind need after others have gone. Each operation runs in a
// transaction of its own in the working drawing, prints nothing, and passes over ids that do not
// open as the class it works on. The answer is 0, or -1 with everything as it was.
//
// A live object on a locked layer is passed over too, unless the caller says `OnLock::kRefuse`.

#include <cstdint>

#include "platform/host/database/types.h"
#include "store/transaction.h"

class AcDbObject;
class ZIRNPathwayConnector;
class ZIRNPathwayObject;

/// Erased connectors too. Fails when one of them does.
std::int16_t redimensionConnectors(const AcDbObjectIdArray& ids, OnLock onLock = OnLock::kPassOver);
/// False for an empty list too.
bool redimensionFirstConnector(const AcDbObjectIdArray& ids, bool align = false);
/// For a connector that has been redimensioned: it cannot stretch a run on a locked layer. Works in
/// the caller's transaction.
bool hasLeftLockedRunBehind(const ZIRNPathwayConnector& connector);
/// Each also turns to face its run. One whose run has no room for its reduction stays as it is.
std::int16_t redimensionDevices(const AcDbObjectIdArray& ids);
std::int16_t redimensionComponents(const AcDbObjectIdArray& ids);

/// Has pathway objects derive their styles anew. Fails when one of them does.
std::int16_t dropPathwayCaches(const AcDbObjectIdArray& ids);

/// All that air or water passes to from a part: its neighbours, its collars and its grilles.
AcDbObjectIdArray partsJoinedTo(const ZIRNPathwayObject& part);

/// The dimension lines that name an open part, section part or void provision; else none.
AcDbObjectIdArray referencesOf(const AcDbObject& object);

/// The live objects that these dimension lines measure forget them.
std::int16_t detachDimLines(const AcDbObjectIdArray& ids, OnLock onLock = OnLock::kPassOver);
/// The same, and the lines are erased.
std::int16_t eraseDimLines(const AcDbObjectIdArray& ids, OnLock onLock = OnLock::kPassOver);

/// The live hosts of these accessories and segment-mounted devices forget them.
std::int16_t detachFromHosts(const AcDbObjectIdArray& ids, OnLock onLock = OnLock::kPassOver);
/// The same, and they are erased. One that has no host stays.
std::int16_t eraseWithHosts(const AcDbObjectIdArray& ids, OnLock onLock = OnLock::kPassOver);
