// What is saved elsewhere carries the drawing's own project, and what comes back finds that again.

#include <gmock/gmock.h>

#include <filesystem>
#include <functional>

#include "drawing/text/text_conversion.h"
#include "platform/host/database/database.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "project/dwg_project.h"
#include "shell/open_save/project_backup.h"
#include "store/data_object.h"
#include "store/data_records.h"
#include "store/variable_ids.h"
#include "tests/support/product/product_fixture.h"

using testing::Contains;
using testing::HasSubstr;

namespace fs = std::filesystem;

namespace {

/// A floor "a.dwg" with the project "house.epj", which lies with the drawings, beside their folder
/// or above it.
class SavedElsewhere : public LoadedProductFixture {
protected:
    // kOneFolder has both files in C:\job. In the other two the drawing lies in C:\job\dwg, with
    // the project in C:\job\project for kBeside and in C:\job itself for kAbove.
    enum class Layout { kOneFolder, kBeside, kAbove };

    // Has to come before anything that uses floor_ or projectFile_, which it sets. It ends with
    // the floor open and saved, after the mark, so the file on disk already carries a project in
    // the state "own".
    void makeJob(Layout layout) {
        floor_ = layout == Layout::kOneFolder ? "C:\\job\\a.dwg" : "C:\\job\\dwg\\a.dwg";
        projectFile_ =
            layout == Layout::kBeside ? "C:\\job\\project\\house.epj" : "C:\\job\\house.epj";
        for (const std::string folder :
             {"C:\\job", "C:\\job\\old", "C:\\job\\project", "C:\\job\\dwg\\old", "C:\\mail",
              "C:\\next\\project", "C:\\next\\dwg"}) {
            win::createFolder(folder);
        }
        run("NEW");
        connect(floor_, {}, AcGeVector3d::kXAxis, projectFile_);
        mark("own");
        run("QSAVE");
    }

    /// Gives the open project a state that can be told from others.
    static void mark(const std::string& state) {
        // The state is kept in a text of the project itself, so it travels with every copy and
        // backup. A failing ASSERT leaves only this function, not the test that called it.
        ASSERT_TRUE(Catalogue::current().change(
            [&](CatalogueContent& house) { house.project.userTexts[0] = state; }));
    }

    // Reads the file itself and not the current catalogue, so it works for a project that isn't
    // open.
    static std::string stateOf(const std::string& projectFile) {
        return Catalogue::read(projectFile).value().content().project.userTexts[0];
    }

    // Enters the drawing by name only, so the file need not exist. The new project is the open one
    // afterwards, which mark() relies on, and callers must open their own drawing again.
    static void makeProject(const std::string& file, const std::string& state,
                            const std::string& listed) {
        ASSERT_TRUE(vyp_createProject(file) && vyp_enterDrawing(file, listed, 1));
        mark(state);
    }

    static std::string openProject() { return wideToAstr(vyp_projectFilePath()); }

    /// Of the project that the current drawing carries.
    std::string packedState() const {
        // Unpacks the backup into a folder of its own and reads the state from there. Whatever
        // project file lies beside the drawing has no influence, which lets a test tell what a
        // drawing carries from what it works with.
        const AcDbObjectPointer<DataObject2> record{findDataRecord(kProjectBackupRecord)};
        const ByteBlock blob = record->store().get(Var::kProjectBackup);
        const std::string folder = "C:\\unpacked\\";
        win::createFolder(folder);
        EXPECT_TRUE(extractBackupBlob(std::string(blob.begin(), blob.end()), folder,
                                      RestoreStep::kWriteFiles));
        // The name of the packed project differs between tests, so the first .epj found is taken.
        // at(0) throws if the backup held none.
        const std::string state = stateOf(win::listFiles(folder, ".epj").at(0));
        // Removed each time, or the next call could read the file that this one left behind.
        fs::remove_all(driveC() / "unpacked");
        return state;
    }

    /// As in another office, or by one who is new to the job.
    void openAsNewcomer(const std::string& path) {
        // The settings folder changes while the product is unloaded, so it starts without memory
        // of earlier sessions. The counter gives each call a fresh folder: C:\newcomer1, then
        // C:\newcomer2 and so on.
        restartWithoutProduct();
        win::setSettingsFolder("C:\\newcomer" + std::to_string(++newcomers_));
        loadProduct();
        run("OPEN " + path);
    }

    // The path is relative to C: and must not start with a slash, or the operator would drop the
    // drive's folder.
    fs::path file(const std::string& path) const { return driveC() / path; }

