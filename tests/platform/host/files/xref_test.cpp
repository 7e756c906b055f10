/*
 * Follows references through loading, reloading, unloading, detaching and failing, with a chain of
 * three files: plan.dwg attaches floor.dwg, which attaches shaft.dwg. The constructor builds the
 * chain and leaves the plan open; each test then changes files or runs commands and looks at the
 * graph from references(), at the notifications from events() and at the number of drawn nodes. An
 * intact chain draws two nodes, one from the floor and one from the shaft.
 */
#include "platform/host/database/xref/xref.h"

#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/graphics/pipeline.h"
#include "platform/windows/files.h"
#include "tests/platform/host/files/files_fixture.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

namespace {

/// The plan refers to "floor", and that to "shaft". Each of the two holds a node.
class Xrefs : public FilesFixture {
protected:
    Xrefs() {
        // Built from the inside out, so that each file exists before it is attached. The last
        // script has no CLOSE, which leaves the plan open.
        run("TSTMAKE 0,0 1 shaft\nSAVEAS C:\\shaft.dwg\nCLOSE\nNEW\n"
            "TSTMAKE 0,0 2 floor\nXREF Attach C:\\shaft.dwg 10,0 1 1 0\nSAVEAS "
            "C:\\floor.dwg\nCLOSE\n"
            "NEW\nXREF Attach C:\\floor.dwg 100,0 1 1 0\nSAVEAS C:\\plan.dwg");
        // Reading the notifications also empties the list, so a test starts without those of the
        // building.
        events();
    }

    AcDbObjectId floor() { return acdbSymbolId(drawing().blockTableId(), "floor"); }

