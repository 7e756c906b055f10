/*
 * Checks what a dimension line draws and how it answers to edits, by placing it on network parts
 * in a drawing and recording its primitives. A case adds a line with `add` or `label`, may change
 * it through `edit`, and compares `texts`, `written` or `strokes` with coordinates worked out from
 * the fixture's text sizes. Two sums recur: a block is 105 per character plus 80 wide, and a line
 * of text takes 175 + 110 = 285. Text begins 40 in from the side of its block and 55 above the
 * bottom of its line. Current UCS, view, layer and viewport options are shared state that a case
 * sets before it draws.
 */
#include "annotations/dim_line/dim_line_refresh.h"
#include "annotations/dim_line/property_line.h"
#include "annotations/section/section_part.h"
#include "drawing/drawing_state.h"
#include "drawing/text/text_conversion.h"
#include "parts/part_class_letter.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"
#include "store/variable_ids.h"
#include "tests/annotations/dim_line/dim_line_fixture.h"
#include "tests/support/product/network_devices.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::SizeIs;

class DimLine : public DimLineFixture {
protected:
    // Keeps the order of drawing, so a comparison with ElementsAre checks the sequence of the
    // texts as well as their places.
    static DrawList written(AcDbObjectId line, const GraphicsView& view = {}) {
        return only(PrimitiveKind::kText, recordEntity(line, view));
    }

    /// From (1000, 0) on a duct 200.
    static AcDbObjectId label(const AcGePoint3d& position, ustr text,
                              DimDisplayOptions display = kLeader) {
        return add({{duct(200), {1000, 0, 0}}}, position, std::move(text), display);
    }

    static AcDbObjectId terminal(int system, float flow) {
        // Terminals lie on one another at the origin; the cases that use them look at texts, which
        // depend on size, system and flow.
        const AcDbObjectId id = network::terminal({0, 0, 0}, network::spiro(125).inSystem(system));
        openForWrite<ZIRNPathwayDevice>(id)->setSizingFlow(flow);
        return id;
    }

    // Reads the link from the part's side, which shows whether adding a line has registered it
    // with the part.
    static AcDbObjectIdArray referencesOf(AcDbObjectId part) {
        AcDbObjectIdArray ids;
        openForRead<ZIRNPart>(part)->getReferenceIds(ids);
        return ids;
    }
};

TEST_F(DimLine, LabelShowsTheValuesOfItsDuct) {
    const AcDbObjectId run200 = duct(200, 0, 2500);
    run("ZIRNADDDIM Last \"\" 1000,0,2500 1500,500,2500 {DD}{\\n}{HC} 175 0 0 1 0 0 3");
    const AcDbObjectId line = modelSpaceEntities().last();

    EXPECT_THAT(referencesOf(run200), ElementsAre(line));
    // Four characters make the block 4 × 105 + 80 = 500 wide and two lines make it 570 high, hence
    // the frame from (1500, 500) to (2000, 1070). The top line stands at 500 + 285 + 55 = 840.
    EXPECT_THAT(written(line), ElementsAre(Writes("Ø200", 1540, 840), Writes("2500", 1540, 555)));
    // Leader, tick and frame come in this order. The tick reaches 25 to both sides of the attach
    // point at 45 degrees, and 25 × 0.7071 = 17.68.
    EXPECT_THAT(
        strokes(line),
        ElementsAre(Through({{1000, 0}, {1500, 500}}),
                    Through({{982.32, 17.68}, {1017.68, -17.68}}),
                    Through({{1500, 500}, {1500, 1070}, {2000, 1070}, {2000, 500}, {1500, 500}})));
    EXPECT_NE(openForRead(line)->layer(), "ZIRN_GARBAGE");

    // This line has no vertices, so grip 0 is its position, which goes to (500, -500). That is
    // left of and below the duct's point, so the block now ends at x = 500 and hangs down from y =
    // -500: the text begins at 500 - 500 + 40 = 40 and at -500 - 285 + 55 = -730. The new duct
    // size shows without a call to the line.
    edit(line)->moveGripPointsAt(AcDbIntArray{0}, {-1000, -1000, 0});
    openForWrite<ZIRNPathwaySegment>(run200)->setDuctSize(network::spiro(250).size);
    EXPECT_THAT(written(line), ElementsAre(Writes("Ø250", 40, -730), Writes("2500", 40, -1015)));

    // A token that cannot be filled in shows as question marks, so the mistake is visible in the
    // drawing.
    edit(line)->setTextPart(u"{QVX|1}", 0);
    EXPECT_THAT(texts(line), ElementsAre("???"));
}

TEST_F(DimLine, CommandChangesNothingForAWrongAnswer) {
    const AcDbObjectId first = duct(200);
    run("LINE 0,500 100,500 \"\"");
    const AcDbObjectIdArray before = modelSpaceEntities();
    // Picks the duct by handle and the plain LINE as the last entity, with a point for each. The
    // LINE is what makes the selection unfit.
    const std::string both =
        "ZIRNADDDIM Handle " + first.handle().ascii() + " Last \"\" 0,0 0,500 ";

    EXPECT_THAT(runFailing(both + "9,9 {DC} 175 0 0 1 0 0 0"), HasSubstr("can carry"));
    EXPECT_THAT(runFailing("ZIRNADDDIM Handle FFFF"), HasSubstr("FFFF"));
    // Cancels after objects and points have been given, the latest moment at which a half-made
    // line could leave something behind.
    run(both + "^C");

    EXPECT_EQ(modelSpaceEntities(), before);
    EXPECT_THAT(referencesOf(first), IsEmpty());
}

