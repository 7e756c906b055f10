/*
 * Cuts lines and chains of points at a prism and returns the parts inside. A chain is first
 * clipped to the bottom and top levels, then each segment is turned into entry, exit and inside
 * records, and records that meet at a joint are merged. The runs between entries and exits become
 * the pieces. Single lines take the same path as a chain of two points and also get a normal at
 * each end.
 */
#include "gs/cut/line_breaker.h"

#include <algorithm>
#include <cmath>

#include "gs/cut/outline.h"
#include "store/product_error.h"

namespace {

constexpr double kSkin = VerticalVolume::kSkin;
/// Records this near to each other are the same point of the chain.
constexpr double kSameRecord = 2 * kSkin;
/// The cosine between a line and a side face's normal below which the line runs along the face.
constexpr double kAlongFace = 0.01;

/// Where the way from `beyond` to `other` reaches the level. When `other` lies just short of it,
/// that end is moved onto the level.
AcGePoint3d cutAtLevel(const AcGePoint3d& beyond, const AcGePoint3d& other, double level) {
    // With other at 2, beyond at 12 and the level at 10, the share is 0.8. The divisor is not
    // zero, as the callers pass ends on different sides of the limit.
    const double share = std::max((level - other.z) / (beyond.z - other.z), 0.0);
    const AcGePoint3d cut = pointBetween(other, beyond, share);
    return {cut.x, cut.y, level};
}

/// The stretches between each entry and its exit, or the chain's ends.
std::vector<std::span<const brokenPoint_t>> insideRuns(const brokenPointArray_t& records) {
    // The spans point into the records, which must outlive them unchanged. Entry, inside, exit,
    // entry, exit gives a run of three and one of two; a run with no exit closes at the last
    // record.
    std::vector<std::span<const brokenPoint_t>> runs;
    auto first = records.begin();
    for (auto record = first; record != records.end(); ++record) {
        const auto next = record + 1;
        if (record->kind == brokenPoint_t::kExit || next == records.end() ||
            next->kind == brokenPoint_t::kEntry) {
            runs.emplace_back(first, next);
            first = next;
        }
    }
    return runs;
}

}  // namespace

LineBreaker::LineBreaker(const AcGePoint3dArray& boundary, double bottom, double top)
    : volume_(boundary, bottom, top) {
    if (boundary.length() < 3) {
        throw ProductError("Invalid bounds");
    }
}

void LineBreaker::breakLine(const AcGePoint3d& start, const AcGePoint3d& end,
                            std::vector<LinePiece>& pieces) const {
    // Gives the side face's normal, turned to point away from the piece, or the line's own
    // direction where no face is recorded. That direction also replaces a normal nearly at right
    // angles to the line, whose sign would hang on rounding.
    const auto normalAt = [&](const brokenPoint_t& record, const AcGeVector3d& outwards) {
        const AcGeVector3d along = outwards.normal();
        const AcGeVector3d normal =
            record.face ? volume_.sideFaces()[*record.face].normal() : along;
        const double cosine = normal.dotProduct(along);
        if (std::abs(cosine) < kAlongFace) {
            return along;
        }
        return cosine < 0 ? -normal : normal;
    };
    const brokenPointArray_t records = classifyChain(clipToLevels({start, end}));
    for (const auto run : insideRuns(records)) {
        // A single record has no length and makes no piece.
        if (run.size() > 1) {
            pieces.push_back({run.front().point, run.back().point,
                              normalAt(run.front(), start - end),
                              normalAt(run.back(), end - start)});
        }
    }
}

void LineBreaker::breakPolyline(const AcGePoint3dArray& points,
                                std::vector<PolyPiece>& pieces) const {
    const brokenPointArray_t records = classifyChain(clipToLevels(points));
    for (const auto run : insideRuns(records)) {
        if (run.size() > 1) {
            PolyPiece& piece = pieces.emplace_back();
            for (const brokenPoint_t& record : run) {
                piece.points.append(record.point);
            }
        }
    }
}

