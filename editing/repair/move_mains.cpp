// A main stays where it is when its branches are moved, unless something takes it along.

#include <algorithm>
#include <cmath>
#include <functional>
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
/// In a direction that differs no more from the vertical, only a rise or fall leads.
constexpr AcGeTol kUpright(AcGeTol::kDefault, 0.3);
/// Pieces of a main whose directions differ no more lie in one line. A drain's fall may change a
/// little at a tee.
constexpr AcGeTol kStraight(AcGeTol::kDefault, 0.05);
/// Branches leave their mains at multiples of this, but for the play.
constexpr double kBranchAngle = AcGe::toRadians(45);
constexpr double kBranchAnglePlay = AcGe::toRadians(1);

/// A terminal ends the line of its run, and so does an end piece.
bool leadsOn(const ZIRNPathwayObject& part) {
    return part.connectionCount() > 1 &&
           (ZIRNPathwayConnector::cast(&part) || ZIRNPathwayComponent::cast(&part));
}

bool isBranched(const ZIRNPathwayObject& fitting) {
    return fitting.connectionCount() > 2;
}

/// The run, with those that go on in its line behind the part.
AcDbObjectIdArray lineThrough(const ZIRNPathwayObject& part, AcDbObjectId run) {
    const AcDbObjectIdArray main = mainRunsOf(part);
    return main.contains(run) ? main : AcDbObjectIdArray{run};
}

/// The unit vector in which the direction leads off the run, at right angles to that.
AcGeVector3d acrossRun(AcDbObjectId run, const AcGeVector3d& direction) {
    return direction.orthoProject(readLive<ZIRNPathwaySegment>(run)->getXDirection()).normal();
}

/// The direction in which the run leads away from the fitting. A mirror may have turned the ports.
AcGeVector3d wayOut(const ZIRNPathwaySegment& run, const ZIRNPathwayObject& fitting) {
    const AcGeVector3d along = run.getXDirection().normal();
    return run.isAtStart(fitting) ? along : -along;
}

/// Whether the pieces of a main lie in one line at that part.
bool isStraightAt(const ZIRNPathwayObject& part) {
    const AcDbObjectIdArray main = mainRunsOf(part);
    const auto direction = [](AcDbObjectId piece) {
        return readLive<ZIRNPathwaySegment>(piece)->getXDirection();
    };
    return main.isEmpty() ||
           direction(main.first()).isParallelTo(direction(main.last()), kStraight);
}

/// The piece of its main along which a branch slides. That stays as it is, and where the main has a
/// kink at the tee, the other leans.
AcDbObjectId pieceLeftBy(const ZIRNPathwaySegment& branch, const AcDbObjectIdArray& main) {
    const auto isLeftAtUsualAngle = [&](AcDbObjectId piece) {
        const double angle =
            branch.getXDirection().angleTo(readLive<ZIRNPathwaySegment>(piece)->getXDirection());
        return std::abs(std::remainder(angle, kBranchAngle)) <= kBranchAnglePlay;
    };
    const auto left = std::ranges::find_if(main, isLeftAtUsualAngle);
    return left == main.end() ? main.first() : *left;
}

/// Whether each of a fitting's runs goes on beyond that point.
bool allReachBeyond(const AcGePoint3d& point, const AcDbObjectIdArray& runs,
                    const ZIRNPathwayObject& fitting) {
    return std::ranges::all_of(runs, [&](AcDbObjectId id) {
        const auto& run = *readLive<ZIRNPathwaySegment>(id);
        const AcGePoint3d farEnd = run.farEnd(run.endAt(fitting));
        return (farEnd - point).dotProduct(wayOut(run, fitting)) >
               ZIRNPathwaySegment::kShortestLength;
    });
}

}  // namespace

