/*
 * Checks the code that ties the product to an open drawing: floor and user coordinates, stored
 * project paths, undo groups, appending and walking entities, and modules loaded on demand. Each
 * test sets up its drawing through the fixture or through typed commands, calls the function and
 * reads back the drawing, the printed text or the recorded message boxes. Much of this code
 * remembers things between calls, such as the floor origin or a failed module load, so many tests
 * change what lies underneath and ask again.
 */
#include <gmock/gmock.h>

#include "drawing/appending.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/snap_angle.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/coordinates/view_transformation.h"
#include "drawing/drawing_paths.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/object_arrays.h"
#include "drawing/text/messages.h"
#include "drawing/user/command_environment.h"
#include "drawing/user/editor_input.h"
#include "drawing/walkers.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/system_variables.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/records/part_record.h"
#include "platform/siblings/common/common_module.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/ui/user.h"
#include "platform/windows/ui/window.h"
#include "store/product_error.h"
#include "tests/support/geometry_matchers.h"
#include "tests/support/host/editor_fixture.h"
#include "tests/support/posed_entity.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class WorkingDrawing : public EditorFixture {
protected:
    // The result of binding a module is remembered beyond a single test. Releasing here lets the
    // next test start with nothing bound.
    ~WorkingDrawing() override { releaseOptionalModules(); }

    static AcDbObjectId addFloorOrigin(const AcGePoint3d& position, const AcGeVector3d& direction,
                                       int floorId = 1) {
        return appendNew<PosedEntity>(EntityKind::kFloorOrigin,
                                      EntityPose{floorId, position, position, direction});
    }

    static AcDbObjectId addLine(double y) {
        return appendNew<AcDbLine>(AcGePoint3d(0, y, 0), AcGePoint3d(100, y, 0));
    }

    /// Seen from the south, with the origin at (100, 0, 0).
    static void useFrontView() { drawing().setUcs({100, 0, 0}, {1, 0, 0}, {0, 0, 1}); }
};

TEST_F(WorkingDrawing, FloorCoordinatesFollowEraseAndUndoOfTheOrigin) {
    // The origin added below has its x axis along world y, and this point lies 1 beyond it that
    // way, so its floor coordinates are (1, 0, 0). World x then points along negative floor y.
    const AcGePoint3d world(1000, 2001, 300);
    // Without an origin in the drawing, floor coordinates are the same as world coordinates.
    EXPECT_EQ(toFloorPoint(world), world);

    const AcDbObjectId origin = addFloorOrigin({1000, 2000, 300}, {0, 1, 0});
    EXPECT_THAT(toFloorPoint(world), IsAt(1, 0, 0));
    EXPECT_THAT(toFloorVector({1, 0, 0}), IsAt(0, -1, 0));
    EXPECT_EQ(fromFloorPoint({1, 0, 0}), world);

    ASSERT_EQ(acedCommand("_ERASE", origin, ""), RTNORM);
    EXPECT_EQ(toFloorPoint(world), world);
    forgetFloorOrigins();
    EXPECT_EQ(toFloorPoint(world), world);

    // The undo brings back the erased origin, and it has to take effect again with no further call
    // from here.
    run("U");
    EXPECT_THAT(toFloorPoint(world), IsAt(1, 0, 0));
}

TEST_F(WorkingDrawing, FirstLivingOriginOfEachDrawingCounts) {
    FloorFrame frame;
    AcGePoint3d point(7, 7, 7);
    EXPECT_EQ(frame.setFromModelSpace(&drawing()), FloorFrame::kNotSet);
    // A frame that has not been set reports this and leaves the caller's point as it was.
    EXPECT_EQ(frame.toFloorPoint({}, point), FloorFrame::kNotSet);
    EXPECT_THAT(point, IsAt(7, 7, 7));

    const AcDbObjectId first = addFloorOrigin({0, 0, 100}, {1, 0, 0}, 1);
    addFloorOrigin({0, 0, 200}, {1, 0, 0}, 2);
    EXPECT_EQ(floorOriginId(), first);
    // Once the first origin is erased the search has to go on to the next living one, which is
    // that of floor 2.
    openForWrite(first)->erase();
    EXPECT_EQ(frame.setFromModelSpace(&drawing()), FloorFrame::kOk);
    EXPECT_EQ(frame.floorId(), 2);

    acDocManager()->closeDocument(curDoc());
    acDocManager()->newDocument();
    // The new drawing has no origin, and the one found in the closed drawing must not be carried
    // over.
    EXPECT_TRUE(floorOriginId().isNull());
}

