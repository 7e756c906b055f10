// Devices and their runs: ports, redimensioning, mirroring, other products, and grilles.

#include "parts/part_pick.h"
#include "pathway/device/device_refit.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/qgeom/building.h"
#include "store/data_object.h"
#include "store/data_records.h"
#include "store/open_guards.h"
#include "store/product_error.h"
#include "tests/pathway/device/device_fixture.h"

namespace {

using network::portOf;
using network::spiro;
using network::steelPipe;
using testing::ElementsAre;
using testing::IsEmpty;

// Gives each test a fresh terminal at (2000, 0, 2500). Its plenum is 500 long and its collar 150,
// so the port lies 250 + 150 = 400 west of the position, at x = 1600. The expected numbers below
// follow from that sum.
class Terminal : public DeviceFixture {
protected:
    /// From x = 0 to somewhere inside the terminal; linked, but not yet fitted.
    AcDbObjectId leadDuct(int diameter, double from = 0) const {
        // The end at 1900 lies 300 past the port, so a test can tell whether the duct was really
        // cut back.
        const AcDbObjectId duct = network::run({from, 0, 2500}, {1900, 0, 2500}, spiro(diameter));
        network::linkToDevice(terminal, duct);
        return duct;
    }

    int refit(bool adjustCollar, bool keepPort, const std::vector<std::int32_t>& newShape) {
        const auto device = write(terminal);
        // Recorded before setShape(), because the fit compares the old record with the new one and
        // takes the old frames from it. Recorded later, both would be the same and there would be
        // nothing to fit.
        const PartDwp before = recordWithModel(*device);
        device->setShape(newShape);
        return DeviceConnectionFit(before, recordWithModel(*device))
            .apply(device.get(), getModelFrames(before, PartSpace::kWorld), adjustCollar, keepPort,
                   true);
    }

    static std::vector<std::int32_t> plenumOfLength(int length) {
        // The last value is the collar length, so setting any of these shapes also puts the collar
        // back to 150.
        return {ShapeCode::kAirTerminal, 300, 100, length, 400, 200, 125, 150};
    }

    // Created with the fixture object, so it is in the drawing before the test body starts and is
    // the entity that Last selects there.
    const AcDbObjectId terminal = network::terminal({2000, 0, 2500});
};

TEST_F(Terminal, BringsADuctOfItsSizeToItsPort) {
    // With no duct linked there is nothing to change, and the answer is false.
    EXPECT_FALSE(network::redimension(terminal));
    const AcDbObjectId duct = leadDuct(125);

    EXPECT_TRUE(network::redimension(terminal));

    EXPECT_THAT(duct, RunsBetween({0, 0, 2500}, {1600, 0, 2500}));
    EXPECT_THAT(read(terminal)->getPortReductions(), IsEmpty());
    // The single port is taken now, so there is no room for another duct.
    EXPECT_FALSE(read(terminal)->canAcceptConnection());
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Terminal, HasAReductionForALargerDuctUntilItIsExchanged) {
    const AcDbObjectId duct = leadDuct(160);
    network::redimension(terminal);
    // The 160 duct does not match the 125 port. The reduction takes 50, and the duct ends at 1600
    // - 50 = 1550.
    EXPECT_THAT(duct, RunsBetween({0, 0, 2500}, {1550, 0, 2500}));
    EXPECT_EQ(read(terminal)->getPortReductions().size(), 1U);
    // With true the port is the device's own, at 1600. Without it the port is the outer end of the
    // reduction.
    EXPECT_THAT(read(terminal)->getPort(0, true).point, IsAt(1600, 0, 2500));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());

    const auto before = network::filedParts();
    // Neither a second redimensioning nor a refused product may leave a trace. The codes are -5
    // for a key that is not found and -2 for one of 31 characters, and the filed parts are
    // compared after all three calls.
    network::redimension(terminal);
    EXPECT_EQ(write(terminal)->setAttribute("ATT_PRODUCTID", u"ATD-R-999"), -5);
    EXPECT_EQ(write(terminal)->setAttribute("ATT_PRODUCTID", std::u16string(31, u'A')), -2);
    EXPECT_EQ(network::filedParts(), before);

