/*
 * Types whole command scripts at the host's command line and reads the outcome from model space,
 * the printed text or the transcript. A script may hold several commands in a row, often one that
 * draws and one that edits, where `L` means the entity drawn last. State carries over between the
 * scripts of a test: the UCS, layers, previous selection and undo steps left by one are there for
 * the next. Expected points are in world coordinates, whichever UCS was typed in.
 */
#include <algorithm>

#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/ellipse.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/polyline.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/viewports.h"
#include "tests/platform/host/edit_commands/editing_fixture.h"
#include "tests/support/geometry_matchers.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Editing = EditingFixture;

AcGePoint3d startOf(AcDbObjectId id) {
    return openForRead<AcDbCurve>(id)->startPoint();
}

AcGePoint3d endOf(AcDbObjectId id) {
    return openForRead<AcDbCurve>(id)->endPoint();
}

TEST_F(Editing, EachEditPutsALineWhereItShouldAndOneUTakesItBack) {
    const struct {
        const char* typed;
        AcGePoint3d start;
        AcGePoint3d end;
    } edits[] = {
        {"MOVE L ; 1,1 @5,6,7", {105, 6, 7}, {205, 6, 7}},
        {"ROTATE L ; 100,0 90", {100, 0, 0}, {100, 100, 0}},
        {"SCALE L ; 200,0 3", {-100, 0, 0}, {200, 0, 0}},
        {"MIRROR L ; 0,0 1,1 Y", {0, 100, 0}, {0, 200, 0}},
        {"STRETCH L ; 190,-9 210,9 0,0 0,40", {100, 0, 0}, {200, 40, 0}},
        {"STRETCH ; 90,-9 210,9 0,0 0,40", {100, 40, 0}, {200, 40, 0}},
        {"GRIP_STRETCH L ; 101,1 @0,-30", {100, -30, 0}, {200, 0, 0}},
        {"GRIP_STRETCH L ; 150,0 150,8", {100, 8, 0}, {200, 8, 0}},
        {"GRIP_ROTATE L ; 100,0 @0,-1", {100, 0, 0}, {100, -100, 0}},
        {"GRIP_SCALE L ; 100,0 @0,0.5", {100, 0, 0}, {150, 0, 0}},
        {"GRIP_MIRROR L ; 100,0 @0,1", {100, 0, 0}, {0, 0, 0}},
    };
    ASSERT_TRUE(type("LINE 100,0 200,0 ;"));
    const AcDbObjectId line = modelSpace().last();
    for (const auto& [typed, start, end] : edits) {
        SCOPED_TRACE(typed);
        ASSERT_TRUE(type(typed));
        EXPECT_THAT(startOf(line), IsAt(start.x, start.y, start.z));
        EXPECT_THAT(endOf(line), IsAt(end.x, end.y, end.z));
        ASSERT_TRUE(type("U"));
        EXPECT_THAT(startOf(line), IsAt(100, 0, 0));
        EXPECT_THAT(endOf(line), IsAt(200, 0, 0));
    }
}

TEST_F(Editing, DrawingAndTurningHappenInTheUserPlane) {
    // The UCS has its X along world X and its Y along world Z, so its normal is X cross Y =
    // 0,-1,0. The centre typed as 10,0 turns by 90 degrees to 0,10 in that plane, which is 0,50,10
    // in the world.
    ASSERT_TRUE(type("UCS 3 0,50,0 1,50,0 0,50,1 CIRCLE 10,0 4 ROTATE L ; 0,0 90"));
    const auto circle = openForRead<AcDbCircle>(modelSpace().last());
    EXPECT_THAT(circle->center(), IsAt(0, 50, 10));
    EXPECT_THAT(circle->normal(), IsAt(0, -1, 0));
}

