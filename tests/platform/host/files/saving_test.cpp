/*
 * Checks saving and reading back: contents, order of objects, handles, pictures, file attributes
 * and what happens when a save fails. Tests either reopen the file in a restarted host, read it
 * into a second database, or inspect the stored objects directly. Byte comparison serves as the
 * strictest check, since a drawing that was read completely must be written identically. The tests
 * on side databases cover files used without a document and the refusals while a document holds
 * the same file.
 */
#include <cstdlib>

#include "platform/host/database/block_record.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/symbol_records.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "tests/platform/host/files/files_fixture.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class Saving : public FilesFixture {};

TEST_F(Saving, WhatIsSavedComesBackAndIsSavedAlike) {
    const AcDbObjectId b = addNode({});
    const AcDbObjectId c = addNode({});
    // The partners include a null id between two real ones, which must keep its place on reading.
    // Both partners were added earlier, so model space lists them before this node.
    const AcDbObjectId a = addNode({{1000.5, -2, 0.25},
                                    12.5,
                                    "Tuloilma ä Ω",
                                    {b, {}, c},
                                    makeLayer("HP"),
                                    TstData::add(drawing(), "R1", 7)});
    // Extended data belongs to an application name, which is registered before the data is
    // attached.
    acdbRegApp("APP");
    requireOk(openForWrite(a)->setXData(acutBuildList({{1001, "APP"}, {1000, "1018=7"}}).get()));
    drawing().setElevation(2700);
    // Handles survive the restart, ids do not.
    const AcDbHandle handles[] = {b.handle(), c.handle(), a.handle()};
    win::createFolder("C:\\proj");
    save("C:\\proj\\plan.dwg");

    // Other case and other slashes name the same file, as Windows paths do.
    reopen("c:/PROJ/Plan.DWG");

    ASSERT_THAT(modelOf(drawing()),
                ElementsAre(byHandle(handles[0]), byHandle(handles[1]), byHandle(handles[2])));
    const TstNode::Fields read = fieldsOf(byHandle(handles[2]));
    EXPECT_EQ(read.centre, AcGePoint3d(1000.5, -2, 0.25));
    EXPECT_EQ(read.radius, 12.5);
    EXPECT_EQ(read.text, "Tuloilma ä Ω");
    EXPECT_THAT(read.partners,
                ElementsAre(byHandle(handles[0]), AcDbObjectId(), byHandle(handles[1])));
    EXPECT_EQ(acdbSymbolName(read.markLayer), "HP");
    EXPECT_EQ(openForRead<TstData>(read.data)->value(), 7);
    // The first item of the list is the application name, so the string is in the next one.
    EXPECT_STREQ(openForRead(byHandle(handles[2]))->xData("APP")->rbnext->resval.rstring, "1018=7");
    EXPECT_EQ(drawing().elevation(), 2700);

    save(kOther);
    // The two files have different names and were saved at different moments, so neither may leave
    // a trace in the bytes.
    EXPECT_EQ(bytesOfFile(kOther), bytesOfFile("C:\\proj\\plan.dwg"));
}

TEST_F(Saving, AnotherProcessReadsTheDrawingAndWritesTheSameBytes) {
    addNode({{1, 2, 3}, 4, "ä", {addNode({})}});
    save(kPlan);
    // The script uses relative names, so the command below first changes to the folder that stands
    // for drive C.
    writeWholeFile(driveC() / "again.scr", "LOAD HostTest.arx\nOPEN plan.dwg\nSAVEAS other.dwg\n");

    const std::string command = "cd '" + driveC().string() + "' && KORVEX_SETTINGS=settings '" +
                                (binaryFolder() / "achost").string() + "' again.scr > output";
    // Stops the test when the program fails, with its output as the message, since there would be
    // no file to compare.
    ASSERT_EQ(std::system(command.c_str()), 0) << readWholeFile(driveC() / "output");

    EXPECT_EQ(bytesOfFile(kOther), bytesOfFile(kPlan));
}

TEST_F(Saving, ErasedObjectsAreLeftOutAndTheirHandlesNeverReturn) {
    const AcDbObjectId kept = addNode({});
    const AcDbObjectId erased = addNode({});
    // Leaves a reference to an object that will not be in the file; it has to be read back as a
    // null id in the same place.
    openForWrite<TstNode>(kept)->edit().partners = {erased};
    openForWrite(erased)->erase();
    const AcDbHandle erasedHandle = erased.handle();
    save(kPlan);

    reopen(kPlan);

    ASSERT_EQ(modelOf(drawing()).size(), 1u);
    EXPECT_THAT(fieldsOf(modelOf(drawing())[0]).partners, ElementsAre(AcDbObjectId()));
    // The erased node is not stored, yet its handle counts as used, so the file must carry the
    // next free handle and not derive it from the objects present.
    EXPECT_GT(addNode({}).handle(), erasedHandle);
}

