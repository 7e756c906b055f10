/*
 * Makes sections from marks, updates them and checks what they draw, line by line, against
 * coordinates worked out from the model. A test fills the drawing, adds a mark, and calls
 * addSection with a pick on the mark and a place; the mark's first point, or its reference point
 * if it has one, comes to lie on that place. The display mode and options have to be set before a
 * section is made or updated, since it changes only then. Where nothing may change, filed() is
 * compared before and after, and undo steps clear the drawing between rounds.
 */
#include "api/flat/section_exports.h"
#include "platform/host/database/block_record.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/records/line_kinds.h"
#include "platform/siblings/electrical/electrical_module.h"
#include "platform/windows/modules.h"
#include "project/viewports/viewport_options.h"
#include "sections/section_jig.h"
#include "sections/section_maker.h"
#include "sections/section_volume.h"
#include "tests/sections/section_fixture.h"
#include "tests/support/product/network_office.h"

using network::rectangular;
using network::spiro;
using network::steelPipe;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

/// Half the diagonal of a circle of that radius, along an axis.
double eighthOf(double radius) {
    // The end of a radius at 45 degrees is this far from the centre along X and along Y: for 62.5
    // it is about 44.2. The diagonals of a cut round duct end there.
    return radius / std::sqrt(2);
}

// Works on its own copy, so the caller's picture stays whole. Only lines that carry the linetype
// HIDDEN themselves are kept.
DrawList hiddenLinesOf(DrawList picture) {
    std::erase_if(picture, [](const DrawnPrimitive& line) {
        return acdbSymbolName(line.traits.linetype) != "HIDDEN";
    });
    return picture;
}

using OfficeSection = OfficeSectionFixture;
using Marks = SectionFixture;

/// A strip behind the X axis, whose section lies in front of it: height 0 is at y = -5000.
class Strip : public SectionFixture {
protected:
    static constexpr char kFields[] = "lowerLevel = 0, upperLevel = 3000, depth = 2000";

    // Looks towards +Y, so the volume reaches from Y 0 to 2000 and from height 0 to 3000. A point
    // shows at its own X, and at its height less 5000.
    Strip() { addMark(kFields, "0,0 5000,0 \"\" 5000,500"); }

    static int make(std::string_view fields = {}) { return addSection("100,0", "0,-5000", fields); }
};

}  // namespace

TEST_F(OfficeSection, ShowsCutDuctsWhatLiesBehindThemAndTheWalls) {
    addSectionA();

    EXPECT_THAT(parts(), SizeIs(25));
    const DrawList shown = picture();
    EXPECT_NEAR(extentsOf(shown).minPoint().z, 0, 1e-6);
    EXPECT_NEAR(extentsOf(shown).maxPoint().z, 0, 1e-6);
    const DrawList frame = recordEntity(section());
    EXPECT_THAT(frame, Spans(0, -5500, 10000, -2000));
    EXPECT_THAT(textsOf(frame), ElementsAre("A - A"));
    EXPECT_THAT(only(PrimitiveKind::kText, frame).at(0).points, ElementsAre(IsAt(4700, -5900, 0)));

    const double half = eighthOf(62.5);
    EXPECT_THAT(radiiAbout(pictureOf(named("branch")), {3000, -2500}), ElementsAre(62.5));
    // A cut duct is crossed out by both diagonals, each checked from end to end on the circle.
    EXPECT_THAT(shown, ShowsLine(3000 - half, -2500 - half, 3000 + half, -2500 + half));
    EXPECT_THAT(shown, ShowsLine(3000 - half, -2500 + half, 3000 + half, -2500 - half));
    EXPECT_THAT(radiiAbout(shown, {7000, -2500}), Contains(80));

    const DrawList outlet = pictureOf(named("outlet"));
    EXPECT_THAT(outlet, Spans(8800, -2900, 9200, -2700));
    // The two answers must differ, so exactly one diagonal is drawn across the outlet, whichever
    // of the two it is.
    EXPECT_NE(drawsSegment(outlet, {8800, -2900}, {9200, -2700}),
              drawsSegment(outlet, {8800, -2700}, {9200, -2900}));

    const DrawList main = pictureOf(named("main"));
    EXPECT_THAT(main, Spans(750, -2625, 2887.5, -2375));
    // The main has a radius of 125, so these are its two sides at -2500 + 125 and -2500 - 125,
    // with the centre line between them.
    for (const double y : {-2375, -2500, -2625}) {
        EXPECT_THAT(main, ShowsLine(750, y, 2887.5, y));
    }
    EXPECT_THAT(radiiAbout(shown, {5500, -2800}), SizeIs(1)) << "the tee's, and not its branch's";
    for (const double x : {200, 4000, 9800}) {
        EXPECT_THAT(shown, ShowsLine(x, -5000, x, -2200));
    }
    EXPECT_THAT(run("LIST Crossing 9700,-4000 9900,-3900 \"\""), HasSubstr("\\walls.dwg"));
}

