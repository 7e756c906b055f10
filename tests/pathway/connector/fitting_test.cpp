// Fittings and their runs meet, whatever was done to them.

#include <algorithm>
#include <random>

#include "parts/part_dwp.h"
#include "platform/host/database/symbol_records.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

using network::endNear;
using network::rectangular;
using network::redimension;
using network::spiro;
using network::typeOf;
using network::workingDrawing;
using testing::ElementsAre;
using testing::Not;

// Exercises how a fitting and the runs connected to it settle on common end points. Each test
// builds a small network of runs and connectors, mostly disturbs it by moving, resizing, unlinking
// or locking a part, and then has redimension() recompute the fitting. The checks compare run ends
// with coordinates worked out by hand, and expectSettled() closes nearly every test by requiring a
// sound drawing that another pass leaves alone. Parts are passed around as object ids and opened
// only for the statement that needs them. The last test replaces the hand-made layouts with random
// ones.
auto read(AcDbObjectId id) {
    return openForRead<ZIRNPathwayConnector>(id);
}

// The result is used within one statement and not kept in a variable, so the part is not still
// held open when redimension() has to open it.
auto write(AcDbObjectId id) {
    return openForWrite<ZIRNPathwayConnector>(id);
}

// Shifts this one entity alone. Whatever is connected to it stays behind until redimension() runs
// or the test moves it too.
void move(AcDbObjectId id, const AcGeVector3d& offset) {
    openForWrite(id)->transformBy(AcGeMatrix3d::translation(offset));
}

class Fitting : public ProductFixture {
protected:
    /// The network is sound, and a second pass changes no filed byte.
    static void expectSettled() {
        // Soundness is judged before the second pass, which could otherwise repair a fault and
        // hide it. Both checks cover the whole drawing, so every part a test leaves behind counts.
        EXPECT_THAT(workingDrawing(), IsSoundNetwork());
        const auto before = network::filedParts();
        for (const AcDbObjectId id : network::connectors()) {
            redimension(id);
        }
        EXPECT_TRUE(network::filedParts() == before) << "a second pass has changed something";
    }

    static void putOnLockedLayer(AcDbObjectId id) {
        const AcDbObjectId layer = makeLayer("Locked");
        // The layer is assigned while still unlocked, because an entity on a locked layer can no
        // longer be opened for write in the usual way.
        openForWrite(id)->setLayer(layer);
        openForWrite<AcDbLayerTableRecord>(layer)->setIsLocked(true);
    }

    /// A main 250 from x = 0 to 1000 and a branch 200 from x = 500, which is connected first.
    static network::Tee teeWithBranchFirst() {
        network::Tee tee{.before = network::run({0, 0, 0}, {1000, 0, 0})};
        // The same point is given for both halves, so they meet at x = 500 without a gap, and the
        // second half comes back in tee.after.
        EXPECT_TRUE(openForWrite<ZIRNPathwaySegment>(tee.before)
                        ->splitAt({500, 0, 0}, {500, 0, 0}, tee.after));
        tee.branch = network::run({500, 0, 0}, {500, 1000, 0}, spiro(200));
        // The branch leads the list on purpose: the tee test expects the ports in another order
        // than the connecting order.
        tee.fitting = network::joint({500, 0, 0}, {tee.branch, tee.before, tee.after});
        return tee;
    }
};

TEST_F(Fitting, ABendTakesItsRadiusOffBothRuns) {
    const network::Route route = network::route({{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}});

    // The size is 250 and the turn 90 degrees, so each run gives up 250 * tan(45) = 250: the first
    // stops at 1000 - 250 = 750, the second starts at y = 250.
    EXPECT_THAT(route.runs, ElementsAre(RunsBetween({0, 0, 0}, {750, 0, 0}),
                                        RunsBetween({1000, 250, 0}, {1000, 1000, 0})));
    const PartDwp record(route.joints[0], RecordMode::kGeneral);
    EXPECT_EQ(record.typeCode, PartType::kBend);
    EXPECT_THAT(record.direction.get(), IsAt(0, 0, 1));
    EXPECT_FLOAT_EQ(record.bendAngle, 90);
    EXPECT_EQ(record.productCode.str(), "SPIRO");
    expectSettled();
}

