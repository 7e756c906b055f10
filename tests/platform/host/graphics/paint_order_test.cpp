/*
 * Tests that faces are painted in an order in which the nearer ones cover the farther ones. The
 * first test hands strokes straight to paintOrderOf. The others build hexagonal ducts and let
 * shareInOrder compare two depth maps over the same page grid: the nearest facet at a point, and
 * the one that piecesFarToNear paints last there. A larger z on the page means nearer to the
 * viewer.
 */
#include "platform/host/graphics/internal/paint_order.h"

#include <gmock/gmock.h>

#include <map>
#include <numbers>
#include <random>

#include "platform/host/geometry/polygon.h"
#include "platform/host/graphics/internal/body_pieces.h"
#include "platform/host/graphics/view.h"

namespace {

using testing::ElementsAre;
using testing::Gt;

/// Three bars, each of which lies on the next. The last lies on the first by a hair.
TEST(PaintOrder, RingBreaksWhereItsPiecesAreLeastApart) {
    // Where they cross, bar 0 lies about 80 to 100 above bar 1, and bar 1 up to 100 above bar 2,
    // but bar 2 just about 1 above bar 0. That last relation is given up, which leaves 2, 1, 0
    // from far to near.
    const std::vector<Stroke> bars{
        {{0, 0, 0}, {100, 0, 0}, {100, 10, 0}, {0, 10, 0}},
        {{0, 0, -100}, {10, 0, -100}, {60, 90, 100}, {50, 90, 100}},
        {{90, 0, 1}, {100, 0, 1}, {60, 90, 0}, {50, 90, 0}},
    };
    std::vector<std::size_t> drawn{0, 1, 2};
    // Starting from the sorted order, the loop goes through all six input orders. The returned
    // indices refer to the shuffled pieces, so they are turned back into bar numbers before the
    // comparison.
    do {
        std::vector<Stroke> pieces;
        for (const std::size_t bar : drawn) {
            pieces.push_back(bars[bar]);
        }
        std::vector<std::size_t> painted;
        for (const std::size_t index : paintOrderOf(pieces).farToNear) {
            painted.push_back(drawn[index]);
        }
        EXPECT_THAT(painted, ElementsAre(2, 1, 0)) << testing::PrintToString(drawn);
    } while (std::ranges::next_permutation(drawn).found);
}

/// How near the viewer something is in the points of a grid on the page.
using Depths = std::map<std::pair<int, int>, double>;

/// In the points that a convex face covers.
Depths depthsOf(const Stroke& face) {
    constexpr double kStep = 5.17;
    const AcGeVector3d normal = AcGe::areaVector(face);
    AcDbExtents box;
    for (const AcGePoint3d& corner : face) {
        box.addPoint(corner);
    }
    Depths depths;
    // Grid points are multiples of kStep from the page origin, not from the face, so equal keys of
    // two faces mean the same place.
    for (int column = std::ceil(box.minPoint().x / kStep); column * kStep < box.maxPoint().x;
         ++column) {
        for (int row = std::ceil(box.minPoint().y / kStep); row * kStep < box.maxPoint().y; ++row) {
            const AcGePoint3d point(column * kStep, row * kStep, 0);
            bool isInside = true;
            for (std::size_t i = 0; i < face.size(); ++i) {
                const AcGeVector3d side = face[(i + 1) % face.size()] - face[i];
                // The factor normal.z makes the test work for either winding. A face seen edge-on
                // has normal.z = 0 and gets no points, so the division below is not reached with
                // zero.
                isInside &= side.crossProduct(point - face[i]).z * normal.z > 0;
            }
            if (isInside) {
                // The z at which a line along the sight through this point meets the plane of the
                // face.
                depths[{column, row}] = (face.front() - point).dotProduct(normal) / normal.z;
            }
        }
    }
    return depths;
}

/// Round ducts.
class Ducts {
public:
    void add(const AcGePoint3d& from, const AcGePoint3d& to, double diameter) {
        constexpr int kFacets = 6;
        const AcGeVector3d axis = to - from;
        AcGeVector3d spoke = axis.normal().perpVector() * (diameter / 2);
        for (int i = 0; i < kFacets; ++i) {
            // rotateBy changes the vector it is called on, hence the copy: the facet still needs
            // the old spoke for its first two corners.
            const AcGeVector3d next =
                AcGeVector3d(spoke).rotateBy(2 * std::numbers::pi / kFacets, axis);
            DrawnPrimitive& facet = facets_.emplace_back();
            facet.kind = PrimitiveKind::kPolygon;
            facet.traits.filled = true;
            facet.points = {from + spoke, to + spoke, to + next, from + next};
            spoke = next;
        }
    }

