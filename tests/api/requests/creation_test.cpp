/*
 * Sends XML requests for new parts through the API and checks the drawing by the ends of its runs,
 * its fittings and single values read back by path. A request can fail in two ways. If it cannot
 * be carried out at all, it answers a code below zero and no handle, and the drawing stays as it
 * was. If just the connecting fails, it answers 0 and the handle of a part without neighbours, and
 * the reason waits as the last error. Tests on SupplyAir start from a ready network, whose
 * coordinates the first of them spells out.
 */
#include "api/exports.h"
#include "drawing/text/text_conversion.h"
#include "editing/dialogs/manifold_description.h"
#include "pathway/device/device.h"
#include "platform/libraries/util/logging.h"
#include "platform/windows/faults.h"
#include "tests/api/requests/request_fixture.h"
#include "tests/support/folders.h"
#include "tests/support/product/network_devices.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

using Creation = RequestFixture;
using SupplyAir = SupplyAirFixture;

const Xml kTerminal125 = product("ATD", "AT1", "ATD-R", "ATD-R-125");

/// The request answers a handle, and adds that part without neighbours and nothing else.
void expectPlacementRefused(const Xml& xml, int lastError) {
    // Several tests push many requests through this function, so the trace names the one that
    // failed.
    SCOPED_TRACE(xml);
    // The later snapshot must equal this one once the new part is taken out by its handle. A
    // neighbour that was cut and not put back shows up that way, and so does a fitting left over
    // from a half-made connection.
    const auto before = network::filedParts();

    const Answer answer = tryCreate(xml);

    // Without a handle there would be nothing to open below. ASSERT leaves just this function, and
    // the calling test goes on with its next request.
    ASSERT_EQ(answer.code, 0);
    EXPECT_EQ(answer.lastError, lastError);
    EXPECT_EQ(openForRead<ZIRNPathwayObject>(idOf(answer.text))->connectionCount(), 0);
    auto after = network::filedParts();
    after.erase(idOf(answer.text));
    EXPECT_TRUE(after == before);
}

TEST_F(SupplyAir, FittingsAppearWhereDuctsMeet) {
    // The gaps between the runs belong to the parts that sit there. The damper at y = 6000 takes
    // 100 on both sides, hence 6100 and 5900. The elbow at (500, 4000) takes 250 from both its
    // ducts, and the one at (7000, 4000), in the smaller size, takes 160. The tee at x = 2000
    // takes 112.5 on both sides along the main duct and 175 along the branch. The reducer spans
    // 4955 to 5045.
    EXPECT_THAT(network::runs(),
                UnorderedElementsAre(RunsBetween(high(500, 7500), high(500, 6100)),
                                     RunsBetween(high(500, 5900), high(500, 4250)),
                                     RunsBetween(high(750, 4000), high(1887.5, 4000)),
                                     RunsBetween(high(2112.5, 4000), high(4955, 4000)),
                                     RunsBetween(high(5045, 4000), high(6840, 4000)),
                                     RunsBetween(high(7000, 3840), high(7000, 1750)),
                                     RunsBetween(high(2000, 3825), high(2000, 1750))));
    // One letter stands for one fitting, in sorted order: two elbows, a reducer, a tee and the
    // open end at (500, 7500).
    EXPECT_EQ(fittings(), "EERT_");
    for (const Handle& each : {nearTerminal, farTerminal}) {
        EXPECT_EQ(openForRead<ZIRNPart>(id(each))->getXDirection(), AcGeVector3d(0, -1, 0));
    }
    EXPECT_EQ(read(nearTerminal, "/part/connection[0]/position/wcs"),
              "2000.000000 1750.000000 2500.000000");
}

