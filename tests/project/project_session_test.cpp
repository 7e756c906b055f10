// The live project at work: command bracket, viewports, floor origin, collectors and indicator.

#include <gmock/gmock.h>

#include <limits>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/external_db_array.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/viewports.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/windows/clock.h"
#include "platform/windows/paths.h"
#include "platform/windows/ui/user.h"
#include "project/database_record.h"
#include "project/floor_origin.h"
#include "project/viewports/drawing_options.h"
#include "project/viewports/viewport_options.h"
#include "project/warning_indicator.h"
#include "project/working_drawing.h"
#include "store/variable_ids.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/project_fixture.h"
#include "tests/support/product/test_part.h"

using namespace testing;

namespace {

// With these checks a command also starts in a drawing without a floor origin, which the tests of
// unconnected drawings rely on.
constexpr CommandScope::Checks kAnywhere{true, true, CommandSpace::kEither, true};

using Bracket = ConnectedDrawingFixture;
using Viewports = ConnectedDrawingFixture;
using Settings = ConnectedDrawingFixture;
using FloorOrigin = ProjectFixture;

std::string currentLayerName() {
    return openForRead<AcDbLayerTableRecord>(acdbWorkingDatabase()->clayer())->name();
}

TEST_F(Bracket, SettingsAreTheCommandsUntilItEndsAndNoSecondOneStarts) {
    // The layer and the angle direction are set to values that the command changes, so the checks
    // after the block can tell that they were put back.
    drawing().setClayer(makeLayer("A"));
    drawing().setAngdir(true);
    {
        const CommandScope command(kAnywhere);
        ASSERT_TRUE(command);
        EXPECT_EQ(currentLayerName(), "ZIRN_GARBAGE");
        EXPECT_FALSE(drawing().angdir());
        // This belongs to the running command. The refused second scope must not clear it away.
        externalDatabases().newDatabase();
        takePrintedText();

        // The second scope is a temporary: it is refused and destroyed in this one statement. Its
        // destructor must not undo the settings of the outer command, which is still running.
        EXPECT_FALSE(CommandScope(kAnywhere));

        EXPECT_EQ(takePrintedText(), "\nCan't re-enter Korvex command! (C:\\p\\a.dwg)\n");
        EXPECT_THAT(externalDatabases().databases(), SizeIs(1));
        EXPECT_EQ(currentLayerName(), "ZIRN_GARBAGE");
    }
    EXPECT_EQ(currentLayerName(), "A");
    EXPECT_TRUE(drawing().angdir());
    EXPECT_TRUE(CommandScope(kAnywhere));
    EXPECT_THAT(externalDatabases().databases(), IsEmpty());
}

// Each step adds an obstacle and keeps the earlier ones, so the single message shows which check
// comes first: the current space, then LIMCHECK, then the floor origin. With messages turned off
// the refusal is silent.
TEST_F(Bracket, RefusalsComeInTheirOrder) {
    const auto refusal = [](bool showMessages) {
        win::clearTranscript();
        EXPECT_FALSE(CommandScope({.showMessages = showMessages}));
        return win::transcript();
    };
    eraseFloorOrigin();
    EXPECT_THAT(refusal(true), ElementsAre(HasSubstr("no floor origin")));
    drawing().setLimcheck(true);
    EXPECT_THAT(refusal(true), ElementsAre(HasSubstr("LIMCHECK")));
    EXPECT_THAT(refusal(false), IsEmpty());
    setTileMode(false);
    EXPECT_THAT(refusal(true), ElementsAre(HasSubstr("current space")));
    // A refused command must not have switched to its own layer.
    EXPECT_EQ(currentLayerName(), "0");
}

TEST_F(Bracket, ClosingItsDrawingEndsTheCommand) {
    const CommandScope command(kAnywhere);
    // The scope is still alive here and ends only with the test, when its drawing is long gone, so
    // its destructor has to cope with that.
    requireOk(acDocManager()->closeDocument(curDoc()));
    EXPECT_FALSE(isCommandRunning());
}

TEST_F(Bracket, NewWarningsMakeTheButtonBlink) {
    // With the clock stopped, the times noted for the button do not depend on how fast the test
    // runs.
    win::stopClock();
    ASSERT_EQ(win::loadMenuFile((binaryFolder() / "Korvex.mnu").string()), std::nullopt);
    const auto button = findToolbarButton(kWarningButtonTag);
    ASSERT_TRUE(button);
    // Runs an empty command and waits until the button is at rest. The list returned holds all
    // changes since the start, not just those of this command.
    const auto bitmapsAfterCommand = [&] {
        EXPECT_TRUE(CommandScope(kAnywhere));
        waitForWarningIndicator();
        return button->bitmapChanges();
    };
    EXPECT_THAT(bitmapsAfterCommand().at(0).smallBitmap, EndsWith("\\NoErrorSmall.bmp"));

    warn_setType(kNewWarning, 1108);

    const auto changes = bitmapsAfterCommand();
    // One change comes from the first command and 13 from the blinking. Between those 13 lie 12
    // steps, and 1800 over 12 is 150 a step on average. An odd number of changes lets it end on
    // the error picture.
    ASSERT_THAT(changes, SizeIs(1 + 13));
    EXPECT_THAT(changes.back().largeBitmap, EndsWith("\\ErrorLarge.bmp"));
    EXPECT_EQ(changes.back().time - changes[1].time, 1800u);
    EXPECT_TRUE(std::filesystem::exists(binaryFolder() / "ErrorLarge.bmp"));
}

TEST_F(Settings, DefaultViewportOptionsAreBuiltFromTheProject) {
    ViewportOptions options;
    // False means that the viewport has no record of its own. The options are filled all the same,
    // and asking for them adds no record, as the empty list below shows.
    EXPECT_FALSE(getViewportOptions(options));

    const za2optionstype display = options.main;
    EXPECT_THAT((std::array<unsigned, 5>{display.centreLines, display.choice1, display.choice2,
                                         display.choice3, display.choice4}),
                ElementsAre(1, 0x10, 0, 0, 0x100));
    EXPECT_THAT((std::array{display.ductPresentation, display.pipePresentation,
                            display.ductInsulation, display.pipeInsulation}),
                ElementsAre(2, 1, 8, 0));
    EXPECT_THAT(project().viewportRecords(), IsEmpty());
    setDefaultViewportOptions(options);
    // Setting twice must update the same record, not add a second one.
    setDefaultViewportOptions(options);
    EXPECT_THAT(project().viewportRecords(), SizeIs(1));
    EXPECT_TRUE(getViewportOptions(options));
}

// The largest number has no successor, so counting on from the highest would overflow. The next
// number must be 2, the one after the remaining 1.
TEST_F(Settings, ADamagedViewportNumberLeavesRoomForOthers) {
    for (const std::int32_t number : {std::numeric_limits<std::int32_t>::max(), 1}) {
        project().viewportRecords().emplace_back().number = number;
    }
    EXPECT_EQ(project().nextViewportNumber(), 2);
}

TEST_F(Settings, AWrongLineKindIsReportedAndCorrected) {
    // The second water entry should be hot water; it is given a heating kind here to provoke the
    // message. The options handed out carry the corrected kind.
    project().record().optionBlocks.water.kinds[1].kindCode = SystemType::kHeatingFlow;
    KindOptions options;
    project().getKindOptions(options, Discipline::kWater);

    EXPECT_THAT(win::transcript(), Contains(HasSubstr("for water pipe (warm water -- get)")));
    EXPECT_EQ(int{options.block.kinds[1].kindCode}, SystemType::kHotWater);
}

// The status id is shared, so all four expect 9, while the integer setting differs. Sprinkler
// expects 0 although its variable is 5, which shows that its value is not passed on here; heating
// and water get theirs.
TEST_F(Settings, EachDisciplineHasItsOwnBlockAndSetting) {
    QVar2& variables = project().variables();
    variables.set(Var::kStatusId, 9);
    variables.set(Var::kHeatingSetting, 1);
    variables.set(Var::kHeatingRealSetting, 0.1);
    variables.set(Var::kWaterSetting, 2);
    variables.set(Var::kWaterRealSetting, 0.2);
    variables.set(Var::kSprinklerSetting, 5);
    struct Case {
        Discipline discipline;
        int lineKind;
        int setting;
    };
    const Case cases[] = {{Discipline::kHeating, SystemType::kHeatingFlow, 1},
                          {Discipline::kWater, SystemType::kColdWater, 2},
                          {Discipline::kSewer, SystemType::kSewer, 0},
                          {Discipline::kSprinkler, SystemType::kSprinkler, 0}};
    for (const Case& each : cases) {
        KindOptions options;
        project().getKindOptions(options, each.discipline);
        EXPECT_EQ(int{options.block.kinds[0].kindCode}, each.lineKind);
        EXPECT_EQ(int{options.statusId}, 9);
        EXPECT_EQ(int{options.integerSetting}, each.setting);
    }
}

// The symbol size serves as a mark: it tells whose options a later lookup has returned.
ViewportOptions withSymbolSize(float size, bool followsMain = false) {
    ViewportOptions options;
    options.main.symbolSize = size;
    options.followMain = followsMain;
    return options;
}

// Returns what applies in the tile, which for a following tile is the main viewport's size and not
// its own.
float symbolSizeIn(int tile) {
    ViewportOptions options;
    findViewportOptions({ViewportSpace::kModel, tile, {}}, options, true);
    return options.main.symbolSize;
}

TEST_F(Viewports, ATileFollowsTheMainOneUntilThatGoes) {
    run("VPORTS 2 Vertical");
    // The host gives the tiles their numbers, so they are read from its list and not assumed.
    const ViewportKey first{ViewportSpace::kModel, listTiledViewports()->at(0).number, {}};
    const ViewportKey second{ViewportSpace::kModel, listTiledViewports()->at(1).number, {}};
    setViewportOptions(first, withSymbolSize(2));
    // The options were set first because that makes the record whose number is looked up here.
    project().setMainViewportNumber(findViewportRecordNumber(first, false, false));
    // The second tile has a size of its own, 0.5, but follows the main one, so 2 is expected until
    // it stops following.
    setViewportOptions(second, withSymbolSize(0.5, true));
    saveAndRestart();
    EXPECT_EQ(symbolSizeIn(second.number), 2);
    const int start = currentViewportNumber();
    // Whatever viewports this goes through, the one that was current before must be current
    // afterwards.
    EXPECT_TRUE(regenerateFollowingViewports());
    EXPECT_EQ(currentViewportNumber(), start);

    setViewportOptions(second, withSymbolSize(0.5));
    EXPECT_EQ(symbolSizeIn(second.number), 0.5);

    run("VPORTS SIngle");
    // A copy is taken, since pruning empties the list that a reference would point into.
    const ViewportRecord record = project().viewportRecords()[0];
    EXPECT_FALSE(viewportRecordExists(record));
    pruneViewportRecords(true);
    EXPECT_THAT(project().viewportRecords(), IsEmpty());
    EXPECT_EQ(project().mainViewportNumber(), 0);
    // An emptied list does not start the numbers again: the new record gets 3, so an old number
    // cannot come to mean another viewport.
    EXPECT_EQ(getCurrentViewportRecord(false, true), 3);
    forgetTiledViewportList(nullptr);
    // With the list of tiles forgotten, the same record counts as existing again. Without a list
    // nothing can be said to be gone, and no options should be dropped on that account.
    EXPECT_TRUE(viewportRecordExists(record));
}

TEST_F(Viewports, TheRecordOfALayoutsViewportGoesWithItAndComesBackWithIt) {
    run("LAYOUT New Sheet\nLAYOUT Set Sheet\nMVIEW 0,0 100,100");
    // In paper space itself no viewport is selected, so the request is refused until acedMspace()
    // enters one.
    acedPspace();
    EXPECT_FALSE(requireViewportSelected(false));
    acedMspace();
    ASSERT_TRUE(setCurrentViewportOptions(withSymbolSize(3)));
    // The number is noted before the restart and must still name the same viewport after it.
    const std::string number = std::to_string(currentViewportNumber());
    saveAndRestart();
    ASSERT_THAT(project().viewportRecords(), SizeIs(1));

    run("MVIEW Remove " + number);
    EXPECT_THAT(project().viewportRecords(), IsEmpty());
    run("U");
    EXPECT_THAT(project().viewportRecords(), SizeIs(1));
    // The model tab is made current first, so that the sheet is not deleted while in use. Its
    // viewport goes with it, and so must the record.
    run("LAYOUT Set Model\nLAYOUT Delete Sheet");
    EXPECT_THAT(project().viewportRecords(), IsEmpty());
}

TEST_F(FloorOrigin, AnUnconnectedDrawingKeepsItsTilesOptions) {
    {
        // The block ends the command before the save, so the options are set in a finished command
        // although the drawing has no project.
        const CommandScope command(kAnywhere);
        setCurrentViewportOptions(withSymbolSize(3));
        project().setMainViewportNumber(1);
    }
    run("SAVEAS C:\\a.dwg");
    saveAndRestart();

    project().determineMainViewport();

    EXPECT_EQ(symbolSizeIn(currentViewportNumber()), 3);
    EXPECT_TRUE(isCurrentMainViewport());
}

// The outline is drawn from the stored position and direction, so it must be unchanged after a
// MOVE that selects everything.
TEST_F(FloorOrigin, DrawsTheOutlineOfItsFloorAndIgnoresMove) {
    saveAndConnect(kDrawing, kProjectFile, {1000, 2000, 300}, AcGeVector3d::kYAxis);
    run("MOVE All \"\" 0,0 500,500");

    const DrawList drawn = recordEntity(floorOriginId());

    EXPECT_THAT(only(PrimitiveKind::kCircle, drawn),
                AllOf(SizeIs(2), Each(DrawsCircle(1000, 2000, 300, 200))));
    const DrawList lines = only(PrimitiveKind::kPolyline, drawn);
    ASSERT_THAT(lines, SizeIs(4));
    // The floor's X axis points along the drawing's Y, and its Y along minus X. From (1000, 2000)
    // the floor goes 10000 up to y 12000 and 8000 across to x -7000. The line keeps 550 clear of
    // the origin at both ends: 2000 + 550 = 2550 and 1000 - 550 = 450.
    EXPECT_THAT(lines.back().points,
                ElementsAre(IsAt(1000, 2550, 300), IsAt(1000, 12000, 300), IsAt(-7000, 12000, 300),
                            IsAt(-7000, 2000, 300), IsAt(450, 2000, 300)));
}

TEST_F(FloorOrigin, WithoutDirectionItsAxisIsX) {
    // A zero vector has no direction to turn the floor by, so the drawing's X axis is used. A
    // point 1 further along x is then at 1, 0, 0 on the floor.
    saveAndConnect(kDrawing, kProjectFile, {1000, 2000, 300}, {0, 0, 0});
    AcGePoint3d floor;
    project().floorFrame().toFloorPoint({1001, 2000, 300}, floor);
    EXPECT_THAT(floor, IsAt(1, 0, 0));
}

TEST_F(FloorOrigin, DxfKeepsThePositionAlone) {
    saveAndConnect(kDrawing, kProjectFile, {1, 2, 3}, AcGeVector3d::kYAxis);
    AcDbDxfFiler filer;
    requireOk(openForRead(floorOriginId())->dxfOutFields(filer));

    ZIRNFloorOrigo read;
    // The reader goes on until the data runs out, so the end of file is the expected result and
    // not a failure. The floor id is not among the fields and stays 0.
    EXPECT_EQ(read.dxfInFields(filer), Acad::eEndOfFile);
    EXPECT_THAT(read.position(), IsAt(1, 2, 3));
    EXPECT_EQ(read.floorId(), 0);
}

// Notes the ids it is told of and does nothing else. It keeps a reference to the caller's list
// because the mover itself is handed over to the database record.
struct RecordingMover : IMoveCollector {
    explicit RecordingMover(std::vector<AcDbObjectId>& ids) : ids(ids) {}