TEST_F(Editing, BlockComesBackAsItWasWrittenInATurnedUcs) {
    ASSERT_TRUE(type("UCS 3 0,0 0,1 -1,0 LINE 0,0 100,0 ; BLOCK b 0,0 L ; Erase"));
    // Still in the turned UCS, the asterisk puts in the block's line itself rather than a
    // reference. Its end 100,0 is turned once to 0,100; a turn applied both in storing and in
    // inserting would give -100,0.
    ASSERT_TRUE(type("INSERT *b 0,0 1 1 0"));
    EXPECT_THAT(endOf(modelSpace().last()), IsAt(0, 100, 0));
}

TEST_F(Editing, ArraysFillTheirCells) {
    const auto startsAfter = [&](const std::string& answers) {
        EXPECT_TRUE(type("ERASE ALL ; LINE 10,0 11,0 ; ARRAY L ; " + answers));
        std::vector<AcGePoint3d> starts;
        std::ranges::transform(modelSpace(), std::back_inserter(starts), startOf);
        return starts;
    };
    EXPECT_THAT(startsAfter("R 2 2 7 30"),
                ElementsAre(IsAt(10, 0, 0), IsAt(40, 0, 0), IsAt(10, 7, 0), IsAt(40, 7, 0)));
    // A full circle is divided by the number of items, 360 / 2 = 180, so that the last does not
    // fall on the first; a part of one is divided by the gaps, -180 / 2 = -90.
    EXPECT_THAT(startsAfter("P 0,0 2 360"), ElementsAre(IsAt(10, 0, 0), IsAt(-10, 0, 0)));
    EXPECT_THAT(startsAfter("P 0,0 3 -180"),
                ElementsAre(IsAt(10, 0, 0), IsAt(0, -10, 0), IsAt(-10, 0, 0)));
    EXPECT_FALSE(type("ARRAY L ; R 100000 100000 1 1"));
}

TEST_F(Editing, EveryWayOfSelectingNamesEachEntityOnce) {
    addProbe('a', {0, 0, 0}, {100, 0, 0});
    addProbe('b', {0, 50, 0}, {300, 50, 0});
    addProbe('c', {0, 400, 0}, {100, 400, 0});
    // The window leaves `b` out because it reaches x = 300, while the crossing takes it. P depends
    // on the row before it. In the last row `a` and `c` are named twice but opened once, in order
    // of first mention.
    const std::pair<std::string, std::string> selections[] = {
        {"50,401 20,0 500,500", "m:c m:a"}, {"P", "m:c m:a"},
        {"_W -9,-9 150,99", "m:a"},         {"_C -9,-9 150,99", "m:a m:b"},
        {"_L ALL H $a", "m:c m:a m:b"},
    };
    for (const auto& [typed, heard] : selections) {
        ASSERT_TRUE(type("CHPROP " + typed + " ; Color 1 ;"));
        EXPECT_EQ(transcript.take(), "W:CHPROP " + heard + " E") << typed;
    }
    EXPECT_FALSE(type("ERASE H FFFF ;"));
}

TEST_F(Editing, LockedLayersAreLeftOutWithACountAndFrozenOnesUnseen) {
    ASSERT_TRUE(type("LAYER Make A ; LINE 0,0 1,0 2,0 ; LAYER Make B ; CIRCLE 0,0 5"));
    ASSERT_TRUE(type("LAYER Set 0 LOck A Freeze B ; CIRCLE 0,0 9 ERASE ALL ;"));
    // The two lines on locked A and the circle on frozen B remain; only the lines are counted in
    // the message.
    EXPECT_EQ(modelSpace().length(), 3);
    EXPECT_THAT(takePrintedText(), HasSubstr("2 objects on a locked layer left out."));

    ASSERT_TRUE(type("LIST L ;"));
    EXPECT_THAT(takePrintedText(), HasSubstr("To: 2, 0, 0"));
}