TEST_F(Creation, PartsKnowTheirRoomsFromTheStart) {
    const auto roomOf = [](AcDbObjectId part) { return openForRead<ZIRNPart>(part)->roomName(); };
    // Compares the stored room with the one that a fresh look-up finds. The stored name has to be
    // read first, because updateRoom may replace it.
    const auto expectRoomsWhereTheyStand = [&roomOf] {
        for (const auto& [part, filed] : network::filedParts()) {
            const ustr known = roomOf(part);
            openForWrite<ZIRNPart>(part)->updateRoom(true, false);
            EXPECT_EQ(known, roomOf(part)) << network::typeOf(part);
        }
    };
    const Handle main = straightDuct(high(500, 1500), high(8500, 1500));
    EXPECT_EQ(roomOf(id(main)), u"Office 2");

    const Handle device = create(terminal(160, high(5000, 500), {0, -1, 0}));
    const Handle branch = create(duct(spiro(160), on(main, high(5000, 1500)), to(device)));
    create(damper(250, high(2000, 1500), main));
    createStub(stub("TERMINALDEVICE", 1, connection(high(1000, 500), {-1, 0, 0}, 200),
                    flowAndPressureDrop("40", "25")));
    // The tee at x = 5000 and the damper at x = 2000 have cut the duct by now, and its handle
    // stays with the piece at the start. That piece runs from 500 to 1900 and no longer to 8500,
    // so it lies in another room than the whole duct did.
    EXPECT_EQ(roomOf(id(main)), u"Office 1");
    expectRoomsWhereTheyStand();

    run("ERASE H " + branch + " H " + device + " \"\"");
    expectRoomsWhereTheyStand();

    // The asterisk makes INSERT bring in separate entities and not one block reference. The parts
    // arrive 3000 further to the left, where the rooms they had before may be wrong.
    run(R"(WBLOCK C:\p\piece "" 0,0 ALL "" Yes INSERT *C:\p\piece -3000,0 1 1 0)");
    // An empty drawing would pass the loop that follows without comparing anything.
    EXPECT_THAT(network::runs(), testing::Not(IsEmpty()));
    expectRoomsWhereTheyStand();
}

TEST_F(SupplyAir, ADuctThatCannotBeConnectedChangesNothingElse) {
    const Handle custom = create(part({'!'}, ""));
    const Xml free = at(high(9000, 9000));
    const Handle first = create(duct(spiro(250), free, at(high(9000, 5000))));
    // The first duct runs from y = 9000 to 5000, and this is its end at 9000. A duct from here to
    // y = 1000 would lie on top of the first one.
    const Handle wrongEnd = read(first, "/part/connection[0]/connectedto");
    const Handle rightEnd = endOf(first);
    // This uses up the end at y = 5000, so the cases below that name rightEnd ask for an end that
    // is taken.
    create(duct(spiro(160), to(rightEnd), at(high(9000, 1000))));
    // Among the cases are ports already taken, a handle without a part, a missing end, one place
    // given twice, and a duct named without a point on it. Two fail by position: reduced stops at
    // x = 6840, so 8000 lies beyond it, and y = 7499.5 is half a unit from the end of inlet, which
    // leaves no room for a tee.
    const std::pair<Xml, Xml> ends[] = {
        {on(openEnd(), high(500, 7500)), free},
        {free, to(nearTerminal)},
        {free, to(custom)},
        {free, to(inletDamper)},
        {free, to("FFFFF")},
        {free, ""},
        {free, free},
        {to(openEnd()), to(openEnd())},
        {free, to(main)},
        {free, on(reduced, high(8000, 4000))},
        {free, on(inlet, high(500, 7499.5))},
        {to(wrongEnd), at(high(9000, 1000))},
        {to(rightEnd), at(high(9000, 1000))},
        {to(rightEnd), at(high(9000, 3000))},
        // The first tee is made before the second finds its duct shortened.
        {on(reduced, high(5500, 4000)), on(reduced, high(6500, 4000))},
    };
    for (const auto& [start, end] : ends) {
        // The comparison in the helper also covers the last case: the tee made at x = 5500 has to
        // be taken out again, and its duct must get back its full length.
        expectPlacementRefused(duct(spiro(125), start, end), 9999);
    }
}

TEST_F(SupplyAir, AComponentThatDoesNotFitLeavesItsDuctWhole) {
    // A damper needs 100 on both sides. At y = 7450 it would reach 7550, past the end of the duct
    // at 7500. The position at 9000 is off the duct altogether, and the third one lies 100 beside
    // and 100 above the axis.
    expectPlacementRefused(damper(250, high(500, 7450), inlet), -1022);
    expectPlacementRefused(damper(250, high(500, 9000), inlet), -1022);
    expectPlacementRefused(damper(250, {600, 7000, 2600}, inlet), -1022);
    // A handle of a part that is no duct and a handle that is not given have codes of their own,
    // so a caller can tell them from a bad position.
    expectPlacementRefused(damper(250, high(500, 7000), nearTerminal), -1004);
    expectPlacementRefused(damper(250, high(500, 7000), ""), -1009);
}

