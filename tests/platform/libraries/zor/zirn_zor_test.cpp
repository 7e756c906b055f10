/*
 * Drives the project, settings, message and list window functions as their callers would and
 * checks what they return and what they store. The project functions work on one shared catalogue,
 * Catalogue::current(), so the fixture creates an office project before each test and closes it
 * afterwards. Where something must last, the test closes and reopens the project or the settings
 * between writing and reading. Answers to dialogs and message boxes are queued before the call
 * that uses them up.
 */
#include "platform/libraries/zor/zirn_zor.h"

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/util/list_window.h"
#include "platform/windows/ui/dialog.h"
#include "platform/windows/ui/user.h"
#include "tests/support/windows_fixture.h"

namespace {

using namespace testing;

class Projects : public WindowsTest {
protected:
    // Creating the project also leaves it open, which the tests of statuses, formats and templates
    // rely on.
    void SetUp() override {
        std::filesystem::create_directory(folder / "office");
        ASSERT_TRUE(vyp_createProject(kOffice));
    }
    ~Projects() override { Catalogue::close(); }

    // Closing first drops what is held in memory, so whatever is read afterwards must come from
    // the file.
    void reopen() {
        Catalogue::close();
        ASSERT_TRUE(Catalogue::open(kOffice));
    }

    static constexpr const char* kOffice = "C:\\office\\office.epj";
};

TEST_F(Projects, ADrawingFindsItsProjectFromItsFolderAndFromElsewhere) {
    EXPECT_EQ(vyp_enterDrawing(kOffice, "C:\\office\\first.dwg", 1)->number, 1);
    EXPECT_EQ(vyp_enterDrawing(kOffice, "C:\\home\\second.dwg", 2)->number, 2);
    Catalogue::close();
    EXPECT_EQ(vyp_projectBaseName(), u"");

    // No project is open here, and the drawing lies outside the project's folder and is spelt in
    // another case. The fields are the project's name, the number 2 from the order of entry, and
    // the floor 2 it was entered on.
    EXPECT_THAT(vyp_lookupDrawing(nullptr, "c:\\HOME\\second.dwg"),
                Optional(FieldsAre(u"office", 2, 2)));
    EXPECT_EQ(vyp_projectFilePath().to8bit(), kOffice);
    EXPECT_EQ(vyp_referencePoint().z, 2800);
    EXPECT_EQ(vyp_floorSize().x, 10000);

    // A drawing that no project lists leaves no floor current, although the lookup before had set
    // one.
    EXPECT_FALSE(vyp_lookupDrawing(nullptr, "C:\\office\\stranger.dwg"));
    EXPECT_EQ(vyp_currentFloorId(), 0);
}

TEST_F(Projects, AMovedFolderKeepsItsDrawings) {
    vyp_enterDrawing(kOffice, "C:\\office\\first.dwg", 1);
    // The drawing was entered under C:\office, and that path is now gone. The lookup must
    // recognise the project by its place beside the drawing and take over the new folder.
    std::filesystem::rename(folder / "office", folder / "archive");

    EXPECT_TRUE(vyp_lookupDrawing(nullptr, "C:\\archive\\first.dwg"));
    EXPECT_EQ(vyp_projectFolder(), u"C:\\archive\\");
}

TEST_F(Projects, ADrawingEnteredAgainKeepsItsNumberAndAWrongFloorChangesNothing) {
    vyp_enterDrawing(kOffice, "C:\\office\\first.dwg", 1);
    // Paths are compared without regard to case, so this is the same drawing: it keeps number 1
    // and moves to floor 2.
    EXPECT_THAT(vyp_enterDrawing(kOffice, "C:\\OFFICE\\First.dwg", 2),
                Optional(FieldsAre(_, 1, 2)));

    // Floor 9 does not exist and the project file does. Both calls must fail without touching the
    // file, hence the comparison of its whole content.
    const std::string before = readWholeFile(folder / "office/office.epj");
    EXPECT_FALSE(vyp_enterDrawing(kOffice, "C:\\office\\first.dwg", 9));
    EXPECT_FALSE(vyp_createProject(kOffice));
    EXPECT_EQ(readWholeFile(folder / "office/office.epj"), before);
}

TEST_F(Projects, WhoIsAskedForOneMayTakeWhatIsProposedAndMovesNoDrawingToAnotherFloor) {
    // The number 7 is what the drawing claims; no project lists it yet. With no answer queued the
    // dialog counts as cancelled, which gives -1 and enters nothing.
    DrawingOfProject drawing{"C:\\home\\a.dwg", kOffice, /*number=*/7, /*floorId=*/2};
    EXPECT_EQ(vyp_selectProject(nullptr, drawing), -1);
    EXPECT_FALSE(vyp_listsDrawing(drawing.path));

    // An answer without fields accepts the proposal. The drawing keeps its floor 2 but gets number
    // 1, the next free one in the project, instead of 7.
    LibraryDialogScript::push({{}, 0});
    EXPECT_EQ(vyp_selectProject(nullptr, drawing), 0);
    EXPECT_EQ(drawing.number, 1);
    EXPECT_EQ(vyp_currentFloorId(), 2);

    // The drawing is listed by now, so the floor chosen in the dialog does not move it.
    LibraryDialogScript::push({{{"floor", "1"}}, 0});
    EXPECT_EQ(vyp_selectProject(nullptr, drawing), 0);
    EXPECT_EQ(vyp_currentFloorId(), 2);

    // A drawing without a path can take a project and a floor, but it cannot be entered, so the
    // list still holds one drawing.
    DrawingOfProject unsaved{.path = "", .projectFile = kOffice};
    LibraryDialogScript::push({{}, 0});
    EXPECT_EQ(vyp_selectProject(nullptr, unsaved), 0);
    EXPECT_EQ(vyp_currentFloorId(), 1);
    EXPECT_EQ(Catalogue::current().content().drawings.size(), 1u);
}

TEST_F(Projects, StatusesAndFormatsComeFromTheProject) {
    // Ids and positions differ: id 3 stands at index 2. An unknown id gives a negative index and
    // kNoStatusColour instead of another status's values.
    EXPECT_EQ(vyp_status_find_index(3), 2);
    EXPECT_EQ(vyp_status_get_lineType(3), "DASHED");
    EXPECT_EQ(vyp_status_get_lineColor(2), 8);
    EXPECT_TRUE(vyp_status_get_at(1)->sizesLocked);
    EXPECT_LT(vyp_status_find_index(4), 0);
    EXPECT_EQ(vyp_status_get_lineColor(4), kNoStatusColour);
    EXPECT_FALSE(vyp_status_get_at(-1));

    // The record carries the question in deviceId and receives the answer in format. The search
    // that fails must leave deviceId alone, since the next call uses it again.
    deviceIdFormatType record;
    record.deviceId = u"SUP-1";
    EXPECT_FALSE(qmDeviceIdFormat::find(2, record));
    EXPECT_TRUE(qmDeviceIdFormat::find(1, record));
    EXPECT_EQ(record.format.str(), u"{SY}-{RI}");
    EXPECT_EQ(record.deviceId.str(), u"SUP-1");
}

TEST_F(Projects, StoredViewportDefaultsAndTemplatesSurviveReopening) {
    vypviewportoptionstype options;
    // These functions return zero for success, so EXPECT_NE with 0 expects a refusal.
    EXPECT_NE(zor_getdefviewportpreferencies(options), 0);
    options.textViewMask = 0x201;
    // Two copies of one template share an id, which is refused. Giving the second copy the id 2
    // makes the same list acceptable.
    std::vector templates(2, *vyp_ritemplate_get_at(0));
    EXPECT_NE(vyp_ritemplate_set(templates), 0) << "an id twice";
    templates[1].id = 2;
    templates[1].text = u"Ä|B";
    EXPECT_EQ(zor_setdefviewportpreferencies(options), 0);
    EXPECT_EQ(vyp_ritemplate_set(templates), 0);
    EXPECT_NE(vyp_tgtemplate_set({}), 0) << "the group is in use";

    reopen();

    vypviewportoptionstype read;
    EXPECT_EQ(zor_getdefviewportpreferencies(read), 0);
    // Comparing bytes covers every field of the record, including those the test never set.
    EXPECT_THAT(bytesOfRecord(read), ElementsAreArray(bytesOfRecord(options)));
    const RunningIndexTemplate second = vyp_ritemplate_get_at(1).value();
    EXPECT_THAT(bytesOfRecord(second), ElementsAreArray(bytesOfRecord(templates[1])));
}

TEST_F(Projects, TemplatesThatARecordCutsComeBackWhole) {
    const std::string text = "A text that is longer than the record can hold";
    // The catalogue can hold longer texts than the records handed out by vyp_ritemplate_get_at.
    // Writing such a shortened record back unchanged must not shorten the stored text, while a
    // text that was really changed, like New, must be stored.
    ASSERT_TRUE(Catalogue::current().change([&](CatalogueContent& content) {
        content.textFormats.front().text = text;
        content.textFormats.front().description = text + ", with a description longer still";
        content.textGroups.front().text = text;
    }));
    // This has to be a copy, because the calls below change the catalogue's content.
    const CatalogueContent before = Catalogue::current().content();

    std::vector templates(2, *vyp_ritemplate_get_at(0));
    templates[1].id = 2;
    templates[1].text = u"New";
    EXPECT_EQ(vyp_ritemplate_set(templates), 0);
    EXPECT_EQ(vyp_tgtemplate_set({{*vyp_tgtemplate_get_at(0)}}), 0);

    const CatalogueContent& after = Catalogue::current().content();
    EXPECT_EQ(after.textFormats[0].text, text);
    EXPECT_EQ(after.textFormats[0].description, before.textFormats[0].description);
    EXPECT_EQ(after.textFormats[1].text, "New");
    EXPECT_EQ(after.textGroups[0].text, text);
}

class Settings : public WindowsTest {
protected:
    Settings() { open(); }
    ~Settings() override { vyp_closeSettings(); }

