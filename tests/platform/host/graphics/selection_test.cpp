/*
 * Checks how entities are found in a drawing: by area, fence or filter through acedSSGet, and by a
 * single point through the pick functions. The Selection fixture supplies one circle, one line and
 * one text, and each test adds or changes entities and asks again. The later tests turn to side
 * effects: picks must follow edits, undo and block changes, while drawing itself must neither mark
 * the drawing as modified nor redraw far entities needlessly.
 */
#include "platform/host/editor/selection.h"

#include "platform/host/database/entities/text.h"
#include "platform/host/database/transaction_manager.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/graphics/picking.h"
#include "tests/platform/host/graphics/scene.h"

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;

using Ids = std::vector<AcDbObjectId>;

// Expects success, so requests that should fail call acedSSGet directly.
Ids select(std::string_view mode, const Points& points, const resbuf* filter = nullptr) {
    AcDbObjectIdArray ids;
    EXPECT_EQ(acedSSGet(mode, points, filter, ids), RTNORM);
    return ids;
}

// The circle has radius 100 about the origin at height 50, and the line runs from x = 200 to 400.
// Members are created in the order declared, and the lists of found ids are compared in that same
// order.
class Selection : public Scene {
protected:
    const AcDbObjectId circle = add(new AcDbCircle({0, 0, 50}, kZ, 100));
    const AcDbObjectId line = add(new AcDbLine({200, 0, 0}, {400, 0, 0}));
    const AcDbObjectId text = add(new AcDbText({0, 500, 0}, "Supply", drawing.textstyle(), 100));
};

TEST_F(Selection, AreasAreHeldAgainstWhatIsDrawn) {
    // The shapes sit close to the limits. The corner (80, 80) is 113 from the centre, so it lies
    // in the circle's box but outside its rim. The notched polygon dips to y = -20 at x = 300, so
    // it holds both ends of the line but not its middle. The open fence would hit the line at
    // (300, 0) if its last point were joined to its first.
    const struct {
        const char* what;
        const char* mode;
        Points points;
        Ids found;
    } cases[] = {
        {"across the rim", "CP", {{90, -5, 0}, {110, -5, 0}, {100, 9, 0}}, {circle}},
        {"inside the empty circle", "CP", {{-50, -50, 0}, {50, -50, 0}, {0, 50, 0}}, {}},
        {"in the corner of its box", "C", {{80, 80, 0}, {99, 99, 0}}, {}},
        {"inside a text", "_C", {{100, 540, 0}, {110, 550, 0}}, {text}},
        {"crossing both", "c", {{300, 200, 0}, {-200, -200, 0}}, {circle, line}},
        {"around one", "_W", {{300, 200, 0}, {-200, -200, 0}}, {circle}},
        {"around the line",
         "WP",
         {{150, -50, 0}, {450, -50, 0}, {450, 50, 0}, {150, 50, 0}},
         {line}},
        {"around its ends only",
         "WP",
         {{150, -50, 0}, {450, -50, 0}, {450, 90, 0}, {300, -20, 0}, {150, 90, 0}},
         {}},
        {"a fence that is not closed",
         "F",
         {{300, 50, 0}, {0, 50, 0}, {0, -50, 0}, {300, -50, 0}},
         {circle}},
    };
    for (const auto& [what, mode, points, found] : cases) {
        EXPECT_THAT(select(mode, points), ElementsAreArray(found)) << what;
    }
}

TEST_F(Selection, PointsAreInUserCoordinates) {
    // The user x axis is world y here, so (-5, 0) and (5, 0) become world (300, -5) and (300, 5)
    // and cross the line. Read as world points they would lie inside the circle and touch nothing.
    drawing.setUcs({300, 0, 0}, AcGeVector3d::kYAxis, -kX);
    EXPECT_THAT(select("F", {{-5, 0, 0}, {5, 0, 0}}), ElementsAre(line));
}

