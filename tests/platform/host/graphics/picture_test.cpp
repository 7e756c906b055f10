/*
 * Tests the SVG pictures of views and plotted sheets, along with the DRAWLIST command and
 * selection in viewports. Svg parses a picture back so that tests can read its attributes. Groups
 * carry the handle of their entity in data-handle, and their order in the document tells what is
 * painted over what. The fixtures build on one another: Bodies adds closed tubes to a Scene,
 * BehindOneAnother looks at lines and walls from the front, and Layout sets up a sheet with two
 * viewports.
 */
#include <tinyxml2.h>

#include "platform/host/database/entities/layout.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/selection.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/graphics/svg.h"
#include "tests/platform/host/graphics/scene.h"
#include "tests/support/host/editor_fixture.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;
using testing::SizeIs;
using tinyxml2::XMLElement;

class Svg {
public:
    explicit Svg(const std::string& text) {
        EXPECT_EQ(document_.Parse(text.c_str()), tinyxml2::XML_SUCCESS) << text;
    }

    /// In painting order.
    std::vector<const XMLElement*> elements(std::string_view name) const {
        // The pointers belong to document_, so they must not be used after this Svg is gone. The
        // strings from values() are copies and may outlive it.
        std::vector<const XMLElement*> found;
        collect(document_.RootElement(), name, found);
        return found;
    }

    /// Of those elements that have the attribute.
    std::vector<std::string> values(std::string_view name, const char* attribute) const {
        std::vector<std::string> found;
        // Elements without the attribute are skipped, so positions in the result need not match
        // those in elements().
        for (const XMLElement* element : elements(name)) {
            if (const char* value = element->Attribute(attribute)) {
                found.push_back(value);
            }
        }
        return found;
    }

private:
    static void collect(const XMLElement* element, std::string_view name,
                        std::vector<const XMLElement*>& found) {
        // Takes an element before its children and those before its next sibling. That is document
        // order, in which SVG paints. A null element ends the loop, so leaves need no check.
        for (; element; element = element->NextSiblingElement()) {
            if (element->Name() == name) {
                found.push_back(element);
            }
            collect(element->FirstChildElement(), name, found);
        }
    }

    tinyxml2::XMLDocument document_;
};

using Pictures = Scene;

TEST_F(Pictures, CarryLinetypesFillsAndAnyText) {
    const AcDbObjectId dashed =
        addRecord<AcDbLinetypeTableRecord>(drawing.linetypeTableId(), "DashDot");
    // Positive numbers are dashes, negative ones gaps, and zero is a dot.
    edit<AcDbLinetypeTableRecord>(dashed)->setDashes({20, -5, 0, -5});
    const AcDbObjectId layer = addLayer("Heat & \"cold\"", 1);
    edit<AcDbLayerTableRecord>(layer)->setLinetypeObjectId(dashed);
    const AcDbObjectId line = add(new AcDbLine({0, 0, 0}, {780, 0, 0}));
    edit(line)->setLayer(layer);
    add(new Sketch([](AcGiWorldDraw& draw) {
        draw.subEntityTraits().setColor(3);
        draw.subEntityTraits().setFillType(FillType::kAlways);
        draw.geometry().polygon(Points{{0, 0, 0}, {50, 0, 0}, {0, 50, 0}});
        // Holds what XML cannot carry as it is: angle brackets, a control character and a byte
        // that is not UTF-8.
        draw.geometry().text({}, kZ, kX, 10, 1, 0, "<%%c125>\x01\xFF");
    }));

    const Svg svg(svgOfView(drawing, {}));

    EXPECT_THAT(svg.values("g", "data-layer"), ElementsAre("Heat & \"cold\"", "0"));
    EXPECT_EQ(svg.values("g", "data-handle").at(0), line.handle().ascii());
    // 780 units become 1560 pixels, so one unit is 2 pixels, with a margin of 20. The polygon
    // reaches 50 units above the line, which puts the line at 20 + 100 = 120 from the top.
    EXPECT_EQ(svg.values("path", "d").at(0), "M20 120L1580 120");
    // The dash of 40 pixels gives 1 to the gap of 10 behind it, so the pattern keeps its length of
    // 60. The dot has nothing to give.
    EXPECT_THAT(svg.values("path", "stroke-dasharray"), ElementsAre("39 11 0 10"));
    EXPECT_THAT(svg.values("path", "fill"), ElementsAre("#00ff00"));
    // The control character turns into a space and the stray byte into the replacement character.
    EXPECT_STREQ(svg.elements("text").at(0)->GetText(), "<Ø125> \uFFFD");
}

