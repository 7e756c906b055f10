// One connector by itself: its ports, streams, records, texts and pictures.

#include <numbers>

#include "drawing/coordinates/view_transformation.h"
#include "parts/connection_info.h"
#include "parts/part_dwp.h"
#include "parts/part_pick.h"
#include "parts/symbol_settings.h"
#include "parts/volume_totals.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "platform/records/fitting_records.h"
#include "store/product_error.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/property_text.h"
#include "tests/support/product/stream.h"

namespace {

using network::spiro;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

constexpr SizeTriple kRound{SizeShape::kRound, 200, 200};
constexpr SizeTriple kRectangle{SizeShape::kRectangular, 400, 200};
// Looks straight down, so picks go by x and y: a point at z = 0 finds a bend at 2500.
constexpr AcGeVector3d kDown(0, 0, -1);

auto read(AcDbObjectId id) {
    return openForRead<ZIRNPathwayConnector>(id);
}

auto write(AcDbObjectId id) {
    return openForWrite<ZIRNPathwayConnector>(id);
}

// Gives the ids in port order, with a null id for a free port, so that a place in the result is a
// port index.
std::vector<AcDbObjectId> neighboursByPort(const ZIRNPathwayConnector& fitting) {
    PortArray ports;
    fitting.getConnectionInfos(ports);
    std::vector<AcDbObjectId> ids;
    for (const PortRecord& port : ports) {
        ids.push_back(port.connectedId());
    }
    return ids;
}

std::vector<int> reducedPorts(const ZIRNPathwayConnector& fitting) {
    std::vector<int> ports;
    for (const PortReduction& reduction : fitting.getPortReductions()) {
        ports.push_back(reduction.portIndex);
    }
    return ports;
}

class Connector : public ProductFixture {
protected:
    // Each call appends another run at the same place, so the ids differ while the geometry does
    // not.
    static AcDbObjectId anyRun() { return network::run({0, 0, 0}, {1000, 0, 0}); }

    /// Of duct 250 round the corner at (1000, 0, 2500).
    static AcDbObjectId bend(const network::RunKind& kind = spiro(250)) {
        return network::route({{0, 0, 2500}, {1000, 0, 2500}, {1000, 1000, 2500}}, kind).joints[0];
    }

