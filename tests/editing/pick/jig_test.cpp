/*
 * Drives the cursor jigs and the index selector with scripted input, then checks the result code,
 * the point or keyword handed back and the picture that was drawn. drag() runs a jig inside a test
 * command and leaves its output in the static members point and keyword, which the expectations
 * read afterwards. Entries starting with "~" move the cursor without picking, so a drag can be
 * broken off with ^C and its last picture examined.
 */
#include "editing/pick/copy_jig.h"
#include "editing/pick/rect_jig.h"
#include "editing/pick/ri_selector.h"
#include "editing/pick/search_classifiers.h"
#include "pathway/component_type.h"
#include "platform/host/editor/system_variables.h"
#include "platform/libraries/qgeom/model.h"
#include "tests/editing/pick/pick_fixture.h"
#include "tests/support/draw_list.h"

using namespace testing;

namespace {

class Jig : public PickFixture {
protected:
    static DragResult drag(ZIRNAbstractJig& jig, const std::string& answers) {
        DragResult result{};
        inCommand(answers, [&] { result = jig.dragPoint(point, keyword); });
        return result;
    }

    // A list without points leaves the box empty, so a caller has to check for that before it uses
    // the centre.
    static AcDbExtents boxOf(const DrawList& drawn) {
        AcDbExtents box;
        for (const DrawnPrimitive& primitive : drawn) {
            std::ranges::for_each(primitive.points, [&](const auto& each) { box.addPoint(each); });
        }
        return box;
    }

