// The product on an architecture host.

#include "gs/filters/line_filter.h"
#include "platform/windows/modules.h"
#include "tests/editing/collision/collision_fixture.h"
#include "tests/support/host/host_process.h"

namespace {

using namespace testing;
using network::rectangular;
using network::spiro;

// Ends with a line break because some scripts are built by appending further commands to it.
constexpr char kLoadFramework[] = "LOAD architecture/AecArchbase.dbx\n";

class Walls : public CollisionFixture {
protected:
    Walls() {
        // The framework has to be loaded before the wall and slab commands can be used.
        run(kLoadFramework);
        // The wall stands on x = 5000. Its opening runs from y = -2000 + 1700 = -300 to 300 and
        // from 2300 to 2700 in height.
        wall = draw(
            "AECWALL 5000,-2000,0 5000,2000,0 200 2800 AECOPENING Last \"\" 1700 600 2300 400");
        slab = draw("AECSLAB 0,-2000,3000 8000,-2000 8000,500 0,500 \"\" 200");
        alongX(0, 4000, 6000, rectangular(400, 200));
        alongX(1000, 4000, 6000, spiro(250));
        openRun({4500, -1000, 2000}, {4500, -1000, 3500}, spiro(160));
    }

    static AcDbObjectId draw(std::string_view lines) {
        run(lines);
        // This is the newest entity in model space, so it has to be read straight after the
        // command that draws it.
        return modelSpaceEntities().last();
    }

    static auto ThroughWallAndSlab(int type) {
        // The round duct of 250 at y = 1000 passes through the full 200 of the wall, from x = 4900
        // to 5100. The riser of 160 passes through the slab, which reaches from 2800 to 3000.
        return ElementsAre(Collision(type, {4900, 875, 2375}, {5100, 1125, 2625}),
                           Collision(type, {4420, -1080, 2800}, {4580, -920, 3000}));
    }

    AcDbObjectId wall;
    AcDbObjectId slab;
};

TEST_F(Walls, ADuctThroughAWallIsFoundAndOneThroughAnOpeningIsNot) {
    EXPECT_THAT(check(), IsEmpty());
    EXPECT_THAT(check({"withArchitecture = 1"}), ThroughWallAndSlab(1105));
    // Options stay set from one check to the next, so withArchitecture still holds here. The last
    // check of this test has to switch it off explicitly.
    EXPECT_THAT(check({"architectureArchitecture = 1"}), ThroughWallAndSlab(1105));
    // The duct of 400 by 200 leaves exactly 100 free on each side of the opening. A clearance of
    // 100 is therefore still kept, and 101 adds a third collision.
    EXPECT_THAT(check({"ductworkClearance = 100"}), SizeIs(2));
    EXPECT_THAT(check({"ductworkClearance = 101"}), SizeIs(3));
    EXPECT_THAT(check({"ductworkClearance = 0", "withArchitecture = 0", "withOther = 1"}),
                ThroughWallAndSlab(1106));
}

TEST_F(Walls, ElementsAreCheckedAgainstEachOtherOnRequest) {
    run("AECCOLUMN 1000,0,0 300 300 2900");
    EXPECT_THAT(check({"withArchitecture = 1"}), SizeIs(2));
    EXPECT_THAT(check({"architectureArchitecture = 1"}),
                Contains(Collision(1120, {850, -150, 2800}, {1150, 150, 2800})));
}

TEST_F(Walls, TheExtensionOutlivesTheDrawingOfItsFirstCheck) {
    check({"withArchitecture = 1"});
    // The drawing in which the extension was first used is closed, and the check in its copy has
    // to give the same result.
    run("SAVE C:\\p\\copy.dwg CLOSE OPEN C:\\p\\copy.dwg");
    EXPECT_THAT(check(), ThroughWallAndSlab(1105));
}

TEST_F(Walls, BoundModulesStayInMemoryWhenTheHostUnloadsThem) {
    // Freed modules must really leave memory here, or finding them afterwards would not show that
    // anything still holds them.
    const bool wereKeptMapped = win::keepFreedModulesMapped(false);
    check({"withArchitecture = 1"});
    run("UNLOAD QmAECExt172.arx UNLOAD Qme17.arx");
    EXPECT_THAT(check(), ThroughWallAndSlab(1105));
    EXPECT_NE(win::moduleByName("QmAECExt172.arx"), nullptr);
    EXPECT_NE(win::moduleByName("Qme17.arx"), nullptr);
    run("ZIRNLOADAEC");

    // Ending the product gives up its hold on both modules, so they can go. The mapping setting is
    // put back only after this, when the modules have been freed.
    restartWithoutProduct();
    win::keepFreedModulesMapped(wereKeptMapped);
    EXPECT_EQ(win::moduleByName("QmAECExt172.arx"), nullptr);
    EXPECT_EQ(win::moduleByName("Qme17.arx"), nullptr);
}

TEST_F(Walls, ALineFilterTakesThemAsArchitectureOnly) {
    const AcDbObjectId crossed = draw("AECSPACE 4500,-500 5500,-500 5500,500 \"\"");
    // This space surrounds the filtered area completely, so none of its edges pass through it, and
    // it is not taken. The smaller one has edges that cross the area.
    draw("AECSPACE 0,-9000 9000,-9000 9000,9000 0,9000 \"\"");
    const auto taken = [](std::uint32_t flags) {
        std::vector<SectionDrawItem> items;
        GS::LineFilter({{4000, 0, 0}, {6000, 0, 0}, {6000, 1500, 0}, {4000, 1500, 0}}, -500, 3500,
                       &drawing(), flags, true)
            .run(items);
        std::vector<AcDbObjectId> ids;
        for (const SectionDrawItem& item : items) {
            ids.push_back(item.objectId);
        }
        return ids;
    };
    EXPECT_THAT(taken(GS::FilterFlag::kArchitecture), ElementsAre(wall, slab, crossed));
    EXPECT_THAT(taken(GS::FilterFlag::kOtherEntities), IsEmpty());
}

TEST_F(Walls, MeetOtherObjectsOnRequest) {
    // The box stands across the wall, below the ducts. It adds nothing while architecture is
    // compared with the ducts, and gives a third collision once architecture is compared with
    // other objects.
    run("BOX 4500,1500,0 5500,1700,500");
    EXPECT_THAT(check({"withArchitecture = 1", "withOther = 1"}), SizeIs(2));
    EXPECT_THAT(check({"architectureOther = 1"}), SizeIs(3));
}

TEST_F(Walls, GiveTheirLevels) {
    EXPECT_THAT(run("ZIRNLEVELS World Entity 5000,1800"),
                HasSubstr("centre 1400 top 2800 bottom 0"));
}

TEST(CollisionsExample, FindsBothPlacesAndTheHostEndsCleanly) {
    const TemporaryFolder folder;
    create_directory(folder / "out");
    const HostRun first = runHost({sourceFolder() / "examples/collisions.scr"}, folder.path());
    // The second run opens the drawing that the first one leaves in the out folder, so the two
    // cannot change places.
    const HostRun second = runHostScript(
        std::string(kLoadFramework) +
            "LOAD Korvex17.arx\npress 200\nLOAD ZirnConnect.arx OPEN out/collisions.dwg\n"
            "ZIRNCOLLIDE \"\"\nfield withArchitecture = 1\nbutton OK\n0,-3000 9000,3000\n",
        folder.path());
    for (const HostRun& each : {first, second}) {
        EXPECT_EQ(each.exitCode, 0) << each.output;
        EXPECT_THAT(each.output, HasSubstr("\n2 collisions found\n"));
    }
}

class References : public CollisionFixture {
protected:
    References() {
        run(std::string(kLoadFramework) +
            "AECWALL 0,0,0 4000,0,0 200 2800 AECOPENING Last \"\" 500 600 2300 400");
        openRun({3000, -3000, kLevel}, {3000, -500, kLevel}, spiro(200));
        // The wall and duct must be saved and their drawing closed before the new drawing attaches
        // that file.
        run("QSAVE CLOSE NEW");
        connect("C:\\p\\b.dwg");
        // Mirroring in x, a quarter turn and the shift take (x, y) to (5000 - y, -x). The wall
        // thus runs along x = 5000 down to y = -4000, with its opening from -500 to -1100, and the
        // duct lies on y = -3000.
        run("XREF Attach C:\\p\\a.dwg 5000,0,0 -1 1 90");
        // Passes through the opening, which is centred on y = -800. The round duct at -2000 meets
        // solid wall instead.
        alongX(-800, 4000, 6000, rectangular(400, 200));
        alongX(-2000, 4000, 6000, spiro(250));
        openRun({7000, -3500, kLevel}, {7000, -2500, kLevel}, network::steelPipe(25));
    }

