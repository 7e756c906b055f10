/*
 * Notes the state of runs, their ends and what sits on them before a change, measures the same
 * places afterwards, and refuses for a flaw that is new. Watching spreads from a part to its runs
 * and from a run to the parts at its ends, and stops at what is already noted, so the first state
 * seen is the one that counts. Afterwards settle() pulls seated things back onto their runs,
 * collects the flaws that remain, strikes out those in flaws_, and reports the most telling one or
 * lets the labels follow. Both halves measure through findFlawsAt() and Collar, which makes their
 * flaws comparable.
 */
#include "editing/repair/network_check.h"

#include <algorithm>
#include <cmath>

#include "editing/repair/move_steps.h"
#include "parts/part_classify.h"
#include "pathway/accessory/accessory.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/runs_to_ports.h"
#include "pathway/segment/grille_fix.h"
#include "platform/host/geometry/line.h"

using namespace MoveStep;

namespace {

// How far the end of a run may lie from its port, in millimetres.
constexpr double kPlay = 0.1;
// Given by playAt() to devices that are not air devices.
constexpr double kPlayAtRadiator = 1;
constexpr double kPlayAtFlowNode = 0.5;
/// A box ends its runs half a millimetre outside its wall.
constexpr double kPlayAtBox = kPlay + 0.5;

/// A run that is no longer has been squeezed to nothing.
constexpr double kVanishedLength = ZIRNPathwaySegment::kShortestLength + kInPlace.equalPoint();

/// Runs that leave a fitting at a smaller angle lie in each other.
constexpr double kLeastFork = AcGe::toRadians(1);
/// How far a collar may lie beside the axis of its main.
constexpr double kCollarPlay = 1;
/// A grille that is further off its wall than a refit can explain was left behind by a turn.
constexpr double kLargestSwing = 5;

using RunPointer = AcDbObjectPointer<ZIRNPathwaySegment>;

// The largest gap that is no kEnd flaw. A gap of 0.4 mm passes at a flow node (0.5) and at a box
// (0.6), but not at an ordinary fitting (0.1).
double playAt(const ZIRNPathwayObject& part) {
    if (ZIRNPathwayBox::cast(&part)) {
        return kPlayAtBox;
    }
    if (ZIRNPathwayFlowNode::cast(&part)) {
        return kPlayAtFlowNode;
    }
    return ZIRNPathwayDevice::cast(&part) && !PartClassify::isAirDevice(part) ? kPlayAtRadiator
                                                                              : kPlay;
}

/// A type-locked fitting may be a manifold, whose pipes lie side by side.
bool keepsRunsApart(const ZIRNPathwayObject& part) {
    // Only connectors and components can answer true. At any other part two runs may leave in the
    // same direction without a flaw.
    const ZIRNPathwayConnector* fitting = ZIRNPathwayConnector::cast(&part);
    return fitting ? !fitting->isTypeLocked() : ZIRNPathwayComponent::cast(&part) != nullptr;
}

/// At any distance from its axis.
bool liesBeyond(const ZIRNPathwaySegment& run, const AcGePoint3d& point) {
    // The position of a run counts as its middle, so half the length is allowed to each side. On a
    // run of 1000 a point 500 from the middle still sits on it, and one at 501 does not.
    const double along = (point - run.position()).dotProduct(run.getXDirection().normal());
    return std::abs(along) > run.lengthFactor() / 2 + kInPlace.equalPoint();
}

/// Off its wall, or beyond the ends of its run.
bool isOffItsSeat(const ZIRNPathwayDevice& grille, const ZIRNPathwaySegment& run) {
    return wayToWall(grille, run).length() >= kLeastMove ||
           liesBeyond(run, grille.getPort(0, true).point);
}

/// A collar with the run that carries it, and the one that it leads to; null for what is not there.
struct Collar {
    AcGePoint3d position;
    RunPointer main;
    RunPointer branch;

    // The run that lists the fitting among its attached connectors is the main, any other is the
    // branch. A run that cannot be opened is passed over, so either pointer may stay null. Both
    // runs stay open for as long as the Collar lives.
    explicit Collar(const ZIRNPathwayConnector& fitting) : position(fitting.position()) {
        for (const AcDbObjectId id : fitting.connections()) {
            if (RunPointer run{id}) {
                (run->hasAttachedConnector(fitting.objectId()) ? main : branch) = std::move(run);
            }
        }
    }

