// The repair first decides what else must go and what comes back, then cuts the links to all that
// goes, and last fits what is left. Each stage relies on the lists of those before it.

#include "editing/repair/erase_repair.h"

#include <algorithm>
#include <set>
#include <utility>

#include "drawing/appending.h"
#include "editing/repair/id_list.h"
#include "editing/repair/network_check.h"
#include "editing/repair/part_editing.h"
#include "editing/repair/relink.h"
#include "parts/part_classify.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/segment/run_joining.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/line.h"
#include "project/floor_origin.h"
#include "store/transaction.h"

namespace {

// Between unit vectors.
constexpr double kRightAngleTolerance = 1e-6;
// About 1.7 degrees. Over a run of 1000 mm that would be 30 mm to the side, so `lieInOneLine` also
// measures the bow.
constexpr double kStraightTolerance = 0.03;

/// In millimetres. A tee that aims at the fittings beside it may bend its main by as much.
constexpr double kLargestBow = 0.1;

/// Leaves the repair, and thereby aborts its transaction.
struct EraseRefused {
    // Thrown without arguments, a refusal says that something did not open, and asks for a message
    // box.
    Refusal refusal{.reason = TextId::kCannotOpen};
    EraseOutcome outcome = EraseOutcome::kRefusedWithMessage;
};

/// Without a message box.
EraseRefused refusedSilently(const Refusal& refusal = {.reason = TextId::kCannotOpen}) {
    return {refusal, EraseOutcome::kRefused};
}

// Turns a null from an open into a refusal, so the stages can work with references. Which refusal
// is thrown decides whether the user gets a message box.
template <class T>
T& required(T* object, const EraseRefused& refused = {}) {
    if (!object) {
        throw refused;
    }
    return *object;
}

AcGeTol vectorTolerance(double value) {
    AcGeTol tolerance;
    tolerance.setEqualVector(value);
    return tolerance;
}

// Other devices stay when a run goes, and merely lose the connection.
bool goesWithItsRun(const ZIRNPathwayObject& object) {
    if (const auto* device = ZIRNPathwayDevice::cast(&object)) {
        return device->isInLineEquipment() || device->isSegmentMounted();
    }
    return ZIRNPathwayComponent::cast(&object) != nullptr;
}

/// No reduction can be made between two runs that are at an angle.
bool isBentReduction(const ZIRNPathwayConnector& connector) {
    if (connector.partType() != PartType::kReduction || connector.connectionCount() != 2) {
        return false;
    }
    const auto* first = readLive<ZIRNPathwaySegment>(connector.connections()[0]);
    const auto* second = readLive<ZIRNPathwaySegment>(connector.connections()[1]);
    return first && second &&
           !first->getXDirection().isParallelTo(second->getXDirection(),
                                                vectorTolerance(kStraightTolerance));
}

/// Whether the line between their far ends passes where they meet.
bool lieInOneLine(const ZIRNPathwaySegment& first, const ZIRNPathwaySegment& second) {
    // The angle alone is not enough. Two runs of 1000 mm that meet 0.3 mm beside the line between
    // their far ends are nearly parallel, but 0.3 is more than the bow allowed, so they are not in
    // one line.
    const AcGeLine3d line(first.farEnd(second.position()), second.farEnd(first.position()));
    return first.getXDirection().isParallelTo(second.getXDirection(),
                                              vectorTolerance(kStraightTolerance)) &&
           line.distanceTo(first.nearerEnd(second.position())) <= kLargestBow &&
           line.distanceTo(second.nearerEnd(first.position())) <= kLargestBow;
}

// The host gives out handles in rising order, so the lower one belongs to the object that was made
// first.
bool isOlder(AcDbObjectId first, AcDbObjectId second) {
    return first.handle() < second.handle();
}

/// What is left of a fitting is marked as its runs are if it was marked like `gone`, the neighbour
/// that it has lost. With another status it was marked on purpose, unless it is nothing of its own:
/// an open end or a straight joint. A locked fitting keeps its status.
void takeStatusOfRuns(ZIRNPathwayConnector& fitting, const ZIRNPathwayObject& gone) {
    // Must be called after the link to `gone` is cut, or a live `gone` would be counted among the
    // runs that are left. The new status is taken only when these runs agree on it; with two
    // different ones the fitting keeps its own. The styles come from a run of the fitting's system
    // if there is one, and else from the first.
    std::vector<const ZIRNPathwaySegment*> runs;
    for (const AcDbObjectId id : fitting.connections()) {
        if (const auto* run = readLive<ZIRNPathwaySegment>(id)) {
            runs.push_back(run);
        }
    }
    const bool isNothingOfItsOwn =
        runs.size() == 1 ||
        (runs.size() == 2 && runs[0]->hasSameSize(runs[1]) && lieInOneLine(*runs[0], *runs[1]));
    const bool isMarkedOnPurpose = !isNothingOfItsOwn && fitting.statusId() != gone.statusId();
    if (runs.empty() || fitting.isTypeLocked() || isMarkedOnPurpose) {
        return;
    }
    const auto status = runs.front()->statusId();
    const auto hasThatStatus = [=](const auto* run) { return run->statusId() == status; };
    if (fitting.statusId() != status && std::ranges::all_of(runs, hasThatStatus)) {
        fitting.setStatusId(status);
        const auto like =
            std::ranges::find(runs, fitting.systemId(), &ZIRNPathwaySegment::systemId);
        fitting.takeStylesBeside(like == runs.end() ? *runs.front() : **like);
    }
}

void letGo(ZIRNPathwayConnector& connector, const ZIRNPathwaySegment& run) {
    // Unlocked first: a locked connector would keep the port that it no longer needs.
    connector.setTypeLocked(false);
    connector.removeConnection(run.objectId());
    takeStatusOfRuns(connector, run);
}

class EraseRepair {
public:
    // Sorts only what is erased at this moment; an id whose object has come back is dropped.
    explicit EraseRepair(const AcDbObjectIdArray& ids) {
        for (const AcDbObjectId id : ids) {
            const AcDbObject* object = readEvenErased<AcDbObject>(id);
            if (object && object->isErased()) {
                sortIn(*object);
            }
        }
    }

