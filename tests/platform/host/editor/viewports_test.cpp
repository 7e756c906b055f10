/*
 * Command scripts split, join, zoom and switch viewports, both the tiles of model space and the
 * viewports of a layout. The tests read the outcome back through listings, system variables, the
 * current view and the stored records. Several scripts rely on the state left by the one before,
 * so their order matters. The later tests follow layouts through undo and check how user, world
 * and display coordinates relate.
 */
#include "platform/host/editor/viewports.h"

#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/system_variables.h"
#include "platform/host/graphics/view.h"
#include "tests/support/host/editor_fixture.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

namespace {

class Viewports : public EditorFixture {
protected:
    static std::vector<std::string> listed() { return linesOf(run("VPORTS ?")); }

    // Reads the value from the SETVAR listing, where lines have the form "NAME = value"; the 3
    // skips the " = ". Matching the separator too keeps a name from matching a longer one that
    // starts the same.
    static std::string variable(const std::string& name) {
        for (const std::string& line : linesOf(run("SETVAR ?"))) {
            if (line.starts_with(name + " = ")) {
                return line.substr(name.size() + 3);
            }
        }
        return "unknown";
    }
};

TEST_F(Viewports, TilesAreSplitAndJoined) {
    // The first split makes 2 on the left and 3 on the right; splitting 3 keeps it as the lower
    // half and adds 4 above.
    run("VPORTS 2 Vertical SETVAR CVPORT 3 VPORTS 2 Horizontal");
    EXPECT_THAT(listed(), ElementsAre("Viewport 2: 0,0 to 0.5,1", "Viewport 3: 0.5,0 to 1,0.5",
                                      "Viewport 4: 0.5,0.5 to 1,1"));

    EXPECT_THAT(runFailing("VPORTS Join 2 4"), HasSubstr("do not form a rectangle"));
    // The tile named first survives and takes over the area of the other, so the right half is now
    // 4.
    run("VPORTS Join 4 3");
    EXPECT_THAT(listed(), ElementsAre("Viewport 2: 0,0 to 0.5,1", "Viewport 4: 0.5,0 to 1,1"));

    run("VPORTS SIngle");
    resbuf* chain = nullptr;
    ASSERT_EQ(acedVports(chain), RTNORM);
    // Frees the chain at the end of the test, also when a check fails.
    const ResultChain owner(chain);
    EXPECT_EQ(chain->resval.rint, 4);
    const resbuf& upperRight = *chain->rbnext->rbnext;
    EXPECT_EQ(upperRight.restype, RTPOINT);
    EXPECT_EQ(upperRight.resval.rpoint[0], 1);
    EXPECT_EQ(upperRight.rbnext, nullptr);
}

TEST_F(Viewports, TilesReachTheTableOnRequestAndSurviveASave) {
    // Opens the table afresh on each call, so the count is current.
    const auto records = [] {
        return openForRead<AcDbObject>(drawing().viewportTableId())->memberIds();
    };
    run("VPORTS 4 SETVAR CVPORT 5 VIEW Front ZOOM Center 10,0,30 50");
    const EditorView view = currentViewport().view;
    // The four tiles exist only in the editor so far; the table still has its one record until the
    // request below.
    EXPECT_THAT(records(), SizeIs(1));

    ASSERT_EQ(acedVports2VportTableRecords(), Acad::eOk);
    ASSERT_THAT(records(), SizeIs(4));
    EXPECT_EQ(openForRead<AcDbViewportTableRecord>(records().last())->viewDirection(),
              AcGeVector3d(0, -1, 0));

    // No request is made after this join, so saving has to write the three tiles itself, and
    // number 5 must still be valid after reopening.
    run("VPORTS Join 2 3 SAVEAS C:/plan CLOSE OPEN C:/plan SETVAR CVPORT 5");
    EXPECT_THAT(listed(), SizeIs(3));
    EXPECT_TRUE(currentViewport().view == view);
    // Seen from the front, world z is display y, so 10,0,30 becomes 10,30.
    EXPECT_EQ(view.centre, AcGePoint2d(10, 30));
}

TEST_F(Viewports, ZoomAndPanKeepTheShapeOfTheScreen) {
    appendNew<AcDbLine>(AcGePoint3d(0, 0, 0), AcGePoint3d(40, 200, 0));
    const struct {
        const char* line;
        AcGePoint2d centre;
        double height;
    } steps[] = {{"REDRAW", {0, 0}, 1000},
                 {"ZOOM _W 0,0 500,100", {250, 50}, 400},
                 {"ZOOM _C 7,8 \"\"", {7, 8}, 400},
                 {"PAN 0,0 10,20", {-3, -12}, 400},
                 {"ZOOM Extents", {20, 100}, 200}};

    for (const auto& [line, centre, height] : steps) {
        run(line);
        const EditorView view = currentViewport().view;
        EXPECT_EQ(view.centre, centre) << line;
        EXPECT_DOUBLE_EQ(view.height, height) << line;
        EXPECT_DOUBLE_EQ(view.width, height * 1.25) << line;
    }
}

TEST_F(Viewports, PaperViewportsHaveNumbersViewsAndFrozenLayers) {
    const AcDbObjectId ducts = makeLayer("Ducts");
    EXPECT_THAT(runFailing("MVIEW 0,0 1,1"), HasSubstr("needs a layout"));
    run("SETVAR TILEMODE 0 MVIEW 0,0 100,80 MVIEW 110,0 210,80");
    // On the sheet itself the number is 1 and there is no viewport object, hence the null id
    // below.
    EXPECT_EQ(variable("CVPORT"), "1");
    EXPECT_EQ(currentSpaceId(), drawing().paperSpaceId());
    EXPECT_TRUE(acedGetCurViewportObjectId().isNull());
    run("MSPACE");
    EXPECT_EQ(variable("CVPORT"), "3");

    // Leaving for paper space and coming back must return to viewport 3, not to the first one.
    run("SETVAR CVPORT 3 LAYER VPFreeze Ducts \"\" VIEW Right PSPACE MSPACE");

    EXPECT_EQ(variable("CVPORT"), "3");
    EXPECT_EQ(currentSpaceId(), drawing().modelSpaceId());
    EXPECT_EQ(openForRead<AcDbViewport>(acedGetCurViewportObjectId())->viewDirection(),
              AcGeVector3d::kXAxis);
    EXPECT_THAT(graphicsViewOf(currentViewport()).frozenLayers, ElementsAre(ducts));
    EXPECT_THAT(graphicsViewOf(activeViewports()[1]).frozenLayers, IsEmpty());

    // Removing the viewport that is being worked in has to put the user back on the sheet.
    run("MVIEW Remove 3");
    EXPECT_EQ(variable("CVPORT"), "1");
}

TEST_F(Viewports, ALayoutTakesItsViewportsAlong) {
    run("LAYOUT New Sheet LAYOUT Set sheet MVIEW 0,0 100,80 MSPACE LOAD HostTest.arx TSTECHO");
    const AcDbObjectId viewport = acedGetCurViewportObjectId();

    // The layout is deleted while one of its viewports is active, so that viewport must go too and
    // come back active with U.
    const std::vector<std::string> events = linesOf(run("LAYOUT Delete Sheet"));

    EXPECT_THAT(events, Contains(StartsWith("objectErased AcDbViewport ")));
    EXPECT_THAT(events, Contains(StartsWith("objectErased AcDbLayout ")));
    EXPECT_THAT(activeViewports(), SizeIs(1));
    run("U");
    EXPECT_EQ(acedGetCurViewportObjectId(), viewport);
    EXPECT_THAT(runFailing("LAYOUT New SHEET"), HasSubstr("cannot be named"));
    // The first deletion is allowed because Sheet remains; the second would leave no layout.
    EXPECT_THAT(runFailing("LAYOUT Delete Layout1 LAYOUT Delete Sheet"), HasSubstr("last layout"));
}

TEST_F(Viewports, WhoTakesBackALayoutSeesTheFirst) {
    run("LAYOUT New Sheet LAYOUT Set Sheet");
    const AcDbObjectId sheet = acLayoutManager()->currentLayoutId();

    run("U");
    EXPECT_EQ(acLayoutManager()->currentLayoutId(), acLayoutManager()->findLayoutNamed("Layout1"));
    // U must fall back to another sheet and not to the model tiles, which would set TILEMODE to 1.
    EXPECT_EQ(variable("TILEMODE"), "0");
    run("REDO");
    EXPECT_EQ(acLayoutManager()->currentLayoutId(), sheet);
}

TEST_F(Viewports, UserCoordinatesMovePointsButOnlyTurnDisplacements) {
    // The origin is 100,0,0 and x is world y. The third point only picks the side: y is made
    // square to x and becomes 0-wards, world -x.
    run("UCS 3 100,0,0 100,5,0 90,3,0 VIEW Front");
    AcGePoint3d point(1, 2, 3);
    AcGeVector3d step(1, 2, 3);

    acedTrans(point, CoordinateSystem::kUser, CoordinateSystem::kWorld, point);
    acedTrans(step, CoordinateSystem::kUser, CoordinateSystem::kDisplay, step);

    // The point is 100 - 2, 1, 3. The displacement ignores the origin: it is -2,1,3 in world
    // coordinates, and from the front its z becomes display y and its y, reversed, display z.
    EXPECT_EQ(point, AcGePoint3d(98, 1, 3));
    EXPECT_EQ(step, AcGeVector3d(-2, 3, -1));
    resbuf direction{};
    ASSERT_EQ(acedGetVar("viewdir", direction), RTNORM);
    // The variable is given in user coordinates: world 0,-1,0 is -1 along the user x axis.
    EXPECT_DOUBLE_EQ(direction.resval.rpoint[0], -1);
    EXPECT_THAT(runFailing("UCS 3 0,0 1,0 2,0"), HasSubstr("on one line"));
}

TEST_F(Viewports, TheViewFollowsANewUcsOnlyWhenAsked) {
    // Starting from World makes the second run a real change of the UCS. Its z axis is x cross y,
    // 1,0,0 by 0,0,1, which is 0,-1,0.
    const std::string wall = "UCS World UCS 3 0,0,0 1,0,0 0,0,1";
    run(wall);
    EXPECT_EQ(graphicsViewOf(currentViewport()).direction.normal(), AcGeVector3d::kZAxis);

    run("SETVAR UCSFOLLOW 1 " + wall);

    EXPECT_EQ(graphicsViewOf(currentViewport()).direction.normal(), -AcGeVector3d::kYAxis);

    // The view has to be twisted as well as turned, so that the x axis of the UCS lies level on
    // the display.
    run("UCS World UCS 3 0,0,0 2,1,0 -1,2,0");
    const AcGeVector3d onDisplay =
        currentViewport().view.displayToWorld().inverse() * drawing().ucsxdir();
    EXPECT_EQ(onDisplay, AcGeVector3d::kXAxis);
}

TEST_F(Viewports, ASheetLiesStraightWhateverTheUserCoordinatesAreAndShowsATurnedFloorUpright) {
    run("SETVAR UCSFOLLOW 1 UCS 3 100,0,0 200,50,0 50,100,0 "
        "SETVAR TILEMODE 0 MVIEW 10,10 200,280 MSPACE");

    const auto viewport = openForRead<AcDbViewport>(acedGetCurViewportObjectId());
    // The corners of MVIEW are sheet coordinates: 200 - 10 and 280 - 10, untouched by the turned
    // UCS of model space.
    EXPECT_DOUBLE_EQ(viewport->width(), 190);
    EXPECT_DOUBLE_EQ(viewport->height(), 270);
    const AcGeVector3d onDisplay =
        currentViewport().view.displayToWorld().inverse() * drawing().ucsxdir();
    EXPECT_EQ(onDisplay, AcGeVector3d::kXAxis);
}

TEST_F(Viewports, VariablesRefuseWhatDoesNotFit) {
    run("SAVEAS C:/plan");
    EXPECT_EQ(variable("DWGPREFIX"), "C:\\");
    EXPECT_EQ(variable("DWGNAME"), "plan.dwg");
    EXPECT_EQ(variable("SCREENSIZE"), "1000,800");

    // The cases cover an unknown name, a read-only variable, a wrong type, a value out of range, a
    // viewport that does not exist and a layer that does not exist.
    const std::pair<const char*, ResultValue> refused[] = {
        {"NOTHING", {RTSHORT, 0}},  {"VIEWSIZE", {RTREAL, 5.0}}, {"TILEMODE", {RTREAL, 0.0}},
        {"TILEMODE", {RTSHORT, 2}}, {"CVPORT", {RTSHORT, 9}},    {"CLAYER", {RTSTR, "absent"}}};
    for (const auto& [name, value] : refused) {
        EXPECT_EQ(acedSetVar(name, *acutBuildList({value})), RTERROR) << name;
    }

    resbuf value{};
    setVariableUnreadable("cvport");
    EXPECT_EQ(acedGetVar("CVPORT", value), RTERROR);
}

}  // namespace
