// Ducts, pipes, trays and the host's own bodies.

#include <algorithm>

#include "api/flat/collision_exports.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/records/part_record.h"
#include "platform/siblings/electrical/electrical_module.h"
#include "platform/windows/modules.h"
#include "tests/editing/collision/collision_fixture.h"
#include "tests/support/host/host_process.h"
#include "tests/support/product/network_office.h"

namespace {

using namespace testing;
using network::rectangular;
using network::spiro;
using network::steelPipe;

// The main duct fills y -200 to 200 and z 2400 to 2600. The duct at x 1000 reaches down to 2500
// and so overlaps it by 100. The round one at x 2000 has its underside at 2755 - 125 = 2630, which
// leaves a gap of 30. The larger pipe passes through the main duct at x 3000 and meets the smaller
// pipe at y 500. A plain check therefore finds three collisions.
class Cross : public CollisionFixture {
protected:
    Cross() {
        alongX(0, 0, 4000, rectangular(400, 200));
        alongY(1000, rectangular(300, 200), 2600);
        alongY(2000, spiro(250), 2755);
        alongY(3000, steelPipe(25));
        alongX(500, 2500, 3500, steelPipe(15));
    }

    // checkLines() leaves the warning dialog open, and the button answers it. The list of that
    // check stays readable, so outlineLines() can be called afterwards.
    static std::string mark(Fields settings, const std::string& layer = "\"\"") {
        return run(checkLines(settings, kEverything, layer) + "button MarkAll");
    }

    // An id that does not open as a line is skipped. The colour must match too, so lines drawn in
    // a colour of their own are not counted unless that colour is asked for.
    static int linesOn(const std::string& layer, int colour = AcDb::kColorByLayer) {
        return static_cast<int>(std::ranges::count_if(modelSpaceEntities(), [&](AcDbObjectId id) {
            const AcDbObjectPointer<AcDbLine> line(id);
            return line && line->layer() == layer && line->colorIndex() == colour;
        }));
    }

    // Two points make one line of an outline. The number comes from the latest check, so ask for
    // it before another check replaces the list.
    static int outlineLines() {
        int count = 0;
        for (const Warning& warning : warnings()) {
            count += static_cast<int>(warning.points.size() / 2);
        }
        return count;
    }

