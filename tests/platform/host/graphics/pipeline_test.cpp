/*
 * Follows entities from their draw methods to the recorded primitives, through layers, nested
 * blocks, failures, view settings and extents. Most tests add entities or Sketch lambdas to a
 * Scene and compare what recordView returns; recordEntity does the same for an entity that is not
 * in the drawing. The proxy tests capture what an entity draws as bytes and replay them through
 * another one. Text styles and the colour palette are tested directly.
 */
#include "platform/host/graphics/palette.h"
#include "platform/host/graphics/proxy_graphics.h"
#include "platform/host/graphics/text_style.h"
#include "tests/platform/host/graphics/scene.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

using Pipeline = Scene;

TEST_F(Pipeline, WorldPartIsDrawnOnceAndViewportPartForEachViewThatShowsTheLayer) {
    const AcDbObjectId layer = addLayer("Ducts", 3);
    int worldDraws = 0;
    const auto inWorld = [&](AcGiWorldDraw& draw) {
        ++worldDraws;
        draw.geometry().circle({}, 10, kZ);
    };
    const auto inViewport = [](AcGiViewportDraw& draw) {
        // The radius is the number of the view, so the result shows for which view the circle was
        // drawn.
        draw.geometry().circle({}, draw.viewport().acadWindowId(), kZ);
    };
    edit(add(new Sketch(inWorld, inViewport)))->setLayer(layer);

    const GraphicsView views[] = {
        {.number = 2}, {.number = 3, .frozenLayers = {layer}}, {.number = 4}};
    std::vector<std::pair<int, double>> circles;
    drawViews(drawing, views, {}, [&](const DrawList& drawn) {
        for (const DrawnPrimitive& circle : drawn) {
            circles.emplace_back(circle.viewport, circle.radius);
        }
    });

    EXPECT_EQ(worldDraws, 1);
    using testing::Pair;
    // The single world circle is handed out to views 2 and 4 before the viewport parts follow.
    // View 3 has the layer frozen and gets neither.
    EXPECT_THAT(circles, ElementsAre(Pair(2, 10), Pair(4, 10), Pair(2, 2), Pair(4, 4)));
}

TEST_F(Pipeline, LeavesOutWhatIsErasedInvisibleOrOnAHiddenLayer) {
    const AcDbObjectId off = addLayer("Off", 1);
    const AcDbObjectId frozen = addLayer("Frozen", 1);
    edit(add(new AcDbCircle({}, kZ, 1)))->erase();
    edit(add(new AcDbCircle({}, kZ, 2)))->setVisibility(AcDb::kInvisible);
    edit(add(new AcDbCircle({}, kZ, 3)))->setLayer(off);
    edit(add(new AcDbCircle({}, kZ, 4)))->setLayer(frozen);
    // The sketch itself is on a visible layer and switches halfway, so layers must be checked for
    // each primitive and not just for each entity. The different radii show which circle slipped
    // through.
    add(new Sketch([&](AcGiWorldDraw& draw) {
        draw.geometry().circle({}, 5, kZ);
        draw.subEntityTraits().setLayer(off);
        draw.geometry().circle({}, 6, kZ);
    }));
    edit<AcDbLayerTableRecord>(off)->setIsOff(true);
    edit<AcDbLayerTableRecord>(frozen)->setIsFrozen(true);

    EXPECT_THAT(recordView(drawing), ElementsAre(DrawsCircle(0, 0, 0, 5)));
}

