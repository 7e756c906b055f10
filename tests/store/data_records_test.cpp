/*
 * Tests the named data records of a drawing: their values, their dictionary, their file layouts
 * and their way into other drawings. The fixture registers the record classes, and its helpers
 * make records and look them up by name. Some tests compare filed bytes with a hand-built
 * `Stream`; others put such bytes into the drawing as stored objects and reopen it, so that they
 * are read as from a file. `RecordUser` stands in for a part that refers to a record.
 */
#include "store/data_records.h"

#include <gmock/gmock.h>

#include "platform/host/database/dictionary.h"
#include "platform/host/database/entity.h"
#include "platform/libraries/qgeom/model.h"
#include "store/data_object.h"
#include "store/variable_ids.h"
#include "tests/support/host/editor_fixture.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/stream.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// An entity that points to a data record, as a part does.
class RecordUser : public AcDbEntity {
public:
    ACRX_DECLARE_MEMBERS(RecordUser)

    explicit RecordUser(AcDbObjectId record = {}) : record(record) {}

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override {
        AcDbEntity::dwgOutFields(filer);
        // A hard pointer makes the record come along when the entity is copied to another drawing.
        // It is filed behind the fields of the base class, and has to be read in that order.
        return filer.writeHardPointerId(record);
    }
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override {
        AcDbEntity::dwgInFields(filer);
        return filer.readHardPointerId(record);
    }

    AcDbObjectId record;
};
ACRX_DXF_DEFINE_MEMBERS(RecordUser, AcDbEntity, "RECORDUSER", "Test");

// A store with one value: the count, the variable's id, and the text with its length. The bytes go
// in as given, so the caller chooses the encoding.
Stream storeWithDescription(std::string_view bytes) {
    return Stream().i32(1).i32(Var::kDescription).text32(bytes);
}

class DataRecords : public EditorFixture {
protected:
    DataRecords() {
        DataObject::rxInit();
        DataObject2::rxInit();
        RecordUser::rxInit();
        // Must follow the `rxInit` calls, since it links the newly registered classes into the
        // runtime class tree.
        acrxBuildClassHierarchy();
    }

    static AcDbObjectId makeRecord(const ustr& name, const ustr& description) {
        const AcDbObjectId id = createDataRecord(name);
        // The opened record is closed at the end of this statement, so callers can open it again
        // at once.
        openForWrite<DataObject2>(id)->storeForWrite().set(Var::kDescription, description);
        return id;
    }

    static ustr descriptionOf(AcDbObjectId record) {
        return openForRead<DataObject2>(record)->store().get(Var::kDescription);
    }

    // Null as long as the drawing has had no record; the first one makes the dictionary.
    static AcDbObjectId dictionary() {
        return openForRead<AcDbDictionary>(drawing().namedObjectsDictionaryId())
            ->idOf("ZIRN_DATADICT");
    }

    static std::vector<std::string> recordNames() {
        std::vector<std::string> names;
        for (const auto& entry : openForRead<AcDbDictionary>(dictionary())->entries()) {
            names.push_back(entry.name);
        }
        return names;
    }

    // Answers what the commands print. The drawing is read anew, so ids from before are of no use
    // and records must be looked up by name again.
    static std::string reopen() { return run("SAVEAS C:/a.dwg\nCLOSE\nOPEN C:/a.dwg"); }
};

TEST_F(DataRecords, GiveTheValuesOfTheirStoreToOtherModules) {
    const auto record = openForWrite<DataObject2>(makeRecord(u"R", u""));
    EXPECT_TRUE(record->setInt16(2001, -2) && record->setInt32(3001, 70000) &&
                record->setBytes(9001, "ab", 2) && record->setBlobArray(22001, {{7}}));

    std::int16_t small = 0;
    std::int32_t large = 0;
    // Only two bytes are asked for, so the third keeps the terminator that the comparison below
    // needs.
    char bytes[3] = "..";
    std::vector<ByteBlock> blocks;
    EXPECT_TRUE(record->getInt16(2001, small) && record->getInt32(3001, large) &&
                record->getBytes(9001, bytes, 2) && record->getBlobArray(22001, blocks));
    EXPECT_EQ(small, -2);
    EXPECT_EQ(large, 70000);
    EXPECT_STREQ(bytes, "ab");
    EXPECT_EQ(record->getBytesLength(9001), 2);
    EXPECT_THAT(blocks, ElementsAre(ByteBlock{7}));
}