TEST_F(Creation, ExtractAirFromARectangularDuct) {
    const auto low = [](double x, double y) { return AcGePoint3d(x, y, 2200); };
    const Handle outlet =
        create(duct(rectangular(300, 200, 2), at(low(0, 3000)), at(low(0, 2000))));
    const Handle round = create(duct(spiro(200, 2), to(endOf(outlet)), at(low(0, 0))));
    const Handle last = create(terminal(160, low(6000, 0), {1, 0, 0}, 2));
    const Handle main = create(duct(spiro(200, 2), to(endOf(round)), to(last)));
    const Handle side = create(terminal(125, low(3000, 2000), {0, 1, 0}, 2));
    create(duct(spiro(125, 2), to(side), on(main, low(3000, 0))));
    const Handle flap = create(damper(200, low(1500, 0), main));

    // The elbow is at the corner (0, 0), the reducer joins the rectangular to the round duct, the
    // tee is at x = 3000, and the rectangular duct has a free start. A second R would mean that
    // the step from 200 to the terminal of 160 had been given a reducer too.
    EXPECT_EQ(fittings(), "ERT_");
    // The request for the damper names no system, so the 2 and its type come from the duct into
    // which it is cut.
    EXPECT_EQ(read(flap, "/part/system/id"), "2");
    EXPECT_EQ(read(flap, "/part/system/type/id"), "1");
    // Part types are character codes, and 72 is 'H'.
    EXPECT_EQ(read(side, "/part/type/id"), "72");
    // A duct of another size meets the port as it is.
    EXPECT_THAT(openForRead<ZIRNPathwayObject>(id(last))->getPortReductions(), IsEmpty());
}

TEST_F(Creation, PipesFindTheirPortsOnARadiator) {
    const Handle heater = create(radiator({2000, 100, 500}));
    // The radiator is 1000 wide and stands at x = 2000, so its ports are at x = 2500, one at the
    // height 700 and one at 300.
    const Handle flow = create(duct(steelPipe(15, 20), at({6000, 100, 700}), to(heater)));
    // The lower port is still free at this point. The pipe is refused nevertheless, because it has
    // type 20 like the first one, and the port for that type is taken. The order matters: after
    // the return pipe is made, both ports would be full and the refusal would prove less.
    expectPlacementRefused(duct(steelPipe(15, 20), at({6000, 100, 900}), to(heater)), 9999);
    const Handle back = create(duct(steelPipe(15, 21), at({6000, 100, 300}), to(heater)));
    const Handle valve = create(part({'s', 'v'}, wcs("Position", {3000, 100, 700}) + to(flow),
                                     product("HVR", "RV1", "RVK", "rvk-15")));

    EXPECT_THAT(id(flow), RunsBetween({6000, 100, 700}, {3040, 100, 700}));
    EXPECT_THAT(id(back), RunsBetween({6000, 100, 300}, {2500, 100, 300}));
    // The valve at x = 3000 is 80 long and splits the pipe. The handle in flow keeps the piece
    // from the start to 3040, while the piece from 2960 to the radiator is a new part, which the
    // port now has as its neighbour.
    EXPECT_THAT(id(read(heater, "/part/connection[0]/connectedto")),
                RunsBetween({2960, 100, 700}, {2500, 100, 700}));
    EXPECT_EQ(read(heater, "/part/connection[1]/connectedto"), back);
    EXPECT_EQ(read(heater, "/part/productkey"), "RAD22-1000-500");
    // 118 is 'v', the last of the two types in the request.
    EXPECT_EQ(read(valve, "/part/type/id"), "118");
    EXPECT_EQ(read(back, "/part/system/type/id"), "21");
    // The request gives just the 15; the 21 comes from the row 15/21 of the steel series.
    EXPECT_EQ(openForRead<ZIRNPathwaySegment>(id(flow))->getDuctSize(), (SizeTriple{0, 15, 21}));
}