    bool recordObject(const AcDbObject& object) override {
        ids.push_back(object.objectId());
        return true;
    }
    bool apply(bool) override { return true; }
    bool applyRotation() override { return true; }
    void refreshGraphics() override {}
    void restoreObjects() override {}

    std::vector<AcDbObjectId>& ids;
};

TEST_F(Bracket, OnlyTheFirstCollectorHearsAndOnlyOfItsKindsInModelSpace) {
    TestPart::registerClass();
    const AcDbObjectId part = appendNew<TestPart>(PartType::kSegment);
    const AcDbObjectId inBlock =
        appendEntity(std::make_unique<TestPart>(PartType::kSegment), makeBlock("B"));
    std::vector<AcDbObjectId> moved;
    std::vector<AcDbObjectId> mirrored;
    findDatabaseRecord()->moveInfo = std::make_unique<RecordingMover>(moved);
    // Both collectors are present at once; the move collector comes first, so this one must hear
    // nothing.
    findDatabaseRecord()->mirrorInfo = std::make_unique<RecordingMover>(mirrored);

    for (const AcDbObjectId id : {part, inBlock, floorOriginId()}) {
        // Opening for write is enough to be recorded, with no change made. The part inside a block
        // and the floor origin are opened too and must be left out.
        openForWrite(id);
    }

    EXPECT_THAT(moved, ElementsAre(part));
    EXPECT_THAT(mirrored, IsEmpty());
}

}  // namespace
