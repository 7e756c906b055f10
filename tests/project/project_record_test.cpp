// What a drawing keeps of its project, over saves, undo and the releases.

#include <gmock/gmock.h>

#include <numeric>

#include "connect/connect_drawing.h"
#include "drawing/coordinates/floor_frame.h"
#include "gs/hide/hide_model_store.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/memory_filer.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/libraries/qgeom/building.h"
#include "project/database_record.h"
#include "project/dwg_project.h"
#include "project/floor_origin.h"
#include "project/legacy/legacy_keys.h"
#include "project/viewports/viewport_options.h"
#include "project/working_drawing.h"
#include "project/xrefs.h"
#include "store/filing.h"
#include "store/transaction.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/project_fixture.h"
#include "tests/support/product/test_part.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr CommandScope::Checks kAnywhere{true, true, CommandSpace::kEither, true};
// The fixtures' project has a system of this code; its circulation colour, 6, is also the last of
// the three colours a reference reports for it.
constexpr int kWaterSystem = 21;

/// As one command of the host, and so one step for U.
template <class Work>
void inCommand(Work work) {
    UndoHistory& history = acdbWorkingDatabase()->undoHistory();
    history.beginRecord();
    {
        // The scope lives in an inner block so that it ends before endRecord(). What it stores on
        // closing then falls into the same undo step as the work itself.
        const CommandScope command(kAnywhere);
        ASSERT_TRUE(command);
        work();
    }
    history.endRecord();
}

// Files a model of one outline, 5 long, under the entity, the number 1 and the Z axis.
// hasHideModel() must ask with the same number, direction and empty last argument, or it would
// look for another model.
void addHideModel(ZIRNProject& project, AcDbObjectId id) {
    GeometryModel model;
    gm_addLine(model, LineKind::kOutline, {0, 0, 0}, {5, 0, 0});
    project.hideModelStore().storeModel(openForRead(id).get(), 1, AcGeVector3d::kZAxis, model, {});
}

bool hasHideModel(ZIRNProject& project, AcDbObjectId id) {
    return project.hideModelStore().findModel(openForRead(id).get(), 1, AcGeVector3d::kZAxis, {});
}

// Gives a reference into the given file, so a change through it edits that copy of the drawing in
// memory, and it is valid only as long as the file object. Nothing reaches the disk until
// writeTo() is called.
std::string& recordBytes(StoredDrawing& file) {
    return file[file.objectsOfClass("ZIRNDwgProject").at(0).handle].fields;
}

using Connecting = ProjectFixture;
using StoredProject = ConnectedDrawingFixture;

TEST_F(Connecting, TheCommandMakesProjectAndRecord) {
    // The drawing is not connected yet, so there is nothing to store and the call says so, even
    // with true.
    EXPECT_FALSE(project().storeToDrawing(true));
    ASSERT_EQ(acedArxLoad((binaryFolder() / "ZirnConnect.arx").string()), RTNORM);
    // The arguments are the project file, the floor, the origin and a direction. The direction has
    // length 2 on purpose: it comes back as the unit Y axis, so its length is not kept.
    const char* connect = "ZIRNCONNECT C:\\office.epj 2 1000,2000,300 0,2,0";
    EXPECT_THAT(runFailing(connect), HasSubstr("Save the drawing"));
    run("SAVEAS C:\\a.dwg");
    // Each refusal must leave the drawing unconnected, since the same command has to succeed
    // afterwards and would otherwise stop at the existing floor origin.
    EXPECT_THAT(runFailing("ZIRNCONNECT C:\\office.epj 9 0,0 1,0"), HasSubstr("no such floor"));

    run(connect);

    // A successful run leaves a floor origin behind, and that alone makes a second run fail.
    EXPECT_THAT(runFailing(connect), HasSubstr("floor origin already"));
    saveAndRestart();
    EXPECT_EQ(project().projectName(), u"office");
    EXPECT_EQ(project().drawingNumber(), 1);
    // Both reference points lie at 2800 although the origin was given at z 300, so the two heights
    // must not be taken for one another.
    EXPECT_EQ(project().record().referencePointA.z, 2800);
    EXPECT_EQ(project().record().referencePointB.z, 2800);
    EXPECT_EQ(project().floorOrigin(), AcGePoint3d(1000, 2000, 300));
    EXPECT_EQ(project().floorDirection(), AcGeVector3d::kYAxis);
    EXPECT_EQ(project().systems().size(), 11u);
    EXPECT_EQ(project().checkProjectFiles(), 7);
}