TEST_F(OfficeSection, OptionsChooseWhatIsCut) {
    addSectionA("option6 = 0");
    EXPECT_THAT(parts(), SizeIs(24));
    // Option 6 brings back the one part it had left out, and option 5 takes away two, so 25
    // becomes 23.
    update("option6 = 1, option5 = 0");
    EXPECT_THAT(parts(), SizeIs(23));

    run("ZIRNLOADE");
    // The function is looked up by name in the loaded module, so ZIRNLOADE has to run first.
    const auto addBox =
        win::findExport<decltype(qme_add_box)>(win::moduleByName("Qme17.arx"), "qme_add_box");
    AcDbObjectId tray;
    addBox(drawing(), QmeType::kCableTray,
           AcGeBoundBlock3d(AcDbExtents({1000, 2000, 2700}, {1300, 4000, 2760})), tray);
    // An update without fields keeps the options of the last one. With option 5 still off, the
    // tray makes 23 into 24.
    update();
    EXPECT_THAT(parts(), SizeIs(24));
    // The tray is 1000 to 1300 wide and 2700 to 2760 high, which shows at -2300 to -2240. The
    // window leaves 10 around it.
    EXPECT_THAT(run("LIST Crossing 990,-2310 1310,-2230 \"\""), HasSubstr("From QME: t"));
    update("option2 = 0");
    EXPECT_THAT(parts(), SizeIs(23));
}

TEST_F(OfficeSection, LooksInAnyDirection) {
    // Looks towards -Y, where the line's start is the right end of the section. It grows to the
    // left of the place: X 2000 of the model shows at 20000 - 2000 = 18000.
    addMark("lowerLevel = 0, upperLevel = 1000", "0,1000 7000,1000 \"\" 7000,0");
    addSection("500,1000", "20000,20000");

    EXPECT_THAT(pictureOf(named("radiator")), Spans(17500, 20250, 18500, 20750));
    EXPECT_THAT(picture(), ShowsLine(14000, 20300, 17500, 20300));
}

TEST_F(OfficeSection, PolygonIsSeenFromAboveAndKeepsItsHeights) {
    // The corner 8000,500 lands on 20000,10000, so everything moves by 12000 and 9500. The heights
    // 2100 to 2300 stay as they are.
    addMark("isPolygon = 1, lowerLevel = 0", "8000,500 9500,500 9500,3000 8000,3000 \"\"");
    addSection("8500,500", "20000,10000");

    EXPECT_THAT(parts(), SizeIs(2));
    const DrawList duct = pictureOf(named("outlet"));
    EXPECT_THAT(duct, Spans(20800, 10500, 21200, 12500));
    EXPECT_NEAR(extentsOf(duct).minPoint().z, 2100, 1e-6);
    EXPECT_NEAR(extentsOf(duct).maxPoint().z, 2300, 1e-6);
}

TEST_F(Marks, PolygonShowsSolidRunsWithoutCentreLinesAndCutsRisers) {
    // Starts 500 outside the polygon and is cut off at its edge, so it shows from 10000 and not
    // from 9500. Its sides lie 125 to either side of Y 500.
    const AcDbObjectId level = network::run({-500, 500, 1000}, {1500, 500, 1000});
    // Goes on past the top of the volume, so it is cut there and gets the crossing diagonals.
    const AcDbObjectId riser = network::run({500, 1500, 0}, {500, 1500, 4000});
    run("ZIRNCHVM On D 3D");
    addMark("isPolygon = 1", "0,0 2000,0 2000,2000 0,2000 \"\"");
    addSection("100,0", "10000,0");

    EXPECT_THAT(pictureOf(level), ShowsLine(10000, 375, 11500, 375));
    EXPECT_THAT(pictureOf(level), ShowsLine(10000, 625, 11500, 625));
    EXPECT_THAT(pictureOf(level), Not(ShowsLine(10000, 500, 11500, 500)));
    const double half = eighthOf(125);
    EXPECT_THAT(pictureOf(riser), ShowsLine(10500 - half, 1500 - half, 10500 + half, 1500 + half));
}

TEST_F(Strip, RoundProvisionShowsItsSidesHoweverItsBlockIsTurned) {
    // The provision becomes a block, so that the same shape can be inserted at several angles.
    run("ZIRNADDVOID ROund 0,0,1000 0,0,1 300 200 6 BLOCK void 0,0 Last \"\" Erase");
    for (const std::string turn : {"0", "45", "90"}) {
        SCOPED_TRACE(turn);
        run("INSERT void 1000,500 1 1 " + turn);
        ASSERT_EQ(make(), 1);

        EXPECT_THAT(picture(), Spans(900, -4000, 1100, -3699));
        EXPECT_THAT(picture(), ShowsLine(900, -4000, 900, -3700));
        EXPECT_THAT(picture(), ShowsLine(1100, -4000, 1100, -3700));
        // The sides of a round body depend on where the eye is. An edge of the model that turned
        // with the block must not appear between them.
        EXPECT_THAT(picture(), Not(ShowsLine(1000, -4000, 1000, -3700)));
        // Takes back the section and the insertion. The mark from the constructor stays for the
        // next angle.
        run("U U");
    }
}

