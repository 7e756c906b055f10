/*
 * Plays examples/tour.scr in a host process that works in a temporary folder, then looks for the
 * labelled duct and the diffuser in the SVG and DXF under out/.
 */
#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

TEST(Tour, PlaysToItsEndAndHandsOnWhatItDrew) {
    const TemporaryFolder folder;
    create_directory(folder / "out");

    const HostRun run = runHost({sourceFolder() / "examples/tour.scr"}, folder.path());

    ASSERT_EQ(run.exitCode, 0) << run.output;
    EXPECT_THAT(run.output, HasSubstr("Korvex-TAV 2008.5"));
    EXPECT_THAT(readWholeFile(folder / "out/tour.svg"), HasSubstr("Supply air 250"));
    EXPECT_THAT(readWholeFile(folder / "out/tour.dxf"), HasSubstr("Diffuser"));
}
