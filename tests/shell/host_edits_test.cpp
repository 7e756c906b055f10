#include <gmock/gmock.h>

#include "drawing/user/command_environment.h"
#include "platform/host/editor/script.h"
#include "project/database_record.h"
#include "tests/shell/test_duct.h"
#include "tests/support/product/product_fixture.h"

namespace {

/// What the collectors were asked, and what their passes answer.
struct Log {
    bool note(const std::string& call) {
        if (!calls.ends_with(call)) {
            calls += (calls.empty() ? "" : " ") + call;
        }
        return succeeds;
    }

    std::string calls;
    bool succeeds = true;
};

struct Moves : IMoveCollector {
    Moves(Log& to, std::string named) : log(to), name(std::move(named)) {}

    bool recordObject(const AcDbObject&) override { return log.note("record"); }
    bool apply(bool mirror) override { return log.note(mirror ? "mirror" : name); }
    bool applyRotation() override { return log.note("rotate"); }
    void refreshGraphics() override { log.note("refresh"); }
    void restoreObjects() override { log.note("restore"); }

    Log& log;
    std::string name;
};

struct Erasures : IEraseCollector {
    explicit Erasures(Log& to) : log(to) {}

    void recordObject(const AcDbObject& object) override { recorded = object.objectId(); }
    void markErased() override {}
    bool hasErased() const override { return false; }
    AcDbObjectIdArray erased() const override {
        return recorded.isErased() ? AcDbObjectIdArray{recorded} : AcDbObjectIdArray();
    }
    bool apply(bool) override { return log.note("erase"); }
    void undoErase() override { log.note("unerase"); }

    Log& log;
    AcDbObjectId recorded;
};

struct Oopses : IOopsCollector {
    explicit Oopses(Log& to) : log(to) {}

    void recordObject(const AcDbObject&) override { log.note("back"); }
    void apply() override { log.note("relink"); }

    Log& log;
};

struct Copies : ICopyCollector {
    explicit Copies(Log& to) : log(to) {}

    void onEndDeepClone(AcDbIdMapping&) override { log.note("cloned"); }
    bool sourceErased() const override { return false; }
    const AcDbObjectIdArray& copies() const override { return none; }
    void eraseCopies() override { log.note("eraseCopies"); }
    void finishCopy() override { log.note("finishCopy"); }
    void finishCopyInModelSpace() override { log.note("finishInModelSpace"); }

    Log& log;
    AcDbObjectIdArray none;
};

class HostEdits : public ProductFixture {
protected:
    HostEdits() {
        editCollectorMakers() = {
            .move = [this] { return std::make_unique<Moves>(log, "move"); },
            .stretch = [this] { return std::make_unique<Moves>(log, "stretch"); },
            .erase = [this] { return std::make_unique<Erasures>(log); },
            .oops = [this] { return std::make_unique<Oopses>(log); },
            .copy = [this] { return std::make_unique<Copies>(log); },
            .cloneTracker = {},
            .copySourcesAreClosed = [this](AcDbIdMapping&) { return log.succeeds; },
        };
    }

    /// Runs the command on a new duct, for which "%s" stands.
    std::string callsOf(std::string_view lines) {
        const astr script = formatText(lines, selecting(appendDuct()));
        log.calls.clear();
        runScriptText(script);
        const DatabaseRecord& record = *findDatabaseRecord();
        EXPECT_FALSE(record.moveInfo || record.stretchInfo || record.mirrorInfo ||
                     record.eraseInfo || record.copyInfo || record.oopsInfo || record.explodeInfo ||
                     record.isScaling() || record.isMirroring() || record.gripOrDropRunning ||
                     record.pasteRunning || !runningCommandName().empty())
            << script;
        return log.calls;
    }

    Log log;
};

TEST_F(HostEdits, EachCommandEndsWithItsPass) {
    const std::pair<const char*, const char*> cases[] = {
        {"MOVE%s0,0 0,50", "record move refresh"},
        {"MOVE%s0,0 ^C", ""},
        {"MOVE 'ZOOM ^C%s'PAN 0,0 'SETVAR NOTHING", ""},
        {"ROTATE%s0,0 90", "record rotate refresh"},
        {"GRIP_MOVE%s0,0 0,50", "record move refresh"},
        {"GRIP_MOVE%s0,0 Copy 0,50", "cloned eraseCopies"},
        {"GRIP_ROTATE%s0,0 0,50", "record rotate refresh"},
        {"STRETCH%s900,-100 1100,100 0,0 50,0", "record stretch"},
        {"MIRROR%s0,0 0,50 Yes", "record mirror refresh"},
        {"MIRROR%s0,0 0,50 No", "cloned eraseCopies"},
        {"ERASE%s", "erase"},
        {"ERASE%s\nOOPS", "erase back relink"},
        {"CUTCLIP%s", "erase"},
        {"BLOCK A 0,0%sErase\nINSERT *A 0,0 1 1 0", "cloned erase cloned finishInModelSpace"},
        {"EXPLODE%s", "eraseCopies"},
        {"COPY%s0,0 0,500 \"\"", "cloned eraseCopies"},
        {"COPY%s0,0 0,500 ^C", "cloned finishCopy"},
        {"COPYCLIP%s\nPASTECLIP 0,900", "cloned eraseCopies"},
        {"WBLOCK C:\\kept.dwg \"\" 0,0%sNo", ""},
        {"WBLOCK C:\\gone.dwg \"\" 0,0%sYes", "erase"},
    };
    for (const auto& [lines, calls] : cases) {
        EXPECT_EQ(callsOf(lines), calls) << lines;
    }
}

TEST_F(HostEdits, APassThatFailsTakesTheEditBack) {
    log.succeeds = false;

    EXPECT_EQ(callsOf("MOVE%s0,0 0,50"), "record move restore");
    EXPECT_EQ(callsOf("STRETCH%s900,-100 1100,100 0,0 50,0"), "record stretch restore");
    EXPECT_EQ(callsOf("ERASE%s"), "erase unerase");
}

TEST_F(HostEdits, RefusedCopiesLeaveNoObject) {
    log.succeeds = false;
    const std::string duct = selecting(appendDuct());
    const AcDbObjectIdArray before = modelSpaceEntities();

    runFailing("SCALE" + duct + "0,0 Copy 2");
    runFailing("MIRROR" + duct + "0,0 0,50 No");

    EXPECT_EQ(modelSpaceEntities(), before);
    EXPECT_FALSE(findDatabaseRecord()->isScaling());
}

}  // namespace