TEST_F(Marks, PolygonShowsEachSideOfALevelRoundProvisionOnce) {
    run("ZIRNADDVOID ROund 500,1000,1000 1,0,0 300 200 6");
    addMark("isPolygon = 1", "0,0 2000,0 2000,2000 0,2000 \"\"");
    addSection("100,0", "10000,0");

    for (const double y : {900, 1100}) {
        // Lines are counted one by one, because ShowsLine would also be content with two on top of
        // each other. The provision is 200 wide about Y 1000, hence 900 and 1100.
        EXPECT_EQ(std::ranges::count_if(picture(),
                                        [&](const DrawnPrimitive& line) {
                                            return drawsSegment({line}, {10500, y}, {10800, y});
                                        }),
                  1);
    }
}

TEST_F(OfficeSection, ReferencePointComesToLieOnThePlace) {
    // The reference at 4000 and level 2500 lands on 0,-5000. The branch is at 3000 on the same
    // level, so it shows 1000 to the left of the place.
    addMark(std::string(kFieldsOfA) + ", hasReference = 1, referenceLevel = 2500",
            std::string(kPicksOfA) + " 4000,3000");
    addSection("1500,3000", "0,-5000");
    EXPECT_THAT(radiiAbout(picture(), {-1000, -5000}), Contains(62.5));

    // An update has no place to go by, so the section must find the same position from the
    // reference it has stored.
    update();

    EXPECT_THAT(radiiAbout(picture(), {-1000, -5000}), Contains(62.5));
    AcGePoint3d reference;
    ASSERT_TRUE(openForRead<ZIRNSection>(section())->getReferencePoint(reference));
    EXPECT_THAT(reference, IsAt(0, -5000, 0));
}

TEST_F(OfficeSection, FollowsTheDisplayModeOfTheViewport) {
    addSectionA();
    // Kept before the mode changes, to compare the number of lines with the 3D picture at the end.
    const DrawList mainIn2d = pictureOf(named("main"));

    run("ZIRNCHVM On D 1D");
    update();
    // In 1D the main shrinks to its axis, so its upper and lower bounds are both -2500.
    EXPECT_THAT(pictureOf(named("main")), Spans(750, -2500, 2887.5, -2500));
    EXPECT_THAT(radiiAbout(pictureOf(named("branch")), {3000, -2500}), Contains(62));

    run("ZIRNCHVM On D 3D");
    update();
    EXPECT_THAT(parts(), SizeIs(25));
    EXPECT_THAT(pictureOf(named("main")), SizeIs(mainIn2d.size()));
    EXPECT_THAT(pictureOf(named("main")), Spans(750, -2625, 2887.5, -2375));
}

TEST_F(OfficeSection, HiddenLinesOutlastAnUpdateAndAReopening) {
    run("LINE 6500,5800,1000 6500,5800,2900 \"\" LINE 7500,5800,1000 7500,5800,2900 \"\"");
    // Reads the picture anew on each call, so it can be asked after the making, the update and the
    // reopening alike. Each line must be hidden between heights 2100 and 2300 and plain up to
    // 2000.
    const auto expectHidden = [] {
        DrawList hidden;
        DrawList plain;
        for (const DrawnPrimitive& line : picture()) {
            (acdbSymbolName(line.traits.linetype) == "HIDDEN" ? hidden : plain).push_back(line);
        }
        for (const double x : {6500, 7500}) {
            EXPECT_THAT(hidden, ShowsLine(x, -2900, x, -2700));
            EXPECT_THAT(plain, ShowsLine(x, -4000, x, -3000));
        }
    };

    addSectionA("option8 = 1");
    expectHidden();
    update();
    expectHidden();
    saveAndRestart();
    expectHidden();
}

TEST_F(Strip, OnlyWidePipesHaveACentreLine) {
    run("ZIRNCHVM On P 2D");
    const AcDbObjectId wide = network::run({500, 500, 1000}, {1500, 500, 1000}, steelPipe(100));
    const AcDbObjectId thin = network::run({500, 500, 2000}, {1500, 500, 2000}, steelPipe(15));
    ViewportOptions options;
    getCurrentViewportOptions(options, /*follow=*/true);
    // Adds the pipes to whatever already has a centre line. The limit of 50 lies between the two
    // pipes of 100 and 15.
    options.main.centreLines |= CentreLines::kPipes;
    options.main.centreLineMinDiameter = 50;
    ASSERT_TRUE(setCurrentViewportOptions(options));
    make();

    EXPECT_THAT(pictureOf(wide), ShowsLine(500, -4000, 1500, -4000));
    EXPECT_THAT(pictureOf(thin), Not(ShowsLine(500, -3000, 1500, -3000)));
}

