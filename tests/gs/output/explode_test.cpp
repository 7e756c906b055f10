/*
 * Explodes sketch entities and checks the pieces that come out, both through explode() and through
 * the EXPLODE command. A callback draws with an AutoDrawer, a block walk or plain AcGiGeometry
 * calls; explode() puts the result into an anonymous block, and piecesOf returns that block's
 * content in drawing order. The fixture is also the DrawingState that the code under test
 * consults, so it supplies the command flag and counts recorded erases. Explode settings outlast a
 * single explode, so they stay in force until a test installs others or the fixture is destroyed.
 */
#include "drawing/drawing_state.h"
#include "gs/walker/block_walker.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/ellipse.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/polyline.h"
#include "platform/host/database/entities/text.h"
#include "platform/host/graphics/text_style.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/qgeom/model.h"
#include "tests/gs/output/sketch_entity.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/editor_fixture.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Point = AcGePoint3d;

constexpr AcGeVector3d kX = AcGeVector3d::kXAxis;
constexpr AcGeVector3d kZ = AcGeVector3d::kZAxis;

template <class Describe>
std::vector<std::string> describeAll(const AcDbObjectIdArray& ids, Describe describe) {
    std::vector<std::string> texts;
    for (const AcDbObjectId id : ids) {
        // The object is open just for this statement, so its text is copied into a std::string
        // before it closes.
        texts.emplace_back(describe(*openForRead(id)));
    }
    return texts;
}

std::vector<std::string> classesOf(const AcDbObjectIdArray& ids) {
    return describeAll(ids, [](const AcDbEntity& entity) { return entity.isA()->name(); });
}

std::vector<std::string> layersOf(const AcDbObjectIdArray& ids) {
    return describeAll(ids, [](const AcDbEntity& entity) { return entity.layer(); });
}

// Registers itself as the drawing state in the constructor and withdraws in the destructor, so
// that no pointer to a destroyed fixture stays behind. The base is private, which makes the
// conversion of this possible only within the class.
class Explode : public EditorFixture, private DrawingState {
protected:
    Explode() { setDrawingState(this); }
    ~Explode() override {
        removeExplodeSettings();
        setDrawingState(nullptr);
    }

    int erasesRecorded = 0;

    /// A line of layer kind 1 and one of layer kind 0.
    AcDbObjectId appendPart(AcDbObjectId layer) {
        return appendSketch(layer, [](auto* world, auto* viewport, SketchEntity& entity) {
            GeometryModel model;
            gm_addLine(model, 1, {0, 0, 0}, {100, 0, 0});
            gm_addLine(model, 2, {0, 50, 0}, {100, 50, 0});
            // The layer map is asked for anew at each drawing, so settings installed after the
            // part was appended still count. The model is local, and the temporary drawer ends
            // before it does.
            AutoDrawer(world, viewport, &entity, &model, explodeLayerMapOf(world, entity.layerId()),
                       2);
        });
    }

    /// The content of the block into which an entity explodes.
    AcDbObjectIdArray piecesOf(AcDbObjectId id) {
        AcDbEntitySet result;
        // eExplodeAgain is the success code here: the result is one reference to an anonymous
        // block that holds the pieces. After the EXPLODE command the lines themselves stand in
        // model space, as IsSavedAndUndone shows.
        EXPECT_EQ(openForRead(id)->explode(result), Acad::eExplodeAgain);
        const auto& reference = dynamic_cast<AcDbBlockReference&>(*result.at(0));
        EXPECT_EQ(reference.layerId(), openForRead(id)->layerId());
        EXPECT_TRUE(openForRead<AcDbBlockTableRecord>(reference.blockTableRecord())->isAnonymous());
        return reference.contentIds();
    }

    AcDbObjectIdArray piecesOf(std::function<void(AcGiGeometry&)> draw) {
        // The callback is copied into the sketch entity, which stays in the drawing after this
        // call.
        return piecesOf(appendSketch(
            duct, [draw](AcGiWorldDraw* world, auto*, auto&) { draw(world->geometry()); }));
    }

    size_t blockCount() {
        return openForRead<AcDbBlockTable>(drawing().blockTableId())->memberIds().size();
    }