TEST_F(Pictures, SheetsOfAllSizesHaveTheSameLines) {
    const AcDbObjectId dashed =
        addRecord<AcDbLinetypeTableRecord>(drawing.linetypeTableId(), "Hidden");
    edit<AcDbLinetypeTableRecord>(dashed)->setDashes({0.6, -0.3});
    // Weights are hundredths of a millimetre. At 4 pixels per millimetre, 13 gives a width of 0.52
    // and 50 gives 2; the other two lines get no width of their own.
    for (const int weight : {int{AcDb::kLnWtByLwDefault}, 0, 13, 50}) {
        const AcDbObjectPointer<AcDbEntity> line = edit(add(new AcDbLine({0, 0, 0}, {200, 0, 0})));
        line->setLinetype(dashed);
        line->setLineWeight(static_cast<AcDb::LineWeight>(weight));
    }
    // The second round keeps the line from the first, so the sheet grows while the strokes must
    // stay as they were.
    for (const double longer : {210, 1189}) {
        add(new AcDbLine({0, 0, 0}, {longer, 0, 0}));
        std::string sheet;
        for (const std::string& piece : svgOfSheet(drawing, {}, {}, 0, PictureUnit::kMillimetre)) {
            sheet += piece;
        }
        EXPECT_THAT(Svg(sheet).values("path", "stroke-width"), ElementsAre("0.52", "2"));
        // Unshortened, the pattern is 2.4 and 1.2 pixels. The dash gives up the pen width to the
        // gap, as in 2.4 - 0.52 = 1.88, but keeps at least half its length: with a width of 2 it
        // is 1.2, not 0.4.
        EXPECT_THAT(Svg(sheet).values("path", "stroke-dasharray"),
                    ElementsAre("1.4 2.2", "1.4 2.2", "1.88 1.72", "1.2 2.4"));
    }
}

TEST_F(Pictures, NearFacesArePaintedLastEvenWhenTheirMiddleIsFarther) {
    const auto addFace = [&](Points corners) {
        // The corners are captured by copy because the sketch draws long after addFace has
        // returned.
        const auto draw = [corners](AcGiWorldDraw& world) { world.geometry().mesh(2, 2, corners); };
        return add(new Sketch(draw)).handle().ascii();
    };
    // From the south-west, a long wall stands between a small plate at its far end and a big one
    // at its near end.
    const std::string plateBefore =
        addFace({{9000, -50, 0}, {9200, -50, 0}, {9000, -50, 200}, {9200, -50, 200}});
    const std::string wall = addFace({{0, 0, 0}, {10000, 0, 0}, {0, 0, 1000}, {10000, 0, 1000}});
    const std::string plateBehind =
        addFace({{500, 50, 0}, {900, 50, 0}, {500, 50, 400}, {900, 50, 400}});
    const std::string lineBehind =
        add(new AcDbLine({600, 20, 100}, {700, 20, 100})).handle().ascii();

    // Sorting by middles would fail here. Measured along (-1, -1, 1), the plate in front has its
    // middle at -8950, the wall at -4500 and the plate behind at -550, the reverse of how they
    // cover one another.
    EXPECT_THAT(Svg(svgOfView(drawing, {.direction = {-1, -1, 1}})).values("g", "data-handle"),
                ElementsAre(plateBehind, lineBehind, wall, plateBefore));
    // In the default view these upright faces are seen edge-on, which leaves no area to fill.
    EXPECT_THAT(Svg(svgOfView(drawing, {})).values("path", "fill"), IsEmpty());
}

TEST_F(Pictures, WhatPiercesAFaceIsHiddenOnlyBehindIt) {
    const auto drawWall = [](AcGiWorldDraw& draw) {
        draw.geometry().mesh(2, 2, Points{{0, 0, 0}, {1000, 0, 0}, {0, 0, 1000}, {1000, 0, 1000}});
    };
    const std::string wall = add(new Sketch(drawWall)).handle().ascii();
    const std::string pipe = add(new AcDbLine({500, -100, 500}, {500, 300, 500})).handle().ascii();

    // The line passes through the wall at y = 0. Its part with y > 0 is painted before the wall
    // and the rest after it, so its handle appears twice.
    EXPECT_THAT(Svg(svgOfView(drawing, {.direction = {-1, -1, 1}})).values("g", "data-handle"),
                ElementsAre(pipe, wall, pipe));
}

