#include <deque>

#include "platform/windows/clock.h"
#include "platform/windows/ui/controls.h"
#include "platform/windows/ui/dialog.h"
#include "platform/windows/ui/message_box.h"
#include "platform/windows/ui/painter.h"
#include "platform/windows/ui/user.h"
#include "platform/windows/ui/user_actions.h"
#include "tests/support/windows_fixture.h"

namespace {

using namespace testing;
using win::dialogItem;

const win::Resource kSizeDialog(win::ResourceType::Dialog, 100, R"(
    dialog "Duct size" 160 80 resizable
    edit   111 "200"        60  8 40 12
    check  100 "Insulated"   8 28 90 10
    edit   112 "50"         60 28 40 12 disabled
    button 9   "Secret"      0  0 10 10 hidden
    tab    101 ""            8 40 90 20
    button 1   "OK"          8 64 48 16 default
)");
const win::Resource kPage(win::ResourceType::Dialog, "Page", R"(
    dialog "" 80 16 child
    radio 101 "1D" 0 0 10 8
    radio 102 "2D" 0 0 10 8
    radio 103 "On" 0 0 10 8 first
    tree  104 ""   0 0 10 8
)");
const win::Resource kWrong(win::ResourceType::Dialog, 101, "dialog \"\" 9 9\nknob 1 \"\" 0 0 1 1");

LRESULT deaf(HWND, unsigned, WPARAM, LPARAM) {
    return 0;
}

void showSelectedPage(HWND tabs) {
    for (int index = 0; const win::Item& tab : win::itemsOf(tabs)) {
        win::showWindow(reinterpret_cast<HWND>(tab.data), index++ == win::selectedItem(tabs));
    }
}

/// Ends with the number in its edit.
LRESULT sizeDialog(HWND dialog, unsigned message, WPARAM wParam, LPARAM lParam) {
    const HWND tabs = dialogItem(dialog, 101);
    const int command = message == WM_COMMAND ? win::lowWord(wParam) : 0;
    if (message == WM_INITDIALOG) {
        win::limitText(dialogItem(dialog, 111), 4);
        for (const char* title : {"Ducts", "Pipes"}) {
            const HWND page = CreateDialogParamW(kPage.module(), "PAGE", tabs, deaf);
            win::addItem(tabs, {title, reinterpret_cast<LPARAM>(page)});
        }
        showSelectedPage(tabs);
    } else if (message == WM_NOTIFY) {
        showSelectedPage(reinterpret_cast<NMHDR*>(lParam)->hwndFrom);
    } else if (message == WM_GETMINMAXINFO) {
        reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize.x = 200;
    } else if (message == WM_SIZE) {
        win::moveWindow(tabs, {0, 0, win::lowWord(lParam), win::highWord(lParam)});
    } else if (command == 100) {
        win::enableWindow(dialogItem(dialog, 112), win::isChecked(dialogItem(dialog, 100)));
    } else if (command == IDOK) {
        EndDialog(dialog, std::stoi(win::windowText(dialogItem(dialog, 111))));
    } else if (command == IDCANCEL) {
        EndDialog(dialog, IDCANCEL);
    }
    return message == WM_INITDIALOG;
}

class Dialogs : public WindowsTest {
protected:
    std::intptr_t run(std::initializer_list<std::string_view> script, DLGPROC with = sizeDialog) {
        win::queueScript(script);
        return DialogBoxParamW(kSizeDialog.module(), 100, win::mainWindow(), with);
    }
};

TEST_F(Dialogs, WhatTheScriptTypesArrivesAndTheRestOfItStays) {
    EXPECT_EQ(run({"expect 111 focused", "text 111 = 250", "press 1", "press 2"}), 250);

    EXPECT_THAT(win::scriptFailures(), IsEmpty());
    EXPECT_EQ(win::queuedScriptLines(), 1u);
    EXPECT_THAT(win::childrenOf(nullptr), ElementsAre(win::mainWindow()));
    EXPECT_TRUE(win::isWindowEnabled(win::mainWindow()));
}

TEST_F(Dialogs, OneThatTheScriptLeavesOpenIsCancelledAndNamed) {
    EXPECT_EQ(run({"text 111 = 250", "QSAVE"}), IDCANCEL);
    EXPECT_THAT(win::scriptFailures(), ElementsAre(HasSubstr("\"Duct size\" was left open")));
    EXPECT_EQ(win::queuedScriptLines(), 1u);
}

TEST_F(Dialogs, OneThatIgnoresItsCloseBoxStillEndsUnattended) {
    EXPECT_EQ(run({}, deaf), IDCANCEL);
    EXPECT_THAT(win::transcript().back(), HasSubstr("ignored its close box"));
    EXPECT_THAT(win::scriptFailures(), IsEmpty());
}

TEST_F(Dialogs, WrongLinesFailWithTheirReason) {
    const std::pair<const char*, const char*> cases[] = {
        {"text 112 = 1", "disabled"},        {"press 9", "hidden"},
        {"press 77", "no control 77"},       {"check 1", "no click does that"},
        {"select 101 2", "no such item"},    {"text 111", "missing"},
        {"expect 111 = 7", "found \"200\""}, {"expect 100 checked", "found \"unchecked\""},
        {"expect 1 focused", "without"},     {"resize 1 x", "no whole number"},
        {"click 60 0 in 111", "outside"},    {"click 1 1 in 112", "disabled"},
    };
    for (const auto& [line, reason] : cases) {
        win::clearTranscript();
        EXPECT_EQ(run({line, "key enter"}), 200);
        EXPECT_THAT(win::scriptFailures(), ElementsAre(AllOf(HasSubstr(line), HasSubstr(reason))));
    }
}

TEST_F(Dialogs, PagesGroupsLimitsAndSizesBehaveAsOnAScreen) {
    run({"check 100", "text 112 = 80", "text 111 = 123456", "expect 111 = 1234", "check 101",
         "check 103", "check 102", "expect 101 unchecked", "expect 103 checked",
         "select 101 = Pipes", "expect 102 unchecked", "select 101 0", "expect 101/102 checked",
         "expect 1 place = 12 104 72 26", "resize 50 300", "expect 101 place = 0 0 200 300",
         "expect dialog = Duct size", "dismiss"});
    EXPECT_THAT(win::scriptFailures(), IsEmpty());
}

TEST_F(Dialogs, AProcedureThatThrowsIsReportedAndTheDialogGoesOn) {
    EXPECT_EQ(run({"text 111 = wide", "press 1", "text 111 = 7", "press 1"}), 7);
    EXPECT_THAT(win::scriptFailures(), ElementsAre(HasSubstr("stoi")));
}

TEST_F(Dialogs, AWrongTemplateIsRefusedWithItsLine) {
    EXPECT_EQ(DialogBoxParamW(kWrong.module(), 101, nullptr, deaf), -1);
    EXPECT_FALSE(CreateDialogParamW(kWrong.module(), 102, nullptr, deaf));
    EXPECT_THAT(win::scriptFailures(),
                ElementsAre(HasSubstr("line 2: unknown class \"knob\""), HasSubstr("102")));
}

class Typist : public win::User {
public:
    Typist(std::deque<std::string> lines) : lines_(std::move(lines)) { win::setUser(this); }
    ~Typist() override { win::setUser(nullptr); }

