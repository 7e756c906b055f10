/*
 * Works out a fitting's position, direction, type, size, ports and reductions from its neighbours
 * and the ends of their runs. duc_calculateFitting turns the neighbours that could be opened into
 * arms and works on a copy of the record. A type-locked fitting only gets new reductions. A free
 * one goes through FreeFitting, which places it first, since type, size and legs follow from the
 * directions its arms have from there. Both ways make their reductions with duc_makeReduction, and
 * the copy replaces the record only when its figures are finite.
 */
#include "platform/libraries/duc/fitting_calculation.h"

#include <algorithm>
#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/duc/internal/fitting_arms.h"
#include "platform/libraries/duc/internal/serie_values.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/libraries/zpk/zpk124.h"
#include "platform/records/part_types.h"

using namespace fitting;

namespace {

/// The codes of a collar, by the shapes of main and branch.
constexpr int16_t kRoundOnRound = 902;
constexpr int16_t kFirstRectangularOnRectangular = 912;
constexpr int16_t kLastRectangularOnRectangular = 916;
constexpr int16_t kRectangularOnRound = 922;
constexpr int16_t kRoundOnRectangular = 932;

// The shapes decide, and `given` counts only where both are rectangular: 914 then stays 914 and
// 902 becomes 912. A rectangular branch on a round main gives 922 whatever was given.
int16_t collarSubtype(int16_t given, SizeTriple main, SizeTriple branch) {
    if (!main.isRectangular()) {
        return branch.isRectangular() ? kRectangularOnRound : kRoundOnRound;
    }
    if (!branch.isRectangular()) {
        return kRoundOnRectangular;
    }
    const bool fits =
        given >= kFirstRectangularOnRectangular && given <= kLastRectangularOnRectangular;
    return fits ? given : kFirstRectangularOnRectangular;
}

/// From a point towards the run's aim, or its far end when the aim is too near to give a direction.
AcGeVector3d awayFrom(const AcGePoint3d& point, const RunEnds& run, const AcGeVector3d& fallback) {
    const AcGePoint3d target = run.aim.distanceTo(point) > kShortestRun ? run.aim : run.farEnd;
    return target == point ? fallback.normal() : (target - point).normal();
}

/// A neighbour that could not be opened has a zero record, and is no arm.
std::vector<Arm> readArms(const FittingCalculationRecord& record, std::span<const RunEnds> ends,
                          const SerieValues& serie) {
    std::vector<Arm> arms;
    for (int connection = 0; connection < std::ssize(ends); ++connection) {
        const NeighbourRecord& neighbour = record.neighbours[connection];
        // Skipping one makes the arms fewer than the connections, so an arm's index need not be
        // its connection number; `connection` keeps that.
        if (neighbour.kind == 0) {
            continue;
        }
        Arm arm{connection, ends[connection], neighbour.size, neighbour.insulation,
                neighbour.second};
        arm.fitOnLength = serie.fitOnLength(connection);
        if (arm.isFixed()) {
            arm.axisPoint = arm.ends.nearEnd;
            arm.outward = -neighbour.direction.get().normal();
        } else {
            // The axis of a seated run goes through the fitting's old position, that of a moved
            // run through its own near end. So the moved run draws the fitting to itself.
            arm.axisPoint = arm.ends.seated ? record.position.get() : arm.ends.nearEnd;
            arm.outward = awayFrom(arm.axisPoint, arm.ends, neighbour.direction);
        }
        arms.push_back(arm);
    }
    return arms;
}

// Reads three arms, so the caller must make sure of them. The third must lie within 5 degrees of
// the plane of the others, and no two on one line: 0, 120 and 240 degrees make a wye, 0, 90 and
// 180 do not.
bool isWye(Arms arms) {
    constexpr double kOutOfPlane = AcGe::toRadians(5);
    const AcGeVector3d &a = arms[0].outward, &b = arms[1].outward, &c = arms[2].outward;
    const bool inOnePlane = std::abs(a.crossProduct(b).angleTo(c) - AcGe::kHalfPi) <= kOutOfPlane;
    return inOnePlane && !nearlyParallel(a, b) && !nearlyParallel(a, c) && !nearlyParallel(b, c);
}

/// The normal of the two arms that are nearest to a right angle, upwards where it can be.
AcGeVector3d fittingDirection(Arms arms, const AcGeVector3d& given) {
    constexpr double kNegligible = 1e-6;
    // No arms at all count as parallel too, and keep the given direction. It is replaced only
    // where it runs along the arms instead of across them.
    if (allParallel(arms)) {
        const bool alongAxis = !arms.empty() && nearlyParallel(given, arms.front().outward);
        return alongAxis ? gm_perpendicular(arms.front().outward) : given;
    }
    AcGeVector3d best;
    for (size_t first = 0; first < arms.size(); ++first) {
        for (const Arm& second : arms.subspan(first + 1)) {
            const AcGeVector3d normal = arms[first].outward.crossProduct(second.outward);
            // The product of two unit vectors is as long as the sine of their angle, so the
            // longest is nearest to a right angle. The margin keeps the first of equal pairs: with
            // arms at 0, 90 and 180 degrees, rounding cannot make the last pair win.
            if (normal.length() > best.length() + kNegligible) {
                best = normal;
            }
        }
    }
    best.normalize();
    // A normal that lies level has no upper side, so it takes the side of the given direction and
    // does not flip.
    const double side = std::abs(best.z) > kNegligible ? best.z : best.dotProduct(given);
    return side < 0.0 ? -best : best;
}

/// How much of a neighbour a reduction may take, when `free` is left behind the port.
double roomIn(const Arm& arm, double free) {
    // A run must keep its shortest length of 1, a fixed neighbour has none to keep: 30 free gives
    // 29 or 30. A port beyond the far end gives 0.
    return std::max(0.0, arm.isFixed() ? free : free - kShortestRun);
}

/// Adds a reduction where the port's size is not the neighbour's, and answers its offset.
AcGeVector3d addReduction(FittingCalculationRecord& record, int port, const PortEntry& entry,
                          const Arm& arm, double room) {
    PortReduction& reduction = record.reductions[record.reductionCount];
    const ReductionRequest request{port,
                                   entry.direction,
                                   entry.size,
                                   arm.size,
                                   arm.insulation,
                                   record.reductionLength,
                                   ser_isPipeSystemType(record.systemType)};
    if (duc_makeReduction(request, reduction) == 0) {
        return {};
    }
    ++record.reductionCount;
    const AcGeVector3d wanted = reduction.offset;
    // Cut along its own direction: 100 wanted with 40 of room gives 40. Without room the reduction
    // is still listed, with a zero offset.
    reduction.offset = wanted.length() > room ? wanted.normal() * room : wanted;
    return reduction.offset;
}

/// A type-locked fitting keeps its place and its ports, and only adapts to other sizes.
void reduceLockedPorts(FittingCalculationRecord& record, Arms arms, int entryCount) {
    const std::span entries(record.ports, entryCount);
    for (const Arm& arm : arms) {
        // The port is found by its connectionIndex, not by its place in the array. An arm without
        // a match gets no reduction.
        const auto entry = std::find_if(entries.begin(), entries.end(), [&](const PortEntry& each) {
            return each.connectionIndex == arm.ends.port;
        });
        if (entry != entries.end()) {
            const AcGePoint3d port = record.position.get() + entry->offset;
            const double free = (arm.ends.farEnd - port).dotProduct(entry->direction);
            // The answered offset is not used, because a locked port must not move to make way for
            // its reduction.
            addReduction(record, arm.ends.port, *entry, arm, roomIn(arm, free));
        }
    }
}

/// A fitting that takes its place, kind, size and ports from its neighbours.
class FreeFitting {
public:
    FreeFitting(FittingCalculationRecord& record, std::vector<Arm> arms, int connections,
                const SerieValues& serie)
        : record_(record), arms_(std::move(arms)), connections_(connections), serie_(serie) {}

