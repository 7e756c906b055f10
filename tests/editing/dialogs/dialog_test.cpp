/*
 * Tests the shared dialog base on a small resizable template, then the report list with its
 * sorting, zooming and remembered size. A modal call returns only once its dialog has closed, so
 * the script has to be queued before it. Script lines hold checks as well as input, and the
 * fixture's TearDown reports refused or unused ones.
 */
#include "drawing/user/dialog.h"

#include "drawing/database_queries.h"
#include "drawing/styles/layers.h"
#include "drawing/user/report_dialog.h"
#include "platform/host/editor/viewports.h"
#include "platform/libraries/util/list_window.h"
#include "platform/libraries/zor/settings.h"
#include "platform/windows/ui/dialog.h"
#include "tests/editing/dialogs/dialog_fixture.h"
#include "tests/support/draw_list.h"

namespace {

using namespace testing;

// 300 by 130 pixels.
const win::Resource kTemplate(win::ResourceType::Dialog, 7, R"(
    dialog "Sample" 200 80 resizable
    edit   10 ""         0  0 100  8
    text   11 "Still"    0 16 100  8
    button  1 "#OK"      0 64  40 16
    button  2 "#Cancel" 160 64  40 16
)");

class SampleDialog : public QMDialog {
public:
    SampleDialog() : QMDialog(win::mainWindow()) { module_ = kTemplate.module(); }

    int destroyed = 0;

private:
    void initControls() override {
        // The second call has to replace the first, or the field would not widen from 150 to 180
        // pixels with the window.
        anchorItem(10, false, false, false, false);
        anchorItem(10, true, true, true, false);
        setMinTrackSize(0, 130);
    }
    void onDestroy() override { ++destroyed; }
};

using DialogBase = DialogFixture;

TEST_F(DialogBase, AnchoredControlsFollowEveryResizeOfEveryShowing) {
    SampleDialog dialog;
    for (int showing = 1; showing <= 2; ++showing) {
        // The template puts button 2 at 240, 104. At 330 by 150 it moves by 30 and 20 to 270, 124;
        // a height of 10 is held at 130, which gives 220, 104. The second showing must start from
        // the template again to yield the same places.
        win::queueScript({"expect 2 = Cancel", "resize 310 140", "resize 330 150",
                          "expect 1 place = 0 124 60 26", "expect 2 place = 270 124 60 26",
                          "expect 10 place = 0 0 180 13", "expect 11 place = 0 26 150 13",
                          "resize 280 10", "expect 2 place = 220 104 60 26", "dismiss"});
        EXPECT_EQ(dialog.doModalById(7), IDCANCEL);
        EXPECT_EQ(dialog.destroyed, showing);
    }
}

TEST_F(DialogBase, AModelessWindowGoesWithItsObject) {
    HWND window = nullptr;
    {
        SampleDialog dialog;
        ASSERT_TRUE(dialog.createById(7, win::mainWindow()));
        window = dialog.window();
        EXPECT_TRUE(win::isWindow(window));
    }
    EXPECT_FALSE(win::isWindow(window));
}

class Report : public DialogFixture {
protected:
    Report() { util_registerListWindowClasses(); }

    static void fill() {
        reportInit({{{6, u"x"}, {6, u"System"}, {6, u"Node"}}});
        // Bars separate the three cells. The last argument decides whether button 202 can zoom to
        // the row.
        reportAddRow(u"9|b|1", 1000, 2000, 0, true);
        reportAddRow(u"10|a|2", 0, 0, 0, false);
        reportAddRow(u"3|a|1", 5000, 0, 0, true);
    }
};

TEST_F(Report, SortsAsTextAndGoesRoundTheColumns) {
    fill();
    reportAddRow(ustr(2000, u'x'), 0, 0, 0, true);
    // The row of 2000 characters shows as empty cells. Sorting by column 1 ties rows 3 and 10 on
    // "a", and the next column puts 1 before 2. Sorting by column 0 compares text, so 10 precedes
    // 3. Button 202 stays disabled on row 3 because reportShow is given false.
    win::queueScript({"expect dialog = Korvex - Flownode Viewer", "expect 120 item 3 = ||",
                      "sort 120 1", "expect 120 item 1 = 3|a|1", "expect 120 item 2 = 10|a|2",
                      "sort 120 0", "expect 120 item 1 = 10|a|2", "select 120 2",
                      "expect 202 disabled", "press 2"});
    reportShow(win::mainWindow(), false);
}

TEST_F(Report, ZoomsToARowAndLeavesOneCross) {
    createLayerIfMissing(kGarbageLayerName);
    const double height = currentViewport().view.height;
    fill();
    win::queueScript({"expect 202 disabled", "select 120 1", "expect 202 disabled", "select 120 2",
                      "press 202", "select 120 0", "press 202", "sort 120 0", "expect 202 disabled",
                      "press 2"});
    reportShow(win::mainWindow(), true);

    // Only the cross of the last zoom remains: 750 each way from (1000, 2000) gives 250 to 1750
    // and 1250 to 2750.
    EXPECT_THAT(recordView(drawing()),
                ElementsAre(DrawsLine(AcGePoint3d(250, 2750, 0), AcGePoint3d(1750, 1250, 0)),
                            DrawsLine(AcGePoint3d(1750, 2750, 0), AcGePoint3d(250, 1250, 0))));
    EXPECT_EQ(currentViewport().view.centre, AcGePoint2d(1000, 2000));
    EXPECT_EQ(currentViewport().view.height, height);
}

TEST_F(Report, ComesBackInTheSizeThatTheUserGaveIt) {
    vyp_openSettings("Saldera", "Korvex TAV 16", "CurVer");
    // The settings stay open across both showings. The second sends no resize, yet must find the
    // places that 730 by 425 gave.
    for (const char* first : {"resize 730 425", "look"}) {
        fill();
        win::queueScript({first, "expect 120 place = 10 11 709 368",
                          "expect 2 place = 644 390 75 23", "press 2"});
        reportShow(win::mainWindow(), true);
    }
    vyp_closeSettings();
}

}  // namespace
