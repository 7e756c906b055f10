/*
 * Builds a box in a drawing, links runs to its walls and checks how fitting, editing, records and
 * streams leave both sides. Many tests link runs that end short of the wall; redimension then
 * moves those ends onto it where they fit, and until it is called they stay where they were given.
 * expectPortsOnTheirRuns is the shared check: it holds the box's ports, its record and the start
 * points of the runs against one another. Tests of older streams put the fields together by hand,
 * in the order the reader takes them.
 */
#include "tests/pathway/box/box_fixture.h"

#include "drawing/coordinates/view_transformation.h"
#include "parts/connection_info.h"
#include "parts/part_dwp.h"
#include "parts/part_pick.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "store/product_error.h"

namespace {

class Box : public BoxFixture {
protected:
    static auto readBox(AcDbObjectId id) { return openForRead<ZIRNPathwayBox>(id); }
    static auto writeBox(AcDbObjectId id) { return openForWrite<ZIRNPathwayBox>(id); }

    // With length 600, width 400 and height 300 the walls lie 300, 200 and 150 from the centre;
    // the coordinates expected below follow from these.
    static AcDbObjectId addBox(const AcGePoint3d& centre = {}) {
        return network::box(centre, 600, 400, 300);
    }

    /// Not yet fitted.
    static AcDbObjectId addRun(AcDbObjectId box, const AcGePoint3d& from, const AcGePoint3d& to,
                               const network::RunKind& kind = network::rectangular(200, 100)) {
        const AcDbObjectId run = network::run(from, to, kind);
        network::linkToBox(box, run);
        return run;
    }

    /// Towards +X, +Y and -X, fitted.
    std::array<AcDbObjectId, 3> addThreeRuns(AcDbObjectId box) {
        // Each run starts 50 outside its wall, 350 against 300 and 250 against 200, so fitting has
        // a gap to close. The order gives the port indexes: 0 for +X, 1 for +Y and 2 for -X.
        const std::array runs{addRun(box, {350, 0, 0}, {1350, 0, 0}),
                              addRun(box, {0, 250, 0}, {0, 1250, 0}),
                              addRun(box, {-350, 0, 0}, {-1350, 0, 0})};
        EXPECT_TRUE(writeBox(box)->redimension());
        return runs;
    }

    static AcGePoint3d startOf(AcDbObjectId run) {
        return openForRead<ZIRNPathwaySegment>(run)->startPoint();
    }

    static void expectPortsOnTheirRuns(AcDbObjectId box, int count) {
        PortArray ports;
        ASSERT_EQ(readBox(box)->getConnectionInfos(ports), count);
        const PartDwp record(box, RecordMode::kGeometry);
        for (int index = 0; index < count; ++index) {
            const AcGePoint3d port = readBox(box)->position() + ports[index].offset.get();
            EXPECT_THAT(startOf(ports[index].connectedId()), IsAt(port.x, port.y, port.z));
            // Port i has to name neighbour i; a removal or rebuild that shifted one list and not
            // the other would show up here.
            EXPECT_EQ(int{record.ports[index].connectionIndex}, index);
        }
    }

