#include "editing/repair/attachment_transfer.h"

#include <cmath>

#include "annotations/dim_line/dim_line.h"
#include "editing/repair/relink.h"
#include "pathway/accessory/accessory.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"

namespace {

constexpr int kDone = 0;
constexpr int kFailed = -1;

/// Between its ends or on one of them, at any distance from its axis.
bool liesAlong(const AcGePoint3d& point, const ZIRNPathwaySegment& run) {
    constexpr double kRounding = 1e-4;
    const double fromMiddle = (point - run.position()).dotProduct(run.getXDirection());
    return std::abs(fromMiddle) <= run.lengthFactor() / 2 + kRounding;
}

AcDbObjectIdArray attachmentsOf(const ZIRNPathwaySegment& run) {
    AcDbObjectIdArray ids;
    run.getAttachedAccessories(ids);
    run.getReferenceIds(ids);
    run.getAttachedDevices(ids);
    run.getAttachedConnectors(ids);
    return ids;
}

/// A line goes with the last object that it measures.
void stopMeasuring(ZIRNDimLine& line, ZIRNPart& part) {
    part.removeReference(line.objectId());
    line.removeAttached(part.objectId());
    if (line.attachedCount() == 0) {
        line.erase();
    }
}

class Transfer {
public:
    Transfer(ZIRNPathwaySegment& kept, ZIRNPathwaySegment& piece, bool moveAll, OnLock onLock)
        : kept_(kept), piece_(piece), moveAll_(moveAll), onLock_(onLock) {}

    /// False when the new piece has no room for it.
    bool settle(AcDbObjectId id) {
        if (const auto* line = readLive<ZIRNDimLine>(id)) {
            return settleAs<ZIRNDimLine>(id, line->getAttachPoint(kept_.objectId()));
        }
        const auto* part = readLive<ZIRNPart>(id);
        switch (entityKindOf(part)) {
            case EntityKind::kAccessory:
                return settleAs<ZIRNAccessory>(id, part->position());
            case EntityKind::kDevice:
                return settleAs<ZIRNPathwayDevice>(id, part->position());
            case EntityKind::kConnector:
                return settleAs<ZIRNPathwayConnector>(id, part->position());
            default:
                return true;
        }
    }

private:
    template <class Attachment>
    bool settleAs(AcDbObjectId id, const AcGePoint3d& point) {
        if (!moveAll_ && liesAlong(point, kept_)) {
            return true;
        }
        Attachment* attachment = writeLive<Attachment>(id, onLock_);
        if (!attachment) {
            return true;
        }
        if (moveAll_ || liesAlong(point, piece_)) {
            return handOver(*attachment);
        }
        drop(*attachment);
        return true;
    }

    bool handOver(ZIRNDimLine& line) {
        kept_.removeReference(line.objectId());
        AcDbObjectIdArray measured;
        line.getAttachedIds(measured);
        if (measured.contains(piece_.objectId())) {
            line.removeAttached(kept_.objectId());
        } else if (!line.replaceAttached(kept_.objectId(), piece_.objectId())) {
            line.appendAttached(piece_.objectId());
        }
        return piece_.addReference(line.objectId()) ||
               referencesOf(piece_).contains(line.objectId());
    }

    bool handOver(ZIRNAccessory& accessory) {
        kept_.removeAttachedAccessory(accessory.objectId());
        accessory.setHostId(piece_.objectId());
        return piece_.addAttachedAccessory(accessory.objectId());
    }

    bool handOver(ZIRNPathwayDevice& device) {
        kept_.removeAttachedDevice(device.objectId());
        device.replaceConnection(kept_.objectId(), piece_.objectId());
        return piece_.addAttachedDevice(device.objectId());
    }

    bool handOver(ZIRNPathwayConnector& connector) {
        kept_.removeAttachedConnector(connector.objectId());
        connector.replaceConnection(kept_.objectId(), piece_.objectId());
        return piece_.addAttachedConnector(connector.objectId());
    }

    void drop(ZIRNDimLine& line) { stopMeasuring(line, kept_); }

    void drop(ZIRNAccessory& accessory) {
        kept_.removeAttachedAccessory(accessory.objectId());
        erase(accessory);
    }

    void drop(ZIRNPathwayDevice& device) {
        kept_.removeAttachedDevice(device.objectId());
        erase(device);
    }

    void drop(ZIRNPathwayConnector& connector) {
        kept_.removeAttachedConnector(connector.objectId());
        erase(connector);
        for (const AcDbObjectId id : connector.connections()) {
            if (id == kept_.objectId()) {
                continue;
            }
            if (auto* branch = writeLive<ZIRNPathwaySegment>(id, onLock_)) {
                branch->capOpenEnds();
            }
        }
    }

    void erase(ZIRNPart& part) {
        for (const AcDbObjectId id : referencesOf(part)) {
            if (auto* line = writeLive<ZIRNDimLine>(id, onLock_)) {
                stopMeasuring(*line, part);
            }
        }
        part.erase();
    }

    ZIRNPathwaySegment& kept_;
    ZIRNPathwaySegment& piece_;
    bool moveAll_;
    OnLock onLock_;
};

}  // namespace

int transferAttachments(AcDbObjectId keptId, AcDbObjectId newId, bool moveAll, OnLock onLock) {
    Transaction transaction;
    auto* kept = writeLive<ZIRNPathwaySegment>(keptId, onLock);
    auto* piece = writeLive<ZIRNPathwaySegment>(newId, onLock);
    if (!kept || !piece) {
        return kFailed;
    }
    kept->refreshDeviceId();
    piece->updateDeviceId();

    Transfer transfer(*kept, *piece, moveAll, onLock);
    for (const AcDbObjectId id : attachmentsOf(*kept)) {
        if (!transfer.settle(id)) {
            return kFailed;
        }
    }
    transaction.commit();
    return kDone;
}
