// The order of a pass's steps, and the checks that come before any repair.

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "drawing/text/text_ids.h"
#include "editing/repair/move_information.h"
#include "editing/repair/move_steps.h"
#include "parts/warnings.h"
#include "pathway/connector/connector.h"
#include "platform/libraries/util/room_db.h"
#include "project/project.h"
#include "project/working_drawing.h"

using namespace MoveStep;

namespace {

constexpr int kPlainMessage = 0;
/// A part that has risen or sunk by more than this may need other linetypes.
constexpr double kLeastChangeOfLevel = 0.5;
/// The mode of `invalidateCaches` for such a part.
constexpr int kLevelChanged = 3;

// A plain function, because `leavesBehind` takes a function pointer and not a member pointer.
bool isTypeLocked(const ZIRNPathwayConnector& connector) {
    return connector.isTypeLocked();
}

/// One that has no branch is nothing, and holds nobody.
bool isCollar(const ZIRNPathwayConnector& connector) {
    return connector.partType() == PartType::kCollar && connector.connectionCount() > 1;
}

// An id that comes up twice does no harm, since the callers only ask whether all or any of the ids
// pass a test.
AcDbObjectIdArray neighboursAndCollarsOf(const ZIRNPathwayObject& part) {
    AcDbObjectIdArray ids = connectionsOf(part);
    part.getAttachedConnectors(ids);
    return ids;
}

/// Refuses the first pathway object among the rows that does not pass the test.
template <class Test>
std::optional<Refusal> refuseUnless(const ZIRNObjRefArray& rows, const LanguageText& reason,
                                    Test test) {
    // Rows that are not live pathway objects pass untested. The test returns true for a part that
    // may stay as it is.
    return firstRefusal(rows.ids(), [&](AcDbObjectId id) -> std::optional<Refusal> {
        const ZIRNPathwayObject* part = readLive<ZIRNPathwayObject>(id);
        return !part || test(*part) ? std::nullopt : std::optional(Refusal{id, reason});
    });
}

// The states are erased first, because the rows supply their keys.
void dropStates(ZIRNObjRefArray& rows, std::map<AcDbObjectId, MyUndoFiler>& states) {
    for (const AcDbObjectId id : rows.ids()) {
        states.erase(id);
    }
    rows.clear();
}

}  // namespace

// Runs up to three passes, each with its own transaction, so a refusal in one does not undo those
// before it. The mirrored section part is refused before the first of them, while nothing has been
// changed.
bool ZIRNMoveInformation::apply(bool mirror) {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        report({.reason = reasonForNoProject()});
        return false;
    }
    mirrored_ = mirror;
    beginPass();
    if (mirror && !sectionParts_.isEmpty()) {
        report({sectionParts_.idAt(0), TextId::kSectionPartMirrored});
        return false;
    }
    // The results of these two passes are not used: a refusal is reported and its changes are
    // undone, but the network is still repaired.
    runPass([this] { return updateReferencesOf(sectionParts_); });
    runPass([this] { return updateReferencesOf(voids_); });
    // Both lists are emptied before the main pass, whose steps then find neither their rows nor
    // their saved states.
    dropSectionPartStates();
    dropVoidStates();
    return runPass([&] {
        project->refreshDefaultsUnasked();
        return repairMove();
    });
}

bool ZIRNMoveInformation::applyRotation() {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    beginPass();
    // Asked before the project is, so that turning foreign objects in a drawing without a project
    // brings no message.
    if (savedStates_.empty()) {
        return true;  // Whatever was turned, it is none of the product's.
    }
    if (!project || isConnectedToCurrentProject() != ProjectConnection::kConnected) {
        report({.reason = reasonForNoProject()});
        return false;
    }
    return runPass([&] {
        project->refreshDefaultsUnasked();
        return repairRotation();
    });
}

// Draws the line between the user's edit and the repair: rows below `editedRows_` were there at
// the start, rows from it on are added by the steps. Both entry points call this before their
// first `runPass`.
void ZIRNMoveInformation::beginPass() {
    recording_ = false;
    editedRows_ = parts_.count();
    closeRecordedObjects();
}

// Runs the steps in one transaction that is committed only if they return no refusal. A refusal or
// an exception leaves the block without a commit, so the changes are undone before anything is
// reported. Exceptions end here and become a refusal that names no object.
bool ZIRNMoveInformation::runPass(const std::function<Verdict()>& steps) {
    Verdict refusal;
    try {
        Transaction transaction;
        refusal = steps();
        if (!refusal) {
            transaction.commit();
            return true;
        }
    } catch (const CannotChange&) {
        refusal = {.reason = TextId::kCannotChangeObject};
    } catch (...) {
        refusal = {.reason = TextId::kUnknownError};
    }
    // Success has returned above and each other way here has set a refusal, so it can be
    // dereferenced.
    report(*refusal);
    // The abort has put these back. Their saved states may hold what earlier steps had done.
    for (int row = editedRows_; row < parts_.count(); ++row) {
        savedStates_.erase(parts_.idAt(row));
    }
    return false;
}

