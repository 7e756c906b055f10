/*
 * Plays examples/tour.scr in host processes and checks that its results can be used afterwards.
 * play() leaves a drawing, a picture and a DXF in the temporary folder of the test, and what
 * follows builds on those files. openDrawing() takes the drawing into the test's own host to
 * examine the network. Other tests hand it to a new process, which has to read back the same
 * attributes by handle or save it again unchanged, or they play the tour a second time over its
 * own output.
 */
#include <cstdlib>

#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

/// What the tour prints last.
constexpr char kReadBack[] = R"(ITAVGetPartAtt 0 ZIRNPathwaySegment
ITAVGetPartAtt 0 2406
ITAVGetPartAtt 0 Supply air
ITAVGetPartAtt 0 250
ITAVGetPartAtt 0 2137.500000
ITAVGetPartAtt 0 Büro Ω
ITAVGetPartAtt 0 A
ITAVGetPartAtt 0 15
ITAVGetPartAtt 0 16.100000
ITAVGetPartAtt 0 114
ITAVGetPartAtt 0 2
)";

class Tour : public LoadedProductFixture {
protected:
    Tour() { create_directory(folder / "out"); }

    std::string play() const {
        // The script is named by its full path, but the host runs in the temporary folder, so the
        // relative out/ of the script lies there.
        const HostRun run = runHost({script}, folder.path());
        EXPECT_EQ(run.exitCode, 0) << run.output;
        return run.output;
    }

    /// Here, in the test's own host.
    void openDrawing() const {
        copy_file(folder / "out/tour.dwg", driveC() / "tour.dwg");
        run("OPEN C:\\tour.dwg");
    }

    /// The tour with the handle of each part that it has kept in place of its name, from the line
    /// that opens the drawing again.
    std::string readingLines(const std::string& output) const {
        std::string text = readWholeFile(script);
        // The lines that create the parts come before this point and are left out. A new process
        // does not know their variables, so these have to be replaced by handles.
        std::string reading = text.substr(text.find("OPEN out/tour.dwg"));
        std::vector<std::string> answers = linesOf(output);
        std::erase_if(answers,
                      [](const auto& line) { return !line.starts_with("ITAVCreatePart"); });

        // The creating lines and the answers are paired by order alone, so the output must hold
        // one ITAVCreatePart answer for each creating line, in the same order.
        auto answer = answers.begin();
        for (const std::string& line : linesOf(text)) {
            if (!line.ends_with("ITAVCreatePart <<END")) {
                continue;
            }
            // The handle is the last word of the answer. If a creating line sets duct and its
            // answer ends in 2F, "$duct " becomes "2F " in the reading lines.
            const std::string handle = answer->substr(answer->rfind(' ') + 1);
            const std::size_t start = line.find(' ') + 1;
            // The blank at the end belongs to the pattern, so $duct does not match the start of
            // $duct2.
            const std::string name = '$' + line.substr(start, line.find('=') - start) + ' ';
            // The search starts from the front each time and ends because the replacement no
            // longer contains the name.
            for (std::size_t at = 0; (at = reading.find(name)) != reading.npos;) {
                reading.replace(at, name.size(), handle + ' ');
            }
            ++answer;
        }
        return reading;
    }

    const std::filesystem::path script = sourceFolder() / "examples/tour.scr";
    const TemporaryFolder folder;
};

TEST_F(Tour, BuildsAFloorAndHandsItOn) {
    const std::string output = play();

    EXPECT_THAT(output, Not(testing::ContainsRegex("ITAV[A-Za-z]+ -[0-9]")));
    EXPECT_THAT(output, HasSubstr("<ErrorCode>0</ErrorCode>"));
    EXPECT_THAT(output, HasSubstr(kReadBack));
    EXPECT_THAT(output, HasSubstr("2500.000000 100.000000 700.000000"));
    EXPECT_THAT(output, HasSubstr("2500.000000 100.000000 300.000000"));

    openDrawing();
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    EXPECT_THAT(network::runs(), Contains(RunsBetween({500, 7500, 2500}, {500, 4250, 2500})));
    EXPECT_THAT(network::runs(), Contains(RunsBetween({3112.5, 4000, 2500}, {4955, 4000, 2500})));
    const std::string picture = readWholeFile(folder / "out/tour.svg");
    for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
        EXPECT_GT(openForRead<ZIRNPathwayObject>(id)->connectionCount(), 0);
        // Tied to the handle, so a part that is missing from the picture is noticed even if others
        // look the same.
        EXPECT_THAT(picture, HasSubstr("data-handle=\"" + id.handle().ascii() + '"'));
    }
    EXPECT_THAT(picture, Not(HasSubstr("ZIRN_GARBAGE")));

    // The script is told how many segments the opened drawing has and answers by its exit status.
    const std::string audit =
        formatText("/usr/bin/python3 '%s' '%s' ZIRNPATHWAYSEGMENT %d",
                   (sourceFolder() / "tests/scripts/tour/count_dxf_entities.py").string(),
                   (folder / "out/tour.dxf").string(), network::runs().size());
    EXPECT_EQ(std::system(audit.c_str()), 0);
}

TEST_F(Tour, ANewProcessReadsTheSameFromTheSameHandles) {
    // CMDECHO 0 keeps echoed commands from coming between the lines that kReadBack expects in one
    // piece.
    const std::string start =
        "SETVAR CMDECHO 0\nLOAD Korvex17.arx\npress 200\nLOAD ZirnConnect.arx\n";

    // play() has finished before the second host starts, so out/tour.dwg is there to be opened.
    const HostRun reading = runHostScript(start + readingLines(play()), folder.path());

    EXPECT_EQ(reading.exitCode, 0);
    EXPECT_THAT(reading.output, HasSubstr(kReadBack));
}

TEST_F(Tour, ItsDrawingIsSavedAgainByteForByte) {
    play();

    const HostRun saving = runHostScript(
        "LOAD Korvex17.arx\npress 200\nOPEN out/tour.dwg\nSAVE out/again.dwg\n", folder.path());

    ASSERT_EQ(saving.exitCode, 0) << saving.output;
    // Compared with == inside EXPECT_TRUE so that a failure does not print two whole binary files.
    EXPECT_TRUE(readWholeFile(folder / "out/again.dwg") == readWholeFile(folder / "out/tour.dwg"));
}

TEST_F(Tour, PlaysAgainOverWhatItHasLeft) {
    const std::string first = play();

    // The second run finds the files of the first in out/. Equal output means that it asked
    // nothing new and gave the parts the same handles.
    EXPECT_EQ(play(), first);
}

}  // namespace
