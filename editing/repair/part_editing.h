#pragma once

// Small edits and questions that several commands share. All work in the working drawing.

#include "platform/host/database/types.h"
#include "platform/host/geometry/point.h"

class VylGlob;
class ZIRNPart;
class ZIRNPathwayObject;
class ZIRNPathwaySegment;

/// Whether a cut at the foot of `point` leaves at least the shortest run on either side.
bool canBeCutAt(const ZIRNPathwaySegment& run, const AcGePoint3d& point);

/// Splits a run at the foot of `point` and joins the pieces by a straight joint, to which a branch
/// can then be connected. The run keeps its start. After false, as where it cannot be cut,
/// everything is as it was, and `connectorId` is null.
bool insertTKnot(AcDbObjectId segmentId, const AcGePoint3d& point, AcDbObjectId& connectorId,
                 const VylGlob& glob);

/// The reverse: `kept` grows over `going`, the next run in its line, and takes over what sits on
/// that, its far neighbours, and what was entered there alone. Works in the caller's transaction.
/// Erasing `going` and `between`, which has parted the two, and refitting the neighbours are the
/// caller's. False when something has no place; throws `CannotChange` for what is locked.
bool joinRuns(ZIRNPathwaySegment& kept, const ZIRNPathwaySegment& going, AcDbObjectId between);

/// A straight joint between the end of one run and the start of another, which may be null. Its
/// system, insulation, status and size record are the current selection of `glob`; when that names
/// no system that the project has, it is in that of the first run. It is yet to be redimensioned.
bool makeJunction(AcDbObjectId& connectorId, const AcGeVector3d& firstRun,
                  const AcGeVector3d& secondRun, AcDbObjectId firstId, AcDbObjectId secondId,
                  const AcGePoint3d& position, const VylGlob& glob);

/// Erases a part that is open for write, with its accessories and the dimension lines of either.
/// Its neighbours are the caller's to repair. Throws a `ProductError` when an accessory or a
/// dimension line does not open.
void eraseObject(ZIRNPart& part);

/// In a plan view: the point brought to the drawing's current elevation, which in turn becomes that
/// of the point. Both points are in world coordinates.
AcGePoint3d adjustToElevation(const AcGePoint3d& point);

/// Of a pair, the one that is not `id`. Throws a `ProductError` for any other number of ids.
AcDbObjectId otherId(const AcDbObjectIdArray& pair, AcDbObjectId id);

/// Both are true without neighbours, and false when one of them does not open.
bool noConnectionHasSystem(const ZIRNPathwayObject& object, int systemId);
bool allConnectionsHaveSystem(const ZIRNPathwayObject& object, int systemId);
