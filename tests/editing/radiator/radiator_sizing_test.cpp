/*
 * Resizes a radiator with the ZIRNRADSIZE command and checks how the pipes on it give way. A test
 * builds a small network around a junction at (1000, 0, 700), mostly with feed and leg, and then
 * expects either a resize that can be undone and redone or a refusal with its exact reason. What
 * gives way may be a pipe that changes length or a fitting that slides, splits, joins another or
 * vanishes. After each test the drawing is saved and loaded again, and the network is checked once
 * more unless the test has declared it unsound.
 */
#include <cmath>

#include "editing/repair/relink.h"
#include "pathway/accessory/accessory.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/records/external_function.h"
#include "platform/records/identity_records.h"
#include "tests/editing/move/move_fixture.h"
#include "tests/support/product/network_office.h"

using namespace testing;
using network::steelPipe;

namespace {

// The tests compare these texts as a whole, so they must match the command's messages to the
// letter.
constexpr char kPipeTooShort[] = "The pipe would become too short.";
constexpr char kLeavesMain[] = "A branch would leave its main run.";
constexpr char kNothingToStretch[] =
    "Nothing on this pipe can give way. A valve or a collar on it must be taken out first.";

/// A RAD22 of 600 by 500 with its ports at (300, 0, 700) and (300, 0, 300).
class Radiator : public MoveFixture {
protected:
    // The ports lie 50 inside the upper and lower edges. The radiator keeps its bottom at 250 when
    // it is resized, so the flow port ends up at the new height plus 200: a height of 900 puts it
    // at 1100. The return port stays at 300. Most expected numbers below follow from this.
    static constexpr AcGePoint3d kFlowPort{300, 0, 700};
    static constexpr AcGePoint3d kReturnPort{300, 0, 300};
    /// Where the flow pipe meets what feeds it.
    static constexpr AcGePoint3d kJunction{1000, 0, 700};

    static AcGePoint3d onRiser(double z) { return {1000, 0, z}; }

    /// From a port; its other end is free.
    AcDbObjectId pipe(const AcGePoint3d& port, const AcGePoint3d& to,
                      int type = SystemType::kHeatingFlow) const {
        const AcDbObjectId id = network::run(port, to, steelPipe(15).ofType(type));
        network::linkToDevice(radiator, id);
        return id;
    }
    // Returns the run it was given, so that calls can be nested, even to cap both ends of one run.
    static AcDbObjectId openEnded(AcDbObjectId run, const AcGePoint3d& end) {
        network::cap(run, end, PartType::kOpenEnd);
        return run;
    }
    /// From the junction to an open end.
    static AcDbObjectId leg(const AcGePoint3d& to, int size = 20) {
        // The default of 20 differs from the 15 of the flow pipe, so a test can tell the riser
        // from its branch.
        return openEnded(network::run(kJunction, to, steelPipe(size)), to);
    }
    /// The fitting at the junction, with a new flow pipe.
    AcDbObjectId feed(Ids legs) {
        // Replaces the member flow, so a test that feeds twice keeps only the newest pipe there.
        // The legs are taken by value because the flow pipe is added to them.
        flow = pipe(kFlowPort, kJunction);
        legs.push_back(flow);
        return network::joint(kJunction, legs);
    }
    AcDbObjectId feedFromRiser() { return feed({leg(onRiser(0)), leg(onRiser(2000))}); }

    /// On the riser, with a branch of its own, and as far off as older releases have left some.
    AcDbObjectId collarAside(AcDbObjectId main, double z) {
        const AcGePoint3d end(2000, 0, z);
        const AcDbObjectId id =
            network::collar(main, openEnded(network::run(onRiser(z), end, steelPipe(15)), end));
        // Moves the collar 3 off the axis of its main. The network then no longer counts as sound,
        // so endsSound is cleared, and tests with such a collar call sizeTo instead of
        // expectResized.
        openForWrite<ZIRNPart>(id)->setPosition({1000, 3, z});
        endsSound = false;
        return id;
    }