TEST_F(StoredProject, EverythingSetComesBackInANewHost) {
    const AcDbObjectId line = appendNew<AcDbLine>();
    const AcDbHandle lineHandle = line.handle();
    // The counter hands out the next number and moves on: 1 and 2 here, then 3 after the restart.
    // A number that came back twice would mean that the save had lost a step.
    EXPECT_EQ(project().nextCounter(), 1);
    EXPECT_EQ(project().nextCounter(), 2);
    const astr guid = project().drawingGuid();
    addHideModel(project(), line);
    project().setDimensionFormat({.kind = 4, .word = 1});
    // This has the same kind as the format before it and so replaces it. One entry with word 9 is
    // expected later, not two.
    project().setDimensionFormat({.kind = 4, .word = 9});
    project().setSecondName(u"Süd");
    const LatestRIOptions indexOptions{1, 2, 3, 4, true, false, 5};
    project().setLatestRIOptions(indexOptions);
    const DrawingPreferences preferences{true, 5.0, false, u"DASHED", 3, true};
    inCommand([&] {
        project().setPreferences(preferences);
        // The viewport's record is the first one of this project, so its number is 1, which is
        // what the main viewport must still be after the restart.
        project().setMainViewportNumber(getCurrentViewportRecord(false, true));
    });

    saveAndRestart();

    EXPECT_EQ(project().drawingGuid(), guid);
    EXPECT_EQ(project().nextCounter(), 3);
    // Object ids hold only for one session while handles are saved with the drawing, so the line
    // has to be found again by its handle.
    EXPECT_TRUE(hasHideModel(project(), drawing().idOfHandle(lineHandle)));
    ASSERT_EQ(project().loadDimensionFormats().size(), 1u);
    EXPECT_EQ(int{project().loadDimensionFormats()[0].word}, 9);
    EXPECT_EQ(project().secondName(), u"Süd");
    LatestRIOptions readOptions;
    EXPECT_TRUE(project().getLatestRIOptions(readOptions));
    EXPECT_EQ(readOptions, indexOptions);
    DrawingPreferences readPreferences;
    copyDrawingPreferences(readPreferences);
    EXPECT_EQ(readPreferences, preferences);
    EXPECT_EQ(project().mainViewportNumber(), 1);
    EXPECT_TRUE(isCurrentMainViewport());
    EXPECT_EQ(isConnectedToCurrentProject(), ProjectConnection::kConnected);
}

TEST_F(StoredProject, ADrawingSentAloneKeepsItsSystems) {
    // The name is read while the project files are at hand, to be compared with what the drawing
    // alone can tell later.
    const ustr lastName = project().systemName(10);
    // Only the drawing is copied. The folder has no project file in it, so whatever is known of
    // the systems after this must come from the drawing's own record.
    writeWholeFile(driveC() / "alone/b.dwg", readWholeFile(driveC() / "p/a.dwg"));
    restartAndOpen("C:\\alone\\b.dwg");
    EXPECT_TRUE(project().isNotInProject());

    // Taking a number changes the project, so the record is written anew while the project is out
    // of reach. The eleven systems must survive that, not be replaced by an empty list.
    inCommand([] { project().nextCounter(); });

    EXPECT_EQ(project().systemColor(kWaterSystem, SystemType::kCirculationWater), 6);
    saveAndRestart();
    EXPECT_EQ(project().projectName(), u"office");
    EXPECT_EQ(project().record().systems.size(), 11u);
    EXPECT_EQ(project().systemName(10), lastName);
    EXPECT_EQ(isConnectedToCurrentProject(), ProjectConnection::kOtherOrNone);
}

