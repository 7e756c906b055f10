/*
 * Finds pieces that another piece with the same place on the page hides. A trace of rounded
 * positions, dash offset and line traits is the key of a map, so that depths are compared only
 * among pieces with equal traces. Each entry of the map holds the pieces that nothing seen so far
 * covers, and one pass over all pieces keeps it up to date.
 */
#include "platform/host/graphics/internal/doubles.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "platform/host/graphics/internal/paint_order.h"

namespace {

/// Pieces with the same trace cover the same of the page. Colours don't matter: all are opaque.
using Trace = std::tuple<std::vector<double>, int, AcDbObjectId, double>;

Trace traceOf(const BodyPiece& piece) {
    constexpr double kSamePlace = 0.01;
    // Near places can still round apart: 0.0149 gives 1 and 0.0151 gives 2. Such a pair merely
    // stays uncovered.
    const auto rounded = [](double value) { return std::round(value / kSamePlace); };
    std::vector<double> places{rounded(piece.dashOffset)};
    for (const std::vector<Stroke>* strokes : {&piece.face.loops, &piece.face.edges}) {
        // The counts keep the flat list unambiguous, so equal traces have strokes that isBehind
        // can compare point by point.
        places.push_back(static_cast<double>(strokes->size()));
        for (const Stroke& stroke : *strokes) {
            places.push_back(static_cast<double>(stroke.size()));
            for (const AcGePoint3d& point : stroke) {
                places.push_back(rounded(point.x));
                places.push_back(rounded(point.y));
            }
        }
    }
    const DrawnTraits& traits = piece.primitive->traits;
    return {std::move(places), traits.lineWeight, traits.linetype, traits.linetypeScale};
}

/// Of two pieces with the same trace. What is behind at each corner is so in between, too.
bool isBehind(const BodyPiece& piece, const BodyPiece& other, double tolerance) {
    const auto strokesAreBehind = [&](const Stroke& here, const Stroke& there) {
        return std::ranges::equal(here, there, [&](const AcGePoint3d& a, const AcGePoint3d& b) {
            return a.z <= b.z + tolerance;
        });
    };
    return std::ranges::equal(piece.face.loops, other.face.loops, strokesAreBehind) &&
           std::ranges::equal(piece.face.edges, other.face.edges, strokesAreBehind);
}

}  // namespace

std::vector<bool> coveredDoublesAmong(const std::vector<BodyPiece>& pieces) {
    std::vector<bool> covered(pieces.size());
    std::map<Trace, std::vector<std::size_t>> nearest;
    for (std::size_t later = 0; later < pieces.size(); ++later) {
        if (pieces[later].primitive->kind == PrimitiveKind::kText) {
            continue;
        }
        std::vector<std::size_t>& doubles = nearest[traceOf(pieces[later])];
        // A greater z is nearer. Earlier pieces yield within the tolerance and leave the list
        // before the later one is tested, so two of equal depth can't cover each other: the later
        // stays. With kSameDepth below 2, depths 5, 3, 5 leave only the third uncovered.
        std::erase_if(doubles, [&](std::size_t earlier) {
            covered[earlier] = isBehind(pieces[earlier], pieces[later], kSameDepth);
            return covered[earlier];
        });
        covered[later] = std::ranges::any_of(doubles, [&](std::size_t earlier) {
            return isBehind(pieces[later], pieces[earlier], 0);
        });
        if (!covered[later]) {
            doubles.push_back(later);
        }
    }
    return covered;
}