    /// The values are width, height and the two connection codes; those left out are kept.
    std::string sizeTo(std::vector<int> values) const {
        std::string answers;
        // Gives four answers in any case, because the command asks for four values. {600, 900}
        // becomes 600, 900 and two empty answers that keep the connection codes.
        for (std::size_t index = 0; index < 4; ++index) {
            answers += index < values.size() ? std::to_string(values[index]) + " " : "\"\" ";
        }
        return run("ZIRNRADSIZE" + selection({radiator}) + answers);
    }

    /// Also expects that one U takes it back, and leaves the drawing resized.
    void expectResized(const std::vector<int>& values) {
        const Bytes before = filedEntities();
        // A failed assertion leaves only this helper; the calling test goes on.
        ASSERT_THAT(sizeTo(values), HasSubstr("Resized."));
        run("U");
        EXPECT_TRUE(filedEntities() == before) << "U has left a change";
        // Leaves the resize as the last step, so a U in the test takes back exactly that.
        run("REDO");
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    }
    std::vector<std::string> refusedSize(const std::vector<int>& values) const {
        return refused([&] { EXPECT_THAT(sizeTo(values), HasSubstr("Not resized.")); });
    }

    // Keeps the order of network::connectors(), on which the tests that compare several places in
    // sequence depend.
    static std::vector<AcGePoint3d> placesOf(char type) {
        std::vector<AcGePoint3d> places;
        for (const AcDbObjectId id : network::connectors()) {
            if (network::typeOf(id) == type) {
                places.push_back(placeOf(id));
            }
        }
        return places;
    }

    void TearDown() override {
        // The checks run on the drawing as it was loaded again, so a fault that appears only in
        // the stored data shows up too.
        saveAndRestart();
        EXPECT_THAT(network::partsOfClass(ZIRNPathwayDevice::desc()), SizeIs(1));
        if (endsSound) {
            EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        }
    }

