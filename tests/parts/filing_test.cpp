/*
 * Checks that a part survives being written and read: as raw DWG fields of several versions,
 * through DXF, as a proxy, and through undo, clipboard and copying. Expected streams are put
 * together from helpers in field order, head, texts, middle and tail, and readBlock sets the
 * entity's own fields before them and an empty store behind. Tests of single fields use a TestPart
 * in memory, while tests of whole drawings place a part and drive the host with commands. After
 * reopened() the old object ids are no longer valid, so those tests go on with the returned id,
 * with handles or with a fresh list of model space.
 */
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/line.h"
#include "platform/libraries/qgeom/model.h"
#include "platform/windows/files.h"
#include "store/data_records.h"
#include "store/variable_ids.h"
#include "tests/parts/part_fixture.h"
#include "tests/support/catalogue.h"
#include "tests/support/geometry_matchers.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/stream.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

class PartFiling : public PartFixture {
protected:
    static void makeDamper(TestPart& part) {
        part.setSerieId(u"DA1");
        part.setProductKey("DMP-R-200");
        part.setDescription(u"Tuloilma ä");
        part.setShape(std::vector<std::int32_t>{130, 0, 70000});
    }

    static Stream head(int version, char type = 'M', bool pendingUpdate = false) {
        return Stream().i16(version).i8(type).u8(pendingUpdate).xyz(1, 2, 3).xyz(1, 0, 0);
    }

    /// From the shape to the reference list.
    static Stream middle(std::string_view description) {
        // The shape is filed as a count and 16-bit numbers, so the 70000 set by makeDamper is
        // written as 70000 - 65536 = 4464.
        return Stream().i16(3).i16(130).i16(0).i16(4464).text16(description).i16(0).i16(0).i8(0);
    }

    /// The base's block of that damper, in the two layouts that are written.
    static Stream damper(int version, std::string_view description) {
        // Four texts follow the head, and the empty ones still take up their length field. The two
        // pointers at the end are present from version 20054 on; a 20053 block stops before them.
        return head(version)
            .text16("DA1")
            .text16("")
            .text16("DMP-R-200")
            .text16("")
            .then(middle(description))
            .u32(0)
            .i16(0)
            .hardPointer()
            .hardPointer();
    }

    static Stream entityFields() {
        AcDbMemoryFiler filer;
        writeDefaultEntityFields(filer);
        return Stream().raw(filer.bytes());
    }

    // Cuts off the entity's fields by the length they have on a default entity, so the result
    // begins with the part's version number.
    static std::string ownFields(const TestPart& part) {
        return filedFields(part).substr(entityFields().bytes().size());
    }

    /// With the entity's fields before it and an empty store behind.
    static Acad::ErrorStatus readBlock(const Stream& block, TestPart& part) {
        return entityFields().then(block).i32(0).readInto(part);
    }

    static AcDbObjectIdArray referencesOf(AcDbObjectId part) {
        AcDbObjectIdArray ids;
        read(part)->getReferenceIds(ids);
        return ids;
    }

    static AcDbObjectId recordWithByte(const ustr& name, std::uint8_t byte) {
        const AcDbObjectId id = createDataRecord(name);
        // Both kinds of record keep their byte under the same variable, so the values 7 and 8 are
        // what tells the data record from the geometry record later on.
        openForWrite<DataObject2>(id)->setBytes(Var::kProductData, &byte, 1);
        return id;
    }

    static AcDbObjectId partWithRecords() {
        const AcDbObjectId id = place();
        write(id)->setProductDataRecordId(recordWithByte(u"Qmd---A", 7));
        write(id)->setProductGeometryRecordId(recordWithByte(u"Qgm---A", 8));
        return id;
    }
};

TEST_F(PartFiling, BothLayoutsHaveExactlyTheirBytes) {
    TestPart part('M', {1, 2, 3});
    makeDamper(part);

    const std::string current = damper(20085, "Tuloilma \xC3\xA4").bytes();
    // The sum is 52 bytes of head, 20 of texts, 26 from shape to reference list and 14 of tail. In
    // UTF-8 the description takes 11 bytes after its 2-byte length.
    ASSERT_EQ(current.size(), 112u);
    EXPECT_THAT(ownFields(part), StartsWith(current));

    // While this scope lives, the part is filed as version 20054, where ä is the single byte E4
    // and not the two bytes C3 A4.
    const PreviousReleaseScope previous;
    EXPECT_THAT(ownFields(part), StartsWith(damper(20054, "Tuloilma \xE4").bytes()));
}