TEST_F(DimLine, BlockLiesBeyondTheLeader) {
    // Both texts fit a block of 3 × 105 + 80 = 395 by 570. Left of the duct's point it ends at the
    // position, so x is 500 - 395 + 40 = 145. A leader straight down counts as leftward (1000 -
    // 395 + 40 = 645), and a rise of 0.1 over 500 still puts the block below. Frame 1 keeps the
    // first line directly above the position, at 500 + 55 = 555, whichever way the leader goes.
    // Frame 2 does so below the duct, and above it lies like frame 0.
    const struct {
        AcGePoint3d position;
        std::uint8_t frame;
        AcGePoint2d topLine;
    } cases[] = {
        {{1500, 500, 0}, 0, {1540, 840}},  {{500, 500, 0}, 0, {145, 840}},
        {{500, -500, 0}, 0, {145, -730}},  {{1500, -500, 0}, 0, {1540, -730}},
        {{1000, -500, 0}, 0, {645, -730}}, {{1500, 0.1, 0}, 0, {1540, -229.9}},
        {{1500, 500, 0}, 1, {1540, 555}},  {{1500, -500, 0}, 1, {1540, -445}},
        {{1500, 500, 0}, 2, {1540, 840}},  {{1500, -500, 0}, 2, {1540, -445}},
    };
    for (const auto& [position, frame, top] : cases) {
        EXPECT_THAT(written(label(position, u"{DC}{\\n}b", {.leaderMode = 1, .frameStyle = frame})),
                    ElementsAre(Writes("200", top.x, top.y), Writes("b", top.x, top.y - 285)))
            << testing::PrintToString(position) << " frame " << int{frame};
    }
}

// Leader mode 0 draws neither leader nor tick, so the strokes that remain belong to the frame.
TEST_F(DimLine, Frames) {
    const auto framed = [](std::uint8_t frame) {
        return label({1000, 500, 0}, u"{DC}{\\n}b", {.leaderMode = 0, .frameStyle = frame});
    };
    EXPECT_THAT(strokes(framed(0)), IsEmpty());
    EXPECT_THAT(strokes(framed(1)), ElementsAre(Through({{1000, 500}, {1395, 500}})));
    // The second bar lies one line higher, at 500 + 285, and the left side joins the two.
    EXPECT_THAT(strokes(framed(2)), ElementsAre(Through({{1000, 500}, {1395, 500}}),
                                                Through({{1000, 785}, {1395, 785}}),
                                                Through({{1000, 500}, {1000, 785}})));

    // Half the diagonal of the 395 by 570 block, so that the circle passes through its corners.
    // The circle stands on the position, which puts its centre at 500 + radius with the block
    // centred there: the text begins at 1000 - 197.5 + 40 = 842.5.
    const double radius = std::hypot(395, 570) / 2;
    const AcDbObjectId circled = framed(4);
    EXPECT_THAT(only(PrimitiveKind::kCircle, recordEntity(circled)),
                ElementsAre(DrawsCircle(1000, 500 + radius, 0, radius)));
    EXPECT_THAT(written(circled)[0], Writes("200", 842.5, 555 + radius));
}

TEST_F(DimLine, CircleFrameLiesInThePlaneOfItsText) {
    // This UCS has world Z as its Y axis and must be set before the line is added, which takes its
    // plane from it.
    run("UCS 3point 0,0,0 1,0,0 0,0,1");
    const AcDbObjectId line = add({{duct(200), {1000, 0, 0}}}, {1000, 0, 900}, u"{DC}",
                                  {.leaderMode = 0, .frameStyle = 4});

    const DrawList drawn = recordEntity(line, {.direction = -AcGeVector3d::kYAxis});
    const DrawList circles = only(PrimitiveKind::kCircle, drawn);
    ASSERT_THAT(circles, SizeIs(1));
    EXPECT_TRUE(circles[0].normal.isParallelTo(AcGeVector3d::kYAxis));
    // Up in this plane is world Z, so the centre lies a radius above the position in Z and not in
    // Y.
    EXPECT_THAT(circles[0].points[0], IsAt(1000, 0, 900 + circles[0].radius));
}

TEST_F(DimLine, NoObjectInheritsTheTextOfAnother) {
    const std::vector<DimAttachment> ducts = threeDucts();
    const AcDbObjectId line = add(ducts, {2000, 2000, 0}, u"a{DC};FIRE {DC}");

    // The first part of the text goes with its duct. The second duct keeps its own part, and the
    // third, which had none, still shows nothing.
    edit(line)->removeAttached(ducts[0].object);

    EXPECT_THAT(texts(line), ElementsAre("FIRE 250"));
}

TEST_F(DimLine, HasItsExtentsAndItsPlanWhileALayoutIsCurrent) {
    const AcDbObjectId line = label({1000, 500, 0}, u"{DC}");
    AcDbExtents inModel;
    openForRead(line)->getGeomExtents(inModel);

    run("LAYOUT New Sheet\nLAYOUT Set Sheet");

    AcDbExtents inLayout;
    ASSERT_EQ(openForRead(line)->getGeomExtents(inLayout), Acad::eOk);
    EXPECT_EQ(inLayout.maxPoint(), inModel.maxPoint());
    EXPECT_THAT(texts(line), ElementsAre("200"));
    // Asking for extents and texts must not have switched the drawing back to model space on the
    // way.
    EXPECT_FALSE(drawing().tilemode());
}

