#include "platform/host/graphics/internal/paint_order.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>
#include <ranges>
#include <set>
#include <tuple>

#include "platform/host/geometry/box_tree.h"

namespace {

// In pixels.
constexpr double kSameDepth = 1e-4;
constexpr double kLineLift = 0.5;    ///< A line on a face is in front of it.
constexpr double kLineReach = 0.5;   ///< A face that touches a line would cover half its width.
constexpr double kFaceInset = 0.05;  ///< Faces that only share an edge do not overlap.
constexpr double kShallowestPiercing = 0.5;
constexpr double kHarmlessLead = 1;  ///< So near each other, either may be painted first.

constexpr double kEdgeOn = 1e-6;

/// Positive when `point` lies to the left of the way from `from` to `to`, in proportion to its
/// distance.
double leftOf(const AcGePoint3d& from, const AcGePoint3d& to, const AcGePoint3d& point) {
    return (to - from).convert2d().crossProduct((point - from).convert2d());
}

AcGePoint3d middleOf(const Stroke& points) {
    AcGePoint3d sum;
    for (const AcGePoint3d& point : points) {
        sum += point.asVector();
    }
    return sum / static_cast<double>(points.size());
}

/// Counter-clockwise.
Stroke convexHullOf(Stroke points) {
    std::ranges::sort(points, {}, [](const AcGePoint3d& p) { return std::tuple(p.x, p.y); });
    Stroke hull;
    for (int half = 0; half < 2; ++half) {
        const std::size_t start = hull.size();
        for (const AcGePoint3d& point : points) {
            while (hull.size() >= start + 2 &&
                   leftOf(hull[hull.size() - 2], hull.back(), point) <= 0) {
                hull.pop_back();
            }
            hull.push_back(point);
        }
        hull.pop_back();
        std::ranges::reverse(points);
    }
    return hull;
}

/// What is left of a convex polygon or a line within a hull that is drawn in by `inset`.
Stroke clipped(Stroke points, const Stroke& hull, double inset) {
    for (std::size_t side = 0; side < hull.size() && !points.empty(); ++side) {
        const AcGeVector3d inwards =
            AcGeVector3d::kZAxis.crossProduct(hull[(side + 1) % hull.size()] - hull[side]).normal();
        points = partBefore({hull[side] + inwards * inset, inwards}, points);
    }
    return points;
}

struct Piece {
    explicit Piece(const Stroke& points)
        : middle(middleOf(points)),
          normal(normalOf(points)),
          isFace(std::abs(normal.z) > kEdgeOn),
          corners(isFace ? convexHullOf(points) : points) {
        for (const AcGePoint3d& point : points) {
            box.addPoint(point);
        }
    }

    double depthAt(const AcGePoint3d& point) const {
        return middle.z - (point - middle).convert2d().dotProduct(normal.convert2d()) / normal.z;
    }

    /// On the page.
    double area() const {
        double twice = 0;
        for (std::size_t i = 2; i < corners.size(); ++i) {
            twice += leftOf(corners.front(), corners[i - 1], corners[i]);
        }
        return twice / 2;
    }