TEST_F(Strip, InsulationStandsAloneIn3d) {
    network::run({1000, -1000, 2000}, {1000, 1000, 2000}, spiro(250).insulated());
    make();
    // The duct has a radius of 125 and its insulation adds 50. In 3D only the outer circle of 175
    // is left.
    EXPECT_THAT(radiiAbout(picture(), {1000, -3000}), ElementsAre(125, 175));

    run("ZIRNCHVM On D 3D");
    update();

    EXPECT_THAT(radiiAbout(picture(), {1000, -3000}), ElementsAre(175));
}

TEST_F(Strip, FlexibleDuctsAndCollarsAreDrawnByTheirRules) {
    const AcDbObjectId flexible =
        network::run({0, 500, 500}, {600, 500, 500}, network::flexible(100));
    const AcDbObjectId main = network::run({1000, 500, 2000}, {4000, 500, 2000}, spiro(400));
    const network::Tee tee = network::tee(main, {2000, 500, 2000}, {2000, 500, 500}, spiro(100));
    constexpr int kCollarSubtype = 912;
    openForWrite<ZIRNPathwayConnector>(tee.fitting)->setSubtype(kCollarSubtype);
    make();

    // The flexible duct reaches 55 to either side of its axis at -4500, 5 more than its radius,
    // and stops at 540 of its 600.
    EXPECT_THAT(pictureOf(flexible), Spans(0, -4555, 540, -4445));
    const DrawList drop = pictureOf(tee.branch);
    const double top = extentsOf(drop).maxPoint().y;
    EXPECT_THAT(drop, ShowsLine(1950, -4500, 2050, -4500));
    // The drop has an end line at its free lower end but none at the top, where it meets the
    // collar.
    EXPECT_THAT(drop, Not(ShowsLine(1950, top, 2050, top)));
}

TEST_F(Strip, EmptyVolumeMakesNothing) {
    network::run({1000, -100, 2000},
                 {3000, -100, 2000});  // Its body reaches in, its axis does not.
    const auto before = filed();

    // The script gives no place to put the section, because the command ends before it would ask
    // for one.
    EXPECT_THAT(run("ZIRNADDSECTION \"\" 100,0" + dialog("")),
                HasSubstr("Nothing reaches into the section's volume.\nmakeNewSectionU 0"));

    EXPECT_EQ(filed(), before);
}

TEST_F(Strip, PickThatMissesAsksAgainAndOneUndoTakesAllBack) {
    network::run({1000, -1000, 2000}, {1000, 1000, 2000});
    const auto before = filed();

    // The first pick misses the mark, so the second answers the repeated question. Both belong to
    // one command, and one U has to undo it whole.
    EXPECT_EQ(addSection("1000,-900 100,0", "0,-5000"), 1);
    EXPECT_THAT(run("ZIRNISSECTION" + selection(section())),
                HasSubstr("isZirnSection 1\nisZirnSectionMark 0"));
    run("U");

    EXPECT_EQ(filed(), before);
}

TEST_F(Strip, CancelsAndLocksLeaveNothing) {
    network::run({1000, -1000, 2000}, {1000, 1000, 2000});
    const auto before = filed();
    const std::string start = "ZIRNADDSECTION \"\" 100,0";

    // Each script breaks off at a later question than the one before, first for the mark and then
    // for the section. The literal is wrapped so that all elements have one type, which the braced
    // list needs.
    for (const std::string& lines :
         {"ZIRNADDMARK Marks \"\" 1" + dialog("", "Cancel"),
          "ZIRNADDMARK Marks \"\" 1" + dialog("") + "0,0 ^C",
          "ZIRNADDMARK Marks \"\" 1" + dialog("") + "0,0 900,0 900,900 ^C",
          "ZIRNADDMARK Marks \"\" 1" + dialog("hasReference = 1") + "0,0 900,0 \"\" 0,900 ^C",
          std::string("ZIRNADDSECTION \"\" ^C"), start + dialog("", "Cancel"),
          start + dialog("") + "~100,200 ^C"}) {
        // A cancel answers 1, just as a success does, while a refusal answers 0. Only filed()
        // shows that nothing was made.
        EXPECT_EQ(answerOf(lines), 1) << lines;
        EXPECT_EQ(filed(), before) << lines;
    }
    for (const std::string layer : {"ZIRN_SECTION_PARTS", "ZIRN_SECTION_FRAMES"}) {
        run("LAYER New " + layer + " LOck " + layer + " \"\"");
        EXPECT_EQ(answerOf(start + dialog("")), 0);
        EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("locked layer")));
        EXPECT_EQ(filed(), before);
        // Without this the second round would still fail on the first layer, and would not test
        // its own.
        run("LAYER Unlock " + layer + " \"\"");
    }
}

