// What belongs to a section at the edge of its volume.

#include "tests/sections/section_fixture.h"
#include "tests/support/product/network_office.h"

using network::spiro;
using testing::ElementsAre;

namespace {

/// Looks north from that Y, between 2000 and 3000. Height 0 comes to lie at y = -50000.
class Edge : public SectionFixture {
protected:
    // The line starts at X -1000 and lands on X -1000, so X values stay as they are, and a height
    // of 2500 shows at -50000 + 2500 = -47500.
    static void cutAt(int y) {
        const std::string at = std::to_string(y);
        addMark("lowerLevel = 2000, upperLevel = 3000, depth = 3000",
                "-1000," + at + " 11000," + at + " \"\" 11000," + std::to_string(y + 500));
        ASSERT_EQ(addSection("-900," + at, "-1000,-50000"), 1);
    }
    static bool shows(AcDbObjectId id) { return !pictureOf(id).empty(); }
};

}  // namespace

TEST_F(Edge, OfATeeBesideTheVolumeOnlyTheBranchIsShown) {
    const AcDbObjectId main = network::run({0, 0, 2500}, {6000, 0, 2500}, spiro(400));
    const network::Tee tee = network::tee(main, {3000, 0, 2500}, {3000, 2500, 2500}, spiro(200));
    const AcDbObjectId start = network::cap(tee.before, {0, 0, 2500}, PartType::kOpenEnd);
    const AcDbObjectId end = network::cap(tee.after, {6000, 0, 2500}, PartType::kOpenEnd);

    // The main's axis at Y 0 lies 50 before the volume, though its body of radius 200 reaches in.
    // The axis decides, so the main goes, and its tee and ends with it.
    cutAt(50);
    EXPECT_EQ(parts(), partsOf(tee.branch.handle()));
    EXPECT_THAT(radiiAbout(picture(), {3000, -47500}), ElementsAre(100));
    // Takes back the section and its mark, so that the next cut starts without them.
    run("U U");

    cutAt(-50);
    for (const AcDbObjectId id : {tee.before, tee.after, tee.branch, tee.fitting, start, end}) {
        EXPECT_TRUE(shows(id));
    }
}

TEST_F(Edge, WhatStandsInADuctGoesWithIt) {
    const network::Office::Supply supply = network::office().supply;
    for (const int y : {3850, 3950}) {
        cutAt(y);
        for (const AcDbObjectId id : {supply.narrowMain, supply.reduction, supply.damper,
                                      supply.tees[1].fitting, supply.plug}) {
            // One expectation serves both rounds: from 3850 all five have to show, from 3950 none
            // of them.
            EXPECT_EQ(shows(id), y < 3900) << y << ' ' << network::typeOf(id);
        }
        EXPECT_TRUE(shows(supply.main));
        EXPECT_TRUE(shows(supply.bend));
        EXPECT_TRUE(shows(supply.accessory));
        run("U U");
    }
}

TEST_F(Edge, ADuctThatEndsBeforeTheVolumeShowsNoEnd) {
    const AcDbObjectId duct = network::run({2000, -3000, 2500}, {2000, -400, 2500}, spiro(400));
    const AcDbObjectId end = network::cap(duct, {2000, -400, 2500}, PartType::kOpenEnd);
    // The last leg goes 175 aside over 2000, which is a bend of only about 5 degrees.
    const network::Route bent =
        network::route({{4000, 1000, 2500}, {6000, 1000, 2500}, {8000, 1175, 2500}}, spiro(100));

    // The open end stops 400 short of the volume, which is more than the duct's radius of 200.
    cutAt(0);

    EXPECT_FALSE(shows(end));
    EXPECT_TRUE(shows(bent.joints[0])) << "its ports are too near each other to tell";
}