    std::optional<std::string> peekScriptLine() override { return std::nullopt; }
    void takeScriptLine() override {}
    std::optional<std::string> ask(std::string_view prompt) override {
        show(prompt);
        const std::string line = lines_.at(0);
        lines_.pop_front();
        return line;
    }
    void show(std::string_view text) override { screen += text; }
    void fail(std::string_view reason) override { ADD_FAILURE() << reason; }

    std::string screen;

private:
    std::deque<std::string> lines_;
};

TEST_F(Dialogs, TheTerminalShowsTheControlsAndForgivesMistakes) {
    Typist typist({"pres 1", "text 111 = 315", "press 1", "maybe", "yes"});

    EXPECT_EQ(run({}), 315);
    EXPECT_EQ(win::messageBox(nullptr, "Sure?", "Korvex", MB_YESNO), IDYES);

    EXPECT_THAT(typist.screen, AllOf(HasSubstr("111 edit \"200\" focused"), HasSubstr("> 0: Ducts"),
                                     HasSubstr("unknown word"), HasSubstr("Sure? [yes/no]"),
                                     Not(HasSubstr("Secret"))));
}

TEST_F(Dialogs, BoxesTakeScriptedAnswersAndElseTheHarmlessOne) {
    win::queueScript({"answer yes", "answer yes", "press 1"});
    EXPECT_EQ(win::messageBox(nullptr, "?", "", MB_YESNO | MB_ICONQUESTION), IDYES);
    EXPECT_EQ(win::messageBox(nullptr, "?", "", MB_OKCANCEL), IDCANCEL);
    EXPECT_THAT(win::scriptFailures(), ElementsAre(HasSubstr("no such button")));

    EXPECT_EQ(win::messageBox(nullptr, "?", "", MB_YESNO), IDNO);
    EXPECT_EQ(win::messageBox(nullptr, "?", "", MB_YESNOCANCEL), IDCANCEL);
    EXPECT_EQ(win::messageBox(nullptr, "!", ""), IDOK);
    EXPECT_EQ(win::queuedScriptLines(), 1u);
}

TEST_F(Dialogs, AutomationFindsAndWorksAModelessDialog) {
    const HWND dialog = CreateDialogParamW(kSizeDialog.module(), 100, nullptr, sizeDialog);
    EXPECT_FALSE(win::radiocheckboxSet(dialog, 100, true));
    win::showWindow(dialog, true);
    EXPECT_EQ(win::windowFindByCaption(nullptr, "duct s", true), dialog);
    EXPECT_EQ(win::windowFindByCaption(nullptr, "duct s"), nullptr);

    EXPECT_TRUE(win::radiocheckboxSet(dialog, 100, true) && win::editSetText(dialog, 112, "8"));
    win::sendKeys("0");
    EXPECT_EQ(win::windowGetText(dialogItem(dialog, 112)), "80");

    const HWND tree = win::windowFindByClass(dialog, "tree");
    for (const char* floor : {"First", "Second"}) {
        win::addItem(tree, {floor});
        win::addItem(tree, {.text = "Office", .level = 1});
    }
    EXPECT_TRUE(win::treeSelectText(dialog, 104, 0, "Second"));
    EXPECT_TRUE(win::treeSelectText(dialog, 104, 1, "Office"));
    EXPECT_EQ(win::selectedItem(tree), 3);
}

TEST_F(Dialogs, PostedMessagesWaitTheirTurnAndDieWithTheirWindow) {
    constexpr unsigned kOwnMessage = 0x8001;
    static std::vector<WPARAM> heard;
    heard.clear();
    win::registerWindowClass("EAR", [](HWND, unsigned message, WPARAM number, LPARAM) {
        if (message == kOwnMessage) {
            heard.push_back(number);
        }
        return LRESULT(0);
    });
    const HWND stays = win::createWindow({.className = "EAR"});
    const HWND goes = win::createWindow({.className = "EAR"});

    win::postMessage(stays, kOwnMessage, 1);
    win::postMessage(goes, kOwnMessage, 2);
    win::postMessage(stays, kOwnMessage, 3);
    win::sendMessage(stays, kOwnMessage, 4);
    DestroyWindow(goes);
    win::pumpMessages();

    EXPECT_THAT(heard, ElementsAre(4, 1, 3));
}

TEST_F(Dialogs, ASplashIsPaintedAndGoesWithItsTimer) {
    win::stopClock();
    win::registerWindowClass("SPLASH", [](HWND window, unsigned message, WPARAM, LPARAM) {
        if (message == WM_PAINT) {
            win::Painter(window).drawText({25, 205}, {"Arial", 15, win::Font::kBold}, "Korvex");
        }
        return LRESULT(message == WM_TIMER && DestroyWindow(window));
    });
    const HWND splash = win::createWindow({.className = "SPLASH"});
    win::updateWindow(splash);
    win::setTimer(splash, 1, 2000);

    win::advanceClock(1999);
    EXPECT_TRUE(win::isWindow(splash));
    win::advanceClock(1);
    EXPECT_FALSE(win::isWindow(splash));
    EXPECT_THAT(win::transcript(),
                ElementsAre("paint SPLASH at 25,205: text \"Korvex\" in Arial 15 bold"));
}

}  // namespace
