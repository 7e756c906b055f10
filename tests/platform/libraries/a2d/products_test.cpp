/*
 * Checks the geometry that the za2 functions derive from part records: ports, collars, measures,
 * symbols, bodies with insulation and clearance, wells and manifolds. Most tests fill a dwptype
 * with the helpers from parts.h, draw it into an empty GeometryModel and compare extents or single
 * points on lines with values worked out by hand. Ports come up throughout, because symbols are
 * joined to them, reductions start at them and bodies must not grow past them. The last test
 * drives a dialog through scripted answers.
 */
#include <set>

#include "platform/libraries/frame/library_dialog.h"
#include "platform/windows/ui/user.h"
#include "tests/platform/libraries/a2d/parts.h"

namespace {

using namespace Presentation;
using ::testing::ElementsAre;
using ::testing::Optional;
using ::testing::SizeIs;

// Keeps the order in which za2_ports lists the ports, which the tests compare as well.
std::vector<AcGePoint3d> portPoints(const dwptype& part, PartSpace space = PartSpace::kWorld) {
    std::vector<AcGePoint3d> points;
    for (const PartPort& port : za2_ports(part, space)) {
        points.push_back(port.point);
    }
    return points;
}

GeometryModel drawnDevice(const dwptype& device, const za2optionstype& options,
                          const ProductSymbol& symbol = {}) {
    GeometryModel model;
    za2_drawDevice(model, kPlan, device, options, symbol);
    return model;
}

// Parts are centred at height 500. A length of 300 puts the ports of 'M' at x = -150 and 150, and
// with no shape at all the diameter of 200 stands in for the half length. The two legs of 'v' are
// 40 each, along x and z. For 'r' the last two codes choose where each port sits, and half of 600
// gives x = 300. A type without a rule, such as '!', yields an empty list.
TEST(Ports, FollowTheShape) {
    const auto of = [](char type, const std::vector<int16_t>& shape) {
        return portPoints(partAt({0, 0, 500}, type, roundSize(200), shape));
    };
    EXPECT_THAT(of('M', {130, 0, 300}), ElementsAre(IsAt(-150, 0, 500), IsAt(150, 0, 500)));
    EXPECT_THAT(of('M', {}), ElementsAre(IsAt(-200, 0, 500), IsAt(200, 0, 500)));
    EXPECT_THAT(of('v', {132, 0, 40}), ElementsAre(IsAt(40, 0, 500), IsAt(0, 0, 540)));
    EXPECT_THAT(of('S', {112, 200, 200, 0, 109}), ElementsAre(IsAt(0, 0, 500)));
    EXPECT_THAT(of('r', {300, 600, 100, 500, 0, 60, 0, 301, 302}),
                ElementsAre(IsAt(300, 0, 700), IsAt(300, 0, 300)));
    EXPECT_THAT(of('r', {300, 600, 100, 500, 0, 60, 0, 303, 306}),
                ElementsAre(IsAt(-300, 0, 700), IsAt(250, 0, 250)));
    EXPECT_THAT(of('w', {602, 150}), ElementsAre(IsAt(-37.5, 0, 450), IsAt(37.5, 0, 450)));
    EXPECT_THAT(of('y', {703, 800, 400, 300}), ElementsAre(IsAt(-200, 0, 300), IsAt(200, 0, 300)));
    EXPECT_THAT(of('!', {}), ElementsAre());
}

TEST(Ports, AreGivenInThreeSpaces) {
    dwptype terminal = airTerminalAt({2000, 0, 2500});
    // The part's own x axis now points along world y. The port at (-400, 0, 0) in part space
    // becomes the offset (0, -400, 0), and adding the position gives (2000, -400, 2500).
    terminal.xDirection = kY;

    EXPECT_THAT(portPoints(terminal, PartSpace::kWorld), ElementsAre(IsAt(2000, -400, 2500)));
    EXPECT_THAT(portPoints(terminal, PartSpace::kOffset), ElementsAre(IsAt(0, -400, 0)));
    EXPECT_THAT(portPoints(terminal, PartSpace::kPart), ElementsAre(IsAt(-400, 0, 0)));
    EXPECT_THAT(za2_port(terminal, PartSpace::kOffset, 0)->direction, IsAt(0, -1, 0));
    // The terminal has one port, so index 1 gives an empty result.
    EXPECT_FALSE(za2_port(terminal, PartSpace::kWorld, 1));
}

TEST(Ports, OfAModelComeBeforeThoseOfTheShape) {
    GeometryModel product;
    gm_addBox(product, 1, {}, kX, kZ, 100, 100, 60);
    // Both connection points are returned and the shape's own port at -400 is not among them.
    gm_addConnectionPoint(product, {4, 0, {0, 0, 30}, kZ, kX, {}});
    gm_addConnectionPoint(product, {9, 7, {50, 0, 0}, kX, kZ, {}});
    dwptype terminal = airTerminalAt({1000, 0, 0});
    terminal.model = product;

    EXPECT_THAT(portPoints(terminal), ElementsAre(IsAt(1000, 0, 30), IsAt(1050, 0, 0)));
    EXPECT_GT(za2_port(terminal, PartSpace::kPart, 0)->typeCode, 0);
    // The last argument finds the connection point stored with 9, although it is second in the
    // list and the index given is 0. The first point was stored with 0 as its second value, yet
    // its port reports a code above 0.
    EXPECT_EQ(za2_port(terminal, PartSpace::kPart, 0, 9)->typeCode, 7);
    // The drawn extents are those of the stored box, 50 to each side and 30 up, and not those of
    // the shape.
    EXPECT_THAT(gm_extents(drawnDevice(terminal, shownAs(kSolid)))->maxPoint(), IsAt(1050, 50, 30));
}

TEST(Ports, ThatArePredefinedStayWhereTheyWereStored) {
    dwptype stub = partAt({100, 0, 0}, 'r', roundSize(21), {300, 1, 1, 1, 0, 0, 0, 301, 302});
    stub.xDirection = kY;
    // With these fields set the stored port replaces the two that the shape would give. Its offset
    // is added without turning it by the part's axes: (100, 0, 0) plus (10, 20, 30) is (110, 20,
    // 30), whereas a turned offset would end at (80, 10, 30).
    stub.externalFunction = 4;
    stub.portCount = 1;
    stub.ports[0].offset = AcGeVector3d(10, 20, 30);
    stub.ports[0].direction = kX;

    EXPECT_THAT(portPoints(stub), ElementsAre(IsAt(110, 20, 30)));
}

TEST(Collar, MovesThePortDownToNoLength) {
    dwptype terminal = airTerminalAt({});
    EXPECT_EQ(za2_collarLength(terminal), 150);
    EXPECT_EQ(za2_collarRange(terminal)->maximum, 300);
    EXPECT_FALSE(za2_collarRange(partAt({}, 'S', roundSize(125), {112, 125})));

    // The port lies 250 plus the collar length from the centre, so 200.5 gives -450.5 and 0 gives
    // -250. The fraction must survive although the shape codes are whole numbers.
    za2_setCollarLength(terminal, 200.5);
    EXPECT_THAT(portPoints(terminal), ElementsAre(IsAt(-450.5, 0, 0)));
    za2_setCollarLength(terminal, 0);
    EXPECT_THAT(portPoints(terminal), ElementsAre(IsAt(-250, 0, 0)));
}

TEST(Measures, ComeFromTheBody) {
    const dwptype silencer = partAt({0, 0, 2500}, 'N', roundSize(200), {130, 50, 900});
    // Half of 200 plus 50 of insulation gives 150. For a component the lower extent is a positive
    // distance, while for the device below it is signed, -200. Neither includes the height of the
    // position.
    EXPECT_NEAR(za2_componentVerticalExtents(silencer).lower, 150, 1e-6);
    EXPECT_NEAR(za2_dimensions(silencer)->length, 900, 1e-6);
    EXPECT_FALSE(za2_dimensions({}));

    const dwptype terminal = airTerminalAt({0, 0, 2500});
    EXPECT_NEAR(za2_deviceVerticalExtents(terminal, kX, kZ).lower, -200, 1e-6);
    // With the part's x axis pointing down, the port end at x = -400 becomes the highest point.
    EXPECT_NEAR(za2_deviceVerticalExtents(terminal, -kZ, kX).upper, 400, 1e-6);
}

TEST(Symbol, OfAnySizeIsJoinedToItsPorts) {
    const dwptype damper = partAt({}, PartType::kFlowDamper, roundSize(200), {130, 0, 300});
    za2optionstype options = shownAs(kSingleLine);
    options.symbolSize = 0.5;
    GeometryModel model;

    za2_drawComponent(model, kPlan, damper, options);

    // A symbol size of 0.5 halves the height from 100 to 50, but the lines still reach the port at
    // x = 150.
    EXPECT_THAT(extentsOf(model, LineKind::kOutline).maxPoint(), IsAt(150, 50, 0));
    // The symbol ends at x = -75, half of 150, and the joining line covers -150 to -75. So -76 is
    // on that line and -70 is already inside the symbol, where no outline runs along the axis.
    EXPECT_TRUE(hasOutlineThrough(model, {-76, 0, 0}));
    EXPECT_FALSE(hasOutlineThrough(model, {-70, 0, 0}));
}

TEST(Symbol, OfEachKindOfComponentIsAnother) {
    std::set<std::string> symbols;
    for (const char type : {PartType::kFlowDamper, PartType::kFireDamper, PartType::kSilencer,
                            PartType::kOtherAirComponent, PartType::kStopValve}) {
        GeometryModel model;
        za2_drawComponent(model, kPlan, partAt({}, type, roundSize(200)), shownAs(kDoubleLine));
        // The raw record bytes serve as the key, so two types with the same drawing would collapse
        // into one entry and the set would hold fewer than five.
        symbols.emplace(reinterpret_cast<const char*>(model.records().data()),
                        model.records().size_bytes());
    }
    EXPECT_THAT(symbols, SizeIs(5));
}

TEST(Symbol, OfTheProductIsScaledAndStandsForTheBodyExceptAmongSolids) {
    const dwptype terminal = airTerminalAt({});
    ProductSymbol symbol;
    gm_addLine(symbol.model, LineKind::kDetail, {-10, -5, 0}, {10, 5, 0});
    // The symbol reaches 10 by 5 from its centre. Uniform scaling takes the factor 15 for both
    // axes, giving 150 and 75. Scaling per axis takes 15 and 30, giving 150 and 150, and scaling
    // by length takes 7, giving 70 and 35.
    for (const auto& [scaling, x, y] :
         {std::tuple{SymbolScaling::kUniform, 150, 75}, std::tuple{SymbolScaling::kNone, 10, 5},
          std::tuple{SymbolScaling::kPerAxis, 150, 150},
          std::tuple{SymbolScaling::kByLength, 70, 35}}) {
        symbol.scaling = scaling;
        const GeometryModel model = drawnDevice(terminal, shownAs(kSingleLine), symbol);
        EXPECT_THAT(extentsOf(model, LineKind::kDetail).maxPoint(), IsAt(x, y, 0));
        // The outline consists of the joining line alone. It starts at the port at -400 and ends
        // at the symbol's edge, so it grows longer as the symbol gets smaller.
        EXPECT_THAT(extentsOf(model, LineKind::kOutline).minPoint(), IsAt(-400, 0, 0));
        EXPECT_THAT(extentsOf(model, LineKind::kOutline).maxPoint(), IsAt(-x, 0, 0));
    }
    const GeometryModel solid = drawnDevice(terminal, shownAs(kSolid), symbol);
    // Among solids the extents reach the port and the full body, which the small symbol could not
    // do.
    EXPECT_THAT(gm_extents(solid)->minPoint(), IsAt(-400, -200, -200));
}

TEST(Component, AmongSolidsIsKnownByLinesOnItsCasing) {
    for (const auto& [type, reach] :
         {std::pair{PartType::kFlowDamper, 75.0}, std::pair{PartType::kZoneValve, 100.0}}) {
        GeometryModel model;
        za2_drawComponent(model, kPlan, partAt({}, type, roundSize(100), {130, 0, 200}),
                          shownAs(kSolid));

        const auto passes = [&](const AcGePoint3d& point) {
            return std::ranges::any_of(linesOf(model, LineKind::kDetail),
                                       [&](const ModelEdge& line) { return touches(line, point); });
        };
        // The casing has radius 50 and runs from x = -100 to 100. The lines must lie on its
        // surface, on top at z = 50 and at the side at y = 50, and must not widen the extents. The
        // reach along x depends on the type.
        EXPECT_TRUE(passes({0, 0, 50}));
        EXPECT_TRUE(passes({reach, 50, 0}));
        EXPECT_THAT(gm_extents(model)->maxPoint(), IsAt(100, 50, 50));
    }
}

TEST(Component, OfAPipeCanBeItsBodyAloneAmongDoubleLines) {
    for (const auto& [systemType, presentation, hasSymbol] :
         {std::tuple{20, kDoubleLine, false}, std::tuple{20, kSingleLine, true},
          std::tuple{0, kDoubleLine, true}}) {
        dwptype valve = partAt({}, PartType::kZoneValve, roundSize(100), {130, 0, 100});
        valve.systemType = systemType;
        za2optionstype options = shownAs(presentation);
        options.options = DisplayOption::kValvesAsBodies;
        GeometryModel model;

        za2_drawComponent(model, kPlan, valve, options);

        // The point (25, 25) lies halfway to the corner of the body, on a line of the symbol but
        // not of the bare body. The point (0, 50) lies on the side of the body, which single lines
        // do not show. The option takes the symbol away when system type 20 meets double lines,
        // and not in the other two rows.
        EXPECT_EQ(hasOutlineThrough(model, {25, 25, 0}), hasSymbol);
        EXPECT_EQ(hasOutlineThrough(model, {0, 50, 0}), presentation == kDoubleLine);
    }
}

TEST(StoredModel, TakesInsulationAndClearanceAsTheBoxRoundIt) {
    GeometryModel product;
    gm_addBox(product, LineKind::kOutline, {}, kX, kZ, 200, 300, 300);
    dwptype part = partAt({}, PartType::kFlowDamper, roundSize(200));
    // The 200 long axis of the box now runs along world y, so the half sizes are 150, 100 and 150.
    part.xDirection = kY;
    part.model = product;
    for (const auto& [insulation, clearance] :
         {std::pair{50, 0}, {0, 100}, {50, 100}, {0, -20}, {0, 0}}) {
        part.serieKey.thickness = insulation;
        za2optionstype options = shownAs(kSolid);
        options.bodyEnlargement = clearance;
        GeometryModel component;
        GeometryModel box;

        za2_drawComponent(component, kPlan, part, options);
        za2_drawBox(box, kPlan, part, options);

        // Insulation and clearance add up. With 50 and 100 the margin is 150, so the component
        // reaches (300, 100, 300) and the box (300, 250, 300). The component does not grow along
        // its axis, the box does. A clearance of -20 shrinks both.
        const double margin = insulation + clearance;
        EXPECT_THAT(gm_extents(component)->maxPoint(), IsAt(150 + margin, 100, 150 + margin));
        EXPECT_THAT(gm_extents(box)->maxPoint(), IsAt(150 + margin, 100 + margin, 150 + margin));
        // Clearance widens the body without adding insulation lines.
        EXPECT_EQ(linesOf(component, LineKind::kInsulation).empty(), insulation == 0);
    }
}

// The growth vectors hold 1 for a side that takes the margin and 0 for a side with a port.
// Straight parts have ports at both ends of x, so they grow in y and z. The bends have ports at
// high x and high z, so there the low corner grows on all axes and the high corner in y alone.
// With insulation 50 and clearance 70, a bend reaches from -220 on each axis to (300, 220, 300).
TEST(Component, GrowsOnAllSidesButAtItsPorts) {
    const AcGeVector3d across(0, 1, 1);
    const struct {
        std::vector<int16_t> shape;
        AcGePoint3d low;
        AcGePoint3d high;
        AcGeVector3d growthLow;
        AcGeVector3d growthHigh;
    } cases[] = {
        {{}, {-200, -100, -100}, {200, 100, 100}, across, across},
        {{130, 0, 300}, {-150, -100, -100}, {150, 100, 100}, across, across},
        {{132, 0, 300}, {-100, -100, -100}, {300, 100, 300}, {1, 1, 1}, kY},
        {{133, 200, 200, 200, 300, 300}, {-100, -100, -100}, {300, 100, 300}, {1, 1, 1}, kY},
    };
    for (const auto& each : cases) {
        for (const auto& [insulation, clearance] : {std::pair{0, 0}, {50, 0}, {0, 50}, {50, 70}}) {
            SCOPED_TRACE(testing::Message() << testing::PrintToString(each.shape) << ", insulation "
                                            << insulation << ", clearance " << clearance);
            dwptype part = partAt({}, PartType::kFlowDamper, roundSize(200), each.shape);
            part.serieKey.thickness = insulation;
            za2optionstype options = shownAs(kSolid);
            options.bodyEnlargement = clearance;
            GeometryModel model;

            za2_drawComponent(model, kPlan, part, options);

            const double margin = insulation + clearance;
            const AcDbExtents body = gm_extents(model).value();
            const AcGePoint3d low = each.low - each.growthLow * margin;
            const AcGePoint3d high = each.high + each.growthHigh * margin;
            EXPECT_THAT(body.minPoint(), IsAt(low.x, low.y, low.z));
            EXPECT_THAT(body.maxPoint(), IsAt(high.x, high.y, high.z));
        }
    }
}

TEST(Component, KeepsItsClearanceRoundItsReductions) {
    dwptype damper = partAt({}, PartType::kFlowDamper, roundSize(200), {130, 0, 300});
    damper.reductionCount = 1;
    // The reduction starts at the second port, x = 150, and runs 100 further to diameter 400. Its
    // end at x = 250 is the new connection and gets no clearance, while across it the radius of
    // 200 plus 50 gives 250.
    damper.reductions[0] = {1, 1, {100, 0, 0}, roundSize(400), 0};
    za2optionstype options = shownAs(kSolid);
    options.bodyEnlargement = 50;
    GeometryModel model;

    za2_drawComponent(model, kPlan, damper, options);

    EXPECT_THAT(gm_extents(model)->maxPoint(), IsAt(250, 250, 250));
}

TEST(Symbol, IsJoinedToPortsAboveAndBelowIt) {
    const GeometryModel terminal = drawnDevice(airTerminalAt({}), shownAs(kSingleLine));
    // The height matters although the view is a plan: this point lies 100 below the port, so the
    // joining line has to change level.
    EXPECT_TRUE(hasOutlineThrough(terminal, {-150, 0, -100}));

    const GeometryModel radiator =
        drawnDevice(partAt({}, 'r', roundSize(21), {300, 600, 100, 500, 0, 60, 0, 301, 302}),
                    shownAs(kSingleLine));
    // The radiator's ports lie 200 above and below its centre. Points 10 short of each show that
    // both are reached by a line going up or down.
    EXPECT_TRUE(hasOutlineThrough(radiator, {300, 0, 190}));
    EXPECT_TRUE(hasOutlineThrough(radiator, {300, 0, -190}));
}

TEST(Device, ReachesItsRunThroughAReduction) {
    dwptype terminal = airTerminalAt({2000, 0, 0});
    terminal.reductionCount = 1;
    terminal.reductions[0] = {0, 1, {-50, 0, 0}, roundSize(160), 0};

    // The port is at x = 1600 and the reduction runs 50 further, so the single line must reach
    // 1550.
    EXPECT_TRUE(hasOutlineThrough(drawnDevice(terminal, shownAs(kSingleLine)), {1550, 0, 0}));
    // Halfway along, at 1575, the radius is the mean of 62.5 and 80, which is 71.25.
    EXPECT_TRUE(hasOutlineThrough(drawnDevice(terminal, shownAs(kDoubleLine)), {1575, 71.25, 0}));
}

TEST(Box, KeepsItsTrueOutlineAmongSingleLines) {
    dwptype box = partAt({}, PartType::kDistributionBox, {});
    box.dimensions.assign(std::array{600, 400, 300});
    za2optionstype options = shownAs(kSingleLine);
    // The outline must stay at half of 600 by 400. Applying this factor would shrink it to 60 by
    // 40.
    options.symbolSize = 0.2f;
    GeometryModel model;

    za2_drawBox(model, kPlan, box, options);

    EXPECT_THAT(extentsOf(model, LineKind::kOutline).maxPoint(), IsAt(300, 200, 0));
}

// The well has radius 250 and reaches 400 above and below its centre at x = 1000. At y = 150 the
// wall is 200 from the centre, since 250 squared less 150 squared is 200 squared, so the run is
// stretched to x = 1200. A run at height 401 passes above the well and gets no point.
TEST(Well, IsMetAtItsWall) {
    const int16_t shape[] = {ShapeCode::kRoundWell, 500, 800, 110};
    const AcGeMatrix3d placement = gm_frame({1000, 0, 0}, kX, kZ);

    EXPECT_THAT(za2_fitRunToWell(shape, placement, {1100, 150, 0}, kX),
                Optional(IsAt(1200, 150, 0)));
    EXPECT_FALSE(za2_fitRunToWell(shape, placement, {1100, 0, 401}, kX));
    // The line of sight is followed back from the given point too: it starts at height 0 and still
    // finds the top at 400.
    EXPECT_THAT(za2_hitWell(shape, placement, {1000, 0, 0}, -kZ, 50), Optional(IsAt(1000, 0, 400)));
    // The point is 10 outside the wall, so a tolerance of 20 finds the well and one of 5 does not.
    EXPECT_TRUE(za2_hitWell(shape, placement, {1260, 0, 0}, -kZ, 20));
    EXPECT_FALSE(za2_hitWell(shape, placement, {1260, 0, 0}, -kZ, 5));
}

TEST(Manifold, HasItsMainPipeFirstAndOutletsInARow) {
    const std::vector<int16_t> shape{710, 200, 50, 2, 100, 50, 90, 50, 0, 270};
    const Manifold manifold = Manifold::fromShape(shape).value();
    const std::vector<PortRecord> ports = manifold.generatePortData();

    EXPECT_EQ(manifold.toShape(), shape);
    ASSERT_THAT(ports, SizeIs(3));
    // Ports stand 50 apart along x and 50 from the axis. The angles 90, 0 and 270 turn them to +z,
    // +y and -z.
    EXPECT_THAT(ports[0].offset.get(), IsAt(50, 0, 50));
    EXPECT_THAT(ports[1].offset.get(), IsAt(100, 50, 0));
    EXPECT_THAT(ports[2].offset.get(), IsAt(150, 0, -50));
    // The shape needs all ten numbers. Without the last one the second outlet has no angle, so
    // nothing is built.
    EXPECT_FALSE(Manifold::fromShape(std::span(shape).first(9)));

    GeometryModel model;
    manifold.generateModel(model);
    EXPECT_THAT(gm_extents(model)->maxPoint(), IsAt(200, 50, 50));
}

TEST(Manifold, OnlyTheMainPipeCanJoinAtAnEnd) {
    // After 270 the main pipe goes on to the start of the manifold, whereas an outlet wraps round
    // to 0. An end position asked for an outlet also falls back to 0.
    EXPECT_EQ(Manifold::nextPipePos(270, true), Manifold::kAtStart);
    EXPECT_EQ(Manifold::nextPipePos(270, false), 0);
    EXPECT_EQ(Manifold::validPipePos(Manifold::kAtEnd, true), Manifold::kAtEnd);
    EXPECT_EQ(Manifold::validPipePos(Manifold::kAtEnd, false), 0);
}

TEST(LinetypeDialog, TakesOnlyWhatItOffers) {
    const std::string offered[] = {"CONTINUOUS", "DASHED"};
    // The options are kept across the rounds, so the order of the rows matters: the refused WAVY
    // must leave the DASHED of the round before.
    za2optionstype options;
    for (const auto& [chosen, isTaken, left] :
         {std::tuple{"dashed", true, "DASHED"}, std::tuple{"WAVY", false, "DASHED"},
          std::tuple{"", true, ""}}) {
        // The scripted answer is queued before the call that opens the dialog. A name typed in
        // lower case is stored in the spelling of the offered list.
        LibraryDialogScript::push({{{"linetypeName", chosen}}, IDOK});
        EXPECT_EQ(za2_change_all_linetypes({}, options, offered), isTaken);
        EXPECT_EQ(options.linetypeName.str(), left);
    }
}

}  // namespace
