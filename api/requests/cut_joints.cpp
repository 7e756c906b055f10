/*
 * Notes each joint between a listed part and one that stays behind, along with the length of the
 * inner part, and later measures the same pairs again. A joint is whole when ports coincide or one
 * part still sits on the other, the outer part keeps what it carries, and the inner run has its
 * old length. The lengths are only of use if the object is built before the turn.
 */
#include "api/requests/cut_joints.h"

#include <algorithm>
#include <cmath>

#include "editing/repair/relink.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"
#include "store/transaction.h"

namespace {

/// Just above the half millimetre that a box leaves.
constexpr double kLargestGap = 0.51;
// A run of 2500 that now measures 2500.05 counts as unchanged, one of 2500.2 does not.
constexpr double kSameLength = 0.1;

double lengthOf(const ZIRNPathwayObject& part) {
    const auto* run = ZIRNPathwaySegment::cast(&part);
    return run ? run->lengthFactor() : 0;
}

/// For a grille or a collar, and the run that carries it.
bool sitsOn(const ZIRNPathwayObject& part, const ZIRNPathwayObject& carrier) {
    const auto* device = ZIRNPathwayDevice::cast(&part);
    // Either the device says that it is mounted on a run, or the carrier lists the part as
    // attached. Without one of these, closeness alone proves nothing.
    if (!(device && device->isSegmentMounted()) && !carrier.hasAttachedConnector(part.objectId())) {
        return false;
    }
    const AcGePoint3d seat = device ? device->getPort(0, true).point : part.position();
    AcGePoint3d onBody = seat;
    // Replaces the point passed in by one on the carrier, hence the separate copy of the seat.
    carrier.getCenterPoint(onBody);
    return seat.distanceTo(onBody) <= kLargestGap;
}

bool meet(const ZIRNPathwayObject& first, const ZIRNPathwayObject& second) {
    for (int own = 0; own < first.getPortCount(); ++own) {
        const AcGePoint3d port = first.getPort(own).point;
        for (int other = 0; other < second.getPortCount(); ++other) {
            if (second.getPort(other).point.distanceTo(port) <= kLargestGap) {
                return true;
            }
        }
    }
    // The joint does not record which of the two carries the other, so both ways are tried.
    return sitsOn(first, second) || sitsOn(second, first);
}

/// A run that swings to follow a turned part takes nothing along that sits on it.
bool keepsWhatItCarries(const ZIRNPathwayObject& carrier) {
    return std::ranges::all_of(partsJoinedTo(carrier), [&](AcDbObjectId id) {
        const auto* part = readLive<ZIRNPathwayObject>(id);
        // Parts connected through ports are left out here, as are those that can no longer be
        // read.
        return !part || carrier.connections().contains(id) || sitsOn(*part, carrier);
    });
}

}  // namespace

CutJoints::CutJoints(const IdList& parts) {
    for (const AcDbObjectId id : parts) {
        const auto* part = readLive<ZIRNPathwayObject>(id);
        if (!part) {
            continue;
        }
        for (const AcDbObjectId neighbour : partsJoinedTo(*part)) {
            // One that is listed and locked stays behind like any other.
            if (!parts.contains(neighbour) || !writeLive<ZIRNPathwayObject>(neighbour)) {
                joints_.push_back({id, neighbour, lengthOf(*part)});
            }
        }
    }
}

bool CutJoints::areWhole() const {
    return std::ranges::all_of(joints_, [](const Joint& joint) {
        const auto* inside = readLive<ZIRNPathwayObject>(joint.inside);
        const auto* outside = readLive<ZIRNPathwayObject>(joint.outside);
        // A joint that has lost one of its parts has nothing left to tear, and passes.
        return !inside || !outside ||
               (meet(*inside, *outside) && keepsWhatItCarries(*outside) &&
                std::abs(lengthOf(*inside) - joint.length) < kSameLength);
    });
}
