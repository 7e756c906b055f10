#pragma once

#include <functional>
#include <map>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "drawing/object_arrays.h"
#include "editing/repair/network_check.h"
#include "editing/repair/refusal.h"
#include "platform/host/geometry/matrix.h"
#include "platform/libraries/util/strings.h"
#include "project/edit_collectors.h"
#include "store/undo_filer.h"

class ZIRNDimLine;
class ZIRNPathwayComponent;
class ZIRNPathwayConnector;
class ZIRNPathwayDevice;
class ZIRNPathwayObject;
class ZIRNPathwaySegment;
struct dwptype;

/// Keeps networks connected when their parts are moved, stretched, turned or mirrored.
///
/// It serves one edit. Hand it each object before that is changed, then run one pass, which makes
/// the neighbours follow. After true call `refreshGraphics`. After false the pass has taken back
/// its own repairs, has entered "Command aborted" and the reason in the warning list, and
/// `restoreObjects` takes back the edit.
///
/// All objects are of the working drawing. A pass throws nothing and leaves no transaction open.
class ZIRNMoveInformation : public IMoveCollector {
public:
    /// The object is open. False when it is recorded already, and once a pass has begun.
    bool recordObject(const AcDbObject& object) override;
    /// For objects that are recorded only when they have changed: a pass cannot tell then which
    /// parts still fit, and each must have room for the shape that it needs.
    void setRecordedLate() { recordedLate_ = true; }

    /// The pass for everything but rotations. Section parts and void provisions stay where they
    /// were put, also after false.
    bool apply(bool mirror) override;
    /// Repairs nothing: it accepts whole networks, and one part that was turned about its own axis.
    bool applyRotation() override;

    void refreshGraphics() override;
    /// Passes over what has been erased since.
    void restoreObjects() override;
    /// Closes the recorded parts and dimension lines that the host has left open.
    void closeRecordedObjects();

    // Telling why an edit is refused. All three answer the warning's number, or -1 for none.

    /// With false, reasons are told in message boxes or on the command line, and not entered in the
    /// warning list.
    void setUseWarnings(bool useWarnings) { useWarnings_ = useWarnings; }
    int reportWarning(const dwptype& part, const ustr& text) const;
    /// The warning marks the place that the part had before the edit. Id 0 and null are no text.
    int reportPartWarning(AcDbObjectId id, int textId, const char16_t* english) const;
    int reportObjectWarning(const AcDbObject* object, int textId, const char16_t* english) const;

private:
    /// Where a run meets one of its neighbours.
    struct Joint;
    /// The end of an edited run at one of its neighbours.
    struct MovedEnd {
        bool isStart;
        AcGePoint3d before;
        AcGePoint3d now;
        AcGePoint3d other;  ///< The run's other end, now.

        AcGeVector3d move() const { return now - before; }
    };
    /// How a main goes along with what was moved.
    struct MainMove {
        bool isOwn = false;  ///< One of its runs was moved, or what stands at its ends.
        /// The directions in which runs that leave it take it along, each once.
        std::vector<AcGeVector3d> across;

        bool isNone() const { return !isOwn && across.empty(); }
    };
    /// Where a branch that has slid back wants its tee.
    struct ReturnedBranch {
        AcDbObjectId tee;
        AcDbObjectIdArray main;  ///< Its runs at the tee.
        AcGePoint3d meeting;     ///< Of its axis and the main's.
    };
    /// Where the leader of an edited dimension line began, and how the object stood that it
    /// measures.
    struct AttachPoint {
        AcDbObjectId line;
        AcDbObjectId measured;
        AcGePoint3d point;
        EntityPose pose;
    };
    /// What hangs on the parts, and has yet to follow them.
    class Followers;

    static constexpr int kNoRow = -1;

    // The record.

    /// Whether or not a pass has begun.
    bool record(const AcDbObject& object);
    void recordDimensionLine(const ZIRNDimLine& line);
    void recordAttached(const ZIRNPathwayObject& host);
    /// Of an object that the edit may have moved already.
    EntityPose poseBefore(AcDbObjectId id) const;
    int rowOf(AcDbObjectId id) const;
    /// Null for a part without a row. Valid until the next one is recorded.
    const EntityPose* recordedPose(AcDbObjectId id) const;
    /// Enters "Command aborted", and then the reason.
    void report(const Refusal& refusal) const;

    // The passes. Their steps work in the pass's transaction.

    using Verdict = std::optional<Refusal>;

