// Whatever lies how across whatever: a line is dashed exactly where a body lies before it.
//
// KORVEX_HIDE_SEEDS=500 tries that many seeds, and --gtest_filter=*/123 one of them.

#include <array>
#include <cstdlib>
#include <map>
#include <optional>
#include <random>
#include <set>

#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/line.h"
#include "platform/host/graphics/internal/outline.h"
#include "tests/editing/hide/hide_fixture.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/network_devices.h"

namespace {

using network::RunKind;

constexpr int kUsualSeeds = 4;
// Spacing of the sample points along a line. The wide one serves the main check, the close one a
// second look for a narrow cover that the wide one has stepped over.
constexpr double kBetweenPoints = 100;
constexpr double kBetweenClosePoints = 5;
/// Wider than the gap of a duct.
constexpr double kEdgeWidth = 45;

// Read while the tests are registered, before any of them runs, so the variable must be set when
// the program starts.
int seedCount() {
    const char* wanted = std::getenv("KORVEX_HIDE_SEEDS");
    return wanted ? std::atoi(wanted) : kUsualSeeds;
}

/// What a part shows as a solid.
class Body {
public:
    // Each face is split into a fan of triangles from its first corner: a rim of 5 points gives 3
    // facets. Further loops of a face have no effect, and a rim that repeats its first point adds
    // a flat facet that heightOf drops.
    explicit Body(const DrawList& solid) {
        for (const DrawnPrimitive& primitive : solid) {
            for (const OutlineFace& face : outlineOf(primitive, {}, 1).faces) {
                const Stroke& rim = face.loops.front();
                for (std::size_t corner = 2; corner < rim.size(); ++corner) {
                    facets_.push_back({rim[0], rim[corner - 1], rim[corner]});
                }
                for (const AcGePoint3d& point : rim) {
                    box_.addPoint(point);
                }
            }
        }
    }

    /// It lies before a point that is under it, and around one that is inside.
    struct Place {
        bool isAbove = false;
        bool isBelow = false;
    };
    // Both flags can be set, by different facets, and that is how a point inside the body shows.
    // Heights within 1 of the point count for neither, so a point on a surface is not covered by
    // that surface.
    Place placeAt(const AcGePoint3d& point) const {
        Place place;
        // The point borrows the height of the box's centre, so the box is tested in plan only. A
        // solid without faces leaves the box empty and covers nothing.
        if (!box_.isEmpty() && box_.contains({point.x, point.y, box_.center().z})) {
            for (const Facet& facet : facets_) {
                if (const std::optional<double> height = heightOf(facet, point)) {
                    place.isAbove |= *height > point.z + 1;
                    place.isBelow |= *height < point.z - 1;
                }
            }
        }
        return place;
    }

private:
    using Facet = std::array<AcGePoint3d, 3>;

    /// Nothing beside the facet, and for an upright one.
    static std::optional<double> heightOf(const Facet& facet, const AcGePoint3d& point) {
        // Seen in plan and signed: the sign depends on which way round the facet runs.
        const auto twiceTheArea = [&](int from, int to) {
            return (facet[from] - point).convert2d().crossProduct((facet[to] - point).convert2d());
        };
        const double shares[] = {twiceTheArea(1, 2), twiceTheArea(2, 0), twiceTheArea(0, 1)};
        const double whole = shares[0] + shares[1] + shares[2];
        // Compared with the sign of the whole, so facets of either winding work. A point on an
        // edge has a share of 0 and counts as inside.
        const auto isOutside = [&](double share) { return share * whole < 0; };
        // An upright or degenerate facet has next to no area in plan, and the division below would
        // blow up.
        if (std::abs(whole) < 1 || std::ranges::any_of(shares, isOutside)) {
            return std::nullopt;
        }
        // The heights of the corners, weighted by the area opposite each. For corners (0,0,0),
        // (10,0,10) and (0,10,0) and the point (2,3) the shares are 50, 20 and 30, which gives 200
        // / 100 = 2.
        return (shares[0] * facet[0].z + shares[1] * facet[1].z + shares[2] * facet[2].z) / whole;
    }

    std::vector<Facet> facets_;
    AcDbExtents box_;
};

// Keeps, for each part of five random networks, its lines before hiding and its solid body. The
// expected covers come from the bodies alone and are then compared with what the command draws.
class HideByChance : public HideFixture, public testing::WithParamInterface<int> {
protected:
    struct Part {
        int network;
        DrawList lines;
        Body body;
    };