TEST_F(Fitting, RedimensioningKeepsABendsOwnRadiusAndDisconnectingDoesNot) {
    const auto route = network::route({{0, 0, 0}, {1000, 0, 0}, {2000, 1000, 0}}, spiro(200));
    const AcDbObjectId bend = route.joints[0];
    // The runs turn by 45 degrees, so the expected reach is 1.5 * 200 * tan(22.5) = 124.26, which
    // portReach() gives as the whole number 124.
    write(bend)->setBendRdCoefficient(1.5);

    redimension(bend);

    EXPECT_NEAR(read(bend)->getPort(0).point.x, 1000 - 124.26, 0.005);
    EXPECT_EQ(read(bend)->portReach(1), 124);
    expectSettled();
    network::unlink(bend, route.runs[1]);
    // With one run left there is no bend to keep a radius for: the coefficient reads -1 again and
    // the type falls back to an open end.
    EXPECT_EQ(read(bend)->bendRdCoefficient(), -1);
    EXPECT_EQ(typeOf(bend), PartType::kOpenEnd);
}

TEST_F(Fitting, ATeeHasItsMainOnTheFirstTwoPortsWhateverWasConnectedFirst) {
    const network::Tee tee = teeWithBranchFirst();

    EXPECT_EQ(typeOf(tee.fitting), PartType::kTee);
    EXPECT_THAT(read(tee.fitting)->connections().ids(),
                ElementsAre(tee.before, tee.after, tee.branch));
    expectSettled();
    saveAndRestart();
    // The runs are looked up afresh after the restart instead of through the ids in tee. The main
    // loses 150 on each side of x = 500, and the branch starts 175 from the main's axis.
    EXPECT_THAT(network::runs(), ElementsAre(RunsBetween({0, 0, 0}, {350, 0, 0}),
                                             RunsBetween({650, 0, 0}, {1000, 0, 0}),
                                             RunsBetween({500, 175, 0}, {500, 1000, 0})));
    expectSettled();
}

TEST_F(Fitting, ATeeThatLosesHalfItsMainBecomesABend) {
    const network::Tee tee = teeWithBranchFirst();

    network::unlink(tee.fitting, tee.before);
    redimension(tee.fitting);

    EXPECT_EQ(typeOf(tee.fitting), PartType::kBend);
    // The remaining half and the branch now form a 90 degree bend. The 250 run gives up 250, while
    // the 200 branch gives up 300, which is 50 more, the same as the difference in size.
    EXPECT_THAT(tee.after, RunsBetween({750, 0, 0}, {1000, 0, 0}));
    EXPECT_THAT(tee.branch, RunsBetween({500, 300, 0}, {500, 1000, 0}));
    expectSettled();
}

TEST_F(Fitting, ACollarLeavesItsMainWhole) {
    const network::Tee tee = teeWithBranchFirst();
    // Only the subtype changes. The two halves of the main then close up to x = 500 again, while
    // the branch still starts at 175 as it does with a tee.
    write(tee.fitting)->setSubtype(902);

    redimension(tee.fitting);
    saveAndRestart();

    EXPECT_THAT(network::runs(), ElementsAre(RunsBetween({0, 0, 0}, {500, 0, 0}),
                                             RunsBetween({500, 0, 0}, {1000, 0, 0}),
                                             RunsBetween({500, 175, 0}, {500, 1000, 0})));
    expectSettled();
}

TEST_F(Fitting, ACollarThatSitsOnARunMovesOnlyItsBranch) {
    const AcDbObjectId main = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId branch = network::run({700, 50, 0}, {700, 1000, 0}, spiro(200));

    // The main is not split here. The branch is drawn from y = 50, inside the 250 main, and has to
    // be pushed out to y = 175.
    const AcDbObjectId collar = network::collar(main, branch);

    EXPECT_EQ(typeOf(collar), PartType::kCollar);
    EXPECT_THAT(main, RunsBetween({0, 0, 0}, {2000, 0, 0}));
    EXPECT_THAT(branch, RunsBetween({700, 175, 0}, {700, 1000, 0}));
    expectSettled();
}