TEST_F(Strip, CancelAtAnyStageLeavesNothingOrAWholeSection) {
    for (const double x : {1000, 2000, 3000, 4000, 4500}) {
        network::run({x, -1000, 2000}, {x, 1000, 2000});
    }
    const auto before = filed();

    // Each window shows two positions as it opens. The first shows 7 objects, the second 5.
    for (const int positions : {0, 2, 3, 5}) {
        vyldlg_progress_cancelAfter(positions);
        EXPECT_EQ(answerOf("ZIRNADDSECTION \"\" 100,0" + dialog("option8 = 1")), 1);
        EXPECT_EQ(filed(), before) << positions;
    }
    // By now the section is whole, so the cancel no longer takes it back: all five parts stay
    // although the progress stops at 0.5.
    vyldlg_progress_cancelAfter(8);
    EXPECT_EQ(make("option8 = 1"), 1);
    EXPECT_EQ(vyldlg_progress_display().percent, 0.5);
    EXPECT_FALSE(vyldlg_progress_isRunning());
    EXPECT_THAT(parts(), SizeIs(5));
}

TEST_F(Strip, PartThatThrowsFailsCreationAndUpdateAndChangesNothing) {
    // A run like any other until its variables are asked for, so the failure comes in the middle
    // of the work.
    class DamagedRun : public ZIRNPathwaySegment {
        using ZIRNPathwaySegment::ZIRNPathwaySegment;
        bool writeVariables(QVar2&, PartStyleRecord*) const override {
            throw std::runtime_error("damaged");
        }
    };
    network::run({1000, -1000, 2000}, {1000, 1000, 2000});
    // Made while there is only the sound run, so that the later update has a section to work on.
    make();
    auto damaged = std::make_unique<DamagedRun>(AcGePoint3d(2000, -1000, 900),
                                                AcGePoint3d(2000, 1000, 900), AcGeVector3d::kZAxis);
    network::putInSystem(*damaged, spiro(250));
    damaged->setDuctSize(spiro(250).size);
    network::add(std::move(damaged));
    const auto before = filed();

    // The sound run comes first, so its section part is in the drawing by then.
    EXPECT_EQ(answerOf("ZIRNADDSECTION \"\" 100,0" + dialog("")), 0);
    EXPECT_EQ(filed(), before);
    EXPECT_EQ(update(), 0);
    EXPECT_EQ(filed(), before);
}

TEST_F(Strip, ModelSpaceThatTakesNothingFailsTheMaker) {
    network::run({1000, -1000, 2000}, {1000, 1000, 2000});
    const auto before = filed();
    AcDbObjectIdArray made;
    {
        // While this is open for reading, the maker cannot open the model space for writing. It
        // must live until make() returns and be closed before filed() looks at the drawing.
        const auto space = openForRead<AcDbBlockTableRecord>(drawing().modelSpaceId());
        SectionMaker maker(
            *volumeOfMark(mark()),
            {.database = &drawing(), .filterFlags = filterFlagsOf({.option4 = true})});
        EXPECT_EQ(maker.make(made), SectionOutcome::kFailed);
    }
    EXPECT_THAT(made, IsEmpty());
    EXPECT_EQ(filed(), before);
}

TEST_F(Marks, EveryKindOfPartIsShown) {
    network::office();
    addMark("isPolygon = 1, lowerLevel = -9000, upperLevel = 9000",
            "-20000,-20000 40000,-20000 40000,40000 -20000,40000 \"\"");
    ASSERT_EQ(addSection("0,-20000", "50000,0"), 1);

    for (const AcDbObjectId id : all<ZIRNPart>()) {
        const auto part = openForRead<ZIRNPart>(id);
        // Open ends may have nothing to draw, all other kinds must show something.
        if (part->partType() != PartType::kOpenEnd) {
            EXPECT_THAT(pictureOf(id), Not(IsEmpty())) << part->isA()->name() << part->partType();
        }
    }
}

