/*
 * Finds where the surfaces of two bodies cut through each other and adds the cuts to an outline as
 * polylines. Pairs of facets with meeting boxes are cut along the line their planes share, and
 * PieceJoiner strings the resulting segments together. Without any segment, one body may still lie
 * within the other: sample points beside the facets decide that, and a diagonal through the common
 * box stands for the overlap. The result is the number of polylines added, 0 when the bodies do
 * not meet.
 */
#include "platform/libraries/qgeom/intersection.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "platform/host/geometry/box_tree.h"
#include "platform/libraries/qgeom/cross_section.h"

namespace {

/// A corner this near to a plane lies in it.
constexpr double kRounding = 1e-6;
/// Pieces are joined across the gap that one leaves which was too short to count.
constexpr double kJoiningDistance = 2 * kTouchingDepth;

AcDbExtents grown(const AcDbExtents& box, double margin) {
    const AcGeVector3d step(margin, margin, margin);
    return {box.minPoint() - step, box.maxPoint() + step};
}

// A facet that lies in the plane, or reaches no deeper than the touching depth on one side, fails
// here. Bodies that merely rest against each other therefore give no pieces.
bool reachesBothSides(const Facet& facet, const AcGePlane& plane) {
    bool before = false;
    bool behind = false;
    for (const AcGePoint3d& corner : facet.corners) {
        const double distance = plane.signedDistanceTo(corner);
        before |= distance > kTouchingDepth;
        behind |= distance < -kTouchingDepth;
    }
    return before && behind;
}

std::vector<Stretch> overlaps(const std::vector<Stretch>& first,
                              const std::vector<Stretch>& second) {
    std::vector<Stretch> common;
    for (const Stretch& one : first) {
        for (const Stretch& other : second) {
            // Stretches that lie apart come out with a negative length and are dropped: {0, 2} and
            // {3, 8} give {3, 2}.
            const Stretch both{std::max(one.from, other.from), std::min(one.to, other.to)};
            if (both.length() > kTouchingDepth) {
                common.push_back(both);
            }
        }
    }
    return common;
}

/// Where the facet leaves the line towards one side, 1 or -1, of a plane through that line.
std::vector<Stretch> stretchesTowards(double side, const Facet& facet, const AcGePlane& plane,
                                      const AcGeLine3d& line) {
    std::vector<double> crossings;
    AcGePoint3d from = facet.corners.back();
    for (const AcGePoint3d& to : facet.corners) {
        const double fromHeight = side * plane.signedDistanceTo(from);
        const double toHeight = side * plane.signedDistanceTo(to);
        // One height is above the rounding limit and the other is not, so the two differ and the
        // division below cannot be by zero.
        if ((fromHeight > kRounding) != (toHeight > kRounding)) {
            // Heights 3 and -1 put the crossing at 3 / 4 of the way. The clamp is for a corner
            // within the rounding limit on this same side: it counts as lying in the plane, yet
            // its share would fall just outside 0 to 1.
            const double share = std::clamp(fromHeight / (fromHeight - toHeight), 0.0, 1.0);
            crossings.push_back(line.paramOf(from + (to - from) * share));
        }
        from = to;
    }
    std::ranges::sort(crossings);
    std::vector<Stretch> stretches;
    // A closed ring changes sides an even number of times, so the sorted crossings pair up as
    // entry and exit. A concave facet with crossings at 1, 4, 6 and 9 gives {1, 4} and {6, 9}.
    for (size_t index = 1; index < crossings.size(); index += 2) {
        stretches.push_back({crossings[index - 1], crossings[index]});
    }
    return stretches;
}

/// Where it goes to both sides: an edge of a concave facet that lies in the plane only touches it.
std::vector<Stretch> stretchesAcross(const Facet& facet, const AcGePlane& plane,
                                     const AcGeLine3d& line) {
    return overlaps(stretchesTowards(1, facet, plane, line),
                    stretchesTowards(-1, facet, plane, line));
}

void addCrossings(std::vector<AcGeLineSeg3d>& pieces, const Facet& first, const Facet& second) {
    if (!reachesBothSides(first, second.plane) || !reachesBothSides(second, first.plane)) {
        return;
    }
    const std::optional<AcGeLine3d> line = first.plane.intersectWith(second.plane);
    if (!line) {
        return;
    }
    // Both facets are measured along the same line object, which is what makes their stretches
    // comparable.
    for (const Stretch& stretch : overlaps(stretchesAcross(first, second.plane, *line),
                                           stretchesAcross(second, first.plane, *line))) {
        pieces.emplace_back(line->evalPoint(stretch.from), line->evalPoint(stretch.to));
    }
}

std::vector<AcGeLineSeg3d> crossingPieces(const ModelSkin& first, const ModelSkin& second) {
    std::vector<AcGeLineSeg3d> pieces;
    for (const Facet* facet : first.facetsMeeting(second.box())) {
        for (const Facet* other : second.facetsMeeting(facet->box)) {
            addCrossings(pieces, *facet, *other);
        }
    }
    return pieces;
}

/// Strings loose pieces together at their ends.
class PieceJoiner {
public:
    // The tree is built from `ends_`, so that member must stay declared before `tree_`.
    explicit PieceJoiner(const std::vector<AcGeLineSeg3d>& pieces)
        : ends_(endsOf(pieces)),
          tree_(placesOf(ends_), BoxTree::Axes::kXYZ),
          isUsed_(pieces.size()) {}

