// Real entities on their way through filter, drawer and breaker.

#include <functional>

#include "drawing/modules/optional_modules.h"
#include "drawing/product_entity.h"
#include "drawing/text/text_ids.h"
#include "gs/cut/volume_breaker.h"
#include "gs/filters/entity_geometry_capture.h"
#include "gs/filters/line_filter.h"
#include "gs/filters/section_drawer.h"
#include "gs/output/auto_drawer.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/face.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/host/graphics/draw.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/windows/modules.h"
#include "store/product_error.h"
#include "tests/gs/cut/shapes.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/host_fixture.h"

using namespace GS::FilterFlag;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Puts entities into a real database and follows them until they are cut to a box. LineFilter
// chooses what to draw and fills a list of items, and SectionDrawer turns these into geometry
// models with the help of VolumeBreaker. The expected values show a box from 0 to 10000 in x and y
// and from 0 to 3000 in height. Most tests go through collect() or cut(), which share the
// fixture's items and breaker. Others call the filter, drawer, capture or progress directly, to
// reach transforms, groups and cancelling.
constexpr std::uint32_t kEverything = kParts | kOtherEntities | kExternalReferences;

/// An entity of the product that draws what a test tells it to.
struct Sketch : AcDbEntity, ProductEntity {
    EntityKind entityKind() const override { return kind; }
    bool worldDraw(AcGiWorldDraw& draw) override {
        if (inWorld) {
            inWorld(draw);
        }
        return !inView;
    }
    void viewportDraw(AcGiViewportDraw& draw) override { inView(draw); }

    EntityKind kind = EntityKind::kOtherPart;
    std::function<void(AcGiWorldDraw&)> inWorld;
    std::function<void(AcGiViewportDraw&)> inView;
};

// The circle lies wholly inside the box, so whether it is collected depends on its kind and the
// flags alone.
AcDbObjectId addCircleSketch(EntityKind kind) {
    auto sketch = std::make_unique<Sketch>();
    sketch->kind = kind;
    sketch->inWorld = [](AcGiWorldDraw& draw) {
        draw.geometry().circle({5000, 5000, 1000}, 100, AcGeVector3d::kZAxis);
    };
    return appendEntity(std::move(sketch));
}

AcDbObjectId addLine(const AcGePoint3d& start, const AcGePoint3d& end, AcDbObjectId block = {}) {
    return appendEntity(std::make_unique<AcDbLine>(start, end), block);
}

// Inside the box as it stands, from x 100 to 200 at y 100 and height 1000. An insertion adds its
// offset to these numbers, which makes the expected points easy to check.
AcDbObjectId addShortLine(AcDbObjectId block = {}) {
    return addLine({100, 100, 1000}, {200, 100, 1000}, block);
}

AcDbObjectId insert(AcDbObjectId block, const AcGePoint3d& position, AcDbObjectId into = {}) {
    return appendEntity(std::make_unique<AcDbBlockReference>(position, block), into);
}

AcDbObjectId addFace(const AcGePoint3dArray& corners) {
    return appendNew<AcDbFace>(corners[0], corners[1], corners[2], corners[3]);
}

// Takes each record for a point, whatever its code. That suits lines and faces. An arc also has a
// record for its centre, so tessellate it first or compare what drawn() gives.
AcGePoint3dArray pointsOf(const gm_model& model) {
    AcGePoint3dArray points;
    for (const GeometryRecord& record : gm_records(model)) {
        points.append(AcGePoint3d::kOrigin + record.vector());
    }
    return points;
}

// Plays a model back through AutoDrawer from within a temporary entity and records what arrives.
// The entity is erased afterwards, or a later collect() could find it. The lambda refers to the
// caller's model, which is fine because it is drawn before this returns.
DrawList drawn(const gm_model& model) {
    auto sketch = std::make_unique<Sketch>();
    // The raw pointer is taken before the sketch is moved into the database, and stays right
    // because moving a unique_ptr does not move the object.
    sketch->inWorld = [&model, entity = sketch.get()](AcGiWorldDraw& draw) {
        const AutoDrawer scope(&draw, nullptr, entity, &model, nullptr,
                               static_cast<int>(RegenType::kDisplay));
    };
    const AcDbObjectId id = appendEntity(std::move(sketch));
    DrawList list = recordEntity(id);
    openForWrite(id)->erase();
    return list;
}

