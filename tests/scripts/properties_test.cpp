/*
 * Plays the properties example once in a temporary folder, then works on its result by hand. The
 * fixture's constructor runs the script, which leaves a picture and a drawing under out/. The test
 * checks the picture and opens the drawing in a second, interactive host, where it changes a
 * duct's size through the dialogs of ZIRNPPR.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"

using testing::HasSubstr;

namespace {

class PropertiesExample : public testing::Test {
protected:
    PropertiesExample() {
        create_directory(folder / "out");
        // Without the recursive option this copies just the files that lie directly in examples,
        // and makes the target folder itself.
        std::filesystem::copy(sourceFolder() / "examples", folder / "examples");
        played = runHost({"examples/properties.scr"}, folder.path());
    }

    TemporaryFolder folder;
    HostRun played;
};

TEST_F(PropertiesExample, ItsDuctIsInThePictureAndCanBeChangedAtTheTerminal) {
    ASSERT_EQ(played.exitCode, 0) << played.output;
    EXPECT_THAT(readWholeFile(folder / "out/properties.svg"), HasSubstr("Ø400 Mineral wool"));

    HostTerminal terminal(folder.path());
    const auto type = [&](const std::string& line) {
        return terminal.type(line + '\n', "dialog> ");
    };
    terminal.type("", "Command: ");
    type("LOAD Korvex17.arx");
    terminal.type("press 200\n", "Command: ");
    EXPECT_THAT(type("OPEN out/tour.dwg ZOOM Center 1800,4000 4000 ZIRNPPR 1800,4000"),
                HasSubstr("insulation = none"));
    EXPECT_THAT(type("button Size"), HasSubstr("SPIRO: Spiral duct"));
    // Neither the wrong size 317 nor the line without "field" ends the dialog: type() gets its
    // prompt back both times, and 315 can still be entered.
    EXPECT_THAT(type("field size = 317"), HasSubstr("one of 63, 80"));
    EXPECT_THAT(type("size 315"), HasSubstr("the dialog takes field NAME = VALUE"));
    type("field size = 315");
    EXPECT_THAT(type("button OK"), HasSubstr("size = 315"));
}

}  // namespace