    // The key is found in lower case too and kept in its catalogue spelling. The new collar is 160
    // like the duct, so the reduction goes and the duct grows back from 1550 to 1600.
    EXPECT_EQ(write(terminal)->setAttribute("ATT_PRODUCTID", u"atd-r-160"), 0);
    EXPECT_THAT(duct, RunsBetween({0, 0, 2500}, {1600, 0, 2500}));
    EXPECT_THAT(read(terminal)->getPortReductions(), IsEmpty());
    EXPECT_EQ(read(terminal)->productKey(), "ATD-R-160");
    EXPECT_EQ(read(terminal)->collarDiameter(), 160);
}

TEST_F(Terminal, WithoutAFamilyHasNoOtherProduct) {
    // The device has neither shape nor product codes, so there is no family in which to look for
    // the key.
    const AcDbObjectId nameless = addDevice(PartType::kSupplyAirDevice, {}, spiro(125));
    EXPECT_EQ(write(nameless)->setAttribute("ATT_PRODUCTID", u"ATD-R-160"), -6);
}

TEST_F(Terminal, TurnsAboutTheEndOfItsDuct) {
    for (const auto& [diameter, end] : {std::pair(125, 1600.0), std::pair(160, 1550.0)}) {
        const AcDbObjectId device = network::terminal({2000, 0, 2500});
        // The duct comes in at a slant, while the new terminal faces straight west. The device has
        // to turn to meet it.
        const AcDbObjectId duct = network::run({0, 500, 2500}, {1600, 0, 2500}, spiro(diameter));
        network::linkToDevice(device, duct);

        EXPECT_TRUE(write(device)->redimension(true));

        // Points from the duct's end at the device back to its far end. For the 125 duct that is
        // (-1600, 500, 0), about (-0.95, 0.30, 0) as a unit vector. The port has to face that way.
        const AcGeVector3d along = AcGeVector3d(-end, 500, 0).normal();
        EXPECT_THAT(duct, RunsBetween({0, 500, 2500}, {end, 0, 2500}));
        EXPECT_THAT(portOf(device), IsAt(end, 0, 2500));
        EXPECT_THAT(read(device)->getPort(0).direction, IsAt(along.x, along.y, 0));
        EXPECT_THAT(read(device)->direction(), IsAt(0, 0, 1));

        // A device that already fits must not turn or creep any further when it is redimensioned
        // again.
        const auto once = network::filedParts();
        write(device)->redimension(true);
        EXPECT_EQ(network::filedParts(), once);
    }
}

TEST_F(Terminal, StaysUprightInAHalfTurnAndPutsItsPortWhereItStood) {
    const AcGeVector3d westwards(-1, 0, 0);
    // The body goes to the given side of its port. The port moves to 2000, where the position was,
    // and the position to 2000 - 400 = 1600.
    write(terminal)->alignToConnection(true, &westwards);

    EXPECT_THAT(portOf(terminal), IsAt(2000, 0, 2500));
    EXPECT_THAT(read(terminal)->position(), IsAt(1600, 0, 2500));
    // A half turn has many possible axes. It has to be made about the vertical one, or the
    // terminal would hang upside down.
    EXPECT_THAT(read(terminal)->direction(), IsAt(0, 0, 1));
}

TEST_F(Terminal, IsMirroredByItsPortAndNeverScaled) {
    // Scaling by 2 about the origin would take the port to 3200, but a device has the size of its
    // product, so it stays at 1600.
    run("SCALE Last \"\" 0,0 2");
    EXPECT_THAT(portOf(terminal), IsAt(1600, 0, 2500));

    run("MIRROR Last \"\" 0,0 0,1000 Yes");
    EXPECT_THAT(portOf(terminal), IsAt(-1600, 0, 2500));
    // Mirrored at x = 0 the port faces east instead of west, while the upward direction is
    // unchanged. The body is symmetrical, so this is a plain turn and needs no warning.
    EXPECT_THAT(read(terminal)->getPort(0).direction, IsAt(1, 0, 0));
    EXPECT_THAT(read(terminal)->direction(), IsAt(0, 0, 1));
    EXPECT_EQ(warn_count(), 0);
}