    bool productCommandRuns = true;
    AcDbObjectId duct = makeLayer("DUCT");

private:
    bool hasProject() override { return true; }
    // Hands out the address of the flag, so a test changes the answer by setting
    // productCommandRuns before it runs the command.
    bool* explodeFlag() override { return &productCommandRuns; }
    void recordErasedObject(const AcDbObject&) override { ++erasesRecorded; }
};

TEST_F(Explode, HostsOwnCommandLeavesTheEntityAlone) {
    productCommandRuns = false;
    const AcDbObjectId part = appendPart(duct);

    // L selects the last entity, which is the part, and the empty line ends the selection.
    run("EXPLODE\nL\n\n");

    EXPECT_THAT(modelSpaceEntities(), ElementsAre(part));
}

TEST_F(Explode, SortsLineKindsOntoDerivedLayers) {
    installExplodeSettings(false, false);
    EXPECT_THAT(layersOf(piecesOf(appendPart(duct))), ElementsAre("DUCT", "DUCT"));

    // The first setting sorts by line kind: the first line moves to a layer named after the part's
    // own, the second stays. Colour and line weight remain those of the sketch.
    installExplodeSettings(true, false);
    const AcDbObjectIdArray pieces = piecesOf(appendPart(duct));
    EXPECT_THAT(layersOf(pieces), ElementsAre("DUCT-Hidden", "DUCT"));
    EXPECT_EQ(openForRead(pieces[0])->colorIndex(), SketchEntity::kOutlineColor);
    EXPECT_EQ(openForRead(pieces[0])->lineWeight(), 35);

    // Sorting is still switched on, yet the pieces of a part on Defpoints stay on that layer.
    EXPECT_THAT(layersOf(piecesOf(appendPart(makeLayer("Defpoints")))),
                ElementsAre("Defpoints", "Defpoints"));
}

TEST_F(Explode, IsSavedAndUndone) {
    installExplodeSettings(true, false);
    const AcDbObjectId part = appendPart(duct);
    const size_t blocksBefore = blockCount();

    run("EXPLODE\nL\n\n");
    // Saving between the command and the undo keeps the exploded state in the file, while U brings
    // back the part and the old number of blocks in the open drawing. The file must then hold the
    // two lines directly in model space, not a block reference.
    requireOk(drawing().saveAs("C:\\exploded.dwg"));
    run("U");

    EXPECT_THAT(modelSpaceEntities(), ElementsAre(part));
    EXPECT_EQ(blockCount(), blocksBefore);
    AcDbDatabase reopened(false);
    requireOk(reopened.readDwgFile("C:\\exploded.dwg"));
    EXPECT_THAT(layersOf(openForRead<AcDbBlockTableRecord>(reopened.modelSpaceId())->memberIds()),
                ElementsAre("DUCT-Hidden", "DUCT"));
}

TEST_F(Explode, EachPrimitiveGivesItsEntities) {
    using Classes = std::vector<std::string>;
    const std::vector<Point> level{{0, 0, 5}, {9, 0, 5}, {9, 9, 5}, {0, 9, 5}};
    const std::vector<Point> sloped{{0, 0, 0}, {9, 0, 0}, {9, 9, 5}};
    const AcDbPolyline outline({{{0, 0}, 0}, {{9, 0}, 1}, {{9, 9}, 0}});
    // The result depends on the primitive as well as on the points: four level corners give four
    // lines as a polygon, three as a shell and one face as a mesh. In the outline the second
    // vertex has bulge 1, a half circle, hence a line and an arc.
    const std::pair<std::function<void(AcGiGeometry&)>, Classes> cases[] = {
        {[&](auto& g) { g.polygon(std::span(level).first(3)); }, {"AcDbFace", "AcDbHatch"}},
        {[&](auto& g) { g.polygon(level); }, Classes(4, "AcDbLine")},
        {[&](auto& g) {
             g.shell(sloped, std::array{3, 0, 1, 2});
         },
         {"AcDbFace"}},
        {[&](auto& g) {
             // Index 7 lies beyond the three points, so this face gives no entity.
             g.shell(sloped, std::array{3, 0, 1, 7});
         },
         {}},
        {[&](auto& g) {
             g.shell(level, std::array{4, 0, 1, 2, 3});
         },
         Classes(3, "AcDbLine")},
        {[&](auto& g) { g.mesh(2, 2, level); }, {"AcDbFace"}},
        {[&](auto& g) { g.pline(outline); }, {"AcDbLine", "AcDbArc"}},
        {[&](auto& g) { g.circle(level[0], level[1], level[2]); }, {"AcDbCircle"}},
        {[&](auto& g) { g.circle(level[0], level[1], level[1]); }, {}},
        {[&](auto& g) { g.circularArc({}, 9, kZ, kX, 1); }, {"AcDbEllipse"}},
        {[&](auto& g) { g.circularArc({}, 0, kZ, kX, 1); }, {"AcDbPoint"}},
        {[&](auto& g) { g.text({}, kZ, kX, 2.5, 1, 0, "a"); }, {"AcDbText"}},
        {[&](auto& g) { g.text({}, kZ, kX, "a", kWholeText, false, {}); }, {"AcDbText"}},
    };
    for (const auto& [draw, classes] : cases) {
        EXPECT_EQ(classesOf(piecesOf(draw)), classes);
    }
}

