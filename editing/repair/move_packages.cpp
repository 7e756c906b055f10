// The two rules that look at an edit as a whole: packages, and which rotations may stand.

#include <algorithm>

#include "drawing/text/text_ids.h"
#include "editing/repair/move_information.h"
#include "editing/repair/move_steps.h"
#include "editing/repair/relink.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "platform/libraries/util/classify.h"

using namespace MoveStep;

namespace {

/// In millimetres, and above the rounding of places far from the origin.
constexpr AcGeTol kAlike(1e-5);

/// A run may also have been moved at one end only.
bool wasMovedAsAWhole(const ZIRNPart& part, const EntityPose& before) {
    // Both ends must have shifted by the same vector. A run from 0 to 1000 whose start was pulled
    // to 50 now spans 950 instead of 1000, so it does not count; neither does a run that was
    // turned.
    const EntityPose now = part.pose();
    return (now.firstPoint - before.firstPoint)
        .isEqualTo(now.secondPoint - before.secondPoint, kAlike);
}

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
    // The round shape matters only where the run has more joined parts than connections.
    return ZIRNPathwaySegment::cast(&part) &&
           (carriesNothing || part.getDuctSize().shape == SizeShape::kRound);
}

}  // namespace

// Gives the rest of a move-all package the motion of its edited member, before any fitting is
// dragged. Rows that `takeAlong` adds lie beyond `editedRows_` and are not visited by this loop.
// On success they are counted as edited, so `followSegmentEnds` also looks at the ends of runs
// that were taken along.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::takePackagesAlong() {
    // A mirrored package is not moved here; `applyPackageRules` checks it later in the same pass.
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
        // A stretched run has no single motion that the package could share. Its unedited
        // neighbours in the package are marked too, because they may get rows by being dragged,
        // and `applyPackageRules` would then move the whole package after them.
        if (!wasMovedAsAWhole(*part, parts_.poseAt(row))) {
            stretched_.insert(part->objectId());
            for (const AcDbObjectId id : connectionsOf(*part)) {
                const auto* neighbour = wasEdited(id) ? nullptr : readLive<ZIRNPathwayObject>(id);
                if (neighbour && neighbour->packageMainPart() == main->objectId()) {
                    stretched_.insert(id);
                }
            }
        } else if (Verdict refusal = applyPackageRulesOf(*part, row)) {
            return refusal;
        }
    }
    editedRows_ = parts_.count();
    return std::nullopt;
}

// The row count is taken once, since `takeAlong` can add rows. Those belong to a package that has
// just been dealt with and need no visit.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::applyPackageRules() {
    for (int row = 0, rows = parts_.count(); row < rows; ++row) {
        const ZIRNPathwayObject* part = readLive<ZIRNPathwayObject>(parts_.idAt(row));
        const bool isPacked = part && !part->livePackageMainPart().isNull();
        if (Verdict refusal = isPacked ? applyPackageRulesOf(*part, row) : std::nullopt) {
            return refusal;
        }
    }
    return std::nullopt;
}

// Decides for one row what its package allows. The order of the tests matters: the main part's row
// speaks for the package, then a package with rows for all its parts passes, and only then do the
// behaviour flags count, with `kMoveAll` before the others.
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
    // This also ends the work for further rows of a package once `takeAlong` has completed it. An
    // empty list passes here, so `members.first()` below has an element.
    if (allHaveRows(members)) {
        return std::nullopt;
    }
    const std::int32_t behaviour = main->packageBehaviour();
    if (behaviour & PackageBehaviour::kMoveAll) {
        if (mirrored_) {
            return checkMirroredPackage(members);
        }
        if (stretched_.contains(part.objectId())) {
            return std::nullopt;
        }
        // `frames_` runs parallel to the rows, so `row` must be the row of this same part.
        const std::optional<AcGeMatrix3d> motion = motionOf(part, frames_[row]);
        return motion ? takeAlong(members, *motion)
                      : Refusal{members.first(), TextId::kPackageStaysTogether};
    }
    if (behaviour & PackageBehaviour::kMoveNone) {
        return Refusal{part.objectId(), TextId::kPackageStaysTogether};
    }
    // Here `mainMoved` can only be true if the part is the main part itself, which may move
    // without the others.
    if ((behaviour & PackageBehaviour::kMoveMain) && !mainMoved) {
        return Refusal{part.objectId(), TextId::kPackageFollowsMainPart};
    }
    return std::nullopt;
}

// Moves nothing. A member without a row is accepted only if it is a connector with at least one
// connection that has a row; a connector with no connections is refused.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::checkMirroredPackage(
    const AcDbObjectIdArray& members) const {
    const auto hasRow = [this](AcDbObjectId id) { return parts_.contains(id); };
    return firstRefusal(members, [&](AcDbObjectId id) -> Verdict {
        const auto* fitting = readLive<ZIRNPathwayConnector>(id);
        if (hasRow(id) || (fitting && std::ranges::any_of(connectionsOf(*fitting), hasRow))) {
            return std::nullopt;
        }
        return Refusal{id, TextId::kPackageStaysTogether};
    });
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::takeAlong(const AcDbObjectIdArray& members,
                                                            const AcGeMatrix3d& motion) {
    return firstRefusal(members, [&](AcDbObjectId id) -> Verdict {
        // A member with a row has had its move already, and a second transform would double it.
        if (parts_.contains(id)) {
            return std::nullopt;
        }
        ZIRNPart* member = writeLive<ZIRNPart>(id);
        if (!member) {
            return Refusal{id, TextId::kPackageStaysTogether};
        }
        // Recorded before the transform, so that the row holds the pose from before the move.
        record(*member);
        member->transformBy(motion);
        return std::nullopt;
    });
}

// Looks at the rows that the rotation pass itself has added, so it must come after
// `refitNeighbours` and `applyPackageRules`. A part that was only refitted in its place passes,
// but one that moved needs a row for each part joined to it.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::takenAlongPartsKeepNeighbours() const {
    for (int row = editedRows_; row < parts_.count(); ++row) {
        const auto* part = readLive<ZIRNPathwayObject>(parts_.idAt(row));
        if (part && hasMoved(*part, parts_.poseAt(row)) && !allHaveRows(partsJoinedTo(*part))) {
            return Refusal{part->objectId(), TextId::kNetworkTurnsAsAWhole};
        }
    }
    return std::nullopt;
}

// True if no joined part, accessory or grille lies outside the rows. Objects that are not pathway
// parts do not matter, but a row whose object can no longer be read makes the answer false.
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
    // There is a first row, because an empty set counts as whole networks and has returned above.
    const AcDbObjectId first = parts_.idAt(0);
    const auto* part = parts_.count() == 1 ? readLive<ZIRNPathwayObject>(first) : nullptr;
    if (part && turnsOnItsAxis(*part)) {
        const EntityPose& before = parts_.poseAt(0);
        const AcGePoint3d positionBefore = midpoint(before.firstPoint, before.secondPoint);
        // The middle must have stayed and the direction must be the same, sign included. Ends at 0
        // and 1000 give a middle at 500; turning the run end for end keeps that middle but
        // reverses the direction, and is refused.
        if (part->position().distanceTo(positionBefore) < kLeastMove &&
            part->getReferenceDirection().isEqualTo(before.firstVector)) {
            return std::nullopt;
        }
    }
    return Refusal{first, TextId::kNetworkTurnsAsAWhole};
}
