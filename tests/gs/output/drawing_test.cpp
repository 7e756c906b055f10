/*
 * Draws small entities into a recording and compares the recorded primitives with the expected
 * ones. A test gives a drawing callback to a sketch entity on layer A; recordEntity plays it and
 * returns a DrawList with points, traits and text in drawing order, so the tests index and count
 * its entries. The callbacks enter the drawing code through a GeometryDrawer, a DrawTarget, an
 * AutoDrawer with a model or a walk through a block. Snapping and view directions are checked by
 * direct calls, without a recording.
 */
#include "gs/output/draw_target.h"
#include "gs/output/floor_origin_arrow.h"
#include "gs/output/gm_model.h"
#include "gs/output/model_helpers.h"
#include "gs/walker/block_walker.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/graphics/text_style.h"
#include "platform/libraries/qgeom/building.h"
#include "store/product_error.h"
#include "tests/gs/output/sketch_entity.h"
#include "tests/support/draw_list.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using Point = AcGePoint3d;

constexpr AcGeVector3d kX = AcGeVector3d::kXAxis;
constexpr AcGeVector3d kZ = AcGeVector3d::kZAxis;

class Output : public DatabaseFixture {
protected:
    DrawList collected(std::function<void(GeometryDrawer&)> fill) {
        return recordEntity(appendSketch(layerA, SketchEntity::collecting(fill)));
    }

    DrawList drawn(const gm_model& model, bool flatten = false, const DrawOptions& options = {}) {
        const auto drawModel = [&](auto* world, auto* viewport, SketchEntity& entity) {
            // This temporary ends with its statement, while the model is still alive. The origin
            // does not move the model: it is where the short line of an empty model starts.
            AutoDrawer(world, viewport, &entity, &model, nullptr, 2, flatten).setOrigin({5, 5, 0});
        };
        return recordEntity(appendSketch(layerA, drawModel), {}, options);
    }

    // The vertex at 0.3 is dropped for lying so near the first, which leaves one line from 0 to
    // 100. The callback captures nothing, because the entity is recorded after this function has
    // returned.
    AcDbObjectId partWithOutlineOnB(bool perViewport = false) {
        const auto fill = [](GeometryDrawer& drawer) {
            drawer.addPolyline(1, {{0, 0, 0}, {0.3, 0, 0}, {100, 0, 0}});
        };
        return appendSketch(layerA, SketchEntity::collecting(fill), layerB, perViewport);
    }

    AcDbObjectId layerA = makeLayer("A");
    AcDbObjectId layerB = makeLayer("B");
    GeometryModel model;
};

TEST_F(Output, StartsWithAMarkerOnTheEntitysOwnLayer) {
    const DrawList list = recordEntity(partWithOutlineOnB());

    ASSERT_THAT(list, ElementsAre(DrawsLine(Point(), Point(0.1, 0, 0)),
                                  DrawsLine(Point(), Point(100, 0, 0))));
    EXPECT_EQ(list[0].traits.layer, layerA);
    EXPECT_EQ(list[1].traits.layer, layerB);
    EXPECT_EQ(list[1].traits.color, SketchEntity::kOutlineColor);
    EXPECT_EQ(list[1].traits.lineWeight, 35);
    EXPECT_EQ(list[1].traits.linetype, database.continuousLinetype());
}

// While dragging, the marker is left out and the outline stays on layer A instead of going to B.
TEST_F(Output, KeepsTheEntitysLayerWhileDragging) {
    DrawOptions options;
    options.dragging = true;

    const DrawList list = recordEntity(partWithOutlineOnB(), {}, options);

    ASSERT_THAT(list, ElementsAre(DrawsLine(Point(), Point(100, 0, 0))));
    EXPECT_EQ(list[0].traits.layer, layerA);
}