TEST_F(Saving, WhatNoDrawingOpensWithoutCannotBeErased) {
    for (const AcDbObjectId root : {drawing().layerZero(), drawing().blockTableId()}) {
        EXPECT_EQ(openForWrite<AcDbObject>(root)->erase(), Acad::eNotApplicable);
    }
}

TEST_F(Saving, AnIdOfAnotherDrawingIsReportedAndSavedAsNull) {
    // A layer of a different database: its handle would mean something else in this file, so the
    // save goes through but writes null and reports the node.
    AcDbDatabase other;
    const AcDbHandle node = addNode({.markLayer = other.layerZero()}).handle();

    save(kPlan);

    EXPECT_THAT(reports(),
                ElementsAre(HasSubstr("TstNode " + node.ascii() + " refers to another")));
    AcDbDatabase side(false, true);
    requireOk(side.readDwgFile(kPlan, AcDb::kDenyNone));
    EXPECT_TRUE(fieldsOf(side.idOfHandle(node)).markLayer.isNull());
}

TEST_F(Saving, TablesComeBeforeEntitiesAndDictionariesLast) {
    TstData::add(drawing(), "R1", 1);
    addNode({});
    // Both are made after the node, so writing in order of creation would put them behind it.
    makeLayer("LATE");
    makeBlock("LATE");
    save(kPlan);

    std::vector<std::string> classes;
    for (const StoredDrawing::Object& object : StoredDrawing(kPlan).objects) {
        classes.push_back(object.storedClass.name);
    }
    // Gives the position just behind the last object of a class: for A, B, A, C the answer for A
    // is 3. A class that does not occur gives 0.
    const auto last = [&](const char* name) {
        return classes.rend() - std::find(classes.rbegin(), classes.rend(), name);
    };
    EXPECT_LT(last("AcDbLayerTableRecord"), last("AcDbBlockTableRecord"));
    EXPECT_LT(last("AcDbBlockTableRecord"), last("TstNode"));
    EXPECT_LT(last("TstNode"), last("TstData"));
}

TEST_F(Saving, OnlyChangedEntitiesDrawTheirPictureAgain) {
    addNode({});
    const AcDbHandle changed = addNode({}).handle();
    const AcDbHandle marked = addNode({}).handle();
    save(kPlan);
    EXPECT_EQ(hostTest().proxyGraphicsDrawn, 3);

    reopen(kPlan);
    openForWrite<TstNode>(byHandle(changed))->edit().radius = 2;
    // Opening for reading is enough here: the call marks the picture as outdated without an edit
    // to the fields.
    openForRead(byHandle(marked))->recordGraphicsModified();
    save(kPlan);

    // The restart set the counter back, so this counts the second save: the edited node and the
    // marked one. The third keeps the picture read from the file, which the loop below confirms is
    // not empty.
    EXPECT_EQ(hostTest().proxyGraphicsDrawn, 2);
    for (const StoredDrawing::Object& node : StoredDrawing(kPlan).objectsOfClass("TstNode")) {
        EXPECT_NE(node.graphics, "");
    }
}

TEST_F(Saving, ThePreviousReleaseIsInForceOnlyWhileObjectsAreWritten) {
    const AcDbHandle node = addNode({.text = "lost in the old layout"}).handle();
    // Drops the lines from setting up, so that the list below starts with the command.
    events();

    run("SAVEAS _PREVIOUS C:\\plan.dwg");

    // The store version is set after beginSave and back at 0 before saveComplete, so code reacting
    // to either event never sees it in force.
    EXPECT_THAT(events(), ElementsAre("commandWillStart SAVEAS", "beginSave C:\\plan.dwg",
                                      "storeVersion 200711", "storeVersion 0",
                                      "saveComplete C:\\plan.dwg", "commandEnded SAVEAS"));
    // The stream begins with the version, so its first byte shows which layout was written.
    EXPECT_EQ(StoredDrawing(kPlan)[node].stream()[0], TstNode::kPreviousVersion);
}