    std::vector<std::pair<std::string, int>> references() {
        std::vector<std::pair<std::string, int>> found;
        for (const AcDbXrefGraphNode& node : acedGetCurDwgXrefGraph()) {
            // Leaves out the open drawing. A reference that is not loaded has another database
            // pointer or none, and so stays in the list with its status.
            if (node.database != &drawing()) {
                found.emplace_back(node.name, node.xrefStatus);
            }
        }
        return found;
    }
};

TEST_F(Xrefs, LoadAfterTheDrawingEachWithItsOwnNotification) {
    reopen(kPlan);

    // "message 3" must wait until the nested shaft has been opened as well.
    EXPECT_THAT(events(), ElementsAre("message 1", "dwgFileOpened C:\\plan.dwg",
                                      "dwgFileOpened C:\\floor.dwg", "dwgFileOpened C:\\shaft.dwg",
                                      "message 3"));
    EXPECT_THAT(references(), ElementsAre(Pair("floor", 1), Pair("shaft", 1)));
    EXPECT_EQ(recordView(drawing()).size(), 2u);
}

TEST_F(Xrefs, AreReadOnlyAndKnowWhereTheyBelong) {
    const AcDbDatabase& content = *xrefDatabaseOf(floor());
    std::string path;

    EXPECT_EQ(content.xrefBlockId(), floor());
    EXPECT_EQ(openForRead<AcDbBlockTableRecord>(content.modelSpaceId())->pathName(path), Acad::eOk);
    EXPECT_EQ(path, "C:\\floor.dwg");
    // Content of a reference cannot be opened for writing, even through a pointer that asks for
    // it.
    EXPECT_FALSE(AcDbObjectPointer<TstNode>(modelOf(content)[0], AcDb::kForWrite));
    AcDbDatabase side(false, true);
    // Opening with all sharing denied succeeds only if the loaded reference no longer holds its
    // file open.
    EXPECT_EQ(side.readDwgFile("C:\\floor.dwg", AcDb::kDenyReadWrite), Acad::eOk);
}

TEST_F(Xrefs, AReloadShowsWhatHasChangedAndNotesTheLoadControl) {
    AcDbDatabase side(false, true);
    requireOk(side.readDwgFile("C:\\shaft.dwg"));
    addNode({}, side.modelSpaceId());
    requireOk(side.saveAs("C:\\shaft.dwg"));
    run("SETVAR XLOADCTL 1");
    events();

    // The name is matched without regard to case, and a nested reference can be reloaded on its
    // own. The old content is let go before the file is opened again.
    EXPECT_EQ(acedXrefReload(std::vector<std::string>{"SHAFT"}), Acad::eOk);

    EXPECT_THAT(events(), ElementsAre("databaseToBeDestroyed", "databaseLeaves",
                                      "dwgFileOpened C:\\shaft.dwg"));
    // The shaft now has two nodes and the floor one.
    EXPECT_EQ(recordView(drawing()).size(), 3u);
    int loadControl = 0;
    const AcDbXrefFileLock lock;
    requireOk(lock.getXloadctlType(acedGetCurDwgXrefGraph().back().btrId, loadControl));
    EXPECT_EQ(loadControl, 1);
    // While the lock above is held, a reload is refused.
    EXPECT_EQ(acdbReloadXref(floor()), Acad::eLockViolation);
}

TEST_F(Xrefs, WhatWasLoadedStaysWhenTheFileIsDamaged) {
    win::writeFile("C:\\floor.dwg", "damaged");

    EXPECT_TRUE(fails("XREF Reload floor"));

    // The failed reload must leave the earlier content of the floor and the shaft in place.
    EXPECT_EQ(recordView(drawing()).size(), 2u);
}

TEST_F(Xrefs, AnUnloadedOneStaysSoOverASave) {
    run("XREF Unload floor\nQSAVE");

    reopen(kPlan);

    // Status 2 is an unloaded reference. The shaft is missing from the list because only the floor
    // leads to it.
    EXPECT_THAT(references(), ElementsAre(Pair("floor", 2)));
    EXPECT_THAT(recordView(drawing()), IsEmpty());
    run("XREF Reload floor");
    EXPECT_EQ(recordView(drawing()).size(), 2u);
}

TEST_F(Xrefs, DetachingTakesTheReferencesAlongAndUBringsAllBack) {
    run("XREF Attach C:\\floor.dwg 200,0 1 1 0\nXREF Detach floor");
    EXPECT_THAT(references(), IsEmpty());
    EXPECT_THAT(modelOf(drawing()), IsEmpty());

    run("U");

    // A single U takes back the detaching but not the attaching before it: two references to the
    // floor, each showing the floor's node and the shaft's.
    EXPECT_EQ(recordView(drawing()).size(), 4u);
}

TEST_F(Xrefs, AMissingFileIsReportedAndTheDrawingOpens) {
    win::deleteFile("C:\\shaft.dwg");

    reopen(kPlan);

    // Only the shaft fails; the floor above it still loads.
    EXPECT_THAT(references(), ElementsAre(Pair("floor", 1), Pair("shaft", AcDb::kXrfFileNotFound)));
    EXPECT_THAT(reports(), ElementsAre(HasSubstr("C:\\shaft.dwg")));
}

TEST_F(Xrefs, AreFoundWhenTheWholeFolderHasMoved) {
    std::filesystem::create_directory(driveC() / "moved");
    for (const char* name : {"plan.dwg", "floor.dwg", "shaft.dwg"}) {
        std::filesystem::rename(driveC() / name, driveC() / "moved" / name);
    }

    reopen("C:\\moved\\plan.dwg");

    // The plan was saved with its references at C:\, where nothing is left, so both have to be
    // found in its new folder.
    EXPECT_EQ(recordView(drawing()).size(), 2u);
}

TEST_F(Xrefs, ACircleEnds) {
    // The shaft is not saved after this, so the circle closes through the open drawing, not
    // through shaft.dwg on disk. The way back to it is listed as unresolved instead of being
    // loaded again.
    run("OPEN C:\\shaft.dwg\nXREF Attach C:\\plan.dwg 0,0 1 1 0");

    EXPECT_THAT(references(), ElementsAre(Pair("plan", 1), Pair("floor", 1),
                                          Pair("shaft", AcDb::kXrfUnresolved)));
    EXPECT_THAT(reports(), Contains(HasSubstr("refer to itself")));
}

}  // namespace