// Calls the steps from left to right and stops at the first refusal: if the second of nine
// refuses, the other seven are not called. The steps are a parameter pack because some are const
// members and others not, so their pointers differ in type and would not fit in one array.
template <class... Steps>
ZIRNMoveInformation::Verdict ZIRNMoveInformation::inOrder(Steps... steps) {
    Verdict refusal;
    static_cast<void>(((refusal = (this->*steps)()) || ...));
    return refusal;
}

// The order carries meaning. Packages go first, so that the ends of runs taken along are followed
// too. The three checks come after the dragging, because they ask which parts have rows by then.
// `moveRunsBetween` is called again since `applyPackageRules` may have moved more parts, with new
// runs between them. `refreshPlaces` comes last, when the parts have their final places.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::repairMove() {
    using This = ZIRNMoveInformation;
    return inOrder(&This::takePackagesAlong, &This::followSegmentEnds, &This::moveRunsBetween,
                   &This::checkTypeLockedConnectors, &This::checkNonSegmentNeighbours,
                   &This::checkTypeCConnectors, &This::applyPackageRules, &This::moveRunsBetween,
                   &This::followSegments, &This::drawTeesToBranches, &This::collectRefitSet,
                   &This::refitNeighbours, &This::angleComponentsKeepRightAngle,
                   &This::updateReferences, &This::settleNetwork, &This::returnAttachPoints,
                   &This::refreshPlaces);
}

// `acceptRotation` judges the edit before anything is changed. No ends are followed here, unlike
// in a move. `takenAlongPartsKeepNeighbours` must stand after the refit and the package rules,
// since these add the rows it looks at.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::repairRotation() {
    using This = ZIRNMoveInformation;
    return inOrder(&This::acceptRotation, &This::collectRefitSet, &This::refitNeighbours,
                   &This::applyPackageRules, &This::takenAlongPartsKeepNeighbours,
                   &This::updateTurnedReferences, &This::settleNetwork, &This::returnAttachPoints,
                   &This::refreshPlaces);
}

void ZIRNMoveInformation::dropSectionPartStates() {
    dropStates(sectionParts_, savedStates_);
}

void ZIRNMoveInformation::dropVoidStates() {
    dropStates(voids_, savedStates_);
}

// The end of a run drags its fitting along.

ZIRNMoveInformation::Verdict ZIRNMoveInformation::followSegmentEnds() {
    findMains();
    returnFittingsToMains();
    // Fittings that are dragged get rows behind this limit and are not visited.
    for (int row = 0; row < editedRows_; ++row) {
        const auto* run = readLive<ZIRNPathwaySegment>(parts_.idAt(row));
        // A copy, since each fitting that is dragged adds a row.
        const EntityPose before = parts_.poseAt(row);
        if (Verdict refusal = run ? followEndsOf(*run, before) : std::nullopt) {
            return refusal;
        }
    }
    return std::nullopt;
}

// Handles one run: each neighbour is matched to the end it belonged to and is asked to follow that
// end's move. One that can no longer be read is passed over, and the first that cannot follow
// refuses the whole edit.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::followEndsOf(const ZIRNPathwaySegment& run,
                                                               const EntityPose& before) {
    // As the host has left it: bringing one end back must not change what the other is asked.
    const EntityPose now = run.pose();
    return firstRefusal(connectionsOf(run), [&](AcDbObjectId id) -> Verdict {
        const auto* neighbour = readLive<ZIRNPathwayObject>(id);
        if (!neighbour || dragNeighbour(*neighbour, run, movedEndAt(*neighbour, before, now))) {
            return std::nullopt;
        }
        postObjectMessage(id, kPlainMessage, TextId::kTooCloseToWrongEnd.text());
        return Refusal{id, TextId::kTooCloseToWrongEnd};
    });
}

