/*
 * Checks how walls, openings and slabs appear in sections and elevations. Each test draws the
 * building elements by commands, sets a mark that fixes the cutting line, levels and depth, and
 * has addSection() place the result. The expected coordinates follow from that placing: a height z
 * appears at z - 5000.
 */
#include "tests/sections/section_fixture.h"

using testing::IsEmpty;
using testing::Not;

namespace {

/// A wall with an opening under a slab, cut through that opening.
class Building : public SectionFixture {
protected:
    Building() {
        run(R"(LOAD architecture/AecArchbase.dbx
            AECWALL 5000,-2000,0 5000,2000,0 200 2800
            AECOPENING Last "" 1700 600 2300 400)");
        // The opening adds no entity of its own to model space, so the last one is still the wall.
        wall = modelSpaceEntities().last();
        run(R"(AECSLAB 0,-2000,3000 8000,-2000 8000,500 0,500 "" 200)");
        slab = modelSpaceEntities().last();
        run(R"(AECSPACE 4500,-500 5500,-500 5500,500 "")");
        network::run({4000, 1000, 2500}, {6000, 1000, 2500});
        addMark("lowerLevel = -500, upperLevel = 3500, depth = 1500",
                "4000,0 6000,0 \"\" 6000,500");
    }

    AcDbObjectId wall;
    AcDbObjectId slab;
};

}  // namespace

TEST_F(Building, SectionsCutWallsAndSlabsOnRequest) {
    ASSERT_EQ(addSection("4100,0", "4000,-5000", "option1 = 1"), 1);

    const DrawList cutWall = pictureOf(wall);
    // The wall is 200 thick around x = 5000 and 2800 high, which gives 4900 to 5100 and -5000 to
    // -2200.
    EXPECT_THAT(cutWall, Spans(4900, -5000, 5100, -2200));
    for (const double x : {4900, 5100}) {
        EXPECT_THAT(cutWall, ShowsLine(x, -5000, x, -2200));
    }
    // The opening starts at height 2300 and is 400 high, so its edges at 2300 and 2700 appear at
    // -2700 and -2300.
    for (const double y : {-2700, -2300}) {
        EXPECT_THAT(cutWall, ShowsLine(4900, y, 5100, y));
    }
    // The slab runs from x = 0 to 8000 but is cut off at the ends of the mark, 4000 and 6000.
    EXPECT_THAT(pictureOf(slab), Spans(4000, -2200, 6000, -2000));

    ASSERT_EQ(update("option1 = 0"), 1);
    EXPECT_THAT(partsOf(wall.handle()), IsEmpty());
    EXPECT_THAT(partsOf(slab.handle()), IsEmpty());
}

TEST_F(SectionFixture, AnElevationShowsTheOutlinesOfWallAndOpeningAlone) {
    run(R"(LOAD architecture/AecArchbase.dbx
        AECWALL 0,0,0 4000,0,0 200 2800
        AECOPENING Last "" 1000 800 900 1200)");
    const AcDbObjectId wall = modelSpaceEntities().last();
    addMark("lowerLevel = 0, upperLevel = 3000, depth = 1500", "0,-500 4000,-500 \"\" 4000,500");

    ASSERT_EQ(addSection("100,-500", "0,-5000", "option1 = 1"), 1);

    const DrawList elevation = pictureOf(wall);
    EXPECT_THAT(elevation, Spans(0, -5000, 4000, -2200));
    // The opening begins at 1000 and is 800 wide, from height 900 to 2100. Its sides must end
    // there and not run on to the top or foot of the wall.
    for (const double jamb : {1000, 1800}) {
        EXPECT_THAT(elevation, ShowsLine(jamb, -4100, jamb, -2900));
        EXPECT_THAT(elevation, Not(ShowsLine(jamb, -2900, jamb, -2200)));
        EXPECT_THAT(elevation, Not(ShowsLine(jamb, -5000, jamb, -4100)));
    }
}