    // Three warnings with a cross of two lines each. It holds only for checks that find the three
    // collisions of the plain network.
    static constexpr int kCrossLines = 3 * 2;
};

TEST_F(Cross, SurfacesDecide) {
    EXPECT_THAT(check(),
                ElementsAre(Collision(1101, {850, -200, 2500}, {1150, 200, 2600}),
                            Collision(1102, {2983, -200, 2483}, {3017, 200, 2517}), OfType(1107)));
    // The window takes in the crossing at x 1000 but not the pipe, which starts at x 2983.
    EXPECT_THAT(check({}, "500,-500 1500,500"), ElementsAre(OfType(1101)));
}

TEST_F(Cross, SettingsChooseThePairsAndAreKept) {
    EXPECT_THAT(check({"ductworkClearance = 30"}), SizeIs(3));
    // The gap to the round duct is 30. A clearance of exactly 30 is kept, and 31 is the first that
    // is not.
    EXPECT_THAT(check({"ductworkClearance = 31"}),
                ElementsAre(OfType(1101), OfType(1101), OfType(1102), OfType(1107)));
    // The overlap of 100 is still found, and the smaller pipe falls below the minimum size, which
    // takes the pair of pipes away.
    EXPECT_THAT(check({"ductworkClearance = -5", "minimumPipeSize = 20"}),
                ElementsAre(OfType(1101), OfType(1102)));
    // The minimum size of 20 still holds from the check before, so switching off ducts against
    // pipes leaves one collision and not two.
    EXPECT_THAT(check({"ductworkPipeLow = 0"}), ElementsAre(OfType(1101)));

    // The fields correct what is typed: the -5 from before reads back as 0, 20000 is cut to 10000,
    // and withArchitecture stays 0. Cancel ends the dialog, and the next check still finds one
    // collision, as after the last OK.
    run("ZIRNCOLLIDE \"\" Settings\nexpect minimumPipeSize = 20\nexpect ductworkClearance = 0\n"
        "field pipeLowClearance = 20000\nexpect pipeLowClearance = 10000\n"
        "field withArchitecture = 1\nexpect withArchitecture = 0\nbutton Cancel\n^C");
    EXPECT_THAT(check(), SizeIs(1));

    // The settings do not outlast the restart, so all three collisions of the plain check are
    // back.
    saveAndRestart();
    EXPECT_THAT(check(), SizeIs(3));
}

TEST_F(Cross, TheLargerClearanceCountsNotTheSum) {
    // The underside of this pipe is at 2667 - 17 = 2650, 50 above the main duct. Clearances of 30
    // and 50 would add up to 80 and report it, but the larger one alone is just kept. With 51 it
    // is reported.
    alongY(500, steelPipe(25), 2667);
    EXPECT_THAT(check({"ductworkClearance = 30", "pipeLowClearance = 50"}), SizeIs(3));
    EXPECT_THAT(check({"pipeLowClearance = 51"}), SizeIs(4));
}

TEST_F(Cross, WhatIsGivenUpAnswersFalseAndLeavesNoProgressWindow) {
    const auto isGivenUp = AllOf(EndsWith("doCollisionCheckU 0\n"), Not(HasSubstr("found")));
    // The answers end the command at different prompts: in the settings, at the first corner and
    // at the second. The last two windows are complete, but one has no width and the other holds
    // no part.
    for (const char* answers :
         {"\nbutton Cancel", "^C", "0,0 ^C", "0,0 End", "0,-500 0,500", "9000,9000 9900,9900"}) {
        EXPECT_THAT(run(std::string("ZIRNCOLLIDE \"\" ") + answers), isGivenUp) << answers;
    }
    // Each window shows four positions for these fifteen parts.
    for (const int positions : {0, 2, 4, 6}) {
        // Five runs with two open ends each make the fifteen parts. By the four positions of a
        // window, 0 and 2 stop within the first one, and 4 and 6 come after it.
        vyldlg_progress_cancelAfter(positions);
        EXPECT_THAT(run(std::string("ZIRNCOLLIDE \"\" ") + kEverything), isGivenUp);
        EXPECT_FALSE(vyldlg_progress_isRunning());
    }
}

TEST_F(Cross, TheDialogListsThePlacesAndMarksLieOnTheGarbageLayer) {
    // The text is matched only up to the first digits of the place, the x of 3000 where the two
    // pipes meet.
    EXPECT_THAT(run(checkLines({}) + "look\nbutton MarkAll"),
                HasSubstr("Collision: pipe and pipe (30"));
    EXPECT_EQ(linesOn("ZIRN_GARBAGE"), kCrossLines + outlineLines());
    // A new check clears the marks of the one before, even though nobody presses MarkAll this
    // time.
    check();
    EXPECT_EQ(linesOn("ZIRN_GARBAGE"), 0);
}

TEST_F(Cross, AMarkerLayerIsEmptiedForEachRunUnlessItIsLocked) {
    // The second name differs only in case and must find the same layer. The count would double if
    // the first marks were not erased.
    for (const char* layer : {"Marks 1", "MARKS 1"}) {
        mark({"useMarkerLayer = 1"}, layer);
        EXPECT_EQ(linesOn("Marks", 1), outlineLines());
        EXPECT_EQ(linesOn("ZIRN_GARBAGE"), kCrossLines);
    }
    run("LAYER Lock Marks \"\"");
    // The locked layer keeps its old lines, whose number is still right because the same
    // collisions are found again. The new outlines join the crosses on the garbage layer.
    mark({}, "Marks 1");
    EXPECT_EQ(linesOn("Marks", 1), outlineLines());
    EXPECT_EQ(linesOn("ZIRN_GARBAGE"), kCrossLines + outlineLines());
}

TEST_F(Cross, AMarkerLayerLosesNoPart) {
    const auto parts = network::filedParts();
    // The test says something only if a run really lies on the layer that is about to be emptied.
    ASSERT_EQ(openForRead(network::runs().front())->layer(), "ZIRN_DUCTWORK_DUCTS");
    mark({"useMarkerLayer = 1"}, "ZIRN_DUCTWORK_DUCTS 1");
    EXPECT_EQ(network::filedParts(), parts);
}

TEST_F(Cross, TheNarrowExportTakesAnAnsiName) {
    // Sets the marker layer option beforehand, as the export is called below without passing
    // through the settings dialog. The option stays for that call.
    check({"useMarkerLayer = 1"});
    // The escape is the single ANSI byte for ä, and it ends before the r, which is no hex digit.
    // The layer is looked up below by its ordinary spelling.
    acedRegCmds()->addCommand("Test", "NARROW", "NARROW", ACRX_CMD_MODAL,
                              [] { EXPECT_TRUE(doCollisionCheckA("M\xE4rken", 3)); });
    run(std::string("NARROW ") + kEverything + "\nbutton MarkAll");
    EXPECT_EQ(linesOn("Märken", 3), outlineLines());
}

using Bodies = CollisionFixture;

// The position is optional, so a warning that has none does not match.
auto MarkedAt(double x, double y, double z) {
    return Field(&Warning::position, Optional(IsAt(x, y, z)));
}

TEST_F(Bodies, ADuctThatIsDrawnTwiceIsOneCollision) {
    alongX(0, 0, 2000, spiro(250));
    alongX(0, 0, 2000, spiro(250));
    alongX(1000, 0, 2000, spiro(250));
    alongX(1000, 1500, 3500, spiro(250));
    // The place is the middle of the shared stretch. The first pair shares 0 to 2000, which gives
    // 1000; the second shares 1500 to 2000, which gives 1750.
    EXPECT_THAT(check(), ElementsAre(MarkedAt(1000, 0, kLevel), MarkedAt(1750, 1000, kLevel)));
}

TEST_F(Bodies, InsulationCountsAndHidesNothingInsideIt) {
    // Both rounds build the same thing, but only the duct at y 0 is insulated. The short pipe lies
    // inside the duct from 500 to 1000, so it is marked at 750. The crossing pipe has its axis 160
    // above that of the duct, outside the bare radius of 125, and is hit only where insulation
    // adds to it.
    for (const double y : {0, 3000}) {
        alongX(y, 0, 2000, y == 0 ? spiro(250).insulated() : spiro(250));
        alongX(y, 500, 1000, steelPipe(15));
        openRun({1500, y - 1000, kLevel + 160}, {1500, y + 1000, kLevel + 160}, steelPipe(15));
    }
    EXPECT_THAT(check(),
                ElementsAre(MarkedAt(750, 0, kLevel), OfType(1102), MarkedAt(750, 3000, kLevel)));
}

TEST_F(Bodies, DuctsThatTouchAreFreeAndATerminalClaimsItsBox) {
    alongX(3000, 0, 2000, rectangular(400, 200));
    // The upper duct starts at 2600, exactly where the lower one ends. Shared faces are not a
    // collision.
    alongX(3000, 0, 2000, rectangular(400, 200), kLevel + 200);
    network::terminal({0, 0, kLevel});
    alongY(200, steelPipe(15), 2350);

    EXPECT_THAT(check(), IsEmpty());
    // The window leaves out the two ducts at y 3000, whose gap of 0 would not keep a clearance of
    // 1 either.
    EXPECT_THAT(check({"ductworkClearance = 1"}, "-900,-900 900,900"), ElementsAre(OfType(1102)));
}

TEST_F(Bodies, SewersAreAGroupOfTheirOwnAndSprinklersAreNot) {
    constexpr int kSewerSystem = 31;
    constexpr int kSprinklerSystem = 41;
    alongX(0, 0, 4000, steelPipe(50).inSystem(kSewerSystem));
    alongY(1000, steelPipe(25).inSystem(kSprinklerSystem));
    alongY(2000, steelPipe(25).inSystem(kSewerSystem));
    alongY(3000, spiro(125), kLevel + 150);
    // The sprinkler pipe against the sewer and the sewer against the sewer give different types,
    // although all are steel pipes. The duct above is not touched yet.
    EXPECT_THAT(check(), ElementsAre(OfType(1108), OfType(1112)));
    // The pipeHigh settings govern the sewers: their own pair is switched off, and a clearance of
    // 100 now reaches the duct, whose underside is at 2650 - 62.5 = 2587.5.
    EXPECT_THAT(check({"pipeHighPipeHigh = 0", "pipeHighClearance = 100"}),
                ElementsAre(OfType(1108), OfType(1103)));
}

TEST_F(Bodies, AValveClaimsItsBox) {
    const AcDbObjectId valve = network::valve({0, 0, kLevel});
    run("BOX -900,-900,0 900,900,2500");
    const std::vector<Warning> found = check({"withOther = 1", "pipeLowClearance = 50"});
    ASSERT_THAT(found, ElementsAre(OfType(1111)));
    // Four lines with two points each. The part that the warning names is the valve, not the solid
    // it meets.
    EXPECT_THAT(found[0].points, SizeIs(2 * 4));
    EXPECT_EQ(found[0].part->objectId, valve);
}

TEST_F(Bodies, AnAngledDamperKeepsItsClearanceButNotBeyondItsPorts) {
    const AcDbObjectId damper = network::damper({0, 0, kLevel});
    openForWrite<ZIRNPathwayComponent>(damper)->setShape(
        std::vector<std::int32_t>{ShapeCode::kRectangularAngle, 200, 200, 200, 300, 300});
    run("BOX 320,-900,2000 400,900,3000");
    alongY(0, steelPipe(25), kLevel - 130);

    EXPECT_THAT(check({"withOther = 1"}), IsEmpty());
    // Of the two neighbours only the pipe below is reported. The solid that begins at x 320 stands
    // past a port, where the clearance does not count.
    EXPECT_THAT(check({"ductworkClearance = 50"}), ElementsAre(OfType(1102)));
}

TEST_F(Bodies, PlacesAreThoseOfTheFloor) {
    run("NEW");
    connect("C:\\p\\b.dwg", {10000, 0, 2000}, AcGeVector3d::kYAxis);
    alongX(0, 0, 2000, spiro(250));
    alongX(0, 0, 2000, spiro(250));
    // The middle of the ducts is 1000, 0, 2500. Less the floor's origin that is -9000, 0, 500, and
    // with the floor's x axis along the drawing's y it becomes 0, 9000, 500. The outline keeps the
    // coordinates of the drawing.
    EXPECT_THAT(check(), ElementsAre(AllOf(MarkedAt(0, 9000, 500),
                                           Collision(1101, {0, -125, 2375}, {2000, 125, 2625}))));
}

using SoundNetwork = CollisionFixture;

TEST_F(SoundNetwork, TheOfficeReportsNothing) {
    network::office();
    EXPECT_THAT(check({"withOther = 1"}), IsEmpty());
}

TEST_F(SoundNetwork, TheTourReportsNothing) {
    const TemporaryFolder folder;
    create_directory(folder / "out");
    // The script runs in a host process of its own, so the warning list cannot be read from here
    // and the printed count has to do.
    const HostRun tour = runHostScript(
        readWholeFile(sourceFolder() / "examples/tour.scr") + checkLines({}), folder.path());
    EXPECT_THAT(tour.output, HasSubstr("\n0 collisions found\n"));
}

TEST_F(SoundNetwork, ARunDoesNotCollideWithWhatSitsOnIt) {
    // The branch starts on the axis of the main run and so lies partly inside it, and the grille
    // sits on its wall at y 200. Only the links between them keep the check quiet.
    const AcDbObjectId main = alongX(0, 0, 4000, spiro(400));
    const AcDbObjectId branch = network::run({1000, 0, kLevel}, {1000, 2000, kLevel}, spiro(160));
    const AcDbObjectId collar = network::collar(main, branch);
    const AcDbObjectId grille = network::grille(main, {3000, 200, kLevel});
    EXPECT_THAT(check(), IsEmpty());
    EXPECT_THAT(check({"ductworkClearance = 100"}), IsEmpty());

    // The same network with the main run last.
    run(formatText(R"(WBLOCK C:\p\b.dwg "" 0,0 H %s H %s H %s ALL "" No OPEN C:\p\b.dwg)",
                   grille.handle().ascii(), collar.handle().ascii(), branch.handle().ascii()));
    // Makes sure that the order has really been turned round, with the grille now first in the
    // drawing. Otherwise the checks below would repeat those above.
    ASSERT_EQ(entityKindOf(openForRead(modelSpaceEntities().first()).get()), EntityKind::kDevice);
    EXPECT_THAT(check(), IsEmpty());
    EXPECT_THAT(check({"ductworkClearance = 0"}), IsEmpty());
}

class Neighbours : public CollisionFixture {
protected:
    // The command comes first because tray() looks for its function in a module that must already
    // be loaded. The duct fills z 2400 to 2600 and is the neighbour in these tests.
    Neighbours() {
        run("ZIRNLOADE");
        alongX(0, 0, 4000, rectangular(400, 200));
    }