TEST_F(DimLine, EndMarkers) {
    const AcDbObjectId line = label({1000, 500, 0}, u"a");
    edit(line)->setScale(2);
    // The arrowhead below is 200 long, like a tick at scale 4. Its corners may be off by 0.01, so
    // a length that followed 4.01 to the digit, 200.5, would fail.
    edit(line)->setScale(4.01);

    edit(line)->setEndMarker(EndMarker::kArrowhead, EndMarker::kKeepSize);
    EXPECT_THAT(only(PrimitiveKind::kPolygon, recordEntity(line)),
                ElementsAre(Through({{1000, 0}, {1050, -200}, {950, -200}})));

    // A size that is given outright is the radius as it stands; the scale set before does not
    // enlarge it.
    edit(line)->setEndMarker(EndMarker::kCircle, 30);
    EXPECT_THAT(only(PrimitiveKind::kCircle, recordEntity(line)),
                ElementsAre(DrawsCircle(1000, 0, 0, 30)));

    // In plan a riser is a point and offers no direction for a tick to cross, so the leader is the
    // one stroke left.
    const AcDbObjectId riser = network::run({0, 0, 0}, {0, 0, 3000});
    EXPECT_THAT(strokes(add({{riser, {}}}, {500, 500, 0}, u"a")), SizeIs(1));
}

TEST_F(DimLine, DimensionHasATickAndATextForEachDuct) {
    const std::vector<DimAttachment> ducts = threeDucts();
    const AcDbObjectId line = add(ducts, {1000, 1800, 0}, u"a{DC};b{DC};c{DC}", kDimension);
    const auto tickAt = [](double y) {
        return Through({{1017.68, y - 17.68}, {982.32, y + 17.68}});
    };

    // The leader is one polyline through the three attach points and on to the position; the ticks
    // follow in the order of the ducts.
    EXPECT_THAT(strokes(line), ElementsAre(Through({{1000, 0}, {1000, 1200}, {1000, 1800}}),
                                           tickAt(0), tickAt(600), tickAt(1200)));
    EXPECT_THAT(texts(line), ElementsAre("a200", "b250", "c315"));

    edit(line)->removeAttached(ducts[0].object);
    EXPECT_THAT(strokes(line), ElementsAre(testing::_, tickAt(600), tickAt(1200)));
    EXPECT_THAT(texts(line), ElementsAre("b250", "c315"));

    // When the last duct goes, the line keeps that duct's text and attach point, unlike at the
    // earlier removals. Otherwise nothing would be left to draw or to attach again.
    edit(line)->removeAttached(ducts[2].object);
    edit(line)->removeAttached(ducts[1].object);
    ustr left;
    edit(line)->getTextPart(left, ZIRNDimLine::kWholeText);
    EXPECT_EQ(left, u"b{DC}");
    EXPECT_THAT(edit(line)->attachPoints(), ElementsAre(IsAt(1000, 600, 0)));
}

TEST_F(DimLine, DimensionOfOneDuctIsDrawnWithoutAWord) {
    // A dimension normally has several ducts to join. With one it must still draw, and the
    // regeneration must print no message.
    add({{duct(200), {1000, 0, 0}}}, {1500, 500, 0}, u"a", kDimension);

    EXPECT_EQ(run("REGEN"), "");
}

TEST_F(DimLine, TickGivesWayToALeaderThatLeavesAlongIt) {
    // From the last duct at (1000, 1200) the leader leaves at 135 degrees, the very direction of
    // an ordinary tick, which would vanish in it. Across the middle direction of 112.5 degrees the
    // tick stands at 22.5, with offsets 25 × cos 22.5 = 23.10 and 25 × sin 22.5 = 9.57.
    const AcDbObjectId line = add(threeDucts(), {500, 1700, 0}, u"a", kDimension);

    // The leader turns from 90 to 135 degrees; the tick stands across the middle of that.
    EXPECT_THAT(strokes(line).back(), Through({{1023.10, 1209.57}, {976.90, 1190.43}}));
}

TEST_F(DimLine, TicksKeepTheirLengthWhereRunsSlope) {
    std::vector<DimAttachment> ducts;
    // The run falls by 80 over 4000, so at x = 1000 its centre is at 60, which is the attach
    // point.
    for (const double y : {0, 600, 1200}) {
        ducts.push_back({network::run({0, y, 80}, {4000, y, 0}), {1000, y, 60}});
    }
    const AcDbObjectId line = add(std::move(ducts), {500, 1700, 0}, u"a", kDimension);
    edit(line)->setScale(4);

    const DrawList drawn = strokes(line);
    ASSERT_THAT(drawn, SizeIs(4));
    // Stroke 0 is the leader. The length is taken in space, not in plan: 50 at scale 4 makes 200,
    // with nothing added for the slope.
    for (std::size_t tick = 1; tick < drawn.size(); ++tick) {
        EXPECT_NEAR(drawn[tick].points[0].distanceTo(drawn[tick].points[1]), 200, 1e-6);
    }
}

TEST_F(DimLine, TicksOfStackedDuctsLieAcrossTheLeader) {
    std::vector<DimAttachment> ducts;
    for (const double z : {2000, 2600, 3200}) {
        // The three attach points coincide in plan, so there the leader has no direction until it
        // turns towards the text at 45 degrees. The ticks stand square to that last stretch and
        // also coincide, as the matcher leaves out Z.
        ducts.push_back({duct(200, 0, z), {1000, 0, z}});
    }
    const AcDbObjectId line = add(std::move(ducts), {1500, 500, 2000}, u"a", kDimension);

    const auto tick = Through({{1017.68, -17.68}, {982.32, 17.68}});
    EXPECT_THAT(strokes(line), ElementsAre(testing::_, tick, tick, tick));
}

/// A plane to draw in, and the UCS command that leads there.
struct DrawingPlane {
    const char* name;
    const char* ucs;
    AcGeVector3d x;
    AcGeVector3d y;
    double twist = 0;  ///< Of the view in which X points to the right.