// Guards the stored record against an empty project in memory. The counter stands at 1 in the file
// when the live record is destroyed, and storing from the fresh, unloaded one must be refused. If
// it were not, the counter would start over and give 1 again instead of 2.
TEST_F(StoredProject, AProjectThatWasNotLoadedStoresNothing) {
    project().nextCounter();
    saveAndRestart();
    destroyDatabaseRecord();

    EXPECT_FALSE(project().storeToDrawing(true));

    saveAndRestart();
    EXPECT_EQ(project().nextCounter(), 2);
}

// Options and hide models follow the undo steps, but a number once handed out stays used. The
// first command stores scale 2, the second scale 3, a model and the number 1; U takes back the
// second alone.
TEST_F(StoredProject, UndoTakesBackOptionsAndHideModelsButNotTheCounter) {
    const AcDbObjectId line = appendNew<AcDbLine>();
    inCommand([] { project().options().displayScale = 2; });
    inCommand([&] {
        project().options().displayScale = 3;
        project().nextCounter();
        addHideModel(project(), line);
    });

    run("U");

    EXPECT_EQ(project().options().displayScale, 2);
    EXPECT_FALSE(hasHideModel(project(), line));
    // This must find nothing to store after the undo. A new write here would be a change of its
    // own, and REDO would have nothing left to bring back.
    project().storeChanges();
    run("REDO");
    EXPECT_EQ(project().options().displayScale, 3);
    EXPECT_TRUE(hasHideModel(project(), line));
    run("U");
    saveAndRestart();
    EXPECT_EQ(project().options().displayScale, 2);
    // The number 1 was taken in the command that has been undone twice by now, and still the next
    // one is 2, so that no number is given to two things.
    EXPECT_EQ(project().nextCounter(), 2);
}

TEST_F(StoredProject, AnAbortedTransactionTakesBackWhatWasStoredInIt) {
    inCommand([] { project().options().displayScale = 2; });
    {
        // Nothing commits this transaction, so it is aborted where the block ends, after the
        // command inside it has already stored its 3.
        const Transaction aborted;
        inCommand([] { project().options().displayScale = 3; });
    }

    // The live options may still hold the 3 when the abort puts the record back to 2. Storing at
    // this point must take over the record's value, not write the aborted one again.
    project().storeChanges();

    EXPECT_EQ(project().options().displayScale, 2);
}

TEST_F(StoredProject, ACommandThatChangesNothingLeavesTheRecordAlone) {
    addHideModel(project(), appendNew<AcDbLine>());
    // The hide model was added outside a command. This empty command stores whatever is still
    // pending, so that the revision read next is a settled one.
    inCommand([] {});
    // The revision is read from the stored object, not from the live project, because a needless
    // write would show only there.
    const auto revision = [] {
        return openForRead<ZIRNDwgProject>(findProjectObject(kProjectRecordKey))->revision();
    };
    const std::uint64_t before = revision();

    inCommand([] {});

    EXPECT_EQ(revision(), before);
}

TEST_F(StoredProject, TheDataStampWaitsForTheConversions) {
    openForWrite<ZIRNDwgProject>(findProjectObject(kProjectRecordKey))
        ->projectForWrite()
        .record()
        .dataStamp = 20070300;
    // The stamp was changed in the stored object, past the live project, which therefore has to
    // read the record again before anything is saved.
    project().reloadIfRecordChanged();
    saveAndRestart();

    // Without markConverted() this call has no effect: the stamp stays 20070300 over the save, so
    // a later session can still tell that the data needs converting. Once marked, the same call
    // raises it to 20080500.
    project().raiseDataStamp();
    saveAndRestart();
    EXPECT_EQ(project().record().dataStamp, 20070300);

    project().markConverted();
    project().raiseDataStamp();
    saveAndRestart();
    EXPECT_EQ(project().record().dataStamp, 20080500);
}

