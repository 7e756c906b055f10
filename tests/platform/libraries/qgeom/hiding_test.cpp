#include <cmath>
#include <cstring>
#include <limits>
#include <sstream>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "tests/support/geometry_matchers.h"

namespace {

using ::testing::ElementsAre;

constexpr AcGeVector3d kX = AcGeVector3d::kXAxis;
constexpr AcGeVector3d kY = AcGeVector3d::kYAxis;
constexpr AcGeVector3d kZ = AcGeVector3d::kZAxis;
constexpr double kNan = std::numeric_limits<double>::quiet_NaN();
constexpr HiddenLineBlock kDashed{LineKind::kHidden, 16, 30, 10};
constexpr int16_t kOpen = LineKind::kInsulation;

/// Facets overlap by a hair, and so cuts lie a hair beside their place.
MATCHER_P3(IsNear, x, y, z, "") {
    return arg.distanceTo(AcGePoint3d(x, y, z)) < 1e-4;
}

GeometryModel line(const AcGePoint3d& from = {0, 0, 0}, const AcGePoint3d& to = {1000, 0, 0}) {
    GeometryModel model;
    gm_addLine(model, kOpen, from, to);
    return model;
}

GeometryModel face(const std::vector<AcGePoint3d>& corners) {
    GeometryModel model;
    gm_addFace(model, corners, std::vector(corners.size(), LineKind::kInvisible));
    return model;
}

GeometryModel plate(double left, double right, double z = 100, double front = -500,
                    double back = 500) {
    return face({{left, front, z}, {right, front, z}, {right, back, z}, {left, back, z}});
}

HideLevel hide(gm_model& body, const std::vector<GeometryModel>& covers,
               const HiddenLineBlock& settings = kDashed, const ModelView& view = {}) {
    HideTest test(body, view, settings);
    for (const GeometryModel& cover : covers) {
        test.feed(ModelCover(cover, view));
    }
    return test.finish();
}

/// Each edge by its X values, with "-" between them when it is open and "~" when it is dashed.
std::string picture(const gm_model& model) {
    std::vector<ModelEdge> edges;
    for (const ModelElement& element : gm_elements(model)) {
        std::ranges::copy(element.edges(), std::back_inserter(edges));
    }
    std::ranges::sort(edges, {}, [](const ModelEdge& edge) { return edge.start.x; });
    std::ostringstream text;
    for (const ModelEdge& edge : edges) {
        text << (text.tellp() > 0 ? " " : "") << std::round(edge.start.x * 10) / 10
             << (edge.lineKind == LineKind::kHidden ? '~' : '-')
             << std::round(edge.end.x * 10) / 10;
    }
    return text.str();
}

bool haveSameBytes(const GeometryModel& first, const GeometryModel& second) {
    return first.size() == second.size() &&
           std::memcmp(first.elements, second.elements, first.records().size_bytes()) == 0;
}

TEST(Hiding, CutsALineByWhatLiesInFrontOfIt) {
    GeometryModel thread;
    gm_addCylinder(thread, 1, {500, 0, 100}, kY, 1, 1000);
    const GeometryModel notched = face({{700, 200, 9},
                                        {700, -100, 9},
                                        {600, -100, 9},
                                        {600, 100, 9},
                                        {300, 100, 9},
                                        {300, -100, 9},
                                        {200, -100, 9},
                                        {200, 200, 9}});
    const GeometryModel ramp = face({{0, -9, -99}, {1000, -9, 101}, {1000, 9, 101}, {0, 9, -99}});
    const struct {
        const char* what;
        std::vector<GeometryModel> covers;
        const char* picture;
        HideLevel level = HideLevel::kPartly;
        HiddenLineBlock settings = kDashed;
    } cases[] = {
        {"above", {plate(400, 600)}, "0-370 400~600 630-1000"},
        {"below", {plate(400, 600, -100)}, "0-1000", HideLevel::kUntouched},
        {"hardly above", {plate(400, 600, 0.9)}, "0-1000", HideLevel::kUntouched},
        {"through a ramp", {ramp}, "0-470 500~1000"},
        {"along an outline", {plate(400, 600, 100, -0.05)}, "0-1000", HideLevel::kUntouched},
        {"under a seam",
         {plate(400, 600, 100, 0), plate(400, 600, 100, -500, 0)},
         "0-1000",
         HideLevel::kUntouched},
        {"touched at its end", {plate(999.6, 2000)}, "0-1000", HideLevel::kUntouched},
        {"two that meet",
         {plate(405, 410), plate(400, 405), plate(410, 415)},
         "0-370 400~415 445-1000"},
        {"too little between",
         {plate(200, 300), plate(365, 500)},
         "0-170 200~300 365~500 530-1000"},
        {"a thread", {thread}, "0-469.5 530.5-1000"},
        {"a concave face", {notched}, "0-170 200~300 330-570 600~700 730-1000"},
        {"all", {plate(-10, 1010)}, "0~1000", HideLevel::kWholly},
        {"all but the gap", {plate(35, 1010)}, "35~1000", HideLevel::kWholly},
        {"invisible",
         {plate(400, 600)},
         "0-370 630-1000",
         HideLevel::kPartly,
         {LineKind::kInvisible, 16, 30, 10}},
        {"senseless settings",
         {plate(400, 402)},
         "0-400 400~402 402-1000",
         HideLevel::kPartly,
         {LineKind::kHidden, 16, -5, kNan}},
        {"senseless covers",
         {plate(400, kNan), plate(400, 400), plate(0, 1e300)},
         "0-1000",
         HideLevel::kUntouched},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        GeometryModel body = line();
        EXPECT_EQ(hide(body, each.covers, each.settings), each.level);
        EXPECT_EQ(picture(body), each.picture);
    }
}

TEST(Hiding, MeasuresInThePictureAndLeavesPiecesInSpace) {
    GeometryModel body = line({0, 0, 0}, {1000, 3000, 0});
    const GeometryModel wall = face({{400, -9, -9}, {600, -9, -9}, {600, -9, 9}, {400, -9, 9}});

    hide(body, {wall}, kDashed, gm_makeView(kY));

    EXPECT_EQ(picture(body), "0-370 400~600 630-1000");
    EXPECT_THAT(gm_elements(body).front().vertices(),
                ElementsAre(IsNear(0, 0, 0), IsNear(370, 1110, 0)));
}

TEST(Hiding, GapRunsRoundTheCornersOfAPolylineAndOverItsStart) {
    GeometryModel body;
    gm_addClosedPolyline(
        body, kOpen, std::vector<AcGePoint3d>{{0, 0, 0}, {500, 0, 0}, {500, 900, 0}, {0, 900, 0}});

    hide(body, {plate(10, 480, 100, -9, 9)});

    const std::vector<ModelElement> pieces = gm_elements(body);
    ASSERT_EQ(pieces.size(), 2u);
    EXPECT_THAT(pieces[0].vertices(), ElementsAre(IsNear(500, 10, 0), IsNear(500, 900, 0),
                                                  IsNear(0, 900, 0), IsNear(0, 20, 0)));
    EXPECT_EQ(pieces[0].lineKind(), kOpen);
}

TEST(Hiding, CutCircleBecomesTwoArcsWhereverItStarts) {
    for (int degrees = 0; degrees < 360; degrees += 45) {
        SCOPED_TRACE(degrees);
        const AcGeMatrix3d turn = AcGeMatrix3d::rotation(AcGe::toRadians(degrees), kZ);
        GeometryModel body;
        gm_addCircle(body, kOpen, {}, kZ, 200);
        GeometryModel cover = plate(100, 900);
        gm_transform(cover, turn);

        EXPECT_EQ(hide(body, {cover}), HideLevel::kPartly);

        const std::vector<ModelElement> arcs = gm_elements(body);
        ASSERT_EQ(arcs.size(), 2u);
        const ModelCurve dashed = arcs[1].curve();
        EXPECT_EQ(arcs[1].lineKind(), LineKind::kHidden);
        EXPECT_NEAR(dashed.sweep(), AcGe::toRadians(120), 0.002);
        EXPECT_LT(dashed.pointAt(dashed.startAngle).distanceTo(turn * AcGePoint3d(100, -173.2, 0)),
                  0.2);
        EXPECT_NEAR(arcs[0].curve().sweep(), AcGe::toRadians(240) - 2 * 30 / 200.0, 0.002);
    }
}

TEST(Hiding, WhatIsNotOpenOrNotCoveredKeepsItsBytes) {
    GeometryModel kept;
    gm_addLine(kept, LineKind::kHidden, {0, 9, 0}, {1000, 9, 0});
    gm_addLine(kept, LineKind::kInvisible, {0, 9, 0}, {1000, 9, 0});
    gm_addLine(kept, kOpen, {5, 5, 0}, {5, 5, 50});
    gm_addLine(kept, kOpen, {5, 5, 0}, {kNan, 5, 0});
    gm_addArc(kept, kOpen, {kNan, 0, 0}, kZ, {1, 0, 0}, {0, 1, 0});
    GeometryModel body = kept;
    gm_append(body, line({0, 0, 0}, {4, 0, 0}));

    EXPECT_EQ(hide(body, {plate(-10, 1010)}), HideLevel::kWholly);

    EXPECT_TRUE(haveSameBytes(GeometryModel(body.records().first(kept.size())), kept));
    EXPECT_EQ(picture(GeometryModel(body.records().subspan(kept.size()))), "0~4");
}

TEST(Hiding, PolylineKeepsItsOwnHiddenStretches) {
    GeometryModel body;
    gm_addPolyline(body, kOpen,
                   std::vector<AcGePoint3d>{{0, 0, 0}, {4, 0, 0}, {500, 0, 0}, {1000, 0, 0}});
    body.elements[1].attribute = LineKind::kHidden;

    hide(body, {plate(400, 600)}, {LineKind::kInvisible, 16, 30, 10});

    EXPECT_EQ(picture(body), "0-4 4~500 630-1000");
}

TEST(Hiding, TellsWhenNothingIsLeftToCover) {
    GeometryModel body = line();
    HideTest test(body, {}, kDashed);

    EXPECT_TRUE(test.feed(ModelCover(plate(0, 600), {})));
    EXPECT_FALSE(test.feed(ModelCover(plate(-9, 1009), {})));
}

TEST(Hiding, RemovingALineKindLeavesTheOthers) {
    GeometryModel model = plate(0, 10);
    gm_addLine(model, LineKind::kInvisible, {}, {7, 0, 0});
    gm_addCircle(model, LineKind::kInvisible, {}, kX, 5);
    gm_addLine(model, LineKind::kHidden, {}, {9, 0, 0});

    gm_removeLineKind(model, LineKind::kInvisible);

    EXPECT_EQ(picture(model), "0~9");
    EXPECT_EQ(model.size(), 2u);
}

}  // namespace