TEST_F(Pictures, AnElevationHidesTheWallsThatEndAtTheOuterOne) {
    const auto addWall = [&](double x, double y) {
        const auto draw = [x, y](AcGiWorldDraw& world) {
            world.geometry().mesh(2, 2, Points{{0, 0, 0}, {x, y, 0}, {0, 0, 1000}, {x, y, 1000}});
        };
        return add(new Sketch(draw)).handle().ascii();
    };
    // Both side walls start on the plane of the outer one and run away from the viewer. They touch
    // it without being in front, whether they were added before or after it.
    addWall(0, 1000);
    const std::string outer = addWall(2000, 0);
    addWall(0, 3000);

    EXPECT_EQ(Svg(svgOfView(drawing, {.direction = {0, -1, 0}})).values("g", "data-handle").back(),
              outer);
}

TEST_F(Pictures, WallHidesThePipeBehindItFromAllFourCorners) {
    // The facets of those at the ends of the wall are narrower than a tenth of a pixel.
    const auto addPipes = [](double from, double to) {
        const auto draw = [from, to](AcGiWorldDraw& world) {
            for (const auto& [x, size] : {std::pair(200.0, 0.3), {2000.0, 100.0}, {4800.0, 0.3}}) {
                // The thickness raises the flat polygon into a bar as high as it is wide. All
                // three bars share one handle.
                world.subEntityTraits().setThickness(size);
                world.geometry().polygon(Points{
                    {x, from, 1000}, {x + size, from, 1000}, {x + size, to, 1000}, {x, to, 1000}});
            }
        };
        return add(new Sketch(draw)).handle().ascii();
    };
    const std::string south = addPipes(-1500, -10);
    const std::string wall =
        add(new Sketch([](AcGiWorldDraw& draw) {
            draw.geometry().mesh(2, 2,
                                 Points{{0, 0, 0}, {5000, 0, 0}, {0, 0, 3000}, {5000, 0, 3000}});
        }))
            .handle()
            .ascii();
    const std::string north = addPipes(10, 1500);

    const auto paintedAfterTheWall = [&](double x, double y) {
        const auto painted =
            Svg(svgOfView(drawing, {.direction = {x, y, 1}})).values("g", "data-handle");
        // Skips everything up to and including the wall. What follows covers it, so exactly the
        // pipes on the viewer's side may be left.
        return std::vector(std::ranges::find(painted, wall) + 1, painted.end());
    };
    for (const double x : {-1, 1}) {
        EXPECT_THAT(paintedAfterTheWall(x, -1), ElementsAre(south));
        EXPECT_THAT(paintedAfterTheWall(x, 1), ElementsAre(north));
    }
}

TEST_F(Pictures, BarIsCutWhereItOpensARing) {
    // Seen along X, each begins near the viewer, over the end of the one before.
    const auto addBar = [](const Points& corners) {
        const auto draw = [corners](AcGiWorldDraw& world) { world.geometry().mesh(2, 2, corners); };
        return add(new Sketch(draw)).handle().ascii();
    };
    // All three run from x = 200, near the viewer, to x = -200. The right bar covers the level one
    // at y around 900, the left covers the right at the top, and the level covers the left at y
    // around 100.
    const std::string level =
        addBar({{200, 0, 0}, {200, 0, 90}, {-200, 1000, 0}, {-200, 1000, 90}});
    const std::string right =
        addBar({{200, 900, -50}, {200, 950, -50}, {-200, 450, 950}, {-200, 500, 950}});
    const std::string left =
        addBar({{200, 550, 950}, {200, 500, 950}, {-200, 100, -50}, {-200, 50, -50}});

    // No uncut order satisfies all three, so the left bar is cut: its far end goes below the level
    // bar and its near end above the right one.
    EXPECT_THAT(Svg(svgOfView(drawing, {.direction = kX})).values("g", "data-handle"),
                ElementsAre(left, level, right, left));
}