// A record that cannot be read in full must never be written back from what little was understood
// of it. Each case damages the stored bytes, opens the drawing, gives the project a reason to
// store, saves, and compares the record byte for byte.
TEST_F(StoredProject, ANewerOrDamagedRecordKeepsItsBytes) {
    const StoredDrawing sound(kDrawing);
    // Adding one to the first byte raises the stamp the record begins with, low byte first, from
    // 20080501 to 20080502, newer than this release writes. The other two cases cut off the last
    // two bytes and spoil the last one; both give the unreadable stamp.
    const std::pair<std::function<void(std::string&)>, std::int32_t> cases[] = {
        {[](std::string& bytes) { bytes[0] = static_cast<char>(bytes[0] + 1); }, 20080502},
        {[](std::string& bytes) { bytes.resize(bytes.size() - 2); }, kUnreadableProjectStamp},
        {[](std::string& bytes) { bytes.back() = '\x80'; }, kUnreadableProjectStamp},
    };
    for (const auto& [damage, stamp] : cases) {
        // Every round starts from the sound file, so the damages do not add up.
        StoredDrawing file = sound;
        damage(recordBytes(file));
        // The drawing is closed before its file is replaced, and the restart then reads the
        // damaged file from the disk.
        run("CLOSE");
        file.writeTo(kDrawing);
        restartAndOpen();

        ustr name;
        std::int32_t savedBy = 0;
        EXPECT_EQ(getStoredProjectInfo(nullptr, name, savedBy), stamp);
        // A newer record still tells which release saved it, while an unreadable one gives -1.
        EXPECT_EQ(savedBy, stamp == kUnreadableProjectStamp ? -1 : 20080500);
        // This would make a sound record be stored again at the end of the command, which is what
        // must not happen here.
        inCommand([] { project().nextCounter(); });
        saveAndRestart();
        StoredDrawing saved(kDrawing);
        EXPECT_EQ(recordBytes(saved), recordBytes(file));
    }
}

TEST_F(StoredProject, ThePreviousReleaseGetsAnsiTextsAndItsOwnStamps) {
    project().record().projectName = u"Büro";
    project().options().displayLinetypeName = u"Grün";
    AcDbMemoryFiler filer;
    ASSERT_EQ(project().writeLegacyRecord(filer), Acad::eOk);

    // In ANSI every letter of the name takes one byte, so the zero comes fifth; in UTF-8 the ü
    // would take two. The length is passed because the text contains a zero.
    EXPECT_EQ(filer.bytes().substr(0, 5), std::string("B\xFCro\0", 5));
    // The linetype name is preceded by its length as four bytes, low byte first. The length counts
    // the closing zero: 4 letters and 1 make 5, and 4 + 5 bytes make the 9 compared.
    EXPECT_THAT(filer.bytes(), HasSubstr(std::string("\5\0\0\0Gr\xFCn\0", 9)));
    ZIRNProject read;
    ASSERT_EQ(read.readRecord(filer), Acad::eOk);
    // The reader must use up exactly what the writer wrote; a byte left over would mean that the
    // two disagree on some field.
    EXPECT_EQ(filer.bytesLeft(), 0u);
    EXPECT_EQ(read.projectName(), u"Büro");
    EXPECT_EQ(read.options(), project().options());
    EXPECT_EQ(read.record().recordStamp, 20050400);
    EXPECT_EQ(read.savedByVersion(), 20071101);
}

