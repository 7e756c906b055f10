/*
 * Builds sample entities and hands them to the caller as named, owned pointers. sampleEntities
 * first puts a block with one line into the working database, and viewport adds a layer there, so
 * a working database must exist before the call. The block's id is shared by the reference, the
 * grid and the dimension. Helpers build the entities that need several calls, and tilted gives
 * most of these a normal off the Z axis. The entities themselves are appended to no database here.
 */
#include "tests/platform/host/entities/samples.h"

#include "platform/host/database/entities/annotations/dimension.h"
#include "platform/host/database/entities/annotations/leader.h"
#include "platform/host/database/entities/annotations/mtext.h"
#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/ellipse.h"
#include "platform/host/database/entities/face.h"
#include "platform/host/database/entities/hatch.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/meshes.h"
#include "platform/host/database/entities/ole2_frame.h"
#include "platform/host/database/entities/point.h"
#include "platform/host/database/entities/viewport.h"
#include "tests/support/host/host_fixture.h"

namespace {

// Has length 5, so it is not a unit vector; its direction is (0, 0.6, 0.8). The X axis lies in the
// plane, which lets the ellipse below use (30, 0, 0) as its major axis.
const AcGeVector3d kTilted{0, 3, 4};

// Takes ownership as PlanarEntity, through which the normal is set, and returns the base pointer
// that Sample stores.
std::unique_ptr<AcDbEntity> tilted(std::unique_ptr<PlanarEntity> entity) {
    entity->setNormal(kTilted);
    return entity;
}

std::unique_ptr<AcDbEntity> polyline() {
    auto entity = std::make_unique<AcDbPolyline>(
        std::vector<PolylineVertex>{{{0, 0}}, {{40, 0}, 0.5}, {{40, 30}, -0.3}, {{5, 30}}}, true);
    entity->setElevation(7);
    entity->setThickness(3);
    return tilted(std::move(entity));
}

std::unique_ptr<AcDbEntity> text() {
    auto entity =
        std::make_unique<AcDbText>(AcGePoint3d(1, 2, 3), "Tuloilma ä", AcDbObjectId(), 5, 0.4);
    entity->setHorizontalMode(AcDb::kTextRight);
    entity->setVerticalMode(AcDb::kTextTop);
    // Differs from the position (1, 2, 3) in X and Y, so code that mixes up the two points gives
    // another result.
    entity->setAlignmentPoint({30, 10, 3});
    entity->mirrorInX(true);
    return tilted(std::move(entity));
}

std::unique_ptr<AcDbEntity> hatch() {
    auto entity = std::make_unique<AcDbHatch>();
    entity->appendLoop({{{0, 0}}, {{50, 0}, 0.4}, {{50, 50}}, {{0, 50}}});
    // Repeats its first point at the end, which the loop before does not, so both ways to describe
    // a closed loop occur.
    entity->appendLoop({{{10, 10}}, {{20, 10}}, {{20, 20}}, {{10, 10}}});
    entity->setElevation(2);
    return tilted(std::move(entity));
}

std::unique_ptr<AcDbEntity> reference(AcDbObjectId block) {
    auto entity = std::make_unique<AcDbBlockReference>(AcGePoint3d(10, 20, 30), block);
    entity->setRotation(0.7);
    // The factors are uneven and one is negative, so the block is stretched and also mirrored.
    entity->setScaleFactors({2, -3, 1});
    entity->appendAttribute(std::make_unique<AcDbAttribute>(AcGePoint3d(4, 4, 0), "250", "SIZE"));
    return tilted(std::move(entity));
}

std::unique_ptr<AcDbEntity> viewport() {
    auto entity = std::make_unique<AcDbViewport>(AcGePoint2d(10, 10), AcGePoint2d(110, 60));
    entity->setNumber(2);
    entity->setBackClip(-5);
    entity->freezeLayersInViewport({makeLayer("HIDDEN")});
    return entity;
}

}  // namespace

std::vector<Sample> sampleEntities() {
    const AcDbObjectId block = makeBlock("TICK");
    appendEntity(std::make_unique<AcDbLine>(AcGePoint3d(1, 0, 0), AcGePoint3d(4, 5, 0)), block);
    // Two rows of three points, which the polygon mesh takes as its 2 by 3 grid and the polyface
    // mesh as vertices 1 to 6.
    const std::vector<AcGePoint3d> six{{0, 0, 0}, {9, 0, 1}, {20, 0, 0},
                                       {0, 8, 2}, {9, 8, 5}, {20, 9, 0}};

    std::vector<Sample> samples;
    const auto add = [&](const char* name, std::unique_ptr<AcDbEntity> entity) {
        samples.push_back({name, std::move(entity)});
    };
    add("line", std::make_unique<AcDbLine>(six[1], six[5]));
    add("circle", std::make_unique<AcDbCircle>(six[4], kTilted, 25));
    // The start angle is larger than the end angle, so the arc runs through angle zero and sweeps
    // about 2.28 radians.
    add("arc", std::make_unique<AcDbArc>(six[4], kTilted, 25, 5.0, 1.0));
    add("ellipse",
        std::make_unique<AcDbEllipse>(six[4], kTilted, AcGeVector3d(30, 0, 0), 0.5, 1.0, 4.0));
    add("polyline", polyline());
    add("point", std::make_unique<AcDbPoint>(six[4]));
    add("face", std::make_unique<AcDbFace>(six[0], six[1], six[4]));
    // Vertex numbers count from 1. A negative number hides the edge that starts there, so -2 hides
    // the edge from (9, 0, 1) to (9, 8, 5), and the 0 makes the second face a triangle.
    add("polyface", std::make_unique<AcDbPolyFaceMesh>(
                        six, std::vector<AcDbFaceRecord>{{{1, -2, 5, 4}}, {{2, 3, 6, 0}}}));
    add("mesh", std::make_unique<AcDbPolygonMesh>(2, 3, six, false, true));
    add("text", text());
    add("hatch", hatch());
    add("reference", reference(block));
    add("grid", tilted(std::make_unique<AcDbMInsertBlock>(six[4], block, 2, 3, 100, 50)));
    add("viewport", viewport());
    add("frame", std::make_unique<AcDbOle2Frame>(AcGePoint3d(0, 30, 0), AcGePoint3d(40, 0, 0)));
    add("mtext",
        tilted(std::make_unique<AcDbMText>(six[4], "{\\C1;Hot}\\Pwater", AcDbObjectId(), 5, 0.4)));
    add("dimension", std::make_unique<AcDbDimension>(six[0], six[2], block));
    add("leader", std::make_unique<AcDbLeader>(std::vector{six[0], six[5]}, AcDbObjectId(), 15));
    return samples;
}
