/*
 * Mends the links of objects whose neighbours have changed or gone: connectors, devices and
 * components are fitted anew, and dimension lines, accessories and mounted devices are taken off
 * the objects that name them. Work over a list of ids goes through untilFailure(), where one
 * failing id undoes the whole list, or through forEach(), where an id that cannot be handled
 * leaves the others standing. Whether a step opens objects as live or even when erased decides
 * what it reaches, and the caller's OnLock is handed down to those opens. The remaining functions
 * answer questions about neighbours and references.
 */
#include "editing/repair/relink.h"

#include "annotations/dim_line/dim_line.h"
#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "editing/repair/run_directions.h"
#include "pathway/accessory/accessory.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/segment/grille_fix.h"
#include "pathway/segment/segment.h"

namespace {

constexpr std::int16_t kDone = 0;
constexpr std::int16_t kFailed = -1;
/// From here on, in millimetres, a run has come off its port.
constexpr double kGap = 0.1;

/// All in one transaction, which is taken back when `step` answers false.
template <class Step>
std::int16_t untilFailure(const AcDbObjectIdArray& ids, Step step) {
    Transaction transaction;
    // With ids A, B and C and a failure at B, the change to A is undone and C is not tried. An
    // empty list commits and answers 0.
    for (const AcDbObjectId id : ids) {
        if (!step(id)) {
            return kFailed;
        }
    }
    transaction.commit();
    return kDone;
}

template <class Step>
std::int16_t forEach(const AcDbObjectIdArray& ids, Step step) {
    // The result of a step is dropped, so an id that is passed over does not take back the work on
    // the others.
    return untilFailure(ids, [&](AcDbObjectId id) {
        step(id);
        return true;
    });
}

template <class Measured>
bool forgetLine(AcDbObjectId measuredId, AcDbObjectId lineId, OnLock onLock) {
    // A null pointer means that the id did not open as this class, and the false answer lets
    // detachLine() try the next one.
    Measured* measured = writeLive<Measured>(measuredId, onLock);
    if (measured) {
        measured->removeReference(lineId);
    }
    return measured != nullptr;
}

void detachLine(const ZIRNDimLine& line, OnLock onLock) {
    AcDbObjectIdArray measured;
    line.getAttachedIds(measured);
    for (const AcDbObjectId id : measured) {
        if (!forgetLine<ZIRNPart>(id, line.objectId(), onLock) &&
            !forgetLine<ZIRNSectionPart>(id, line.objectId(), onLock)) {
            forgetLine<ZIRNVoidProvision>(id, line.objectId(), onLock);
        }
    }
}

/// False when it has no host, or one that is live and cannot be changed.
bool detachAccessory(const ZIRNAccessory& accessory, OnLock onLock) {
    const AcDbObjectId hostId = accessory.hostId();
    if (auto* host = writeLive<ZIRNPathwayObject>(hostId, onLock)) {
        host->removeAttachedAccessory(accessory.objectId());
        return true;
    }
    // There was no live host to change. An erased host has no further use for its link, so that
    // counts as detached, while false for a live host makes eraseWithHosts() keep the accessory.
    return readEvenErased<ZIRNPathwayObject>(hostId) && hostId.isErased();
}

/// Whether the id is that of a segment-mounted device on one host, and both may be changed.
bool canLeaveHost(AcDbObjectId deviceId, OnLock onLock) {
    const auto* device = readEvenErased<ZIRNPathwayDevice>(deviceId);
    // The count is tested before connections()[0] is read, so a device without a host does not
    // index an empty list. The opens for write come last and are not tried for a device that fails
    // the other tests.
    return device && device->isSegmentMounted() && device->connectionCount() == 1 &&
           writeEvenErased<ZIRNPathwayDevice>(deviceId, onLock) &&
           writeEvenErased<ZIRNPathwayObject>(device->connections()[0], onLock);
}

}  // namespace

std::int16_t redimensionConnectors(const AcDbObjectIdArray& ids, OnLock onLock) {
    return untilFailure(ids, [&](AcDbObjectId id) {
        // An id that does not open as a connector counts as done. A connector that cannot be
        // redimensioned ends the list and takes back those before it.
        auto* connector = writeEvenErased<ZIRNPathwayConnector>(id, onLock);
        return !connector || connector->redimension();
    });
}

bool redimensionFirstConnector(const AcDbObjectIdArray& ids, bool align) {
    // Later ids in the list are ignored. Unlike in redimensionConnectors(), an id that does not
    // open as a connector is a failure here.
    return !ids.isEmpty() && untilFailure({ids.first()}, [&](AcDbObjectId id) {
                                 auto* connector = writeEvenErased<ZIRNPathwayConnector>(id);
                                 return connector && connector->redimension(align);
                             }) == kDone;
}

