/*
 * Cuts lines, faces and curves with an upright prism and compares the pieces with results worked
 * out by hand. The line, face and arc tables run again with prism and input turned together about
 * the Z axis, so that no answer hangs on coordinates that happen to be exact. Line and face
 * breakers append pieces to a vector, while the volume breakers write records into a model holder.
 * That holder must be set before anything is broken, and reset between curves whose first record
 * is examined. A last test checks how volumes are summed by system type.
 */
#include <algorithm>
#include <cmath>

#include "gs/cut/volume_breaker.h"
#include "gs/output/gm_model.h"
#include "parts/volume_totals.h"
#include "store/product_error.h"
#include "tests/gs/cut/shapes.h"
#include "tests/support/geometry_matchers.h"

using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pointwise;

namespace {

using Polylines = std::vector<AcGePoint3dArray>;

// Keeps only the points; the order of the pieces is part of what the tests compare.
Polylines cutPolyline(const AcGePoint3dArray& boundary, const AcGePoint3dArray& points) {
    std::vector<PolyPiece> pieces;
    LineBreaker(boundary, kBottom, kTop).breakPolyline(points, pieces);
    Polylines polylines;
    for (const PolyPiece& piece : pieces) {
        polylines.push_back(piece.points);
    }
    return polylines;
}

std::vector<PolyPiece> cutFace(const AcGePoint3dArray& boundary, const AcGePoint3dArray& points,
                               const EdgeFlagMap* flags = nullptr) {
    std::vector<PolyPiece> pieces;
    FaceBreaker(boundary, kBottom, kTop).breakFace(points, flags, pieces);
    return pieces;
}

AcGePoint3dArray wall(AcGePoint2d from, AcGePoint2d to, double foot, double head) {
    return {{from.x, from.y, foot}, {to.x, to.y, foot}, {to.x, to.y, head}, {from.x, from.y, head}};
}

/// Along the axes much comes out exact that a turned boundary leaves to rounding.
constexpr double kTurns[] = {0, 8, 13, 45, 104, 179, 291};

// The axis passes through the origin and heights stay as they are, so a prism and a line turned by
// the same angle keep their relation and the expected piece just turns with them.
AcGeMatrix3d turnBy(double degrees) {
    return AcGeMatrix3d::rotation(degrees * AcGe::kPi / 180, AcGeVector3d::kZAxis);
}

AcGePoint3dArray turned(AcGePoint3dArray points, double degrees) {
    for (AcGePoint3d& point : points) {
        point = turnBy(degrees) * point;
    }
    return points;
}

TEST(VerticalVolume, TheSkinBelongsToIt) {
    const VerticalVolume volume(kAngle, kBottom, kTop);
    bool onBoundary = true;
    // onBoundary speaks of the vertical sides alone: a point in the top is inside without setting
    // it. Heights get no tolerance here, as -1e-9 is already outside.
    EXPECT_TRUE(volume.isInside({1000, 5000, kTop}, onBoundary));
    EXPECT_FALSE(onBoundary);
    EXPECT_FALSE(volume.isInside({1000, 5000, -1e-9}, onBoundary));
    EXPECT_FALSE(volume.isInside({7000, 7000, 1000}, onBoundary));
    EXPECT_TRUE(volume.isInside({10000, 2000, 1000}, onBoundary));
    EXPECT_TRUE(onBoundary);
    // For a point on a side the direction decides: the same point counts as inside towards -X and
    // as outside towards +X.
    EXPECT_TRUE(volume.isInsideToward({10000, 2000, 1000}, {-1, 0, 0}));
    EXPECT_FALSE(volume.isInsideToward({10000, 2000, 1000}, {1, 0, 0}));
}

TEST(VerticalVolume, DegenerateOnesHaveDefinedAnswers) {
    // Without a boundary only the heights limit the volume. With equal or swapped heights it holds
    // nothing, not even a point at that very height.
    EXPECT_TRUE(VerticalVolume({}, kBottom, kTop).holds({-1e7, 1e7, 5}));
    EXPECT_FALSE(VerticalVolume({}, kBottom, kTop).holds({0, 0, -5}));
    EXPECT_FALSE(VerticalVolume(kSquare, 5, 5).holds({5, 5, 5}));
    EXPECT_FALSE(VerticalVolume(kSquare, kTop, kBottom).holds({5, 5, 5}));
    EXPECT_THROW(VolumeBreaker({{0, 0, 0}, {1, 0, 0}}, kBottom, kTop), ProductError);

    // The added corner closes the outline 0.0005 off and at another height. It must be taken for
    // the first corner again, or a fifth, sliver-like side would appear.
    AcGePoint3dArray closed = kSquare;
    closed.append({0.0005, 0, 70});
    EXPECT_EQ(VerticalVolume(closed, kBottom, kTop).sideFaces().size(), 4u);
}

TEST(VerticalVolume, IsTouchedByWhatReachesInWithoutAVertex) {
    const VerticalVolume volume(kAngle, kBottom, kTop);
    const auto touches = [&](const AcGePoint3dArray& line) { return volume.touchesPolyline(line); };
    EXPECT_TRUE(touches({{-500, 100, 100}, {20000, 100, 100}}));
    EXPECT_TRUE(touches({{100, 100, -500}, {100, 100, 9000}}));
    EXPECT_FALSE(touches({{-500, 100, 3001}, {20000, 100, 3001}}));
    EXPECT_FALSE(touches({{6000, 9000, 100}, {9000, 6000, 100}}));
    // The side lies at X 10000. A radius of 1000 reaches 9900 from the first centre but only 10100
    // from the second.
    EXPECT_TRUE(volume.touchesCurve(AcGeCircArc3d({10900, 2500, 9}, AcGeVector3d::kZAxis, 1000)));
    EXPECT_FALSE(volume.touchesCurve(AcGeCircArc3d({11100, 2500, 9}, AcGeVector3d::kZAxis, 1000)));

    // None of these faces has a corner inside. The triangle's edge along x + y = 400 cuts off the
    // corner at the origin, the slab surrounds the prism without crossing a side, and the wall
    // passes right through it.
    EXPECT_TRUE(volume.touchesFace(atHeight(9, {{-500, 900}, {-9000, -9000}, {900, -500}})));
    EXPECT_TRUE(volume.touchesFace(slab(-5000, -5000, 15000, 15000)));
    EXPECT_TRUE(volume.touchesFace(wall({-5000, 2000}, {15000, 2000}, -1000, 4000)));
    EXPECT_FALSE(volume.touchesFace(slab(-5000, -5000, 15000, 15000, 3001)));
    EXPECT_FALSE(volume.touchesFace(slab(6000, 6000, 15000, 15000)));
    EXPECT_FALSE(volume.touchesFace(wall({-5000, 2000}, {-1, 2000}, -1000, 4000)));
}

TEST(LineBreaker, KeepsWhatLiesInsideOrOnTheSkin) {
    const auto level = [](std::vector<AcGePoint2d> plan) { return atHeight(1000, plan); };
    const struct {
        const char* name;
        const AcGePoint3dArray& boundary;
        AcGePoint3dArray points;
        Polylines expected;
    } cases[] = {
        {"entering",
         kSquare,
         level({{-5000, 5000}, {5000, 5000}}),
         {level({{0, 5000}, {5000, 5000}})}},
        {"on the bottom",
         kSquare,
         {{-5000, 5000, 0}, {5000, 5000, 0}},
         {{{0, 5000, 0}, {5000, 5000, 0}}}},
        {"through corners",
         kSquare,
         level({{-1000, -1000}, {11000, 11000}}),
         {level({{0, 0}, {10000, 10000}})}},
        {"past a corner", kSquare, level({{-1000, 1000}, {1000, -1000}}), {}},
        {"past an inner corner",
         kAngle,
         level({{2000, 8000}, {8000, 2000}}),
         {level({{2000, 8000}, {8000, 2000}})}},
        {"across the notch", kAngle, level({{8000, 5000}, {5000, 8000}}), {}},
        {"along a side",
         kSquare,
         level({{-5000, -0.005}, {15000, -0.005}}),
         {level({{0, -0.005}, {10000, -0.005}})}},
        {"across the slot",
         kFork,
         level({{1000, 5000}, {9000, 5000}}),
         {level({{1000, 5000}, {4000, 5000}}), level({{6000, 5000}, {9000, 5000}})}},
        {"touching from inside",
         kSquare,
         level({{500, 100}, {0, 200}, {500, 300}}),
         {level({{500, 100}, {0, 200}, {500, 300}})}},
        {"with a corner just beside a side",
         kSquare,
         level({{5000, 5000}, {10000.018, 7000}, {8000, 9000}, {3000, 7000}, {5000, 5000}}),
         {level({{5000, 5000}, {10000.018, 7000}, {8000, 9000}, {3000, 7000}, {5000, 5000}})}},
        {"ending just above",
         kSquare,
         {{9, 9, 1000}, {9, 9, 3000.005}},
         {{{9, 9, 1000}, {9, 9, 3000.005}}}},
        {"lying just above", kSquare, {{9, 9, 3000.005}, {900, 9, 3000.005}}, {}},
        {"rising from just above", kSquare, {{9, 9, 3000.005}, {900, 9, 3001}}, {}},
        {"out and back through the top",
         kSquare,
         {{100, 9, 2000}, {300, 9, 4000}, {500, 9, 2000}},
         {{{100, 9, 2000}, {200, 9, 3000}, {400, 9, 3000}, {500, 9, 2000}}}},
    };
    for (const auto& each : cases) {
        // Unturned coordinates must come out exactly. The turned runs below carry rounding and are
        // compared by their end points only, within 1e-6.
        EXPECT_EQ(cutPolyline(each.boundary, each.points), each.expected) << each.name;
        for (const double turn : kTurns) {
            SCOPED_TRACE(testing::Message() << each.name << ", turned by " << turn);
            const AcGePoint3dArray boundary = turned(each.boundary, turn);
            const AcGePoint3dArray points = turned(each.points, turn);
            Polylines pieces = cutPolyline(boundary, points);
            // Has to stop the test on a mismatch, since the loop indexes the expected pieces by
            // the number found.
            ASSERT_EQ(pieces.size(), each.expected.size());
            for (size_t index = 0; index < pieces.size(); ++index) {
                const AcGePoint3dArray expected = turned(each.expected[index], turn);
                EXPECT_LT(pieces[index].first().distanceTo(expected.first()), 1e-6);
                EXPECT_LT(pieces[index].last().distanceTo(expected.last()), 1e-6);
                // Asked only where a piece was found: a line that merely grazes a corner may touch
                // the volume and still leave nothing.
                EXPECT_TRUE(VerticalVolume(boundary, kBottom, kTop).touchesPolyline(points));
            }
        }
    }
}

TEST(LineBreaker, ALineThatDriftsOffTheSkinEndsOnIt) {
    for (const double turn : kTurns) {
        const AcGePoint3dArray boundary = turned(kSquare, turn);
        // The line sinks by 0.012 over 16000, so it is 0.01 off the side after 13333.3, at X
        // 8333.3. It comes onto the square at X 0, which makes the piece 8333.3 long, whichever
        // end the line starts from.
        const AcGePoint3dArray line = turned({{-5000, 0, 1000}, {11000, -0.012, 1000}}, turn);
        for (const auto& points : {line, AcGePoint3dArray{line.last(), line.first()}}) {
            const Polylines pieces = cutPolyline(boundary, points);

            ASSERT_EQ(pieces.size(), 1u) << turn;
            EXPECT_NEAR(pieces[0].first().distanceTo(pieces[0].last()), 8333.3, 0.1) << turn;
        }
    }
}

TEST(LineBreaker, NormalsPointAwayFromThePiece) {
    std::vector<LinePiece> pieces;
    const LineBreaker breaker(kSquare, kBottom, kTop);
    // Enters through the side X = 0 and takes that side's outward normal. It ends inside, where no
    // side can give one, so the end normal is the line's own direction, (600, 800) / 1000.
    breaker.breakLine({-300, 100, 9}, {300, 900, 9}, pieces);
    // Both this line and the next run within the side Y = 0. Their normals must come from the
    // faces they pass at their ends, not from the side they lie in.
    breaker.breakLine({15000, 0, 9}, {-5000, 0, 9}, pieces);
    breaker.breakLine({3000, 0, -1000}, {3000, 0, 5000}, pieces);

    ASSERT_EQ(pieces.size(), 3u);
    EXPECT_THAT(pieces[0].start, IsAt(0, 500, 9));
    EXPECT_THAT(pieces[0].startNormal, IsAt(-1, 0, 0));
    EXPECT_THAT(pieces[0].endNormal, IsAt(0.6, 0.8, 0));
    EXPECT_THAT(pieces[1].startNormal, IsAt(1, 0, 0));
    EXPECT_THAT(pieces[1].endNormal, IsAt(-1, 0, 0));
    EXPECT_THAT(pieces[2].startNormal, IsAt(0, 0, -1));
    EXPECT_THAT(pieces[2].endNormal, IsAt(0, 0, 1));
}

TEST(FaceBreaker, GivesOnePieceForEachInsidePolygon) {
    // The areas follow from plain rectangles: the notch takes 2000 * 2000 from 100e6, the hole in
    // the wall 2000 * 1000 from 30e6. Each of the two legs is cut at 3000, where it is 100 wide,
    // and leaves a triangle of 100 * 1000 / 2. The slope rises by 0.1 per unit, hence the factor
    // hypot(1, 0.1). In the faces with a hair's height the first three corners span an upright
    // plane, so the plane has to come from the whole outline.
    const struct {
        const char* name;
        const AcGePoint3dArray& boundary;
        AcGePoint3dArray face;
        std::vector<double> areas;
    } cases[] = {
        {"surrounding", kSquare, slab(-5000, -5000, 15000, 15000), {100e6}},
        {"one edge across", kSquare, slab(-5000, -5000, 4000, 15000), {40e6}},
        {"notched",
         kSquare,
         atHeight(1000, {{-5000, -5000},
                         {4000, -5000},
                         {4000, 2000},
                         {6000, 2000},
                         {6000, -5000},
                         {15000, -5000},
                         {15000, 15000},
                         {-5000, 15000}}),
         {96e6}},
        {"the boundary itself, on the top", kSquare, slab(0, 0, 10000, 10000, kTop), {100e6}},
        {"just above", kSquare, slab(0, 0, 10000, 10000, 3000.005), {}},
        {"filling the slot", kFork, slab(4000, 3000, 6000, 10000), {}},
        {"over both prongs", kFork, slab(-1, 3000, 10001, 4000), {4e6, 4e6}},
        {"wall through the slot", kFork, wall({-9, 5000}, {10009, 5000}, -9, 4000), {12e6, 12e6}},
        {"wall in a side", kSquare, wall({-9, 0}, {1000, 0}, -9, 4000), {3e6}},
        {"wall on the top", kSquare, wall({9, 9}, {1000, 9}, kTop, 4000), {}},
        {"two legs below the top",
         kSquare,
         {{100, 9, 2000}, {500, 9, 6000}, {900, 9, 2000}, {500, 9, 4000}},
         {50e3, 50e3}},
        {"wall round a side", kSquare, wall({-5000, 10000}, {15000, 10000}, -1000, 4000), {30e6}},
        {"on the top but for rounding",
         kSquare,
         {{0, 0, kTop}, {1000, 0, kTop}, {1000, 1000, kTop + 1e-5}, {0, 1000, kTop}},
         {1e6}},
        {"wall with a hole on a slit",
         kSquare,
         {{-5000, 4000, -3500},
          {15000, 4000, -3500},
          {15000, 4000, 6500},
          {-5000, 4000, 6500},
          {-5000, 4000, 1500},
          {3000, 4000, 1500},
          {3000, 4000, 2000},
          {5000, 4000, 2000},
          {5000, 4000, 1000},
          {3000, 4000, 1000},
          {3000, 4000, 1500},
          {-5000, 4000, 1500}},
         {28e6}},
        {"slab with a hole on a slit",
         kSquare,
         atHeight(9, {{-5000, -5000},
                      {15000, -5000},
                      {15000, 15000},
                      {-5000, 15000},
                      {-5000, 1500},
                      {3000, 1500},
                      {3000, 2000},
                      {5000, 2000},
                      {5000, 1000},
                      {3000, 1000},
                      {3000, 1500},
                      {-5000, 1500}}),
         {98e6}},
        {"slab that begins with a hair's height",
         kSquare,
         {{-5000, -5000, 1000},
          {-5000, -5000, 1000.002},
          {35000, -5000, 1000},
          {-5000, 35000, 1000}},
         {100e6}},
        {"slope that begins with a hair's height",
         kSquare,
         {{-5000, -5000, 500},
          {-5000, -5000, 500.002},
          {15000, -5000, 500},
          {15000, 15000, 2500},
          {-5000, 15000, 2500}},
         {100e6 * std::hypot(1, 0.1)}},
        {"no plane", kSquare, atHeight(9, {{1, 1}, {5, 5}, {3, 3}}), {}},
    };
    for (const auto& each : cases) {
        for (const double turn : kTurns) {
            for (const bool isReversed : {false, true}) {
                SCOPED_TRACE(testing::Message() << each.name << ", " << turn << ", " << isReversed);
                const AcGePoint3dArray boundary = turned(each.boundary, turn);
                AcGePoint3dArray face = turned(each.face, turn);
                if (isReversed) {
                    std::ranges::reverse(face);
                }
                std::vector<double> areas;
                for (const PolyPiece& piece : cutFace(boundary, face)) {
                    // Positive only if the piece runs the same way round as the face, so the
                    // expected areas hold for the reversed outline too. A face without a plane
                    // leaves no pieces, and its normal is never asked for.
                    areas.push_back(areaVector(piece.points).dotProduct(areaVector(face).normal()));
                }
                EXPECT_THAT(areas, Pointwise(DoubleNear(1), each.areas));
                EXPECT_TRUE(areas.empty() ||
                            VerticalVolume(boundary, kBottom, kTop).touchesFace(face));
            }
        }
    }
}

TEST(FaceBreaker, PieceRunsFromTheEntryAndOnlyNewEdgesTurnVisible) {
    // Edge 1 has no entry and counts as visible. Edge 3, at X -500, is cut away, and the new edge
    // along X 0 must not inherit its false. The flags of the piece are therefore 0, 1, 0 for what
    // is left of edges 0 to 2, then 1 for the new edge; the fifth goes with the repeated first
    // point.
    const EdgeFlagMap flags{{0, false}, {2, false}, {3, false}};
    const auto pieces = cutFace(kSquare, slab(-500, 100, 500, 300), &flags);

    ASSERT_EQ(pieces.size(), 1u);
    EXPECT_EQ(pieces[0].points,
              atHeight(1000, {{0, 100}, {500, 100}, {500, 300}, {0, 300}, {0, 100}}));
    EXPECT_THAT(pieces[0].edgeFlags, ElementsAre(0, 1, 0, 1, 0));
}

TEST(FaceBreaker, HasNoLimitOnVerticesOrPieces) {
    AcGePoint3dArray round;
    // The saw's back lies outside at Y -500. Its points alternate between Y -100 and 100, so the
    // 100 odd ones reach over the side Y = 0 as separate teeth. The round face lies inside and
    // comes back whole, with its first point repeated: 201.
    AcGePoint3dArray saw{{9000, -500, 9}, {100, -500, 9}};
    for (int index = 0; index < 200; ++index) {
        const double angle = AcGe::kTwoPi * index / 200;
        round.append({5000 + 900 * std::cos(angle), 5000 + 900 * std::sin(angle), 9});
        saw.append({100 + 40.0 * index, index % 2 ? 100.0 : -100.0, 9});
    }
    EXPECT_EQ(cutFace(kSquare, round).at(0).points.length(), 201);
    EXPECT_EQ(cutFace(kSquare, saw).size(), 100u);
}

TEST(FaceBreaker, OutlineThatCrossesItselfKeepsBothWings) {
    // The two long edges cross at (100, 500), inside the square. They meet X 0 at 100 + 800 * 0.45
    // = 460 and 100 + 800 * 0.55 = 540, and one new edge joins these points while the crossing
    // remains.
    const auto pieces =
        cutFace(kSquare, atHeight(9, {{-900, 100}, {1100, 900}, {1100, 100}, {-900, 900}}));

    ASSERT_EQ(pieces.size(), 1u);
    EXPECT_EQ(pieces[0].points,
              atHeight(9, {{0, 460}, {1100, 900}, {1100, 100}, {0, 540}, {0, 460}}));
}

struct Breaking : testing::Test {
    // The span only views the model's records, so it is fetched again after each curve and not
    // kept across a reset.
    std::span<const GeometryRecord> records() const {
        return holder.heldPointer()->heldPointer()->records();
    }