TEST_F(Output, ShowsNotEvenTheMarkerOfAKindThatTheViewportFreezes) {
    const AcDbObjectId part = partWithOutlineOnB(true);
    GraphicsView view;
    view.viewportId = appendEntity(std::make_unique<AcDbViewport>(), database.paperSpaceId());
    // Two primitives before the freeze show that the empty list below comes from freezing B,
    // although the marker lies on A.
    EXPECT_THAT(recordEntity(part, view), SizeIs(2));

    openForWrite<AcDbViewport>(view.viewportId)->freezeLayersInViewport({layerB});

    EXPECT_THAT(recordEntity(part, view), IsEmpty());
}

TEST_F(Output, FillsSurfacesOnlyAndEndsAtAPrimitiveThatIsNotValid) {
    const AcGePoint3dArray triangle{{0, 0, 0}, {10, 0, 0}, {0, 10, 0}};
    AcGiTextStyle style;
    style.setTextSize(250);

    const DrawList list = collected([&](GeometryDrawer& drawer) {
        drawer.addPolygon(1, triangle);
        drawer.addShell(1, triangle, {3, 0, 1, 2});
        // These points lie on one line, so no circle runs through them; the call is skipped and
        // drawing goes on. The next three lie 5 from the zero point and give the circle of radius
        // 5.
        drawer.addCircle(1, {0, 0, 0}, {1, 0, 0}, {2, 0, 0});
        drawer.addCircle(1, {5, 0, 0}, {0, 5, 0}, {-5, 0, 0});
        drawer.addText(2, {}, kZ, kX, "Ø125", kWholeText, database.textstyle(), style, false);
        // This face has two corners. Drawing ends here, so the valid polyline after it is not
        // recorded and four primitives remain: polygon, shell, circle and text.
        drawer.addShell(1, triangle, {2, 0, 1});
        drawer.addPolyline(1, triangle);
    });

    ASSERT_THAT(list, SizeIs(4));
    EXPECT_TRUE(list[0].traits.filled && list[1].traits.filled);
    EXPECT_THAT(list[2], DrawsCircle(0, 0, 0, 5));
    EXPECT_FALSE(list[2].traits.filled);
    EXPECT_EQ(list[3].text, "Ø125");
    EXPECT_EQ(list[3].textHeight, 250);
    EXPECT_THAT(reports(), IsEmpty());
}

TEST_F(Output, TargetNamesWhatIsWrong) {
    const std::vector<Point> two{{0, 0, 0}, {9, 0, 0}};
    // The mesh needs 2 × 2 = 4 points and gets two, and the shell's face has two corners. In the
    // last case the second applyLineKind runs only if the first returns false.
    const std::pair<std::function<void(DrawTarget&)>, std::string> cases[] = {
        {[&](DrawTarget& t) { t.polyline({}); }, "Too short array in polyline"},
        {[&](DrawTarget& t) { t.circle({}, 1, AcGeVector3d()); }, "Invalid normal in circle"},
        {[&](DrawTarget& t) { t.mesh(2, 2, two, nullptr); }, "Invalid data in mesh"},
        {[&](DrawTarget& t) {
             t.shell(two, {2, 0, 1});
         },
         "Invalid points in shell"},
        {[&](DrawTarget& t) { t.bugPoint({}, {}); }, "No need for bugPoint, invalid logic"},
        {[&](DrawTarget& t) { t.applyLineKind(1) || t.applyLineKind(1); }, "Invalid logic in push"},
    };
    for (const auto& misuse : cases) {
        std::string complaint;
        const auto draw = [&](auto* world, auto* viewport, SketchEntity& entity) {
            DrawTarget target(world, viewport, &entity);
            try {
                // Catching within the callback keeps the error from passing through recordEntity,
                // so the loop can compare its text afterwards.
                misuse.first(target);
            } catch (const ProductError& error) {
                complaint = error.what();
            }
        };
        EXPECT_THAT(recordEntity(appendSketch(layerA, draw, layerB)), IsEmpty());
        EXPECT_EQ(complaint, misuse.second);
    }
}