TEST_F(Pipeline, NestedBlocksPassOnTransformColourAndLayer) {
    const AcDbObjectId pipes = addLayer("Pipes", 5);
    const AcDbObjectId inner = makeBlock("Inner");
    const AcDbObjectId outer = makeBlock("Outer");
    const AcDbObjectId byBlock = add(new AcDbCircle({1, 0, 0}, kZ, 2), inner);
    edit(byBlock)->setColorIndex(AcDb::kColorByBlock);
    add(new AcDbCircle({}, kZ, 3), inner);
    const AcDbObjectId middle = add(new AcDbBlockReference({10, 0, 0}, inner), outer);
    edit(middle)->setColorIndex(AcDb::kColorByBlock);
    // The scale applies to all that is inside: the first circle ends up at x = (1 + 10) * 2 = 22
    // with radius 4, the second at 10 * 2 = 20 with radius 6.
    const AcDbObjectId top = add(new AcDbBlockReference({0, 100, 0}, outer));
    edit<AcDbBlockReference>(top)->setScaleFactors(AcGeScale3d(2));
    edit(top)->setColorIndex(1);
    edit(top)->setLayer(pipes);

    const DrawList drawn = recordView(drawing);

    ASSERT_THAT(drawn, ElementsAre(DrawsCircle(22, 100, 0, 4), DrawsCircle(20, 100, 0, 6)));
    // The path goes from the outermost reference to the circle itself, while modelPoints keeps the
    // coordinates within the innermost block.
    EXPECT_THAT(drawn[0].path, ElementsAre(top, middle, byBlock));
    EXPECT_THAT(drawn[0].modelPoints, ElementsAre(IsAt(1, 0, 0)));
    // Passed down through two levels of by-block colour from the top reference.
    EXPECT_EQ(drawn[0].traits.color, 1);
    // This circle goes by its layer. It lies on layer 0 inside a block, so it takes on the layer
    // of the reference, Pipes, and with it colour 5.
    EXPECT_EQ(drawn[1].traits.color, 5);
    EXPECT_EQ(drawn[1].traits.layer, pipes);
}

TEST_F(Pipeline, BlockThatContainsItselfIsDrawnOnce) {
    const AcDbObjectId block = makeBlock("Loop");
    add(new AcDbCircle({}, kZ, 1), block);
    // Following this reference would add a circle at x = 5 and then go on without end. The
    // recursion must stop at a block that is already being drawn.
    add(new AcDbBlockReference({5, 0, 0}, block), block);
    add(new AcDbBlockReference({}, block));

    EXPECT_THAT(recordView(drawing), SizeIs(1));
}

TEST_F(Pipeline, EntityThatThrowsLeavesNothingBehind) {
    add(new Sketch([](AcGiWorldDraw& draw) {
        // Not popped before the throw. If it stayed in force, the next circle would have radius
        // 18; the circle already drawn must go as well.
        draw.geometry().pushModelTransform(AcGeMatrix3d::scaling(9));
        draw.geometry().circle({}, 1, kZ);
        // A plain string, not a std::exception, so a handler for the latter alone would miss it.
        throw "Invalid normal in circle";
    }));
    add(new AcDbCircle({}, kZ, 2));

    EXPECT_THAT(recordView(drawing), ElementsAre(DrawsCircle(0, 0, 0, 2)));
    EXPECT_THAT(reports(), ElementsAre(testing::HasSubstr("Invalid normal in circle")));
}

TEST_F(Pipeline, SenselessPrimitivesAreRefused) {
    Sketch sketch([](AcGiWorldDraw& draw) {
        AcGiGeometry& geometry = draw.geometry();
        const Points three{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}};
        // The three points lie on one line and determine no circle.
        geometry.circle(three[0], three[1], three[2]);
        geometry.circle({}, std::nan(""), kZ);
        geometry.polyline({});
        // A 2 by 2 mesh needs four points and gets three.
        geometry.mesh(2, 2, three);
        // Index 3 is one past the last point. The next list announces four corners but ends after
        // three.
        geometry.shell(three, std::vector{3, 0, 1, 3});
        geometry.shell(three, std::vector{4, 0, 1, 2});
    });
    EXPECT_THAT(recordEntity(sketch), IsEmpty());
}

