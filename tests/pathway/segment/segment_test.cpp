/*
 * Checks one run of duct or pipe: its levels and text fields, moved ends, links, splits, caps,
 * picks, drawn lines, records and streams. Many tests lay a run along the x axis, change it
 * through writeRun or a host command, and read it back with endsOf, neighboursOf or field.
 * Commands that select with L take the entity drawn last, so the run must be that one. The stream
 * tests at the end write bytes by hand or cut stored ones, and so depend on the order of the
 * fields.
 */
#include <numbers>

#include "drawing/coordinates/view_transformation.h"
#include "drawing/text/text_conversion.h"
#include "parts/connection_info.h"
#include "parts/part_dwp.h"
#include "parts/part_line_styles.h"
#include "parts/part_pick.h"
#include "parts/volume_totals.h"
#include "platform/host/graphics/pipeline.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "tests/pathway/segment/run_fixture.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/stream.h"

namespace {

using namespace testing;

const ViewTransformationHelperDummy kPlan;

class Segment : public RunFixture {
protected:
    static std::pair<AcGePoint3d, AcGePoint3d> endsOf(AcDbObjectId id) {
        return {readRun(id)->startPoint(), readRun(id)->endPoint()};
    }
};

auto RunsAlongX(double from, double to) {
    return Pair(IsAt(from, 0, 0), IsAt(to, 0, 0));
}

TEST_F(Segment, AnInsulatedDuctComesBackInItsSystemsColourWithItsTexts) {
    network::run({0, 0, 2500}, {1000, 0, 2500}, network::spiro(250).insulated());
    saveAndRestart();
    const AcDbObjectId duct = lastEntity();

    EXPECT_EQ(readRun(duct)->colorIndex(), 5);
    // These levels include the insulation: 2500 + 125 + 50 on top and as much below. The field HT
    // leaves it out and gives 2500 + 125.
    EXPECT_EQ(readRun(duct)->getTopLevel({}, kPlan), 2675);
    EXPECT_EQ(readRun(duct)->getBottomLevel({}, kPlan), 2325);
    EXPECT_EQ(field(duct, "DD"), "Ø250");
    EXPECT_EQ(field(duct, "HT"), "2625");
    EXPECT_EQ(field(duct, "H2"), "2.50");
    EXPECT_EQ(field(duct, "MA"), "Spiral duct");
    EXPECT_THAT(field(duct, "IM"), HasSubstr("Mineral wool"));
    EXPECT_EQ(field(duct, "L1", {.scale = 0.001, .precision = 2, .referencePoint = {}}), "1.00");
    EXPECT_THAT(run("LIST L \"\""),
                AllOf(HasSubstr("    to point, X=1000.0000  Y=   0.0000  Z=2500.0000\n"),
                      HasSubstr("  Length =1000.0000,  Angle in XY Plane =      0\n")));
}

TEST_F(Segment, APipeTellsItsFlow) {
    const AcDbObjectId pipe = network::run({1000, 0, 0}, {0, 0, 1000}, network::steelPipe(15));
    writeRun(pipe)->setSizingFlow(0.2f);
    writeRun(pipe)->setPressureDrop(300);

    // 0.2 l/s is 720 l/h, and through a bore of 16.1 it flows at 0.98 m/s. The drop of 300 is for
    // the whole run of 1.414 m, which makes 212.1 per metre.
    EXPECT_EQ(field(pipe, "VT"), "1.0");
    EXPECT_EQ(field(pipe, "Q4"), "720");
    EXPECT_EQ(field(pipe, "P9"), "212.1");
    EXPECT_EQ(field(pipe, "X1"), "1/2\"");
    // Puts the UCS in the world's YZ plane. Only the run's rise of 1000 lies in that plane, while
    // its length in space stays 1414.2.
    run("UCS 3point 0,0,0 0,1,0 0,0,1");
    EXPECT_THAT(
        run("LIST L \"\""),
        AllOf(HasSubstr("  In current UCS, Length =1000.0000,  Angle in XY Plane =     90\n"),
              HasSubstr("  3D Length =1414.2136,  Angle from XY Plane =     45\n")));
}

TEST_F(Segment, ASlopedRunHasTheLevelOfThePlaceThatIsAsked) {
    const AcDbObjectId slope = network::run({0, 0, 0}, {1000, 0, 1000});
    const AcDbObjectId riser =
        network::run({0, 0, 0}, {0, 0, 3000}, network::rectangular(400, 200));

    EXPECT_NEAR(readRun(slope)->getCenterLevel({1000, 0, 1000}, kPlan), 1000, 1e-6);
    EXPECT_NEAR(readRun(slope)->getCenterLevel({250, 80, 0}, kPlan), 250, 1e-6);
    EXPECT_EQ(field(slope, "SR"), "1000");
    // Without a point the middle counts: 500, plus 125 / cos 45° = 176.8 for the slanting wall.
    EXPECT_EQ(field(slope, "HT"), "677");
    EXPECT_EQ(field(slope, "HC", {.referencePoint = {800, 50, 0}, .useReferencePoint = true}),
              "800");
    EXPECT_EQ(field(riser, "SR"), "");
    EXPECT_EQ(field(riser, "HT"), "3000");
    EXPECT_EQ(field(riser, "DD"), "400x200");
}

TEST_F(Segment, LevelsGoByTheSideThatLiesUp) {
    struct Case {
        AcGeVector3d up;
        std::string top;
        std::string bottom;
    };
    // Half the height is 100 and half the width 200, each taken by its share along z. For up = (0,
    // 4, 3) / 5 that is 100 * 0.6 + 200 * 0.8 = 220, so 2500 ± 220.
    const Case cases[] = {{{0, 0, 1}, "2600", "2400"},
                          {{0, 1, 0}, "2700", "2300"},
                          {{0, -3, 4}, "2700", "2300"},
                          {{0, 4, 3}, "2720", "2280"}};
    for (const auto& [up, top, bottom] : cases) {
        const AcDbObjectId duct =
            network::run({0, 0, 2500}, {1000, 0, 2500}, network::rectangular(400, 200));
        writeRun(duct)->setDirection(up.normal());
        // Made after the turn, so the cap has to take the new direction from its run.
        const AcDbObjectId end = network::cap(duct, {1000, 0, 2500});

        for (const AcDbObjectId part : {duct, end}) {
            EXPECT_EQ(field(part, "HT"), top) << testing::PrintToString(up);
            EXPECT_EQ(field(part, "HB"), bottom) << testing::PrintToString(up);
        }
        EXPECT_NEAR(readRun(duct)->getTopLevel({}, kPlan), std::stod(top), 1e-3);
        EXPECT_NEAR(readRun(duct)->getBottomLevel({}, kPlan), std::stod(bottom), 1e-3);
    }
}

TEST_F(Segment, StretchMovesAnEndAGripTheWholeRunAndScaleNothing) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0});

    run("STRETCH L \"\" 900,-200 1100,200 0,0 100,0");
    EXPECT_THAT(endsOf(duct), RunsAlongX(0, 1100));

    run("SCALE L \"\" 0,0 2");
    EXPECT_THAT(endsOf(duct), RunsAlongX(0, 1100));

    // Grip 2 carries the whole run, while stretch points 0 and 1 are its two ends.
    writeRun(duct)->moveGripPointsAt(AcDbIntArray{2}, {100, 0, 0});
    EXPECT_THAT(endsOf(duct), RunsAlongX(100, 1200));

    writeRun(duct)->moveStretchPointsAt({0, 1}, {1100, 0, 0});
    EXPECT_THAT(endsOf(duct), RunsAlongX(1200, 2300));

    // The end goes to (1200, 0, 1100), straight above the start. Turning the run from +x to +z
    // turns its up direction from +z to -x, so it stays square to the axis.
    writeRun(duct)->moveStretchPointsAt({1}, {-1100, 0, 1100});
    EXPECT_THAT(readRun(duct)->direction(), IsAt(-1, 0, 0));
}