TEST_F(Editing, ExplodingAnUnevenReferenceTurnsItsArcsIntoEllipses) {
    ASSERT_TRUE(type("CIRCLE 1,0 1 PLINE 0,0 4,0 Arc 5,1 4,2 ; BLOCK K 0,0 ALL ; Erase"));
    ASSERT_TRUE(type("INSERT K 100,0 2 3 0 EXPLODE L ;"));

    const AcDbObjectIdArray pieces = modelSpace();
    ASSERT_EQ(pieces.length(), 3);
    // Scales 2 and 3 at 100,0 send the centre 1,0 to 102,0 and the arc's end 4,2 to 108,6.
    EXPECT_THAT(openForRead<AcDbEllipse>(pieces[0])->center(), IsAt(102, 0, 0));
    EXPECT_THAT(openForRead<AcDbLine>(pieces[1])->endPoint(), IsAt(108, 0, 0));
    EXPECT_THAT(openForRead<AcDbEllipse>(pieces[2])->endPoint(), IsAt(108, 6, 0));

    ASSERT_TRUE(type("U"));
    EXPECT_EQ(modelSpace().length(), 1);
    ASSERT_TRUE(type("REDO"));
    EXPECT_EQ(modelSpace(), pieces);
}

TEST_F(Editing, AnEntityThatAsksToBeExplodedAgainEndsAsPlainEntities) {
    const AcDbObjectId probe = addProbe('a', {500, 0, 0}, {600, 0, 0});
    ASSERT_TRUE(type("EXPLODE H $a ;"));
    EXPECT_THAT(takePrintedText(), HasSubstr("1 object could not be exploded."));
    EXPECT_FALSE(probe.isErased());

    ASSERT_TRUE(type("LINE 0,0 0,7 ; BLOCK PIECES 0,0 L ; Erase EXPLODE H $a ;"));
    // One entity left means that the reference the probe turned into was exploded in its turn and
    // that both are gone.
    ASSERT_EQ(modelSpace().length(), 1);
    EXPECT_THAT(endOf(modelSpace().last()), IsAt(500, 7, 0));
}

TEST_F(Editing, NewEntitiesTakeTheCurrentLayerLinetypeAndStyle) {
    ASSERT_TRUE(type("LINETYPE Create DASHED 12,-6 Set DASHED ; STYLE Narrow simplex 0 0.5 0"));
    ASSERT_TRUE(type("LAYER Make HP Color Green ; LWeight 0.36 HP ; TEXT Right 60,0 10 0 Duct"));

    const auto text = openForRead<AcDbText>(modelSpace().last());
    EXPECT_EQ(text->layer(), "HP");
    EXPECT_EQ(acdbSymbolName(text->textStyle()), "Narrow");
    AcDbExtents box;
    text->getGeomExtents(box);
    EXPECT_THAT(box.minPoint(), IsAt(48, 0, 0));
    EXPECT_THAT(openForRead<AcDbLinetypeTableRecord>(text->linetypeId())->dashes(),
                ElementsAre(12, -6));
    const auto layer = openForRead<AcDbLayerTableRecord>(text->layerId());
    EXPECT_EQ(layer->color().colorIndex(), 3);
    // The typed 0.36 goes to the nearest standard weight, 0.35, kept in hundredths.
    EXPECT_EQ(layer->lineWeight(), 35);
}

TEST_F(Editing, ALayerIsFrozenInTheCurrentViewportAlone) {
    EXPECT_FALSE(type("LAYER New HP VPFreeze HP ;"));
    // HP comes from the script that failed just above, so what a command did before its wrong
    // answer can stay. The asterisk freezes layer 0 as well, until VPThaw takes it out.
    ASSERT_TRUE(type("SETVAR TILEMODE 0 MVIEW 0,0 9,9 MSPACE LAYER VPFreeze * VPThaw 0 ;"));

    const AcDbObjectId layer = acdbSymbolId(acdbWorkingDatabase()->layerTableId(), "HP");
    EXPECT_THAT(openForRead<AcDbViewport>(acedGetCurViewportObjectId())->frozenLayers(),
                ElementsAre(layer));
    EXPECT_FALSE(openForRead<AcDbLayerTableRecord>(layer)->isFrozen());
}

