// A main stays where it is when its branches are moved, unless something takes it along.

#include <algorithm>
#include <cmath>
#include <vector>

#include "drawing/text/text_ids.h"
#include "editing/repair/move_information.h"
#include "editing/repair/move_steps.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/runs_to_ports.h"
#include "platform/host/geometry/plane.h"

using namespace MoveStep;

namespace {

/// Where a main slopes, a level move always leads a little across it. Up to this share of the move
/// takes nothing along.
constexpr double kLeastShareAcross = 0.05;

/// A terminal ends the line of its run, and so does an end piece.
bool leadsOn(const ZIRNPathwayObject& part) {
    return part.connectionCount() > 1 &&
           (ZIRNPathwayConnector::cast(&part) || ZIRNPathwayComponent::cast(&part));
}

/// The run, with those that go on in its line behind the part.
AcDbObjectIdArray lineThrough(const ZIRNPathwayObject& part, AcDbObjectId run) {
    const AcDbObjectIdArray main = mainRunsOf(part);
    return main.contains(run) ? main : AcDbObjectIdArray{run};
}

/// The direction in which the branch leaves its main, at right angles to that.
AcGeVector3d wayOff(const ZIRNPathwaySegment& main, const ZIRNPathwayObject& fitting,
                    const ZIRNPathwaySegment& branch) {
    const std::optional<Port> port = portOfRun(fitting, branch);
    return port ? port->direction.orthoProject(main.getXDirection()).normal() : AcGeVector3d();
}

AcGeVector3d alongRun(const ZIRNPathwaySegment& run, const AcGeVector3d& move) {
    const AcGeVector3d along = run.getXDirection().normal();
    return along * move.dotProduct(along);
}

/// Whether both sides of the main go on beyond that point.
bool mainReaches(const ZIRNPathwayObject& tee, const AcGePoint3d& point) {
    return std::ranges::all_of(mainRunsOf(tee), [&](AcDbObjectId id) {
        const auto& run = *readLive<ZIRNPathwaySegment>(id);
        const AcGeVector3d outwards = portOfRun(tee, run)->direction;
        return std::max((run.startPoint() - point).dotProduct(outwards),
                        (run.endPoint() - point).dotProduct(outwards)) >
               ZIRNPathwaySegment::kShortestLength;
    });
}

}  // namespace

void ZIRNMoveInformation::findMains() {
    const auto findMainOf = [this](AcDbObjectId id) {
        const auto* fitting = readLive<ZIRNPathwayConnector>(id);
        if (fitting && fitting->connectionCount() > 2) {
            const AcDbObjectIdArray main = mainRunsOf(*fitting);
            if (!main.isEmpty() && !mains_.contains(main.first())) {
                followMain(main.first());
            }
        }
    };
    for (int row = 0; row < editedRows_; ++row) {
        const AcDbObjectId id = parts_.idAt(row);
        findMainOf(id);
        if (const auto* run = readLive<ZIRNPathwaySegment>(id)) {
            std::ranges::for_each(connectionsOf(*run), findMainOf);
        }
    }
}

void ZIRNMoveInformation::followMain(AcDbObjectId firstRun) {
    std::vector<AcDbObjectId> line{firstRun};
    MainMove move;
    mains_[firstRun] = move;
    for (size_t index = 0; index < line.size(); ++index) {
        const auto& run = *readLive<ZIRNPathwaySegment>(line[index]);
        move.isOwn = move.isOwn || wasMoved(run.objectId());
        for (const AcDbObjectId id : connectionsOf(run)) {
            const auto* part = readLive<ZIRNPathwayObject>(id);
            if (!part || !leadsOn(*part)) {
                move.isOwn = move.isOwn || wasMoved(id);
                continue;
            }
            const AcDbObjectIdArray onwards = lineThrough(*part, run.objectId());
            for (const AcDbObjectId neighbour : connectionsOf(*part)) {
                if (!onwards.contains(neighbour)) {
                    takeAlongWith(neighbour, *part, run, move.across);
                } else if (mains_.try_emplace(neighbour).second) {
                    line.push_back(neighbour);
                }
            }
        }
    }
    for (const AcDbObjectId run : line) {
        mains_[run] = move;
    }
}