TEST_F(Creation, APortIsTakenByAPipeWhoseTypeTheDeviceDoesNotServe) {
    const Handle towelRail = create(part({'S', 'r'}, inSystem(21) + wcs("Position", {0, 0, 500}),
                                         product("WRD", "RW1", "TOWEL", "TOWEL-500-800")));
    const Xml pipe = inSystem(21) + element("Serie/ID", "STEEL") + element("Diameter", "15");

    create(duct(pipe, at({3000, 0, 100}), to(towelRail)));

    // The content is the same as before and just the start differs, so the refusal shows that the
    // first pipe did occupy the port.
    expectPlacementRefused(duct(pipe, at({3000, 0, 900}), to(towelRail)), 9999);
}

TEST_F(Creation, ABranchBringsAGrilleAlongButNoCollar) {
    const Handle main = straightDuct(high(0, 0), high(4000, 0));
    const AcDbObjectId outlet = network::grille(id(main), high(1050, 125));

    create(duct(spiro(250), on(main, high(1000, 0)), at(high(1000, -2000))));

    // The grille at x = 1050 stood where the tee for the branch at x = 1000 needs the duct, so it
    // is pushed along by 125 to 1175.
    EXPECT_THAT(network::portOf(outlet), IsAt(1175, 125, 2500));

    const Handle other = straightDuct(high(0, 5000), high(4000, 5000));
    // Here the place beside the branch is held by a collar with a duct on it that runs to y =
    // 6000. A shift along the main duct would pull that duct askew, so the new branch is refused
    // and the collar stays.
    network::collar(id(other),
                    network::run(high(1100, 5000), high(1100, 6000), network::spiro(125)));
    expectPlacementRefused(duct(spiro(250), on(other, high(1000, 5000)), at(high(1000, 4000))),
                           9999);
}

TEST_F(Creation, ADuctLiesExactlyBetweenItsPoints) {
    const std::pair<AcGePoint3d, AcGePoint3d> cases[] = {
        {{0, 0, 0}, {0, 3000, 0}}, {{0, 0, 0}, {-1, 0, 0}}, {{700, 0, 0}, {700, 0, 2500}}};
    for (const auto& [start, end] : cases) {
        const auto run = openForRead<ZIRNPathwaySegment>(id(straightDuct(start, end)));
        EXPECT_EQ(run->startPoint(), start);
        EXPECT_EQ(run->endPoint(), end);
        // direction() lies across the duct and not along it. Code that needs the axis has to take
        // it from the start and end points.
        EXPECT_TRUE(run->direction().isPerpendicularTo(end - start));
    }
    // Three separate ducts with two open ends each.
    EXPECT_EQ(fittings(), "______");
}

TEST_F(Creation, ARiserTakesABendAndADamper) {
    const Handle riser = straightDuct({0, 0, 0}, {0, 0, 3000});
    create(duct(spiro(250) + element("Bend/RDCoefficient", "2"), to(endOf(riser)),
                at({2000, 0, 3000})));
    create(damper(250, {0, 0, 1000}, riser));

    // The coefficient 2 times the diameter 250 gives a bend that takes 500 from both ducts: the
    // riser stops at z = 2500 and the new duct starts at x = 500. The damper at z = 1000 cuts out
    // 900 to 1100.
    EXPECT_THAT(network::runs(),
                UnorderedElementsAre(RunsBetween({0, 0, 0}, {0, 0, 900}),
                                     RunsBetween({0, 0, 1100}, {0, 0, 2500}),
                                     RunsBetween({500, 0, 3000}, {2000, 0, 3000})));
}

TEST_F(Creation, ATerminalHasItsPortBehindItWhereverItPoints) {
    // The length of a direction does not count: (0, 3, -4) has length 5 and becomes (0, 0.6,
    // -0.8). If just a normal along x is given, the terminal points along y.
    const std::pair<Xml, AcGeVector3d> cases[] = {
        {wcs("Direction", {0, 0, -1}), {0, 0, -1}},
        {wcs("Direction", {0, 0, 1}), {0, 0, 1}},
        {wcs("Direction", {0, 0, -1}) + wcs("Normal", {1, 0, 0}), {0, 0, -1}},
        {wcs("Direction", {0, 3, -4}), {0, 0.6, -0.8}},
        {wcs("Normal", {1, 0, 0}), {0, 1, 0}},
    };
    for (const auto& [axes, pointing] : cases) {
        SCOPED_TRACE(axes);
        const Handle made = create(part({'S'}, axes, kTerminal125));
        // The port lies 250 behind the position, against the pointing direction. For (0, 0.6,
        // -0.8) that is the point (0, -150, 200).
        EXPECT_EQ(openForRead<ZIRNPathwayObject>(id(made))->getPort(0).point,
                  AcGePoint3d::kOrigin - pointing * 250);
    }
}

