// Fittings, runs, dampers and devices follow what is moved.

#include <random>

#include "drawing/text/text_conversion.h"
#include "editing/repair/part_editing.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/database/entities/line.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/duc/message_centre.h"
#include "project/vyl_glob.h"
#include "tests/editing/move/move_fixture.h"

using namespace network;

namespace {

using Move = MoveFixture;

// The corner is one duct along X (a) and one along Y (b), joined by a bend at (2000, 0, 0). The
// bend's leg is 250 long, so moving a by 100 in Y puts the bend at y 100 and the near end of b at
// 100 + 250 = 350, while its far end stays at 2000.
TEST_F(Move, DuctTakesBendCapAndLabelAlongAndOneUndoTakesAllBack) {
    const Corner corner;
    const AcDbObjectId label = labelOn(corner.a, {500, 0, 0});
    const Bytes before = filedEntities();

    move({corner.a}, "0,100,0");

    EXPECT_THAT(placeOf(corner.bend), IsAt(2000, 100, 0));
    EXPECT_THAT(corner.b, RunsBetween({2000, 350, 0}, {2000, 2000, 0}));
    EXPECT_THAT(placeOf(corner.capOfA), IsAt(0, 100, 0));
    EXPECT_THAT(openForRead<ZIRNDimLine>(label)->position(), IsAt(500, -400, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());

    run("U");
    EXPECT_TRUE(filedEntities() == before);

    move({corner.a}, "0,100,0");
    // The handle is kept because an object id holds for one session, while a handle is stored with
    // the drawing. After the restart idOf(b) finds the same duct again.
    const AcDbHandle b = corner.b.handle();
    saveAndRestart();
    EXPECT_THAT(idOf(b), RunsBetween({2000, 350, 0}, {2000, 2000, 0}));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, NeighbourThatWouldBeTooShortRefusesAndIsMarkedWhereItLies) {
    const Corner corner;

    // With the bend at y 1700, b would start at 1950 and keep 50 of its length. The mark is
    // expected at 1125, halfway between 250 and 2000, so it shows b as it lies and not as the move
    // would have left it.
    EXPECT_THAT(refusedMove({corner.a}, "0,1700,0"), because(TextId::kRunTurnedOrTooShort));
    EXPECT_EQ(warn_at(1)->messageId, 35877);
    EXPECT_THAT(*warn_at(1)->position, IsAt(2000, 1125, 0));
    // Here the bend would pass the far end of b at y 2000, so the run would point the other way
    // instead of merely being short. Both cases give the same reason.
    EXPECT_THAT(refusedMove({corner.a}, "0,3000,0"), because(TextId::kRunTurnedOrTooShort));
}

TEST_F(Move, WhatMustFollowAndIsLockedRefuses) {
    const Corner corner;
    const AcDbObjectId label = labelOn(corner.a, {500, 0, 0});
    for (const AcDbObjectId locked : {corner.bend, corner.b, label}) {
        lock(locked);
        // Boxes shown earlier are cleared first, so that the check after the move sees one box and
        // knows it came from this refusal.
        takeBoxes();
        EXPECT_THAT(refusedMove({corner.a}, "0,100,0"), because(TextId::kCannotChangeObject));
        EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("locked layer")));
        // Unlocking before the next round keeps one lock in force at a time. Otherwise a later
        // refusal could come from the layer locked in an earlier round.
        run("LAYER Unlock " + layerFor(locked) + " \"\"");
    }
}

TEST_F(Move, LockedPartThatNeedNotFollowIsNoObstacle) {
    const Corner corner;
    // This cap sits on the far end of b, which keeps its place when a moves sideways, so its lock
    // has nothing to forbid.
    lock(corner.capOfB);

    move({corner.a}, "0,100,0");

    EXPECT_THAT(corner.b, RunsBetween({2000, 350, 0}, {2000, 2000, 0}));
}

