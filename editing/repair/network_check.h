#pragma once

#include <optional>
#include <set>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "drawing/product_entity.h"
#include "editing/repair/refusal.h"
#include "editing/repair/seated_labels.h"

class ZIRNPathwayConnector;
class ZIRNPathwayObject;
class ZIRNPathwaySegment;

/// The gate at which every change of a network ends: is the network still whole?
///
/// It watches each part before that changes. Once the last one has its new shape it brings along
/// what sits on the runs, with its labels, and looks at the same places again. A flaw that was
/// there before is no reason to refuse, or an old drawing could no longer be edited; another flaw
/// at that place is.
///
///     NetworkCheck check;
///     check.watch(duct);
///     ... // The duct changes, and its neighbours are watched and refitted.
///     if (const std::optional<Refusal> refusal = check.settle()) { ... }
class NetworkCheck {
public:
    /// What the change may do to the runs that it touches.
    enum class Runs {
        kMayTurn,
        kKeepDirection,           ///< To within a right angle.
        kKeepDirectionAndLength,  ///< Nor may one shrink to nothing.
    };

    explicit NetworkCheck(Runs runs = Runs::kMayTurn) : allowed_(runs) {}

    /// Before the part changes, or is refitted. It may be open for write, and needs no transaction.
    void watch(const ZIRNPathwayObject& part);
    /// A run was cut in two, or two have become one: the other run takes over what the first one
    /// had. It has the old flaws of both, and other neighbours.
    void noteHandOver(AcDbObjectId from, AcDbObjectId to);
    /// The ends of runs at this part are not looked at, since it takes its new shape later.
    void leaveOut(AcDbObjectId part) { leftOut_ = part; }
    /// Of what sits on the watched runs, for those who move labels themselves.
    SeatedLabels& labels() { return labels_; }

    /// Whether the runs of a watched part leave it as they did before: as near to their ports, and
    /// at the same angle. In the caller's transaction.
    bool hasKeptJoints(const ZIRNPathwayObject& part) const;

    /// After the last refit, in the caller's transaction. Throws nothing that a refit does not.
    std::optional<Refusal> settle();
    /// Those that have come off their run.
    std::vector<AcDbObjectId> strayCollars() const;

private:
    /// What can be wrong, the most telling first.
    enum class Question {
        kWay,
        kEnd,
        kCollar,
        kGrille,
        kOffItsSeat,  ///< Of what sits on a run, and can only be left there by a lock.
    };

    struct Flaw {
        Question question;
        AcDbObjectId run;
        AcDbObjectId part;
    };
    /// So that a run finds its own among many.
    struct ByRun {
        bool operator()(const Flaw& left, const Flaw& right) const {
            return std::tie(left.run, left.question, left.part) <
                   std::tie(right.run, right.question, right.part);
        }
    };
    using Flaws = std::set<Flaw, ByRun>;

    /// A run and a part at which it ends.
    struct Joint;
    /// A part at which a run ends, and how the two meet.
    struct RunEnd {
        AcDbObjectId part;
        double gap = 0;
        double angle = 0;
    };
    struct RunEnds {
        RunEnd atStart;
        RunEnd atEnd;
    };

    void watchRun(const ZIRNPathwaySegment& run);
    void watchEndsAt(const ZIRNPathwayObject& part);
    void watchCollar(const ZIRNPathwayConnector& fitting);

    std::vector<Joint> jointsAt(const ZIRNPathwayObject& part) const;
    void findFlawsAt(const ZIRNPathwayObject& part, const std::vector<Joint>& joints,
                     Flaws& flaws) const;
    Flaws findFlaws() const;
    void findTurnedRuns(Flaws& flaws) const;
    void findFlawsOfCollars(Flaws& flaws) const;
    void bringAlong(const ZIRNPathwaySegment& run, Flaws& flaws) const;
    static Refusal refusalOf(const Flaw& flaw);

    Runs allowed_;
    AcDbObjectId leftOut_;

    // Before the change.

    std::unordered_map<AcDbObjectId, EntityPose> runs_;
    std::unordered_map<AcDbObjectId, RunEnds> ends_;
    /// At which runs end.
    std::unordered_set<AcDbObjectId> parts_;
    /// The angle at which the branch of each meets its main.
    std::unordered_map<AcDbObjectId, double> collars_;
    SeatedLabels labels_;
    Flaws flaws_;
};
