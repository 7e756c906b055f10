/*
 * Plays the annotations example in a temporary folder, with the out folder its script writes to
 * made beforehand, and looks for the texts of the openings in the finished picture.
 */
#include <gmock/gmock.h>

#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"

using testing::HasSubstr;

TEST(AnnotationsExample, DrawsTheValuesOfItsOpenings) {
    const TemporaryFolder folder;
    create_directory(folder / "out");

    const HostRun run = runHost({sourceFolder() / "examples/annotations.scr"}, folder.path());

    ASSERT_EQ(run.exitCode, 0) << run.output;
    const std::string picture = readWholeFile(folder / "out/annotations.svg");
    EXPECT_THAT(picture, HasSubstr("600x300 V"));
    EXPECT_THAT(picture, HasSubstr("Ø400 V+P"));
    EXPECT_THAT(picture, HasSubstr("top 3000"));
}
