// Dimension lines, accessories and grilles follow the parts on which they hang.

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "annotations/dim_line/dim_line.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/text/text_ids.h"
#include "editing/repair/move_information.h"
#include "editing/repair/move_steps.h"
#include "editing/repair/relink.h"
#include "editing/repair/seated_labels.h"
#include "pathway/accessory/accessory.h"
#include "pathway/device/device.h"
#include "pathway/segment/grille_fix.h"
#include "platform/host/geometry/line.h"

using namespace MoveStep;

namespace {

/// A run that has grown or shrunk by no more than this has kept its length.
constexpr double kLeastStretch = 0.5;
/// A run that has turned by no more than this takes its dimension lines along as they are.
constexpr double kLeastSwing = AcGe::toRadians(2);

double growthOf(const ZIRNPathwaySegment& run, const EntityPose& before) {
    return run.startPoint().distanceTo(run.endPoint()) -
           before.firstPoint.distanceTo(before.secondPoint);
}

bool segmentLengthChanged(const ZIRNPathwaySegment& run, const EntityPose& before) {
    return std::abs(growthOf(run, before)) > kLeastStretch;
}

bool segmentTurned(const ZIRNPathwaySegment& run, const EntityPose& before) {
    return before.firstVector.angleTo(run.getReferenceDirection()) > kLeastSwing;
}

bool isStretched(const ZIRNPathwaySegment& run, const EntityPose& before) {
    return segmentLengthChanged(run, before) || segmentTurned(run, before);
}

/// What must be added to a distance from the run's middle, so that it keeps its distance from the
/// end that has stayed, or has moved less.
double segmentEndShift(const ZIRNPathwaySegment& run, const EntityPose& before) {
    const bool endMoved = before.secondPoint.distanceTo(run.endPoint()) >
                          before.firstPoint.distanceTo(run.startPoint());
    return growthOf(run, before) / (endMoved ? -2 : 2);
}

/// Beyond the far end, which a fitting has shortened, it keeps its distance from that.
AcGePoint3d atSameFraction(const AcGePoint3d& point, const ZIRNPathwaySegment& run,
                           const EntityPose& before) {
    const AcGeVector3d axis = before.secondPoint - before.firstPoint;
    const double fromEnd = (point - before.secondPoint).dotProduct(axis.normal());
    if (fromEnd > 0) {
        return run.endPoint() + run.getXDirection().normal() * fromEnd;
    }
    const double fraction =
        axis.length() > 0 ? before.firstPoint.distanceTo(point) / axis.length() : 0;
    return run.startPoint() + (run.endPoint() - run.startPoint()) * fraction;
}

/// Where a point of an object has gone, which stood like that before. A run that has swung a little
/// takes the point as far as its axis has moved there.
AcGePoint3d carriedAlong(const AcGePoint3d& point, const AcDbObject& object,
                         const EntityPose& before) {
    const ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(&object);
    if (!run) {
        return point + (ProductEntity::of(&object)->pose().firstPoint - before.firstPoint);
    }
    if (isStretched(*run, before)) {
        return atSameFraction(point, *run, before);
    }
    const AcGePoint3d foot =
        AcGeLineSeg3d(before.firstPoint, before.secondPoint).closestPointTo(point);
    return point + (atSameFraction(foot, *run, before) - foot);
}

/// From the axis of a run, or the position of anything else.
double distanceFrom(const EntityPose& pose, const AcGePoint3d& point) {
    return pose.firstPoint == pose.secondPoint
               ? point.distanceTo(pose.firstPoint)
               : AcGeLine3d(pose.firstPoint, pose.secondPoint).distanceTo(point);
}

/// A leader may begin anywhere along a run, and at its own place on anything else.
AcGePoint3d leaderStartOn(const AcDbObject& object, const AcGePoint3d& ownPlace,
                          const AcGePoint3d& wanted) {
    const ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(&object);
    if (!run) {
        return ownPlace;
    }
    const AcGeVector3d along = run->getXDirection().normal();
    return ownPlace + along * (run->clampAlongAxis(wanted) - ownPlace).dotProduct(along);
}

void moveTo(ZIRNPart& part, const AcGePoint3d& place) {
    if (!part.position().isEqualTo(place, kInPlace)) {
        part.setPosition(place);
        part.dropCachedGeometry();
    }
}

void turnTo(ZIRNPart& part, const AcGeVector3d& xDirection, const AcGeVector3d& direction) {
    if (!part.getXDirection().isEqualTo(xDirection, kInPlace) ||
        !part.direction().isEqualTo(direction, kInPlace)) {
        part.setXDirection(xDirection.normal());
        part.setDirection(direction);
        part.dropCachedGeometry();
    }
}

}  // namespace