    // Also the direction from which the plane is viewed. For the front plane X × Z gives -Y, so it
    // is seen from the side of negative Y.
    AcGeVector3d normal() const { return x.crossProduct(y); }
    AcGeMatrix3d toWorld() const { return AcGeMatrix3d::coordSystem({}, x, y, normal()); }
};

const DrawingPlane kPlan{"plan", "UCS World", AcGeVector3d::kXAxis, AcGeVector3d::kYAxis};
// X is turned by atan2(0.6, 0.8), about 36.87 degrees, and the view is twisted back by as much, so
// that the text still reads from left to right on the screen.
const DrawingPlane kTurnedPlan{"turned plan",
                               "UCS 3point 0,0,0 0.8,0.6,0 -0.6,0.8,0",
                               {0.8, 0.6, 0},
                               {-0.6, 0.8, 0},
                               -std::atan2(0.6, 0.8)};
const DrawingPlane kFront{"front", "UCS 3point 0,0,0 1,0,0 0,0,1", AcGeVector3d::kXAxis,
                          AcGeVector3d::kZAxis};

class DimLineInAnyPlane : public DimLine {
protected:
    /// The points of everything that a label of these runs draws, in the plane's own axes.
    static std::vector<AcGePoint3d> pictureIn(const DrawingPlane& plane, int runs,
                                              const AcGePoint3d& position, std::uint8_t leaderMode,
                                              int endMarker) {
        // The parts are placed by world coordinates, so a UCS left by an earlier picture is put
        // aside first.
        run("UCS World");
        const AcGeMatrix3d toWorld = plane.toWorld();
        std::vector<DimAttachment> attachments;
        for (int index = 0; index < runs; ++index) {
            const double y = index * 600.0;
            const AcDbObjectId duct =
                network::run(toWorld * AcGePoint3d(0, y, 0), toWorld * AcGePoint3d(4000, y, 0));
            attachments.push_back({duct, toWorld * AcGePoint3d(1000, y, 0)});
        }
        // Set after the parts and before the label, which takes its axes from the UCS that is
        // current when it is added.
        run(plane.ucs);
        const AcDbObjectId line =
            add(std::move(attachments), toWorld * position, u"a", {.leaderMode = leaderMode});
        edit(line)->setEndMarker(endMarker, EndMarker::kKeepSize);

        std::vector<AcGePoint3d> points;
        // Brings the points back to the plane's axes, which makes pictures from different planes
        // comparable number by number.
        const AcGeMatrix3d fromWorld = toWorld.inverse();
        for (const DrawnPrimitive& drawn :
             recordEntity(line, {.direction = plane.normal(), .twist = plane.twist})) {
            for (const AcGePoint3d& point : drawn.points) {
                points.push_back(fromWorld * point);
            }
        }
        // Leaves the world UCS for whatever is drawn next; the setting belongs to the drawing and
        // not to this call.
        run("UCS World");
        return points;
    }
};

TEST_F(DimLineInAnyPlane, LooksTheSame) {
    const struct {
        int runs;
        AcGePoint3d position;
        std::uint8_t leaderMode;
    } labels[] = {
        {1, {1500, 500, 0}, LeaderMode::kLeader},
        {1, {700, -500, 0}, LeaderMode::kLeader},
        {3, {1000, 1800, 0}, LeaderMode::kDimension},
        {3, {500, 1700, 0}, LeaderMode::kDimension},
    };
    for (const auto& [runs, position, leaderMode] : labels) {
        for (const int marker : {EndMarker::kTick, EndMarker::kArrowhead, EndMarker::kCircle}) {
            const auto inPlan = pictureIn(kPlan, runs, position, leaderMode, marker);
            // Two pictures with next to nothing in them would agree, so the reference must hold a
            // real label before the others are measured against it.
            ASSERT_GT(inPlan.size(), 4U);
            for (const DrawingPlane& plane : {kTurnedPlan, kFront}) {
                // Pointwise asks for the same number of points in the same order, so a missing
                // tick or a reversed stroke fails as well as a shifted one.
                EXPECT_THAT(pictureIn(plane, runs, position, leaderMode, marker),
                            testing::Pointwise(testing::Truly([](const auto& pair) {
                                                   const auto& [drawn, wanted] = pair;
                                                   return drawn.distanceTo(wanted) < 1e-6;
                                               }),
                                               inPlan))
                    << plane.name << ", marker " << marker << ", text at "
                    << testing::PrintToString(position);
            }
        }
    }
}

TEST_F(DimLine, ColumnsAlignmentAndRules) {
    const std::vector<DimAttachment> ducts = threeDucts();
    const AcDbObjectId line =
        add({ducts[0], ducts[1]}, {0, 0, 0}, u"{DC}{\\n}a;b",
            {.ruleUnder = 1, .ruleOver = 1, .leaderMode = 0, .columnPerObject = 1, .alignment = 2});

    // The columns are 315 and 105 wide with 80 between them, so the second begins at 40 + 315 + 80
    // = 435. Alignment 2 sets a to the right, at 355 - 105 = 250. The shorter column starts on the
    // top line, at 340.
    EXPECT_THAT(written(line),
                ElementsAre(Writes("200", 40, 340), Writes("a", 250, 55), Writes("b", 435, 340)));
    // Rules lie 27.5 from the text, a quarter of the 110 between lines, and are as long as the
    // text next to them. In the first column one lies over 200 and one under a, with none between
    // the two lines.
    EXPECT_THAT(
        strokes(line),
        ElementsAre(Through({{40, 542.5}, {355, 542.5}}), Through({{250, 27.5}, {355, 27.5}}),
                    Through({{435, 312.5}, {540, 312.5}}), Through({{435, 542.5}, {540, 542.5}})));

    // Two columns of two lines are four cells. Three states do not fit them and change nothing;
    // four take the place of the general rules and leave the one under the first cell.
    edit(line)->setCellStates({1, 0, 0});
    EXPECT_THAT(strokes(line), SizeIs(4));
    edit(line)->setCellStates({1, 0, 0, 0});
    EXPECT_THAT(strokes(line), ElementsAre(Through({{40, 312.5}, {355, 312.5}})));

    // These options also drop the columns and rules. The three lines now stand in one block 395
    // wide, with a in the middle one: x is 197.5 - 52.5 = 145 and y is 55 + 285 = 340.
    const DimDisplayOptions centred{.alignment = 1};
    edit(line)->setDisplayOptions(&centred);
    EXPECT_THAT(written(line)[1], Writes("a", 145, 340));
}

