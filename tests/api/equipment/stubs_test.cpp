/*
 * Creates simplified equipment from XML requests and checks how it behaves among real ducts and
 * pipes. A stub has ports, each with a position, a direction and a size, and a run is attached by
 * naming the stub and a point or just the stub. The tests then save, move, erase or split, and
 * read back both ends of a connection, since each end keeps its own reference. Tables of cases
 * cover the accepted kinds and the refused requests, and the last test plays an example script in
 * a separate host process.
 */
#include "pathway/device/device.h"
#include "tests/api/equipment/equipment_fixture.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/host_process.h"

using testing::HasSubstr;

namespace {

using Stubs = EquipmentFixture;

/// The request, with a type within its system.
Xml ofType(int systemType, Xml request) {
    return request.insert(request.find("</System>"),
                          element("Type/ID", std::to_string(systemType)));
}

TEST_F(Stubs, DuctJoinsFanAndTerminalAndLeavesThemFreeWhenItGoes) {
    const Handle root = fan(high(1000, 1500), element("Sound/Generation/dB", "1 2 3 4 5 6 7 8"));
    const Handle outlet = terminalStub();
    const Xml between = duct(spiro(200), on(root, high(1000, 1500)), to(outlet));
    const Handle first = create(between);
    // The checks that follow run on the reloaded drawing, so the connections, flow and sound data
    // must all have been stored.
    saveAndRestart();

    EXPECT_THAT(id(first), RunsBetween(high(1000, 1500), high(6500, 1500)));
    // The speed fits the flow: 40 l/s through a round section of 200 mm, about 0.0314 m2, gives
    // 1.27 m/s.
    expectReadings(outlet, {{"/part/type/id", "83"},
                            {"/part/system/type/id", "0"},
                            {"/part/qv_set/ls", "40.000000"},
                            {"/part/v_sizingflow/ms", "1.27"}});
    expectReadings(root,
                   {{"/part/externalpart/function/name", "Fan"},
                    {"/part/sound/generation/db",
                     "1.000000 2.000000 3.000000 4.000000 5.000000 6.000000 7.000000 8.000000"}});

    run("ERASE H " + first + " \"\"");
    EXPECT_EQ(get(root, "/part/connection[0]/connectedto"), "0");
    EXPECT_EQ(get(outlet, "/part/connection[0]/connectedto"), "0");
    // The same request must succeed a second time with the same result, which it can only do if
    // both ports were really released.
    EXPECT_THAT(id(create(between)), RunsBetween(high(1000, 1500), high(6500, 1500)));
}

TEST_F(Stubs, PumpMeetsItsPipeWithoutReductionAlsoAfterAMove) {
    const Handle radiator = radiatorStub();
    const Handle pump = createStub(stub("pump", 11, connection({6000, 100, 700}, {-1, 0, 0}, 15)));
    const Handle flow = create(duct(steelPipe(15, 20), on(pump, {6000, 100, 700}), to(radiator)));
    const Handle back = create(duct(steelPipe(15, 21), to(radiator), at({5000, 100, 300})));

    // Moves the free end of the return pipe along with the parts. If it stayed behind, that pipe
    // could not remain straight between its shifted start and its end.
    ASSERT_EQ(
        tryMove(translation(radiator + ' ' + pump + ' ' + flow + ' ' + back + ' ' + endOf(back),
                            {0, 500, 0}))
            .code,
        0);

    // The run covers the whole distance from the pump at 6000 to the radiator at 2000, with
    // nothing taken off for a reduction, because pipe and port are both size 15.
    EXPECT_THAT(id(flow), RunsBetween({6000, 600, 700}, {2000, 600, 700}));
    EXPECT_THAT(id(back), RunsBetween({2000, 600, 300}, {5000, 600, 300}));
    EXPECT_EQ(get(radiator, "/part/p_heating/w"), "1000.000000");
    EXPECT_EQ(itav("ri_objGetComponentType", radiator), "0 10");

    run("ERASE H " + flow + " \"\"");
    // Only the port of the erased pipe becomes free. The other port keeps its pipe.
    EXPECT_EQ(get(radiator, "/part/connection[0]/connectedto"), "0");
    EXPECT_EQ(get(radiator, "/part/connection[1]/connectedto"), back);
}

TEST_F(Stubs, ARunMeetsItsPortAtOnceAsAfterAMove) {
    const AcGePoint3d port(1000, 6000, 2500);
    const Xml east = connection(port, {1, 0, 0}, 15);
    const Xml copper = inSystem(11) + element("Serie/ID", "COPPER") + element("Diameter", "15");
    const struct {
        Xml stub;
        Xml kind;
        // Expected x of the start of the run, with the port at 1000. The 250 duct on a port of 200
        // starts 50 further on to leave room for the reduction, while equal sizes start at the
        // port itself.
        double start;
    } cases[] = {
        {stub("FAN", 1, connection(port, {1, 0, 0}, 200)), spiro(250), 1050},
        {stub("PUMP", 11, east), copper, 1000},
        {stub("NBRANCH", 11, east + connection({0, 6000, 2500}, {-1, 0, 0}, 15)), copper, 1000},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.stub);
        const Handle root = createStub(each.stub);
        const Handle made = create(duct(each.kind, on(root, port), at({4000, 6000, 2500})));
        // The first pass checks the run as created, the second after the move by 400 has lifted it
        // from 2500 to 2900. The move at the end of the second pass is not checked.
        for (const double z : {2500, 2900}) {
            EXPECT_THAT(id(made), RunsBetween({each.start, 6000, z}, {4000, 6000, z}));
            run("MOVE ALL \"\" 0,0,0 0,0,400");
        }
        // The next case uses the same port position, so the drawing has to be emptied first.
        run("ERASE ALL \"\"");
    }
}