TEST_F(Connecting, TheStreamHasItsFieldsAtTheirPlaces) {
    // Each ä takes two bytes in the stream, so 150 of them need 300, more than the field holds.
    // The first zero at 254 means that 127 whole letters were kept and that none was cut in half.
    project().record().projectName = ustr(150, u'ä');
    AcDbMemoryFiler filer;
    project().writeRecord(filer);

    // The second argument only chooses the type to read; its value is overwritten. Each call seeks
    // first, so the checks can come in any order.
    const auto valueAt = [&](std::size_t offset, auto value) {
        filer.seek(offset);
        readRaw(filer, value);
        return value;
    };
    EXPECT_EQ(filer.bytes().find('\0'), 254u);
    EXPECT_EQ(valueAt(290, 0.0), 20.0);
    EXPECT_EQ(valueAt(324, std::int16_t{}), 0x111);
    EXPECT_EQ(valueAt(342, 0.0), 175.0);
    EXPECT_EQ(valueAt(410 + 4, std::int16_t{}), SystemType::kSewer);
    EXPECT_EQ(valueAt(998, std::int32_t{}), 20080501);
    EXPECT_EQ(valueAt(1048, std::int32_t{}), 40);
}

TEST_F(Connecting, AFullListOfTheTableHasNoTerminator) {
    auto& table = project().options().table;
    // The list is filled to its full length with the numbers 1 to 2001, all different, so a lost
    // or shifted entry would show in the comparison.
    table[0].resize(2001);
    std::iota(table[0].begin(), table[0].end(), 1);
    table[1] = {7};
    const std::vector<std::int32_t> packed = project().packTable();
    // The full list takes 2001 places and no terminator, the list with the 7 takes 2, and the 8
    // are the terminators of the empty lists. The reader must therefore stop a full list by its
    // length.
    ASSERT_EQ(packed.size(), 2001u + 2 + 8);

    ZIRNProject other;
    other.unpackTable(packed);

    EXPECT_EQ(other.options().table, table);
}

TEST_F(Connecting, AViewportOfAnotherSizeEndsTheListAndNothingElse) {
    project().record().projectName = u"office";
    project().viewportRecords().resize(2);
    AcDbMemoryFiler filer;
    project().writeRecord(filer);
    std::string bytes = filer.bytes();
    // Counted from the end, this is the low byte of the number in front of the last viewport's
    // options. Lowering it gives that viewport another size than the reader knows, while the first
    // one stays intact.
    --bytes[bytes.size() - sizeof(ViewportOptions) - sizeof(std::int32_t)];

    AcDbMemoryFiler damaged(AcDb::kFileFiler, bytes);
    ZIRNProject read;
    // The mismatch is no error: the list ends before the viewport that does not fit, and
    // everything read earlier is kept.
    EXPECT_EQ(read.readRecord(damaged), Acad::eOk);

    EXPECT_EQ(read.projectName(), u"office");
    EXPECT_EQ(read.viewportRecords().size(), 1u);
}

// As long as the drawing has parts, disconnecting keeps the record, and with it the counter,
// though the project's name and floor origin go. Only when the last part is erased does a second
// removal take the whole project dictionary away.
TEST_F(StoredProject, DisconnectingKeepsTheRecordWhilePartsRemain) {
    TestPart::registerClass();
    const AcDbObjectId part = appendNew<TestPart>(PartType::kSegment);
    project().nextCounter();
    EXPECT_TRUE(removeProjectDataFromDrawing());
    project().disconnect();
    project().loadFromDrawing();
    EXPECT_FALSE(hasFloorOrigin());
    EXPECT_EQ(project().projectName(), u"");

    ASSERT_EQ(connectDrawing(&drawing(), "C:\\p\\other.epj", 1), ConnectResult::kConnected);
    EXPECT_EQ(project().projectName(), u"other");
    // The number 1 was handed out under the first project, so the count goes on with 2 under the
    // other one.
    EXPECT_EQ(project().nextCounter(), 2);

    openForWrite(part)->erase();
    EXPECT_TRUE(removeProjectDataFromDrawing());
    project().disconnect();
    saveAndRestart();
    EXPECT_TRUE(findProjectDictionary().isNull());
}