TEST_F(Pipeline, CameraAndOptionsReachTheEntity) {
    Sketch sketch({}, [](AcGiViewportDraw& draw) {
        EXPECT_EQ(draw.regenType(), RegenType::kRender);
        EXPECT_TRUE(draw.context()->isPlotGeneration());
        EXPECT_FALSE(draw.isValidId());
        // The camera stands at the target plus the direction: (7, 0, 0) + (0, -1, 0).
        EXPECT_THAT(draw.viewport().getCameraLocation(), IsAt(7, -1, 0));
        EXPECT_THAT(draw.viewport().getCameraUpVector(), IsAt(0, 0, 1));
        // In eye coordinates from the south, x runs along world X and y along world Z, starting at
        // the target. So (2, 3) becomes (9, 0, 3), and that line also proves that the checks above
        // were run.
        draw.geometry().polylineEye(Points{{0, 0, 0}, {2, 3, 0}});
    });
    const GraphicsView fromSouth{.target = {7, 0, 0}, .direction = {0, -1, 0}};

    EXPECT_THAT(
        recordEntity(sketch, fromSouth, {.regenType = RegenType::kRender, .plotting = true}),
        ElementsAre(DrawsLine(Point(7, 0, 0), Point(9, 0, 3))));
}

TEST_F(Pipeline, ExtentsFollowArcsAndThickness) {
    Sketch sketch([](AcGiWorldDraw& draw) {
        draw.subEntityTraits().setThickness(30);
        // Sweeps clockwise from 45 to -45 degrees and passes (10, 0) on the way. The two ends
        // alone would give a box that stops at x = 7.07.
        draw.geometry().circularArc({}, 10, kZ, {1, 1, 0}, -std::acos(0));
    });
    const AcDbExtents box = drawnExtents(sketch);
    const double side = std::sqrt(50);
    EXPECT_THAT(box.minPoint(), IsAt(side, -side, 0));
    EXPECT_THAT(box.maxPoint(), IsAt(10, side, 30));
}

// Emits eight primitives with changing layer, colour, fill, thickness and transform, so that
// capture has to preserve the state as well as the shapes. The order matters to the tests: the
// mesh comes third.
void drawOneOfEach(AcGiViewportDraw& draw, AcDbObjectId otherLayer) {
    AcGiGeometry& geometry = draw.geometry();
    const Points square{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}};
    const std::uint8_t visibility[] = {1, 0, 1, 0};
    const AcGiEdgeData edges{visibility};
    // The radius reveals the regeneration type, so a replay matches the expected list only if the
    // capture ran as kProxyGraphics.
    geometry.circle({1, 2, 3}, static_cast<double>(draw.regenType()), kX);
    draw.subEntityTraits().setLayer(otherLayer);
    geometry.pushModelTransform(AcGeMatrix3d::rotation(1, kZ, {5, 5, 0}));
    geometry.circularArc(square[0], square[1], square[3], ArcType::kSector);
    geometry.mesh(2, 2, square, &edges);
    geometry.popModelTransform();
    draw.subEntityTraits().setColor(30);
    draw.subEntityTraits().setFillType(FillType::kAlways);
    geometry.shell(square, std::vector{3, 0, 1, 2});
    geometry.polygon(square);
    draw.subEntityTraits().setThickness(4);
    geometry.polyline(square, &kZ);
    geometry.text({}, kZ, kX, 2.5, 0.8, 0, "%%c125");
    geometry.ray(square[0], square[1]);
}

using ProxyGraphics = Scene;

TEST_F(ProxyGraphics, ReplayDrawsWhatWasCapturedEvenWhileItsLayerWasOff) {
    const AcDbObjectId layer = addLayer("Hidden lines", 4);
    Sketch original({}, [&](AcGiViewportDraw& draw) { drawOneOfEach(draw, layer); });
    original.setLayer(drawing.layerZero());
    // The layer is off during the capture alone. It must be back on before the comparison, since
    // recording leaves out what is on a hidden layer.
    edit<AcDbLayerTableRecord>(layer)->setIsOff(true);
    const std::vector<std::byte> graphics = captureProxyGraphics(original);
    edit<AcDbLayerTableRecord>(layer)->setIsOff(false);

    Sketch proxy(
        [&](AcGiWorldDraw& draw) { EXPECT_TRUE(replayProxyGraphics(graphics, draw, &drawing)); });
    proxy.setLayer(drawing.layerZero());
    const DrawList replayed = recordEntity(proxy);
    const DrawList expected = recordEntity(original, {}, {.regenType = RegenType::kProxyGraphics});

    ASSERT_THAT(expected, SizeIs(8));
    // Compares the printed form, so a mismatch shows both lists in full.
    EXPECT_EQ(testing::PrintToString(replayed), testing::PrintToString(expected));
    EXPECT_THAT(replayed.at(2).edgeVisibility, ElementsAre(1, 0, 1, 0));
}