    void beginPass();
    /// In a transaction, which is aborted when they refuse the edit or throw. Answers whether they
    /// did neither, and reports a refusal.
    bool runPass(const std::function<Verdict()>& steps);
    /// Up to the first that refuses the edit.
    template <class... Steps>
    Verdict inOrder(Steps... steps);
    Verdict repairMove();
    Verdict repairRotation();
    void dropSectionPartStates();
    void dropVoidStates();
    Verdict followSegmentEnds();
    Verdict followEndsOf(const ZIRNPathwaySegment& run, const EntityPose& before);
    MovedEnd movedEndAt(const ZIRNPathwayObject& neighbour, const EntityPose& before,
                        const EntityPose& now) const;
    /// False when the run's other end has come too near.
    bool dragNeighbour(const ZIRNPathwayObject& neighbour, const ZIRNPathwaySegment& run,
                       const MovedEnd& end);
    void moveFitting(const ZIRNPathwayObject& fitting, const AcGePoint3d& place);
    /// Runs between two parts that have moved. Twice in a pass, since packages take more parts
    /// along.
    Verdict moveRunsBetween();
    /// Each end by as much as its neighbour, if both have moved; but a piece of a main that stays
    /// only along its own axis.
    void moveWithNeighbours(const ZIRNPathwaySegment& run);
    Verdict checkTypeLockedConnectors() const;
    Verdict checkNonSegmentNeighbours() const;
    Verdict checkTypeCConnectors() const;
    /// Whether a connector of that kind is joined to the part, or sits on it, and has no row.
    bool leavesBehind(const ZIRNPathwayObject& part,
                      bool (*isOfKind)(const ZIRNPathwayConnector&)) const;
    /// Refuses nothing.
    Verdict refreshPlaces();
    void refreshMovedElevations();
    void refreshRooms();

    // Mains, which stay where they are when their branches are moved, unless something takes them
    // along. Then all their branches take their tees along, or none.

    /// Before any neighbour is dragged, and once for each main.
    void findMains();
    /// From one of its runs through fittings and dampers to both ends.
    void followMain(AcDbObjectId firstRun);
    /// A run that leaves the main at that part and was moved across both: a drop sideways, or a
    /// level branch up.
    void takeAlongWith(AcDbObjectId branch, const ZIRNPathwayObject& part,
                       const ZIRNPathwaySegment& mainRun, MainMove& mainMove) const;
    /// By the user, or taken along by its package; not only moved by a later step.
    bool wasEdited(AcDbObjectId part) const;
    /// False for what was not edited.
    bool wasMoved(AcDbObjectId part) const;
    /// False for a run whose main nobody has asked for.
    bool mainStays(AcDbObjectId run) const;
    /// How far a fitting that has moved takes a piece of its main along. Where that has a kink, the
    /// refit returns it along the moved piece to its branch.
    AcGeVector3d moveBehindKink(const ZIRNPathwayObject& fitting, const ZIRNPathwaySegment& piece,
                                const AcGeVector3d& move) const;
    /// Where a fitting has no main of two runs, any two of its runs take it along.
    bool isTakenAlongByArms(const ZIRNPathwayObject& fitting) const;
    /// Those of the main on which the fitting sits, or which ends in it. None when something takes
    /// that along.
    AcDbObjectIdArray stayingRunsAt(const ZIRNPathwayObject& fitting) const;
    /// The direction in which a branch leaves its main, at right angles to that. Nothing where the
    /// main goes along.
    std::optional<AcGeVector3d> wayOffMain(const ZIRNPathwayObject& fitting,
                                           const ZIRNPathwaySegment& branch,
                                           const MovedEnd& end) const;
    /// A main that goes up with a branch does not go sideways with it, too.
    bool passesLiftedMain(const ZIRNPathwayObject& tee, const ZIRNPathwaySegment& branch,
                          const MovedEnd& end) const;
    /// Those that were edited themselves. They keep that part of the move which leads along the
    /// main.
    void returnFittingsToMains();
    /// Slides the end of a moved branch along its own axis back onto its main, and the tee along
    /// the main. False when the branch has no room for that.
    bool returnToMain(const ZIRNPathwayObject& tee, const ZIRNPathwaySegment& branch,
                      const MovedEnd& end, const AcGeVector3d& way);
    void slideBack(const ZIRNPathwaySegment& branch, bool isStart, const AcGePoint3d& place);
    /// An aslant branch draws its tee to where the two meet now, unless that lies beyond the next
    /// fitting.
    Verdict drawTeesToBranches();
    void drawAlong(const AcDbObjectIdArray& main, const ZIRNPathwayObject& tee,
                   const AcGeVector3d& way);

    // Packages and rotations.

