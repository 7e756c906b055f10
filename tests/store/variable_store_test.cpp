/*
 * Checks the stores QVar2 and CQvar against streams that the tests build field by field. A stream
 * is a count followed by pairs of id and value, and the thousands of the id tell the kind, and so
 * the layout, of the value. The tests read such a stream or call setters, then compare what the
 * getters answer or the bytes that the store files again. Towards the end a CQvar list, with
 * 16-bit ids and lengths, is converted to a QVar2, which uses 32 bits for both and files its
 * entries sorted by id.
 */
#include "store/variable_store.h"

#include <gmock/gmock.h>

#include <functional>

#include "platform/host/database/clone/object_clone.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/qgeom/model.h"
#include "store/legacy_variable_list.h"
#include "store/variable_ids.h"
#include "tests/support/host/host_fixture.h"
#include "tests/support/product/stream.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using enum TextEncoding;

using VariableStore = HostFixture;
using LegacyVariables = HostFixture;

const AcDbObjectId kTarget = AcDbObjectId::fromValue(77);

/// One variable of each of the 26 kinds; an array holds the value of its plain kind twice.
Stream streamOfAllKinds(std::string_view text) {
    const Stream values[] = {Stream().u8(200),
                             Stream().i16(-2),
                             Stream().i32(70000),
                             Stream().f64(0.1),
                             Stream().f64(2.5),
                             Stream().text32(text),
                             Stream().xyz(1, 2, 3),
                             Stream().xyz(0, 1, 0),
                             Stream().text32(std::string_view("a\0b", 3)),
                             Stream().id(AcDb::kHardOwnershipRef, kTarget),
                             Stream().hardPointer(kTarget),
                             Stream().id(AcDb::kSoftOwnershipRef, kTarget),
                             Stream().softPointer(kTarget)};
    // The id runs on through both loops: 1000 to 13000 for the plain kinds, then 14000 to 26000
    // for the arrays. The kind of an array is therefore 13 above that of its elements, and a new
    // plain kind would shift every array id.
    Stream stream = Stream().i32(26);
    int id = 0;
    for (const Stream& value : values) {
        stream.i32(id += 1000).then(value);
    }
    for (const Stream& value : values) {
        stream.i32(id += 1000).i32(2).then(value).then(value);
    }
    return stream;
}

std::vector<AcDb::ReferenceType> referenceTypesOf(const CloneFiler& filer) {
    std::vector<AcDb::ReferenceType> types;
    for (const CloneFiler::Reference& reference : filer.references()) {
        types.push_back(reference.type);
    }
    return types;
}

TEST_F(VariableStore, IdTellsTheKind) {
    // The lowest kind starts at 1000 and the highest ends at 26999; outside that range 0 stands
    // for no kind. 101005 counts as kind 1, just as 1005 would.
    const std::pair<int, int> cases[] = {{4022, 4},  {26999, 26}, {999, 0},
                                         {27000, 0}, {101005, 1}, {-5000, 0}};
    for (const auto& [id, kind] : cases) {
        EXPECT_EQ(static_cast<int>(QVar2::typeOf(id)), kind) << id;
    }
}

TEST_F(VariableStore, AllKindsComeThroughReadingCopyingAndWriting) {
    const Stream stream = streamOfAllKinds("Tuloilma ä");
    QVar2 read;
    // Set before reading, so that a value which outlived the read would show when the filed bytes
    // are compared.
    read.set(Var::kStatusId, 3);
    ASSERT_EQ(stream.readInto(read, kUtf8), Acad::eOk);
    // The source is cleared right after the copy, so the checks below hold only if the copy owns
    // its values.
    const QVar2 store = read;
    read.clear();

    EXPECT_EQ(store.get(Var::kPartType), 200);
    EXPECT_EQ(store.get(Var::kSerieId), u"Tuloilma ä");
    EXPECT_EQ(store.get(Var::kPosition), AcGePoint3d(1, 2, 3));
    EXPECT_EQ(store.get(Var::kLayerKind1), kTarget);
    // Kind 4 is filed as a double. The getter narrows it to 0.1F, yet the next check wants the
    // eight bytes of 0.1 back, which widening 0.1F would not give; the store has to keep the
    // double.
    EXPECT_EQ(store.get(FloatVariable(4000)), 0.1F);
    EXPECT_EQ(filedFields(store, kAnsi), streamOfAllKinds("Tuloilma \xE4").bytes());

    // The clone filer lists each reference with its type, so an id filed with the right value but
    // as the wrong sort of reference is caught here.
    CloneFiler expected;
    CloneFiler written;
    stream(expected);
    EXPECT_EQ(store.dwgOutFields(written, kUtf8), Acad::eOk);
    EXPECT_EQ(written.bytes(), expected.bytes());
    EXPECT_EQ(referenceTypesOf(written), referenceTypesOf(expected));
}

