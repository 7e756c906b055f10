// Each run that touches what was moved is made to meet its neighbours again.

#include <algorithm>
#include <cmath>
#include <limits>

#include "drawing/text/text_ids.h"
#include "editing/repair/move_information.h"
#include "editing/repair/move_steps.h"
#include "parts/part_classify.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/geometry/line.h"

using namespace MoveStep;

namespace {

/// A run that has turned by more than this points the other way.
constexpr double kReversingTurn = AcGe::toRadians(170);
/// Sliding an end turns a run by nothing or by half a turn; this tells the two apart.
constexpr double kTurnedRound = 0.1;
/// How far the axis about which a run is turned may lean from that of its bend.
constexpr double kBendAxisPlay = AcGe::toRadians(1);
/// The least Z of the direction of a bend that lies flat.
constexpr double kFlatBend = 0.9;

// How far a port may lie beside the axis of its run.
constexpr double kPulledOntoAxis = 5;
constexpr double kLeftBesideAxis = 1;
/// How far a flow node and the end of its run may part.
constexpr double kFlowNodePlay = 0.5;

/// Whether the part has ports to which the ends of runs come.
bool holdsRunEnds(const ZIRNPathwayObject& part) {
    return ZIRNPathwayConnector::cast(&part) || ZIRNPathwayComponent::cast(&part) ||
           ZIRNPathwayFlowNode::cast(&part) || ZIRNPathwayBox::cast(&part) ||
           (ZIRNPathwayDevice::cast(&part) && !asGrille(&part));
}

/// Puts the device's port at the point, facing against `outwards`.
void placeAt(ZIRNPathwayDevice& device, const AcGePoint3d& point, const AcGeVector3d& outwards) {
    device.setPosition(point);
    device.alignToConnection(true, &outwards);
}

}  // namespace

struct ZIRNMoveInformation::Joint {
    const ZIRNPathwaySegment& run;
    /// For a run that the edit has left alone, as it is now.
    const EntityPose runBefore;
    const bool runWasMoved;
    const ZIRNPathwayObject& neighbour;
    const AcGeVector3d neighbourMove;

    int portIndex = 0;
    /// Now, and without a reduction.
    Port port{};
    bool atStart = true;

    /// Finds the port and the end that lay nearest to each other before the edit.
    void matchPort(int portCount) {
        double least = std::numeric_limits<double>::infinity();
        for (int index = 0; index < portCount; ++index) {
            const Port candidate = neighbour.getPort(index, true);
            for (const bool start : {true, false}) {
                const AcGePoint3d& runEnd = start ? runBefore.firstPoint : runBefore.secondPoint;
                const double distance = runEnd.distanceTo(candidate.point - neighbourMove);
                if (distance < least) {
                    least = distance;
                    portIndex = index;
                    port = candidate;
                    atStart = start;
                }
            }
        }
    }

    AcGePoint3d end() const { return atStart ? run.startPoint() : run.endPoint(); }
    AcGePoint3d endBefore() const { return atStart ? runBefore.firstPoint : runBefore.secondPoint; }
    /// Where the end would lie had it gone with the neighbour.
    AcGePoint3d endDue() const { return endBefore() + neighbourMove; }
    /// How far end and port have parted.
    double residual() const { return end().distanceTo(endDue()); }

    double lengthBefore() const { return runBefore.firstPoint.distanceTo(runBefore.secondPoint); }
    double turn() const {
        return runWasMoved ? runBefore.firstVector.angleTo(run.getXDirection()) : 0;
    }
    bool isTurned() const { return turn() > kLeastTurn; }

    AcGePoint3d footOfPort() const {
        return AcGeLine3d(run.startPoint(), run.endPoint()).closestPointTo(port.point);
    }
    double offAxis() const { return port.point.distanceTo(footOfPort()); }
    /// Within `play` of the run's axis, or no farther from it than before.
    bool isNearAxis(double play) const {
        const AcGeLine3d axisBefore(runBefore.firstPoint, runBefore.secondPoint);
        const double offAxisBefore = axisBefore.distanceTo(port.point - neighbourMove);
        return offAxis() <= std::max(play, offAxisBefore + kInPlace.equalPoint());
    }

    bool hasReduction() const { return neighbour.findPortReduction(portIndex); }
    /// A reduction bridges as much as the run is wide.
    bool reductionReaches() const { return offAxis() <= run.getDuctSize().first; }

