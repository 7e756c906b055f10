// The outlines of runs, with plain numbers. The volume is a strip behind the X axis, seen along +Y.

#include <cmath>

#include "gs/cut/line_breaker.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "platform/records/system_types.h"
#include "sections/run_outline.h"
#include "tests/support/geometry_matchers.h"

using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// The tests cut straight runs by a volume and check plain measures of the result: extents, edge
// lengths, radii or points. round() and rectangular() make the runs, outlineOf() builds the model
// for a view along kAhead, and seen() picks the visible lines of one kind for the measuring
// helpers. The expected values follow from the faces of the volume and the size of the run.
const AcGeVector3d kAhead(0, 1, 0);

const LineBreaker kStrip({{-5000, 0, 0}, {5000, 0, 0}, {5000, 1000, 0}, {-5000, 1000, 0}}, -1000,
                         1000);

// Up may lie along the axis of a round run, as in the riser test; a rectangular run needs another
// direction to place its width.
CutRun round(const AcGePoint3d& start, const AcGePoint3d& end, std::uint16_t diameter = 250) {
    return {.start = start, .end = end, .up = {0, 0, 1}, .size = {SizeShape::kRound, diameter, 0}};
}

CutRun rectangular(const AcGePoint3d& start, const AcGePoint3d& end) {
    return {
        .start = start, .end = end, .up = {0, 0, 1}, .size = {SizeShape::kRectangular, 400, 200}};
}

GeometryModel outlineOf(const CutRun& run, const LineBreaker& volume = kStrip) {
    return buildRunOutline(run, volume, kAhead).model;
}

/// The lines of one kind that the eye sees of a model.
GeometryModel seen(const gm_model& model, std::int16_t kind) {
    GeometryModel lines;
    // The whole model is projected before the kind is chosen, so elements of other kinds can still
    // hide lines.
    gm_project(lines, model, gm_makeView(kAhead));
    GeometryModel wanted;
    for (const ModelElement& element : gm_elements(lines)) {
        if (element.lineKind() == kind) {
            gm_append(wanted, element.records);
        }
    }
    return wanted;
}

std::vector<double> radiiOf(const gm_model& model) {
    std::vector<double> radii;
    for (const ModelElement& element : gm_elements(model)) {
        if (element.form == ElementForm::kCircle) {
            radii.push_back(element.curve().majorAxis.length());
        }
    }
    return radii;
}

std::vector<double> lengthsOf(const gm_model& model) {
    std::vector<double> lengths;
    for (const ModelElement& element : gm_elements(model)) {
        for (const ModelEdge& edge : element.edges()) {
            lengths.push_back(std::round(edge.start.distanceTo(edge.end)));
        }
    }
    return lengths;
}

/// Width and height of the outline's points in the plane of the cut.
AcGeVector3d cutFaceOf(const gm_model& model) {
    AcDbExtents face;
    const GeometryModel lines = seen(model, LineKind::kOutline);
    for (const ModelElement& element : gm_elements(lines)) {
        for (const AcGePoint3d& point : element.vertices()) {
            if (std::abs(point.y) < 1e-6) {
                face.addPoint(point);
            }
        }
    }
    return face.maxPoint() - face.minPoint();
}

}  // namespace

TEST(RunOutline, SlantedCutIsWiderThanTheRunAndHasNoSymbol) {
    const GeometryModel box = outlineOf(rectangular({-500, -500, 0}, {800, 800, 0}));
    const GeometryModel tube = outlineOf(round({-500, -500, 0}, {800, 800, 0}));

    // The axis crosses the front at 45 degrees, so the width grows by 1 / sin 45, from 400 to
    // about 566, while the height stays.
    EXPECT_THAT(cutFaceOf(box), IsAt(400 * std::sqrt(2), 0, 200));
    EXPECT_THAT(cutFaceOf(tube), IsAt(250 * std::sqrt(2), 0, 250));
    EXPECT_TRUE(seen(box, LineKind::kDetail).empty());
    EXPECT_TRUE(seen(tube, LineKind::kDetail).empty());
}