TEST_F(Strip, SectionFollowsTheCursorAndStaysWhereItWas) {
    network::run({1000, -1000, 2000}, {1000, 1000, 2000});
    addSection("100,0", "0,0");
    // Static, because the command takes a plain function and the lambda can capture nothing.
    static DrawList dragged;
    acedRegCmds()->addCommand("Test", "DRAG", "DRAG", ACRX_CMD_MODAL, [] {
        SectionJig jig;
        jig.attach({parts().at(0)}, section());
        jig.askPoint();
        dragged = jig.picture();
    });

    // Moves the cursor to 100,200 without picking, then cancels, so the jig has drawn but nothing
    // is placed.
    run("DRAG ~100,200 ^C");

    EXPECT_THAT(dragged, ShowsLine(100, 200, 5100, 200));
    // The circle at 1000,2000 is dragged along by 100,200. The exchange also empties the static
    // list, so a repeated run cannot find an old picture.
    EXPECT_THAT(radiiAbout(std::exchange(dragged, {}), {1100, 2200}), ElementsAre(125));
    EXPECT_THAT(recordEntity(section()), Spans(0, 0, 5000, 3000));
    EXPECT_THAT(radiiAbout(picture(), {1000, 2000}), ElementsAre(125));
}

TEST_F(Strip, NamedLayersCountOnlyWhenAllAreGiven) {
    network::run({1000, -1000, 2000}, {1000, 1000, 2000});
    run("LINE 0,900,100 900,900,100 \"\"");
    // The frame's layer comes first, then those of the parts: the duct and then the line.
    const auto layers = [] {
        std::vector<std::string> names{acdbSymbolName(openForRead(section())->layerId())};
        for (const AcDbObjectId id : parts()) {
            names.push_back(acdbSymbolName(openForRead(id)->layerId()));
        }
        return names;
    };

    // One of the layer names is empty, and that sends the frame and all parts to the default
    // layers.
    run("ZIRNADDSECTION Frame \"\" 1 2 Plain \"\" Design 3 100,0" + dialog("") + "0,-5000");
    EXPECT_THAT(layers(), Each(testing::StartsWith("ZIRN_SECTION")));

    run("U ZIRNADDSECTION Frame \"\" 1 2 Plain Cables Design 3 100,0" + dialog("") + "0,-5000");
    EXPECT_THAT(layers(), ElementsAre("Frame", "Plain", "Design"));

    // An update takes new layers for the parts only, the frame stays where it was.
    run("ZIRNUPDSECTION Layers" + selection(section()) + "A B C 4" + dialog(""));
    EXPECT_THAT(layers(), ElementsAre("Frame", "A", "C"));

    run("ITAV updateOldSectionA " + section().handle().ascii() + " D E F 4" + dialog(""));
    EXPECT_THAT(layers(), ElementsAre("Frame", "D", "F"));

    // Takes back both updates and the section, so that section() has only the new one to find.
    run("U U U ITAV makeNewSectionA G \"\" 1 2 H I J 3 100,0" + dialog("") + "0,-5000");
    EXPECT_THAT(layers(), ElementsAre("G", "H", "J"));
    EXPECT_EQ(openForRead(section())->colorIndex(), 1);
}

TEST_F(Marks, SteppedLineInATurnedUcsGivesAnUprightSection) {
    // The user's X is the world's Y. One duct crosses each step.
    network::run({1000, 1000, 2000}, {-3000, 1000, 2000});
    network::run({-800, 3000, 1000}, {-3000, 3000, 1000}, spiro(160));
    // Ends at the user's Y 800, before the second step of the line at 1000, so it must not show.
    // That leaves two parts.
    network::run({1000, 3500, 1000}, {-800, 3500, 1000});
    run("UCS 3point 0,0 0,1 -1,0");
    addMark("lowerLevel = 0", "0,0 2000,0 2000,1000 4000,1000 \"\" 4000,2000");
    addSection("500,0", "0,-5000");

    // The second pass checks the section after an update in the world's axes, which must not turn
    // or move it.
    for (int pass = 0; pass < 2; ++pass) {
        EXPECT_THAT(recordEntity(section()), Spans(2000, 0, 5000, 4000));
        EXPECT_THAT(parts(), SizeIs(2));
        EXPECT_THAT(radiiAbout(picture(), {3000, 1000}), ElementsAre(125));
        EXPECT_THAT(radiiAbout(picture(), {4000, 3000}), ElementsAre(80));
        run("UCS World");
        update();
    }
}

TEST_F(Marks, PartsOfTurnedAndMirroredReferencesFaceTheEye) {
    network::route({{0, 0, 1000}, {2000, 0, 1000}, {2000, 0, 2500}});
    const AcDbHandle riser =
        network::run({1000, -1000, 0}, {1000, -1000, 2500}, rectangular(400, 200)).handle();
    run("QSAVE CLOSE NEW");
    connect("C:\\p\\b.dwg");
    addMark("lowerLevel = 0, depth = 3000", "2000,-500 2000,3000 \"\" 0,3000");

    for (const std::string scalesAndAngle : {"1 1 90", "1 -1 90"}) {
        run("XREF Attach C:\\p\\a.dwg 0,0 " + scalesAndAngle);
        addSection("2000,-400", "10000,0");

        // Turned by 90 degrees, the bend's upright leg stands at Y 2000, which shows at 12500.
        // With a bend radius of 250 the centre is at 12250,1250, and the arcs are 250 - 125 and
        // 250 + 125.
        EXPECT_THAT(radiiAbout(picture(), {12250, 1250}, PrimitiveKind::kArc),
                    testing::IsSupersetOf({125, 375}));
        // The mirrored riser comes to lie at X -1000, on the far face of the volume. Unmirrored it
        // stands at Y 1000, which shows at 11500 with 200 to either side.
        if (scalesAndAngle == "1 1 90") {
            EXPECT_THAT(pictureOf(partsOf(riser, u"\\a.dwg")), Spans(11300, 0, 11700, 2500));
        }
        run("U U");
    }
}

