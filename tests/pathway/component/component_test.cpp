/*
 * Places valves and dampers, alone or in runs, and checks what follows from their shape: ports,
 * body, levels, texts and streams. The shape fixes two ports, so tests set it or link the runs
 * first and ask for the ports afterwards. link joins both sides, and which run belongs to which
 * port is settled from where the runs lie. Old streams are read into components outside the
 * drawing, and upgradeVersion then completes them from their neighbours.
 */
#include "tests/pathway/box/box_fixture.h"

#include "drawing/coordinates/view_transformation.h"
#include "parts/connection_info.h"
#include "parts/part_dwp.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "store/data_object.h"
#include "store/data_records.h"
#include "tests/support/draw_list.h"

namespace {

class Component : public BoxFixture {
protected:
    static auto read(AcDbObjectId id) { return openForRead<ZIRNPathwayComponent>(id); }
    static auto write(AcDbObjectId id) { return openForWrite<ZIRNPathwayComponent>(id); }

    static void link(AcDbObjectId component, AcDbObjectId run) {
        // The direction is the same for each run and not of unit length, so it cannot tell the
        // ports apart: a run at the -X end still gets port 0 once both are linked.
        write(component)->connectInDirection(run, {2, 0, 0});
        openForWrite<ZIRNPathwayObject>(run)->addConnection(component);
    }