    // The origin is put back and not repaired. If it does not open for write, the whole erase is
    // refused.
    void restoreFloorOrigo() const {
        if (!floorOrigoId_.isNull()) {
            required(writeEvenErased<ZIRNFloorOrigo>(floorOrigoId_)).erase(false);
        }
    }

    // The order matters. Package rules come first, as they can add to the lists. Neighbours are
    // watched and sorted while the links still stand. What is restored or closed over has to be
    // known before `cutLinks` decides what goes, and the links are read before the dependents are
    // erased. Caps come after that, for runs that have not been joined, and the refit comes when
    // the queue of fittings is complete.
    void run() {
        applyPackageRules();
        watchNeighbours();
        sortNeighboursOfErasedRuns();
        restoreNeededConnectors();
        closeGaps();
        cutLinks();
        eraseDependents();
        queueNeighboursOfErasedConnectors();
        capLeftRuns();
        refitAndDetach();
        settle();
    }

private:
    void sortIn(const AcDbObject& object);
    void watchNeighbours();
    void watch(AcDbObjectId id);

    void applyPackageRules();
    void applyPackageRule(const ZIRNPathwayObject& mainPart);

    void sortNeighboursOfErasedRuns();
    void sortConnectorOfErasedRun(const ZIRNPathwayConnector& connector);

    void restoreNeededConnectors();
    bool isNeededByRun(const ZIRNPathwayConnector& connector) const;
    void restore(ZIRNPathwayConnector& connector);

    void closeGaps();
    void closeGapAt(const ZIRNPathwayObject& part);
    void closeStraightGapAt(const ZIRNPathwayObject& part, const ZIRNPathwaySegment& first,
                            const ZIRNPathwaySegment& second);
    void joinAt(AcDbObjectId partId, AcDbObjectId keptId, AcDbObjectId goingId);
    void insertJoint(const ZIRNPathwayObject& part, const AcGePoint3d& place, AcDbObjectId firstId,
                     AcDbObjectId secondId);
    void dropClosedOver(AcDbObjectId partId);

    void cutLinks();
    void leaveNeighbours(const ZIRNPathwayObject& object, const IdList& going);
    void releaseSeatedConnectors(const ZIRNPathwaySegment& run, const IdList& going);
    void collectAccessoriesOf(const ZIRNPathwayObject& host);

