#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/windows/ui/user.h"

#include <gmock/gmock.h>
#include <cstdint>
#include <string>
#include <utility>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr int kConfirmed = 0;
constexpr int kCancelled = -1;
constexpr int kTurned = 3;
constexpr LibraryDialog kWidthDialog{"ZirnDuc", "widthDialog", 12, "Width", kConfirmed, kCancelled};

class WidthDialog : public testing::Test {
protected:
    void TearDown() override { win::clearTranscript(); }

    int show(LibraryDialog dialog = kWidthDialog) {
        return dialog.show([&](DialogForm& form) {
            width = form.number("width", width, 1, 5000);
            count = form.number("count", count);
            name = form.text("name", name, 4);
            shape = form.choice("shape", shape, {{"Round"}, {"Flat"}});
            form.shown("twice", 2 * width);
            form.button("Turn", kTurned);
            if (shape == "Flat" && width < 200) {
                form.refuseOk("too narrow");
            }
        });
    }

    double width = 100.00000001;
    std::int16_t count = 1;
    std::u16string name;
    std::string shape = "Oval";
};

TEST_F(WidthDialog, TakesEntriesOneByOneUpToAButton) {
    win::queueScript({"field width = 250.5", "expect twice = 501", "field name = \" ΩΩ \"",
                      "field shape = flat", "look", "button turn", "button 0"});

    EXPECT_EQ(show(), kTurned);
    EXPECT_EQ(show(), kConfirmed);
    EXPECT_EQ(show(), kCancelled) << "nobody answers";

    EXPECT_THAT(win::scriptFailures(), testing::IsEmpty());
    EXPECT_EQ(name, u" ΩΩ ");
    EXPECT_THAT(win::transcript(),
                testing::Contains(testing::AllOf(
                    HasSubstr("width = 250.5  [a number from 1 up to 5000]"),
                    HasSubstr("shape = Flat  [Round | Flat]"), HasSubstr("OK, Cancel, Turn"))));
}

TEST_F(WidthDialog, WhatIsEnteredAsItIsShownStaysExactly) {
    win::queueScript({"field width = 100", "field shape = Oval", "button OK"});

    EXPECT_EQ(show(), kConfirmed);

    EXPECT_THAT(win::scriptFailures(), testing::IsEmpty());
    EXPECT_EQ(width, 100.00000001);
}

TEST_F(WidthDialog, RefusesWithTheReason) {
    const std::pair<const char*, const char*> cases[] = {
        {"field width = abc", "a number from 1 up to 5000"},
        {"field width = 5001", "a number from 1"},
        {"field width = nan", "a number from 1"},
        {"field count = 1.5", "a whole number"},
        {"field count = 32768", "up to 32767"},
        {"field name = fives", "at most 4"},
        {"field shape = Square", "one of Round, Flat"},
        {"field twice = 3", "read-only"},
        {"field height = 3", "width, count, name"},
        {"field width", "missing"},
        {"expect width = 7", "found \"100\""},
        {"button Size", "OK, Cancel, Turn"},
    };
    for (const auto& [line, reason] : cases) {
        win::clearTranscript();
        win::queueScript({line, "button OK"});
        EXPECT_EQ(show(), kConfirmed);
        EXPECT_THAT(win::scriptFailures(), ElementsAre(HasSubstr(reason))) << line;
    }
    EXPECT_EQ(width, 100.00000001);

    win::clearTranscript();
    win::queueScript({"field shape = Flat", "button OK"});
    EXPECT_EQ(show(), kCancelled);
    EXPECT_THAT(win::scriptFailures(),
                ElementsAre(HasSubstr("too narrow"), HasSubstr("left open")));
}

TEST_F(WidthDialog, NotEditableHasOnlyReadOnlyFieldsOkAndCancel) {
    LibraryDialog dialog = kWidthDialog;
    dialog.isEditable = false;
    win::queueScript({"expect width = 100", "field width = 7", "button Turn", "button OK"});

    EXPECT_EQ(show(dialog), kConfirmed);
    EXPECT_THAT(win::scriptFailures(), ElementsAre(HasSubstr("read-only"), HasSubstr("no button")));
}

TEST_F(WidthDialog, AnswersGivenBeforehandComeInOrder) {
    LibraryDialogScript::push({{{"width", "250.5"}}, kConfirmed});
    LibraryDialogScript::push({{{"width", "1"}}, kCancelled});
    LibraryDialogScript::push({{{"height", "3"}}, kConfirmed});

    EXPECT_EQ(show(), kConfirmed);
    EXPECT_EQ(show(), kCancelled);
    EXPECT_EQ(show(), kCancelled) << "it has no height";
    EXPECT_EQ(width, 250.5);
}

TEST(CallLog, HoldsOnlyTheCallsMadeWhileItIsOn) {
    CallLog::clear();
    kWidthDialog.show([](DialogForm&) {});
    CallLog::enable(true);
    kWidthDialog.show([](DialogForm&) {});
    CallLog::enable(false);

    EXPECT_THAT(CallLog::calls(), testing::ElementsAre(LibraryCall{"ZirnDuc", "widthDialog", 12}));
}

}  // namespace
