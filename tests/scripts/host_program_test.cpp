/*
 * Runs the host as a process of its own and judges it from outside, by exit code, output and the
 * files it leaves. Scripts and terminal input go in as text, and each test works in a temporary
 * folder. Runs within one test share that folder, so a later process can open what an earlier one
 * saved, but nothing held in memory passes between them.
 */
#include "tests/support/folders.h"
#include "tests/support/host/editor_fixture.h"
#include "tests/support/host/host_process.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::SizeIs;

namespace {

class HostProgram : public testing::Test {
protected:
    HostRun play(std::string_view lines) { return runHostScript(lines, folder.path()); }

    TemporaryFolder folder;
};

TEST_F(HostProgram, AFailingCommandEndsTheScriptAndNamesItsLine) {
    const HostRun run = play("REDRAW\n\nOPEN missing.dwg\nSAVEAS never.dwg\n");

    EXPECT_EQ(run.exitCode, 1);
    EXPECT_THAT(run.output, EndsWith("test.scr, line 3: OPEN failed\n"));
    EXPECT_FALSE(exists(folder / "never.dwg"));
}

TEST_F(HostProgram, WrongArgumentsAndMissingScripts) {
    // Wrong arguments give 2, while a script that cannot be read gives 1, like a failing command.
    EXPECT_EQ(runHost({}, folder.path()).exitCode, 2);
    EXPECT_EQ(runHost({"-x"}, folder.path()).exitCode, 2);
    const HostRun run = runHost({"absent.scr"}, folder.path());
    EXPECT_EQ(run.exitCode, 1);
    EXPECT_THAT(run.output, HasSubstr("absent.scr"));
}

TEST_F(HostProgram, ADrawingComesBackInANewProcess) {
    create_directory(folder / "out");
    ASSERT_EQ(play("LOAD HostTest.arx\nTSTMAKE 1,2 12.5 Tuloilma ä Ω\nSAVEAS out/x.dwg").exitCode,
              0);

    // A new process has to load the module again. The path is written with a backslash and in
    // capitals and must still find out/x.dwg.
    const HostRun run = play("LOAD HostTest.arx\nOPEN out\\X.DWG\nLIST ALL \"\"");

    EXPECT_EQ(run.exitCode, 0);
    EXPECT_THAT(run.output, HasSubstr("Tuloilma ä Ω"));
}

TEST_F(HostProgram, AtExitDrawingsCloseBeforeModulesGoInReverseOrder) {
    const auto farewell = [&](const std::string& lines) {
        const HostRun run =
            play("LOAD HostTest.arx LOAD Probe.arx TSTECHO\n" + lines + "\nQUIT NEW");
        EXPECT_EQ(run.exitCode, 0);
        // Only what follows the end of QUIT matters. The line that reports it is dropped below, as
        // are the lines of the probe module itself.
        std::vector<std::string> events = linesOf(run.output.substr(run.output.find("Ended QUIT")));
        std::erase_if(events,
                      [](const std::string& line) { return line.starts_with("Probe.arx"); });
        return std::vector(events.begin() + 1, events.end());
    };

    EXPECT_THAT(farewell(""), ElementsAre("databaseToBeDestroyed", "databaseLeaves", "probe 7",
                                          "message 7", "probe 2", "message 2"));
    EXPECT_THAT(farewell("TSTMAKE 0,0 1 unsaved"),
                ElementsAre("databaseToBeDestroyed", "databaseLeaves", "probe 8", "message 8",
                            "probe 2", "message 2"));
}

TEST_F(HostProgram, EachViewportOfALayoutShowsItsOwnLayers) {
    std::string lines = R"(
        LOAD HostTest.arx
        CIRCLE 0,0 5
        CHPROP Last "" Color BYBLOCK ""
        BLOCK Ring 0,0 Last "" Erase
    )";
    // Places six rings at x 20 to 120. The circle in the block has the colour BYBLOCK, so it takes
    // the colour 3 given to the inserts.
    for (int i = 1; i <= 6; ++i) {
        lines += "INSERT Ring " + std::to_string(i * 20) + ",0 1 1 0\n";
    }
    lines += R"(
        CHPROP ALL "" Color 3 ""
        LAYER Make Nodes ""
        TSTMAKE 0,100 10 node
        SETVAR TILEMODE 0 MVIEW 0,0 100,80 MVIEW 110,0 210,80
        SETVAR CVPORT 3 LAYER VPFreeze Nodes ""
        SAVEAS sheet
    )";
    ASSERT_EQ(play(lines).exitCode, 0);
    const auto circlesIn = [&](const std::string& viewport) {
        std::vector<std::string> drawn =
            linesOf(play("LOAD HostTest.arx OPEN sheet DRAWLIST " + viewport).output);
        std::erase_if(drawn, [](const auto& line) { return line.find(" circle ") == line.npos; });
        return drawn;
    };

    const auto sixRings = testing::Contains(HasSubstr("colour=3")).Times(6);
    // Viewport 2 shows the six rings and the circle of the node. Viewport 3 has the node's layer
    // frozen and shows the rings alone.
    EXPECT_THAT(circlesIn("2"), AllOf(SizeIs(7), sixRings));
    EXPECT_THAT(circlesIn("3"), AllOf(SizeIs(6), sixRings));
}