TEST_F(Creation, ASlopingDuctTakesADamper) {
    const Handle slope = straightDuct({0, 0, 0}, {4000, 0, 3000});
    create(damper(250, {2000, 0, 1500}, slope));

    // The duct is 5000 long and the damper sits at its middle, 2500 from the start. Less the 100
    // on its side, 2400 remain, and 2400 times (0.8, 0, 0.6) is (1920, 0, 1440).
    EXPECT_THAT(id(slope), RunsBetween({0, 0, 0}, {1920, 0, 1440}));
}

TEST_F(Creation, AComponentTakesUpTheLengthThatItHasInTheSizeOfItsDuct) {
    const Handle first = straightDuct({0, 0, 0}, {2000, 0, 0});
    const Handle second = straightDuct({0, 1000, 0}, {2000, 1000, 0});

    // The damper is ordered in size 200, but the duct has 250. It takes 100 on both sides, as the
    // dampers of 250 do.
    create(damper(200, {1000, 0, 0}, first));
    // This product has no shape for a component, which then is twice as long as it is wide.
    create(part({'s'}, wcs("Position", {1000, 1000, 0}) + to(second), kTerminal125));

    EXPECT_THAT(id(first), RunsBetween({0, 0, 0}, {900, 0, 0}));
    // The width that counts is the 250 of the duct and not the 125 of the product. The component
    // is thus 500 long and starts 250 before x = 1000.
    EXPECT_THAT(id(second), RunsBetween({0, 1000, 0}, {750, 1000, 0}));
}

TEST_F(Creation, OnlyValvesAreCutIntoTheDuctThatTheyName) {
    struct Case {
        std::vector<int> types;
        std::string className;
        int neighbours;
    };
    // The six requests all name the duct and stand at its middle. The first two cut it and get a
    // piece on either side as neighbours; the other four are placed there without being connected.
    const Case cases[] = {
        {{'z'}, "ZIRNPathwayComponent", 2}, {{'s', 'h'}, "ZIRNPathwayComponent", 2},
        {{'N'}, "ZIRNPathwayComponent", 0}, {{'J'}, "ZIRNPathwayConnector", 0},
        {{'5'}, "ZIRNPathwayDevice", 0},    {{'8'}, "ZIRNPathwayDevice", 0},
    };
    for (const Case& each : cases) {
        // The last type in the list is the one that the finished part has, as the check of typeOf
        // below confirms.
        SCOPED_TRACE(static_cast<char>(each.types.back()));
        const Handle run = straightDuct({0, 0, 0}, {2000, 0, 0});
        const Handle made = create(part(each.types, wcs("Position", {1000, 0, 0}) + to(run),
                                        product("DMP", "DA1", "DMP-R", "DMP-R-250")));

        EXPECT_EQ(read(made, "/part/class/name"), each.className);
        EXPECT_EQ(network::typeOf(id(made)), each.types.back());
        EXPECT_EQ(openForRead<ZIRNPathwayObject>(id(made))->connectionCount(), each.neighbours);
    }
}

TEST_F(Creation, ASizeAddedToTheProjectByHandCanBePlaced) {
    const std::filesystem::path file = driveC() / "p/office.epj";
    std::string text = readWholeFile(file);
    // The new row goes in front of the one for 15/21. If that row were not in the file, find would
    // give npos and insert would throw, so the test cannot go on with an unchanged file.
    text.insert(text.find("\nSTEEL|15/21|"), "\nSTEEL|13/19|14.2|19|1.5|10|13|");
    writeWholeFile(file, text);
    restartAndOpen();

    const Handle pipe = create(duct(steelPipe(13, 20), at({0, 0, 0}), at({1000, 0, 0})));

    EXPECT_EQ(openForRead<ZIRNPathwaySegment>(id(pipe))->getDuctSize(), (SizeTriple{0, 13, 19}));
    // The inner diameter is the third field of the added row, and the request does not contain it.
    EXPECT_EQ(read(pipe, "/part/diameter/inner"), "14.200000");
}

