#include "pathway/runs_to_ports.h"

#include "parts/part_classify.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"

namespace {

/// What is this near to its place is left alone, so that rounding changes nothing.
constexpr AcGeTol kInPlace(1e-7);

int portOfRun(const ZIRNPathwayDevice& device, const ZIRNPathwaySegment& run) {
    if (PartClassify::hasPredefinedPorts(device)) {
        PortArray ports;
        device.getConnectionInfos(ports);
        for (int index = 0; index < ports.count(); ++index) {
            if (ports[index].connectedId() == run.objectId()) {
                return index;
            }
        }
    }
    return device.findNearestPort(run.nearerEnd(device.position()), run.baseSystemType());
}

bool bringRun(const ZIRNPathwaySegment& run, const ZIRNPathwayObject& part, OnLock onLock) {
    // A component does not store which port serves which run, but goes by the side on which each
    // lies. A device's centre says nothing about the ends of a run that passes beside it.
    const ZIRNPathwayDevice* device = ZIRNPathwayDevice::cast(&part);
    const AcGePoint3d port =
        part.getPort(device ? portOfRun(*device, run) : part.findNearestPort(run.position())).point;
    const AcGePoint3d seenFrom = device ? port : part.position();
    const AcGePoint3d nearEnd = run.nearerEnd(seenFrom);
    const AcGePoint3d farEnd = run.farEnd(seenFrom);
    if (nearEnd.isEqualTo(port, kInPlace)) {
        return true;
    }
    if ((port - farEnd).dotProduct(nearEnd - farEnd) <= 0) {
        return false;
    }
    auto* writable = writeLive<ZIRNPathwaySegment>(run.objectId(), onLock);
    if (writable) {
        writable->moveNearerEnd(nearEnd, port);
    }
    return writable != nullptr;
}

}  // namespace

bool bringRunsToPorts(const ZIRNPathwayObject& part, OnLock onLock) {
    const ZIRNPathwayDevice* device = ZIRNPathwayDevice::cast(&part);
    if (device && (device->isSegmentMounted() || device->getPortCount() == 0)) {
        return true;
    }
    bool allBrought = true;
    for (const AcDbObjectId id : part.connections()) {
        if (const auto* run = readLive<ZIRNPathwaySegment>(id)) {
            allBrought &= bringRun(*run, part, onLock);
        }
    }
    return allBrought;
}
