/*
 * Tests what a view does to a model: gm_project turns it into lines, gm_snapPoint finds a point
 * near a pick, and ModelMerge hides the parts of a host that an attached body covers. The default
 * view looks down along Z with Y up. Results are read back mainly through linesOf, which gathers
 * the edges of one line kind.
 */
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "tests/support/geometry_matchers.h"

namespace {

using ::testing::Optional;
using ::testing::SizeIs;

constexpr AcGeVector3d kX = AcGeVector3d::kXAxis;
constexpr AcGeVector3d kY = AcGeVector3d::kYAxis;
constexpr AcGeVector3d kZ = AcGeVector3d::kZAxis;
const ModelView kPlan;

std::vector<ModelEdge> linesOf(const gm_model& model, int16_t kind) {
    std::vector<ModelEdge> lines;
    for (const ModelElement& element : gm_elements(model)) {
        for (const ModelEdge& edge : element.edges()) {
            if (edge.lineKind == kind) {
                lines.push_back(edge);
            }
        }
    }
    return lines;
}

TEST(View, WithoutAnUpVectorStandsUpright) {
    EXPECT_THAT(gm_makeView({2, 0, 0}).up, IsAt(0, 0, 1));
    EXPECT_THAT(gm_makeView(-kZ).up, IsAt(0, 1, 0));
    // A zero direction cannot be scaled to length 1, so the view falls back to looking straight
    // down.
    EXPECT_THAT(gm_makeView({}).direction, IsAt(0, 0, -1));
}

TEST(Projection, OfABoxIsItsTwelveEdges) {
    GeometryModel box;
    gm_addBox(box, 3, {}, kX, kZ, 10, 20, 30);
    gm_addCircle(box, LineKind::kInvisible, {}, kZ, 5);
    GeometryModel lines;

    // Two faces meet in each box edge, which must still be drawn once: 6 * 4 / 2 = 12. The
    // slanting view keeps edges from falling on top of each other.
    gm_project(lines, box, gm_makeView({1, 2, -3}));

    EXPECT_THAT(linesOf(lines, 3), SizeIs(12));
    for (const ModelElement& element : gm_elements(lines)) {
        EXPECT_EQ(element.form, ElementForm::kPolyline);
    }
}

TEST(Projection, OfACylinderIsItsRimsAndTwoSilhouettes) {
    GeometryModel cylinder;
    gm_addCylinder(cylinder, 1, {}, kX, 200, 1000);
    GeometryModel lines;

    gm_project(lines, cylinder, kPlan);

    std::vector<ModelEdge> edges = linesOf(lines, 1);
    EXPECT_THAT(edges, SizeIs(2 * kRoundFacets + 2));
    // The short pieces belong to the two rims. What stays are the silhouettes, which run the full
    // length of 1000 at y = -100 and y = 100, half the diameter of 200.
    std::erase_if(edges,
                  [](const ModelEdge& edge) { return edge.start.distanceTo(edge.end) < 999; });
    ASSERT_THAT(edges, SizeIs(2));
    EXPECT_THAT(edges[0].start, IsAt(-500, -100, 0));
    EXPECT_THAT(edges[1].start, IsAt(-500, 100, 0));
}

TEST(Snap, FindsWhatIsNearestInTheView) {
    GeometryModel model;
    gm_addLine(model, 1, {0, 0, 2500}, {1000, 0, 2500});
    gm_addLine(model, LineKind::kHidden, {300, 10, 0}, {400, 10, 0});
    gm_addCircle(model, 1, {0, 500, 700}, kZ, 100);
    const auto snap = [&](ModelSnap mode, AcGePoint3d pick) {
        return gm_snapPoint(model, mode, pick, kPlan);
    };

    // The hidden line ends exactly at the pick but is passed over. Distance is judged as seen in
    // the view, so z does not count, while the point found keeps its own z of 2500.
    EXPECT_THAT(snap(ModelSnap::kEnd, {300, 10, 0}), Optional(IsAt(0, 0, 2500)));
    EXPECT_THAT(snap(ModelSnap::kNearest, {300, 10, 0}), Optional(IsAt(300, 0, 2500)));
    EXPECT_THAT(snap(ModelSnap::kCentre, {90, 500, 0}), Optional(IsAt(0, 500, 700)));
    EXPECT_THAT(snap(ModelSnap::kQuadrant, {20, 590, 0}), Optional(IsAt(0, 600, 700)));
    // From the centre the pick lies at (90, -120), a distance of 150. Brought back to the radius
    // of 100 that is (60, -80), hence (60, 420, 700).
    EXPECT_LT(snap(ModelSnap::kNearest, {90, 380, 0})->distanceTo({60, 420, 700}), 1e-4);
    EXPECT_FALSE(gm_snapPoint(GeometryModel(), ModelSnap::kEnd, {}, kPlan));
}

TEST(Merge, HidesWhatLiesInsideTheAttachedBody) {
    GeometryModel host;
    gm_addLine(host, 1, {0, 0, 0}, {1000, 0, 0});
    GeometryModel collar;
    gm_addCylinder(collar, 1, {500, 0, 0}, kY, 200, 300);

    // add() answers true while something of the host is still visible. It changes the host in
    // place, so the host must outlive the merge.
    EXPECT_TRUE(ModelMerge(host, kPlan).add(collar));

    const std::vector<ModelEdge> hidden = linesOf(host, LineKind::kHidden);
    ASSERT_THAT(hidden, SizeIs(1));
    EXPECT_NEAR(hidden[0].start.x, 400, 0.01);
    EXPECT_NEAR(hidden[0].end.x, 600, 0.01);
    const std::vector<ModelEdge> open = linesOf(host, 1);
    // Two open pieces are left, although the collar has kind 1 too: its own lines are not copied
    // into the host.
    ASSERT_THAT(open, SizeIs(2));
    // The open piece stops 1 short of the hidden one, at 399 instead of 400, so a small gap shows
    // where the line goes under.
    EXPECT_NEAR(open[0].end.x, 399, 0.01);
}

TEST(Merge, LeavesAloneWhatLiesInFrontAndStopsWhenAllIsCovered) {
    GeometryModel host;
    gm_addCircle(host, 1, {}, kZ, 50);
    GeometryModel body;
    gm_addBox(body, 1, {0, 0, -200}, kX, kZ, 300, 300, 100);
    ModelMerge merge(host, kPlan);

    EXPECT_TRUE(merge.add(body));
    // The box reaches up to z = -150 and so lies behind the circle in a view from above. An
    // untouched element keeps its form and is not broken into a polyline.
    EXPECT_EQ(gm_elements(host).at(0).form, ElementForm::kCircle);

    gm_translate(body, {0, 0, 400});
    // Moved up by 400 the box spans z = 150..250 and covers the whole circle. Nothing stays
    // visible, which is what false reports.
    EXPECT_FALSE(merge.add(body));
    EXPECT_THAT(linesOf(host, 1), SizeIs(0));
}

}  // namespace