TEST(RunOutline, CutAtAFineAngleStaysBetweenTheEndsOfTheRun) {
    for (const CutRun& run :
         {rectangular({0, -20, 0}, {2000, 20, 0}), rectangular({2000, 20, 0}, {0, -20, 0}),
          round({0, -20, 0}, {2000, 20, 0})}) {
        // The axis shifts 40 in 2000, so a slanted face 200 to either side would stretch 200 * 50
        // = 10000 along X. The tolerance of 5 leaves room for square ends, whose corners lean by
        // about 200 / 50 = 4.
        const AcDbExtents box = gm_extents(outlineOf(run)).value();

        EXPECT_THAT(box.minPoint().x, DoubleNear(0, 5));
        EXPECT_THAT(box.maxPoint().x, DoubleNear(2000, 5));
    }
}

TEST(RunOutline, SlantedCutBesideACornerStaysInTheVolume) {
    // The first axis meets the side x = 5000 at z = 950, the second meets the front at about x =
    // 4835. A slanted face there would reach past the nearby edge of the volume unless it is
    // trimmed.
    const struct {
        AcGePoint3d start;
        AcGePoint3d end;
    } axes[] = {
        {{4400, 500, -2470}, {5200, 500, 2090}},  // Out through a side, just below the upper level.
        {{2900, 500, 0}, {5300, -120, 0}},        // Out through the front, just before a side.
    };
    for (const auto& [start, end] : axes) {
        for (const CutRun& run : {round(start, end), round(end, start), rectangular(start, end)}) {
            const AcDbExtents box = gm_extents(outlineOf(run)).value();

            EXPECT_LE(box.maxPoint().x, 5000.01);
            EXPECT_LE(box.maxPoint().z, 1000.01);
        }
    }
}

TEST(RunOutline, RunAlongTheCutPlaneEndsSquare) {
    // An axis within the plane y = 0 doesn't pass through it, so the box keeps its full width, 200
    // on both sides of the plane.
    const AcDbExtents box = gm_extents(outlineOf(rectangular({0, 0, 0}, {2000, 0, 0}))).value();

    EXPECT_THAT(box.minPoint(), IsAt(0, -200, -100));
    EXPECT_THAT(box.maxPoint(), IsAt(2000, 200, 100));
}

TEST(RunOutline, EndSymbolsTellFlowAndCut) {
    CutRun run = round({0, -500, 0}, {0, 1500, 0});
    const auto diagonals = [&] { return lengthsOf(seen(outlineOf(run), LineKind::kDetail)); };
    // The front cut gives the 250s and the back cut the 125s: the latter vanish once the run no
    // longer passes the back.
    EXPECT_THAT(diagonals(), ElementsAre(250, 250, 125, 125));

    run.flow = SystemType::kExtractAir;
    EXPECT_THAT(diagonals(), ElementsAre(250, 125));

    // Half a unit past the back plane still counts as ending there, so only the front symbol is
    // left.
    run.end.y = 1000.5;
    EXPECT_THAT(diagonals(), ElementsAre(250)) << "its own end is no cut";

    run.insulation = 50;
    EXPECT_THAT(diagonals(), ElementsAre(250));
    run.insulationAlone = true;
    EXPECT_THAT(diagonals(), ElementsAre(350));
}

TEST(RunOutline, InsulationAloneTakesTheCentreLineAndSparesBareRuns) {
    CutRun run = round({0, 500, 0}, {2000, 500, 0});
    run.hasCentreLine = true;
    run.insulationAlone = true;
    EXPECT_THAT(radiiOf(seen(outlineOf(run), LineKind::kOutline)), ElementsAre(125, 125));

    run.insulation = 50;
    const GeometryModel model = outlineOf(run);
    EXPECT_TRUE(seen(model, LineKind::kOutline).empty());
    EXPECT_THAT(radiiOf(seen(model, LineKind::kInsulation)), ElementsAre(175, 175));
    // The centre line of a round run comes in two halves, that of a rectangular one in a single
    // piece.
    EXPECT_THAT(lengthsOf(seen(model, LineKind::kEntity)), ElementsAre(1000, 1000));
}

TEST(RunOutline, RectangularRunHasOneCentreLine) {
    CutRun run = rectangular({0, 500, 0}, {2000, 500, 0});
    run.hasCentreLine = true;
    EXPECT_THAT(lengthsOf(seen(outlineOf(run), LineKind::kEntity)), ElementsAre(2000));
}

TEST(RunOutline, NoSeamIsDrawnAtACollar) {
    CutRun tube = round({0, 500, 0}, {2000, 500, 0});
    CutRun box = rectangular(tube.start, tube.end);
    tube.collarAtEnd = box.collarAtEnd = true;

    // One end circle instead of two; likewise the box loses 4 of its 12 edges.
    EXPECT_THAT(radiiOf(outlineOf(tube)), SizeIs(1));
    EXPECT_THAT(lengthsOf(seen(outlineOf(box), LineKind::kOutline)), SizeIs(4 + 4));
}

