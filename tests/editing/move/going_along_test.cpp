// What the user has not selected, and goes along all the same.

#include "tests/editing/move/move_fixture.h"
#include "tests/support/product/requests.h"

using namespace network;

namespace {

using GoingAlong = MoveFixture;

// The selection holds only the outer ducts; the piece between the tees, and the tees themselves,
// have to follow from their neighbours.
TEST_F(GoingAlong, ADuctBetweenTwoThatMoveGoesWithThem) {
    const AcDbObjectId main = network::run({0, 0, 0}, {6000, 0, 0});
    const Tee second = tee(main, {3000, 0, 0}, {3000, -3000, 0}, spiro(200));
    // Cut into the piece before x = 3000, which leaves an unselected duct from 2000 to 3000
    // between the two tees.
    const Tee first = tee(second.before, {2000, 0, 0}, {2000, -3000, 0}, spiro(200));

    move({first.before, second.after}, "0,0,400");

    EXPECT_THAT(placeOf(first.fitting), IsAt(2000, 0, 400));
    EXPECT_THAT(placeOf(second.fitting), IsAt(3000, 0, 400));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(GoingAlong, ADuctBetweenTwoBendsGoesWithThem) {
    const Route zigzag = route({{0, 0, 0}, {2000, 0, 0}, {2000, 1000, 0}, {4000, 1000, 0}});

    move({zigzag.runs[0], zigzag.runs[2]}, "0,0,900");
    EXPECT_THAT(placeOf(zigzag.joints[0]), IsAt(2000, 0, 900));
    EXPECT_THAT(placeOf(zigzag.joints[1]), IsAt(2000, 1000, 900));

    // Starts from the height of 900 that the first move left, so 900 - 2900 gives -2000.
    move(zigzag.joints, "0,0,-2900");
    EXPECT_THAT(placeOf(zigzag.joints[1]), IsAt(2000, 1000, -2000));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(GoingAlong, ADuctWithACollarDoesNotGoAlong) {
    const Route zigzag = route({{0, 0, 0}, {2000, 0, 0}, {2000, 3000, 0}, {4000, 3000, 0}});
    collar(zigzag.runs[1], network::run({2000, 1500, 0}, {3000, 1500, 0}, spiro(125)));

    // The middle duct would have to rise with its neighbours, but the branch on its collar is not
    // selected, so the move is refused.
    EXPECT_THAT(refusedMove({zigzag.runs[0], zigzag.runs[2]}, "0,0,400"),
                because(TextId::kCollarDoesNotMove));
}

TEST_F(GoingAlong, ADamperStaysAtTheDuctWithWhichItMoves) {
    const network::Line line = damperLine();

    move({line.before, line.component}, "250,0,0");

    EXPECT_THAT(placeOf(line.component), IsAt(1250, 0, 0));
    // The damper is 200 long, so with its middle at 1250 it ends at 1350, and the duct behind it
    // becomes 250 shorter.
    EXPECT_THAT(line.after, RunsBetween({1350, 0, 0}, {2000, 0, 0}));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(GoingAlong, ADamperOfARequestWithRoundedPlacesMovesWithItsDucts) {
    using namespace request;
    // Half of 297.763845 is 148.8819225, so the rounded middle lies a fraction of a millionth off
    // the axis of the duct.
    const AcGePoint3d middle(148.881923, 18.280402, 2500);
    const Handle run =
        create(duct(request::spiro(200), at({0, 0, 2500}), at({297.763845, 36.560803, 2500})));
    const AcDbObjectId component = request::idOf(create(damper(200, middle, run)));

    // The local handle `run` hides the fixture's method of that name, hence the qualifier.
    MoveFixture::run("MOVE ALL \"\" 0,0 1000,0");

    EXPECT_THAT(placeOf(component), IsAt(1148.881923, 18.280402, 2500));
}

}  // namespace
