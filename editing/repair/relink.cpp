#include "editing/repair/relink.h"

#include "annotations/dim_line/dim_line.h"
#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "editing/repair/edit_opening.h"
#include "pathway/accessory/accessory.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/segment/grille_fix.h"

namespace {

constexpr std::int16_t kDone = 0;
constexpr std::int16_t kFailed = -1;

/// All in one transaction, which is taken back when `step` answers false.
template <class Step>
std::int16_t untilFailure(const AcDbObjectIdArray& ids, Step step) {
    TransactionGuard transaction;
    transaction.start();
    for (const AcDbObjectId id : ids) {
        if (!step(id)) {
            transaction.abort();
            return kFailed;
        }
    }
    return kDone;
}

template <class Step>
std::int16_t forEach(const AcDbObjectIdArray& ids, Step step) {
    return untilFailure(ids, [&](AcDbObjectId id) {
        step(id);
        return true;
    });
}

template <class Measured>
bool forgetLine(AcDbObjectId measuredId, AcDbObjectId lineId, bool* metLockedLayer) {
    Measured* measured = writeLive<Measured>(measuredId, metLockedLayer);
    if (measured) {
        measured->removeReference(lineId);
    }
    return measured != nullptr;
}

void detachLine(const ZIRNDimLine& line, bool* metLockedLayer) {
    AcDbObjectIdArray measured;
    line.getAttachedIds(measured);
    for (const AcDbObjectId id : measured) {
        if (!forgetLine<ZIRNPart>(id, line.objectId(), metLockedLayer) &&
            !forgetLine<ZIRNSectionPart>(id, line.objectId(), metLockedLayer)) {
            forgetLine<ZIRNVoidProvision>(id, line.objectId(), metLockedLayer);
        }
    }
}

/// False when it has no host, or one that is live and cannot be changed.
bool detachAccessory(const ZIRNAccessory& accessory, bool* metLockedLayer) {
    const AcDbObjectId hostId = accessory.hostId();
    if (auto* host = writeLive<ZIRNPathwayObject>(hostId, metLockedLayer)) {
        host->removeAttachedAccessory(accessory.objectId());
        return true;
    }
    return readEvenErased<ZIRNPathwayObject>(hostId) && hostId.isErased();
}

/// Whether the id is that of a segment-mounted device on one host, and both may be changed.
bool canLeaveHost(AcDbObjectId deviceId, bool* metLockedLayer) {
    const auto* device = readEvenErased<ZIRNPathwayDevice>(deviceId);
    return device && device->isSegmentMounted() && device->connectionCount() == 1 &&
           writeEvenErased<ZIRNPathwayDevice>(deviceId, metLockedLayer) &&
           writeEvenErased<ZIRNPathwayObject>(device->connections()[0], metLockedLayer);
}

}  // namespace

std::int16_t redimensionConnectors(const AcDbObjectIdArray& ids, bool* metLockedLayer) {
    return untilFailure(ids, [&](AcDbObjectId id) {
        auto* connector = writeEvenErased<ZIRNPathwayConnector>(id, metLockedLayer);
        return !connector || connector->redimension();
    });
}

bool redimensionFirstConnector(const AcDbObjectIdArray& ids, bool align) {
    return !ids.isEmpty() && untilFailure({ids.first()}, [&](AcDbObjectId id) {
                                 auto* connector = writeEvenErased<ZIRNPathwayConnector>(id);
                                 return connector && connector->redimension(align);
                             }) == kDone;
}

std::int16_t redimensionDevices(const AcDbObjectIdArray& ids, bool* metLockedLayer) {
    return forEach(ids, [&](AcDbObjectId id) {
        if (auto* device = writeLive<ZIRNPathwayDevice>(id, metLockedLayer)) {
            device->redimension(true);
        }
    });
}

std::int16_t redimensionComponents(const AcDbObjectIdArray& ids, bool* metLockedLayer) {
    return forEach(ids, [&](AcDbObjectId id) {
        if (auto* component = writeLive<ZIRNPathwayComponent>(id, metLockedLayer)) {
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

std::int16_t detachDimLines(const AcDbObjectIdArray& ids, bool* metLockedLayer) {
    return forEach(ids, [&](AcDbObjectId id) {
        if (const auto* line = readEvenErased<ZIRNDimLine>(id)) {
            detachLine(*line, metLockedLayer);
        }
    });
}

std::int16_t eraseDimLines(const AcDbObjectIdArray& ids, bool* metLockedLayer) {
    return forEach(ids, [&](AcDbObjectId id) {
        if (auto* line = writeEvenErased<ZIRNDimLine>(id, metLockedLayer)) {
            detachLine(*line, metLockedLayer);
            line->erase();
        }
    });
}

std::int16_t detachFromHosts(const AcDbObjectIdArray& ids, bool* metLockedLayer) {
    return forEach(ids, [&](AcDbObjectId id) {
        if (const auto* accessory = readEvenErased<ZIRNAccessory>(id)) {
            detachAccessory(*accessory, metLockedLayer);
        } else if (canLeaveHost(id, metLockedLayer)) {
            detachSegmentDevice(id);
        }
    });
}

std::int16_t eraseWithHosts(const AcDbObjectIdArray& ids, bool* metLockedLayer) {
    return forEach(ids, [&](AcDbObjectId id) {
        if (auto* accessory = writeEvenErased<ZIRNAccessory>(id, metLockedLayer)) {
            if (detachAccessory(*accessory, metLockedLayer)) {
                accessory->erase();
            }
        } else if (canLeaveHost(id, metLockedLayer)) {
            detachAndEraseSegmentDevice(id);
        }
    });
}