    // The distribution includes both of its ends, hence end - 1: below(3) gives 0, 1 or 2.
    int below(int end) { return std::uniform_int_distribution<>(0, end - 1)(dice_); }
    double between(double low, double high) {
        return std::uniform_real_distribution<>(low, high)(dice_);
    }

    // The order matters: lines are recorded before the switch to solid, bodies during it, and the
    // double lines are back before the caller hides anything.
    void drawNetworks() {
        std::map<AcDbObjectId, int> networks;
        for (int number = 0; number < 5; ++number) {
            drawNetwork(number);
            for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
                // The query returns the parts of earlier networks too. Those keep their number,
                // because try_emplace leaves an existing entry alone.
                networks.try_emplace(id, number);
            }
        }
        std::map<AcDbObjectId, DrawList> lines;
        for (const auto& [id, number] : networks) {
            lines[id] = drawn(id);
        }
        const auto show = [](int presentation) {
            changeViewportOptions(
                [&](auto& options) { options.main.ductPresentation = presentation; });
        };
        show(Presentation::kSolid);
        for (const auto& [id, number] : networks) {
            parts_.try_emplace(id, number, lines[id], Body(drawn(id)));
        }
        show(Presentation::kDoubleLine);
    }

    /// At its own height, with one fitting or device.
    void drawNetwork(int number) {
        const double angle = between(0, AcGe::kTwoPi);
        const AcGeVector3d along(std::cos(angle), std::sin(angle), 0);
        const AcGeVector3d aside(-along.y, along.x, 0);
        // Networks lie 1300 apart in height, from 0 to 5200. The riser of 1000 below therefore
        // ends 300 short of the next network's axis.
        const AcGePoint3d middle(between(-2500, 2500), between(-2500, 2500), number * 1300.0);
        const AcGePoint3d start = middle - along * between(1500, 4000);
        const AcGePoint3d end = middle + along * between(1500, 4000);
        const int sizes[] = {125, 200, 250, 400};
        RunKind kind =
            below(3) == 0 ? network::rectangular(400, 200) : network::spiro(sizes[below(4)]);
        RunKind narrow = network::spiro(80);
        if (below(2) == 0) {
            kind = kind.insulated();
            narrow = narrow.insulated();
        }

        const AcDbObjectId main = network::run(start, end, kind);
        switch (below(6)) {
            case 0:
                network::tee(main, middle, middle + aside * 1500, narrow);
                break;
            case 1:
                network::collar(main, network::run(middle, middle + aside * 1500, narrow));
                break;
            case 2:
                network::joint(end, {main, network::run(end, end + aside * 1500, kind)});
                break;
            case 3:
                network::joint(end,
                               {main, network::run(end, end + AcGeVector3d(0, 0, 1000), kind)});
                break;
            case 4:
                network::terminalOn(main, end, 160);
                break;
            case 5:
                network::cap(main, end, PartType::kOpenEnd);
                break;
        }
    }

    /// What lies before a point of that part's lines. Parts of its own network may also surround
    /// it.
    std::set<AcDbObjectId> coversAt(const AcGePoint3d& point, AcDbObjectId of) const {
        std::set<AcDbObjectId> covers;
        for (const auto& [id, part] : parts_) {
            const Body::Place place = part.body.placeAt(point);
            // A part of the same network with surfaces above and below the point encloses it, as a
            // main does with the start of its branch, and is no cover. A body of another network
            // still counts, even around the point.
            const bool isAround = place.isBelow && part.network == parts_.at(of).network;
            if (id != of && place.isAbove && !isAround) {
                covers.insert(id);
            }
        }
        return covers;
    }

    /// Near the edge of a cover, a line may be open, dashed or gone.
    bool isNearAnEdge(const AcGePoint3d& point, AcDbObjectId of) const {
        // The covers at the point are compared with those at 16 places around it, in eight
        // directions at 45 and at 11.25. Whole sets are compared, so one cover giving way to
        // another is an edge as well.
        const std::set<AcDbObjectId> covers = coversAt(point, of);
        for (int eighth = 0; eighth < 8; ++eighth) {
            const AcGeVector3d way = AcGeVector3d(kEdgeWidth, 0, 0)
                                         .rotateBy(eighth * AcGe::kPi / 4, AcGeVector3d::kZAxis);
            if (coversAt(point + way, of) != covers || coversAt(point + way / 4, of) != covers) {
                return true;
            }
        }
        return false;
    }

