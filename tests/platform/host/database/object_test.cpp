/*
 * Tests how objects are opened, watched, copied and filed, and how classes and the barrier round
 * module calls behave. Tests built on Objects start with a marker of radius 10 in model space and
 * reach it through its id. The pointers close it when they go out of scope, so scopes and explicit
 * closes decide what the next open may do. The remaining tests need no drawing of their own.
 */
#include <gmock/gmock.h>

#include "platform/host/barrier.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/memory_filer.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/transaction_manager.h"
#include "tests/platform/host/database/marker.h"

namespace {

template <class T = Marker>
Acad::ErrorStatus tryOpen(AcDbObjectId id, AcDb::OpenMode mode = AcDb::kForWrite) {
    return AcDbObjectPointer<T>(id, mode).openStatus();
}

ResultChain textData(const char* application, const char* text) {
    return acutBuildList({{AcDb::kDxfRegAppName, application}, {AcDb::kDxfXdAsciiString, text}});
}

class Objects : public DatabaseFixture {
protected:
    const AcDbObjectId a = appendNew<Marker>(10);
};

TEST_F(Objects, OpeningTellsWhyItFails) {
    EXPECT_EQ(tryOpen({}), Acad::eNullObjectId);
    EXPECT_EQ(tryOpen(AcDbObjectId::fromValue(0xFFFFFFFF)), Acad::eInvalidObjectId);
    EXPECT_EQ(tryOpen<AcDbDictionary>(a), Acad::eNotThatKindOfClass);

    // The gate is asked before an object or a setting of the drawing is written. It has to be
    // removed again for the erase below to go through.
    database.setWriteGate([] { return Acad::eLockViolation; });
    EXPECT_EQ(tryOpen(a), Acad::eLockViolation);
    EXPECT_EQ(database.setTilemode(false), Acad::eLockViolation);
    database.setWriteGate({});

    openForWrite(a)->erase();
    EXPECT_EQ(tryOpen(a, AcDb::kForRead), Acad::eWasErased);
    EXPECT_TRUE(AcDbObjectPointer<Marker>(a, AcDb::kForWrite, true));
}

TEST_F(Objects, ALockedLayerRefusesEveryWayOfWriting) {
    openForWrite<AcDbLayerTableRecord>(database.layerZero())->setIsLocked(true);
    EXPECT_EQ(tryOpen(a), Acad::eOnLockedLayer);
    EXPECT_EQ(openForRead(a)->upgradeOpen(), Acad::eOnLockedLayer);
    Marker* marker = nullptr;
    database.transactionManager()->startTransaction();
    EXPECT_EQ(database.transactionManager()->getObject(marker, a, AcDb::kForWrite),
              Acad::eOnLockedLayer);
}

TEST_F(Objects, WritingNeedsToBeAloneButReadingDoesNot) {
    auto first = openForRead<Marker>(a);
    EXPECT_THROW(first->setRadius(1), OpenModeError);
    EXPECT_EQ(tryOpen(a), Acad::eOpenConflict);
    auto second = openForRead<Marker>(a);
    EXPECT_EQ(first->upgradeOpen(), Acad::eOpenConflict);
    // Two readers share the object, so closing the second does not end the opening; the first can
    // be upgraded once it is alone.
    EXPECT_FALSE(second->isReallyClosing());
    second.close();

    ASSERT_EQ(first->upgradeOpen(), Acad::eOk);
    EXPECT_EQ(radiusOf(a), 10);
    first->setRadius(1);
    first->downgradeOpen();
    EXPECT_THROW(first->setRadius(2), OpenModeError);

    Marker* closed = first.get();
    first.close();
    // A close too many must not disturb the count of openings, which the last open for writing
    // confirms.
    closed->close();
    EXPECT_THROW(closed->radius(), OpenModeError);
    EXPECT_EQ(tryOpen(a), Acad::eOk);
}

TEST_F(Objects, OnlyAWriteCheckWithTheMarkModifiesTheDrawing) {
    database.setModified(false);
    openForWrite(a)->assertWriteEnabled(false, false);
    EXPECT_FALSE(database.isModified());
    openForWrite(a)->assertWriteEnabled(false, true);
    EXPECT_TRUE(database.isModified());
}

TEST_F(Objects, IdsOfADeletedDatabaseNeverComeBack) {
    auto side = std::make_unique<AcDbDatabase>();
    const AcDbObjectId old = appendEntity(std::make_unique<Marker>(), side->modelSpaceId());
    side = std::make_unique<AcDbDatabase>();
    side.reset();

    // Ids run on across databases and are not handed out again, so the new marker's id is above
    // the old one and a stale id is recognised, not taken for another object.
    EXPECT_LT(old, appendNew<Marker>());
    EXPECT_FALSE(old.isValid());
    EXPECT_EQ(old.database(), nullptr);
    EXPECT_EQ(tryOpen(old), Acad::eInvalidObjectId);
}

TEST_F(Objects, AreFoundByHandleAcrossGaps) {
    // The next handle follows the highest one, AF + 1 = B0, though 500 was reserved after it and
    // leaves gaps below.
    const AcDbObjectId far = database.objects().reserveId(AcDbHandle("1000000AF"));
    const AcDbObjectId between = database.objects().reserveId(AcDbHandle(0x500));
    const AcDbObjectId next = appendNew<Marker>();

    EXPECT_EQ(next.handle().ascii(), "1000000B0");
    for (const AcDbObjectId id : {a, far, between, next}) {
        EXPECT_EQ(database.idOfHandle(id.handle()), id);
    }
    for (const char* unknown : {"0", "501", "FFFFFFFFFF", "1G", ""}) {
        EXPECT_TRUE(database.idOfHandle(AcDbHandle(unknown)).isNull()) << unknown;
    }
}

TEST_F(Objects, ReactorsHearOfAnOpenBeforeTheChangeAndMayLeaveMeanwhile) {
    MarkerWatcher first(database);
    MarkerWatcher second(database);
    std::vector<double> seen;
    first.onEach = [&](const Marker& marker) {
        // The radius heard is 10 on opening, before the change, 20 on the erase and 30 on the
        // append. The second watcher leaves during the first notice, before its turn, and so hears
        // nothing.
        seen.push_back(marker.radius());
        database.removeReactor(&second);
    };
    {
        const auto marker = openForWrite<Marker>(a);
        marker->setRadius(20);
        marker->erase();
    }
    appendNew<Marker>(30);

    EXPECT_EQ(first.heard, "mxa");
    EXPECT_THAT(seen, testing::ElementsAre(10, 20, 30));
    EXPECT_EQ(second.heard, "");
    EXPECT_EQ(database.removeReactor(&second), Acad::eKeyNotFound);
}

TEST_F(Objects, ExtendedDataAreReplacedPerApplication) {
    const auto marker = openForWrite(a);
    // An application has to be registered before it can own data. Its name is matched without
    // case, so ONE replaces what One has set and leaves Two alone.
    EXPECT_EQ(marker->setXData(textData("One", "x").get()), Acad::eRegappIdNotFound);
    EXPECT_FALSE(acdbTblSearch("APPID", "ONE"));
    acdbRegApp("One");
    acdbRegApp("Two");
    EXPECT_TRUE(acdbTblSearch("APPID", "ONE"));

    marker->setXData(textData("One", "old").get());
    marker->setXData(acutBuildList({{AcDb::kDxfRegAppName, "Two"}, {1040, 2.5}}).get());
    marker->setXData(textData("ONE", "1018=7 ä").get());
    const ResultChain one = marker->xData("one");
    EXPECT_STREQ(one->rbnext->resval.rstring, "1018=7 ä");
    EXPECT_EQ(one->rbnext->rbnext, nullptr);

    // Without the leading application name the list is refused, and a name with nothing after it
    // removes that application's data.
    EXPECT_EQ(marker->setXData(one->rbnext), Acad::eInvalidResBuf);
    marker->setXData(acutBuildList({{AcDb::kDxfRegAppName, "One"}}).get());
    EXPECT_FALSE(marker->xData("One"));
    EXPECT_EQ(marker->xData("Two")->rbnext->resval.rreal, 2.5);
}

TEST_F(Objects, ACloneLivesOutsideAndIsRefusedWhenItsWriterFails) {
    acdbRegApp("App");
    const auto marker = openForWrite<Marker>(a);
    marker->setXData(textData("App", "kept").get());
    marker->setColorIndex(3);

    const AcDbObjectPointer<Marker> copy(Marker::cast(marker->clone()));
    EXPECT_EQ(copy->database(), nullptr);
    EXPECT_EQ(copy->radius(), 10);
    EXPECT_EQ(copy->colorIndex(), 3);
    EXPECT_TRUE(copy->xData("App"));

    marker->writerThrows = true;
    // Cloning goes through the writer, so its exception ends in a null result here and not in the
    // test.
    EXPECT_EQ(marker->clone(), nullptr);
}

TEST_F(Objects, CommonDataComeBackFromDxf) {
    Marker written;
    written.setLayer(makeLayer("HP"));
    written.setLinetype("continuous");
    written.setColorIndex(5);
    AcDbDxfFiler filer;
    written.dxfOutFields(filer);
    // The marker that follows ends the common data, so reading has to stop in front of it.
    filer.writeSubclassMarker("Next");

    Marker read;
    EXPECT_EQ(read.dxfInFields(filer), Acad::eOk);
    EXPECT_EQ(read.layer(), "HP");
    EXPECT_EQ(read.linetype(), "CONTINUOUS");
    EXPECT_EQ(read.colorIndex(), 5);
    EXPECT_TRUE(filer.atSubclassData("Next"));
}

TEST(MemoryFiler, PacksValuesAndStaysFailedAfterTheEnd) {
    AcDbMemoryFiler filer;
    filer.writeInt16(0x0102);
    filer.writeString("ab");
    filer.writeBoolean(true);
    filer.writeBChunk(std::vector<std::uint8_t>{9});
    // Two bytes of number, low byte first, ab with its zero, four bytes for the boolean, two for
    // the chunk's length and one of data: 2 + 3 + 4 + 2 + 1 = 12.
    EXPECT_EQ(filer.bytes(), std::string("\2\1ab\0\1\0\0\0\1\0\x09", 12));

    AcGePoint3d point(1, 2, 3);
    std::int16_t number = 7;
    EXPECT_EQ(filer.readPoint3d(point), Acad::eEndOfFile);
    EXPECT_EQ(filer.readInt16(number), Acad::eEndOfFile);
    EXPECT_EQ(point.x, 0);
    EXPECT_EQ(number, 0);

    filer.rewind();
    // Three items of 4 bytes just fit the 12 left. The first two bytes, read as a chunk's length,
    // give 258, more than the 10 that remain, so the chunk is refused.
    EXPECT_TRUE(filer.checkCount(3, 4));
    std::vector<std::uint8_t> chunk;
    EXPECT_EQ(filer.readBChunk(chunk), Acad::eDamagedData);
}

using Classes = HostFixture;

TEST_F(Classes, AreUsableByNameFromTheBuildUntilTheirRemoval) {
    Marker::rxInit();
    // A repeated rxInit changes nothing, and the class is found by name only after the hierarchy
    // is built.
    Marker::rxInit();
    EXPECT_EQ(acrxFindClass("Marker"), nullptr);
    acrxBuildClassHierarchy();
    EXPECT_EQ(acrxFindClass("Marker"), Marker::desc());

    AcRxClass impostor("Marker", AcDbObject::desc(), "", "", nullptr);
    EXPECT_THROW(acrxRegisterClass(&impostor), HostAbort);
    deleteAcRxClass(&impostor);
    EXPECT_EQ(acrxFindClass("Marker"), Marker::desc());

    deleteAcRxClass(Marker::desc());
    EXPECT_EQ(acrxFindClass("Marker"), nullptr);
    EXPECT_EQ(acrxFindClass("AcDbDictionary"), AcDbDictionary::desc());
}

using Barrier = HostFixture;

TEST_F(Barrier, NamesModuleCallAndWhatWasThrown) {
    EXPECT_FALSE(
        behindBarrier(Callee::named("A.arx"), "draw", [] { throw std::runtime_error("no"); }));
    // The module is found from the object's class, here the test program; a thrown value that is
    // no std::exception is named by its type.
    EXPECT_FALSE(behindBarrier(Callee::of(Marker()), "list", [] { throw AcDbHandle(); }));
    EXPECT_THAT(reports(),
                testing::ElementsAre(
                    "A.arx failed in draw: no",
                    "host_database_tests failed in list: an exception of type AcDbHandle"));
}

}  // namespace
