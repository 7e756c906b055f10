/*
 * Drives an interactive host as a person at a keyboard would, and checks what becomes of unsaved
 * work. The fixture starts the host in a temporary folder and draws one line, so there is a change
 * to lose from the start. The tests type text and wait for an expected answer, then end the
 * session in some way: by keys, hang-up, shutdown, a fault or a closed pipe. Where work should be
 * kept, a new host process opens the automatic save and looks for the line.
 */
#include <gmock/gmock.h>

#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

// By default a terminal turns the first of these characters into an interrupt, takes the second as
// the end of input and turns the third into a quit signal.
constexpr std::string_view kControlC = "\x03";
constexpr std::string_view kControlD = "\x04";
constexpr std::string_view kControlBackslash = "\x1C";
constexpr std::string_view kPrompt = "Command: ";
constexpr std::string_view kQuestion = "? [Yes/No] <No>: ";

class AtTheTerminal : public testing::Test {
protected:
    explicit AtTheTerminal(HostTerminal::Output output = HostTerminal::Output::kTerminal)
        : terminal(folder.path(), output) {
        greeting = terminal.type("", kPrompt);
        // Leaves an unsaved change in the drawing, on which the tests of saving depend.
        terminal.type("LINE 0,0 100,0 \"\"\n", kPrompt);
    }

    // Gives the first automatic save found, in no fixed order, or "none". A test that expects a
    // second save therefore removes the first one before.
    std::filesystem::path theAutomaticSave() {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path())) {
            if (entry.path().extension() == ".sv$") {
                return entry.path();
            }
        }
        return "none";
    }

    void expectTheLineInAnAutomaticSave() {
        const std::string script = "OPEN " + theAutomaticSave().string() + " DRAWLIST Plan";
        EXPECT_THAT(runHostScript(script, folder.path()).output, HasSubstr("line"));
    }

    // Declared before the terminal, so the folder exists when the host starts in it and is removed
    // after the terminal object is gone.
    TemporaryFolder folder;
    HostTerminal terminal;
    std::string greeting;
};

// TEST_F builds its fixture without arguments, so the other kind of output needs a class of its
// own.
class BehindAPipe : public AtTheTerminal {
protected:
    BehindAPipe() : AtTheTerminal(HostTerminal::Output::kPipe) {}
};

TEST_F(AtTheTerminal, ANewcomerIsToldHowToGoOn) {
    EXPECT_THAT(greeting, AllOf(HasSubstr("LOAD Korvex17.arx"), HasSubstr("QUIT")));
    terminal.type("LOAD Probe.arx\n", kPrompt);
    EXPECT_THAT(terminal.type("?\n", kPrompt), AllOf(HasSubstr(" MOVE"), HasSubstr(" PROBESIZE")));

    terminal.type("PROBESIZE\n", "dialog> ");
    EXPECT_THAT(terminal.type("ok\n", "dialog> "), HasSubstr("the dialog takes check, click"));
}

TEST_F(AtTheTerminal, ControlCCancelsAPromptOrADialogAndKeepsTheWork) {
    // Control-C is tried at the idle prompt, inside a command and in a dialog. Each time the
    // command prompt must come back, and at the end the line drawn by the fixture is still there.
    terminal.type(kControlC, kPrompt);
    terminal.type("CIRCLE\n", ": ");
    terminal.type(kControlC, kPrompt);
    terminal.type("LOAD Probe.arx PROBESIZE\n", "dialog> ");
    EXPECT_THAT(terminal.type(kControlC, kPrompt), HasSubstr("dialog ended with 2"));

    EXPECT_THAT(terminal.type("DRAWLIST Plan\n", kPrompt), HasSubstr("line"));
}

TEST_F(AtTheTerminal, ControlDAsksAsQuitDoes) {
    terminal.type("CIRCLE\n", ": ");
    terminal.type(kControlD, kQuestion);
    // No returns to the prompt with the session intact. Yes, further down, ends it with code 0 and
    // drops the changes, so no automatic save may appear.
    terminal.type("No\n", kPrompt);
    terminal.type(kControlD, kQuestion);
    terminal.type("Yes\n", "Yes");

    EXPECT_EQ(terminal.waitForExit(), 0);
    EXPECT_EQ(theAutomaticSave(), "none");
}