struct CutDrawing : DatabaseFixture {
    // This body runs before the base class is destroyed, so the modules go while the database
    // still exists.
    ~CutDrawing() override { releaseOptionalModules(); }

    // Each run replaces the items of the one before, so a test may call this several times with
    // other flags. A drawer made afterwards sees the items of the last call.
    std::vector<AcDbObjectId> collect(std::uint32_t flags = kEverything) {
        GS::LineFilter(kSquare, kBottom, kTop, &database, flags, true).run(items);
        std::vector<AcDbObjectId> ids;
        for (const SectionDrawItem& item : items) {
            ids.push_back(item.objectId);
        }
        return ids;
    }

    /// In the order in which the entities and references were made.
    std::vector<GeometryModel> cut() {
        collect();
        SectionDrawer drawer(items, &database, AcGeVector3d::kYAxis, breaker, nullptr);
        std::vector<GeometryModel> models;
        for (const auto& [id, model] : drawer.drawItems()) {
            // Copied, because the drawer ends with this call.
            models.push_back(model);
        }
        return models;
    }

    /// Saves what `fill` makes as a drawing of its own, and attaches that to `drawing`.
    AcDbObjectId attach(const std::string& name, AcDbDatabase& drawing,
                        const std::function<void(AcDbDatabase&)>& fill) {
        const std::string path = "C:\\" + name + ".dwg";
        AcDbDatabase external(true, true);
        fill(external);
        // The drawing must be on disk before it is attached, since the attachment is made by path
        // and this database ends with the call.
        requireOk(external.saveAs(path));
        AcDbObjectId block;
        requireOk(acdbAttachXref(drawing, path, name, block));
        return block;
    }

    std::vector<SectionDrawItem> items;
    VolumeBreaker breaker{kSquare, kBottom, kTop};
};

TEST_F(CutDrawing, LinesAndCurves) {
    addLine({-5000, 5000, 0}, {5000, 5000, 0});
    // This line passes the corner of the square at x + y = -4000. Its bounding box overlaps the
    // square, but no part of the line lies inside, so it must leave no model.
    addLine({-5000, 1000, 1000}, {1000, -5000, 1000});
    // The circle reaches in to x = 10900 - 1000 = 9900, so a shallow arc remains with both ends on
    // the side x = 10000.
    appendNew<AcDbCircle>(AcGePoint3d(10900, 5000, 1000), AcGeVector3d::kZAxis, 1000);

    const auto models = cut();

    ASSERT_THAT(models, SizeIs(2));
    EXPECT_THAT(pointsOf(models[0]), ElementsAre(IsAt(0, 5000, 0), IsAt(5000, 5000, 0)));
    const DrawList curve = drawn(models[1]);
    ASSERT_THAT(curve, SizeIs(1));
    EXPECT_THAT(curve[0].points, testing::Contains(IsAt(9900, 5000, 1000)));
    EXPECT_NEAR(curve[0].points.front().x, 10000, 1e-6);
    EXPECT_NEAR(curve[0].points.back().x, 10000, 1e-6);
}