TEST_F(FarFromTheOrigin, WhatASectionDrawsLiesInItsFrame) {
    network::run(onFloor(3000, 0, -1000), onFloor(3000, 0, 5000));
    network::run(onFloor(1000, 500, 1000), onFloor(2000, 500, 1000));
    run("LINE 500,500,6000 500,1500,6000 \"\"");
    addMark("lowerLevel = 0, upperLevel = 3000, depth = 2000", "0,0 5000,0 \"\" 5000,500");
    run("ZIRNEDITMARK" + selection(mark()) + dialog("hasReference = 1, referenceLevel = 1000") +
        "1000,700");

    for (const std::string mode : {"1D", "2D"}) {
        run("ZIRNCHVM On D " + mode);
        ASSERT_EQ(addSection("100,0", "20000,-8000"), 1);

        // The reference is 1000 from the line's start and 1000 above the lower level, so the frame
        // starts at 20000 - 1000 and -8000 - 1000. It is 5000 wide and 3000 high.
        const AcDbExtents frame(onFloor(19000, -9000), onFloor(24000, -6000));
        EXPECT_THAT(recordEntity(section()), Spans(frame.minPoint().x, frame.minPoint().y,
                                                   frame.maxPoint().x, frame.maxPoint().y));
        EXPECT_THAT(parts(), SizeIs(3));
        for (const DrawnPrimitive& line : picture()) {
            for (const AcGePoint3d& point : line.points) {
                // Parts may reach out of the frame by 250. The huge third value leaves heights out
                // of the check.
                const AcGeVector3d runWidth(250, 250, 1e9);
                EXPECT_TRUE(AcDbExtents(frame.minPoint() - runWidth, frame.maxPoint() + runWidth)
                                .contains(point))
                    << line;
            }
        }
        run("U");
    }
}

TEST_F(Strip, SingleLineRiserInTheSectionLineIsCutSquare) {
    run("ZIRNCHVM On D 1D");
    network::run({3000, 0, -1000}, {3000, 0, 5000}, spiro(400));
    make();

    // The riser goes on past both levels, so it is cut at height 0 and at 3000, each time over its
    // full width of 400.
    EXPECT_THAT(picture(), ShowsLine(2800, -5000, 3200, -5000));
    EXPECT_THAT(picture(), ShowsLine(2800, -2000, 3200, -2000));
    EXPECT_THAT(only(PrimitiveKind::kCircle, picture()), IsEmpty());
}

TEST_F(Strip, RectangularRunHidesWhatLiesBehindItsEnd) {
    network::run({2000, 500, 1000}, {2000, 1000, 1000}, rectangular(400, 200));
    run("LINE 2000,1500,0 2000,1500,3000 \"\"");
    // Must be asked for before the section is made, while the line is still the last entity.
    const AcDbObjectId upright = modelSpaceEntities().last();
    make("option8 = 1");

    // The run is 200 high about 1000, so it hides the line from height 900 to 1100, though it ends
    // 500 before it.
    EXPECT_THAT(hiddenLinesOf(pictureOf(upright)), Spans(2000, -4100, 2000, -3900));
}

TEST_F(Strip, UpdateInAnyViewFindsTheHiddenLines) {
    network::run({500, 500, 1500}, {4500, 500, 1500}, spiro(400));
    network::run({3000, 1500, 500}, {3000, 1500, 2500}, spiro(160));
    make("option8 = 1");
    // What hides what is seen from the section's own side, so the view at the time of the update
    // must not matter. Top is set again before the picture is read.
    run("VIEW Right");
    update();

    run("VIEW Top");
    EXPECT_THAT(hiddenLinesOf(picture()), Spans(2920, -3700, 3080, -3300));
}