    bool isStray() const {
        // True only with a main, so callers may use `main` without a test once this has answered
        // true. The line through the main has no ends, which is why liesBeyond() has to look at
        // them separately.
        return main && (liesBeyond(*main, position) ||
                        AcGeLine3d(main->startPoint(), main->endPoint()).distanceTo(position) >
                            kCollarPlay);
    }
    /// Between the lines of the two, whichever way each of them points.
    double angle() const {
        // Folded into 0 to 90 degrees: 170 becomes 10. Without a main or a branch it is 0, which
        // says nothing about a direction.
        const double angle =
            main && branch ? main->getXDirection().angleTo(branch->getXDirection()) : 0;
        return std::min(angle, AcGe::kPi - angle);
    }
};

/// Without a branch a collar is nothing, and no reason for its run to stay.
void bringLoneCollarsAlong(const ZIRNPathwaySegment& run) {
    AcDbObjectIdArray ids;
    run.getAttachedConnectors(ids);
    for (const AcDbObjectId id : ids) {
        // More than one connection means that there is a branch. Such a collar is not moved here,
        // and if it has strayed it is left for findFlawsOfCollars() to report.
        const ZIRNPathwayConnector* fitting = readLive<ZIRNPathwayConnector>(id);
        if (!fitting || fitting->connectionCount() > 1 || !Collar(*fitting).isStray()) {
            continue;
        }
        if (ZIRNPathwayConnector* writable = writeLive<ZIRNPathwayConnector>(id)) {
            // The middle of the run, which lies on it however short it has become. The cached
            // geometry belongs to the old place and has to go with it.
            writable->setPosition(run.position());
            writable->dropCachedGeometry();
        }
    }
}

}  // namespace

// Holds copies of what it measured and the run by id only, so it can still be used after
// jointsAt() has closed the run.
struct NetworkCheck::Joint {
    AcDbObjectId run;
    bool isStart;
    /// Along the run, away from the part.
    AcGeVector3d away;
    Port port;
    double gap;
    bool hasVanished;

    Joint(const ZIRNPathwaySegment& ofRun, bool isAtStart, const Port& ownPort)
        : run(ofRun.objectId()),
          isStart(isAtStart),
          away(isStart ? ofRun.getXDirection() : -ofRun.getXDirection()),
          port(ownPort),
          gap(port.point.distanceTo(isStart ? ofRun.startPoint() : ofRun.endPoint())),
          hasVanished(ofRun.lengthFactor() <= kVanishedLength) {}

    // Zero where the run leaves exactly as its port points.
    double angle() const { return away.angleTo(port.direction); }
    // A right angle counts as leading back, since the dot product is 0 there.
    bool leadsBack() const { return away.dotProduct(port.direction) <= 0; }
};

/// What only sits on a run does not name it as one that ends there. A run comes with the end that
/// it had at the part before, even when the other one has come nearer.
std::vector<NetworkCheck::Joint> NetworkCheck::jointsAt(const ZIRNPathwayObject& part) const {
    std::vector<Joint> joints;
    const AcDbObjectId self = part.objectId();
    for (const AcDbObjectId id : part.connections()) {
        const RunPointer run{id};
        const std::optional<Port> port =
            run && run->connections().contains(self) ? portOfRun(part, *run) : std::nullopt;
        if (!port) {
            continue;
        }
        // The noted end wins over the nearer one: a short run may have been pushed past its port,
        // and its far end would then be measured. Only a run that was not noted at this part is
        // judged by distance.
        const auto ends = ends_.find(id);
        const bool isKnown = ends != ends_.end() &&
                             (ends->second.atStart.part == self || ends->second.atEnd.part == self);
        const bool isStart = isKnown ? ends->second.atStart.part == self
                                     : run->nearerEnd(port->point) == run->startPoint();
        joints.emplace_back(*run, isStart, *port);
    }
    return joints;
}

// Before the change. All that one question compares is noted together, since the host may have
// moved one of its parts by the time that the next is watched.