TEST_F(WorkingDrawing, StoredPathsLeadToWhatMovedWithTheProject) {
    const auto createProject = [](const std::string& folder) {
        // The folder has to exist before the project file can be created in it, so the order of
        // the two calls matters.
        return win::createFolder(folder) && vyp_createProject(folder + "\\office.epj");
    };
    ASSERT_TRUE(createProject("C:\\job\\pr"));
    // The project folder is compared without regard to case. The rest keeps its leading backslash,
    // which fromProjectRelativePath accepts but does not need.
    EXPECT_EQ(toProjectRelativePath(u"C:\\JOB\\PR\\a\\b.dwg"), u"\\a\\b.dwg");
    EXPECT_EQ(toProjectRelativePath(u"C:\\job\\pr"), u"pr");
    EXPECT_EQ(fromProjectRelativePath(u"\\a\\b.dwg"), u"C:\\job\\pr\\a\\b.dwg");
    EXPECT_EQ(fromProjectRelativePath(u"b.dwg"), u"C:\\job\\pr\\b.dwg");
    // Another drive, a network share and an empty path have no relation to the project folder and
    // pass through both ways unchanged.
    for (const ustr elsewhere : {u"D:\\job\\x.dwg", u"\\\\server\\share\\x.dwg", u""}) {
        EXPECT_EQ(toProjectRelativePath(elsewhere), elsewhere);
        EXPECT_EQ(fromProjectRelativePath(elsewhere), elsewhere);
    }

    // The path starts with the same letters as the project folder but lies beside it, not inside.
    // It is stored as the project folder, then a single dot as a divider, then the way from there
    // to the file, so both the old place and the relative route are kept.
    const ustr beside = u"C:\\job\\pr2\\x.dwg";
    const ustr stored = toProjectRelativePath(beside);
    EXPECT_EQ(stored, u"C:\\job\\pr\\.\\..\\pr2\\x.dwg");
    EXPECT_EQ(shownPathOf(stored), beside);

    ASSERT_TRUE(createProject("C:\\copy\\pr"));
    // With the project now in C:\copy\pr the route would lead to C:\copy\pr2\x.dwg. No such file
    // exists yet, so the old place is given; once the file has been written, the new place wins.
    EXPECT_EQ(fromProjectRelativePath(stored), beside);
    win::createFolder("C:\\copy\\pr2");
    win::writeFile("C:\\copy\\pr2\\x.dwg", "a drawing");
    EXPECT_EQ(fromProjectRelativePath(stored), u"C:\\copy\\pr2\\x.dwg");

    Catalogue::close();
    // With the catalogue closed there is no project folder to start from. The stored form still
    // yields its old place, while a purely relative path comes back as it is.
    EXPECT_EQ(fromProjectRelativePath(stored), beside);
    EXPECT_EQ(fromProjectRelativePath(u"\\b.dwg"), u"\\b.dwg");
}

TEST_F(WorkingDrawing, UndoGroupIsOpenedOnceAndTakenBackWhole) {
    beginUndoGroup();
    run("LINE 0,0 1,0 \"\"");
    // The second begin joins the group that is already open, so one end closes it and a single U
    // removes both lines.
    beginUndoGroup();
    run("LINE 0,1 1,1 \"\"");
    endUndoGroup();
    ASSERT_EQ(modelSpaceEntities().length(), 2);
    run("U");
    EXPECT_TRUE(modelSpaceEntities().isEmpty());
}