TEST_F(Terminal, WithALopsidedBodyWarnsWhenMirrored) {
    GeometryModel lopsided;
    // The box is centred 100 off the axis, so it spans -100 to 300 across. A mirror image of that
    // cannot be had by turning the device.
    gm_addBox(lopsided, LineKind::kOutline, {0, 100, 0}, {1, 0, 0}, {0, 0, 1}, 500, 400, 200);
    const AcDbObjectId record = createDataRecord(u"lopsided");
    openForWrite<DataObject2>(record)->storeForWrite().setGeometryRecords(Var::kProductGeometry,
                                                                          lopsided);
    write(terminal)->setProductCodes("P", "CL=150;", "");
    write(terminal)->setProductGeometryRecordId(record);

    // The mirroring is still carried out and the port lands where it should. The warning is there
    // because the body beside it ends up on the wrong side.
    EXPECT_TRUE(write(terminal)->mirrorRigidly(AcGeMatrix3d::scaling(AcGeScale3d(-1, 1, 1))));

    EXPECT_THAT(portOf(terminal), IsAt(-1600, 0, 2500));
    ASSERT_EQ(warn_count(), 1);
    EXPECT_EQ(warn_at(0)->text(), u"A device might be mirrored in wrong way.");
}

TEST_F(Terminal, RefitSearchesTheCollarThatKeepsThePort) {
    const AcDbObjectId duct = leadDuct(125);
    network::redimension(terminal);

    // Half of 600 is 300, so a collar of 100 keeps the port 400 from the position and the duct is
    // left as it is.
    EXPECT_EQ(refit(true, false, plenumOfLength(600)), DeviceConnectionFit::kOk);
    EXPECT_EQ(read(terminal)->collarLength(), 100);
    EXPECT_THAT(duct, RunsBetween({0, 0, 2500}, {1600, 0, 2500}));

    // No collar is short enough for this one, so the duct gives way.
    EXPECT_EQ(refit(true, false, plenumOfLength(1000)), DeviceConnectionFit::kOk);
    EXPECT_EQ(read(terminal)->collarLength(), 0);
    EXPECT_THAT(duct, RunsBetween({0, 0, 2500}, {1500, 0, 2500}));
    EXPECT_THAT(read(terminal)->position(), IsAt(2000, 0, 2500));

    // Here the collar may not change and the port must stay. The shape brings the collar of 150
    // back, so the port is again 250 + 150 = 400 from the position, and the device moves to 1500 +
    // 400 = 1900.
    EXPECT_EQ(refit(false, true, plenumOfLength(500)), DeviceConnectionFit::kOk);
    EXPECT_THAT(read(terminal)->position(), IsAt(1900, 0, 2500));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    EXPECT_EQ(warn_count(), 0);
}

TEST_F(DeviceFixture, ABodyFollowsTheParametersOfItsProduct) {
    // A second terminal of the same product, whose port must stay at 1500. A change to one device
    // must not reach the others through a shared model.
    const AcDbObjectId other = network::modelledTerminal({2000, 3000, 2500});
    for (const bool isLinked : {false, true}) {
        const AcDbObjectId device = network::modelledTerminal({2000, 0, 2500});
        if (isLinked) {
            // The linked device finds its data and its body through records in the drawing, the
            // other one through its product alone. Both have to follow the parameter.
            write(device)->setProductDataRecordId(findDataRecord(u"Qmd---P"));
            write(device)->setProductGeometryRecordId(findDataRecord(u"Qgm---P---CL#150_CA#0_"));
        }
        const auto length = [&] {
            const AcDbExtents body = read(device)->getModelExtents().value();
            return body.maxPoint().x - body.minPoint().x;
        };
        // The body is 700 long and the collar 150. With a collar of 80 the length is 780 and the
        // port moves to 2000 - 350 - 80 = 1570.
        ASSERT_EQ(length(), 850);

        run("ITAV ITAVSetPartAtt " + device.handle().ascii() + " /Part/CollarLength 80");

        EXPECT_EQ(length(), 780);
        EXPECT_THAT(portOf(device), IsAt(1570, 0, 2500));
        // Undo and redo have to change the body too, not only the parameter.
        run("U");
        EXPECT_EQ(length(), 850);
        run("REDO");
        EXPECT_EQ(length(), 780);
        EXPECT_THAT(portOf(other), IsAt(1500, 3000, 2500));
    }
}

