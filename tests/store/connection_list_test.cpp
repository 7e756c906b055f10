/*
 * Tests how a connection list is edited, filed and printed. A list is filed in two parts: up to
 * 127 ids go into the owner's own fields, and the rest into a variable of the owner's store.
 * `passThroughStream` sends both parts through one filer and joins them again, and the tests
 * compare the outcome with the list that went in.
 */
#include "store/connection_list.h"

#include <gmock/gmock.h>

#include "platform/host/database/entities/line.h"
#include "platform/host/editor/command_line.h"
#include "store/variable_store.h"
#include "tests/support/host/host_fixture.h"
#include "tests/support/product/stream.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using ConnectionList = DatabaseFixture;

AcDbObjectId id(int number) {
    return AcDbObjectId::fromValue(number);
}

ZIRNConnection listUpTo(int last) {
    ZIRNConnection list;
    for (int number = 1; number <= last; ++number) {
        list.append(id(number));
    }
    return list;
}

/// Files the list as the second one of an owner.
void passThroughStream(const ZIRNConnection& list, ZIRNConnection& target, QVar2& store) {
    AcDbMemoryFiler filer;
    list.saveOverflow(store, 1);
    list.dwgOutFields(filer);
    store.dwgOutFields(filer, TextEncoding::kUtf8);

    // The fields come first, as they were written first; the overflow can be added once the store
    // has been read too.
    target.dwgInFields(filer);
    requireOk(store.dwgInFields(filer, TextEncoding::kUtf8));
    target.loadOverflow(store, 1);
}

TEST_F(ConnectionList, EditsKeepTheOrder) {
    ZIRNConnection list = listUpTo(4);

    EXPECT_FALSE(list.append(id(2)));
    EXPECT_FALSE(list.replaceId(id(9), id(1)));
    // Replacing may make a duplicate, though appending refuses one: the list is now 1, 2, 3, 1.
    // Removing 1 takes the first of them, which leaves 2, 3, 1. The first swap gives 3, 2, 1, and
    // the last does nothing because there is no position 3.
    EXPECT_TRUE(list.replaceId(id(4), id(1)));
    EXPECT_TRUE(list.remove(id(1)));
    list.swap(0, 1);
    list.swap(0, 3);

    EXPECT_THAT(list.ids(), ElementsAre(id(3), id(2), id(1)));
}

TEST_F(ConnectionList, FullListLosesNothing) {
    ZIRNConnection list = listUpTo(250);
    EXPECT_FALSE(list.append(id(251)));
    QVar2 store;
    list.saveOverflow(store, 0);
    // 250 ids less the 127 in the fields.
    EXPECT_EQ(store.get(SoftPointerArrayVariable(26900)).size(), 123U);
    EXPECT_EQ(filedFields(list), filedFields(listUpTo(127)));
    EXPECT_EQ(filedFields(list).front(), 127);

    // Starts with ids of its own, to show that reading replaces them.
    ZIRNConnection read = listUpTo(3);
    passThroughStream(list, read, store);

    EXPECT_EQ(read.ids(), list.ids());
    EXPECT_THAT(store.ids(), ElementsAre(26900));

    // A list without overflow clears what a longer one had left in the store.
    listUpTo(127).saveOverflow(store, 0);
    EXPECT_TRUE(store.empty());
}

TEST_F(ConnectionList, NullIdsAreDroppedAndTheirPlacesTold) {
    ZIRNConnection read;
    ASSERT_EQ(Stream().i8(3).softPointer(id(1)).softPointer().softPointer(id(3)).readInto(read),
              Acad::eOk);
    EXPECT_THAT(read.ids(), ElementsAre(id(1), id(3)));
    EXPECT_THAT(read.droppedPositions(), ElementsAre(1));

    ZIRNConnection list = listUpTo(200);
    list.replaceId(id(6), {});
    list.replaceId(id(151), {});
    QVar2 store;
    passThroughStream(list, read, store);
    EXPECT_EQ(read.count(), 198);
    // Positions count from 0 in the list as filed, across both parts: 150 lies in the overflow and
    // isn't shifted by the id dropped at 5.
    EXPECT_THAT(read.droppedPositions(), ElementsAre(5, 150));
}

TEST_F(ConnectionList, NegativeCountHasNoIdsBehindIt) {
    // As a signed byte, 0x80 is -128. The 42 must still be there for the next reader.
    AcDbMemoryFiler filer = Stream().u8(0x80).u32(42).filer();
    ZIRNConnection list = listUpTo(2);
    std::uint32_t next = 0;

    EXPECT_EQ(list.dwgInFields(filer), Acad::eOk);
    filer.readUInt32(next);

    EXPECT_THAT(list.ids(), IsEmpty());
    EXPECT_EQ(next, 42U);
    EXPECT_EQ(Stream().i8(2).softPointer(id(1)).readInto(list), Acad::eEndOfFile);
}

TEST_F(ConnectionList, ListsHandles) {
    const AcDbObjectId line = appendNew<AcDbLine>();
    ZIRNConnection list;
    list.append(line);
    list.append({});
    list.append(database.modelSpaceId());

    list.list();

    EXPECT_EQ(takePrintedText(),
              "\n              Connections : " + line.handle().ascii() + ", 0, FFFFFFFF\n");
}

}  // namespace