TEST_F(Explode, ArcsRunWhereTheyWereDrawn) {
    const AcDbObjectIdArray pieces = piecesOf([](AcGiGeometry& geometry) {
        // From 0 degrees through 180 to 270, this arc sweeps 270 degrees. The second is tilted:
        // 60² + 80² = 100² puts its middle point on the radius of 100. The third runs clockwise to
        // (0, -100, 0), yet the ellipse's own end parameter is +90 degrees.
        geometry.circularArc({100, 0, 0}, {-100, 0, 0}, {0, -100, 0});
        geometry.circularArc({100, 0, 0}, {0, 60, 80}, {-100, 0, 0});
        geometry.circularArc({}, 100, kZ, kX, -AcGe::kHalfPi);
    });

    EXPECT_NEAR(AcGe::toDegrees(openForRead<AcDbArc>(pieces.at(0))->sweep()), 270, 1e-9);
    EXPECT_TRUE(openForRead<AcDbArc>(pieces.at(1))->geometry().isOn({0, 60, 80}, AcGeTol(1e-6)));
    const auto clockwise = openForRead<AcDbEllipse>(pieces.at(2));
    EXPECT_THAT(clockwise->endPoint(), IsAt(0, -100, 0));
    EXPECT_DOUBLE_EQ(clockwise->endParam(), AcGe::kHalfPi);
}

TEST_F(Explode, FlatteningPutsEverythingAtHeightZero) {
    installExplodeSettings(false, true);

    const AcDbObjectIdArray pieces = piecesOf([](AcGiGeometry& geometry) {
        geometry.polygon(std::vector<Point>{{0, 0, 10}, {90, 0, 20}, {90, 90, 50}});
        geometry.circle({0, 0, 700}, 100, kZ);
        // Seen from above, this upright circle is a line. The arc below is tilted about X, and its
        // middle point has y = 60 at radius 100, so flattening makes it an ellipse.
        geometry.circle({0, 0, 700}, 100, kX);
        geometry.circularArc({100, 0, 9}, {0, 60, 89}, {-100, 0, 9});
        geometry.text({0, 0, 700}, kZ, kX, 2.5, 1, 0, "a");
    });

    EXPECT_THAT(classesOf(pieces), ElementsAre("AcDbFace", "AcDbHatch", "AcDbCircle", "AcDbLine",
                                               "AcDbEllipse", "AcDbText"));
    for (const AcDbObjectId piece : pieces) {
        const AcDbExtents extents = drawnExtents(*openForRead(piece));
        EXPECT_NEAR(extents.minPoint().z, 0, 1e-9);
        EXPECT_NEAR(extents.maxPoint().z, 0, 1e-9);
    }
}