TEST_F(Segment, AnEndThatComesTooNearPushesTheOtherAway) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0});

    // The first point names the end to move, the second its new place. At equal distance the start
    // is taken, and would come within 0.5 of the end; the run then keeps a length of 1 about the
    // middle, 999.75.
    writeRun(duct)->moveNearerEndAlongAxis({500, 70, 0}, {999.5, 300, 0});
    EXPECT_THAT(endsOf(duct), RunsAlongX(999.25, 1000.25));

    // Here the end lands on the start, and the length of 1 lies about that point: 999.25 ± 0.5.
    writeRun(duct)->moveNearerEnd({2000, 0, 0}, {999.25, 0, 0});
    EXPECT_THAT(endsOf(duct), RunsAlongX(998.75, 999.75));
}

TEST_F(Segment, AWarningGoesWhenTheRunIsLongEnoughAgain) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0});
    const auto open = writeRun(duct);
    ASSERT_GT(open->minimumLength(), 2);
    open->writableVariables().set(Var::kWarningCode, 1);

    // A run that is still too short leaves the warning alone; a length above the minimum clears
    // it.
    open->setEndPoint({open->minimumLength() - 1, 0, 0});
    EXPECT_EQ(open->variables().get(Var::kWarningCode), 1);
    open->setEndPoint({open->minimumLength() + 1, 0, 0});
    EXPECT_EQ(open->variables().get(Var::kWarningCode), 0);
}