/// All operations throw `CannotChange` for what must be changed and does not open.
class ZIRNMoveInformation::Followers {
public:
    explicit Followers(const ZIRNMoveInformation& record) : record_(record) {}

    /// Notes what hangs on a moved object, and moves the attach points of its dimension lines.
    void collect(AcDbObjectId id, const EntityPose& before) {
        const AcDbObject& object = require(id);
        if (const ZIRNPathwayObject* host = ZIRNPathwayObject::cast(&object)) {
            for (const AcDbObjectId attachedId : accessoriesAndGrillesOf(*host)) {
                addAttached(attachedId);
            }
        }
        const ZIRNPathwayDevice* grille = asGrille(&object);
        if (ZIRNAccessory::cast(&object) || (grille && grille->connectionCount() > 0)) {
            addAttached(id);
            return;
        }
        for (const AcDbObjectId reference : referencesOf(object)) {
            if (!wasEdited(reference)) {
                collectReference(reference, object, before);
            }
        }
    }

    /// Of a part that was turned, with what sits on it. `frame` is that from before.
    void collectLabels(const ZIRNPart& part, const AcGeMatrix3d& frame) {
        const std::optional<AcGeMatrix3d> motion = motionOf(part, frame);
        for (const AcDbObjectId id : motion ? referencesOf(part) : AcDbObjectIdArray()) {
            const auto* line = wasEdited(id) ? nullptr : readLive<ZIRNDimLine>(id);
            if (line) {
                const AcGePoint3d start = line->getAttachPoint(part.objectId());
                takeLabelAlong(*line, part, *motion * start - start);
            }
        }
    }

    Verdict placeAll() {
        Verdict refusal = reseatAttached();
        if (!refusal) {
            moveReferences();
        }
        return refusal;
    }

private:
    /// Puts accessories and grilles back on their hosts.
    Verdict reseatAttached() {
        return firstRefusal(attachedList_, [this](AcDbObjectId id) -> Verdict {
            AcDbObject& object = require(id);
            if (ZIRNAccessory* accessory = ZIRNAccessory::cast(&object)) {
                return reseatAccessory(*accessory);
            }
            ZIRNPathwayDevice* grille = ZIRNPathwayDevice::cast(&object);
            if (!grille || !reseatSegmentDevice(*grille)) {
                return Refusal{id, TextId::kGrilleLeavesRun};
            }
            return std::nullopt;
        });
    }

    void moveReferences() const {
        for (const auto& [id, offset] : moveList_) {
            if (!offset.isZeroLength(kInPlace)) {
                require(id);
                qmeInterface().moveObject(id, offset);
            }
        }
    }

    static AcDbObject& require(AcDbObjectId id) {
        AcDbObject* object = writeLive<AcDbObject>(id);
        if (!object) {
            throw CannotChange();
        }
        return *object;
    }

    bool wasEdited(AcDbObjectId id) const { return record_.savedStates_.contains(id); }

    void addAttached(AcDbObjectId id) {
        if (listed_.insert(id).second) {
            attachedList_.push_back(id);
        }
    }

    void addMove(AcDbObjectId id, const AcGeVector3d& offset) {
        if (moving_.insert(id).second) {
            moveList_.emplace_back(id, offset);
        }
    }

    void collectReference(AcDbObjectId id, const AcDbObject& owner, const EntityPose& before) {
        const ZIRNDimLine* line = readLive<ZIRNDimLine>(id);
        if (line) {
            const AcGePoint3d start = line->getAttachPoint(owner.objectId());
            const AcGePoint3d place = carriedAlong(start, owner, before);
            const ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(&owner);
            if (!run || !isStretched(*run, before)) {
                takeLabelAlong(*line, owner, place - start);
            } else if (!place.isEqualTo(start, kInPlace)) {
                mustChange(*line).setAttachPoint(owner.objectId(), place);
            }
        } else if (!ZIRNPart::cast(&owner) && readLive<AcDbObject>(id)) {
            addMove(id, carriedAlong(before.firstPoint, owner, before) - before.firstPoint);
        }
    }