    /// In how much of the picture the facet that is painted last is the nearest one, to a pixel.
    double shareInOrder(const AcGeVector3d& direction) const {
        constexpr double kPixelsPerMillimetre = 0.03;
        const AcGeMatrix3d worldToPage = AcGeMatrix3d::scaling(kPixelsPerMillimetre) *
                                         GraphicsView{.direction = direction}.worldToEye();
        Depths nearest;
        for (const DrawnPrimitive& facet : facets_) {
            Stroke face;
            for (const AcGePoint3d& corner : facet.points) {
                face.push_back(worldToPage * corner);
            }
            for (const auto& [place, depth] : depthsOf(face)) {
                // Inserts the depth or finds the one already known; the maximum then keeps the
                // nearest facet.
                double& known = nearest.try_emplace(place, depth).first->second;
                known = std::max(known, depth);
            }
        }
        Depths seen;
        for (const BodyPiece& piece : piecesFarToNear(facets_, worldToPage, 0.05)) {
            for (const Stroke& face : piece.face.loops) {
                for (const auto& [place, depth] : depthsOf(face)) {
                    // Pieces come from far to near, so a later one overwrites those it covers, as
                    // paint would.
                    seen[place] = depth;
                }
            }
        }
        const auto isInOrder = [&](const auto& point) {
            const auto found = seen.find(point.first);
            // A place left unpainted counts as wrong. Depths may differ by less than one page
            // unit.
            return found != seen.end() && found->second > point.second - 1;
        };
        return static_cast<double>(std::ranges::count_if(nearest, isInOrder)) / nearest.size();
    }

private:
    DrawList facets_;
};

TEST(PaintOrder, NearestIsSeenWhereDuctsRunThroughOneAnother) {
    std::mt19937 random(1);
    const auto between = [&](int low, int high) {
        // The cast keeps a negative low from being wrapped in unsigned arithmetic. The upper bound
        // is not reached: between(100, 400) gives 100 to 399.
        return low + static_cast<double>(random() % (high - low));
    };
    Ducts ducts;
    for (int i = 0; i < 40; ++i) {
        const AcGePoint3d start(between(0, 10'000), between(0, 10'000), between(2300, 2500));
        const AcGeVector3d along(between(3000, 9000), between(-200, 200), between(-100, 100));
        const AcGeVector3d across(along.y, along.x, along.z);
        ducts.add(start, start + (i % 2 ? along : across), between(100, 400));
    }
    for (const double height : {1.0, 0.2, 0.0}) {
        EXPECT_THAT(ducts.shareInOrder({0, -1, height}), Gt(0.999)) << height;
    }
}

/// Of two crossing ducts and a riser beside them, each covers the next.
TEST(PaintOrder, CrossingDuctsAreInOrderBesideRisers) {
    constexpr int kAxes = 12;
    constexpr double kSpan = 2000;
    Ducts ducts;
    for (int i = 0; i < kAxes; ++i) {
        ducts.add({-1000, i * kSpan, 2000}, {kAxes * kSpan, i * kSpan, 2000}, 200);
        ducts.add({i * kSpan, -1000, 2400}, {i * kSpan, kAxes * kSpan, 2400}, 200);
        for (int j = 0; j < kAxes; ++j) {
            // Crossing axes are 400 apart in height and risers stand 500 beside both, with radii
            // of 100, so nothing touches here, unlike in the test above.
            const AcGePoint3d foot(i * kSpan + 500, j * kSpan + 500, 0);
            ducts.add(foot, foot + AcGeVector3d(0, 0, 3000), 200);
        }
    }
    EXPECT_THAT(ducts.shareInOrder({1, -1, 1}), Gt(0.999));
}

}  // namespace