TEST_F(HostProgram, AScriptDrivesADialogAndMustNotLeaveItOpen) {
    const std::string lines = "LOAD Probe.arx\nPROBESIZE\ntext 111 = 250\n";

    const HostRun complete = play(lines + "press 1\n");
    EXPECT_EQ(complete.exitCode, 0);
    EXPECT_THAT(complete.output, HasSubstr("size 250"));

    // Without the press the script ends while the dialog is open. It is then closed with 2, the
    // cancel result, so the size typed in is not taken.
    const HostRun cut = play(lines);
    EXPECT_EQ(cut.exitCode, 1);
    EXPECT_THAT(cut.output, AllOf(HasSubstr("dialog ended with 2"), Not(HasSubstr("size 250")),
                                  testing::ContainsRegex("test.scr, line 3: .*Size")));
}

TEST_F(HostProgram, TheTerminalGoesOnAfterMistakesAndAsksBeforeDroppingChanges) {
    // An unknown command drops the rest of its line, so the first SAVEAS never runs. After a bad
    // point the next line answers the same question. No keeps the host running; once saved, the
    // second QUIT ends it without asking, and the last line is never read.
    const HostRun run = runHost({"-i"}, folder.path(),
                                "NONSENSE SAVEAS dropped\n"
                                "CIRCLE here\n0,0 5\n"
                                "LOAD Probe.arx SIZE\ntext 111 = 315\npress 1\n"
                                "QUIT\nNo\n"
                                "SAVEAS kept\nQUIT\nSAVEAS late\n");

    EXPECT_EQ(run.exitCode, 0);
    EXPECT_THAT(run.output, AllOf(HasSubstr("Unknown command"), HasSubstr("is not a point"),
                                  HasSubstr("size 315"), HasSubstr("Drop the changes to")));
    EXPECT_TRUE(exists(folder / "kept.dwg"));
    EXPECT_FALSE(exists(folder / "dropped.dwg"));
    EXPECT_FALSE(exists(folder / "late.dwg"));
}

TEST_F(HostProgram, TheTerminalAsksBeforeItReplacesAFile) {
    writeWholeFile(folder / "notes.txt", "mine");

    for (const std::string command : {"SAVEAS", "WBLOCK", "DXFOUT", "SVGOUT", "PLOT"}) {
        // The answer No must leave the file as it was, whichever command was about to write it.
        const HostRun run = runHost({"-i"}, folder.path(), command + " notes.txt\nNo\n");

        EXPECT_THAT(run.output, HasSubstr("notes.txt? [Yes/No]")) << command;
        EXPECT_EQ(readWholeFile(folder / "notes.txt"), "mine") << command;
    }
}

}  // namespace