    /// Answers the number of polylines.
    int addPolylines(gm_model& outline) {
        int count = 0;
        for (size_t piece = 0; piece < isUsed_.size(); ++piece) {
            if (isUsed_[piece]) {
                continue;
            }
            isUsed_[piece] = true;
            std::vector<AcGePoint3d> points{ends_[2 * piece], ends_[2 * piece + 1]};
            extend(points);
            // The first call grows the string at its tail; turning it round lets the same code
            // grow the other end. A closed loop is used up by the first call.
            std::ranges::reverse(points);
            extend(points);
            gm_addPolyline(outline, LineKind::kOutline, points);
            ++count;
        }
        return count;
    }

private:
    static std::vector<AcGePoint3d> endsOf(const std::vector<AcGeLineSeg3d>& pieces) {
        std::vector<AcGePoint3d> ends;
        for (const AcGeLineSeg3d& piece : pieces) {
            ends.insert(ends.end(), {piece.startPoint(), piece.endPoint()});
        }
        return ends;
    }

    static std::vector<BoxTree::Entry> placesOf(const std::vector<AcGePoint3d>& ends) {
        std::vector<BoxTree::Entry> places;
        for (const AcGePoint3d& end : ends) {
            places.push_back({{end, end}, static_cast<std::uint32_t>(places.size())});
        }
        return places;
    }

    void extend(std::vector<AcGePoint3d>& points) {
        while (const std::optional<std::uint32_t> end = freeEndNearestTo(points.back())) {
            // Marked before the next search, so a piece cannot be joined to itself, and the loop
            // ends once the pieces run out.
            isUsed_[*end / 2] = true;
            // Flipping the lowest bit gives the piece's other end: end 7 belongs to piece 3, whose
            // other end is 6. The near end is left out, so the string runs straight over the gap.
            points.push_back(ends_[*end ^ 1]);
        }
    }

    std::optional<std::uint32_t> freeEndNearestTo(const AcGePoint3d& point) const {
        std::vector<std::uint32_t> near = tree_.meeting(grown({point, point}, kJoiningDistance));
        std::erase_if(near, [&](std::uint32_t end) { return isUsed_[end / 2]; });
        if (near.empty()) {
            return std::nullopt;
        }
        return std::ranges::min(near, {}, [&](std::uint32_t end) {
            // The index settles ties, so equally near ends are taken in a fixed order.
            return std::pair(ends_[end].distanceTo(point), end);
        });
    }

    std::vector<AcGePoint3d> ends_;  ///< Those of piece n stand at 2n and 2n + 1.
    BoxTree tree_;
    std::vector<bool> isUsed_;
};

/// Whether a point just before or behind one of the first body's facets lies inside both.
bool liesPartlyIn(const ModelSkin& first, const ModelSkin& second) {
    const std::vector<const Facet*> near = first.facetsMeeting(grown(second.box(), kTouchingDepth));
    return std::ranges::any_of(near, [&](const Facet* facet) {
        // Facets may face either way, so the normal does not tell which side is inside. Both sides
        // are tried, and the point must be inside both bodies: where they only touch face to face,
        // a point just inside one is outside the other.
        const AcGePoint3d& middle = facet->plane.pointOnPlane();
        const AcGeVector3d step = facet->plane.normal() * kTouchingDepth;
        return (second.encloses(middle + step) && first.encloses(middle + step)) ||
               (second.encloses(middle - step) && first.encloses(middle - step));
    });
}

void addSharedBox(gm_model& outline, const AcDbExtents& first, const AcDbExtents& second) {
    AcGePoint3d lowest;
    AcGePoint3d highest;
    for (int axis = 0; axis < 3; ++axis) {
        // Ranges 0 to 10 and 4 to 15 share 4 to 10. The boxes must meet, as gm_intersect checks
        // first, or lowest would pass highest.
        lowest[axis] = std::max(first.minPoint()[axis], second.minPoint()[axis]);
        highest[axis] = std::min(first.maxPoint()[axis], second.maxPoint()[axis]);
    }
    const AcGePoint3d points[] = {lowest, midpoint(lowest, highest), highest};
    gm_addPolyline(outline, LineKind::kOutline, points);
}

}  // namespace

int gm_intersect(const ModelSkin& first, const ModelSkin& second, gm_model& outline) {
    if (first.box().isEmpty() || second.box().isEmpty() || !first.box().intersects(second.box())) {
        return 0;
    }
    if (const std::vector<AcGeLineSeg3d> pieces = crossingPieces(first, second); !pieces.empty()) {
        return PieceJoiner(pieces).addPolylines(outline);
    }
    // Asked both ways round, because either body may be the inner one, and the facets near the
    // other's box are taken from the first argument.
    if (!liesPartlyIn(first, second) && !liesPartlyIn(second, first)) {
        return 0;
    }
    addSharedBox(outline, first.box(), second.box());
    return 1;
}