    AcGePoint3d middle;
    AcGeVector3d normal;
    bool isFace;
    Stroke corners;
    AcDbExtents box;
};

/// The part of `piece` that overlaps the face.
Stroke overlapOf(const Piece& piece, const Piece& face) {
    return clipped(piece.corners, face.corners, piece.isFace ? kFaceInset : -kLineReach);
}

/// How far `piece` is in front of `face` where they overlap.
std::optional<double> leadOver(const Piece& piece, const Piece& face) {
    const Stroke overlap = overlapOf(piece, face);
    if (overlap.empty()) {
        return std::nullopt;
    }
    const AcGePoint3d middle = middleOf(overlap);
    return (piece.isFace ? piece.depthAt(middle) : middle.z + kLineLift) - face.depthAt(middle);
}

bool pierces(const Piece& piece, const Piece& face) {
    bool before = false;
    bool behind = false;
    for (const AcGePoint3d& point : clipped(piece.corners, face.corners, kFaceInset)) {
        const double lead = point.z - face.depthAt(point);
        before |= lead > kShallowestPiercing;
        behind |= lead < -kShallowestPiercing;
    }
    return before && behind;
}

/// Of two faces the smaller is cut, so that a long duct stays whole however many branches it has.
/// By area, not length: the narrow facets of a round duct would cut a wall that they enter to
/// shreds.
bool yieldsTo(const Piece& piece, const Piece& face) {
    return !piece.isFace || std::tuple(piece.area(), &piece) < std::tuple(face.area(), &face);
}

Stroke contactOf(const Piece& a, const Piece& b) {
    return b.isFace ? overlapOf(a, b) : overlapOf(b, a);
}

/// Upright on the page. Nothing when the two overlap.
std::optional<AcGePlane> planeBetween(const Stroke& first, const Stroke& second) {
    if (first.empty() || second.empty()) {
        return std::nullopt;
    }
    const AcGePoint3d origin = middleOf(first);
    const AcGeVector3d across =
        (middleOf(second) - origin).orthoProject(AcGeVector3d::kZAxis).normal();
    const auto placeOf = [&](const AcGePoint3d& point) {
        return (point - origin).dotProduct(across);
    };
    const double end = std::ranges::max(first | std::views::transform(placeOf));
    const double start = std::ranges::min(second | std::views::transform(placeOf));
    if (end >= start) {
        return std::nullopt;
    }
    return AcGePlane(origin + across * ((end + start) / 2), across);
}

std::vector<BoxTree::Entry> boxesOf(const std::vector<Piece>& pieces) {
    std::vector<BoxTree::Entry> entries;
    for (const Piece& piece : pieces) {
        entries.push_back({piece.box, static_cast<std::uint32_t>(entries.size())});
    }
    return entries;
}

class Sorter {
public:
    explicit Sorter(std::span<const Stroke> pieces)
        : pieces_(pieces.begin(), pieces.end()),
          tree_(boxesOf(pieces_), BoxTree::Axes::kXY),
          states_(pieces.size(), State::kUnseen) {}

    PaintOrder sort() {
        std::vector<std::size_t> byDistance(pieces_.size());
        std::iota(byDistance.begin(), byDistance.end(), 0);
        std::ranges::stable_sort(byDistance, {},
                                 [&](std::size_t i) { return pieces_[i].middle.z; });
        for (const std::size_t index : byDistance) {
            if (states_[index] == State::kUnseen) {
                placeWithAllBehind(index);
            }
        }
        return std::move(order_);
    }

private:
    enum class State : std::uint8_t { kUnseen, kWaiting, kPlaced };

    /// A piece that waits until all that it covers is placed. Below it waits the one that covers
    /// it.
    struct Visit {
        std::size_t index;
        double leadOfCover;
        std::vector<std::uint32_t> neighbours;
    };
    using Stack = std::vector<Visit>;

    /// How far `front` lies before `back`, if it covers that. At the same depth, what was drawn
    /// later is on top.
    std::optional<double> leadOf(std::size_t front, std::size_t back) const {
        const Piece& a = pieces_[front];
        const Piece& b = pieces_[back];
        std::optional<double> lead;
        if (b.isFace) {
            lead = leadOver(a, b);
            if (lead && std::abs(*lead) <= kSameDepth) {
                return front > back ? std::optional(0.0) : std::nullopt;
            }
        } else if (a.isFace) {
            const std::optional<double> behind = leadOver(b, a);
            lead = behind ? std::optional(-*behind) : std::nullopt;
        }
        return lead && *lead > 0 ? lead : std::nullopt;
    }

    void wait(Stack& stack, std::size_t index, double leadOfCover) {
        states_[index] = State::kWaiting;
        stack.push_back({index, leadOfCover, tree_.meeting(pieces_[index].box)});
    }

    /// Depth first, on a stack of its own: the chains are as long as the model is deep.
    void placeWithAllBehind(std::size_t start) {
        Stack stack;
        wait(stack, start, 0);
        while (!stack.empty()) {
            Visit& visit = stack.back();
            if (visit.neighbours.empty()) {
                states_[visit.index] = State::kPlaced;
                order_.farToNear.push_back(visit.index);
                stack.pop_back();
                continue;
            }
            const std::size_t neighbour = visit.neighbours.back();
            visit.neighbours.pop_back();
            if (states_[neighbour] == State::kPlaced ||
                givenUp_.contains({visit.index, neighbour})) {
                continue;
            }
            const std::optional<double> lead = leadOf(visit.index, neighbour);
            if (lead && states_[neighbour] == State::kWaiting) {
                breakRing(stack, neighbour, *lead);
            } else if (lead) {
                wait(stack, neighbour, *lead);
            }
        }
    }