TEST_F(CutDrawing, SlabAndWallLargerThanTheVolume) {
    addFace(slab(-5000, -5000, 15000, 15000));
    // The wall reaches from height -1000 to 4000 and is cut to 0 to 3000, and from 20000 long to
    // 10000.
    openForWrite<AcDbLine>(addLine({-5000, 5000, -1000}, {15000, 5000, -1000}))->setThickness(5000);
    addCircleSketch(EntityKind::kSegment);

    const auto models = cut();

    ASSERT_THAT(models, SizeIs(3));
    // The vector's length is the area, 10000 by 10000, and its direction shows that the cut kept
    // the way the face turns.
    EXPECT_THAT(areaVector(pointsOf(models[0])), IsAt(0, 0, 100e6));
    const DrawList mesh = drawn(models[0]);
    ASSERT_THAT(mesh, SizeIs(1));
    EXPECT_EQ(mesh[0].kind, PrimitiveKind::kMesh);
    EXPECT_THAT(mesh[0].points, SizeIs(4));
    // The slab's own edges all lie outside the box, so these four were made by the cut and must
    // show like real ones.
    EXPECT_THAT(mesh[0].edgeVisibility, Each(AcGiEdgeData::kVisible));
    EXPECT_THAT(pointsOf(models[1]),
                testing::UnorderedElementsAre(IsAt(0, 5000, 0), IsAt(10000, 5000, 0),
                                              IsAt(10000, 5000, 3000), IsAt(0, 5000, 3000)));
    EXPECT_THAT(drawn(models[2]), ElementsAre(DrawsCircle(5000, 5000, 1000, 100)));
}

// The device comes with kParts and the arrow with kOtherEntities, while a dimension line and a
// section part come with neither. The short line and the block reference would be other entities,
// but their layers are off and frozen.
TEST_F(CutDrawing, FlagsKindsAndLayersChoose) {
    const AcDbObjectId part = addCircleSketch(EntityKind::kDevice);
    const AcDbObjectId arrow = addCircleSketch(EntityKind::kFlowArrow);
    addCircleSketch(EntityKind::kDimLine);
    addCircleSketch(EntityKind::kSectionPart);
    const AcDbObjectId block = makeBlock("Block");
    addShortLine(block);
    const AcDbObjectId off = makeLayer("Off");
    const AcDbObjectId frozen = makeLayer("Frozen");
    openForWrite(addShortLine())->setLayer(off);
    openForWrite(insert(block, {}))->setLayer(frozen);
    openForWrite<AcDbLayerTableRecord>(off)->setIsOff(true);
    openForWrite<AcDbLayerTableRecord>(frozen)->setIsFrozen(true);

    EXPECT_THAT(collect(kParts), ElementsAre(part));
    EXPECT_THAT(collect(kOtherEntities), ElementsAre(arrow));
    EXPECT_THAT(collect(kArchitecture | kCableRoutes | kElectricalDevices), IsEmpty());
}

TEST_F(CutDrawing, ElectricalObjectsHaveFlagsOfTheirOwn) {
    ASSERT_TRUE(acrxDynamicLinker()->loadModule("Qme17.arx"));
    // The function is looked up by name in the loaded module, so loadModule() has to come first.
    // decltype takes its signature from the declaration, which keeps the two in step.
    const auto addBox =
        win::findExport<decltype(qme_add_box)>(win::moduleByName("Qme17.arx"), "qme_add_box");
    // The box crosses the side x = 0, so the drawer has something to cut off.
    const AcGeBoundBlock3d box(AcDbExtents({-500, 100, 100}, {500, 400, 160}));
    AcDbObjectId tray;
    AcDbObjectId device;
    addBox(database, QmeType::kCableTray, box, tray);
    addBox(database, QmeType::kDevice, box, device);

    EXPECT_THAT(collect(kOtherEntities), IsEmpty());
    EXPECT_THAT(collect(kElectricalDevices), ElementsAre(device));
    EXPECT_THAT(collect(kCableRoutes), ElementsAre(tray));
    // The drawer works on the items of the last collect(), the one for cable routes. Another
    // collect() in between would take the tray away.
    SectionDrawer drawer(items, &database, AcGeVector3d::kYAxis, breaker, nullptr);
    // The end at x = -500 is cut off and the opening is not closed, which leaves five faces of
    // four points.
    EXPECT_THAT(pointsOf(drawer.drawItems().find(tray)->second), SizeIs(5 * 4));
}