bool hasLeftLockedRunBehind(const ZIRNPathwayConnector& connector) {
    return std::ranges::any_of(connector.connections(), [&](AcDbObjectId id) {
        const auto* run = readLive<ZIRNPathwaySegment>(id);
        // A run that has the connector attached does not end at it, and one that opens for write
        // could follow it, so neither can have been left behind.
        if (!run || run->hasAttachedConnector(connector.objectId()) ||
            writeLive<ZIRNPathwaySegment>(id)) {
            return false;
        }
        const AcGePoint3d end = run->endAt(connector);
        // The run's end is measured against the nearest port: 0.05 mm apart still counts as
        // joined, 0.1 mm or more as come off.
        return connector.getPort(connector.findNearestPort(end)).point.distanceTo(end) >= kGap;
    });
}

std::int16_t redimensionDevices(const AcDbObjectIdArray& ids) {
    return forEach(ids, [](AcDbObjectId id) {
        // The inner transaction belongs to one device. Leaving without its commit undoes the
        // fitting of that device alone, and the outer one goes on with the rest.
        Transaction attempt;
        auto* device = writeLive<ZIRNPathwayDevice>(id);
        if (!device) {
            return;
        }
        // The directions have to be read before redimension(), since afterwards a run that was
        // turned round could no longer be told from one that always lay so.
        const RunDirections directions(*device);
        device->redimension(true);
        if (!directions.refuseReversed()) {
            attempt.commit();
        }
    });
}

std::int16_t redimensionComponents(const AcDbObjectIdArray& ids) {
    return forEach(ids, [](AcDbObjectId id) {
        if (auto* component = writeLive<ZIRNPathwayComponent>(id)) {
            component->redimension();
        }
    });
}

std::int16_t dropPathwayCaches(const AcDbObjectIdArray& ids) {
    return untilFailure(ids, [](AcDbObjectId id) {
        auto* object = writeEvenErased<ZIRNPathwayObject>(id);
        return !object || object->invalidateCaches();
    });
}

AcDbObjectIdArray partsJoinedTo(const ZIRNPathwayObject& part) {
    AcDbObjectIdArray ids = part.connections().ids();
    part.getAttachedConnectors(ids);
    part.getAttachedDevices(ids);
    return ids;
}

AcDbObjectIdArray referencesOf(const AcDbObject& object) {
    AcDbObjectIdArray ids;
    if (const auto* part = ZIRNPart::cast(&object)) {
        part->getReferenceIds(ids);
    } else if (const auto* sectionPart = ZIRNSectionPart::cast(&object)) {
        sectionPart->getReferences(ids);
    } else if (const auto* provision = ZIRNVoidProvision::cast(&object)) {
        provision->getReferences(ids);
    }
    return ids;
}

std::int16_t detachDimLines(const AcDbObjectIdArray& ids, OnLock onLock) {
    return forEach(ids, [&](AcDbObjectId id) {
        // An erased line is read too, so links that it left on live objects can still be removed.
        if (const auto* line = readEvenErased<ZIRNDimLine>(id)) {
            detachLine(*line, onLock);
        }
    });
}

std::int16_t eraseDimLines(const AcDbObjectIdArray& ids, OnLock onLock) {
    return forEach(ids, [&](AcDbObjectId id) {
        // The line is opened for write before anything is detached, so one that cannot be changed
        // keeps its links as well.
        if (auto* line = writeEvenErased<ZIRNDimLine>(id, onLock)) {
            detachLine(*line, onLock);
            line->erase();
        }
    });
}

std::int16_t detachFromHosts(const AcDbObjectIdArray& ids, OnLock onLock) {
    return forEach(ids, [&](AcDbObjectId id) {
        if (const auto* accessory = readEvenErased<ZIRNAccessory>(id)) {
            detachAccessory(*accessory, onLock);
        } else if (canLeaveHost(id, onLock)) {
            detachSegmentDevice(id);
        }
    });
}

std::int16_t eraseWithHosts(const AcDbObjectIdArray& ids, OnLock onLock) {
    return forEach(ids, [&](AcDbObjectId id) {
        if (auto* accessory = writeEvenErased<ZIRNAccessory>(id, onLock)) {
            // An accessory whose live host cannot be changed is not erased, because that host
            // would go on naming it.
            if (detachAccessory(*accessory, onLock)) {
                accessory->erase();
            }
        } else if (canLeaveHost(id, onLock)) {
            detachAndEraseSegmentDevice(id);
        }
    });
}
