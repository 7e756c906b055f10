// The job of docs/planners.md, played as the page has it.

#include <gmock/gmock.h>

#include <filesystem>
#include <sstream>
#include <string>

#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

namespace {

// Collects the text between the fences of the page. A line that starts with three backquotes just
// flips the state and is dropped itself, so an opening fence may also name a language. The blocks
// are joined in page order, each line ending in a newline, and can be played as one script.
std::string blocksOfThePage() {
    std::istringstream page(readWholeFile(sourceFolder() / "docs/planners.md"));
    std::string blocks;
    bool isInBlock = false;
    for (std::string line; std::getline(page, line);) {
        if (line.starts_with("```")) {
            isInBlock = !isInBlock;
        } else if (isInBlock) {
            blocks += line + '\n';
        }
    }
    return blocks;
}

class PlannersPage : public testing::Test {
protected:
    // The pictures and the DXF are read back from out/, so it is made before the page is played.
    PlannersPage() { create_directory(folder / "out"); }

    void expectWhatThePageTells(const HostRun& run) const {
        ASSERT_EQ(run.exitCode, 0) << run.output;
        EXPECT_THAT(run.output, Not(ContainsRegex("[Uu]nknown|unattended|ITAV[A-Za-z]+ -")));
        EXPECT_THAT(run.output, AllOf(HasSubstr("ZIRNWRN tells why."),
                                      HasSubstr("turned around or become too short"),
                                      HasSubstr("centre 2500 top 2600")));
        // The order counts: the page first finds a collision, then solves it and finds none.
        EXPECT_THAT(run.output, ContainsRegex("1 collisions found.*0 collisions found"));

        for (const char* picture : {"out/upper.svg", "out/sheet.svg"}) {
            EXPECT_THAT(readWholeFile(folder / picture),
                        AllOf(HasSubstr("Ø315 Supply air"), HasSubstr("Ø160 at 2500"),
                              HasSubstr("A - A"), HasSubstr("ZIRN_SECTION_PARTS")))
                << picture;
        }
        // The DXF must carry the label's text but nowhere the product's own class name.
        EXPECT_THAT(readWholeFile(folder / "out/ground.dxf"),
                    AllOf(HasSubstr("315 Supply air"), Not(HasSubstr("ZIRNPathwaySegment"))));
    }

    const TemporaryFolder folder;
};

TEST_F(PlannersPage, ItsBlocksAreAScript) {
    expectWhatThePageTells(runHostScript(blocksOfThePage(), folder.path()));
}

TEST_F(PlannersPage, ItsBlocksCanBeTypedIn) {
    // Typed input does not end the session by itself as a script's end does; QUIT does, and Yes
    // answers its question about unsaved changes.
    expectWhatThePageTells(runHost({"-i"}, folder.path(), blocksOfThePage() + "QUIT Yes\n"));
}

}  // namespace
