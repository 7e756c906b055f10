/*
 * The command ASK runs whatever function a test has put into question, which prompts and turns the
 * result code and value into one string. Each case types a script after ASK and compares the end
 * of the prompt text with the expected answer. Together the cases fix how scripts are split into
 * answers, which input a prompt refuses before it takes the next, and how errors name their line.
 * The cases of a list run in order in one drawing, so a relative point can build on the answer
 * before it.
 */
#include "platform/host/editor/prompts.h"

#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/windows/ui/message_box.h"
#include "tests/support/host/editor_fixture.h"

#include <gmock/gmock.h>

#include <functional>

using testing::EndsWith;
using testing::HasSubstr;

namespace {

/// The body of the command ASK, which prints what it answers.
std::function<std::string()> question;

// A keyword is not in the value but has to be fetched with acedGetInput. Codes other than a value,
// a keyword or Enter all read as "cancel".
std::string described(int code, const std::string& value) {
    std::string keyword;
    if (code == RTKWORD && acedGetInput(keyword) == RTNORM) {
        return "keyword " + keyword;
    }
    return code == RTNORM ? value : code == RTNONE ? "enter" : "cancel";
}

std::string point() {
    AcGePoint3d result;
    const int code = acedGetPoint(nullptr, "\nPoint: ", result);
    return described(
        code, (testing::Message() << result.x << "," << result.y << "," << result.z).GetString());
}

std::string text(bool allowSpaces) {
    std::string result;
    const int code = acedGetString(allowSpaces, "Text: ", result);
    return described(code, result);
}

std::string longText() {
    std::string result;
    const int code = acedGetLongString("Text: ", result);
    return described(code, result);
}

class Prompts : public EditorFixture {
protected:
    Prompts() {
        // The equals sign marks where the answer starts, after the prompts that come before it.
        acedRegCmds()->addCommand("Test", "ASK", "ASK", ACRX_CMD_MODAL,
                                  [] { acedPrompt("=" + question()); });
    }

    struct Case {
        std::string typed;
        std::string answer;
    };

