/*
 * Follows drawings through opening, saving, automatic saving, closing and locking, and checks what
 * reactors hear, what the user is told and which files remain. The fixture is an editor reactor
 * whose callbacks pass on to replaceable functions, so a test can change a drawing or a file in
 * the middle of an open, save or close. File ages are set by hand, which lets tests order a
 * drawing and its automatic saves in time without waiting.
 */
#include "platform/host/database/entities/line.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "platform/windows/text.h"
#include "tests/support/host/editor_fixture.h"

#include <gmock/gmock.h>

#include <chrono>
#include <filesystem>
#include <functional>

using testing::AllOf;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::SizeIs;
using namespace std::chrono_literals;

namespace {

// Takes everything from the first "C:" to the end, so the path must come last in the printed text.
// Without a "C:" substr throws and the test fails.
std::string theAutomaticSaveIn(const std::string& printed) {
    return std::string(win::trimmed(printed.substr(printed.find("C:"))));
}

AcDbObjectId addLine() {
    return appendNew<AcDbLine>(AcGePoint3d(0, 0, 0), AcGePoint3d(100, 0, 0));
}

constexpr const char* kOvertaken = "somebody else has changed it meanwhile";

class Documents : public EditorFixture, protected AcEditorReactor {
protected:
    Documents() { acedEditor()->addReactor(this); }
    ~Documents() override { acedEditor()->removeReactor(this); }

    // A greater age means an older file.
    void setAge(const std::string& name, std::chrono::minutes age) {
        last_write_time(driveC() / name, std::filesystem::file_time_type::clock::now() - age);
    }
    /// As another process does: a new file takes the name.
    void letAColleagueSave(const std::string& name) {
        // The content stays the same, so the change cannot be noticed by comparing bytes. The
        // rename also frees the name colleague.dwg for the next call.
        copy_file(driveC() / name, driveC() / "colleague.dwg");
        rename(driveC() / "colleague.dwg", driveC() / name);
    }

    void dwgFileOpened(AcDbDatabase*, std::string_view) override { atOpen(); }
    void beginSave(AcDbDatabase*, std::string_view) override { atSave(); }
    void databaseToBeDestroyed(AcDbDatabase* database) override { atClose(database); }
    void databaseLeaves(AcDbDatabase* database) override { atLeave(database); }

