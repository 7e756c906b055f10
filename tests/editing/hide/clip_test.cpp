/*
 * Checks the commands that turn the plan into a clipped elevation and back. Each test builds the
 * fixture's crossing with one more duct 3000 away, runs ZIRNCLR with points or an object, and
 * reads the result from the current viewport, the drawing's UCS and the visibility of the parts.
 * ZIRNUCLR is then expected to restore what was saved, so the tests that slice more than once undo
 * the first slice before they make the next.
 */
#include "drawing/coordinates/snap_angle.h"
#include "editing/hide/clip_area_jig.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/symbol_records.h"
#include "tests/editing/hide/hide_fixture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Optional;

namespace {

/// The crossing, and a duct far behind it.
class Clip : public HideFixture {
protected:
    // The points give the depth, not the width: the slice is 1000 deep around y = 0, which makes
    // the clip distances 500 and -500.
    static constexpr char kAcrossTheCrossing[] = "ZIRNCLR 1000,-500 1000,500";

    Clip() {
        crossing();
        far = openRun({0, 3000, 2000}, {2000, 3000, 2000});
    }

    static EditorView view() { return currentViewport().view; }
    static bool isVisible(AcDbObjectId id) {
        return openForRead<AcDbEntity>(id)->visibility() == AcDb::kVisible;
    }

