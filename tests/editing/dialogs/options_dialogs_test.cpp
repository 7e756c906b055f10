/*
 * Drives two options dialogs by script and checks what they leave in their records. The drawing
 * options write into the shared context as the user acts, whereas the viewport options are taken
 * back only after OK. Each play makes a new dialog on the fixture's record, so later calls in a
 * test continue from the earlier result. Library dialog answers must be pushed before the play
 * that uses them.
 */
#include "editing/dialogs/drawing_options_dialog.h"
#include "editing/dialogs/viewport_options_dialog.h"
#include "platform/records/line_kinds.h"
#include "platform/windows/ui/message_box.h"
#include "project/database_record.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"
#include "tests/editing/dialogs/dialog_fixture.h"

namespace {

using namespace testing;

class DrawingOptions : public DialogFixture {
protected:
    int play(std::initializer_list<std::string_view> lines, bool systemsLocked = true,
             bool fullOptions = false) {
        win::queueScript(lines);
        return CDrawingOptionsDlg(win::mainWindow(), context, systemsLocked, fullOptions)
            .doModalById(CDrawingOptionsDlg::kTemplateId);
    }

    DrawingOptionsContext context{.linetypes = {{u"DASHED", u""}}};
    DrawingPreferences& preferences = context.preferences;
};

TEST_F(DrawingOptions, WritesTheRecordAsTheUserActs) {
    LibraryDialogScript::push({{{"colour", "3"}}, IDOK});
    LibraryDialogScript::push({{{"linetypeName", "dashed"}}, IDOK});

    // The second colour dialog is cancelled.
    EXPECT_EQ(play({"expect 204 = Change all linetypess...", "press 205", "press 204", "press 205",
                    "check 208", "check 209", "press 2"}),
              IDCANCEL);
    // Cancelling the main dialog undoes nothing, so the record keeps what was set before "press
    // 2". The answer "dashed" is stored in the spelling of the linetype table.
    EXPECT_EQ(
        preferences,
        (DrawingPreferences{
            .autoHide = true, .linetypeName = u"DASHED", .colour = 3, .xrefObjectsAsSaved = true}));

    // Button 206 puts linetype and colour back to their defaults and unchecking 208 clears
    // autoHide, so only the flag of 209 is left.
    EXPECT_EQ(
        play({"expect 208 checked", "expect 209 checked", "uncheck 208", "press 206", "press 1"}),
        IDOK);
    EXPECT_EQ(preferences, DrawingPreferences{.xrefObjectsAsSaved = true});
}

TEST_F(DrawingOptions, ItsFlagsDecideWhatIsOffered) {
    // Locked systems show 207 disabled, unlocked ones without full options hide 207 and 208, and
    // full options let 207 be pressed.
    play({"expect 207 visible", "expect 207 disabled", "press 1"}, true, false);
    play({"expect 207 hidden", "expect 208 hidden", "expect 209 visible", "press 1"}, false, false);
    play({"press 207", "answer ok", "press 1"}, false, true);
}

class ViewportOptionsDialog : public DialogFixture {
protected:
    ViewportOptionsDialog() {
        options.main.symbolSize = 0.5;
        options.main.pipePresentation = Presentation::kSingleLine;
        options.pipeHidden.lineKind = LineKind::kHidden;
        options.ductHidden.lineKind = LineKind::kHidden;
    }
    ~ViewportOptionsDialog() override { shutDownProjects(); }

    /// Takes the result after OK, as the command does.
    int play(std::initializer_list<std::string_view> lines, bool withHide = true, int tab = 0) {
        win::queueScript(lines);
        CViewPortOptionsDlg dialog(win::mainWindow(), &options, isMain, true, withHide, false, tab);
        const int result = dialog.doModalById(CViewPortOptionsDlg::kTemplateId);
        // After Cancel, options and isMain keep their values, so a test can reopen the dialog just
        // to look.
        if (result == IDOK) {
            dialog.getOptions(&options);
            isMain = dialog.isMainViewport();
        }
        return result;
    }