    std::function<void()> atOpen = [] {};
    std::function<void()> atSave = [] {};
    std::function<void(AcDbDatabase*)> atClose = [](AcDbDatabase*) {};
    std::function<void(AcDbDatabase*)> atLeave = [](AcDbDatabase*) {};
};

TEST_F(Documents, EventsComeInTheirOrder) {
    // The plan refers to floor.dwg, so later rows involve two databases. Once TSTECHO has run, the
    // module prints the events that the rows compare.
    run(R"(SAVEAS C:/floor.dwg CLOSE NEW XREF Attach C:/floor.dwg 0,0 1 1 0 SAVEAS C:/plan.dwg
           LOAD HostTest.arx TSTECHO)");
    // The rows run in order in one session and build on each other. CLOSE announces the end of
    // both databases before either leaves, and OPEN c:/PLAN.dwg stays silent because the row
    // before has opened that drawing.
    const struct {
        const char* line;
        std::vector<std::string> events;
    } rows[] = {
        {"QSAVE", {"beginSave C:\\plan.dwg", "saveComplete C:\\plan.dwg"}},
        {"SAVE C:/copy", {"beginSave C:\\copy.dwg", "saveComplete C:\\copy.dwg"}},
        {"SAVEAS previous C:/old",
         {"beginSave C:\\old.dwg", "storeVersion 200711", "storeVersion 0",
          "saveComplete C:\\old.dwg"}},
        {"XREF Reload floor",
         {"databaseToBeDestroyed", "databaseLeaves", "dwgFileOpened C:\\floor.dwg"}},
        {"CLOSE",
         {"databaseToBeDestroyed", "databaseToBeDestroyed", "databaseLeaves", "databaseLeaves"}},
        {"NEW", {"message 3"}},
        {"OPEN C:/plan.dwg",
         {"dwgFileOpened C:\\plan.dwg", "dwgFileOpened C:\\floor.dwg", "message 3"}},
        {"OPEN c:/PLAN.dwg", {}},
        {"ZOOM Window 0,0 10,10", {}},
        {"-VPORTS 4", {}},
        {"REGEN", {}},
        {"TSTECHO", {}},
    };
    for (auto [line, events] : rows) {
        // The name ends at the first space, as in "XREF" from "XREF Reload floor". Without a space
        // find returns npos, and the whole line is taken.
        const std::string command = std::string(line).substr(0, std::string(line).find(' '));
        events.insert(events.begin(), "commandWillStart " + command);
        events.push_back("commandEnded " + command);
        EXPECT_THAT(linesOf(run(line)), ElementsAreArray(events)) << line;
    }
}

TEST_F(Documents, AutosaveIsNoCommandToReactorsAndNoSaveToTheUser) {
    run("SAVEAS C:/plan.dwg LOAD HostTest.arx TSTECHO");
    addLine();

    // The echo is on, so a start or end of a command would show up here as an additional line.
    EXPECT_THAT(linesOf(run("AUTOSAVE")),
                ElementsAre(MatchesRegex(R"(beginSave .*\.sv\$)"),
                            MatchesRegex(R"(saveComplete .*\.sv\$)"), HasSubstr("Automatic save")));
    EXPECT_EQ(curDoc()->fileName(), "C:\\plan.dwg");
    EXPECT_TRUE(drawing().isModified());
}

TEST_F(Documents, AutosaveFindsRoomForTheLongestName) {
    std::string umlauts = "x";  // So that the name is cut inside a character.
    for (int count = 0; count < 119; ++count) {
        umlauts += "\u00e4";
    }
    // With ".dwg" the names take 244 bytes and 1 + 2 * 119 + 4 = 243 bytes. They are valid
    // themselves but leave little room for what an automatic save adds.
    for (const std::string& name : {std::string(240, 'x'), umlauts}) {
        EXPECT_THAT(run("SAVEAS C:/" + name + ".dwg AUTOSAVE"), HasSubstr("Automatic save"));
    }
}

TEST_F(Documents, OpenNamesTheNewestAutomaticSaveUntilItIsTaken) {
    run("SAVEAS C:/plan.dwg");
    addLine();
    const std::string newer = theAutomaticSaveIn(run("AUTOSAVE"));
    // Only the first is an older save of this drawing. The others belong to plan2 or plan_2 or
    // have the wrong extension; they keep the present time, so choosing the newest file by a loose
    // match would pick one of them.
    for (const char* name :
         {"plan_before.sv$", "plan2_abcdef.sv$", "plan_2_abcdef.sv$", "plan_abcdef.dwg"}) {
        writeWholeFile(driveC() / name, "no save of this drawing as it is now");
    }
    // Newest of all but empty, so it must not be offered.
    writeWholeFile(driveC() / "plan_broken.sv$", "");
    // Puts plan_before first, then the drawing, then the real automatic save. One save is
    // therefore newer than the drawing and one older.
    setAge("plan_before.sv$", 3min);
    setAge("plan.dwg", 2min);
    setAge(win::fileNameOf(newer), 1min);

    EXPECT_THAT(
        linesOf(run("CLOSE OPEN C:/PLAN")),
        ElementsAre(AllOf(HasSubstr("newer than this drawing"), HasSubstr("OPEN \"" + newer + '"')),
                    HasSubstr("beside it: 1")));
    // The drawing is still open, so OPEN only returns to it and does not repeat the advice.
    EXPECT_EQ(run("NEW OPEN C:/plan"), "");
    EXPECT_THAT(run("CLOSE OPEN " + newer), HasSubstr("SAVEAS gives it the drawing's name"));
    EXPECT_THAT(modelSpaceEntities(), SizeIs(1));
    // SAVEAS gives the recovered work the drawing's name, after which its automatic save is gone
    // and only the older one is mentioned.
    EXPECT_THAT(linesOf(run("QSAVE AUTOSAVE SAVEAS C:/plan CLOSE OPEN C:/plan")),
                ElementsAre(HasSubstr("Automatic save to"),
                            AllOf(HasSubstr("older than this drawing"), HasSubstr("plan_before"))));
    EXPECT_FALSE(win::fileExists(newer));
}

TEST_F(Documents, AnAutomaticSaveThatLacksAColleaguesWorkDoesNotPassForTheNewer) {
    run("SAVEAS C:/plan.dwg");
    addLine();
    // The colleague's file arrives after this drawing was read, so the automatic save below is
    // later in time and yet lacks that work.
    letAColleagueSave("plan.dwg");
    setAge("plan.dwg", 2min);

    std::string lacking = theAutomaticSaveIn(run("AUTOSAVE"));
    // Each save runs after the checks, so the next pass judges what it left in the file. Saving
    // the recovered drawing again must not make it pass for one that has the colleague's work.
    for (const char* save : {"QSAVE", "QSAVE QSAVE", "AUTOSAVE"}) {
        EXPECT_THAT(run("CLOSE OPEN C:/plan"), HasSubstr("older than this drawing")) << save;
        EXPECT_THAT(run("CLOSE OPEN " + lacking), HasSubstr("Give it another name")) << save;
        for (const char* replacing :
             {"SAVEAS C:/plan", "SAVEAS Previous C:/plan", "SAVE C:/PLAN"}) {
            EXPECT_THAT(runFailing(replacing), HasSubstr(kOvertaken)) << save;
        }
        run(save);
    }
    // Saved under a name of its own first, the drawing may then replace the plan.
    run("SAVEAS C:/mine SAVEAS C:/plan");
}

TEST_F(Documents, OfAnAutomaticSaveOnlyAColleaguesWorkIsSparedNotItsOwn) {
    run("SAVEAS C:/plan.dwg");
    addLine();
    const std::string autosave = theAutomaticSaveIn(run("AUTOSAVE"));
    setAge("plan.dwg", 2min);
    setAge(win::fileNameOf(autosave), 1min);

    // The second SAVE to the plan meets the file that the first one wrote, which must not be taken
    // for a colleague's.
    run("CLOSE OPEN " + autosave + " SAVE C:/plan SAVE C:/copy SAVE C:/plan");
    letAColleagueSave("plan.dwg");
    EXPECT_THAT(runFailing("SAVE C:/plan"), HasSubstr(kOvertaken));

    setAge("plan.dwg", 2min);
    // The file changes from within beginSave, when saving is already under way, so a check made
    // only before that notification would miss it.
    atSave = [&] { letAColleagueSave("plan.dwg"); };
    EXPECT_THAT(runFailing("SAVEAS C:/plan"), HasSubstr(kOvertaken));
}

TEST_F(Documents, ASaveOfTheDrawingMakesItsAutomaticSaveGo) {
    run("SAVEAS C:/plan.dwg");
    // The flag tells whether the automatic save stays. Writing a copy under another name does not
    // save the drawing itself, so only then is it still needed.
    const std::pair<const char*, bool> cases[] = {{"QSAVE", false},
                                                  {"SAVE C:/plan", false},
                                                  {"SAVEAS C:/new", false},
                                                  {"SAVE C:/copy", true}};
    for (const auto& [save, stays] : cases) {
        const std::string path = theAutomaticSaveIn(run("AUTOSAVE"));
        // Without this, a missing automatic save would pass for one that was removed.
        ASSERT_TRUE(win::fileExists(path));
        run(save);
        EXPECT_EQ(win::fileExists(path), stays) << save;
    }
}

TEST_F(Documents, WhatHandlersWriteAtSaveIsSaved) {
    // The line is added during beginSave, so it must reach the file, and the drawing must still
    // count as unmodified afterwards.
    atSave = addLine;

    run("SAVEAS C:/plan.dwg");
    EXPECT_FALSE(drawing().isModified());
    run("CLOSE OPEN C:/plan.dwg");

    EXPECT_THAT(modelSpaceEntities(), SizeIs(1));
}

TEST_F(Documents, ConversionsAtOpenCannotBeUndone) {
    // The line is added while the file is being opened; it stays in the drawing but makes no undo
    // step.
    atOpen = addLine;

    EXPECT_EQ(run("SAVEAS C:/plan.dwg CLOSE OPEN C:/plan.dwg U"), "Nothing to undo.\n");
    EXPECT_THAT(modelSpaceEntities(), SizeIs(1));
}

TEST_F(Documents, AClosingDrawingIsWorkingAndWhole) {
    AcApDocument* first = curDoc();
    const AcDbObjectId line = addLine();
    AcApDocument* second = acDocManager()->newDocument();
    int timesWhole = 0;
    // Counts the notifications at which the closing drawing is working and current and its line
    // can still be opened for writing. The second drawing was current before, so the first has to
    // be made current for the occasion; both events together give 2.
    atClose = atLeave = [&](AcDbDatabase* database) {
        timesWhole += database == acdbWorkingDatabase() && database == curDoc()->database() &&
                      AcDbObjectPointer<AcDbLine>(line, AcDb::kForWrite);
    };

    ASSERT_EQ(acDocManager()->closeDocument(first), Acad::eOk);

    EXPECT_EQ(timesWhole, 2);
    EXPECT_FALSE(line.isValid());
    // After the close the working database is the second drawing's again.
    EXPECT_EQ(acdbWorkingDatabase(), second->database());
}

TEST_F(Documents, SideDatabasesMayGoWhileADrawingCloses) {
    auto side = std::make_unique<AcDbDatabase>(true, true);
    // The addresses are taken beforehand, because neither database exists after CLOSE; they are
    // only compared.
    const std::vector<AcDbDatabase*> expected{&drawing(), side.get()};
    std::vector<AcDbDatabase*> destroyed;
    atClose = [&](AcDbDatabase* database) {
        destroyed.push_back(database);
        // Destroying the side database calls this handler again from within. reset has emptied the
        // pointer before it deletes, so the inner call does nothing more, and the order is
        // drawing, then side.
        side.reset();
    };

    run("CLOSE");

    EXPECT_EQ(destroyed, expected);
}

TEST_F(Documents, FailuresLeaveDrawingsAndNamesAlone) {
    run("SAVEAS C:/first.dwg NEW SAVEAS C:/second.dwg");
    // Leaves the second drawing modified, so that a failed save which cleared the mark would be
    // noticed.
    addLine();
    writeWholeFile(driveC() / "bad.dwg", "no drawing");

    // A file that is no drawing, one that is missing, a name taken by the other open drawing, and
    // a folder that does not exist.
    for (const std::string line : {"OPEN C:\\bad.dwg", "OPEN C:\\missing.dwg",
                                   "SAVEAS C:\\first.dwg", "SAVEAS C:\\no\\folder.dwg"}) {
        EXPECT_THAT(runFailing(line), HasSubstr(line.substr(line.find("C:"))));
        EXPECT_THAT(acDocManager()->documents(), SizeIs(2)) << line;
        EXPECT_EQ(curDoc()->fileName(), "C:\\second.dwg") << line;
        EXPECT_TRUE(drawing().isModified()) << line;
    }
}

TEST_F(Documents, NoOutputReplacesTheFileOfAnOpenDrawing) {
    addLine();
    run("SAVEAS C:/plan.dwg");
    const std::string saved = readWholeFile(driveC() / "plan.dwg");

    for (const char* line : {"SVGOUT C:/plan.dwg Plan", "PLOT C:/plan.dwg", "DXFOUT C:/plan.dwg",
                             R"(WBLOCK C:/plan.dwg "" 0,0 ALL "" No)"}) {
        EXPECT_THAT(runFailing(line), HasSubstr("C:\\plan.dwg: it is ")) << line;
        // The bytes are compared as well, since an output could report failure after it had
        // overwritten the file.
        EXPECT_EQ(readWholeFile(driveC() / "plan.dwg"), saved) << line;
    }
}

TEST_F(Documents, CommandsNeedADrawing) {
    EXPECT_THAT(runFailing("CLOSE QSAVE"), HasSubstr("QSAVE needs an open drawing"));
    EXPECT_EQ(acdbWorkingDatabase(), nullptr);
    EXPECT_THAT(runFailing("CLOSE"), HasSubstr("No drawing is open"));
}

TEST_F(Documents, AnotherDrawingIsWrittenUnderLockAndUndoneInOneStep) {
    AcApDocument* other = curDoc();
    const AcDbObjectId lines[] = {addLine(), addLine()};
    run("NEW");
    // NEW has made another drawing current, so writing to this one needs a lock.
    EXPECT_EQ(AcDbObjectPointer<AcDbLine>(lines[0], AcDb::kForWrite).openStatus(),
              Acad::eLockViolation);

    {
        // The outer lock holds the changes together: the inner ones come and go with each line,
        // yet a single U later brings both lines back.
        const DocumentLock outer(other);
        for (const AcDbObjectId line : lines) {
            const DocumentLock inner(other);
            openForWrite(line)->erase();
        }
        EXPECT_EQ(acDocManager()->closeDocument(other), Acad::eLockViolation);
    }

    EXPECT_EQ(acDocManager()->totalLockCount(), 0);
    acDocManager()->activateDocument(other);
    run("U");
    EXPECT_THAT(modelSpaceEntities(), SizeIs(2));
    // A refused lock does not throw; the DocumentLock tests false.
    other->refuseLocks(true);
    EXPECT_FALSE(DocumentLock(other));
}

}  // namespace
