/*
 * Runs nested transactions on a live database and checks what survives: aborting a level brings
 * back the state at its own start, while ending one hands its changes to the level around it. The
 * fixture puts marker `a`, of radius 10, into the database before a test can begin a transaction.
 * `get` opens objects through the manager, so the transaction holds them; `openForRead` and
 * `openForWrite` open them beside it, and several checks hang on that difference.
 */
#include <gmock/gmock.h>

#include "platform/host/database/block_record.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/transaction_manager.h"
#include "tests/platform/host/database/marker.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Transactions : public DatabaseFixture {
protected:
    // Works only while a transaction runs, since getObject otherwise answers
    // eNoActiveTransactions. The caller does not close the pointer; the level that opened it does.
    Marker* get(AcDbObjectId id, AcDb::OpenMode mode = AcDb::kForWrite) {
        Marker* marker = nullptr;
        requireOk(manager.getObject(marker, id, mode));
        return marker;
    }

    AcDbTransactionManager& manager = *database.transactionManager();
    const AcDbObjectId a = appendNew<Marker>(10);
};

TEST_F(Transactions, EachAbortRestoresItsOwnStartIntoTheSameObjects) {
    const AcDbObjectId erased = appendNew<Marker>();
    const AcDbObjectId inner = appendNew<Marker>(1);
    const auto held = openForWrite<Marker>(a);

    manager.startTransaction();
    held->setRadius(20);
    EXPECT_EQ(get(a), held.get());

    manager.startTransaction();
    held->setRadius(30);
    EXPECT_EQ(get(a), held.get());
    const AcDbObjectId appended = appendNew<Marker>();
    get(erased)->erase();

    manager.startTransaction();
    EXPECT_EQ(get(a, AcDb::kForRead), held.get());
    get(inner)->setRadius(2);
    // Ending the third level keeps radius 2, but only as part of the second, whose abort then
    // brings `inner` back to 1.
    manager.endTransaction();
    EXPECT_EQ(radiusOf(inner), 2);

    manager.abortTransaction();
    EXPECT_EQ(held->radius(), 20);
    EXPECT_EQ(radiusOf(inner), 1);
    EXPECT_TRUE(appended.isValid());
    EXPECT_THAT(openForRead<AcDbObject>(database.modelSpaceId())->memberIds(),
                ElementsAre(a, erased, inner));

    manager.abortTransaction();
    EXPECT_EQ(held->radius(), 10);
    EXPECT_TRUE(held->isWriteEnabled());
    EXPECT_EQ(manager.abortTransaction(), Acad::eNoActiveTransactions);
}

TEST_F(Transactions, EndingClosesOnlyWhatTheLevelOpened) {
    manager.startTransaction();
    Marker* marker = get(a, AcDb::kForRead);
    // Closing does not release the object: the pointer still serves for the upgrade in the inner
    // level and stays readable until the outer one ends.
    marker->close();
    manager.startTransaction();
    EXPECT_EQ(marker->upgradeOpen(), Acad::eOk);
    marker->setRadius(5);
    manager.endTransaction();

    EXPECT_FALSE(marker->isWriteEnabled());
    EXPECT_EQ(marker->radius(), 5);
    EXPECT_TRUE(openForWrite(a)->isReallyClosing());
    manager.endTransaction();
    EXPECT_FALSE(marker->isReadEnabled());
}

TEST_F(Transactions, KeepAnObjectOfAnotherClassOpen) {
    AcDbDictionary* dictionary = nullptr;
    EXPECT_EQ(manager.getObject(dictionary, a, AcDb::kForRead), Acad::eNoActiveTransactions);
    manager.startTransaction();
    // The wrong class makes the call fail, yet the object has been opened by then and stays with
    // the transaction.
    EXPECT_EQ(manager.getObject(dictionary, a, AcDb::kForRead), Acad::eNotThatKindOfClass);
    EXPECT_TRUE(openForRead(a)->isTransactionResident());
}

TEST_F(Transactions, ImageOnlyWhatIsTouchedAndThatOnce) {
    const auto touched = openForWrite<Marker>(a);
    const auto untouched = openForWrite<Marker>(appendNew<Marker>());
    manager.startTransaction();
    // Two writes, one through the earlier pointer and one through the manager, need a single image
    // in this level.
    touched->setRadius(1);
    get(a)->setRadius(2);
    manager.endTransaction();
    EXPECT_EQ(touched->timesWritten, 1);
    EXPECT_EQ(untouched->timesWritten, 0);
}

TEST_F(Transactions, AbortTakesBackHeaderNamesAndEntries) {
    const AcDbObjectId layer = makeLayer("Old");
    const auto named = openForWrite<AcDbDictionary>(database.namedObjectsDictionaryId());
    AcDbObjectId first, second;
    named->setAt("K", acdbNewObject<AcDbDictionary>().get(), first);

    manager.startTransaction();
    database.setClayer(layer);
    openForWrite<AcDbSymbolTableRecord>(layer)->setName("New");
    EXPECT_EQ(acdbSymbolId(database.layerTableId(), "NEW"), layer);
    // The new dictionary takes key K over from `first`, so the abort has to put the replaced entry
    // back, not just remove the new one.
    named->setAt("K", acdbNewObject<AcDbDictionary>().get(), second);
    EXPECT_EQ(named->idOf("K"), second);
    manager.abortTransaction();

    EXPECT_EQ(database.clayer(), database.layerZero());
    EXPECT_EQ(acdbSymbolId(database.layerTableId(), "old"), layer);
    EXPECT_TRUE(acdbSymbolId(database.layerTableId(), "New").isNull());
    EXPECT_EQ(named->idOf("K"), first);
}

TEST_F(Transactions, AbortReachesWhatItOpenedInAnotherDatabase) {
    AcDbDatabase side;
    const AcDbObjectId foreign = appendEntity(std::make_unique<Marker>(1), side.modelSpaceId());
    manager.startTransaction();
    get(foreign)->setRadius(2);
    manager.abortTransaction();
    EXPECT_EQ(radiusOf(foreign), 1);
}

TEST_F(Transactions, AFailedRestorePutsTheNewerStateBackAndNamesTheObject) {
    manager.startTransaction();
    get(a)->setRadius(20);
    get(a)->refusedRadius = 10;
    // Going back means radius 10, the value the marker now refuses, so 20 stays and the report
    // names the marker.
    manager.abortTransaction();

    EXPECT_EQ(radiusOf(a), 20);
    EXPECT_THAT(reports(), ElementsAre(HasSubstr("Marker " + a.handle().ascii())));
}

TEST_F(Transactions, AnObjectThatCannotBeImagedIsNotOpenedForWrite) {
    openForRead<Marker>(a)->writerThrows = true;
    manager.startTransaction();
    // An open for write inside a transaction first takes the image, and the writer throws there,
    // so the open itself fails.
    EXPECT_EQ(AcDbObjectPointer<Marker>(a, AcDb::kForWrite).openStatus(), Acad::eModuleFailed);
    EXPECT_THAT(reports(), testing::Contains(HasSubstr("dwgOutFields: out of ink")));
}

}  // namespace