class Bodies : public Scene {
protected:
    /// A square tube along X, closed at both ends.
    static AcDbObjectId addTube(double from, double to) {
        return add(new Sketch([from, to](AcGiWorldDraw& draw) {
            const Points corners{{from, 0, 0}, {from, 100, 0}, {from, 100, 100}, {from, 0, 100},
                                 {to, 0, 0},   {to, 100, 0},   {to, 100, 100},   {to, 0, 100}};
            // Each face is a corner count followed by that many indices. Corners 0 to 3 lie at the
            // first end and 4 to 7 at the second, so the list has the two ends and then the four
            // sides.
            const std::vector<std::int32_t> faces{4, 0, 1, 2, 3, 4, 4, 5, 6, 7, 4, 0, 1, 5, 4,
                                                  4, 1, 2, 6, 5, 4, 2, 3, 7, 6, 4, 3, 0, 4, 7};
            draw.geometry().shell(corners, faces);
        }));
    }
    static void addEnd(double x) {
        add(new Sketch([x](AcGiWorldDraw& draw) {
            const std::vector<std::int32_t> face{4, 0, 1, 2, 3};
            draw.geometry().shell(Points{{x, 0, 0}, {x, 100, 0}, {x, 100, 100}, {x, 0, 100}}, face);
        }));
    }
    std::size_t paintedFaces() const {
        // Counts the paths that have a fill, which leaves out mere lines.
        return Svg(svgOfView(drawing, {.direction = {-1, -1, 1}})).values("path", "fill").size();
    }
};

TEST_F(Bodies, AreOpenWhereTheyMeetAndClosedAtTheirEnds) {
    addTube(0, 1000);
    // All six count, also the three that face away from this viewer.
    EXPECT_EQ(paintedFaces(), 6U);
    addTube(1000, 1500);
    // Of twelve faces, the two that coincide at x = 1000 are both left out, so the tubes run into
    // each other.
    EXPECT_EQ(paintedFaces(), 10U);
    addEnd(1500);
    // The added face coincides with the end of the second tube. One of the two remains, and the
    // end stays closed.
    EXPECT_EQ(paintedFaces(), 10U);
    // A double is no neighbour. It is painted once.
    addTube(0, 1000);
    EXPECT_EQ(paintedFaces(), 10U);
}

TEST_F(Bodies, LinesTooShortToSeeLeaveNoDots) {
    addTube(0, 1000);
    const auto paintedLines = [&] {
        const auto pens = Svg(svgOfView(drawing, {.direction = kX})).values("path", "stroke");
        return std::ranges::count(pens, "#ff0000");
    };
    const auto addRed = [](const Point& start, const Point& end) {
        edit(add(new AcDbLine(start, end)))->setColorIndex(1);
    };
    // Lies just outside the end at x = 1000, so the tube does not hide it. It is missing from the
    // picture because it is merely 0.01 long.
    addRed({1001, 50, 50}, {1001, 50, 50.01});
    EXPECT_EQ(paintedLines(), 0);
    // Seen end-on, this line also shrinks to a point on the page, yet it is 99 long in space and
    // must be painted.
    addRed({1001, 50, 50}, {1100, 50, 50});
    EXPECT_EQ(paintedLines(), 1);
}

/// Seen from the front.
class BehindOneAnother : public Bodies {
protected:
    std::vector<std::string> painted() const {
        return Svg(svgOfView(drawing, {.direction = {0, -1, 0}})).values("g", "data-handle");
    }
    static std::string addLine(const Point& start, const Point& end, int weight, double dashes) {
        const AcDbObjectId line = add(new AcDbLine(start, end));
        edit(line)->setLineWeight(static_cast<AcDb::LineWeight>(weight));
        // A linetype scale that differs is enough to make two lines unequal, even where the
        // linetype is the same.
        edit(line)->setLinetypeScale(dashes);
        return line.handle().ascii();
    }
};

TEST_F(BehindOneAnother, OnlyTheNearestOfEqualBodiesIsPainted) {
    const auto addWall = [](double y, std::uint16_t color) {
        const AcDbObjectId wall = add(new AcDbLine({0, y, 0}, {1000, y, 0}));
        // The thickness turns the line into an upright face 500 high, so walls at different y have
        // the same outline from the front.
        edit<AcDbLine>(wall)->setThickness(500);
        edit(wall)->setColorIndex(color);
        return wall.handle().ascii();
    };
    // The colours differ on purpose: walls of the same shape count as equal whatever their colour.
    addWall(200, 1);
    const std::string nearest = addWall(100, 2);
    EXPECT_THAT(painted(), ElementsAre(nearest));
    addWall(300, 3);
    EXPECT_THAT(painted(), ElementsAre(nearest));
    // At the same depth neither wall is nearer, and the one drawn later wins.
    const std::string laterInTheSamePlace = addWall(100, 4);
    EXPECT_THAT(painted(), ElementsAre(laterInTheSamePlace));
}