TEST_F(Output, SuppressedScopeDrawsNothing) {
    const auto draw = [](auto* world, auto* viewport, SketchEntity& entity) {
        AutoDrawer scope(world, viewport, &entity);
        scope.drawer().addCircle(1, {}, 10, kZ);
        // The circle was added before this call and still does not appear, so adding collects and
        // does not draw at once.
        scope.suppress();
    };
    EXPECT_THAT(recordEntity(appendSketch(layerA, draw)), IsEmpty());
}

// The level circle stays a circle and moves to height 0. The upright curves become polylines in
// steps of 22.5 degrees: 16 steps and 17 points for the full turn, 4 steps and 5 points for the
// quarter.
TEST_F(Output, FlattensTiltedCurvesIntoPolylines) {
    gm_addCircle(model, 1, {0, 0, 500}, kZ, 1000);
    gm_addCircle(model, 1, {0, 0, 500}, kX, 1000);
    gm_addArc(model, 1, {}, kX, {0, 1000, 0}, {0, 0, 1000});

    const DrawList list = drawn(model, true);

    ASSERT_THAT(list, SizeIs(3));
    EXPECT_THAT(list[0], DrawsCircle(0, 0, 0, 1000));
    EXPECT_THAT(list[1].points, SizeIs(17));
    EXPECT_THAT(list[1].points, testing::Each(testing::Field(&Point::z, 0)));
    EXPECT_THAT(list[2].points, SizeIs(5));
}

TEST_F(Output, FlattensANegativeSweepBackwards) {
    const auto draw = [](auto* world, auto* viewport, SketchEntity& entity) {
        DrawTarget target(world, viewport, &entity);
        // The arc turns about X, starting from Z. A sweep of -90 degrees ends at (0, 1000, 0); +90
        // would end at (0, -1000, 0).
        Flattener(target, {}).arc({}, 1000, kX, kZ, -AcGe::kHalfPi);
    };
    const DrawList list = recordEntity(appendSketch(layerA, draw));

    ASSERT_THAT(list, SizeIs(1));
    EXPECT_THAT(list[0].points.back(), IsAt(0, 1000, 0));
}

TEST_F(Output, EmptyModelLeavesASpeckButNotOnAPlot) {
    const DrawList list = drawn(model);
    ASSERT_THAT(list, ElementsAre(DrawsLine(Point(5, 5, 0), Point(5.5, 5, 0))));
    EXPECT_EQ(list[0].traits.color, 7);

    DrawOptions plot;
    plot.plotting = true;
    EXPECT_THAT(drawn(model, false, plot), IsEmpty());
}

TEST_F(Output, SplitsAModelsPolylineWhereItsKindChanges) {
    // A vertex's kind belongs to the segment that starts there. With x from 10 to 50, kind 1
    // covers 10-20-30, the segment 30-40 of kind 99 is not drawn, and 40-50 is drawn with kind 2.
    // The last vertex starts no segment.
    const std::pair<int16_t, int16_t> vertices[] = {
        {1001, 1}, {1002, 1}, {1002, 99}, {1002, 2}, {1003, 0}};
    double x = 0;
    for (const auto& [code, kind] : vertices) {
        gm_append(model, GeometryRecord{code, kind, Point(x += 10, 0, 0)});
    }

    const DrawList list = drawn(model);

    ASSERT_THAT(list, SizeIs(2));
    EXPECT_THAT(list[0].points, SizeIs(3));
    EXPECT_THAT(list[1], DrawsLine(Point(40, 0, 0), Point(50, 0, 0)));
    EXPECT_EQ(list[1].traits.color, 2);

    gm_resize(model, 4);
    EXPECT_THAT(drawn(model), SizeIs(1));
}

