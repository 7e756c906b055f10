// What the host offers modules for pointing at things: jigs, selections and the pickfirst set.

#include <functional>
#include <memory>

#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/solid.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/jig.h"
#include "platform/host/editor/prompts.h"
#include "platform/host/editor/selection.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/editor_fixture.h"

using namespace testing;

namespace {

// The registered commands capture nothing and reach the code of the running test through the
// static functions, which a test sets before it runs TRY or PEEK. The entities in drawn keep their
// order: the line at y 0, the line at y 100, then the circle.
class Pointing : public EditorFixture {
protected:
    Pointing() {
        acedRegCmds()->addCommand("Test", "TRY", "TRY", ACRX_CMD_MODAL, [] { body(); });
        acedRegCmds()->addCommand("Test", "PEEK", "PEEK", ACRX_CMD_TRANSPARENT, [] { peek(); });
        run("ZOOM Center 0,0 1000 LINE 0,0 100,0 \"\" LINE 0,100 100,100 \"\" CIRCLE 0,300 50");
        drawn = modelSpaceEntities();
    }
    // The functions capture locals of the test by reference, and those are gone by now, so they
    // must not outlive the fixture.
    ~Pointing() override { body = peek = nullptr; }

    static AcDbObjectIdArray highlighted() {
        AcDbObjectIdArray ids = modelSpaceEntities();
        std::erase_if(ids,
                      [](auto id) { return !AcDbObjectPointer<AcDbEntity>(id)->isHighlighted(); });
        return ids;
    }

    static inline std::function<void()> body;
    static inline std::function<void()> peek;
    AcDbObjectIdArray drawn;
};

/// Drags a circle, and says "no change" of a point that it has had.
struct CircleJig : AcEdJig {
    // The second argument of acquirePoint is the base, in world coordinates, from which relative
    // input such as @10,0 counts.
    DragStatus sampler() override {
        setUserInputControls(kNullResponseAccepted | kAccept3dCoordinates);
        setKeywordList("Erste Zweite _ First Second");
        const AcGePoint3d before = point;
        const DragStatus status = acquirePoint(point, {0, 0, 5});
        return status == kNormal && point == before ? kNoChange : status;
    }
    bool update() override {
        ++updates;
        circle->setCenter(point);
        return true;
    }
    // The jig keeps ownership; callers only borrow the pointer.
    AcDbEntity* entity() const override { return circle.get(); }

    std::unique_ptr<AcDbCircle> circle =
        std::make_unique<AcDbCircle>(AcGePoint3d(), AcGeVector3d::kZAxis, 10);
    AcGePoint3d point;
    int updates = 0;
};

TEST_F(Pointing, JigFollowsTheCursorAndEndsWithTheAnswer) {
    const struct {
        const char* input;
        int status;
        int updates;
    } cases[] = {{"0,0", AcEdJig::kNormal, 1},
                 {"~1,1 ~1,1 ~2,2 2,2", AcEdJig::kNormal, 3},
                 {"~1,1 \"\"", AcEdJig::kNull, 1},
                 {"^C", AcEdJig::kCancel, 0},
                 {"nonsense z", 2, 0},
                 {"_First", 1, 0}};
    for (const auto& [input, status, updates] : cases) {
        CircleJig jig;
        body = [&] { EXPECT_EQ(jig.drag(), status) << input; };
        run(std::string("TRY ") + input);
        EXPECT_EQ(jig.updates, updates) << input;
    }
}

TEST_F(Pointing, JigWorksInWorldCoordinates) {
    CircleJig jig;
    body = [&] { jig.drag(); };
    // In this system x runs along world y from 100,0,0, so the cursor at 10,0,7 lies at world
    // 100,10,7.
    run("UCS 3point 100,0,0 100,1,0 99,0,0 TRY ~10,0,7 ^C");
    EXPECT_THAT(jig.picture(), ElementsAre(DrawsCircle(100, 10, 7, 10)));
    run("TRY @10,0");
    EXPECT_THAT(jig.point, IsAt(0, 10, 5));
}

TEST_F(Pointing, SelectionTakesKeywordsAndHighlightsWhileItLasts) {
    // The callback asks for a point of its own, and the ^C in the script must cancel that inner
    // prompt without ending the selection.
    acedSSSetKwordCallbackPtr([](std::string_view keyword) {
        EXPECT_EQ(keyword, "Pair");
        AcGePoint3d point;
        EXPECT_EQ(acedGetPoint(nullptr, "Inner: ", point), RTCAN);
        const AcDbObjectIdArray all = modelSpaceEntities();
        return acutBuildList({{RTENAME, all[2]}, {RTENAME, all[0]}});
    });
    AcDbObjectIdArray selected;
    int answer = 0;
    body = [&] { answer = acedSSGet({"Which: ", "Zwei _ Pair"}, selected); };
    peek = [&] { EXPECT_THAT(highlighted(), ElementsAre(drawn[0])); };

    // The cancelled pick of the second line must leave no highlight behind, although its layer is
    // locked; PEEK below would find it.
    run("LAYER Lock 0 \"\" TRY 50,100 ^C");
    EXPECT_EQ(answer, RTCAN);
    // The callback returns the circle and the first line, which is already selected and must not
    // appear twice.
    run("TRY 50,0 'PEEK Z ^C \"\"");
    EXPECT_EQ(answer, RTNORM);
    EXPECT_THAT(selected, ElementsAre(drawn[0], drawn[2]));
    EXPECT_THAT(highlighted(), IsEmpty());
    run("TRY \"\"");
    EXPECT_EQ(answer, RTNONE);
}

TEST_F(Pointing, PickfirstSetLastsForOneCommandOfItsDrawing) {
    AcDbObjectIdArray first;
    body = [&] {
        // A command called from within TRY must not use up the set before it is read.
        acedCommand("REGEN");
        acedSSGet("_I", {}, nullptr, first);
    };
    // The points hit the top of the circle and then the first line. The set stays with its drawing
    // while the new one is current, which also refuses ids from elsewhere.
    run("SELECT 0,350 50,0 \"\" NEW TRY");
    EXPECT_THAT(first, IsEmpty());
    EXPECT_EQ(acedSSSetFirst(drawn), RTERROR);

    run("CLOSE TRY");
    EXPECT_THAT(first, ElementsAre(drawn[2], drawn[0]));
    run("TRY");
    EXPECT_THAT(first, IsEmpty());

    // The previous selection outlives the pickfirst set and still holds the circle and the first
    // line.
    run("ERASE Previous \"\"");
    EXPECT_THAT(modelSpaceEntities(), ElementsAre(drawn[1]));
}

TEST_F(Pointing, BoxIsASolidThatMovesUndoesAndDraws) {
    // Mirroring about the y axis turns x from 500 to 1000 into -1000 to -500, and U takes back
    // only the move by 5,5.
    run("BOX 500,0,200 1000,300,800 MIRROR Last \"\" 0,0 0,1 Yes MOVE Last \"\" 0,0 5,5 U");
    const AcDbObjectId id = modelSpaceEntities().last();
    AcDbExtents extents;
    AcDbObjectPointer<AcDb3dSolid>(id)->getGeomExtents(extents);

    EXPECT_THAT(extents.minPoint(), IsAt(-1000, 0, 200));
    EXPECT_THAT(extents.maxPoint(), IsAt(-500, 300, 800));
    EXPECT_THAT(only(PrimitiveKind::kShell, recordEntity(id)), SizeIs(1));
    EXPECT_THAT(runFailing("BOX 0,0 10,10"), HasSubstr("height"));
}

}  // namespace
