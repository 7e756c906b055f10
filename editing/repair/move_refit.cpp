// The moved parts, and the neighbours of what was moved, take the shapes that their runs now need.

#include <algorithm>

#include "drawing/text/text_ids.h"
#include "editing/repair/move_information.h"
#include "editing/repair/move_steps.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/redimension_object.h"
#include "pathway/runs_to_ports.h"
#include "platform/host/geometry/line.h"

using namespace MoveStep;

namespace {

// The main of a branch may always grow to the larger of these.
constexpr double kAllowedMainLength = 100;
constexpr double kAllowedMainInSizes = 5;

constexpr double kLeastRadius = 1;
/// The runs of a straight joint meet in one point, which is no overlap.
constexpr double kLeastOverlap = 1e-6;
constexpr AcGeTol kRightAngle(0.001);

/// A neighbour of a fitting, as a rod. Anything but a run has no length.
struct Rod {
    const ZIRNPathwayObject* part;
    AcGePoint3d middle;
    AcGePoint3d start;
    AcGePoint3d end;
    double radius;

    explicit Rod(const ZIRNPathwayObject& neighbour)
        : part(&neighbour),
          middle(neighbour.position()),
          start(neighbour.pose().firstPoint),
          end(neighbour.pose().secondPoint),
          radius(std::max(neighbour.getDuctSize().first / 2.0, kLeastRadius)) {}

    bool isInLineWith(const Rod& other) const {
        const AcGeLine3d axis(middle, part->getReferenceDirection().normal());
        return axis.distanceTo(other.middle) < radius + other.radius;
    }

    bool holdsEndOf(const Rod& other) const {
        const double reach = std::max(middle.distanceTo(start), middle.distanceTo(end));
        return std::min(middle.distanceTo(other.start), middle.distanceTo(other.end)) <
               reach - kLeastOverlap;
    }
};

bool standsAtRightAngle(const ZIRNPathwayComponent& component) {
    const AcDbObjectIdArray ids = connectionsOf(component);
    if (ids.length() != 2) {
        return false;
    }
    const ZIRNPathwaySegment* first = readLive<ZIRNPathwaySegment>(ids[0]);
    const ZIRNPathwaySegment* second = readLive<ZIRNPathwaySegment>(ids[1]);
    return first && second &&
           first->getXDirection().isPerpendicularTo(second->getXDirection(), kRightAngle);
}

/// A component does not store which port serves which run, but goes by the side on which each lies.
bool hasBothRunsOnOneSide(AcDbObjectId id) {
    const ZIRNPathwayComponent* component = readLive<ZIRNPathwayComponent>(id);
    if (!component || component->connectionCount() != 2) {
        return false;
    }
    const ZIRNPathwaySegment* first = readLive<ZIRNPathwaySegment>(component->connections()[0]);
    const ZIRNPathwaySegment* second = readLive<ZIRNPathwaySegment>(component->connections()[1]);
    return first && second &&
           component->findNearestPort(first->position()) ==
               component->findNearestPort(second->position());
}

}  // namespace

bool ZIRNMoveInformation::collectRefitSet() {
    refitSet_.removeAll();
    for (const AcDbObjectId id : parts_.ids()) {
        const AcDbObject* object = readLive<AcDbObject>(id);
        if (!object) {
            return false;
        }
        const ZIRNPathwayObject* part = ZIRNPathwayObject::cast(object);
        if (!part) {
            continue;
        }
        if (!ZIRNPathwaySegment::cast(part)) {
            refitSet_.append(id);
        }
        for (const AcDbObjectId neighbour : connectionsOf(*part)) {
            if (!parts_.contains(neighbour)) {
                refitSet_.append(neighbour);
            }
        }
    }
    return true;
}

bool ZIRNMoveInformation::refitNeighbours() {
    return std::ranges::all_of(refitSet_, [this](AcDbObjectId id) {
        const ZIRNPathwayObject* part = readLive<ZIRNPathwayObject>(id);
        return !part || refit(*part);
    });
}

