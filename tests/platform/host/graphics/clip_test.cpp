/*
 * Tests how a view's front and back clip planes cut what is drawn and limit what can be picked.
 * Most tests wrap a lambda in a Sketch, record it through one shared slice and compare the
 * remaining primitives with cuts worked out by hand. The picking test adds a line to the drawing
 * instead and moves the back plane between picks.
 */
#include "platform/host/geometry/angle.h"
#include "platform/host/graphics/picking.h"
#include "tests/platform/host/graphics/scene.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

/// From the front, with the slice from y = 900 to y = 1100.
class Clips : public Scene {
protected:
    DrawList clipped(std::function<void(AcGiWorldDraw&)> drawing) const {
        Sketch sketch(std::move(drawing));
        return recordEntity(sketch, view);
    }

    // Clip distances count from the target towards the viewer, so 100 lies at y = 900 and -100 at
    // y = 1100. The length 5 of the direction does not scale them.
    GraphicsView view{
        .target = {0, 1000, 0}, .direction = {0, -5, 0}, .frontClip = 100, .backClip = -100};
};

TEST_F(Clips, PolylineFallsIntoThePiecesBetweenThem) {
    const DrawList drawn = clipped([](AcGiWorldDraw& draw) {
        // With this shift the slice covers local y from -100 to 100. The first polyline leaves it
        // halfway from (0, 0) to (10, 200), hence x = 5, and returns along x = 20 as a second
        // piece.
        draw.geometry().pushModelTransform(AcGeMatrix3d::translation({0, 1000, 0}));
        draw.geometry().polyline(
            Points{{0, -200, 0}, {0, 0, 0}, {10, 200, 0}, {20, 200, 0}, {20, -300, 0}});
        // Touches the back plane with its start alone and leaves nothing, whereas the next one
        // lies in that plane and stays whole.
        draw.geometry().polyline(Points{{0, 100, 0}, {0, 500, 0}});
        draw.geometry().polyline(Points{{0, 100, 0}, {9, 100, 0}});
        draw.geometry().xline({50, 0, 0}, {50, 1, 0});
    });

    ASSERT_THAT(drawn, SizeIs(4));
    EXPECT_THAT(drawn[0].points, ElementsAre(IsAt(0, 900, 0), IsAt(0, 1000, 0), IsAt(5, 1100, 0)));
    EXPECT_THAT(drawn[1], DrawsLine(Point(20, 1100, 0), Point(20, 900, 0)));
    EXPECT_THAT(drawn[2], DrawsLine(Point(0, 1100, 0), Point(9, 1100, 0)));
    EXPECT_THAT(drawn[3], DrawsLine(Point(50, 900, 0), Point(50, 1100, 0)));
}

TEST_F(Clips, CircleLeavesArcs) {
    const DrawList drawn = clipped([](AcGiWorldDraw& draw) {
        // The planes are 100 from the centre and the radius is 200, so 30 degrees to either side
        // of the X axis remain: two arcs of 60, the first starting at 150 degrees.
        draw.geometry().circle({0, 1000, 0}, 200, kZ);
        draw.geometry().circle({0, 1000, 0}, 100, kZ);
        draw.geometry().circle({0, 2000, 0}, 200, kZ);
        draw.geometry().circularArc({0, 1100, 0}, 50, kZ, -kX, AcGe::kPi * 1.5, ArcType::kSimple);
    });

    ASSERT_THAT(drawn, SizeIs(4));
    EXPECT_THAT(drawn[0].direction, IsAt(-std::sqrt(0.75), 0.5, 0));
    EXPECT_NEAR(AcGe::toDegrees(drawn[0].sweep), 60, 1e-9);
    EXPECT_NEAR(AcGe::toDegrees(drawn[1].sweep), 60, 1e-9);
    EXPECT_THAT(drawn[2], DrawsCircle(0, 1000, 0, 100));
    EXPECT_NEAR(AcGe::toDegrees(drawn[3].sweep), 180, 1e-6);
}

TEST_F(Clips, FaceIsClippedAndTheCutsAreNoEdges) {
    const DrawList drawn = clipped([](AcGiWorldDraw& draw) {
        draw.geometry().mesh(2, 2, Points{{0, 0, 0}, {10, 0, 0}, {0, 1000, 0}, {10, 1000, 0}});
    });

    ASSERT_THAT(drawn, SizeIs(1));
    EXPECT_TRUE(drawn[0].isSound());
    EXPECT_THAT(drawn[0].points, ElementsAre(IsAt(10, 900, 0), IsAt(10, 1000, 0), IsAt(0, 1000, 0),
                                             IsAt(0, 900, 0)));
    // Edge i runs from point i to the next. The last one, from (0, 900) back to (10, 900), came
    // from the cut and must not show as an outline.
    constexpr auto kVisible = AcGiEdgeData::kVisible;
    EXPECT_THAT(drawn[0].edgeVisibility,
                ElementsAre(kVisible, kVisible, kVisible, AcGiEdgeData::kHidden));
}

TEST_F(Clips, TextGoesByItsPosition) {
    const DrawList drawn = clipped([](AcGiWorldDraw& draw) {
        draw.geometry().text({0, 1090, 0}, kZ, kX, 500, 1, 0, "inside");
        draw.geometry().text({0, 890, 0}, kZ, kX, 500, 1, 0, "outside");
    });

    EXPECT_THAT(textsOf(drawn), ElementsAre("inside"));
}

TEST_F(Clips, PickingFindsWhatIsShownAlsoAfterTheyChange) {
    const AcDbObjectId aslant = add(new AcDbLine({0, 0, 0}, {2000, 2000, 0}));

    EXPECT_EQ(pickEntity(drawing, view, {1000, 0, 0}), aslant);
    EXPECT_TRUE(pickEntity(drawing, view, {1500, 0, 0}).isNull());

    view.backClip.reset();
    EXPECT_EQ(pickEntity(drawing, view, {1500, 0, 0}), aslant);
    // Puts the back plane at y = 800, nearer to the viewer than the front plane at 900, so no
    // point lies between them.
    view.backClip = 200;
    EXPECT_THAT(recordView(drawing, view), IsEmpty());
}

}  // namespace