    void eraseDependents() const;
    void queueNeighboursOfErasedConnectors();
    void capLeftRuns();
    AcDbObjectPointer<ZIRNPathwayConnector> addConnector(const AcGePoint3d& position,
                                                         const ZIRNPathwaySegment& like);
    void addEndConnector(ZIRNPathwaySegment& run, const AcGePoint3d& end);
    void refitAndDetach();
    void settle();
    void releaseFromMain(AcDbObjectId collar);

    NetworkCheck check_;

    // What is erased, by the repair that it calls for. One object may stand in several lists.
    IdList sorted_;
    IdList erasedSegments_;
    IdList erasedConnectors_;
    IdList inlineParts_;  ///< The runs on their two sides may become one.
    IdList endParts_;     ///< The runs that they leave get an open end.
    IdList erasedAttachments_;
    // Grows while `applyPackageRules` walks through it.
    IdList packageMembers_;
    IdList erasedDimLines_;
    IdList erasedSectionParts_;
    IdList erasedVoidProvisions_;
    AcDbObjectId floorOrigoId_;

    IdList restored_;    ///< Those of `erasedConnectors_` that are back.
    IdList closedOver_;  ///< Those of `inlineParts_` whose runs have found each other.
    /// Each going connector that only sat on a run, with that run: it leaves no open end there.
    std::set<std::pair<AcDbObjectId, AcDbObjectId>> seats_;

