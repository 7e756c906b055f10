/*
 * Exercises the undo history through commands that change markers, a header value or a text, and
 * reads the state back after undo and redo. `command` brackets a body with beginRecord and
 * endRecord; `undo` and `redo` run inside such a bracket too, yet stepping through the history is
 * no step of its own. Changes made in a nested command, in a transaction, under
 * `UndoHistory::Aside` or outside a command each follow their own rule for the record they join.
 */
#include <gmock/gmock.h>

#include "platform/host/database/entities/text.h"
#include "platform/host/database/transaction_manager.h"
#include "platform/host/database/undo_history.h"
#include "tests/platform/host/database/marker.h"
#include "tests/support/memory/memory_shortage.h"

namespace {

class Undo : public DatabaseFixture {
protected:
    // Runs after the member initializers have appended `a` and `b`, so their creation is not in
    // the history and no undo takes them away.
    Undo() { history.setEnabled(true); }

    void command(const std::function<void()>& body) {
        history.beginRecord();
        body();
        history.endRecord();
    }
    void undo() {
        command([&] { requireOk(history.undo()); });
    }
    void redo() {
        command([&] { requireOk(history.redo()); });
    }
    std::pair<double, double> radii() const { return {radiusOf(a), radiusOf(b)}; }

    UndoHistory& history = database.undoHistory();
    const AcDbObjectId a = appendNew<Marker>(1);
    const AcDbObjectId b = appendNew<Marker>(2);
};

TEST_F(Undo, TakesBackACommandWithItsRepairsEvenWhenAHandlerThrows) {
    const Marker* address = openForRead<Marker>(a).get();
    MarkerWatcher repairer(database);
    repairer.onEach = [&](const Marker& marker) {
        if (marker.objectId() == a) {
            // A command within a command opens no record of its own: one undo takes back 10, 20
            // and the elevation, and a second finds nothing. The throw after it is only reported,
            // and recording goes on.
            command([&] { setRadius(b, 20); });
            throw 7;
        }
    };
    command([&] {
        setRadius(a, 10);
        database.setElevation(3);
    });
    EXPECT_THAT(reports(),
                testing::ElementsAre(testing::EndsWith("objectOpenedForModify: error 7")));

    undo();
    EXPECT_EQ(radii(), std::pair(1.0, 2.0));
    EXPECT_EQ(database.elevation(), 0);
    EXPECT_EQ(openForRead<Marker>(a).get(), address);
    EXPECT_EQ(history.undo(), Acad::eNothingToUndo);

    redo();
    EXPECT_EQ(radii(), std::pair(10.0, 20.0));
    EXPECT_EQ(database.elevation(), 3);
}

TEST_F(Undo, NotifiesOnlyWhereTheErasedStateChanges) {
    AcDbObjectId appended;
    command([&] {
        openForWrite(a)->erase();
        setRadius(b, 20);
        appended = appendNew<Marker>(3);
        setRadius(appended, 4);
    });
    MarkerWatcher watcher(database);

    undo();
    // The undo brings `a` back and erases the appended marker, heard as u and x; the redo turns
    // both round. The radius of `b` changes both times without a word.
    EXPECT_EQ(watcher.heard, "ux");
    EXPECT_TRUE(appended.isErased());
    redo();
    EXPECT_EQ(watcher.heard, "uxxu");
    EXPECT_EQ(radiusOf(appended), 4);
}

TEST_F(Undo, ACommandThatLeavesNoChangeMakesNoRecord) {
    command([&] {
        setRadius(a, 5);
        setRadius(a, 1);
        database.transactionManager()->startTransaction();
        appendNew<Marker>();
        setRadius(b, 7);
        EXPECT_EQ(history.undo(), Acad::eNotApplicable);
        database.transactionManager()->abortTransaction();
    });
    EXPECT_EQ(history.recordCount(), 0u);
}

TEST_F(Undo, ChangesOutsideACommandOrAsideJoinTheLastRecord) {
    command([&] { setRadius(a, 10); });
    setRadius(a, 11);
    command([&] {
        // Opening `b` changes nothing, and the change made aside goes to the previous record, so
        // one undo covers both 1 to 10 to 11 and 2 to 20.
        openForWrite(b);
        const UndoHistory::Aside saving(history);
        setRadius(b, 20);
    });
    EXPECT_EQ(history.recordCount(), 1u);
    undo();
    EXPECT_EQ(radii(), std::pair(1.0, 2.0));
}

TEST_F(Undo, ACommandThatOnlyWorksAsideIsNoStepAndLeavesRedo) {
    const auto setAside = [&](double elevation) {
        const UndoHistory::Aside aside(history);
        database.setElevation(elevation);
    };
    const auto bracketed = [&](const std::function<void()>& body) {
        command([&] {
            const double users = database.elevation();
            setAside(-1);
            body();
            setAside(users);
        });
    };
    command([&] { setRadius(a, 10); });
    command([&] { database.setElevation(3); });
    undo();
    bracketed([&] {
        openForWrite(a);
        database.setElevation(7);
        // Returns to -1, the value set aside, and not to the 0 held in `users`. Measured from that
        // start the body changed nothing, so the undone elevation can still be redone.
        database.setElevation(-1);
    });
    EXPECT_EQ(history.recordCount(), 1u);
    redo();
    EXPECT_EQ(database.elevation(), 3);

    bracketed([&] { setRadius(b, 20); });
    EXPECT_EQ(history.recordCount(), 3u);
    undo();
    EXPECT_EQ(radii(), std::pair(10.0, 2.0));
    EXPECT_EQ(database.elevation(), 3);
}

TEST_F(Undo, WhatIsMadeAsideStaysWhole) {
    command([&] { setRadius(a, 10); });
    AcDbObjectId made;
    command([&] {
        const UndoHistory::Aside aside(history);
        made = appendNew<Marker>(3);
        database.transactionManager()->startTransaction();
        // Recording this step without the creation would let the undo put the marker back to 3.
        setRadius(made, 4);
        database.transactionManager()->endTransaction();
    });
    undo();
    EXPECT_EQ(radii(), std::pair(1.0, 2.0));
    EXPECT_FALSE(made.isErased());
    EXPECT_EQ(radiusOf(made), 4);
}

TEST_F(Undo, AGroupMakesOneRecordOfSeveralCommands) {
    EXPECT_FALSE(history.endGroup());
    command([&] { history.beginGroup(); });
    command([&] { setRadius(a, 10); });
    command([&] { setRadius(b, 20); });
    command([&] { EXPECT_TRUE(history.endGroup()); });
    undo();
    EXPECT_EQ(radii(), std::pair(1.0, 2.0));
}

TEST_F(Undo, GoesOnBackwardsThoughReactorsWriteAroundEachUndo) {
    command([&] { setRadius(a, 10); });
    command([&] { setRadius(a, 100); });
    for (const double expected : {10, 1}) {
        command([&] {
            // The writes around the undo must not become the newest step, or the second pass would
            // take them back instead of reaching radius 1.
            setRadius(b, radiusOf(b) + 1);
            history.undo();
            setRadius(b, radiusOf(b) + 1);
        });
        EXPECT_EQ(radiusOf(a), expected);
    }
}

TEST_F(Undo, ALongTextComesBackWhereverTheMemoryRunsOut) {
    std::string older;
    for (int number = 0; older.size() < 100'000; ++number) {
        older += std::to_string(number) + ' ';
    }
    const std::string newer(older.rbegin(), older.rend());
    const AcDbObjectId id = appendNew<AcDbText>(AcGePoint3d(), older);
    const auto holds = [&](const std::string& text) {
        return openForRead<AcDbText>(id)->textString() == text;
    };
    command([&] {
        openForWrite<AcDbText>(id)->setTextString(newer);
        database.setElevation(3);
    });
    const int colour = database.cecolor().colorIndex();

    bool hasRunOut = true;
    // Moves the shortage one allocation further each round, until an undo gets through without
    // bad_alloc.
    for (int allocation = 1; hasRunOut; ++allocation) {
        hasRunOut = false;
        command([&] {
            // Ends with the body, so endRecord runs with memory available again.
            const MemoryShortage shortage(allocation);
            try {
                history.undo();
            } catch (const std::bad_alloc&) {
                hasRunOut = true;
            }
        });
        // A failed undo must leave its record usable, as this second attempt has to succeed.
        if (hasRunOut) {
            undo();
        }
        ASSERT_TRUE(holds(older)) << allocation;
        redo();
        ASSERT_TRUE(holds(newer)) << allocation;
        ASSERT_EQ(database.cecolor().colorIndex(), colour) << allocation;
    }
}

TEST_F(Undo, ANewCommandEndsRedo) {
    command([&] { setRadius(a, 10); });
    undo();
    command([&] { setRadius(b, 20); });
    EXPECT_EQ(history.redo(), Acad::eNothingToUndo);
}

}  // namespace