TEST_F(DeviceFixture, ACollarCanBeTakenAwayAndPutBack) {
    const AcDbObjectId device = network::modelledTerminal({2000, 0, 2500});
    const AcDbObjectId duct = network::run({0, 0, 2500}, {1500, 0, 2500}, spiro(125));
    network::linkToDevice(device, duct);
    const std::string handle = device.handle().ascii();
    const auto expectAfter = [&](const std::string& lines, double length, double end) {
        // The second step takes the change back and makes it again, and has to end in the same
        // state as the change itself.
        for (const std::string& step : {lines, std::string("U REDO")}) {
            run(step);
            EXPECT_EQ(read(device)->collarLength(), length) << lines;
            EXPECT_THAT(portOf(device), IsAt(end, 0, 2500)) << lines;
            EXPECT_THAT(duct, RunsBetween({0, 0, 2500}, {end, 0, 2500})) << lines;
        }
    };

    // The dialog moves the body, and an attribute the port.
    for (const int length : {0, 150, 0}) {
        expectAfter("SELECT H " + handle + " \"\"\nZIRNPPX\nfield collarLength = " +
                        std::to_string(length) + "\nbutton OK",
                    length, 1500);
    }
    // The body stays this time. With no collar the port is at 1500, and a collar of 150 pushes it
    // and the end of the duct to 1500 - 150 = 1350.
    for (const int length : {150, 0}) {
        expectAfter(
            "ITAV ITAVSetPartAtt " + handle + " /Part/CollarLength " + std::to_string(length),
            length, 1500 - length);
    }
}

TEST_F(Terminal, RefitToAParametricProductKeepsThePort) {
    const AcDbObjectId duct = leadDuct(125);
    network::redimension(terminal);
    const PartDwp before = recordWithModel(*read(terminal));
    // Only there to lend its product codes; it stands 3000 away, clear of the duct.
    const AcDbObjectId other = network::modelledTerminal({2000, 3000, 2500});
    const auto device = write(terminal);
    device->setProductCodes(read(other)->productCode1(), read(other)->productCode2(), "");

    EXPECT_EQ(
        DeviceConnectionFit(before, recordWithModel(*device))
            .apply(device.get(), getModelFrames(before, PartSpace::kWorld), true, false, true),
        DeviceConnectionFit::kOk);

    // The new body is 700 long, so 350 of the 400 between position and port are used up and the
    // collar gets the other 50.
    EXPECT_EQ(device->collarLength(), 50);
    EXPECT_THAT(device->getPort(0).point, IsAt(1600, 0, 2500));
    EXPECT_THAT(duct, RunsBetween({0, 0, 2500}, {1600, 0, 2500}));
}

TEST_F(Terminal, RefitLeavesADuctThatIsTooShortAlone) {
    // Once cut back to the port, this duct is 1600 - 1495 = 105 long.
    const AcDbObjectId duct = leadDuct(125, 1495);
    network::cap(duct, {1495, 0, 2500});
    network::redimension(terminal);

    // The port would move to 2000 - 500 = 1500 and leave a duct of 5.
    EXPECT_EQ(refit(true, false, plenumOfLength(1000)), DeviceConnectionFit::kRunWouldBeTooShort);
    // refit() sets the new shape before the fit can refuse it, so the old shape and collar are put
    // back here for the second attempt.
    write(terminal)->setShape(plenumOfLength(500));
    write(terminal)->setCollarLength(150);
    // Now the port would be at 2000 - 600 = 1400, on the far side of the duct's other end at 1495,
    // and the duct would point the other way.
    EXPECT_EQ(refit(true, false, plenumOfLength(1200)), DeviceConnectionFit::kRunWouldTurnRound);
    EXPECT_THAT(duct, RunsBetween({1495, 0, 2500}, {1600, 0, 2500}));
}

