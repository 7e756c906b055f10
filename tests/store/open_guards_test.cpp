/*
 * Tests the guards that open objects and end transactions. The two transaction classes differ in
 * what they do when nothing is said: `TransactionGuard` commits, `Transaction` takes the changes
 * back. `moveSurvives` moves a line under the former, runs the rest of a case and looks whether
 * the move is still there; `thrownBy` turns a product error into its text.
 */
#include "store/open_guards.h"

#include <functional>

#include "platform/host/database/entities/line.h"
#include "store/data_object.h"
#include "store/product_error.h"
#include "store/transaction.h"
#include "tests/support/host/editor_fixture.h"

namespace {

class Guards : public EditorFixture {
protected:
    /// Moves the line's end under a transaction, goes on with `rest`, and tells whether it stayed.
    bool moveSurvives(const std::function<void(TransactionGuard&)>& rest) {
        // Counted from where the line is now, so every call asks for a real move and several can
        // follow each other in one test.
        const AcGePoint3d end = openForRead<AcDbLine>(line)->endPoint() + AcGeVector3d(1, 0, 0);
        thrown = thrownBy([&] {
            TransactionGuard transaction;
            transaction.start();
            actrWrite<AcDbLine>(line)->setEndPoint(end);
            rest(transaction);
        });
        // The guard has gone out of scope here. Each case must leave no transaction open, also one
        // that started twice or threw.
        EXPECT_EQ(currentTransactionManager()->numActiveTransactions(), 0);
        return openForRead<AcDbLine>(line)->endPoint() == end;
    }

    static std::string thrownBy(const std::function<void()>& action) {
        try {
            action();
            // No error gives an empty text. Exceptions of other kinds go on to the test framework.
            return "";
        } catch (const ProductError& error) {
            return error.what();
        }
    }

    const AcDbObjectId line = appendNew<AcDbLine>();
    std::string thrown;
};

TEST_F(Guards, TransactionCommitsUnlessToldOtherwise) {
    EXPECT_TRUE(moveSurvives([](TransactionGuard&) {}));
    EXPECT_TRUE(moveSurvives([](TransactionGuard& guard) { guard.start(); }));
    EXPECT_FALSE(moveSurvives([](TransactionGuard& guard) { guard.abort(); }));
    EXPECT_FALSE(moveSurvives([](TransactionGuard& guard) { guard.setAbortOnFinish(); }));
    // An explicit commit wins over the earlier wish to abort.
    EXPECT_TRUE(moveSurvives([](TransactionGuard& guard) {
        guard.setAbortOnFinish();
        guard.commit();
    }));
}

TEST_F(Guards, TransactionScopeKeepsOnlyWhatIsCommitted) {
    const AcGePoint3d end(7, 0, 0);
    // The case without commit has to come first: after a commit the line would end at this point
    // anyway, and a lost rollback couldn't be told.
    for (const bool commits : {false, true}) {
        {
            Transaction transaction;
            mustChange(*readLive<AcDbLine>(line)).setEndPoint(end);
            if (commits) {
                transaction.commit();
            }
        }
        EXPECT_EQ(openForRead<AcDbLine>(line)->endPoint() == end, commits);
    }
}

TEST_F(Guards, LockIsPassedOverOrRefused) {
    run("LAYER Lock 0 \"\"");
    const Transaction transaction;

    EXPECT_EQ(writeLive<AcDbLine>(line), nullptr);
    // An object of another class gives null even with `kRefuse`; the refusal is for objects that
    // match but are locked.
    EXPECT_EQ(writeLive<DataObject2>(line, OnLock::kRefuse), nullptr);
    EXPECT_THROW(writeLive<AcDbLine>(line, OnLock::kRefuse), CannotChange);
    EXPECT_THROW(mustChange(*readLive<AcDbLine>(line)), CannotChange);
}

TEST_F(Guards, FailedOpenTakesTheEditBack) {
    const AcDbObjectId erased = appendNew<AcDbLine>();
    openForWrite(erased)->erase();

    // With no message given, the error has the general text. The line had been moved before the
    // open failed, and the move must be gone.
    EXPECT_FALSE(
        moveSurvives([&](TransactionGuard&) { actrRead<AcDbLine>(erased, nullptr).get(); }));
    EXPECT_EQ(thrown, "Cannot open object");
    EXPECT_FALSE(
        moveSurvives([&](TransactionGuard&) { actrWrite<DataObject2>(line, "No record").get(); }));
    EXPECT_EQ(thrown, "No record");
}

TEST_F(Guards, QuietGuardTriesAgainAndLeavesClosingToTheTransaction) {
    // No transaction is running, so the open fails, but the constructor doesn't throw. The error
    // comes when the guard is used.
    const actrRead<AcDbLine> guard(line);
    EXPECT_FALSE(guard);
    EXPECT_EQ(thrownBy([&] { guard->endPoint(); }), "Cannot open object");

    TransactionGuard transaction;
    transaction.start();
    // The same guard opens the line now that a transaction runs. The commit closes it, though the
    // guard still lives.
    const AcDbLine* opened = guard.get();
    ASSERT_NE(opened, nullptr);
    EXPECT_TRUE(opened->isReadEnabled());
    transaction.commit();
    EXPECT_FALSE(opened->isReadEnabled());
}

}  // namespace