TEST_F(DimLine, HeadingGivesEachKindOfPipeAColumn) {
    const auto pipe = [](int size, int type) {
        return DimAttachment{network::run({}, {1000, 0, 0}, network::steelPipe(size).ofType(type)),
                             {}};
    };
    const AcDbObjectId line = add({{duct(200), {}},
                                   pipe(15, SystemType::kHeatingReturn),
                                   pipe(20, SystemType::kHeatingFlow),
                                   pipe(25, SystemType::kHeatingReturn)},
                                  {}, u"A{Hd}a{Ft}1;B{Hd}b{Ft}2;C{Hd}c;D{Hd}d{Ft}4", {});

    // {Hd} ends a heading and {Ft} begins a footer. The two return pipes share a column under the
    // heading and footer of the first, B and 2, so D and 4 are not shown. The duct, attached
    // first, comes last.
    EXPECT_THAT(texts(line), ElementsAre("B", "b", "d", "2", "C", "c", "A", "a", "1"));
    // The tallest column has four lines, so headings stand at 55 + 3 × 285 = 910, also over
    // shorter columns. Columns of one character lie 105 + 80 = 185 apart: 40, 225, 410.
    EXPECT_THAT(written(line), IsSupersetOf({Writes("C", 225, 910), Writes("A", 410, 910)}));
}

TEST_F(DimLine, CountsLikeParts) {
    const AcDbObjectId sloping = network::run({0, 0, 0}, {4000, 0, 4000});
    const std::vector<DimAttachment> terminals{
        {terminal(1, 10), {}}, {terminal(1, 10), {}}, {terminal(1, 10), {}}};
    EXPECT_THAT(texts(add(terminals, {}, u"{NO}{DC}")), ElementsAre("3x125"));
    // Different texts keep equal terminals apart, and a count of one is not written, so {NO}b
    // shows as b.
    EXPECT_THAT(texts(add(terminals, {}, u"a;{NO}b;c")), ElementsAre("a", "b", "c"));

    // The level is that at the run's own point, although it has become the second entry.
    EXPECT_THAT(
        texts(add({terminals[0], terminals[1], {sloping, {3000, 0, 3000}}}, {}, u"{NO}a;;{HC}")),
        ElementsAre("2xa", "3000"));
}

TEST_F(DimLine, LinesWithoutTextHaveNeitherCountNorRule) {
    const network::Route bend =
        network::route({{0, 0, 0}, {3000, 0, 0}, {3000, 3000, 0}}, network::spiro(200));
    const DimAttachment duct200{bend.runs[0], {}};
    const DimAttachment bend200{bend.joints[0], {}};
    const DimAttachment duct250{duct(250), {}};
    const DimAttachment duct315{duct(315), {}};
    const std::vector<DimAttachment> terminals{
        {terminal(1, 10), {}}, {terminal(1, 10), {}}, {terminal(1, 10), {}}};

    struct Case {
        std::vector<DimAttachment> parts;
        ustr text;
        std::vector<std::string> shown;
        std::size_t rules;
    };
    // A shown entry brings two rules, one over and one under it, however many lines it has: 200
    // with Supply air below it has two, not four. {NT} gives nothing for these parts, so its line
    // disappears together with its rules, wherever it stands in the text. The bend counts with the
    // duct of its size, and a count without text behind it is not written.
    const Case cases[] = {
        {{duct200, duct250, duct315}, u"{NO}{DC}", {"200", "250", "315"}, 6},
        {{duct200, bend200, duct250}, u"{NO}{DC}", {"2x200", "250"}, 4},
        {{duct200, duct250}, u"{NO}{SN}", {"2xSupply air"}, 2},
        {{duct200, duct250}, u"{DC}{\\n}{NT}", {"200", "250"}, 4},
        {{duct200, duct250}, u"{NT}{\\n}{DC}", {"200", "250"}, 4},
        {terminals, u"{NO}{DC}{\\n}{NT}", {"3x125"}, 2},
        {{duct200}, u"{NT}{\\n}{DC}{\\n}{NT}{\\n}{SN}", {"200", "Supply air"}, 2},
        {{duct200}, u"{NO}{NT}", {}, 0},
    };
    for (const auto& [parts, text, shown, rules] : cases) {
        const AcDbObjectId line =
            add(parts, {}, text, {.ruleUnder = 1, .ruleOver = 1, .leaderMode = 0});
        EXPECT_EQ(texts(line), shown) << wideToAstr(text);
        EXPECT_THAT(strokes(line), SizeIs(rules)) << wideToAstr(text);
    }
}