// The end is chosen by the poses from before the edit, since the new ones can mislead. Take a run
// from 0 to 1000 that is moved by 1500, with a fitting at 1000. Before the edit the fitting lay on
// the second end. Now the ends are at 1500 and 2500, and the first would seem the nearer one. At
// equal distances the second end is taken.
ZIRNMoveInformation::MovedEnd ZIRNMoveInformation::movedEndAt(const ZIRNPathwayObject& neighbour,
                                                              const EntityPose& before,
                                                              const EntityPose& now) const {
    const AcGePoint3d place = poseBefore(neighbour.objectId()).firstPoint;
    return place.distanceTo(before.firstPoint) < place.distanceTo(before.secondPoint)
               ? MovedEnd{true, before.firstPoint, now.firstPoint, now.secondPoint}
               : MovedEnd{false, before.secondPoint, now.secondPoint, now.firstPoint};
}

// Returns false only if the neighbour cannot follow, which `followEndsOf` turns into a refusal.
// The questions about the main come before the one about rows, so they are put to a fitting that
// was edited itself as well.
bool ZIRNMoveInformation::dragNeighbour(const ZIRNPathwayObject& neighbour,
                                        const ZIRNPathwaySegment& run, const MovedEnd& end) {
    if (end.move().length() <= kLeastMove) {
        return true;
    }
    const bool isFitting = ZIRNPathwayConnector::cast(&neighbour);
    if (const auto way = isFitting ? wayOffMain(neighbour, run, end) : std::nullopt) {
        return returnToMain(neighbour, run, end, *way);
    }
    if (isFitting && passesLiftedMain(neighbour, run, end)) {
        return false;
    }
    // It has been moved already, by the user or by an earlier step, and must not be moved twice.
    if (parts_.contains(neighbour.objectId())) {
        return true;
    }
    const AcGePoint3d place = neighbour.position();
    if (!isFitting) {
        // A part that is no fitting stays where it is and passes while its own end is no farther
        // away than the other. With the part at 0 and the other end at 1000, its end may be moved
        // to 300 but not to 1500.
        return place.distanceTo(end.now) <= place.distanceTo(end.other);
    }
    // The fitting gets the same move as the end, which keeps any offset there was between them.
    moveFitting(neighbour, place + end.move());
    return true;
}

void ZIRNMoveInformation::moveFitting(const ZIRNPathwayObject& fitting, const AcGePoint3d& place) {
    // A fitting already in its place gets no row, so later steps do not take it for a changed
    // part.
    if (fitting.position().isEqualTo(place, kInPlace)) {
        return;
    }
    ZIRNPathwayObject& writable = mustChange(fitting);
    // Must precede `setPosition`, or the row would hold the new place as the old one.
    record(writable);
    writable.setPosition(place);
    writable.dropCachedGeometry();
}

// What lies between two moved parts goes with them. They could fetch its ends by themselves only
// while they move by less than its length.

ZIRNMoveInformation::Verdict ZIRNMoveInformation::moveRunsBetween() {
    // The count is fixed first, as each run that is moved adds a row. The search starts from moved
    // parts that are not runs and looks at the runs joined to them.
    for (int row = 0, rows = parts_.count(); row < rows; ++row) {
        const auto* part = readLive<ZIRNPathwayObject>(parts_.idAt(row));
        if (!part || ZIRNPathwaySegment::cast(part)) {
            continue;
        }
        for (const AcDbObjectId id : connectionsOf(*part)) {
            // A run with a row is left alone. This also keeps a run from being moved again when
            // the loop reaches it from its second neighbour.
            const auto* run = parts_.contains(id) ? nullptr : readLive<ZIRNPathwaySegment>(id);
            if (run && run->connectionCount() == 2) {
                moveWithNeighbours(*run);
            }
        }
    }
    return std::nullopt;
}

// Expects a run with exactly two connections, since it uses the first two entries of both lists.
// If either neighbour has no recorded pose, cannot be read or has hardly moved, the run is left
// untouched.
void ZIRNMoveInformation::moveWithNeighbours(const ZIRNPathwaySegment& run) {
    const AcGePoint3d start = run.startPoint();
    const AcGePoint3d end = run.endPoint();
    std::vector<AcGePoint3d> places;
    std::vector<AcGeVector3d> moves;
    for (const AcDbObjectId id : run.connections()) {
        const EntityPose* before = recordedPose(id);
        const auto* neighbour = before ? readLive<ZIRNPathwayObject>(id) : nullptr;
        if (!neighbour || neighbour->position().distanceTo(before->firstPoint) <= kLeastMove) {
            return;
        }
        places.push_back(before->firstPoint);
        moves.push_back(
            moveBehindKink(*neighbour, run, neighbour->position() - before->firstPoint));
    }
    // The connections need not be listed in the order of the ends, so the pairing with the smaller
    // total distance wins. For a run from 0 to 1000 whose first listed neighbour stood at 1000 and
    // whose second stood at 0, the sums are 2000 and 0, and the moves are swapped.
    if (places[0].distanceTo(start) + places[1].distanceTo(end) >
        places[0].distanceTo(end) + places[1].distanceTo(start)) {
        std::swap(moves[0], moves[1]);
    }
    if (mainStays(run.objectId())) {
        for (AcGeVector3d& move : moves) {
            move = alongRun(run.objectId(), move);
        }
    }
    ZIRNPathwaySegment& writable = mustChange(run);
    record(writable);
    // As a whole first: an end that came too near to the other would push it away.
    writable.setPosition(run.position() + moves[0]);
    // `end` was read before the shift, so the two moves do not add up. With moves of 500 and 700,
    // a run from 0 to 1000 first lies from 500 to 1500, and then its end is set to 1700.
    writable.setEndPoint(end + moves[1]);
    writable.dropCachedGeometry();
}