TEST_F(PartFiling, PartComesBackFromItsFile) {
    const MinimalProject project;
    AcDbObjectId id = place('M', {1234.5, 2, 3});
    makeDamper(*write(id));
    write(id)->setRoomName(u"Hall");
    const astr guid = read(id)->guidText();

    // Object ids last only as long as the open drawing, so the part is found again through the new
    // id; the guid was copied as text beforehand for the comparison.
    id = reopened(id);

    const auto part = read(id);
    EXPECT_EQ(part->serieId(), u"DA1");
    EXPECT_EQ(part->description(), u"Tuloilma ä");
    // The third number comes back as 4464 because the file holds only its low 16 bits.
    EXPECT_THAT(part->shape(), ElementsAre(130, 0, 4464));
    EXPECT_EQ(part->composedProductCode(), "DMP-R");
    EXPECT_EQ(part->roomName(), u"Hall");
    EXPECT_EQ(part->guidText(), guid);
}

TEST_F(PartFiling, DxfCarriesThePositionAlone) {
    const AcDbObjectId id = place('M', {1234.5, 2, 3});
    run("DXFOUT C:\\plan.dxf");
    const std::string text = win::readFile("C:\\plan.dxf").value();
    ASSERT_THAT(text, HasSubstr("ZIRNPart"));
    EXPECT_THAT(text.substr(text.find("ZIRNPart")), HasSubstr("1234.5"));

    AcDbDxfFiler filer;
    read(id)->dxfOutFields(filer);
    // Stands for the data of a derived class. The base must stop in front of this marker and leave
    // it unread, which atSubclassData confirms after dxfInFields has returned.
    filer.writeSubclassMarker("Subclass");
    TestPart copy;
    EXPECT_EQ(copy.dxfInFields(filer), Acad::eEndOfFile);
    EXPECT_THAT(copy.position(), IsAt(1234.5, 2, 3));
    EXPECT_TRUE(filer.atSubclassData("Subclass"));
}

TEST_F(PartFiling, OldestStreamTakesShownCodeFromKeyAndLeavesNothingNewer) {
    TestPart part;
    // Both values belong to newer layouts and are missing from the 9841 stream. Reading has to
    // reset them, or a reused object would mix old and new data; the id of layer 0 merely serves
    // as one that is not null.
    part.setProductCode("NEWER");
    part.setProductDataRecordId(drawing().layerZero());

    // This version has two texts, where the 9910 stream below has three and the 20053 block four.
    // With no product code in the stream, the shown code falls back to the key.
    ASSERT_EQ(readBlock(head(9841).text16("S").text16("K\xE4").then(middle("")).i32(0), part),
              Acad::eOk);

    EXPECT_EQ(part.productKey(), "Kä");
    EXPECT_EQ(part.shownProductCode(), u"Kä");
    EXPECT_EQ(part.getProductCode(), "");
    EXPECT_TRUE(part.productDataRecordId().isNull());
    EXPECT_EQ(part.formatVersion(), 9841);
}

TEST_F(PartFiling, OnlyRunsKeepTheBlocksOfAPendingUpdate) {
    const auto stream = [](char type) {
        Stream old = head(9910, type, true).text16("S").text16("K").text16("C").then(middle(""));
        // Two old blocks, each a byte and two floats, so the last one ends at 30. The two streams
        // differ in the type letter alone: 'D' keeps the blocks and has no cached outline, 'M'
        // gets kBesideBody.
        return old.i32(2).u8(0).f32(0).f32(10).u8(1).f32(20).f32(30);
    };
    TestPart run;
    TestPart other;
    ASSERT_EQ(readBlock(stream('D'), run), Acad::eOk);
    ASSERT_EQ(readBlock(stream('M'), other), Acad::eOk);

    ASSERT_EQ(run.legacyBlocks().size(), 2u);
    EXPECT_EQ(float{run.legacyBlocks()[1].to}, 30);
    GeometryModel model;
    EXPECT_EQ(run.getCachedOutline({0, 0, -1}, 2, model), OutlineState::kNone);
    EXPECT_EQ(other.getCachedOutline({0, 0, -1}, 2, model), OutlineState::kBesideBody);
}

TEST_F(PartFiling, RecordIdsAndUtf8ComeWithTheirVersions) {
    // The three blocks meet at the version limits: 20053 has neither record ids nor UTF-8, 20054
    // adds the ids but still writes ä as E4, and 20055 writes it as C3 A4.
    Stream withoutIds = head(20053).i16(0).i16(0).i16(0).i16(0).then(middle("\xE4")).u32(0).i16(0);
    for (const Stream& block : {withoutIds, damper(20054, "\xE4"), damper(20055, "\xC3\xA4")}) {
        TestPart part;
        ASSERT_EQ(readBlock(block, part), Acad::eOk);
        EXPECT_EQ(part.description(), u"ä");
    }
}