void NetworkCheck::watch(const ZIRNPathwayObject& part) {
    if (const ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(&part)) {
        watchRun(*run);
        return;
    }
    if (asGrille(&part)) {
        labels_.note(part);
    }
    watchEndsAt(part);
    for (const AcDbObjectId id : part.connections()) {
        // A run already noted is not opened again, and one that cannot be opened is passed over.
        if (const RunPointer run = runs_.contains(id) ? RunPointer() : RunPointer(id)) {
            watchRun(*run);
        }
    }
}

void NetworkCheck::watchRun(const ZIRNPathwaySegment& run) {
    // Only the first call for a run notes anything. A later one, made when the run may already
    // have changed, must not overwrite the old pose.
    if (!runs_.try_emplace(run.objectId(), run.pose()).second) {
        return;
    }
    labels_.noteAllOn(run);
    // The parts at both ends are noted with all runs that end there, but those other runs do not
    // get a pose of their own. The spreading ends here.
    for (const AcDbObjectId id : run.connections()) {
        using Pointer = AcDbObjectPointer<ZIRNPathwayObject>;
        if (const Pointer part = parts_.contains(id) ? Pointer() : Pointer(id)) {
            watchEndsAt(*part);
        }
    }
    AcDbObjectIdArray collars;
    run.getAttachedConnectors(collars);
    for (const AcDbObjectId id : collars) {
        if (const AcDbObjectPointer<ZIRNPathwayConnector> collar{id}) {
            watchCollar(*collar);
        }
    }
    AcDbObjectIdArray grilles;
    run.getAttachedDevices(grilles);
    for (const AcDbObjectId id : grilles) {
        const AcDbObjectPointer<ZIRNPathwayDevice> grille{id};
        // A grille 8 mm off its wall gets both flaws. If the change brings it to 3 mm and a lock
        // holds it there, bringAlong() finds kOffItsSeat, and that has to count as old too.
        if (grille && wayToWall(*grille, run).length() > kLargestSwing) {
            flaws_.insert({Question::kGrille, run.objectId(), id});
        }
        if (grille && isOffItsSeat(*grille, run)) {
            flaws_.insert({Question::kOffItsSeat, run.objectId(), id});
        }
    }
    AcDbObjectIdArray accessories;
    run.getAttachedAccessories(accessories);
    for (const AcDbObjectId id : accessories) {
        const AcDbObjectPointer<ZIRNAccessory> accessory{id};
        if (accessory && liesBeyond(run, accessory->position())) {
            flaws_.insert({Question::kOffItsSeat, run.objectId(), id});
        }
    }
}

void NetworkCheck::watchEndsAt(const ZIRNPathwayObject& part) {
    if (!parts_.insert(part.objectId()).second) {
        return;
    }
    // The joints are taken before this part has an entry in ends_, so here the nearer end decides.
    // The entries made below fix that choice for the measurements after the change.
    const std::vector<Joint> joints = jointsAt(part);
    findFlawsAt(part, joints, flaws_);
    for (const Joint& joint : joints) {
        RunEnds& ends = ends_[joint.run];
        RunEnd& end = joint.isStart ? ends.atStart : ends.atEnd;
        end = {part.objectId(), joint.gap, joint.angle()};
    }
    const ZIRNPathwayConnector* fitting = ZIRNPathwayConnector::cast(&part);
    // A collar is not among the attached connectors of its branch. Coming from the branch, it is
    // reached only as a part at which that run ends.
    if (fitting && fitting->partType() == PartType::kCollar) {
        watchCollar(*fitting);
    }
}

void NetworkCheck::watchCollar(const ZIRNPathwayConnector& fitting) {
    const Collar collar(fitting);
    const AcDbObjectId id = fitting.objectId();
    // The angle is kept for findFlawsOfCollars(), and the stray test runs only when the collar is
    // new here. A stray collar has a main, so its id can be read.
    if (collars_.try_emplace(id, collar.angle()).second && collar.isStray()) {
        flaws_.insert({Question::kCollar, collar.main->objectId(), id});
    }
}

void NetworkCheck::noteHandOver(AcDbObjectId from, AcDbObjectId to) {
    // The noted ends belong to the old neighbours. Without them jointsAt() goes by the nearer end,
    // and hasKeptJoints() answers false for a part where this run ends.
    ends_.erase(to);
    // The set is ordered by run first, so the flaws of `from` lie side by side. Inserting into a
    // std::set leaves its iterators valid, which allows adding to it during the walk. The flaws of
    // `from` stay as well.
    for (auto flaw = flaws_.lower_bound({.run = from}); flaw != flaws_.end() && flaw->run == from;
         ++flaw) {
        flaws_.insert({flaw->question, to, flaw->part});
    }
}

