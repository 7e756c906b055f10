// The two dialogs of the clean-up utility, played through its command.

#include <gmock/gmock.h>

#include <string>
#include <tuple>
#include <utility>

#include "cleanup/color_dialog.h"
#include "platform/host/editor/services.h"
#include "platform/windows/ui/message_box.h"
#include "platform/windows/ui/user.h"
#include "platform/windows/ui/user_actions.h"
#include "tests/support/host/editor_fixture.h"

namespace {

using namespace testing;

/// A line that is refused, or an expectation that does not hold, makes `run` throw.
class Dialogs : public EditorFixture {
protected:
    Dialogs() { run("LOAD QMUtilities17.arx"); }

    /// Plays the lines in the options dialog, with "Change colors" on, and cancels it.
    static void play(const std::string& lines) {
        // Leaves just this run in the transcript for the checks that follow. As the dialog is
        // cancelled in the end, no play hands its options to the next.
        win::clearTranscript();
        run("ZIRNUCLEAN\ncheck 121\n" + lines + "\npress 2");
    }

    // The fill is what follows the last space of a paint line, such as `255,128,128`. Later paints
    // replace earlier ones, and the result is empty if the sample was not painted.
    static std::string lastFillOfSample() {
        std::string last;
        for (const std::string& line : win::transcript()) {
            if (line.starts_with("paint text 120 at 0,0: rectangle")) {
                last = line.substr(line.rfind(' ') + 1);
            }
        }
        return last;
    }
};

TEST_F(Dialogs, OptionsAreKeptFromAConfirmedRunUntilTheUtilityIsUnloaded) {
    const std::string asAtFirst =
        "QMUCLEAN\nexpect 122 unchecked\nexpect 123 unchecked\nexpect 121 unchecked\n"
        "expect 124 disabled\nexpect 201 disabled\nexpect 132 disabled\nexpect 131 checked\n"
        "expect 101 = WHITE/BLACK\ncheck 123\npress 2";
    run(asAtFirst);
    // The first run checks 123 before it cancels, so the same expectations hold a second time only
    // if a cancelled run keeps nothing.
    run(asAtFirst);

    run("ZIRNUCLEAN\ncheck 122\ncheck 124\ncheck 121\npress 132\npress 151\nuncheck 121\npress 1");
    // 151 keeps its check mark but is disabled, because 121 was unchecked before the run was
    // confirmed.
    run("ZIRNUCLEAN\nexpect 124 checked\nexpect 124 enabled\nexpect 132 checked\n"
        "expect 151 checked\nexpect 151 disabled\nexpect 101 = BYLAYER\ndismiss");

    EXPECT_TRUE(acrxServiceIsRegistered("QMUtilities"));
    EXPECT_EQ(run("UNLOAD QMUtilities17.arx").find("behind"), std::string::npos);
    EXPECT_FALSE(acrxServiceIsRegistered("QMUtilities"));
    run("LOAD QMUtilities17.arx\n" + asAtFirst);
}

TEST_F(Dialogs, TheOptionsOpenAroundTheMouseButStayOnTheScreen) {
    // The dialog measures 300 by 234 and is centred on the mouse: 500 - 150 = 350 and 400 - 117 =
    // 283. Near a corner of the screen it is pushed back inside; at 1279, 1023 it would otherwise
    // start at 1129, 906.
    const std::pair<POINT, std::string> cases[] = {
        {{500, 400}, "350 283"}, {{0, 0}, "10 10"}, {{1279, 1023}, "978 768"}};
    for (const auto& [mouse, corner] : cases) {
        win::mouseMove(mouse.x, mouse.y);
        play("expect dialog place = " + corner + " 300 234");
    }
}

TEST_F(Dialogs, PaletteButtonsAndListChooseAColourAndPaintTheSample) {
    // The columns are the lines to play, the fill of the sample and the name shown afterwards. The
    // click at 5, 70 falls into the cell painted at 1, 66, which is 11 wide and 12 high and holds
    // colour 11.
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"click 5 70 in 190\nexpect 130 = 11", "255,128,128", "Acad-11"},
        {"click 0 0 in 190", "38,0,0", "Acad-18"},
        {"click 287 129 in 190", "38,19,24", "Acad-249"},
        {"press 103\nexpect 130 = 3", "0,255,0", "GREEN"},
        {"click 3 3 in 105", "0,0,255", "BLUE"},
        {"select 130 = 250", "84,84,84", "Acad-250"},
        {"expect 130 = 7\nexpect 130 count = 255", "0,0,0", "WHITE/BLACK"},
    };
    for (const auto& [lines, sample, name] : cases) {
        play("press 201\n" + lines + "\npress 1\nexpect 101 = " + name);
        EXPECT_EQ(lastFillOfSample(), sample) << lines;
    }
    EXPECT_THAT(win::transcript(),
                IsSupersetOf({"paint ACCPALETTE 190 at 1,66: rectangle 11x12 in 255,128,128",
                              "paint ACCPALETTE 190 at 49,53: rectangle 11x12 in 255,255,0",
                              "paint button 101 at 0,0: rectangle 24x26 in 255,0,0",
                              "paint button 101 at 0,0: line to 23,0 in system colour 16",
                              "paint button 101 at 23,0: line to 23,25 in system colour 20"}));
    // The transcript covers the last play alone, so 240 paints mean that the 240 cells, colours 10
    // to 249, were painted once.
    EXPECT_THAT(win::transcript(), Contains(StartsWith("paint ACCPALETTE")).Times(240));
}

TEST_F(Dialogs, ByLayerIsLeftOnlyForAChosenColour) {
    // A cancelled colour dialog changes nothing, and its button 201 sets BYLAYER at once. Pressing
    // 151 to leave BYLAYER opens the colour dialog, where confirming without a choice is refused
    // and cancelling checks 151 again. The last 101 pressed is red in the colour dialog; the 101
    // expected after it belongs to the options dialog.
    play(
        "press 201\npress 103\npress 2\nexpect 101 = WHITE/BLACK\n"
        "press 201\npress 201\nexpect 101 = BYLAYER\nexpect 151 checked\n"
        "press 151\npress 1\nexpect 130 focused\npress 2\nexpect 151 checked\n"
        "press 151\npress 101\npress 1\nexpect 101 = RED\nexpect 151 unchecked");
    // The one beep is the refused confirmation.
    EXPECT_EQ(win::beepCount(), 1);
}

TEST_F(Dialogs, AColourDialogThatAllowsNoByLayerHasNoSuchButton) {
    // The dialog is called directly, not through `run`, so the line that fails is recorded rather
    // than thrown. The next line confirms the untouched colour 42.
    win::queueScript({"press 201", "press 1"});
    EXPECT_EQ(selectColor(nullptr, 42, /*allowsByLayer=*/false), 42);
    EXPECT_THAT(win::scriptFailures(), ElementsAre(HasSubstr("no control 201")));
    win::unregisterWindowClass("ACCPALETTE");
}

}  // namespace
