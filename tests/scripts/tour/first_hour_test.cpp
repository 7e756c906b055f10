// What a newcomer meets first: the README's script, and the tour that ./run plays.

#include <cstdlib>

#include "drawing/product_entity.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/graphics/pipeline.h"
#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

namespace {

/// Without the ticks of 0.1 with which a part begins its picture; they are not exploded.
std::size_t countLinesInPlan(std::span<const AcGePoint3d> points) {
    std::size_t lines = 0;
    // Counts the steps longer than 0.2 in plan. For x = 0, 0.1 and 100 on one line the step of 0.1
    // is left out and the one of 99.9 counts, which gives 1. Height is ignored, so a vertical step
    // adds nothing, and fewer than two points give 0.
    for (std::size_t index = 1; index < points.size(); ++index) {
        lines += points[index].convert2d().distanceTo(points[index - 1].convert2d()) > 0.2;
    }
    return lines;
}

// Scripts run in a host process of their own and leave their files in the temporary folder. open()
// then brings a drawing into the host inside the test, where its objects can be examined directly.
class FirstHour : public LoadedProductFixture {
protected:
    FirstHour() {
        create_directory(folder / "out");
        // The script is named relative to the folder in which the host runs; the link makes it
        // reachable there while the output stays in the temporary folder.
        create_directory_symlink(sourceFolder() / "examples", folder / "examples");
    }

    void open(const std::string& name) const {
        // The test's own host finds the paths of C: under driveC(), so the drawing has to be
        // copied there before OPEN.
        copy_file(folder / ("out/" + name), driveC() / name);
        run("OPEN C:\\" + name);
    }

    std::string picture(const std::string& name) const {
        return readWholeFile(folder / ("out/" + name + ".svg"));
    }

    /// The lines, curves and texts of the parts and labels in the current viewport.
    std::string countDrawn() const {
        std::size_t lines = 0;
        std::size_t curves = 0;
        std::size_t texts = 0;
        for (const DrawnPrimitive& drawn :
             recordView(drawing(), graphicsViewOf(currentViewport()))) {
            // The front of the path is the outermost entity, so what is drawn by something nested
            // within a part counts for that part.
            const EntityKind kind = entityKindOf(openForRead(drawn.path.front()).get());
            if (!isPartKind(kind) && kind != EntityKind::kDimLine) {
                continue;
            }
            // One polyline counts as many lines as it has real segments, since an exploded part
            // consists of single lines. Whatever is neither polyline nor text counts as a curve.
            if (drawn.kind == PrimitiveKind::kPolyline) {
                lines += countLinesInPlan(drawn.points);
            } else {
                ++(drawn.kind == PrimitiveKind::kText ? texts : curves);
            }
        }
        // The result is compared as text with the output of the Python script, so the order, the
        // blanks and the final newline have to agree.
        return formatText("%d %d %d\n", lines, curves, texts);
    }

    std::string countInHandOver() const {
        const std::string command =
            formatText("/usr/bin/python3 '%s' '%s' > '%s'",
                       (sourceFolder() / "tests/scripts/tour/count_drawn_in_dxf.py").string(),
                       (folder / "out/hand_over.dxf").string(), (folder / "count").string());
        // The shell writes the script's output to the file count. A script that fails is reported
        // here, before its output is compared.
        EXPECT_EQ(std::system(command.c_str()), 0);
        return readWholeFile(folder / "count");
    }

    const TemporaryFolder folder;
};

TEST_F(FirstHour, TheScriptOfTheReadmeSavesAMovedDuct) {
    constexpr std::string_view kFence = "```\n";
    const std::string readme = readWholeFile(sourceFolder() / "README.md");
    // The script is the text between the first bare fence and the next one. If the first began at
    // 10, the four characters of kFence would put the start at 14, and a next fence at 50 would
    // give 36 characters.
    const std::size_t start = readme.find(kFence) + kFence.size();

    const HostRun run =
        runHostScript(readme.substr(start, readme.find(kFence, start) - start), folder.path());

    ASSERT_EQ(run.exitCode, 0) << run.output;
    EXPECT_THAT(run.output, Not(HasSubstr("unattended")));
    open("first.dwg");
    // ElementsAre allows no second run: the duct must have been moved, not copied.
    EXPECT_THAT(network::runs(),
                testing::ElementsAre(RunsBetween({1000, 1500, 2500}, {5000, 1500, 2500})));
}

TEST_F(FirstHour, TheWholeTourShowsWhatItPromises) {
    const HostRun run = runHost({"examples/whole_tour.scr"}, folder.path());

    ASSERT_EQ(run.exitCode, 0) << run.output;
    EXPECT_THAT(run.output, Not(ContainsRegex("ITAV[A-Za-z]+ -[0-9]|Unknown command")));
    EXPECT_THAT(run.output, ContainsRegex("1 collisions found.*0 collisions found"));
    EXPECT_THAT(run.output, HasSubstr("with ZIRNEXPS before DXFOUT"));
    EXPECT_THAT(picture("plan"), AllOf(HasSubstr("Ø250 Supply air"), HasSubstr("\"Walls\"")));
    EXPECT_THAT(picture("section"), HasSubstr("A - A"));
    EXPECT_THAT(picture("collision"), HasSubstr("ZIRN_GARBAGE"));
    EXPECT_THAT(picture("isometric"), ContainsRegex("<path [^>]* fill=\"#"));

    open("tour.dwg");
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    // The same parts are counted in two ways, from the DXF by a separate script and from what the
    // host draws for the opened drawing. A difference means that the hand-over lost or added
    // something.
    EXPECT_EQ(countInHandOver(), countDrawn());
}

}  // namespace
