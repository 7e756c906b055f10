/*
 * Picks objects with the command ZIRNLEVELS and compares the centre, top and bottom it prints, for
 * ducts, host entities, cable trays, walls and parts inside references. levels() supplies the
 * answers and returns the last printed line, while at() builds the line to expect. A pick that
 * finds nothing makes the command ask again, which is why a script for an empty result ends with
 * ^C. The levels are world heights, or heights above the floor at 1000 when the first answer is
 * "Floor".
 */
#include "platform/host/database/entities/solid.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/libraries/util/strings.h"
#include "platform/siblings/electrical/electrical_module.h"
#include "platform/windows/modules.h"
#include "tests/editing/pick/pick_fixture.h"

using namespace testing;

namespace {

class LevelQuery : public PickFixture {
protected:
    /// The last line that the command prints.
    static std::string levels(const std::string& answers, const std::string& system = "World") {
        return linesOf(run("ZIRNLEVELS " + system + " " + answers)).back();
    }
    static std::string at(int centre, int top, int bottom) {
        return formatText("centre %d top %d bottom %d", centre, top, bottom).c_str();
    }

    static constexpr char kNone[] = "No levels.";
    // The duct a is 250 across and its axis lies at 2500, hence 125 up and down.
    const std::string ofA = at(2500, 2625, 2375);
};

TEST_F(LevelQuery, DuctIsFoundWithinTheRadiusOfTheView) {
    const Floor floor;
    const Bytes before = filedEntities();

    EXPECT_EQ(levels("500,0"), ofA);
    // The edge of a is at y = 125 and the pick radius is 50, so the reach is 175: 170 hits and 180
    // misses. Zooming out to a height of 8000 doubles the radius, and 180 then falls within 225.
    EXPECT_EQ(levels("500,170"), ofA);
    EXPECT_EQ(levels("500,0", "Floor"), at(1500, 1625, 1375));
    EXPECT_EQ(levels("500,180 ^C"), kNone);
    EXPECT_EQ(levels("500,180 'ZOOM Center 0,0 8000 500,180"), ofA);
    EXPECT_TRUE(filedEntities() == before);
    // Without ^C the command is still asking for a point when the answers run out.
    EXPECT_THAT(runFailing("ZIRNLEVELS World 9000,9000"), HasSubstr("the script ends"));
}

TEST_F(LevelQuery, ChooserOffersTheNearestFirstAlsoFarFromTheOrigin) {
    const Floor floor;
    // a and x cross here. Seen from above, x at 3000 is nearer and takes row 0. Cancel in the
    // chooser returns to the prompt, so another point can follow.
    EXPECT_EQ(levels("1000,0\nexpect rows = 2\nfield row = 0\nbutton OK"), at(3000, 3100, 2900));
    EXPECT_EQ(levels("1000,0\nbutton Cancel\n500,0"), ofA);

    // The upper run is ten times as long as the lower one, yet at 9000500 it must still come
    // first.
    network::run({9e6, 0, 2500}, {9e6 + 2000, 0, 2500});
    network::run({9e6, 0, 3000}, {9e6 + 20000, 0, 3000});
    EXPECT_EQ(levels("9000500,0\nfield row = 0\nbutton OK"), at(3000, 3125, 2875));
}

TEST_F(LevelQuery, ChooserOffersTheNearestHundred) {
    for (int level = 1; level <= 120; ++level) {
        network::run({0, 0, level * 1000.0}, {1000, 0, level * 1000.0});
    }
    // The view is from above, so the rows run downwards from level 120. Row 99 is level 120 - 99 =
    // 21, and the 20 lowest runs are not offered.
    EXPECT_EQ(levels("500,0\nexpect rows = 100\nfield row = 99\nbutton OK"),
              at(21000, 21125, 20875));
}

TEST_F(LevelQuery, SecondPassFindsWhatIsDrawnOrLocked) {
    const Floor floor;
    // The centre of the terminal is its own level 2500, not 2450, the middle between top and
    // bottom.
    EXPECT_EQ(levels("2150,-2400"), at(2500, 2600, 2300));
    lock(floor.a);
    EXPECT_EQ(levels("500,125"), ofA);
}

TEST_F(LevelQuery, HostEntitiesAreMeasuredInTheWorld) {
    const Floor floor;
    run("LINE 0,3000,1000 4000,3000,2000 \"\" BOX 5000,0,200 5500,500,800");
    run("PLINE 0,5000,40 1000,5000 1000,6000 Close");

    const AcDbObjectId ramp = appendNew<AcDbBody>();
    openForWrite<AcDbBody>(ramp)->setFaces({{7000, 0, 100}, {8000, 0, 100}, {8000, 900, 500}},
                                           {{0, 1, 2}});

    EXPECT_EQ(levels("Entity 7900,100"), at(300, 500, 100));
    // The line climbs from 1000 to 2000 over a length of 4000, so at x = 1000 it is at 1250. It
    // has no thickness, so all three levels agree. For the ramp and the box the centre is the
    // middle of their extent, such as (100 + 500) / 2 = 300.
    EXPECT_EQ(levels("Entity 1000,3000"), at(1250, 1250, 1250));
    EXPECT_EQ(levels("Entity 5250,250"), at(500, 800, 200));
    EXPECT_EQ(levels("Entity 500,5000"), at(40, 40, 40));
    EXPECT_EQ(levels("Entity 500,5500 500,0 ^C"), kNone);
    // The two ways of picking do not overlap: this line gives nothing without "Entity", just as
    // the duct at 500,0 gives nothing with it.
    EXPECT_EQ(levels("1000,3000 ^C"), kNone);

    // The user system lies 700 higher, but the answer stays 1250 and does not become 550.
    run("UCS 3point 0,0,700 1,0,700 0,1,700");
    EXPECT_EQ(levels("Entity 1000,3000"), at(1250, 1250, 1250));
    run("UCS World UCS 3point 0,0,0 1,0,0 0,0,1");
    EXPECT_EQ(levels("500,0"), ofA);

    saveAndRestart();
    run(std::string("UCS World ") + kPlan);
    EXPECT_EQ(levels("Entity 5250,250"), at(500, 800, 200));
}

TEST_F(LevelQuery, CableTrayIsMeasuredByItsOwnModule) {
    // The module has to be loaded first, because its exported function is looked up by module name
    // right afterwards.
    ASSERT_TRUE(acrxDynamicLinker()->loadModule("Qme17.arx"));
    const auto addBox =
        win::findExport<decltype(qme_add_box)>(win::moduleByName("Qme17.arx"), "qme_add_box");
    const AcGeBoundBlock3d box(AcDbExtents({0, 0, 2000}, {3000, 400, 2060}));
    AcDbObjectId tray;
    inCommand("", [&] { addBox(drawing(), QmeType::kCableTray, box, tray); });

    EXPECT_EQ(levels("1000,200"), at(2030, 2060, 2000));
    run(std::string("QSAVE CLOSE NEW XREF Attach ") + kDrawing + " 0,5000 1 1 0 " + kPlan);
    EXPECT_EQ(levels("Xref 1000,5200"), at(2030, 2060, 2000));
}

TEST_F(LevelQuery, WallIsMeasuredByTheArchitectureExtension) {
    // The wall stands on 100 and is 2800 high, so its top is at 2900 and its centre at 1500.
    run("LOAD architecture/AecArchbase.dbx AECWALL 0,0,100 4000,0,100 200 2800");
    EXPECT_EQ(levels("Entity 1000,50"), at(1500, 2900, 100));
}

TEST_F(LevelQuery, ViewportOfALayoutPicksInTheModel) {
    const Floor floor;
    run("LAYOUT New Sheet LAYOUT Set Sheet MVIEW 10,10 200,150 MSPACE ZOOM Center 0,0 1000");
    EXPECT_EQ(levels("500,0"), ofA);
    EXPECT_EQ(levels("2150,-2400", "Floor"), at(1500, 1600, 1300));

    // In paper space the same coordinates mean a place on the sheet, where no duct lies.
    run("PSPACE");
    EXPECT_EQ(levels("500,0 ^C"), kNone);
}

TEST_F(LevelQuery, ReferencesAnswerWithTheLevelsOfTheirOwnDrawing) {
    // The duct climbs 1000 over 4000, so at x = 1000 its axis is at 2250. With a diameter of 200
    // this gives 2350 and 2150. Each reference below is picked at the place where that point ends
    // up.
    const AcDbObjectId sloping = network::run({0, 0, 2000}, {4000, 0, 3000}, network::spiro(200));
    openEnd(sloping, {0, 0, 2000});
    openEnd(sloping, {4000, 0, 3000});
    run("LINE 0,1000,0 4000,1000,400 \"\" QSAVE CLOSE");
    const std::string attach = std::string("XREF Attach ") + kDrawing;
    const std::string ofDuct = at(2250, 2350, 2150);

    // Turned by 90 degrees and moved to x = 10000, the duct's point (1000, 0) lies at (10000,
    // 1000). The insertion height of 500 is not added to the answer, but it counts for the pick in
    // the side view, where the point is at 2250 + 500 = 2750.
    run("NEW " + attach + " 10000,0,500 1 1 90 " + kPlan);
    EXPECT_EQ(levels("Xref 10000,1000"), ofDuct);
    EXPECT_EQ(levels("Entity Xref 9000,1000"), at(100, 100, 100));
    EXPECT_EQ(levels("10000,1000 Entity 10000,1000 ^C"), kNone);
    run("VIEW Right ZOOM Center 0,0 4000");
    EXPECT_EQ(levels("Xref 0,1000,2750"), ofDuct);
    run("XREF Unload a");
    EXPECT_EQ(levels("Xref 0,1000,2750 ^C"), kNone);

    run("NEW " + attach + " 0,5000,0 1 1 0 SAVEAS C:\\p\\middle.dwg CLOSE");
    // The offsets of the nested attachments add up: x is 1000 + 20000 and y is 5000.
    run(std::string("NEW XREF Attach C:\\p\\middle.dwg 20000,0,0 1 1 0 ") + kPlan);
    EXPECT_EQ(levels("Xref 21000,5000"), ofDuct);

    // The scale of -2 puts the duct's x = 1000 at -2000, while the levels remain those of the
    // referenced drawing.
    run("NEW " + attach + " 0,0 -2 2 0 " + kPlan);
    EXPECT_EQ(levels("Xref -2000,60 -2000,40"), ofDuct);
}

}  // namespace
