#pragma once

#include <gmock/gmock.h>

#include "platform/libraries/frame/library_dialog.h"
#include "platform/windows/ui/user.h"
#include "tests/support/host/editor_fixture.h"

/// Fails a test whose queued dialog lines are refused or left over.
class DialogFixture : public EditorFixture {
protected:
    void TearDown() override {
        EXPECT_THAT(win::scriptFailures(), testing::IsEmpty());
        EXPECT_EQ(win::queuedScriptLines(), 0u);
        EXPECT_EQ(LibraryDialogScript::pendingCount(), 0u);
        LibraryDialogScript::clear();
    }
};