TEST_F(DimLine, SumsTheFlowsOfItsDevices) {
    const DimAttachment first{terminal(network::kSupplySystem, 10), {}};
    const DimAttachment second{terminal(network::kSupplySystem, 20), {}};
    const DimAttachment extract{terminal(network::kExtractSystem, 5), {}};
    const auto balance = [](std::vector<DimAttachment> devices, ustr text) {
        return texts(add(std::move(devices), {}, std::move(text))).back();
    };

    // {Q8} is the flow times 3.6, with a minus for extract. The closing line sets supply against
    // extract: 36 + 72 = 108 and 18.
    EXPECT_THAT(texts(add({first, second, extract}, {}, u"{Q8}")),
                ElementsAre("+36", "+72", "-18", "108/18"));
    // The sign before the token puts signs on both sums. A slash after it keeps both sides, with a
    // dash for the side that has no device; without the slash a lone side stands by itself.
    EXPECT_EQ(balance({first, extract}, u"±{Q1}"), "+10/-5");
    EXPECT_EQ(balance({first, second}, u"{Q1}/"), "30/-");
    EXPECT_EQ(balance({extract}, u"{Q1}/"), "-/5");
    EXPECT_EQ(balance({extract}, u"{Q1}"), "5");
}

TEST_F(DimLine, SectionPartAnswersForAPartThatIsGone) {
    const AcDbObjectId source = terminal(network::kSupplySystem, 10);
    SectionPartSource origin;
    origin.id = source;
    const AcDbObjectId cut = appendNew<ZIRNSectionPart>(GeometryModel(), origin, SectionPartCut());
    const AcDbObjectId line = add({{cut, {}}}, {}, u"{DC} {Q8}");
    // Erased after the line has been attached to the cut, so the texts below are asked for when
    // the source is already gone.
    openForWrite(source)->erase();

    EXPECT_THAT(texts(line), ElementsAre("125 +36", "36"));
}

TEST_F(DimLine, SectionPartSaysWhatItsSourceSays) {
    const AcDbObjectId device = network::modelledTerminal({2000, 0, 2500}, 600);
    network::linkToDevice(device, network::run({0, 0, 2500}, {1500, 0, 2500}, network::spiro(125)));
    const AcDbObjectId radiator = network::radiator({0, 3000, 500});
    openForWrite<ZIRNPathwayDevice>(radiator)->setProductId(u"RV1");
    openForWrite<ZIRNPathwayDevice>(radiator)->setProductLookupCode("RVK-15");
    const AcDbObjectId sprinkler = terminal(1, 10);
    openForWrite<ZIRNPathwayDevice>(sprinkler)->setPartType(PartType::kSprinkler);
    openForWrite<ZIRNPathwayDevice>(sprinkler)->writableVariables().set(Var::kSprinklerText, u"S1");
    const AcDbObjectId insulated =
        network::run({0, 6000, 0}, {3000, 6000, 0}, network::spiro(250).insulated());
    // Read from the part, as the number is given at run time and cannot be written into the table.
    const std::uint32_t counter = openForRead<ZIRNPart>(insulated)->guidCounter();

    // The device is 600 high about 2500, hence 2800 and 2200. A token without a value leaves the
    // text around it standing, as in the dash. For the radiator the number at the end of its
    // lookup code is shown.
    const std::tuple<AcDbObjectId, ustr, std::string> cases[] = {
        {device, u"{HT} {HB}", "2800 2200"},
        {device, u"-{OE}", "-"},
        {radiator, u"{RV}", "15"},
        {sprinkler, u"{St}", "S1"},
        {insulated, u"{IM} {NX}", "Mineral wool 50 " + std::to_string(counter)},
    };
    for (const auto& [source, text, said] : cases) {
        SectionPartSource origin;
        origin.id = source;
        // The cut gets no geometry of its own, so what it says has to come from its source. The
        // same text is asked of the source first, which separates a wrong value from one lost on
        // the way to the cut.
        const AcDbObjectId cut =
            appendNew<ZIRNSectionPart>(GeometryModel(), origin, SectionPartCut());
        EXPECT_THAT(texts(add({{source, {}}}, {}, text)), ElementsAre(said));
        EXPECT_THAT(texts(add({{cut, {}}}, {}, text)), ElementsAre(said));
    }
}

TEST_F(DimLine, VoidAnswersForItself) {
    run("ZIRNADDVOID Round 0,0,1000 0,0,1 300 200 6");
    const AcDbObjectId opening = modelSpaceEntities().last();
    // The opening starts at 1000 and goes up 300, so its top is at 1300, its middle at 1150 and
    // its bottom at 1000.
    const AcDbObjectId line = add({{opening, {}}}, {}, u"{DD} {HT} {HC} {HB} {V0}");

    EXPECT_THAT(texts(line), ElementsAre("Ø200 1300 1150 1000 V+P"));
    EXPECT_EQ(edit(line)->voidProvisionOwnerText(), u"V+P");
    EXPECT_THAT(texts(add({{opening, {}}}, {}, u"{QV}")), ElementsAre("???"));
}

TEST_F(DimLine, DrawsTheSignsThatFontsLack) {
    // The literal is split because a hexadecimal escape takes in as many hex digits as follow, and
    // b is one of them.
    const AcDbObjectId line = label({},
                                    u"a\x98"
                                    "b\x89",
                                    {});

    // Each sign leaves a blank in the text and is drawn as strokes over it. Second and fourth
    // characters begin at 40 + 105 = 145 and 40 + 3 × 105 = 355, and the strokes checked below
    // start from there.
    EXPECT_THAT(texts(line), ElementsAre("a b "));
    ASSERT_THAT(strokes(line), SizeIs(6));
    EXPECT_THAT(strokes(line)[1], Through({{145, 65}, {215.27, 181}}));
    EXPECT_THAT(strokes(line)[2], Through({{363.88, 55}, {408.31, 159}}));
}