    // Both keep their values from one drag to the next, so read them only after the drag that sets
    // them.
    static inline AcGePoint3d point;
    static inline int keyword;
};

TEST_F(Jig, CircleFollowsTheCursorAtTheSizeOfTheView) {
    {
        // The radius is an eightieth of the view height: 4000 gives 50 and 8000 gives 100. The
        // zoom runs while the drag is active, so the circle must adapt without a new jig. The
        // block ends the jig's life before the reactors are counted.
        ZIRNCopyJig jig;
        drag(jig, "~300,200 ^C");
        EXPECT_THAT(jig.picture(), ElementsAre(DrawsCircle(300, 200, 0, 50)));
        drag(jig, "'ZOOM Center 0,0 8000 ~300,200 ^C");
        EXPECT_THAT(jig.picture(), ElementsAre(DrawsCircle(300, 200, 0, 100)));
    }
    const auto servesCircle = [](const AcEditorReactor& reactor) {
        return dynamic_cast<const ZIRNCircleEditorReactor*>(&reactor) != nullptr;
    };
    // Nothing is left to remove if the reactor went away together with the jig.
    EXPECT_EQ(acedEditor()->reactors().removeIf(servesCircle), 0u);

    setVariableUnreadable("VIEWSIZE");
    // The view is still 8000 high, which would give 100; 25 is the radius used when the height
    // cannot be read.
    EXPECT_EQ(ZIRNCopyJig().pickRadius(), 25);
}

TEST_F(Jig, AnswersTellPointsKeywordsAndEnterApart) {
    ZIRNCopyJig jig;
    jig.setPrompts(u"Where: ", u"One Two");
    EXPECT_EQ(drag(jig, "0,0"), DragResult::kPoint);
    EXPECT_EQ(drag(jig, "~0,0 0,0"), DragResult::kPoint);
    // "T" is enough to name Two, and positions count from 1. Enter, by contrast, cancels this jig,
    // while ZIRNNullJig reports it as an answer of its own.
    EXPECT_EQ(drag(jig, "T"), DragResult::kKeyword);
    EXPECT_EQ(keyword, 2);
    EXPECT_EQ(drag(jig, "\"\""), DragResult::kCancelled);

    ZIRNNullJig nullJig;
    EXPECT_EQ(drag(nullJig, "\"\""), DragResult::kEnter);
    EXPECT_EQ(drag(nullJig, "^C"), DragResult::kCancelled);
}

TEST_F(Jig, HeldPartsAreDrawnAtTheCursorAndComeBackUnchanged) {
    const Floor floor;
    inCommand("", [&] {
        const GeometryModel nothing;
        // Gives c an empty cached outline for the view from above. Its picture must nevertheless
        // contain something, which the check on atHome enforces below.
        AcDbObjectPointer<ZIRNPart>(floor.c, AcDb::kForWrite)
            ->setCachedOutline(AcGeVector3d::kZAxis, Presentation::kDoubleLine,
                               OutlineState::kHidden, nothing);
    });
    const Bytes before = filedEntities();
    const AcGeVector3d offset(700, -300, 0);

    for (const AcDbObjectId part : floor.supply()) {
        ZIRNCopyJig jig;
        jig.holdParts({100, 100, 0}, {part});
        jig.hideDragEntity();
        // With the cursor on the base point the part is drawn where it lies. Moving to (800, -200)
        // shifts it by the offset, since 800 - 100 = 700 and -200 - 100 = -300.
        drag(jig, "~100,100 ^C");
        const AcDbExtents atHome = boxOf(jig.picture());
        drag(jig, "~800,-200 ^C");

        ASSERT_FALSE(atHome.isEmpty());
        EXPECT_LT(boxOf(jig.picture()).center().distanceTo(atHome.center() + offset), 1e-6);
    }
    EXPECT_TRUE(filedEntities() == before);
}

TEST_F(Jig, RectangleLiesAtTheHeightOfItsFirstCornerInUserCoordinates) {
    // The origin is at x = 1000, user X runs along world Y and user Y along world -X. The corner
    // (200, 100) therefore lies at (1000 - 100, 200) = (900, 200) in the world. The returned point
    // keeps its user coordinates and its own height 900, while the whole rectangle is drawn at 50.
    run("UCS 3point 1000,0,0 1000,1,0 999,0,0");
    ZIRNRectJig jig({0, 0, 50});

    EXPECT_EQ(drag(jig, "~5,5 200,100,900"), DragResult::kPoint);

    EXPECT_THAT(point, IsAt(200, 100, 900));
    ASSERT_THAT(jig.picture(), SizeIs(1));
    EXPECT_THAT(jig.picture()[0].points,
                ElementsAre(IsAt(1000, 0, 50), IsAt(1000, 200, 50), IsAt(900, 200, 50),
                            IsAt(900, 0, 50), IsAt(1000, 0, 50)));
}

TEST_F(Jig, IndexSelectorTakesOneComponentType) {
    const Floor floor;
    AcDbObjectId id;
    const auto select = [&](const std::string& answer, int mode, bool inReferences = false) {
        int result = -1;
        inCommand(answer, [&] {
            result = RISelector(u"Part: ", u"A X")
                         .select(ComponentType::kAirDevice, mode, keyword, id, point, inReferences);
        });
        return result;
    };

    EXPECT_EQ(select("2000,-2400", IndexMode::kWithoutIndex), RISelector::kPicked);
    EXPECT_EQ(id, floor.terminal);
    EXPECT_EQ(select("2000,-2400", IndexMode::kWithIndex), RISelector::kNothingThere);
    EXPECT_EQ(select("500,0", IndexMode::kAll), RISelector::kNothingThere);
    EXPECT_EQ(select("^C", IndexMode::kAll), RISelector::kCancelled);
    EXPECT_EQ(select("X", IndexMode::kAll), RISelector::kKeyword);
    EXPECT_EQ(keyword, keywordPosition(u"A X", u'X'));

    // Closing the drawing ends the use of its object ids, but the handle is the same when the
    // drawing is attached as a reference. The attachment at x = 100 moves the pick from 2000 to
    // 2100.
    const AcDbHandle terminal = floor.terminal.handle();
    run(std::string("QSAVE CLOSE NEW XREF Attach ") + kDrawing + " 100,0 1 1 0 " + kPlan);
    EXPECT_EQ(select("2100,-2400", IndexMode::kAll, true), RISelector::kPicked);
    EXPECT_EQ(id.handle(), terminal);
}

}  // namespace
