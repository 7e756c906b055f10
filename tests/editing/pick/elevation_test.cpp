/*
 * Moves ducts, risers and open ends in a small drawn network and checks what follows, what stays
 * and what refuses. The command ZIRNRAISE is run with scripted answers, either through raise(),
 * which reports success, or through refusedRaise(), which expects failure and hands back the
 * messages. The last two tests skip that command and call changeObjZ and ZirncStretch from within
 * a test command. Steps within a test build on each other, because a successful move stays in the
 * drawing until "U" takes it back.
 */
#include <limits>

#include "api/flat/picking_exports.h"
#include "editing/stretch_operation.h"
#include "tests/editing/pick/pick_fixture.h"

using namespace testing;

namespace {

class Elevation : public PickFixture {
protected:
    // Success is read from the last printed line alone, so whatever the command prints before
    // "Moved." does not matter.
    static bool raise(AcDbObjectId part, const std::string& answers) {
        return linesOf(run("ZIRNRAISE" + selection({part}) + answers)).back() == "Moved.";
    }
    /// Answers the message boxes.
    static std::vector<std::string> refusedRaise(AcDbObjectId part, const std::string& answers) {
        // Empties what earlier steps left, so that the result holds the boxes of this attempt
        // only.
        takeBoxes();
        refused([&] { EXPECT_FALSE(raise(part, answers)); });
        return takeBoxes();
    }
};

TEST_F(Elevation, LevelNetworkRisesAsOneAndComesBackByUndo) {
    const Floor floor;
    const AcDbObjectId grille = network::grille(floor.c, {4125, 1000, 2500});
    const AcDbObjectId label = labelOn(floor.a, {500, 0, 2500});
    const Bytes before = filedEntities();

    ASSERT_TRUE(raise(floor.a, "100"));

    for (const AcDbObjectId part : floor.supply()) {
        EXPECT_NEAR(placeOf(part).z, 2600, 1e-6);
    }
    EXPECT_NEAR(placeOf(grille).z, 2600, 1e-6);
    EXPECT_THAT(attachPoint(label, floor.a), IsAt(500, 0, 2600));
    // x belongs to another system and only crosses above a, so its height must not change at all.
    EXPECT_EQ(placeOf(floor.x).z, 3000);
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    run("U");
    EXPECT_TRUE(filedEntities() == before);
}

TEST_F(Elevation, RefusalsChangeNothing) {
    const Floor floor;
    EXPECT_THAT(refusedRaise(floor.bend, "100"), ElementsAre(HasSubstr("type of connector")));
    EXPECT_THAT(refusedRaise(floor.tee, "100"), ElementsAre(HasSubstr("type of connector")));
    refusedRaise(floor.endOfA, "100");
    refusedRaise(damperLine().component, "100");
    EXPECT_THAT(refusedRaise(floor.x, "Ask\nfield value = 0\nbutton Cancel"), IsEmpty());
    lock(floor.c);
    // a reaches c through the tee, b and the bend, so one locked part refuses the move for the
    // whole network and not just for itself.
    for (const AcDbObjectId part : {floor.a, floor.c}) {
        EXPECT_THAT(refusedRaise(part, "100"), ElementsAre(HasSubstr("locked layer")));
    }
}

TEST_F(Elevation, DeadLinkRefusesTheMove) {
    const Floor floor;
    // The bend is not a neighbour of a: the command meets the erased link only when it follows the
    // network past the tee and b.
    inCommand("", [&] { AcDbObjectPointer<AcDbEntity>(floor.bend, AcDb::kForWrite)->erase(); });
    refusedRaise(floor.a, "100");
}

TEST_F(Elevation, RequestAlignsWithAPickedDuct) {
    const Floor floor;
    // x is 200 high and a is 250 across at 2500. Button 1 aligns the undersides (2375 + 100 =
    // 2475), button 2 the centres (2500) and button 3 the tops (2625 - 100 = 2525). The expected
    // value 2000 is x at 3000 less the floor at 1000, which holds in each round because of the
    // undo.
    for (const auto& [button, level] : {std::pair{"1", 2475}, {"2", 2500}, {"3", 2525}}) {
        ASSERT_TRUE(raise(floor.x, std::string("Ask\nexpect value = 2000\nbutton ") + button +
                                       "\n500,0\nbutton 0"));
        EXPECT_NEAR(placeOf(floor.x).z, level, 1e-6) << button;
        run("U");
    }
}

TEST_F(Elevation, RiserFollowsAsFarAsItCan) {
    const Upright upright;
    // The bend takes 250, so the riser ends at 2250. Lowering by 2400 would put its top at -150,
    // below its foot at 0; raising by 300 puts it at 2550.
    EXPECT_THAT(refusedRaise(upright.duct, "-2400"), Contains(HasSubstr("Strech error")));
    EXPECT_THAT(refusedRaise(upright.riser, "100"), IsEmpty());

    ASSERT_TRUE(raise(upright.duct, "300"));
    EXPECT_THAT(upright.riser, RunsBetween({0, 0, 0}, {0, 0, 2550}));
    ASSERT_TRUE(raise(upright.foot, "200"));
    EXPECT_THAT(upright.riser, RunsBetween({0, 0, 200}, {0, 0, 2550}));

    lock(upright.riser);
    refusedRaise(upright.duct, "300");
}

TEST_F(Elevation, TheRunIsLevelAlsoInAnUprightUcs) {
    const Upright upright;
    // This system has its Y axis along the world's Z. The riser is still refused and the duct
    // still rises along the world's Z.
    run("UCS 3point 0,0,0 1,0,0 0,0,1");

    EXPECT_THAT(refusedRaise(upright.riser, "100"), IsEmpty());
    ASSERT_TRUE(raise(upright.duct, "300"));

    EXPECT_THAT(upright.riser, RunsBetween({0, 0, 0}, {0, 0, 2550}));
}

TEST_F(Elevation, CallersEntityStaysOpenAsItWas) {
    const Upright upright;
    for (const AcDb::OpenMode mode : {AcDb::kForRead, AcDb::kForWrite}) {
        inCommand("", [&] {
            const AcDbObjectPointer<AcDbEntity> duct(upright.duct, mode);
            for (const double difference :
                 {100.0, -9000.0, std::numeric_limits<double>::infinity()}) {
                EXPECT_EQ(changeObjZ(duct.get(), difference), difference == 100);
                EXPECT_TRUE(duct->isReadEnabled() && duct->isReallyClosing());
                EXPECT_EQ(duct->isWriteEnabled(), mode == AcDb::kForWrite);
            }
        });
    }
    // In each of the two modes only the difference of 100 succeeds, hence 2500 + 100 + 100. The
    // refused differences must add nothing.
    EXPECT_NEAR(placeOf(upright.duct).z, 2700, 1e-6);
    EXPECT_FALSE(changeObjZ(nullptr, 100));
}

TEST_F(Elevation, PointModeDragsTheRun) {
    const Corner corner;
    const auto drag = [&] { ZirncStretch(false, 0).start(corner.a, {1000, 0, 0}, false); };

    // Enter after a mere cursor movement gives no point, so nothing may change. In the next run
    // the preview at y = 300 must leave no trace either: the bend ends at the picked -200.
    refused([&] { inCommand("~1000,300 \"\"", drag); });
    inCommand("~1000,300 1000,-200", drag);

    EXPECT_THAT(placeOf(corner.bend), IsAt(2000, -200, 0));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

}  // namespace