    // Stores options for the current viewport, then names that viewport as the main one.
    // ASSERT_TRUE needs a void function, and its failure returns before the main viewport is set.
    static void makeMainViewport(float symbolSize) {
        ViewportOptions main;
        main.main.symbolSize = symbolSize;
        refreshTiledViewportList();
        ASSERT_TRUE(setCurrentViewportOptions(main));
        ZIRNProject::ofDatabase()->setMainViewportNumber(getCurrentViewportRecord(false, false));
    }

    std::uint8_t byteAt(std::size_t offset) const { return bytesOfRecord(options)[offset]; }

    ViewportOptions options;
    bool isMain = false;
};

TEST_F(ViewportOptionsDialog, EachChoiceReachesItsStoredByteAndIsShownAgain) {
    struct Case {
        int tab;
        int control;
        std::size_t offset;
        int value;
    };
    // Order matters, because each row starts from what earlier rows stored. Control 538 expects
    // 129, the 1 left by 531 plus 128; 540 is enabled only after 512; and 151 can show its 0
    // because 152 has just stored 1.
    const Case cases[] = {
        {0, 103, 33, 3},    {0, 102, 33, 2},    {0, 152, 1050, 1},   {0, 151, 1050, 0},
        {0, 132, 35, 4},    {0, 133, 35, 8},    {0, 131, 35, 0},     {0, 113, 1, 8},
        {0, 121, 32, 1},    {0, 122, 32, 2},    {0, 123, 32, 3},     {0, 142, 34, 4},
        {0, 143, 34, 8},    {0, 141, 34, 0},    {0, 112, 0, 2},      {0, 111, 0, 3},
        {1, 512, 1098, 1},  {1, 531, 1100, 1},  {1, 538, 1100, 129}, {1, 540, 1101, 2},
        {1, 511, 1098, 0},  {1, 514, 1102, 1},  {1, 513, 1102, 0},   {1, 541, 1103, 0},
        {2, 302, 1076, 99}, {2, 301, 1076, 98}, {2, 322, 1056, 99},  {2, 321, 1056, 98},
        {2, 340, 1096, 1},  {3, 210, 16, 1},    {3, 211, 44, 1},     {3, 212, 46, 1},
    };
    // Checking 541 stores 0 and no earlier row raises that byte, so this gives the box something
    // to clear.
    options.noAutoOrientation = 1;
    for (const auto& [tab, control, offset, value] : cases) {
        const std::string id = std::to_string(control);
        play({"expect " + id + " unchecked", "press " + id, "press 1"}, true, tab);
        EXPECT_EQ(byteAt(offset), value) << control;
        play({"expect " + id + " checked", "press 2"}, true, tab);
    }
}

TEST_F(ViewportOptionsDialog, NumbersReachTheirFieldsAndUntouchedOnesStay) {
    options.ductHidden.gap = 12.25;
    options.ductHidden.shortestLine = 5000;  // Out of bounds, but of no account while dashed.
    // The 4.0 is the upper bound itself, and the blanks round 65 are dropped. Control 302 is
    // pressed before 312 is filled in, as 312 is disabled until then.
    play({"expect 135 = 0.50", "text 135 = 4.0", "text 136 = 100", "text 137 = \" 65 \"",
          "select 101 = Hide options", "expect 135 hidden", "text 311 = 20", "press 302",
          "text 312 = 30", "press 1"});

    EXPECT_THAT((std::vector<double>{options.main.symbolSize, options.main.centreLineMinDiameter,
                                     options.main.realDiameterAbove, options.pipeHidden.gap,
                                     options.pipeHidden.shortestLine, options.ductHidden.gap,
                                     options.ductHidden.shortestLine}),
                ElementsAre(4, 100, 65, 20, 30, 12.25, 5000));
}

TEST_F(ViewportOptionsDialog, ABadNumberBringsItsFieldToTheFront) {
    // 0.19 and 4.01 lie just outside the range of 0.2 to 4.0. A refused OK leads back from page 3
    // to the field, and 0.2 then lets the dialog close.
    for (const std::string bad : {"0.19", "4.01", "1x", "nan", "\"\""}) {
        EXPECT_EQ(play({"text 135 = " + bad, "select 101 3", "press 1", "expect 135 focused",
                        "expect 135 visible", "text 135 = 0.2", "press 1"}),
                  IDOK);
    }
    // With bad numbers on pages 0 and 2, the one on page 2 gets the focus. A refusal beeps once,
    // so the five above and this one make 6.
    play({"text 135 = 9", "select 101 2", "text 331 = 501", "select 101 0", "press 1",
          "expect 101 selection = 2", "expect 331 focused", "press 2"});
    EXPECT_EQ(win::beepCount(), 6);
}

TEST_F(ViewportOptionsDialog, ControlsAreEnabledOnlyWhereTheyMatter) {
    play({"expect 151 disabled", "press 102", "expect 151 enabled", "press 103",
          "expect 152 disabled", "expect 540 disabled", "select 101 1", "press 512",
          "expect 521 enabled", "expect 540 enabled", "expect 312 disabled", "expect 341 disabled",
          "expect 342 enabled", "expect 211 enabled", "press 2"});

    // These preferences hold for the rest of the test. They swap which of 341 and 342 is enabled.
    ZIRNProject::ofDatabase()->setPreferences({.autoHide = true, .viewAlignedTexts = true});
    play({"expect 511 disabled", "expect 341 enabled", "expect 342 disabled", "press 2"});

    EXPECT_EQ(play({"expect 101 count = 3", "expect 211 disabled", "expect 212 disabled",
                    "expect 210 enabled", "press 1"},
                   false),
              IDOK);
    // Page 4 lies beyond those used elsewhere, 0 to 3, and leaves list 101 empty. OK must not
    // close this dialog, or the result would be IDOK with "press 2" still queued.
    EXPECT_EQ(play({"expect 101 count = 0", "press 1", "press 2"}, true, 4), IDCANCEL);
}

TEST_F(ViewportOptionsDialog, FollowingNeedsAMainViewport) {
    // Without a main viewport, 41 is refused with a message and stays off. Control 42 makes this
    // viewport the main one, which then shows 41 checked and locked.
    play({"press 41", "answer ok", "expect 41 unchecked", "press 42", "expect 41 checked",
          "expect 41 disabled", "press 1"});
    EXPECT_THAT(win::transcript(), Contains(HasSubstr("Main viewport is not selected.")));
    EXPECT_TRUE(isMain);
}

TEST_F(ViewportOptionsDialog, AFollowerKeepsItsOwnNumbers) {
    makeMainViewport(2.0);

    // While following, the dialog shows the main viewport's 2.00, but the record keeps 0.75
    // through OK and shows it again once 41 is unchecked. Byte 1124 is 1 while the viewport
    // follows.
    play({"text 135 = 0.75", "check 41", "expect 135 = 2.00", "expect 135 disabled",
          "expect 42 disabled", "press 1"});
    EXPECT_EQ(byteAt(1124), 1);

    play({"expect 135 = 2.00", "uncheck 41", "expect 135 = 0.75", "expect 135 enabled", "press 1"});
    EXPECT_EQ(byteAt(1124), 0);
}

TEST_F(ViewportOptionsDialog, DefaultsAreSavedOnlyOnYes) {
    // The 3 is saved on yes and the 1 is not on no, so loading with button 11 brings back 3.00.
    play({"expect 12 = Save as drawing defaults", "text 135 = 3", "press 12", "answer yes",
          "text 135 = 1", "press 12", "answer no", "press 11", "expect 135 = 3.00", "press 2"});
}

TEST_F(ViewportOptionsDialog, LoadingDefaultsLeavesWhoFollowsWhom) {
    play({"press 42", "press 11", "expect 42 checked", "expect 41 checked", "expect 41 disabled",
          "press 1"});
    EXPECT_TRUE(isMain);
    EXPECT_EQ(byteAt(1124), 1);

    // This time isMain is already true when the dialog opens, so loading must also keep a state
    // that was not set in the same showing.
    play({"press 11", "expect 42 checked", "press 1"});
    EXPECT_TRUE(isMain);
    EXPECT_EQ(byteAt(1124), 1);
}

TEST_F(ViewportOptionsDialog, SymbolOptionsAreEditedByTheLibrary) {
    // The answer is pushed first because "press 202" opens the library's dialog while play is
    // running.
    LibraryDialogScript::push({{{"choice3", "32"}}, IDOK});
    play({"press 202", "press 1"});
    EXPECT_EQ(byteAt(10), 32);
}

}  // namespace