void ZIRNMoveInformation::takeAlongWith(AcDbObjectId branch, const ZIRNPathwayObject& part,
                                        const ZIRNPathwaySegment& mainRun,
                                        AcGeVector3d& mainMove) const {
    const EntityPose* before = recordedPose(branch);
    const auto* run = before ? readLive<ZIRNPathwaySegment>(branch) : nullptr;
    if (!run) {
        return;
    }
    const AcGeVector3d move = movedEndAt(part, *before, run->pose()).move();
    const AcGeVector3d across = mainRun.getXDirection().crossProduct(before->firstVector).normal();
    if (std::abs(move.dotProduct(across)) >
        std::max(kLeastMove, move.length() * kLeastShareAcross)) {
        mainMove += across * (move - mainMove).dotProduct(across);
    }
}

bool ZIRNMoveInformation::wasMoved(AcDbObjectId part) const {
    const EntityPose* before = recordedPose(part);
    const auto* moved = before ? readLive<ZIRNPart>(part) : nullptr;
    return moved && hasMoved(*moved, *before);
}

bool ZIRNMoveInformation::mainStays(AcDbObjectId run) const {
    const auto main = mains_.find(run);
    return main != mains_.end() && main->second.isNone();
}

bool ZIRNMoveInformation::isTakenAlongByArms(const ZIRNPathwayObject& fitting) const {
    return mainRunsOf(fitting).length() < 2 &&
           std::ranges::count_if(connectionsOf(fitting),
                                 [this](AcDbObjectId arm) { return wasMoved(arm); }) > 1;
}

const ZIRNPathwaySegment* ZIRNMoveInformation::stayingMainAt(
    const ZIRNPathwayObject& fitting) const {
    const AcDbObjectIdArray runs = connectionsOf(fitting);
    const bool isBranched = runs.length() > 2;
    const AcDbObjectIdArray main = isBranched ? mainRunsOf(fitting) : runs;
    const auto found =
        std::ranges::find_if(main, [this](AcDbObjectId run) { return mainStays(run); });
    return found == main.end() || (isBranched && isTakenAlongByArms(fitting))
               ? nullptr
               : readLive<ZIRNPathwaySegment>(*found);
}

std::optional<AcGeVector3d> ZIRNMoveInformation::wayOffMain(
    const ZIRNPathwayObject& fitting, const ZIRNPathwaySegment& branch) const {
    const ZIRNPathwaySegment* main = stayingMainAt(fitting);
    return main ? std::optional(wayOff(*main, fitting, branch)) : std::nullopt;
}

bool ZIRNMoveInformation::passesLiftedMain(const ZIRNPathwayObject& tee,
                                           const ZIRNPathwaySegment& branch,
                                           const MovedEnd& end) const {
    const AcDbObjectIdArray main =
        tee.connectionCount() > 2 ? mainRunsOf(tee) : AcDbObjectIdArray();
    if (main.isEmpty() || main.contains(branch.objectId()) || isTakenAlongByArms(tee)) {
        return false;
    }
    const MainMove& move = mains_.at(main.first());
    const AcGeVector3d way = wayOff(*readLive<ZIRNPathwaySegment>(main.first()), tee, branch);
    return !move.isOwn && (end.other - end.before - move.across).dotProduct(way) <
                              ZIRNPathwaySegment::kShortestLength - kLeastMove;
}

