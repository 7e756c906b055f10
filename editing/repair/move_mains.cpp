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

AcGeVector3d directionOfMain(const ZIRNPathwayObject& tee) {
    return readLive<ZIRNPathwaySegment>(mainRunsOf(tee).first())->getXDirection().normal();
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

void ZIRNMoveInformation::findMainsOfMovedBranches() {
    for (int row = 0; row < editedRows_; ++row) {
        const auto* run = readLive<ZIRNPathwaySegment>(parts_.idAt(row));
        for (const AcDbObjectId id : run ? connectionsOf(*run) : AcDbObjectIdArray()) {
            const auto* fitting = readLive<ZIRNPathwayConnector>(id);
            const AcDbObjectIdArray main = fitting && fitting->connectionCount() > 2
                                               ? mainRunsOf(*fitting)
                                               : AcDbObjectIdArray();
            if (!main.isEmpty() && !main.contains(run->objectId()) &&
                !mainGoesAlong_.contains(main.first())) {
                followMain(main.first());
            }
        }
    }
}

void ZIRNMoveInformation::followMain(AcDbObjectId firstRun) {
    std::vector<AcDbObjectId> line{firstRun};
    mainGoesAlong_[firstRun] = false;
    bool goesAlong = false;
    for (size_t index = 0; index < line.size(); ++index) {
        const auto& run = *readLive<ZIRNPathwaySegment>(line[index]);
        goesAlong = goesAlong || wasMoved(run.objectId());
        for (const AcDbObjectId id : connectionsOf(run)) {
            const auto* part = readLive<ZIRNPathwayObject>(id);
            if (!part || !leadsOn(*part)) {
                goesAlong = goesAlong || wasMoved(id);
                continue;
            }
            const AcDbObjectIdArray onwards = lineThrough(*part, run.objectId());
            for (const AcDbObjectId neighbour : connectionsOf(*part)) {
                if (!onwards.contains(neighbour)) {
                    goesAlong = goesAlong || movesAcross(neighbour, *part, run);
                } else if (mainGoesAlong_.try_emplace(neighbour, false).second) {
                    line.push_back(neighbour);
                }
            }
        }
    }
    for (const AcDbObjectId run : line) {
        mainGoesAlong_[run] = goesAlong;
    }
}

bool ZIRNMoveInformation::movesAcross(AcDbObjectId branch, const ZIRNPathwayObject& part,
                                      const ZIRNPathwaySegment& mainRun) const {
    const EntityPose* before = recordedPose(branch);
    const auto* run = before ? readLive<ZIRNPathwaySegment>(branch) : nullptr;
    if (!run) {
        return false;
    }
    const AcGeVector3d move = movedEndAt(part, *before, run->pose()).move();
    const AcGeVector3d across = mainRun.getXDirection().crossProduct(before->firstVector).normal();
    return std::abs(move.dotProduct(across)) >
           std::max(kLeastMove, move.length() * kLeastShareAcross);
}

bool ZIRNMoveInformation::wasMoved(AcDbObjectId part) const {
    const EntityPose* before = recordedPose(part);
    const auto* moved = before ? readLive<ZIRNPart>(part) : nullptr;
    return moved && hasMoved(*moved, *before);
}

bool ZIRNMoveInformation::mainStays(AcDbObjectId run) const {
    const auto found = mainGoesAlong_.find(run);
    return found != mainGoesAlong_.end() && !found->second;
}

std::optional<AcGeVector3d> ZIRNMoveInformation::wayOffMain(
    const ZIRNPathwayObject& tee, const ZIRNPathwaySegment& branch) const {
    const AcDbObjectIdArray runs = connectionsOf(tee);
    const AcDbObjectIdArray main = runs.length() > 2 ? mainRunsOf(tee) : runs;
    if (main.isEmpty() || main.contains(branch.objectId()) || !mainStays(main.first())) {
        return std::nullopt;
    }
    const auto isOtherMovedArm = [&](AcDbObjectId id) {
        return id != branch.objectId() && wasMoved(id);
    };
    // Where no two runs lie in line, each of them may take the fitting along.
    if (main.length() == 1 && std::ranges::any_of(runs, isOtherMovedArm)) {
        return std::nullopt;
    }
    const std::optional<Port> port = portOfRun(tee, branch);
    return port ? std::optional(port->direction.orthoProject(directionOfMain(tee)).normal())
                : std::nullopt;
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
    const AcGeVector3d main = directionOfMain(tee);
    const auto alongMain = [&](const AcGePoint3d& from, const AcGePoint3d& to) {
        return main * (to - from).dotProduct(main);
    };
    slideBack(branch, end.isStart, end.before + alongMain(end.before, *foot));
    moveFitting(tee, poseBefore(tee.objectId()).firstPoint + alongMain(end.before, end.now));
    if (const AcGeVector3d drawn = alongMain(end.now, *foot); drawn.length() > kLeastMove) {
        drawnTees_.emplace_back(tee.objectId(), drawn);
    }
    return true;
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::checkDrawnTees() const {
    return firstRefusal(drawnTees_, [](const auto& entry) -> Verdict {
        const auto& [id, drawn] = entry;
        const auto* tee = readLive<ZIRNPathwayObject>(id);
        return !tee || mainReaches(*tee, tee->position() + drawn)
                   ? std::nullopt
                   : std::optional(Refusal{id, TextId::kTooCloseToWrongEnd});
    });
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
