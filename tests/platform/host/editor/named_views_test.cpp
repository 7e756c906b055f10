/*
 * Typed command scripts set, save and restore views and user coordinate systems, and each test
 * then reads the outcome from the current viewport, the drawing or its symbol tables. Saved names
 * are followed through undo, through saving and reopening, and into a viewport of another shape.
 * The later tests check that a failed or cancelled command leaves the view as it was, and that a
 * drawing gets its view and UCS tables only on demand.
 */
#include "platform/host/database/tables/named_views.h"

#include <gmock/gmock.h>

#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/viewports.h"
#include "tests/support/geometry_matchers.h"
#include "tests/support/host/editor_fixture.h"
#include "tests/support/host/stored_drawing.h"

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Optional;

namespace {

class NamedViews : public EditorFixture {
protected:
    // The view direction is the second point less the target as a unit vector: 10,-80,30 less
    // 10,20,30 gives 0,-100,0, hence 0,-1,0.
    static constexpr char kSlice[] =
        "DVIEW \"\" POints 10,20,30 10,-80,30 CLip Back -5 CL F 7 eXit";

    static EditorView view() { return currentViewport().view; }
};

TEST_F(NamedViews, DviewSetsTargetDirectionAndClips) {
    run("ZOOM Center 500,500 200");
    run(kSlice);

    EXPECT_THAT(view().target, IsAt(10, 20, 30));
    EXPECT_THAT(view().direction, IsAt(0, -1, 0));
    EXPECT_EQ(view().centre, AcGePoint2d());
    EXPECT_THAT(view().backClip, Optional(-5));
    EXPECT_THAT(view().frontClip, Optional(7));

    for (const char* off : {"DVIEW \"\" CLip Off \"\"", "VIEW RIght"}) {
        run(kSlice);
        run(off);
        EXPECT_FALSE(view().frontClip || view().backClip) << off;
    }
}

TEST_F(NamedViews, ViewAndUcsComeBackFromTheFile) {
    // This Slice is taken before the cut, so the lower-case save below must find the same name and
    // replace it.
    run("VIEW Save Slice UCS Save Wall");
    run(kSlice);
    run("UCS 3 1,2,3 1,5,3 1,2,9");
    const EditorView saved = view();
    ASSERT_EQ(acedCommand("_.view", "_s", "slice", "_.ucs", "_s", "wall"), RTNORM);

    // Top and World displace the current state first, so that the restored values can only come
    // from the file.
    run("VIEW Top UCS World SAVEAS C:\\plan.dwg CLOSE OPEN C:\\plan.dwg");
    run("VIEW _r Slice UCS _r Wall");

    EXPECT_EQ(view(), saved);
    EXPECT_THAT(drawing().ucsorg(), IsAt(1, 2, 3));
    EXPECT_THAT(drawing().ucsxdir(), IsAt(0, 1, 0));
    EXPECT_THAT(drawing().ucsydir(), IsAt(0, 0, 1));
    EXPECT_TRUE(acdbTblSearch("VIEW", "SLICE"));

    // A restored view takes the shape of its tile, and this tile has half the width.
    run("VPORTS 2 Vertical VIEW Restore Slice");
    EXPECT_EQ(view().width, saved.width / 2);
}

TEST_F(NamedViews, SavingIsUndone) {
    // U takes back only the second save, so First must look down again instead of from the front.
    run("VIEW Save First\nVIEW Front\nVIEW Save First\nU\nVIEW Restore First");
    EXPECT_THAT(view().direction, IsAt(0, 0, 1));

    run("UCS Save Only\nU");
    EXPECT_FALSE(acdbTblSearch("UCS", "Only"));
    run("SAVEAS C:\\plan.dwg CLOSE OPEN C:\\plan.dwg UCS Save Another");
}

TEST_F(NamedViews, WhatFailsChangesNothing) {
    run(kSlice);
    const EditorView before = view();

    EXPECT_THAT(runFailing("VIEW Restore Nowhere"), HasSubstr("no view named \"Nowhere\""));
    EXPECT_THAT(runFailing("UCS Restore Nowhere"), HasSubstr("no UCS named \"Nowhere\""));
    EXPECT_THAT(runFailing("DVIEW \"\" CLip Off POints 1,1,1 1,1,1"), HasSubstr("on the target"));
    // Cancelling must also take back the clipping that was already switched off within the
    // command.
    run("DVIEW \"\" CLip Off ^C");
    EXPECT_EQ(view(), before);

    EXPECT_THAT(runFailing("VIEW Save Slice LAYOUT Set Layout1 VIEW Restore Slice"),
                HasSubstr("seen from above"));
}

TEST_F(NamedViews, DrawingGetsItsTablesOnlyWhenItNeedsThem) {
    run("SAVEAS C:\\plain.dwg UCS Save Wall SAVEAS C:\\named.dwg CLOSE");
    EXPECT_THAT(StoredDrawing("C:\\plain.dwg").objectsOfClass("AcDbUCSTable"), IsEmpty());
    run("OPEN C:\\plain.dwg");
    EXPECT_TRUE(optionalTableId(drawing(), OptionalTable::kUcs).isNull());

    StoredDrawing forged("C:\\named.dwg");
    EXPECT_THAT(forged.objectsOfClass("AcDbViewTable"), IsEmpty());
    // The header ends with the handles of the view table, which is null, and the UCS table.
    std::rotate(forged.headerValues.end() - 16, forged.headerValues.end() - 8,
                forged.headerValues.end());
    // With the last two handles swapped, the view table's place holds the UCS table, and the UCS
    // table's place holds null.
    forged.writeTo("C:\\forged.dwg");
    EXPECT_THAT(runFailing("OPEN C:\\forged.dwg"), HasSubstr("tables is missing"));
}

}  // namespace
