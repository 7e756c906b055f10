/*
 * Lets the pipes behind a radiator's port follow when that port moves from one point to another.
 * execute() first walks outwards from the port, collecting the pipes and fittings to be moved in
 * `path_`, until it finds a pipe that can give way, a fitting that branches or a loose end. That
 * result decides whether one pipe is stretched, the branch is shifted on its main or the path just
 * moves. Nothing here clears `path_`, so an object is good for one execute(). A refusal leaves a
 * warning and returns false.
 */
#include "editing/radiator/radiator_pipe_stretcher.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/text/text_ids.h"
#include "editing/repair/attachment_transfer.h"
#include "editing/repair/network_check.h"
#include "editing/repair/part_editing.h"
#include "editing/repair/relink.h"
#include "parts/warnings.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/segment/run_joining.h"
#include "pathway/segment/segment.h"
#include "store/transaction.h"

namespace {

using Fitting = ZIRNPathwayConnector;
using Pipe = ZIRNPathwaySegment;

constexpr int kBranchLeavesMainMessage = 30201;
constexpr int kNothingToStretchMessage = 30202;

constexpr AcGeTol kSameDirection(0.01);
constexpr int kMostPipesWalked = 99;
/// A pipe at the port that is no longer than this is a stub, which rather moves with the radiator.
constexpr double kLongestStub = 150;
/// Between the centres of two fittings. Exactly that much is enough, also after rounding.
constexpr double kLeastDistance = 50;
// With this slack, 49.99999995 still passes for 50.
constexpr double kRounding = 1e-7;
/// How far a branch may come to lie beyond the end of its main.
constexpr double kOverhang = 40;

bool isParallel(const Pipe& pipe, const AcGeVector3d& vector) {
    return pipe.getXDirection().isParallelTo(vector, kSameDirection);
}

/// From the end that is nearer to the point towards the other.
AcGeVector3d directionIntoSegment(const Pipe& pipe, const AcGePoint3d& point) {
    return (pipe.farEnd(point) - pipe.nearerEnd(point)).normal();
}

/// Of an object with two neighbours.
AcDbObjectId otherEnd(const ZIRNPathwayObject& object, AcDbObjectId seenFrom) {
    return otherId(object.connections().ids(), seenFrom);
}

void moveBy(ZIRNPart& part, const AcGeVector3d& offset) {
    part.setPosition(part.position() + offset);
    part.dropCachedGeometry();
}

/// Left to itself, a fitting passes over a neighbour that is gone or cannot be changed.
void refit(Fitting& fitting) {
    if (!std::ranges::all_of(fitting.connections(), readLive<ZIRNPathwayObject>)) {
        throw CannotChange();
    }
    fitting.redimension();
    if (hasLeftLockedRunBehind(fitting)) {
        throw CannotChange();
    }
}

/// Makes the port; the pipe's own list is the caller's.
void attach(Fitting& fitting, const Pipe& pipe) {
    if (!fitting.connectAtPoint(pipe.objectId(), directionIntoSegment(pipe, fitting.position()))) {
        throw CannotChange();
    }
}

bool refuseAsTooShort(const Pipe& pipe) {
    addWarning(WarningType::kPart, TextId::kPipeTooShort.id, toFloorPoint(pipe.position()),
               pipe.objectId());
    return false;
}

bool refuseToStretch() {
    addObjectWarning(WarningType::kAborted, kNothingToStretchMessage, {});
    return false;
}

/// A straight joint that is cut into a main, and is to take further pipes.
class Knot {
public:
    Knot(AcDbObjectId mainId, const AcGePoint3d& point, const VylGlob& glob, NetworkCheck& check,
         const char* failure) {
        AcDbObjectId id;
        if (!insertTKnot(mainId, point, id, glob)) {
            throw ProductError(failure);
        }
        fitting_ = &*actrWrite<Fitting>(id);
        // After the cut the knot has the main on one side and the new half on the other; the check
        // is told of that half.
        check.noteHandOver(mainId, otherId(fitting_->connections().ids(), mainId));
    }

    Fitting& fitting() const { return *fitting_; }

