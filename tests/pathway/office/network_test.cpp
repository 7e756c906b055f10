// The office as a network: its joints, walks along it, and what its parts tell the host.

#include <random>

#include "parts/part_dwp.h"
#include "parts/part_pick.h"
#include "parts/symbol_settings.h"
#include "pathway/walks/collect.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "tests/pathway/office/office_fixture.h"
#include "tests/support/draw_list.h"

using namespace testing;

namespace {

const AcGeVector3d kDown = -AcGeVector3d::kZAxis;

auto read(AcDbObjectId id) {
    return openForRead<ZIRNPathwayObject>(id);
}

// A collector without a result fails the test but does not stop it, as ASSERT cannot be used in a
// function that returns a value.
std::vector<AcDbObjectId> resultOf(const ZIRNCollect& collector) {
    AcDbObjectIdArray ids;
    EXPECT_TRUE(collector.result(ids));
    return {ids.begin(), ids.end()};
}

std::vector<AcDbObjectId> inSupply(std::vector<AcDbObjectId> parts) {
    std::erase_if(parts, [](auto id) { return read(id)->systemId() != network::kSupplySystem; });
    return parts;
}

using Office = OfficeFixture;

// Redimensions the parts one by one and compares only when the whole pass is done, so a change
// that one part makes to its neighbour is found as well. At the second look, before.at throws for
// a part that the pass has added.
TEST_F(Office, HasNoGapAndASecondPassChangesNoByte) {
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    const auto before = network::filedParts();
    for (const auto& [id, bytes] : before) {
        network::redimension(id);
    }
    for (const auto& [id, bytes] : network::filedParts()) {
        EXPECT_TRUE(bytes == before.at(id)) << network::typeOf(id);
    }
}

// The geometry record of a pipe run gives the outer diameter as its first size. Here the part
// holds 15 with 21 outside, so a run's record says 21, and applying that record must not turn the
// 15 into 21.
TEST_F(ProductFixture, PipePartsKeepTheirDnThroughTheirRecordForGeometry) {
    const network::RunKind pipe = network::steelPipe(15);
    for (const AcDbObjectId id : {network::run({0, 0, 0}, {1000, 0, 0}, pipe), network::valve({}),
                                  network::flowNode({}, AcGeVector3d::kXAxis, pipe)}) {
        const auto part = openForWrite<ZIRNPathwayObject>(id);
        part->setDuctSize({SizeShape::kRound, 15, 21});
        part->applyPartRecord(PartDwp(*part, RecordMode::kGeometry), RecordMode::kGeometry);
        EXPECT_EQ(part->getDuctSize(), (SizeTriple{SizeShape::kRound, 15, 21}));
    }
}

TEST_F(Office, FromAnySupplyDuctTheNetworkIsTheWholeSupplyOnce) {
    const auto supply = inSupply(network::partsOfClass(ZIRNPathwayObject::desc()));
    // Holds the count of supply parts in the office, and must change with it. It also keeps the
    // comparison below from passing on an empty list.
    ASSERT_THAT(supply, SizeIs(21));
    for (const AcDbObjectId duct : inSupply(network::runs())) {
        const auto collector = ZIRNCollect::createForNetwork();
        collector->collectNetwork(duct);
        EXPECT_THAT(resultOf(*collector), UnorderedElementsAreArray(supply));
    }
}

TEST_F(Office, PathFindsATerminalBehindARingMain) {
    const network::RunKind kind = network::spiro(200);
    // Over the main from x = 3300 to 7700, 700 above it, so that two ways lead from one joint to
    // the other.
    const network::Route bypass = network::route(
        {{3300, 3900, 2700}, {3300, 3900, 3400}, {7700, 3900, 3400}, {7700, 3900, 2700}}, kind);
    // Cuts the main at one point for both pieces, so no gap is left, and ties the two pieces and
    // the branch together there. A failed ASSERT leaves only this lambda, not the test.
    const auto join = [](AcDbObjectId main, const AcGePoint3d& at, AcDbObjectId branch) {
        AcDbObjectId after;
        ASSERT_TRUE(openForWrite<ZIRNPathwaySegment>(main)->splitAt(at, at, after));
        network::joint(at, {main, after, branch});
    };
    join(office.supply.tees[0].after, {3300, 3900, 2700}, bypass.runs.front());
    join(office.supply.tees[1].after, {7700, 3900, 2700}, bypass.runs.back());
    ASSERT_THAT(network::workingDrawing(), IsSoundNetwork());

    const auto collector =
        ZIRNCollect::createBranch(office.supply.main, office.supply.terminals[2]);
    collector->collectPath();

    const std::vector<AcDbObjectId> path = resultOf(*collector);
    ASSERT_THAT(path, Not(IsEmpty()));
    EXPECT_EQ(path.front(), office.supply.main);
    EXPECT_EQ(path.back(), office.supply.terminals[2]);
    // Each part must be linked to the one before it, and none may come twice, as it would in a
    // walk that goes round the ring. Starting at 1 still covers the first part, since a second
    // copy of it would be counted further on.
    for (std::size_t index = 1; index < path.size(); ++index) {
        EXPECT_TRUE(read(path[index])->connections().contains(path[index - 1]));
        EXPECT_EQ(std::ranges::count(path, path[index]), 1);
    }
}

TEST_F(Office, SnapsOfferThePortsAndTheCornersOfWhatIsDrawn) {
    present(Presentation::kDoubleLine);
    const auto endsOf = [](AcDbObjectId id, const AcGePoint3d& near) {
        AcGePoint3dArray points;
        AcDbIntArray geometryIds;
        read(id)->getOsnapPoints(AcDb::kOsModeEnd, 0, near, near, {}, points, geometryIds);
        // Round brackets matter: with braces this would be a vector of the two iterators.
        return std::vector(points.begin(), points.end());
    };
    for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
        const AcGePoint3d port = read(id)->getPort(0, true).point;
        EXPECT_THAT(endsOf(id, port), Contains(IsAt(port.x, port.y, port.z)))
            << network::typeOf(id);
    }
    EXPECT_THAT(endsOf(office.extract.main, {2890, 7090, 2700}), Contains(IsAt(2900, 7100, 2700)));
}