TEST_F(Fitting, AReductionFollowsItsLengthAndItsSizes) {
    const AcDbObjectId wide = network::run({0, 0, 0}, {1000, 0, 0});
    const AcDbObjectId narrow = network::run({1000, 0, 0}, {2000, 0, 0}, spiro(200));
    const AcDbObjectId joint = network::joint({1000, 0, 0}, {wide, narrow});
    // Redimensions first, so each call checks the effect of the change made just before it. The
    // outer ends at 0 and 2000 must hold throughout.
    const auto expectJoint = [&](char type, double from, double to) {
        redimension(joint);
        EXPECT_EQ(typeOf(joint), type);
        EXPECT_THAT(wide, RunsBetween({0, 0, 0}, {from, 0, 0}));
        EXPECT_THAT(narrow, RunsBetween({to, 0, 0}, {2000, 0, 0}));
        expectSettled();
    };

    // With no length set the piece is 50 long, 25 to each side of x = 1000. A length of 120 gives
    // 60 to each side, hence 940 and 1060.
    expectJoint(PartType::kReduction, 975, 1025);
    write(joint)->setReductionLength(120);
    expectJoint(PartType::kReduction, 940, 1060);
    // Equal sizes leave nothing to reduce. The joint becomes a bend without a turn, so both runs
    // meet at x = 1000 although the length of 120 was set earlier.
    openForWrite<ZIRNPathwaySegment>(narrow)->setDuctSize(spiro(250).size);
    expectJoint(PartType::kBend, 1000, 1000);
}

TEST_F(Fitting, AxesThatMissAreMetHalfWay) {
    const AcDbObjectId low = network::run({0, 0, 0}, {1000, 0, 0}, spiro(200));
    const AcDbObjectId high = network::run({1000, 0, 10}, {1000, 2000, 10}, spiro(200));

    const AcDbObjectId bend = network::joint({1000, 0, 0}, {low, high});

    EXPECT_THAT(read(bend)->position(), IsAt(1000, 0, 5));
    // Each run now tilts from its fixed far end to the middle height 5. At x = 800 the low one is
    // at 5 * 800 / 1000 = 4, and at y = 200 the high one is at 5 + 5 * 200 / 2000 = 5.5. The
    // tolerance covers the slight tilt of the reach.
    EXPECT_LT(endNear(low, {1000, 0, 0}).distanceTo({800, 0, 4}), 0.1);
    EXPECT_LT(endNear(high, {1000, 0, 0}).distanceTo({1000, 200, 5.5}), 0.1);
    EXPECT_THAT(endNear(low, {0, 0, 0}), IsAt(0, 0, 0));
    EXPECT_THAT(endNear(high, {1000, 2000, 0}), IsAt(1000, 2000, 10));
    expectSettled();
}

TEST_F(Fitting, AStretchedCornerLeavesTheNextOneWhereItIs) {
    const auto route =
        network::route({{0, 0, 0}, {1500, 0, 0}, {1500, 1500, 0}, {0, 1500, 0}}, spiro(400));
    move(route.joints[0], {200, 0, 0});
    for (const AcDbObjectId id : {route.runs[0], route.runs[1]}) {
        // The old corner only serves to pick the end on that side. The runs stop 400 short of it,
        // so the end itself is what gets shifted by 200.
        const AcGePoint3d end = endNear(id, {1500, 0, 0});
        openForWrite<ZIRNPathwaySegment>(id)->moveNearerEnd(end, end + AcGeVector3d(200, 0, 0));
    }

    // The run between the corners is now slanted. Both corners are recomputed, and neither may
    // slide along the new axis to another place.
    redimension(route.joints[0]);
    redimension(route.joints[1]);

    EXPECT_THAT(read(route.joints[0])->position(), IsAt(1700, 0, 0));
    EXPECT_THAT(read(route.joints[1])->position(), IsAt(1500, 1500, 0));
    expectSettled();
}

TEST_F(Fitting, ARunThatWasMovedStaysAndItsNeighbourTurns) {
    const auto route = network::route({{0, 0, 0}, {1000, 0, 0}, {4000, 0, 0}});
    move(route.runs[1], {0, 100, 0});
    // The run has left its joint behind, so the network must count as broken here. This also shows
    // that the matcher notices a gap.
    EXPECT_THAT(workingDrawing(), Not(IsSoundNetwork()));
    move(route.joints[0], {0, 100, 0});

    redimension(route.joints[0]);

    // The moved run keeps y = 100 at both ends. The first run absorbs the shift by tilting, with
    // its far end held at the origin.
    EXPECT_NEAR(endNear(route.runs[1], {0, 0, 0}).y, 100, 1e-6);
    EXPECT_THAT(endNear(route.runs[1], {4000, 0, 0}), IsAt(4000, 100, 0));
    EXPECT_THAT(endNear(route.runs[0], {0, 0, 0}), IsAt(0, 0, 0));
    expectSettled();
}