TEST(RunOutline, FlexibleDuctShowsRings) {
    // The counts fit length / 60, rounded: 29 gives 0.48 and no ring, 59 gives 0.98 and one. Rings
    // stand 5 outside the radius of 50.
    for (const auto& [length, rings] : {std::pair(29, 0), {59, 1}, {600, 10}}) {
        CutRun run = round({0, 500, 0}, {1.0 * length, 500, 0}, 100);
        run.isRinged = true;

        EXPECT_EQ(radiiOf(outlineOf(run)), std::vector<double>(rings, 55)) << length;
    }
}

TEST(RunOutline, RiserIsAsWideAsItsDiameterFromEverySide) {
    const AcGeVector3d view = AcGeVector3d(1, 8, 0).normal();
    const CutRun riser = round({0, 500, -500}, {0, 500, 500});
    GeometryModel contours;
    gm_addSilhouettes(contours, buildRunOutline(riser, kStrip, view).model, gm_makeView(view));

    ASSERT_FALSE(contours.empty());
    for (const GeometryRecord& vertex : contours.records()) {
        // Horizontal, square to the view and of length 1, so the product below is the distance
        // from the axis as the eye sees it.
        const AcGeVector3d across = view.crossProduct({0, 0, 1});
        EXPECT_NEAR(std::abs((vertex.point.get() - riser.start).dotProduct(across)), 125, 1e-6);
    }
}

TEST(RunOutline, RunThatEntersTwiceHasTwoPieces) {
    // The front recedes to y = 900 between x = 1000 and 2000, so an axis at y = 400 leaves the
    // volume there and enters again. The points form pairs of entry and exit; the last is the
    // run's own end.
    const LineBreaker bays({{0, 0, 0},
                            {1000, 0, 0},
                            {1000, 900, 0},
                            {2000, 900, 0},
                            {2000, 0, 0},
                            {3000, 0, 0},
                            {3000, 1000, 0},
                            {0, 1000, 0}},
                           -1000, 1000);
    const CutRun run = round({-500, 400, 0}, {2500, 400, 0});

    EXPECT_THAT(
        buildRunOutline(run, bays, kAhead).pipePoints,
        ElementsAre(IsAt(0, 400, 0), IsAt(1000, 400, 0), IsAt(2000, 400, 0), IsAt(2500, 400, 0)));
}

TEST(RunOutline, UnusableRunsAreLeftOutOrAreTheirAxis) {
    // Only the length inside the strip counts, from y = 0 on: 10 is drawn, 9.99 is not.
    EXPECT_THAT(drawnPieces(kStrip, {0, -500, 0}, {0, 10, 0}), SizeIs(1));
    EXPECT_THAT(drawnPieces(kStrip, {0, -500, 0}, {0, 9.99, 0}), IsEmpty());
    EXPECT_THAT(drawnPieces(kStrip, {0, 500, 0}, {std::nan(""), 500, 0}), IsEmpty());

    CutRun withoutUp = rectangular({0, 500, 0}, {2000, 500, 0});
    // Up along the axis gives no direction for the width, so only the axis of 2000 is drawn; a
    // diameter of 0 ends the same way.
    withoutUp.up = {1, 0, 0};
    EXPECT_THAT(lengthsOf(outlineOf(withoutUp)), ElementsAre(2000));
    EXPECT_THAT(lengthsOf(outlineOf(round(withoutUp.start, withoutUp.end, 0))), ElementsAre(2000));
}

TEST(RunOutline, SingleLineHasADiscAtEachCut) {
    GeometryModel symbol;
    gm_addLine(symbol, LineKind::kOutline, {0, -500, 0}, {0, 600, 0});

    const GeometryModel model = buildSingleLine(symbol, kStrip, 125);

    // The cut at y = 0 leaves 600 of the line. Its other end lies inside the strip, so there is
    // one disc, its radius the whole-number half of 125.
    EXPECT_THAT(lengthsOf(seen(model, LineKind::kOutline)), ElementsAre(600));
    EXPECT_THAT(radiiOf(seen(model, LineKind::kDetail)), ElementsAre(62));
    EXPECT_EQ(gm_elements(model).back().form, ElementForm::kFace);
}