TEST_F(AtTheTerminal, WhatBreaksTheLanguageCancelsTheCommandButAWrongAnswerDoesNot) {
    // The first four texts break the language itself, with an unset variable or an open quote,
    // inside a command, a dialog or a nested ZOOM. The last one merely gives CIRCLE a wrong
    // radius, so the command asks again and takes the 9.
    const std::string_view pasted[] = {
        "TEXT 0,0 5 0 $missing\n", "LOAD Probe.arx PROBESIZE\ntext 111 = $missing\n",
        "TEXT 0,0 5 0 \"open\n", "LINE 0,0 'ZOOM Center $missing\n", "CIRCLE 0,0 nine\n9\n"};
    for (const std::string_view lines : pasted) {
        // If the command were still waiting, it would swallow SAVEAS as an answer and the drawing
        // would not get its name.
        terminal.type(std::string(lines) + "SAVEAS plan.dwg\nSETVAR DWGNAME\n",
                      "DWGNAME = plan.dwg");
        // remove() gives false when there is no file, so this proves the save and also clears the
        // way for the next round.
        EXPECT_TRUE(remove(folder / "plan.dwg")) << lines;
        terminal.type("CLOSE\nNEW\n", kPrompt);
    }
}

TEST_F(AtTheTerminal, ChangesAreSavedAndNamedWhenTheQuestionGetsNoAnswer) {
    terminal.type(kControlD, kQuestion);
    // The question itself is met with the end of input. Unlike Yes, that is no leave to drop the
    // changes, so they are saved and the file is named.
    terminal.type(kControlD, ".sv$");

    EXPECT_EQ(terminal.waitForExit(), 0);
    expectTheLineInAnAutomaticSave();
}

TEST_F(AtTheTerminal, AScriptDropsOnlyItsOwnChanges) {
    // This script closes a drawing that it made itself, so its circle may be lost without a trace.
    // The other two scripts end drawings that were changed at the terminal, and those must be
    // saved.
    writeWholeFile(folder / "own.scr", "NEW CIRCLE 0,0 9 CLOSE");
    writeWholeFile(folder / "close.scr", "CLOSE");
    writeWholeFile(folder / "quit.scr", "QUIT");
    terminal.type("SCRIPT own.scr\n", "CLOSE");
    // The terminal's own drawing is current again and still holds its line.
    terminal.type("LIST Last \"\"\n", "AcDbLine");
    EXPECT_EQ(theAutomaticSave(), "none");

    terminal.type("SCRIPT close.scr\n", ".sv$");
    expectTheLineInAnAutomaticSave();
    // Without this the search below could find the old save instead of the new one.
    remove(theAutomaticSave());

    terminal.type("NEW LINE 0,0 100,0 \"\" SCRIPT quit.scr\n", ".sv$");
    EXPECT_EQ(terminal.waitForExit(), 0);
    expectTheLineInAnAutomaticSave();
}

TEST_F(AtTheTerminal, ChangesAreSavedWhenTheTerminalGoesAndNamedAtTheNextStart) {
    // The fixture's line goes into plan.dwg by SAVEAS. The line drawn after NEW is the unsaved
    // one, in a drawing without a name.
    terminal.type("SAVEAS plan.dwg NEW LINE 0,0 100,0 \"\"\n", kPrompt);
    terminal.hangUp();

    EXPECT_EQ(terminal.waitForExit(), 0);
    expectTheLineInAnAutomaticSave();
    // A new host started in the same folder has to name the save in its greeting.
    EXPECT_THAT(HostTerminal(folder.path()).type("", kPrompt),
                HasSubstr(theAutomaticSave().filename().string()));
}

TEST_F(AtTheTerminal, ChangesAreSavedElsewhereWhenTheDrawingsFolderHasGoneToo) {
    for (const std::string place : {"temp", "settings"}) {
        HostTerminal host(folder.path());
        host.type("", kPrompt);
        create_directory(folder / "plans");
        host.type("SAVEAS plans/plan.dwg LINE 0,0 100,0 \"\"\n", kPrompt);
        remove_all(folder / "plans");
        // The drawing's folder is gone in both rounds. With settings/ present the save is expected
        // there, otherwise in temp/.
        if (place == "settings") {
            create_directory(folder / place);
        }
        host.hangUp();

        EXPECT_EQ(host.waitForExit(), 0);
        EXPECT_EQ(theAutomaticSave().parent_path(), folder / place);
        expectTheLineInAnAutomaticSave();
        remove(theAutomaticSave());
    }
}