TEST_F(BehindOneAnother, WhatShowsBesideTheNearestStays) {
    addTube(-1000, -900);
    // From the front, all five lines fall on the same stretch, x from 0 to 1000 at z = 0. They
    // differ in depth, pen and dashes.
    const std::string line = addLine({0, 0, 0}, {1000, 100, 0}, 25, 1);
    const std::string thicker = addLine({0, 200, 0}, {1000, 300, 0}, 50, 1);
    const std::string otherDashes = addLine({0, 400, 0}, {1000, 500, 0}, 25, 2);
    // Crosses the first line in depth: at x = 1000 it is at y = 0 and the first at y = 100, so
    // neither covers the other completely.
    const std::string nearerAtItsEnd = addLine({0, 100, 0}, {1000, 0, 0}, 25, 1);
    // Has the same pen and dashes as the first line and lies 600 behind it along its whole length,
    // so nothing of it can show.
    const std::string covered = addLine({0, 600, 0}, {1000, 700, 0}, 25, 1);

    EXPECT_THAT(painted(), IsSupersetOf({line, thicker, otherDashes, nearerAtItsEnd}));
    EXPECT_THAT(painted(), Not(Contains(covered)));
}

using DrawListCommand = EditorFixture;

TEST_F(DrawListCommand, PrintsALineForEachPrimitive) {
    const AcDbObjectId circle = appendNew<AcDbCircle>(Point(100, 50.5, 0), kZ, 25);
    openForWrite(circle)->setColorIndex(5);

    // The exact list also rules out any further line, and whole numbers are printed without
    // decimals.
    EXPECT_THAT(linesOf(run("DRAWLIST Plan")),
                ElementsAre("2 " + circle.handle().ascii() +
                            " circle radius=25 normal=0,0,1 layer=0 colour=5 at 100,50.5,0"));
}

/// Two viewports on the paper. The node draws in viewports only, and its layer is frozen in 3.
class Layout : public Scene {
protected:
    Layout() {
        const AcDbObjectId layer = addLayer("Nodes", 3);
        node = add(new Sketch({}, [this](AcGiViewportDraw& draw) {
            // Remembers whether the latest drawing of the node was for a plot, which lets the
            // tests tell PLOT from SVGOUT.
            plotted = draw.context()->isPlotGeneration();
            draw.geometry().circle({0, 200, 0}, 50, kZ);
        }));
        edit(node)->setLayer(layer);

        const AcDbObjectId block = makeBlock("Mark");
        // The circle takes its colour from the reference that shows it. The six references are
        // red, so the marks come out red and stand apart from the green node.
        edit(add(new AcDbCircle({}, kZ, 10), block))->setColorIndex(AcDb::kColorByBlock);
        for (int i = 0; i < 6; ++i) {
            edit(add(new AcDbBlockReference({i * 50.0, 0, 0}, block)))->setColorIndex(1);
        }

        addViewport(2, {0, 0});
        edit<AcDbViewport>(addViewport(3, {110, 0}))->freezeLayersInViewport({layer});
        acLayoutManager()->setCurrentLayoutId(acLayoutManager()->currentLayoutId());
    }

    AcDbObjectId addViewport(int number, const AcGePoint2d& corner) {
        // The viewport is a square of 100 by 100 with its lower left corner at the given point,
        // and it goes to paper space, unlike the entities that are added without a block.
        const AcDbObjectId id =
            add(new AcDbViewport(corner, corner + AcGeVector2d(100, 100)), drawing.paperSpaceId());
        edit<AcDbViewport>(id)->setNumber(number);
        return id;
    }

    template <class... Answers>
    std::string pictureBy(const char* command, const Answers&... answers) {
        // The command gets the name without an extension and writes picture.svg. Further answers
        // are passed on to its prompts.
        EXPECT_EQ(acedCommand(command, "C:/picture", answers...), RTNORM);
        return readWholeFile(driveC() / "picture.svg");
    }

    AcDbObjectId node;
    bool plotted = false;
};