// What cannot be repaired.

bool ZIRNMoveInformation::allHaveRows(const AcDbObjectIdArray& ids) const {
    // True for an empty list.
    return std::ranges::all_of(ids, [this](AcDbObjectId id) { return parts_.contains(id); });
}

bool ZIRNMoveInformation::leavesBehind(const ZIRNPathwayObject& part,
                                       bool (*isOfKind)(const ZIRNPathwayConnector&)) const {
    return std::ranges::any_of(neighboursAndCollarsOf(part), [&](AcDbObjectId id) {
        const auto* connector = parts_.contains(id) ? nullptr : readLive<ZIRNPathwayConnector>(id);
        return connector && isOfKind(*connector);
    });
}

/// A type-locked connector cannot change its shape, so it moves with all its neighbours or not at
/// all.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::checkTypeLockedConnectors() const {
    // Works in both directions. A moved run may not leave a locked connector behind, and a locked
    // connector that was dragged has a row of its own, for which its other neighbours and collars
    // must have rows too.
    return refuseUnless(parts_, TextId::kFittingNeedsNeighbours, [&](const auto& part) {
        const ZIRNPathwayConnector* connector = ZIRNPathwayConnector::cast(&part);
        return connector && connector->isTypeLocked() ? allHaveRows(neighboursAndCollarsOf(part))
                                                      : !leavesBehind(part, isTypeLocked);
    });
}

/// Only runs can give way.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::checkNonSegmentNeighbours() const {
    return refuseUnless(parts_, TextId::kNoRunBetweenParts, [](const auto& part) {
        // `readLive` serves as the test itself: it gives null for a neighbour that is not a run or
        // cannot be read, and that counts as a failure.
        return ZIRNPathwaySegment::cast(&part) ||
               std::ranges::all_of(connectionsOf(part), readLive<ZIRNPathwaySegment>);
    });
}

// Moving the collar along with its neighbour does not help, because the collar's own row is then
// refused.
ZIRNMoveInformation::Verdict ZIRNMoveInformation::checkTypeCConnectors() const {
    return refuseUnless(parts_, TextId::kCollarDoesNotMove, [&](const auto& part) {
        const ZIRNPathwayConnector* connector = ZIRNPathwayConnector::cast(&part);
        return !(connector && isCollar(*connector)) && !leavesBehind(part, isCollar);
    });
}

// What depends on where a part stands.

ZIRNMoveInformation::Verdict ZIRNMoveInformation::refreshPlaces() {
    // Has nothing to refuse and returns a verdict only so that it can stand in `inOrder`.
    refreshMovedElevations();
    refreshRooms();
    return std::nullopt;
}

void ZIRNMoveInformation::refreshMovedElevations() {
    for (int row = 0; row < parts_.count(); ++row) {
        const EntityPose& before = parts_.poseAt(row);
        // The level of the middle, so a sloping run with ends at 2700 and 2800 counts as 2750. If
        // it then lies at 2750.4 its caches are kept; at 2751 they are dropped.
        const double levelBefore = midpoint(before.firstPoint, before.secondPoint).z;
        ZIRNPathwayObject* part = writeLive<ZIRNPathwayObject>(parts_.idAt(row));
        if (part && std::abs(part->position().z - levelBefore) > kLeastChangeOfLevel) {
            part->invalidateCaches(kLevelChanged);
        }
    }
}

void ZIRNMoveInformation::refreshRooms() {
    // Without access to the floor the parts keep the rooms they had, and the pass still succeeds.
    if (parts_.isEmpty() || !RoomDb::canAccessFloor()) {
        return;
    }
    for (const AcDbObjectId id : parts_.ids()) {
        if (ZIRNPart* part = writeLive<ZIRNPart>(id)) {
            part->updateRoom(true, false);
        }
    }
}