    // Comes after the last attach(), so that the fitting is dimensioned with all its pipes.
    void finish() const {
        refit(*fitting_);
        fitting_->invalidateCaches();
    }

private:
    Fitting* fitting_ = nullptr;
};

// Asked before a Knot is made, since here a lack of room gives a warning, whereas the Knot throws.
bool hasRoomForKnot(AcDbObjectId mainId, const AcGePoint3d& point) {
    const actrRead<Pipe> main(mainId);
    return canBeCutAt(*main, point) || refuseAsTooShort(*main);
}

/// Counts from the centre of a fitting, and from the pipe's own end at anything else.
double distanceBetweenEnds(AcDbObjectId pipeId) {
    const actrRead<Pipe> pipe(pipeId, "Invalid segment in distanceBetweenEnds");
    const ZIRNConnection& ends = pipe->connections();
    if (ends.count() != 2 || !std::ranges::all_of(ends, readLive<ZIRNPathwayObject>)) {
        throw ProductError("Invalid segment connections in distanceBetweenEnds");
    }
    const Fitting* first = readLive<Fitting>(ends[0]);
    const Fitting* second = readLive<Fitting>(ends[1]);
    // A straight pipe of 1000 whose ends lie 20 from the centres of its fittings counts as 1040,
    // or as 1020 with a fitting at one end only.
    if (first && second) {
        return first->position().distanceTo(second->position());
    }
    const Fitting* only = first ? first : second;
    return only ? only->position().distanceTo(pipe->farEnd(only->position()))
                : pipe->lengthFactor();
}

/// Whether the legs are the two halves of a straight main.
bool properTBranch(const AcDbObjectIdArray& legs) {
    if (legs.length() != 2) {
        return false;
    }
    const actrRead<Pipe> first(legs[0], "Invalid connection0 in properTBranch");
    const actrRead<Pipe> second(legs[1], "Invalid connection1 in properTBranch");
    return isParallel(*first, second->getXDirection());
}

}  // namespace

RadiatorPipeStretcher::RadiatorPipeStretcher(AcDbObjectId pipeId, AcDbObjectId radiatorId,
                                             const AcGePoint3d& from, const AcGePoint3d& to,
                                             NetworkCheck& check)
    : from_(from), to_(to), pipeId_(pipeId), radiatorId_(radiatorId), check_(check) {}

bool RadiatorPipeStretcher::execute() {
    try {
        AcDbObjectId element;
        if (!findStretchingElement(element)) {
            return refuseToStretch();
        }
        // Must be tested before `branchId_`, which is set in this case too and then names the part
        // at the near end of the pipe.
        if (!element.isNull()) {
            return stretch(element);
        }
        if (!branchId_.isNull()) {
            return moveBranch();
        }
        moveElements();
        return true;
    } catch (...) {
        // Exceptions of the steps end here as false. What the steps have already changed is not
        // undone by this method.
        addObjectWarning(WarningType::kAborted, TextId::kCannotChangeObject.id, {});
        return false;
    }
}

// The walk, and the pipes that give way.

bool RadiatorPipeStretcher::findStretchingElement(AcDbObjectId& element) {
    AcDbObjectId previous = radiatorId_;
    AcDbObjectId current = pipeId_;
    // The limit also ends a walk that would go round a ring.
    for (int walked = 0; walked < kMostPipesWalked; ++walked) {
        const actrRead<Pipe> pipe(current, "Cannot open segment in findStretchingElement");
        if (!pipe->connections().contains(previous)) {
            return false;  // The walk has come through a collar onto the main that carries it.
        }
        if (pipe->connectionCount() != 2) {
            throw ProductError("Invalid pipe in findStretchingElement");
        }
        check_.watch(*pipe);
        if (isParallel(*pipe, displacement()) && (walked > 0 || canStretchFirstSegment(*pipe))) {
            element = current;
            branchId_ = previous;
            return true;
        }

        AcDbObjectIdArray collars;
        pipe->getAttachedConnectors(collars);
        const Fitting* fitting = readLive<Fitting>(otherEnd(*pipe, previous));
        if (!fitting || !collars.isEmpty()) {
            return false;  // Neither a valve nor the branch of a collar would come along.
        }
        // The pipe goes in before its fitting. When the walk stops at a branch, path_.last() is
        // therefore the pipe that meets it, on which moveBranch(), releaseBranch() and
        // relinkBranch() rely. When a later pipe is stretched, the last entry is the fitting in
        // front of it.
        path_.append(current);
        if (fitting->connectionCount() > 2) {
            check_.watch(*fitting);
            branchId_ = fitting->objectId();
            return true;
        }
        path_.append(fitting->objectId());
        if (fitting->connectionCount() == 1) {
            return true;
        }
        previous = fitting->objectId();
        current = otherEnd(*fitting, current);
    }
    return false;
}