// The three questions.

void NetworkCheck::findFlawsAt(const ZIRNPathwayObject& part, const std::vector<Joint>& joints,
                               Flaws& flaws) const {
    for (auto joint = joints.begin(); joint != joints.end(); ++joint) {
        // Compared only with the joints before this one, so a pair is tested once and the flaw
        // goes to the later run. With runs leaving at 0, 90 and 90.5 degrees, the third one gets
        // it.
        const auto liesInJoint = [&](const Joint& other) {
            return other.away.angleTo(joint->away) < kLeastFork;
        };
        if (joint->leadsBack() ||
            (keepsRunsApart(part) && std::any_of(joints.begin(), joint, liesInJoint))) {
            flaws.insert({Question::kWay, joint->run, part.objectId()});
        }
        // The run stands as its own part here, which makes refusalOf() name the run and not a box
        // at its end.
        if (allowed_ == Runs::kKeepDirectionAndLength && joint->hasVanished) {
            flaws.insert({Question::kWay, joint->run, joint->run});
        }
        if (joint->gap > playAt(part)) {
            flaws.insert({Question::kEnd, joint->run, part.objectId()});
        }
    }
}

void NetworkCheck::findTurnedRuns(Flaws& flaws) const {
    for (const auto& [id, before] : runs_) {
        const ZIRNPathwaySegment* run = readLive<ZIRNPathwaySegment>(id);
        // A right angle is already too much. A run that pointed along (1, 0, 0) may now point
        // along (1, 1, 0), but not along (0, 1, 0).
        if (run && run->getXDirection().dotProduct(before.firstVector) <= 0) {
            flaws.insert({Question::kWay, id, id});
        }
    }
}

void NetworkCheck::findFlawsOfCollars(Flaws& flaws) const {
    for (const auto& [id, angleBefore] : collars_) {
        const auto* fitting = readLive<ZIRNPathwayConnector>(id);
        if (!fitting) {
            continue;
        }
        const Collar collar(*fitting);
        // Compared only while main and branch are both there. A collar that has lost its branch
        // has the angle 0 and would otherwise seem to have turned by 90 degrees.
        const bool hasTurned = std::abs(collar.angle() - angleBefore) > kLeastTurn;
        if (collar.isStray() || (collar.main && collar.branch && hasTurned)) {
            flaws.insert({Question::kCollar, collar.main->objectId(), id});
        }
    }
}

NetworkCheck::Flaws NetworkCheck::findFlaws() const {
    Flaws flaws;
    // A change can give a run other neighbours, so the parts at which the watched runs end now are
    // added to the noted ones. The part left out is removed after that, or its runs would bring it
    // back.
    std::unordered_set<AcDbObjectId> parts = parts_;
    for (const auto& [id, before] : runs_) {
        if (const ZIRNPathwaySegment* run = readLive<ZIRNPathwaySegment>(id)) {
            parts.insert(run->connections().begin(), run->connections().end());
        }
    }
    parts.erase(leftOut_);
    for (const AcDbObjectId id : parts) {
        if (const ZIRNPathwayObject* part = readLive<ZIRNPathwayObject>(id)) {
            findFlawsAt(*part, jointsAt(*part), flaws);
        }
    }
    if (allowed_ != Runs::kMayTurn) {
        findTurnedRuns(flaws);
    }
    findFlawsOfCollars(flaws);
    return flaws;
}

// After the change.

bool NetworkCheck::hasKeptJoints(const ZIRNPathwayObject& part) const {
    // True for a part without runs. A run that was not noted, or was noted at another part, makes
    // it false. What counts is the difference and not the gap itself: 3 mm before and 3.05 mm now
    // is kept.
    return std::ranges::all_of(jointsAt(part), [&](const Joint& joint) {
        const auto ends = ends_.find(joint.run);
        if (ends == ends_.end()) {
            return false;
        }
        const RunEnd& before = joint.isStart ? ends->second.atStart : ends->second.atEnd;
        return before.part == part.objectId() && std::abs(joint.gap - before.gap) < kPlay &&
               std::abs(joint.angle() - before.angle) <= kLeastTurn;
    });
}