    static void makeAngle(AcDbObjectId id) {
        write(id)->setShape(std::vector<std::int32_t>{ShapeCode::kRoundAngle, 0, 60});
    }
};

TEST_F(Component, PortsFollowFromItsShape) {
    const AcDbObjectId valve = network::valve({0, 0, 0});
    EXPECT_THAT(read(valve)->getPort(0).point, IsAt(-40, 0, 0));
    EXPECT_THAT(read(valve)->getPort(0).direction, IsAt(-1, 0, 0));
    EXPECT_THAT(read(valve)->getPort(1).point, IsAt(40, 0, 0));
    EXPECT_EQ(read(valve)->findNearestPort({0, 5, 0}), 1);

    const PartDwp record(valve, RecordMode::kGeometry);
    EXPECT_EQ(int{record.portCount}, 2);
    EXPECT_THAT(record.ports[0].offset, IsAt(-40, 0, 0));
    EXPECT_EQ(record.size, (SizeTriple{0, 21, 21}));

    makeAngle(valve);
    EXPECT_THAT(read(valve)->getPort(0).point, IsAt(60, 0, 0));
    EXPECT_THAT(read(valve)->getPort(1).point, IsAt(0, 0, 60));
    // On the angle a tie goes to the first port: (5, 0, 5) is equally far from both ends, and one
    // unit more in z is nearer to (0, 0, 60). On the straight valve above, the tie went to the
    // second.
    EXPECT_EQ(read(valve)->findNearestPort({5, 0, 5}), 0);
    EXPECT_EQ(read(valve)->findNearestPort({5, 0, 6}), 1);
}

TEST_F(Component, NamesItsNeighboursOnceItHasBoth) {
    const AcDbObjectId damper = network::damper({0, 0, 0});
    const AcDbObjectId ahead = network::run({100, 0, 0}, {1000, 0, 0}, network::spiro(200));
    const AcDbObjectId behind = network::run({-1000, 0, 0}, {-100, 0, 0}, network::spiro(200));
    PortArray ports;

    link(damper, ahead);
    read(damper)->getConnectionInfos(ports);
    // A single run is not assigned yet, although it meets the +X end. The second link settles both
    // ports, and ahead gets port 1 even though it came first.
    EXPECT_TRUE(ports[1].connectedId().isNull());
    EXPECT_TRUE(read(damper)->canAcceptConnection());

    link(damper, behind);
    read(damper)->getConnectionInfos(ports);
    EXPECT_EQ(ports[0].connectedId(), behind);
    EXPECT_EQ(ports[1].connectedId(), ahead);
    EXPECT_THAT(ports[1].offset, IsAt(100, 0, 0));
    EXPECT_FALSE(read(damper)->canAcceptConnection());
}

TEST_F(Component, MeetsBothPiecesOfTheRunThatItSitsIn) {
    const network::Line line = network::runWithValve({0, 0, 0}, {0, 2000, 0});
    network::runWithDamper({500, 0, 0}, {500, 0, 2000});

    // The valve is 80 long and sits at y = 1000, so each piece stops 40 from its centre.
    EXPECT_THAT(line.before, RunsBetween({0, 0, 0}, {0, 960, 0}));
    EXPECT_THAT(line.after, RunsBetween({0, 1040, 0}, {0, 2000, 0}));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Component, IsDrawnAsABodyUnderTheInsulationOfItsRun) {
    const AcDbObjectId damper = network::damper({0, 0, 0});
    EXPECT_THAT(bodyOf(*read(damper)).maxPoint(), IsAt(100, 100, 100));
    // Clearance widens the body across its axis, from 100 to 110, and leaves its length alone.
    EXPECT_THAT(bodyOf(*read(damper), 10).maxPoint(), IsAt(100, 110, 110));
    const ViewTransformationHelperDummy plan;
    EXPECT_EQ(read(damper)->getTopLevel({}, plan), 100);
    EXPECT_EQ(read(damper)->getCenterLevel({}, plan), 0);
    EXPECT_EQ(read(damper)->getBottomLevel({}, plan), -100);
    EXPECT_EQ(ConnectionInfoEx(damper, 0, nullptr).ductSize(), network::spiro(200).size);

    const AcDbObjectId duct =
        network::run({100, 0, 0}, {1000, 0, 0}, network::spiro(200).insulated());
    link(damper, duct);

    // The insulation of 50 comes from the linked run; the damper by itself has a radius of 100.
    EXPECT_THAT(bodyOf(*read(damper)).maxPoint(), IsAt(100, 150, 150));

    const auto lookOfInsulation = [](AcDbObjectId id) {
        const DrawList drawn = recordEntity(id);
        const auto edge = std::ranges::find_if(drawn, [](const DrawnPrimitive& line) {
            return line.points.front().y == 150 && line.points.back().y == 150;
        });
        return edge == drawn.end() ? std::tuple(AcDbObjectId(), 0, 0)
                                   : std::tuple(edge->traits.linetype, int{edge->traits.color},
                                                edge->traits.lineWeight);
    };
    // Needed beside the comparison below: with no edge at y = 150 in either drawing, both tuples
    // would be empty and equal.
    EXPECT_EQ(std::get<1>(lookOfInsulation(damper)), 8);
    EXPECT_EQ(lookOfInsulation(damper), lookOfInsulation(duct));
}

TEST_F(Component, AnswersItsPropertyTexts) {
    const AcDbObjectId valve = network::valve({0, 0, 1000});
    EXPECT_EQ(field(valve, "KV"), "0.0");
    EXPECT_EQ(field(valve, "A1"), "");

    write(valve)->setSizingFlow(0.05f);
    write(valve)->setPressureDrop(10000);
    write(valve)->setUserPressureDrop(12000);
    write(valve)->setPercentValue(2.5f);
    // 0.05 l/s is 0.18 m³/h and 10000 Pa is 0.1 bar, so KV is 0.18 / √0.1 = 0.57. It goes by
    // setPressureDrop, while Pd shows the user's 12000 as 12.
    EXPECT_EQ(field(valve, "KV"), "0.57");
    EXPECT_EQ(field(valve, "Q4"), "180");
    EXPECT_EQ(field(valve, "Pd"), "12");
    EXPECT_EQ(field(valve, "A1"), "2.5");
    // The setting is a float: 2.05f lies just under 2.05, rounds to 2.0 and loses its zero, while
    // the other two keep their decimal.
    for (const auto& [setting, text] : {std::pair{3.1f, "3.1"}, {2.05f, "2"}, {8.1f, "8.1"}}) {
        write(valve)->setPercentValue(setting);
        EXPECT_EQ(field(valve, "A1"), text);
    }
    EXPECT_EQ(field(valve, "DV"), "15");
    EXPECT_EQ(field(valve, "RV"), "15");
    EXPECT_EQ(field(valve, "VU"), "RV1");
    EXPECT_EQ(field(valve, "DD"), "Ø15");
    EXPECT_EQ(field(valve, "L1"), "80");

    const AcDbObjectId damper = network::damper({0, 0, 2500});
    EXPECT_EQ(field(damper, "HT"), "2600");
    EXPECT_EQ(field(damper, "H3"), "2.40");
    EXPECT_EQ(field(damper, "VU"), "");
    EXPECT_THAT(read(damper)->getProductName(), testing::EndsWith("D=200;L=200;"));
}

TEST_F(Component, OnlyAValveThatTurnsACornerCountsAsHavingAProductModel) {
    const AcDbObjectId valve = network::valve({0, 0, 0});
    const AcDbObjectId data = createDataRecord(u"valve");
    write(valve)->setProductDataRecordId(data);
    // secondPort holds the point and direction of connection 2. Connection 1 points to -X, so the
    // direction 1 0 0 goes straight on and 0 1 0 turns the corner.
    const auto hasModelWith = [&](const std::string& secondPort) {
        const std::string model =
            "korvex-model 1\nbox 0 0 0 80 40 40\nconnection 1 1 -40 0 0 -1 0 0 0 0 1 15 15 0\n"
            "connection 2 1 " +
            secondPort + " 0 0 1 15 15 0\n";
        // The write pointer is a temporary and is gone at the end of the statement, before the
        // valve is asked about the record.
        openForWrite<DataObject2>(data)->storeForWrite().set(Var::kProductData,
                                                             ByteBlock(model.begin(), model.end()));
        return read(valve)->hasProductCode();
    };

    EXPECT_FALSE(hasModelWith("40 0 0 1 0 0"));
    EXPECT_TRUE(hasModelWith("0 40 0 0 1 0"));
}

TEST_F(Component, MirrorTurnsItOverUnlessItIsAnAngleAndScaleLeavesIt) {
    const AcDbObjectId straight = network::valve({500, 0, 0});
    const AcDbObjectId angle = network::valve({500, 500, 0});
    makeAngle(angle);
    // An angle moves only between two runs, which the mirror must not turn.
    const AcDbObjectId level = network::run({560, 500, 0}, {1500, 500, 0}, network::steelPipe(15));
    const AcDbObjectId riser =
        network::run({500, 500, 60}, {500, 500, 900}, network::steelPipe(15));
    link(angle, level);
    link(angle, riser);

    // Yes makes the command mirror the parts themselves, so the same ids can be read afterwards.
    run("MIRROR" + selectionOf({straight}) + "0,0 0,1 Yes");
    run("MIRROR" + selectionOf({angle, level, riser}) + "0,0 1,0 Yes");
    run("SCALE" + selectionOf({straight}) + "0,0 2");

    // The mirror gives -500; doubling about the origin would have made it -1000.
    EXPECT_THAT(read(straight)->position(), IsAt(-500, 0, 0));
    EXPECT_THAT(read(straight)->getXDirection(), IsAt(-1, 0, 0));
    EXPECT_THAT(read(straight)->direction(), IsAt(0, 0, -1));
    EXPECT_THAT(read(angle)->position(), IsAt(500, -500, 0));
    EXPECT_THAT(read(angle)->direction(), IsAt(0, 0, 1));
    // The body reaches 10.5, half of the pipe's 21, beyond the axis at y = -500.
    EXPECT_THAT(bodyOf(*read(angle)).maxPoint(), IsAt(560, -489.5, 60));
}

TEST_F(Component, ComesBackFromBothLayoutsAndFromAStore) {
    const AcDbObjectId valve = network::valve({1, 2, 3});
    write(valve)->setXDirection(AcGeVector3d(1, 3, 0).normal());
    write(valve)->setPercentValue(4);
    expectBothLayoutsReadBack<ZIRNPathwayComponent>(valve);

    QVar2 store;
    read(valve)->writeVariables(store);
    const ZIRNPathwayComponent copy(store);
    const AcGePoint3d port = read(valve)->getPort(1).point;
    EXPECT_THAT(copy.getPort(1).point, IsAt(port.x, port.y, port.z));
    EXPECT_EQ(copy.getDuctSize(), read(valve)->getDuctSize());
    EXPECT_EQ(copy.settingValue(), 4);
}

TEST_F(Component, OldestReductionsAreMadeAnewFromTheNeighboursOrDropped) {
    const AcDbObjectId duct = network::run({-1000, 0, 0}, {-150, 0, 0}, network::spiro(200));
    // Fills a component passed by reference, since ASSERT_EQ can stand only in a function that
    // returns void.
    const auto converted = [&](ZIRNPathwayComponent& component, int port) {
        Stream old = oldPathwayFields(9841, 'M', {duct});
        // One reduction follows the size, as three 16-bit numbers with the port in the middle. The
        // single neighbour belongs to port 0, so a reduction at port 1 is dropped on reading.
        old.f32(3).xyz(2, 0, 0).i16(0).i16(100).i16(100).i32(1).i16(7).i16(port).i16(9);
        ASSERT_EQ(readStream(old, component), Acad::eOk);
        EXPECT_EQ(int{PartDwp(component, RecordMode::kGeometry).reductionCount}, port == 0);
        component.upgradeVersion();
    };

    ZIRNPathwayComponent fitted;
    converted(fitted, 0);
    // With true the port is taken inside the reduction, at the component's own end. Without it the
    // reduction of 50 is added, and the port meets the duct at -150.
    EXPECT_THAT(fitted.getPort(0, true).point, IsAt(-100, 0, 0));
    EXPECT_THAT(fitted.getPort(0).point, IsAt(-150, 0, 0));
    fitted.transformBy(AcGeMatrix3d::rotation(std::numbers::pi / 2, AcGeVector3d::kZAxis));
    EXPECT_THAT(fitted.getPort(0).point, IsAt(0, -150, 0));
    fitted.removeConnection(duct);
    EXPECT_TRUE(fitted.getPortReductions().empty());

    ZIRNPathwayComponent orphaned;
    converted(orphaned, 1);
    EXPECT_TRUE(orphaned.getPortReductions().empty());
}

TEST_F(Component, CutStreamsAndImpossibleCountsFailTheReader) {
    const Stream fields = Stream().f32(3).xyz(1, 0, 0).i16(0).i16(100).i16(100);
    // The first stream ends one byte after the size, the second has a negative count, and the
    // third announces two reductions of 6 bytes and holds one.
    for (const Stream& damaged : {oldPathwayFields(20054, 'M').then(fields).u8(0),
                                  oldPathwayFields(9841, 'M').then(fields).i32(-1),
                                  oldPathwayFields(9841, 'M').then(fields).i32(2).zeros(6)}) {
        ZIRNPathwayComponent component;
        EXPECT_NE(readStream(damaged, component), Acad::eOk);
    }
}

}  // namespace