TEST_F(CutDrawing, ViewDependentEntityMustShowInPlanAndFromTheSide) {
    const auto add = [](const AcGePoint3d& inPlan, const AcGePoint3d& fromSide) {
        auto sketch = std::make_unique<Sketch>();
        sketch->inView = [=](AcGiViewportDraw& draw) {
            // A view from the side has its camera at height 0, so any other height means the plan.
            const bool isPlan = draw.viewport().getCameraLocation().z != 0;
            draw.geometry().circle(isPlan ? inPlan : fromSide, 10, AcGeVector3d::kZAxis);
        };
        return appendEntity(std::move(sketch));
    };
    // In plan the height of 9000 doesn't matter, and from the side the x of -500 doesn't, so this
    // one passes both views. The second is too high from the side, and the third lies beside the
    // square in plan.
    const AcDbObjectId shown = add({500, 500, 9000}, {-500, 500, 1000});
    add({500, 500, 1000}, {500, 500, 9000});
    add({-500, 500, 1000}, {500, 500, 1000});

    EXPECT_THAT(collect(), ElementsAre(shown));
    // The filter of a view is less strict and lets two of the three through.
    GS::LineFilterEx(kSquare, kBottom, kTop, &database, kParts, {}, true).run(items);
    EXPECT_THAT(items, SizeIs(2));
}

TEST_F(CutDrawing, FilterOfAViewTestsInItsCoordinates) {
    addShortLine();
    const AcDbObjectId far = addLine({-19000, 100, 0}, {-18000, 100, 0});
    // The far line moves to x 1000 to 2000 and into the square, while the short one moves out to
    // 20100. The limits of 1e25 leave the height practically open.
    const AcGeMatrix3d toView = AcGeMatrix3d::translation({20000, 0, 0});

    GS::LineFilterEx(kSquare, -1e25, 1e25, &database, kOtherEntities, toView, true).run(items);
    ASSERT_THAT(items, SizeIs(1));
    EXPECT_EQ(items[0].objectId, far);

    // With false as the last argument both lines pass, though the short one lies outside the
    // square and the height limits.
    GS::LineFilterEx(kSquare, -100, 100, &database, kOtherEntities, toView, false).run(items);
    EXPECT_THAT(items, SizeIs(2));
    // A single point encloses no area and is refused when the filter is made.
    EXPECT_THROW(GS::LineFilter({{0, 0, 0}}, 0, 1, &database, kParts, true), ProductError);
}

// The block outer gives two items that share group 2, one for its own line and one for the nested
// one. The external reference is inserted twice but expected once, at its first place, where the
// last point is 4000 + 100 in y.
TEST_F(CutDrawing, EachOuterReferenceIsAGroupWithOneModel) {
    const AcDbObjectId external = attach("floor", database, [](AcDbDatabase& drawing) {
        const AcDbObjectId block = makeBlock("Theirs", &drawing);
        addShortLine(block);
        insert(block, {}, drawing.modelSpaceId());
    });
    insert(external, {0, 4000, 0});
    insert(external, {0, 5000, 0});
    const AcDbObjectId inner = makeBlock("Inner");
    const AcDbObjectId outer = makeBlock("Outer");
    addShortLine(inner);
    insert(inner, {0, 500, 0}, outer);
    addShortLine(outer);
    insert(inner, {1000, 0, 0});
    insert(outer, {2000, 0, 0});
    insert(inner, {3000, 0, 0});

    std::vector<AcGePoint3d> lastPoints;
    for (const GeometryModel& model : cut()) {
        lastPoints.push_back(pointsOf(model).last());
    }

    std::vector<int> groups;
    for (const SectionDrawItem& item : items) {
        groups.push_back(item.group);
    }
    EXPECT_THAT(groups, ElementsAre(1, 2, 2, 3, 4));
    // Outer's last point comes from the nested line: x is 2000 + 200 and y is 500 + 100.
    EXPECT_THAT(lastPoints,
                testing::UnorderedElementsAre(IsAt(1200, 100, 1000), IsAt(2200, 600, 1000),
                                              IsAt(3200, 100, 1000), IsAt(200, 4100, 1000)));
    // Without kExternalReferences the item from the attached drawing drops out, and four of five
    // remain.
    EXPECT_THAT(collect(kOtherEntities), SizeIs(4));
}