TEST_F(Output, DrawsAModelsArcByItsRatio) {
    gm_addArc(model, 1, {}, kZ, {100, 0, 0}, {0, 100, 0});
    const auto drawnWithRatio = [&](double ratio) {
        // The fourth record holds start angle, end angle and ratio instead of a position. The
        // ratio scales the second axis: 0.5 turns 100 into 50, hence the first point (0, 50, 0) at
        // 90 degrees. With 1.5 no arc is drawn and the short line of an empty model appears.
        gm_resize(model, 4)[3].point = Point(AcGe::kHalfPi, AcGe::kPi, ratio);
        return drawn(model).at(0);
    };

    const DrawnPrimitive round = drawnWithRatio(1);
    EXPECT_EQ(round.kind, PrimitiveKind::kArc);
    EXPECT_THAT(round.direction.normal(), IsAt(0, 1, 0));
    EXPECT_DOUBLE_EQ(round.sweep, AcGe::kHalfPi);
    EXPECT_THAT(drawnWithRatio(0.5).points.front(), IsAt(0, 50, 0));
    EXPECT_THAT(drawnWithRatio(1.5), DrawsLine(Point(5, 5, 0), Point(5.5, 5, 0)));
}

TEST_F(Output, DrawsSurfacesWithTheirHiddenEdges) {
    const std::vector<Point> six{{0, 0, 0},  {9, 0, 0},  {18, 0, 0},
                                 {18, 9, 0}, {9, 12, 0}, {0, 9, 0}};
    const EdgeFlagMap thirdHidden{{2, false}};
    GmModel pieces;
    gm_addMesh(*pieces.heldPointer(), 1, 3, six, MeshHiddenEdges::kFirstRow);
    pieces.addFace(std::array{six[0], six[2], six[3], six[5]}, &thirdHidden);
    pieces.addFace(std::array{six[0], six[2], six[3], six[0]}, &thirdHidden);
    pieces.addFace(six);

    const DrawList list = drawn(*pieces.heldPointer());

    ASSERT_THAT(list, SizeIs(4));
    // Two rows of three points have 4 edges along the rows and 3 across; the first two flags are
    // the first row's.
    EXPECT_THAT(list[0].edgeVisibility, ElementsAre(0, 0, 1, 1, 1, 1, 1));
    // Corners run round the outline but a mesh takes rows, so the last two are swapped. The hidden
    // edge six[3]-six[5] becomes the second row, flag 1.
    EXPECT_THAT(list[1].points, ElementsAre(six[0], six[2], six[5], six[3]));
    EXPECT_THAT(list[1].edgeVisibility, ElementsAre(1, 0, 1, 1));
    // A fourth corner equal to the first makes a triangle, so six[3] fills the second row, which
    // has no length and is hidden. The hidden edge six[3]-six[0] becomes flag 2.
    EXPECT_THAT(list[2].points, ElementsAre(six[0], six[2], six[3], six[3]));
    EXPECT_THAT(list[2].edgeVisibility, ElementsAre(1, 0, 0, 1));
    EXPECT_THAT(list[3].faceList, ElementsAre(7, 0, 1, 2, 3, 4, 5, 6));
}

TEST_F(Output, SnapsToTheVisibleLinesOfAModel) {
    addModelSegment(model, {}, {1000, 0, 0});
    addModelElement(model, LineKind::kHidden, {0, 5, 0}, {900, 5, 0});
    const auto snaps = [&](AcDb::OsnapMode mode) {
        AcGePoint3dArray points;
        AcDbIntArray ids;
        // The hidden line's end (900, 5) is about 10 from the cursor, the visible end (1000, 0)
        // about 110. Taking hidden lines into account would therefore change the result.
        osnapPointsOfModel(model, mode, 0, {890, 4, 0}, {}, {}, points, ids);
        return points;
    };

    EXPECT_THAT(snaps(AcDb::kOsModeMid), ElementsAre(IsAt(500, 0, 0)));
    EXPECT_THAT(snaps(AcDb::kOsModeEnd), ElementsAre(IsAt(1000, 0, 0)));
}