TEST_F(Fitting, AnEndPieceTakesItsPipeAlong) {
    const AcDbObjectId pipe = network::run({0, 0, 0}, {1000, 0, 0}, network::steelPipe(25));
    const AcDbObjectId plug = network::cap(pipe, {1000, 0, 0});
    // The pipe itself is not touched. Only redimension() lengthens it from 1000 to 1300, and the
    // plug's x axis keeps pointing back into the pipe.
    move(plug, {300, 0, 0});

    redimension(plug);

    EXPECT_THAT(pipe, RunsBetween({0, 0, 0}, {1300, 0, 0}));
    EXPECT_EQ(typeOf(plug), PartType::kPlug);
    EXPECT_THAT(read(plug)->getXDirection(), IsAt(-1, 0, 0));
    expectSettled();
}

TEST_F(Fitting, AShortRunKeepsItsFarEnd) {
    const auto route = network::route({{700, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}}, spiro(100));
    openForWrite<ZIRNPathwaySegment>(route.runs[1])->setDuctSize(spiro(400).size);

    redimension(route.joints[0]);

    // The 400 bend wants 400 from a run that is only 300 long. The run is cut down to a length of
    // 1 from its far end, so it neither vanishes nor turns round.
    EXPECT_THAT(route.runs[0], RunsBetween({700, 0, 0}, {701, 0, 0}));
    expectSettled();
}

TEST_F(Fitting, ARunOnALockedLayerIsReachedWhereItEnds) {
    const AcDbObjectId locked = network::run({0, 0, 0}, {600, 0, 0});
    const AcDbObjectId free = network::run({1000, 0, 0}, {1000, 1000, 0});
    const AcDbObjectId bend = network::connector({1000, 0, 0}, free);
    network::link(bend, locked);
    network::link(bend, free);
    // Locked only after linking, so that the connections exist before the run becomes
    // unchangeable.
    putOnLockedLayer(locked);

    redimension(bend);

    // The locked run stays 400 short of the corner and the network still counts as sound, so the
    // fitting has to bridge the gap. The free run gives up its usual 250.
    EXPECT_THAT(locked, RunsBetween({0, 0, 0}, {600, 0, 0}));
    EXPECT_THAT(free, RunsBetween({1000, 250, 0}, {1000, 1000, 0}));
    expectSettled();
}

TEST_F(Fitting, TheLargerRunGivesItsInsulationAndAFlexibleOneItsSerie) {
    const AcDbObjectId hose = network::run({0, 0, 0}, {1000, 0, 0}, network::flexible(160));
    const AcDbObjectId duct = network::run({1000, 0, 0}, {2000, 0, 0}, spiro(400).insulated());

    const AcDbObjectId joint = network::joint({1000, 0, 0}, {hose, duct});

    EXPECT_EQ(read(joint)->serieKey().thickness, 100);
    EXPECT_EQ(read(joint)->serieName(), u"Mineral wool");
    EXPECT_EQ(read(joint)->serieId(), u"FLEX");
    EXPECT_TRUE(read(joint)->isDrawnContinuous());
    expectSettled();

    putOnLockedLayer(hose);
    // The serie must still come from the hose when its layer is locked, so reading it may not
    // depend on being able to change the run.
    redimension(joint);
    EXPECT_EQ(read(joint)->serieId(), u"FLEX");
}

TEST_F(Fitting, AChainClosesInOnePassInAnyOrder) {
    const std::vector<AcGePoint3d> corners{{0, 0, 0},         {2000, 0, 0},       {2000, 1500, 0},
                                           {3500, 2500, 800}, {3500, 2500, 3000}, {0, 0, 3000}};
    // Sorted at the start, so next_permutation() visits all 24 orders before it reports that none
    // is left. Each order gets a freshly built chain.
    std::vector<int> order{0, 1, 2, 3};
    do {
        std::vector<AcDbObjectId> runs;
        std::vector<AcDbObjectId> bends;
        for (std::size_t index = 1; index < corners.size(); ++index) {
            runs.push_back(network::run(corners[index - 1], corners[index]));
        }
        for (std::size_t index = 1; index < runs.size(); ++index) {
            bends.push_back(network::connector(corners[index], runs[index]));
            network::link(bends.back(), runs[index - 1]);
            network::link(bends.back(), runs[index]);
        }
        for (const int index : order) {
            redimension(bends[index]);
            // Bend 0 sits at corner 1, hence the offset. The check follows each single step, so a
            // bend may not drift even while its neighbours are still untreated.
            EXPECT_LT(read(bends[index])->position().distanceTo(corners[index + 1]), 1e-6);
        }
    } while (std::ranges::next_permutation(order).found);
    expectSettled();
}