TEST_F(CutDrawing, NestedExternalReferenceMovesWithItsParent) {
    const AcDbObjectId outer = attach("outer", database, [&](AcDbDatabase& drawing) {
        const AcDbObjectId inner = attach(
            "inner", drawing, [](AcDbDatabase& nested) { addShortLine(nested.modelSpaceId()); });
        insert(inner, {1000, 0, 0}, drawing.modelSpaceId());
    });
    insert(outer, {0, 2000, 0});

    const auto models = cut();

    ASSERT_THAT(models, SizeIs(1));
    // Both offsets add up: x starts at 100 + 1000 and y at 100 + 2000.
    EXPECT_THAT(pointsOf(models[0]), ElementsAre(IsAt(1100, 2100, 1000), IsAt(1200, 2100, 1000)));
}

// The quarter from 0 to 90 degrees is mirrored into the one from 90 to 180. Its middle lies at
// (-70.7, 70.7) from the centre, which an arc turning the wrong way between the same ends would
// miss.
TEST_F(CutDrawing, MirroredArcTurnsTheOtherWay) {
    const AcDbObjectId block = makeBlock("Arc");
    appendEntity(
        std::make_unique<AcDbArc>(AcGePoint3d(), AcGeVector3d::kZAxis, 100, 0, AcGe::kHalfPi),
        block);
    openForWrite<AcDbBlockReference>(insert(block, {5000, 5000, 1000}))
        ->setScaleFactors({-1, 1, 1});

    GeometryModel model = cut().at(0);

    // The arc is still kept as an arc here, and only gm_tessellate() makes points of it.
    EXPECT_EQ(model.records().front().code, ElementCode::kArcCentre);
    gm_tessellate(model, 45);
    const double leg = 100 / std::sqrt(2);
    EXPECT_THAT(pointsOf(model), testing::Contains(IsAt(5000 - leg, 5000 + leg, 1000)));
}

TEST_F(CutDrawing, BlockThatContainsItselfIsWalkedOnce) {
    const AcDbObjectId block = makeBlock("Loop");
    addShortLine(block);
    // The block now holds a reference to itself, so a walk that didn't notice would never end. The
    // filter and the capture are both tried, and each must come back with the line just once.
    insert(block, {10, 0, 0}, block);
    const AcDbObjectId reference = insert(block, {});

    EXPECT_THAT(collect(), SizeIs(1));
    GeometryModel model;
    EntityGeometryCapture(breaker).capture(reference, model, {});
    EXPECT_THAT(pointsOf(model), SizeIs(2));
}

TEST_F(CutDrawing, OnlyNeighboursOfAGroupMergeAndEmptyGroupsVanish) {
    const AcDbObjectId in = addShortLine();
    const AcDbObjectId out = addLine({-9, 0, 0}, {-900, 0, 0});
    const auto identity = TransformStack::instance().push({});
    // The first two items are neighbours in group 5 and merge into 4 records. The later one of
    // group 5 stands behind an item of group -1 and stays alone with 2. Group 6 has only the line
    // outside the box and vanishes, while an item of group -1 leaves a model even if it is empty.
    for (const auto& [id, group] : std::vector<std::pair<AcDbObjectId, int>>{
             {in, 5}, {in, 5}, {out, -1}, {in, 5}, {out, 6}, {{}, -1}}) {
        items.push_back({id, id, &database, identity, identity, group});
    }

    SectionDrawer drawer(items, &database, AcGeVector3d::kYAxis, breaker, nullptr);
    std::vector<size_t> sizes;
    for (const auto& [id, model] : drawer.drawItems()) {
        sizes.push_back(model.size());
    }

    EXPECT_THAT(sizes, ElementsAre(4, 2, 0));
}