TEST_F(ProxyGraphics, DamagedBytesDrawAllOrNothing) {
    Sketch original({}, [](AcGiViewportDraw& draw) { drawOneOfEach(draw, {}); });
    const std::vector<std::byte> whole = captureProxyGraphics(original);
    std::vector<std::byte> damaged;
    bool accepted = false;
    // Refers to damaged and accepted themselves, so each drawing replays the current bytes and
    // stores its own verdict.
    Sketch proxy(
        [&](AcGiWorldDraw& draw) { accepted = replayProxyGraphics(damaged, draw, &drawing); });

    for (std::size_t i = 0; i < whole.size(); ++i) {
        damaged = whole;
        damaged[i] = ~damaged[i];
        // The left side has to come first, as it does the drawing that sets accepted. A changed
        // byte may still make valid graphics, but refused bytes must not leave a partial picture.
        EXPECT_TRUE(drawnExtents(proxy).isEmpty() || accepted) << i;
    }
    damaged.assign(whole.begin(), whole.end() - 1);
    EXPECT_THAT(recordEntity(proxy), IsEmpty());
    EXPECT_FALSE(accepted);
}

using TextStyles = Scene;

TEST_F(TextStyles, MeasureCharactersAsShownAndNothingWithoutAFont) {
    const AcDbObjectId id =
        addRecord<AcDbTextStyleTableRecord>(drawing.textStyleTableId(), "Narrow");
    AcGiTextStyle style;
    ASSERT_EQ(fromAcDbTextStyle(style, id), Acad::eOk);
    EXPECT_EQ(style.extents("abc"), AcGePoint2d(0, 0));

    edit<AcDbTextStyleTableRecord>(id)->setFileName("simplex");
    edit<AcDbTextStyleTableRecord>(id)->setXScale(0.5);
    // Reads the record again, because the style still holds what it took before the font was set.
    ASSERT_EQ(fromAcDbTextStyle(style, id), Acad::eOk);
    style.setTextSize(100);
    // Three characters of 30 each: the letter counts once despite its two bytes, %%c is one sign,
    // and %%u takes no room. Below, the codes are measured as written, which makes four characters
    // and 120.
    EXPECT_EQ(style.extents("ä%%c%%u5"), AcGePoint2d(90, 100));
    EXPECT_EQ(style.extents("ä%%c", true, kWholeText, true), AcGePoint2d(120, 100));
    // Two bytes would end in the middle of the second letter, so that letter is dropped whole.
    EXPECT_EQ(shownText("aä", 2), "a");
    EXPECT_NE(fromAcDbTextStyle(style, drawing.layerZero()), Acad::eOk);
}

TEST(Palette, HasStandardColoursWheelAndGreys) {
    // Index 7 is black here and 256 white. The others sample the basic colours, full, pale and
    // dark shades of the wheel, and a grey.
    const struct {
        int index;
        std::array<long, 3> rgb;
    } cases[] = {{4, {0, 255, 255}},   {7, {0, 0, 0}},      {11, {255, 128, 128}},
                 {18, {38, 0, 0}},     {30, {255, 128, 0}}, {150, {0, 128, 255}},
                 {210, {255, 0, 255}}, {250, {84, 84, 84}}, {256, {255, 255, 255}}};
    for (const auto& [index, rgb] : cases) {
        const auto [red, green, blue] = paletteColor(index);
        // Components run from 0 to 1 and are rounded rather than cut off: 127.5 counts as 128.
        EXPECT_THAT(rgb, ElementsAre(std::lround(red * 255), std::lround(green * 255),
                                     std::lround(blue * 255)))
            << index;
    }
}

}  // namespace