TEST_F(Selection, HiddenLayersMatchNoAreaButBelongToTheWholeDrawing) {
    const AcDbObjectId layer = addLayer("Pipes", 1);
    edit(line)->setLayer(layer);
    const Points window{{150, -50, 0}, {450, 50, 0}};
    // The temporary pointer closes the layer at the end of the statement, before the selection
    // reads it.
    edit<AcDbLayerTableRecord>(layer)->setIsFrozen(true);
    EXPECT_THAT(select("C", window), IsEmpty());
    EXPECT_THAT(select("X", {}), ElementsAre(circle, line, text));

    edit<AcDbLayerTableRecord>(layer)->setIsFrozen(false);
    EXPECT_THAT(select("C", window), ElementsAre(line));
}

TEST_F(Selection, FiltersByTypeAndLayer) {
    edit(text)->setLayer(addLayer("Air-Labels", 1));
    const auto matching = [](std::initializer_list<ResultValue> filter) {
        // The list built here lives until the full expression ends, so the raw pointer stays valid
        // during the call.
        return select("X", {}, acutBuildList(filter).get());
    };

    // Group 0 is the entity type and group 8 the layer. Type names match in either case, and an
    // alternative that no entity meets, such as POINT, does no harm.
    EXPECT_THAT(matching({{-4, "<or"}, {0, "POINT"}, {0, "text"}, {0, "CIRCLE"}, {-4, "or>"}}),
                ElementsAre(circle, text));
    EXPECT_THAT(matching({{0, "*"}, {8, "air*la*s"}}), ElementsAre(text));
    // A comma separates alternatives, and *E covers both CIRCLE and LINE, so the negation leaves
    // the text.
    EXPECT_THAT(matching({{-4, "<not"}, {0, "ARC,*E"}, {-4, "not>"}}), ElementsAre(text));
}

TEST_F(Selection, WrongRequestsFail) {
    const Points two{{0, 0, 0}, {999, 999, 0}};
    // The array starts with an entry so that the final check shows it was emptied by the refused
    // requests: a polygon of two points, an unknown mode and an unclosed filter group.
    AcDbObjectIdArray ids{circle};
    EXPECT_EQ(acedSSGet("CP", two, nullptr, ids), RTERROR);
    EXPECT_EQ(acedSSGet("Q", two, nullptr, ids), RTERROR);
    EXPECT_EQ(acedSSGet("C", two, acutBuildList({{-4, "<or"}, {0, "LINE"}}).get(), ids), RTERROR);
    EXPECT_THAT(ids, IsEmpty());
}

TEST_F(Selection, PickTakesTheNearestThenTheTopmostWithinTheAperture) {
    const AcDbObjectId beside = add(new AcDbLine({200, 2, 0}, {400, 2, 0}));
    const AcDbObjectId above = add(new AcDbLine({350, 0, 0}, {400, 0, 0}));
    // At y = 0.5 the line is 0.5 away and its neighbour 1.5. At y = 5 the distances are 5 and 3,
    // so the neighbour wins. At x = 360 two lines are hit exactly and the one added later is
    // taken. At y = 7 the nearest is 5 away, which is beyond the aperture.
    EXPECT_EQ(pickInCurrentViewport({300, 0.5, 0}), line);
    EXPECT_EQ(pickInCurrentViewport({300, 5, 0}), beside);
    EXPECT_EQ(pickInCurrentViewport({360, 0, 0}), above);
    EXPECT_TRUE(pickInCurrentViewport({300, 7, 0}).isNull());
}

TEST_F(Selection, PickLooksAlongTheViewDirection) {
    // Seen along y, the depth of 9000 does not count and the circle is an edge at z = 50 from x =
    // -100 to 100, which holds x = -30. In plan the same point is far from everything.
    const GraphicsView fromSouth{.direction = {0, -1, 0}};
    EXPECT_TRUE(pickEntity(drawing, {}, {-30, 9000, 50}).isNull());
    EXPECT_EQ(pickEntity(drawing, fromSouth, {-30, 9000, 50}), circle);
}