TEST_F(Segment, PortsNameTheirNeighboursOnlyWhenThereAreTwo) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0});
    const AcDbObjectId atEnd = addNode({1000, 0, 0});
    const AcDbObjectId atStart = addNode({0, 0, 0});
    PortArray ports;

    // Linked at the end first, so port 0 can name the right neighbour only by its place and not by
    // the order of the links.
    link(duct, atEnd);
    readRun(duct)->getConnectionInfos(ports);
    EXPECT_TRUE(ports[0].connectedId().isNull() && ports[1].connectedId().isNull());

    link(duct, atStart);
    readRun(duct)->getConnectionInfos(ports);
    EXPECT_EQ(ports[0].connectedId(), atStart);
    EXPECT_EQ(ports[1].connectedId(), atEnd);
    // Offsets are taken from the middle of the run, and directions point out of it.
    EXPECT_THAT(ports[0].offset.get(), IsAt(-500, 0, 0));
    EXPECT_THAT(ports[0].direction.get(), IsAt(-1, 0, 0));
}

TEST_F(Segment, ASplitHandsTheEndsNeighbourToTheNewPiece) {
    const AcDbObjectId duct =
        network::run({0, 0, 0}, {1000, 0, 0}, network::spiro(250).insulated());
    const AcDbObjectId node = addNode({1000, 0, 0});
    link(duct, node);

    AcDbObjectId piece;
    // The first point is where the new piece starts, the second where the old one ends, so a gap
    // of 200 stays open between them. A point beside the axis is brought onto it, which drops the
    // y of 30.
    ASSERT_TRUE(writeRun(duct)->splitAt({600, 30, 0}, {400, 0, 0}, piece));

    EXPECT_THAT(endsOf(duct), RunsAlongX(0, 400));
    EXPECT_THAT(endsOf(piece), RunsAlongX(600, 1000));
    EXPECT_THAT(neighboursOf(duct), IsEmpty());
    EXPECT_THAT(neighboursOf(piece), ElementsAre(node));
    EXPECT_THAT(neighboursOf(node), ElementsAre(piece));
    EXPECT_EQ(readRun(piece)->layerId(), readRun(duct)->layerId());
    EXPECT_EQ(readRun(piece)->getTopLevel({}, kPlan), 175);
    EXPECT_EQ(field(piece, "MA"), "Spiral duct");
}

TEST_F(Segment, ASplitThatCannotReachANeighbourChangesNothing) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0});
    const AcDbObjectId node = addNode({1000, 0, 0});
    link(duct, node);
    // On a locked layer the node cannot be changed, so its link cannot be handed over. The split
    // must then leave neither a shortened run nor a stray piece.
    openForWrite(node)->setLayer(makeLayer("Theirs"));
    run("LAYER LOck Theirs \"\"");
    const AcDbObjectIdArray before = modelSpaceEntities();

    AcDbObjectId piece;
    EXPECT_FALSE(writeRun(duct)->splitAt({600, 0, 0}, {400, 0, 0}, piece));

    EXPECT_TRUE(piece.isNull());
    EXPECT_THAT(endsOf(duct), RunsAlongX(0, 1000));
    EXPECT_THAT(modelSpaceEntities(), ElementsAreArray(before));
}

