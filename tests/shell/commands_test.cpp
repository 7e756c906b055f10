#include <gmock/gmock.h>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/text/text_conversion.h"
#include "drawing/user/command_environment.h"
#include "parts/warnings.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/viewports.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/windows/clock.h"
#include "platform/windows/files.h"
#include "platform/windows/ui/user.h"
#include "project/dwg_project.h"
#include "project/viewports/viewport_options.h"
#include "project/warning_indicator.h"
#include "project/working_drawing.h"
#include "tests/shell/test_duct.h"
#include "tests/support/draw_list.h"
#include "tests/support/interruption.h"
#include "tests/support/product/product_fixture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

auto ShowsText(int textId) {
    return HasSubstr(wideToAstr(vyp_text(textId)).substr(0, 20));
}

za2optionstype currentDisplay() {
    ViewportOptions options;
    getCurrentViewportOptions(options, /*follow=*/true);
    return options.main;
}

class Commands : public ProductFixture {
protected:
    static std::pair<ustr, std::int16_t> layerAndAngleDirection() {
        std::pair<ustr, std::int16_t> values;
        getTextVar(u"CLAYER", values.first);
        getShortVar(u"ANGDIR", values.second);
        return values;
    }
};

TEST_F(Commands, OneRunsAtATimeWithSettingsOfItsOwn) {
    run("LAYER Make A \"\"\nSETVAR ANGDIR 1");
    {
        const Interruption interruption([] {
            EXPECT_THAT(layerAndAngleDirection(), testing::Pair(u"ZIRN_GARBAGE", 0));
            acedCommand("ZIRNCHVM");
        });
        acedCommand("ZIRNVPO");
    }

    EXPECT_THAT(takePrintedText(), HasSubstr("\nCan't re-enter Korvex command! (C:\\p\\a.dwg)\n"));
    EXPECT_THAT(layerAndAngleDirection(), testing::Pair(u"A", 1));
    run("ZIRNCHVM on d 1d");
    EXPECT_EQ(currentDisplay().ductPresentation, Presentation::kSingleLine);
}

TEST_F(Commands, RefusalsAreToldUnlessTheCommandIsQuiet) {
    run("SETVAR LIMCHECK 1\nZIRNVPO");
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(8906)));
    run("ZIRNDPRJ");
    EXPECT_THAT(takeBoxes(), IsEmpty());
    EXPECT_TRUE(hasFloorOrigin());

    run("SETVAR LIMCHECK 0\nSETVAR TILEMODE 0\nZIRNFNV");
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(8904)));
    run("ZIRNVPO");
    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("Viewport is not selected")));
    run("NEW\nZIRNFNV");
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(8908)));
}

TEST_F(Commands, WhatWasSetComesBackAlsoAfterASaveWithoutLoadedProject) {
    EXPECT_EQ(project().nextCounter(), 1);
    EXPECT_EQ(project().nextCounter(), 2);
    const astr guid = project().drawingGuid();
    project().setSecondName(u"Annex");
    LibraryDialogScript::push({{{"colour", "3"}}, IDOK});
    run("ZIRNDWGPREF\npress 205\ncheck 208\ncheck 209\npress 1");
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(42029)));
    run("ZIRNVPO\ncheck 42\npress 1\nQSAVE");

    restartWithoutProduct();
    run("OPEN C:\\p\\a.dwg");
    loadProduct();
    saveAndRestart();

    DrawingPreferences preferences;
    project().copyPreferences(preferences);
    EXPECT_EQ(preferences,
              (DrawingPreferences{
                  .autoHide = true, .linetypeName = {}, .colour = 3, .xrefObjectsAsSaved = true}));
    EXPECT_EQ(project().drawingGuid(), guid);
    EXPECT_EQ(project().secondName(), u"Annex");
    EXPECT_EQ(project().mainViewportNumber(), 1);
    EXPECT_EQ(project().nextCounter(), 3);
    EXPECT_EQ(isConnectedToCurrentProject(), ProjectConnection::kConnected);
}