    void takeLabelsAlong(const ZIRNPart& part, const AcGePoint3d& from, const AcGePoint3d& to) {
        if (from.distanceTo(to) <= kLeastMove) {
            return;
        }
        for (const AcDbObjectId id : referencesOf(part)) {
            const ZIRNDimLine* line = readLive<ZIRNDimLine>(id);
            if (line && !wasEdited(id)) {
                takeLabelAlong(*line, part, to - from);
            }
        }
    }

    AcGePoint3d placeBefore(const ZIRNPart& part) const {
        const EntityPose* before = record_.recordedPose(part.objectId());
        return before ? before->firstPoint : part.position();
    }

    /// Where the part sat on its host, in the host's frame; nothing when that was not recorded.
    std::optional<EntityPose> seatOf(const ZIRNPart& part) const {
        int index = 0;
        EntityPose seat;
        if (!record_.attached_.find(part.objectId(), index)) {
            return std::nullopt;
        }
        record_.attached_.getEntry(index, seat.firstPoint, seat.firstVector, seat.secondVector);
        return seat;
    }

    /// The frame of a run is right-handed also after a mirror, which has exchanged its two sides.
    AcGeMatrix3d seatToWorld(const ZIRNPathwaySegment& run) const {
        const AcGeMatrix3d frame = frameOfRun(run);
        const bool mirrored =
            record_.mirrored_ && record_.rowOf(run.objectId()) < record_.editedRows_;
        return mirrored
                   ? frame * AcGeMatrix3d::mirroring(AcGePoint3d::kOrigin, AcGeVector3d::kYAxis)
                   : frame;
    }

    Verdict reseatAccessory(ZIRNAccessory& accessory) {
        if (accessory.hostId().isNull()) {
            return std::nullopt;
        }
        const ZIRNPathwayObject* host = readLive<ZIRNPathwayObject>(accessory.hostId());
        if (!host) {
            return Refusal{accessory.objectId(), TextId::kCannotOpenAccessoryHost};
        }
        if (const std::optional<AcGePoint3d> place = placeOnHost(accessory, *host)) {
            const AcGePoint3d from = placeBefore(accessory);
            moveTo(accessory, *place);
            accessory.updateFromHost();
            takeLabelsAlong(accessory, from, accessory.position());
        }
        return std::nullopt;
    }

    /// Nothing when neither was moved.
    std::optional<AcGePoint3d> placeOnHost(const ZIRNAccessory& accessory,
                                           const ZIRNPathwayObject& host) const {
        if (!record_.parts_.contains(host.objectId())) {
            if (!record_.parts_.contains(accessory.objectId())) {
                return std::nullopt;
            }
            AcGePoint3d place = accessory.position();
            host.getCenterPoint(place);
            return place;
        }
        std::optional<EntityPose> seat = seatOf(accessory);
        if (!seat) {
            return std::nullopt;
        }
        const ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(&host);
        if (!run) {
            return host.toWorldPoint(seat->firstPoint);
        }
        slideSeat(*seat, accessory, *run);
        return seatToWorld(*run) * seat->firstPoint;
    }

    /// Along a run that has grown or shrunk, and not beyond its ends. Answers by how much that was
    /// too short.
    double slideSeat(EntityPose& seat, const ZIRNPart& part, const ZIRNPathwaySegment& run) const {
        // What was edited too goes with the end that has moved.
        const double shift = segmentEndShift(run, *record_.recordedPose(run.objectId()));
        const double wanted =
            seat.firstPoint.x + (record_.parts_.contains(part.objectId()) ? -shift : shift);
        const double reach = run.lengthFactor() / 2;
        seat.firstPoint.x = std::clamp(wanted, -reach, reach);
        return std::abs(wanted - seat.firstPoint.x);
    }

