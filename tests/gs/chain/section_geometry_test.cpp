/*
 * Calls SectionGeometry as a drawing entity would and looks at the primitives that come out at the
 * other end. A call passes through the geometry, which applies the matrix, to ThicknessHandler,
 * which can raise walls, and on to a sink that records it. The tests share one chain each, so
 * counts of faces add up within a test. The last test stands apart and checks the camera of a
 * viewport.
 */
#include "gs/chain/section_geometry.h"

#include "gs/chain/section_traits.h"
#include "gs/chain/thickness_handler.h"
#include "gs/chain/viewport.h"
#include "platform/host/database/entities/polyline.h"
#include "tests/support/geometry_matchers.h"
#include "tests/support/host/host_fixture.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Keeps copies, so nothing depends on the caller's arrays after the call. A face without flags is
// stored with an empty map, which keeps faces and faceFlags in step.
struct Sink : GS::IPrimitive {
    void polyline(const AcGePoint3dArray& points) override { polylines.push_back(points); }
    void arc(const AcGeCircArc3d& arc) override { arcs.push_back(arc); }
    void circle(const AcGeCircArc3d& circle) override { circles.push_back(circle); }
    void face(const AcGePoint3dArray& points, const EdgeFlagMap* flags) override {
        faces.push_back(points);
        faceFlags.push_back(flags ? *flags : EdgeFlagMap());
    }

    std::vector<AcGePoint3dArray> polylines;
    std::vector<AcGeCircArc3d> arcs;
    std::vector<AcGeCircArc3d> circles;
    std::vector<AcGePoint3dArray> faces;
    std::vector<EdgeFlagMap> faceFlags;
};

struct SectionGeometry : DatabaseFixture {
    const AcGeVector3d x = AcGeVector3d::kXAxis;
    const AcGeVector3d z = AcGeVector3d::kZAxis;
    const AcGePoint3dArray corners{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};

    // The order of these members matters: the handler refers to the sink and the traits, and the
    // geometry to the handler, so each must be built before its user.
    Sink sink;
    GS::SectionTraits traits;
    GS::ThicknessHandler handler{sink, traits};
    GS::SectionGeometry geometry{handler};
};

TEST_F(SectionGeometry, CurvesFollowTheMatrix) {
    geometry.setModelMatrix(AcGeMatrix3d::scaling(AcGeScale3d(-2, 3, 1)));
    geometry.circle({1, 1, 0}, 10, z);
    geometry.circularArc({}, 10, z, x, AcGe::kHalfPi);
    geometry.circularArc({}, 10, z, x, -AcGe::kHalfPi);
    geometry.circularArc({}, 10, z, x, 0);
    // The three points lie on one line and define no circle, so only the first circle arrives.
    geometry.circle(corners[0], corners[1], {20, 0, 0});
    geometry.circularArc(corners[0], corners[1], corners[2]);

    ASSERT_THAT(sink.circles, SizeIs(1));
    EXPECT_THAT(sink.circles[0].center(), IsAt(-2, 3, 0));
    // The radius follows the x scale without its sign, 10 * 2, although y is scaled by 3.
    EXPECT_EQ(sink.circles[0].radius(), 20);
    EXPECT_THAT(sink.arcs.at(0).endPoint(), IsAt(0, 20, 0));
    EXPECT_THAT(sink.arcs.at(1).endPoint(), IsAt(0, -20, 0));
    EXPECT_THAT(sink.arcs.back().endPoint(), IsAt(-20, 30, 0));
}

TEST_F(SectionGeometry, ThicknessMakesWallsOfWhatHasANormal) {
    traits.setThickness(300);
    // A normal this short counts as none, so the polyline stays flat like the polygon.
    const AcGeVector3d faint(0, 0, 0.05);
    geometry.polygon(corners);
    geometry.polyline(corners, &faint);
    EXPECT_THAT(sink.polylines, ElementsAre(SizeIs(5), SizeIs(4)));
    EXPECT_THAT(sink.faces, IsEmpty());

    geometry.polyline(corners, &z);
    EXPECT_THAT(sink.faces, SizeIs(3));
    geometry.circle({}, 1000, z);
    // One face for each of the three segments, then 100 for the circle.
    EXPECT_THAT(sink.faces, SizeIs(103));

    geometry.setModelMatrix(AcGeMatrix3d::scaling(AcGeScale3d(-2, 2, 2)));
    geometry.circularArc({}, 5, z, x, AcGe::kHalfPi);
    EXPECT_THAT(sink.faces, SizeIs(113));
    // The radius is scaled to 5 * 2 = 10, but the thickness stays 300 under the same matrix.
    EXPECT_THAT(sink.faces.back()[2], IsAt(0, 10, 300));
}