TEST_F(WorkingDrawing, VariableOfAnotherTypeIsNotRead) {
    std::int16_t value = 5;
    // DWGNAME holds text, not a short integer. The call fails and sets the output to 0 instead of
    // leaving the 5.
    EXPECT_FALSE(getShortVar(u"DWGNAME", value));
    EXPECT_EQ(value, 0);
    EXPECT_TRUE(getDrawingPathName().ends_with(u"\\Drawing1.dwg"));
}

TEST_F(WorkingDrawing, SnapAngleGuardsRestoreInTurn) {
    SnapAngle::setSnapAngle(0.25);
    {
        const UndoableSnapAngleFromVector north({0, 1, 0});
        {
            const UndoableSnapAngleFromVector south({0, -1, 0});
            // The angle of (0, -1) is given as three quarter turns, not as minus one. Each guard
            // puts back the angle it found, so leaving the inner block returns to north and
            // leaving the outer one to 0.25.
            EXPECT_DOUBLE_EQ(SnapAngle::getSnapAngle(), 3 * AcGe::kHalfPi);
        }
        EXPECT_DOUBLE_EQ(SnapAngle::getSnapAngle(), AcGe::kHalfPi);
    }
    EXPECT_DOUBLE_EQ(SnapAngle::getSnapAngle(), 0.25);
}

TEST_F(WorkingDrawing, UserCoordinatesAgreeWithTheHost) {
    useFrontView();
    AcGeMatrix3d userToWorld;
    AcGePoint3d point(1, 2, 3);
    ASSERT_TRUE(getUcsMatrix(userToWorld) && ucsToWcs(point));
    // The user's axes are world x, world z and, as their cross product, negative world y. From the
    // origin at (100, 0, 0) the point (1, 2, 3) lands on (100 + 1, -3, 2).
    EXPECT_THAT(point, IsAt(101, -3, 2));
    EXPECT_EQ(userToWorld * AcGePoint3d(1, 2, 3), point);
    EXPECT_THAT(viewDirection(), IsAt(0, 0, 1));

    // If one of the variables cannot be read the matrix is set to identity, so no mixture of old
    // and new axes is left in it.
    setVariableUnreadable("UCSYDIR");
    EXPECT_FALSE(getUcsMatrix(userToWorld));
    EXPECT_EQ(userToWorld, AcGeMatrix3d::kIdentity);
}

TEST_F(WorkingDrawing, FrontViewTurnsPartsAndLooksBesideRisers) {
    useFrontView();
    const ViewTransformationHelper view;
    EXPECT_FALSE(view.isPlanView());

    dwptype part;
    part.position = AcGePoint3d(100, 0, 50);
    part.ports[0].offset = AcGeVector3d(0, 0, 10);
    part.portCount = 1;
    view.toViewPartRecord(part);
    // Less the origin, the position is (0, 0, 50), and world z is the view's y. The port offset is
    // a vector, so it is turned but not shifted.
    EXPECT_THAT(part.position.get(), IsAt(0, 50, 0));
    EXPECT_THAT(part.ports[0].offset.get(), IsAt(0, 10, 0));

    AcGeVector3d side;
    bool alongView = true;
    // Both elements rise along z, and the second stands 4 further along y. The side found for the
    // first is the y axis. alongView starts as true so that the call has to write the false.
    const LineElement risers[] = {{{0, 0, 0}, {0, 0, 9}, {}}, {{0, 4, 3}, {0, 4, 9}, {}}};
    view.sideDirection(risers, 0, side, alongView);
    EXPECT_THAT(side, IsAt(0, 1, 0));
    EXPECT_FALSE(alongView);
    // This element runs along world y, straight into the front view, and so counts as lying along
    // it.
    const LineElement northwards[] = {{{0, 0, 0}, {0, 9, 0}, {}}};
    view.sideDirection(northwards, 0, side, alongView);
    EXPECT_TRUE(alongView);
}

TEST_F(WorkingDrawing, TypedTextIsNeverAFormat) {
    // The percent sign comes from the argument, not from the format. It has to be printed as it
    // is; a second pass of formatting would look for an argument that is not there.
    printWideMessage("\nOwner: %s", u"Mäki 100%s");
    EXPECT_EQ(takePrintedText(), "\nOwner: Mäki 100%s");
}