    /// A run may swing in the plane of its bend only.
    bool staysInPlaneOf(const ZIRNPathwayConnector& bend) const {
        if (!runWasMoved) {
            return neighbourMove.length() <= kLeastMove || offAxis() <= kLeastMove ||
                   std::abs(bend.direction().z) >= kFlatBend;
        }
        if (!isTurned() || turn() > kReversingTurn) {
            return true;
        }
        const AcGeVector3d axis = runBefore.firstVector.crossProduct(run.getXDirection());
        const double lean = axis.angleTo(bend.direction());
        return lean <= kBendAxisPlay || lean >= kReversingTurn;
    }

    Verdict refused(const LanguageText& reason) const {
        return Refusal{neighbour.objectId(), reason};
    }
    Verdict unless(bool isGood, const LanguageText& reason) const {
        return isGood ? std::nullopt : refused(reason);
    }
};

ZIRNMoveInformation::Verdict ZIRNMoveInformation::followSegments() {
    const int rows = parts_.count();
    for (int row = 0; row < rows; ++row) {
        const ZIRNPathwayObject* part = readLive<ZIRNPathwayObject>(parts_.idAt(row));
        if (!part) {
            continue;
        }
        const ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(part);
        if (Verdict refusal = run ? fitMovedRun(*run, row) : fitRunsTo(*part, rows)) {
            return refusal;
        }
    }
    return std::nullopt;
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::fitMovedRun(const ZIRNPathwaySegment& run,
                                                              int row) {
    return firstRefusal(connectionsOf(run), [&](AcDbObjectId id) {
        const ZIRNPathwayObject* neighbour = readLive<ZIRNPathwayObject>(id);
        return neighbour ? fitSegmentEnd(run, row, *neighbour) : std::nullopt;
    });
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::fitRunsTo(const ZIRNPathwayObject& part,
                                                            int movedRows) {
    if (!holdsRunEnds(part)) {
        return std::nullopt;
    }
    const AcDbObjectIdArray connections = connectionsOf(part);
    const ZIRNPathwayComponent* component = ZIRNPathwayComponent::cast(&part);
    if (component && !component->isAngleComponent()) {
        if (Verdict refusal = recentreComponent(*component, connections)) {
            return refusal;
        }
    }
    return firstRefusal(connections, [&](AcDbObjectId id) {
        const int row = rowOf(id);
        const bool hasOwnTurn = row != kNoRow && row < movedRows;
        const ZIRNPathwaySegment* run = hasOwnTurn ? nullptr : readLive<ZIRNPathwaySegment>(id);
        return run ? fitSegmentEnd(*run, kNoRow, part) : std::nullopt;
    });
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::fitSegmentEnd(
    const ZIRNPathwaySegment& run, int row, const ZIRNPathwayObject& neighbour) {
    const int portCount = neighbour.getPortCount();
    if (portCount < 1) {
        return Refusal{neighbour.objectId(), TextId::kUnidentifiedPart};
    }
    const EntityPose* before = recordedPose(neighbour.objectId());
    Joint joint{
        .run = run,
        .runBefore = row == kNoRow ? run.pose() : parts_.poseAt(row),
        .runWasMoved = row != kNoRow,
        .neighbour = neighbour,
        .neighbourMove = before ? neighbour.position() - before->firstPoint : AcGeVector3d()};
    joint.matchPort(portCount);

    const double neighbourMove = joint.neighbourMove.length();
    if (joint.end().distanceTo(joint.endBefore()) < kLeastMove) {
        if (neighbourMove < kLeastMove && !joint.isTurned()) {
            return std::nullopt;
        }
        if (neighbourMove > kLeastMove) {
            if (Verdict refusal = slideEnd(joint, joint.endDue(), joint.runBefore.firstVector)) {
                return refusal;
            }
        }
    }
    return fitNeighbour(joint);
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::slideEnd(const Joint& joint,
                                                           const AcGePoint3d& target,
                                                           const AcGeVector3d& along) {
    ZIRNPathwaySegment& run = mustChange(joint.run);
    record(run);
    run.moveNearerEndAlongAxis(joint.end(), target);
    // One that was too short already may grow, also to less than that.
    const double leastLength =
        std::min(run.minimumLength(), joint.lengthBefore() - kInPlace.equalPoint());
    if (run.getXDirection().angleTo(along) > kTurnedRound || run.lengthFactor() < leastLength) {
        return Refusal{run.objectId(), TextId::kRunTurnedOrTooShort};
    }
    return std::nullopt;
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::fitNeighbour(const Joint& joint) {
    const ZIRNPathwayObject& neighbour = joint.neighbour;
    if (const ZIRNPathwayConnector* connector = ZIRNPathwayConnector::cast(&neighbour)) {
        return fitConnector(joint, *connector);
    }
    if (const ZIRNPathwayDevice* device = ZIRNPathwayDevice::cast(&neighbour)) {
        return PartClassify::isAirDevice(*device) ? fitAirDevice(joint, *device) : fitDevice(joint);
    }
    if (ZIRNPathwayComponent::cast(&neighbour)) {
        return fitComponent(joint);
    }
    if (const ZIRNPathwayFlowNode* node = ZIRNPathwayFlowNode::cast(&neighbour)) {
        if (joint.isTurned() && node->flowNodeType() > FlowNodeType::kThis) {
            return joint.refused(TextId::kRunOfFlowNodeRotated);
        }
        return joint.unless(joint.residual() <= kFlowNodePlay, TextId::kOffItsRun);
    }
    if (ZIRNPathwayBox::cast(&neighbour)) {
        return joint.unless(!joint.isTurned(), TextId::kRunOfBoxRotated);
    }
    return joint.refused(TextId::kUnidentifiedPart);
}

/// The ends of its runs come onto its ports when the component is refitted.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::fitComponent(const Joint& joint) {
    if (joint.isTurned()) {
        return joint.refused(TextId::kRunTurnedAtPart);
    }
    if (joint.residual() < kLeastMove) {
        return std::nullopt;
    }
    if (joint.hasReduction()) {
        return joint.unless(joint.reductionReaches(), TextId::kOffItsRun);
    }
    if (!joint.isNearAxis(kPulledOntoAxis)) {
        return joint.refused(TextId::kOffItsRun);
    }
    const AcGeVector3d ontoAxis = joint.footOfPort() - joint.port.point;
    if (!ontoAxis.isZeroLength(kInPlace)) {
        record(joint.neighbour);
        ZIRNPathwayObject& component = mustChange(joint.neighbour);
        component.setPosition(component.position() + ontoAxis);
    }
    return std::nullopt;
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::fitAirDevice(const Joint& joint,
                                                               const ZIRNPathwayDevice& device) {
    if (joint.hasReduction()) {
        return joint.isTurned() ? joint.refused(TextId::kRunTurnedAtPart)
                                : joint.unless(joint.reductionReaches(), TextId::kOffItsRun);
    }
    if (!joint.isNearAxis(kPulledOntoAxis)) {
        return joint.refused(TextId::kOffItsRun);
    }
    const AcGePoint3d foot = joint.footOfPort();
    const AcGeVector3d along = joint.run.getXDirection();
    if (joint.end().distanceTo(foot) >= kLeastMove) {
        if (Verdict refusal = slideEnd(joint, foot, along)) {
            return refusal;
        }
    }
    const AcGeVector3d outwards = joint.atStart ? -along : along;
    if (!joint.port.point.isEqualTo(foot, kInPlace) ||
        !joint.port.direction.isEqualTo(-outwards, kInPlace)) {
        record(device);
        placeAt(mustChange(device), foot, outwards);
    }
    return std::nullopt;
}

/// Radiators and the like stay where they are, and do not fetch their pipes themselves.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::fitDevice(const Joint& joint) {
    if (joint.isTurned()) {
        return joint.refused(TextId::kRunTurnedAtPart);
    }
    if (!joint.isNearAxis(kLeftBesideAxis)) {
        return joint.refused(TextId::kOffItsRun);
    }
    return joint.residual() < kLeastMove
               ? std::nullopt
               : slideEnd(joint, joint.endDue(), joint.runBefore.firstVector);
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::fitConnector(
    const Joint& joint, const ZIRNPathwayConnector& connector) {
    if (connector.connectionCount() == 1) {
        return joint.unless(joint.residual() < kLeastMove || joint.offAxis() <= kLeftBesideAxis,
                            TextId::kOffItsRun);
    }
    const bool isBend = connector.connectionCount() == 2 && connector.partType() == PartType::kBend;
    return joint.unless(!isBend || joint.staysInPlaneOf(connector), TextId::kBendTwisted);
}
