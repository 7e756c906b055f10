// The two rules that look at an edit as a whole: packages, and which rotations may stand.

#include <algorithm>
#include <cmath>

#include "drawing/text/text_ids.h"
#include "editing/repair/move_information.h"
#include "editing/repair/move_steps.h"
#include "editing/repair/relink.h"
#include "pathway/component/component.h"
#include "pathway/device/device.h"
#include "platform/libraries/util/classify.h"

using namespace MoveStep;

namespace {

/// A run that has grown or shrunk by more than this was stretched; in millimetres. An end that is
/// moved a little aside makes a long run hardly longer.
constexpr double kLeastGrowth = 1e-5;

/// Whether the part can be turned about its reference direction and still meet its neighbours.
bool turnsOnItsAxis(const ZIRNPathwayObject& part) {
    if (ZIRNPathwayDevice::cast(&part)) {
        return Classify::partIsAirDevice(part.partType());
    }
    if (const ZIRNPathwayComponent* component = ZIRNPathwayComponent::cast(&part)) {
        return component->getDuctSize().shape == SizeShape::kRound &&
               !component->isAngleComponent();
    }
    // What sits on a flat wall would be left in the air.
    const bool carriesNothing = partsJoinedTo(part).length() == part.connectionCount();
    return ZIRNPathwaySegment::cast(&part) &&
           (carriesNothing || part.getDuctSize().shape == SizeShape::kRound);
}

}  // namespace

ZIRNMoveInformation::Verdict ZIRNMoveInformation::takePackagesAlong() {
    if (mirrored_) {
        return std::nullopt;
    }
    for (int row = 0; row < editedRows_; ++row) {
        const auto* part = readLive<ZIRNPathwayObject>(parts_.idAt(row));
        const auto* main =
            part ? readLive<ZIRNPathwayObject>(part->livePackageMainPart()) : nullptr;
        if (!main || !(main->packageBehaviour() & PackageBehaviour::kMoveAll)) {
            continue;
        }
        const ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(part);
        if (run && std::abs(growthOf(*run, parts_.poseAt(row))) > kLeastGrowth) {
            stretched_.insert(run->objectId());
        } else if (Verdict refusal = applyPackageRulesOf(*part, row)) {
            return refusal;
        }
    }
    editedRows_ = parts_.count();
    return std::nullopt;
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::applyPackageRules() {
    for (int row = 0, rows = parts_.count(); row < rows; ++row) {
        const ZIRNPathwayObject* part = readLive<ZIRNPathwayObject>(parts_.idAt(row));
        const bool isPacked =
            part && !part->livePackageMainPart().isNull() && !stretched_.contains(part->objectId());
        if (Verdict refusal = isPacked ? applyPackageRulesOf(*part, row) : std::nullopt) {
            return refusal;
        }
    }
    return std::nullopt;
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::applyPackageRulesOf(const ZIRNPathwayObject& part,
                                                                      int row) {
    const AcDbObjectId mainId = part.packageMainPart();
    const bool mainMoved = parts_.contains(mainId);
    if (mainMoved && mainId != part.objectId()) {
        return std::nullopt;  // The main part's own row decides.
    }
    const ZIRNPathwayObject* main = readLive<ZIRNPathwayObject>(mainId);
    if (!main) {
        return Refusal{part.objectId(), TextId::kPackageFollowsMainPart};
    }
    const AcDbObjectIdArray members = main->livePackageParts();
    if (allHaveRows(members)) {
        return std::nullopt;
    }
    const std::int32_t behaviour = main->packageBehaviour();
    if (behaviour & PackageBehaviour::kMoveAll) {
        // A frame that was mirrored looks like one that was turned.
        const bool wasMirrored = mirrored_ && row < editedRows_;
        const auto motion = wasMirrored ? std::nullopt : motionOf(part, frames_[row]);
        return motion ? takeAlong(members, *motion)
                      : Refusal{members.first(), TextId::kPackageStaysTogether};
    }
    if (behaviour & PackageBehaviour::kMoveNone) {
        return Refusal{part.objectId(), TextId::kPackageStaysTogether};
    }
    if ((behaviour & PackageBehaviour::kMoveMain) && !mainMoved) {
        return Refusal{part.objectId(), TextId::kPackageFollowsMainPart};
    }
    return std::nullopt;
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::takeAlong(const AcDbObjectIdArray& members,
                                                            const AcGeMatrix3d& motion) {
    return firstRefusal(members, [&](AcDbObjectId id) -> Verdict {
        if (parts_.contains(id)) {
            return std::nullopt;
        }
        ZIRNPart* member = writeLive<ZIRNPart>(id);
        if (!member) {
            return Refusal{id, TextId::kPackageStaysTogether};
        }
        record(*member);
        member->transformBy(motion);
        return std::nullopt;
    });
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::takenAlongPartsKeepNeighbours() const {
    for (int row = editedRows_; row < parts_.count(); ++row) {
        const auto* part = readLive<ZIRNPathwayObject>(parts_.idAt(row));
        if (part && hasMoved(*part, parts_.poseAt(row)) && !allHaveRows(partsJoinedTo(*part))) {
            return Refusal{part->objectId(), TextId::kNetworkTurnsAsAWhole};
        }
    }
    return std::nullopt;
}

bool ZIRNMoveInformation::holdsWholeNetworks() const {
    return std::ranges::all_of(parts_.ids(), [this](AcDbObjectId id) {
        const AcDbObject* object = readLive<AcDbObject>(id);
        const ZIRNPathwayObject* part = ZIRNPathwayObject::cast(object);
        return object && (!part || (allHaveRows(partsJoinedTo(*part)) &&
                                    allHaveRows(accessoriesAndGrillesOf(*part))));
    });
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::acceptRotation() const {
    if (holdsWholeNetworks()) {
        return std::nullopt;
    }
    const AcDbObjectId first = parts_.idAt(0);
    const auto* part = parts_.count() == 1 ? readLive<ZIRNPathwayObject>(first) : nullptr;
    if (part && turnsOnItsAxis(*part)) {
        const EntityPose& before = parts_.poseAt(0);
        const AcGePoint3d positionBefore = midpoint(before.firstPoint, before.secondPoint);
        if (part->position().distanceTo(positionBefore) < kLeastMove &&
            part->getReferenceDirection().isEqualTo(before.firstVector)) {
            return std::nullopt;
        }
    }
    return Refusal{first, TextId::kNetworkTurnsAsAWhole};
}