TEST_F(Terminal, RefitWarnsOfAPortBesideTheDuct) {
    // The duct ends level with the port but 5 to the side of it, and redimension() is not called,
    // so the gap is still there when the refit begins.
    network::linkToDevice(terminal, network::run({0, 5, 2500}, {1600, 5, 2500}, spiro(125)));

    EXPECT_EQ(refit(true, true, plenumOfLength(500)), DeviceConnectionFit::kOk);

    // The refit goes through all the same. The warning is placed at the end of the duct, not at
    // the port.
    ASSERT_EQ(warn_count(), 1);
    EXPECT_EQ(warn_at(0)->type, 1003);
    EXPECT_THAT(*warn_at(0)->position, IsAt(1600, 5, 2500));
}

TEST_F(Terminal, IsPickedOnlyWhileItHasRoomForADuct) {
    const auto picks = [&](AcGePoint3d point, bool ignoreLimit) {
        PartPick pick;
        // The view is straight down, so the 2500 between the point and the terminal in height do
        // not count. The copy of the point is moved to the device's position when the pick
        // succeeds.
        return read(terminal)->isEditable(point, 10, {0, 0, -1}, pick, false, ignoreLimit) &&
               point == AcGePoint3d(2000, 0, 2500) && pick.name == u"Device";
    };
    // With a limit of 10, a distance of 5 is a hit and a distance of exactly 10 is not.
    EXPECT_TRUE(picks({2005, 0, 0}, false));
    EXPECT_FALSE(picks({2010, 0, 0}, false));
    // The duct takes the only port. From here on the terminal is picked only when the limit is
    // ignored.
    leadDuct(125);
    EXPECT_FALSE(picks({2005, 0, 0}, false));
    EXPECT_TRUE(picks({2005, 0, 0}, true));
}

using Radiator = DeviceFixture;

TEST_F(Radiator, ServesFlowAndReturnWhicheverComesFirst) {
    const AcDbObjectId radiator = network::radiator({0, 0, 500});
    const AcDbObjectId back = network::run({300, 0, 300}, {1000, 0, 300},
                                           steelPipe(15).ofType(SystemType::kHeatingReturn));
    const AcDbObjectId flow = network::run({300, 0, 700}, {1000, 0, 700}, steelPipe(15));
    // The return is linked first on purpose. The ports must still come out as flow, then return.
    network::linkToDevice(radiator, back);
    network::linkToDevice(radiator, flow);

    const auto device = read(radiator);
    EXPECT_THAT(neighboursByPort(*device), ElementsAre(flow, back));
    EXPECT_THAT(device->getPort(1).direction, IsAt(1, 0, 0));
    EXPECT_EQ(device->getPortSystemType(1), SystemType::kHeatingReturn);
    // The point is 50 from the flow port at 700 and 350 from the return port at 300, so the nearer
    // one decides.
    EXPECT_EQ(device->getSystemTypeAtPoint({300, 0, 650}), SystemType::kHeatingFlow);
    // The second port refers to the first connection, because connections keep the order of
    // linking and ports do not.
    EXPECT_EQ(int{PartDwp(*device, RecordMode::kGeneral).ports[1].connectionIndex}, 0);
    // The line runs along Y, so the 9 does not count and it passes through the return port. The
    // second line passes through the middle of the radiator, where there is no port.
    EXPECT_TRUE(device->isNearLine({300, 9, 300}, 5, {0, 1, 0}));
    EXPECT_FALSE(device->isNearLine({0, 9, 500}, 5, {0, 1, 0}));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());

    AcGePoint3d point;
    AcGeVector3d inwards;
    EXPECT_EQ(device->getSystemConnection(SystemType::kHeatingReturn, point, inwards), 0);
    EXPECT_THAT(inwards, IsAt(-1, 0, 0));
    // There is no cold water here, so the answer is -1. The point is filled in even so, with the
    // flow port.
    EXPECT_EQ(device->getSystemConnection(SystemType::kColdWater, point, inwards), -1);
    EXPECT_THAT(point, IsAt(300, 0, 700));
    EXPECT_EQ(device->radiatorCornerPoint(RadiatorCorner::kBottomRight, {1, 0, 0}, point), 0);
    // The radiator is 600 long and 500 high about (0, 0, 500), so its bottom right corner is at
    // 300 and 500 - 250 = 250.
    EXPECT_THAT(point, IsAt(300, 0, 250));
}

