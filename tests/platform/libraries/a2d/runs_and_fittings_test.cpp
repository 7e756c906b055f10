/*
 * Draws straight runs and fittings into a GeometryModel and measures what comes out: extents, the
 * number of lines of one kind, and points an outline must or must not pass through. Records come
 * from runOf and fittingOf, options from shownAs, and the two drawn overloads hand both to the za2
 * functions in plan view. Expected coordinates follow from the record: runs lie around level 2500
 * between x = 0 and x = 1000, while fittings sit about the origin with their ports given by
 * direction and length. The closing test checks no shapes but feeds eight drawing functions with
 * damaged records.
 */
#include <cmath>
#include <random>

#include "tests/platform/libraries/a2d/parts.h"

namespace {

using namespace Presentation;
using ::testing::IsEmpty;
using ::testing::Not;
using ::testing::SizeIs;

// The point of a part is the middle of the run, so a length of 1000 about x = 500 gives ends at x
// = 0 and x = 1000. The extents expected in the tests depend on these numbers.
dwptype runOf(SizeTriple size, int16_t insulation = 0) {
    dwptype run = partAt({500, 0, 2500}, PartType::kSegment, size);
    run.dimensions.set(0, 1000);
    run.serieKey.thickness = insulation;
    return run;
}

// The neighbour atEnd sits at the far end, x = 1000. By default it is an empty record, so the end
// is drawn as a free one.
GeometryModel drawn(const dwptype& run, const za2optionstype& options, const dwptype& atEnd = {}) {
    GeometryModel model;
    za2_drawSegment(model, kPlan, {}, run, atEnd, options);
    return model;
}

struct Leg {
    AcGeVector3d direction;
    double length;
    SizeTriple size;
};

// Directions may have any length but zero, because they are normalised before use: {1, 1, 0} with
// length 400 ends 400 from the origin, not 566. Legs become ports in the order given, and there
// must not be more of them than the record has ports.
FittingGeometryRecord fittingOf(char type, const std::vector<Leg>& legs) {
    FittingGeometryRecord fitting;
    fitting.typeCode = type;
    for (const Leg& leg : legs) {
        PortEntry& port = fitting.ports[fitting.portCount++];
        port.direction = leg.direction.normal();
        port.offset = leg.direction.normal() * leg.length;
        port.size = leg.size;
    }
    return fitting;
}

GeometryModel drawn(const FittingGeometryRecord& fitting, const za2optionstype& options) {
    GeometryModel model;
    za2_drawFitting(model, kPlan, fitting, options, {});
    return model;
}

// Constants of one source file are initialised from top to bottom, so the sizes have to stand
// before the fittings built from them.
const SizeTriple k200 = roundSize(200);
const SizeTriple k250 = roundSize(250);
const SizeTriple kFlat = rectangularSize(600, 300);
const FittingGeometryRecord kBend = fittingOf('E', {{-kX, 250, k250}, {kY, 250, k250}});
// The two legs of the main come first and the branch last. The branch is narrower than the main,
// 200 against 250, which the tests of its mouth and saddle rely on.
const FittingGeometryRecord kTee =
    fittingOf('T', {{-kX, 150, k250}, {kX, 150, k250}, {kY, 175, k200}});

// For system type 20 the real diameter counts only when it is greater than realDiameterAbove;
// otherwise the symbol is 50 times symbolSize. So 21 with a limit of 50 gives 50, or 100 with
// coefficient 2, and 114 is real at a limit of 50 but a symbol at a limit of 114. With a limit of
// 0 even 21 stays real. The last row, of system type 0, keeps its 100 although the limit is 200.
TEST(Run, ThinPipeSeenEndOnIsASymbolAmongSingleLines) {
    for (const auto& [systemType, outer, realAbove, coefficient, diameter] :
         {std::tuple{20, 21, 50, 1, 50},
          {20, 21, 50, 2, 100},
          {20, 114, 50, 1, 114},
          {20, 114, 114, 1, 50},
          {20, 21, 0, 1, 21},
          {0, 100, 200, 1, 100}}) {
        dwptype riser = runOf(roundSize(outer));
        riser.systemType = systemType;
        // An upright axis makes the plan view look at the run end-on. The second direction has to
        // be square to it, so it moves from the default to the y axis.
        riser.xDirection = kZ;
        riser.direction = kY;
        za2optionstype options = shownAs(kSingleLine);
        options.realDiameterAbove = realAbove;
        options.symbolSize = coefficient;

        // The axis stands at y = 0, so the highest y is the radius of the circle drawn.
        EXPECT_NEAR(gm_extents(drawn(riser, options))->maxPoint().y, diameter / 2.0, 1e-6);
        EXPECT_EQ(za2_real_vertical_diameter_1D(riser, options), diameter);
    }
}

// A branch of 400 is wider than the main of 250. In the plane y = 0 the main covers only the strip
// up to 125 above and below the axis, while the branch reaches 200, so two segments 200 - 125 = 75
// high stay open and must be closed. Exactly they measure about 32600 together, and the facets
// take a little off.
TEST(Junction, LargerLegIsClosedWhereItLiesInNoOther) {
    const auto closedArea = [](uint16_t branch) {
        const GeometryModel model =
            drawn(fittingOf('T', {{-kX, 250, k250}, {kX, 250, k250}, {kY, 250, roundSize(branch)}}),
                  shownAs(kSolid));
        double area = 0;
        for (const ModelElement& element : gm_elements(model)) {
            const std::vector<AcGePoint3d> corners = element.vertices();
            // Only faces lying wholly in the plane y = 0, within 1, count as closing ones. The
            // walls of the legs leave that plane at some corner.
            if (element.form == ElementForm::kFace &&
                std::ranges::all_of(corners, [](const auto& at) { return std::abs(at.y) < 1; })) {
                // Half the cross product of the diagonals is the area of a flat quadrilateral, so
                // these faces need four corners. Where the last corner is repeated, the same
                // formula gives the area of the triangle.
                area +=
                    (corners[2] - corners[0]).crossProduct(corners[3] - corners[1]).length() / 2;
            }
        }
        return area;
    };
    // Two segments of a circle, 75 high, less what its facets cut off.
    EXPECT_NEAR(closedArea(400), 32000, 700);
    // With equal sizes the circle of the branch stays within the strip of the main, so not a
    // single closing face may appear.
    EXPECT_EQ(closedArea(250), 0);
}

// Radius 125 plus insulation 50 gives 175 to either side, and 2500 - 175 = 2325 and 2500 + 175 =
// 2675 as levels.
TEST(Run, InsulatedSolidReachesItsLevels) {
    const AcDbExtents extents = *gm_extents(drawn(runOf(k250, 50), shownAs(kSolid)));
    EXPECT_THAT(extents.minPoint(), IsAt(0, -175, 2325));
    EXPECT_THAT(extents.maxPoint(), IsAt(1000, 175, 2675));
}

// The lines are flat: lowest and highest point share z = 2500, and only the half widths differ,
// 125 for the duct and 125 + 50 = 175 for its insulation.
TEST(Run, DoubleLinesLieAtTheLevelOfItsAxis) {
    const dwptype run = runOf(k250, 50);
    const GeometryModel both = drawn(run, shownAs(kDoubleLine));
    EXPECT_THAT(extentsOf(both, LineKind::kOutline).minPoint(), IsAt(0, -125, 2500));
    EXPECT_THAT(extentsOf(both, LineKind::kOutline).maxPoint(), IsAt(1000, 125, 2500));
    EXPECT_THAT(extentsOf(both, LineKind::kInsulation).minPoint(), IsAt(0, -175, 2500));
    EXPECT_THAT(extentsOf(both, LineKind::kInsulation).maxPoint(), IsAt(1000, 175, 2500));

    const GeometryModel alone = drawn(run, shownAs(kDoubleLine, InsulationMode::kAlone));
    EXPECT_THAT(linesOf(alone, LineKind::kOutline), IsEmpty());
    EXPECT_THAT(linesOf(alone, LineKind::kInsulation), SizeIs(4));

    const GeometryModel bare = drawn(run, shownAs(kDoubleLine, InsulationMode::kNone));
    EXPECT_THAT(linesOf(bare, LineKind::kInsulation), IsEmpty());
}

// The section is 600 by 300 and insulated, yet neither may show. The cover reaches just 0.5 beside
// and above the axis, where a cover of the full section would reach 300 and 150.
TEST(Run, SingleLineIsItsAxisAndCoversNoMore) {
    const dwptype run = runOf(kFlat, 50);
    const GeometryModel line = drawn(run, shownAs(kSingleLine));
    EXPECT_EQ(line.size(), 2u);
    EXPECT_TRUE(hasOutlineThrough(line, {1000, 0, 2500}));

    GeometryModel cover;
    za2_coverSegment(cover, kPlan, run, shownAs(kSingleLine));
    EXPECT_THAT(gm_extents(cover)->maxPoint(), IsAt(1000, 0.5, 2500.5));
}

// The upright run stands at x = 500 from level 2000 to 3000. Its width of 600 lies along x, from
// 200 to 800, and its height of 300 along y. The cross is expected to reach the upper end and the
// outline to go down to the lower one.
TEST(Run, RiserShowsItsSectionWithACross) {
    dwptype riser = runOf(kFlat);
    riser.xDirection = kZ;
    riser.direction = kY;

    const GeometryModel model = drawn(riser, shownAs(kDoubleLine));

    EXPECT_THAT(linesOf(model, LineKind::kDetail), SizeIs(2));
    EXPECT_THAT(extentsOf(model, LineKind::kDetail).maxPoint(), IsAt(800, 150, 3000));
    EXPECT_THAT(extentsOf(model, LineKind::kOutline).minPoint(), IsAt(200, -150, 2000));
}

// A centre line needs the option that matches the shape and system of the run. With the minimum
// set to 50, the pipe of 60 has one and the pipe of 21 has none. Drawing the body for hiding
// changes nothing.
TEST(Run, CentreLineFollowsTheOptions) {
    struct Case {
        SizeTriple size;
        int16_t systemType;
        uint16_t wanted;
        bool isForHide;
        size_t lines;
    };
    for (const Case& c : {Case{k250, 0, CentreLines::kRoundDucts, false, 1},
                          Case{k250, 0, CentreLines::kRoundDucts, true, 1},
                          Case{kFlat, 0, CentreLines::kRoundDucts, false, 0},
                          Case{kFlat, 1, CentreLines::kRectangularDucts, false, 1},
                          Case{roundSize(60), 20, CentreLines::kRoundDucts, false, 0},
                          Case{roundSize(60), 20, CentreLines::kPipes, false, 1},
                          Case{roundSize(21), 20, CentreLines::kPipes, false, 0}}) {
        dwptype run = runOf(c.size);
        run.systemType = c.systemType;
        za2optionstype options = shownAs(kDoubleLine);
        options.centreLines = c.wanted;
        options.centreLineMinDiameter = 50;
        options.bodyForHide = c.isForHide;
        EXPECT_THAT(linesOf(drawn(run, options), LineKind::kEntity), SizeIs(c.lines));
    }
}

// First the plain tee shows that the end line at x = 1000 is normally there. With the two subtypes
// in the loop it must vanish, while the line at the other end, x = 0, remains.
TEST(Run, ShowsNoSeamUnderACollar) {
    dwptype tee = partAt({1000, 0, 2500}, PartType::kTee, k250);
    EXPECT_TRUE(hasOutlineThrough(drawn(runOf(k250), shownAs(kDoubleLine), tee), {1000, 0, 2500}));

    for (const int16_t collar : {902, 932 + 10}) {
        tee.subtype = collar;
        const GeometryModel model = drawn(runOf(k250), shownAs(kDoubleLine), tee);
        EXPECT_FALSE(hasOutlineThrough(model, {1000, 0, 2500}));
        EXPECT_TRUE(hasOutlineThrough(model, {0, 0, 2500}));
    }
}

// The ports lie at (-250, 0) and (0, 250), so the arcs turn about (-250, 250), at 250 from the
// axis. Half the duct width to either side gives radii of 250 - 125 = 125 and 250 + 125 = 375.
TEST(Fitting, BendIsTwoArcsAboutOneCentre) {
    const GeometryModel model = drawn(kBend, shownAs(kDoubleLine));
    std::vector<double> radii;
    for (const ModelElement& element : gm_elements(model)) {
        if (element.isCurve()) {
            EXPECT_THAT(element.curve().centre, IsAt(-250, 250, 0));
            radii.push_back(std::round(element.curve().majorAxis.length()));
        }
    }
    EXPECT_THAT(radii, ::testing::UnorderedElementsAre(125, 375));
}

// The main has its sides at y = 125 and -125, the branch at x = 100 and -100. The side of the main
// must run up to the branch, be missing across its mouth at x = 50, and the branch must not
// continue into the main at y = 60.
TEST(Fitting, TeeOpensTowardsItsBranch) {
    const GeometryModel flat = drawn(kTee, shownAs(kDoubleLine));
    EXPECT_TRUE(hasOutlineThrough(flat, {0, -125, 0}));
    EXPECT_TRUE(hasOutlineThrough(flat, {120, 125, 0}));
    EXPECT_TRUE(hasOutlineThrough(flat, {100, 130, 0}));
    EXPECT_FALSE(hasOutlineThrough(flat, {50, 125, 0}));
    EXPECT_FALSE(hasOutlineThrough(flat, {100, 60, 0}));

    // Among solids the branch starts in a saddle on the main.
    const GeometryModel solid = drawn(kTee, shownAs(kSolid));
    // At its top, z = 100, the branch meets the main of radius 125 at y = sqrt(125² - 100²) = 75,
    // far inside the flat side line at 125.
    EXPECT_TRUE(hasOutlineThrough(solid, {0, 75.02, 100}));
    EXPECT_FALSE(hasOutlineThrough(solid, {100, 60, 0}));
}

TEST(Fitting, OutlinesMeetTheRunsAndHaveNoLooseEnds) {
    FittingGeometryRecord reducing = kTee;
    reducing.reductionCount = 1;
    reducing.reductions[0] = {1, 1, {50, 0, 0}, k200, 0};
    const FittingGeometryRecord fittings[] = {
        kBend,
        kTee,
        reducing,
        fittingOf('E', {{-kX, 600, kFlat}, {{1, -1, 0}, 250, kFlat}}),
        fittingOf('R', {{-kX, 100, kFlat}, {kX, 100, k200}}),
        fittingOf('T', {{-kX, 300, k250}, {{1, 0.05, 0}, 300, k250}, {{1, 1, 0}, 400, k200}}),
        fittingOf('Y', {{-kY, 200, k200}, {{2, 1, 0}, 200, k200}, {{-2, 1, 0}, 200, k200}}),
        fittingOf('X', {{-kX, 350, kFlat}, {kX, 350, kFlat}, {kY, 350, kFlat}, {-kY, 350, k200}}),
    };
    for (const FittingGeometryRecord& fitting : fittings) {
        SCOPED_TRACE(&fitting - fittings);
        // Only the first portCount entries were filled; the rest of the array says nothing about
        // the fitting.
        for (const PortEntry& port : std::span(fitting.ports).first(fitting.portCount)) {
            const AcGePoint3d centre = AcGePoint3d::kOrigin + port.offset;
            // The cross product with the vertical gives the level direction square to the port, so
            // centre plus side is a corner of the end as seen from above.
            const AcGeVector3d side = kZ.crossProduct(port.direction) * (port.size.first / 2.0);
            const AcGeVector3d top = kZ * (port.size.second / 2.0);
            EXPECT_TRUE(hasOutlineThrough(drawn(fitting, shownAs(kSingleLine)), centre));
            EXPECT_TRUE(hasOutlineThrough(drawn(fitting, shownAs(kDoubleLine)), centre + side));
            EXPECT_TRUE(hasOutlineThrough(drawn(fitting, shownAs(kSolid)), centre + top));
        }
        const auto lines = linesOf(drawn(fitting, shownAs(kDoubleLine)), LineKind::kOutline);
        for (const ModelEdge& line : lines) {
            for (const AcGePoint3d& end : {line.start, line.end}) {
                const auto meets = [&](const ModelEdge& other) { return touches(other, end); };
                // A line touches its own ends, so one hit is certain. The second has to come from
                // another line, otherwise the end hangs loose.
                EXPECT_GE(std::ranges::count_if(lines, meets), 2) << testing::PrintToString(end);
            }
        }
    }
}

// The first leg has length 0 and only tells the size of the host. Drawing starts at the host's
// side, 250 / 2 = 125, and ends with the branch at 175, so no outline of the host itself may turn
// up below that.
TEST(Fitting, CollarLeavesItsHostToDrawItself) {
    const FittingGeometryRecord collar = fittingOf('C', {{kX, 0, k250}, {kY, 175, k200}});
    const AcDbExtents extents = extentsOf(drawn(collar, shownAs(kDoubleLine)), LineKind::kOutline);
    EXPECT_NEAR(extents.minPoint().y, 125, 0.01);
    EXPECT_THAT(extents.maxPoint(), IsAt(100, 175, 0));
}

// From the axis at z = 0 the levels are 125 + 50 = 175 with insulation, and 125 + 50 + 20 = 195
// once the enlargement is added.
TEST(Fitting, LevelsTakeInInsulationAndClearance) {
    FittingGeometryRecord bend = kBend;
    bend.serieKey.thickness = 50;
    za2optionstype options = shownAs(kSolid, InsulationMode::kNone);
    options.options = DisplayOption::kMeasuringLevels;
    options.ductInsulation = InsulationMode::kWithPart;
    EXPECT_NEAR(gm_extents(drawn(bend, options))->maxPoint().z, 175, 1e-6);

    options.bodyEnlargement = 20;
    EXPECT_NEAR(gm_extents(drawn(bend, options))->minPoint().z, -195, 1e-6);
}

TEST(Fitting, OnlyAnOpenEndHasAnArrow) {
    za2optionstype options = shownAs(kDoubleLine);
    const FittingGeometryRecord open = fittingOf(PartType::kOpenEnd, {{-kX, 0, k200}});
    EXPECT_THAT(linesOf(drawn(open, options), LineKind::kDetail), IsEmpty());

    options.openEndArrows = 1;
    // The port looks along negative x, so an arrow centred at positive x points away from the
    // connected run.
    EXPECT_GT(extentsOf(drawn(open, options), LineKind::kDetail).center().x, 0);
    const GeometryModel plug = drawn(fittingOf(PartType::kPlug, {{-kX, 0, k200}}), options);
    EXPECT_THAT(linesOf(plug, LineKind::kDetail), IsEmpty());
    EXPECT_THAT(linesOf(plug, LineKind::kOutline), Not(IsEmpty()));
}

// The fixed seed repeats the same damage on each run of one build. Between compilers it may
// differ, as the arguments of AcGeVector3d can be evaluated in any order.
TEST(Drawing, SurvivesDamagedRecords) {
    constexpr double kValues[] = {0, 0, 1, -1, 250, 1e308, NAN};
    constexpr int16_t kWords[] = {0, 1, 2, 3, -1, 200, 102, 133, 300, 602, 621, 6024, 32767};
    std::mt19937 random(2);
    const auto any = [&](const auto& choices) { return choices[random() % std::size(choices)]; };
    const auto vector = [&] { return AcGeVector3d(any(kValues), any(kValues), any(kValues)); };
    const auto size = [&] {
        return SizeTriple{static_cast<uint16_t>(random() % 2), static_cast<uint16_t>(any(kWords)),
                          200};
    };

    for (int round = 0; round < 150; ++round) {
        // A string literal includes its closing zero, so the type picked here, and likewise the
        // type code of the fitting, can also be '\0'.
        dwptype part = partAt({}, any("SMv#!"), size(), {any(kWords), any(kWords), any(kWords)});
        part.xDirection = vector();
        part.direction = vector();
        part.dimensions.set(0, any(std::array{0.0f, 900.0f, 1e30f, NAN}));
        part.continuous = round % 10 == 0;
        part.shapeCount = part.reductionCount = any(kWords);
        FittingGeometryRecord fitting;
        fitting.typeCode = any("ECTL_#");
        // The first round claims 1000 ports; later ones claim -1 to 4. The cast comes before the
        // subtraction because random() is unsigned and 0 - 1 would wrap round.
        fitting.portCount = round == 0 ? 1000 : static_cast<int>(random() % 6) - 1;
        fitting.reductionCount = 1;
        fitting.reductions[0].portIndex = part.reductions[0].portIndex = any(kWords);
        for (PortEntry& port : fitting.ports) {
            port = {vector(), vector(), 0, size(), any(kWords), 0, 0};
        }
        const za2optionstype options = shownAs(static_cast<int16_t>(1 + round % 3));

        GeometryModel model;
        za2_drawFitting(model, kPlan, fitting, options, part);
        za2_coverFitting(model, kPlan, fitting, options, part);
        za2_drawSegment(model, kPlan, part, part, part, options);
        za2_drawBox(model, kPlan, part, options);
        za2_drawComponent(model, kPlan, part, options);
        za2_drawDevice(model, kPlan, part, options);
        za2_drawFlowNode(model, kPlan, part, options);
        za2_drawAccessory(model, kPlan, part, options);

        // Whatever was drawn must still divide into whole elements: a record that belongs to none,
        // or to two, makes the sums differ.
        size_t inWholeElements = 0;
        for (const ModelElement& element : gm_elements(model)) {
            inWholeElements += element.records.size();
        }
        ASSERT_EQ(inWholeElements, model.size());
    }
}

}  // namespace