TEST_F(Commands, ViewModeChangesThePictureAndUndoTakesItBack) {
    appendDuct();
    const auto hasFaces = [] {
        const DrawList drawn = recordView(drawing(), graphicsViewOf(currentViewport()));
        return std::ranges::any_of(drawn, [](const DrawnPrimitive& primitive) {
            return primitive.kind == PrimitiveKind::kMesh ||
                   primitive.kind == PrimitiveKind::kShell ||
                   primitive.kind == PrimitiveKind::kPolygon;
        });
    };
    EXPECT_EQ(currentDisplay().ductPresentation, Presentation::kDoubleLine);
    EXPECT_FALSE(hasFaces());

    EXPECT_THAT(run("ZIRNCHVM on d 3d\nZIRNCHVM Yes\nZIRNCHVM on P 2d_3d"),
                testing::HasSubstr("\"Yes\" is not one of: On Off."));
    EXPECT_TRUE(hasFaces());
    EXPECT_EQ(currentDisplay().pipePresentation, Presentation::kDoubleLine);
    EXPECT_EQ(currentDisplay().options, DisplayOption::kValvesAsBodies);

    run("U");
    saveAndRestart();
    EXPECT_EQ(currentDisplay().ductPresentation, Presentation::kSolid);
    EXPECT_EQ(currentDisplay().pipePresentation, Presentation::kSingleLine);
    EXPECT_EQ(currentDisplay().options, 0);
}

TEST_F(Commands, AViewportFollowsTheMainOneAndKeepsItsOwnOptions) {
    run("VPORTS 2 Vertical\nZIRNVPO\ntext 135 = 2.0\ncheck 42\npress 1");
    run("SETVAR CVPORT 3\nZIRNVPO\nuncheck 41\ntext 135 = 0.19\npress 1\nexpect 135 focused\n"
        "text 135 = 0.5\npress 1");

    run("ZIRNVPO\ncheck 41\npress 1");
    EXPECT_EQ(currentDisplay().symbolSize, 2.0f);
    run("ZIRNCHVM off d 1d");
    EXPECT_EQ(currentDisplay().ductPresentation, Presentation::kDoubleLine);
    run("ZIRNCHVM on d 3d");
    EXPECT_EQ(currentDisplay().ductPresentation, Presentation::kSolid);

    run("ZIRNVPO\nuncheck 41\npress 1");
    EXPECT_EQ(currentDisplay().symbolSize, 0.5f);
    EXPECT_EQ(currentDisplay().ductPresentation, Presentation::kDoubleLine);

    run("SETVAR CVPORT 2\nZIRNVPO\nuncheck 42\npress 1");
    EXPECT_EQ(project().mainViewportNumber(), 0);
}

TEST_F(Commands, AProjectMayKeepTheViewportDefaultsOfAllItsDrawings) {
    const auto keepDefaults = [](CatalogueContent& office) {
        office.project.keepsViewportDefaults = true;
    };
    ASSERT_TRUE(Catalogue::current().change(keepDefaults));
    run("ZIRNVPO\ntext 135 = 3.0\npress 12\nanswer yes\npress 2");

    restartWithoutProduct();
    loadProduct();
    run("NEW");
    connect("C:\\p\\b.dwg");

    EXPECT_EQ(currentDisplay().symbolSize, 3.0f);
}

TEST_F(Commands, TheMainViewportOutlastsSplittingAndJoining) {
    run("ZIRNVPO\ntext 135 = 2.0\ncheck 42\npress 1\nVPORTS 2 Vertical");
    EXPECT_TRUE(isCurrentMainViewport());
    EXPECT_EQ(currentDisplay().symbolSize, 2.0f);
    const int number = project().mainViewportNumber();

    run("SETVAR CVPORT 3\nVPORTS SIngle");
    saveAndRestart();

    EXPECT_TRUE(isCurrentMainViewport());
    EXPECT_EQ(project().mainViewportNumber(), number);
    EXPECT_EQ(currentDisplay().symbolSize, 2.0f);
}