    // Seeded with the test's parameter alone. Adding, dropping or moving a draw changes the
    // networks that a seed stands for.
    std::mt19937 dice_{static_cast<unsigned>(GetParam())};
    std::map<AcDbObjectId, Part> parts_;
};

/// What passes a point in plan.
struct Passing {
    bool isOpen = false;
    bool isDashed = false;
};

// The nearest point is sought in space but its distance is measured in plan. Both flags can be set
// where lines of the part run one above the other.
Passing linesAt(const AcGePoint3d& point, const DrawList& drawn) {
    Passing passing;
    for (const DrawnPrimitive& line : only(PrimitiveKind::kPolyline, drawn)) {
        for (std::size_t index = 1; index < line.points.size(); ++index) {
            const AcGeLineSeg3d piece(line.points[index - 1], line.points[index]);
            const AcGePoint3d nearest = piece.closestPointTo(point);
            if (nearest.convert2d().distanceTo(point.convert2d()) < 0.5) {
                (isDashed(line) ? passing.isDashed : passing.isOpen) = true;
            }
        }
    }
    return passing;
}

/// Along the lines that are open.
std::vector<AcGePoint3d> pointsOn(const DrawList& drawn, double distance = kBetweenPoints) {
    std::vector<AcGePoint3d> points;
    for (const DrawnPrimitive& line : only(PrimitiveKind::kPolyline, drawn)) {
        // The condition on the linetype ends the loop at once for a dashed line, which then gives
        // no points.
        for (std::size_t index = 1; index < line.points.size() && !isDashed(line); ++index) {
            const AcGeVector3d way = line.points[index] - line.points[index - 1];
            // Starts half a step in, clear of the line's end: a length of 250 at a distance of 100
            // gives points at 50 and 150. A line no longer than half the distance gives none.
            for (double reach = distance / 2; reach < way.length(); reach += distance) {
                points.push_back(line.points[index - 1] + way.normal() * reach);
            }
        }
    }
    return points;
}

TEST_P(HideByChance, DashesExactlyWhatLiesBehindABody) {
    drawNetworks();

    run("ZIRNHID A");

    const Ids hidden = hiddenParts();
    for (const auto& [id, part] : parts_) {
        const DrawList now = drawn(id);
        // Only polylines are sampled, so nothing can be said about a part that also has arcs or
        // circles, and it does not count as free.
        bool isFree = only(PrimitiveKind::kArc, part.lines).empty() &&
                      only(PrimitiveKind::kCircle, part.lines).empty();
        for (const AcGePoint3d& point : pointsOn(part.lines)) {
            const bool isCovered = !coversAt(point, id).empty();
            // Such a point proves nothing either way, but it does show that a cover is close, so
            // the part may rightly have a hide model.
            if (isNearAnEdge(point, id)) {
                isFree = false;
                continue;
            }
            isFree &= !isCovered;
            const Passing passing = linesAt(point, now);
            // Only the expected kind of line is required. The other kind may be there too, from
            // another line of the same part.
            EXPECT_TRUE(isCovered ? passing.isDashed : passing.isOpen)
                << network::typeOf(id) << " of network " << part.network << " at "
                << testing::PrintToString(point) << (isCovered ? " is covered" : " is free");
        }
        // No cover was met at steps of 100, yet the part has a hide model. Steps of 5 must then
        // find the narrow cover that accounts for it, or the model was stored for nothing.
        if (isFree && std::ranges::count(hidden, id) > 0) {
            const auto isCovered = [&](const auto& point) { return !coversAt(point, id).empty(); };
            EXPECT_TRUE(std::ranges::any_of(pointsOn(part.lines, kBetweenClosePoints), isCovered))
                << network::typeOf(id) << " of network " << part.network << " has a hide model";
        }
    }
}

// The end of the range is exclusive: 4 seeds are 0 to 3, and picking seed 123 by filter takes a
// count of at least 124.
INSTANTIATE_TEST_SUITE_P(Seeds, HideByChance, testing::Range(0, seedCount()));

}  // namespace
