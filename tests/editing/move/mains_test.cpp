// A main stays where it is when its branches are moved, unless something takes it along.

#include "pathway/runs_to_ports.h"
#include "platform/host/geometry/line.h"
#include "tests/editing/move/move_fixture.h"

using namespace network;

namespace {

using Move = MoveFixture;

/// A main along X with level branches of 3000 at 3000 and 5000.
class Mains : public MoveFixture {
protected:
    // Must stay declared before `near`, whose initialiser cuts `far.before`: members are
    // initialised in the order of their declaration. Together the two tees split the main into
    // pieces from 0 to 3000, 3000 to 5000 and 5000 to 8000.
    Tee far = tee(network::run({0, 0, 0}, {8000, 0, 0}), {5000, 0, 0}, {5000, 3000, 0}, spiro(160));
    Tee near = tee(far.before, {3000, 0, 0}, {3000, 3000, 0}, spiro(160));
};

TEST_F(Mains, StayWhenTwoBranchesAreMoved) {
    // The part of an offset along X slides the tees on the main; the part along Y only makes the
    // branches longer or shorter. With "-1500,900" the near tee goes to x = 1500 and the free end
    // of its branch to (1500, 3900).
    const struct {
        std::string offset;
        AcGeVector3d move;
    } moves[] = {{"0,200", {0, 200, 0}},
                 {"0,-200", {0, -200, 0}},
                 {"500,0.5", {500, 0.5, 0}},
                 {"-1500,900", {-1500, 900, 0}}};
    // Selecting the tees as well as the branches must make no difference: the main still holds
    // them at y = 0.
    for (const Ids& ids :
         {Ids{near.branch, far.branch}, Ids{near.branch, near.fitting, far.fitting, far.branch}}) {
        for (const auto& [offset, move] : moves) {
            SCOPED_TRACE(offset);
            // The structured binding `move` hides the fixture's method, so the call has to be
            // qualified.
            MoveFixture::move(ids, offset);

            EXPECT_THAT(placeOf(near.fitting), IsAt(3000 + move.x, 0, 0));
            EXPECT_THAT(placeOf(far.fitting), IsAt(5000 + move.x, 0, 0));
            const AcGePoint3d end = AcGePoint3d(3000, 3000, 0) + move;
            EXPECT_THAT(endNear(near.branch, end), IsAt(end.x, end.y, end.z));
            EXPECT_THAT(workingDrawing(), IsSoundNetwork());
            // Each offset is measured from the drawn places, so the move is undone before the next
            // one.
            run("U");
        }
    }
}

TEST_F(Mains, StayWhenOnlyTheirTeesAreMoved) {
    move({near.fitting, far.fitting}, "500,200");

    // Only the distance from the axis of the main is checked here; where the tees end up along X
    // is left open.
    EXPECT_NEAR(placeOf(near.fitting).y, 0, 1e-6);
    EXPECT_NEAR(placeOf(far.fitting).y, 0, 1e-6);
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Mains, StayAlsoWhenAPackageFollowsTheBranch) {
    // The outlet is not selected. It follows because the branch is a part of its package and the
    // package moves as a whole, which brings its port from y = 3000 to 2600.
    const AcDbObjectId outlet = terminalOn(near.branch, {3000, 3000, 0});
    openForWrite<ZIRNPathwayObject>(outlet)->setPackageParts({near.branch});
    openForWrite<ZIRNPathwayObject>(outlet)->setPackageBehaviour(PackageBehaviour::kMoveAll);

    move({near.branch}, "0,-400");

    EXPECT_THAT(portOf(outlet), IsAt(3000, 2600, 0));
    EXPECT_THAT(placeOf(near.fitting), IsAt(3000, 0, 0));
}

TEST_F(Mains, GoUpWithABranchButNotAside) {
    // A level branch can take up the -500 in its own length, but not the 300 in height, so the tee
    // rises with it while keeping y = 0.
    move({near.branch}, "0,-500,300");
    EXPECT_THAT(placeOf(near.fitting), IsAt(3000, 0, 300));

    // The free end stands at y = 2500 after the first move; another -3500 would put it at -1000,
    // on the wrong side of the main.
    EXPECT_THAT(refusedMove({near.branch}, "0,-3500,300"), because(TextId::kTooCloseToWrongEnd));
}

TEST_F(Mains, GoDownWithBranchesInAnyOrder) {
    // One branch drops at 45 degrees and the other is level, so they answer a vertical move
    // differently. The level one cannot stay connected unless its tee goes down by the full 2000,
    // whichever of the two is selected first.
    const Tee aslant = tee(near.before, {1500, 0, 0}, {1500, -1000, -1000}, spiro(160));
    const Tee level = tee(far.after, {7000, 0, 0}, {7000, 600, 0}, spiro(160));

    for (const Ids& branches : {Ids{aslant.branch, level.branch}, {level.branch, aslant.branch}}) {
        move(branches, "0,0,-2000");
        EXPECT_THAT(placeOf(level.fitting), IsAt(7000, 0, -2000));
        run("U");
    }
}

TEST_F(Mains, AreStillOneWhereAPieceWasMovedAside) {
    const AcGePoint3d nearPlace(3000, 0, 0);
    // Expected places of both tees after each move, starting from the kinked main that the first
    // move below leaves. Sliding `far.branch` by 300 gives (5300, 500): the tee follows the level
    // outer piece, not the leaning one between the tees.
    const struct {
        Ids moved;
        std::string offset;
        AcGePoint3d near;
        AcGePoint3d far;
    } moves[] = {{{far.after}, "0,200", nearPlace, {5000, 700, 0}},
                 {{far.after}, "0,-500", nearPlace, {5000, 0, 0}},
                 {{far.branch}, "300,0", nearPlace, {5300, 500, 0}},
                 {{near.branch, far.branch}, "-300,200", {2700, 0, 0}, {4700, 500, 0}}};
    // Puts the far tee at (5000, 500), so that the piece between the tees leans from y = 0 to y =
    // 500. The U in the loop takes back only the move from the table, and this kink remains for
    // every row.
    move({far.after}, "0,500");
    for (const auto& [moved, offset, nearTee, farTee] : moves) {
        SCOPED_TRACE(offset);
        move(moved, offset);

        EXPECT_THAT(placeOf(near.fitting), IsAt(nearTee.x, nearTee.y, 0));
        EXPECT_THAT(placeOf(far.fitting), IsAt(farTee.x, farTee.y, 0));
        EXPECT_THAT(workingDrawing(), IsSoundNetwork());
        run("U");
    }
    // The far tee keeps to its piece at y = 500, and 2900 towards it leaves the branch no room.
    EXPECT_THAT(refusedMove({far.branch}, "0,-2900"), because(TextId::kTooCloseToWrongEnd));
}

TEST_F(Mains, KeepLevelPiecesAndOtherBranchesStraightBesideAKink) {
    // Lifts the near tee to 300, so the middle piece slopes down to the far tee. The far tee must
    // then slide along its level outer piece; on the sloping one it would change height.
    move({near.before}, "0,0,300");
    move({far.branch}, "500,0");
    EXPECT_THAT(placeOf(far.fitting), IsAt(5500, 0, 0));
    // Takes back both moves, so that the second half starts from a straight main.
    run("U U");

    move({near.before}, "0,300");
    // Both outer pieces are pushed along their own axis. Had the tees followed, they would stand
    // at x = 3200 and 5200 and their branches would no longer be where they were drawn.
    move({near.before, far.after}, "200,0");
    EXPECT_THAT(placeOf(near.fitting), IsAt(3000, 300, 0));
    EXPECT_THAT(placeOf(far.fitting), IsAt(5000, 0, 0));
}

TEST_F(Mains, GoAlongWithTheirOuterPieces) {
    const Tee last = tee(far.after, {7000, 0, 0}, {7000, 3000, 0}, spiro(160));

    // The two pieces between the tees are not selected. The offset is larger than the branch
    // length of 3000, so a main that stayed would lie beyond the branches' free ends; with its
    // outer pieces selected it has to come along.
    move({near.before, near.branch, far.branch, last.branch, last.after}, "0,-3500");

    EXPECT_THAT(placeOf(near.fitting), IsAt(3000, -3500, 0));
    EXPECT_THAT(placeOf(far.fitting), IsAt(5000, -3500, 0));
    EXPECT_THAT(placeOf(last.fitting), IsAt(7000, -3500, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, MainGoesAlongWithTheRiserAndTheDropAtItsEnds) {
    const Route main = route({{0, 0, 2000}, {0, 0, 0}, {8000, 0, 0}, {8000, 0, -1500}});
    const Tee far = tee(main.runs[1], {5000, 0, 0}, {5000, 3000, 0}, spiro(160));
    const Tee near = tee(far.before, {3000, 0, 0}, {3000, 3000, 0}, spiro(160));

    // The riser and the drop are vertical and cannot take up a sideways move in their length, so
    // the main between them has to shift by 200, although it is not selected itself.
    move({main.runs[0], near.branch, far.branch, main.runs[2]}, "0,200");

    EXPECT_THAT(placeOf(main.joints[0]), IsAt(0, 200, 0));
    EXPECT_THAT(placeOf(near.fitting), IsAt(3000, 200, 0));
    EXPECT_THAT(placeOf(far.fitting), IsAt(5000, 200, 0));
    EXPECT_THAT(placeOf(main.joints[1]), IsAt(8000, 200, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, MainThatEndsInABendStaysWithItsBranches) {
    const Route main = route({{0, 0, 0}, {9000, 0, 0}, {9000, 2500, 0}}, spiro(160));
    const AcDbObjectId outlet = terminalOn(main.runs[1], {9000, 2500, 0});
    const Tee side = tee(main.runs[0], {7000, 0, 0}, {7000, 2500, 0}, spiro(125));

    // Unlike a riser, the last leg runs along Y and can take up the sideways 200 by growing
    // longer. The main therefore stays at y = 0 and only the 200 along X moves the tee and the
    // bend.
    move({side.branch, main.runs[1], outlet}, "200,200");

    EXPECT_THAT(placeOf(side.fitting), IsAt(7200, 0, 0));
    EXPECT_THAT(placeOf(main.joints[0]), IsAt(9200, 0, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, AslantBranchSlidesAlongThePieceThatItLeavesAtHalfARightAngle) {
    const Tee aslant =
        tee(network::run({0, 0, 0}, {8000, 0, 0}), {5000, 0, 0}, {3000, 2000, 0}, spiro(160));

    // The branch lies on the line x + y = 5000, which meets the raised piece y = 300 at x = 4700.
    // Moving the branch by 200 afterwards shifts that line to x + y = 5200, and the tee to 4900.
    move({aslant.after}, "0,300");
    EXPECT_THAT(placeOf(aslant.fitting), IsAt(4700, 300, 0));
    move({aslant.branch}, "200,0");
    EXPECT_THAT(placeOf(aslant.fitting), IsAt(4900, 300, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, BranchOfACrossLeavesTheOppositeOneAlone) {
    const AcGePoint3d centre(3000, 0, 0);
    Ids arms;
    for (const AcGePoint3d& end :
         {AcGePoint3d(0, 0, 0), {8000, 0, 0}, {3000, 3000, 0}, {3000, -3000, 0}}) {
        arms.push_back(network::run(centre, end));
    }
    joint(centre, arms);
    const network::Line damped = insert(damper({3000, -700, 0}, spiro(250)), arms[3]);
    // The move runs along the common axis of both branches, so a cross that followed it would show
    // up as a shift of this end.
    const AcGePoint3d seat = endNear(damped.before, centre);

    move({arms[2]}, "0,-500");

    EXPECT_THAT(endNear(arms[2], {3000, 3000, 0}), IsAt(3000, 2500, 0));
    EXPECT_TRUE(endNear(damped.before, centre) == seat);
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, AslantBranchOfACrossStaysStraight) {
    const AcGePoint3d centre(3000, 0, 0);
    Ids arms;
    // The last two arms lie on one line, y = x - 3000, through the centre. Lowered by 300 it
    // becomes y = x - 3300, which crosses the main at x = 3300.
    for (const AcGePoint3d& end :
         {AcGePoint3d(0, 0, 0), {8000, 0, 0}, {5000, 2000, 0}, {1000, -2000, 0}}) {
        arms.push_back(network::run(centre, end));
    }
    const AcDbObjectId cross = joint(centre, arms);

    move({arms[2]}, "0,-300");

    EXPECT_THAT(placeOf(cross), IsAt(3300, 0, 0));
    EXPECT_THAT(endNear(arms[2], {5000, 2000, 0}), IsAt(5000, 1700, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, BendOfTheOppositeBranchIsFittedAgainWhenACrossGoesAlong) {
    const AcGePoint3d centre(4000, 0, 0);
    const Route opposite = route({centre, {5000, -1000, 0}, {5000, -3000, 0}});
    const AcDbObjectId branch = network::run(centre, {5000, 1000, 0});
    joint(centre, {network::run({0, 0, 0}, centre), network::run(centre, {8000, 0, 0}), branch,
                   opposite.runs[0]});

    // Kept at 45 degrees, the branch would meet the main at x = 2500 instead of 4000. The opposite
    // duct then leans differently towards its bend, which has to be fitted to the new angle.
    move({branch}, "0,1500");

    const auto leaning = openForRead<ZIRNPathwaySegment>(opposite.runs[0]);
    const auto bend = openForRead<ZIRNPathwayObject>(opposite.joints[0]);
    // Parallel vectors may point in opposite directions, so it does not matter which way the duct
    // was drawn.
    EXPECT_TRUE(portOfRun(*bend, *leaning)->direction.isParallelTo(leaning->getXDirection()));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, AslantBranchesGoAlongTheirMainInAnyOrder) {
    const auto branch = [](AcDbObjectId main, double x) {
        return tee(main, {x, 0, 0}, {x + 2000, 2000, 0}, spiro(160));
    };
    const Tee far = branch(network::run({0, 0, 0}, {14000, 0, 0}), 5000);
    const Tee near = branch(far.before, 4000);

    for (const auto& branches : {Ids{near.branch, far.branch}, Ids{far.branch, near.branch}}) {
        // The tees are only 1000 apart and slide by 1500, so each way brings one of them past the
        // other's old place: with -1500 the near tee goes from 4000 to 5500, beyond 5000. Handling
        // them one after the other must not depend on the order of selection.
        for (const double way : {-1500, 1500}) {
            move(branches, formatText("0,%g", way));

            EXPECT_THAT(placeOf(near.fitting), IsAt(4000 - way, 0, 0));
            EXPECT_THAT(placeOf(far.fitting), IsAt(5000 - way, 0, 0));
            EXPECT_THAT(workingDrawing(), IsSoundNetwork());
            run("U");
        }
    }
}

TEST_F(Move, AslantBranchIsMirroredWithItsTee) {
    const Tee aslant =
        tee(network::run({0, 0, 0}, {9000, 0, 0}), {4000, 0, 0}, {6000, 2000, 0}, spiro(160));

    // Each row has the mirror line and the x at which the mirrored branch meets the main. About x
    // = 3500 the foot at 4000 lands on 3000. The slightly turned line puts it at about (3009.90,
    // 99.01), and following the mirrored branch down to y = 0 gives 3075.63.
    const std::pair<std::string, double> mirrors[] = {{"3500,0 3500,100", 3000},
                                                      {"3500,0 3510,100", 3075.63}};

    for (const auto& [line, meeting] : mirrors) {
        run("MIRROR" + selection({aslant.branch, aslant.fitting}) + line + " Yes");

        EXPECT_NEAR(placeOf(aslant.fitting).x, meeting, 0.01);
        EXPECT_NEAR(placeOf(aslant.fitting).y, 0, 1e-6);
        EXPECT_THAT(workingDrawing(), IsSoundNetwork());
        run("U");
    }
}

TEST_F(Move, ForkGoesAlongWithTwoOfItsArmsOnly) {
    const AcGePoint3d centre(3000, 0, 0);
    // The arms are 120 degrees apart. One moved arm can still meet the resting axis y = 0, but two
    // arms shifted alike meet each other at y = 200 and take the fork there.
    const Ids arms{network::run(centre, {0, 0, 0}), network::run(centre, {4000, 1732, 0}),
                   network::run(centre, {4000, -1732, 0})};
    const AcDbObjectId fork = joint(centre, arms);

    move({arms[1]}, "0,200");
    EXPECT_NEAR(placeOf(fork).y, 0, 1e-6);
    run("U");

    move({arms[1], arms[2]}, "0,200");
    EXPECT_NEAR(placeOf(fork).y, 200, 1e-6);
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, SlopingMainStaysUnderLevelMoves) {
    // The main falls by 1 in 50, so a tee that slides 500 along it must also sink by 10, even
    // though the move itself is level.
    const auto onMain = [](double x) { return AcGePoint3d(x, 0, -x / 50); };
    const auto branch = [&](AcDbObjectId main, double x) {
        return tee(main, onMain(x), onMain(x) + AcGeVector3d(0, 3000, 0), spiro(160));
    };
    const Tee far = branch(network::run(onMain(0), onMain(8000)), 5000);
    const Tee near = branch(far.before, 3000);

    move({near.branch, far.branch}, "500,200");

    const AcGeLine3d axis(onMain(0), onMain(8000));
    for (const Tee& each : {near, far}) {
        EXPECT_LT(axis.distanceTo(placeOf(each.fitting)), 1e-6);
    }
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, LevelMovesLiftNoDrain) {
    // The second main falls by 1.0 % before the tee, and by 1.1 % behind it.
    for (const double end : {-200, -204}) {
        const Tee drain = tee(network::run({8000, 0, -120}, {0, 0, -200}, spiro(125)),
                              {4000, 0, -160}, {5500, 1500, -118}, spiro(100));
        openForWrite<ZIRNPathwaySegment>(drain.after)->setEndPoint({0, 0, end});

        // The level branch offset makes the tee slide from x = 4000 to 4400, where a fall of 1 %
        // is 4 in height. The way back must undo that height too, also where the two pieces of the
        // main differ in slope.
        move({drain.branch}, "-600,-1000");
        move({drain.branch}, "600,1000");

        EXPECT_NEAR(placeOf(drain.fitting).z, -160, 0.1) << end;
        // The next pass draws its drain in the same place, so the drawing is emptied first.
        run("ERASE All \"\"");
    }
}

TEST_F(Move, MainStaysStraightWhenABranchIsMovedDownAlongIt) {
    const AcGePoint3d start(0, 0, 0);
    const AcGePoint3d end(8000, 0, -640);
    const Tee steep = tee(network::run(start, end), {4000, 0, -320}, {4000, 3000, -80}, spiro(160));

    // The main falls by 8 %, so 500 along it is exactly the -40 of the offset; the tee can follow
    // without putting a kink in the main.
    move({steep.branch}, "500,300,-40");

    EXPECT_LT(AcGeLine3d(start, end).distanceTo(placeOf(steep.fitting)), 1e-6);
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

}  // namespace