    /// The last piece on the stack covers one that waits below it. Of the relations in this ring,
    /// the one with the smallest lead shows least when it is wrong.
    void breakRing(Stack& stack, std::size_t covered, double lead) {
        const auto first = std::ranges::find(stack, covered, &Visit::index);
        const auto weakest =
            std::ranges::min_element(first + 1, stack.end(), {}, &Visit::leadOfCover);
        const bool isClosingWeakest = weakest == stack.end() || lead <= weakest->leadOfCover;
        if ((isClosingWeakest ? lead : weakest->leadOfCover) > kHarmlessLead) {
            cutRing({first, stack.end()});
        }
        if (isClosingWeakest) {
            return;
        }
        givenUp_.emplace(std::prev(weakest)->index, weakest->index);
        for (auto visit = weakest; visit != stack.end(); ++visit) {
            states_[visit->index] = State::kUnseen;
        }
        stack.erase(weakest, stack.end());
    }

    /// Each piece covers the next one, and the last the first. The ring opens when one of them is
    /// cut between what covers it and what it covers. That is the largest, since the facets of a
    /// round duct have a ring each, with the same wall in it.
    void cutRing(std::span<const Visit> ring) {
        const auto pieceAt = [&](std::size_t place) -> const Piece& {
            return pieces_[ring[place % ring.size()].index];
        };
        std::optional<AcGePlane> cut;
        std::size_t largest = 0;
        for (std::size_t i = 0; i < ring.size(); ++i) {
            if (cut && pieceAt(i).area() <= pieces_[largest].area()) {
                continue;
            }
            if (const auto plane = planeBetween(contactOf(pieceAt(i), pieceAt(i + ring.size() - 1)),
                                                contactOf(pieceAt(i), pieceAt(i + 1)))) {
                cut = plane;
                largest = ring[i].index;
            }
        }
        if (cut) {
            order_.cuts.try_emplace(largest, 1, *cut);
        }
    }

    std::vector<Piece> pieces_;
    BoxTree tree_;
    std::vector<State> states_;
    /// Pairs of a piece and one that it covers, but may be painted before.
    std::set<std::pair<std::size_t, std::size_t>> givenUp_;
    PaintOrder order_;
};

}  // namespace

AcGeVector3d normalOf(const Stroke& face) {
    AcGeVector3d sum;
    for (std::size_t i = 2; i < face.size(); ++i) {
        sum += (face[i - 1] - face.front()).crossProduct(face[i] - face.front());
    }
    return sum.normal();
}

Stroke partBefore(const AcGePlane& plane, const Stroke& points) {
    const bool isLine = points.size() == 2;
    Stroke kept;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const AcGePoint3d& next = points[(i + 1) % points.size()];
        const double here = plane.signedDistanceTo(points[i]);
        const double there = plane.signedDistanceTo(next);
        if (here >= 0) {
            kept.push_back(points[i]);
        }
        if ((here >= 0) != (there >= 0) && !(isLine && i == 1)) {
            kept.push_back(points[i] + (next - points[i]) * (here / (here - there)));
        }
    }
    return kept;
}

Cuts cutsAtPiercings(std::span<const Stroke> pieces) {
    const std::vector<Piece> all(pieces.begin(), pieces.end());
    const BoxTree tree(boxesOf(all), BoxTree::Axes::kXY);
    Cuts cuts;
    for (std::size_t i = 0; i < all.size(); ++i) {
        const Piece& piece = all[i];
        for (const std::uint32_t neighbour : tree.meeting(piece.box)) {
            const Piece& face = all[neighbour];
            if (face.isFace && piece.box.intersects(face.box) && yieldsTo(piece, face) &&
                pierces(piece, face)) {
                cuts[i].emplace_back(face.middle, face.normal);
            }
        }
    }
    return cuts;
}

PaintOrder paintOrderOf(std::span<const Stroke> pieces) {
    return Sorter(pieces).sort();
}
