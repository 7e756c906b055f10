/*
 * Decides for each thing attached to a cut pipe segment whether it stays or goes over to the other
 * segment, and relinks it. `settle` chooses by class, `settleAt` compares a point with the middle
 * of the cut, and the `handOver` overloads change the links on both sides. The two ends at the cut
 * are measured once, when `Transfer` is built, so the segments must have their final places by
 * then. The first thing without a place ends the work before the commit, which drops the changes
 * made so far.
 */
#include "editing/repair/attachment_transfer.h"

#include <cmath>

#include "annotations/dim_line/dim_line.h"
#include "drawing/styles/layers.h"
#include "editing/repair/relink.h"
#include "pathway/accessory/accessory.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/segment/grille_fix.h"
#include "pathway/segment/segment.h"
#include "store/transaction.h"

namespace {

constexpr int kDone = 0;
constexpr int kFailed = -1;
// A point this close behind the middle of the cut still counts as lying on it, and stays with the
// kept piece.
constexpr double kRounding = 1e-4;

// Gathers the ids in a list of its own, since settling them takes entries out of the segment's
// lists.
AcDbObjectIdArray attachmentsOf(const ZIRNPathwaySegment& run) {
    AcDbObjectIdArray ids;
    run.getAttachedAccessories(ids);
    run.getReferenceIds(ids);
    run.getAttachedDevices(ids);
    run.getAttachedConnectors(ids);
    return ids;
}

class Transfer {
public:
    // With the kept piece from 0 to 400 and the new one from 500 to 1000, the ends are 400 and
    // 500, and the middle of the cut is 450.
    Transfer(ZIRNPathwaySegment& kept, ZIRNPathwaySegment& piece, bool moveAll)
        : kept_(kept),
          piece_(piece),
          moveAll_(moveAll),
          keptEnd_(kept.nearerEnd(piece.position())),
          pieceEnd_(piece.nearerEnd(kept.position())) {}

    /// False when it has no place on either piece, or the new one's list is full.
    bool settle(AcDbObjectId id) {
        if (const auto* line = readLive<ZIRNDimLine>(id)) {
            return settleLine(*line);
        }
        const auto* part = readLive<ZIRNPart>(id);
        if (const auto* accessory = ZIRNAccessory::cast(part)) {
            return settleAccessory(*accessory);
        }
        if (const auto* grille = ZIRNPathwayDevice::cast(part)) {
            return settleFixed(*grille);
        }
        if (const auto* collar = ZIRNPathwayConnector::cast(part)) {
            return settleFixed(*collar);
        }
        // What is none of these kinds counts as settled, and does not stop the transfer.
        return true;
    }

private:
    /// From the middle of the cut towards the new piece.
    double behindCut(const AcGePoint3d& point) const {
        // In the example with the middle at 450, a point at 700 gives 250 and one at 100 gives
        // -350.
        const AcGeVector3d way = (keptEnd_ - kept_.position()).normal();
        return (point - midpoint(keptEnd_, pieceEnd_)).dotProduct(way);
    }

    /// A damper or the like leaves a gap between the pieces, and so does a tee that has slid there.
    bool liesInGap(const AcGePoint3d& point) const {
        // With ends at 400 and 500, a point at 420 is 30 from the middle and lies in the gap,
        // while one at 400 is 50 away and belongs to its piece. Where the ends meet, the right
        // side is below zero and nothing lies in the gap.
        return !moveAll_ &&
               std::abs(behindCut(point)) < keptEnd_.distanceTo(pieceEnd_) / 2 - kRounding;
    }

    template <class Attachment>
    bool settleAt(const Attachment& attachment, const AcGePoint3d& point) {
        if (moveAll_) {
            return handOver(mustChange(attachment));
        }
        if (behindCut(point) <= kRounding) {
            return true;
        }
        // A lock protects the thing, and not on which piece it is known to sit.
        const LayerUnlockGuard unlocked(&attachment);
        // What does not open for write stays with the kept piece and counts as settled.
        Attachment* writable = writeLive<Attachment>(attachment.objectId());
        return !writable || handOver(*writable);
    }