TEST_F(DimLine, MeasureValuesStandForTheirTokens) {
    const AcDbObjectId line = label({}, u"{M2}-{M4}-{M2}");
    // The offset 1 belongs to {M2}, as the first value is at 0. The value contains its own token,
    // which is dropped and not filled in again, so it cannot go round in circles.
    edit(line)->setStringVariable(Var::kFirstMeasureValue.plus(1), u"12{M2}");

    // Bit n - 1 stands for {Mn}: bits 1 and 3 make 0x0A, and the second {M2} adds nothing.
    EXPECT_EQ(edit(line)->measureTokenMask(), 0x0AU);
    EXPECT_THAT(texts(line), ElementsAre("12--12"));
}

TEST_F(DimLine, ViewportOptionsChooseThePlaneAndTheViews) {
    const AcDbObjectId line = label({1500, 500, 0}, u"a");
    // Axes unlike those of the world and the views, so that the direction of the text tells which
    // of them it was drawn by.
    edit(line)->setAxes({0, 0, -1}, AcGeVector3d::kYAxis, -AcGeVector3d::kXAxis);
    edit(line)->setXDirection(-AcGeVector3d::kXAxis);
    GraphicsView fromRight;
    fromRight.direction = AcGeVector3d::kXAxis;
    const auto setOptions = [](int views, int orientation, int standardViews = 0) {
        ViewportOptions options;
        getCurrentViewportOptions(options, true);
        options.followMain = 0;
        options.textViews = views;
        options.textOrientation = orientation;
        options.textViewMask = standardViews;
        // A failed ASSERT leaves this lambda and not the test, whose expectations then still run,
        // with the former options.
        ASSERT_TRUE(setCurrentViewportOptions(options));
    };
    run("REGEN");

    setOptions(0, 0);
    EXPECT_THAT(written(line).at(0).direction, IsAt(1, 0, 0));
    EXPECT_THAT(written(line, fromRight).at(0).normal, IsAt(1, 0, 0));
    setOptions(0, 1);
    EXPECT_THAT(written(line).at(0).direction, IsAt(0, 1, 0));
    // With views set to 2 the text keeps the line's own X direction, which was set to -X above.
    setOptions(2, 0);
    EXPECT_THAT(written(line).at(0).direction, IsAt(-1, 0, 0));

    setOptions(1, 1);
    EXPECT_THAT(written(line), SizeIs(1));
    EXPECT_THAT(recordEntity(line, fromRight), IsEmpty());
    EXPECT_TRUE(openForRead<ZIRNDimLine>(line)->isShownInCurrentView());
    run("VIEW Right");
    EXPECT_FALSE(openForRead<ZIRNDimLine>(line)->isShownInCurrentView());
    // The mask admits the view from the right, from which the line was hidden a moment ago.
    setOptions(1, 1, 1);
    EXPECT_THAT(written(line, fromRight), SizeIs(1));

    // Takes the mask away again, so that the project's preference alone can bring the text back in
    // this view.
    setOptions(1, 1);
    ZIRNProject::ofDatabase()->setPreferences({.viewAlignedTexts = true});
    EXPECT_THAT(written(line, fromRight).at(0).normal, IsAt(1, 0, 0));
    EXPECT_TRUE(openForRead<ZIRNDimLine>(line)->isShownInCurrentView());
}

TEST_F(DimLine, StretchPointsAreAttachPointsVerticesAndPosition) {
    // Lives on the stack and is in no drawing; moving and reading its points needs no database.
    ZIRNDimLine line;
    line.setAttachPoints({{1, 0, 0}, {2, 0, 0}});
    line.setVertices({{3, 0, 0}});
    line.moveStretchPointsAt({1}, {0, 1, 0});
    line.moveStretchPointsAt({2}, {0, 2, 0});
    line.moveStretchPointsAt({3}, {0, 3, 0});
    // Grips do not count the attach points: grip 0 is the vertex, which is stretch point 2. So
    // that point shows both its own move of 2 in Y and this 9 in Z.
    line.moveGripPointsAt(AcDbIntArray{0}, {0, 0, 9});

    AcGePoint3dArray points;
    line.getStretchPoints(points);
    EXPECT_THAT(points, ElementsAre(IsAt(1, 0, 0), IsAt(2, 1, 0), IsAt(3, 2, 9), IsAt(0, 3, 0)));
}

TEST_F(DimLine, ScaleLeavesItAloneAndRotateKeepsItsTextLevel) {
    const AcDbObjectId line = label({1500, 500, 0}, u"a");

    run("SCALE Last \"\" 0,0 2");
    EXPECT_THAT(openForRead<ZIRNDimLine>(line)->position(), IsAt(1500, 500, 0));
    run("ROTATE Last \"\" 0,0 90");
    // A quarter turn takes (1500, 500) to (-500, 1500). The position follows, while the text stays
    // along X.
    EXPECT_THAT(openForRead<ZIRNDimLine>(line)->position(), IsAt(-500, 1500, 0));
    EXPECT_THAT(written(line).at(0).direction, IsAt(1, 0, 0));
}

TEST_F(DimLine, ExplodesOnlyForTheProduct) {
    const AcDbObjectId line = label({1500, 500, 0}, u"{DC}");
    run("EXPLODE Last \"\"");
    // Without the product's flag the command leaves the line alone. The rest of the case needs it
    // to be there still, hence the ASSERT.
    ASSERT_EQ(modelSpaceEntities().last(), line);

    setExplodeCommandRunning(true);
    run("EXPLODE Last \"\"");
    // The flag outlasts the command and would let later ones explode lines too, so it is taken
    // back at once.
    setExplodeCommandRunning(false);
    EXPECT_FALSE(modelSpaceEntities().contains(line));
    EXPECT_THAT(textsOf(recordView(drawing())), Contains("200"));

    run("U");
    EXPECT_EQ(modelSpaceEntities().last(), line);
}

