#include "platform/host/graphics/internal/paint_order.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numeric>
#include <optional>
#include <ranges>
#include <tuple>

#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/box_tree.h"
#include "platform/host/geometry/polygon.h"

namespace {

using AcGe::middleOf;

// In pixels.
constexpr double kLineLift = 0.5;    ///< A line on a face is in front of it.
constexpr double kLineReach = 0.5;   ///< A face that touches a line would cover half its width.
constexpr double kFaceInset = 0.05;  ///< Faces that only share an edge do not overlap.
constexpr double kShallowestPiercing = 0.5;
constexpr double kNarrowestPiercing = 0.1;
constexpr double kHarmlessLead = 1;  ///< So near each other, either may be painted first.

/// Positive when `point` lies to the left of the way from `from` to `to`, in proportion to its
/// distance.
double leftOf(const AcGePoint3d& from, const AcGePoint3d& to, const AcGePoint3d& point) {
    return (to - from).convert2d().crossProduct((point - from).convert2d());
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

struct Piece {
    explicit Piece(const Stroke& points)
        : middle(middleOf(points)),
          normal(normalOf(points)),
          isFace(!isEdgeOn(points)),
          corners(isFace ? convexHullOf(points) : points),
          area(isFace ? AcGe::areaVector(corners).z : 0) {
        for (const AcGePoint3d& point : points) {
            box.addPoint(point);
        }
        if (isFace) {
            measure();
        }
    }

    /// Of a face, where it is nearest to that point of the page: the lines along the rim of a steep
    /// one may lie a little outside. Of a line, the point must be its own.
    double depthAt(AcGePoint3d point) const {
        if (!isFace) {
            return point.z + kLineLift;
        }
        for (const AcGePlane& side : sides) {
            point -= side.normal() * std::min(side.signedDistanceTo(point), 0.0);
        }
        return middle.z - (point - middle).convert2d().dotProduct(normal.convert2d()) / normal.z;
    }

    AcGePoint3d middle;
    AcGeVector3d normal;
    bool isFace;
    Stroke corners;
    AcDbExtents box;

    // Of a face, on the page. A line has no sides.
    std::vector<AcGePlane> sides;  ///< Upright, and looking inwards.
    double area;
    /// By which the face is drawn in, so that it does not overlap its neighbour.
    double inset = 0;

private:
    void measure() {
        double girth = 0;
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const AcGePoint3d& next = corners[(i + 1) % corners.size()];
            sides.emplace_back(corners[i], AcGeVector3d::kZAxis.crossProduct(next - corners[i]));
            girth += (next - corners[i]).convert2d().length();
        }
        // Of a narrow face, an eighth of its width: something must be left.
        inset = std::min(kFaceInset, area / girth / 4);
    }
};

/// Of two faces the smaller yields, so that a long duct stays whole however many branches it has.
/// By area, not length: the narrow facets of a round duct would cut a wall that they enter to
/// shreds.
bool yieldsTo(const Piece& a, const Piece& b) {
    return std::tuple(a.isFace, a.area, &a) < std::tuple(b.isFace, b.area, &b);
}

/// What is left of a piece within a face that is drawn in by `inset`.
Stroke clipped(const Piece& piece, const Piece& face, double inset) {
    Stroke points = piece.corners;
    for (const AcGePlane& side : face.sides) {
        const auto isWithin = [&](const AcGePoint3d& point) {
            return side.signedDistanceTo(point) >= inset;
        };
        if (std::ranges::none_of(points, isWithin)) {
            return {};
        }
        if (!std::ranges::all_of(points, isWithin)) {
            points =
                partBefore({side.pointOnPlane() + side.normal() * inset, side.normal()}, points);
        }
    }
    return points;
}

/// Where two pieces overlap: a part of the one that yields. Two lines never do.
Stroke overlapOf(const Piece& a, const Piece& b) {
    const auto& [piece, face] = std::minmax(a, b, yieldsTo);
    return face.isFace ? clipped(piece, face, piece.isFace ? face.inset : -kLineReach) : Stroke();
}

/// How much a face recedes for each pixel of the page.
AcGeVector2d slopeOf(const Piece& face) {
    return face.normal.convert2d() / -face.normal.z;
}

bool pierces(const Piece& piece, const Piece& face) {
    double least = kShallowestPiercing;
    if (piece.isFace) {
        // Where one of them is steep, also a strip too narrow to show has a large lead.
        least = std::max(least, kNarrowestPiercing * (slopeOf(piece) - slopeOf(face)).length());
    }
    bool before = false;
    bool behind = false;
    for (const AcGePoint3d& point : clipped(piece, face, face.inset)) {
        const double lead = point.z - face.depthAt(point);
        before |= lead > least;
        behind |= lead < -least;
    }
    return before && behind;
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

/// Finds pieces by where they lie on the page.
///
/// Their boxes do not lie along X and Y, where that of a duct which runs aslant would meet half the
/// building, but across the three directions in which most edges run.
class PageIndex {
public:
    explicit PageIndex(const std::vector<Piece>& pieces) {
        const Directions along = mainDirections(pieces);
        for (const Piece& piece : pieces) {
            BoxTree::Entry& entry =
                entries_.emplace_back(AcDbExtents(), static_cast<std::uint32_t>(entries_.size()));
            const AcGeVector3d reach = AcGeVector3d(1, 1, 1) * (piece.isFace ? 0 : kLineReach);
            for (const AcGePoint3d& corner : piece.corners) {
                const AcGeVector2d point = corner.asVector().convert2d();
                const AcGePoint3d across(along[0].crossProduct(point), along[1].crossProduct(point),
                                         along[2].crossProduct(point));
                entry.box.addPoint(across - reach);
                entry.box.addPoint(across + reach);
            }
        }
        tree_.emplace(entries_, BoxTree::Axes::kXYZ);
    }

    /// What may overlap that piece, and the piece itself.
    std::vector<std::uint32_t> near(std::size_t piece) const {
        return tree_->meeting(entries_[piece].box);
    }

private:
    using Directions = std::array<AcGeVector2d, 3>;

    static Directions mainDirections(const std::vector<Piece>& pieces) {
        // As squares of complex numbers, in which there and back are the same.
        std::array<std::complex<double>, 180> byDegree;
        for (const Piece& piece : pieces) {
            for (std::size_t i = 0; i < piece.corners.size(); ++i) {
                const AcGeVector3d way =
                    piece.corners[(i + 1) % piece.corners.size()] - piece.corners[i];
                const std::complex<double> edge(way.x, way.y);
                const double turns = std::arg(edge * edge) / (2 * AcGe::kPi) + 0.5;
                byDegree[static_cast<std::size_t>(turns * byDegree.size()) % byDegree.size()] +=
                    edge * edge;
            }
        }
        Directions directions;
        for (AcGeVector2d& direction : directions) {
            const auto most = std::ranges::max_element(
                byDegree, {}, [](const std::complex<double>& sum) { return std::abs(sum); });
            const double angle = std::arg(*most) / 2;
            direction = {std::cos(angle), std::sin(angle)};
            // What runs almost the same way has a slim box already.
            const std::size_t degree = most - byDegree.begin();
            for (const std::size_t step : {byDegree.size() - 1, std::size_t{0}, std::size_t{1}}) {
                byDegree[(degree + step) % byDegree.size()] = 0;
            }
        }
        return directions;
    }

    std::vector<BoxTree::Entry> entries_;
    std::optional<BoxTree> tree_;
};

/// One piece lies before another where they overlap.
struct Cover {
    double lead;
    std::uint32_t front;
    std::uint32_t back;

    auto operator<=>(const Cover&) const = default;
};

/// At the same depth, what was drawn later is in front.
std::vector<Cover> coversAmong(const std::vector<Piece>& pieces) {
    const PageIndex index(pieces);
    std::vector<Cover> covers;
    for (std::uint32_t later = 0; later < pieces.size(); ++later) {
        for (const std::uint32_t earlier : index.near(later)) {
            if (earlier >= later) {
                continue;
            }
            const Stroke overlap = overlapOf(pieces[later], pieces[earlier]);
            if (overlap.empty()) {
                continue;
            }
            const AcGePoint3d middle = middleOf(overlap);
            const double lead = pieces[later].depthAt(middle) - pieces[earlier].depthAt(middle);
            if (lead >= -kSameDepth) {
                covers.push_back({std::max(lead, 0.0), later, earlier});
            } else {
                covers.push_back({-lead, earlier, later});
            }
        }
    }
    return covers;
}

bool isBetween(const AcGePlane& plane, const Stroke& first, const Stroke& second) {
    const auto isBefore = [&](const AcGePoint3d& point) {
        return plane.signedDistanceTo(point) > 0;
    };
    return std::ranges::all_of(first, isBefore)
               ? std::ranges::none_of(second, isBefore)
               : std::ranges::none_of(first, isBefore) && std::ranges::all_of(second, isBefore);
}

/// Begins with the order of distance and corrects it cover by cover, the largest lead first.
class Sorter {
public:
    explicit Sorter(std::span<const Stroke> pieces)
        : pieces_(pieces.begin(), pieces.end()),
          order_(pieces.size()),
          places_(pieces.size()),
          coversOf_(pieces.size()),
          isMoving_(pieces.size()) {}

    PaintOrder sort() {
        std::iota(order_.begin(), order_.end(), 0);
        std::ranges::stable_sort(order_, {}, [&](std::uint32_t i) { return pieces_[i].middle.z; });
        notePlaces(0, order_.size());

        std::vector<Cover> covers = coversAmong(pieces_);
        std::ranges::sort(covers, std::greater());
        for (const Cover& cover : covers) {
            heed(cover);
        }
        return {{order_.begin(), order_.end()}, std::move(cuts_)};
    }

private:
    void notePlaces(std::size_t first, std::size_t end) {
        for (std::size_t place = first; place < end; ++place) {
            places_[order_[place]] = static_cast<std::uint32_t>(place);
        }
    }

    /// Larger leads may say that the back piece covers the front one, by way of others. Then all of
    /// them are a ring, and this lead is its smallest, which shows least when it is wrong.
    void heed(const Cover& cover) {
        if (places_[cover.front] < places_[cover.back]) {
            const std::optional<std::uint32_t> behindBack = collectMovers(cover);
            if (!behindBack) {
                moveRightAfter(cover.back);
            }
            for (const std::uint32_t mover : movers_) {
                isMoving_[mover] = false;
            }
            if (behindBack) {
                if (cover.lead > kHarmlessLead) {
                    cutBetween(cover.back, cover.front, *behindBack);
                }
                return;
            }
        }
        coversOf_[cover.back].push_back(cover.front);
    }

    /// The front piece, what covers it, and so on, as far as it is painted before the back one.
    /// Where that one turns up itself, the search ends at once and answers which piece it covers.
    std::optional<std::uint32_t> collectMovers(const Cover& cover) {
        movers_ = {cover.front};
        isMoving_[cover.front] = true;
        for (std::size_t i = 0; i < movers_.size(); ++i) {
            for (const std::uint32_t next : coversOf_[movers_[i]]) {
                if (next == cover.back) {
                    return movers_[i];
                }
                if (!isMoving_[next] && places_[next] < places_[cover.back]) {
                    movers_.push_back(next);
                    isMoving_[next] = true;
                }
            }
        }
        return std::nullopt;
    }

    void moveRightAfter(std::uint32_t back) {
        const std::size_t first = places_[movers_.front()];
        const std::size_t end = places_[back] + 1;
        std::stable_partition(order_.begin() + first, order_.begin() + end,
                              [&](std::uint32_t i) { return !isMoving_[i]; });
        notePlaces(first, end);
    }

    /// A ring opens when a piece of it is cut between what covers it and what it covers.
    void cutBetween(std::uint32_t index, std::uint32_t front, std::uint32_t back) {
        const Stroke first = overlapOf(pieces_[index], pieces_[front]);
        const Stroke second = overlapOf(pieces_[index], pieces_[back]);
        const std::optional<AcGePlane> plane = planeBetween(first, second);
        if (!plane) {
            return;
        }
        // The facets of a round duct have a ring each, with the same wall in it.
        std::vector<AcGePlane>& cuts = cuts_[index];
        if (std::ranges::none_of(
                cuts, [&](const AcGePlane& cut) { return isBetween(cut, first, second); })) {
            cuts.push_back(*plane);
        }
    }

    std::vector<Piece> pieces_;
    std::vector<std::uint32_t> order_;                  ///< From far to near.
    std::vector<std::uint32_t> places_;                 ///< In that order, of each piece.
    std::vector<std::vector<std::uint32_t>> coversOf_;  ///< Of each piece, those heeded so far.
    std::vector<std::uint32_t> movers_;
    std::vector<bool> isMoving_;
    Cuts cuts_;
};

}  // namespace

AcGeVector3d normalOf(const Stroke& face) {
    return AcGe::areaVector(face).normal();
}

bool isEdgeOn(const Stroke& face) {
    constexpr double kSlightestSlope = 1e-6;
    return std::abs(normalOf(face).z) <= kSlightestSlope;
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
    const PageIndex index(all);
    Cuts cuts;
    for (std::size_t i = 0; i < all.size(); ++i) {
        const Piece& piece = all[i];
        for (const std::uint32_t neighbour : index.near(i)) {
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