    // The order matters. place turns the arms, and main_ and the normal are read from the turned
    // directions; the normal also needs the old direction before it is overwritten. The type must
    // be set before the ports, because isBend asks for it, and the size before the collar's
    // subtype and the ports, which use it.
    void calculate() {
        place();
        main_ = isSeatedCollar() ? std::nullopt : oppositePair(arms_);
        rules_ = {fittingDirection(arms_, record_.direction),
                  ser_isPipeSystemType(record_.systemType)};
        record_.position = position_;
        record_.direction = rules_.normal;
        record_.typeCode = typeLetter();
        if (!arms_.empty()) {
            record_.size = widestArm().size;
        }
        adaptCollarSubtype();
        writePorts();
    }

private:
    // Asks for both arms, so that arms_[0] is surely the carrier and arms_[1] the branch.
    // typeLetter keeps the type of such a collar, so the answer does not change midway.
    bool isSeatedCollar() const {
        return record_.typeCode == PartType::kCollar && connections_ == 2 && arms_.size() == 2;
    }
    bool isCarrier(const Arm& arm) const { return isSeatedCollar() && arm.connection == 0; }
    bool isBranch() const { return arms_.size() > 2; }
    bool isOnMain(const Arm& arm) const { return main_ && main_->holds(arm); }
    // Also true when only two of three or more neighbours could be opened.
    bool isBend() const {
        return arms_.size() == 2 && !isSeatedCollar() && record_.typeCode != PartType::kReduction;
    }