TEST_F(Saving, AWriterThatThrowsFailsTheSaveAndTheOldFileStays) {
    const AcDbObjectId node = addNode({});
    save(kPlan);
    const std::string before = bytesOfFile(kPlan);
    openForWrite<TstNode>(node)->edit().radius = 2;
    hostTest().writerThrows = true;

    EXPECT_TRUE(fails("SAVEAS _PREVIOUS C:\\plan.dwg"));

    EXPECT_THAT(reports(),
                Contains(HasSubstr("Cannot save C:\\plan.dwg: TstNode " + node.handle().ascii())));
    EXPECT_EQ(bytesOfFile(kPlan), before);
    EXPECT_TRUE(drawing().isModified());
    // The failed save had set the version for the previous release; it must be reset on this way
    // out too, or later saves would use the old layout.
    EXPECT_EQ(hostTest().storeVersion, 0);
}

TEST_F(Saving, KeepsPermissionsAndSymbolicLinks) {
    namespace fs = std::filesystem;
    save(kPlan);
    // As long as the document has the file open, saving a side database to it is refused.
    run("CLOSE");
    // Mode 0620, which a newly created file would hardly get by default, so finding it again means
    // it was carried over.
    const fs::perms shared =
        fs::perms::owner_read | fs::perms::owner_write | fs::perms::group_write;
    fs::permissions(driveC() / "plan.dwg", shared);
    fs::create_symlink("plan.dwg", driveC() / "other.dwg");

    AcDbDatabase side;
    addNode({}, side.modelSpaceId());
    // Saves through the link: the new contents must land in plan.dwg, and the link must not be
    // replaced by a file of its own.
    requireOk(side.saveAs(kOther));

    EXPECT_TRUE(fs::is_symlink(driveC() / "other.dwg"));
    EXPECT_EQ(fs::status(driveC() / "plan.dwg").permissions(), shared);
    EXPECT_EQ(StoredDrawing(kPlan).objectsOfClass("TstNode").size(), 1u);
}

class SideDatabases : public FilesFixture {};

TEST_F(SideDatabases, TheFileOfADocumentCanOnlyBeReadWithoutDenying) {
    save(kPlan);
    AcDbDatabase side(false, true);

    // The document holds the file, so a request to deny others access is refused, even with the
    // path spelled differently. Reading without denying works, but saving over the file is refused
    // with the same status.
    EXPECT_EQ(side.readDwgFile("c:/PLAN.dwg", AcDb::kDenyWrite), 72);
    EXPECT_EQ(side.readDwgFile(kPlan, AcDb::kDenyReadWrite), 72);
    EXPECT_THAT(reports(), IsEmpty());
    EXPECT_EQ(side.readDwgFile(kPlan, AcDb::kDenyNone), Acad::eOk);
    EXPECT_EQ(side.saveAs(kPlan), 72);
}

TEST_F(SideDatabases, AreReadChangedAndSavedInPlace) {
    const AcDbHandle node = addNode({}).handle();
    save(kPlan);
    // Releases the file; otherwise the read below, which denies access to others, would be
    // refused.
    run("CLOSE");

    AcDbDatabase side;
    requireOk(side.readDwgFile("c:/plan.dwg", AcDb::kDenyReadWrite));
    EXPECT_TRUE(win::isSamePath(side.originalFileName(), kPlan));
    std::string path;
    EXPECT_NE(openForRead<AcDbBlockTableRecord>(side.modelSpaceId())->pathName(path), Acad::eOk);
    openForWrite<TstNode>(side.idOfHandle(node))->edit().radius = 9;
    // The database that denies others access must still be able to replace the file itself.
    requireOk(side.saveAs(side.getFilename()));

    run("OPEN C:\\plan.dwg");
    EXPECT_EQ(fieldsOf(byHandle(node)).radius, 9);
}

TEST_F(SideDatabases, ARefusedFileChangesNothing) {
    AcDbDatabase side;
    const AcDbObjectId node = addNode({}, side.modelSpaceId());

    EXPECT_EQ(side.readDwgFile(""), Acad::eInvalidInput);
    EXPECT_EQ(side.readDwgFile(kPlan), Acad::eFileNotFound);
    // A folder exists but is no drawing, so the answer differs from that for a missing file.
    EXPECT_EQ(side.readDwgFile("C:\\"), Acad::eNotADrawing);

    // The node added beforehand is still there, so a refusal has to come before the old contents
    // are discarded.
    EXPECT_THAT(modelOf(side), ElementsAre(node));
}

}  // namespace