    static void tray(const AcGePoint3d& low, const AcGePoint3d& high) {
        AcDbObjectId id;
        win::findExport<decltype(qme_add_box)>(win::moduleByName("Qme17.arx"), "qme_add_box")(
            drawing(), QmeType::kCableTray, AcGeBoundBlock3d(AcDbExtents(low, high)), id);
    }
};

TEST_F(Neighbours, TraysKeepTheirClearanceButNotFromTheirContinuation) {
    tray({1900, -1000, 2630}, {2100, 1000, 2700});
    tray({1900, 1000, 2630}, {2100, 3000, 2700});
    EXPECT_THAT(check({"electricalClearance = 30"}), IsEmpty());
    // The outline is the tray grown by 31 on its sides, cut with the duct: x 1900 - 31 = 1869 to
    // 2131, and z from 2630 - 31 = 2599 to the top of the duct at 2600. The second tray only
    // continues the first and gives no warning.
    EXPECT_THAT(check({"electricalClearance = 31"}),
                ElementsAre(Collision(1104, {1869, -200, 2599}, {2131, 200, 2600})));

    // Passes through the second tray at the same height, so these two collide even without any
    // clearance.
    tray({1000, 2000, 2630}, {3000, 2200, 2700});
    EXPECT_THAT(check({"electricalClearance = 0"}), ElementsAre(OfType(1117)));
}

TEST_F(Neighbours, OtherObjectsCountOnRequestAlsoInBlocksAndFromTheFront) {
    // The solid is 200 wide and taller than the duct, so the shared box has the x of the solid and
    // the y and z of the duct.
    const auto throughTheBox = ElementsAre(Collision(1106, {500, -200, 2400}, {700, 200, 2600}));
    run("BOX 500,-500,0 700,500,2800");
    EXPECT_THAT(check(), IsEmpty());
    EXPECT_THAT(check({"withOther = 1"}), throughTheBox);

    // The solid becomes the content of a block reference. withOther is still on from the check
    // before.
    run("BLOCK Post 100,0 Last \"\" Replace");
    EXPECT_THAT(check(), throughTheBox);

    // In the front view the second number of a corner is the height, so this window spans x 0 to
    // 1000 and z 2000 to 3000.
    run("UCS 3point 0,0,0 1,0,0 0,0,1 VIEW Front");
    EXPECT_THAT(check({}, "0,2000 1000,3000"), throughTheBox);
}

TEST_F(Neighbours, OtherObjectsMeetEachOtherOnRequest) {
    run("BOX 0,2000,0 1000,3000,1000 BOX 500,2500,500 1500,3500,1500");
    // withOther compares these objects with parts only. Their meeting each other needs a setting
    // of its own.
    EXPECT_THAT(check({"withOther = 1"}), IsEmpty());
    EXPECT_THAT(
        check({"otherOther = 1"}),
        ElementsAre(HasOutlineBox(AcGePoint3d(500, 2500, 500), AcGePoint3d(1000, 3000, 1000))));
}

TEST_F(Neighbours, TraysOfAReferenceCountWhereTheWindowMeetsThem) {
    tray({0, 1000, 1050}, {2000, 1200, 1200});
    tray({0, 3000, 1050}, {2000, 3200, 1200});
    run("QSAVE CLOSE NEW");
    connect("C:\\p\\b.dwg");
    // Turned by 90 degrees, a point x, y of the reference lands at 4000 - y, x - 1000. The trays
    // at y 1000 and 3000 thus cross the duct at x 2800 to 3000 and 800 to 1000, and the window
    // below takes in the first of them only.
    run("XREF Attach C:\\p\\a.dwg 4000,-1000 1 1 90");
    alongX(0, 0, 4000, rectangular(400, 200), 1000);

    EXPECT_THAT(check({"withExternalReferences = 1"}), ElementsAre(OfType(1104), OfType(1104)));
    EXPECT_THAT(check({}, "2500,-500 3500,500"),
                ElementsAre(Collision(1104, {2800, -200, 1050}, {3000, 200, 1100})));
}

TEST_F(Neighbours, ATrayThatRunsIntoOneOfAReferenceCollides) {
    tray({0, 1000, 1050}, {2000, 1200, 1200});
    run("QSAVE CLOSE NEW");
    connect("C:\\p\\b.dwg");
    run("XREF Attach C:\\p\\a.dwg 1000,0 1 1 0");
    // The tray of the reference now spans x 1000 to 3000, so the two share the stretch from 2000
    // to 3000. That is more than a continuation, which would only touch.
    tray({2000, 1000, 1050}, {4000, 1200, 1200});

    EXPECT_THAT(check({"withExternalReferences = 1"}), ElementsAre(OfType(1117)));
}

TEST_F(Neighbours, APartThatThrowsEndsTheCheckAndLeavesNothingOpen) {
    class DamagedRun : public ZIRNPathwaySegment {
        using ZIRNPathwaySegment::ZIRNPathwaySegment;
        void buildBodyModel(gm_model& model, const ModelView&,
                            const za2optionstype& options) const override {
            // Throws for the solid alone, so the part can still be drawn as a line and added to
            // the drawing. The damage shows only when the check asks for its body.
            if (options.presentation == Presentation::kSolid) {
                throw std::runtime_error("damaged");
            }
            gm_addLine(model, LineKind::kOutline, startPoint(), endPoint());
        }
    };
    auto damaged = std::make_unique<DamagedRun>(AcGePoint3d(0, 900, 0), AcGePoint3d(900, 900, 0),
                                                AcGeVector3d::kZAxis);
    network::putInSystem(*damaged, spiro(250));
    const AcDbObjectId id = network::add(std::move(damaged));

    EXPECT_THAT(run(checkLines({})), EndsWith("doCollisionCheckU 0\n"));

    EXPECT_FALSE(vyldlg_progress_isRunning());
    // Opening for writing fails while someone else has the part open, so this shows that the check
    // closed it in spite of the exception.
    EXPECT_TRUE(AcDbObjectPointer<AcDbEntity>(id, AcDb::kForWrite));
}

TEST_F(Neighbours, AGroupWithoutPairsIsNotCheckedAgainstOthersEither) {
    tray({1900, -1000, 2630}, {2100, 1000, 2700});
    run("BOX 1000,-500,0 3000,500,2800");
    EXPECT_THAT(check({"withOther = 1"}), ElementsAre(OfType(1106), OfType(1119)));
    // With every electrical pair off, the tray is left out against the solid as well. The duct
    // still meets the solid, as withOther is kept.
    EXPECT_THAT(check({"ductworkElectrical = 0", "pipeLowElectrical = 0", "pipeHighElectrical = 0",
                       "electricalElectrical = 0"}),
                ElementsAre(OfType(1106)));
}

}  // namespace