TEST_F(Move, WhatIsLockedOnATerminalThatStaysIsNoObstacle) {
    const Route corner = route({{0, 0, 0}, {2000, 0, 0}, {2000, 2000, 0}}, spiro(160));
    lock(network::accessory(terminalOn(corner.runs[1], {2000, 2000, 0}), {2000, 2100, 0}));

    move({corner.runs[0]}, "0,100,0");

    // The near end lies at 260 because the bend moved to y 100 and its leg is 160 for this smaller
    // duct. The locked accessory hangs on the terminal at the other end, which stays.
    EXPECT_THAT(corner.runs[1], RunsBetween({2000, 260, 0}, {2000, 2000, 0}));
}

TEST_F(Move, BendMovedAloneReturnsToWhereItsRunsMeet) {
    const Corner corner;

    move({corner.bend}, "100,-50,0");

    // The offset is dropped entirely: a lies on y = 0 and b on x = 2000, and with neither of them
    // moved their axes still cross at (2000, 0, 0).
    EXPECT_THAT(placeOf(corner.bend), IsAt(2000, 0, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, CapSlidesAlongItsRunButDoesNotLeaveIt) {
    const Corner corner;

    // A sideways offset of 2 is already too much for a cap. Along the axis it may go outwards, and
    // then the duct grows to meet it, here to x -300.
    EXPECT_THAT(refusedMove({corner.capOfA}, "0,2,0"), because(TextId::kOffItsRun));
    move({corner.capOfA}, "-300,0,0");

    EXPECT_THAT(corner.a, RunsBetween({-300, 0, 0}, {1750, 0, 0}));
}

TEST_F(Move, BranchTakesItsTeeAlongTheMain) {
    const Tee branch =
        tee(network::run({0, 0, 0}, {4000, 0, 0}), {2000, 0, 0}, {2000, 0, 1500}, spiro(160));

    move({branch.branch}, "300,0,0");

    // The branch stands upright on a main along X, so an offset along X is one the tee can follow.
    // It slides from 2000 to 2300, and the two halves of the main take up the difference.
    EXPECT_THAT(placeOf(branch.fitting), IsAt(2300, 0, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, BranchDoesNotPassItsMain) {
    const Tee branch =
        tee(network::run({0, 0, 0}, {8000, 0, 0}), {3000, 0, 0}, {3000, 3000, 0}, spiro(160));
    cap(branch.before, {0, 0, 0});
    cap(branch.after, {8000, 0, 0});
    cap(branch.branch, {3000, 3000, 0});

    // The free end of the branch starts at y 3000. An offset of -2800 leaves it at 200 and passes,
    // -2850 leaves it at 150 and is refused, and -3500 would carry it to -500, across the main.
    // The last case also shifts the branch along the main, which the tee can follow.
    const struct {
        std::string offset;
        bool isDone;
    } moves[] = {{"0,-2800", true}, {"0,-2850", false}, {"0,-3500", false}, {"500,-2000", true}};
    for (const auto& [offset, isDone] : moves) {
        SCOPED_TRACE(offset);
        if (!isDone) {
            // Selecting the tee together with its branch must not get round the limit, since the
            // main itself is not selected and stays.
            for (const Ids& ids : {Ids{branch.branch}, Ids{branch.branch, branch.fitting}}) {
                EXPECT_THAT(refusedMove(ids, offset), because(TextId::kTooCloseToWrongEnd));
            }
            continue;
        }
        const AcGePoint3d end = endNear(branch.branch, {3000, 3000, 0});
        move({branch.branch}, offset);
        // The end is compared with its place before the move, so a move that is accepted but does
        // nothing fails too.
        EXPECT_FALSE(endNear(branch.branch, end) == end);
        EXPECT_NEAR(placeOf(branch.fitting).y, 0, 1e-6);
        EXPECT_THAT(workingDrawing(), IsSoundNetwork());
        // Each accepted move is undone, because the offsets in the table are all meant from the
        // same starting position.
        run("U");
    }
}

TEST_F(Move, OppositeBranchesDoNotPassTheirMain) {
    const AcGePoint3d centre(3000, 0, 0);
    Ids arms;
    for (const AcGePoint3d& end :
         {AcGePoint3d(0, 0, 0), {8000, 0, 0}, {3000, 3000, 0}, {3000, -3000, 0}}) {
        arms.push_back(network::run(centre, end));
    }
    const AcDbObjectId cross = joint(centre, arms);

    // The upper arm ends at y 3000, so -3500 would bring that end to -500, through the main. With
    // -500 it ends at 2500, and the cross stays because the main holds it. Once all four arms are
    // moved, the main goes along and the same -3500 is allowed.
    EXPECT_THAT(refusedMove({arms[2], arms[3]}, "0,-3500"), because(TextId::kTooCloseToWrongEnd));
    move({arms[2], arms[3]}, "0,-500");
    EXPECT_THAT(placeOf(cross), IsAt(3000, 0, 0));
    move(arms, "0,-3500");
    EXPECT_THAT(placeOf(cross), IsAt(3000, -3500, 0));
}

TEST_F(Move, AslantBranchTakesItsTeeNoFurtherThanTheNextOne) {
    const Tee next =
        tee(network::run({0, 0, 0}, {6000, 0, 0}), {3700, 0, 0}, {3700, 0, 1500}, spiro(160));
    const Tee aslant = tee(next.before, {3000, 0, 0}, {4500, 1500, 0}, spiro(160));

    // The branch leaves the main at 45 degrees, so lowering it by some distance shifts its
    // crossing with the main by as much along X. With 900 the tee would land at 3900, beyond the
    // next tee at 3700; with 300 it lands at 3300.
    EXPECT_THAT(refusedMove({aslant.branch}, "0,-900"), because(TextId::kTooCloseToWrongEnd));
    move({aslant.branch}, "0,-300");

    EXPECT_THAT(placeOf(aslant.fitting), IsAt(3300, 0, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, RiserMovesInThePlaneOfItsBendsOnly) {
    const Route steps = route({{0, 0, 0}, {2000, 0, 0}, {2000, 0, 2000}, {4000, 0, 2000}});

    // Both bends of the riser lie in the XZ plane. A shift in Y would take the riser out of that
    // plane and twist them.
    EXPECT_THAT(refusedMove({steps.runs[1]}, "0,100,0"), because(TextId::kBendTwisted));
    move({steps.runs[1]}, "300,0,0");

    // The riser now stands at x 2300. With legs of 250 the lower run ends at 2050 and the upper
    // one begins at 2550.
    EXPECT_THAT(steps.runs[0], RunsBetween({0, 0, 0}, {2050, 0, 0}));
    EXPECT_THAT(steps.runs[2], RunsBetween({2550, 0, 2000}, {4000, 0, 2000}));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, RunSwingsInThePlaneOfItsBendOnly) {
    const Corner corner;

    // The window catches the free end of a, so the duct turns about its bend. Any height in the
    // offset tilts it out of the XY plane in which b lies; with 300 in Y alone the bend merely
    // gets another angle.
    EXPECT_THAT(refused([] { stretch("-200,-200 200,200", "0,300,300"); }),
                because(TextId::kBendTwisted));
    stretch("-200,-200 200,200", "0,300,0");

    EXPECT_THAT(endNear(corner.a, {0, 0, 0}), IsAt(0, 300, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, CollarsAndLockedTypesAndTouchingFittingsRefuse) {
    const AcDbObjectId main = network::run({0, 5000, 0}, {4000, 5000, 0});
    // The branch starts 125 off the axis of the main, at its surface, where the collar sits.
    const AcDbObjectId branch = network::run({2000, 5125, 0}, {2000, 7000, 0}, spiro(160));
    const AcDbObjectId seated = collar(main, branch);
    // The last selection holds the main, the branch and the collar together, so even moving the
    // whole group is refused.
    for (const Ids& moved : {Ids{main}, Ids{branch}, Ids{main, branch, seated}}) {
        EXPECT_THAT(refusedMove(moved, "100,0,0"), because(TextId::kCollarDoesNotMove));
    }

    const Corner corner;
    openForWrite<ZIRNPathwayConnector>(corner.bend)->setTypeLocked(true);
    EXPECT_THAT(refusedMove({corner.a}, "0,100,0"), because(TextId::kFittingNeedsNeighbours));
    // A bend with a locked type refuses when one neighbour moves without the other. Moving the
    // whole corner keeps its angle and legs as they are, so the lock does not matter.
    move(corner.all(), "0,100,0");
    EXPECT_THAT(placeOf(corner.bend), IsAt(2000, 100, 0));

    // The corner now lies at y 100, so the connector is placed at the moved end of a. It is then
    // linked straight to the cap there, with no run between the two that could change its length.
    const AcDbObjectId touching = connector({0, 100, 0}, corner.a);
    openForWrite<ZIRNPathwayObject>(touching)->addConnection(corner.capOfA);
    EXPECT_THAT(refusedMove({touching}, "0,100,0"), because(TextId::kNoRunBetweenParts));
}

TEST_F(Move, SlantedNetworkIsMovedWholeByAnyOffset) {
    const AcGeVector3d along = AcGeVector3d(3, 2, 1).normal();
    const auto at = [&](double distance) { return AcGePoint3d(9e5, 7e5, 0) + along * distance; };
    const Line line = runWithDamper(at(0), at(3000), spiro(250));
    // The grilles are set 125 off the axis, which is the radius of this duct, so they sit on its
    // surface. The slanted direction and the large coordinates keep the test from passing on round
    // numbers alone.
    grille(line.after, at(1900) + along.perpVector() * 125);
    grille(line.after, at(2700) + along.perpVector() * 125);
    AcDbObjectId straightJoint;
    ASSERT_TRUE(insertTKnot(line.after, at(2300), straightJoint, sharedVylGlob()));
    const Ids all = partsOfClass(ZIRNPathwayObject::desc());

    // The fixed seed makes a failing round repeatable with the same standard library.
    std::mt19937 random(7);
    std::uniform_real_distribution<double> offsets(-3000, 3000);
    for (int round = 0; round < 25; ++round) {
        // The braces matter: they fix the order of the three draws as x, y, z, which parentheses
        // would leave open.
        const AcGeVector3d offset{offsets(random), offsets(random), offsets(random)};
        // The target is worked out afresh from the current place in each round, so the rounding of
        // the typed offset does not add up over 25 moves.
        const AcGePoint3d expected = placeOf(line.component) + offset;
        move(all, formatText("%.9f,%.9f,%.9f", offset.x, offset.y, offset.z));
        ASSERT_THAT(placeOf(line.component), IsAt(expected.x, expected.y, expected.z));
    }
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

// Dampers and valves.

TEST_F(Move, DuctIsNotSwungRoundToTheOtherSideOfItsDamper) {
    const Line line = runWithDamper({0, 0, 0}, {2400, 0, 0}, spiro(200));
    terminalOn(line.before, {0, 0, 0}, 160);
    const Ids allButTerminal{line.component, line.before, line.after};

    // The terminal's reduction takes up each step, and the duct swings a little further.
    for (int step = 0; step < 20; ++step) {
        move(allButTerminal, "-100,50,0");
        ASSERT_THAT(workingDrawing(), IsSoundNetwork()) << "step " << step;
    }
    // Twenty steps have added up to (-2000, 1000, 0). One more of the same size is refused, so the
    // limit depends on how far the duct has already swung and not on the single offset.
    EXPECT_THAT(refusedMove(allButTerminal, "-100,50,0"), because(TextId::kRunTurnedOrTooShort));
}

TEST_F(Move, DamperSlidesAlongItsRunsAsFarAsTheyHaveRoom) {
    const Line line = damperLine();
    // The damper sits at 1000 and reaches 100 to each side. Sideways parts of an offset are
    // dropped, and too long a slide is cut short instead of refused: at 1799.99 the run behind it
    // is still 100.01 long, and at 200.01 so is the one before it.
    const std::pair<const char*, double> cases[] = {
        {"300,0,0", 1300}, {"-300,40,70", 700}, {"2000,0,0", 1799.99}, {"-2000,0,0", 200.01}};
    for (const auto& [offset, x] : cases) {
        move({line.component}, offset);

        EXPECT_THAT(placeOf(line.component), IsAt(x, 0, 0)) << offset;
        EXPECT_THAT(line.before, RunsBetween({0, 0, 0}, {x - 100, 0, 0})) << offset;
        EXPECT_THAT(line.after, RunsBetween({x + 100, 0, 0}, {2000, 0, 0})) << offset;
        run("U");
    }
}

TEST_F(Move, DamperStopsBeforeAGrille) {
    const Line line = runWithDamper({0, 0, 0}, {4000, 0, 0}, spiro(250));
    const AcDbObjectId outlet = grille(line.after, {3000, 125, 0});
    const double size = openForRead<ZIRNPathwayDevice>(outlet)->getDuctSize().first;

    move({line.component}, "1500,0,0");

    // The stop depends on the grille's own size, so it is read from the part. With a size of 300,
    // for example, the damper would stop at 3000 - 300 - 200.01 = 2499.99.
    EXPECT_THAT(placeOf(line.component), IsAt(3000 - size - 200.01, 0, 0));
    EXPECT_THAT(portOf(outlet), IsAt(3000, 125, 0));
}

TEST_F(Move, DuctMovedOffADamperReachesItAgain) {
    const Line line = damperLine();

    EXPECT_THAT(refusedMove({line.before}, "0,6,0"), because(TextId::kOffItsRun));
    // The duct ends at 900, where the damper begins. Pushed by 300 it would end at 1200, beyond
    // the damper's other side at 1100. Pulled away by 300, its end is brought back to 900 and the
    // duct grows instead.
    EXPECT_THAT(refusedMove({line.before}, "300,0,0"), because(TextId::kObjectsInsideEachOther));

    move({line.before}, "-300,0,0");
    EXPECT_THAT(line.before, RunsBetween({-300, 0, 0}, {900, 0, 0}));
    EXPECT_THAT(placeOf(line.component), IsAt(1000, 0, 0));

    // An offset of 4 is small enough for the damper to come along sideways, while 6 was refused
    // above.
    move({line.before}, "0,4,0");
    EXPECT_THAT(placeOf(line.component), IsAt(1000, 4, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, DamperAcrossItsRunsRefuses) {
    const Line line = damperLine();
    openForWrite<ZIRNPart>(line.component)->setXDirection(AcGeVector3d::kYAxis);

    EXPECT_THAT(refusedMove({line.component}, "10,0,0"), because(TextId::kOffItsRun));
}

TEST_F(Move, AngleValveNeedsItsRunsAtARightAngle) {
    const AcDbObjectId angle = valve({0, 0, 0});
    openForWrite<ZIRNPart>(angle)->setShape(
        std::vector<std::int32_t>{ShapeCode::kRoundAngle, 0, 60});
    const Ids pipes{network::run({60, 0, 0}, {1000, 0, 0}, steelPipe(15)),
                    network::run({0, 0, 60}, {0, 0, 1000}, steelPipe(15))};
    for (const AcDbObjectId pipe : pipes) {
        // The links are made by hand and in both directions, so that pipe and valve each know the
        // other.
        openForWrite<ZIRNPathwayObject>(pipe)->addConnection(angle);
        openForWrite<ZIRNPathwayObject>(angle)->addConnection(pipe);
    }

    move({pipes[0]}, "200,0,0");
    EXPECT_THAT(pipes[0], RunsBetween({60, 0, 0}, {1200, 0, 0}));

    // Shifting the upper end by 100 over a height of 940 tilts this pipe by about 6 degrees, so
    // the pipes no longer meet the valve at a right angle.
    openForWrite<ZIRNPathwaySegment>(pipes[1])->setEndPoint({100, 0, 1000});
    EXPECT_THAT(refusedMove({pipes[0]}, "200,0,0"), because(TextId::kNoRightAngleAtValve));
}

// Devices, boxes and flow nodes.

class MoveTerminal : public MoveFixture {
protected:
    // Members are initialised in the order they are declared, and the cap and the outlet need the
    // duct's id, so the duct must stay first. All three are built before SetUp() runs.
    AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0}, spiro(160));
    AcDbObjectId plug = cap(duct, {0, 0, 0});
    AcDbObjectId outlet = terminalOn(duct, {2000, 0, 0});
};

TEST_F(MoveTerminal, DuctAndLabelFollowAlongTheAxis) {
    const AcDbObjectId label = labelOn(outlet, {2400, 0, 0});

    move({outlet}, "300,0,0");

    EXPECT_THAT(duct, RunsBetween({0, 0, 0}, {2300, 0, 0}));
    EXPECT_THAT(attachPoint(label, outlet), IsAt(2700, 0, 0));
}

TEST_F(MoveTerminal, ReturnsToTheAxisFromNearbyOnly) {
    EXPECT_THAT(refusedMove({outlet}, "0,10,0"), because(TextId::kOffItsRun));

    // The small sideways offset is taken back, not passed on to the duct: the outlet is again at
    // 2400 on the axis. At 10 it is refused.
    move({outlet}, "0,4,0");

    EXPECT_THAT(placeOf(outlet), IsAt(2400, 0, 0));
}

TEST_F(MoveTerminal, RefusalTellsWhatStandsAndWhereTheReasonIs) {
    run("LINE 0,0 1000,0 \"\"");
    const AcDbObjectId line = modelSpaceEntities().last();

    // The selection mixes a plain line with an outlet. The outlet cannot go 500 sideways, so the
    // parts stay, yet the line keeps its move, and the printed text has to say so.
    const std::string printed = run("MOVE" + selection({line, outlet}) + "0,0,0 0,500,0");

    EXPECT_THAT(printed, HasSubstr("Korvex's parts are as they were; MOVE stands for everything "
                                   "else, also for voids. If there is nothing else, U takes back "
                                   "the command before.\nZIRNWRN tells why."));
    EXPECT_THAT(duct, RunsBetween({0, 0, 0}, {2000, 0, 0}));
    EXPECT_THAT(openForRead<AcDbLine>(line)->startPoint(), IsAt(0, 500, 0));
}

TEST_F(MoveTerminal, StaysWhenItsDuctIsPushedIntoIt) {
    // The outlet holds the duct's end at 2000. A push of 1500 would leave 500 of the duct and is
    // refused; 1200 leaves 800 and passes.
    EXPECT_THAT(refusedMove({duct}, "1500,0,0"), because(TextId::kTooCloseToWrongEnd));
    EXPECT_THAT(wideToAstr(MsgCenter::messages().back().text),
                HasSubstr("too close to wrong end of duct/pipe"));

    move({duct}, "1200,0,0");

    EXPECT_THAT(duct, RunsBetween({1200, 0, 0}, {2000, 0, 0}));
    EXPECT_THAT(placeOf(outlet), IsAt(2400, 0, 0));
}

TEST_F(MoveTerminal, TurnsWithItsDuct) {
    stretch("-200,-200 200,200", "0,0,500");

    EXPECT_THAT(portOf(outlet), IsAt(2000, 0, 0));
    // The duct now falls 500 over 2000, so its direction is (4, 0, -1) divided by the root of 17.
    // The outlet's position lies 400 beyond its port along that direction, which gives 1600 and
    // -400 over the root.
    EXPECT_THAT(placeOf(outlet), IsAt(2000 + 1600 / std::sqrt(17.0), 0, -400 / std::sqrt(17.0)));
}

TEST_F(Move, TerminalWithAReductionFetchesItsDuct) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0}, spiro(200));
    const AcDbObjectId outlet = terminalOn(duct, {2000, 0, 0}, 160);

    EXPECT_THAT(refusedMove({outlet}, "0,201,0"), because(TextId::kOffItsRun));
    move({duct}, "-300,0,0");

    EXPECT_THAT(placeOf(outlet), IsAt(2400, 0, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, TerminalGetsItsReductionOnceTheDuctHasRoomForIt) {
    // This duct is just 50 long and ends at the outlet's port, 400 before its position. The outlet
    // is smaller than the duct, 100 against 160, but there is no room yet for a reduction.
    const AcDbObjectId duct = network::run({300, 0, 0}, {350, 0, 0}, spiro(160));
    cap(duct, {300, 0, 0});
    const AcDbObjectId outlet = terminal({750, 0, 0}, spiro(100));
    linkToDevice(outlet, duct);

    move({duct, outlet}, "0,100,0");
    EXPECT_THAT(duct, RunsBetween({300, 100, 0}, {350, 100, 0}));
    EXPECT_THAT(refusedMove({outlet}, "-20,0,0"), because(TextId::kRunTurnedOrTooShort));
    move({outlet}, "200,0,0");
    // The port has gone from 350 to 550 and the duct ends at 490, which leaves 60 for the
    // reduction.
    EXPECT_THAT(duct, RunsBetween({300, 100, 0}, {490, 100, 0}));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, NeckThatIsTooShortMayGrowButNotShrink) {
    const Tee branched =
        tee(network::run({0, 0, 0}, {4000, 0, 0}), {2000, 0, 0}, {2000, -250, 0}, spiro(160));
    const AcDbObjectId outlet = terminalOn(branched.branch, {2000, -250, 0});
    const Ids main{branched.before, branched.after};

    // The neck runs from y -175 to -250 and is 75 long. Either of these moves would cut it to 65.
    // The two below lengthen it, first to 85 and then to 95, which is the distance from -165 to
    // -260.
    EXPECT_THAT(refusedMove({outlet}, "0,10,0"), because(TextId::kRunTurnedOrTooShort));
    EXPECT_THAT(refusedMove(main, "0,-10,0"), because(TextId::kRunTurnedOrTooShort));
    move({outlet}, "0,-10,0");
    move(main, "0,10,0");

    EXPECT_THAT(branched.branch, RunsBetween({2000, -165, 0}, {2000, -260, 0}));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, PipeMovedOffARadiatorReachesItAgain) {
    const AcDbObjectId heater = radiator({0, 0, 0});
    const AcDbObjectId pipe = network::run({300, 0, 200}, {2000, 0, 200}, steelPipe(15));
    linkToDevice(heater, pipe);

    EXPECT_THAT(refusedMove({pipe}, "0,2,0"), because(TextId::kOffItsRun));
    // The pipe's near end would go to 800 but is brought back to the radiator at 300, so the pipe
    // grows by 500.
    move({pipe}, "500,0,0");

    EXPECT_THAT(pipe, RunsBetween({300, 0, 200}, {2500, 0, 200}));
}

TEST_F(Move, BoxTakesItsRunAlongButLetsItNotTurn) {
    const AcDbObjectId plenum = box({2500, 0, 0}, 1000, 1000, 1000);
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    linkToBox(plenum, duct);
    redimension(plenum);

    // The window catches the duct's free end, and shifting that sideways would turn the duct
    // against the face of the box.
    EXPECT_THAT(refused([] { stretch("-200,-200 200,200", "0,300,0"); }),
                because(TextId::kRunOfBoxRotated));
    move({plenum}, "300,100,0");

    EXPECT_NEAR(endNear(duct, {2000, 0, 0}).x, 2300, 0.51);
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Move, FlowNodeLetsItsRunTurnUnlessItLeadsToAnotherDrawing) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    auto made = std::make_unique<ZIRNPathwayFlowNode>();
    made->setPartType(PartType::kFlowNode);
    made->setPosition({2000, 0, 0});
    made->setFlowNodeType(FlowNodeType::kUp);
    made->setNodeDirection(AcGeVector3d::kXAxis);
    made->addConnection(duct);
    putInSystem(*made, spiro(250));
    const AcDbObjectId node = add(std::move(made));
    // The link back to the node can be set only now, since the node has no id until it is added to
    // the drawing.
    openForWrite<ZIRNPathwayObject>(duct)->addConnection(node);
    const auto swing = [] { stretch("-200,-200 200,200", "0,300,0"); };

    EXPECT_THAT(refusedMove({duct}, "-1,0,0"), because(TextId::kOffItsRun));
    EXPECT_THAT(refused(swing), because(TextId::kRunOfFlowNodeRotated));

    // The same swing that was just refused passes once the type is changed, so the type alone
    // decides it.
    openForWrite<ZIRNPathwayFlowNode>(node)->setFlowNodeType(FlowNodeType::kThis);
    swing();
    EXPECT_THAT(duct, RunsBetween({0, 300, 0}, {2000, 0, 0}));
    // The mirror line runs through the node, so its place stays the same but its direction flips
    // from +X to -X. The duct would then have to arrive from the opposite side.
    EXPECT_THAT(refused([&] { run("MIRROR" + selection({node}) + "2000,0 2000,1 Yes"); }),
                because(TextId::kRunTurnedOrTooShort));
}

}  // namespace
