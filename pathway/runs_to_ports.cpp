/*
 * Finds the port of a part that serves a given run and shifts the run's near end onto it. The
 * choice depends on the kind of part and is made in one place, so asking for a port and moving a
 * run agree with each other. Bringing all runs repeats the single move over the part's
 * connections.
 */
#include "pathway/runs_to_ports.h"

#include "parts/part_classify.h"
#include "pathway/component/component.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"

namespace {

/// What is this near to its place is left alone, so that rounding changes nothing.
constexpr AcGeTol kInPlace(1e-7);

/// -1 when the run has none.
int portThatNames(const ZIRNPathwayObject& part, AcDbObjectId run) {
    PortArray ports;
    part.getConnectionInfos(ports);
    for (int index = 0; index < ports.count(); ++index) {
        if (ports[index].connectedId() == run) {
            return index;
        }
    }
    return -1;
}

int portIndexOfRun(const ZIRNPathwayObject& part, const ZIRNPathwaySegment& run) {
    const ZIRNPathwayDevice* device = ZIRNPathwayDevice::cast(&part);
    if (!device && !ZIRNPathwayComponent::cast(&part)) {
        return portThatNames(part, run.objectId());
    }
    if (!device) {
        // A component does not store which port serves which run, but goes by the side on which
        // each lies.
        return part.findNearestPort(run.position());
    }
    // Only predefined ports are searched for the run's id. If none names it, or the ports are not
    // predefined, the nearest port for the run's system type is taken.
    const int own =
        PartClassify::hasPredefinedPorts(*device) ? portThatNames(part, run.objectId()) : -1;
    return own >= 0
               ? own
               : device->findNearestPort(run.nearerEnd(device->position()), run.baseSystemType());
}

}  // namespace

std::optional<Port> portOfRun(const ZIRNPathwayObject& part, const ZIRNPathwaySegment& run) {
    const int index = part.getPortCount() == 0 ? -1 : portIndexOfRun(part, run);
    return index < 0 ? std::nullopt : std::optional(part.getPort(index));
}

bool bringRunToPort(const ZIRNPathwaySegment& run, const ZIRNPathwayObject& part, OnLock onLock) {
    const AcGePoint3d port = part.getPort(portIndexOfRun(part, run)).point;
    const AcGePoint3d nearEnd = run.endAt(part);
    const AcGePoint3d farEnd = run.farEnd(nearEnd);
    if (nearEnd.isEqualTo(port, kInPlace)) {
        return true;
    }
    // Seen from the far end, the port must lie on the same side as the near end. With the far end
    // at 0 and the near end at 10, a port at 4 gives 40 and the run is shortened; one at -3 gives
    // -30 and would turn it round. A product of 0 is refused too.
    if ((port - farEnd).dotProduct(nearEnd - farEnd) <= 0) {
        return false;
    }
    auto* writable = writeLive<ZIRNPathwaySegment>(run.objectId(), onLock);
    if (writable) {
        writable->moveNearerEnd(nearEnd, port);
    }
    return writable != nullptr;
}

bool bringRunsToPorts(const ZIRNPathwayObject& part, OnLock onLock) {
    const ZIRNPathwayDevice* device = ZIRNPathwayDevice::cast(&part);
    if (device && (device->isSegmentMounted() || device->getPortCount() == 0)) {
        return true;
    }
    bool allBrought = true;
    for (const AcDbObjectId id : part.connections()) {
        if (const auto* run = readLive<ZIRNPathwaySegment>(id)) {
            // `&=` does not short-circuit, so later runs are still brought after one has failed.
            allBrought &= bringRunToPort(*run, part, onLock);
        }
    }
    return allBrought;
}