    const Matcher<Warning> roundDuctAndWall =
        Collision(1105, {4900, -2125, 2375}, {5100, -1875, 2625});
    const Matcher<Warning> pipeAndDuct = Collision(1102, {6983, -3100, 2483}, {7017, -2900, 2517});
};

TEST_F(References, AreSearchedWhereTheyStandMirroredAndTurned) {
    EXPECT_THAT(check({"withArchitecture = 1"}), IsEmpty());
    EXPECT_THAT(check({"withExternalReferences = 1"}), ElementsAre(roundDuctAndWall, pipeAndDuct));
    // The window surrounds the crossing of pipe and duct, so the collision at the wall is left
    // out.
    EXPECT_THAT(check({}, "7100,-2800 6900,-3200"), ElementsAre(pipeAndDuct));
    EXPECT_THAT(check({"withArchitecture = 0", "withOther = 1"}),
                ElementsAre(OfType(1106), pipeAndDuct));

    run("XREF Unload a");
    EXPECT_THAT(check(), IsEmpty());
}

TEST_F(References, TheirDuctsKeepTheirClearance) {
    // The pipe runs beside the duct in the reference. Their axes are 140 apart; less the duct's
    // radius of 100 and about 17 for the pipe, some 23 remain. A clearance of 22 is met and 25 is
    // not.
    alongX(-2860, 5600, 6500, network::steelPipe(25));
    EXPECT_THAT(check({"withExternalReferences = 1"}), ElementsAre(pipeAndDuct));
    EXPECT_THAT(check({"ductworkClearance = 22"}), SizeIs(1));
    EXPECT_THAT(check({"ductworkClearance = 25"}), SizeIs(Gt(1)));
}

TEST_F(References, OnlyTheFirstAttachmentCountsAndOnlyInPlan) {
    // A second copy would place another wall across the round duct and another duct across the
    // pipe, but the count stays at 2.
    run("XREF Attach C:\\p\\a.dwg 5500,0,0 -1 1 90");
    EXPECT_THAT(check({"withArchitecture = 1", "withExternalReferences = 1"}), SizeIs(2));
    // The check depends on a plan view: even a very large window finds nothing in this one.
    run("VIEW SWiso");
    EXPECT_THAT(check({}, "-99000,-9000 99000,9000"), IsEmpty());
    run("VIEW Top");
    EXPECT_THAT(check(), IsEmpty());
}

}  // namespace