void ZIRNMoveInformation::findMains() {
    const auto findMainOf = [this](AcDbObjectId id) {
        const auto* fitting = readLive<ZIRNPathwayConnector>(id);
        if (fitting && isBranched(*fitting)) {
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
                    takeAlongWith(neighbour, *part, run, move);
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
                                        MainMove& mainMove) const {
    const EntityPose* before = recordedPose(branch);
    const auto* run = before ? readLive<ZIRNPathwaySegment>(branch) : nullptr;
    if (!run) {
        return;
    }
    const AcGeVector3d move = movedEndAt(part, *before, run->pose()).move();
    const AcGeVector3d across = mainRun.getXDirection().crossProduct(before->firstVector).normal();
    const double least = std::max(kLeastMove, move.length() * kLeastShareAcross);
    // Near its main a drain's branch is steep, so that a level move seems to lead across both.
    const bool isUpright =
        across.isParallelTo(AcGeVector3d::kZAxis, kUpright) && isStraightAt(part);
    const bool leadsAcross =
        std::abs(move.dotProduct(across)) > least && (!isUpright || std::abs(move.z) > least);
    const auto isSame = [&](const AcGeVector3d& known) { return known.isParallelTo(across); };
    if (leadsAcross && std::ranges::none_of(mainMove.across, isSame)) {
        mainMove.across.push_back(across);
    }
}

bool ZIRNMoveInformation::wasEdited(AcDbObjectId part) const {
    const int row = rowOf(part);
    return row != kNoRow && row < editedRows_;
}

bool ZIRNMoveInformation::wasMoved(AcDbObjectId part) const {
    const auto* moved = wasEdited(part) ? readLive<ZIRNPart>(part) : nullptr;
    return moved && hasMoved(*moved, *recordedPose(part));
}

bool ZIRNMoveInformation::mainStays(AcDbObjectId run) const {
    const auto main = mains_.find(run);
    return main != mains_.end() && main->second.isNone();
}

AcGeVector3d ZIRNMoveInformation::moveBehindKink(const ZIRNPathwayObject& fitting,
                                                 const ZIRNPathwaySegment& piece,
                                                 const AcGeVector3d& move) const {
    const AcDbObjectIdArray main = isBranched(fitting) ? mainRunsOf(fitting) : AcDbObjectIdArray();
    const auto isMovedBeforeKink = [&](AcDbObjectId id) {
        return wasMoved(id) && !readLive<ZIRNPathwaySegment>(id)->getXDirection().isParallelTo(
                                   piece.getXDirection(), AcGeTol(kLeastTurn));
    };
    const auto moved = std::ranges::find_if(main, isMovedBeforeKink);
    return !main.contains(piece.objectId()) || moved == main.end() ? move
                                                                   : move - alongRun(*moved, move);
}

bool ZIRNMoveInformation::isTakenAlongByArms(const ZIRNPathwayObject& fitting) const {
    const auto wasArmMoved = [this](AcDbObjectId arm) { return wasMoved(arm); };
    return isBranched(fitting) && mainRunsOf(fitting).length() < 2 &&
           std::ranges::count_if(connectionsOf(fitting), wasArmMoved) > 1;
}

AcDbObjectIdArray ZIRNMoveInformation::stayingRunsAt(const ZIRNPathwayObject& fitting) const {
    AcDbObjectIdArray runs;
    if (!isTakenAlongByArms(fitting)) {
        runs = isBranched(fitting) ? mainRunsOf(fitting) : connectionsOf(fitting);
        std::erase_if(runs, [this](AcDbObjectId run) { return !mainStays(run); });
    }
    return runs;
}

std::optional<AcGeVector3d> ZIRNMoveInformation::wayOffMain(const ZIRNPathwayObject& fitting,
                                                            const ZIRNPathwaySegment& branch,
                                                            const MovedEnd& end) const {
    const AcDbObjectIdArray main = stayingRunsAt(fitting);
    const std::optional<Port> port = portOfRun(fitting, branch);
    if (main.isEmpty() || !port) {
        return std::nullopt;
    }
    // A bend turns to the side on which a mirror has put its branch; a tee does not.
    return acrossRun(pieceLeftBy(branch, main),
                     isBranched(fitting) ? port->direction : end.other - end.now);
}

bool ZIRNMoveInformation::passesLiftedMain(const ZIRNPathwayObject& tee,
                                           const ZIRNPathwaySegment& branch,
                                           const MovedEnd& end) const {
    const AcDbObjectIdArray main = isBranched(tee) ? mainRunsOf(tee) : AcDbObjectIdArray();
    const std::optional<Port> port = portOfRun(tee, branch);
    if (main.isEmpty() || main.contains(branch.objectId()) || !port || isTakenAlongByArms(tee)) {
        return false;
    }
    const MainMove& move = mains_.at(main.first());
    const AcGeVector3d way = acrossRun(main.first(), port->direction);
    const bool goesThatWay =
        move.isOwn || std::ranges::any_of(move.across, [&](const AcGeVector3d& across) {
            return std::abs(across.dotProduct(way)) > kLeastShareAcross;
        });
    return !goesThatWay && (end.other - end.before).dotProduct(way) <
                               ZIRNPathwaySegment::kShortestLength - kLeastMove;
}

void ZIRNMoveInformation::returnFittingsToMains() {
    for (int row = 0; row < editedRows_; ++row) {
        const auto* fitting = readLive<ZIRNPathwayConnector>(parts_.idAt(row));
        const AcDbObjectIdArray main = fitting ? stayingRunsAt(*fitting) : AcDbObjectIdArray();
        if (!main.isEmpty()) {
            const AcGePoint3d before = parts_.poseAt(row).firstPoint;
            moveFitting(*fitting, before + alongRun(main.first(), fitting->position() - before));
        }
    }
}

bool ZIRNMoveInformation::returnToMain(const ZIRNPathwayObject& tee,
                                       const ZIRNPathwaySegment& branch, const MovedEnd& end,
                                       const AcGeVector3d& way) {
    const AcGePoint3d place = poseBefore(tee.objectId()).firstPoint;
    // The branch's old end; but a mirror has turned this, if the tee was edited too.
    const AcGePoint3d seat = place + (portOfRun(tee, branch)->point - tee.position());
    const double reach = std::abs((seat - place).dotProduct(way));
    const auto foot =
        AcGePlane(place + way * reach, way).intersectWith(AcGeLine3d(end.now, end.other));
    const AcGeVector3d left = foot ? end.other - *foot : AcGeVector3d();
    if (left.dotProduct(way) <= 0 ||
        left.length() < ZIRNPathwaySegment::kShortestLength - kLeastMove) {
        return false;
    }
    const AcDbObjectIdArray main = stayingRunsAt(tee);
    const AcDbObjectId piece = pieceLeftBy(branch, main);
    returned_.push_back({tee.objectId(), main, place + alongRun(piece, *foot - seat)});
    slideBack(branch, end.isStart, *foot);
    if (!wasEdited(tee.objectId())) {
        moveFitting(tee, place + alongRun(piece, end.move()));
    }
    return true;
}

void ZIRNMoveInformation::slideBack(const ZIRNPathwaySegment& branch, bool isStart,
                                    const AcGePoint3d& place) {
    if ((isStart ? branch.startPoint() : branch.endPoint()).isEqualTo(place, kInPlace)) {
        return;
    }
    ZIRNPathwaySegment& run = mustChange(branch);
    isStart ? run.setStartPoint(place) : run.setEndPoint(place);
}

ZIRNMoveInformation::Verdict ZIRNMoveInformation::drawTeesToBranches() {
    // The leading ones first, since they make room for those behind them.
    std::ranges::stable_sort(returned_, std::greater(), [](const ReturnedBranch& returned) {
        const AcGePoint3d now = readLive<ZIRNPathwayObject>(returned.tee)->position();
        return returned.meeting.asVector().dotProduct((returned.meeting - now).normal());
    });
    return firstRefusal(returned_, [this](const ReturnedBranch& returned) -> Verdict {
        const auto& tee = *readLive<ZIRNPathwayObject>(returned.tee);
        const AcGeVector3d way = returned.meeting - tee.position();
        if (way.length() <= kLeastMove) {
            return std::nullopt;
        }
        if (!allReachBeyond(returned.meeting, returned.main, tee)) {
            return Refusal{returned.tee, TextId::kTooCloseToWrongEnd};
        }
        drawAlong(returned.main, tee, way);
        return fitRunsTo(tee, parts_.count());
    });
}

void ZIRNMoveInformation::drawAlong(const AcDbObjectIdArray& main, const ZIRNPathwayObject& tee,
                                    const AcGeVector3d& way) {
    for (const AcDbObjectId id : main) {
        ZIRNPathwaySegment& run = mustChange(*readLive<ZIRNPathwaySegment>(id));
        record(run);
        const AcGePoint3d nearEnd = run.endAt(tee);
        const AcGeVector3d outwards = wayOut(run, tee);
        // The refit finds shorter legs where the next fitting is near.
        const AcGePoint3d last =
            run.farEnd(nearEnd) - outwards * ZIRNPathwaySegment::kShortestLength;
        const AcGePoint3d due = nearEnd + way;
        run.moveNearerEnd(nearEnd, (last - due).dotProduct(outwards) > 0 ? due : last);
    }
    moveFitting(tee, tee.position() + way);
}