    static void expectAnswers(std::initializer_list<Case> cases) {
        for (const auto& [typed, answer] : cases) {
            EXPECT_THAT(run("ASK " + typed), EndsWith("=" + answer)) << typed;
        }
    }
};

TEST_F(Prompts, Points) {
    question = point;
    run("SETVAR ELEVATION 7");

    // The second case adds 10,-0.5 to the last point 1,2,3. A point typed without z takes the
    // elevation, 7. Malformed points are passed over until 8,9,0 fits.
    expectAnswers({{"1,2,3", "1,2,3"},
                   {"@10,-0.5", "11,1.5,3"},
                   {"1e3,+2", "1000,2,7"},
                   {"\n; a comment\n  4,5,6\r\n", "4,5,6"},
                   {"1 1,2,3,4 1,x nan,0 1, 8,9,0", "8,9,0"},
                   {"\"\"", "enter"},
                   {"\n\n", "enter"},
                   {"^C", "cancel"}});
}

TEST_F(Prompts, KeywordsAnswerTheirGlobalName) {
    question = [] {
        // Capitals set the shortest abbreviation: z is refused, zu is enough for ZUrück. Global
        // names need the underscore and local ones must not have it, so Yes and _Ja both fail, and
        // RSG_NONULL refuses Enter.
        acedInitGet(RSG_NONULL, "Ja Ändern ZUrück Ende _ Yes Change UNdo eXit");
        return point();
    };

    expectAnswers({{"j", "keyword Yes"},
                   {"änd", "keyword Change"},
                   {"_y", "keyword Yes"},
                   {"_X", "keyword eXit"},
                   {"z zu", "keyword UNdo"},
                   {"Yes _Ja \"\" 1,1", "1,1,0"}});
}

TEST_F(Prompts, APromptForAKeywordTakesNothingElse) {
    question = [] {
        std::string word;
        acedInitGet(0, "Ja Nein _ Yes No");
        const int code = acedGetKword("Erase: ", word);
        return described(code, word);
    };

    expectAnswers({{"n", "No"}, {"12 1,2 _y", "Yes"}, {"\"\"", "enter"}});
}

TEST_F(Prompts, ACornerCountsFromItsBase) {
    question = [] {
        AcGePoint3d corner;
        const int code = acedGetCorner({10, 20, 0}, "Corner: ", corner);
        return described(code, (testing::Message() << corner.x << "," << corner.y).GetString());
    };

    expectAnswers({{"@1,2", "11,22"}, {"1,2", "1,2"}});
}

TEST_F(Prompts, OptionsHoldForOnePrompt) {
    question = [] {
        // RSG_OTHER hands over Anything as a keyword. The second prompt no longer has the option,
        // so it refuses else and waits for 1,1.
        acedInitGet(RSG_OTHER);
        const std::string first = point();
        return first + " " + point();
    };

    expectAnswers({{"Anything else 1,1", "keyword Anything 1,1,0"}});
}

TEST_F(Prompts, Texts) {
    question = [] { return text(true); };
    std::string longest;
    for (std::size_t i = 0; i < kLongestPromptText; ++i) {
        // This letter takes two bytes in UTF-8, so the limit is shown to count characters; one
        // more makes the text refused.
        longest += "ä";
    }

    // Unquoted text runs to the end of the line and loses trailing spaces. Quotes keep them, a
    // doubled quote stands for one, and the rest of the line is the next command.
    expectAnswers({{"two  words ", "two  words"},
                   {R"("say ""C:\a"" " REDRAW)", R"(say "C:\a" )"},
                   {"\"\"", ""},
                   {longest, longest},
                   {longest + "x\nshort", "short"}});

    question = [] { return text(false); };
    expectAnswers({{"one REDRAW", "one"}, {"\"^C\"", "^C"}});
}

TEST_F(Prompts, LongTextsAndKeptTexts) {
    question = longText;
    ASSERT_TRUE(acedKeepText("main", "2F QUIT"));
    EXPECT_FALSE(acedKeepText("no name", ""));

    // Within the block, blank lines and semicolons are text, but ^C still cancels. A kept text is
    // put in whole, so its QUIT never runs as a command, and a doubled dollar sign stands for one.
    expectAnswers({{"<<END\n<a id=\"$main\">\n\n ; b\n  END\nREDRAW", "<a id=\"2F QUIT\">\n\n ; b"},
                   {"<<END\n<a>\n^C\nREDRAW", "cancel"},
                   {std::string(500, 'x'), std::string(500, 'x')},
                   {"$main", "2F QUIT"},
                   {"$$main.sv$", "$main.sv$"}});
}

TEST_F(Prompts, ABrokenScriptNamesLineAndReason) {
    question = longText;
    const Case cases[] = {
        {"REDRAW\nASK", "script, line 2: the script ends at the prompt \"Text:\""},
        {"; first\n\nNONSENSE", "script, line 3: NONSENSE is no command"},
        {"ASK\n\"open\nREDRAW", "script, line 2: a quotation mark is not closed"},
        {"ASK $nobody", "script, line 1: nothing is kept under the name $nobody"},
        {"ASK <<END\ntext", "no line \"END\" ends the text"},
        {"ZOOM Center\n1,x", "script, line 2: \"1,x\" is not a point"},
        {"SCRIPT C:/itself.scr", "too many scripts"},
    };
    // A script that calls itself must stop at a limit instead of running on.
    writeWholeFile(driveC() / "itself.scr", "SCRIPT C:/itself.scr");

    for (const auto& [lines, message] : cases) {
        EXPECT_THAT(runFailing(lines), HasSubstr(message)) << lines;
    }
}

TEST_F(Prompts, ScriptsAnswerBoxes) {
    question = [] { return std::to_string(win::messageBox(nullptr, "Go on?", "Test", MB_YESNO)); };

    // The answer line belongs to the box raised by the command before it: 6 is IDYES. Without one
    // the box returns IDNO, 7.
    expectAnswers({{"\n; why not\nanswer yes\nREDRAW", "6"}, {"\nREDRAW", "7"}});
}

TEST_F(Prompts, EchoFollowsTheVariable) {
    question = point;

    acedCommand("ASK", AcGePoint3d(1, 2.5, 0));
    EXPECT_EQ(takePromptText(), "Command: ASK\nPoint: 1,2.5,0\n");

    run("SETVAR CMDECHO 0");
    // Drops the text left by SETVAR, so that the next check sees only what follows.
    takePromptText();
    run("ASK 1,1");
    EXPECT_EQ(takePromptText(), "");
}

}  // namespace