    /// Finds the position, and turns the runs towards it.
    void place() {
        position_ = fittingPosition(arms_, record_.position, isSeatedCollar());
        for (Arm& arm : arms_) {
            if (isCarrier(arm)) {
                arm.outward = record_.neighbours[0].direction.get().normal();
            } else if (arm.ends.isRun && arm.ends.aim.distanceTo(position_) > kShortestRun) {
                // Aimed afresh, since the direction from readArms started at the old place. Fixed
                // neighbours keep theirs.
                arm.outward = (arm.ends.aim - position_).normal();
            }
        }
    }

    // Goes by connections, not arms, so that a neighbour that could not be opened does not turn a
    // tee into a bend.
    char typeLetter() const {
        switch (connections_) {
            case 0:
            case 1:
                return record_.typeCode;
            case 2:
                if (record_.typeCode == PartType::kCollar) {
                    return PartType::kCollar;
                }
                return main_ && main_->first->size != main_->second->size ? PartType::kReduction
                                                                          : PartType::kBend;
            case 3:
                return isBranch() && isWye(arms_) ? PartType::kWye : PartType::kTee;
            case 4:
                return PartType::kCross;
            default:
                return PartType::kMultiBranch;
        }
    }

    // Needs at least one arm. Where there is a main, its two pieces alone decide, so a wider
    // branch does not set the fitting's size.
    const Arm& widestArm() const {
        if (arms_.size() == 1) {
            return arms_.front();
        }
        const auto [first, second] = main_.value_or(OppositePair{&arms_[0], &arms_[1]});
        return zpk_compareSizes(first->size, second->size) == 0 ? *second : *first;
    }

    void adaptCollarSubtype() {
        if (!Classify::fittingIsCollar(record_.subtype)) {
            return;
        }
        if (isSeatedCollar()) {
            record_.subtype = collarSubtype(record_.subtype, arms_[0].size, arms_[1].size);
        } else if (isBranch() && main_) {
            // Always finds one, as the main holds only two of the three or more arms.
            const auto branch = std::find_if(arms_.begin(), arms_.end(),
                                             [&](const Arm& arm) { return !isOnMain(arm); });
            record_.subtype = collarSubtype(record_.subtype, record_.size, branch->size);
        }
    }

    double room(const Arm& arm) const { return roomIn(arm, arm.lengthAtHand(position_)); }

    /// Both legs of a bend are equally long, so that they stay tangent to its arc.
    double legOfBend() const {
        const double bendRd = record_.bendRd > 0.0 ? record_.bendRd : serie_.bendRd(record_.size);
        const double leg = bendLeg(arms_[0], arms_[1], widestArm(), bendRd, rules_);
        // The shorter room limits both sides: a leg of 200 with rooms of 500 and 120 becomes 120.
        return std::min({leg, room(arms_[0]), room(arms_[1])});
    }

    double legOfReduction() const {
        const double length =
            reductionLength(record_.reductionLength, arms_[0].size, arms_[1].size, rules_.isPipe);
        // Between two runs the fitting lies mid-taper: a length of 100 gives 50 each way. A fixed
        // arm has its port at its own end, so the run's side takes all 100.
        return arms_[0].isFixed() || arms_[1].isFixed() ? length : length / 2;
    }

    /// A branch must clear the carrier on both sides of the seat.
    double legOfSeatedCollar() const {
        // The copy stands for the carrier's other half. It keeps connection 0, so branchLeg does
        // not take it for the branch itself and skip it.
        Arm backwards = arms_[0];
        backwards.outward.negate();
        const Arm both[] = {arms_[0], backwards};
        return branchLeg(arms_[1], both, rules_);
    }

    double wantedLeg(const Arm& arm) const {
        if (isBranch()) {
            const bool mainStaysWhole = Classify::fittingIsCollar(record_.subtype) && isOnMain(arm);
            return mainStaysWhole ? 0.0 : branchLeg(arm, arms_, rules_);
        }
        if (arms_.size() == 1 || isCarrier(arm)) {
            return 0.0;
        }
        if (isSeatedCollar()) {
            return legOfSeatedCollar();
        }
        return isBend() ? legOfBend() : legOfReduction();
    }

    /// A label, or what else sits on a run, reaches to the run's end, which so stays where it is.
    bool sitsOnItsRun() const {
        return connections_ == 1 && (record_.attached != 0 || record_.typeCode == PartType::kLabel);
    }

