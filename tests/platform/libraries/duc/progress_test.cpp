#include <gtest/gtest.h>

#include <csignal>

#include "platform/libraries/duc/dialogs.h"
#include "platform/windows/ui/keyboard.h"

TEST(Progress, ControlCCancelsOnce) {
    const win::Keyboard keyboard;
    EXPECT_EQ(vyldlg_progress_position(10), 0);

    std::raise(SIGINT);

    EXPECT_LT(vyldlg_progress_position(20), 0);
    EXPECT_EQ(vyldlg_progress_position(0), 0);
}