TEST_F(Radiator, MirroredTakesTheConnectionsOfItsOtherEnd) {
    // A radiator with a product code, one without, and the mirroring by grips all have to give the
    // same result.
    const std::pair<const char*, const char*> cases[] = {
        {"", "MIRROR Last \"\" 0,0 0,1000 Yes"},
        {"P", "MIRROR Last \"\" 0,0 0,1000 Yes"},
        {"", "GRIP_MIRROR Last \"\" 0,0 0,1000"},
    };
    for (const auto& [productCode, command] : cases) {
        const AcDbObjectId radiator = network::radiator({0, 0, 500});
        write(radiator)->setProductCodes(productCode, "", "");

        run(command);

        // The body keeps its X direction. The connection codes in the shape change instead, which
        // takes the ports from x = 300 to x = -300 at the same heights.
        EXPECT_EQ(read(radiator)->shape()[RadiatorShape::kFlowConnection], 303);
        EXPECT_EQ(read(radiator)->shape()[RadiatorShape::kReturnConnection], 304);
        EXPECT_THAT(read(radiator)->getXDirection(), IsAt(1, 0, 0));
        EXPECT_THAT(portOf(radiator, 0), IsAt(-300, 0, 700));
        EXPECT_THAT(portOf(radiator, 1), IsAt(-300, 0, 300));
        EXPECT_EQ(warn_count(), 0);
    }
}

TEST_F(Radiator, ConnectedFromBelowWarnsWhenMirrored) {
    // The last two values are the connections. These two have no counterpart at the other end, so
    // mirroring leaves the shape as it is.
    const std::vector<std::int32_t> shape{ShapeCode::kRadiator, 600, 100, 500, 0, 60, 0, 305, 306};
    const AcDbObjectId radiator = addDevice(PartType::kRadiator, shape);

    run("MIRROR Last \"\" 1000,0 1000,1000 Yes");

    EXPECT_EQ(read(radiator)->shape(), shape);
    ASSERT_EQ(warn_count(), 1);
    EXPECT_EQ(warn_at(0)->text(), u"There are wrong radiator connections");
    // The device itself is mirrored in spite of the warning, from 0 to 2000 about the line x =
    // 1000.
    EXPECT_THAT(warn_at(0)->part->position, IsAt(2000, 0, 0));
}

using Ports = DeviceFixture;

TEST_F(Ports, GoByTypeLetterAndSystemType) {
    struct Case {
        char type;
        std::vector<std::int32_t> shape;
        // An entry of -1 means that the device has no port for that type.
        std::array<int, 5> ports;  // For types 20, 21, 30, 31 and 32.
    };
    for (const auto& [type, shape, expected] : std::vector<Case>{{'&', {}, {0, 0, 0, 1, 0}},
                                                                 {'$', {}, {0, 0, 0, 0, 1}},
                                                                 {'*', {}, {-1, -1, -1, -1, -1}},
                                                                 {'+', {}, {0, 1, -1, 0, 1}},
                                                                 {'y', {703}, {0, 1, 0, 0, 1}},
                                                                 {'y', {702}, {0, 0, 0, 0, 0}},
                                                                 {'w', {}, {-1, -1, -1, -1, -1}},
                                                                 {'w', {601}, {-1, -1, 0, -1, -1}},
                                                                 {'w', {602}, {0, 0, 0, 1, 0}}}) {
        const auto device =
            read(addDevice(type, shape, steelPipe(15).inSystem(network::kWaterSystem)));
        std::array ports{20, 21, 30, 31, 32};
        // Each entry holds a system type before the call and the port for it afterwards, in the
        // order of Case::ports.
        for (int& each : ports) {
            each = device->portForSystemType(each);
        }
        EXPECT_EQ(ports, expected) << type;
    }
}