TEST_F(DataRecords, LiveUnderTheirNames) {
    EXPECT_TRUE(createDataRecord(u"").isNull());
    EXPECT_FALSE(removeDataRecord(u"Säädin"));
    // Neither a refused name nor a vain removal makes the dictionary.
    EXPECT_TRUE(dictionary().isNull());

    const AcDbObjectId first = makeRecord(u"Säädin", u"first");
    // A second record of the same name takes the place of the first, which is erased.
    const AcDbObjectId second = createDataRecord(u"Säädin");
    EXPECT_TRUE(first.isErased());
    EXPECT_EQ(findDataRecord(u"Säädin"), second);
    EXPECT_EQ(dataRecordName(second), u"Säädin");
    EXPECT_EQ(dataRecordName(dictionary()), u"");
    EXPECT_THAT(recordNames(), ElementsAre("Säädin"));

    EXPECT_TRUE(removeDataRecord(u"Säädin"));
    EXPECT_TRUE(findDataRecord(u"Säädin").isNull());
}

TEST_F(DataRecords, AreFiledInBothLayouts) {
    const AcDbObjectId id = makeRecord(u"R", u"ä");
    // The leading number tells the layout. Here 20085 goes with UTF-8, where ä takes two bytes,
    // and 20054 with the ANSI code page, where it is the single byte E4.
    const Stream current = Stream().i16(20085).then(storeWithDescription("ä"));
    const Stream previous = Stream().i16(20054).then(storeWithDescription("\xE4"));

    EXPECT_EQ(filedFields(*openForRead<DataObject2>(id)), current.bytes());
    {
        // Has to end before the loop below, which expects the current layout from what it files.
        const PreviousReleaseScope scope;
        EXPECT_EQ(filedFields(*openForRead<DataObject2>(id)), previous.bytes());
    }
    // 20055 is read as UTF-8 already. Whichever layout was read, the record is filed in the
    // current one.
    for (const Stream& stream : {previous, Stream().i16(20055).then(storeWithDescription("ä"))}) {
        DataObject2 read;
        EXPECT_EQ(stream.readInto(read), Acad::eOk);
        EXPECT_EQ(filedFields(read), current.bytes());
    }
}

TEST_F(DataRecords, NewerAndDamagedOnesAreSavedBackUntouched) {
    // The first has a number above the current 20085. The second announces nine bytes and has
    // three. The third fails at its last value, 999, after two that can be read.
    const std::pair<const char*, Stream> records[] = {
        {"newer", Stream().i16(20086).raw("anything")},
        {"cut", Stream().i16(20085).i32(1).i32(6004).i32(9).raw("abc")},
        {"unknown id", Stream().i16(20085).i32(3).i32(1000).u8(1).i32(2000).i16(2).i32(999).u8(3)}};
    // Comes first because it makes the dictionary that the stored objects are put into.
    makeRecord(u"sound", u"ä");
    for (const auto& [name, stream] : records) {
        addStoredObject(dictionary(), name, "DataObject2", stream);
    }

    EXPECT_THAT(reopen(), HasSubstr("ERROR: Unknown attributetype!"));
    run("SAVEAS C:/b.dwg");

    StoredDrawing saved("C:\\b.dwg");
    for (const auto& [name, stream] : records) {
        const AcDbObjectId id = findDataRecord(utf82TCHAR(name));
        // A record that can't be read becomes a proxy, which keeps the original bytes and writes
        // them out again on saving. The sound record beside it is read as usual.
        EXPECT_TRUE(openForRead<AcDbObject>(id)->isAProxy()) << name;
        EXPECT_EQ(saved[id.handle()].fields, stream.bytes()) << name;
    }
    EXPECT_EQ(descriptionOf(findDataRecord(u"sound")), u"ä");
}

