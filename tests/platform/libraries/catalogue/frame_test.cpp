#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/frame/library_dialog.h"

#include <gmock/gmock.h>

namespace {

constexpr int kConfirmed = 1;
constexpr int kCancelled = -1;
constexpr LibraryDialog kWidthDialog{"ZirnDuc", "widthDialog", 12, kCancelled};

TEST(LibraryDialog, TakesItsAnswersInOrderAndChangesOnlyWhatIsConfirmed) {
    double width = 100;
    const std::vector<LibraryDialogField> fields = {
        {"width", [&](const DialogEntry& entry) { width = entry.number(); }}};
    LibraryDialogScript::push({{{"width", "250.5"}}, kConfirmed});
    LibraryDialogScript::push({{{"width", "1"}}, kCancelled});
    LibraryDialogScript::push({{{"width", "2"}, {"height", "3"}}, kConfirmed});

    EXPECT_EQ(kWidthDialog.show(fields), kConfirmed);
    EXPECT_EQ(kWidthDialog.show(fields), kCancelled);
    EXPECT_EQ(kWidthDialog.show(fields), kCancelled) << "it has no height";
    EXPECT_EQ(kWidthDialog.show(fields), kCancelled) << "nobody answers";
    EXPECT_EQ(width, 250.5);
}

TEST(CallLog, HoldsOnlyTheCallsMadeWhileItIsOn) {
    CallLog::clear();
    kWidthDialog.show();
    CallLog::enable(true);
    kWidthDialog.show();
    CallLog::enable(false);

    EXPECT_THAT(CallLog::calls(), testing::ElementsAre(LibraryCall{"ZirnDuc", "widthDialog", 12}));
}

}  // namespace