std::optional<Refusal> NetworkCheck::settle() {
    Flaws flaws;
    // Has to come before findFlaws(): a lone collar that is brought back here would otherwise be
    // reported as stray.
    for (const auto& [id, before] : runs_) {
        if (const ZIRNPathwaySegment* run = readLive<ZIRNPathwaySegment>(id)) {
            bringAlong(*run, flaws);
        }
    }
    flaws.merge(findFlaws());
    std::erase_if(flaws, [this](const Flaw& flaw) { return flaws_.contains(flaw); });
    // The set is sorted by run, so its first flaw need not be the most telling. The order of the
    // values in Question decides, and the labels are moved only when nothing is left to refuse.
    const auto worst = std::ranges::min_element(flaws, {}, &Flaw::question);
    return worst == flaws.end() ? labels_.follow() : std::optional(refusalOf(*worst));
}

std::vector<AcDbObjectId> NetworkCheck::strayCollars() const {
    std::vector<AcDbObjectId> stray;
    for (const auto& [id, angle] : collars_) {
        const auto* fitting = readLive<ZIRNPathwayConnector>(id);
        const std::optional<Collar> collar =
            fitting ? std::optional<Collar>(*fitting) : std::nullopt;
        // A collar that was already stray on the same main when it was watched is not listed.
        if (collar && collar->isStray() &&
            !flaws_.contains({Question::kCollar, collar->main->objectId(), id})) {
            stray.push_back(id);
        }
    }
    return stray;
}

/// What lies on a locked layer may stay, but not in the air.
void NetworkCheck::bringAlong(const ZIRNPathwaySegment& run, Flaws& flaws) const {
    AcDbObjectIdArray grilles;
    run.getAttachedDevices(grilles);
    for (const AcDbObjectId id : grilles) {
        const ZIRNPathwayDevice* grille = readLive<ZIRNPathwayDevice>(id);
        if (!grille) {
            continue;
        }
        // More than 5 mm off the wall is refused without an attempt to pull. From 0.1 mm up to
        // that, or beyond the ends of the run, the grille is pulled back, and it becomes a flaw
        // only if it cannot be opened for write.
        if (wayToWall(*grille, run).length() > kLargestSwing) {
            flaws.insert({Question::kGrille, run.objectId(), id});
        } else if (isOffItsSeat(*grille, run)) {
            if (ZIRNPathwayDevice* writable = writeLive<ZIRNPathwayDevice>(id)) {
                pullGrilleOntoRun(*writable, run);
            } else {
                flaws.insert({Question::kOffItsSeat, run.objectId(), id});
            }
        }
    }
    AcDbObjectIdArray accessories;
    run.getAttachedAccessories(accessories);
    for (const AcDbObjectId id : accessories) {
        const ZIRNAccessory* accessory = readLive<ZIRNAccessory>(id);
        // Only the place along the run is tested for an accessory, not its distance from the axis.
        if (!accessory || !liesBeyond(run, accessory->position())) {
            continue;
        }
        if (ZIRNAccessory* writable = writeLive<ZIRNAccessory>(id)) {
            pullAccessoryOntoRun(*writable, run);
        } else {
            flaws.insert({Question::kOffItsSeat, run.objectId(), id});
        }
    }
    bringLoneCollarsAlong(run);
}

Refusal NetworkCheck::refusalOf(const Flaw& flaw) {
    switch (flaw.question) {
        case Question::kCollar:
            return {flaw.part, TextId::kCollarLeavesRun};
        case Question::kGrille:
            return {flaw.part, TextId::kGrilleLeavesRun};
        case Question::kOffItsSeat:
            return {flaw.part, TextId::kCannotChangeObject};
        default:
            break;
    }
    // Only kWay and kEnd get here. The box is named if the flaw lies at one, otherwise the run,
    // even where the flaw was found at a fitting.
    if (readLive<ZIRNPathwayBox>(flaw.part)) {
        return {flaw.part, TextId::kBoxNotRedimensioned};
    }
    return {flaw.run, flaw.question == Question::kWay ? TextId::kRunTurnedOrTooShort
                                                      : TextId::kRunLeavesNeighbour};
}