TEST_F(Segment, EachEndWithoutANeighbourGetsACap) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {400, 0, 0});

    writeRun(duct)->capOpenEnds();

    const AcDbObjectIdArray caps = neighboursOf(duct);
    ASSERT_EQ(caps.length(), 2);
    for (const AcDbObjectId cap : caps) {
        EXPECT_EQ(openForRead<ZIRNPart>(cap)->partType(), PartType::kOpenEnd);
        EXPECT_EQ(field(cap, "OE"), "Open end");
        EXPECT_THAT(neighboursOf(cap), ElementsAre(duct));
    }
    EXPECT_THAT(endsOf(duct), RunsAlongX(0, 400));

    // The dead link has to go, or the start would still count as taken. The other cap moves up to
    // the first place and the new one comes after it.
    openForWrite(caps[0])->erase();
    writeRun(duct)->capOpenEnds();
    ASSERT_THAT(neighboursOf(duct), ElementsAre(caps[1], Ne(caps[0])));
    EXPECT_THAT(openForRead<ZIRNPart>(neighboursOf(duct)[1])->position(), IsAt(0, 0, 0));
}

TEST_F(Segment, ACapHasTheSecondarySystemTypeOfItsRun) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {400, 0, 0});
    writeRun(duct)->setSecondarySystemType(SystemType::kExtractAir);

    writeRun(duct)->capOpenEnds();

    EXPECT_EQ(openForRead<ZIRNPathwayObject>(neighboursOf(duct)[0])->secondarySystemType(),
              SystemType::kExtractAir);
}

TEST_F(Segment, AnUnknownInsulationModeShowsNoInsulation) {
    const auto duct = writeRun(network::run({0, 0, 0}, {400, 0, 0}));
    duct->setInsulationDisplayMode(4);

    za2optionstype display;
    duct->getDisplayTraits(display, Presentation::kDoubleLine);

    EXPECT_EQ(display.insulationMode, InsulationMode::kNone);
}

TEST_F(Segment, ADeadLinkGoesAlsoWhenBothEndsAreTaken) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {400, 0, 0});
    // Two nodes share the end at 400, so with the second erased both ends are still taken and
    // there is nothing to cap. The dead link must go all the same.
    const AcDbObjectId nodes[] = {addNode({0, 0, 0}), addNode({400, 0, 0}), addNode({400, 0, 0})};
    for (const AcDbObjectId node : nodes) {
        link(duct, node);
    }
    openForWrite(nodes[1])->erase();

    writeRun(duct)->capOpenEnds();

    EXPECT_THAT(neighboursOf(duct), ElementsAre(nodes[0], nodes[2]));
}

TEST_F(Segment, APickTakesTheAxisOrAFreeEnd) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0});
    link(duct, addNode({1000, 0, 0}));
    PartPick pick;
    // The point is passed by value: isEditable moves this copy onto the run, and the copy is the
    // answer.
    const auto picked = [&](AcGePoint3d point, AcGeVector3d direction = {0, 0, -1}) {
        return readRun(duct)->isEditable(point, 10, direction, pick, false, false)
                   ? std::optional(point)
                   : std::nullopt;
    };

    // Within 10 of the axis the foot on it is given, and near the free start the start itself. At
    // 996 the taken end gives nothing, and 11 is too far both beside the axis and beyond the
    // start.
    EXPECT_THAT(picked({300, 5, 900}), Optional(IsAt(300, 0, 0)));
    EXPECT_THAT(picked({4, 5, 900}), Optional(IsAt(0, 0, 0)));
    EXPECT_EQ(picked({996, 5, 900}), std::nullopt);
    EXPECT_EQ(picked({300, 11, 900}), std::nullopt);
    EXPECT_EQ(picked({-11, 0, 900}), std::nullopt);
    // Seen along its axis a run is one spot, so the middle is given, and first is the end that
    // faces the viewer.
    EXPECT_THAT(picked({5000, 5, 0}, {-1, 0, 0}), Optional(IsAt(500, 0, 0)));
    EXPECT_TRUE(pick.parallel);
    EXPECT_THAT(pick.first, IsAt(1000, 0, 0));
}