TEST_F(Connecting, AReferenceHasItsOwnLevelAndColours) {
    saveAndConnect(kDrawing, kProjectFile, {0, 0, 2800});
    // The new drawing is itself not connected; only the drawing it attaches has a project. The
    // checks below tell the two apart.
    run("CLOSE\nNEW\nXREF Attach C:\\p\\a.dwg 0,0 1 1 0");
    XRefLister lister;
    ASSERT_TRUE(lister.collect());
    AcDbDatabase* reference =
        openForRead<AcDbBlockTableRecord>(lister.blockIds()[0])->xrefDatabase();

    EXPECT_EQ(floorElevationOf(reference), 2800);
    ProjectDisplaySettings settings;
    SystemDrawInfo system;
    EXPECT_TRUE(getSystemDrawInfo(reference, kWaterSystem, settings, system));
    EXPECT_THAT(system.colours, ElementsAre(5, 1, 6));
    // For an unknown system the call returns false but still sets colours, 7 for all three, so
    // nothing is left over from the system asked before.
    EXPECT_FALSE(getSystemDrawInfo(reference, 999, settings, system));
    EXPECT_THAT(system.colours, ElementsAre(7, 7, 7));
    EXPECT_FALSE(getAnnotationSettings(&drawing(), settings));
    EXPECT_EQ(settings.floorHeight, 2800);
    EXPECT_EQ(settings.overrideColour, kNoOverrideColour);

    // Detaching drops the cached project of the reference. The database pointer taken above must
    // not be used after this.
    run("XREF Detach a");
    EXPECT_EQ(XRefProjectCache::size(), 0u);
}

TEST_F(StoredProject, OtherDrawingsAreReadOrLocked) {
    ustr name;
    EXPECT_EQ(readProjectNameOfDrawingFile(u"C:\\p\\a.dwg", name), ProjectNameStatus::kOk);
    EXPECT_EQ(name, u"office");
    EXPECT_EQ(readProjectNameOfDrawingFile(u"C:\\no.dwg", name),
              ProjectNameStatus::kUnreadableFile);

    // The side database is where a file not open in the editor could be read. The pointer is
    // passed by reference, so the call can redirect it to an open drawing.
    AcDbDatabase side(false, true);
    AcDbDatabase* database = &side;
    AcApDocument* locked = nullptr;
    curDoc()->refuseLocks(true);
    EXPECT_NE(openProjectDrawing(u"C:\\p\\a.dwg", database, locked, false), Acad::eOk);
    // A refused lock must leave the caller's pointer as it was.
    EXPECT_EQ(database, &side);
    curDoc()->refuseLocks(false);
    // The path differs from the open drawing's in case only and must still find it, so the pointer
    // now leads to the live drawing instead of a second copy from the disk.
    ASSERT_EQ(openProjectDrawing(u"C:\\p\\A.DWG", database, locked, false), Acad::eOk);
    EXPECT_EQ(database, &drawing());
    // The document comes back locked, and releasing it is up to the caller.
    EXPECT_EQ(acDocManager()->unlockDocument(locked), Acad::eOk);
}

// Builds a drawing as older releases left it. The constructor adds an empty project dictionary, a
// test fills it with raw objects, and reopen() saves and restarts so that the conversion meets
// them as read from a file. The dictionary's id is good only before reopen(); keys() looks the
// dictionary up again for that reason.
class OldDrawing : public ProjectFixture {
protected:
    OldDrawing() {
        const auto dictionary = acdbNewObject<AcDbDictionary>();
        openForWrite<AcDbDictionary>(drawing().namedObjectsDictionaryId())
            ->setAt(kProjectDictionaryKey, dictionary.get(), dictionaryId);
    }

