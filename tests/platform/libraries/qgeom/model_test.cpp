/*
 * Tests the geometry model as a flat list of coded records that gm_elements groups into elements.
 * One group covers storage: the record codes, appending a model to itself, lists that are cut off
 * and random records. Another covers transforms and extents of arcs, circles and solids. The last
 * covers free functions for ellipse points, directions and lengths inside an outline, with
 * expected values that can be worked out by hand.
 */
#include <cmath>
#include <cstring>
#include <random>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "tests/support/geometry_matchers.h"

namespace {

using ::testing::ElementsAre;
using ::testing::SizeIs;

constexpr AcGeVector3d kX = AcGeVector3d::kXAxis;
constexpr AcGeVector3d kY = AcGeVector3d::kYAxis;
constexpr AcGeVector3d kZ = AcGeVector3d::kZAxis;

// The order matters: WritesTheStoredForms picks elements by index, and the cut-off test lists the
// record count at which each one ends.
GeometryModel oneOfEachForm() {
    GeometryModel model;
    gm_addLine(model, 1, {0, 0, 0}, {10, 0, 0});
    gm_addArc(model, 2, {0, 0, 0}, kZ, {5, 0, 0}, {0, 5, 0});
    gm_addCircle(model, 3, {1, 2, 3}, kX, 4);
    gm_addFace(model, std::vector<AcGePoint3d>{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    gm_addQuadrilateral(model, {{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}}, {99, 3, 3, 99});
    gm_addConnectionPoint(model, {7, 1, {1, 0, 0}, kX, kZ, {125, 125, 0}});
    return model;
}

TEST(GeometryModel, WritesTheStoredForms) {
    const GeometryModel model = oneOfEachForm();
    std::vector<int> codes;
    for (const GeometryRecord& record : model.records()) {
        codes.push_back(record.code);
    }
    EXPECT_THAT(codes, ElementsAre(1001, 1003, 1011, 1012, 1013, 1014, 1021, 1022, 1023, 2001, 2002,
                                   2003, 3001, 3002, 3002, 3003, 1980, 1981, 1982, 1983));

    const std::vector<ModelElement> elements = gm_elements(model);
    // The arc from (5, 0, 0) to (0, 5, 0) about Z is stored by its angles, here 0 and a quarter
    // turn.
    EXPECT_THAT(elements[1].records[3].vector(), IsAt(0, AcGe::kHalfPi, 1));
    const ModelElement& quadrilateral = elements[4];
    EXPECT_EQ(quadrilateral.lineKind(), 3);
    // Edge i sets bit i. The first and fourth edges were given kind 99, so the mask is 1 + 8,
    // while the kind of the element comes from the two edges that remain.
    EXPECT_EQ(quadrilateral.hiddenEdges(), 1 + 8);
    // The third vertex read back is the fourth corner passed in, so the stored order of a
    // quadrilateral is not its order around the outline.
    EXPECT_THAT(quadrilateral.vertices()[2], IsAt(0, 1, 0));
    EXPECT_THAT(gm_findConnectionPoint(model, 7)->position, IsAt(1, 0, 0));
    EXPECT_FALSE(gm_findConnectionPoint(model, 8));
}

TEST(GeometryModel, AppendedToItselfKeepsEveryByte) {
    // A code that no element uses must survive untouched. NAN never equals itself and -0.0 equals
    // 0.0, which is why the check below compares bytes.
    const GeometryRecord foreign{4711, -3, {NAN, -0.0, 1e300}};
    GeometryModel model(std::span(&foreign, 1));
    // Source and destination are the same model, so growing the storage must not lose the records
    // still to be read. Seven doublings of one record give 128.
    for (int round = 0; round < 7; ++round) {
        gm_append(model, model);
    }
    const GeometryModel copy = model;
    // The source is a view into the model being overwritten. The copy taken before must keep its
    // 128 records while the model shrinks to 2.
    gm_assign(model, model.records().first(2));

    EXPECT_EQ(model.size(), 2u);
    ASSERT_EQ(copy.size(), 128u);
    EXPECT_EQ(std::memcmp(&copy.records().back(), &foreign, sizeof foreign), 0);
}

TEST(GeometryModel, CutOffIsReadAsFarAsItIsWhole) {
    const GeometryModel whole = oneOfEachForm();
    // Running record counts: the line takes 2, the arc 4 more, then 3, 3, 4 and 4. An element
    // whose last record is cut off is left out, so the first 8 records yield two elements, the
    // line and the arc.
    constexpr size_t kElementEnds[] = {2, 6, 9, 12, 16, 20};
    for (size_t count = 0; count <= whole.size(); ++count) {
        // An array of the exact size, so that the sanitizer sees a read past its end.
        const std::vector<GeometryRecord> cut(whole.records().begin(),
                                              whole.records().begin() + count);
        EXPECT_THAT(gm_elements(cut),
                    SizeIs(std::ranges::upper_bound(kElementEnds, count) - kElementEnds));
    }
}

TEST(GeometryModel, AnyRecordsCanBeWorkedOn) {
    constexpr int16_t kCodes[] = {1001, 1002, 1003, 1011, 1021, 1980, 2001, 2003, 3001, 3003, 0};
    constexpr int16_t kAttributes[] = {1, 2, 2, 3, 63, 0, -1, 99, 32767};
    constexpr double kValues[] = {0, 1, -250, 7, 1e308, NAN, INFINITY};
    // The fixed seed gives the same sequence on each run, so a failing round can be repeated.
    std::mt19937 random(1);
    const auto any = [&](const auto& choices) { return choices[random() % std::size(choices)]; };
    GeometryModel cover;
    gm_addBox(cover, 1, {}, kX, kZ, 10, 10, 10);

    // Most of these lists make no valid elements, and the values include NAN, infinity and 1e308,
    // which overflows when scaled. Apart from the two assertions, the calls need only return. The
    // random model serves first as the attached body and then as the host of a merge.
    for (int round = 0; round < 300; ++round) {
        GeometryModel model;
        for (int index = 0; index < 30; ++index) {
            gm_append(model, GeometryRecord{any(kCodes),
                                            any(kAttributes),
                                            {any(kValues), any(kValues), any(kValues)}});
        }
        GeometryModel lines;
        gm_project(lines, model, {});
        for (const ModelElement& element : gm_elements(lines)) {
            ASSERT_FALSE(element.isSurface());
        }
        if (const auto point = gm_snapPoint(model, ModelSnap::kNearest, {}, {})) {
            ASSERT_TRUE(std::isfinite(point->x));
        }
        gm_extents(model);
        ModelMerge(lines, {}).add(model);
        ModelMerge(model, {}).add(cover);
        gm_transform(model, AcGeMatrix3d::scaling(AcGeScale3d(1, 2, 3)));
    }
}

TEST(GeometryModel, MirroredArcKeepsItsEnds) {
    GeometryModel model;
    gm_addArc(model, 1, {10, 0, 0}, kZ, {15, 0, 0}, {10, 5, 0});

    // Mirroring in the plane x = 0 and doubling takes the start (15, 0, 0) to (-30, 0, 0) and the
    // end (10, 5, 0) to (-20, 10, 0). A mirror reverses the sense of rotation, so unless the
    // stored arc allows for that, its ends would be swapped or misplaced.
    gm_transform(model, AcGeMatrix3d::scaling(2) * AcGeMatrix3d::mirroring({}, kX));

    const ModelCurve arc = gm_elements(model).at(0).curve();
    EXPECT_THAT(arc.pointAt(arc.startAngle), IsAt(-30, 0, 0));
    EXPECT_THAT(arc.pointAt(arc.endAngle), IsAt(-20, 10, 0));
}

TEST(GeometryModel, DistortedCircleBecomesAPolyline) {
    GeometryModel model;
    gm_addCircle(model, 1, {}, kZ, 10);

    gm_transform(model, AcGeMatrix3d::scaling(AcGeScale3d(2, 1, 1)));

    // Unequal scaling makes an ellipse, which the circle form cannot hold. The maximum (20, 10, 0)
    // is reached only if vertices lie on both axes of the ellipse.
    EXPECT_THAT(gm_elements(model).at(0).vertices(), SizeIs(25));
    EXPECT_THAT(gm_extents(model)->maxPoint(), IsAt(20, 10, 0));
}

TEST(GeometryModel, ExtentsTakeInTheBulgeOfAnArcButNoConnectionPoint) {
    GeometryModel model;
    gm_addConnectionPoint(model, {1, 1, {99, 99, 99}, kX, kZ, {}});
    EXPECT_FALSE(gm_extents(model));

    // Both ends lie at y = 4 on a radius of 5. The arc passes over (0, 5, 0) between them, so
    // extents taken from the ends alone would stop at 4.
    gm_addArc(model, 1, {}, kZ, {3, 4, 0}, {-3, 4, 0});
    EXPECT_THAT(gm_extents(model)->minPoint(), IsAt(-3, 4, 0));
    EXPECT_THAT(gm_extents(model)->maxPoint(), IsAt(3, 5, 0));
}

TEST(GeometryModel, SolidsFillTheirPlace) {
    GeometryModel box;
    // Length runs along Y, width along Z x Y = -X and height along Z. The box therefore grows from
    // x = 1 down to -19.
    gm_addBoxAtCorner(box, 1, {1, 2, 3}, kY, kZ, 10, 20, 30);
    EXPECT_THAT(gm_extents(box)->minPoint(), IsAt(-19, 2, 3));
    EXPECT_THAT(gm_extents(box)->maxPoint(), IsAt(1, 12, 33));

    GeometryModel corner;
    gm_addCorner(corner, 1, {}, kX, kY, 2, 100);
    // The legs are 2 thick around their centre lines, so the corner reaches 1 beyond the origin on
    // the outer side.
    EXPECT_THAT(gm_extents(corner)->minPoint(), IsAt(-1, -1, -1));
    EXPECT_THAT(gm_extents(corner)->maxPoint(), IsAt(100, 100, 1));
}

TEST(EllipsePoints, RunFromStartToEndAndFitTheBuffer) {
    const ModelCurve ellipse{{}, kZ, {10, 0, 0}, 0, AcGe::kHalfPi, 0.5};
    const std::vector<AcGePoint3d> points = gm_ellipsePoints(ellipse, AcGe::kPi / 8);
    // A quarter turn in steps of pi / 8 has 4 steps and so 5 points, both ends included. The ratio
    // 0.5 puts the last one at 10 * 0.5 = 5 on Y.
    ASSERT_THAT(points, SizeIs(5));
    EXPECT_THAT(points.front(), IsAt(10, 0, 0));
    EXPECT_THAT(points.back(), IsAt(0, 5, 0));
    // This step would ask for more than a million points, so the count stops at the limit.
    EXPECT_THAT(gm_ellipsePoints(ellipse, 1e-6), SizeIs(kMaxEllipsePoints));
}

TEST(Directions, PerpendicularIsUpOrElseY) {
    EXPECT_THAT(gm_perpendicular({5, 0, 0}), IsAt(0, 0, 1));
    // Scaled to length 1 the direction is (0.6, 0, -0.8). Taking its share out of Z leaves (0.48,
    // 0, 0.36), which has length 0.6 and becomes (0.8, 0, 0.6).
    EXPECT_THAT(gm_perpendicular({3, 0, -4}), IsAt(0.8, 0, 0.6));
    EXPECT_THAT(gm_perpendicular(-kZ), IsAt(0, 1, 0));
    EXPECT_THAT(gm_perpendicular({0.01, 0, 1}), IsAt(0, 1, 0));
    // Taking the direction's share out of Y would leave a z of about -0.01 here, but the result
    // must not point down.
    EXPECT_GE(gm_perpendicular({0, 0.01, 1}).z, 0);
}

TEST(Directions, RotationAngleAndVectorAreInverses) {
    // By the right-hand rule a quarter turn about X takes (0, 0, 1) to (0, -1, 0).
    EXPECT_THAT(gm_rotationVectorAboutAxis(kX, AcGe::kHalfPi), IsAt(0, -1, 0));
    for (const AcGeVector3d& axis :
         {kX, -kY, kZ, AcGeVector3d(1, -2, 3), AcGeVector3d(0, 0.01, -1)}) {
        // 6.0 must come back as 6.0 and not as a negative angle, and 0 must not come back as a
        // full turn. The axes include some that are not of unit length and one that is almost
        // vertical.
        for (const double angle : {0.0, 1.0, AcGe::kPi, 6.0}) {
            const AcGeVector3d reference = gm_rotationVectorAboutAxis(axis, angle);
            EXPECT_NEAR(gm_rotationAngleAboutAxis(axis, reference), angle, 1e-9);
        }
    }
}

TEST(Directions, LengthInsideAnOutlineCountsEveryPass) {
    const AcGePoint2d horseshoe[] = {{0, 0},   {30, 0},  {30, 20}, {20, 20},
                                     {20, 10}, {10, 10}, {10, 20}, {0, 20}};
    // At y = 15 the segment is inside from x = 0 to 10 and again from 20 to its end at 25, which
    // makes 10 + 5. The notch between them does not count.
    EXPECT_NEAR(gm_lengthInsideOutline({-5, 15, 0}, {25, 15, 0}, horseshoe), 15, 1e-9);
    // Seen from above this segment is a single point, yet its whole height counts because that
    // point lies inside.
    EXPECT_NEAR(gm_lengthInsideOutline({5, 5, 0}, {5, 5, 7}, horseshoe), 7, 1e-9);
    EXPECT_EQ(gm_lengthInsideOutline({-5, 25, 0}, {35, 25, 0}, horseshoe), 0);
}

}  // namespace
