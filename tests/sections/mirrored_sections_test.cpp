// Sections that were mirrored or turned, alone or with their plans.

#include "drawing/coordinates/geometry.h"
#include "drawing/text/messages.h"
#include "platform/host/commands/user_plane.h"
#include "tests/sections/section_fixture.h"
#include "tests/support/product/requests.h"

using testing::ElementsAre;

namespace {

// Each test draws ducts, a mark and its section, edits some or all of them, updates the section
// and compares the result with known coordinates or with a section newly made from the same mark.
// draw() sets the scene from a MarkCase, edit() makes its commands one undo step, and update()
// adds another. Tests that loop over edits undo just the steps they made, so that each edit starts
// from the same drawing.
struct MarkCase {
    std::string name;
    std::string fields;
    std::string picks;
    /// The UCS in which the section is made.
    std::string ucs = "World";
};

constexpr char kFields[] = "label = A, textHeight = 200, lowerLevel = 0, depth = 1000";
constexpr char kPolygonFields[] = "label = A, textHeight = 200, lowerLevel = 0, isPolygon = 1";
constexpr char kPicks[] = "0,0 5000,0 \"\" 5000,1000";
constexpr char kCorners[] = "0,0 5000,0 5000,1000 0,1000 \"\"";
// The X axis points along world +Y and the Y axis along world -X.
constexpr char kQuarterTurn[] = "3point 0,0 0,1 -1,0";

DrawList moved(DrawList picture, const AcGeMatrix3d& matrix) {
    for (DrawnPrimitive& primitive : picture) {
        transformPoints(primitive.points, matrix);
        primitive.direction.transformBy(matrix);
    }
    return picture;
}

/// With the same primitives in the same places.
MATCHER_P(LooksLike, expected, "") {
    const auto isNear = [](const AcGePoint3d& a, const AcGePoint3d& b) {
        return a.distanceTo(b) < kPictureTolerance;
    };
    const auto isLike = [&](const DrawnPrimitive& one, const DrawnPrimitive& other) {
        return one.kind == other.kind && one.text == other.text &&
               one.direction.isEqualTo(other.direction, AcGeTol(1e-6)) &&
               std::ranges::equal(one.points, other.points, isNear);
    };
    // Primitives are compared in pairs, so their order counts too. The search stops at the end of
    // the shorter list; a match needs both ends reached.
    const auto [one, other] = std::ranges::mismatch(arg, expected, isLike);
    if (one != arg.end() && other != expected.end()) {
        *result_listener << "with " << *one << " in place of " << *other;
    }
    return one == arg.end() && other == expected.end();
}

/// A duct from (500, 500) to (1500, 500) at 1000, and its section at (0, -5000).
class MirroredSections : public SectionFixture {
protected:
    static void draw(const MarkCase& mark) {
        // Tests call this repeatedly, so it starts from an empty drawing. The duct and the mark
        // come before the change of UCS: mark.picks are world points.
        run("UCS World ERASE ALL \"\"");
        network::run({500, 500, 1000}, {1500, 500, 1000});
        addMark(mark.fields, mark.picks);
        run("UCS " + mark.ucs);
        ASSERT_EQ(addSection(onMark(), typed({0, -5000, 0})), 1);
    }

    static std::string typed(const AcGePoint3d& point) {
        // Picks are read in the current UCS. Under kQuarterTurn the world point (0, -5000) is
        // typed as -5000,0.
        const AcGePoint3d inUcs = userPlane().inverse() * point;
        return formatText("%.9f,%.9f", inUcs.x, inUcs.y);
    }
    static std::string onMark() {
        // The middle of the first segment lies on a stepped line too; the middle between its ends,
        // (2500, 150) in the stepped case, does not.
        const AcGePoint3dArray line = openForRead<ZIRNSectionMark>(mark())->getSectionLinePoints();
        return typed(midpoint(line[0], line[1]));
    }

    static DrawList wholePicture(AcDbObjectId frame) { return pictureOf(withParts(frame)); }