TEST_F(Segment, ARectangularDuctIsMetOnItsWall) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0}, network::rectangular(400, 200));
    const ReferenceLine fromAbove{{300, 50, 900}, {0, 0, -1}};
    // The line down at (300, 50) meets the top wall, half of 200 above the axis.
    EXPECT_THAT(ConnectionInfoEx(duct, 0, &fromAbove).position(), IsAt(300, 50, 100));

    EXPECT_TRUE(readRun(duct)->isNearLine({300, 205, 0}, 10, {0, 0, 1}));
    EXPECT_FALSE(readRun(duct)->isNearLine({300, 215, 0}, 10, {0, 0, 1}));

    // Held to the box of the duct: x comes back to 1000 and y to -200, while z = 20 is inside and
    // stays. A point within the box is refused.
    AcGePoint3d point(1010, -300, 20);
    EXPECT_TRUE(readRun(duct)->getCenterPoint(point));
    EXPECT_THAT(point, IsAt(1000, -200, 20));
    point.set(10, 10, 10);
    EXPECT_FALSE(readRun(duct)->getCenterPoint(point));
}

TEST_F(Segment, TheBodyIsAsLargeAsSizeAndClearanceSay) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0}, network::rectangular(400, 200));
    za2optionstype options;
    options.presentation = Presentation::kSolid;
    options.bodyEnlargement = 25;
    GeometryModel body;

    readRun(duct)->buildBodyModel(body, {}, options);

    // The clearance of 25 widens the section, to 200 + 25 and 100 + 25, but not the length.
    EXPECT_THAT(gm_extents(body).value().maxPoint(), IsAt(1000, 225, 125));
    EXPECT_THAT(recordEntity(duct), Not(IsEmpty()));
}

TEST_F(Segment, APipeIsDrawnByItsOuterDiameterAndCountedByItsBore) {
    const auto pipe = writeRun(network::run({0, 0, 0}, {1000, 0, 0}, network::steelPipe(15)));
    VolumeTotals totals;

    pipe->collectForSection(totals);

    EXPECT_NEAR(totals.heatingFlowRunVolume, std::numbers::pi / 4 * 16.1 * 16.1 * 1000, 1);
    EXPECT_EQ(+PartDwp(*pipe, RecordMode::kGeometry).size.first, +pipe->getDuctSize().second);
    EXPECT_EQ(+PartDwp(*pipe, RecordMode::kReport).dn, 15);
}

TEST_F(Segment, ARecordOrAStoreGivesTheSameRunBack) {
    const auto duct =
        writeRun(network::run({0, 0, 0}, {3000, 1000, 0}, network::rectangular(400, 200)));
    const double length = duct->lengthFactor();

    duct->applyPartRecord(PartDwp(*duct, RecordMode::kProperties), RecordMode::kProperties);
    EXPECT_EQ(duct->lengthFactor(), length);

    QVar2 store;
    PartStyleRecord style;
    ASSERT_TRUE(duct->writeVariables(store, &style));
    const ZIRNPathwaySegment copy(store);
    EXPECT_THAT(copy.endPoint(), IsAt(3000, 1000, 0));
    EXPECT_TRUE(copy.hasSameSize(duct.get()));
    EXPECT_EQ(copy.variables().get(Var::kSerieProductText), u"Rectangular duct");
    EXPECT_THAT(wideToAstr(style.linetypeName), StrCaseEq("DASHDOT"));
}

// Streams.

/// A round duct 200 from x = 0 to 1000 whose first wall is hidden from 300 to 400.
Stream oldestRun() {
    Stream part = Stream().i16(9841).i8('D').u8(1).xyz(500, 0, 0).xyz(0, 0, 1);
    part.text16("SPIRO").text16("").i16(0).text16("").text16("").text16("").i8(0);
    part.i32(1).u8(0).f32(300).f32(400);
    Stream pathway = Stream().zeros(3 + 12).i16(1).zeros(2);
    pathway.i16(7).hardPointer().i16(7).hardPointer().zeros(6 * 4 + 2 + 4).i8(0).i8(0);
    return part.then(pathway).xyz(1, 0, 0).f64(1000).i16(0).i16(200).i16(200);
}

