// Whatever a move would tear, or leave in the air, refuses it; what sits on a run comes along.

#include "tests/editing/move/move_fixture.h"

using namespace network;

namespace {

using WholeNetwork = MoveFixture;

TEST_F(WholeNetwork, TeeIsNotStretchedPastTheNextBend) {
    const Route main = route({{0, 0, 0}, {6000, 0, 0}, {6000, 2000, 0}});
    tee(main.runs[0], {3000, 0, 0}, {3000, -3000, 0}, spiro(200));
    // Also cuts `main.runs[0]`, which after the first cut is still the piece that holds x = 2000.
    tee(main.runs[0], {2000, 0, 0}, {2000, -3000, 0}, spiro(200));

    // The window takes both tees but not the bend at x = 6000. Shifted by 3500, the tee at 3000
    // would stand at 6500, past that bend.
    EXPECT_THAT(refused([] { stretch("3500,100 -500,-4000", "3500,0,0"); }),
                because(TextId::kRunTurnedOrTooShort));
}

// Collars.

class Collar : public MoveFixture {
protected:
    /// With a branch of 125 towards -Y.
    static AcDbObjectId collarAt(AcDbObjectId main, const AcGePoint3d& at) {
        const AcDbObjectId branch = network::run(at, at + AcGeVector3d(0, -2000, 0), spiro(125));
        return collar(main, branch);
    }
};

TEST_F(Collar, DuctDoesNotShrinkAwayFromUnderIt) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {3000, 0, 0}, spiro(160));
    const AcDbObjectId plug = cap(duct, {0, 0, 0});
    const AcDbObjectId outlet = terminalOn(duct, {3000, 0, 0});
    collarAt(duct, {2000, 0, 0});

    // The collar sits at x = 2000. The outlet would pull the end of the duct back to 1500, and the
    // plug below would push its start to 2500; both leave the collar without a duct under it.
    EXPECT_THAT(refusedMove({outlet}, "-1500,0,0"), because(TextId::kCollarLeavesRun));
    EXPECT_THAT(refusedMove({plug}, "2500,0,0"), because(TextId::kCollarLeavesRun));
    // Shortening is allowed as long as the collar keeps its seat: the duct now ends at 2500, still
    // 500 behind it.
    move({outlet}, "-500,0,0");
    EXPECT_THAT(duct, RunsBetween({0, 0, 0}, {2500, 0, 0}));
}

TEST_F(Collar, TeeDoesNotPassIt) {
    const Tee branch =
        tee(network::run({0, 0, 0}, {6000, 0, 0}), {2000, 0, 0}, {2000, -1500, 0}, spiro(160));
    collarAt(branch.after, {2600, 0, 0});
    const AcDbObjectId outlet = terminalOn(branch.branch, {2000, -1500, 0});

    // The tee would slide from 2000 to 3000, past the collar at 2600 on the piece behind it.
    EXPECT_THAT(refusedMove({branch.branch, outlet}, "1000,0,0"),
                because(TextId::kCollarLeavesRun));
}

TEST_F(Collar, DuctDoesNotTiltUnderIt) {
    const Route turns = route({{0, 0, 0}, {2000, 0, 0}, {2000, 3000, 0}});
    const AcDbObjectId branch = network::run({2000, 1500, 0}, {4000, 1500, 0}, spiro(125));
    collar(turns.runs[1], branch);

    // Lifting the first duct raises only one end of the second, which would tilt under a collar
    // whose branch stays level.
    EXPECT_THAT(refusedMove({turns.runs[0]}, "0,0,300"), because(TextId::kCollarLeavesRun));
}

TEST_F(Collar, WithoutItsBranchHoldsNobody) {
    const AcDbObjectId original = network::run({0, 0, 0}, {4000, 0, 0});
    const Ids piece{original, collarAt(original, {3000, 0, 0})};
    // Only the duct and its collar are written out, not the branch. Everything is erased before
    // the insertion, so the old ids are of no use and the parts are looked up again.
    run("WBLOCK C:\\p\\piece \"\" 0,0" + selection(piece) + "No\nERASE All \"\"");
    run("INSERT *C:\\p\\piece 0,0 1 1 0");
    const AcDbObjectId duct = runs()[0];
    const AcDbObjectId seated = connectors()[0];
    ASSERT_EQ(typeOf(seated), PartType::kCollar);

    move({duct}, "0,700,0");
    EXPECT_THAT(duct, RunsBetween({0, 700, 0}, {4000, 700, 0}));
    // The duct now ends at x = 2000, short of the collar's old place at 3000; with no branch to
    // hold it, the collar does not block this.
    stretch("3500,0 4500,1500", "-2000,0,0");
    EXPECT_THAT(duct, RunsBetween({0, 700, 0}, {2000, 700, 0}));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());

    run("ERASE" + selection({seated}));
    EXPECT_THAT(connectors(), testing::SizeIs(2));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Collar, PackageDoesNotTakeItsDuctAway) {
    const AcDbObjectId main = terminal({0, 5000, 0});
    const AcDbObjectId duct = network::run({0, 0, 0}, {3000, 0, 0}, spiro(160));
    // The package has the duct and its caps, but neither the collar nor its branch, so moving the
    // package would pull the duct from under them.
    const AcDbObjectIdArray members{duct, cap(duct, {0, 0, 0}), cap(duct, {3000, 0, 0})};
    collarAt(duct, {2000, 0, 0});
    {
        // The inner scope ends the write access before the move opens the same part.
        const auto part = openForWrite<ZIRNPathwayObject>(main);
        ASSERT_EQ(part->setPackageParts(members), 0);
        part->setPackageBehaviour(PackageBehaviour::kMoveAll);
    }

    EXPECT_THAT(refusedMove({main}, "0,300,0"), because(TextId::kCollarDoesNotMove));
}

// What sits near the end of a run that is shortened by its fitting.

TEST_F(WholeNetwork, GrilleAndLabelComeOntoTheEndOfAShortenedDuct) {
    const Corner corner;
    const AcDbObjectId outlet = grille(corner.a, {1700, 125, 0});
    const AcDbObjectId sleeve = accessory(corner.a, {1740, 0, 0});

    // The window takes only the far end of `b`, which then leans back to (1200, 2000). The bend
    // turns by about 112 degrees instead of 90, needs more room, and so shortens `a`.
    stretch("1800,1800 2200,2200", "-800,0,0");

    const AcGePoint3d end = endNear(corner.a, {2000, 0, 0});
    // Makes sure that the end really has drawn back behind both the outlet at 1700 and the sleeve
    // at 1740, otherwise neither would have had to move.
    EXPECT_LT(end.x, 1650);
    EXPECT_THAT(portOf(outlet), IsAt(end.x, 125, 0));
    EXPECT_THAT(placeOf(sleeve), IsAt(end.x, 0, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(WholeNetwork, BoxIsNotDraggedPastItsDuct) {
    const AcDbObjectId plenum = box({0, 0, 0}, 800, 800, 800);
    const Ids ducts{network::run({400, 0, 0}, {800, 0, 0}),
                    network::run({-400, 0, 0}, {-3000, 0, 0})};
    for (const AcDbObjectId duct : ducts) {
        linkToBox(plenum, duct);
    }
    redimension(plenum);

    // The window takes the side of the box at x = 400; shifted by 2000 it would land at -1600, far
    // beyond the opposite side at -400, where the other duct is linked.
    EXPECT_THAT(refused([] { stretch("300,-500 500,500", "-2000,0,0"); }),
                because(TextId::kBoxNotRedimensioned));
}

}  // namespace