TEST_F(Creation, SystemAndSizeOfADuctAreTakenAsFarAsTheyMakeSense) {
    struct Case {
        Xml content;
        int systemId;
        int systemType;
        SizeTriple size;
        ustr serieId;
    };
    const Xml spiroSerie = element("Serie/ID", "SPIRO");
    // Values that make no sense are dropped or replaced, and the duct is made all the same. A
    // diameter of 250.9 is cut to 250 and the series is lost. System 999 is kept as a number, with
    // type 0 and without a series. A diameter of 32001 leaves the size empty but keeps the series.
    // Type 31 for a steel pipe gives way to 20.
    const Case cases[] = {
        {spiro(250), 1, 0, {0, 250, 250}, u"SPIRO"},
        {spiroSerie + element("Diameter", "250.9"), 1, 0, {0, 250, 250}, u""},
        {spiro(250, 999), 999, 0, {0, 250, 250}, u""},
        {spiro(32001), 1, 0, {}, u"SPIRO"},
        {rectangular(400, 0, 2), 2, 1, {1, 0, 0}, u"RECT"},
        {steelPipe(15, 31), 11, 20, {0, 15, 21}, u"STEEL"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.content);
        const Handle made = create(duct(each.content, at({0, 0, 0}), at({1000, 0, 0})));
        const auto run = openForRead<ZIRNPathwaySegment>(id(made));
        EXPECT_EQ(run->systemId(), each.systemId);
        EXPECT_EQ(run->systemType(), each.systemType);
        EXPECT_EQ(run->getDuctSize(), each.size);
        EXPECT_EQ(run->serieId(), each.serieId);
    }
    // Neither a system nor a diameter is given here, and the type still reads as 0 and not as an
    // empty text.
    const Handle plain = create(duct(spiroSerie, at({0, 0, 0}), at({1000, 0, 0})));
    EXPECT_EQ(read(plain, "/part/system/type/id"), "0");
    const Handle stray = create(duct(spiro(250, 999), at({0, 0, 0}), at({1000, 0, 0})));
    EXPECT_EQ(read(stray, "/part/system/type/id"), "0");
}

TEST_F(Creation, FurtherElementsAreAttributesOrAreSkipped) {
    const Handle made = create(
        "<createpart><!-- by define --><Part><Type><ID>0</ID><Define>VYLPART_CUSTOM</Define></Type>"
        "<Nonsense>1</Nonsense><Uservar3>20</Uservar3><Description> Fan </Description>"
        "<Custom><Room>A</Room></Custom></Part></createpart>");

    // An ID of 0 counts as not given, so the type comes from Define, and 33 is the code of '!'.
    // The request also shows that the root may be written in lower case.
    EXPECT_EQ(read(made, "/part/type/id"), "33");
    // The blanks around the text are removed.
    EXPECT_EQ(read(made, "/part/description"), "Fan");
    EXPECT_EQ(read(made, "/part/custom/Room"), "A");
}

TEST_F(Creation, AProductGivesItsTextsSizeAndSymbol) {
    const Handle made =
        create(part({'S'}, "",
                    element("ZPKClass/Name", "Air terminals") + element("Usercode", "AT1") +
                        element("ProductFamilyKey", "ATD-R") + element("ProductKey", "ATD-R-125")));

    const auto device = openForRead<ZIRNPathwayDevice>(id(made));
    EXPECT_EQ(device->shownProductCode(), u"ATD-R 125");
    EXPECT_EQ(device->getProductCode(), "ATD-R");
    // The request holds no description and no separate size, so T-100 and the 125 below are taken
    // from the product.
    EXPECT_EQ(device->getDescriptionText(), u"T-100");
    EXPECT_EQ(device->getDuctSize(), (SizeTriple{0, 125, 125}));
    EXPECT_FALSE(device->getFirstStoredModel().empty());
}

