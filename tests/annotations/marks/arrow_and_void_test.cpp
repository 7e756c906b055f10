/*
 * Draws flow arrows and void provisions and compares their primitives, fields and levels with
 * numbers worked out by hand. Most entities are added by a command line, some are then edited
 * through a write pointer, and the polylines they draw are read back. The arrow's shape function
 * and the hatch builder are also called directly, without a drawing. EXPLODE depends on a flag
 * that is set just before it and cleared just after.
 */
#include <limits>

#include "annotations/flow_arrow_shape.h"
#include "annotations/void_provision/hatched_rectangle.h"
#include "drawing/drawing_state.h"
#include "drawing/text/text_conversion.h"
#include "parts/connection_info.h"
#include "tests/annotations/marks/marks_fixture.h"

namespace {

using namespace testing;
using FlowArrow = MarksFixture;
using VoidProvision = MarksFixture;

// The words after the command are position, direction, style and arrow count. The head reaches 99
// back from the tip at 400 and 75 to either side, which puts its barbs at x 301.
TEST_F(FlowArrow, ClassicStyleDrawsShaftHeadAndMark) {
    const AcDbObjectId arrow = added("ZIRNADDARROW 0,0,0 1,0,0 0 1");

    EXPECT_THAT(linesDrawnBy(arrow),
                ElementsAre(Through({{0, 0, 0}, {400, 0, 0}}),
                            Through({{301, 75, 0}, {400, 0, 0}, {301, -75, 0}}),
                            Through({{100, 0, 0}, {126, 75, 0}, {176, -75, 0}, {200, 0, 0}})));
    EXPECT_NE(openForRead(arrow)->layer(), "ZIRN_GARBAGE");
}

// The direction has length 2, yet the shaft stays 400 long. The offset of 50 shifts each start
// along its own direction: the first arrow runs from y 50 to 450, the second, a quarter turn to
// the left, from x 950 to 550.
TEST_F(FlowArrow, FurtherArrowsTurnByQuartersFromTheirOffset) {
    const AcDbObjectId arrow = added("ZIRNADDARROW 1000,0,0 0,2,0 4 2");
    openForWrite<ZIRNFlowArrow>(arrow)->setOffset(50);

    EXPECT_THAT(linesDrawnBy(arrow),
                ElementsAre(Line({1000, 50, 0}, {1000, 450, 0}),
                            Through({{925, 351, 0}, {1000, 450, 0}, {1075, 351, 0}}),
                            Line({950, 0, 0}, {550, 0, 0}),
                            Through({{649, -75, 0}, {550, 0, 0}, {649, 75, 0}})));
}

// At 45 degrees the shaft covers 400/√2 = 282.84 in x and in z. The barbs lie 99/√2 = 70 back in
// each, and 75/√2 = 53.03 to both sides.
TEST_F(FlowArrow, SlopingArrowHasAnEvenHead) {
    EXPECT_THAT(
        linesDrawnBy(added("ZIRNADDARROW 0,0,0 1,0,1 4 1")),
        ElementsAre(
            Through({{0, 0, 0}, {282.84, 0, 282.84}}),
            Through({{212.84, 53.03, 212.84}, {282.84, 0, 282.84}, {212.84, -53.03, 212.84}})));
}

TEST_F(FlowArrow, HeadFacesWhoeverDrawsIt) {
    // The UCS has its Y axis along world Z, so its viewer looks at the XZ plane from negative Y.
    // The head of a rising arrow must therefore spread in x.
    run("UCS 3point 0,0,0 1,0,0 0,0,1");
    const AcDbObjectId arrow = appendNew<ZIRNFlowArrow>();
    const auto drawnAlong = [&](const AcGeVector3d& direction) {
        const AcDbObjectPointer<ZIRNFlowArrow> edited = openForWrite<ZIRNFlowArrow>(arrow);
        edited->setStyle(4);
        edited->setArrowCount(1);
        edited->setPosition({2000, 0, 500});
        edited->setVector(direction);
        return linesDrawnBy(arrow);
    };

    EXPECT_THAT(drawnAlong(AcGeVector3d::kZAxis),
                Contains(Through({{1925, 0, 801}, {2000, 0, 900}, {2075, 0, 801}})));
    // Towards the viewer there is no side to prefer.
    EXPECT_THAT(drawnAlong(-AcGeVector3d::kYAxis),
                Contains(Through({{1925, -301, 500}, {2000, -400, 500}, {2075, -301, 500}})));
}

TEST(FlowArrowShape, FollowsTheStyleWord) {
    using namespace ArrowStyle;
    const auto shape = [](int style, double length = 0) {
        std::string text;
        for (const ArrowStroke& stroke : flowArrowShape(static_cast<std::int16_t>(style), length)) {
            for (const AcGePoint2d& point : stroke.points) {
                // Adding 0.0 turns a negative zero, which would print as "-0", into a plain one.
                text += formatText("%g,%g ", point.x, point.y + 0.0);
            }
            text += stroke.filled ? "filled; " : "; ";
        }
        return text;
    };
    // A head at the start has its barbs at 101 or, when long, at 201. At the end they lie 99 or
    // 199 short of the tip, as in 630 - 99 = 531 and 700 - 199 = 501.
    EXPECT_EQ(shape(1), "0,0 400,0 ; 101,75 0,0 101,-75 filled; 200,0 226,-75 276,75 300,0 ; ");
    EXPECT_EQ(shape(2), "0,0 700,0 ; 501,50 700,0 501,-50 filled; ");
    EXPECT_EQ(shape(3),
              "0,0 700,0 ; 201,50 0,0 201,-50 filled; 660,0 634.25,97 582.75,-97 557,0 ; ");
    EXPECT_EQ(shape(6) + shape(7) + shape(-8), "");
    EXPECT_EQ(shape(kShortShaft | kMiddleMark),
              "100,0 400,0 ; 101,75 0,0 101,-75 101,75 ; 200,0 225,-75 275,75 300,0 ; ");
    // The closed head wins over the open one when both bits are set, and repeats its first point.
    EXPECT_EQ(shape(kLongShaft | kOpenHead | kClosedHead | kTailMark | kHeadAtEnd),
              "0,0 500,0 ; 501,50 700,0 501,-50 501,50 ; 40,0 65.75,-97 117.25,97 143,0 ; ");
    EXPECT_EQ(shape(kMediumShaft | kHeadAtEnd), "0,0 630,0 ; 531,75 630,0 531,-75 531,75 ; ");
    // A shaft of 299 loses the tail mark asked for. With length 0, below, the shaft and the middle
    // mark go too, and the head remains.
    EXPECT_EQ(shape(kVariableShaft | kOpenHead | kTailMark | kHeadAtEnd, 299),
              "0,0 299,0 ; 200,75 299,0 200,-75 ; ");
    EXPECT_EQ(shape(kVariableShaft | kFilledHead | kMiddleMark), "101,75 0,0 101,-75 filled; ");
}

TEST_F(FlowArrow, ExplodesOnlyWithinTheProductsCommands) {
    const AcDbObjectId arrow = added("ZIRNADDARROW 0,0,0 1,0,0 0 1");
    const AcDbObjectId layer = makeLayer("ARROWS");
    // The layer is given to the arrow alone, so pieces found on it must have taken it from the
    // arrow.
    openForWrite(arrow)->setLayer(layer);
    const AcDbObjectIdArray before = modelSpaceEntities();

    run("EXPLODE" + selecting(arrow));
    EXPECT_EQ(modelSpaceEntities(), before);

    setExplodeCommandRunning(true);
    run("EXPLODE" + selecting(arrow));
    setExplodeCommandRunning(false);
    int lines = 0;
    for (const AcDbObjectId id : modelSpaceEntities()) {
        if (!before.contains(id)) {
            EXPECT_STREQ(std::string(openForRead(id)->isA()->name()).c_str(), "AcDbLine");
            EXPECT_EQ(openForRead(id)->layerId(), layer);
            ++lines;
        }
    }
    // One line for the shaft, two for the open head and three for the mark.
    EXPECT_EQ(lines, 6);
    EXPECT_THAT(modelSpaceEntities(), Not(Contains(arrow)));

    run("U");
    EXPECT_EQ(modelSpaceEntities(), before);
}

TEST_F(FlowArrow, WrongAnswerIsNamedAndAddsNothing) {
    const AcDbObjectIdArray before = modelSpaceEntities();
    EXPECT_THAT(runFailing("ZIRNADDARROW 0,0,0 0,0,0"), HasSubstr("no length"));
    EXPECT_THAT(runFailing("ZIRNADDVOID ROund 0,0,0 0,0,1 300 200 32"), HasSubstr("0 to 31"));
    EXPECT_EQ(modelSpaceEntities(), before);
}

// Puts a space after each value. A code that the void does not know gives "?", while a known one
// without a value gives just its space, so the two stay distinct.
std::string fieldsOf(AcDbObjectId id, std::initializer_list<const char*> codes) {
    std::string all;
    for (const char* code : codes) {
        ustr text;
        const bool known =
            openForRead<ZIRNVoidProvision>(id)->formatField(propertyCode(code[0], code[1]), text);
        all += (known ? wideToAstr(text) : astr("?")) + " ";
    }
    return all;
}

TEST_F(VoidProvision, UprightRoundOneHasLevelsOwnerAndCross) {
    const AcDbObjectId id = added("ZIRNADDVOID ROund 0,0,1000 0,0,1 300 200 6");

    // The position is the bottom of an upright void: 1000 + 300 = 1300 is its top and 1150 its
    // middle.
    EXPECT_EQ(
        fieldsOf(id, {"DD", "HT", "HC", "HB", "V0", "H1", "H2", "H3", "L1", "h$", "w$", "Q8"}),
        "Ø200 1300 1150 1000 V+P 1.30 1.15 1.00 300 200 200 ? ");
    EXPECT_THAT(linesDrawnBy(id),
                ElementsAre(Through({{70.71, 70.71, 1301}, {-70.71, -70.71, 1301}}),
                            Through({{-70.71, 70.71, 1301}, {70.71, -70.71, 1301}})));

    const ConnectionInfoEx info(id, 0, nullptr);
    EXPECT_EQ(info.partType(), '?');
    EXPECT_THAT(info.position(), IsAt(0, 0, 1150));
    EXPECT_EQ(info.ductSize(), (SizeTriple{0, 200, 200}));
}

TEST_F(VoidProvision, LeaningRoundOneShowsItsSides) {
    const AcDbObjectId id = added("ZIRNADDVOID ROund 0,0,1000 4,0,3 500 200 6");

    // The direction (4,0,3) has length 5, so 500 along it makes 400 in x and 300 in z.
    EXPECT_THAT(linesDrawnBy(id), Contains(Through({{0, 100, 1000}, {400, 100, 1300}})));
    EXPECT_THAT(linesDrawnBy(id), Contains(Through({{0, -100, 1000}, {400, -100, 1300}})));
}

TEST_F(VoidProvision, LevelRectangularOneIsHatchedOnTop) {
    const AcDbObjectId id = added("ZIRNADDVOID REctangular 0,0,1000 1,0,0 300 400 200 0");

    EXPECT_EQ(fieldsOf(id, {"DC", "HT", "HB"}), "400x200 1100 900 ");
    const DrawList hatch = linesDrawnBy(id);
    // The first line cuts 70.71 off both edges at a corner. Nine such steps make 636.4 of the 300
    // + 400 = 700 available; a tenth would need 707.1.
    ASSERT_THAT(hatch, SizeIs(9));
    EXPECT_THAT(hatch.front(), Through({{0, 129.29, 1100}, {70.71, 200, 1100}}));

    const auto provision = openForWrite<ZIRNVoidProvision>(id);
    // The point has z 0 and the void lies around 1000: what counts is the distance seen along the
    // given direction.
    EXPECT_TRUE(provision->crossesLine({290, 190, 0}, 0, AcGeVector3d::kZAxis));
    EXPECT_FALSE(provision->crossesLine({-20, 0, 0}, 10, AcGeVector3d::kZAxis));

    // The quarter turn about its own axis stands the width of 400 upright, hence levels of 1000 ±
    // 200.
    provision->transformBy(
        AcGeMatrix3d::rotation(AcGe::kHalfPi, AcGeVector3d::kXAxis, {0, 0, 1000}));
    VoidProvisionData data;
    provision->getProvisionData(data);
    EXPECT_NEAR(data.topLevel, 1200, 1e-6);
    EXPECT_NEAR(data.bottomLevel, 800, 1e-6);
    EXPECT_NEAR(only(PrimitiveKind::kPolyline, recordEntity(*provision)).back().points[0].z, 1200,
                1e-6);
}

TEST_F(VoidProvision, WithoutShapeDrawsAMarkerAndHasNoSize) {
    const AcDbObjectId id = appendNew<ZIRNVoidProvision>();
    EXPECT_THAT(linesDrawnBy(id), ElementsAre(Line({0, 0, 0}, {1, 0, 0})));
    EXPECT_EQ(fieldsOf(id, {"DD", "HT", "L1"}), "  0 ");
}

TEST(HatchedRectangle, AbsurdSizesGetNoHatch) {
    // NaN compares false with every number, so a plain "greater than the limit" would let it
    // through.
    for (const double length : {6e6, std::numeric_limits<double>::infinity(), std::nan("")}) {
        GeometryModel model;
        HatchedRectangle({}, AcGeVector3d::kXAxis, AcGeVector3d::kZAxis, length, 100).build(model);
        EXPECT_TRUE(model.empty());
    }
}

}  // namespace