TEST_F(Stubs, ADuctThatPassesTheCentreOfItsUnitStaysWithIt) {
    const Handle unit = createStub(stub(
        "COMPONENT", 1,
        connection(high(0, 0), {1, 0, 0}, 200) + connection(high(-1000, 400), {1, 0, 0}, 160)));
    const Handle first = create(duct(spiro(160), on(unit, high(-1000, 400)), at(high(600, 400))));
    EXPECT_EQ(get(first, "/part/connection[0]/connectedto"), unit);

    // Puts the damper on the duct at x = 0, level with the unit's first port. The piece that
    // begins at the unit's second port must remain the one known as first.
    create(damper(200, high(0, 400), first));

    EXPECT_EQ(get(first, "/part/connection[0]/connectedto"), unit);
    // Read from the unit's side as well, since the reference there could be lost while the duct's
    // own is still right.
    EXPECT_EQ(get(unit, "/part/connection[1]/connectedto"), first);
}

TEST_F(Stubs, EachKindHasItsLetterSystemAndPorts) {
    const Xml one = connection({2000, 100, 700}, {1, 0, 0}, 15);
    const Xml two = flowAndReturn();
    const Xml given = flowAndPressureDrop("2", "30");
    // Same position and direction as the round connection, so the shared expectations below hold
    // for it too.
    const Xml rectangular =
        element("Connection", wcs("Position", {2000, 100, 700}) + wcs("Direction", {1, 0, 0}) +
                                  wcs("Normal", {0, 0, 1}) + element("Shape/ID", "1") +
                                  element("Width", "400") + element("Height", "200"));
    // The function read back is not always the one requested: DuctworkRoot gives Fan, both water
    // joints give Joint and COMPONENT gives NBranch. For the flow, some kinds answer with an error
    // and others with zero when none was given.
    const struct {
        Xml request;
        char letter;
        std::string function;
        std::string systemType;
        std::string flow;
    } cases[] = {
        {stub("DuctworkRoot", 3, one), '_', "Fan", "OUTDOOR_AIR", "error -1049"},
        {stub("PIPEWORKROOT", 21, one), '_', "Pump", "COLD_WATER", "0.000000"},
        {stub("TERMINALDEVICE", 3, one, given), '5', "TerminalDevice", "OUTDOOR_AIR", "2.000000"},
        {stub("TERMINALDEVICE", 2, rectangular, given), 'H', "TerminalDevice", "EXTRACT_AIR",
         "2.000000"},
        {ofType(21, stub("PUMP", 11, one)), '_', "Pump", "HEATING_RETURN", "0.000000"},
        {stub("WATERDEVICE", 21, one, given), ';', "WaterDevice", "COLD_WATER", "2.000000"},
        {stub("RADIATOR", 21, two, given + element("p_heating/w", "5")), 'r', "Radiator",
         "CIRCULATION_WATER", "2.000000"},
        {stub("HOTCOLDWATERJOINT", 21, two), '&', "Joint", "COLD_WATER", "0.000000"},
        {stub("HOTCIRCWATERJOINT", 21, two), '$', "Joint", "HOT_WATER", "0.000000"},
        {stub("HEATINGDEVICE", 13, two, given), '+', "OtherPipeDevice", "HEATING_FLOW", "2.000000"},
        {stub("COMPONENT", 2, two), '*', "NBranch", "EXTRACT_AIR", "error -1049"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.request);
        const Handle made = createStub(each.request);
        EXPECT_EQ(network::typeOf(id(made)), each.letter);
        // Recognises the port count by looking for the text of two in the request, so a case with
        // two ports must contain that string unchanged.
        const bool hasTwo = each.request.find(two) != Xml::npos;
        expectReadings(made,
                       {{"/part/externalpart/function/name", each.function},
                        {"/part/system/type/name", each.systemType},
                        {"/part/qv_set/ls", each.flow},
                        {"count(/part/connection)", hasTwo ? "2" : "1"},
                        {"/part/connection[0]/position/wcs", "2000.000000 100.000000 700.000000"},
                        {"/part/connection[0]/direction/wcs", "1.000000 0.000000 0.000000"}});
        EXPECT_FALSE(recordEntity(id(made)).empty());
    }
    // The curve is given in place of a flow and pressure drop, and a single point is enough for
    // it.
    const Xml curve = element("DpCurve", element("Qv/ls", "0.2") + element("dp/Pa", "900"));
    EXPECT_EQ(get(createStub(stub("HEATINGDEVICE", 11, two, curve)), "/part/dpcurve/dp/pa"),
              "900.000000");
}