    /// Before all other steps, packages that go as one. What they take along counts as edited.
    /// After a mirror none do: they must be complete when `applyPackageRules` asks.
    Verdict takePackagesAlong();
    /// Refuses a move that a package's `PackageBehaviour` forbids, or takes its other parts along.
    Verdict applyPackageRules();
    Verdict applyPackageRulesOf(const ZIRNPathwayObject& part, int row);
    /// Nothing can be taken along, since a mirrored frame looks like one that was turned. But a
    /// fitting goes with its runs, and has no row if it is in its place: on the mirror line.
    Verdict checkMirroredPackage(const AcDbObjectIdArray& members) const;
    /// Those that have no row go as one body with a part that has moved like that.
    Verdict takeAlong(const AcDbObjectIdArray& members, const AcGeMatrix3d& motion);
    /// A rotation repairs nothing, so what a package has taken along must leave nothing behind.
    Verdict takenAlongPartsKeepNeighbours() const;
    Verdict acceptRotation() const;
    bool holdsWholeNetworks() const;
    bool allHaveRows(const AcDbObjectIdArray& ids) const;

    // Runs meet their neighbours again.

    Verdict followSegments();
    Verdict fitMovedRun(const ZIRNPathwaySegment& run, int row);
    /// Of a moved part, the runs that are not among the first `movedRows`.
    Verdict fitRunsTo(const ZIRNPathwayObject& part, int movedRows);
    Verdict fitSegmentEnd(const ZIRNPathwaySegment& run, int row,
                          const ZIRNPathwayObject& neighbour);
    /// Along the run's axis, to the foot of `target`. The run must still point `along` afterwards.
    Verdict slideEnd(const Joint& joint, const AcGePoint3d& target, const AcGeVector3d& along);
    Verdict fitNeighbour(const Joint& joint);
    Verdict fitDevice(const Joint& joint);
    Verdict fitAirDevice(const Joint& joint, const ZIRNPathwayDevice& device);
    Verdict fitComponent(const Joint& joint);
    static Verdict fitConnector(const Joint& joint, const ZIRNPathwayConnector& connector);
    /// Puts a moved valve or damper back on the line of its runs, as far along as they have room.
    Verdict recentreComponent(const ZIRNPathwayComponent& component,
                              const AcDbObjectIdArray& connections) const;

    // Fittings take their new shapes, and fetch the nearer ends of their runs. What has moved by
    // more than a run's length has taken the run along by then.

    Verdict collectRefitSet();
    Verdict refitNeighbours();
    /// A part whose joints the edit has not changed fits as it is. Where its runs have no room for
    /// the shape that it would take now, it keeps its own.
    Verdict refitOrKeep(const ZIRNPathwayObject& part);
    Verdict refit(const ZIRNPathwayObject& part);
    Verdict refitConnector(const ZIRNPathwayConnector& connector);
    Verdict refitComponent(const ZIRNPathwayComponent& component);
    /// Whether a run has left the part's port, or has turned at it.
    bool mustFollow(const ZIRNPathwayObject& part) const;
    Verdict angleComponentsKeepRightAngle() const;
    Verdict settleNetwork();

    // Dimension lines, accessories and grilles follow.

    Verdict updateReferences();
    /// After a rotation: labels go with what was turned, and accessories that were turned without
    /// their hosts come back.
    Verdict updateTurnedReferences();
    /// An edited dimension line keeps its text where the user put it. Its leader goes back to what
    /// it measures, if that was not edited too, or the pass has moved it since.
    Verdict returnAttachPoints();
    /// For a leader that begins at `edited` after the edit.
    static AcGePoint3d attachPointDue(const AttachPoint& start, const AcGePoint3d& edited,
                                      const AcDbObject& measured);
    Verdict updateReferencesOf(const ZIRNObjRefArray& rows);

    bool useWarnings_ = true;
    bool recording_ = true;
    bool recordedLate_ = false;
    bool mirrored_ = false;

    /// The parts as they were. Those before `editedRows_` were edited, or taken along by their
    /// packages; the pass has moved the others.
    ZIRNObjRefArray parts_;
    int editedRows_ = 0;
    /// The coordinate system of each.
    std::vector<AcGeMatrix3d> frames_;
    /// Accessories and grilles, each in the frame of its host.
    ZIRNObjPosArray attached_;
    AcDbObjectIdArray dimensionLines_;
    std::vector<AttachPoint> attachPoints_;
    ZIRNObjRefArray sectionParts_;
    ZIRNObjRefArray voids_;
    std::map<AcDbObjectId, MyUndoFiler> savedStates_;
    /// By each of their runs.
    std::unordered_map<AcDbObjectId, MainMove> mains_;
    std::vector<ReturnedBranch> returned_;
    /// Runs of packages that go as one, of which only an end was moved, with the fittings of the
    /// same package that they drag: they take nothing along.
    std::unordered_set<AcDbObjectId> stretched_;
    AcDbObjectIdArray refitSet_;
    NetworkCheck check_;
};

/// The record of a stretch, which never mirrors.
class ZIRNStretchInformation : public ZIRNMoveInformation {
public:
    using ZIRNMoveInformation::apply;
    bool apply() { return apply(false); }
};

/// A message box in place of a warning. False, and no box, with neither a text id nor a text.
bool showStretchError(int textId, const char16_t* english);