    static void open() { vyp_openSettings("Saldera", "Korvex TAV 16", "CurVer"); }
};

TEST_F(Settings, ComeBackExactlyUnderEitherSlash) {
    EXPECT_TRUE(vyp_setFloatSetting("UserPreferences\\SearchCircleSize", 0.1f));
    EXPECT_TRUE(vyp_setTextSetting("Developer/Word", u"ä"));
    vyp_closeSettings();
    // With the settings closed the caller's default comes back, which shows that the later reads
    // depend on what was stored.
    EXPECT_EQ(vyp_getTextSetting("Developer/Word", u"no"), u"no");
    open();

    EXPECT_EQ(vyp_getFloatSetting("UserPreferences/SearchCircleSize", 0), 0.1f);
    EXPECT_EQ(vyp_getTextSetting("Developer\\Word", u"no"), u"ä");
    // The stored text is not a number, so the default 20 is returned.
    EXPECT_EQ(vyp_getFloatSetting("Developer/Word", 20), 20);
}

TEST_F(Settings, AWindowReturnsToItsPlaceUnlessThatIsOffTheScreen) {
    const HWND window = win::createWindow({.className = "text", .rect = {10, 20, 300, 400}});
    vyp_saveWindowPosition(window, "Window/Near");
    win::moveWindow(window, {5000, 0, 5300, 400});
    vyp_saveWindowPosition(window, "Window/Far");

    EXPECT_TRUE(vyp_restoreWindowPosition(window, "Window/Near"));
    // The position near x = 5000 is refused and must not move the window, so it still has the
    // rectangle from the restore before.
    EXPECT_FALSE(vyp_restoreWindowPosition(window, "Window/Far"));
    EXPECT_EQ(win::windowRect(window), (RECT{10, 20, 300, 400}));
}

using Messages = WindowsTest;

TEST_F(Messages, EachKindHasItsOwnAnswerForYes) {
    // Two answers serve the first two boxes. The last two find none and return what their kind
    // gives without one: IDCANCEL for a confirmation, IDOK for a warning.
    win::queueScript({"answer yes", "answer yes"});
    EXPECT_EQ(vyp_msgboxById(nullptr, MessageKind::kConfirmation, 12372), IDOK);
    EXPECT_EQ(vyp_msgbox(nullptr, MessageKind::kYesNo, "?"), IDYES);
    EXPECT_EQ(vyp_msgbox(nullptr, MessageKind::kConfirmation, "?"), IDCANCEL);
    EXPECT_EQ(vyp_msgbox(nullptr, MessageKind::kWarning, "!"), IDOK);
    EXPECT_THAT(win::transcript().front(), HasSubstr("Explode the selected objects?"));
}

TEST_F(Messages, AControlWithoutTranslationKeepsItsTemplateText) {
    const HWND button = win::createWindow({.className = "button", .text = "#Zoom center"});
    // There is no text with this id, so the template's own text is shown without its leading #.
    vyp_setWindowText(button, 999'999);
    EXPECT_EQ(win::windowText(button), "Zoom center");
}

const win::Resource kReport(win::ResourceType::Dialog, 1,
                            "dialog Report 99 99 visible\nQLISTWND 120 \"\" 0 0 99 99");

/// Three rows "row.column", which a click on a heading turns upside down.
int answerReport(ListWindowRequest& request) {
    // The text of the list's window serves as memory: empty means the given order, anything else
    // the reversed one.
    if (request.code == ListWindowRequest::kHeaderClicked) {
        win::setWindowText(request.list, "reversed");
        listWindow_refresh(request.list);
    } else if (request.code == ListWindowRequest::kRowChanged) {
        win::setWindowText(win::parentOf(request.list), std::to_string(request.row));
    }
    const bool isReversed = !win::windowText(request.list).empty();
    // In reversed order row 0 shows 2 - 0 = 2, so its cells read 2.0 and 2.1.
    request.text.format(u"%d.%d", isReversed ? 2 - request.row : request.row, request.column);
    return 3;
}

TEST_F(Messages, TheListWindowAsksItsOwnerForRowsAndTellsItOfClicks) {
    // The template names the class QLISTWND, and a dialog cannot be created with a control whose
    // class is not registered.
    util_registerListWindowClasses();
    const HWND dialog = CreateDialogParamW(kReport.module(), 1, nullptr, nullptr);
    const HWND list = win::dialogItem(dialog, 120);
    listWindow_setUp(list, answerReport);
    listWindow_addColumn(list, 20, "Name");
    listWindow_addColumn(list, 10, "Flow");
    listWindow_refresh(list);
    // Filling the list selects nothing, and a negative row says so.
    EXPECT_LT(listWindow_currentRow(list), 0);

    // The selection reaches the owner, which writes the row into the dialog's text. After the
    // click on the heading, position 1 is still the current row.
    for (const char* line : {"expect 120 item 0 = 0.0|0.1", "select 120 1", "expect dialog = 1",
                             "sort 120 1", "expect 120 item 0 = 2.0|2.1"}) {
        EXPECT_EQ(win::playDialogLine(dialog, line), std::nullopt) << line;
    }
    EXPECT_EQ(listWindow_currentRow(list), 1);
}

}  // namespace
