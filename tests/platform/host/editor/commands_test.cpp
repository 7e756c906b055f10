/*
 * Checks what running a command does to reactors, undo steps, transactions, locks and open
 * objects. The fixture is itself an editor reactor: it notes starts, ends, cancellations and
 * failures in `heard`, and calls `atEnd` from within commandEnded so that a test can act as a
 * handler. Tests define small commands on the spot, run them from script text or through
 * acedCommand, and then compare the notes, the printed text and the entities in model space.
 */
#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/transaction_manager.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/host/editor/system_variables.h"
#include "tests/support/host/editor_fixture.h"

#include <gmock/gmock.h>

#include <functional>

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

void addLine() {
    appendNew<AcDbLine>(AcGePoint3d(0, 0, 0), AcGePoint3d(100, 0, 0));
}

// The value is looked at only if the call succeeded; & binds tighter than &&, so the bit is masked
// out first.
bool isUndoGroupOpen() {
    resbuf value{};
    return acedGetVar("UNDOCTL", value) == RTNORM && value.resval.rint & kUndoGroupOpen;
}

class Commands : public EditorFixture, protected AcEditorReactor {
protected:
    Commands() {
        acedEditor()->addReactor(this);
        define("ADDLINE", addLine);
    }
    // Runs before the base classes are destroyed, so the editor is not left with a pointer to a
    // reactor that is gone.
    ~Commands() override { acedEditor()->removeReactor(this); }

    static void define(const char* name, AcRxFunctionPtr function) {
        requireOk(acedRegCmds()->addCommand("Test", name, name, ACRX_CMD_MODAL, function));
    }

    void commandWillStart(std::string_view name) override { note("start ", name); }
    void commandCancelled(std::string_view name) override { note("cancel ", name); }
    void commandFailed(std::string_view name) override { note("fail ", name); }
    // The note is made before the handler, so the end is on record even when `atEnd` throws.
    void commandEnded(std::string_view name) override {
        note("end ", name);
        atEnd(name);
    }
    void note(const char* event, std::string_view name) {
        heard.push_back(event + std::string(name));
    }

    std::vector<std::string> heard;
    // Does nothing by default; calling an empty std::function would throw.
    std::function<void(std::string_view)> atEnd = [](std::string_view) {};
};

TEST_F(Commands, RunByEitherNameUntilRemoved) {
    acedRegCmds()->addCommand("Other", "Global", "Örtlich", ACRX_CMD_MODAL, addLine);
    // The local name of the second command equals the global name of the first, in the same group
    // but for case, so it must be refused.
    EXPECT_NE(acedRegCmds()->addCommand("OTHER", "Second", "GLOBAL", 0, addLine), Acad::eOk);

    // Both names are found whatever their case, including the non-ASCII Ö, and reactors hear the
    // global name in capitals each time.
    run("_.global öRTLICH");
    EXPECT_THAT(heard, ElementsAre("start GLOBAL", "end GLOBAL", "start GLOBAL", "end GLOBAL"));

    EXPECT_EQ(acedRegCmds()->removeGroup("other"), Acad::eOk);
    EXPECT_EQ(acedCommand("GLOBAL"), RTERROR);
    EXPECT_EQ(takePrintedText(), "Unknown command \"GLOBAL\".\n");
    EXPECT_EQ(acedCommand("ADDLINE"), RTNORM);
}

TEST_F(Commands, NestedOnesAreAnnouncedInsideAndUndoneWithTheOuter) {
    // One line is added inside the nested undo group and one after it. A single U must take back
    // both, so the inner group may not become a step of its own.
    define("OUTER", [] {
        acedCommand("_UNDO", "_BEGIN");
        acedCommand("ADDLINE", "_ZOOM", "_C", AcGePoint3d(5, 5, 0), "");
        acedCommand("_UNDO", "_END");
        addLine();
    });

    run("OUTER");
    EXPECT_THAT(heard,
                ElementsAre("start OUTER", "start UNDO", "end UNDO", "start ADDLINE", "end ADDLINE",
                            "start ZOOM", "end ZOOM", "start UNDO", "end UNDO", "end OUTER"));
    run("U");
    EXPECT_THAT(modelSpaceEntities(), IsEmpty());
    run("REDO");
    EXPECT_THAT(modelSpaceEntities(), SizeIs(2));
}