TEST_F(Strip, PartsOfANetworkHideOnlyWhatLiesBehindThem) {
    const AcDbObjectId main =
        network::run({500, 500, 1500}, {4500, 500, 1500}, spiro(400).insulated());
    network::accessory(main, {1000, 500, 1500});
    network::collar(main,
                    network::run({2000, 500, 1500}, {2000, 500, 2900}, spiro(160).insulated()));
    network::tee(main, {3000, 500, 1500}, {3000, 500, 2900}, spiro(160).insulated());
    const AcDbObjectId behind = network::run({4000, 1500, 500}, {4000, 1500, 2500}, spiro(160));

    make("option8 = 1");

    // Over the whole picture only the far riser may be hidden, so the joined parts do not hide
    // each other. It is hidden 300 above and below the main's axis, more than the bare radius of
    // 200.
    EXPECT_THAT(hiddenLinesOf(picture()), Spans(3920, -3800, 4080, -3200));
    EXPECT_THAT(hiddenLinesOf(pictureOf(behind)), Spans(3920, -3800, 4080, -3200));
}

TEST_F(Marks, LieWherePickedOnAFloorThatIsTurnedAndRaised) {
    run("NEW");
    connect("C:\\p\\b.dwg", {1000, 2000, 5000}, {0, 1, 0});

    // Levels count from the floor, so 0 is stored as 5000. The outline stays where it was picked,
    // neither moved nor turned with the floor, and the 2500 of the last point has no effect on it.
    addMark("lowerLevel = 0, depth = 3000", "0,3000 10000,3000 \"\" 10000,4000,2500");

    const SectionMarkData data = openForRead<ZIRNSectionMark>(mark())->getSectionData();
    EXPECT_THAT(data.outline, ElementsAre(IsAt(0, 3000, 5000), IsAt(10000, 3000, 5000),
                                          IsAt(10000, 6000, 5000), IsAt(0, 6000, 5000)));
    EXPECT_EQ(data.lowerLevel, 5000);
    EXPECT_EQ(data.upperLevel, 8000);
    EXPECT_EQ(data.textHeight, 175);
    EXPECT_THAT(modelSpaceEntities(), SizeIs(2)) << "the floor origin, and no temporary line";
}

TEST_F(Marks, TakeANamedLayerThatCanBeUsed) {
    EXPECT_EQ(answerOf("ZIRNADDMARK Marks CONTINUOUS 1" + dialog("") + "0,0 900,0 \"\" 900,900"),
              1);
    EXPECT_EQ(acdbSymbolName(openForRead(mark())->layerId()), "Marks");
    EXPECT_EQ(openForRead(mark())->colorIndex(), 1);

    run("U ITAV makeNewSectionMarkA Marks \"\" 3" + dialog("") + "0,0 900,0 \"\" 900,900");
    EXPECT_EQ(acdbSymbolName(openForRead(mark())->layerId()), "Marks");
    EXPECT_EQ(openForRead(mark())->colorIndex(), 3);

    // The layer exists but is switched off, so the command refuses before it asks for anything.
    EXPECT_EQ(answerOf("LAYER OFF Marks \"\" ZIRNADDMARK Marks \"\" 1"), 0);
    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("Layer is off/frozen/locked")));
    EXPECT_FALSE(makeNewSectionMarkA("", nullptr, 1));
}

TEST_F(Marks, NeedPointsAndADirection) {
    // The first script gives no point, the second a polygon of one point. In the third the
    // direction point is right above the line's end, which names no side.
    for (const std::string& answers : {dialog("") + "\"\"", dialog("isPolygon = 1") + "0,0 \"\"",
                                       dialog("") + "0,0 900,0 \"\" 900,0,500"}) {
        EXPECT_EQ(answerOf("ZIRNADDMARK Marks \"\" 1" + answers), 0) << answers;
        EXPECT_THAT(modelSpaceEntities(), SizeIs(1));
    }
}

TEST_F(Strip, UnitThatIsShownByABlockIsCutAsItsModel) {
    run("LINE 0,0 1200,0 \"\" BLOCK AHU 0,0 Last \"\" Erase");
    GeometryModel box;
    // The centre is half the size along each axis, so the box starts at the insertion point: 1200
    // long, 600 deep and 400 high. The block itself is a flat line without height.
    gm_addBox(box, LineKind::kOutline, {600, 300, 200}, AcGeVector3d::kXAxis, AcGeVector3d::kZAxis,
              1200, 600, 400);
    auto unit = std::make_unique<ZIRNPathwayDevice>();
    unit->applyParameters({.partType = PartType::kCustom});
    network::putInSystem(*unit, spiro(125));
    unit->setPosition({2000, 500, -100});
    const AcDbObjectId id = network::add(std::move(unit));
    openForWrite<ZIRNPathwayDevice>(id)->setSymbolBlock(ZIRNPathwayDevice::kAllPresentations,
                                                        u"AHU", false);
    openForWrite<ZIRNPathwayDevice>(id)->setSymbolModel(Presentation::kSolid, &box);

    ASSERT_EQ(make(), 1);

    // The box stands from -100 to 300, which shows at -5100 to -4700. It is drawn whole, although
    // it begins below the lower level.
    EXPECT_THAT(pictureOf(id), Spans(2000, -5100, 3200, -4700));
}