TEST_F(VariableStore, StreamCutAnywhereIsRefused) {
    const std::string whole = streamOfAllKinds("text").bytes();
    // Tries each proper prefix, from no bytes at all to all but the last one, so a cut inside a
    // count, an id, a length or a value must each be noticed.
    for (std::size_t length = 0; length < whole.size(); ++length) {
        AcDbMemoryFiler filer(AcDb::kFileFiler, whole.substr(0, length));
        EXPECT_NE(QVar2().dwgInFields(filer, kUtf8), Acad::eOk) << length;
    }
}

TEST_F(VariableStore, ImpossibleLengthsAreRefused) {
    // These kinds carry a length or an element count: text, bytes, and arrays of bytes, texts,
    // byte blocks and pointers. Only 64 bytes follow, so 2147483647 has to be refused by comparing
    // it with what is left, and the store must stay empty.
    for (const int id : {6000, 9000, 14000, 19000, 22000, 26000}) {
        for (const int length : {-1, 0x7FFFFFFF}) {
            AcDbMemoryFiler filer = Stream().i32(1).i32(id).i32(length).zeros(64).filer();
            QVar2 store;
            EXPECT_EQ(store.dwgInFields(filer, kUtf8), Acad::eDamagedData) << id;
            EXPECT_TRUE(store.empty());
        }
    }
}

TEST_F(VariableStore, NegativeCountIsEmptyAndTheLaterOfTwoValuesStays) {
    QVar2 store;
    // Three entries are read but two are filed: 2001 comes twice and keeps its second value, 2,
    // and 1000 moves to the front because entries are filed by id.
    ASSERT_EQ(
        Stream().i32(3).i32(2001).i16(1).i32(1000).u8(5).i32(2001).i16(2).readInto(store, kUtf8),
        Acad::eOk);
    EXPECT_EQ(filedFields(store, kUtf8), Stream().i32(2).i32(1000).u8(5).i32(2001).i16(2).bytes());

    // The store still holds two values here, so this also shows that a read with a negative count
    // empties it.
    EXPECT_EQ(Stream().i32(-4).readInto(store, kUtf8), Acad::eOk);
    EXPECT_TRUE(store.empty());
}

TEST_F(VariableStore, AccessorsOfAnotherKindSeeAndChangeNothing) {
    QVar2 store;
    ASSERT_TRUE(store.setInt16(2001, 5));
    std::int32_t number = 9;

    // 2001 is of kind 2, a 16-bit integer. A getter of another kind answers false and still
    // overwrites its output, here 9 with 0, so a caller can't rely on a default put there
    // beforehand.
    EXPECT_FALSE(store.getInt32(2001, number));
    EXPECT_EQ(number, 0);
    EXPECT_FALSE(store.setInt32(2001, 6));
    EXPECT_FALSE(store.setFloat(5001, 1));
    EXPECT_FALSE(store.setSoftPointerId(11000, kTarget));
    EXPECT_FALSE(store.setByte(999, 1));
    EXPECT_EQ(filedFields(store, kUtf8), Stream().i32(1).i32(2001).i16(5).bytes());
}

// Value is deduced from the argument and is also the type handed to the getter by reference, so
// callers must pass exactly the getter's type, such as std::uint8_t{200} rather than 200.
template <class Set, class Get, class Value>
void expectBack(int id, Set set, Get get, const Value& value) {
    SCOPED_TRACE(id);
    QVar2 store;
    EXPECT_TRUE(std::invoke(set, store, id, value));
    Value read{};
    EXPECT_TRUE(std::invoke(get, store, id, read));
    EXPECT_EQ(read, value);
    // The next id has the same kind but was never set, so the getter must tell an absent value
    // from a wrong kind's success.
    EXPECT_FALSE(std::invoke(get, store, id + 1, read));
}