/// Even a stub is stretched when what lies behind it cannot move: a main, or a flow node.
bool RadiatorPipeStretcher::canStretchFirstSegment(const Pipe& pipe) const {
    if (pipe.lengthFactor() > kLongestStub) {
        return true;
    }
    const Fitting* far = readLive<Fitting>(otherEnd(pipe, radiatorId_));
    // With one connection the far fitting is a loose end that can move along. With two, the next
    // pipe has to end at a flow node for the stub to be stretched.
    if (!far || far->connectionCount() != 2) {
        return far && far->connectionCount() > 2;
    }
    const Pipe* next = readLive<Pipe>(otherEnd(*far, pipe.objectId()));
    return next && readLive<ZIRNPathwayFlowNode>(otherEnd(*next, far->objectId()));
}

bool RadiatorPipeStretcher::stretch(AcDbObjectId element) {
    const actrWrite<Pipe> pipe(element, "Cannot open segment in stretch");
    const AcGePoint3d farEnd = pipe->farEnd(from_);
    // A pipe that gets longer needs no minimum. With centres 70 apart, a step of 20 towards the
    // far end leaves exactly 50 and passes, whereas one of 30 leaves 40 and is refused.
    const bool shortens = farEnd.distanceTo(from_) >= farEnd.distanceTo(to_);
    if (const double remaining = remainingLength(element);
        shortens && std::abs(remaining) < kLeastDistance - kRounding) {
        return refuseAsTooShort(*pipe);
    }

    const actrWrite<ZIRNPathwayObject> object(branchId_, "Cannot open object in stretch");
    Fitting* fitting = Fitting::cast(object.get());
    if (!fitting && !ZIRNPathwayDevice::cast(object.get())) {
        throw ProductError("Invalid object in stretch");
    }
    // The radiator's centre says nothing about the ends of a pipe that passes beside it.
    const AcGePoint3d seenFrom = fitting ? fitting->position() : from_;
    const AcGePoint3d nearEnd = pipe->nearerEnd(seenFrom);
    const AcGePoint3d keptEnd = pipe->farEnd(seenFrom);
    const AcGePoint3d newEnd = nearEnd + displacement();
    // A step past the kept end would turn the pipe round: with the kept end at 0 and the near end
    // at 100, a step of -120 gives -20, and the direction flips.
    if (!(keptEnd - nearEnd).isCodirectionalTo(keptEnd - newEnd, kSameDirection)) {
        return refuseAsTooShort(*pipe);
    }
    pipe->moveNearerEndAlongAxis(nearEnd, newEnd);
    moveElements();  // The fitting is the last of the path.
    return true;
}

// Meant for a step towards the pipe's far end. The result is negative once the step goes beyond
// it: 200 less 230 is -30.
double RadiatorPipeStretcher::remainingLength(AcDbObjectId pipeId) const {
    return distanceBetweenEnds(pipeId) - displacement().length();
}

void RadiatorPipeStretcher::moveElements() {
    std::vector<Fitting*> fittings;
    for (const AcDbObjectId id : path_) {
        const actrWrite<ZIRNPathwayObject> part(id, "Cannot open for write in moveElements");
        moveBy(*part, displacement());
        if (Fitting* fitting = Fitting::cast(part.get())) {
            fittings.push_back(fitting);
        }
    }
    // A second pass, because a fitting is fitted to its neighbours, and those on the path must
    // have moved first.
    for (Fitting* fitting : fittings) {
        refit(*fitting);
    }
}

// Where the branch meets its main.

bool RadiatorPipeStretcher::moveBranch() {
    const actrRead<Fitting> fitting(branchId_, "Cannot open connector in moveBranch");
    Ids legs = fitting->connections().ids();
    // The fitting had more than two connections, so at least two legs remain once the branch pipe
    // is taken out.
    if (std::erase(legs, path_.last()) == 0) {
        throw ProductError("Invalid connector in moveBranch");
    }
    const auto forward = std::ranges::find_if(legs, [&](AcDbObjectId id) {
        const actrRead<Pipe> leg(id, "Cannot open segment in moveBranch");
        return directionIntoSegment(*leg, fitting->position())
            .isCodirectionalTo(displacement(), kSameDirection);
    });
    if (forward == legs.end()) {
        return extendFromN(legs);
    }

    if (nOutsidePipeP(legs[0], legs[1])) {
        addWarning(WarningType::kPart, kBranchLeavesMainMessage, toFloorPoint(from_), branchId_);
        return false;
    }
    // What remains of the forward leg decides. With 300 between the centres, a step of 240 leaves
    // 60 and the branch slides along; one of 280 leaves 20 and the branch merges into the next
    // fitting; one of 400 leaves -100, and the leg must first be lengthened. The length is then
    // measured again.
    if (remainingLength(*forward) < -kLeastDistance - kRounding &&
        !tryToExtendForBranch(*forward)) {
        return false;
    }
    if (remainingLength(*forward) >= kLeastDistance - kRounding) {
        // Two legs in line can slide as one tee. Otherwise the old fitting stays for its other
        // legs, and the branch gets a knot of its own.
        if (!properTBranch(legs)) {
            return makeTfromN(*forward);
        }
        return moveTBranch(*forward, otherId(legs, *forward));
    }
    if (legs.length() == 2) {
        return removeT(*forward);
    }
    removeFromN(*forward);
    return true;
}