TEST_F(Ports, OfAMixerTapFetchColdAndHotWater) {
    const network::RunKind cold = steelPipe(15).inSystem(network::kWaterSystem);
    const AcDbObjectId tap = addDevice(PartType::kWaterDevice, {ShapeCode::kMixerTap, 200}, cold);
    const AcDbObjectId hotPipe =
        network::run({37.5, 0, -900}, {37.5, 0, -300}, cold.ofType(SystemType::kHotWater));
    // The hot pipe is linked first but belongs to port 1, so the port has to be found by system
    // type and not by the order of linking.
    network::linkToDevice(tap, hotPipe);
    network::linkToDevice(tap, network::run({-37.5, 0, -900}, {-37.5, 0, -300}, cold));

    EXPECT_TRUE(network::redimension(tap));

    // The pipe stopped at a height of -300, and redimensioning brings it to the tap.
    EXPECT_THAT(hotPipe, RunsBetween({37.5, 0, -900}, portOf(tap, 1)));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Ports, ThatArePredefinedKeepTheirNeighbours) {
    const AcDbObjectId stub = addStub(PartType::kBranchStub, {{-1, 0, 0}, {0, 1, 0}, {1, 0, 0}});
    const AcDbObjectId east = network::run({100, 0, 0}, {900, 0, 0}, spiro(125));
    const AcDbObjectId west = network::run({-100, 0, 0}, {-900, 0, 0}, spiro(125));
    // East is linked before west, against the order of the ports.
    network::linkToDevice(stub, east);
    network::linkToDevice(stub, west);

    std::vector<int> indexes;
    for (const auto& port : read(stub)->variables().getRecords<PortRecord>(Var::kPredefinedPorts)) {
        indexes.push_back(int{port.connected});
    }
    // The indexes follow the ports all the same: west, on the first port, has 0 and east has 1.
    // The free port to the north has -1.
    EXPECT_THAT(indexes, ElementsAre(0, -1, 1));
    EXPECT_THAT(neighboursByPort(*read(stub)), ElementsAre(west, AcDbObjectId(), east));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    // There are three ports, so 3 is the first index out of range.
    EXPECT_THROW(read(stub)->getPort(3), BoundsError);

    // Removing west frees its port without moving east to another one. A second removal finds
    // nothing and says so.
    EXPECT_TRUE(write(stub)->removeConnection(west));
    EXPECT_FALSE(write(stub)->removeConnection(west));
    EXPECT_THAT(neighboursByPort(*read(stub)), ElementsAre(AcDbObjectId(), AcDbObjectId(), east));
}

TEST_F(Ports, ThatArePredefinedTurnWithTheirReductionsEveryTime) {
    const AcDbObjectId stub = addStub(PartType::kSupplyAirDevice, {{-1, 0, 0}});
    PortArray ports;
    read(stub)->getConnectionInfos(ports);
    ports[0].hasReduction = 1;
    ports[0].reductionOffset = AcGeVector3d(-50, 0, 0);
    // The records are read, changed and given back as a whole, which is how a reduction gets onto
    // a predefined port. The port of the stub is now 100 + 50 = 150 from the origin.
    write(stub)->rebuildConnections(ports);

    // Two turns of 45 rather than one of 90, so that the second has to start from what the first
    // one stored. Together they take (-150, 0, 0) to (0, -150, 0).
    run("ROTATE Last \"\" 0,0 45");
    run("ROTATE Last \"\" 0,0 45");
    EXPECT_THAT(portOf(stub), IsAt(0, -150, 0));

    run("MIRROR Last \"\" 0,0 1000,0 Yes");
    read(stub)->getConnectionInfos(ports);
    EXPECT_THAT(portOf(stub), IsAt(0, 150, 0));
    // Offset and direction have to be mirrored along with the place, or the reduction would point
    // back into the device.
    EXPECT_THAT(ports[0].reductionOffset, IsAt(0, 50, 0));
    EXPECT_THAT(ports[0].direction, IsAt(0, 1, 0));
}

// For grilles, which sit on the wall of a duct instead of at its end and have to follow that wall.
class Grille : public DeviceFixture {
protected:
    static void resize(AcDbObjectId duct, const network::RunKind& kind) {
        // Declared before the run and so destroyed after it, when the run is no longer held open
        // for writing.
        auto_FixGrilles scope;
        const auto run = openForWrite<ZIRNPathwaySegment>(duct);
        run->setDuctSize(kind.size);
        scope.add(run.get());
    }
};