TEST_F(Commands, ACallThatRunsDryCancelsAndLeavesTheScriptAlone) {
    // ZOOM still wants corners when the arguments end. It must cancel, not take ADDLINE from the
    // script as its next answer.
    define("OUTER", [] { EXPECT_EQ(acedCommand("_ZOOM", "_W"), RTCAN); });

    run("OUTER ADDLINE");

    EXPECT_THAT(heard, ElementsAre("start OUTER", "start ZOOM", "cancel ZOOM", "end OUTER",
                                   "start ADDLINE", "end ADDLINE"));
}

TEST_F(Commands, GroupsAndCountsOfUndo) {
    run("ADDLINE ADDLINE ADDLINE UNDO BEGIN ADDLINE ADDLINE");
    EXPECT_TRUE(isUndoGroupOpen());
    // U takes back the group of two as one step, which leaves three of the five lines.
    run("UNDO END U");
    EXPECT_FALSE(isUndoGroupOpen());
    EXPECT_THAT(modelSpaceEntities(), SizeIs(3));

    // REGEN makes no step, so UNDO 2 goes straight to two ADDLINEs and leaves one line.
    EXPECT_EQ(run("_UNDO _END REGEN UNDO 2"),
              "No undo group is open.\nUndone: ADDLINE.\nUndone: ADDLINE.\n");
    EXPECT_THAT(modelSpaceEntities(), SizeIs(1));
}

TEST_F(Commands, UndoSaysWhatItTakesBack) {
    // Static, because a command is a plain function pointer and a lambda with captures cannot
    // become one.
    static AcApDocument* plan;
    plan = curDoc();
    define("REMOTE", [] {
        const DocumentLock lock(plan);
        const WorkingDatabaseScope working(plan->database());
        addLine();
    });
    define("OUTER", [] { acedCommand("_UNDO", "_BEGIN", "ADDLINE", "_UNDO", "_END"); });

    run("OUTER UNDO BEGIN ADDLINE ADDLINE UNDO END NEW REMOTE CLOSE");

    // The steps come back newest first. What REMOTE wrote from another drawing carries no command
    // name here, and the fourth request finds nothing left.
    EXPECT_EQ(run("UNDO 4"),
              "Undone: the last changes.\nUndone: a group of commands.\n"
              "Undone: OUTER.\nNothing to undo.\n");
    EXPECT_EQ(run("REDO REDO"), "Redone: OUTER.\nRedone: a group of commands.\n");
}

TEST_F(Commands, EachCommandOfANestedScriptIsUndoneAlone) {
    writeWholeFile(driveC() / "two.scr", "ADDLINE\nADDLINE\n");

    // Taking back the whole SCRIPT would leave no line; one of two remains.
    run("SCRIPT C:/two U");

    EXPECT_THAT(modelSpaceEntities(), SizeIs(1));
}

TEST_F(Commands, RepairsOfAHandlerAreUndoneWithTheCommandEvenIfItThrows) {
    // The handler adds a second line before it throws. Both lines stay, and one U removes them
    // together.
    atEnd = [](std::string_view name) {
        if (name == "ADDLINE") {
            addLine();
            throw "no repair";
        }
    };

    EXPECT_THAT(run("ADDLINE"), AllOf(HasSubstr("commandEnded"), HasSubstr("no repair")));
    EXPECT_THAT(modelSpaceEntities(), SizeIs(2));
    run("U");
    EXPECT_THAT(modelSpaceEntities(), IsEmpty());
}