TEST_F(CutDrawing, CaptureAppendsUnderAllTransforms) {
    const AcDbObjectId inner = makeBlock("Inner");
    const AcDbObjectId outer = makeBlock("Outer");
    addShortLine(inner);
    insert(inner, {0, 500, 0}, outer);
    EntityGeometryCapture capture(breaker);
    GeometryModel model;

    EXPECT_FALSE(capture.capture(makeBlock("Empty"), model, {}));
    // The given matrix is applied last: x is (100 + 1000) * 2 = 2200, y is (100 + 500) * 2 = 1200
    // and the height 1000 * 2 = 2000.
    EXPECT_TRUE(capture.capture(insert(outer, {1000, 0, 0}), model, AcGeMatrix3d::scaling(2)));
    // A block's own id works as well as a reference to it. The points are added behind those
    // already in the model, and the calls that return false add none.
    EXPECT_TRUE(capture.capture(inner, model, {}));
    EXPECT_FALSE(capture.capture({}, model, {}));

    EXPECT_THAT(pointsOf(model), ElementsAre(IsAt(2200, 1200, 2000), IsAt(2400, 1200, 2000),
                                             IsAt(100, 100, 1000), IsAt(200, 100, 1000)));
}

TEST_F(CutDrawing, ProgressCountsInThousands) {
    SectionProgress progress(TextId::kCollecting.id);
    for (int step = 0; step < 1000; ++step) {
        progress.step();
    }
    // A full thousand still shows its own range at 100 percent. The next range begins with step
    // 1001, not with step 1000.
    EXPECT_EQ(vyldlg_progress_display().title, u"Collecting: 0-1000");
    EXPECT_EQ(vyldlg_progress_display().percent, 100);

    progress.step();
    EXPECT_EQ(vyldlg_progress_display().title, u"Collecting: 1000-2000");
    EXPECT_EQ(vyldlg_progress_display().percent, 0);

    // A range from 0 to 0 has no length to divide by, and the share must stay 0.
    ZirnProgress(nullptr, u"Nothing to do", 0, 0).step(5);
    EXPECT_EQ(vyldlg_progress_display().percent, 0);
    EXPECT_FALSE(vyldlg_progress_isRunning());
}

// The cancel is there from the start, yet counts 1 to 4 don't tell it because the display doesn't
// change for them. Count 5 does, and count 10 no longer, so a caller must act on the first true.
TEST_F(CutDrawing, ProgressTellsACancelAtTheNextCountThatItShows) {
    vyldlg_progress_cancelAfter(0);
    ZirnProgress progress(nullptr, u"Cancelled as it opens", 0, 100);

    for (int count = 1; count < 5; ++count) {
        EXPECT_FALSE(progress.step(count));
    }
    EXPECT_TRUE(progress.step(5));
    EXPECT_FALSE(progress.step(10));
}

TEST_F(CutDrawing, CancelIsNotAnEmptySection) {
    addShortLine();
    insert(attach("floor", database,
                  [](AcDbDatabase& drawing) {
                      for (int count = 0; count < 20; ++count) {
                          addShortLine(drawing.modelSpaceId());
                      }
                  }),
           {});
    // The items are collected before a cancel is set up, so that the drawer has work to break off.
    collect();
    SectionProgress progress(TextId::kMakingSection.id);
    SectionDrawer drawer(items, &database, AcGeVector3d::kYAxis, breaker, &progress);
    vyldlg_progress_cancelAfter(1);
    // The drawer throws where the filter below returns false, so that neither can be taken for a
    // section with nothing in it.
    EXPECT_THROW(drawer.drawItems(), SectionProgressException);

    GS::LineFilter filter(kSquare, kBottom, kTop, &database, kEverything, true);
    // The first cancel is used up, so the filter needs one of its own. It must also empty the
    // items, which still hold those of collect().
    vyldlg_progress_cancelAfter(1);
    EXPECT_FALSE(filter.run(items));
    EXPECT_TRUE(filter.wasCancelled());
    EXPECT_THAT(items, IsEmpty());
    EXPECT_FALSE(vyldlg_progress_isRunning());
}

}  // namespace