TEST_F(Output, ViewAlongXHasZUpAndAnUnreadableViewIsThePlan) {
    ModelView view;
    setViewDirection(view, kX * 3);
    EXPECT_THAT(view.up, IsAt(0, 0, 1));

    setCurrentViewDirection(view);
    EXPECT_THAT(view.direction, IsAt(0, 0, -1));
    EXPECT_THAT(view.up, IsAt(0, 1, 0));
}

TEST_F(Output, ReversedFloorOriginArrowPointsAtItsBase) {
    const DrawList list = collected([](GeometryDrawer& drawer) {
        addFloorOriginArrowOutline(drawer, {}, kX, {.small = true, .reversed = true});
    });

    EXPECT_THAT(list.at(0).points,
                ElementsAre(IsAt(100, -3, 0), IsAt(20, -3, 0), IsAt(20, -9, 0), IsAt(0, 0, 0),
                            IsAt(20, 9, 0), IsAt(20, 3, 0), IsAt(100, 3, 0), IsAt(100, -3, 0)));
}

class Walker : public Output {
protected:
    template <class Entity, class... Arguments>
    AcDbObjectId add(AcDbObjectId block, int color, Arguments... arguments) {
        auto entity = std::make_unique<Entity>(arguments...);
        entity->setColorIndex(color);
        return appendEntity(std::move(entity), block);
    }

    DrawList walked(bool perViewport, const AcGeMatrix3d& transform = {}) {
        const auto draw = [&](auto* world, auto* viewport, SketchEntity&) {
            walkBlockDefinition(world, viewport, symbol, transform);
        };
        return recordEntity(appendSketch(layerA, draw, {}, perViewport));
    }

    AcDbObjectId symbol = makeBlock("Symbol");
};

TEST_F(Walker, EveryCellOfAMultipleInsertInheritsFromTheInsert) {
    const AcDbObjectId cell = makeBlock("Cell");
    add<AcDbLine>(cell, AcDb::kColorByBlock, Point(), Point(1, 0, 0));
    openForWrite(add<AcDbLine>(cell, 3, Point(), Point(0, 1, 0)))->setLayer(layerB);
    add<AcDbMInsertBlock>(symbol, 1, Point(), cell, 2, 3, 100.0, 10.0);

    for (const bool perViewport : {false, true}) {
        const DrawList list = walked(perViewport);

        // 2 columns × 3 rows × 2 lines = 12. Even entries are the ByBlock line with the insert's
        // colour 1, odd ones the line with its own colour and layer.
        ASSERT_THAT(list, SizeIs(12));
        for (size_t index = 0; index < list.size(); ++index) {
            EXPECT_EQ(list[index].traits.color, index % 2 == 0 ? 1 : 3);
            EXPECT_EQ(list[index].traits.layer, index % 2 == 0 ? layerA : layerB);
        }
        // Rows advance before columns: entry 2 belongs to the second cell, one row of 10 up, and
        // entry 10 to the sixth, at column 100 and row 20.
        EXPECT_THAT(list[2].points[0], IsAt(0, 10, 0));
        EXPECT_THAT(list[10].points[0], IsAt(100, 20, 0));
    }
}

TEST_F(Walker, BlockWithinItselfIsWalkedOnce) {
    add<AcDbCircle>(symbol, 1, Point(), kZ, 5.0);
    // The block inserts itself here. Following this insert would not end, so it is passed over and
    // just the circle appears, its radius scaled from 5 to 10.
    add<AcDbBlockReference>(symbol, 1, Point(50, 0, 0), symbol);

    for (const bool perViewport : {false, true}) {
        EXPECT_THAT(walked(perViewport, AcGeMatrix3d::scaling(2)),
                    ElementsAre(DrawsCircle(0, 0, 0, 10)));
    }
}

}  // namespace
