#pragma once

#include <gmock/gmock.h>

#include "platform/windows/paths.h"
#include "platform/windows/reset.h"
#include "tests/support/folders.h"

/// The Windows facilities afresh, with drive C:, settings and temporary files in a folder of the
/// test's own.
class WindowsTest : public testing::Test {
protected:
    WindowsTest() {
        win::reset(folder.path().native());
        win::mapDrive("C:", folder.path().native());
    }
    ~WindowsTest() override { win::reset(); }

    TemporaryFolder folder;
};