bool ZIRNMoveInformation::refit(const ZIRNPathwayObject& part) {
    if (const ZIRNPathwayComponent* component = ZIRNPathwayComponent::cast(&part)) {
        return refitComponent(*component);
    }
    const ZIRNPathwayConnector* connector = ZIRNPathwayConnector::cast(&part);
    const bool isDevice = ZIRNPathwayDevice::cast(&part);
    if (!connector && !isDevice && !ZIRNPathwayBox::cast(&part)) {
        return true;
    }
    if (!writeLive<ZIRNPathwayObject>(part.objectId()) && !mustFollow(part)) {
        return true;
    }
    ZIRNPathwayObject& writable = mustChange(part);
    if (connector) {
        return refitConnector(*connector);
    }
    if (isDevice) {
        writable.redimension(true);
        return true;
    }
    return writable.redimension() || refuse(part, TextId::kBoxNotRedimensioned);
}

bool ZIRNMoveInformation::mustFollow(const ZIRNPathwayObject& part) const {
    return std::ranges::any_of(connectionsOf(part), [&](AcDbObjectId id) {
        const ZIRNPathwaySegment* run = readLive<ZIRNPathwaySegment>(id);
        const EntityPose* before = recordedPose(id);
        if (!run || !before) {
            return false;
        }
        const AcGePoint3d end = run->nearerEnd(part.position());
        const double move =
            std::min(end.distanceTo(before->firstPoint), end.distanceTo(before->secondPoint));
        return move >= kLeastMove || run->getXDirection().angleTo(before->firstVector) > kLeastTurn;
    });
}

bool ZIRNMoveInformation::refitConnector(const ZIRNPathwayConnector& connector) {
    const AcDbObjectIdArray connections = connectionsOf(connector);
    const double mainBefore = 2.0 * connector.portReach(0);
    const char typeBefore = connector.partType();

    if (!redimensionObject(connector.objectId())) {
        return refuse(connector, TextId::kConnectorNotRedimensioned);
    }
    if (typeBefore != PartType::kOpenEnd && connector.partType() == PartType::kOpenEnd) {
        return refuse(connector, TextId::kConnectorTypeUndefined);
    }
    const double longestMain = std::max(
        {mainBefore, kAllowedMainLength, kAllowedMainInSizes * connector.getDuctSize().first});
    if (connections.length() > 2 && 2.0 * connector.portReach(0) > longestMain) {
        return refuse(connector, TextId::kBranchTooShortOrLong);
    }
    return checkOverlap(connections);
}

bool ZIRNMoveInformation::refitComponent(const ZIRNPathwayComponent& component) {
    if (ZIRNPathwayComponent* writable = writeLive<ZIRNPathwayComponent>(component.objectId())) {
        writable->redimension();
    }
    return checkOverlap(connectionsOf(component)) &&
           (bringRunsToPorts(component, OnLock::kRefuse) ||
            refuse(component, TextId::kRunTurnedOrTooShort));
}

bool ZIRNMoveInformation::checkOverlap(const AcDbObjectIdArray& connections) const {
    std::vector<Rod> rods;
    for (const AcDbObjectId id : connections) {
        const ZIRNPathwayObject* neighbour = readLive<ZIRNPathwayObject>(id);
        if (!neighbour) {
            return false;
        }
        rods.emplace_back(*neighbour);
    }
    for (auto first = rods.begin(); first != rods.end(); ++first) {
        for (auto second = first + 1; second != rods.end(); ++second) {
            if (!first->isInLineWith(*second)) {
                continue;
            }
            if (first->holdsEndOf(*second)) {
                return refuse(*first->part, TextId::kObjectsInsideEachOther);
            }
            if (second->holdsEndOf(*first)) {
                return false;
            }
        }
    }
    return true;
}

bool ZIRNMoveInformation::angleComponentsKeepRightAngle() const {
    return std::ranges::all_of(refitSet_, [](AcDbObjectId id) {
        const ZIRNPathwayComponent* component = readLive<ZIRNPathwayComponent>(id);
        return !component || !component->isAngleComponent() || standsAtRightAngle(*component);
    });
}

bool ZIRNMoveInformation::runsStayOnTheirSides() const {
    for (const AcDbObjectId id : refitSet_) {
        const ZIRNPathwayObject* part = readLive<ZIRNPathwayObject>(id);
        for (const AcDbObjectId runId : part ? connectionsOf(*part) : AcDbObjectIdArray()) {
            const ZIRNPathwaySegment* run = readLive<ZIRNPathwaySegment>(runId);
            if (run && std::ranges::any_of(run->connections(), hasBothRunsOnOneSide)) {
                return refuse(*run, TextId::kRunTurnedOrTooShort);
            }
        }
    }
    return true;
}
