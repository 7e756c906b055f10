// The product's real entities in the explode context, as its explode commands set it up.

#include <gmock/gmock.h>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/drawing_state.h"
#include "gs/explode/explode.h"
#include "tests/shell/test_duct.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/product_fixture.h"

using namespace testing;

namespace {

class Exploding : public ProductFixture {
protected:
    /// Answers what the drawing shows afterwards.
    static DrawList explode(AcDbObjectId id, bool flatten = false) {
        installExplodeSettings(/*derivedLayers=*/true, flatten);
        setExplodeCommandRunning(true);
        run("EXPLODE" + selecting(id));
        setExplodeCommandRunning(false);
        EXPECT_TRUE(id.isErased());
        return recordView(drawing());
    }
};

TEST_F(Exploding, TheFloorOriginLeavesItsMarker) {
    const AcDbObjectId origin = floorOriginId();

    const DrawList drawn = explode(origin);

    EXPECT_THAT(drawn, Contains(DrawsCircle(0, 0, 0, 200)));
    EXPECT_THAT(drawn, Contains(DrawsLine(AcGePoint3d(550, 0, 0), AcGePoint3d(10000, 0, 0))));
    run("U");
    EXPECT_EQ(floorOriginId(), origin);
}

TEST_F(Exploding, ADuctLeavesItsOutlineInThePlanWhenFlattened) {
    openForWrite(floorOriginId())->erase();

    const DrawList drawn = explode(appendDuct({0, 0, 2400}), /*flatten=*/true);

    ASSERT_THAT(drawn, Not(IsEmpty()));
    AcDbExtents extents;
    for (const DrawnPrimitive& primitive : drawn) {
        for (const AcGePoint3d& point : primitive.points) {
            extents.addPoint(point);
        }
    }
    EXPECT_THAT(extents.minPoint(), IsAt(0, -100, 0));
    EXPECT_THAT(extents.maxPoint(), IsAt(1000, 100, 0));
}

}  // namespace
