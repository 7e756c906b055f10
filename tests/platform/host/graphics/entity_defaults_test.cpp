/*
 * Checks what an entity gets from AcDbEntity when it overrides very little. Dot supplies a
 * transform, one grip point and a circle; the inherited grip, stretch and extents calls, and then
 * the EXPLODE and LIST commands, are run against it.
 */
#include "tests/platform/host/graphics/scene.h"
#include "tests/support/host/editor_fixture.h"

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

/// A module's entity that knows only how to move, to draw, and where its one grip is.
class Dot : public AcDbEntity {
public:
    using AcDbEntity::getGripPoints;

    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override {
        centre.transformBy(matrix);
        return Acad::eOk;
    }
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& points, AcDbIntArray&,
                                    AcDbIntArray&) const override {
        points.append(centre);
        return Acad::eOk;
    }
    bool worldDraw(AcGiWorldDraw& draw) override {
        draw.geometry().circle(centre, 5, kZ);
        return true;
    }

    Point centre{10, 0, 0};
};

using EntityDefaults = EditorFixture;

TEST_F(EntityDefaults, GripsAndStretchPointsMoveTheWholeAndTheExtentsFollow) {
    Dot dot;
    AcDbIntArray first;
    first.append(0);

    // Both moves have to reach transformBy, which alone changes the centre: (10, 0, 0) becomes
    // (10, 100, 7), and the circle of radius 5 gives the box around it.
    ASSERT_EQ(dot.moveGripPointsAt(first, {0, 100, 0}), Acad::eOk);
    ASSERT_EQ(dot.moveStretchPointsAt(first, {0, 0, 7}), Acad::eOk);

    AcGePoint3dArray points;
    dot.getStretchPoints(points);
    EXPECT_THAT(points, ElementsAre(Point(10, 100, 7)));
    AcDbExtents box;
    ASSERT_EQ(dot.getGeomExtents(box), Acad::eOk);
    EXPECT_EQ(box.minPoint(), Point(5, 95, 7));
    EXPECT_EQ(box.maxPoint(), Point(15, 105, 7));
}

TEST_F(EntityDefaults, ItIsListedButNotExploded) {
    const AcDbObjectId dot = appendNew<Dot>();
    openForWrite(dot)->setLayer(makeLayer("Dots"));

    EXPECT_THAT(run(R"(EXPLODE Last "" LIST Last "")"),
                AllOf(HasSubstr("Dots"), HasSubstr("Model"), HasSubstr(dot.handle().ascii())));
    // EXPLODE erases what it takes apart, so a dot that is still there was left alone.
    EXPECT_FALSE(dot.isErased());
}

}  // namespace
