/*
 * Answers the geometric questions of a move: what hangs on a part, which runs carry on its main
 * line, and whether and how it has moved. Frames are built by frame() and checked by
 * isInvertible(), and motionOf() turns two of them into one movement. The functions here change no
 * part; they read by id or from the reference they get.
 */
#include "editing/repair/move_steps.h"

#include <cmath>

#include "pathway/device/device.h"
#include "pathway/runs_to_ports.h"
#include "platform/libraries/duc/fitting_calculation.h"
#include "platform/libraries/qgeom/directions.h"

namespace MoveStep {

namespace {

/// Runs of a fitting whose directions differ no more lie in one line.
constexpr AcGeTol kAlongMain(AcGeTol::kDefault, 0.1);

AcGeMatrix3d frame(const AcGePoint3d& origin, const AcGeVector3d& x, const AcGeVector3d& z) {
    return AcGeMatrix3d::coordSystem(origin, x, z.crossProduct(x), z);
}

// A NaN in the origin shows in the length of the translation, one in the axes in the determinant.
bool isInvertible(const AcGeMatrix3d& frame) {
    return std::isfinite(frame.det()) && std::isfinite(frame.translation().length()) &&
           !frame.isSingular();
}

}  // namespace

AcDbObjectIdArray connectionsOf(const ZIRNPathwayObject& part) {
    AcDbObjectIdArray ids;
    part.getConnections(ids);
    return ids;
}

AcDbObjectIdArray accessoriesAndGrillesOf(const ZIRNPathwayObject& host) {
    AcDbObjectIdArray ids;
    host.getAttachedAccessories(ids);
    host.getAttachedDevices(ids);
    return ids;
}

AcDbObjectIdArray mainRunsOf(const ZIRNPathwayObject& fitting) {
    AcDbObjectIdArray ids = connectionsOf(fitting);
    const AcGeVector3d first = fitting.getPort(0).direction;
    // A tee keeps its main at its first two ports, also where that has got a kink.
    const AcDbObjectId second = ids.length() > 2 ? ids[1] : AcDbObjectId();
    // Parallel includes opposite, so both halves of a straight main stay. The kink is measured
    // against -first: a second port at 170 degrees to the first has a kink of 10. `second` was
    // picked beforehand, since erasing shifts the positions.
    std::erase_if(ids, [&](AcDbObjectId id) {
        const auto* run = readLive<ZIRNPathwaySegment>(id);
        const std::optional<Port> port = run ? portOfRun(fitting, *run) : std::nullopt;
        return !port || !(port->direction.isParallelTo(first, kAlongMain) ||
                          (id == second && port->direction.angleTo(-first) <= kLargestKinkOfMain));
    });
    return ids;
}

// The run must be readable. A move of (3, 4, 0) on a run along X gives (3, 0, 0).
AcGeVector3d alongRun(AcDbObjectId run, const AcGeVector3d& move) {
    const AcGeVector3d along = readLive<ZIRNPathwaySegment>(run)->getXDirection().normal();
    return along * move.dotProduct(along);
}

const ZIRNPathwayDevice* asGrille(const AcDbObject* object) {
    const ZIRNPathwayDevice* device = ZIRNPathwayDevice::cast(object);
    return device && device->isSegmentMounted() ? device : nullptr;
}

bool hasMoved(const ZIRNPart& part, const EntityPose& before) {
    const EntityPose now = part.pose();
    return now.firstPoint.distanceTo(before.firstPoint) >= kLeastMove ||
           now.secondPoint.distanceTo(before.secondPoint) >= kLeastMove ||
           now.firstVector.angleTo(before.firstVector) > kLeastTurn;
}

AcGeMatrix3d frameOfRun(const ZIRNPathwaySegment& run) {
    const AcGeVector3d along = run.getXDirection().normal();
    return frame(run.position(), along, gm_perpendicular(along, run.direction()));
}

AcGeMatrix3d frameOfPart(const ZIRNPart& part) {
    return frame(part.position(), part.getXDirection(), part.direction());
}

// Takes a world point into the old frame and out through the new one. With equal axes and an
// origin gone from (1, 0, 0) to (4, 0, 0), the point (2, 0, 0) lands at (5, 0, 0).
std::optional<AcGeMatrix3d> motionOf(const ZIRNPart& part, const AcGeMatrix3d& before) {
    const AcGeMatrix3d now = frameOfPart(part);
    return isInvertible(before) && isInvertible(now) ? std::optional(now * before.inverse())
                                                     : std::nullopt;
}

}  // namespace MoveStep