TEST_F(VariableStore, AccessorsForRunTimeIdsGiveBackWhatWasSet) {
    using Texts = std::vector<ustr>;
    using Blocks = std::vector<ByteBlock>;
    using Ids = std::vector<AcDbObjectId>;
    expectBack(1001, &QVar2::setByte, &QVar2::getByte, std::uint8_t{200});
    expectBack(2001, &QVar2::setInt16, &QVar2::getInt16, std::int16_t{-2});
    expectBack(3001, &QVar2::setInt32, &QVar2::getInt32, 70000);
    expectBack(4001, &QVar2::setFloat, &QVar2::getFloat, 0.1F);
    expectBack(5001, &QVar2::setDouble, &QVar2::getDouble, 0.1);
    expectBack(7001, &QVar2::setPoint, &QVar2::getPoint, AcGePoint3d(1, 2, 3));
    expectBack(8001, &QVar2::setVector, &QVar2::getVector, AcGeVector3d(0, 1, 0));
    expectBack(11001, &QVar2::setHardPointerId, &QVar2::getHardPointerId, kTarget);
    expectBack(13001, &QVar2::setSoftPointerId, &QVar2::getSoftPointerId, kTarget);
    expectBack(19001, &QVar2::setStringArray, &QVar2::getStringArray, Texts{u"a", u""});
    expectBack(22001, &QVar2::setBlobArray, &QVar2::getBlobArray, Blocks{{1}, {}});
    expectBack(24001, &QVar2::setHardPointerIdArray, &QVar2::getHardPointerIdArray, Ids{kTarget});
}

TEST_F(VariableStore, BlankValuesAndMerging) {
    QVar2 store;
    store.set(Var::kStatusId, 1);
    store.setUnlessBlank(Var::kRoomCode, u"101");
    // A blank text does not just leave the old value alone: it removes "101", which is why the
    // room code is missing from the ids below and its getter falls back to "none".
    store.setUnlessBlank(Var::kRoomCode, u"");
    QVar2 other;
    other.set(Var::kStatusId, 7);
    other.set(Var::kClassCode, 8);

    // Merging only fills gaps: the status stays 1 although the other store has 7, while the class
    // code 8 is taken over.
    store.insertCopies(other);

    EXPECT_THAT(store.ids(), ElementsAre(Var::kClassCode, Var::kStatusId));
    EXPECT_EQ(store.get(Var::kStatusId), 1);
    EXPECT_EQ(store.get(Var::kRoomCode, u"none"), u"none");
}

TEST_F(VariableStore, BuffersAreFilledWithinTheirSize) {
    QVar2 store;
    store.setBytes(9001, "abc", 3);
    store.setBytes(9002, nullptr, 0);
    store.set(Var::kDescription, u"supply");
    // The buffer is taken by value, which gives each call its own writable bytes; its length is
    // the size that getBytes may fill.
    const auto bytesOf = [&](int id, std::string buffer) {
        return store.getBytes(id, buffer.data(), buffer.size()) ? buffer : "absent " + buffer;
    };

    // Three bytes in a buffer of five leave the last two untouched, and a buffer of two gets a cut
    // value. An empty or absent value zeroes the buffer instead, and only the result tells these
    // two apart.
    EXPECT_EQ(bytesOf(9001, "....."), "abc..");
    EXPECT_EQ(bytesOf(9001, ".."), "ab");
    EXPECT_EQ(bytesOf(9002, ".."), std::string(2, '\0'));
    EXPECT_EQ(bytesOf(9003, ".."), "absent " + std::string(2, '\0'));
    EXPECT_EQ(store.getBytesLength(9003), -1);
    // Three bytes make one whole 16-bit record, 0x61 and 0x62 read low byte first, and the odd
    // third byte is dropped. They are too few for a geometry record, so the next check gets a
    // default one.
    EXPECT_THAT(store.getRecords<std::int16_t>(BytesVariable(9001)), ElementsAre(0x6261));
    EXPECT_EQ(store.getRecord<GeometryRecord>(BytesVariable(9001)).code, 0);

    // Room for three characters and the terminator, so "supply" is cut to "sup" and the call still
    // succeeds.
    char16_t text[4];
    EXPECT_TRUE(store.getStringBuffer(Var::kDescription, text));
    EXPECT_EQ(ustr(text), u"sup");
}