TEST_F(Office, EachClassListsItsPlace) {
    for (const AcDbObjectId id : oneOfEachClass()) {
        const std::string x = formatText("X=%9.4f", openForRead<ZIRNPart>(id)->position().x);
        EXPECT_THAT(run("LIST Handle " + std::string(id.handle().ascii()) + " \"\""), HasSubstr(x));
    }
}

TEST_F(Office, DxfCarriesThePositionOfEachClass) {
    for (const AcDbObjectId id : oneOfEachClass()) {
        const auto part = openForRead<ZIRNPart>(id);
        SCOPED_TRACE(part->isA()->name());
        AcDbDxfFiler filer;
        ASSERT_EQ(part->dxfOutFields(filer), Acad::eOk);

        const std::unique_ptr<AcRxObject> copy(part->isA()->create());
        auto& back = dynamic_cast<ZIRNPart&>(*copy);
        EXPECT_EQ(back.dxfInFields(filer), Acad::eOk);
        EXPECT_EQ(back.position(), part->position());
    }
}

TEST_F(Office, EachClassIsPickedFromAboveAndCoversAndShowsItselfInASection) {
    za2optionstype options;
    options.presentation = options.ductPresentation = Presentation::kDoubleLine;
    options.ductInsulation = InsulationMode::kWithPart;
    for (const AcDbObjectId id : oneOfEachClass()) {
        const auto part = openForRead<ZIRNPart>(id);
        SCOPED_TRACE(part->isA()->name());
        const AcGePoint3d above = part->position() + AcGeVector3d(0, 0, 5000);
        if (ZIRNPathwayObject::cast(part.get())) {
            AcGePoint3d point = above;
            PartPick pick;
            EXPECT_TRUE(part->isEditable(point, 10, kDown, pick, false, true));
            // The pick moves its point onto the part, so the second try needs a new one. 2000
            // aside is far beyond the tolerance of 10.
            point = above + AcGeVector3d(2000, 2000, 0);
            EXPECT_FALSE(part->isEditable(point, 10, kDown, pick, false, true));
        }

        GeometryModel cover;
        part->buildViewModel(cover, gm_makeView(kDown), options);
        GeometryModel symbol;
        part->drawSymbol(symbol, kDown, Presentation::kDoubleLine, SymbolSettings(options));
        for (const GeometryModel* model : {&cover, &symbol}) {
            // A model without extents becomes an empty box, which the ASSERT reports before its
            // centre is used.
            const AcDbExtents box = gm_extents(*model).value_or(AcDbExtents());
            ASSERT_FALSE(box.isEmpty()) << (model == &cover ? "cover" : "symbol");
            EXPECT_LT(box.center().distanceTo(part->position()), 400);
        }
    }
}