TEST_F(SectionGeometry, MeshFacetsTakeTheirEdgesInTheHostsOrder) {
    const std::vector<AcGePoint3d> vertices(12);
    // Three rows of four vertices have 9 edges along the rows, numbered 0 to 8, then 8 across,
    // counted column by column. The last facet has 3 + 2 = 5 and 6 + 2 = 8 along, and 9 + 2 * 3 +
    // 1 = 16 and 9 + 2 * 2 + 1 = 14 across. The array lists them in the order round the facet.
    const int edgesOfLastFacet[] = {5, 16, 8, 14};
    for (int edge = 0; edge < 4; ++edge) {
        std::vector<std::uint8_t> visibility(17, AcGiEdgeData::kVisible);
        visibility[edgesOfLastFacet[edge]] = AcGiEdgeData::kHidden;
        const AcGiEdgeData edges{visibility};
        EdgeFlagMap expected{{0, true}, {1, true}, {2, true}, {3, true}};
        expected[edge] = false;

        geometry.mesh(3, 4, vertices, &edges);
        EXPECT_EQ(sink.faceFlags.back(), expected);
        GS::QmeSectionGeometry(handler).mesh(3, 4, vertices, &edges);
        EXPECT_THAT(sink.faceFlags.back(), IsEmpty());
    }
    // A single row encloses no facet, and 4 by 4 needs 16 vertices where 12 are given. Neither
    // adds to the 4 * 2 * 6 faces from the loop.
    geometry.mesh(1, 12, vertices, nullptr);
    geometry.mesh(4, 4, vertices, nullptr);
    EXPECT_THAT(sink.faces, SizeIs(8 * 6));
}

TEST_F(SectionGeometry, ShellsSkipHolesAndBrokenFaces) {
    // In turn a hole (-3), a face with the missing vertex 9, a good face, and one that breaks off
    // before its four vertices.
    const std::vector<std::int32_t> faceList{-3, 0, 1, 2, 3, 0, 1, 9, 3, 1, 2, 3, 4, 0, 1};
    const std::vector<std::uint8_t> visibility{1, 1, 1, 1, 1, 1, 1, 0};
    const AcGiEdgeData edges{visibility};

    geometry.shell(corners, faceList, &edges);

    EXPECT_THAT(sink.faces, ElementsAre(ElementsAre(corners[1], corners[2], corners[3])));
    // The skipped faces still use up edges 0 to 5, so the good one has 6, 7 and 8. Edge 7 is
    // hidden, and edge 8, past the end of the list, counts as visible.
    EXPECT_THAT(sink.faceFlags, ElementsAre(EdgeFlagMap{{0, true}, {1, false}, {2, true}}));
}

TEST_F(SectionGeometry, StretchOfAPolylineHasOneMoreVertexThanSegments) {
    AcDbPolyline polyline({{{0, 0}, 1}, {{10, 0}}, {{10, 10}}, {{0, 10}}}, true);
    // A count of 0 means the whole polyline, and a closed one repeats its first vertex. The bulge
    // of the first segment is ignored, and corner follows corner.
    geometry.pline(polyline, 0, 0);
    geometry.pline(polyline, 3, 2);
    polyline.setClosed(false);
    // Once open, the polyline doesn't wrap, so five segments from vertex 2 end at vertex 3. The
    // start at 7 below is past the end and gives nothing.
    geometry.pline(polyline, 2, 5);
    geometry.pline(polyline, 7, 1);

    const auto& c = corners;
    EXPECT_THAT(sink.polylines,
                ElementsAre(ElementsAre(c[0], c[1], c[2], c[3], c[0]),
                            ElementsAre(c[3], c[0], c[1]), ElementsAre(c[2], c[3])));
}

// The camera stands 1e8 back against the given direction, whatever its length. Looking along z is
// the case where an up vector derived from z would fail, so it is tried beside a level view.
TEST(SectionViewport, HasAnUpVectorInEveryDirection) {
    EXPECT_THAT(GS::Viewport({0, 0, -5}).getCameraLocation(), IsAt(0, 0, 1e8));
    EXPECT_THAT(GS::Viewport({0, 0, -5}).getCameraUpVector(), IsAt(0, -1, 0));
    EXPECT_THAT(GS::Viewport({1, 0, 0}).getCameraUpVector(), IsAt(0, -1, 0));
}

}  // namespace