bool RadiatorPipeStretcher::nOutsidePipeP(AcDbObjectId firstLeg, AcDbObjectId secondLeg) const {
    const AcGePoint3d centre =
        actrRead<Fitting>(branchId_, "Cannot open connector in nOutsidePipeP")->position();
    const auto farPoint = [&](const actrRead<Pipe>& leg) {
        const actrRead<ZIRNPathwayObject> far(otherEnd(*leg, branchId_),
                                              "Cannot open object in nOutsidePipeP");
        return Fitting::cast(far.get()) ? far->position() : leg->farEnd(centre);
    };
    const AcGePoint3d first = farPoint({firstLeg, "Cannot open pipe0 in nOutsidePipeP"});
    const AcGePoint3d second = farPoint({secondLeg, "Cannot open pipe1 in nOutsidePipeP"});
    const AcGePoint3d newCentre = centre + displacement();
    // With far points 1000 apart and the branch at 900 between them, a step of 130 puts it 1030
    // from the first and passes, but one of 150 gives 1050, over the 1040 allowed.
    return std::max(newCentre.distanceTo(first), newCentre.distanceTo(second)) >
           first.distanceTo(second) + kOverhang;
}

bool RadiatorPipeStretcher::tryToExtendForBranch(AcDbObjectId forwardLeg) const {
    const actrRead<Pipe> leg(forwardLeg, "Invalid pipe in tryToExtendForBranch");
    const Fitting* end = readLive<Fitting>(otherEnd(*leg, branchId_));
    if (!end || end->connectionCount() != 1 || end->partType() != PartType::kOpenEnd) {
        return refuseAsTooShort(*leg);
    }
    // Makes the leg as long as the step: 400 less 300 pushes the open end out by 100, so that the
    // branch comes to lie at it.
    const AcGeVector3d push =
        displacement().normal() * (displacement().length() - leg->lengthFactor());
    // The leg goes first, while the end still stands at its old place, from which both points are
    // taken.
    mustChange(*leg).moveNearerEndAlongAxis(end->position(), end->position() + push);
    moveBy(mustChange(*end), push);
    refit(mustChange(*end));
    return true;
}

bool RadiatorPipeStretcher::moveTBranch(AcDbObjectId forwardLeg, AcDbObjectId otherLeg) {
    const AcGePoint3d centre = actrRead<Fitting>(branchId_)->position();
    for (const AcDbObjectId id : {forwardLeg, otherLeg}) {
        const actrWrite<Pipe> leg(id, "Cannot open segment in moveTBranch");
        const AcGePoint3d nearEnd = leg->nearerEnd(centre);
        leg->moveNearerEndAlongAxis(nearEnd, nearEnd + displacement());
    }
    // As the last of the path, the tee is moved with it and refitted when the legs and the branch
    // pipe are in place.
    path_.append(branchId_);
    moveElements();

    // It passes no other branch.
    const bool passesCollar = std::ranges::any_of(check_.strayCollars(), [](AcDbObjectId id) {
        return readLive<Fitting>(id)->connectionCount() > 1;
    });
    check_.noteHandOver(forwardLeg, otherLeg);
    if (passesCollar || transferAttachments(forwardLeg, otherLeg, /*moveAll=*/false) != 0) {
        return refuseAsTooShort(*actrRead<Pipe>(forwardLeg));
    }
    return true;
}

// Takes the branch off a fitting that stays, and sets it on the forward leg at a new knot. The leg
// is judged after the old fitting has been refitted without the branch. The branch pipe is moved
// before attach(), which reads the port's direction from the pipe's ends as they lie.
bool RadiatorPipeStretcher::makeTfromN(AcDbObjectId forwardLeg) {
    const actrRead<Fitting> fitting(branchId_, "Cannot open connector in makeTfromN");
    const AcGePoint3d place = fitting->position() + displacement();
    releaseBranch();
    takeSystemFrom(*fitting);

    if (!hasRoomForKnot(forwardLeg, place)) {
        return false;
    }
    const Knot knot(forwardLeg, place, systemCarrier_, check_,
                    "Cannot make a t-knot in makeTfromN");
    relinkBranch(knot.fitting().objectId());
    moveElements();
    attach(knot.fitting(), *actrRead<Pipe>(path_.last()));
    knot.finish();
    return true;
}