TEST_F(DimLine, TextSettingsChangeOnePartOfSeveralOrAllOfOne) {
    vyldimformattype settings;
    settings.text = u"X";
    settings.textHeight = 350;
    settings.textColour = 3;
    const AcDbObjectId several = add(threeDucts(), {}, u"A;B;C");
    const AcDbObjectId single = label({}, u"A");

    // Parts are numbered from 0, so 1 is the text B and 3 lies past the end. With several parts
    // the text alone is taken over and the common height stays at 175.
    EXPECT_TRUE(edit(several)->applyTextSettings(&settings, 1));
    EXPECT_FALSE(edit(several)->applyTextSettings(&settings, 3));
    EXPECT_THAT(texts(several), ElementsAre("A", "X", "C"));
    EXPECT_EQ(edit(several)->textHeight(), 175);

    // The answer is the number of parts changed: none here, as the letter does not match, and one
    // for the label on a supply air duct, which takes height and colour too.
    EXPECT_EQ(edit(several)->applyTextSettingsToMatching(1, 'D', &settings), 0);
    EXPECT_EQ(edit(single)->applyTextSettingsToMatching(
                  0, partClassLetter(PartType::kSegment, SystemType::kSupplyAir), &settings),
              1);
    EXPECT_EQ(written(single).at(0).textHeight, 350);
    EXPECT_EQ(written(single).at(0).traits.color, 3);
}

TEST_F(DimLine, RefreshPutsItBackOnItsPartAndItsLayer) {
    // Its centre line is a quarter circle of radius 250 about (1750, 250).
    const AcDbObjectId bend = network::route({{0, 0, 0}, {2000, 0, 0}, {2000, 2000, 0}}).joints[0];
    // The point lies (300, -400) from the centre, a distance of 500. Drawn in to the radius of 250
    // that becomes (150, -200), which is (1900, 50) in the drawing.
    const AcDbObjectId line = add({{bend, {2050, -150, 0}}}, {}, u"a");
    const std::string formatLayer = openForRead(line)->layer();
    edit(line)->setLayer("0");

    // Without the second argument the attach point alone is put right, and a layer chosen by hand
    // is kept.
    refreshReferencingDimLines(bend, false);
    EXPECT_THAT(edit(line)->getAttachPoint(bend), IsAt(1900, 50, 0));
    EXPECT_EQ(openForRead(line)->layer(), "0");
    refreshReferencingDimLines(bend, true);
    EXPECT_EQ(openForRead(line)->layer(), formatLayer);
}

TEST_F(DimLine, WithoutAFormatItStaysOffTheGarbageLayer) {
    const AcDbObjectId line = appendNew<ZIRNDimLine>();
    // Make also makes the layer current, so a line that fell back on the current layer would end
    // up on it.
    run("LAYER Make ZIRN_GARBAGE \"\"");

    EXPECT_FALSE(edit(line)->applyDimensionFormat());
    EXPECT_EQ(openForRead(line)->layer(), "0");
}

TEST_F(DimLine, PropertyLineIsFramedAndTemporary) {
    const AcDbObjectId line = appendNew<ZIRNPropertyLine>(
        u"12 l/s", AcGePoint3d(1000, 0, 0), AcGePoint3d(1500, 500, 0), duct(200), 0.05);

    EXPECT_TRUE(edit(line)->applyDimensionFormat());
    EXPECT_EQ(openForRead(line)->layer(), "ZIRN_GARBAGE");
    EXPECT_THAT(written(line), ElementsAre(Writes("12 l/s", 1540, 555)));
    // Six characters and the margins make 6 × 105 + 80 = 710, so the frame reaches from 1500 to
    // 2210 and is one line, 285, high.
    EXPECT_THAT(strokes(line).back(),
                Through({{1500, 500}, {1500, 785}, {2210, 785}, {2210, 500}, {1500, 500}}));

    edit(line)->setLayer("0");
    // The layer is locked while the line is on another one. Applying the format then reports
    // failure, yet the line must still have been moved to the temporary layer.
    run("LAYER LOck ZIRN_GARBAGE \"\"");
    EXPECT_FALSE(edit(line)->applyDimensionFormat());
    EXPECT_EQ(openForRead(line)->layer(), "ZIRN_GARBAGE");
}

TEST_F(DimLine, TickOnABendLiesDiagonalToItsChord) {
    const AcDbObjectId bend = network::route({{-2000, 0, 0}, {0, 0, 0}, {0, 2000, 0}}).joints[0];
    const AcDbObjectId line = add({{bend, {}}}, {900, -100, 0}, u"{DC}");

    // The chord of this bend runs at 45 degrees. Another 45 make the tick upright, 25 to both
    // sides of the attach point.
    EXPECT_THAT(strokes(line), Contains(DrawsLine(AcGePoint3d(0, -25, 0), AcGePoint3d(0, 25, 0))));
}

TEST_F(DimLine, PlainTextIsNeitherFilledInNorDivided) {
    const std::vector<DimAttachment> ducts = threeDucts();
    const AcDbObjectId line = add(ducts, {1000, 1800, 0}, u"{DC};a\nb");
    // From here the semicolon is an ordinary character, so removing a duct takes no part of the
    // text away. The line break still divides it into two lines.
    edit(line)->toggleFlags(DimLineFlag::kPlainText);
    edit(line)->removeAttached(ducts[0].object);

    EXPECT_THAT(texts(line), ElementsAre("{DC};a", "b"));
}

}  // namespace