TEST_F(Grille, AndLabelFollowTheirDuctToAnotherSize) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId grille = network::grille(duct, {500, 75, 100});
    const AcDbObjectId accessory = network::accessory(duct, {1000, 0, 0});

    resize(duct, spiro(400));

    // The grille goes from 125 to 200 from the axis in the direction it had: (75, 100) and (120,
    // 160) are both 0.6 and 0.8 of the radius.
    EXPECT_THAT(portOf(grille), IsAt(500, 120, 160));
    EXPECT_THAT(openForRead<ZIRNPart>(accessory)->shape(),
                ElementsAre(ShapeCode::kRoundLabel, 400));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());

    // Setting the same size again must not shift the grille by a rounding error.
    const auto once = network::filedParts();
    resize(duct, spiro(400));
    EXPECT_EQ(network::filedParts(), once);
}

TEST_F(Grille, KeepsItsPlaceOnTheWallThatItFaces) {
    struct Case {
        AcGeVector3d outwards;
        AcGePoint3d port;
        AcGePoint3d seated;
    };
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0}, network::rectangular(600, 300));
    // The duct reaches 300 to each side and 150 up and down. A grille facing sideways goes to the
    // side wall and keeps its height, cut to 150 if it was 400. One facing up goes to the top and
    // keeps its place across, cut to -300 if it was -900. The diagonal one goes to the bottom, 60
    // away, where the side wall is 210 away.
    for (const auto& [outwards, port, seated] :
         std::vector<Case>{{{0, -1, 0}, {500, -250, 40}, {500, -300, 40}},
                           {{0, -1, 0}, {500, -250, 400}, {500, -300, 150}},
                           {{0, 0, 1}, {500, 250, 40}, {500, 250, 150}},
                           {{0, 0, 1}, {500, -900, 40}, {500, -300, 150}},
                           {{0, 1, -1}, {500, 90, -90}, {500, 90, -150}},
                           {{0, 1, 0}, {500, 0, 0}, {500, 300, 0}}}) {
        const auto grille = write(network::grille(duct, AcGePoint3d::kOrigin + outwards));
        // Moves the grille off its wall, so that reseatGrille() has something to put right.
        grille->setPosition(port);
        reseatGrille(*grille);
        EXPECT_THAT(grille->getPort(0).point, IsAt(seated.x, seated.y, seated.z));
    }
}

TEST_F(Grille, IsReseatedWhenItGetsAnotherProduct) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    // Placed 600 from the axis, far outside a duct whose wall is at 125, so the change of product
    // shows whether the grille is seated anew.
    const AcDbObjectId grille = network::grille(duct, {500, 600, 0});
    write(grille)->setProductCode("ATD-R");

    EXPECT_EQ(write(grille)->setAttribute("ATT_PRODUCTID", u"ATD-R-100"), 0);

    EXPECT_THAT(portOf(grille), IsAt(500, 125, 0));
    EXPECT_THAT(duct, RunsBetween({0, 0, 0}, {2000, 0, 0}));
}

TEST_F(Grille, LeavesTheListOfItsDuctWhenDetached) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId kept = network::grille(duct, {500, 125, 0});
    const AcDbObjectId detached = network::grille(duct, {1000, 125, 0});
    const AcDbObjectId erased = network::grille(duct, {1500, 125, 0});
    {
        // The inner block ends the transaction before the duct's list is read.
        TransactionGuard transaction;
        transaction.start();
        detachSegmentDevice(detached);
        detachAndEraseSegmentDevice(erased);
    }
    AcDbObjectIdArray attached;
    openForRead<ZIRNPathwaySegment>(duct)->getAttachedDevices(attached);
    // Both grilles have left the list, but only one of them is erased. The detached one lives on
    // without a duct.
    EXPECT_EQ(attached, AcDbObjectIdArray{kept});
    EXPECT_FALSE(detached.isErased());
    EXPECT_TRUE(erased.isErased());
}

}  // namespace