    GmModelHolder holder;
};

TEST_F(Breaking, CurvesStayWholeUnlessTheyCross) {
    VolumeBreaker breaker(kSquare, kBottom, kTop);
    breaker.setModelHolder(&holder);
    // Gives 0 when nothing was written. The reset comes first, as otherwise the front record would
    // be that of an earlier curve.
    const auto firstCodeOf = [&](const AcGeCircArc3d& curve) {
        holder.reset();
        curve.isClosed() ? breaker.circle(curve) : breaker.arc(curve);
        return records().empty() ? 0 : records().front().code;
    };
    const AcGeVector3d x = AcGeVector3d::kXAxis;
    const AcGeVector3d z = AcGeVector3d::kZAxis;

    EXPECT_EQ(firstCodeOf({{5000, 5000, 0}, z, 100}), ElementCode::kCircleCentre);
    // The full circle would cross the side X = 0, but the swept part, from X 100 to about 54,
    // stays inside, so the arc remains an arc.
    EXPECT_EQ(firstCodeOf({{0, 5000, 9}, z, x, 100, 0, 1}), ElementCode::kArcCentre);
    // This circle runs round the square without meeting it, the next lies above the top, and the
    // last stands upright and reaches 3050, so it is broken into a polyline.
    EXPECT_EQ(firstCodeOf({{5000, 5000, 9}, z, 20000}), 0);
    EXPECT_EQ(firstCodeOf({{5000, 5000, 4000}, z, 100}), 0);
    EXPECT_EQ(firstCodeOf({{5000, 5000, 2950}, x, 100}), ElementCode::kPolylineStart);
}

TEST_F(Breaking, TheWayThatACurveLeavesTheSkinDecides) {
    const AcGeVector3d x = AcGeVector3d::kXAxis;
    const AcGeVector3d y = AcGeVector3d::kYAxis;
    const AcGeVector3d z = AcGeVector3d::kZAxis;
    // Several arcs start or lie on the skin, where a point alone cannot tell inside from outside.
    // The one from the skin starts at X -0.0101, just past the tolerance of 0.01, so it may not
    // stay whole. The last two reach only 0.95 into the volume: the first of them dips under the
    // bottom after some 98 units of its length. Such short stretches must not be missed.
    const struct {
        const char* name;
        AcGeCircArc3d arc;
        int firstCode;
    } cases[] = {
        {"away", {{10000, 6000, 1000}, z, -y, 1000, 0, AcGe::kHalfPi}, 0},
        {"inwards", {{10000, 6000, 1000}, z, y, 1000, 0, AcGe::kHalfPi}, ElementCode::kArcCentre},
        {"hanging", {{5000, 5000, kBottom}, y, x, 1000, 0, AcGe::kPi}, 0},
        {"in a side", {{10000, 6000, 1500}, x, y, 1000, 0, AcGe::kPi}, ElementCode::kArcCentre},
        {"past its end",
         {{10000, 500, 1500}, x, y, 1000, 0, AcGe::kPi},
         ElementCode::kPolylineStart},
        {"no sweep", {{5000, 5000, 1000}, z, x, 1000, 1, 1}, 0},
        {"from the skin",
         {{999.9899, 5000, 1000}, z, -x, 1000, 0, AcGe::kHalfPi},
         ElementCode::kPolylineStart},
        {"far below a level",
         {{5000, 5000, -4999.05}, y, z, 5000, 0, AcGe::kHalfPi},
         ElementCode::kPolylineStart},
        {"far above a level",
         {{5000, 5000, 7999.05}, y, -z, 5000, -AcGe::kHalfPi, AcGe::kHalfPi},
         ElementCode::kPolylineStart},
    };
    for (int turn = 0; turn < 360; ++turn) {
        VolumeBreaker breaker(turned(kSquare, turn), kBottom, kTop);
        breaker.setModelHolder(&holder);
        for (const auto& each : cases) {
            holder.reset();
            // transformBy changes the arc in place, so a copy is turned and the table stays as it
            // was for the next angle.
            breaker.arc(AcGeCircArc3d(each.arc).transformBy(turnBy(turn)));
            ASSERT_EQ(records().empty() ? 0 : records().front().code, each.firstCode)
                << each.name << ", turned by " << turn;
        }
    }
}

TEST_F(Breaking, FacesOnlyLosesNoPrecisionAtAnyHeight) {
    FacesOnlyBreaker breaker(kSquare);
    breaker.setModelHolder(&holder);
    // Lines and circles are dropped even where they lie within the boundary; only faces leave
    // records.
    breaker.polyline({{1, 1, 1}, {500, 1, 1}});
    breaker.circle({{500, 500, 1}, AcGeVector3d::kZAxis, 100});
    EXPECT_THAT(records(), IsEmpty());

    breaker.face(slab(-5000, -5000, 4000, 15000, 1'000'000), nullptr);
    ASSERT_EQ(records().size(), 4u);
    // Compared exactly, without a tolerance: cutting in plan must hand on the height untouched,
    // however large it is.
    for (const GeometryRecord& record : records()) {
        EXPECT_TRUE(record.point.z == 1'000'000);
    }
}

TEST(VolumeTotals, KeepHeatingFlowApart) {
    VolumeTotals totals;
    // The amounts 1, 10 and 100 differ so that a sum shows what went into it. Type 20 goes to the
    // heating flow and 21 to the rest, while radiators are summed over both. The same id comes
    // twice under 21 and is counted twice, so the lists do not drop duplicates.
    for (const std::int16_t systemType : {20, 21, 21}) {
        totals.addRadiatorVolume(1, systemType);
        totals.addFittingVolume(10, systemType);
        totals.addRunVolume(100, systemType);
        totals.addFittingId(AcDbObjectId::fromValue(7), systemType);
    }
    EXPECT_THAT((std::vector{totals.radiatorVolume, totals.heatingFlowFittingVolume,
                             totals.otherFittingVolume, totals.heatingFlowRunVolume,
                             totals.otherRunVolume}),
                ElementsAre(3, 10, 20, 100, 200));
    EXPECT_EQ(totals.heatingFlowFittingIds.length(), 1);
    EXPECT_EQ(totals.otherFittingIds.length(), 2);
}

}  // namespace