TEST_F(AtTheTerminal, TheNextOpenNamesWhatWasLeftUnsaved) {
    terminal.type("SAVEAS plan.dwg CIRCLE 0,0 9\n", kPrompt);
    terminal.type(kControlBackslash, ".sv$");
    EXPECT_EQ(terminal.waitForExit(), 0);
    // The bare name is enough for OPEN because the later hosts run in this folder.
    const std::string saved = theAutomaticSave().filename();
    const auto play = [this](const std::string& lines) {
        return runHostScript(lines, folder.path()).output;
    };

    EXPECT_THAT(play("OPEN plan.dwg"), HasSubstr(saved));
    EXPECT_THAT(play("OPEN " + saved + " SAVEAS plan.dwg"), HasSubstr("SAVEAS gives it"));
    // Once the save has been stored as plan.dwg, that file holds the circle and opening it no
    // longer mentions the save.
    EXPECT_THAT(play("OPEN plan.dwg LIST ALL \"\""),
                AllOf(HasSubstr("Circle"), Not(HasSubstr(saved))));
}

TEST_F(AtTheTerminal, ChangesAreSavedWhenTheSystemShutsDownDuringLongWork) {
    // Waiting for "working" makes sure that the shutdown arrives while the command is running, not
    // at an idle prompt.
    terminal.type("LOAD Probe.arx PROBEWORK\n", "working");
    terminal.terminate();

    EXPECT_EQ(terminal.waitForExit(), 0);
    expectTheLineInAnAutomaticSave();
}

TEST_F(AtTheTerminal, AModulesFaultFailsItsCommandOrSavesTheChanges) {
    EXPECT_THAT(terminal.type("LOAD HostTest.arx TSTFAULT\n", "commandFailed: access violation"),
                HasSubstr("HostTest.arx failed in TSTFAULT: access violation"));
    // The wait before this stopped at the failure message, so the prompt that follows the failed
    // command shows up in this output.
    EXPECT_THAT(terminal.type("DRAWLIST Plan\n", "line"), HasSubstr(kPrompt));
    terminal.type("LINE 0,0 0,50 \"\" DRAWLIST Plan\n", "0,50");

    EXPECT_THAT(terminal.type("TSTEND\n", ".sv$"),
                HasSubstr("TSTEND ends the host: access violation"));
    // A fault that ends the host gives exit code 1, although the changes are saved; the other
    // endings give 0.
    EXPECT_EQ(terminal.waitForExit(), 1);
    expectTheLineInAnAutomaticSave();
}

TEST_F(BehindAPipe, ChangesAreSavedWhenTheReaderEnds) {
    terminal.stopReading();
    // Nothing can be awaited once reading has stopped, hence the empty text. CIRCLE asks for a
    // point, so the host has to write to a pipe that nobody reads.
    terminal.type("CIRCLE\n", "");

    EXPECT_EQ(terminal.waitForExit(), 0);
    expectTheLineInAnAutomaticSave();
}

TEST_F(AtTheTerminal, PlantedFilesAreNeitherRunNorChanged) {
    // Two of the names belong to modules, one is the lock beside plan.dwg, and the letter is the
    // target of the link made below. The host must get past them and leave the content "mine" in
    // each.
    const std::filesystem::path planted[] = {folder / "Probe.arx", folder / "Qme17.arx",
                                             folder / "plan.dwg.lock", folder / "letter"};
    for (const auto& file : planted) {
        writeWholeFile(file, "mine");
    }

    EXPECT_THAT(terminal.type("LOAD Probe.arx ZIRNLOADE\n", kPrompt),
                AllOf(HasSubstr("probe 1"), Not(HasSubstr("Cannot load"))));
    terminal.type("SAVEAS plan.dwg\n", kPrompt);
    terminal.type("CLOSE\n", kPrompt);
    terminal.type("OPEN plan.dwg\n", kPrompt);
    terminal.type("AUTOSAVE\n", kPrompt);
    // Now everybody knows the name of the file.
    const std::filesystem::path saved = theAutomaticSave();
    remove(saved);
    // The next AUTOSAVE meets a link under the name it used before. Writing through that link
    // would overwrite the letter.
    create_symlink(folder / "letter", saved);
    terminal.type("AUTOSAVE\n", kPrompt);
    terminal.type("CLOSE\n", kPrompt);

    for (const auto& file : planted) {
        EXPECT_EQ(readWholeFile(file), "mine") << file;
    }
}

}  // namespace