TEST_F(Creation, AFailureBeforeThePlacementAddsNothing) {
    struct Case {
        Xml request;
        int code;
        std::string parameter;
    };
    const std::string bothClasses = "/CreatePart/ZPKClass/Name or /CreatePart/ZPKClass/ID";
    // 65604 is 65536 + 68, which would pass as the type 'D' if it were cut to 16 bits. Two parts
    // in a row make a document with two roots. The class may be given by name or by ID, and giving
    // both is refused like giving neither. The description has exactly 800 characters, so the
    // limit in the message is itself too long already.
    const Case cases[] = {
        {"<Other/>", -1007, "&lt;CreatePart&gt; missing"},
        {"<CreatePart><part/></CreatePart>", -1007, "&lt;Part&gt; missing"},
        {"<CreatePart><Part>", -1007, "XML not wellformed"},
        {part({'J'}, "") + part({'J'}, ""), -1007, "XML not wellformed"},
        {part({0}, ""), -1009, "/CreatePart/Part/Type/ID or /CreatePart/Part/Type/Define"},
        {part({'m'}, ""), -1026, "/Part/Type/ID or /Part/Type/Name"},
        {part({65604}, ""), -1026, "/Part/Type/ID or /Part/Type/Name"},
        {part({'S'}, ""), -1062, bothClasses},
        {part({'S'}, "", "<ZPKClass><Name>Dampers</Name><ID>DMP</ID></ZPKClass>"), -1062,
         bothClasses},
        {part({'S'}, "", product("XYZ", "AT1", "ATD-R", "ATD-R-125")), -1048, "XYZ"},
        {part({'S'}, "", product("ATD", "AT9", "ATD-R", "ATD-R-125")), -1065,
         "class=ATD, usercode=AT9, productfamilykey=ATD-R"},
        {part({'S'}, "", product("ATD", "", "ATD-R", "ATD-R-125")), -1065,
         "class=ATD, usercode=, productfamilykey=ATD-R"},
        {terminal(999, {}, {1, 0, 0}), -1065, "class=ATD, usercode=AT1, productkey=ATD-R-999"},
        {part({'S'}, element("Description", std::string(800, 'x')), kTerminal125), -1046,
         "max len = 800"},
    };
    const AcDbObjectIdArray before = modelSpaceEntities();
    for (const Case& each : cases) {
        SCOPED_TRACE(each.request);
        const Answer answer = tryCreate(each.request);
        EXPECT_EQ(answer.code, each.code);
        EXPECT_EQ(answer.parameter, each.parameter);
        EXPECT_EQ(answer.text, "");
        EXPECT_EQ(modelSpaceEntities(), before);
    }
}

TEST_F(Creation, AScriptIsToldOnceWhyItsRequestWasRefused) {
    // Reading the last error also clears it, which is why the second call answers 0. The parameter
    // keeps its escaped brackets, because the answer is XML itself.
    EXPECT_THAT(
        linesOf(run("ITAV ITAVCreatePart <Other/>\nITAV ITAVGetLastError\nITAV ITAVGetLastError")),
        testing::IsSupersetOf(
            {"ITAVCreatePart -1007",
             "ITAVGetLastError 0 <Korvex><Error><ErrorCode>-1007</ErrorCode><ErrorMsg>Error "
             "parsing "
             "XML</ErrorMsg><Param>&lt;CreatePart&gt; missing</Param></Error></Korvex>",
             "ITAVGetLastError 0 <Korvex><Error><ErrorCode>0</ErrorCode></Error></Korvex>"}));
}

TEST_F(Creation, AScriptIsToldThatItsPartIsNotConnected) {
    const std::string message = "Made, but not connected.";
    const std::string errorAtEnd =
        "ITAVGetLastError 0 <Korvex><Error><ErrorCode>9999</ErrorCode><Param>/CreatePart/Part/"
        "Connection[1]</Param></Error></Korvex>";
    const auto linesAfter = [](const Xml& request) {
        return linesOf(
            run("ITAV ITAVCreatePart <<END\n" + request + "\nEND\nITAV ITAVGetLastError"));
    };
    const auto ductTo = [](const Xml& end) { return duct(spiro(250), at({0, 0, 0}), end); };
    // A bare WCS element is not accepted as an end. Connections are counted from 0, so the second
    // end is reported as Connection[1].
    EXPECT_THAT(linesAfter(ductTo(element("WCS", "1000 0 0"))),
                testing::IsSupersetOf({message, errorAtEnd}));
    EXPECT_THAT(linesAfter(ductTo(at({1000, 0, 0}))), testing::Not(testing::Contains(message)));
    const Xml next =
        duct(spiro(250), to(endOf(create(ductTo(at({0, 900, 0}))))), at({500, 900, 0}));
    create(next);
    // The text of the request was built once and names the same end both times. The first call has
    // used that end, so the second fails at Connection[0].
    EXPECT_EQ(tryCreate(next).parameter, "/CreatePart/Part/Connection[0]") << "sent twice";
    EXPECT_THAT(linesAfter(damper(250, {}, "FFFFF")), testing::Contains(message));
}

