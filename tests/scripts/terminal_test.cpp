#include <gmock/gmock.h>

#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"

using testing::AllOf;
using testing::HasSubstr;

namespace {

constexpr std::string_view kControlC = "\x03";
constexpr std::string_view kControlD = "\x04";
constexpr std::string_view kPrompt = "Command: ";
constexpr std::string_view kQuestion = "? [Yes/No] <No>: ";

class AtTheTerminal : public testing::Test {
protected:
    AtTheTerminal() {
        greeting = terminal.type("", kPrompt);
        terminal.type("LINE 0,0 100,0 \"\"\n", kPrompt);
    }

    void expectTheLineInAnAutomaticSave() {
        const std::filesystem::directory_iterator saved(folder / "temp");
        ASSERT_NE(saved, end(saved));
        const std::string script = "OPEN " + saved->path().string() + " DRAWLIST Plan";
        EXPECT_THAT(runHostScript(script, folder.path()).output, HasSubstr("line"));
    }

    TemporaryFolder folder;
    HostTerminal terminal{folder.path()};
    std::string greeting;
};

TEST_F(AtTheTerminal, ANewcomerIsToldHowToGoOn) {
    EXPECT_THAT(greeting, AllOf(HasSubstr("LOAD Korvex17.arx"), HasSubstr("QUIT")));
    terminal.type("LOAD Probe.arx\n", kPrompt);
    EXPECT_THAT(terminal.type("?\n", kPrompt), AllOf(HasSubstr(" MOVE"), HasSubstr(" PROBESIZE")));

    terminal.type("PROBESIZE\n", "dialog> ");
    EXPECT_THAT(terminal.type("ok\n", "dialog> "), HasSubstr("the dialog takes check, click"));
}

TEST_F(AtTheTerminal, ControlCCancelsAPromptOrADialogAndKeepsTheWork) {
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
    terminal.type("No\n", kPrompt);
    terminal.type(kControlD, kQuestion);
    terminal.type("Yes\n", "Yes");

    EXPECT_EQ(terminal.waitForExit(), 0);
    EXPECT_TRUE(is_empty(folder / "temp"));
}

TEST_F(AtTheTerminal, ChangesAreSavedAndNamedWhenTheQuestionGetsNoAnswer) {
    terminal.type(kControlD, kQuestion);
    terminal.type(kControlD, ".sv$");

    EXPECT_EQ(terminal.waitForExit(), 0);
    expectTheLineInAnAutomaticSave();
}

TEST_F(AtTheTerminal, ChangesAreSavedWhenTheTerminalGoes) {
    terminal.hangUp();

    EXPECT_EQ(terminal.waitForExit(), 0);
    expectTheLineInAnAutomaticSave();
}

}  // namespace