TEST_F(DataRecords, TravelOverTheClipboardOnce) {
    makeRecord(u"unused", u"stays behind");
    appendNew<RecordUser>(makeRecord(u"DMP", u"damper"));

    // The second paste finds a record "DMP" in the new drawing and uses it, so both pasted
    // entities point to the same one. Nothing refers to "unused", so it isn't copied.
    run("COPYCLIP ALL \"\"\nNEW\nPASTECLIP 0,0\nPASTECLIP 100,0");

    EXPECT_THAT(recordNames(), ElementsAre("DMP"));
    const AcDbObjectId record = findDataRecord(u"DMP");
    EXPECT_EQ(descriptionOf(record), u"damper");
    ASSERT_EQ(modelSpaceEntities().length(), 2);
    for (const AcDbObjectId pasted : modelSpaceEntities()) {
        EXPECT_EQ(openForRead<RecordUser>(pasted)->record, record);
    }
}

TEST_F(DataRecords, CopyReusesARecordOfTheSameName) {
    const AcDbObjectId record = makeRecord(u"DMP", u"damper");
    AcDbDatabase other(true, true);

    const AcDbObjectId copy = copyDataRecordToDatabase(&drawing(), &other, record);

    EXPECT_EQ(copy, findDataRecord(u"DMP", &other));
    EXPECT_EQ(descriptionOf(copy), u"damper");
    // Copying again answers the copy that is there, and copying within one drawing answers the
    // record itself. An object that is no record gives a null id.
    EXPECT_EQ(copyDataRecordToDatabase(&drawing(), &other, record), copy);
    EXPECT_EQ(copyDataRecordToDatabase(&drawing(), &drawing(), record), record);
    EXPECT_TRUE(copyDataRecordToDatabase(&drawing(), &other, dictionary()).isNull());
}

TEST_F(DataRecords, UpgradeReplacesTheOldOnesOnly) {
    makeRecord(u"new", u"three");
    // Records of the old class have no leading layout number, and their text is ANSI: the byte E4
    // has to come out as ä after the upgrade.
    addStoredObject(dictionary(), "a", "DataObject", storeWithDescription("\xE4"));
    addStoredObject(dictionary(), "b", "DataObject", storeWithDescription("two"));
    reopen();
    const AcDbObjectId newRecord = findDataRecord(u"new");
    EXPECT_EQ(filedFields(*openForRead<DataObject>(findDataRecord(u"a"))),
              storeWithDescription("\xE4").bytes());

    {
        // While the dictionary is open for reading it can't be opened for writing. The upgrade
        // then reports failure and leaves the old records as they are, so that it can be tried
        // again.
        const auto inTheWay = openForRead<AcDbDictionary>(dictionary());
        EXPECT_FALSE(upgradeDataRecords());
        EXPECT_EQ(findDataRecord(u"a").objectClass(), DataObject::desc());
    }
    EXPECT_TRUE(upgradeDataRecords());

    EXPECT_THAT(recordNames(), ElementsAre("a", "b", "new"));
    EXPECT_EQ(descriptionOf(findDataRecord(u"a")), u"ä");
    EXPECT_EQ(descriptionOf(findDataRecord(u"b")), u"two");
    // A record that is of the new class already keeps its id, so pointers to it stay valid.
    EXPECT_EQ(findDataRecord(u"new"), newRecord);

    // Announces one value and ends before its content, so not everything can be upgraded.
    addStoredObject(dictionary(), "damaged", "DataObject", Stream().i32(1).i32(Var::kDescription));
    reopen();
    EXPECT_FALSE(upgradeDataRecords());
}

TEST_F(DataRecords, OnlyTheOldClassRefusesEmptyGeometry) {
    DataObject old;
    // The geometry has a length of 0. The old class answers that as a failure, the new one as
    // success, even when it is made from the old object.
    ASSERT_EQ(Stream().i32(1).i32(Var::kProductGeometry).i32(0).readInto(old), Acad::eOk);
    GeometryModel model;

    EXPECT_FALSE(old.getGeometryRecords(Var::kProductGeometry, model));
    EXPECT_TRUE(DataObject2(old).getGeometryRecords(Var::kProductGeometry, model));
}

}  // namespace