    /// False for a grille without a run, and for one that would leave its run.
    bool reseatSegmentDevice(ZIRNPathwayDevice& grille) {
        const ZIRNPathwaySegment* run = grille.connectionCount() == 1
                                            ? readLive<ZIRNPathwaySegment>(grille.connections()[0])
                                            : nullptr;
        if (!run) {
            return false;
        }
        const AcGePoint3d from = placeBefore(grille);
        const EntityPose* runBefore = record_.recordedPose(run->objectId());
        if (runBefore) {
            if (!keepSeat(grille, *run, *runBefore)) {
                return false;
            }
        } else if (record_.parts_.contains(grille.objectId())) {
            pullGrilleOntoRun(grille, *run);
        }
        takeLabelsAlong(grille, from, grille.position());
        return true;
    }

    bool keepSeat(ZIRNPathwayDevice& grille, const ZIRNPathwaySegment& run,
                  const EntityPose& runBefore) const {
        std::optional<EntityPose> seat = seatOf(grille);
        if (!seat) {
            return true;
        }
        const double play =
            segmentLengthChanged(run, runBefore) ? kInPlace.equalPoint() : kLeastStretch;
        if (slideSeat(*seat, grille, run) > play) {
            return false;
        }
        const AcGeMatrix3d toWorld = seatToWorld(run);
        moveTo(grille, toWorld * seat->firstPoint);
        turnTo(grille, toWorld * seat->firstVector, toWorld * seat->secondVector);
        return true;
    }

    const ZIRNMoveInformation& record_;
    std::vector<AcDbObjectId> attachedList_;
    std::unordered_set<AcDbObjectId> listed_;
    std::vector<std::pair<AcDbObjectId, AcGeVector3d>> moveList_;
    std::unordered_set<AcDbObjectId> moving_;
};

ZIRNMoveInformation::Verdict ZIRNMoveInformation::updateReferences() {
    return updateReferencesOf(parts_);
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::updateTurnedReferences() {
    Followers followers(*this);
    for (int row = 0; row < parts_.count(); ++row) {
        const auto* part = readLive<ZIRNPart>(parts_.idAt(row));
        const ZIRNAccessory* accessory = ZIRNAccessory::cast(part);
        if (accessory && !parts_.contains(accessory->hostId())) {
            followers.collect(accessory->objectId(), parts_.poseAt(row));
        } else if (part && hasMoved(*part, parts_.poseAt(row))) {
            followers.collectLabels(*part, frames_[row]);
        }
    }
    for (int row = 0; row < voids_.count(); ++row) {
        followers.collect(voids_.idAt(row), voids_.poseAt(row));
    }
    return followers.placeAll();
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::settleNetwork() {
    check_.labels().noteAnew();
    return check_.settle();
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::returnAttachPoints() {
    for (const AttachPoint& start : attachPoints_) {
        const ZIRNDimLine* line = readLive<ZIRNDimLine>(start.line);
        const AcDbObject* measured = readLive<AcDbObject>(start.measured);
        // A section part that was turned with its label has another end at the lower left, which is
        // its pose.
        if (!line || !ProductEntity::of(measured) || sectionParts_.contains(start.measured)) {
            continue;
        }
        const AcGePoint3d point = line->getAttachPoint(start.measured);
        const AcGePoint3d place = attachPointDue(start, point, *measured);
        if (!place.isEqualTo(point, kInPlace)) {
            mustChange(*line).setAttachPoint(start.measured, place);
        }
    }
    return std::nullopt;
}

AcGePoint3d ZIRNMoveInformation::attachPointDue(const AttachPoint& start, const AcGePoint3d& edited,
                                                const AcDbObject& measured) {
    const double distance = distanceFrom(ProductEntity::of(&measured)->pose(), edited);
    const bool standsAsBefore =
        std::abs(distance - distanceFrom(start.pose, start.point)) < kLeastMove;
    const AcGePoint3d ownPlace =
        standsAsBefore ? edited : carriedAlong(start.point, measured, start.pose);
    return leaderStartOn(measured, ownPlace, edited);
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::updateReferencesOf(const ZIRNObjRefArray& rows) {
    Followers followers(*this);
    for (int row = 0; row < rows.count(); ++row) {
        // A device that was only refitted may be where it was, and so is what hangs on it.
        const auto* refitted = &rows == &parts_ && row >= editedRows_
                                   ? readLive<ZIRNPathwayObject>(rows.idAt(row))
                                   : nullptr;
        if (!refitted || hasMoved(*refitted, rows.poseAt(row))) {
            followers.collect(rows.idAt(row), rows.poseAt(row));
        }
    }
    return followers.placeAll();
}