TEST_F(Creation, AFailedCallTakesTheNameFromAnEarlierAnswer) {
    run("ITAV made=ITAVCreatePart <<END\n" + part({'J'}, "") + "\nEND");

    // If the name still held the handle from the first call, ERASE would delete that earlier part,
    // although the script meant the one that was refused.
    EXPECT_THAT(runFailing("ITAV made=ITAVCreatePart <Other/>\nERASE H $made \"\""),
                testing::HasSubstr("nothing is kept under the name $made"));
}

TEST_F(Creation, AFaultBeforeThePlacementLeavesNoPartAndNoLock) {
    const AcDbObjectIdArray before = modelSpaceEntities();
    const AcDbObjectId usersLayer = drawing().clayer();

    // An unknown element is logged when the part is in the drawing already.
    Logging::getGlobal().Init(
        {}, [](const char16_t*) { win::provokeAccessViolation(); }, false);
    // The element Nonsense leads to a log message, and the callback set above then faults in the
    // middle of the creation. The call has to return a code all the same and take back the part,
    // the lock and a change of the current layer.
    const int code = ITAVCreatePart(narrowToUstr(part({'D'}, element("Nonsense", "1"))).c_str(),
                                    nullptr, nullptr);
    // The callback goes before the checks, since a further log message would fault again.
    Logging::getGlobal().Init({}, nullptr, false);

    EXPECT_EQ(code, -1042);
    EXPECT_EQ(modelSpaceEntities(), before);
    EXPECT_EQ(curDoc()->lockCount(), 0);
    EXPECT_EQ(drawing().clayer(), usersLayer);
}

TEST_F(Creation, NeedsAConnectedDrawingInWhichACommandMayRun) {
    const Xml xml = duct(spiro(250), at({0, 0, 0}), at({1000, 0, 0}));

    run("SETVAR LIMCHECK 1");
    EXPECT_EQ(tryCreate(xml).code, -1018);
    // The new drawing is not connected, which is refused with a code of its own.
    run("NEW");
    EXPECT_EQ(tryCreate(xml).code, -1017);
    EXPECT_THAT(modelSpaceEntities(), IsEmpty());
}

TEST_F(Creation, AManifoldHasPortsThatPipesFillOneByOne) {
    const Handle manifold = create(
        part({'#'}, inSystem(11) + wcs("Position", {1000, 0, 0}) + wcs("Direction", {0, 1, 0})));
    // ASSERT, because the port with index 2 is fetched next.
    ASSERT_EQ(read(manifold, "count(/part/connection)"), "5");
    const Port outlet = openForRead<ZIRNPathwayObject>(id(manifold))->getPort(2);
    EXPECT_EQ(outlet.direction, AcGeVector3d(-1, 0, 0));
    EXPECT_NEAR(outlet.point.y, 100, 1e-9);
    const Xml far = at(outlet.point + outlet.direction * 1000);

    const Handle pipe = create(duct(steelPipe(15, 20), on(manifold, outlet.point), far));

    EXPECT_EQ(read(manifold, "/part/connection[2]/connectedto"), pipe);
    // A point picks one port of the manifold, and this one has just been filled.
    expectPlacementRefused(duct(steelPipe(15, 20), on(manifold, outlet.point), far), 9999);
    // Without a point the pipe is refused as well, although other ports of the five are still
    // free.
    expectPlacementRefused(duct(steelPipe(15, 20), to(manifold), far), 9999);
}

TEST(ManifoldDescription, AMainPipeAtTheSideTakesTheRoomOfOneMoreOutlet) {
    ManifoldDescription description;
    EXPECT_THAT(description.toManifold().toShape(),
                ElementsAre(710, 250, 50, 4, 50, 50, 1, 50, 0, 0, 0, 0));

    description.mainPipePosition = 90;
    description.minorPipePositions = {180, 7};
    // Compared with the default shape, the second value grows from 250 to 300 and the fifth from
    // 50 to 100, which is one step of 50 in both. The position 180 survives the way to the
    // manifold and back, while 7 comes out as 0.
    EXPECT_THAT(ManifoldDescription::fromManifold(description.toManifold()).toManifold().toShape(),
                ElementsAre(710, 300, 50, 4, 100, 50, 90, 50, 180, 0, 0, 0));
}

}  // namespace