TEST_F(Editing, ClockwiseArcsAreDrawnThroughTheirPoints) {
    ASSERT_TRUE(type("ARC -10,0 0,10 10,0 PLINE -10,0 Arc 0,10 10,0 Close"));
    EXPECT_THAT(openForRead<AcDbArc>(modelSpace().first())->normal(), IsAt(0, 0, 1));
    // The points run clockwise, but the arc is kept counterclockwise about +Z, so its start is the
    // last point typed. The polyline keeps the typed order and shows the turn in its bulge:
    // tan(180 / 4) = 1 for a half circle, negative for clockwise.
    EXPECT_THAT(startOf(modelSpace().first()), IsAt(10, 0, 0));
    const auto polyline = openForRead<AcDbPolyline>(modelSpace().last());
    EXPECT_NEAR(polyline->vertices()[0].bulge, -1, 1e-12);
    EXPECT_EQ(polyline->numSegments(), 2u);
}

TEST_F(Editing, WrongAnswersFailTheCommandAndChangeNothing) {
    ASSERT_TRUE(type("LINE 0,0 10,0 ;"));
    for (const char* typed :
         {"ARC 0,0 1,1 2,2", "PLINE 0,0 ;", "SCALE L ; 0,0 0", "GRIP_STRETCH L ; 90,90 0,0",
          "CHPROP L ; Color 1 LAyer Absent ;", "CHPROP L ; Color 257 ;", "LAYER Freeze 0 ;",
          "LAYER New a|b ;", "LAYER Ltype ByBlock 0 ;", "LINETYPE Create Continuous 1,-1 ;"}) {
        transcript.take();
        EXPECT_FALSE(type(typed)) << typed;
        EXPECT_THAT(transcript.take(), testing::EndsWith("failed")) << typed;
    }
    // Reaches the LINE itself, so none of the failed commands left an undo step.
    ASSERT_TRUE(type("U"));
    EXPECT_TRUE(modelSpace().empty());
}

/// Moves its follower after a MOVE, as a module mends a network.
class Repairer : public AcEditorReactor {
public:
    void commandEnded(std::string_view command) override {
        if (command == "MOVE") {
            openForWrite(follower)->transformBy(AcGeMatrix3d::translation({100, 0, 0}));
            // Thrown after the move is done, so the follower has changed in either case.
            if (throws) {
                throw "the repair broke";
            }
        }
    }

    AcDbObjectId follower;
    bool throws = false;
};

TEST_F(Editing, OneUTakesBackACommandWithItsRepairsEvenWhenTheRepairThrew) {
    const AcDbObjectId moved = addProbe('a', {}, {1, 0, 0});
    Repairer repairer;
    repairer.follower = addProbe('b', {}, {1, 0, 0});
    acedEditor()->addReactor(&repairer);
    const Probe* a = openForRead<Probe>(moved).get();
    const Probe* b = openForRead<Probe>(repairer.follower).get();

    for (const bool throws : {false, true}) {
        repairer.throws = throws;
        type("MOVE H $a ; 0,0 0,30");
        EXPECT_EQ(takePrintedText().find("the repair broke") != std::string::npos, throws);
        for (const char* typed : {"U", "REDO", "U"}) {
            ASSERT_TRUE(type(typed));
            const double done = typed == std::string("REDO") ? 1 : 0;
            EXPECT_THAT(a->ends[0], IsAt(0, 30 * done, 0));
            EXPECT_THAT(b->ends[0], IsAt(100 * done, 0, 0));
        }
        EXPECT_EQ(openForRead<Probe>(moved).get(), a);
        EXPECT_EQ(openForRead<Probe>(repairer.follower).get(), b);
    }
    // The editor would otherwise keep a pointer to a local that is gone when the test returns.
    acedEditor()->removeReactor(&repairer);
}

}  // namespace