TEST_F(Stubs, BranchTakesARunAtEachPortAndAxesAreMadeTrue) {
    // The first direction has length 1.05. That is close enough to be accepted, and it is read
    // back as exactly -1.
    const Handle branch = createStub(stub("NBRANCH", 1,
                                          connection(high(0, 0), {-1.05, 0, 0}, 200) +
                                              connection(high(600, 0), {1, 0, 0}, 200) +
                                              connection(high(300, 300), {0, 1, 0}, 125)));
    // Runs are attached to ports 2 and 0 in that order, leaving port 1 free. The readings show
    // that the given point selects the port, not the order of creation.
    const Handle side = create(duct(spiro(125), on(branch, high(300, 300)), at(high(300, 2000))));
    create(duct(spiro(200), on(branch, high(0, 0)), at(high(-2000, 0))));

    EXPECT_THAT(id(side), RunsBetween(high(300, 300), high(300, 2000)));
    expectReadings(branch, {{"/part/connection[0]/direction/wcs", "-1.000000 0.000000 0.000000"},
                            {"/part/connection[1]/connectedto", "0"},
                            {"/part/connection[2]/connectedto", side}});
    // A port of diameter 200 is drawn as a line across its axis, 100 to either side.
    EXPECT_THAT(recordEntity(id(branch)),
                testing::Contains(DrawsLine(high(0, -100), high(0, 100))));

    // This axis leans about 5 degrees out of the horizontal. It is accepted, but direction and
    // normal must then be made perpendicular, where the refused cases below include a lean of
    // about 10 degrees.
    const Handle tilted = createStub(stub("FAN", 1, connection({}, {0.996, 0, 0.087}, 200)));
    const Port port = openForRead<ZIRNPathwayObject>(id(tilted))->getPort(0);
    EXPECT_NEAR(port.direction.dotProduct(port.normal), 0, 1e-9);
}