TEST_F(Explode, BlockComesApartIntoCopiesOfItsEntities) {
    const AcDbObjectId cell = makeBlock("Cell");
    using Vertices = std::vector<PolylineVertex>;
    appendEntity(std::make_unique<AcDbPolyline>(Vertices{{{0, 0}, 0}, {{9, 0}, 1}, {{9, 9}, 0}}),
                 cell);
    const AcDbObjectId hidden =
        appendEntity(std::make_unique<AcDbLine>(Point(), Point(9, 0, 0)), cell);
    openForWrite(hidden)->setVisibility(AcDb::kInvisible);
    const AcDbObjectId symbol = makeBlock("Symbol");
    auto narrow = std::make_unique<AcDbText>(Point(), "AHU");
    narrow->setWidthFactor(0.7);
    appendEntity(std::move(narrow), symbol);
    auto uneven = std::make_unique<AcDbBlockReference>(Point(100, 0, 0), cell);
    // The uneven scale turns the polyline's half circle into an ellipse. The line's end is
    // stretched and moved: 100 + 2 × 9 = 118, at height 7 from the walk's transform. The attribute
    // gets that height too but not the insert's scale or position, so it stays at x = 50. The
    // invisible line gives no piece.
    uneven->setScaleFactors({2, 1, 1});
    uneven->setColorIndex(3);
    auto number = std::make_unique<AcDbAttribute>(Point(50, 0, 0), "17", "NUMBER");
    number->setHeight(2.5);
    uneven->appendAttribute(std::move(number));
    appendEntity(std::move(uneven), symbol);

    const AcDbObjectIdArray pieces =
        piecesOf(appendSketch(duct, [&](AcGiWorldDraw* world, auto*, auto&) {
            walkBlockDefinition(world, nullptr, symbol, AcGeMatrix3d::translation({0, 0, 7}));
        }));

    EXPECT_THAT(classesOf(pieces), ElementsAre("AcDbText", "AcDbLine", "AcDbEllipse", "AcDbText"));
    EXPECT_THAT(layersOf(pieces), testing::Each("DUCT"));
    EXPECT_EQ(openForRead<AcDbText>(pieces[0])->widthFactor(), 0.7);
    EXPECT_THAT(openForRead<AcDbLine>(pieces[1])->endPoint(), IsAt(118, 0, 7));
    const auto tag = openForRead<AcDbText>(pieces[3]);
    EXPECT_EQ(tag->textString(), "17");
    EXPECT_EQ(tag->height(), 2.5);
    EXPECT_THAT(tag->position(), IsAt(50, 0, 7));
}

TEST_F(Explode, CallerMayHandInAnotherDrawing) {
    const auto part = openForRead(appendPart(duct));
    AcDbEntitySet result;

    // The callback draws in place of the part, so the block holds the circle and not the part's
    // two lines.
    explodeOwnEntity(*part, result, [](AcGiWorldDraw& draw) { draw.geometry().circle({}, 5, kZ); });

    EXPECT_THAT(classesOf(dynamic_cast<AcDbBlockReference&>(*result.at(0)).contentIds()),
                ElementsAre("AcDbCircle"));
}

TEST_F(Explode, FailureLeavesThePartAndNoBlock) {
    const AcDbObjectId part = appendPart(duct);
    // What is thrown is a plain character pointer, not a std::exception, and explode must still
    // turn it into an error code.
    const AcDbObjectId throwing = appendSketch(duct, [](auto&&...) { throw "broken"; });
    const size_t blocksBefore = blockCount();
    AcDbEntitySet result;

    EXPECT_EQ(openForRead(throwing)->explode(result), Acad::eModuleFailed);
    {
        // Holding the block table open makes the explode fail with a conflict. The braces close it
        // again before the blocks are counted and the same part is exploded with success.
        const auto heldOpen = openForRead<AcDbBlockTable>(drawing().blockTableId());
        EXPECT_EQ(openForRead(part)->explode(result), Acad::eOpenConflict);
    }

    EXPECT_THAT(result, IsEmpty());
    EXPECT_EQ(blockCount(), blocksBefore);
    EXPECT_THAT(modelSpaceEntities(), ElementsAre(part, throwing));
    EXPECT_EQ(erasesRecorded, 0);

    EXPECT_EQ(openForRead(part)->explode(result), Acad::eExplodeAgain);
    EXPECT_EQ(erasesRecorded, 1);
}

}  // namespace
