#pragma once

// What the steps of a move pass share. Not for use outside them: they run in the pass's
// transaction, read whatever they look at, and open for write only what has to change.

#include <optional>

#include "pathway/segment/segment.h"
#include "platform/host/geometry/angle.h"
#include "store/transaction.h"

class ZIRNPathwayDevice;

namespace MoveStep {

/// What has moved by less than this has stayed; in millimetres.
inline constexpr double kLeastMove = 0.1;
/// What has turned by no more than this has kept its direction.
inline constexpr double kLeastTurn = AcGe::toRadians(0.05);
/// What is this near to its place is left alone, so that rounding changes nothing.
inline constexpr AcGeTol kInPlace(1e-7);

AcDbObjectIdArray connectionsOf(const ZIRNPathwayObject& part);
AcDbObjectIdArray accessoriesAndGrillesOf(const ZIRNPathwayObject& host);
/// The first run of a fitting, and those that go on in its line, also with a kink at a branch.
AcDbObjectIdArray mainRunsOf(const ZIRNPathwayObject& fitting);
/// That part of a move which leads along the run.
AcGeVector3d alongRun(AcDbObjectId run, const AcGeVector3d& move);
/// Null for any other object.
const ZIRNPathwayDevice* asGrille(const AcDbObject* object);

/// By more than rounding and a hand's slip. What was turned about its own axis has not.
bool hasMoved(const ZIRNPart& part, const EntityPose& before);

/// From the coordinates in which a run keeps what sits on it to the world's. Its axes are at right
/// angles also where the run was tilted and its up side has not followed.
AcGeMatrix3d frameOfRun(const ZIRNPathwaySegment& run);
/// From position, X direction and direction, as they are.
AcGeMatrix3d frameOfPart(const ZIRNPart& part);
/// How a part has moved whose frame was `before`. Nothing where one of the two is no frame.
std::optional<AcGeMatrix3d> motionOf(const ZIRNPart& part, const AcGeMatrix3d& before);

}  // namespace MoveStep