TEST_F(WorkingDrawing, AnUnusableLayerIsToldInABox) {
    showLayerLockedMessage();

    EXPECT_THAT(win::transcript(), testing::Contains(HasSubstr("Layer is off/frozen/locked.")));
}

TEST_F(WorkingDrawing, WaitCursorGivesTheEarlierCursorBack) {
    const unsigned before = win::currentCursor();
    {
        const WaitCursor waiting;
        EXPECT_EQ(win::currentCursor(), WaitCursor::kHourglass);
    }
    EXPECT_EQ(win::currentCursor(), before);
}

TEST_F(WorkingDrawing, CrossingWindowNamesHandlesWhicheverWayItIsDrawn) {
    const std::string expected = addLine(0).handle().ascii() + " ";
    const AcDbObjectId second = addLine(10);
    addLine(500);
    // The corners are given from right to left and from top to bottom. The lines run from x = 0 to
    // 100 and so only cross the window; those at y = 0 and 10 are caught, and the one at 500 is
    // outside. One space separates the handles and none follows the last.
    char* handles = crossingWindowHandles(60, 20, 40, -20);
    EXPECT_EQ(handles, expected + second.handle().ascii());
    // The caller owns the returned buffer and has to release it with free, not delete.
    std::free(handles);
}

TEST_F(WorkingDrawing, CurrentSpaceIsThePaperOfALayout) {
    // TILEMODE 0 switches to a layout, so the current space is paper space. Appending to model
    // space is not affected by it.
    setShortVar(u"TILEMODE", 0);
    AcDbObjectId id;
    ASSERT_EQ(appendToCurrentSpace(new AcDbLine, id), Acad::eOk);
    // The entity can be opened for writing here because the append has already closed it.
    EXPECT_FALSE(isInModelSpace(*openForWrite(id)));
    ASSERT_EQ(appendToModelSpaceAndClose(new AcDbLine, id), Acad::eOk);
    EXPECT_TRUE(isInModelSpace(*openForWrite(id)));
}

TEST_F(WorkingDrawing, EntityOfAnXrefReadsIntoAnotherDatabase) {
    AcDbDatabase floor;
    appendEntity(std::make_unique<AcDbLine>(), floor.modelSpaceId());
    requireOk(floor.saveAs("C:\\floor.dwg"));
    AcDbObjectId xref;
    requireOk(acdbAttachXref(drawing(), "C:\\floor.dwg", "floor", xref));
    const auto line =
        openForRead(openForRead<AcDbObject>(xrefDatabaseOf(xref)->modelSpaceId())->memberIds()[0]);

    EXPECT_TRUE(readsIntoOtherDatabase(line.get()));
    EXPECT_FALSE(readsIntoOtherDatabase(openForRead(addLine(0)).get()));
    // The same entity no longer counts while this command runs. The name is cleared afterwards so
    // that it does not affect later code.
    setRunningCommandName("PASTECLIP");
    EXPECT_FALSE(readsIntoOtherDatabase(line.get()));
    setRunningCommandName({});
}

TEST_F(WorkingDrawing, WalkPassesOverErasedEntitiesAndStopsAtItsEnd) {
    openForWrite(addLine(0))->erase();
    const AcDbObjectId living = addLine(1);
    const auto space = openForRead<AcDbBlockTableRecord>(drawing().modelSpaceId());
    const BlockRecordWrapperEx walk(*space, AcDb::kForWrite);
    std::vector<AcDbObjectId> visited;
    for (const auto entity : walk) {
        visited.push_back(entity->objectId());
    }
    EXPECT_THAT(visited, ElementsAre(living));
    // Reading or stepping past the end throws instead of yielding a null entity.
    EXPECT_THROW(*walk.end(), ProductError);
    EXPECT_THROW(++walk.end(), ProductError);
}