    // What follows from it.
    IdList alsoErase_;
    // Of the hosts that go, and of the fittings that are put back. `refitAndDetach` hands them to
    // `eraseWithHosts`.
    IdList attachedAccessories_;
    IdList referencingObjects_;
    // May hold something that a later stage erases, so `refitAndDetach` sifts it before use.
    IdList connectorsToRefit_;
};

// Also gets live objects, when a package has to go as a whole. These are erased later, by
// `eraseDependents`.
void EraseRepair::sortIn(const AcDbObject& object) {
    const AcDbObjectId id = object.objectId();
    sorted_.add(id);
    const auto* pathwayObject = ZIRNPathwayObject::cast(&object);
    if (pathwayObject && !pathwayObject->packageMainPart().isNull()) {
        packageMembers_.add(id);
    }

    switch (const EntityKind kind = entityKindOf(&object)) {
        case EntityKind::kSegment:
            erasedSegments_.add(id);
            break;
        case EntityKind::kConnector:
            erasedConnectors_.add(id);
            // Not among the `endParts_` yet: `restoreNeededConnectors` decides whether the fitting
            // comes back or its runs get open ends.
            inlineParts_.add(id);
            break;
        case EntityKind::kComponent:
            // In both lists, as it is not known yet whether its runs fit together. If they do,
            // `closedOver_` keeps them from being capped; if not, each gets an open end.
            inlineParts_.add(id);
            endParts_.add(id);
            break;
        case EntityKind::kDevice:
            // It sits on a run without parting it, so there is no gap to close and no end to cap.
            if (ZIRNPathwayDevice::cast(&object)->isSegmentMounted()) {
                erasedAttachments_.add(id);
                break;
            }
            if (PartClassify::hasStraightPorts(*pathwayObject)) {
                inlineParts_.add(id);
            }
            endParts_.add(id);
            break;
        case EntityKind::kAccessory:
            erasedAttachments_.add(id);
            break;
        case EntityKind::kFloorOrigin:
            floorOrigoId_ = id;
            break;
        case EntityKind::kDimLine:
            erasedDimLines_.add(id);
            break;
        case EntityKind::kSectionPart:
            erasedSectionParts_.add(id);
            break;
        case EntityKind::kVoidProvision:
            erasedVoidProvisions_.add(id);
            break;
        default:
            if (isPartKind(kind)) {
                endParts_.add(id);
            }
    }
}

void EraseRepair::watchNeighbours() {
    // The erased parts still name their neighbours here, as the links are cut later.
    for (const AcDbObjectId id : sorted_) {
        if (const auto* part = readEvenErased<ZIRNPathwayObject>(id)) {
            for (const AcDbObjectId neighbour : partsJoinedTo(*part)) {
                watch(neighbour);
            }
        }
    }
}

void EraseRepair::watch(AcDbObjectId id) {
    if (const auto* part = readLive<ZIRNPathwayObject>(id)) {
        check_.watch(*part);
    }
}

// Packages.

void EraseRepair::applyPackageRules() {
    // A package that goes as a whole makes the list longer.
    for (int index = 0; index < packageMembers_.ids().length(); ++index) {
        const auto& member =
            required(readEvenErased<ZIRNPathwayObject>(packageMembers_.ids()[index]));
        // When the main part is in the list too, the rule is applied just at its own entry: for a
        // main part A erased together with B and C, at A and not at B or C. When it is not in the
        // list, a member applies the rule itself, provided the main part is live.
        const AcDbObjectId mainId = member.packageMainPart();
        // A main part that goes with this erase still counts, and decides in its own turn.
        const bool isOwnTurn = packageMembers_.contains(mainId)
                                   ? mainId == member.objectId()
                                   : !member.livePackageMainPart().isNull();
        if (const auto* mainPart = readEvenErased<ZIRNPathwayObject>(mainId);
            mainPart && isOwnTurn) {
            applyPackageRule(*mainPart);
        }
    }
}

void EraseRepair::applyPackageRule(const ZIRNPathwayObject& mainPart) {
    // The live parts of the package that are not going. The flags are tested in a fixed order, so
    // `kMoveAll` wins where several are set.
    AcDbObjectIdArray staying = mainPart.livePackageParts();
    std::erase_if(staying, [&](AcDbObjectId id) { return packageMembers_.contains(id); });

    const std::int32_t behaviour = mainPart.packageBehaviour();
    if (behaviour & PackageBehaviour::kMoveAll) {
        for (const AcDbObjectId id : staying) {
            const auto* other = readLive<ZIRNPathwayObject>(id);
            // Sorting a part in appends it to `packageMembers_`, so the loop in
            // `applyPackageRules` comes to it as well. One that is sorted already is not sorted
            // twice.
            if (other && !sorted_.contains(id)) {
                sortIn(*other);
            }
            alsoErase_.add(id);
        }
    } else if (behaviour & PackageBehaviour::kMoveNone) {
        // A package erased as a whole leaves nothing here and passes; one with a part left over is
        // refused.
        if (!staying.isEmpty()) {
            throw EraseRefused{{mainPart.objectId(), TextId::kPackageStaysTogether}};
        }
    } else if ((behaviour & PackageBehaviour::kMoveMain) && !mainPart.isErased()) {
        // Parts may not go while their main part stays. If the main part is erased, the others can
        // stay behind.
        throw EraseRefused{{mainPart.objectId(), TextId::kPackageFollowsMainPart}};
    }
}

// What loses a run.

void EraseRepair::sortNeighboursOfErasedRuns() {
    for (const AcDbObjectId runId : erasedSegments_) {
        const auto& run = required(readEvenErased<ZIRNPathwaySegment>(runId));
        AcDbObjectIdArray ids = run.connections().ids();
        run.getAttachedDevices(ids);
        for (const AcDbObjectId id : ids) {
            // Erased neighbours are read too, but just for the connectors; the other branches pass
            // over them.
            const auto* neighbour = readEvenErased<ZIRNPathwayObject>(id);
            if (const auto* connector = ZIRNPathwayConnector::cast(neighbour)) {
                sortConnectorOfErasedRun(*connector);
            } else if (!neighbour || neighbour->isErased()) {
                continue;
            } else if (neighbour->entityKind() == EntityKind::kFlowNode) {
                alsoErase_.add(id);
            } else if (goesWithItsRun(*neighbour)) {
                alsoErase_.add(id);
                // The run on its other side, if that stays, needs an open end.
                endParts_.add(id);
            }
        }
    }
}

void EraseRepair::sortConnectorOfErasedRun(const ZIRNPathwayConnector& connector) {
    const AcDbObjectId id = connector.objectId();
    // Fittings that are erased themselves are left to `restoreNeededConnectors`.
    if (erasedConnectors_.contains(id)) {
        return;
    }
    if (connector.partType() == PartType::kCollar) {
        alsoErase_.add(id);
    } else if (!connector.isTypeLocked()) {
        // A tee that loses its branch has two runs left, which may become one. Until `closeGaps`
        // finds that out, the tee is queued for a refit. A fitting that loses all its runs goes
        // with them, and one with a locked type is left as it is.
        inlineParts_.add(id);
        const bool losesAll = std::ranges::all_of(connector.connections(), [&](AcDbObjectId other) {
            return erasedSegments_.contains(other);
        });
        (losesAll ? alsoErase_ : connectorsToRefit_).add(id);
    }
}

// Erased fittings.

void EraseRepair::restoreNeededConnectors() {
    const AcDbObjectIdArray& ids = erasedConnectors_.ids();
    for (auto id = ids.rbegin(); id != ids.rend(); ++id) {
        auto& connector = required(writeEvenErased<ZIRNPathwayConnector>(*id));
        const bool goesWithItsPackage = alsoErase_.contains(*id);
        // Neither a locked type nor a fitting that goes with its package is put back, so the runs
        // they leave are capped.
        if (connector.isTypeLocked() || goesWithItsPackage) {
            endParts_.add(*id);
            continue;
        }
        for (const AcDbObjectId neighbour : connector.connections()) {
            // A neighbour that is no run does not bring the fitting back, but has to be fitted
            // anew without it.
            if (!readEvenErased<ZIRNPathwaySegment>(neighbour)) {
                connectorsToRefit_.add(neighbour);
            }
        }
        if (!isNeededByRun(connector)) {
            continue;
        }
        // Both runs get an open end instead of a reduction that could not be made.
        if (isBentReduction(connector)) {
            endParts_.add(*id);
        } else {
            restore(connector);
        }
    }
}

// One run that stays is enough. An elbow between two erased runs stays away, while one with a
// single erased run comes back and is refitted. For a collar the run that it sits on does not
// count, but its branch does.
bool EraseRepair::isNeededByRun(const ZIRNPathwayConnector& connector) const {
    return std::ranges::any_of(connector.connections(), [&](AcDbObjectId id) {
        const auto* run = readEvenErased<ZIRNPathwaySegment>(id);
        // A collar is there for its branch alone.
        const bool onlyCarriesIt = run && connector.partType() == PartType::kCollar &&
                                   run->hasAttachedConnector(connector.objectId());
        return run && !onlyCarriesIt && !erasedSegments_.contains(id);
    });
}

void EraseRepair::restore(ZIRNPathwayConnector& connector) {
    collectAccessoriesOf(connector);
    connectorsToRefit_.add(connector.objectId());
    restored_.add(connector.objectId());
    connector.erase(false);
    // Erasing a plug thus leaves an open end on the run, and not the same plug again.
    if (connector.connectionCount() == 1 && connector.partType() == PartType::kPlug) {
        connector.setPartType(PartType::kOpenEnd);
    }
}

// The two runs that are left at a part.

void EraseRepair::closeGaps() {
    for (const AcDbObjectId id : inlineParts_) {
        const auto& part = required(readEvenErased<ZIRNPathwayObject>(id));
        const auto* connector = ZIRNPathwayConnector::cast(&part);
        // A live fitting with a locked type keeps its place between its runs. An erased one does
        // not stand in the way of joining them.
        if (!connector || !connector->isTypeLocked() || connector->isErased()) {
            closeGapAt(part);
        }
    }
}

void EraseRepair::closeGapAt(const ZIRNPathwayObject& part) {
    std::vector<const ZIRNPathwaySegment*> runs;
    for (const AcDbObjectId id : part.connections()) {
        const auto* run = readLive<ZIRNPathwaySegment>(id);
        // The runs of a package that goes are still live at this stage, so the list has to be
        // asked as well.
        if (run && !erasedSegments_.contains(id)) {
            runs.push_back(run);
        }
    }
    // A fitting of four runs that loses one still joins three, and there is no gap to close.
    if (runs.size() != 2) {
        return;
    }

    const ZIRNPathwaySegment& first = *runs[0];
    const ZIRNPathwaySegment& second = *runs[1];
    const auto* component = ZIRNPathwayComponent::cast(&part);
    if (lieInOneLine(first, second)) {
        // Runs in one line but of different size are left alone here: the fitting between them
        // still has the change of size to make.
        if (first.hasSameSize(&second)) {
            closeStraightGapAt(part, first, second);
        }
    } else if (component && component->isAngleComponent() &&
               first.getXDirection().isPerpendicularTo(second.getXDirection(),
                                                       vectorTolerance(kRightAngleTolerance))) {
        insertJoint(part, part.position(), first.objectId(), second.objectId());
    }
}

/// Runs that are alike become one again. The older one stays, which was there before the cut.
void EraseRepair::closeStraightGapAt(const ZIRNPathwayObject& part, const ZIRNPathwaySegment& first,
                                     const ZIRNPathwaySegment& second) {
    // Called with a list, `std::minmax` returns copies, so both ids outlive the statement.
    const auto [older, newer] = std::minmax({first.objectId(), second.objectId()}, isOlder);
    if (areAlike(first, second)) {
        // Runs of one size that differ otherwise need a joint between them. If the part stays it
        // serves as that joint, and a new one is made only when the part goes. For ends at 1000
        // and 1100 it is placed at 1050.
        joinAt(part.objectId(), older, newer);
    } else if (part.isErased() || alsoErase_.contains(part.objectId())) {
        const AcGePoint3d middle =
            midpoint(first.nearerEnd(second.position()), second.nearerEnd(first.position()));
        insertJoint(part, middle, older, newer);
    }
}

void EraseRepair::joinAt(AcDbObjectId partId, AcDbObjectId keptId, AcDbObjectId goingId) {
    auto* kept = writeLive<ZIRNPathwaySegment>(keptId);
    auto* going = writeLive<ZIRNPathwaySegment>(goingId);
    // Leaves before the part is marked as closed over, so that its runs can still be capped later.
    if (!kept || !going) {
        return;
    }
    dropClosedOver(partId);
    check_.noteHandOver(goingId, keptId);
    if (!joinRuns(*kept, *going, partId)) {
        throw refusedSilently();
    }
    // The far neighbour meets a run like the old one, at the same place, and needs no refit.
    going->erase();
    // From here on the run counts as erased by the user: later gaps do not take it in, and
    // `cutLinks` clears what still points to it.
    erasedSegments_.add(goingId);
}

void EraseRepair::insertJoint(const ZIRNPathwayObject& part, const AcGePoint3d& place,
                              AcDbObjectId firstId, AcDbObjectId secondId) {
    dropClosedOver(part.objectId());
    auto& first = required(writeEvenErased<ZIRNPathwaySegment>(firstId, OnLock::kRefuse));
    auto& second = required(writeEvenErased<ZIRNPathwaySegment>(secondId, OnLock::kRefuse));
    // Starts as an open end made after the first run, and is fitted to both runs by the refit for
    // which `addConnector` has queued it.
    const auto joint = addConnector(place, first);
    for (ZIRNPathwaySegment* run : {&first, &second}) {
        // The direction leads from the joint to the far end of the run, so the two connections
        // point away from each other's run.
        joint->connectAtPoint(run->objectId(), run->farEnd(place) - place);
        // At once, so that a later join does not take the part for the run's neighbour.
        run->removeConnection(part.objectId());
        run->addConnection(joint->objectId());
    }
    joint->takeStylesBeside(first);
}

// The part may be live, erased or just restored. `alsoErase_` sees to it that it is gone in the
// end, and `closedOver_` that its runs get no caps.
void EraseRepair::dropClosedOver(AcDbObjectId partId) {
    alsoErase_.add(partId);
    closedOver_.add(partId);
}

// Links to what goes.

void EraseRepair::cutLinks() {
    IdList going = erasedSegments_;
    for (const AcDbObjectId id : erasedConnectors_) {
        // A restored fitting stays out of the list here. If its runs have been joined since, it
        // comes in after all through `alsoErase_`.
        if (!restored_.contains(id)) {
            going.add(id);
        }
    }
    for (const IdList* list :
         {&endParts_, &alsoErase_, &erasedSectionParts_, &erasedVoidProvisions_}) {
        going.add(list->ids());
    }

    for (const AcDbObjectId id : going) {
        if (const auto* object = readEvenErased<ZIRNPathwayObject>(id)) {
            leaveNeighbours(*object, going);
            collectAccessoriesOf(*object);
        }
    }
    for (const AcDbObjectId id : erasedAttachments_) {
        if (const auto* grille = readEvenErased<ZIRNPathwayObject>(id)) {
            collectAccessoriesOf(*grille);
        }
    }
    // Needs the finished list `going`, to tell the connectors that stay from those that go with
    // the run.
    for (const AcDbObjectId id : erasedSegments_) {
        releaseSeatedConnectors(required(readEvenErased<ZIRNPathwaySegment>(id)), going);
    }
    // Last, because `attachedAccessories_` is not complete before the loops above have run.
    for (const IdList* list : {&going, &erasedAttachments_, &attachedAccessories_}) {
        for (const AcDbObjectId id : *list) {
            if (const AcDbObject* object = readEvenErased<AcDbObject>(id)) {
                referencingObjects_.add(referencesOf(*object));
            }
        }
    }
}

void EraseRepair::leaveNeighbours(const ZIRNPathwayObject& object, const IdList& going) {
    const AcDbObjectId self = object.objectId();
    for (const AcDbObjectId id : object.connections()) {
        // Neighbours that go as well keep their links, which later stages still read. One that
        // does not point back is not opened for write, so a lock on it does no harm.
        const auto* seen = going.contains(id) ? nullptr : readEvenErased<ZIRNPathwayObject>(id);
        if (!seen || (!seen->connections().contains(self) && !seen->hasAttachedConnector(self))) {
            continue;
        }
        auto* neighbour = writeEvenErased<ZIRNPathwayObject>(id, OnLock::kRefuse);
        // Remembered for `capLeftRuns`: where a collar sat on a main, taking it away leaves the
        // main whole.
        if (neighbour && neighbour->removeAttachedConnector(self)) {
            seats_.emplace(self, id);
        }
        if (neighbour && neighbour->connections().contains(self)) {
            neighbour->removeConnection(self);
            if (auto* fitting = ZIRNPathwayConnector::cast(neighbour)) {
                takeStatusOfRuns(*fitting, object);
            }
        }
    }
}

void EraseRepair::releaseSeatedConnectors(const ZIRNPathwaySegment& run, const IdList& going) {
    AcDbObjectIdArray ids;
    run.getAttachedConnectors(ids);
    for (const AcDbObjectId id : ids) {
        // For a collar that stays when its main goes: it lets go of the main, and the refit then
        // makes it fit the branch alone.
        if (going.contains(id) || id.isErased()) {
            continue;
        }
        if (auto* connector = writeEvenErased<ZIRNPathwayConnector>(id, OnLock::kRefuse)) {
            letGo(*connector, run);
            connectorsToRefit_.add(id);
        }
    }
}

void EraseRepair::collectAccessoriesOf(const ZIRNPathwayObject& host) {
    AcDbObjectIdArray ids;
    host.getAttachedAccessories(ids);
    attachedAccessories_.add(ids);
}

void EraseRepair::eraseDependents() const {
    // Some of these are erased already, such as a part whose runs have been joined, so they are
    // opened in either state.
    for (const AcDbObjectId id : alsoErase_) {
        required(writeEvenErased<AcDbObject>(id), refusedSilently()).erase();
    }
}

// What is left.

void EraseRepair::queueNeighboursOfErasedConnectors() {
    for (const AcDbObjectId id : erasedConnectors_) {
        const auto* connector = readEvenErased<ZIRNPathwayConnector>(id);
        if (!connector || restored_.contains(id)) {
            continue;
        }
        for (const AcDbObjectId neighbour : connector->connections()) {
            // The dependents are erased by now, so a neighbour that went with them is not queued.
            if (readLive<ZIRNPathwayConnector>(neighbour)) {
                connectorsToRefit_.add(neighbour);
            }
        }
    }
}

void EraseRepair::capLeftRuns() {
    for (const AcDbObjectId partId : endParts_) {
        if (closedOver_.contains(partId)) {
            continue;
        }
        const auto& part = required(readEvenErased<ZIRNPathwayObject>(partId), refusedSilently());
        for (const AcDbObjectId id : part.connections()) {
            // No cap for a run that goes or is gone, nor for one on which the part merely sat.
            if (erasedSegments_.contains(id) || id.isErased() || seats_.contains({partId, id})) {
                continue;
            }
            if (auto* run = writeEvenErased<ZIRNPathwaySegment>(id, OnLock::kRefuse)) {
                // A component erased between two runs of different size gives two caps, one where
                // each run met it.
                addEndConnector(*run, run->endAt(part));
            } else if (readLive<ZIRNPathwayConnector>(id)) {
                // Two fittings joined without a run between them: the one that is left is fitted
                // anew, and gets no cap.
                connectorsToRefit_.add(id);
            }
        }
    }
}

// Makes an open end at `position` with the systems and status of `like`, and queues it for the
// refit. It is returned open, so that the caller can connect it. The caller's pointer closes it on
// leaving its scope, before the refit opens it again.
AcDbObjectPointer<ZIRNPathwayConnector> EraseRepair::addConnector(const AcGePoint3d& position,
                                                                  const ZIRNPathwaySegment& like) {
    auto connector =
        acdbNewObject<ZIRNPathwayConnector>(position, like.direction(), PartType::kOpenEnd);
    AcDbObjectId id;
    if (appendToModelSpace(id, connector.get()) != Acad::eOk) {
        throw refusedSilently();
    }
    connector->setSystemId(like.systemId());
    connector->setSystemType(like.systemType());
    connector->setSecondarySystemType(like.secondarySystemType());
    connector->setStatusId(like.statusId());
    connectorsToRefit_.add(id);
    return connector;
}

void EraseRepair::addEndConnector(ZIRNPathwaySegment& run, const AcGePoint3d& end) {
    const auto cap = addConnector(end, run);
    // Both sides have to know of each other: the cap gets its port here, and the run its
    // connection below.
    cap->connectAtPoint(run.objectId(), run.getXDirection());
    cap->takeStylesBeside(run);
    run.addConnection(cap->objectId());
}

void EraseRepair::refitAndDetach() {
    // An erased fitting still names its runs, and would pull their ends back onto its ports.
    AcDbObjectIdArray connectors = connectorsToRefit_.ids();
    std::erase_if(connectors, [](AcDbObjectId id) { return id.isErased(); });

    // Takes in the caps and joints made since `watchNeighbours`, before the refit changes them.
    std::ranges::for_each(connectorsToRefit_, [this](AcDbObjectId id) { watch(id); });

    using ListRepair = std::int16_t (*)(const AcDbObjectIdArray&, OnLock);
    const auto repair = [](ListRepair listRepair, const AcDbObjectIdArray& ids) {
        // The list repairs answer 0 for success; anything else refuses the erase without a message
        // box.
        if (listRepair(ids, OnLock::kRefuse) != 0) {
            throw refusedSilently();
        }
    };
    repair(redimensionConnectors, connectors);
    for (const AcDbObjectId id : connectors) {
        const auto* connector = readLive<ZIRNPathwayConnector>(id);
        // Asked after the refit, which can shift a fitting away from a run that is locked and
        // could not follow.
        if (connector && hasLeftLockedRunBehind(*connector)) {
            throw CannotChange();
        }
    }
    repair(detachDimLines, erasedDimLines_.ids());
    repair(detachFromHosts, erasedAttachments_.ids());
    repair(eraseWithHosts, attachedAccessories_.ids());
    repair(eraseDimLines, referencingObjects_.ids());
}

void EraseRepair::settle() {
    // Stray collars are released first, since that changes the network on which the check then
    // gives its verdict.
    std::ranges::for_each(check_.strayCollars(), [this](AcDbObjectId id) { releaseFromMain(id); });
    if (const std::optional<Refusal> refusal = check_.settle()) {
        throw refusedSilently(*refusal);
    }
}

/// Its branch gets an open end, as when the main itself goes.
void EraseRepair::releaseFromMain(AcDbObjectId collarId) {
    auto& collar = required(writeLive<ZIRNPathwayConnector>(collarId, OnLock::kRefuse));
    // The ids are copied, because `letGo` takes connections out of the collar during the loop.
    const AcDbObjectIdArray runs = collar.connections().ids();
    for (const AcDbObjectId id : runs) {
        const auto* run = readLive<ZIRNPathwaySegment>(id);
        if (run && run->hasAttachedConnector(collarId)) {
            mustChange(*run).removeAttachedConnector(collarId);
            letGo(collar, *run);
        }
    }
    // Refitted directly, as the queue has been worked off by now.
    collar.redimension();
}

EraseOutcome refuse(const EraseRefused& refused) {
    enterRefusal(refused.refusal);
    return refused.outcome;
}

}  // namespace

EraseOutcome repairAfterErase(const AcDbObjectIdArray& ids, bool skipFloorOrigo) {
    try {
        // The transaction lives within the `try`, so after a throw it has ended without a commit
        // before the handlers enter the refusal.
        Transaction transaction;
        EraseRepair repair(ids);
        if (!skipFloorOrigo) {
            repair.restoreFloorOrigo();
        }
        repair.run();
        transaction.commit();
        return EraseOutcome::kRepaired;
    } catch (const EraseRefused& refused) {
        return refuse(refused);
    } catch (const CannotChange&) {
        // A lock met along the way is reported like the other refusals with a message box, but
        // names no part.
        return refuse({.refusal = {.reason = TextId::kCannotChangeObject}});
    }
}