    AcDbObjectId far;
};

// The duct's outline lies 125 above and below its axis at 2000, hence the rulers at 1875 and 2125.
// The pipe runs from -1000 to 1000 in y and is cut to the slice's 500 on either side.
TEST_F(Clip, TwoPointsMakeAnElevationOfTheSlice) {
    run(kAcrossTheCrossing);

    EXPECT_THAT(view().target, IsAt(1000, 0, 0));
    EXPECT_THAT(view().direction, IsAt(0, -1, 0));
    EXPECT_THAT(view().frontClip, Optional(500));
    EXPECT_THAT(view().backClip, Optional(-500));
    EXPECT_DOUBLE_EQ(view().height, 6400);
    EXPECT_EQ(view().centre, AcGePoint2d(0, 2500));
    EXPECT_THAT(drawing().ucsorg(), IsAt(1000, 0, 0));
    EXPECT_THAT(drawing().ucsxdir(), IsAt(1, 0, 0));
    EXPECT_THAT(drawing().ucsydir(), IsAt(0, 0, 1));
    EXPECT_FALSE(isVisible(far));
    EXPECT_EQ(linesOn(atZ(1875), drawn(lower)), kLowerWhole);
    EXPECT_EQ(linesOn(atZ(2125), drawn(lower)), kLowerWhole);
    EXPECT_EQ(linesOn(atX(500), drawn(pipe)), "-500-500");
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Clip, PlanComesBackAfterReopening) {
    run("ZOOM Center 700,300 9000\nUCS 3 100,0 100,1 0,0\nSETVAR UCSFOLLOW 1");
    const EditorView plan = view();
    // In this UCS X runs along the world's Y, and Y runs against the world's X from 100. So
    // -500,-900 is the world point 1000,-500, and the slice is the same as kAcrossTheCrossing.
    run("ZIRNCLR -500,-900 500,-900");
    EXPECT_THAT(view().target, IsAt(1000, 0, 0));
    EXPECT_THAT(view().direction, IsAt(0, -1, 0));
    // Ids do not outlast the reopening, and reopen() finds only the three runs of the crossing
    // again.
    const AcDbHandle farHandle = far.handle();
    const std::string number = std::to_string(getCurrentViewportRecord(false, false));
    reopen();
    // The plan is kept in the drawing as a named view and a named UCS with the viewport's number
    // in their names, which is why it can return in a later session.
    ASSERT_TRUE(acdbTblSearch("VIEW", "ZIRN$CLIPVIEW$SAVE$" + number));
    ASSERT_TRUE(acdbTblSearch("UCS", "ZIRN$CLIPUCS$SAVE$" + number));

    run("SETVAR UCSFOLLOW 1\nZIRNUCLR");

    EXPECT_EQ(view(), plan);
    EXPECT_THAT(drawing().ucsorg(), IsAt(100, 0, 0));
    EXPECT_THAT(drawing().ucsxdir(), IsAt(0, 1, 0));
    EXPECT_TRUE(isVisible(idOf(farHandle)));
    EXPECT_FALSE(acdbTblSearch("VIEW", "ZIRN$CLIPVIEW$SAVE$" + number));
    EXPECT_FALSE(acdbTblSearch("UCS", "ZIRN$CLIPUCS$SAVE$" + number));
    EXPECT_TRUE(acdbTblSearch("VIEW", "temp_view"));
    EXPECT_THAT(run("SETVAR ?"), HasSubstr("UCSFOLLOW = 1"));

    // With the saved records gone, a second ZIRNUCLR has nothing to restore and must leave the
    // front view alone.
    run("VIEW Front\n(C:ZIRNUCLR)");
    EXPECT_THAT(view().direction, IsAt(0, -1, 0));
}

TEST_F(Clip, UcsThatAllTilesShareComesBackInAnyOfThem) {
    run("VPORTS 3 Vertical\nUCS 3 100,0 100,1 0,0\nSETVAR CVPORT 3\nZIRNCLR -500,-900 500,-900");
    reopen();
    // The point of the test is a ZIRNUCLR in a tile other than the sliced one. That brings back
    // the shared UCS, and the view returns only once tile 3 is current.
    ASSERT_NE(currentViewport().number, 3);

    run("ZIRNUCLR");
    EXPECT_THAT(drawing().ucsorg(), IsAt(100, 0, 0));
    EXPECT_THAT(drawing().ucsxdir(), IsAt(0, 1, 0));

    run("SETVAR CVPORT 3\nZIRNUCLR");
    EXPECT_THAT(view().direction, IsAt(0, 0, 1));
}

// The direction comes from the duct along X at y = 3000. The last point, 1800,2600, moves the
// target along it to x = 1800 and sets the depth by its distance from the axis, 3000 - 2600 = 400.
TEST_F(Clip, ObjectGivesTheDirectionAndTheTargetSlidesAlongIt) {
    run("ZIRNCLR Object 1500,3000 ~100,2000 1800,2600");

    EXPECT_THAT(view().target, IsAt(1800, 3000, 0));
    EXPECT_THAT(view().direction, IsAt(0, 1, 0));
    EXPECT_THAT(view().frontClip, Optional(400));
    EXPECT_THAT(view().backClip, Optional(-400));
    EXPECT_TRUE(isVisible(far));
    EXPECT_FALSE(isVisible(lower));
}

// The line climbs 700 over its length, yet the view stays level. An upright run has no direction
// in plan, and the view then falls back to looking along Y.
TEST_F(Clip, DirectionOfAnObjectCountsInPlanOnly) {
    appendNew<AcDbLine>(AcGePoint3d(5000, 0, 0), AcGePoint3d(5000, 1000, 700));
    network::run({7000, 0, 0}, {7000, 0, 3000});

    run("ZIRNCLR Object 5000,200 5300,800");
    EXPECT_THAT(view().target, IsAt(5000, 800, 0));
    EXPECT_THAT(view().direction, IsAt(-1, 0, 0));
    EXPECT_THAT(drawing().ucsydir(), IsAt(0, 0, 1));
    EXPECT_EQ(SnapAngle::getSnapAngle(), 0);

    run("ZIRNUCLR\nZIRNCLR Object 7000,0 7000,300");
    EXPECT_THAT(view().target, IsAt(7000, 0, 0));
    EXPECT_THAT(view().direction, IsAt(0, -1, 0));
    EXPECT_THAT(view().frontClip, Optional(300));
}

TEST_F(Clip, OtherObjectsGiveTheirDirectionToo) {
    run("ERASE All \"\"\nLINE 0,0 200,0 \"\"\nBLOCK MARK 0,0 Last \"\" Erase");
    // All three point along Y where they are picked. The polyline's second segment runs elsewhere
    // and must not count.
    for (const std::string object :
         {"PLINE 1000,0 1000,800 9000,9000 \"\"", "INSERT MARK 1000,400 1 1 90",
          "ZIRNADDARROW 1000,400,0 0,1,0 0 1"}) {
        run(object + "\nZIRNCLR Object 1000,400 1300,400");
        EXPECT_THAT(view().target, IsAt(1000, 400, 0)) << object;
        EXPECT_THAT(view().direction, IsAt(-1, 0, 0)) << object;
        run("ZIRNUCLR\nERASE All \"\"");
    }

    run("ZIRNCLR Object 0,0 0,300");
    EXPECT_THAT(view().target, IsAt(0, 0, 0)) << "the floor origin";
    EXPECT_THAT(view().direction, IsAt(0, -1, 0));
}

TEST_F(Clip, WidthIsRememberedAndNeverNothing) {
    // The width entered is kept although the command is cancelled after the dialog.
    run("ZIRNCLR Width\nfield width = 20000\nbutton OK\n^C");
    run(kAcrossTheCrossing);
    EXPECT_DOUBLE_EQ(view().width, 20000);

    // The far duct ends at x = 2000, which is 900 from this slice and 1100 from the next. Seeing
    // it here but not there shows that -9000 was taken neither as its plain size nor as zero.
    run("ZIRNUCLR\nZIRNCLR Width\nfield width = -9000\nbutton OK\n2900,2500 2900,3500");
    EXPECT_TRUE(isVisible(far));
    run("ZIRNUCLR\nZIRNCLR 3100,2500 3100,3500");
    EXPECT_FALSE(isVisible(far));
}

TEST_F(Clip, WithoutASliceNothingChanges) {
    const EditorView before = view();

    // In turn: a slice only 10 deep, a cancel at each prompt, and a pick where no object is.
    run("ZIRNCLR 1000,0 1000,10\nZIRNCLR ^C\nZIRNCLR 0,0 ^C\nZIRNCLR Object 9000,9000");
    EXPECT_THAT(run("UCS 3 0,0,0 1,0,0 0,0,1\nZIRNCLR"), HasSubstr("Invalid view direction"));

    EXPECT_EQ(view(), before);
    EXPECT_TRUE(isVisible(far));
    EXPECT_FALSE(acdbTblSearch("VIEW", "temp_view"));
}

TEST_F(Clip, UndoAndAViewFromAboveBringThePlanBack) {
    const std::size_t lines = drawn().size();

    run(kAcrossTheCrossing);
    run("U\nVIEW Top");

    EXPECT_EQ(drawn().size(), lines);
    EXPECT_THAT(drawing().ucsydir(), IsAt(0, 1, 0));
}

TEST_F(Clip, WhatStandsBeforeTheSliceHidesNothingInIt) {
    // This riser stands at y = -2000, between the viewer and the crossing but outside the slice,
    // which begins at y = -500. It therefore dashes the duct in the full front view and not in the
    // slice.
    openRun({1000, -2000, 0}, {1000, -2000, 4000});
    run("VIEW Front\nZIRNHID A");
    EXPECT_THAT(linesOn(atZ(2125), drawn(lower)), HasSubstr("875~1125"));

    run("VIEW Top");
    run(kAcrossTheCrossing);
    run("ZIRNHID A");

    EXPECT_EQ(linesOn(atZ(2125), drawn(lower)), kLowerWhole);
}

TEST_F(Clip, OutlineFollowsTheCursor) {
    // The rectangle reaches 50 to each side. Without a direction it spans from one end to the
    // other, y 0 to 20; with one it reaches as far behind the first end too, y -20 to 20. The
    // fifth point closes it.
    const auto outline = [](std::optional<AcGeVector3d> direction, bool centred) {
        ClipAreaJigEntity entity({}, direction, 50, centred);
        entity.setEnds({0, 0, 0}, {0, 20, 0});
        return recordEntity(entity).at(0).points;
    };

    EXPECT_THAT(outline({}, true), ElementsAre(IsAt(-50, 20, 0), IsAt(50, 20, 0), IsAt(50, 0, 0),
                                               IsAt(-50, 0, 0), IsAt(-50, 20, 0)));
    EXPECT_THAT(outline(AcGeVector3d::kXAxis, false),
                ElementsAre(IsAt(50, 20, 0), IsAt(-50, 20, 0), IsAt(-50, -20, 0), IsAt(50, -20, 0),
                            IsAt(50, 20, 0)));
}

}  // namespace
