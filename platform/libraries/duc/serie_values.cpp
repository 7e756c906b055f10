/*
 * Derives a fitting's `bendRd` and the `fitOnLength` at one of its connections. The constructor
 * gathers the ports that stand as arms in `standing_`, and both queries read that list later
 * without changing it. Each query asks the series table first, then measures the legs that the
 * record already has, and falls back on the usual values last.
 */
#include "platform/libraries/duc/internal/serie_values.h"

#include <algorithm>
#include <cmath>

#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/part_types.h"

namespace fitting {
namespace {

/// For a fitting that is new, or has no legs that could tell.
struct UsualValues {
    double bendRd;
    double fitOnLength;
};
constexpr UsualValues kUsualDuct{1.0, 50.0};
constexpr UsualValues kUsualPipe{1.5, 10.0};

const UsualValues& usualValues(const LegRules& rules) {
    return rules.isPipe ? kUsualPipe : kUsualDuct;
}

// Null when the code has no series. Otherwise the row belongs to the series that was found, and is
// not owned here.
const SerieSizeRow* sizeRowOf(int systemType, const std::string& code, SizeTriple size) {
    const SerieRow* serie = ser_findSerie(serieKindOf(systemType), code);
    return serie ? &serie->sizeRow(size) : nullptr;
}

/// A new port has a direction in place of an offset.
bool stands(const PortEntry& port) {
    return port.connectionIndex >= 0 && port.offset.get() != port.direction.get();
}

/// Of the run at that port, which a reduction may have adapted.
SizeTriple runSize(const FittingCalculationRecord& record, const PortEntry& port) {
    // Reductions are matched by the port's `connectionIndex`, not by its place in `record.ports`.
    // The first match wins, and without one the port keeps its own size.
    const std::span reductions(record.reductions, record.reductionCount);
    const auto reduction = std::ranges::find_if(reductions, [&](const PortReduction& each) {
        return each.portIndex == port.connectionIndex;
    });
    return reduction == reductions.end() ? port.size : reduction->reducedSize;
}

}  // namespace

SerieValues::SerieValues(const FittingCalculationRecord& record)
    : record_(record), rules_{record.direction, ser_isPipeSystemType(record.systemType)} {
    // A negative count gives no arms, and one that is too large stops at `kMaxRecordPorts`.
    const int connections = std::clamp(int32_t{record.count}, 0, kMaxRecordPorts);
    for (int connection = 0; connection < connections; ++connection) {
        if (const PortEntry& port = record.ports[connection]; stands(port)) {
            // `connection` is the index into `record.ports`. It differs from the place in
            // `standing_` as soon as a port is skipped, so look arms up by it.
            standing_.push_back({.connection = connection,
                                 .size = runSize(record, port),
                                 .up = gm_rotationVectorAboutAxis(port.direction, port.rotation),
                                 .outward = port.direction});
        }
    }
    // The third arm is a copy of the first, turned round. With three arms a collar is measured
    // like a tee in `fitOnLength`, and `bendRd` does not take it for a bend.
    if (record.typeCode == PartType::kCollar && standing_.size() == 2) {
        // Its main runs on beyond it.
        standing_.push_back(standing_.front());
        standing_.back().outward.negate();
    }
}

double SerieValues::legOf(const Arm& arm) const {
    return record_.ports[arm.connection].offset.get().length();
}

double SerieValues::bendRd(SizeTriple size) const {
    if (const SerieSizeRow* row = sizeRowOf(record_.systemType, record_.productCode.str(), size)) {
        return row->bendRd;
    }
    // What is left of a tee has legs too, but only those of a bend are equally long.
    if (standing_.size() == 2 &&
        std::abs(legOf(standing_[0]) - legOf(standing_[1])) < kShortestRun) {
        // Only the size is swapped for that of the whole record; the connection stays, so `legOf`
        // still measures the first arm.
        Arm widest = standing_.front();
        widest.size = record_.size;
        const double leg = legOf(widest);
        const double legOfOneWidth = bendLeg(standing_[0], standing_[1], widest, 1.0, rules_);
        // Both lengths must exceed `kShortestRun`, which also keeps the divisor away from zero. A
        // leg of 150 where a ratio of 1.0 would give 100 answers 1.5.
        if (leg > kShortestRun && legOfOneWidth > kShortestRun) {
            return leg / legOfOneWidth;
        }
    }
    return usualValues(rules_).bendRd;
}

double SerieValues::fitOnLength(int connection) const {
    const NeighbourRecord& neighbour = record_.neighbours[connection];
    if (const SerieSizeRow* row =
            sizeRowOf(record_.systemType, neighbour.productCode.str(), neighbour.size)) {
        return row->fitOnLength;
    }
    const auto branch = std::ranges::find(standing_, connection, &Arm::connection);
    if (standing_.size() > 2 && branch != standing_.end()) {
        // What the leg has beyond the length that the branch itself needs: 180 against 130 leaves
        // 50, and 120 against 130 gives 0, not -10.
        return std::max(0.0, legOf(*branch) - branchLeg(*branch, standing_, rules_));
    }
    return usualValues(rules_).fitOnLength;
}

}  // namespace fitting
