// The whole product, brought up by its loader. Each script is a process of its own, so whatever a
// later one finds has come through the files.

#include <gmock/gmock.h>

#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"

namespace {

namespace fs = std::filesystem;
using namespace testing;

// Modules last as long as their process, so play() puts these lines before each script.
// Korvex17.arx comes first.
const std::string kLoad = "LOAD Korvex17.arx\nLOAD ZirnConnect.arx\nLOAD ProductTest.arx\n";

/// The first that begins so.
std::string lineOf(const std::string& output, const std::string& beginning) {
    // The beginning may stand anywhere in the output, not just at the start of a line. The result
    // runs up to the next newline, or to the end if there is none. When nothing matches, find
    // gives npos and substr throws std::out_of_range, which fails the test.
    const std::size_t at = output.find(beginning);
    return output.substr(at, output.find('\n', at) - at);
}

// Gives the drawing its file name before it is connected to the project. The text ends in a
// newline so that callers can append further commands.
std::string connecting(const std::string& file) {
    return "SAVEAS " + file + "\nZIRNCONNECT office.epj 1 0,0 1,0\n";
}

// The runs of one test share its temporary folder, and that is how a later process sees what an
// earlier one saved. playBare() starts a host without modules, play() loads the product first, and
// both expect exit code 0.
class Product : public Test {
protected:
    std::string playBare(const std::string& lines, const std::string& subfolder = {}) {
        const HostRun run = runHostScript(lines, folder / subfolder);
        EXPECT_EQ(run.exitCode, 0) << run.output;
        return run.output;
    }

    std::string play(const std::string& lines, const std::string& subfolder = {}) {
        return playBare(kLoad + lines, subfolder);
    }