    std::string floor_;
    std::string projectFile_;
    int newcomers_ = 0;
};

TEST_F(SavedElsewhere, CarriesItsProjectAndFindsTheOneOfItsPlace) {
    using enum Layout;
    const auto lastMonths = [] {
        makeProject("C:\\mail\\house.epj", "last month", "C:\\mail\\a.dwg");
    };
    const auto oldOne = [] {
        makeProject("C:\\job\\old\\house.epj", "old", "C:\\job\\old\\x.dwg");
    };
    const auto nextJobs = [] { makeProject("C:\\next\\house.epj", "next", "C:\\next\\x.dwg"); };
    const auto nextJobsBeside = [] {
        makeProject("C:\\next\\project\\house.epj", "next", "C:\\next\\dwg\\x.dwg");
    };
    const auto nextJobsAbove = [] {
        makeProject("C:\\next\\house.epj", "next", "C:\\next\\dwg\\x.dwg");
    };
    const auto nextJobsFloor = [] {
        makeProject("C:\\next\\project\\mill.epj", "next", "C:\\next\\dwg\\a.dwg");
    };
    const auto nothing = [] {};
    // Moves the drawing away from the project beside it and takes the whole job away as well, so
    // neither its neighbours nor its old path can help. The folder must exist first, or the copy
    // would become a file named far.
    const auto sendOn = [this] {
        fs::create_directory(file("far"));
        fs::copy(file("mail/a.dwg"), file("far"));
        fs::rename(file("job"), file("away"));
    };
    // The revision takes the place of the floor in the copied job. The original job is still
    // there, so the drawing must choose the project of its new place over the one it came from.
    const auto copyJobWithRevision = [this] {
        fs::copy(file("job"), file("copy"), fs::copy_options::recursive);
        fs::rename(file("copy/dwg/old/a.dwg"), file("copy/dwg/a.dwg"));
    };
    // The lines run in the opened floor, then the files are moved and the drawing named by opened
    // is looked at. It may work with one project and carry another. A SAVEAS into the next job
    // still packs the "own" state, and only a later save such as QSAVE packs "next".
    const struct {
        const char* what;
        Layout layout;
        std::function<void()> makeOthers;
        std::string lines;
        std::function<void()> moveFiles;
        std::string opened;
        std::string worksWith;
        std::string carries;
    } journeys[] = {
        {"a copy", kOneFolder, nothing, "SAVE C:\\mail\\a.dwg", nothing, "C:\\mail\\a.dwg",
         "C:\\job\\house.epj", "own"},
        {"a copy beside last month's", kOneFolder, lastMonths, "SAVE C:\\mail\\a.dwg", nothing,
         "C:\\mail\\a.dwg", "C:\\mail\\house.epj", "own"},
        {"a copy that is sent on", kOneFolder, lastMonths, "SAVE C:\\mail\\a.dwg", sendOn,
         "C:\\far\\a.dwg", "", "own"},
        {"a copy beside the next job's", kOneFolder, nextJobs, "SAVE C:\\next\\a.dwg", nothing,
         "C:\\next\\a.dwg", "C:\\next\\house.epj", "own"},
        {"a floor of the next job", kOneFolder, nextJobs, "SAVEAS C:\\next\\a.dwg QSAVE", nothing,
         "C:\\next\\a.dwg", "C:\\next\\house.epj", "next"},
        {"in the place of a floor of the next job", kBeside, nextJobsFloor,
         "SAVEAS C:\\next\\dwg\\a.dwg", nothing, "C:\\next\\dwg\\a.dwg",
         "C:\\next\\project\\mill.epj", "own"},
        {"a copy of a floor of the next job", kBeside, nextJobsBeside,
         "SAVEAS C:\\next\\dwg\\a.dwg SAVE C:\\mail\\a.dwg", sendOn, "C:\\far\\a.dwg",
         "C:\\next\\project\\house.epj", "next"},
        {"a floor of the next job after a copy", kBeside, nextJobsBeside,
         "SAVE C:\\mail\\a.dwg SAVEAS C:\\next\\dwg\\a.dwg", nothing, "C:\\next\\dwg\\a.dwg",
         "C:\\next\\project\\house.epj", "own"},
        {"a floor of the next job, whose project lies above", kAbove, nextJobsAbove,
         "SAVEAS C:\\next\\dwg\\a.dwg", nothing, "C:\\next\\dwg\\a.dwg", "C:\\next\\house.epj",
         "own"},
        {"a revision beside an older project", kOneFolder, oldOne,
         "SAVEAS C:\\job\\old\\a.dwg QSAVE", nothing, "C:\\job\\old\\a.dwg", "C:\\job\\house.epj",
         "own"},
        {"a revision", kBeside, nothing,
         "SAVEAS C:\\job\\dwg\\old\\b.dwg SAVE C:\\mail\\a.dwg QSAVE", nothing,
         "C:\\job\\dwg\\old\\b.dwg", "C:\\job\\project\\house.epj", "own"},
        {"a copy of a revision", kBeside, lastMonths,
         "SAVEAS C:\\job\\dwg\\old\\b.dwg SAVE C:\\mail\\a.dwg", nothing, "C:\\mail\\a.dwg",
         "C:\\mail\\house.epj", "own"},
        {"a revision that is copied back", kBeside, nothing, "SAVE C:\\job\\dwg\\old\\a.dwg",
         copyJobWithRevision, "C:\\copy\\dwg\\a.dwg", "C:\\copy\\project\\house.epj", "own"},
        {"the same through another drive", kBeside, nothing, "SAVE K:\\dwg\\old\\a.dwg",
         copyJobWithRevision, "C:\\copy\\dwg\\a.dwg", "C:\\copy\\project\\house.epj", "own"},
    };
    for (const auto& journey : journeys) {
        SCOPED_TRACE(journey.what);
        makeJob(journey.layout);
        // Mapped anew each round, because the job folder is deleted at the end of the previous
        // one. The mapping ends before the files are moved, so paths through K: lead nowhere when
        // the drawing is opened.
        win::mapDrive("K:", file("job").native());
        journey.makeOthers();
        // The other projects were made after the job and left one of themselves open, so the floor
        // has to be opened again first.
        run("OPEN " + floor_ + ' ' + journey.lines);
        restartWithoutProduct();
        win::mapDrive("K:", "");
        journey.moveFiles();

        openAsNewcomer(journey.opened);
        EXPECT_EQ(openProject(), journey.worksWith);
        EXPECT_EQ(packedState(), journey.carries);

        // Unloads the product before its files go. remove_all accepts folders that a journey never
        // made, so one list serves for all of them.
        restartWithoutProduct();
        for (const char* folder : {"job", "mail", "next", "copy", "far", "away"}) {
            fs::remove_all(file(folder));
        }
        loadProduct();
    }
}

TEST_F(SavedElsewhere, AFloorThatWasAtAPartnersFindsItsProjectAtHome) {
    makeJob(Layout::kBeside);
    for (const bool knowsHome : {true, false}) {
        SCOPED_TRACE(knowsHome);
        // The drawing goes to the partner alone, and the rename puts its project out of reach
        // until it comes home.
        fs::copy(file("job/dwg/a.dwg"), file("mail"));
        fs::rename(file("job"), file("away"));
        if (!knowsHome) {
            // As of an older release.
            AcDbDatabase old(/*buildDefaultDrawing=*/false);
            requireOk(old.readDwgFile("C:\\mail\\a.dwg", AcDb::kDenyWrite));
            {
                // Lives in a block of its own so that the record is let go before saveAs writes
                // the database.
                const auto record = openProjectRecord(&old);
                requireOk(record->upgradeOpen());
                record->projectForWrite().variables().erase(Var::kProjectFolder);
            }
            requireOk(old.saveAs("C:\\mail\\a.dwg"));
        }
        openAsNewcomer("C:\\mail\\a.dwg");
        // The partner works with an unpacked project, and the save makes the drawing remember that
        // one. At home it must prefer the real one again.
        run("ZIRNUNZIPPROJECT\nQSAVE");
        EXPECT_EQ(openProject(), "C:\\mail\\house.epj");
        restartWithoutProduct();
        fs::rename(file("away"), file("job"));
        // Replaces the floor at home with the partner's file, and the next line removes the
        // project it used there.
        fs::rename(file("mail/a.dwg"), file("job/dwg/a.dwg"));
        fs::remove_all(file("mail"));

        openAsNewcomer(floor_);
        EXPECT_EQ(openProject(), projectFile_);
        // Saves and opens once more, because finding the project the first time doesn't prove that
        // the link was stored.
        run("QSAVE");
        openAsNewcomer(floor_);
        EXPECT_EQ(openProject(), projectFile_);
        // The next round copies into this folder again, and makeJob() won't run a second time to
        // make it.
        fs::create_directory(file("mail"));
    }
}

TEST_F(SavedElsewhere, ARevisionRemembersItsProjectWhateverHappensAfterACopy) {
    constexpr char kRevision[] = "C:\\job\\dwg\\old\\b.dwg";
    makeJob(Layout::kBeside);
    run(std::string("SAVEAS ") + kRevision);
    const std::string whole = win::readFile(projectFile_).value();
    // Each event happens after a copy was saved elsewhere: nothing at all, a project file cut in
    // half and mended, a project folder that is away for a while, and a disconnection that is
    // undone.
    const std::function<void()> events[] = {
        [] {},
        [&] {
            win::writeFile(projectFile_, whole.substr(0, whole.size() / 2));
            run("REGEN");
            win::writeFile(projectFile_, whole);
        },
        [&] {
            fs::rename(file("job/project"), file("job/elsewhere"));
            run("REGEN");
            // With the folder away there is no project to open, and the drawing must not lose the
            // link because of that.
            EXPECT_EQ(openProject(), "");
            fs::rename(file("job/elsewhere"), file("job/project"));
        },
        [] { run("ZIRNDPRJ\nU"); },
    };
    for (const auto& happens : events) {
        SCOPED_TRACE(&happens - events);
        openAsNewcomer(kRevision);
        run("SAVE C:\\mail\\b.dwg");
        happens();
        run("REGEN");
        EXPECT_EQ(openProject(), projectFile_);
        // The next round opens what this one saved, so a link lost in any round shows in the
        // following one. The check after the loop covers the last.
        run("QSAVE");
    }
    openAsNewcomer(kRevision);
    EXPECT_EQ(openProject(), projectFile_);

    // An undo of what was done under the former name, and a save while the project is away.
    run("OPEN " + floor_ + " ZIRNCHVM On D 1D SAVEAS C:\\job\\dwg\\old\\c.dwg U");
    fs::rename(file("job/project"), file("job/elsewhere"));
    // Saving while the project can't be found must keep the remembered path and not store an empty
    // one.
    run("QSAVE");
    fs::rename(file("job/elsewhere"), file("job/project"));
    openAsNewcomer("C:\\job\\dwg\\old\\c.dwg");
    EXPECT_EQ(openProject(), projectFile_);
}

TEST_F(SavedElsewhere, AnUndoOfItsDisconnectionBringsBackTheProjectThatItHad) {
    makeJob(Layout::kBeside);
    // The unpacked project lies beside the copy while the job's own is still in its place. That
    // gives the undo two candidates, and it must return to the one in use before the
    // disconnection.
    run("SAVE C:\\job\\dwg\\old\\a.dwg OPEN C:\\job\\dwg\\old\\a.dwg ZIRNUNZIPPROJECT");
    EXPECT_EQ(openProject(), "C:\\job\\dwg\\old\\house.epj");

    run("ZIRNDPRJ\nU\nREGEN");

    EXPECT_EQ(openProject(), "C:\\job\\dwg\\old\\house.epj");
}

TEST_F(SavedElsewhere, AFloorOfTheNextJobWaitsForItsProjectWhileThatIsAway) {
    makeJob(Layout::kBeside);
    // Lists x.dwg and not a.dwg, so the floor comes to this project through the place where it is
    // saved.
    makeProject("C:\\next\\project\\house.epj", "next", "C:\\next\\dwg\\x.dwg");
    run("OPEN " + floor_ + " SAVEAS C:\\next\\dwg\\a.dwg");

    fs::rename(file("next/project"), file("next/away"));
    run("REGEN");
    // The project of the first job still exists at its old path, but the drawing must wait with
    // none and not return to it.
    EXPECT_EQ(openProject(), "");

    fs::rename(file("next/away"), file("next/project"));
    run("REGEN");
    EXPECT_EQ(openProject(), "C:\\next\\project\\house.epj");
}

TEST_F(SavedElsewhere, ASaveUnderAnotherNameEndsWithTheNameOfTheProject) {
    makeJob(Layout::kOneFolder);
    makeProject("C:\\next\\mill.epj", "next", "C:\\next\\listed.dwg");
    run("OPEN " + floor_);
    const struct {
        std::string lines;
        std::string projectFile;
    } cases[] = {
        {"SAVEAS C:\\next\\b.dwg", projectFile_},
        {"SAVEAS C:\\next\\listed.dwg", "C:\\next\\mill.epj"},
    };
    for (const auto& [lines, projectFile] : cases) {
        EXPECT_THAT(linesOf(run(lines)), Contains(HasSubstr("project " + projectFile)).Times(1));
        EXPECT_EQ(openProject(), projectFile);
        // The undo must lead back to the project named just before, not to one from an earlier
        // name.
        run("ZIRNDPRJ\nU\nREGEN");
        EXPECT_EQ(openProject(), projectFile);
    }
    // A plain save, a copy and a new name for a drawing without a project don't give the message.
    EXPECT_THAT(linesOf(run("QSAVE\nSAVE C:\\mail\\a.dwg\nNEW\nSAVEAS C:\\free.dwg")),
                testing::Not(Contains(HasSubstr("Under this name"))));
}

}  // namespace