TEST_F(VariableStore, GeometryComesInWholeRecordsOnly) {
    const std::vector<GeometryRecord> line = {{.code = 1001}, {.code = 1003, .point = {1, 2, 3}}};
    QVar2 store;
    store.setRecords(Var::kProductGeometry, line);
    store.set(Var::kProductData, ByteBlock(30));
    GeometryModel model;

    EXPECT_TRUE(store.getGeometryRecords(Var::kProductGeometry, model));
    // An absent id leaves the model as it was, hence the two records below; bytes that do not
    // divide into whole records empty it.
    EXPECT_FALSE(store.getGeometryRecords(9999, model));
    ASSERT_EQ(model.size(), 2U);
    EXPECT_EQ(model.records()[1].point.get(), AcGePoint3d(1, 2, 3));
    EXPECT_FALSE(store.getGeometryRecords(Var::kProductData, model));
    EXPECT_TRUE(model.empty());
}

TEST_F(LegacyVariables, ListIsWrittenBackAsItWasAndConverts) {
    // 9102 stands first on purpose: the list must keep the order it was read in, while the
    // converted store files that entry last. The float 0.5 is exact in both four and eight bytes,
    // so widening it leaves nothing to round.
    Stream stream = Stream().i16(9).i16(9102).text16("ab").i16(1001).u8(200).i16(2025).i16(-2);
    stream.i16(3001).i32(70000).i16(4022).f32(0.5F).i16(5001).f64(2.5).i16(6001).text16("\xE4z");
    stream.i16(7001).xyz(1, 2, 3).i16(8001).xyz(0, 1, 0);
    CQvar list;
    ASSERT_EQ(stream.readInto(list), Acad::eOk);
    EXPECT_EQ(filedFields(list), stream.bytes());

    float number = 1;
    EXPECT_FALSE(list.getFloat(2025, number));
    EXPECT_EQ(number, 0);
    EXPECT_TRUE(list.getFloat(4022, number));
    EXPECT_EQ(number, 0.5F);

    QVar2 store;
    EXPECT_TRUE(copyCQvarToQVar2(list, store));
    Stream converted = Stream().i32(9).i32(1001).u8(200).i32(2025).i16(-2).i32(3001).i32(70000);
    converted.i32(4022).f64(0.5).i32(5001).f64(2.5).i32(6001).text32("äz");
    converted.i32(7001).xyz(1, 2, 3).i32(8001).xyz(0, 1, 0).i32(9102).text32("ab");
    EXPECT_EQ(filedFields(store, kUtf8), converted.bytes());
}

TEST_F(LegacyVariables, IdsWithoutKindAreReportedAndLeftOut) {
    // An id without a kind has no value behind it, so the next 16 bits are taken as the next id:
    // 999 is skipped, 2025 gets 4, and 10000 is skipped as well.
    AcDbMemoryFiler filer = Stream().i16(3).i16(999).i16(2025).i16(4).i16(10000).filer();
    QVar2 store;
    store.set(Var::kStatusId, 1);

    EXPECT_EQ(readVariablesOfVersion(filer, store, 20053), Acad::eOk);

    EXPECT_THAT(store.ids(), ElementsAre(2025));
    EXPECT_THAT(takePrintedText(), testing::HasSubstr("ERROR: Unknown attributetype!"));
}

TEST_F(LegacyVariables, OnlyATextMayHaveANegativeLength) {
    CQvar list;
    ASSERT_EQ(Stream().i16(1).i16(6001).i16(-5).readInto(list), Acad::eOk);
    EXPECT_THAT(std::get<ustr>(list.entries().at(0).value), IsEmpty());

    // In turn a negative count, a negative length for an id that is not of the text kind, and a
    // text that claims five bytes where three are left.
    for (const Stream& damaged : {Stream().i16(-1), Stream().i16(1).i16(9001).i16(-5),
                                  Stream().i16(1).i16(6001).i16(5).raw("abc")}) {
        AcDbMemoryFiler filer = damaged.filer();
        EXPECT_EQ(list.dwgInFields(filer), Acad::eDamagedData);
    }
}

}  // namespace