    static constexpr SizeTriple kSmallDuct{SizeShape::kRectangular, 200, 100};
};

TEST_F(Box, FitsTheRunsThatItCanAndLeavesTheOthers) {
    const AcDbObjectId box = addBox();
    const AcDbObjectId small = addRun(box, {350, 0, 0}, {1350, 0, 0});
    // A duct 600 wide cannot pass a wall 400 wide, while the 200 by 100 duct on the opposite side
    // can.
    const AcDbObjectId wide =
        addRun(box, {-350, 0, 0}, {-1350, 0, 0}, network::rectangular(600, 300));

    // False tells that some run was left out, yet the others are still fitted: the small one goes
    // from 350 to 300.5, half a unit outside the wall at 300.
    EXPECT_FALSE(writeBox(box)->redimension());

    EXPECT_THAT(startOf(small), IsAt(300.5, 0, 0));
    EXPECT_THAT(startOf(wide), IsAt(-350, 0, 0));
    EXPECT_FALSE(readBox(box)->portsFitBox());
    const Port port = readBox(box)->getPort(0);
    EXPECT_THAT(port.direction, IsAt(1, 0, 0));
    EXPECT_THAT(port.normal, IsAt(0, 0, 1));
    EXPECT_EQ(port.size, kSmallDuct);
    expectPortsOnTheirRuns(box, 2);

    // Equipment goes by the axis alone, and takes no third run.
    writeBox(box)->setPartType(PartType::kPipeEquipment);
    EXPECT_TRUE(writeBox(box)->redimension());
    EXPECT_THAT(startOf(wide), IsAt(-300.5, 0, 0));
    EXPECT_FALSE(readBox(box)->canAcceptConnection());
}

// The box cannot move such a run, so the port goes to where the run ends. The first starts at 300,
// on the wall, and redimension succeeds. The second starts at 250, 50 away from the wall at 200,
// and the result turns false although both ports are in place.
TEST_F(Box, RunOnALockedLayerGivesItsPortAndMustEndOnTheWall) {
    const AcDbObjectId box = addBox();
    const auto addLockedRun = [&](const AcGePoint3d& from, const AcGePoint3d& to) {
        const std::string handle = addRun(box, from, to).handle().ascii();
        run("CHPROP Handle " + handle + " \"\" LAyer Kept \"\"");
    };
    run("LAYER New Kept LOck Kept \"\"");

    addLockedRun({300, 0, 0}, {1300, 0, 0});
    EXPECT_TRUE(writeBox(box)->redimension());
    addLockedRun({0, 250, 0}, {0, 1250, 0});
    EXPECT_FALSE(writeBox(box)->redimension());

    expectPortsOnTheirRuns(box, 2);
}

TEST_F(Box, RunThatReachesThroughEndsOnTheWallThatFacesIt) {
    const AcDbObjectId box = addBox();
    // The start lies beyond the far wall, so the run crosses the whole box. It is drawn forward to
    // the wall on the side of the run's other end, which leaves 3699.5 of the 5500.
    const AcDbObjectId run = addRun(box, {-1500, 0, 0}, {4000, 0, 0});
    EXPECT_TRUE(writeBox(box)->redimension());
    EXPECT_THAT(startOf(run), IsAt(300.5, 0, 0));
}

TEST_F(Box, SecondPassChangesNoByte) {
    const AcDbObjectId box = addBox({10.1, 20.3, 0.7});
    // Uneven coordinates and a slanted run make rounding visible: if the second pass shifted an
    // end by the last bit, the filed bytes would differ.
    addRun(box, {400, 33.3, 1}, {1377.7, 101.9, 7});
    ASSERT_TRUE(writeBox(box)->redimension());
    const auto before = network::filedParts();

    writeBox(box)->redimension();

    EXPECT_EQ(network::filedParts(), before);
}

TEST_F(Box, WellTakesItsOutlineFromItsShape) {
    const AcDbObjectId well = addBox();
    writeBox(well)->setPartType(PartType::kSewerDevice);
    // The number after the code is the diameter and the next one the height, as the product name
    // shows; the last reaches the record as the size.
    writeBox(well)->setShape(std::vector<std::int32_t>{ShapeCode::kRoundWell, 200, 500, 110});
    EXPECT_EQ(field(well, "OE"), "Open end");
    EXPECT_EQ(readBox(well)->getProductName(), "D=200;H=500;");
    EXPECT_EQ(PartDwp(well, RecordMode::kGeneral).size, (SizeTriple{0, 110, 110}));
    EXPECT_FALSE(readBox(well)->isNearLine({150, 0, 1000}, 1, AcGeVector3d::kZAxis));

    const AcDbObjectId run = addRun(well, {350, 0, 0}, {1350, 0, 0});
    EXPECT_TRUE(writeBox(well)->redimension());

    // Half of the diameter 200, not the 300 of the former rectangle.
    EXPECT_NEAR(startOf(run).x, 100, 1);
    EXPECT_EQ(field(well, "OE"), "");
}

TEST_F(Box, PortsStayInStepWithTheList) {
    const AcDbObjectId box = addBox();
    const auto runs = addThreeRuns(box);

    EXPECT_FALSE(writeBox(box)->connectInDirection(runs[1], AcGeVector3d::kZAxis));
    expectPortsOnTheirRuns(box, 3);

    EXPECT_TRUE(writeBox(box)->removeConnection(runs[0]));
    EXPECT_FALSE(writeBox(box)->removeConnection(runs[0]));
    expectPortsOnTheirRuns(box, 2);
    EXPECT_THROW(readBox(box)->getPort(2), BoundsError);
}

// Ports without a neighbour go behind those with one, and each takes its direction and reduction
// flag along: the freed +X port moves from index 0 to 2, and +Y moves up to 0. Otherwise port i
// and neighbour i would no longer match. The next redimension drops the free port.
TEST_F(Box, RebuildingWithAFreePortKeepsNeighboursAndReductionsOnTheirPorts) {
    const AcDbObjectId box = addBox();
    const auto runs = addThreeRuns(box);
    PortArray ports;
    readBox(box)->getConnectionInfos(ports);
    ports[0].setConnectedId({});
    ports[0].hasReduction = 1;

    EXPECT_EQ(writeBox(box)->rebuildConnections(ports), 3);

    readBox(box)->getConnectionInfos(ports);
    EXPECT_EQ(ports[0].connectedId(), runs[1]);
    EXPECT_THAT(ports[0].direction, IsAt(0, 1, 0));
    EXPECT_TRUE(ports[2].connectedId().isNull());
    EXPECT_THAT(ports[2].direction, IsAt(1, 0, 0));
    EXPECT_TRUE(ports[2].hasReduction);

    writeBox(box)->redimension();
    expectPortsOnTheirRuns(box, 2);
}

// The record has room for fewer ports than a box can have. The ten beyond it must survive when the
// record is applied, so the box may not take the record's count as its own.
TEST_F(Box, RecordHoldsNoMoreThanFiftyPortsAndApplyingItLosesNone) {
    const AcDbObjectId box = addBox();
    for (int run = 0; run < 60; ++run) {
        addRun(box, {350, 0, 0}, {1350, 0, 0});
    }
    const PartDwp record(box, RecordMode::kGeometry);
    EXPECT_EQ(int{record.portCount}, 50);
    EXPECT_EQ(record.dimensions[0], 600);

    writeBox(box)->applyPartRecord(record, RecordMode::kGeometry);
    EXPECT_EQ(readBox(box)->getPortCount(), 60);
}

TEST_F(Box, ARecordGivesItsDimensionsAndKeepsThePorts) {
    const AcDbObjectId box = addBox();
    addThreeRuns(box);
    PartDwp record(box, RecordMode::kProperties);
    record.dimensions.set(2, 500);

    writeBox(box)->applyPartRecord(record, RecordMode::kProperties);

    EXPECT_EQ(field(box, "DD"), "600x400x500");
    expectPortsOnTheirRuns(box, 3);
}

TEST_F(Box, FaceGripKeepsTheOppositeFace) {
    const AcDbObjectId box = addBox();

    // The left face is pulled past the right one at 300. The length stops at 50 instead of turning
    // negative, and the right face stays: 275 + 25 = 300.
    run("GRIP_STRETCH Last \"\" -300,0,0 400,0,0");
    EXPECT_EQ(readBox(box)->getBoxFrame().length, 50);
    EXPECT_THAT(readBox(box)->position(), IsAt(275, 0, 0));

    // The grip is at the new centre x of 275. The move counts across the face alone: y from 200 to
    // 300 gives width 500, the face at -200 stays, and the 25 in x is dropped.
    run("GRIP_STRETCH Last \"\" 275,200,0 300,300,0");
    EXPECT_EQ(readBox(box)->getBoxFrame().width, 500);
    EXPECT_THAT(readBox(box)->position(), IsAt(275, 50, 0));

    writeBox(box)->moveGripPointsAt(AcDbVoidPtrArray{nullptr}, {0, 0, 10}, 0);
    EXPECT_THAT(readBox(box)->position(), IsAt(275, 50, 10));
}

TEST_F(Box, TurnsWithItsPorts) {
    const AcDbObjectId box = addBox();
    addThreeRuns(box);

    // A quarter turn about Y takes +X to -Z and +Z to +X, so the port of the X wall ends up below
    // the centre with its normal along X.
    writeBox(box)->transformBy(AcGeMatrix3d::rotation(std::numbers::pi / 2, AcGeVector3d::kYAxis));

    const Port port = readBox(box)->getPort(0);
    EXPECT_THAT(port.point, IsAt(0, 0, -300.5));
    EXPECT_THAT(port.normal, IsAt(1, 0, 0));
    EXPECT_TRUE(readBox(box)->portsFitBox());
}

TEST_F(Box, IsDrawnPickedAndDescribedAsItsBody) {
    const AcDbObjectId id = addBox({0, 0, 2500});
    const auto box = readBox(id);
    // The clearance of 10 is added at both ends of each axis: 300 becomes 310, and the heights
    // 2350 and 2650 become 2340 and 2660.
    const AcDbExtents body = bodyOf(*box, 10);
    EXPECT_THAT(body.minPoint(), IsAt(-310, -210, 2340));
    EXPECT_THAT(body.maxPoint(), IsAt(310, 210, 2660));
    EXPECT_EQ(box->getTopLevel({}, ViewTransformationHelperDummy()), 2650);
    EXPECT_EQ(box->getBottomLevel({}, ViewTransformationHelperDummy()), 2350);

    AcGePoint3d point(290, 0, 0);
    PartPick pick;
    EXPECT_TRUE(box->isEditable(point, 1, AcGeVector3d::kZAxis, pick, false, false));
    EXPECT_THAT(point, IsAt(290, 0, 2650));
    EXPECT_FALSE(box->isNearLine({302, 0, 0}, 1, AcGeVector3d::kZAxis));
    ConnectionInfoEx info;
    EXPECT_TRUE(box->getConnectionInfo({290, 0, 0}, AcGeVector3d::kZAxis, info));
    EXPECT_THAT(info.position(), IsAt(290, 0, 2650));

    EXPECT_EQ(field(id, "DD"), "600x400x300");
    EXPECT_EQ(field(id, "L1"), "600");
    EXPECT_EQ(field(id, "L2", {.scale = 0.001, .precision = 1}), "0.4");
    EXPECT_EQ(field(id, "L3"), "300");
    EXPECT_EQ(field(id, "HB"), "2350");
    EXPECT_EQ(field(id, "H1"), "2.65");
    EXPECT_EQ(field(id, "PW"), "");
}

// Streams.

TEST_F(Box, ComesBackFromBothLayouts) {
    const AcDbObjectId box = addBox();
    addThreeRuns(box);
    expectBothLayoutsReadBack<ZIRNPathwayBox>(box);

    // Object ids do not outlive the session; the handle does, and leads to the box in the reopened
    // drawing.
    const AcDbHandle handle = box.handle();
    saveAndRestart();
    expectPortsOnTheirRuns(idOf(handle), 3);
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Box, WrittenOutWithSomeOfItsRunsKeepsEachPortOnItsRun) {
    const AcDbObjectId box = addBox();
    const auto runs = addThreeRuns(box);
    const std::string file = "C:\\p\\part.dwg";

    // The run towards +X is not selected, so the written box has to drop port 0 and renumber the
    // other two.
    run("WBLOCK " + file + " \"\" 0,0" + selectionOf({box, runs[1], runs[2]}) + "No");
    restartAndOpen(file);

    expectPortsOnTheirRuns(network::partsOfClass(ZIRNPathwayBox::desc()).at(0), 2);
}

TEST_F(Box, ReadsPortsOfOlderVersions) {
    const Stream frame = Stream().xyz(1, 0, 0).f64(600).f64(400).f64(300);
    const Stream oldestPort = Stream().i32(1).xyz(0, 200, 0);
    const Stream port =
        Stream().i16(1).xyz(0, 200, 0).xyz(0, 1, 0).f32(0).i16(0).i16(125).i16(125).i16(50);
    // The two oldest layouts hold just a point for a port, and the direction is found from the
    // wall it lies on: y = 200 is half of the width 400, hence +Y. From 20053 on, direction and
    // size are in the stream, and 20054 adds one 16-bit field to the port. Of the four, 9840 alone
    // comes out with the current version number.
    const struct {
        int version;
        Stream fields;
        int versionAfter;
        int diameter;
    } cases[] = {{9840, Stream(oldestPort).then(frame).zeros(16), 20085, 0},
                 {9841, Stream(oldestPort).then(frame), 9841, 0},
                 {20053, Stream(port).then(frame), 20053, 125},
                 {20054, Stream(port).i16(0).then(frame), 20054, 125}};

    for (const auto& [version, fields, versionAfter, diameter] : cases) {
        SCOPED_TRACE(version);
        ZIRNPathwayBox box;
        ASSERT_EQ(readStream(oldPathwayFields(version, 'B').then(fields), box), Acad::eOk);
        EXPECT_EQ(box.formatVersion(), versionAfter);
        EXPECT_EQ(box.getBoxFrame().height, 300);
        EXPECT_THAT(box.getPort(0).direction, IsAt(0, 1, 0));
        EXPECT_EQ(int{box.getPort(0).size.first}, diameter);
    }
}

TEST_F(Box, ConversionTakesPortsFromTheRunsAndKeepsThoseOfOtherNeighbours) {
    const AcDbObjectId other = addBox({-1000, 0, 0});
    const AcDbObjectId duct =
        network::run({300, 0, 0}, {1300, 0, 0}, network::rectangular(200, 100));
    ZIRNPathwayBox box;
    Stream old = oldPathwayFields(9841, 'B', {other, duct});
    old.i32(2).xyz(-300, 0, 0).xyz(300, 10, 0).xyz(1, 0, 0).f64(600).f64(400).f64(300);
    ASSERT_EQ(readStream(old, box), Acad::eOk);
    EXPECT_EQ(PartDwp(box, RecordMode::kGeometry).ports[1].size, kSmallDuct);

    box.upgradeVersion();

    // This neighbour is a box and not a run, so the stored point stands. Port 1 is taken from the
    // duct's start instead, which drops the stored offset of 10 in y.
    EXPECT_THAT(box.getPort(0).point, IsAt(-300, 0, 0));
    EXPECT_THAT(box.getPort(1).point, IsAt(300, 0, 0));
    EXPECT_THAT(box.getPort(1).direction, IsAt(1, 0, 0));
    EXPECT_THAT(box.getPort(1).normal, IsAt(0, 0, 1));
    EXPECT_EQ(box.getPort(1).size, kSmallDuct);
}

TEST_F(Box, CutInsideItsPortsOpensAsAProxyAndIsSavedUnchanged) {
    // Two ports are announced, but the bytes end after the point of the first, so the reader fails
    // and the object stays a proxy.
    const Stream cut = oldPathwayFields(20054, 'B').i16(2).xyz(300, 0, 0);
    const AcDbHandle handle = appendStoredEntity(drawing(), "ZIRNPathwayBox", cut).handle();
    saveAndRestart();
    EXPECT_FALSE(AcDbObjectPointer<ZIRNPathwayBox>(idOf(handle)));

    run("QSAVE");

    EXPECT_EQ(StoredDrawing(kDrawing)[handle].stream(), bytesFiledBy(drawing(), cut));
}

}  // namespace