// Where the chain leaves through a level and comes back, the two cuts become neighbours and are
// joined by a straight segment in that level. With levels 0 and 10, heights 5, 15, 5 become 5, 10,
// 10, 5.
AcGePoint3dArray LineBreaker::clipToLevels(const AcGePoint3dArray& chain) const {
    const auto levelPassed = [&](const AcGePoint3d& point) -> std::optional<double> {
        if (point.z >= volume_.top() + kSkin) {
            return volume_.top();
        }
        if (point.z <= volume_.bottom() - kSkin) {
            return volume_.bottom();
        }
        return std::nullopt;
    };

    AcGePoint3dArray clipped;
    for (size_t index = 1; index < chain.size(); ++index) {
        const AcGePoint3d& a = chain[index - 1];
        const AcGePoint3d& b = chain[index];
        const std::optional<double> beyondA = levelPassed(a);
        const std::optional<double> beyondB = levelPassed(b);
        // Each segment adds its start or the point where it comes in, then the point where it goes
        // out; its end is left to the next segment. Two ends beyond the same level add nothing,
        // while ends beyond opposite levels add both cuts.
        if (!beyondA) {
            clipped.append(a);
        } else if (beyondA != beyondB) {
            clipped.append(cutAtLevel(a, b, *beyondA));
        }
        if (beyondB && beyondA != beyondB) {
            clipped.append(cutAtLevel(b, a, *beyondB));
        }
    }
    if (clipped.isEmpty()) {
        return clipped;
    }
    if (!levelPassed(chain.last())) {
        // A closed chain that starts and ends beyond a level has lost its common point, so the
        // first cut is repeated to close it.
        clipped.append(chain.last());
    } else if (levelPassed(chain.first()) && chain.first().distanceTo(chain.last()) <= kSkin) {
        clipped.append(clipped.first());
    }
    return clipped;
}

brokenPointArray_t LineBreaker::classifyChain(const AcGePoint3dArray& chain) const {
    brokenPointArray_t records;
    for (size_t index = 1; index < chain.size(); ++index) {
        classifySegment(chain[index - 1], chain[index], records);
    }

    brokenPointArray_t merged;
    for (const brokenPoint_t& record : records) {
        const bool repeats =
            !merged.empty() && merged.back().point.distanceTo(record.point) <= kSameRecord;
        // Must be tested before the next case, which would put the entry in place of an inside
        // record and so split a run that continues through the joint.
        if (repeats && record.kind == brokenPoint_t::kEntry &&
            merged.back().kind != brokenPoint_t::kEntry) {
            // The run that ends here goes on.
            merged.back() = {merged.back().point, brokenPoint_t::kInside, std::nullopt};
        } else if (repeats && merged.back().kind == brokenPoint_t::kInside) {
            // The later record tells more: an exit at the joint replaces the inside record, and
            // two inside records become one.
            merged.back() = record;
        } else {
            merged.push_back(record);
        }
    }
    return merged;
}

// Each segment is taken to start outside, so one that begins inside gets a record at its start
// too; classifyChain then merges it with the end of the segment before.
void LineBreaker::classifySegment(const AcGePoint3d& a, const AcGePoint3d& b,
                                  brokenPointArray_t& result) const {
    const std::vector<VerticalVolume::Cut> cuts = volume_.cutsAlong(a, b);
    bool wasInside = false;
    for (const VerticalVolume::Cut& cut : cuts) {
        const bool isInside = cut.ahead == VerticalVolume::Stretch::kInside;
        if (isInside != wasInside) {
            const auto passage = isInside ? brokenPoint_t::kEntry : brokenPoint_t::kExit;
            // The last cut takes b itself, so that the end of the segment carries no rounding. A
            // change without a side face is an end inside the prism, not a passage.
            result.push_back({&cut == &cuts.back() ? b : pointBetween(a, b, cut.share),
                              cut.face ? passage : brokenPoint_t::kInside, cut.face});
        }
        wasInside = isInside;
    }
}
