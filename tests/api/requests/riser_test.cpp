/*
 * Checks which way a vertical run faces, how a bend joins sections that are turned against one
 * another, and which piece of a vertical pipe its radiator is connected to. The tests build their
 * parts by requests that refer to neighbours by handle, so a neighbour has to exist before the
 * part that joins it. Results are read from the entity, from its recorded meshes or by further
 * requests.
 */
#include "platform/host/graphics/pipeline.h"
#include "tests/api/requests/request_fixture.h"
#include "tests/support/draw_list.h"
#include "tests/support/geometry_matchers.h"

namespace {

class Riser : public RequestFixture {
protected:
    static AcGeVector3d upSideOf(const Handle& run) {
        return openForRead<ZIRNPart>(id(run))->direction();
    }

    const Xml flat = rectangular(600, 300);
};

// A vertical run has no level direction of its own and takes one from its neighbour. The first run
// covers (3000, 4000) over a length of 5000, which is (0.6, 0.8), and the riser on it faces the
// opposite way. The run that hangs below the second one faces along it instead, (1, 0, 0).
TEST_F(Riser, TakesTheUpSideOfTheRunThatItContinues) {
    const Handle first = create(duct(flat, at({0, 0, 0}), at({3000, 4000, 0})));
    const Handle rising = create(duct(flat, to(endOf(first)), at({3000, 4000, 2500})));
    const Handle higher =
        create(duct(rectangular(400, 200), to(endOf(rising)), at({3000, 4000, 5000})));
    const Handle second = create(duct(flat, at({9000, 0, 0}), at({12000, 0, 0})));
    const Handle falling = create(duct(flat, at({12000, 0, -2500}), to(endOf(second))));
    // The riser on this end stops at 333.333333, about 0.0000003 off the plumb line, and must
    // still count as vertical.
    const Handle third = create(
        duct(flat, at({0, 9000, 0}), element("Connection/Position/WCS", "333.3333333333 9000 0")));
    const Handle rounded = create(duct(flat, to(endOf(third)), at({333.333333, 9000, 1000})));

    EXPECT_THAT(upSideOf(rising), IsAt(-0.6, -0.8, 0));
    EXPECT_THAT(upSideOf(higher), IsAt(-0.6, -0.8, 0));
    EXPECT_THAT(upSideOf(falling), IsAt(1, 0, 0));
    EXPECT_THAT(upSideOf(rounded), IsAt(-1, 0, 0));

    const Handle damped = create(damper(250, {3000, 4000, 1500}, rising));
    EXPECT_THAT(upSideOf(damped), IsAt(-0.6, -0.8, 0));
}

TEST_F(Riser, KeepsANormalThatIsAskedFor) {
    const Handle first = create(duct(flat, at({0, 0, 0}), at({3000, 0, 0})));
    // Without the normal this riser would face (-1, 0, 0), against the first run.
    const Handle riser =
        create(duct(flat + wcs("Normal", {0, 1, 0}), to(endOf(first)), at({3000, 0, 2500})));

    EXPECT_THAT(upSideOf(riser), IsAt(0, 1, 0));
}

TEST_F(Riser, BendBetweenTurnedRunsEndsOnTheSectionOfEach) {
    const Handle first = create(duct(flat, at({0, 0, 0}), at({3000, 0, 0})));
    const Handle riser = create(duct(flat, to(endOf(first)), at({3000, 0, 2500})));
    // The riser faces along x, after the first run, but this run leaves along y, so the section
    // turns within the upper bend.
    const Handle last = create(duct(flat, to(endOf(riser)), at({3000, 3000, 2500})));
    run("ZIRNCHVM On D 3D");

    const DrawList meshes = only(PrimitiveKind::kMesh, recordEntity(id(endOf(riser))));
    for (const Handle& neighbour : {riser, last}) {
        const DrawList tube = only(PrimitiveKind::kMesh, recordEntity(id(neighbour)));
        const auto liesOnTheBend = [&](const AcGePoint3d& corner) {
            return std::ranges::any_of(meshes.at(0).points, [&](const AcGePoint3d& point) {
                return point.distanceTo(corner) < 0.1;
            });
        };
        // The four corners of one end, of which a mesh repeats the first.
        EXPECT_EQ(std::ranges::count_if(tube.at(0).points, liesOnTheBend), 5);
    }
}

TEST_F(Riser, BelongsToItsRadiatorByItsLastPiece) {
    const Handle heater = create(radiator({2000, 100, 500}));
    const Handle pipe = create(duct(steelPipe(15, 20), at({2500, 100, 0}), to(heater)));
    // A valve cuts the pipe, and its end is the piece beyond it. The second valve has to go into
    // that piece, which leaves `last` between the upper valve and the radiator.
    const Handle middle = endOf(create(valve({2500, 100, 300}, pipe)));
    const Handle last = endOf(create(valve({2500, 100, 500}, middle)));
    EXPECT_EQ(read(heater, "/part/connection[0]/connectedto"), last);

    run("MOVE H " + heater + " \"\" 0,0,0 0,0,50");
    // The upper end follows the radiator from 700 to 750, while the end at the valve stays.
    EXPECT_THAT(id(last), RunsBetween({2500, 100, 540}, {2500, 100, 750}));

    run("ERASE H " + heater + " \"\"");
    EXPECT_EQ(read(endOf(last), "/part/position/wcs"), "2500.000000 100.000000 750.000000");
}

TEST_F(Riser, EndsOpenBesideItsRadiator) {
    const Handle heater = create(radiator({2000, 100, 500}));
    const Handle pipe = create(duct(steelPipe(15, 20), to(heater), at({2500, 100, 300})));
    const Handle openEnd = endOf(pipe);
    EXPECT_EQ(network::typeOf(id(openEnd)), PartType::kOpenEnd);

    run("ERASE H " + heater + " \"\"");

    // The lower open end must keep its handle, and the end that the radiator leaves gets a part of
    // its own at 700.
    EXPECT_EQ(endOf(pipe), openEnd);
    EXPECT_EQ(read(read(pipe, "/part/connection[0]/connectedto"), "/part/position/wcs"),
              "2500.000000 100.000000 700.000000");
}

}  // namespace