    // Asking for the new piece is enough, as the line was found through the kept one.
    bool measuresBoth(const ZIRNDimLine& line) const {
        AcDbObjectIdArray measured;
        line.getAttachedIds(measured);
        return measured.contains(piece_.objectId());
    }

    /// One that measures both pieces goes on doing so, and starts within the kept one.
    bool settleLine(const ZIRNDimLine& line) {
        const AcGePoint3d start = line.getAttachPoint(kept_.objectId());
        if (moveAll_ || !measuresBoth(line)) {
            return settleAt(line, start);
        }
        // A start that now lies behind the cut is pulled back: from 700 to the kept end at 400.
        if (behindCut(start) > kRounding) {
            if (ZIRNDimLine* writable = writeLive<ZIRNDimLine>(line.objectId())) {
                writable->setAttachPoint(kept_.objectId(), keptEnd_);
            }
        }
        return true;
    }

    // A grille or collar is not shifted along the run, so one in the gap makes the whole transfer
    // fail.
    template <class Attachment>
    bool settleFixed(const Attachment& part) {
        return !liesInGap(part.position()) && settleAt(part, part.position());
    }

    /// From the gap it moves onto the end of its piece, unless it is locked.
    bool settleAccessory(const ZIRNAccessory& accessory) {
        const AcGePoint3d place = accessory.position();
        if (!liesInGap(place)) {
            return settleAt(accessory, place);
        }
        auto* writable = writeLive<ZIRNAccessory>(accessory.objectId());
        if (!writable || !settleAt(*writable, place)) {
            return false;
        }
        // `settleAt` has to come first, because the host that it leaves tells which end to move
        // to. From 420 the accessory goes to the end at 400, and from 470 to the one at 500.
        pullAccessoryOntoRun(*writable, writable->hostId() == piece_.objectId() ? piece_ : kept_);
        return true;
    }

    // A line that measures the new piece already just loses the kept one. Otherwise the new piece
    // takes its place, or is appended if there was nothing to replace.
    bool handOver(ZIRNDimLine& line) {
        kept_.removeReference(line.objectId());
        if (measuresBoth(line)) {
            line.removeAttached(kept_.objectId());
        } else if (!line.replaceAttached(kept_.objectId(), piece_.objectId())) {
            line.appendAttached(piece_.objectId());
        }
        // The reference may have been there before, so a failed add counts as a full list only
        // when the line is not found in it.
        return piece_.addReference(line.objectId()) ||
               referencesOf(piece_).contains(line.objectId());
    }

    bool handOver(ZIRNAccessory& accessory) {
        kept_.removeAttachedAccessory(accessory.objectId());
        // The host is set before `updateFromHost`, which is needed only between pieces of
        // different size.
        accessory.setHostId(piece_.objectId());
        if (!kept_.hasSameSize(&piece_)) {
            accessory.updateFromHost();
        }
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

    ZIRNPathwaySegment& kept_;
    ZIRNPathwaySegment& piece_;
    bool moveAll_;
    /// Between them lies the cut.
    AcGePoint3d keptEnd_;
    AcGePoint3d pieceEnd_;
};

}  // namespace

int transferAttachments(AcDbObjectId keptId, AcDbObjectId newId, bool moveAll) {
    Transaction transaction;
    auto* kept = writeLive<ZIRNPathwaySegment>(keptId);
    auto* piece = writeLive<ZIRNPathwaySegment>(newId);
    if (!kept || !piece) {
        return kFailed;
    }
    kept->refreshDeviceId();
    piece->refreshDeviceId();

    Transfer transfer(*kept, *piece, moveAll);
    for (const AcDbObjectId id : attachmentsOf(*kept)) {
        if (!transfer.settle(id)) {
            return kFailed;
        }
    }
    transaction.commit();
    return kDone;
}
