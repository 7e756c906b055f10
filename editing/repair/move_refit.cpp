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
    const ZIRNPathwaySegment* first = read<ZIRNPathwaySegment>(ids[0]);
    const ZIRNPathwaySegment* second = read<ZIRNPathwaySegment>(ids[1]);
    return first && second &&
           first->getXDirection().isPerpendicularTo(second->getXDirection(), kRightAngle);
}

/// A component does not store which port serves which run, but goes by the side on which each lies.
bool hasBothRunsOnOneSide(AcDbObjectId id) {
    const ZIRNPathwayComponent* component = read<ZIRNPathwayComponent>(id);
    if (!component || component->connectionCount() != 2) {
        return false;
    }
    const ZIRNPathwaySegment* first = read<ZIRNPathwaySegment>(component->connections()[0]);
    const ZIRNPathwaySegment* second = read<ZIRNPathwaySegment>(component->connections()[1]);
    return first && second &&
           component->findNearestPort(first->position()) ==
               component->findNearestPort(second->position());
}

}  // namespace

bool ZIRNMoveInformation::collectRefitSet() {
    refitSet_.removeAll();
    for (const AcDbObjectId id : parts_.ids()) {
        const AcDbObject* object = read<AcDbObject>(id);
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
        const ZIRNPathwayObject* part = read<ZIRNPathwayObject>(id);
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
    if (!tryToChange<ZIRNPathwayObject>(part.objectId()) && !mustFollow(part)) {
        return true;
    }
    ZIRNPathwayObject& writable = change(part);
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
        const ZIRNPathwaySegment* run = read<ZIRNPathwaySegment>(id);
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
    if (ZIRNPathwayComponent* writable = tryToChange<ZIRNPathwayComponent>(component.objectId())) {
        writable->redimension();
    }
    const AcDbObjectIdArray connections = connectionsOf(component);
    if (!checkOverlap(connections)) {
        return false;
    }
    // Unlike the other parts, a component does not fetch its runs when it is redimensioned.
    const AcGePoint3d centre = component.position();
    for (const AcDbObjectId id : connections) {
        const ZIRNPathwaySegment* run = read<ZIRNPathwaySegment>(id);
        if (!run) {
            continue;
        }
        const AcGePoint3d port =
            component.getPort(component.findNearestPort(run->position())).point;
        if (!run->nearerEnd(centre).isEqualTo(port, kInPlace)) {
            change(*run).moveNearerEnd(centre, port);
        }
    }
    return true;
}

bool ZIRNMoveInformation::checkOverlap(const AcDbObjectIdArray& connections) const {
    std::vector<Rod> rods;
    for (const AcDbObjectId id : connections) {
        const ZIRNPathwayObject* neighbour = read<ZIRNPathwayObject>(id);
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
        const ZIRNPathwayComponent* component = read<ZIRNPathwayComponent>(id);
        return !component || !component->hasShapeCode132or133() || standsAtRightAngle(*component);
    });
}

bool ZIRNMoveInformation::runsStayOnTheirSides() const {
    for (const AcDbObjectId id : refitSet_) {
        const ZIRNPathwayObject* part = read<ZIRNPathwayObject>(id);
        for (const AcDbObjectId runId : part ? connectionsOf(*part) : AcDbObjectIdArray()) {
            const ZIRNPathwaySegment* run = read<ZIRNPathwaySegment>(runId);
            if (run && std::ranges::any_of(run->connections(), hasBothRunsOnOneSide)) {
                return refuse(*run, TextId::kRunTurnedOrTooShort);
            }
        }
    }
    return true;
}