TEST_F(Layout, EachViewportShowsItsOwnLayers) {
    const std::vector<EditorViewport> viewports = activeViewports();
    ASSERT_THAT(viewports, SizeIs(3));
    // The first of the three is the paper itself. It shows none of the circles in the model.
    EXPECT_THAT(only(PrimitiveKind::kCircle, recordView(drawing, graphicsViewOf(viewports[0]))),
                IsEmpty());
    // Six marks and the node, while the next viewport, with the node's layer frozen, shows the
    // marks alone.
    EXPECT_THAT(recordView(drawing, graphicsViewOf(viewports[1])), SizeIs(7));
    EXPECT_THAT(recordView(drawing, graphicsViewOf(viewports[2])), SizeIs(6));

    const char* red = "#ff0000";
    EXPECT_THAT(Svg(pictureBy("SVGOUT", 2)).values("circle", "stroke"),
                ElementsAre("#00ff00", red, red, red, red, red, red));
    EXPECT_THAT(Svg(pictureBy("SVGOUT", 3)).values("circle", "stroke"),
                ElementsAre(red, red, red, red, red, red));
    EXPECT_THAT(Svg(pictureBy("SVGOUT", "_Plan")).elements("circle"), SizeIs(7));
    // Holds after three exports of the node, so SVGOUT does not announce itself as a plot.
    EXPECT_FALSE(plotted);
    EXPECT_EQ(acedCommand("DRAWLIST", 9), RTERROR);
}

TEST_F(Layout, CrossingPolygonFindsTheNodeWhereItIsShown) {
    // The rim passes through (50, 200), which lies within this triangle.
    const Points acrossTheRim{{40, 195, 0}, {60, 195, 0}, {50, 210, 0}};
    AcDbObjectIdArray found;
    ASSERT_EQ(acedSetCurrentVPort(2), Acad::eOk);
    acedSSGet("CP", acrossTheRim, nullptr, found);
    EXPECT_THAT(found, ElementsAre(node));
    // These corners are at most 20 from the node's centre, inside its radius of 50. An unfilled
    // circle is found by its rim, and the empty result also shows that the earlier find was
    // cleared.
    acedSSGet("CP", Points{{-20, 190, 0}, {20, 190, 0}, {0, 220, 0}}, nullptr, found);
    EXPECT_THAT(found, IsEmpty()) << "inside the empty circle";

    ASSERT_EQ(acedSetCurrentVPort(3), Acad::eOk);
    // A search that finds nothing still reports success here, so the result itself has to be
    // looked at.
    EXPECT_EQ(acedSSGet("CP", acrossTheRim, nullptr, found), RTNORM);
    EXPECT_THAT(found, IsEmpty());
}

TEST_F(Layout, PlotShowsEachViewportAtItsScaleAndPlace) {
    const Svg sheet(pictureBy("PLOT"));

    EXPECT_TRUE(plotted);
    EXPECT_THAT(sheet.elements("clipPath"), SizeIs(2));
    const std::vector<const XMLElement*> circles = sheet.elements("circle");
    // Seven circles from the first viewport and six from the second, where the node is frozen.
    ASSERT_THAT(circles, SizeIs(13));
    constexpr double pixelsOfMillimetre = 4;
    // The viewports span 210 mm, from 0 to 100 and from 110 to 210, and a margin of 5 mm on either
    // side makes 220.
    EXPECT_THAT(sheet.values("svg", "width"), ElementsAre("220mm"));
    // The node's radius of 50 is 5 mm on paper, so the viewport shows the model at 1 to 10.
    EXPECT_NEAR(circles[0]->DoubleAttribute("r"), 5 * pixelsOfMillimetre, 0.01);
    // The first mark of the second viewport sits at the model's origin, which falls on the
    // viewport's middle at 110 + 50 = 160 mm. The 20 pixels are the margin.
    EXPECT_NEAR(circles[7]->DoubleAttribute("cx"), 20 + 160 * pixelsOfMillimetre, 0.01);
}

TEST_F(Layout, PlotRotationTurnsTheSheet) {
    const auto widthByHeight = [this] {
        const Svg sheet(pictureBy("PLOT"));
        const XMLElement* page = sheet.elements("svg").at(0);
        // DoubleAttribute reads the number and disregards the unit behind it.
        return page->DoubleAttribute("width") / page->DoubleAttribute("height");
    };
    const double upright = widthByHeight();
    // With a sheet that is nearly square, the comparison at the end would pass even if nothing had
    // turned.
    ASSERT_GT(upright, 1.5);

    edit<AcDbLayout>(acLayoutManager()->currentLayoutId())->setPlotRotation(1);

    EXPECT_NEAR(widthByHeight(), 1 / upright, 0.01);
}

}  // namespace