TEST_F(Selection, PickFollowsEveryKindOfChange) {
    const auto pickAt = [](double y) { return pickInCurrentViewport({300, y, 0}); };
    ASSERT_EQ(pickAt(0), line);

    // The move must be visible to picks while the transaction is still open, and aborting it must
    // put the line back for them too.
    drawing.transactionManager()->startTransaction();
    edit(line)->transformBy(AcGeMatrix3d::translation({0, 2000, 0}));
    EXPECT_EQ(pickAt(2000), line);
    EXPECT_TRUE(pickAt(0).isNull());
    drawing.transactionManager()->abortTransaction();
    EXPECT_EQ(pickAt(0), line);

    edit(line)->erase();
    EXPECT_TRUE(pickAt(0).isNull());
    edit(line)->erase(false);
    EXPECT_EQ(pickAt(0), line);

    const AcDbObjectId block = makeBlock("Valve");
    const AcDbObjectId rim = add(new AcDbCircle({}, kZ, 10), block);
    const AcDbObjectId reference = add(new AcDbBlockReference({300, -3000, 0}, block));
    EXPECT_EQ(pickAt(-3010), reference);
    // The reference itself is not touched. Its rim moves from y = -3010 to -3500 because the block
    // it shows has changed.
    edit<AcDbCircle>(rim)->setRadius(500);
    EXPECT_EQ(pickAt(-3500), reference);
}

TEST_F(Selection, WhatAnEntityChangesWhileItDrawsIsNoChangeOfTheUsers) {
    int draws = 0;
    // Each draw adds a layer under a new name, so every redraw really changes the database.
    add(new Sketch([&](AcGiWorldDraw& draw) {
        makeLayer("Made in draw " + std::to_string(++draws));
        draw.geometry().circle({9000, 0, 0}, 1, kZ);
    }));
    const auto expectNoRecord = [&](const auto&... command) {
        const int before = draws;
        EXPECT_EQ(acedCommand(command...), RTNORM);
        // Without a new draw the two checks below would pass without testing anything.
        EXPECT_GT(draws, before);
        EXPECT_EQ(drawing.undoHistory().recordCount(), 1u);
        EXPECT_FALSE(drawing.isModified());
    };
    // A real edit leaves the one undo record that the later counts compare with. The modified flag
    // is then cleared, so a flag set by drawing would show.
    acedCommand("ERASE", line, "");
    drawing.setModified(false);

    expectNoRecord("REGEN");
    expectNoRecord("LIST", Point(9001, 0, 0), "");
    expectNoRecord("LIST", "_Crossing", Point(8990, -9, 0), Point(9010, 9, 0), "");
    expectNoRecord("ZOOM", "_Extents");
}

TEST_F(Selection, AnEntityNameLeadsBackToItsId) {
    ads_name name;
    AcDbObjectId id;

    ASSERT_EQ(acdbGetAdsName(name, line), Acad::eOk);
    ASSERT_EQ(acdbGetObjectId(id, name), Acad::eOk);

    EXPECT_EQ(id, line);
    EXPECT_NE(acdbGetAdsName(name, {}), Acad::eOk);
}

TEST_F(Selection, PickDrawsOnlyWhatIsNearOnceTheIndexStands) {
    int draws = 0;
    add(new Sketch([&](AcGiWorldDraw& draw) {
        draws += draw.geometry().circle({9000, 0, 0}, 1, kZ);
    }));
    // The first pick draws the far circle. The total is taken over both picks, so drawing it again
    // after a new entity and a new layer would raise it above 1.
    pickInCurrentViewport({300, 0, 0});
    add(new AcDbCircle({}, kZ, 5));
    addLayer("New", 1);
    pickInCurrentViewport({300, 0, 0});
    EXPECT_EQ(draws, 1);
}

}  // namespace
