// The moved parts, and the neighbours of what was moved, take the shapes that their runs now need.

#include <algorithm>

#include "drawing/text/text_ids.h"
#include "editing/repair/move_information.h"
#include "editing/repair/move_steps.h"
#include "editing/repair/overlap.h"
#include "editing/repair/run_directions.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/redimension_object.h"
#include "pathway/runs_to_ports.h"

using namespace MoveStep;

namespace {

// The main of a branch may always grow to the larger of these.
constexpr double kAllowedMainLength = 100;
constexpr double kAllowedMainInSizes = 5;

constexpr AcGeTol kRightAngle(0.001);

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

}  // namespace

ZIRNMoveInformation::Verdict ZIRNMoveInformation::collectRefitSet() {
    refitSet_.removeAll();
    return firstRefusal(parts_.ids(), [this](AcDbObjectId id) -> Verdict {
        const AcDbObject* object = readLive<AcDbObject>(id);
        if (!object) {
            return Refusal{id, TextId::kCannotOpen};
        }
        const ZIRNPathwayObject* part = ZIRNPathwayObject::cast(object);
        if (!part) {
            return std::nullopt;
        }
        if (!ZIRNPathwaySegment::cast(part)) {
            refitSet_.append(id);
        }
        for (const AcDbObjectId neighbour : connectionsOf(*part)) {
            if (!parts_.contains(neighbour)) {
                refitSet_.append(neighbour);
            }
        }
        return std::nullopt;
    });
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::refitNeighbours() {
    return firstRefusal(refitSet_, [this](AcDbObjectId id) {
        const ZIRNPathwayObject* part = readLive<ZIRNPathwayObject>(id);
        return part ? refitOrKeep(*part) : std::nullopt;
    });
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::refitOrKeep(const ZIRNPathwayObject& part) {
    Verdict refusal;
    {
        Transaction attempt;
        refusal = refit(part);
        if (!refusal) {
            attempt.commit();
        }
    }
    const bool fitsAsItIs = refusal && !recordedLate_ && check_.hasKeptJoints(part);
    return fitsAsItIs ? std::nullopt : refusal;
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::refit(const ZIRNPathwayObject& part) {
    check_.watch(part);
    if (const ZIRNPathwayComponent* component = ZIRNPathwayComponent::cast(&part)) {
        return refitComponent(*component);
    }
    const ZIRNPathwayConnector* connector = ZIRNPathwayConnector::cast(&part);
    const bool isDevice = ZIRNPathwayDevice::cast(&part);
    if (!connector && !isDevice && !ZIRNPathwayBox::cast(&part)) {
        return std::nullopt;
    }
    if (!writeLive<ZIRNPathwayObject>(part.objectId()) && !mustFollow(part)) {
        return std::nullopt;
    }
    ZIRNPathwayObject& writable = mustChange(part);
    if (connector) {
        return refitConnector(*connector);
    }
    // Its labels follow when it turns about its port.
    record(part);
    const RunDirections directions(part);
    if (!writable.redimension(/*align=*/isDevice) && !isDevice) {
        return Refusal{part.objectId(), TextId::kBoxNotRedimensioned};
    }
    return directions.refuseReversed();
}

bool ZIRNMoveInformation::mustFollow(const ZIRNPathwayObject& part) const {
    return std::ranges::any_of(connectionsOf(part), [&](AcDbObjectId id) {
        const ZIRNPathwaySegment* run = readLive<ZIRNPathwaySegment>(id);
        const EntityPose* before = recordedPose(id);
        if (!run || !before) {
            return false;
        }
        const AcGePoint3d end = run->endAt(part);
        const double move =
            std::min(end.distanceTo(before->firstPoint), end.distanceTo(before->secondPoint));
        return move >= kLeastMove || run->getXDirection().angleTo(before->firstVector) > kLeastTurn;
    });
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::refitConnector(
    const ZIRNPathwayConnector& connector) {
    const AcDbObjectId id = connector.objectId();
    const AcDbObjectIdArray connections = connectionsOf(connector);
    const double mainBefore = 2.0 * connector.portReach(0);
    const char typeBefore = connector.partType();

    if (!redimensionObject(id)) {
        return Refusal{id, TextId::kConnectorNotRedimensioned};
    }
    if (typeBefore != PartType::kOpenEnd && connector.partType() == PartType::kOpenEnd) {
        return Refusal{id, TextId::kConnectorTypeUndefined};
    }
    const double longestMain = std::max(
        {mainBefore, kAllowedMainLength, kAllowedMainInSizes * connector.getDuctSize().first});
    if (connections.length() > 2 && 2.0 * connector.portReach(0) > longestMain) {
        return Refusal{id, TextId::kBranchTooShortOrLong};
    }
    return checkOverlap(connections);
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::refitComponent(
    const ZIRNPathwayComponent& component) {
    if (ZIRNPathwayComponent* writable = writeLive<ZIRNPathwayComponent>(component.objectId())) {
        writable->redimension();
    }
    if (Verdict refusal = checkOverlap(connectionsOf(component))) {
        return refusal;
    }
    if (!bringRunsToPorts(component, OnLock::kRefuse)) {
        return Refusal{component.objectId(), TextId::kRunTurnedOrTooShort};
    }
    return std::nullopt;
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::angleComponentsKeepRightAngle() const {
    return firstRefusal(refitSet_, [](AcDbObjectId id) -> Verdict {
        const ZIRNPathwayComponent* component = readLive<ZIRNPathwayComponent>(id);
        if (!component || !component->isAngleComponent() || standsAtRightAngle(*component)) {
            return std::nullopt;
        }
        return Refusal{id, TextId::kNoRightAngleAtValve};
    });
}