TEST_F(Commands, OneThatThrowsFailsAndKeepsNeitherTransactionNorLock) {
    define("BROKEN", [] {
        acDocManager()->lockDocument(curDoc());
        curDoc()->transactionManager()->startTransaction();
        addLine();
        throw 42;
    });

    EXPECT_THAT(linesOf(runFailing("\nBROKEN\nADDLINE")),
                ElementsAre(AllOf(HasSubstr("BROKEN"), HasSubstr("42")), HasSubstr("transaction"),
                            HasSubstr("locked"), "script, line 2: BROKEN failed"));
    EXPECT_THAT(heard, ElementsAre("start BROKEN", "fail BROKEN"));
    EXPECT_THAT(modelSpaceEntities(), IsEmpty());
    EXPECT_FALSE(curDoc()->isLocked());
}

/// Opens it for writing, and forgets it.
void loseModelSpace() {
    // The raw pointer goes out of scope without a close, so model space stays open for writing.
    AcDbBlockTableRecord* space = nullptr;
    requireOk(acdbOpenObject(space, acdbWorkingDatabase()->modelSpaceId(), AcDb::kForWrite));
}

TEST_F(Commands, WhatAThrowLeavesOpenIsClosedBeforeTheNextLineOfAScript) {
    atEnd = [](std::string_view name) {
        if (name == "CIRCLE") {
            loseModelSpace();
            throw "no repair";
        }
    };
    // LINE can add to model space only if it was closed after CIRCLE; two entities prove that it
    // was.
    writeWholeFile(driveC() / "two.scr", "CIRCLE 0,0 5\nLINE 0,0 1,0 \"\"\n");

    EXPECT_THAT(run("SCRIPT C:/two"), HasSubstr("CIRCLE left objects open"));

    EXPECT_THAT(modelSpaceEntities(), SizeIs(2));
}

TEST_F(Commands, ANestedOneThatThrowsClosesNothingOfItsCaller) {
    define("BROKEN", [] { throw 42; });
    define("OUTER", [] {
        // Held open across the nested failure: tidying up after BROKEN may close only what was
        // opened since BROKEN started.
        const auto space =
            openForWrite<AcDbBlockTableRecord>(acdbWorkingDatabase()->modelSpaceId());
        acedCommand("BROKEN");
        EXPECT_TRUE(space->isWriteEnabled());
    });

    run("OUTER ADDLINE");
}

TEST_F(Commands, WhatTheCallerHoldsOutlastsANestedOne) {
    const DocumentLock lock;
    curDoc()->transactionManager()->startTransaction();

    EXPECT_EQ(acedCommand("_REDRAW"), RTNORM);

    // The nested command must neither release the caller's lock nor end its transaction.
    EXPECT_EQ(curDoc()->lockCount(), 1);
    EXPECT_EQ(curDoc()->transactionManager()->endTransaction(), Acad::eOk);
}

TEST_F(Commands, OneCannotCloseItsOwnDrawing) {
    define("CLOSING", [] { EXPECT_EQ(acedCommand("CLOSE"), RTERROR); });

    EXPECT_THAT(run("CLOSING"), HasSubstr("it is in use"));
}

TEST_F(Commands, OnlyTransparentOnesRunAtAPrompt) {
    // SNAP may run at PAN's prompt, but ADDLINE is modal and is refused without being announced;
    // PAN goes on until ^C.
    EXPECT_THAT(run("PAN '_SNAP ON 'ADDLINE ^C"), HasSubstr("ADDLINE cannot run inside"));

    EXPECT_THAT(heard, ElementsAre("start PAN", "start SNAP", "end SNAP", "cancel PAN"));
    // A transparent command that fails takes the command around it down too.
    EXPECT_THAT(runFailing("PAN 'SETVAR NOTHING"), HasSubstr("PAN failed"));
    // Even a transparent command cannot run inside itself. The two ^C end ZOOM and then PAN.
    EXPECT_THAT(run("PAN 'ZOOM 'ZOOM ^C ^C"), HasSubstr("ZOOM cannot run inside"));
}

}  // namespace
