/*
 * Checks how a part is identified and described to others: guids, device ids, property texts,
 * running indexes, extended data, connection descriptions and exchange records, with ports,
 * collision warnings and database queries at the end. Most groups are other names for PartFixture,
 * so they share its setup and differ only in how they are reported. A change that a test means to
 * take back has to run inside command(), which gives U or the transaction something to undo. The
 * warning list is shared by the whole program and is therefore emptied before and after use.
 */
#include "drawing/database_queries.h"
#include "drawing/extended_data.h"
#include "drawing/text/text_conversion.h"
#include "parts/connection_info.h"
#include "parts/part_classify.h"
#include "parts/part_dwp.h"
#include "parts/port_array.h"
#include "parts/running_index.h"
#include "parts/warnings.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/symbol_table.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/records/exchange_record.h"
#include "platform/records/product_records.h"
#include "project/project.h"
#include "store/open_guards.h"
#include "store/product_error.h"
#include "store/variable_ids.h"
#include "tests/parts/part_fixture.h"
#include "tests/support/catalogue.h"
#include "tests/support/geometry_matchers.h"

using testing::ElementsAre;
using testing::EndsWith;

namespace {

using PartIdentity = PartFixture;
using PartExchange = PartFixture;
using Description = PartFixture;

// Formats as "G1 TK-007": the group text, the index text, then the number 7 padded to three
// digits.
RunningIndexRecord fanIndex() {
    RunningIndexRecord index;
    index.number = 7;
    index.digits = 3;
    index.text = u"TK";
    index.description = u"fan";
    index.groupId = 1;
    index.groupText = u"G1";
    index.groupDescription = u"units";
    return index;
}

// Reads the string member of every item, so it suits only entities whose extended data consist of
// strings. The first one is the application name.
std::vector<std::string> fieldsOf(const AcDbEntity& entity) {
    std::vector<std::string> fields;
    const ResultChain chain = entity.xData();
    for (const resbuf* item = chain.get(); item; item = item->rbnext) {
        fields.emplace_back(item->resval.rstring);
    }
    return fields;
}

TEST_F(PartIdentity, GuidsCountOnLowByteFirst) {
    const astr first = read(place())->guidText();
    // The first part has counter 1 and the loop adds numbers 2 to 255, so the next part gets 256.
    // Written low byte first in eight hex digits, that is 00010000.
    for (int count = 2; count < 256; ++count) {
        place();
    }
    EXPECT_EQ(first, ZIRNProject::ofDatabase()->drawingGuid() + "01000000");
    EXPECT_EQ(read(place())->guidText(), first.substr(0, 32) + "00010000");
}

TEST_F(PartIdentity, UndoBringsBackTheOldGuid) {
    const AcDbObjectId id = place();
    const astr old = read(id)->guidText();

    command([&] { write(id)->renewGuid(); });
    ASSERT_NE(read(id)->guidText(), old);
    run("U");

    EXPECT_EQ(read(id)->guidText(), old);
    // The guid lives both in the part and as text in its store; undo has to restore the two
    // together.
    EXPECT_EQ(read(id)->store.get(Var::kGuidText), narrowToUstr(old));
}

TEST_F(PartIdentity, OnlyAWholeGuidTextIsTaken) {
    // The text has 40 characters, 32 for the drawing and 8 for the counter. The z is taken as 0
    // and the letters become capitals, which makes the counter 02000000, that is 2.
    const std::string lower = "0123456789abcdef0123456789abcdefz2000000";
    TestPart part;
    part.store.set(Var::kGuidText, narrowToUstr(lower));
    EXPECT_TRUE(part.ensureGuid());
    EXPECT_EQ(part.guidText(), "0123456789ABCDEF0123456789ABCDEF02000000");
    // Without its first character the text has 39 characters and is refused with -2, as a null
    // pointer is with -1. Neither call touches the guid already held, so the counter stays 2.
    EXPECT_EQ(part.setGuid(lower.c_str() + 1), -2);
    EXPECT_EQ(part.setGuid(nullptr), -1);
    EXPECT_EQ(part.guidCounter(), 2u);

    TestPart other;
    // A stored text that is too short is passed over, and ensureGuid starts a new guid with
    // counter 1 and writes it back to the store.
    other.store.set(Var::kGuidText, narrowToUstr(lower.substr(1)));
    other.ensureGuid();
    EXPECT_THAT(wideToAstr(other.store.get(Var::kGuidText)), EndsWith("01000000"));
}

TEST_F(PartIdentity, GuardThatThrowsTakesTheMoveBack) {
    const AcDbObjectId id = place();
    const AcDbObjectId erased = place();
    write(erased)->erase();

    const auto moveBoth = [&] {
        TransactionGuard transaction;
        transaction.start();
        // The part that can be opened is moved first, so there is a change to take back when the
        // erased one throws. Unwinding then destroys the guard of a transaction that was never
        // committed.
        actrWrite<TestPart>(id)->setPosition({9, 9, 9});
        actrWrite<TestPart>(erased, "gone")->setPosition({9, 9, 9});
    };
    command([&] { EXPECT_THROW(moveBoth(), ProductError); });

    EXPECT_THAT(read(id)->position(), IsAt(0, 0, 0));
}

TEST_F(PartIdentity, DeviceIdFormatFollowsTheProduct) {
    const MinimalProject project;
    TestPart part('M');
    part.setProductKey("DMP-R-200");
    part.setSerieId(u"DA1");

    part.updateDeviceId();
    deviceIdFormatType format;
    part.getDeviceIdFormat(format);
    EXPECT_EQ(int{format.formatId}, 1);
    EXPECT_FALSE(format.format.empty());
    EXPECT_EQ(part.manufacturer(), u"Generic");

    // No product answers to this key, so there is no format to follow and the device id is left to
    // be set by hand.
    part.setProductKey("UNKNOWN");
    part.updateDeviceId();
    EXPECT_TRUE(part.isDeviceIdManual());
}

TEST_F(PartIdentity, PropertyFields) {
    TestPart part;
    part.setProductKey("KEY");
    const auto field = [&](PropertyCode code) {
        // Filled beforehand so that an unknown code or an empty property has to clear the text; a
        // function that returned early would leave "stale" behind.
        ustr text = u"stale";
        part.formatPropertyValue(code, text);
        return wideToAstr(text);
    };
    EXPECT_EQ(field(propertyCode("PC")), "KEY");
    EXPECT_EQ(field(propertyCode("TC")), "");

    RunningIndexRecord index = fanIndex();
    ASSERT_TRUE(setEntityRunningIndex(&part, index));
    EXPECT_EQ(field(propertyCode("TC")), "G1 TK-007");
    EXPECT_EQ(field(propertyCode("RI")), "007");
    EXPECT_EQ(field(propertyCode("??")), "");

    part.setSerieId(u"AT1");
    part.setUserVariable1(u"first");
    part.setUserVariable2(u"second");
    part.setRoomCode(u"101");
    part.setRoomName(u"Office");
    part.setRoomGuid(u"0F");
    const std::pair<PropertyCode, const char*> texts[] = {
        {propertyCode("PI"), "AT1"}, {propertyCode("U1"), "first"},  {propertyCode("U2"), "second"},
        {propertyCode("RC"), "101"}, {propertyCode("RN"), "Office"}, {propertyCode("RG"), "0F"},
        {propertyCode("RT"), "TK"},  {propertyCode("TG"), "G1"},     {propertyCode("TD"), "units"},
    };
    for (const auto& [code, text] : texts) {
        EXPECT_EQ(field(code), text);
    }

    // Group id 0 leaves the group out of the formatted text, even though groupText is still set.
    index.groupId = 0;
    part.setRunningIndex(index);
    // An index with no digits is refused as a whole, and the one set just before stays in force.
    index.digits = 0;
    EXPECT_FALSE(part.setRunningIndex(index));
    EXPECT_EQ(field(propertyCode("TC")), "TK-007");

    EXPECT_TRUE(part.clearRunningIndex());
    // Clearing must remove the variables of the index and not merely blank them, or an emptied
    // part would still carry a store.
    EXPECT_TRUE(part.store.empty());
}

TEST_F(PartIdentity, LineKeepsItsRunningIndexInExtendedData) {
    AcDbObjectId line = appendNew<AcDbLine>(AcGePoint3d(5, 6, 7), AcGePoint3d(9, 9, 9));
    EXPECT_EQ(ConnectionInfoEx(line, 0, nullptr).name(), u"AutoCAD Object");

    ASSERT_TRUE(setObjectRunningIndex(line, fanIndex()));
    line = reopened(line);

    RunningIndexRecord index;
    ASSERT_TRUE(getObjectRunningIndex(line, index));
    EXPECT_EQ(formatRunningIndex(index), "G1 TK-007");
    // Only the bare number is stored; the three digits come back when the index is formatted.
    EXPECT_THAT(fieldsOf(*openForRead(line)), testing::Contains("1018=7"));
    const ConnectionInfoEx info(line, 0, nullptr);
    EXPECT_EQ(info.name(), u"Korvex Block");
    EXPECT_THAT(info.position(), IsAt(5, 6, 7));

    EXPECT_TRUE(clearObjectRunningIndex(line));
    EXPECT_FALSE(hasObjectRunningIndex(line));
}

TEST(ExtendedData, KeyAndValueAreTrimmed) {
    // The length is that of the value, or -1 when there is no key or no equals sign. Leading
    // blanks of the value all go but only one trailing blank does, so "12" with two behind it
    // keeps one and gives 3. The text splits at the first equals sign. Up to 39 characters, blanks
    // included, may stand before it; 40 are refused.
    const struct {
        std::u16string text;
        int length;
        ustr value;
    } cases[] = {
        {u" k =  12 ", 2, u"12"},
        {u"k=12  ", 3, u"12 "},
        {u"k=a=b", 3, u"a=b"},
        {u"k" + std::u16string(38, u' ') + u"=", 0, u""},
        {u"k" + std::u16string(39, u' ') + u"=1", -1, u""},
        {u" =1", -1, u""},
        {u"k", -1, u""},
    };
    for (const auto& given : cases) {
        ustr key;
        ustr value;
        EXPECT_EQ(parseKeyValue(given.text, key, value), given.length) << wideToAstr(given.text);
        EXPECT_EQ(value, given.value);
    }
}

TEST_F(Description, ExtendedDataKeepOneStringForAKey) {
    AcDbLine line;
    ustr text;
    EXPECT_EQ(getXDataText(&line, "a", text), XDataResult::kNoData);
    setXDataInt(&line, " a ", 1);
    setXDataText(&line, "b", u"ä");
    // Keys are compared without blanks and case, so this replaces the entry made for " a " in its
    // old place and brings its own spelling.
    setXDataDouble(&line, "A", 2.25, 2);
    EXPECT_THAT(fieldsOf(line), ElementsAre("ZIRN", "A=2.25", "b=ä"));

    // A null text is refused and leaves the entry for b as it was.
    EXPECT_EQ(setXDataText(&line, "b", nullptr), -1);
    EXPECT_EQ(removeXDataKey(&line, "a"), 1);
    // The entity still has extended data, only not this key, so the answer is kFailed and not the
    // kNoData of an entity without them.
    EXPECT_EQ(getXDataText(&line, "a", text), XDataResult::kFailed);
    EXPECT_THAT(fieldsOf(line), ElementsAre("ZIRN", "b=ä"));
}

TEST_F(Description, OfPartsLabelledEntitiesAndNothing) {
    EXPECT_EQ(ConnectionInfoEx(place('N'), 0, nullptr).partType(), 'N');
    // A layer is a database object but not an entity, so it cannot be described and the
    // constructor throws.
    EXPECT_THROW(ConnectionInfoEx(drawing().layerZero(), 0, nullptr), ProductError);

    const AcDbObjectId line = appendNew<AcDbLine>(AcGePoint3d(5, 6, 7), AcGePoint3d(9, 9, 9));
    // The guard is a temporary that ends with its statement. The line is closed again by the time
    // the next statement opens it.
    setXDataInt(openForWrite(line).get(), XDataKey::kSystemType, 1);
    setXDataInt(openForWrite(line).get(), XDataKey::kSystemId, 42);
    setXDataText(openForWrite(line).get(), XDataKey::kUserCode, u"AHU");

    ConnectionInfoEx info(line, 0, nullptr);
    // The record's text field is of fixed size, so 63 of these 70 characters arrive there.
    info.setText(std::u16string(70, u'x').c_str());
    ExchangeRecord row;
    info.toRecord(row);
    EXPECT_EQ(row.typeCode, 'U');
    EXPECT_EQ(int{row.systemId}, 42);
    EXPECT_EQ(info.extraCode(), 1);
    EXPECT_THAT(row.point2.get(), IsAt(5, 6, 7));
    EXPECT_EQ(row.text.str().size(), 63u);
}

TEST_F(Description, OnlyWhatRunsAlongTheLineOfSightHasEndPoints) {
    const ReferenceLine fromAbove{{0, 0, 0}, {0, 0, -1}};
    ConnectionInfoEx info(place(), 0, &fromAbove);

    // Looking down along Z, the point at height 10 is nearer to the viewer and becomes the first
    // end, although it was passed last.
    info.setEndPoints({0, 0, 5}, {0, 0, 0}, {0, 0, 10});
    EXPECT_TRUE(info.hasEndPoints());
    EXPECT_THAT(info.firstEndPoint(), IsAt(0, 0, 10));
    EXPECT_THAT(info.secondEndPoint(), IsAt(0, 0, 0));

    ConnectionInfoEx withoutLine;
    withoutLine.setEndPoints({0, 0, 5}, {0, 0, 0}, {0, 0, 10});
    // Across the line of sight there are no end points: both the flag and the points of the
    // earlier call are dropped, and the position answers instead. The same happens without a
    // reference line.
    info.setEndPoints({5, 0, 0}, {0, 0, 0}, {10, 0, 0});
    EXPECT_THAT(withoutLine.secondEndPoint(), IsAt(0, 0, 5));
    EXPECT_THAT(info.firstEndPoint(), IsAt(5, 0, 0));
    EXPECT_FALSE(info.hasEndPoints());
}

TEST_F(PartExchange, FillAndApplyShortenNothing) {
    const ustr longText(100, u'ä');
    const astr longCode(40, 'C');
    const std::vector<std::int32_t> longShape(40, 70000);
    TestPart part('M');
    part.setDescription(longText);
    part.setUserVariable1(longText);
    part.setSerieId(longText);
    part.setProductCode(longCode);
    part.setShape(longShape);
    // The setters above have noted their own updates; emptying the list leaves only those made by
    // applyPartRecord.
    part.updates.clear();

    PartDwp record(part, RecordMode::kGeneral);
    // The one field that really changes. The others come back shortened, as with the description
    // at 61 characters, and must not be taken for edits, or the full texts in the part would be
    // lost.
    record.userVariable1 = u"edited";
    part.applyPartRecord(record, RecordMode::kProperties);

    EXPECT_EQ(record.description.str().size(), 61u);
    EXPECT_EQ(part.description(), longText);
    EXPECT_EQ(part.serieId(), longText);
    EXPECT_EQ(part.getProductCode(), longCode);
    EXPECT_EQ(part.shape(), longShape);
    EXPECT_EQ(part.userVariable1(), u"edited");
    EXPECT_EQ(part.updates, "variable record text record ");
}

TEST_F(PartExchange, ModeDecidesWhatIsApplied) {
    // The part starts without a shape and only the record's count is raised, so the size
    // afterwards tells whether the shape was applied: 2 if it was, 0 if not.
    const auto shapeAfter = [](char type, int mode, int count) {
        TestPart part(type);
        PartDwp record(part, RecordMode::kGeneral);
        record.shapeCount = static_cast<std::int16_t>(count);
        part.applyPartRecord(record, mode);
        return part.shape().size();
    };
    EXPECT_EQ(shapeAfter('M', RecordMode::kGeometry, 2), 2u);
    EXPECT_EQ(shapeAfter('S', RecordMode::kGeometry, 2), 0u);
    EXPECT_EQ(shapeAfter('S', RecordMode::kProperties, 2), 2u);
    EXPECT_EQ(shapeAfter('M', RecordMode::kGeneral, 2), 0u);
    EXPECT_EQ(shapeAfter('M', RecordMode::kProperties, 33), 0u);
}

TEST_F(PartExchange, VariablesCarryAPartIntoAnother) {
    TestPart part('r', {1, 2, 3});
    part.setProductKey("Kä");
    part.setShape(std::vector<std::int32_t>{70000});
    QVar2 first;
    part.writeVariables(first);

    TestPart copy;
    // Reading must also clear what the variables do not contain; a code left over here would show
    // up in the second set and break the comparison.
    copy.setProductCode("STALE");
    copy.readVariables(first);
    QVar2 second;
    copy.writeVariables(second);

    EXPECT_EQ(second, first);
    // Variables keep the full 32-bit number, whereas the 16-bit field of the drawing file would
    // bring 70000 back as 4464.
    EXPECT_THAT(copy.shape(), ElementsAre(70000));
    EXPECT_THAT(copy.position(), IsAt(1, 2, 3));
}

TEST_F(PartExchange, StoredPortLayoutGoesBeforeTheShape) {
    TestPart part;
    // Tries both edges of the range: 4 and 8 count as predefined, their neighbours 3 and 9 do not.
    for (const auto& [layout, predefined] :
         {std::pair{3, false}, {4, true}, {8, true}, {9, false}}) {
        part.store.set(Var::kExternalFunction, static_cast<std::int16_t>(layout));
        EXPECT_EQ(PartClassify::hasPredefinedPorts(part), predefined) << layout;
    }
}

TEST_F(PartExchange, CollisionWarningsGoByBothCategories) {
    warn_reset();
    const AcGePoint3d points[] = {{0, 0, 0}, {1, 0, 0}};
    const AcDbObjectId id = place('F');
    addCollisionWarning({1, 2, 3}, 3, 2, points, id);
    // Only one category differs from the first call, yet message and type both change. No id is
    // given, so the warning carries no part.
    addCollisionWarning({1, 2, 3}, 7, 2, {});

    ASSERT_EQ(warn_count(), 2);
    EXPECT_EQ(warn_at(0)->messageId, 32121);
    EXPECT_EQ(warn_at(0)->type, 1108);
    EXPECT_EQ(warn_at(0)->points.size(), 2u);
    EXPECT_EQ(warn_at(0)->part->handle.str(), id.handle().ascii());
    EXPECT_EQ(warn_at(1)->messageId, 30320);
    EXPECT_EQ(warn_at(1)->type, 1005);
    EXPECT_FALSE(warn_at(1)->part);
    warn_reset();
}

TEST(Ports, KeepTheirAddressesAndRefuseBadIndexes) {
    PortArray ports;
    EXPECT_THROW(ports[0], BoundsError);
    ports.append({});
    // Forty insertions at the front push this port to index 40. Its address must still hold,
    // because callers may keep pointers to ports while the array grows.
    const PortRecord* first = &ports[0];
    for (std::int16_t code = 1; code <= 40; ++code) {
        ports.insertAt(0, {.value2 = code});
    }
    // With 41 ports, 41 would be the place behind the last one and 42 is beyond it. A refused
    // insertion leaves the count unchanged.
    EXPECT_THROW(ports.insertAt(42, {}), BoundsError);
    EXPECT_THROW(ports.insertAt(-1, {}), BoundsError);

    EXPECT_EQ(ports.count(), 41);
    EXPECT_EQ(&ports[40], first);
    EXPECT_EQ(int{PortArray(ports)[0].value2}, 40);
}

using DatabaseQueries = PartFixture;

TEST_F(DatabaseQueries, OnlyGarbageIsCleared) {
    const AcDbObjectId kept = appendNew<AcDbLine>();
    EXPECT_FALSE(modelSpaceHasProductObjects(true));
    // The layer alone marks the part as garbage; the plain line stays on its own layer and must
    // outlive the clearing.
    write(place())->setLayer(makeLayer("zirn_garbage"));
    EXPECT_TRUE(modelSpaceHasProductObjects(false));

    clearGarbageEntities();

    EXPECT_THAT(modelSpaceEntities(), ElementsAre(kept));
}

TEST_F(DatabaseQueries, ObjectsLeftOpenCanBeWrittenAgain) {
    const AcDbObjectId id = place();
    // Letting go of the pointer without closing leaves the object open for reading, here twice
    // over. It cannot be opened for writing until both are closed.
    read(id).release();
    read(id).release();

    closeLeftOpenObjects({id});

    EXPECT_TRUE(AcDbObjectPointer<TestPart>(id, AcDb::kForWrite));
    EXPECT_EQ(handleOf(id), id.handle());
    // For an object that is not an entity the answer is the largest 32-bit number, not the layer's
    // real handle.
    EXPECT_EQ(handleOf(drawing().layerZero()).value(), 4294967295u);
}

}  // namespace
