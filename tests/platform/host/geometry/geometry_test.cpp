/*
 * Checks the geometry types with hand-made figures whose results can be worked out on paper:
 * directions, matrices, lines, planes, arcs, polylines and boxes. Many cases sit where such code
 * tends to break, at zero vectors, opposite directions, huge coordinates, touching ends and nearly
 * parallel lines. The tests share nothing but the global tolerance, which one of them changes for
 * the length of a block.
 */
#include <cstring>

#include "platform/host/geometry/arc.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/host/geometry/matrix.h"
#include "platform/host/geometry/plane.h"
#include "platform/host/geometry/polyline.h"
#include "tests/support/geometry_matchers.h"

namespace {

using AcGe::kHalfPi;
using AcGe::kPi;
using testing::Optional;
using Point = AcGePoint3d;
using Vector = AcGeVector3d;

constexpr Vector kX = Vector::kXAxis;
constexpr Vector kY = Vector::kYAxis;
constexpr Vector kZ = Vector::kZAxis;

// Takes two points; the constructor with a point and a vector, used directly below, takes the
// start and the way to the end instead.
AcGeLineSeg3d segment(const Point& start, const Point& end) {
    return {start, end};
}

TEST(Vectors, NormalisingKeepsZeroAndChangesNoBitTheSecondTime) {
    EXPECT_THAT(Vector().normal(), IsAt(0, 0, 0));
    for (int i = 1; i < 200; ++i) {
        const Vector once = Vector(i, 7.3, -0.1 * i).normal();
        const Vector twice = once.normal();
        // Compared bit by bit, so even a change in the last place fails; a direction can then be
        // normalised again and again without drifting.
        ASSERT_EQ(std::memcmp(&once, &twice, sizeof once), 0) << i;
    }
}

TEST(Vectors, DirectionsCompareWithinTheGivenOrTheGlobalTolerance) {
    // About 0.05 radians off the negative X axis: too much for the default tolerance, within 0.1.
    // Being parallel allows the opposite sense, being codirectional does not, and a zero vector is
    // parallel to nothing.
    const Vector nearlyBackwards(-1000, 50, 0);
    EXPECT_FALSE(kX.isParallelTo(nearlyBackwards));
    EXPECT_TRUE(kX.isParallelTo(nearlyBackwards, AcGeTol(0.1)));
    EXPECT_FALSE(kX.isCodirectionalTo(nearlyBackwards, AcGeTol(0.1)));
    EXPECT_FALSE(kX.isParallelTo({}));
    {
        // Holds to the end of the block; the same question asked after it must again be answered
        // with the old tolerance.
        const ScopedGlobalTolerance coarse(AcGeTol(0.1));
        EXPECT_TRUE(kY.isPerpendicularTo(nearlyBackwards));
    }
    EXPECT_FALSE(kY.isPerpendicularTo(nearlyBackwards));
}

TEST(Vectors, AnglesAboutAnAxisGoAllTheWayRound) {
    // Without an axis the angle is the smaller one, 90 degrees. Counted counterclockwise about Z,
    // the way from X to -Y is 270, and about -Z it is 90 again.
    EXPECT_DOUBLE_EQ(kX.angleTo(-kY), kHalfPi);
    EXPECT_DOUBLE_EQ(kX.angleTo(-kY, kZ), 3 * kHalfPi);
    EXPECT_DOUBLE_EQ(kX.angleTo(-kY, -kZ), kHalfPi);
    EXPECT_EQ(Vector(-1, -1, -1).angleTo({}), 0);
}

TEST(Vectors, RotateToReachesEveryDirectionWithoutMirroring) {
    const Vector from(1, 2, 3);
    // For the same and the opposite direction the cross product is zero and gives no axis to turn
    // about, so both need their own handling. A determinant of 1 rules out a mirroring.
    for (const Vector& to : {kZ, from, -from, Vector(-4, 0.5, 1)}) {
        EXPECT_EQ(from.rotateTo(to) * from.normal(), to.normal());
        EXPECT_NEAR(from.rotateTo(to).det(), 1, 1e-12);
    }
    // With the axis given, the half turn must leave Z where it is.
    EXPECT_EQ(kX.rotateTo(-kX, kZ) * kZ, kZ);
}

TEST(Vectors, PerpendicularFollowsTheArbitraryAxisRule) {
    EXPECT_EQ(kZ.perpVector(), kX);
    EXPECT_EQ((-kZ).perpVector(), -kX);
    // The vector has to be normalised before its X is compared with the rule's small limit. Taken
    // as it is, 0.001 would count as close to Z and lead to another axis.
    EXPECT_EQ((kX * 0.001).perpVector(), kY);
}

TEST(Matrices, ComposeInvertAndAlign) {
    const auto turn = AcGeMatrix3d::rotation(kHalfPi, kZ, {10, 0, 0});
    // The right-hand matrix works first: (11, 0, 5) turns about (10, 0) to (10, 1, 5), and scaling
    // gives (20, 3, -5). The determinant is 2 * 3 * -1 = -6.
    const auto matrix = AcGeMatrix3d::scaling(AcGeScale3d(2, 3, -1)) * turn;
    EXPECT_THAT(matrix * Point(11, 0, 5), IsAt(20, 3, -5));
    EXPECT_EQ(matrix * matrix.inverse(), AcGeMatrix3d::kIdentity);
    EXPECT_DOUBLE_EQ(matrix.det(), -6);
    EXPECT_TRUE(matrix.isScaledOrtho());
    EXPECT_FALSE(matrix.isUniScaledOrtho());

    // Seen from (1, 0, 0), the point (1, 2, 3) lies 2 along Y, 3 along Z and 0 along X. These
    // become X, Y and Z from the new origin (0, 0, 7).
    const auto align = AcGeMatrix3d::alignCoordSys({1, 0, 0}, kY, kZ, kX, {0, 0, 7}, kX, kY, kZ);
    EXPECT_THAT(align * Point(1, 2, 3), IsAt(2, 3, 7));
    // The mirror normal need not have unit length: X 7 goes to 2 * 5 - 7 = 3.
    EXPECT_THAT(AcGeMatrix3d::mirroring({5, 0, 0}, kX * 3) * Point(7, 1, 1), IsAt(3, 1, 1));
    // The projection runs slantwise: down by 2 to Z 1 along (1, 0, 1) also takes X to -2.
    EXPECT_THAT(AcGeMatrix3d::projection({{0, 0, 1}, kZ}, {1, 0, 1}) * Point(0, 0, 3),
                IsAt(-2, 0, 1));
}

TEST(Lines, ClosestPointsRespectTheEnds) {
    const AcGeLineSeg3d base = segment({0, 0, 0}, {10, 0, 0});
    // In turn: crossing above the base, passing beyond its end, sloping away from it, parallel and
    // running backwards, and shrunk to one point, which has no direction.
    const struct {
        AcGeLineSeg3d other;
        Point onBase;
        Point onOther;
    } cases[] = {
        {segment({4, -1, 2}, {4, 1, 2}), {4, 0, 0}, {4, 0, 2}},
        {segment({14, -1, 0}, {14, 1, 0}), {10, 0, 0}, {14, 0, 0}},
        {segment({5, 1, 0}, {9, 2, 0}), {5, 0, 0}, {5, 1, 0}},
        {segment({20, 1, 0}, {12, 1, 0}), {10, 0, 0}, {12, 1, 0}},
        {segment({3, 3, 3}, {3, 3, 3}), {3, 0, 0}, {3, 3, 3}},
    };
    for (const auto& [other, onBase, onOther] : cases) {
        EXPECT_EQ(base.closestPointsTo(other).onThis, onBase);
        EXPECT_EQ(base.closestPointsTo(other).onOther, onOther);
    }
}

TEST(Lines, IntersectFarFromTheOriginButNotWhenSkewOrOverlapping) {
    // Near 6.7e7 neighbouring doubles lie about 7e-9 apart, so the lines meet only within
    // rounding. The gap of 0.01 in the second check is real and must still count as a miss.
    const Point site(2.5e7 + 0.1, 6.7e7 + 0.3, 0);
    const AcGeLineSeg3d base(site, Vector(3000, 1000, 0));
    EXPECT_TRUE(base.intersectWith(AcGeLineSeg3d(site + kY * 700, Vector(1700, -900, 0))));
    EXPECT_FALSE(
        base.intersectWith(AcGeLineSeg3d(site + Vector(0, 700, 0.01), Vector(1700, -900, 0))));
    // Overlapping segments share no single point to return.
    EXPECT_FALSE(base.intersectWith(base));
}

TEST(Planes, MeetLinesSegmentsAndPlanes) {
    const AcGePlane floor({7, 7, 3}, kZ);
    // A segment that just touches the plane with its end meets it; one that stops 0.1 short does
    // not.
    EXPECT_THAT(floor.intersectWith(segment({0, 0, 0}, {2, 0, 3})), Optional(IsAt(2, 0, 3)));
    EXPECT_FALSE(floor.intersectWith(segment({0, 0, 0}, {2, 0, 2.9})));
    // A line within the plane has no single point in common with it.
    EXPECT_FALSE(floor.intersectWith(AcGeLine3d({0, 0, 3}, kX)));

    const AcGePlane slope({100, 0, 0}, Vector(1, 2, 3));
    const AcGeLine3d line = floor.intersectWith(slope).value();
    for (const Point& point : {line.evalPoint(0), line.evalPoint(50)}) {
        EXPECT_TRUE(floor.isOn(point) && slope.isOn(point));
    }
    EXPECT_FALSE(floor.intersectWith(AcGePlane::kXYPlane));
}

TEST(BoundedPlanes, ClosestPointLiesInsideOrOnTheSlantedRim) {
    // The corners are (0, 0), (10, 0), (20, 10) and (10, 10). At Y 5 the face runs from X 5 to X
    // 15, and (0, 10) falls on the slanted rim at (5, 5).
    const AcGeBoundedPlane face({0, 0, 0}, {10, 0, 0}, {10, 10, 0});
    EXPECT_THAT(face.closestPointTo({12, 5, 9}), IsAt(12, 5, 0));
    EXPECT_THAT(face.closestPointTo({0, 10, 9}), IsAt(5, 5, 0));
    EXPECT_DOUBLE_EQ(face.closestPointsTo(AcGeLine3d({5, -3, 0}, kZ)).distance(), 3);
}

TEST(BoundedPlanes, WallWithoutTopAndBottomStaysExact) {
    // Stands on the line from (1000, 0) to (2000, 1000) and reaches 1e99 up and down. Heights such
    // as 132 vanish when added to numbers of that size, so results must not be computed from the
    // far corner.
    const AcGeBoundedPlane wall({1000, 0, -1e99}, {0, 0, 2e99}, {1000, 1000, 0});
    const Vector ray(1e10, 0, 1e9);
    // At Y 250 the wall is at X 1250; the ray rises by a tenth of its way, so it arrives at 7 +
    // 125 = 132.
    EXPECT_THAT(wall.intersectWith(AcGeLineSeg3d({0, 250, 7}, ray)),
                Optional(IsAt(1250, 250, 132)));
    EXPECT_FALSE(wall.intersectWith(AcGeLineSeg3d({0, 1000.001, 7}, ray)));
    EXPECT_THAT(wall.closestPointTo({0, 0, 42}), IsAt(1000, 0, 42));

    const AcGeLine3d corner(wall.pointOnPlane(), wall.uAxis());
    // The line starts at Z -1e99, yet the gap of 0.02 to the ray must come out right.
    EXPECT_NEAR(corner.distanceTo(AcGeLineSeg3d({0, 0.02, 7}, ray)), 0.02, 1e-9);

    const AcGeLineSeg3d level = wall.intersectWith(AcGePlane({0, 0, 300}, kZ)).value();
    EXPECT_THAT(level.midPoint(), IsAt(1500, 500, 300));
    const AcGeLineSeg3d upright = wall.intersectWith(AcGePlane({0, 400, 0}, kY)).value();
    EXPECT_THAT(upright.intersectWith(segment({0, 400, 55}, {3000, 400, 55})),
                Optional(IsAt(1400, 400, 55)));
    EXPECT_FALSE(wall.intersectWith(AcGePlane({0, 1400, 0}, kY)));
}

TEST(Arcs, ThroughThreePointsTakeTheWayOverTheMiddleOne) {
    // The middle point sends the arc clockwise from (15, 0) through three quarters of a circle of
    // radius 10, hence the length of 15 pi and the normal along -Z.
    const AcGeCircArc3d arc = AcGeCircArc3d::through({15, 0, 0}, {5, -10, 0}, {5, 10, 0}).value();
    EXPECT_THAT(arc.center(), IsAt(5, 0, 0));
    EXPECT_THAT(arc.normal(), IsAt(0, 0, -1));
    EXPECT_NEAR(arc.length(), 15 * kPi, 1e-9);
    // This point faces the missing quarter, so the nearest point is the arc's end, not a point on
    // the full circle.
    EXPECT_THAT(arc.closestPointTo({10, 20, 0}), IsAt(5, 10, 0));
    EXPECT_FALSE(arc.isClosed());
    EXPECT_FALSE(AcGeCircArc3d::through({0, 0, 0}, {1, 1, 1}, {3, 3, 3}));
    EXPECT_FALSE(AcGeCircArc3d::through({0, 0, 0}, {0, 0, 0}, {3, 3, 3}));
}

TEST(Arcs, BulgeAndMirrorKeepTheirSense) {
    AcGeCircArc3d half = AcGeCircArc3d::fromBulge({0, 0, 0}, {10, 0, 0}, 1, kZ).value();
    // Bulge 1 is a half circle, run counterclockwise about Z and so below the chord. After
    // mirroring, the same parameter must give the mirrored point, with start and end not
    // exchanged.
    EXPECT_THAT(half.evalPoint(kHalfPi), IsAt(5, -5, 0));
    half.transformBy(AcGeMatrix3d::mirroring({}, kY));
    EXPECT_THAT(half.evalPoint(kHalfPi), IsAt(5, 5, 0));
    EXPECT_THAT(half.endPoint(), IsAt(10, 0, 0));
}

TEST(Curves, ArcsAndPolylinesFindTheirClosestPair) {
    const AcGeCircArc3d circle({0, 0, 0}, kZ, 100);
    const Point corners[] = {{500, 500, 0}, {90, 120, 50}, {90, 120, -50}};
    const AcGeClosestPoints pair = AcGePolyline3d(corners).closestPointsTo(circle);
    // The nearest point lies inside the upright second segment, at Z 0 and not at a corner: (90,
    // 120) is 150 from the centre, less the radius of 100. On the circle that is (60, 80).
    EXPECT_NEAR(pair.distance(), 50, 1e-9);
    EXPECT_LT(pair.onOther.distanceTo({60, 80, 0}), 1e-4);
    EXPECT_NEAR(segment({0, 33, 0}, {200, 33, 0}).distanceTo(circle), 0, 1e-9);
}

TEST(BoundBlocks, AreToldApartWhereTheirBoxesOverlap) {
    // A square standing on its corner at (10, 0), five deep downwards. Points such as (1, 1, -1)
    // lie in its upright box but outside its slanted sides.
    const AcGeBoundBlock3d diamond({10, 0, 0}, {-10, 10, 0}, {10, 10, 0}, {0, 0, -5});
    EXPECT_TRUE(diamond.contains({10, 10, -5}));
    EXPECT_FALSE(diamond.contains({1, 1, -1}));
    // The sides near the origin follow x + y = 10. The box to (4, 4) reaches only 8 and stays
    // clear, the one to (6, 6) reaches 12 and cuts in.
    EXPECT_TRUE(diamond.isDisjoint(AcGeBoundBlock3d({{0, 0, -9}, {4, 4, 9}})));
    EXPECT_FALSE(diamond.isDisjoint(AcGeBoundBlock3d({{0, 0, -9}, {6, 6, 9}})));
    EXPECT_THAT(diamond.extents().minPoint(), IsAt(0, 0, -5));
}

}  // namespace