TEST_F(PartFiling, NoCutStreamCountsAsRead) {
    const std::string whole = entityFields().then(damper(20085, "fan")).bytes();
    // Goes through the lengths from nothing up to one byte short of the whole, so a reader that
    // ignores the filer's status after its last field is caught as well.
    for (std::size_t length = 0; length < whole.size(); ++length) {
        AcDbMemoryFiler filer(AcDb::kCopyFiler, whole.substr(0, length));
        TestPart part;
        // The qualified call skips virtual dispatch and runs the base's reader alone, because the
        // stream ends where the base's block ends.
        EXPECT_NE(part.ZIRNPart::dwgInFields(filer), Acad::eOk) << length;
    }
}

TEST_F(PartFiling, NewerAndDamagedPartsAreSavedBackUntouched) {
    const Stream texts = head(20085).i16(0).i16(0).i16(0).i16(0);
    // The first is one version above the current 20085. The second announces a description of 40
    // bytes and brings 16. The third has 30000 where a sound block has 0, with only 20 bytes
    // behind it.
    const Stream streams[] = {
        damper(20086, "newer").i32(0),
        Stream(texts).i16(0).i16(40).raw("cut in the descr"),
        Stream(texts).then(middle("")).u32(0).i16(30000).zeros(20),
    };
    std::vector<AcDbHandle> handles;
    for (const Stream& stream : streams) {
        handles.push_back(appendStoredEntity(drawing(), "TestPart", stream).handle());
    }

    reopened({});
    run("SAVEAS C:\\again.dwg");

    // Handles are kept in the file, unlike object ids, so they lead to the same entities both in
    // the reopened drawing and in the saved copy.
    StoredDrawing saved("C:\\again.dwg");
    for (std::size_t index = 0; index < handles.size(); ++index) {
        EXPECT_TRUE(openForRead(drawing().idOfHandle(handles[index]))->isAProxy()) << index;
        EXPECT_EQ(saved[handles[index]].stream(), bytesFiledBy(drawing(), streams[index]));
    }
}

TEST_F(PartFiling, FullReferenceListOutlastsUndoAndReopening) {
    AcDbObjectId id = place();
    AcDbObjectIdArray lines;
    for (int count = 0; count < 250; ++count) {
        lines.append(appendNew<AcDbLine>());
        ASSERT_TRUE(write(id)->addReference(lines[count]));
    }
    // The list is full at 250, so one more reference is refused and must leave the list as it is.
    EXPECT_FALSE(write(id)->addReference(drawing().layerZero()));

    // Made inside a command so that U has a step to undo. The comparison after it goes by order
    // too, so the line has to return to index 200 and not to the end.
    command([&] { write(id)->removeReference(lines[200]); });
    run("U");
    EXPECT_EQ(referencesOf(id), lines);

    id = reopened(id);
    // The part was placed before the lines and comes first in model space; without it the list
    // holds the new ids of the lines in their old order.
    lines = modelSpaceEntities();
    lines.removeAt(0);
    EXPECT_EQ(referencesOf(id), lines);
    EXPECT_FALSE(read(id)->store.exists(Var::kListOverflow));
}

TEST_F(PartFiling, RecordsTravelOnceThroughTheClipboard) {
    partWithRecords();
    run("COPYCLIP All \"\"\nNEW\nPASTECLIP 0,0\nPASTECLIP 500,0");

    const AcDbObjectId data = findDataRecord(u"Qmd---A");
    const AcDbObjectId geometry = findDataRecord(u"Qgm---A");
    EXPECT_THAT(openForRead<DataObject2>(data)->store().get(Var::kProductData), ElementsAre(7));
    EXPECT_THAT(openForRead<DataObject2>(geometry)->store().get(Var::kProductData), ElementsAre(8));
    // The dictionary that owns the records has two members, one data and one geometry record, so
    // the second paste used what the first had brought.
    EXPECT_EQ(
        openForRead<AcDbDictionary>(openForRead<AcDbObject>(data)->ownerId())->memberIds().length(),
        2);
    ASSERT_EQ(modelSpaceEntities().length(), 2);
    for (const AcDbObjectId copy : modelSpaceEntities()) {
        EXPECT_EQ(read(copy)->productDataRecordId(), data);
        EXPECT_EQ(read(copy)->productGeometryRecordId(), geometry);
    }
}

TEST_F(PartFiling, CopyWithinTheDrawingKeepsItsRecords) {
    const AcDbObjectId original = partWithRecords();
    run("COPY All \"\" 0,0 500,0 \"\"");

    ASSERT_EQ(modelSpaceEntities().length(), 2);
    // The copy is appended behind its original, hence index 1. Its ids must be equal to the
    // original's, since a copy within one drawing shares the records.
    const auto copy = read(modelSpaceEntities()[1]);
    EXPECT_EQ(copy->productDataRecordId(), read(original)->productDataRecordId());
    EXPECT_EQ(copy->productGeometryRecordId(), findDataRecord(u"Qgm---A"));
}

}  // namespace