    /// Commands that are one step of U. A star stands for a selection of the section alone.
    static void edit(std::string commands) {
        // Handles exist only once draw() has run, so the tables hold a star. Just the first one is
        // replaced, by the parts, the frame and the Enter that ends the selection.
        if (const std::size_t star = commands.find('*'); star != std::string::npos) {
            commands.replace(star, 1, wholeSection(section()));
        }
        run("UNDO BEgin " + commands + "\nUNDO End");
    }

    /// The section may have been moved and turned, but not mirrored.
    static void expectLikeANewOne() {
        const AcDbObjectId frame = section();
        ASSERT_EQ(addSection(onMark(), "0,0"), 1);
        const AcDbObjectId newFrame = all<ZIRNSection>().back();
        // Takes back the new section's placement and applies the old one's, so it doesn't matter
        // that they lie in different places. A mirrored placement would make the determinant
        // negative.
        const AcGeMatrix3d toPlace =
            openForRead<ZIRNSection>(frame)->placementMatrix() *
            openForRead<ZIRNSection>(newFrame)->placementMatrix().inverse();
        EXPECT_GT(toPlace.det(), 0);
        EXPECT_THAT(wholePicture(frame), LooksLike(moved(wholePicture(newFrame), toPlace)));
        // Removes the new section, so callers needn't count it among their undo steps.
        run("U");
    }
};

TEST_F(MirroredSections, ShowTheMirroredPlanInTheirPlace) {
    struct Span {
        double x1, y1, x2, y2;
    };
    const struct {
        std::string edit;
        // The duct is 250 high about level 1000, so it spans (500, -4125) to (1500, -3875) before
        // the edit. Mirrored about the X axis, the section looks the other way: 500 to 1500 on a
        // line of 5000 becomes 3500 to 4500.
        Span ofLine;
        // A plan shows y instead of the level: -5000 + 500 puts the centre at -4500. Mirroring the
        // section alone moves its frame from 0..5000 to -5000..0 but keeps the content unmirrored,
        // hence -4500 to -3500.
        Span ofPolygon;
        AcGeVector3d title = AcGeVector3d::kXAxis;
    } cases[] = {
        {"GRIP_MIRROR ALL \"\" 0,0 0,900",
         {-1500, -4125, -500, -3875},
         {-1500, -4625, -500, -4375}},
        {"GRIP_MIRROR ALL \"\" 0,0 900,0", {3500, 2875, 4500, 3125}, {500, 4375, 1500, 4625}},
        {"GRIP_MIRROR* 0,0 0,900", {-4500, -4125, -3500, -3875}, {-4500, -4625, -3500, -4375}},
        {"ROTATE ALL \"\" 0,0 90",
         {3875, 500, 4125, 1500},
         {4375, 500, 4625, 1500},
         AcGeVector3d::kYAxis},
        {"SCALE* 0,-5000 2 GRIP_MIRROR ALL \"\" 0,0 0,900",
         {-3000, -3250, -1000, -2750},
         {-3000, -4250, -1000, -3750}},
    };
    for (const bool isPolygon : {false, true}) {
        draw(isPolygon ? MarkCase{"polygon", kPolygonFields, kCorners}
                       : MarkCase{"line", kFields, kPicks});
        const auto before = filed();
        for (const auto& [commands, ofLine, ofPolygon, title] : cases) {
            SCOPED_TRACE((isPolygon ? "polygon: " : "line: ") + commands);
            edit(commands);
            update();

            const Span& span = isPolygon ? ofPolygon : ofLine;
            EXPECT_THAT(picture(), Spans(span.x1, span.y1, span.x2, span.y2));
            EXPECT_EQ(only(PrimitiveKind::kText, recordEntity(section())).at(0).direction, title);

            // One U for the update and one for the edit; every entity must then file the same
            // bytes again.
            run("U U");
            EXPECT_EQ(filed(), before);
        }
    }
}

TEST_F(MirroredSections, BecomeWhatNewOnesOfTheirMarksWouldBe) {
    const MarkCase marks[] = {
        {"line", kFields, kPicks},
        {"polygon", kPolygonFields, kCorners},
        {"stepped line", kFields, "0,0 2000,0 2000,300 5000,300 \"\" 5000,1000"},
        {"aslant", kFields, "0,0 4000,800 \"\" 3800,1800"},
        {"looking back", kFields, "0,1000 5000,1000 \"\" 5000,0"},
        {"with a reference point",
         std::string(kFields) + ", hasReference = 1, referenceLevel = 500",
         std::string(kPicks) + " 700,100"},
        {"line in a turned UCS", kFields, kPicks, kQuarterTurn},
        {"polygon in a turned UCS", kPolygonFields, kCorners, kQuarterTurn},
    };
    for (const MarkCase& mark : marks) {
        draw(mark);
        for (const std::string commands :
             {"GRIP_MIRROR ALL \"\" 0,0 0,900", "GRIP_MIRROR ALL \"\" 0,0 900,0",
              "GRIP_MIRROR ALL \"\" 0,0 900,300",
              "GRIP_MIRROR ALL \"\" 0,0 900,0 ROTATE ALL \"\" 0,0 90", "GRIP_MIRROR* 0,0 0,900",
              "GRIP_MIRROR* 0,0 900,0"}) {
            SCOPED_TRACE(mark.name + ": " + commands);
            edit(commands);
            // Even with this entry at 0 the section must match one made afresh from the mark.
            update("updateFromMark = 0");
            expectLikeANewOne();

            const DrawList once = wholePicture(section());
            const std::string filedOnce = filedFields(*openForRead(section()));
            update();
            EXPECT_THAT(wholePicture(section()), LooksLike(once));
            EXPECT_EQ(filedFields(*openForRead(section())), filedOnce);
            // The edit and the two updates; the section made for comparison is already undone.
            run("UNDO 3");
        }
    }
}

TEST_F(MirroredSections, CentreTheirNewTitles) {
    draw({"line", kFields, kPicks});
    edit("GRIP_MIRROR ALL \"\" 0,0 0,900\nZIRNEDITMARK" + selection(mark()) +
         dialog("label = North"));

    update();

    expectLikeANewOne();
}

/// After the edit a piece of the main lies where the other one was.
TEST_F(MirroredSections, KeepTheirLabelsOnThePiecesOfAMain) {
    // The main is symmetrical about the branch at x = 4000, so mirroring or turning there swaps
    // the places of its pieces. The label sits 300 before the branch and must follow its own piece
    // to 4300.
    const request::Handle main = request::create(request::duct(
        request::spiro(250), request::at({0, 500, 1000}), request::at({8000, 500, 1000})));
    request::create(request::duct(request::spiro(160), request::on(main, {4000, 500, 1000}),
                                  request::at({4000, 3000, 1000})));
    addMark(kFields, "0,0 8000,0 \"\" 8000,1000");
    ASSERT_EQ(addSection("100,0", "0,-5000"), 1);
    const AcDbHandle piece = request::idOf(main).handle();
    const AcDbObjectId label = addLabel(partsOf(piece), "3700,-4000");

    const std::pair<const char*, AcGePoint3d> edits[] = {
        {"GRIP_MIRROR ALL \"\" 4000,0 4000,900", {4300, -4000, 0}},
        {"ROTATE ALL \"\" 4000,0 180", {4300, 4000, 0}},
        {"MOVE ALL \"\" 0,0 4000,0", {7700, -4000, 0}},
    };
    for (const auto& [commands, place] : edits) {
        edit(commands);
        update();

        EXPECT_THAT(openForRead<ZIRNDimLine>(label)->attachPoints(),
                    ElementsAre(IsAt(place.x, place.y, 0)));
        AcDbObjectIdArray labels;
        openForRead<ZIRNSectionPart>(partsOf(piece).at(0))->getReferences(labels);
        EXPECT_THAT(labels, ElementsAre(label)) << commands;
        run("U U");
    }
}

}  // namespace
