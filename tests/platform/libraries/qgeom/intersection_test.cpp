/*
 * Checks gm_intersect, which counts the places where the surfaces of two models cross or one body
 * lies within another, and writes a polyline for each into an outline model. Small helpers build
 * the models from boxes and faces. A table of cases runs in both argument orders and at two
 * placements, and two further tests look at where the polylines lie.
 */
#include "platform/libraries/qgeom/intersection.h"

#include <cmath>
#include <vector>

#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/qgeom/facets.h"
#include "tests/support/geometry_matchers.h"

namespace {

using testing::ElementsAre;
using testing::SizeIs;

// The box runs along X with Z up, so its width goes along Z x X = +Y and size.y can be passed as
// it stands. The sizes are plain differences, so they are positive when `low` is the smaller
// corner.
GeometryModel box(const AcGePoint3d& low, const AcGePoint3d& high,
                  int16_t kind = LineKind::kOutline) {
    GeometryModel model;
    const AcGeVector3d size = high - low;
    gm_addBoxAtCorner(model, kind, low, AcGeVector3d::kXAxis, AcGeVector3d::kZAxis, size.x, size.y,
                      size.z);
    return model;
}

GeometryModel face(const std::vector<AcGePoint3d>& corners) {
    GeometryModel model;
    gm_addFace(model, corners);
    return model;
}

// `first` is taken by value, so the caller's model stays as it was.
GeometryModel both(GeometryModel first, const GeometryModel& second) {
    gm_append(first, second);
    return first;
}

TEST(Intersection, CountsThePolylinesInEitherOrderAndAnywhere) {
    const GeometryModel cube = box({0, 0, 0}, {100, 100, 100});
    // The insulation shares the planes x = 0 and x = 100 with the cube and stands 50 outside its
    // other sides, which leaves room for a body between the two skins.
    const GeometryModel insulated =
        both(cube, box({0, -50, -50}, {100, 150, 150}, LineKind::kInsulation));
    const GeometryModel letterU = face({{0, 0, 0},
                                        {300, 0, 0},
                                        {300, 300, 0},
                                        {200, 300, 0},
                                        {200, 100, 0},
                                        {100, 100, 0},
                                        {100, 300, 0},
                                        {0, 300, 0}});
    GeometryModel rod;
    gm_addCylinder(rod, LineKind::kInvisible, {50, 50, 50}, AcGeVector3d::kXAxis, 30, 400);
    GeometryModel wire;
    gm_addLine(wire, LineKind::kOutline, {-50, 50, 50}, {150, 50, 50});

    // Touching does not count: sinking in by 0.05 still gives 0, by 0.2 gives 1. The triangle in
    // the plane y = 200 cuts z = 0 from about x = -48 to 348 and so meets the arms at 0..100 and
    // 200..300, which makes 2.
    const struct {
        const char* what;
        GeometryModel first, second;
        int polylines;
    } cases[] = {
        {"in and out again", cube, rod, 2},
        {"a corner", cube, box({50, 50, 50}, {150, 150, 150}), 1},
        {"face to face", cube, box({100, 0, 0}, {200, 100, 100}), 0},
        {"lying across", cube, box({40, -50, 100}, {60, 150, 120}), 0},
        {"too shallow", cube, box({40, -50, 99.95}, {60, 150, 120}), 0},
        {"just deep enough", cube, box({40, -50, 99.8}, {60, 150, 120}), 1},
        {"twice the same", cube, cube, 1},
        {"inside", cube, box({10, 10, 10}, {20, 20, 20}), 1},
        {"inside two skins", insulated, box({10, 10, 10}, {20, 20, 20}), 1},
        {"between two skins", insulated, box({10, 110, 10}, {20, 120, 20}), 1},
        {"a flat face inside", cube, face({{10, 10, 50}, {90, 10, 50}, {50, 90, 50}}), 0},
        {"in a notch", letterU, box({120, 150, -50}, {180, 250, 50}), 0},
        {"flush in a notch", letterU, box({100, 100, -50}, {200, 250, 50}), 0},
        {"through both arms", letterU, face({{-50, 200, -9}, {350, 200, -9}, {150, 200, 900}}), 2},
        {"lines have no surface", cube, wire, 0},
        {"no area", cube, face({{-50, 50, 50}, {50, 50, 50}, {150, 50, 50}}), 0},
        {"not finite", cube, face({{-50, 50, 50}, {NAN, 0, 0}, {150, 50, INFINITY}}), 0},
    };
    // Near 6e8 neighbouring doubles lie about 1.2e-7 apart, so flush faces no longer match exactly
    // after this move. The tilt also takes the faces out of the coordinate planes.
    const AcGeMatrix3d farAway =
        AcGeMatrix3d::translation({6e8, -4e7, 3e4}) * AcGeMatrix3d::rotation(0.7, {1, 2, 3});
    // `each` is a copy because gm_transform works in place. The identity has to come first, as the
    // second placement is applied on top of the first.
    for (auto each : cases) {
        for (const AcGeMatrix3d& place : {AcGeMatrix3d::kIdentity, farAway}) {
            gm_transform(each.first, place);
            gm_transform(each.second, place);
            GeometryModel outline;
            EXPECT_EQ(gm_intersect(each.first, each.second, outline), each.polylines) << each.what;
            EXPECT_THAT(gm_elements(outline), SizeIs(each.polylines)) << each.what;
            EXPECT_EQ(gm_intersect(each.second, each.first, outline), each.polylines) << each.what;
        }
    }
}

TEST(Intersection, FlushBodiesAreMarkedByTheBoxThatTheyShare) {
    GeometryModel outline;
    gm_intersect(box({0, 0, 0}, {100, 10, 10}), box({60, 0, 0}, {300, 10, 10}), outline);
    // The common box spans 60..100 by 0..10 by 0..10. With no clean crossing to trace, the mark
    // runs from its low corner through its centre to its high corner.
    EXPECT_THAT(gm_elements(outline).at(0).vertices(),
                ElementsAre(IsAt(60, 0, 0), IsAt(80, 5, 5), IsAt(100, 10, 10)));
}

TEST(Intersection, ATwistedFacetIsSplitWithinItsOutline) {
    // An arrowhead with its tip raised. The notch lies between (0, 0) and (0, 200).
    const GeometryModel dart = face({{0, 0, 0}, {200, 100, 20}, {0, 200, 0}, {100, 100, 0}});
    // The post is 10 wide around y = 100, the height of the notch point (100, 100). At x = 40 it
    // stands in the notch, at x = 140 it goes through the dart.
    const auto postAt = [](double x) { return box({x, 95, -50}, {x + 10, 105, 50}); };
    GeometryModel outline;

    EXPECT_THAT(gm_facets(dart), SizeIs(2));
    EXPECT_EQ(gm_intersect(dart, postAt(40), outline), 0);
    EXPECT_EQ(gm_intersect(dart, postAt(140), outline), 1);
    // Below y = 100 the facet follows z = 0.2 * (x - y), so the post's corner (150, 95) meets it
    // at 0.2 * 55 = 11. A split along the other diagonal would give another height.
    EXPECT_NEAR(gm_extents(outline)->maxPoint().z, 11, 1e-9);
}

}  // namespace