    void writePort(const Arm& arm) {
        PortEntry& entry = record_.ports[arm.connection];
        entry.direction = arm.outward;
        entry.rotation = static_cast<float>(gm_rotationAngleAboutAxis(arm.outward, arm.up));
        // A bend and the main of a branch have one size throughout, so an arm that differs gets a
        // reduction. Other ports take their arm's size and need none.
        entry.size = isBend() || (isBranch() && isOnMain(arm)) ? record_.size : arm.size;
        entry.insulation = arm.insulation;

        const bool reachesToEnd = (arm.isFixed() && !isCarrier(arm)) || sitsOnItsRun();
        const double leg = reachesToEnd ? 0.0 : std::min(wantedLeg(arm), room(arm));
        const AcGeVector3d taper =
            addReduction(record_, arm.connection, entry, arm, room(arm) - leg);
        // The reduction lies between port and neighbour, so the port draws back by its length: a
        // fixed end 300 away with a taper of 50 puts it at 250. That is why the reduction is made
        // first.
        entry.offset = reachesToEnd ? arm.ends.nearEnd - position_ - taper : arm.outward * leg;
    }

    void writePorts() {
        record_.count = connections_;
        // Each connection is reset first, so that one without an arm does not keep its old port.
        for (int connection = 0; connection < connections_; ++connection) {
            record_.ports[connection] = {.direction = AcGeVector3d::kXAxis,
                                         .connectionIndex = static_cast<int16_t>(connection)};
        }
        for (const Arm& arm : arms_) {
            writePort(arm);
        }
    }

    FittingCalculationRecord& record_;
    // Must not be resized or reordered once main_ is set: main_ points into it, and isOnMain
    // compares addresses.
    std::vector<Arm> arms_;
    int connections_;
    const SerieValues& serie_;
    AcGePoint3d position_;
    std::optional<OppositePair> main_;
    LegRules rules_;
};

bool isFinite(const FittingCalculationRecord& record, int portCount) {
    // A NaN or an infinity in one term carries through the sum, so a single test covers them all.
    double sum = record.position.get().asVector().length() + record.direction.get().length();
    for (const PortEntry& port : std::span(record.ports, portCount)) {
        sum += port.offset.get().length() + port.direction.get().length() + port.rotation;
    }
    for (const PortReduction& reduction : std::span(record.reductions, record.reductionCount)) {
        sum += reduction.offset.get().length();
    }
    return std::isfinite(sum);
}

}  // namespace

void duc_calculateFitting(FittingCalculationRecord& record, std::span<const RunEnds> ends) {
    // The record's count is held to the entries of `ends` and to kMaxRecordPorts: 5 connections
    // with 3 ends count as 3, a negative number as 0.
    const int readable = std::min(static_cast<int>(ends.size()), kMaxRecordPorts);
    const int connections = std::clamp(int32_t{record.count}, 0, readable);
    const SerieValues serie(record);
    std::vector<Arm> arms = readArms(record, ends.first(connections), serie);

    FittingCalculationRecord answer = record;
    // addReduction appends at this count, so without the reset old reductions would stay in the
    // list.
    answer.reductionCount = 0;
    if (answer.typeLocked != 0) {
        reduceLockedPorts(answer, arms, connections);
    } else {
        FreeFitting(answer, std::move(arms), connections, serie).calculate();
    }

    if (isFinite(answer, connections)) {
        record = answer;
    } else {
        reportLibraryProblem("The fitting calculation has no finite answer; the fitting stays.");
    }
}

ReductionClass duc_reductionClass(SizeTriple portSize, SizeTriple neighbourSize) {
    // Must come first, since by shape alone two equal sizes would count as Round or Rectangular.
    if (portSize == neighbourSize) {
        return ReductionClass::None;
    }
    if (portSize.isRectangular()) {
        return neighbourSize.isRectangular() ? ReductionClass::Rectangular
                                             : ReductionClass::RectangularToRound;
    }
    return neighbourSize.isRectangular() ? ReductionClass::RoundToRectangular
                                         : ReductionClass::Round;
}

int duc_makeReduction(const ReductionRequest& request, PortReduction& reduction) {
    const ReductionClass kind = duc_reductionClass(request.portSize, request.neighbourSize);
    if (kind == ReductionClass::None) {
        return 0;
    }
    const double length =
        reductionLength(request.length, request.portSize, request.neighbourSize, request.isPipe);
    // The code is the number of the ReductionClass, so renumbering that enum changes what records
    // mean. A port of 315 facing along x, a neighbour of 250 and a length of 100 give code 1 and
    // the offset (100, 0, 0).
    reduction = {.portIndex = static_cast<int16_t>(request.portIndex),
                 .code = static_cast<int16_t>(kind),
                 .offset = request.portDirection.normal() * length,
                 .reducedSize = request.neighbourSize,
                 .value = request.insulation};
    return 1;
}