TEST_F(Office, ACollarOpensTheWallOfTheRunThatItSitsOn) {
    present(Presentation::kDoubleLine);
    const AcDbObjectId main = network::run({0, -3000, 0}, {2000, -3000, 0});
    // The walls of the 250 run lie 125 from its axis at y = -3000, so at -2875 and -3125. The
    // branch leaves towards +y and breaks only the first.
    const auto wholeWall = [](double y) {
        return DrawsLine(AcGePoint3d(0, y, 0), AcGePoint3d(2000, y, 0));
    };
    // Proves that the line is there before the collar; without this its absence afterwards would
    // say nothing.
    ASSERT_THAT(recordEntity(main), Contains(wholeWall(-2875)));

    network::collar(main, network::run({1000, -3000, 0}, {1000, -2000, 0}, network::spiro(160)));

    EXPECT_THAT(recordEntity(main), Not(Contains(wholeWall(-2875))));
    EXPECT_THAT(recordEntity(main), Contains(wholeWall(-3125)));
}

TEST_F(ProductFixture, RandomFittingReachesATerminalThatNeverMoves) {
    // A fixed seed repeats the same cases each time. How a distribution turns the seed's numbers
    // into its own is left to the standard library, so another library gives other cases.
    std::mt19937 random(11);
    const auto between = [&](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    const auto anyDirection = [&] {
        // Braces fix the order of the three draws from left to right; round brackets would leave
        // it open.
        return AcGeVector3d{between(-1, 1), between(-1, 1), between(-1, 1)}.normal();
    };
    const network::RunKind kinds[] = {network::spiro(125), network::spiro(160).insulated(),
                                      network::spiro(400), network::rectangular(300, 200)};

    // One to five ducts and a terminal round each centre. The ducts reach at most 3020 from it and
    // the centres are 10,000 apart, so the rounds never touch.
    for (int round = 0; round < 50; ++round) {
        SCOPED_TRACE(round);
        const AcGePoint3d centre(round * 10'000, 0, 0);
        std::map<AcDbObjectId, AcGePoint3d> farEnds;
        for (int index = 0; index <= round % 5; ++index) {
            // Starts up to 20 off the centre, so the fitting has to bring the ducts to its ports.
            const AcGePoint3d near = centre + anyDirection() * between(0, 20);
            const AcGeVector3d outwards = anyDirection();
            const AcGePoint3d far = near + outwards * between(1000, 3000);
            farEnds[network::run(near, far, kinds[random() % std::size(kinds)])] = far;
        }
        const AcDbObjectId fitting = network::connector(centre, farEnds.begin()->first);
        for (const auto& [duct, far] : farEnds) {
            network::link(fitting, duct);
        }
        const AcGeVector3d away = anyDirection();
        const AcDbObjectId terminal =
            network::terminal(centre + away * 900, network::spiro(125), away);
        openForWrite<ZIRNPathwayDevice>(terminal)->connectInDirection(fitting, away);
        network::link(fitting, terminal);
        // Read after linking and before the fitting is dimensioned, as that is the step that must
        // leave it alone.
        const AcGePoint3d fixed = network::portOf(terminal);

        network::redimension(fitting);

        EXPECT_EQ(network::portOf(terminal), fixed);
        for (const auto& [duct, far] : farEnds) {
            // Ports stand in the order of the connections, so the index of the link is also that
            // of the port.
            const Port port = read(fitting)->getPort(read(fitting)->connections().indexOf(duct));
            // The far end stays, the near end sits on the port, and the duct leaves in the port's
            // direction without a bend.
            EXPECT_THAT(duct, RunsBetween(port.point, far));
            EXPECT_LT(((far - port.point).normal() - port.direction).length(), 1e-6);
        }
    }
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    // A second pass over the finished fittings must find nothing left to change.
    const auto before = network::filedParts();
    for (const AcDbObjectId fitting : network::connectors()) {
        network::redimension(fitting);
    }
    EXPECT_TRUE(network::filedParts() == before);
}

}  // namespace