TEST_F(WorkingDrawing, RecordsKeepThePosesOfPartsInOrder) {
    const AcDbObjectId run =
        appendNew<PosedEntity>(EntityKind::kSegment, EntityPose{'D', {1, 0, 0}, {2, 0, 0}});
    const AcDbObjectId hole = appendNew<PosedEntity>(EntityKind::kVoidProvision);
    ZIRNObjRefArray recorded;
    // Five objects are offered and three are kept: the plain line and the floor origin are passed
    // over, and the repeated run is recorded twice.
    for (const AcDbObjectId id : {run, addLine(0), addFloorOrigin({}, {1, 0, 0}), hole, run}) {
        recorded.addObject(openForRead(id).get());
    }
    EXPECT_THAT(recorded.ids(), ElementsAre(run, hole, run));

    int index = -1;
    AcGePoint3d end;
    // The search starts at index 1 and so skips the run at 0 and finds the one at 2. The hole
    // stands at 1 and is missed by a search from 2. An index past the end gives a null id.
    EXPECT_TRUE(recorded.find(run, index, 1) && recorded.getSecondPoint(index, end));
    EXPECT_EQ(index, 2);
    EXPECT_THAT(end, IsAt(2, 0, 0));
    EXPECT_FALSE(recorded.contains(hole, 2));
    EXPECT_TRUE(recorded.idAt(3).isNull());

    recorded.clear();
    EXPECT_FALSE(recorded.contains(run));
}

TEST_F(WorkingDrawing, ElectricalModuleIsLoadedWhenFirstNeeded) {
    EXPECT_FALSE(qmeInterface().isLoaded());
    // qmeInterface merely reports the present state, while bindQmeInterface loads the module if
    // needed.
    const IQmeInterface& electrical = bindQmeInterface();
    ASSERT_TRUE(electrical.isLoaded());
    EXPECT_THAT(takePrintedText(), HasSubstr("\nQmePlugin loaded - ok\n"));

    const AcGeBoundBlock3d box({}, {9, 0, 0}, {0, 9, 0}, {0, 0, 9});
    AcDbObjectId board;
    // The function is fetched by name from a module already in memory, so this has to follow the
    // bind.
    win::findExport<decltype(qme_add_box)>(win::moduleByName("Rod16.ude"), "qme_add_box")(
        drawing(), QmeType::kSwitchboard, box, board);
    EXPECT_TRUE(electrical.isCarrierOrSwitchboard(board));
    EXPECT_FALSE(electrical.isCableCarrier(board));
    EXPECT_TRUE(electrical.entityInside(board, box));
    EXPECT_FALSE(electrical.isModuleEntity(addLine(0)));
}

TEST_F(WorkingDrawing, MissingModuleIsTriedOnlyOnce) {
    int application = -1;
    EXPECT_FALSE(bindAECCollision().isAvailable());
    EXPECT_FALSE(bindQmcInterface().selectApp(application));
    // The module is available from here on, but the failed attempt above is remembered. Another
    // load is not tried until releaseOptionalModules has cleared that memory.
    ASSERT_TRUE(acrxDynamicLinker()->loadModule("QMCommon17.arx"));
    EXPECT_FALSE(bindQmcInterface().isLoaded());

    releaseOptionalModules();
    EXPECT_TRUE(bindQmcInterface().selectApp(application));
    EXPECT_EQ(application, kDesignApplication);
}

TEST_F(WorkingDrawing, AModuleThatLacksItsFunctionsIsToldOnce) {
    const std::string posingAsCommon = "C:\\QMCommon17.arx";
    // The file has the expected name but the contents of another module, so it loads and the
    // functions looked up in it are missing.
    win::writeFile(posingAsCommon, *win::readFile(*win::findModuleFile("Qme17.arx")));
    const win::HeldModule module(win::loadLibrary(posingAsCommon));
    ASSERT_TRUE(module);

    EXPECT_FALSE(bindQmcInterface().isLoaded());
    EXPECT_FALSE(bindQmcInterface().isLoaded());

    // Two binds failed, yet the transcript holds exactly one message.
    EXPECT_THAT(win::transcript(), ElementsAre(HasSubstr("Version conflict with DEVurize16.ved")));
}

}  // namespace