// Draws everything from one generator with a fixed seed. Adding, removing or reordering a draw
// changes the layouts of all later rounds.
class RandomFitting : public Fitting {
protected:
    double between(double low, double high) {
        return std::uniform_real_distribution(low, high)(random_);
    }
    AcGeVector3d anyDirection() {
        return AcGeVector3d(between(-1, 1), between(-1, 1), between(-1, 1)).normal();
    }
    network::RunKind anyKind() {
        const network::RunKind kinds[] = {
            spiro(100), spiro(160).insulated(), spiro(250),
            spiro(400), rectangular(300, 200),  rectangular(600, 300)};
        return kinds[random_() % std::size(kinds)];
    }

    /// Stands for a device: a part with one port, which never gives way.
    AcDbObjectId fixedPort(const AcGePoint3d& point, const AcGeVector3d& facing,
                           AcDbObjectId like) {
        const AcDbObjectId id = network::connector(point, like, PartType::kSpecialFitting);
        PortArray ports;
        // The port's size is drawn at random and not taken from "like", so it may differ from the
        // runs it has to be joined to.
        ports.append(portRecordOf({point, facing, facing.perpVector(), anyKind().size}, point));
        write(id)->rebuildConnections(ports);
        write(id)->setTypeLocked(true);
        return id;
    }

private:
    std::mt19937 random_{7};
};

TEST_F(RandomFitting, EveryRunEndsOnItsPortAndAlongItAndNothingElseMoves) {
    for (int round = 0; round < 120; ++round) {
        SCOPED_TRACE(round);
        // A run reaches at most 3020 from its centre and a device stands 600 away, so a spacing of
        // 10,000 keeps the rounds apart.
        const AcGePoint3d centre(round * 10'000, 0, 0);
        std::vector<AcDbObjectId> runs;
        std::vector<AcGePoint3d> farEnds;
        AcGeVector3d outwards;
        for (int index = 0; index < 2 + round % 5; ++index) {
            // In every third round the third run, if there is one, points exactly opposite to the
            // second, since random directions would practically never give a straight main.
            outwards = index == 2 && round % 3 == 0 ? -outwards : anyDirection();
            const AcGePoint3d near = centre + anyDirection() * between(0, 20);
            farEnds.push_back(near + outwards * between(300, 3000));
            // Every other run is drawn towards the centre, so the fitting has to deal with start
            // points as well as end points.
            runs.push_back(index % 2 == 0 ? network::run(near, farEnds.back(), anyKind())
                                          : network::run(farEnds.back(), near, anyKind()));
        }
        const AcDbObjectId fitting = network::connector(centre, runs[0]);
        for (const AcDbObjectId id : runs) {
            network::link(fitting, id);
        }
        if (round % 2 == 1) {
            const AcGeVector3d facing = anyDirection();
            // Placed behind the centre and facing it, so its port looks at the fitting from 600
            // away.
            const AcDbObjectId device = fixedPort(centre - facing * 600, facing, runs[0]);
            write(device)->connectInDirection(fitting, centre, facing, {});
            network::link(fitting, device);
        }

        redimension(fitting);

        for (std::size_t index = 0; index < runs.size(); ++index) {
            // Ports need not follow the order of linking, as a tee puts its main first, so the
            // port is found through the run's place among the connections.
            const Port port =
                read(fitting)->getPort(read(fitting)->connections().indexOf(runs[index]));
            EXPECT_THAT(runs[index], RunsBetween(port.point, farEnds[index]));
            // The port must also face along the run: the two unit vectors may differ by less than
            // 1e-6.
            EXPECT_LT(((farEnds[index] - port.point).normal() - port.direction).length(), 1e-6);
        }
    }
    expectSettled();
}

}  // namespace
