/*
 * Plays the caller example in a temporary folder and checks that the duct's size and system name
 * reach the picture.
 */
#include <gmock/gmock.h>

#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"

TEST(CallerExample, DrawsADuctByItsOwnModule) {
    const TemporaryFolder folder;
    create_directory(folder / "out");

    const HostRun run = runHost({sourceFolder() / "examples/caller.scr"}, folder.path());

    ASSERT_EQ(run.exitCode, 0) << run.output;
    EXPECT_THAT(readWholeFile(folder / "out/caller.svg"), testing::HasSubstr("Ø250 Supply air"));
}