// Hangs the branch on the fitting at the far end of the forward leg. The old fitting keeps its
// other legs, and the new one is refitted last, when the branch pipe has arrived.
void RadiatorPipeStretcher::removeFromN(AcDbObjectId forwardLeg) {
    releaseBranch();
    const actrRead<Pipe> leg(forwardLeg, "Cannot open segment in removeFromN");
    const actrWrite<Fitting> next(otherEnd(*leg, branchId_),
                                  "Cannot open connector in removeFromN");
    check_.watch(*next);
    relinkBranch(next.id());
    attach(*next, *actrRead<Pipe>(path_.last()));
    moveElements();
    refit(*next);
}

// Moves the branch to the next fitting, which leaves the old tee with two legs. Legs in line are
// joined to one pipe and the tee is erased; at a corner the tee stays between them.
bool RadiatorPipeStretcher::removeT(AcDbObjectId forwardLeg) {
    removeFromN(forwardLeg);

    const actrWrite<Fitting> joint(branchId_, "Cannot open connector in removeT");
    const actrWrite<Pipe> other(otherEnd(*joint, forwardLeg), "Cannot open segment1 in removeT");
    const actrWrite<Pipe> forward(forwardLeg, "Cannot open segment2 in removeT");
    if (!isParallel(*other, forward->getXDirection())) {
        return true;
    }
    // The tee has slid past the forward one, whatever its size. Of two alike the older one stays.
    const bool forwardStays =
        areAlike(*other, *forward) && forward.id().handle() < other.id().handle();
    Pipe& kept = forwardStays ? *forward : *other;
    Pipe& going = forwardStays ? *other : *forward;
    // Read before the runs are joined and the pipe is erased, while its connections still tell it.
    const AcDbObjectId far = otherEnd(going, branchId_);
    check_.noteHandOver(going.objectId(), kept.objectId());
    if (!joinRuns(kept, going, branchId_)) {
        throw CannotChange();
    }
    eraseObject(going);
    eraseObject(*joint);
    if (Fitting* fitting = writeLive<Fitting>(far, OnLock::kRefuse)) {
        refit(*fitting);
    }
    return true;
}

// Lengthens the main past its old end. For a main from 0 to 1000 and a step of 200 onwards, the
// old fitting moves to 1200 with the branch, and a new knot at 1000 takes the other legs. The knot
// can be cut only after moveElements(), because until then 1000 is the main's end and not a place
// within it.
bool RadiatorPipeStretcher::extendFromN(Ids legs) {
    const auto main = std::find_if(legs.rbegin(), legs.rend(), [&](AcDbObjectId id) {
        return isParallel(*actrRead<Pipe>(id, "Cannot open segment in extendFromN"),
                          displacement());
    });
    if (main == legs.rend()) {
        return refuseToStretch();
    }
    const AcDbObjectId mainId = *main;
    std::erase(legs, mainId);

    const actrWrite<Fitting> fitting(branchId_, "Cannot open connector for write in extendFromN");
    const AcGePoint3d place = fitting->position();
    takeSystemFrom(*fitting);
    for (const AcDbObjectId id : legs) {
        fitting->removeConnection(id);
    }
    path_.append(branchId_);
    moveElements();

    if (!hasRoomForKnot(mainId, place)) {
        return false;
    }
    const Knot knot(mainId, place, systemCarrier_, check_, "Cannot make a t-knot in extendFromN");
    for (const AcDbObjectId id : legs) {
        const actrWrite<Pipe> leg(id, "Cannot open segment for write in extendFromN");
        leg->replaceConnection(branchId_, knot.fitting().objectId());
        attach(knot.fitting(), *leg);
    }
    knot.finish();
    return true;
}

// The branch pipe's own list still names the old fitting until relinkBranch() is called.
void RadiatorPipeStretcher::releaseBranch() const {
    Fitting& fitting = mustChange(*actrRead<Fitting>(branchId_));
    fitting.removeConnection(path_.last());
    refit(fitting);
}

void RadiatorPipeStretcher::relinkBranch(AcDbObjectId newFitting) const {
    mustChange(*actrRead<Pipe>(path_.last())).replaceConnection(branchId_, newFitting);
}

// Must come before a Knot is made, whose constructor gives `systemCarrier_` to insertTKnot().
void RadiatorPipeStretcher::takeSystemFrom(const ZIRNPathwayObject& object) {
    systemCarrier_.setSystemId(object.systemId());
    systemCarrier_.setFixedSystemType(static_cast<std::int16_t>(object.systemType()));
}