    TemporaryFolder folder;
};

TEST_F(Product, StartsWithItsWarningUntilThatIsTickedOff) {
    // The first start ticks control 100 and closes the dialog with 200. The tick has to outlast
    // that process, since the second start goes straight on to ZIRNVER and may not mention a
    // dialog.
    EXPECT_THAT(playBare("LOAD Korvex17.arx\ncheck 100\npress 200\n"), HasSubstr("dialog"));

    EXPECT_THAT(
        playBare("LOAD Korvex17.arx\nZIRNVER\n"),
        AllOf(HasSubstr("\nApplication version: Korvex-TAV 2008.5"), Not(HasSubstr("dialog"))));
}

TEST_F(Product, HasNoCommandWhenALibraryIsMissing) {
    const fs::path files = folder / "installed";
    fs::create_directory(files);
    // Links to the binaries, with QmeUi.dll left out, give an installation that lacks one library
    // while the real folder stays as it is.
    for (const fs::directory_entry& entry : fs::directory_iterator(binaryFolder())) {
        const fs::path& file = entry.path();
        if (file.filename() != "QmeUi.dll") {
            fs::create_symlink(file, files / file.filename());
        }
    }

    // The terminal goes on after a failure, which a script does not.
    const HostRun run = runHost({"-i"}, folder.path(),
                                "LOAD " + (files / "Korvex17.arx").native() + "\nZIRNVER\nQUIT\n");

    EXPECT_THAT(run.output, AllOf(HasSubstr("\nerror - cannot load QmeUi.dll\n"),
                                  HasSubstr("Unknown command"), Not(HasSubstr("2008.5"))));
}

TEST_F(Product, TheButtonOfItsMenuBlinksForNewWarnings) {
    const std::string output = play(connecting("a.dwg") +
                                    "TSTCOLLISION\nZIRNVPO\npress 2\n"
                                    "ERASE \"\"\nTSTBUTTON\n");

    EXPECT_THAT(output, HasSubstr("13 changes, shows ErrorSmall.bmp"));
}

TEST_F(Product, APartComesBackInBothLayouts) {
    const auto isWhole = HasSubstr("damper DA1|Tuloilma ä|DMP-R| 130 0 4464\n");
    play(connecting("a.dwg") + "TSTDAMPER\nQSAVE\n");

    // The first run reads what QSAVE wrote, then saves over the same file in the Previous layout,
    // which the second run reads. Swapping the two would leave that layout untested.
    EXPECT_THAT(play("OPEN a.dwg\nTSTDAMPERS\nSAVEAS Previous a.dwg\n"), isWhole);
    EXPECT_THAT(play("OPEN a.dwg\nTSTDAMPERS\n"), isWhole);
}

TEST_F(Product, TheProjectOutlastsSavesWithoutItAndAJourneyAlone) {
    const std::string first = play(
        connecting("a.dwg") + "TSTSETPROJECT\nZIRNVPO\ncheck 42\npress 1\nTSTPROJECT\nQSAVE\n");
    EXPECT_THAT(first, HasSubstr("11 systems: "));
    // The first QSAVE happens before any module is loaded, the second after loading them into the
    // open drawing. Neither may lose the project's data.
    playBare("OPEN a.dwg\nQSAVE\n" + kLoad + "QSAVE\n");
    // The expected lines are taken from the first run's output, so later runs are compared with
    // what that run really had.
    const auto keepsGuidAndSystems =
        AllOf(HasSubstr(lineOf(first, "guid ")), HasSubstr(lineOf(first, "11 systems")));

    EXPECT_THAT(
        play("OPEN a.dwg\nTSTPROJECT\nQSAVE\n"),
        AllOf(keepsGuidAndSystems,
              HasSubstr("office|Annex, counter 2, main viewport 1, format 1, connection 0")));

    // A copy of the drawing alone in a new folder has none of the files that lie beside the first
    // one, so the project must come out of the drawing itself. One more ZIRNVPO then takes the
    // counter from 2 to 3.
    fs::create_directory(folder / "alone");
    fs::copy(folder / "a.dwg", folder / "alone");
    play("OPEN a.dwg\nZIRNVPO\npress 1\nQSAVE\n", "alone");
    EXPECT_THAT(play("OPEN a.dwg\nTSTPROJECT\n", "alone"),
                AllOf(keepsGuidAndSystems, HasSubstr("office|Annex, counter 3, main viewport 1")));
}

TEST_F(Product, HiddenLinesComeBackForTheirViewUntilTheirPartGoes) {
    const auto showsHiddenLines = HasSubstr("777,0,0");
    play(connecting("a.dwg") + "TSTDUCT 0,0\nTSTHIDE 777\nNEW\nTSTSAVEFIRST\n");

    // These runs open the same a.dwg without saving it, so each starts from the same state.
    EXPECT_THAT(play("OPEN a.dwg\nTSTHIDESIZE\nDRAWLIST Current\n"),
                AllOf(HasSubstr("248 bytes"), showsHiddenLines));
    EXPECT_THAT(play("OPEN a.dwg\nVIEW Front\nDRAWLIST Current\n"),
                AllOf(HasSubstr("1000,0,100"), Not(showsHiddenLines)));

    // U has to bring the hidden lines back together with the erased part; DRAWLIST shows that
    // before the part is erased again and the drawing saved.
    EXPECT_THAT(play("OPEN a.dwg\nERASE Last \"\"\nU\nDRAWLIST Current\nERASE Last \"\"\nQSAVE\n"),
                showsHiddenLines);
    // With the part gone the stored data shrinks from 248 to 24 bytes. The leading blank keeps a
    // number such as 124 from matching.
    EXPECT_THAT(play("OPEN a.dwg\nTSTHIDESIZE\n"), HasSubstr(" 24 bytes"));
}

TEST_F(Product, HiddenLinesOfAReferenceAreKeptOnceByTheDrawingThatShowsIt) {
    // The duct is saved in floor.dwg, and a.dwg merely shows it as a reference, yet the hidden
    // lines are asked for and saved in a.dwg.
    play(connecting("floor.dwg") + "TSTDUCT 0,0\nQSAVE\nCLOSE\nNEW\n" + connecting("a.dwg") +
         "XREF Attach floor.dwg 0,0 1 1 0\nTSTHIDE 777\nQSAVE\n");

    EXPECT_THAT(play("OPEN a.dwg\nDRAWLIST Current\n"), HasSubstr("777,0,0"));
    // A second TSTHIDE has to replace the first. Were it added instead, 777 would still be drawn
    // beside 555.
    EXPECT_THAT(play("OPEN a.dwg\nTSTHIDE 555\nTSTHIDESIZE\nDRAWLIST Current\n"),
                AllOf(HasSubstr("260 bytes"), HasSubstr("555,0,0"), Not(HasSubstr("777,0,0"))));
}

}  // namespace