void ZIRNMoveInformation::returnFittingsToMains() {
    for (int row = 0; row < editedRows_; ++row) {
        const auto* fitting = readLive<ZIRNPathwayConnector>(parts_.idAt(row));
        if (const auto* main = fitting ? stayingMainAt(*fitting) : nullptr) {
            const AcGePoint3d before = parts_.poseAt(row).firstPoint;
            moveFitting(*fitting, before + alongRun(*main, fitting->position() - before));
        }
    }
}

bool ZIRNMoveInformation::returnToMain(const ZIRNPathwayObject& tee,
                                       const ZIRNPathwaySegment& branch, const MovedEnd& end,
                                       const AcGeVector3d& way) {
    const auto foot = AcGePlane(end.before, way).intersectWith(AcGeLine3d(end.now, end.other));
    const AcGeVector3d left = foot ? end.other - *foot : AcGeVector3d();
    if (left.dotProduct(way) <= 0 ||
        left.length() < ZIRNPathwaySegment::kShortestLength - kLeastMove) {
        return false;
    }
    const ZIRNPathwaySegment& main = *stayingMainAt(tee);
    slideBack(branch, end.isStart, *foot);
    const AcGePoint3d place = poseBefore(tee.objectId()).firstPoint;
    moveFitting(tee, place + alongRun(main, end.move()));
    returned_.push_back({tee.objectId(), branch.objectId(), end.isStart,
                         place + alongRun(main, *foot - end.before)});
    return true;
}

void ZIRNMoveInformation::slideBack(const ZIRNPathwaySegment& branch, bool isStart,
                                    const AcGePoint3d& place) {
    if ((isStart ? branch.startPoint() : branch.endPoint()).isEqualTo(place, kInPlace)) {
        return;
    }
    ZIRNPathwaySegment& run = mustChange(branch);
    const AcGePoint3d middle = run.position();
    isStart ? run.setStartPoint(place) : run.setEndPoint(place);
    // Its package still goes as far as the host has moved it.
    AcGeMatrix3d& frame = frames_[rowOf(run.objectId())];
    const double slide = (run.position() - middle).dotProduct(run.getXDirection());
    frame = frame * AcGeMatrix3d::translation(AcGeVector3d::kXAxis * slide);
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::joinReturnedBranches() {
    return firstRefusal(returned_, [this](const ReturnedBranch& returned) -> Verdict {
        const auto* tee = readLive<ZIRNPathwayObject>(returned.tee);
        const auto* branch = readLive<ZIRNPathwaySegment>(returned.branch);
        const AcGeVector3d way = returned.meeting - tee->position();
        if (way.length() > kLeastMove) {
            if (!mainReaches(*tee, returned.meeting)) {
                return Refusal{returned.tee, TextId::kTooCloseToWrongEnd};
            }
            drawAlongMain(*tee, way);
        }
        const AcGePoint3d port = portOfRun(*tee, *branch)->point;
        if (!(returned.isStart ? branch->startPoint() : branch->endPoint())
                 .isEqualTo(port, kInPlace)) {
            ZIRNPathwaySegment& run = mustChange(*branch);
            returned.isStart ? run.setStartPoint(port) : run.setEndPoint(port);
        }
        return std::nullopt;
    });
}

void ZIRNMoveInformation::drawAlongMain(const ZIRNPathwayObject& tee, const AcGeVector3d& way) {
    for (const AcDbObjectId id : mainRunsOf(tee)) {
        ZIRNPathwaySegment& run = mustChange(*readLive<ZIRNPathwaySegment>(id));
        record(run);
        const Port port = *portOfRun(tee, run);
        const AcGePoint3d farEnd = run.farEnd(port.point);
        // The refit finds shorter legs where the next fitting is near.
        const AcGePoint3d last = farEnd - port.direction * ZIRNPathwaySegment::kShortestLength;
        const AcGePoint3d due = port.point + way;
        run.moveNearerEnd(port.point, (last - due).dotProduct(port.direction) > 0 ? due : last);
    }
    moveFitting(tee, tee.position() + way);
}
