// What one sees where the lines of a section fall together.

#include "tests/sections/section_fixture.h"

using testing::AllOf;
using testing::Each;
using testing::Not;
using testing::SizeIs;

namespace {

/// A supply duct in the south and an extract duct 600 north of it, at one level. Their pieces are
/// staggered, so that seen aslant each begins before the next one of the other duct.
class DuctsSideBySide : public SectionFixture {
protected:
    DuctsSideBySide() {
        for (const double x : {0.0, 3000.0, 6000.0}) {
            supply = network::run({x, 0, 2500}, {x + 3000, 0, 2500}, network::spiro(315));
            extract = network::run({x + 1500, 600, 2500}, {x + 4500, 600, 2500},
                                   network::spiro(315).inSystem(network::kExtractSystem));
        }
    }

    static int colourOf(AcDbObjectId duct) { return pictureOf(duct).front().traits.color; }

    /// The colours on top at each place of their upper edge where both ducts draw a line.
    static std::vector<int> coloursOnTop() {
        const DrawList lines = only(PrimitiveKind::kPolyline, picture());
        const AcDbExtents box = extentsOf(lines);
        std::vector<int> onTop;
        for (double x = box.minPoint().x + 7; x < box.maxPoint().x; x += 50) {
            const AcGePoint3d place(x, box.maxPoint().y, 0);
            std::vector<int> colours;
            for (const DrawnPrimitive& line : lines) {
                if (AcGeLineSeg3d(line.points.front(), line.points.back()).distanceTo(place) <
                    kPictureTolerance) {
                    colours.push_back(line.traits.color);
                }
            }
            if (std::set(colours.begin(), colours.end()).size() > 1) {
                onTop.push_back(colours.back());
            }
        }
        return onTop;
    }

    AcDbObjectId supply;
    AcDbObjectId extract;
};

}  // namespace

TEST_F(DuctsSideBySide, TheNearerOneKeepsItsColourFromWhereverOneLooks) {
    const struct {
        std::string line;
        AcDbObjectId nearer;
    } views[] = {
        {"-500,-1000 11000,-1000 \"\" 11000,0", supply},
        {"11000,2000 -500,2000 \"\" -500,0", extract},
        {"-9000,5000 5000,-9000 \"\" 6000,-8000", supply},
        {"5000,-9000 19000,5000 \"\" 18000,6000", supply},
        {"5000,9000 -9000,-5000 \"\" -8000,-6000", extract},
    };
    for (const std::string mode : {"1D", "2D"}) {
        run("ZIRNCHVM On D " + mode);
        for (const auto& [line, nearer] : views) {
            addMark("lowerLevel = 2000, upperLevel = 3000, depth = 30000", line);
            ASSERT_EQ(addSection(line.substr(0, line.find(' ')), "0,-50000"), 1);

            EXPECT_THAT(coloursOnTop(), AllOf(Not(SizeIs(0)), Each(colourOf(nearer))))
                << mode << ' ' << line;
            update();
            EXPECT_THAT(coloursOnTop(), AllOf(Not(SizeIs(0)), Each(colourOf(nearer))))
                << mode << ' ' << line;
            run("U U U");
        }
    }
}