    /// With one system, code 4 of colour 30, where the release lists them here.
    void addProjectData(std::int32_t stamp) {
        // The fields have no names in the stream, so their order and widths are the format. Null
        // ids still take their places.
        addStoredObject(dictionaryId, LegacyKey::kData, "ZIRNDWG", [=](AcDbDwgFiler& filer) {
            filer.writeInt32(stamp);
            writeFixedString(filer, u"Talo ä", 256, TextEncoding::kAnsi);
            filer.writeInt16(7);
            writeRaw(filer, PackedArray<double, 7>{{1, 2, 3, 4, 0, 0, 150}});
            filer.writeBytes("\3\1\1\2", 4);
            for (int id = 0; id < 4; ++id) {
                filer.writeHardPointerId({});
            }
            // Only stamps before the separate system table have the list inside this object. The
            // flag goes out as a number, 1 or 0, and so serves as the count of the entries that
            // follow.
            const bool listsSystems = stamp < ReleaseStamp::kSystemTableObject;
            writeRaw(filer, PackedArray<std::int16_t, 5>{{5, 2000, 1, 1, listsSystems}});
            if (listsSystems) {
                writeRaw(filer, PackedArray<std::int16_t, 2>{{4, 30}});
                writeFixedString(filer, u"Lämpö", 10, TextEncoding::kAnsi);
            }
            filer.writeHardPointerId({});
            filer.writeDouble(2.5);
            writeRaw(filer, vyldesignoptionstype());
        });
    }

    void reopen() {
        run("SAVEAS C:\\old.dwg");
        restartAndOpen("C:\\old.dwg");
    }

    static std::vector<std::string> keys() {
        std::vector<std::string> names;
        for (const auto& entry : openForRead<AcDbDictionary>(findProjectDictionary())->entries()) {
            names.push_back(entry.name);
        }
        return names;
    }

    AcDbObjectId dictionaryId;
    std::int32_t previousStamp = 0;
};

TEST_F(OldDrawing, Of1999BringsItsOwnSystems) {
    addProjectData(19990300);
    reopen();

    ASSERT_TRUE(project().convertLegacyData(previousStamp));

    saveAndRestart();
    // The conversion reports the stamp it found in the old data, not the one it leaves.
    EXPECT_EQ(previousStamp, 19990300);
    EXPECT_EQ(project().projectName(), u"Talo ä");
    EXPECT_EQ(project().systemColor(4, SystemType::kHeatingFlow), 30);
    EXPECT_EQ(project().systemName(0), u"Lämpö");
}

TEST_F(OldDrawing, Of2004TakesItsKeyedValuesOrTheirDefaults) {
    addProjectData(20010100);
    // This object has a later stamp than the data object, 20040600 against 20010100, and the later
    // one is what the conversion must report.
    addStoredObject(dictionaryId, LegacyKey::kKeyedValues, "ZIRN2001", [](AcDbDwgFiler& filer) {
        writeRaw(filer, PackedArray<std::int32_t, 3>{{20040600, 20040600, 20040600}});
        writeRaw(filer, PackedArray<std::int16_t, 4>{{0, 1, 2026, 0}});
    });
    reopen();

    ASSERT_TRUE(project().convertLegacyData(previousStamp));

    EXPECT_EQ(previousStamp, 20040600);
    EXPECT_EQ(project().record().recordStamp, 20040600);
    saveAndRestart();
    // After a successful conversion both old objects are gone and the new record is the only
    // entry.
    EXPECT_THAT(keys(), ElementsAre(kProjectRecordKey));
    EXPECT_EQ(project().record().dataStamp, 20080500);
    EXPECT_EQ(project().options().modeFlags[0], 3);
    EXPECT_EQ(project().options().realDiameterAbove, 50);
    EXPECT_EQ(project().options().drawSectionMarkBoundary, 0);
    EXPECT_EQ(project().options().overrideColour, -1);
}

// When the import is refused, the old object is the only copy of the project's data. It must
// outlive the save, with no new record beside it that would pass for a converted one.
TEST_F(OldDrawing, ThatCannotBeImportedKeepsItsObjects) {
    addProjectData(20020100);
    reopen();

    EXPECT_FALSE(project().convertLegacyData(previousStamp));

    saveAndRestart();
    EXPECT_THAT(keys(), ElementsAre(LegacyKey::kData));
}

}  // namespace