TEST_F(Segment, TheOldestStreamsNameTheSerieByItsIdAndBringTheirHiddenLines) {
    appendStoredEntity(drawing(), "ZIRNPathwaySegment", oldestRun());
    saveAndRestart();
    const auto duct = readRun(lastEntity());

    GeometryModel outline;
    ASSERT_EQ(duct->getCachedOutline({0, 0, -1}, Presentation::kDoubleLine, outline),
              OutlineState::kComplete);
    std::vector<std::tuple<int, AcGePoint3d, AcGePoint3d>> lines;
    for (const ModelElement& line : gm_elements(outline)) {
        lines.emplace_back(line.lineKind(), line.vertices().front(), line.vertices().back());
    }
    // The first wall falls into three: 0 to 300, the hidden 300 to 400, and 400 to 1000. The
    // hidden line runs backwards, and ElementsAre holds both that and the order of the lines. The
    // second wall and the axis stay whole.
    EXPECT_THAT(lines,
                ElementsAre(FieldsAre(LineKind::kOutline, IsAt(0, 100, 0), IsAt(300, 100, 0)),
                            FieldsAre(LineKind::kHidden, IsAt(400, 100, 0), IsAt(300, 100, 0)),
                            FieldsAre(LineKind::kOutline, IsAt(400, 100, 0), IsAt(1000, 100, 0)),
                            FieldsAre(LineKind::kOutline, IsAt(0, -100, 0), IsAt(1000, -100, 0)),
                            FieldsAre(LineKind::kEntity, IsAt(0, 0, 0), IsAt(1000, 0, 0))));
    EXPECT_EQ(duct->getProductCode(), "SPIRO");
}

TEST_F(Segment, BothLayoutsEndInTheSameFieldsAndReadBackEqual) {
    const auto duct =
        writeRun(network::run({0, 0, 0}, {0, 1000, 0}, network::rectangular(400, 200)));
    duct->setDescription(u"ä");
    // The fields that a run adds at the end: axis, length, shape, width, height and a last 0, 40
    // bytes in both layouts.
    const std::string own = Stream().xyz(0, 1, 0).f64(1000).i16(1).i16(400).i16(200).i16(0).bytes();
    const std::string current = filedFields(*duct);
    EXPECT_THAT(current, EndsWith(own));

    AcDbMemoryFiler filer;
    {
        // Ends with the block, so the stream is read back outside it and the layout has to be
        // known from the bytes.
        const PreviousReleaseScope previous;
        requireOk(duct->dwgOutFields(filer));
    }
    EXPECT_THAT(filer.bytes(), AllOf(EndsWith(own), HasSubstr(Stream().text16("\xE4").bytes())));

    ZIRNPathwaySegment back;
    ASSERT_EQ(Stream().raw(filer.bytes()).readInto(back), Acad::eOk);
    EXPECT_EQ(back.formatVersion(), FormatVersion::kPreviousRelease);
    EXPECT_EQ(back.description(), u"ä");
    EXPECT_THAT(back.endPoint(), IsAt(0, 1000, 0));
}

TEST_F(Segment, AStreamThatIsCutAnywhereIsNotRead) {
    const std::string whole = filedFields(*readRun(network::run({0, 0, 0}, {1000, 0, 0})));
    for (std::size_t size = 0; size < whole.size(); ++size) {
        ZIRNPathwaySegment cut;
        EXPECT_NE(Stream().raw(whole.substr(0, size)).readInto(cut), Acad::eOk) << size;
    }
}

TEST_F(Segment, AnAbsurdRunFromADamagedFileHangsNothing) {
    const std::string whole = filedFields(*readRun(network::run({0, 0, 0}, {1000, 0, 0})));
    // Axis, length, shape with both sizes, and the last number: the 40 bytes that are replaced
    // below, so this must follow the layout.
    constexpr std::size_t kOwnBytes = 24 + 8 + 6 + 2;
    // NaN makes length <= 0 false, so that test alone would let it through. With x = 0 the axis
    // has no direction either.
    for (const double length : {0.0, -5.0, 1e30, std::nan("")}) {
        for (const double x : {0.0, 1.0}) {
            Stream stream = Stream().raw(whole.substr(0, whole.size() - kOwnBytes));
            auto damaged = std::make_unique<ZIRNPathwaySegment>();
            // The zeros take the size away too. Reading still succeeds; it is marking, drawing and
            // listing that must come to an end.
            ASSERT_EQ(stream.xyz(x, 0, 0).f64(length).zeros(8).readInto(*damaged), Acad::eOk);
            const AcDbObjectId id = appendEntity(std::move(damaged));

            GeometryModel marks;
            readRun(id)->addAxisToModel(marks, AcGeVector3d::kZAxis);
            recordEntity(id);
            EXPECT_THAT(run("LIST L \"\""), HasSubstr("Delta X"));
        }
    }
}

}  // namespace