    const AcDbObjectId radiator = network::radiator({0, 0, 500});
    AcDbObjectId flow;
    // Cleared by tests that leave a dead link or a collar off its axis, for which the soundness
    // check is skipped.
    bool endsSound = true;
};

TEST_F(Radiator, WithoutPipesItKeepsItsBottomHoweverItHangs) {
    const AcGeVector3d x = AcGeVector3d::kXAxis;
    const AcGeVector3d z = AcGeVector3d::kZAxis;
    const struct {
        AcGeVector3d xDirection, up;
        double rise;
    } cases[] = {{x, z, 200}, {-x, -z, 200}, {z, -x, 250}, {-z, x, 250}};
    // The position is the centre, so it rises by half of what is added vertically. Upright that is
    // (900 - 500) / 2 = 200; on its side the width stands upright, which gives (1100 - 600) / 2 =
    // 250.
    for (const auto& [xDirection, up, rise] : cases) {
        openForWrite<ZIRNPart>(radiator)->setXDirection(xDirection);
        openForWrite<ZIRNPart>(radiator)->setDirection(up);
        expectResized({1100, 900});
        EXPECT_THAT(placeOf(radiator), IsAt(0, 0, 500 + rise));
        run("U");
    }
}

TEST_F(Radiator, TeeSlidesAlongItsRiserAndTheCornerAtThePortsStays) {
    const AcDbObjectId tee = feedFromRiser();
    const AcDbObjectId back =
        openEnded(pipe(kReturnPort, {800, 0, 300}, SystemType::kHeatingReturn), {800, 0, 300});
    const std::string backBefore = filedEntities()[back];

    // The flow port would come to 2100, above the riser's end at 2000.
    EXPECT_THAT(refusedSize({600, 1900}), ElementsAre(kLeavesMain));
    expectResized({1000, 900});

    // The right edge with both ports stays at x = 300, so the centre goes to 300 - 1000 / 2 =
    // -200. The return port doesn't move at all, which is why its pipe must not change by a byte.
    EXPECT_THAT(placeOf(radiator), IsAt(-200, 0, 700));
    EXPECT_THAT(placeOf(tee), IsAt(1000, 0, 1100));
    EXPECT_EQ(filedEntities()[back], backBefore);
}

TEST_F(Radiator, WhatATeePassesStaysWhereItIsAndBelongsToTheOtherPipe) {
    const AcDbObjectId lower = leg(onRiser(0), 32);
    const AcDbObjectId upper = leg(onRiser(2000), 25);
    feed({lower, upper});
    // The tee will climb from 700 to 1100. The label at 900 and the sleeve at 1000 lie on that
    // stretch and change to the lower pipe, while the label at 1500 stays with the upper one.
    const AcDbObjectId passed = labelOn(upper, onRiser(900));
    const AcDbObjectId above = labelOn(upper, onRiser(1500));
    const AcDbObjectId ofBoth = dimLine({{upper, onRiser(800)}, {lower, onRiser(300)}}, kJunction);
    const AcDbObjectId sleeve = network::accessory(upper, onRiser(1000));
    // A lock on the label doesn't prevent it from being handed to the other pipe, since its place
    // in the drawing is kept.
    lock(passed);
    deviceIdFormatType byHand;
    byHand.deviceId = u"HR-7";
    openForWrite<ZIRNPart>(lower)->setDeviceIdFormat(byHand);

    expectResized({600, 900});

    EXPECT_THAT(Ids(referencesOf(*openForRead(lower))), UnorderedElementsAre(passed, ofBoth));
    EXPECT_THAT(Ids(referencesOf(*openForRead(upper))), UnorderedElementsAre(above, ofBoth));
    EXPECT_THAT(attachPoint(passed, lower), IsAt(1000, 0, 900));
    EXPECT_EQ(attachPoint(ofBoth, upper), network::endNear(upper, kJunction));
    EXPECT_EQ(openForRead<ZIRNAccessory>(sleeve)->hostId(), lower);
    // The sleeve takes the size of its new host, 32 instead of 25.
    EXPECT_EQ(openForRead<ZIRNPart>(sleeve)->shape().back(), 32);
    EXPECT_THAT(placeOf(sleeve), IsAt(1000, 0, 1000));
    EXPECT_EQ(openForRead<ZIRNPart>(lower)->deviceId(), u"HR-7");

    // A height of 300 brings the tee down to 500, so everything it had passed returns to the upper
    // pipe.
    expectResized({600, 300});

    EXPECT_THAT(Ids(referencesOf(*openForRead(lower))), UnorderedElementsAre(ofBoth));
    EXPECT_EQ(openForRead<ZIRNAccessory>(sleeve)->hostId(), upper);
}

TEST_F(Radiator, SleeveThatMakesRoomForATeeTakesItsLabelAlong) {
    const AcDbObjectId upper = leg(onRiser(2000));
    const AcDbObjectId tee = feed({leg(onRiser(0)), upper});
    // Only 1 above the tee's new place at 1100, so the sleeve has to move up and its label with
    // it.
    const AcDbObjectId sleeve = network::accessory(upper, onRiser(1101));
    const AcDbObjectId text = labelOn(sleeve, onRiser(1101));

    expectResized({600, 900});

    const AcGePoint3d place = placeOf(sleeve);
    EXPECT_THAT(placeOf(tee), IsAt(1000, 0, 1100));
    EXPECT_GT(place.z, 1105);
    EXPECT_THAT(attachPoint(text, sleeve), IsAt(1000, 0, place.z));
}

TEST_F(Radiator, PipesMeetThePortsOfAParametricModel) {
    // This model puts its ports at 0.4 of the height from the centre. At a height of 900 that is
    // 360, not the 400 of the plain radiator, so the pipes must follow the model's ports and not
    // the edges.
    network::giveModel(radiator, "R", "W=0;",
                       "korvex-model 1\n"
                       "parameter B 600\n"
                       "parameter H 500\n"
                       "box 0 0 0  B 160 H\n"
                       "connection 1 1  0.5*B 0 0.4*H  1 0 0  0 0 1  15 21 0\n"
                       "connection 2 1  0.5*B 0 -0.4*H  1 0 0  0 0 1  15 21 0\n");
    feedFromRiser();

    expectResized({1000, 900});

    const AcDbExtents body = openForRead<ZIRNPathwayDevice>(radiator)->getModelExtents().value();
    EXPECT_THAT(body.maxPoint() - body.minPoint(), IsAt(1000, 160, 900));
}

TEST_F(Radiator, TurnedAndFarAwayItIsSizedAlike) {
    const AcDbObjectId tee = feedFromRiser();
    // The turned coordinate system changes what typed points mean, and the far offset leaves fewer
    // digits for small distances. Neither may affect the result.
    run("ROTATE ALL \"\" 0,0,0 30\nMOVE ALL \"\" 0,0,0 500000,0,0\nUCS 3point 9,0,0 9,9,0 0,0,0");

    expectResized({1000, 900});

    // Turning (1000, 0) by 30 degrees gives (500 * sqrt(3), 500), to which the shift of 500000 is
    // added.
    EXPECT_THAT(placeOf(tee), IsAt(500000 + 500 * std::sqrt(3), 500, 1100));
}

TEST_F(Radiator, RiserBehindABendGivesWayDownToFifty) {
    const AcDbObjectId bend = feed({leg(onRiser(2000), 15)});

    // The port would reach 1951 and leave 49 of the pipe up to 2000. With 1750 it leaves exactly
    // 50, which is still accepted.
    EXPECT_THAT(refusedSize({600, 1751}), ElementsAre(kPipeTooShort));
    expectResized({600, 1750});

    EXPECT_THAT(placeOf(bend), IsAt(1000, 0, 1950));
}

TEST_F(Radiator, SecondPipeThatFailsLeavesTheFirstAlone) {
    // These connection codes put the return port on the left side, at (-300, 0, 300).
    expectResized({600, 500, 301, 304});
    flow = openEnded(pipe(kFlowPort, kJunction), kJunction);
    const AcGePoint3d end(-1000, 0, 300);
    const AcDbObjectId back = openEnded(pipe({-300, 0, 300}, end, SystemType::kHeatingReturn), end);

    // The right edge stays at 300, so the left one goes to 300 - 1251 = -951 and leaves 49 of the
    // return pipe. The flow pipe alone could have followed, but it must not be changed when the
    // other fails.
    EXPECT_THAT(refusedSize({1251, 900}), ElementsAre(kPipeTooShort));
    expectResized({1250, 900});

    EXPECT_THAT(flow, RunsBetween({300, 0, 1100}, {1000, 0, 1100}));
    EXPECT_THAT(back, RunsBetween(end, {-950, 0, 300}));
}

TEST_F(Radiator, BranchThatReachesTheEndOfItsMainTurnsTheTeeIntoABend) {
    const AcDbObjectId upper = leg(onRiser(1100), 15);
    const AcDbObjectId lower = leg(onRiser(0));
    feed({upper, lower});
    const Ids labels{labelOn(lower, onRiser(300)), labelOn(upper, onRiser(900))};

    // The port comes to 1100, just where the upper pipe ends, so nothing of that pipe is left. The
    // lower one grows up to the bend and takes over both labels.
    expectResized({600, 900});

    EXPECT_THAT(network::runs(), UnorderedElementsAre(lower, flow));
    EXPECT_THAT(Ids(referencesOf(*openForRead(lower))), UnorderedElementsAreArray(labels));
    EXPECT_THAT(placesOf(PartType::kBend), ElementsAre(IsAt(1000, 0, 1100)));
    EXPECT_THAT(placesOf(PartType::kTee), IsEmpty());
}

TEST_F(Radiator, OfTwoPipesAlikeThatBecomeOneTheOlderStaysWithWhatIsEnteredOnEither) {
    // Made before the lower pipe, and therefore the older of the two. Both have the same size
    // here, so age decides which one remains, and the description entered on the other is carried
    // over.
    const AcDbObjectId upper = leg(onRiser(1100));
    const AcDbObjectId lower = leg(onRiser(0));
    feed({upper, lower});
    openForWrite<ZIRNPart>(lower)->setDescription(u"From the boiler");

    expectResized({600, 900});

    EXPECT_THAT(network::runs(), UnorderedElementsAre(upper, flow));
    EXPECT_EQ(openForRead<ZIRNPart>(upper)->description(), u"From the boiler");
}

TEST_F(Radiator, TeeAtTheTopOfARiserBecomesATeeAndABend) {
    feed({leg(onRiser(0)), leg({2000, 0, 700}, 15)});

    expectResized({600, 900});
    // The level pipe keeps its tee at 700, and a new piece of riser leads from there to the bend
    // at 1100.
    EXPECT_THAT(placesOf(PartType::kTee), ElementsAre(IsAt(1000, 0, 700)));
    EXPECT_THAT(placesOf(PartType::kBend), ElementsAre(IsAt(1000, 0, 1100)));

    run("U");
    // The port would be at 710, which leaves only 10 between tee and bend.
    EXPECT_THAT(refusedSize({600, 510}), ElementsAre(kPipeTooShort));
    // Downwards the roles change: the tee goes to the port's new level at 500, and the bend stays
    // at 700 for the level pipe.
    expectResized({600, 300});
    EXPECT_THAT(placesOf(PartType::kTee), ElementsAre(IsAt(1000, 0, 500)));
    EXPECT_THAT(placesOf(PartType::kBend), ElementsAre(IsAt(1000, 0, 700)));
}

TEST_F(Radiator, CrossBecomesTwoTeesOfItsSystem) {
    feed({leg(onRiser(0)), leg(onRiser(2000)), leg({2000, 0, 700}, 15)});

    expectResized({600, 900});

    EXPECT_THAT(placesOf(PartType::kTee), ElementsAre(IsAt(1000, 0, 700), IsAt(1000, 0, 1100)));
    // The last connector is the newly made tee, which has to take its system and type from the
    // pipes around it.
    const auto newTee = openForRead<ZIRNPathwayObject>(network::connectors().back());
    EXPECT_EQ(newTee->systemId(), network::kHeatingSystem);
    EXPECT_EQ(newTee->systemType(), SystemType::kHeatingFlow);
}

TEST_F(Radiator, BranchLeavesACrossForTheOpenEndAbove) {
    // The upper leg ends at 1100, exactly at the port's new level, so the flow pipe meets it in a
    // bend and no second tee is needed.
    feed({leg(onRiser(0)), leg(onRiser(1100)), leg({2000, 0, 700}, 15)});

    expectResized({600, 900});

    EXPECT_THAT(placesOf(PartType::kTee), ElementsAre(IsAt(1000, 0, 700)));
    EXPECT_THAT(placesOf(PartType::kBend), ElementsAre(IsAt(1000, 0, 1100)));
}

TEST_F(Radiator, ShortLegOfATeeAtTheFootOfARiserIsPushedOut) {
    const AcDbObjectId riser = leg(onRiser(900));
    feed({leg({4000, 0, 700}), riser});

    expectResized({600, 900});

    EXPECT_THAT(placesOf(PartType::kBend), SizeIs(2));
    // The riser ended at 900 and must now reach the bend at 1100. The tolerance of 50 leaves room
    // for the bend itself.
    EXPECT_NEAR(network::endNear(riser, onRiser(2000)).z, 1100, 50);
}

TEST_F(Radiator, PipeThatRunsDownBesideItKeepsItsLowerEnd) {
    const AcGePoint3d end(300, 0, 520);
    flow = openEnded(pipe(kFlowPort, end), end);

    expectResized({600, 900});

    // Only the upper end follows the port: the pipe grows from 180 to 580.
    EXPECT_THAT(flow, RunsBetween({300, 0, 1100}, end));
}

TEST_F(Radiator, StubMovesWithItsBendUnlessAMainHoldsIt) {
    expectResized({600, 500, 301, 304});
    const AcGePoint3d corner(-400, 0, 300);
    const AcDbObjectId stub = pipe({-300, 0, 300}, corner, SystemType::kHeatingReturn);
    const auto down = [&](double z) {
        const AcGePoint3d end(-400, 0, z);
        return openEnded(
            network::run(corner, end, steelPipe(15).ofType(SystemType::kHeatingReturn)), end);
    };
    const AcDbObjectId fitting = network::joint(corner, {stub, down(0)});

    expectResized({800});
    // The left edge goes from -300 to 300 - 800 = -500. The stub keeps its length of 100, so the
    // bend is pushed from -400 to -600.
    EXPECT_THAT(placeOf(fitting), IsAt(-600, 0, 300));

    run("U");
    // A pipe upwards turns the bend into a tee on a straight main, which can't be pushed sideways.
    // The stub then stretches from 100 to 200 as the left edge goes to -200.
    network::link(fitting, down(1000));
    network::redimension(fitting);
    expectResized({500});
    EXPECT_THAT(placeOf(fitting), IsAt(-400, 0, 300));
}

TEST_F(Radiator, StubGivesWayItselfWhenAFlowNodeHoldsWhatLiesBehindIt) {
    expectResized({600, 500, 301, 304});
    const network::RunKind kind = steelPipe(15).ofType(SystemType::kHeatingReturn);
    const AcGePoint3d corner(-400, 0, 300);
    const AcGePoint3d foot(-400, 0, 0);
    const AcDbObjectId down = network::run(corner, foot, kind);
    const AcDbObjectId bend =
        network::joint(corner, {pipe({-300, 0, 300}, corner, SystemType::kHeatingReturn), down});
    const AcDbObjectId node = network::flowNode(foot, -AcGeVector3d::kZAxis, kind);
    // The connection is entered on both parts, since each keeps its own list.
    openForWrite<ZIRNPathwayObject>(node)->addConnection(down);
    openForWrite<ZIRNPathwayObject>(down)->addConnection(node);

    expectResized({500});

    // The node holds the pipe below the bend, so the bend can't follow, and the stub grows to 200
    // instead.
    EXPECT_THAT(placeOf(bend), IsAt(-400, 0, 300));
}

TEST_F(Radiator, OnHotWaterItTakesItsCirculationPipeAlong) {
    network::putInSystem(*openForWrite<ZIRNPathwayObject>(radiator),
                         steelPipe(15).ofType(SystemType::kHotWater));
    expectResized({600, 500, 301, 304});
    const AcGePoint3d end(-1000, 0, 300);
    flow = openEnded(pipe(kFlowPort, kJunction, SystemType::kHotWater), kJunction);
    const AcDbObjectId back =
        openEnded(pipe({-300, 0, 300}, end, SystemType::kCirculationWater), end);

    // The left edge goes to 300 - 1000 = -700, and the circulation pipe is shortened to start
    // there.
    expectResized({1000, 900});

    EXPECT_THAT(flow, RunsBetween({300, 0, 1100}, {1000, 0, 1100}));
    EXPECT_THAT(back, RunsBetween(end, {-700, 0, 300}));
}

TEST_F(Radiator, NoPipeShrinksAwayFromUnderItsCollar) {
    const AcDbObjectId upper = leg(onRiser(2000), 50);
    const AcDbObjectId fitting = feed({upper});
    const AcGePoint3d end(2000, 0, 1000);
    network::collar(upper, openEnded(network::run(onRiser(1000), end, steelPipe(15)), end));

    // The pipe would start at 1100 and leave its collar at 1000 behind. Adding a leg below turns
    // the bend into a tee, and the answer stays the same; a height of 600 only reaches 800 and
    // passes.
    EXPECT_THAT(refusedSize({600, 900}), ElementsAre(kPipeTooShort)) << "behind a bend";
    network::link(fitting, leg(onRiser(0), 50));
    network::redimension(fitting);
    EXPECT_THAT(refusedSize({600, 900}), ElementsAre(kPipeTooShort)) << "behind a tee";
    expectResized({600, 600});
}

TEST_F(Radiator, CollarAtThePlaceOfTheNewTeeRefuses) {
    const AcDbObjectId upper = leg(onRiser(3000), 50);
    feed({upper, leg({1000, 3000, 700}, 50)});
    const AcGePoint3d end(2000, 0, 1100);
    network::collar(upper, openEnded(network::run(onRiser(1100), end, steelPipe(15)), end));

    // The new tee would have to cut the upper pipe at 1100, exactly where the collar stands.
    EXPECT_THAT(refusedSize({600, 900}), ElementsAre(kPipeTooShort));
}

TEST_F(Radiator, SmallStepsDoNotAddUpToAGap) {
    feedFromRiser();
    for (int height = 501; height <= 510; ++height) {
        sizeTo({600, height});
        // Each step moves the port by just 1. If such small differences were skipped, ten of them
        // would add up to a gap of 10, so the pipe's end is measured after every step.
        EXPECT_NEAR(network::endNear(flow, kFlowPort).z, network::portOf(radiator).z, 1) << height;
    }
    expectResized({600, 600});
}

TEST_F(Radiator, BranchJoinsTheBendAboveFromAsFarAsItsRoomReaches) {
    const AcGePoint3d far(1000, 2000, 1050);
    const network::Route above = network::route({kJunction, onRiser(1050), far}, steelPipe(15));
    openEnded(above.runs[1], far);
    feed({above.runs[0], leg({4000, 0, 700}, 15)});

    // The bend stands at 1050. At a height of 900 the port is 50 above it, and the bend becomes
    // the tee without moving; at 901 the distance is 51 and too large.
    EXPECT_THAT(refusedSize({600, 901}), ElementsAre(kPipeTooShort));
    expectResized({600, 900});

    EXPECT_THAT(placesOf(PartType::kTee), ElementsAre(IsAt(1000, 0, 1050)));
}

TEST_F(Radiator, ACollarThatStandsAsideHindersNoJoinOfItsMain) {
    const AcDbObjectId upper = leg(onRiser(1100), 50);
    feed({upper, leg(onRiser(0), 50)});
    const AcDbObjectId collar = collarAside(upper, 900);

    EXPECT_THAT(sizeTo({600, 900}), HasSubstr("Resized."));

    // Two connections mean that the collar still has both its main and its branch after the upper
    // pipe has been joined with the lower one.
    EXPECT_EQ(openForRead<ZIRNPathwayObject>(collar)->connectionCount(), 2);
}

TEST_F(Radiator, ACollarThatStandsAsideHindersNoCutOfItsMain) {
    const AcDbObjectId upper = leg(onRiser(2000), 50);
    feed({upper, leg(onRiser(0), 50), leg({1000, 2000, 700}, 50)});
    // The cut falls at 1100, so the collar at 1600 must still be connected to a main and to its
    // branch afterwards.
    const AcDbObjectId collar = collarAside(upper, 1600);

    EXPECT_THAT(sizeTo({600, 900}), HasSubstr("Resized."));

    EXPECT_EQ(openForRead<ZIRNPathwayObject>(collar)->connectionCount(), 2);
}

TEST_F(Radiator, ACollarThatStandsAsideHindersNoTeeThatPassesIt) {
    const AcDbObjectId lower = leg(onRiser(0), 50);
    const AcDbObjectId upper = leg(onRiser(2000), 50);
    feed({upper, lower});
    const AcDbObjectId collar = collarAside(upper, 900);

    EXPECT_THAT(sizeTo({600, 900}), HasSubstr("Resized."));

    // The tee moves from 700 to 1100 past the collar at 900, which then has to belong to the lower
    // pipe.
    EXPECT_TRUE(openForRead<ZIRNPathwaySegment>(lower)->hasAttachedConnector(collar));
}

TEST_F(Radiator, PipeWhoseSystemTypeHasTheOffsetFollowsToo) {
    const AcDbObjectId tee = feedFromRiser();
    // The type with the offset added must still be recognised as a heating flow, or the pipe would
    // be left behind.
    openForWrite<ZIRNPathwayObject>(flow)->setSystemType(SystemType::kHeatingFlow +
                                                         SystemType::kOffset);
    expectResized({600, 900});

    EXPECT_THAT(placeOf(tee), IsAt(1000, 0, 1100));
}

TEST_F(Radiator, ValveBeforeTheFirstFittingCannotFollow) {
    const network::Line line = network::runWithValve(kFlowPort, kJunction, steelPipe(15));
    network::linkToDevice(radiator, line.before);
    openEnded(line.after, kJunction);

    // The valve comes before any fitting that could slide, so the command names what must be taken
    // out first.
    EXPECT_THAT(refusedSize({600, 900}), ElementsAre(kNothingToStretch));
}

TEST_F(Radiator, CollarDoesNotPullItsMainAway) {
    const AcDbObjectId riser = network::run(onRiser(0), onRiser(2000), steelPipe(50));
    // Caps both ends of the riser; the inner call returns the run for the outer one.
    openEnded(openEnded(riser, onRiser(0)), onRiser(2000));
    network::collar(riser, pipe(kFlowPort, kJunction));

    EXPECT_THAT(refusedSize({600, 900}), ElementsAre(kNothingToStretch));
}

TEST_F(Radiator, TeeDoesNotSlideIntoTheBendOfItsMain) {
    const network::Route above =
        network::route({kJunction, onRiser(1160), {2000, 0, 1160}}, steelPipe(50));
    openEnded(above.runs[1], {2000, 0, 1160});
    feed({leg(onRiser(0), 50), above.runs[0]});

    // The tee would come to 1100, only 60 below the bend at 1160, which is too little for two
    // fittings of size 50.
    EXPECT_THAT(refusedSize({600, 900}), ElementsAre(kPipeTooShort));
}

TEST_F(Radiator, NoPipeIsSqueezedToNothingBetweenItsFittings) {
    const struct {
        double riserEnd;
        double levelEnd;
        int size;
        // At a height of 550 the port is at 750, so the first two risers would keep 40 and 10
        // above it. In the third case the level leg is the short one, just 60 long at size 50.
        int height;
    } cases[] = {{790, 3000, 50, 550}, {760, 3000, 15, 550}, {3000, 1060, 50, 900}};
    for (const auto& [riserEnd, levelEnd, size, height] : cases) {
        feed({leg(onRiser(riserEnd), size), leg({levelEnd, 0, 700}, size)});
        EXPECT_THAT(refusedSize({600, height}), ElementsAre(kPipeTooShort)) << riserEnd;

        const std::string all = selection(network::partsOfClass(ZIRNPathwayObject::desc()));
        // The first erase takes the radiator too and is undone at once. The second takes only the
        // pipes, so the radiator is there for the next case.
        run("ERASE" + all + "\nU\nERASE" + selection(network::runs()));
    }
}

TEST_F(Radiator, PortsDoNotGoToTheFarEndWhileTheyHavePipes) {
    openEnded(pipe(kFlowPort, kJunction), kJunction);

    // The expected text comes from the product's own table, so the test doesn't depend on its
    // wording.
    EXPECT_THAT(refusedSize({600, 500, 303, 304}),
                ElementsAre(std::string(wideToAstr(TextId::kRunTurnedOrTooShort.text()))));
}

TEST_F(Radiator, AStubIsAsLargeAsItsOwnApplicationMakesIt) {
    openForWrite<ZIRNPathwayObject>(radiator)->writableVariables().set(Var::kExternalFunction,
                                                                       ExternalFunction::kRadiator);

    // No sizes follow the selection, because the command has to turn such a radiator down before
    // it asks for any.
    EXPECT_THAT(run("ZIRNRADSIZE" + selection({radiator})), HasSubstr("Not resized."));
}

TEST_F(Radiator, LockOnAnythingThatMustChangeRefuses) {
    // The lower leg is not tried with a lock below, since it keeps its place and size when the
    // flow pipe moves up.
    const Ids legs{leg(onRiser(0)), leg(onRiser(2000)), leg({2000, 0, 700}, 15)};
    const AcDbObjectId cross = feed(legs);

    for (const AcDbObjectId locked : {radiator, flow, cross, legs[1]}) {
        lock(locked);
        EXPECT_THAT(refusedSize({600, 900}), SizeIs(1));
        run("LAYER Unlock " + layerFor(locked) + " \"\"");
    }
    // With the four parts unlocked again, a lock on layer 0 must not hinder the resize.
    run("LAYER LOck 0 \"\"");
    expectResized({600, 900});
}

TEST_F(Radiator, DeadLinkRefuses) {
    const AcDbObjectId lower = leg(onRiser(0));
    feed({lower, leg(onRiser(2000))});
    openForWrite(lower)->erase();
    endsSound = false;

    // Only the refusal itself is checked, inside the helper; the reasons it returns are left open.
    refusedSize({600, 900});
}

TEST_F(Radiator, OneWithoutCornersKeepsItsPositionAlsoFarAway) {
    const AcGePoint3d far(500'000, 0, 500);
    openForWrite<ZIRNPart>(radiator)->setPosition(far);
    openForWrite<ZIRNPart>(radiator)->setShape(std::vector{ShapeCode::kRadiator + 1, 600, 1, 500});
    // The port is read from the part, because the fixture's constants hold neither for this shape
    // nor for this place.
    const Port port = openForRead<ZIRNPathwayObject>(radiator)->getPort(0);
    const AcGePoint3d end = port.point + port.direction * 700;
    openEnded(pipe(port.point, end), end);

    expectResized({600, 900});

    // The height grows by 400 and the centre stays at 500, whereas the normal shape would have
    // risen to 700.
    EXPECT_THAT(placeOf(radiator), IsAt(500'000, 0, 500));
}

}  // namespace