    /// At the origin, with free ports 200 at 100 along -X, X and Y.
    static AcDbObjectId lockedTee() {
        const AcDbObjectId id = network::connector({}, anyRun(), PartType::kTee);
        PortArray ports;
        for (const AcGeVector3d& out : {AcGeVector3d(-1, 0, 0), {1, 0, 0}, {0, 1, 0}}) {
            ports.append(portRecordOf({AcGePoint3d() + out * 100, out, {0, 0, 1}, kRound}, {}));
        }
        write(id)->rebuildConnections(ports);
        // Keeps it a tee while its ports are free; without the lock the type follows the
        // neighbours.
        write(id)->setTypeLocked(true);
        return id;
    }
};

// Ports and neighbours.

TEST_F(Connector, ItsTypeFollowsTheDirectionsOfItsNeighbours) {
    // With √3 the second and third directions lie 120 degrees from the first: (-1, √3) has length
    // 2 and cosine -1/2. Directions need not be unit vectors.
    const double rise = std::numbers::sqrt3;
    // Three directions make a Y when spread evenly and a T when at right angles, with or without a
    // straight pair among them. Beyond three, these cases are told apart by the count.
    const std::pair<std::vector<AcGeVector3d>, char> cases[] = {
        {{{1, 0, 0}}, '_'},
        {{{1, 0, 0}, {0, 1, 0}}, 'E'},
        {{{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}}, 'T'},
        {{{1, 0, 0}, {-1, rise, 0}, {-1, -rise, 0}}, 'Y'},
        {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, 'T'},
        {{{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}}, 'X'},
        {{{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, 'K'}};
    for (const auto& [directions, type] : cases) {
        ZIRNPathwayConnector fitting;
        for (const AcGeVector3d& direction : directions) {
            EXPECT_TRUE(fitting.connectAtPoint(anyRun(), direction));
        }
        EXPECT_EQ(fitting.partType(), type);
    }
}

TEST_F(Connector, ARefusedNeighbourChangesNothing) {
    const auto fitting = write(bend());
    // Sets a value besides the ports, so that the byte comparison also notices a refusal that
    // resets it.
    fitting->setBendRdCoefficient(2);
    const std::string before = filedFields(*fitting);

    EXPECT_FALSE(fitting->connectAtPoint(fitting->connections()[0], {0, 0, 1}));
    // Refused because the run is a neighbour already, even though another direction and size are
    // given.
    EXPECT_FALSE(fitting->connectInDirection(fitting->connections()[1], {}, {0, 0, 1}, kRound));
    EXPECT_FALSE(fitting->removeConnection(anyRun()));

    EXPECT_EQ(filedFields(*fitting), before);
}

TEST_F(Connector, AReductionStaysWithItsNeighbourWhenPortsChangePlacesOrGo) {
    const AcDbObjectId narrow = network::run({0, 0, 0}, {0, 1000, 0}, spiro(160));
    const AcDbObjectId east = anyRun();
    const AcDbObjectId west = anyRun();
    const auto fitting = write(network::joint({}, {narrow, east}));
    ASSERT_THAT(reducedPorts(*fitting), ElementsAre(0));

    // The new run makes a straight pair with east. The pair takes ports 0 and 1 and the branch
    // goes to 2, and its reduction has to be renumbered with it, from 0 to 2.
    fitting->connectAtPoint(west, {-1, 0, 0});
    EXPECT_THAT(neighboursByPort(*fitting), ElementsAre(east, west, narrow));
    EXPECT_THAT(reducedPorts(*fitting), ElementsAre(2));

    fitting->removeConnection(east);
    EXPECT_THAT(neighboursByPort(*fitting), ElementsAre(west, narrow));
    EXPECT_THAT(reducedPorts(*fitting), ElementsAre(1));
    EXPECT_THROW(fitting->getPort(2), BoundsError);
}

TEST_F(Connector, ATypeLockedOneFillsAndFreesItsPortsAndOnlyAddsReductions) {
    const AcDbObjectId tee = lockedTee();
    // The port is at 100, and a run of 160 on a port of 200 needs a reduction of 50, so
    // redimension moves this start from 120 to 150. The run of 200 needs none and goes from 130
    // back to 100.
    const AcDbObjectId north = network::run({0, 120, 0}, {0, 1000, 0}, spiro(160));
    const AcDbObjectId east = network::run({130, 0, 0}, {1000, 0, 0}, spiro(200));
    network::link(tee, north);
    network::link(tee, east);

    network::redimension(tee);

    EXPECT_THAT(neighboursByPort(*read(tee)), ElementsAre(AcDbObjectId(), east, north));
    EXPECT_THAT(north, RunsBetween({0, 150, 0}, {0, 1000, 0}));
    EXPECT_THAT(east, RunsBetween({100, 0, 0}, {1000, 0, 0}));
    EXPECT_EQ(read(tee)->portReach(2), 150);
    ConnectionInfoEx info;
    ASSERT_TRUE(read(tee)->getConnectionInfo({90, 0, 0}, kDown, info));
    EXPECT_THAT(info.position(), IsAt(-100, 0, 0)) << "the only free port";

    // The port stays behind as a free one, and the fitting remains a tee, since the lock holds.
    network::unlink(tee, east);
    EXPECT_THAT(neighboursByPort(*read(tee)), ElementsAre(AcDbObjectId(), AcDbObjectId(), north));
    EXPECT_EQ(network::typeOf(tee), PartType::kTee);
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Connector, ALabelLeavesItsRunWholeAndTakesTheProductOfItsSize) {
    ASSERT_TRUE(Catalogue::current().change([](CatalogueContent& content) {
        content.productClasses.push_back({9, "LBL", "Labels", {{"LB1", "SLEEVE"}}});
        content.families.push_back(
            {"LBL",
             "SLEEVE",
             "Sleeve",
             0,
             "",
             {{"SLEEVE-250", "Sleeve 250", spiro(250).size, {130, 0, 100}},
              {"SLEEVE-400", "Sleeve 400", spiro(400).size, {130, 0, 150}}}});
    }));
    const AcDbObjectId duct = anyRun();
    // The label sits on the run without cutting it. Both sides are joined by hand below: the label
    // names the duct as its neighbour, and the duct lists the label among its attached connectors.
    const AcDbObjectId label = network::connector({400, 0, 0}, duct);
    write(label)->connectAtPoint(duct, {1, 0, 0});
    write(label)->setPartType(PartType::kLabel);
    write(label)->setProductCode("SLEEVE");
    write(label)->setSerieId(u"LB1");
    openForWrite<ZIRNPathwayObject>(duct)->addAttachedConnector(label);
    network::redimension(label);
    openForWrite<ZIRNPathwayObject>(duct)->setDuctSize(spiro(400).size);

    write(label)->refitOnSegment();

    EXPECT_THAT(duct, RunsBetween({0, 0, 0}, {1000, 0, 0}));
    EXPECT_THAT(read(label)->position(), IsAt(400, 0, 0));
    // The product code stays, as it names the family. The duct's new size picks another member,
    // SLEEVE-400, and that member's shape replaces the former one.
    EXPECT_EQ(read(label)->getDuctSize(), spiro(400).size);
    EXPECT_EQ(read(label)->getProductCode(), "SLEEVE");
    EXPECT_EQ(read(label)->productKey(), "SLEEVE-400");
    EXPECT_THAT(read(label)->shape(), ElementsAre(130, 0, 150));
}

// Streams.

/// What part and pathway object file of a fitting at the origin, before its own fields.
Stream baseOf(int version, char type, const std::vector<AcDbObjectId>& neighbours = {}) {
    AcDbMemoryFiler entity;
    writeDefaultEntityFields(entity);
    Stream stream;
    // The fields stand in the order the reader takes them, so a wrong width would shift all that
    // follows. The version sets the layout: some stretches of zeros are longer from 9911 on, and
    // 20054 adds two pointers and changes the fields before the neighbours.
    stream.raw(entity.bytes()).i16(version).i8(type).u8(0).xyz(0, 0, 0).xyz(0, 0, 1);
    stream.text16("SPIRO").zeros(version >= 9911 ? 6 : 2).i16(0).zeros(6).i8(0);
    stream.zeros(version >= 9911 ? 6 : 4);
    if (version >= 20054) {
        stream.hardPointer().hardPointer();
    }
    stream.zeros(3 + 12).zeros(version >= 9911 ? 2 : 0).i16(1).zeros(2);
    stream.i16(7).hardPointer().i16(7).hardPointer().zeros(6 * 4 + 2 + 4).i8(0);
    if (version >= 20054) {
        stream.i8(0).i8(0).zeros(6).i32(0).i32(0).u8(0);
    } else if (version >= 9911) {
        stream.i16(0).u8(0);
    }
    // The count is a single byte, and a null id still takes up an entry in the list.
    stream.i8(static_cast<int>(neighbours.size()));
    for (const AcDbObjectId id : neighbours) {
        stream.softPointer(id);
    }
    return stream;
}

Stream sizeOf(SizeTriple size) {
    return Stream().i16(size.shape).i16(size.first).i16(size.second);
}

/// 100 from the position, without a connection index.
Stream portTowards(double x, double y, SizeTriple size = kRound) {
    return Stream().xyz(100 * x, 100 * y, 0).xyz(x, y, 0).f32(0).then(sizeOf(size)).i16(0);
}

/// The own fields of a tee since 20054, with these connection indexes.
Stream teeFields(int first = 0, int second = 1, int third = 2) {
    Stream stream = Stream().i16(902).i16(3);
    stream.then(portTowards(-1, 0)).i16(first).then(portTowards(1, 0)).i16(second);
    return stream.then(portTowards(0, 1)).i16(third).then(sizeOf(kRound)).xyz(0, 1, 0).i16(120);
}

TEST_F(Connector, BothLayoutsFileWhatWasRead) {
    ZIRNPathwayConnector fitting;
    // The indexes 2, -1 and 0 have no neighbours to name, as the list is empty. They are kept as
    // read, and filing gives the same bytes back.
    ASSERT_EQ(baseOf(20085, 'T').then(teeFields(2, -1, 0)).readInto(fitting), Acad::eOk);
    fitting.setDescription(u"ä");
    EXPECT_THAT(fitting.getPort(2).point, IsAt(0, 100, 0));
    const std::string current = filedFields(fitting);
    EXPECT_THAT(current, EndsWith(teeFields(2, -1, 0).bytes()));

    std::string previous;
    {
        // The braces end the scope before back is filed, so the last comparison is between two
        // current layouts.
        const PreviousReleaseScope scope;
        previous = filedFields(fitting);
    }
    EXPECT_THAT(previous, HasSubstr(Stream().text16("\xE4").bytes()));
    ZIRNPathwayConnector back;
    ASSERT_EQ(Stream().raw(previous).readInto(back), Acad::eOk);
    EXPECT_EQ(back.formatVersion(), 20054);
    EXPECT_EQ(filedFields(back), current);
}

TEST_F(Connector, OldSubtypesAreConverted) {
    // For R the old number is the length of the reduction: 0 turns into -1, 1 into 0, and 150
    // stays. For T the shapes of main and branch count too, so 2 becomes 902, 922 or 932. A
    // combination without a counterpart, such as 13 on round ducts, keeps its number.
    const struct {
        char type;
        SizeTriple main;
        SizeTriple branch;
        int old;
        int subtype;
        int reductionLength;
    } cases[] = {{'R', kRound, kRound, 0, 0, -1},
                 {'R', kRound, kRound, 1, 0, 0},
                 {'R', kRound, kRound, 150, 0, 150},
                 {'T', kRound, kRound, 2, 902, -1},
                 {'T', kRectangle, kRectangle, 13, 915, -1},
                 {'T', kRound, kRectangle, 2, 922, -1},
                 {'T', kRectangle, kRound, 2, 932, -1},
                 {'T', kRound, kRound, 13, 13, -1},
                 {'X', kRound, kRound, 2, 2, -1}};
    for (const auto& each : cases) {
        Stream stream = baseOf(20053, each.type).i16(each.old).i16(3);
        stream.then(portTowards(-1, 0, each.main)).then(portTowards(1, 0, each.main));
        stream.then(portTowards(0, 1, each.branch)).then(sizeOf(each.main));
        ZIRNPathwayConnector fitting;
        ASSERT_EQ(stream.readInto(fitting), Acad::eOk);
        EXPECT_EQ(fitting.subtype(), each.subtype);
        EXPECT_EQ(fitting.reductionLength(), each.reductionLength);
    }
}

TEST_F(Connector, TheOldestGetTheirPortsFromTheirRuns) {
    const AcDbObjectId wide = network::run({-1000, 0, 0}, {-200, 0, 0}, spiro(200));
    const AcDbObjectId narrow = network::run({0, 260, 0}, {0, 1000, 0}, spiro(160));
    // This layout gives points without direction or size, the second of them 60 short of the
    // narrow run. Then come the fitting's size and one reduction of three 16-bit numbers, with its
    // port in the middle.
    Stream stream = baseOf(9841, 'E', {wide, narrow}).i16(0).i32(2).xyz(-200, 0, 0).xyz(0, 200, 0);
    stream.then(sizeOf(kRound)).i32(1).i16(9).i16(1).i16(9);
    ZIRNPathwayConnector fitting;
    ASSERT_EQ(stream.readInto(fitting), Acad::eOk);
    EXPECT_EQ(fitting.getProductCode(), "SPIRO");

    FittingGeometryRecord drawn;
    // Drawing works out the missing port size for the record alone; the fitting's own port stays
    // empty until upgradeVersion.
    fitting.fillFittingRecord(drawn, nullptr, nullptr);
    EXPECT_EQ(drawn.ports[1].size, kRound);
    EXPECT_EQ(fitting.getPort(1).size, SizeTriple()) << "drawing changes nothing";

    EXPECT_EQ(fitting.upgradeVersion(), 0);
    EXPECT_THAT(neighboursByPort(fitting), ElementsAre(wide, narrow));
    EXPECT_EQ(fitting.getPort(1).size, kRound);
    // The port now stands at the run's start and not at the stored 200. It has the fitting's size,
    // and the run's 160 becomes the reduced one.
    EXPECT_THAT(fitting.getPort(1).point, IsAt(0, 260, 0));
    EXPECT_EQ(fitting.findPortReduction(1)->reducedSize, spiro(160).size);

    // All 256 reductions of 6 bytes are there, 1536 in total, so it is the count that is refused
    // and not an early end of the stream.
    const Stream overfull =
        baseOf(9841, 'E').i16(0).i32(0).then(sizeOf(kRound)).i32(256).zeros(1536);
    EXPECT_EQ(overfull.readInto(fitting), Acad::eDamagedData);
}

TEST_F(Connector, UnlockedPortsWithStaleIndexesGoByPlace) {
    const std::vector runs{anyRun(), anyRun(), anyRun()};
    ZIRNPathwayConnector fitting;

    // Two ports claim neighbour 0 and none claims 1. Such indexes are discarded, and port i takes
    // neighbour i.
    ASSERT_EQ(baseOf(20085, 'T', runs).then(teeFields(2, 0, 0)).readInto(fitting), Acad::eOk);

    EXPECT_EQ(neighboursByPort(fitting), runs);
}

TEST_F(Connector, ANeighbourThatIsNotInTheStreamTakesItsPortAlong) {
    const AcDbObjectId east = anyRun();
    const AcDbObjectId north = anyRun();
    ZIRNPathwayConnector fitting;

    // The null id stands for a neighbour that was not written along. Port 0 goes with it, the
    // others move up one, and the two directions left, at a right angle, turn the tee into a bend.
    ASSERT_EQ(baseOf(20085, 'T', {{}, east, north}).then(teeFields()).readInto(fitting), Acad::eOk);

    EXPECT_EQ(fitting.partType(), PartType::kBend);
    EXPECT_THAT(neighboursByPort(fitting), ElementsAre(east, north));
    EXPECT_THAT(fitting.getPort(0).point, IsAt(100, 0, 0));
}

TEST_F(Connector, WrittenOutWithOneRunItIsTheEndOfThatRun) {
    // Takes y before x: duct(5000, 3000, 200) runs from (3000, 5000) to (6000, 5000).
    const auto duct = [](double y, double x, int size) {
        return network::run({x, y, 0}, {x + 3000, y, 0}, spiro(size));
    };
    const network::Route route =
        network::route({{0, 0, 0}, {3000, 0, 0}, {3000, 3000, 0}}, spiro(400));
    const AcDbObjectId wide = duct(5000, 0, 400);
    const AcDbObjectId narrow = duct(5000, 3000, 200);
    const network::Tee tee =
        network::tee(duct(7000, 0, 400), {1500, 7000, 0}, {1500, 8000, 0}, spiro(315));
    const AcDbObjectId main = duct(9000, 0, 400);
    const AcDbObjectId branch = network::run({1500, 9000, 0}, {1500, 9900, 0}, spiro(200));
    const AcDbObjectId collar = network::collar(main, branch);
    const AcDbObjectId reduction = network::joint({3000, 5000, 0}, {wide, narrow});

    // Each pair is a fitting and the one neighbour that is written with it. The last pair keeps
    // the main duct and leaves the collar without its branch.
    const std::pair<AcDbObjectId, AcDbObjectId> pieces[] = {{route.joints[0], route.runs[0]},
                                                            {route.joints[0], route.runs[1]},
                                                            {reduction, wide},
                                                            {reduction, narrow},
                                                            {tee.fitting, tee.before},
                                                            {tee.fitting, tee.branch},
                                                            {collar, branch},
                                                            {collar, main}};
    const auto fileOf = [](std::size_t index) {
        return "C:\\p\\piece" + std::to_string(index) + ".dwg";
    };
    // All pieces are written before the first is opened, because the ids in pieces belong to this
    // drawing and mean nothing after a restart.
    for (std::size_t index = 0; index < std::size(pieces); ++index) {
        const auto& [fitting, kept] = pieces[index];
        run("WBLOCK " + fileOf(index) + " \"\" 0,0 Handle " + fitting.handle().ascii() +
            " Handle " + kept.handle().ascii() + " \"\" No");
    }

    for (std::size_t index = 0; index < std::size(pieces); ++index) {
        SCOPED_TRACE(index);
        restartAndOpen(fileOf(index));
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        const AcDbObjectId end = network::connectors().at(0);
        // A collar on its main duct alone stays a collar and gives no body corners; the other
        // seven fittings become open ends.
        const bool hasNoBranch = index + 1 == std::size(pieces);
        EXPECT_EQ(network::typeOf(end), hasNoBranch ? PartType::kCollar : PartType::kOpenEnd);
        AcGePoint3dArray body;
        EXPECT_NE(read(end)->bodyExtentCorners(body), hasNoBranch);

        run("NEW");
        connect("C:\\p\\taken" + std::to_string(index) + ".dwg");
        // The asterisk inserts the parts themselves and not a block reference, so they have to be
        // linked to each other in the new drawing.
        run("INSERT *" + fileOf(index) + " 0,0 1 1 0");
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        // Without the bend the first run reaches the corner at 3000 in full.
        if (index == 0) {
            EXPECT_THAT(network::runs().at(0), RunsBetween({0, 0, 0}, {3000, 0, 0}));
        }
    }
}

TEST_F(Connector, ABranchDoesNotChangeTheLevelsOfATeeInARiser) {
    const network::Tee tee =
        network::tee(network::run({0, 0, 0}, {0, 0, 4000}, network::rectangular(400, 200)),
                     {0, 0, 2000}, {1500, 0, 2000}, spiro(160));
    // Turns the branch once the tee exists, so redimension has to take in a new direction. The
    // levels stay 100 above and below 2000, where the branch of 160 would by itself give 80.
    openForWrite<ZIRNPathwaySegment>(tee.branch)->setDirection(AcGeVector3d::kYAxis);
    network::redimension(tee.fitting);

    EXPECT_EQ(field(tee.fitting, "HT"), "2100");
    EXPECT_EQ(field(tee.fitting, "HB"), "1900");
}

TEST_F(Connector, ANewerOrCutOneStaysAProxyAndIsSavedUnchanged) {
    AcDbMemoryFiler entity;
    writeDefaultEntityFields(entity);
    // The length of the common entity fields, which substr then takes off, so that the stored
    // bytes begin with the version: 20086, one above the current 20085.
    const std::size_t common = entity.bytes().size();
    const std::string newer = baseOf(20086, 'T').then(teeFields()).bytes().substr(common);

    const AcDbObjectId tee = network::tee(anyRun(), {500, 0, 0}, {500, 900, 0}, spiro(200)).fitting;
    const AcDbHandle damaged = tee.handle();
    const AcDbHandle future =
        appendStoredEntity(drawing(), "ZIRNPathwayConnector", Stream().raw(newer)).handle();
    run("QSAVE");
    StoredDrawing stored(kDrawing);
    // Counted from the end, 32 bytes follow the ports, so 28 are cut from the third port, which
    // loses its index, its size and part of its direction.
    constexpr std::size_t kIntoTheLastPort = 60;
    stored[damaged].fields.resize(stored[damaged].fields.size() - kIntoTheLastPort);
    // The cut is made in the file, between saving and reopening. stored keeps the shortened fields
    // for the comparison at the end.
    stored.writeTo(kDrawing);

    restartAndOpen();
    EXPECT_THAT(network::connectors(), IsEmpty());
    run("QSAVE");

    StoredDrawing saved(kDrawing);
    EXPECT_EQ(saved[damaged].fields, stored[damaged].fields);
    EXPECT_EQ(saved[future].stream(), newer);
}

TEST_F(Connector, NoStreamThatWasReadUpsetsAnything) {
    const AcDbObjectId duct = anyRun();
    Stream manyPorts = Stream().i16(0).i16(60);
    for (int port = 0; port < 60; ++port) {
        // The indexes run from 300 down to -349 in steps of 11 and miss 0, the one valid index, so
        // no port names the duct.
        manyPorts.then(portTowards(0, 0)).i16(300 - 11 * port);
    }
    const Stream tail = sizeOf({7, 0, 0}).xyz(0, 0, 0).i16(0);
    for (const char type : {'E', 'T', 'C', '_'}) {
        // Each type is tried with no ports and with sixty, against a single neighbour.
        for (const Stream& ports : {Stream().i16(0).i16(0), manyPorts}) {
            auto fitting = std::make_unique<ZIRNPathwayConnector>();
            ASSERT_EQ(baseOf(20085, type, {duct}).then(ports).then(tail).readInto(*fitting),
                      Acad::eOk);
            fitting->setLayer(drawing().clayer());
            const AcDbObjectId id = appendEntity(std::move(fitting));

            recordEntity(id);
            EXPECT_THAT(run("LIST L \"\""), HasSubstr("ZIRNPathwayConnector\n  position, X="));
            AcGePoint3d point;
            PartPick pick;
            // The answers of this and the next two calls are ignored; it is enough that they
            // return.
            read(id)->isEditable(point, 10, kDown, pick, false, false);
            read(id)->getCenterPoint(point);
            read(id)->snapPoint({}, point);
            // Fitting brings the ports back in line with the neighbours: one is left, on the duct,
            // whether none or sixty were read.
            EXPECT_TRUE(network::redimension(id));
            EXPECT_THAT(neighboursByPort(*read(id)), ElementsAre(duct));
        }
    }
}

// Records and stores.

TEST_F(Connector, TakingBackItsOwnRecordLosesNeitherReductionsNorNominalSizes) {
    const AcDbObjectId tee = lockedTee();
    PortArray ports;
    read(tee)->getConnectionInfos(ports);
    for (PortRecord& port : ports) {
        port.setConnectedId(anyRun());
        port.size = network::steelPipe(25).size;
        port.hasReduction = 1;
        port.reducedSize = network::steelPipe(20).size;
    }
    const auto fitting = write(tee);
    fitting->rebuildConnections(ports);
    fitting->setTypeLocked(false);
    network::putInSystem(*fitting, network::steelPipe(25));

    PartDwp record(*fitting, RecordMode::kProperties);
    // Nominal size and outer diameter differ: a pipe of 25 is 34 across, and the record gives the
    // latter.
    EXPECT_EQ(record.ports[0].size, (SizeTriple{SizeShape::kRound, 34, 34}));
    record.reductionLength = 80;
    record.ports[1].offset = AcGeVector3d(70, 0, 0);
    fitting->applyPartRecord(record, RecordMode::kProperties);

    EXPECT_EQ(fitting->reductionLength(), 80);
    EXPECT_THAT(fitting->getPort(1).point, IsAt(70, 0, 0));
    // The 34 that comes back with the record must not replace the nominal size.
    EXPECT_EQ(fitting->getPort(0).size, network::steelPipe(25).size);
    EXPECT_THAT(reducedPorts(*fitting), ElementsAre(0, 1, 2));
}

TEST_F(Connector, AStoreOfExchangeCarriesSizeSubtypeAndSerie) {
    const auto fitting = write(bend());
    fitting->setSubtype(902);
    QVar2 store;
    ASSERT_TRUE(fitting->writeVariables(store));

    const ZIRNPathwayConnector copy(store);

    EXPECT_EQ(store.get(Var::kClassCode), PartClassCode::kConnector);
    EXPECT_EQ(copy.subtype(), 902);
    EXPECT_EQ(copy.getDuctSize(), spiro(250).size);
    EXPECT_EQ(copy.variables().get(Var::kSerieProductText), fitting->getSerieProductText());
}

// Texts, pictures and picks.

TEST_F(Connector, AnswersItsPropertyFields) {
    const AcDbObjectId fitting = bend(spiro(200));
    const AcDbObjectId open = network::cap(anyRun(), {}, PartType::kOpenEnd);

    EXPECT_EQ(field(fitting, "DD"), "Ø200");
    // H1 is the top, 2500 + 100, divided by 1000; HB is the bottom, 2500 - 100, in drawing units.
    EXPECT_EQ(field(fitting, "H1"), "2.60");
    EXPECT_EQ(field(fitting, "HB"), "2400");
    EXPECT_EQ(field(fitting, "OE"), "");
    EXPECT_EQ(field(open, "OE"), "Open end");
    EXPECT_EQ(field(bend(network::rectangular(300, 200)), "DC"), "300x200");
    EXPECT_EQ(read(fitting)->getDescriptionText(), u"Bend, Spiral duct");
}

TEST_F(Connector, CountsItsContentAndItsOpenEnds) {
    const AcDbObjectId fitting = bend(network::steelPipe(25));
    const AcDbObjectId open = network::cap(anyRun(), {}, PartType::kOpenEnd);
    VolumeTotals totals;

    read(fitting)->collectForSection(totals);
    read(open)->collectForSection(totals);

    // The bore, 27.3 across, times two legs of 1.5 outer diameters, 51 each: about 59706.
    EXPECT_NEAR(totals.heatingFlowFittingVolume, std::numbers::pi / 4 * 27.3 * 27.3 * 2 * 1.5 * 34,
                0.1);
    EXPECT_THAT(totals.otherFittingIds, ElementsAre(open));
}

TEST_F(Connector, ItsBodyGivesItsPictureAndItsLevels) {
    const AcDbObjectId id = bend(spiro(250).insulated());
    const auto fitting = read(id);
    const ViewTransformationHelperDummy plan;

    // The axis at 2500 plus the radius of 125 and 50 of insulation, and the same downwards.
    EXPECT_NEAR(fitting->getTopLevel({}, plan), 2675, 1e-3);
    EXPECT_NEAR(fitting->getBottomLevel({}, plan), 2325, 1e-3);
    EXPECT_THAT(recordEntity(id), Not(IsEmpty()));

    SymbolSettings settings;
    // Without insulation the symbol ends at the duct's wall, 125 outside the corner in x and in y.
    settings.ductInsulation = InsulationMode::kNone;
    GeometryModel symbol;
    fitting->drawSymbol(symbol, kDown, Presentation::kDoubleLine, settings);
    const AcDbExtents extents = gm_extents(symbol).value();
    EXPECT_NEAR(extents.maxPoint().x, 1125, 1e-2);
    EXPECT_NEAR(extents.minPoint().y, -125, 1e-2);
}

TEST_F(Connector, ABendIsPickedAlongItsLegsAndSnapsToItsArc) {
    const auto fitting = read(bend());
    PartPick pick;
    // The leg along x = 1000 is 250 long, so y = 200 is on it, 5 to the side and within the
    // tolerance, and y = 300 is past its end.
    AcGePoint3d point(1005, 200, 0);
    EXPECT_TRUE(fitting->isNearLine(point, 10, kDown));
    EXPECT_FALSE(fitting->isNearLine({1005, 300, 0}, 10, kDown));
    EXPECT_TRUE(fitting->isEditable(point, 10, kDown, pick, false, false));
    EXPECT_THAT(point, IsAt(1000, 0, 2500));

    // The arc has radius 250 about (750, 250). Its middle lies 176.8 from that centre in x and in
    // y, at about (926.8, 73.2).
    const double onArc = 250 / std::numbers::sqrt2;
    EXPECT_TRUE(fitting->snapPoint({1000, 0, 2500}, point));
    EXPECT_THAT(point, IsAt(750 + onArc, 250 - onArc, 2500));
    EXPECT_TRUE(fitting->getCenterPoint(point));
    EXPECT_THAT(point, IsAt(1000 - 68.75, 68.75, 2500));
    EXPECT_FALSE(read(bend(network::rectangular(300, 200)))->snapPoint({}, point));
}

TEST_F(Connector, AStraightJointHasAWholeFrame) {
    const auto joint = read(network::route({{0, 0, 0}, {500, 0, 0}, {900, 0, 0}}).joints[0]);
    // Two legs in one line have no cross product to take a third axis from, so the frame has to
    // get it otherwise; a height of 30 must stay 30.
    EXPECT_THAT(joint->toLocalPoint({500, 0, 30}), IsAt(0, 0, 30));
}

TEST_F(Connector, PortsAndReductionsTurnWithItAndScalingLeavesItAlone) {
    const AcDbObjectId narrow = network::run({0, 0, 0}, {0, 1000, 0}, spiro(200));
    const AcDbObjectId id = network::joint({}, {anyRun(), narrow});

    // A quarter turn about X takes Y to Z and Z to -Y, so the port goes from (0, 300, 0) to (0, 0,
    // 300). Had the scaling below taken effect, it would be at 600.
    write(id)->transformBy(AcGeMatrix3d::rotation(std::numbers::pi / 2, {1, 0, 0}, {}));
    run("SCALE L \"\" 0,0,0 2");

    const Port port = read(id)->getPort(1);
    EXPECT_THAT(port.point, IsAt(0, 0, 300));
    EXPECT_THAT(port.direction, IsAt(0, 0, 1));
    EXPECT_THAT(port.normal, IsAt(0, -1, 0));
}

}  // namespace