TEST_F(Stubs, RefusedRequestAddsNothing) {
    const Xml one = connection({}, {1, 0, 0}, 200);
    const Xml two = flowAndReturn();
    // All 51 connections are valid by themselves, so only their number can be the reason for the
    // refusal.
    Xml tooMany;
    for (int count = 0; count < 51; ++count) {
        tooMany += one;
    }
    // Some values are picked to catch a careless conversion: 65537 and 65736 would become 1 and
    // 200, both valid, if cut to 16 bits, and nan and 1e300 can be read as numbers but are no
    // usable quantities. The expected parameter is only a part of the answer's text.
    const struct {
        Xml request;
        int code;
        std::string parameter;
    } cases[] = {
        {stub("FAN", 1, one, element("dp_set/Pa", "abc")), -1048, "dp_set/Pa = abc"},
        {stub("FAN", 1, one, element("dp_set/Pa", "nan")), -1048, "dp_set/Pa = nan"},
        {stub("FAN", 1, one, element("dp_set/Pa", "100001")), -1048, "dp_SizingFlow"},
        {stub("FAN", 1, one, element("qv_set/LS", "1")), -1049, "Qv_set/ls"},
        {stub("FAN", 1, one, element("Speed", "1")), -1005, "/Speed"},
        {stub("FAN", 1, one, element("ParentPart", "FFFF")), -1048, "non-existing"},
        {stub("FAN", 1, two), -1048, "exactly 1"},
        {stub("FAN", 11, one), -1048, "ductwork system"},
        {stub("FAN", 65537, one), -1029, "65537"},
        {ofType(1, stub("FAN", 1, one)), -1048, "System/Type/ID"},
        {stub("Blower", 1, one), -1048, "BLOWER"},
        {stub("", 1, one), -1009, "Function/Name"},
        {stub("FAN", 1, connection({}, {1.2, 0, 0}, 200)), -1024, "Direction/WCS = (1.2"},
        {stub("FAN", 1, connection({}, {0.985, 0, 0.174}, 200)), -1014, "Connection[0]"},
        {stub("FAN", 1, connection({2e9, 0, 0}, {1, 0, 0}, 200)), -1024, "2000000000"},
        {stub("FAN", 1, connection({}, {1, 0, 0}, 65736)), -1048, "Diameter = 65736"},
        {stub("NBRANCH", 1, tooMany), -1048, "at most 50"},
        {stub("TERMINALDEVICE", 1, one, element("dp_set/Pa", "1")), -1009, "Qv_set/ls"},
        {stub("RADIATOR", 11, two, flowAndPressureDrop("1", "1")), -1009, "P_heating/W"},
        {stub("HEATINGDEVICE", 21, two), -1048, "Wrong type of system"},
        {stub("HEATINGDEVICE", 11, two, element("DpCurve/Qv/ls", "1e300")), -1048, "DpCurve"},
    };
    // Counted before the first case and again after the last, so a refused request that leaves an
    // entity behind is noticed.
    const int before = modelSpaceEntities().length();
    for (const auto& each : cases) {
        const Answer answer = tryCreateStub(each.request);
        EXPECT_EQ(answer.code, each.code) << each.request;
        EXPECT_THAT(answer.parameter, HasSubstr(each.parameter));
    }
    EXPECT_EQ(modelSpaceEntities().length(), before);

    run("NEW");
    // The new drawing is not connected to a project, and text that is no XML still gets its own
    // code there.
    EXPECT_EQ(tryCreateStub("no XML").code, -1017);
}

TEST_F(Stubs, DeviceShowsItsPortsAndFanNoArrow) {
    EXPECT_THAT(
        recordEntity(id(radiatorStub())),
        testing::Contains(DrawsLine(AcGePoint3d(1900, 100, 500), AcGePoint3d(2000, 100, 300))));
    for (const DrawnPrimitive& primitive : recordEntity(id(fan()))) {
        for (const AcGePoint3d& point : primitive.points) {
            // The fan's port points along x, so an arrow would have to leave the plane x = 1000.
            // Points that all stay in it show that there is none.
            EXPECT_NEAR(point.x, 1000, 1e-6);
        }
    }
}

TEST(EquipmentExample, PlaysWithoutAnErrorAndDrawsItsPicture) {
    const TemporaryFolder folder;
    // Has to exist before the host starts, because the script's picture is expected inside it.
    create_directory(folder / "out");

    const HostRun run = runHost({sourceFolder() / "examples/equipment.scr"}, folder.path());

    ASSERT_EQ(run.exitCode, 0) << run.output;
    // The error codes in these tests start with -10, so this one search covers them all. It would
    // also match a printed value such as -100 after a space, so the script must not output one.
    EXPECT_THAT(run.output, testing::Not(HasSubstr(" -10")));
    EXPECT_THAT(run.output, HasSubstr("A;3000.00;B;2500.00;"));
    EXPECT_THAT(run.output, HasSubstr("2000.000000 5600.000000 1050.000000"));
    EXPECT_THAT(readWholeFile(folder / "out/equipment.svg"), HasSubstr("Radiator"));
}

}  // namespace