TEST_F(Commands, DisconnectingKeepsTheRecordOnlyForTheParts) {
    appendDuct();
    run("NEW");
    connect("C:\\p\\b.dwg");

    run("OPEN C:\\p\\a.dwg\nZIRNDPRJ\nQSAVE");
    EXPECT_FALSE(vyp_lookupDrawing(nullptr, kDrawing));
    EXPECT_TRUE(vyp_lookupDrawing(nullptr, "C:\\p\\b.dwg"));
    run("OPEN C:\\p\\b.dwg\nZIRNDPRJ");

    saveAndRestart();
    EXPECT_TRUE(findProjectDictionary().isNull());
    restartAndOpen();
    EXPECT_FALSE(findProjectDictionary().isNull());
    EXPECT_FALSE(hasFloorOrigin());
    EXPECT_EQ(project().projectName(), u"");
}

class Warnings : public LoadedProductFixture {
protected:
    Warnings() { connect(kDrawing, {1000, 2000, 300}, {0, 1, 0}); }

    static std::vector<std::pair<AcGePoint3d, AcGePoint3d>> garbageLines() {
        std::vector<std::pair<AcGePoint3d, AcGePoint3d>> lines;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            if (const AcDbObjectPointer<AcDbLine> line{id};
                line && line->layer() == "ZIRN_GARBAGE") {
                lines.emplace_back(line->startPoint(), line->endPoint());
            }
        }
        return lines;
    }
};

TEST_F(Warnings, TheChosenOneIsMarkedAndZoomedTo) {
    const AcGePoint3d points[] = {{0, 0, 0}, {5, 0, 0}, {9, 9, 9}};
    addCollisionWarning({1, 0, 0}, 3, 2, points);
    addWarning(1004, 35875, {0, 0, 0});
    addWarning(1004, 35875, {7, 7, 0});

    LibraryDialogScript::push({{}, WarningDialogResult::kMarkAll});
    run("ZIRNWRN");
    EXPECT_EQ(garbageLines().size(), 5u);

    LibraryDialogScript::push({{{"index", "0"}}, WarningDialogResult::kMarkChosen});
    run("ZIRNWRN\nZIRNCHVM on d 2d");
    using testing::Pair;
    EXPECT_THAT(garbageLines(), ElementsAre(Pair(IsAt(250, 2751, 300), IsAt(1750, 1251, 300)),
                                            Pair(IsAt(1750, 2751, 300), IsAt(250, 1251, 300)),
                                            Pair(IsAt(0, 0, 0), IsAt(5, 0, 0))));
    EXPECT_NEAR(currentViewport().view.height, 6000, 1);
}

TEST_F(Warnings, HaveNoPlaceInTheDrawingsOfOtherProjects) {
    addWarning(1004, 35875, {7, 7, 0});
    run("NEW");
    connect("C:\\q\\b.dwg", {}, AcGeVector3d::kXAxis, "C:\\q\\school.epj");

    LibraryDialogScript::push({{}, WarningDialogResult::kMarkAll});
    EXPECT_THAT(run("ZIRNWRN"), Not(HasSubstr("(7, 7, 0)")));

    EXPECT_THAT(garbageLines(), IsEmpty());
}

TEST_F(Warnings, ClosingAndUnloadingWaitForTheBlink) {
    win::writeFile("C:\\korvex.menu", "group \"K\"\ntoolbar \"W\"\nitem \"ZIRNC_warningdialog\"\n");
    ASSERT_EQ(win::loadMenuFile("C:\\korvex.menu"), std::nullopt);
    const auto button = findToolbarButton(kWarningButtonTag);
    addCollisionWarning({1, 0, 0}, 3, 2, {});

    run(std::string("ZIRNVPO\npress 2\nCLOSE\nUNLOAD ") + kMainModule);

    ASSERT_EQ(button->bitmapChanges().size(), 13u);
    EXPECT_THAT(button->bitmapChanges().back().smallBitmap, HasSubstr("\\ErrorSmall.bmp"));
}

}  // namespace
