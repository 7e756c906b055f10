// A drawing works with its own project, whatever else is or was open.

#include <gmock/gmock.h>

#include <filesystem>

#include "api/flat/entity_exports.h"
#include "pathway/segment/segment.h"
#include "platform/host/editor/viewports.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/windows/files.h"
#include "project/dwg_project.h"
#include "project/viewports/viewport_options.h"
#include "project/working_drawing.h"
#include "shell/open_save/project_backup.h"
#include "store/data_object.h"
#include "store/data_records.h"
#include "store/variable_ids.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"

using namespace request;
using testing::Contains;
using testing::Each;
using testing::HasSubstr;
using testing::Not;

namespace {

// Each test starts from a saved drawing with one duct in it, connected to kProjectFile. The
// helpers open further drawings and projects around it, and openProject() then tells which project
// is in use. duct_ is a handle and not an object id, because handles are kept in the drawing file:
// the same one finds the duct again after a restart and in a copy of the file.
class OwnProject : public ProductFixture {
protected:
    static constexpr char kSchool[] = "C:\\q\\school.epj";

    // Saves at once, because openLoneCopy() copies the file from disk and a duct that was only in
    // memory would be missing there.
    OwnProject() : duct_(create(duct(spiro(200), at({0, 0, 0}), at({2000, 0, 0})))) {
        run("QSAVE");
    }

    // Changes the first occurrence only, on disk and behind the back of the open project, as a
    // planner with a text editor would. The old text must occur: with npos as position, replace()
    // throws std::out_of_range and the test ends there.
    static void replaceIn(const std::string& file, std::string_view old, std::string_view with) {
        std::string text = win::readFile(file).value();
        win::writeFile(file, text.replace(text.find(old), old.size(), with));
    }

    /// Leaves "C:\q\b.dwg" open, in a project whose first system is another one.
    static void openSchool(const std::string& projectFile = kSchool) {
        run("NEW");
        connect("C:\\q\\b.dwg", {}, AcGeVector3d::kXAxis, projectFile);
        // The edits follow connect(), which leaves the project file that they need. Tests tell
        // this project by its first system, Kitchen, and by the series key that no longer reads
        // SPIRO.
        replaceIn(projectFile, "Supply air|SUP", "Kitchen|KIT1");
        replaceIn(projectFile, "SPIRO|SPIRO|", "SPIRO|OTHER|");
        run("QSAVE");
    }

    // Takes the bytes last saved under kDrawing into a folder without a project file. Unsaved
    // changes don't come along, and a second call overwrites the first copy.
    static void openLoneCopy() {
        win::createFolder("C:\\alone");
        win::writeFile("C:\\alone\\a.dwg", win::readFile(kDrawing).value());
        run("OPEN C:\\alone\\a.dwg");
    }

    // An empty string means that no project is open.
    static std::string openProject() { return wideToAstr(vyp_projectFilePath()); }

    // Reads from whichever drawing is current, so a test that compares backups has to take the
    // first one before it opens another drawing.
    static ByteBlock backup() {
        return openForRead<DataObject2>(findDataRecord(kProjectBackupRecord))
            ->store()
            .get(Var::kProjectBackup);
    }

    // Entities that don't open as a ZIRNPathwayObject are left out. Layers are given by handle, so
    // that the list from one drawing can be compared with that from a copy of its file.
    static std::vector<std::pair<std::string, int>> layersAndColours() {
        std::vector<std::pair<std::string, int>> looks;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            if (const AcDbObjectPointer<ZIRNPathwayObject> part{id}) {
                looks.emplace_back(part->layerId().handle().ascii(), part->colorIndex());
            }
        }
        return looks;
    }

    static int ductPresentation() {
        ViewportOptions options;
        getCurrentViewportOptions(options, /*follow=*/true);
        return options.main.ductPresentation;
    }

    Handle duct_;
};

// The CLOSE returns to the first drawing while the school's project was the last in use. Each way
// in must then find the drawing's own project without help from the one before it.
TEST_F(OwnProject, EveryWayIntoTheModuleFindsIt) {
    openSchool();
    run("CLOSE");
    EXPECT_EQ(openProject(), kProjectFile);

    const std::function<void()> waysIn[] = {
        [] { run("REGEN"); },
        [] { run("AUTOSAVE"); },
        [] { const CommandScope command({}); },
        [&] { read(duct_, "/part/length"); },
        [&] { tavGetEntityTypeById(request::idOf(duct_)); },
    };
    for (const auto& wayIn : waysIn) {
        // Turns to a drawing of the other project before each round, so that no round can pass on
        // what the previous one left open.
        ASSERT_TRUE(vyp_lookupDrawing(nullptr, "C:\\q\\b.dwg"));
        wayIn();
        // The pointer difference is the index in waysIn, so a failure prints 0 for REGEN and 4 for
        // the entity type call.
        EXPECT_EQ(openProject(), kProjectFile) << &wayIn - waysIn;
        EXPECT_EQ(vyp_currentFloorId(), 1);
    }
}

TEST_F(OwnProject, APlannersEditIsSeenByTheNextCallAndDamageIsToldOnce) {
    // No command runs between the edit and the read, so the call itself has to notice that the
    // file has changed.
    replaceIn(kProjectFile, "Supply air", "Supply AIR");
    EXPECT_EQ(read(duct_, "/part/system/name"), "Supply AIR");

    // Takes one field out of the floor's line, which then has a field too few.
    replaceIn(kProjectFile, "|1st floor|", "|");
    // Three commands meet the damaged file, but only one line of their joint output may name it.
    EXPECT_THAT(linesOf(run("REGEN\nZIRNCHVM On D 3D\nQSAVE")),
                Contains(HasSubstr("office.epj(")).Times(1));
    // The content read before the damage stays in use, including the edit made above.
    EXPECT_EQ(read(duct_, "/part/system/name"), "Supply AIR");
    EXPECT_THAT(restartAndOpen(), Not(HasSubstr("office.epj")));
}

TEST_F(OwnProject, ASystemThatAPlannerHasAddedHasItsColourWhereverTheDrawingIs) {
    constexpr int kColour = 40;
    // Puts the line of system 6 in front of that of system 5, which is written back unchanged. Its
    // colour field begins with 40, the value of kColour, and the duct below is drawn with system
    // 6.
    replaceIn(kProjectFile, "5|Kitchen extract|",
              "6|Toilet extract|TOI|1|1|40 0 0|CONTINUOUS|||TOI|||SPIRO|0|0 0 0|no|\n"
              "5|Kitchen extract|");
    const Handle added = create(duct(spiro(160, 6), at({0, 900, 0}), at({2000, 900, 0})));
    const auto hasItsColour = [&] {
        return std::ranges::all_of(recordEntity(request::idOf(added)),
                                   [](const auto& line) { return line.traits.color == kColour; });
    };

    saveAndRestart();
    EXPECT_TRUE(hasItsColour());
    run("ZIRNCHVM On D 1D\nU");
    EXPECT_TRUE(hasItsColour());
    // Crosses duct_ at x = 1000, 900 above it, which gives ZIRNHID two ducts that overlap in plan.
    create(duct(spiro(200), at({1000, -500, 900}), at({1000, 500, 900})));
    run("ZIRNHID All");
    EXPECT_THAT(run("ROTATE H " + duct_ + " \"\" 0,0 30"), HasSubstr("ZIRNWRN tells why"));
    EXPECT_TRUE(hasItsColour());

    // The added duct is in this copy because saveAndRestart() stored it. Its colour must hold
    // first without a project file at hand and then with the one that ZIRNUNZIPPROJECT writes.
    openLoneCopy();
    EXPECT_TRUE(hasItsColour());
    run("ZIRNUNZIPPROJECT");
    EXPECT_TRUE(hasItsColour());
}

TEST_F(OwnProject, ASaveStoresItsSystemsAsTheyAreByThen) {
    replaceIn(kProjectFile, "Supply air", "Fresh air");
    // The constructor has already saved once with the old name, so this save must replace what
    // that one stored. The copy has no project file and can answer only from what the drawing
    // carries.
    run("QSAVE");
    openLoneCopy();
    EXPECT_EQ(project().systemName(0), u"Fresh air");
}

TEST_F(OwnProject, ADrawingKeepsProjectAndFloorUnderANewNameButNotItsPlaceOnTheList) {
    run("SAVEAS C:\\p\\variant.dwg");
    openSchool();
    run("CLOSE");
    EXPECT_EQ(openProject(), kProjectFile);
    EXPECT_EQ(vyp_currentFloorId(), 1);

    // Disconnects the variant, not the drawing it was saved from, which must stay on the project's
    // list.
    run("ZIRNDPRJ");
    EXPECT_EQ(openProject(), "");
    EXPECT_TRUE(vyp_lookupDrawing(nullptr, kDrawing));
}

// Both projects have the file name office.epj, so only their folders and contents tell them apart.
// The project may change only when a save gives the drawing a new name in the other folder:
// neither a copy nor a failed save counts.
TEST_F(OwnProject, SavedBesideTheNextJobsProjectItGoesOnInThat) {
    constexpr char kNextProject[] = "C:\\q\\office.epj";
    const auto tellsOfIt = Contains(HasSubstr(kNextProject));
    openSchool(kNextProject);
    run("CLOSE");

    // A copy, and a save that fails: a folder stands where it would write first.
    EXPECT_THAT(linesOf(run("SAVE C:\\q\\copy.dwg")), Not(tellsOfIt));
    run("REGEN");
    EXPECT_EQ(openProject(), kProjectFile);
    EXPECT_EQ(project().systemName(0), u"Supply air");
    win::createFolder("C:\\q\\ground.dwg.saving");
    EXPECT_THAT(linesOf(runFailing("SAVEAS C:\\q\\ground.dwg")), Not(tellsOfIt));
    // The drawing still has its old name after the failure, so this save must still go with the
    // old project.
    run("QSAVE");
    EXPECT_EQ(openProject(), kProjectFile);
    EXPECT_EQ(project().systemName(0), u"Supply air");

    // driveC() is the folder that stands for C:, hence the path without a drive. With the obstacle
    // gone, the same SAVEAS can succeed.
    std::filesystem::remove(driveC() / "q/ground.dwg.saving");
    // The U takes back the move that was made under the old name. It must not bring the old
    // project back with it, and the change of project is told once for all four commands.
    EXPECT_THAT(linesOf(run("MOVE ALL \"\" 0,0 0,100\nSAVEAS C:\\q\\ground.dwg\nU\nQSAVE")),
                tellsOfIt.Times(1));
    EXPECT_EQ(openProject(), kNextProject);
    EXPECT_EQ(project().systemName(0), u"Kitchen");
    // The original file was not touched by the SAVEAS and still belongs to its first project.
    restartAndOpen();
    EXPECT_EQ(openProject(), kProjectFile);

    // Both files now lie beside the same project, but they carry different ones: ground.dwg was
    // saved again after the change, copy.dwg was written while the first project was in use.
    const struct {
        std::string drawing;
        ustr system;
    } files[] = {{"ground.dwg", u"Kitchen"}, {"copy.dwg", u"Supply air"}};
    for (const auto& [drawing, system] : files) {
        restartAndOpen("C:\\q\\" + drawing);
        EXPECT_EQ(openProject(), kNextProject);
        // A folder of its own for each drawing, so that the project unpacked for one is not found
        // by the other.
        const std::string mail = "C:\\mail_" + drawing + '\\';
        win::createFolder(mail);
        win::writeFile(mail + drawing, win::readFile("C:\\q\\" + drawing).value());
        run("OPEN " + mail + drawing);
        EXPECT_EQ(project().systemName(0), system);
        run("ZIRNUNZIPPROJECT");
        // The bars on both sides make sure that the whole field matches, not a part of a longer
        // name.
        EXPECT_THAT(win::readFile(mail + "office.epj").value(),
                    HasSubstr('|' + wideToAstr(system) + '|'));
    }
}

TEST_F(OwnProject, ALoneCopyTakesNothingOfAnotherProjectOfThatName) {
    // Taken while the drawing is still at home, as the measure for everything the copy shows
    // later.
    const ByteBlock ownBackup = backup();
    const auto ownLooks = layersAndColours();
    openSchool("C:\\q\\office.epj");
    openLoneCopy();
    EXPECT_EQ(openProject(), "");

    // The move touches every part, so anything that were looked up in the wrong project would show
    // in the series, layers or colours.
    run("MOVE ALL \"\" 0,0,0 0,0,100\nQSAVE");
    EXPECT_EQ(openForRead<ZIRNPathwaySegment>(request::idOf(duct_))->serieId(), u"SPIRO");
    EXPECT_EQ(layersAndColours(), ownLooks);

    // The interface asks for one, and nobody answers.
    read(duct_, "/part/length");
    run("QSAVE");
    EXPECT_EQ(openProject(), "");
    // A save without a project must pass on the backup that came with the file, byte for byte.
    EXPECT_EQ(backup(), ownBackup);

    run("ZIRNUNZIPPROJECT\nREGEN");
    EXPECT_EQ(openProject(), "C:\\alone\\office.epj");
}

TEST_F(OwnProject, TheFirstCreationInALoneCopyHasTheProjectThatIsChosen) {
    // The layer and the outer diameter both come back from the new pipe, so equal pairs mean that
    // it was made with the same project data as at home.
    const auto newPipe = [] {
        const Handle pipe = create(
            duct(steelPipe(50, SystemType::kHeatingFlow), at({0, 900, 0}), at({900, 900, 0})));
        return std::pair(openForRead(request::idOf(pipe))->layer(),
                         read(pipe, "/part/diameter/outer"));
    };
    const auto atHome = newPipe();

    openLoneCopy();
    // The answer has to be queued before the creation that opens the dialog. The second copy below
    // gets none, so there the project must be found without asking.
    LibraryDialogScript::push({{}, 0});
    EXPECT_EQ(newPipe(), atHome);
    run("CLOSE");
    openLoneCopy();
    EXPECT_EQ(newPipe(), atHome) << "chosen once, it lists the drawing";
    run("CLOSE");

    std::filesystem::remove(driveC() / "p/office.epj");
    openLoneCopy();
    // The drawing can't reach its project any more, and the creation is refused with -1016 instead
    // of being made without one.
    EXPECT_EQ(tryCreate(duct(spiro(200), at({0, 900, 0}), at({900, 900, 0}))).code, -1016);
}

TEST_F(OwnProject, OneThatIsChosenAfterADisconnectionIsRememberedBesideItsSafetyCopy) {
    run("ZIRNDPRJ");
    LibraryDialogScript::push({{{"project", kProjectFile}}, 0});
    read(duct_, "/part/length");
    run("QSAVE");
    // The copied files have the same content as the originals, including the list of drawings. The
    // list alone can't tell which project was chosen, so that has to be remembered elsewhere.
    for (const std::string extension : {".epj", ".lin", ".zpk"}) {
        win::writeFile("C:\\p\\office - Copy" + extension,
                       win::readFile("C:\\p\\office" + extension).value());
    }

    restartAndOpen();

    EXPECT_EQ(openProject(), kProjectFile);
}

TEST_F(OwnProject, WithoutItANewCapLooksLikeItsRun) {
    // Selects duct_ alone by its handle, so the file holds no more than the run itself.
    run("WBLOCK C:\\piece.dwg \"\" 0,0,0 H " + duct_ + " \"\" No");
    openLoneCopy();

    run("INSERT *C:\\piece.dwg 0,3000,0 1 1 0");

    const auto looks = layersAndColours();
    // Three parts were there before and three come with the insertion. The new ones stand last in
    // model space, and each must have the layer and colour of the first.
    ASSERT_EQ(looks.size(), 6u);
    EXPECT_THAT(std::span(looks).last(3), Each(looks[0]));
}

TEST_F(OwnProject, DamagedFilesAreNoBackup) {
    const ByteBlock whole = backup();
    const std::string text = win::readFile(kProjectFile).value();
    // Cuts the file off in the middle, so that the text before "Spiral duct" is all that remains.
    win::writeFile(kProjectFile, text.substr(0, text.find("Spiral duct")));

    EXPECT_THAT(run("QSAVE"), HasSubstr("keeps its old backup"));
    // After the restart there is no earlier reading of the project in memory to fall back on, and
    // the old backup must survive that too.
    restartAndOpen();
    EXPECT_THAT(run("QSAVE"), HasSubstr("keeps its old backup"));
    EXPECT_EQ(backup(), whole);
}

TEST_F(OwnProject, ARevisionElsewhereHasItWhateverIsSavedUndoneOrDamaged) {
    constexpr char kRevision[] = "C:\\q\\plans\\a_B.dwg";
    win::createFolder("C:\\q\\plans");
    run("ZIRNADDDIM H " + duct_ + " \"\" 1000,0,0 1000,500,0 \"{SY}\" 175 0 0 1 0 0 0");
    const std::string open = std::string("CLOSE\nOPEN ") + kRevision;
    run(std::string("SAVEAS ") + kRevision);
    // With another settings folder, the project can be found only through the files themselves.
    win::setSettingsFolder("C:\\colleague");

    run(open);
    EXPECT_EQ(openProject(), kProjectFile);
    EXPECT_EQ(vyp_currentFloorId(), 1);
    EXPECT_THAT(textsOf(recordView(drawing())), Contains("SUP"));

    run("SAVE C:\\copy.dwg\nREGEN");
    EXPECT_EQ(openProject(), kProjectFile);
    run("AUTOSAVE");
    // The copy and the automatic save wrote the drawing under other names, and neither may disturb
    // what it remembers under its own.
    EXPECT_EQ(rememberedProjectFile(describeDrawing(drawing(), kRevision)), kProjectFile);
    run("ZIRNDPRJ");
    EXPECT_EQ(openProject(), "");
    // The disconnection has to follow undo and redo like any change to the drawing.
    run("U\nREGEN");
    EXPECT_EQ(openProject(), kProjectFile);
    run("REDO\nREGEN");
    EXPECT_EQ(openProject(), "");

    const std::string whole = win::readFile(kProjectFile).value();
    // A decimal comma makes the line unreadable. Opening the drawing anew leaves it without a
    // project, and the refusal below has to say what to do about it.
    replaceIn(kProjectFile, "998.2", "998,2");
    run(open);
    EXPECT_EQ(openProject(), "");
    const Answer refused = tryCreate(duct(spiro(200), at({0, 900, 0}), at({900, 900, 0})));
    EXPECT_EQ(refused.code, -1016);
    EXPECT_THAT(refused.parameter, HasSubstr("mend the line"));
    win::createFolder("C:\\r");
    // Saved under a new name while the project can't be read. The link must go along, since the
    // REGEN finds the project as soon as the file is whole again.
    run("SAVEAS C:\\r\\a_C.dwg");
    win::writeFile(kProjectFile, whole);
    run("REGEN");
    EXPECT_EQ(openProject(), kProjectFile);
}

TEST_F(OwnProject, ItIsFoundInAFolderAboveAlsoAfterAMove) {
    run("NEW");
    connect("C:\\p\\plans\\b.dwg");
    // The product is out before the folder is renamed, so the move happens behind its back and the
    // listed paths no longer exist.
    restartWithoutProduct();
    std::filesystem::rename(driveC() / "p", driveC() / "archive");

    restartAndOpen("C:\\archive\\plans\\b.dwg");

    EXPECT_EQ(openProject(), "C:\\archive\\office.epj");
}

TEST_F(OwnProject, ALabelInAReferenceNamesItsOwnSystem) {
    run("ZIRNADDDIM H " + duct_ +
        " \"\" 1000,0,0 1000,500,0 \"<{SY}> {SN}\" 175 0 0 1 0 0 0\nQSAVE");
    run("SAVEAS C:\\p\\a_B.dwg");
    // Returns the texts of the whole drawing, so an earlier reference must be detached first or
    // its labels would be found as well.
    const auto textsAsReference = [](const std::string& file = kDrawing) {
        run("XREF Attach " + file + " 0,0 1 1 0");
        return textsOf(recordView(drawing()));
    };

    openSchool();
    // In a drawing of another project the label still has the system's name but leaves {SY} empty.
    // In a drawing of the same project, as below, both are filled in.
    EXPECT_THAT(textsAsReference(), Contains("<> Supply air"));
    run("NEW");
    connect("C:\\p\\second.dwg");
    EXPECT_THAT(textsAsReference(), Contains("<SUP> Supply air"));
    run("XREF Detach a");
    EXPECT_THAT(textsAsReference("C:\\p\\a_B.dwg"), Contains("<SUP> Supply air"));
    run("XREF Detach a_B");

    // As in a restored project, whose list had no room for the old number.
    ASSERT_TRUE(Catalogue::current().change(
        [](CatalogueContent& office) { office.drawings.front().number = 7; }));
    EXPECT_THAT(textsAsReference(), Contains("<SUP> Supply air"));
}

TEST_F(OwnProject, ADrawingThatCannotLeaveTheListStaysConnected) {
    // A folder in the place of the file that a save writes first.
    win::createFolder("C:\\p\\office.epj.saving");

    EXPECT_THAT(run("ZIRNDPRJ"), HasSubstr("stays connected"));

    // The origin must remain too: the list is what failed, and a drawing that is still listed has
    // to keep its floor.
    EXPECT_TRUE(hasFloorOrigin());
    EXPECT_EQ(project().projectName(), u"office");
}

TEST_F(OwnProject, ADrawingLeavesItWithTheFloorOriginOnALockedLayer) {
    // Makes another layer current and locks layer 0. The origin must go all the same, and the
    // layer must be locked again afterwards.
    run("LAYER Make Other LOck 0 \"\"\nZIRNDPRJ");

    EXPECT_FALSE(hasFloorOrigin());
    EXPECT_THAT(run("LAYER ? \"\""), HasSubstr("0: colour 7, locked"));
    EXPECT_EQ(project().projectName(), u"");
}

TEST_F(OwnProject, ARefusedOneIsNotReplacedByAnotherOfThatName) {
    openSchool("C:\\q\\office.epj");
    run("CLOSE");
    replaceIn(kProjectFile, "998.2", "998,2");
    restartAndOpen();

    EXPECT_EQ(tryCreate(duct(spiro(200), at({0, 900, 0}), at({900, 900, 0}))).code, -1016);
    // The other office.epj is readable and would answer with Kitchen, its first system.
    EXPECT_NE(read(duct_, "/part/system/name"), "Kitchen");
    EXPECT_EQ(openProject(), "");
}

TEST_F(OwnProject, TheChosenOneIsTheOnlyOneThatListsTheDrawing) {
    win::createFolder("C:\\q");
    run("NEW\nSAVEAS C:\\p\\b.dwg\nZIRNCONNECT C:\\q\\wrong.epj 1 0,0,0 1,0,0\nU");
    // The U does not end the connection, so b.dwg still belongs to the wrong project when it is
    // connected to the right one.
    EXPECT_EQ(openProject(), "C:\\q\\wrong.epj");
    run("ZIRNCONNECT C:\\p\\office.epj 1 0,0,0 1,0,0");
    EXPECT_EQ(openProject(), kProjectFile);

    run("ZIRNDPRJ");
    // Looked up without naming a project, so an entry left behind in wrong.epj would be found
    // here.
    EXPECT_FALSE(vyp_lookupDrawing(nullptr, "C:\\p\\b.dwg"));
}

TEST_F(OwnProject, ItsNameMayLackTheExtension) {
    win::createFolder("C:\\q");
    // One drawing names the project without its extension and the other in full. Both must end at
    // the same house.epj.
    run("NEW\nSAVEAS C:\\q\\first.dwg\nZIRNCONNECT C:\\q\\house 1 0,0,0 1,0,0\nQSAVE");
    run("NEW\nSAVEAS C:\\q\\second.dwg\nZIRNCONNECT C:\\q\\house.epj 1 0,0,0 1,0,0\nQSAVE");
    win::setSettingsFolder("C:\\colleague");
    for (const std::string drawing : {"C:\\q\\first.dwg", "C:\\q\\second.dwg"}) {
        restartAndOpen(drawing);
        EXPECT_EQ(openProject(), "C:\\q\\house.epj");
        EXPECT_EQ(isConnectedToCurrentProject(), ProjectConnection::kConnected);
    }

    run("NEW\nSAVEAS C:\\q\\third.dwg");
    EXPECT_THAT(runFailing("ZIRNCONNECT C:\\q\\new.zpk 1 0,0,0 1,0,0"), HasSubstr("new.zpk"));
    // The one .zpk is that of house, so the refused name has left no file behind.
    EXPECT_EQ(win::listFiles("C:\\q", ".zpk").size(), 1u);
}

TEST_F(OwnProject, UndoReachesWhatADrawingWithoutProjectRecordKeeps) {
    run("NEW\nZIRNCHVM On D 1D\nZIRNCHVM On D 3D\nU");
    EXPECT_EQ(ductPresentation(), Presentation::kSingleLine);
    run("U");
    EXPECT_EQ(ductPresentation(), Presentation::kDoubleLine);
    // The REDO brings back the single line, and the U at the end takes back only the preference
    // set after it. That is why the single line is what the restart below has to find.
    run("REDO\nZIRNDWGPREF\ncheck 209\npress 1\nU");
    EXPECT_FALSE(project().options().drawingOptionFlag);
    run("SAVEAS C:\\free.dwg");
    saveAndRestart();
    EXPECT_EQ(ductPresentation(), Presentation::kSingleLine);

    connect("C:\\p\\empty.dwg");
    // From here the drawing has a project, and the same undo and redo must restore and remove the
    // connection.
    run("ZIRNDPRJ\nU");
    EXPECT_EQ(project().projectName(), u"office");
    run("REDO");
    EXPECT_EQ(project().projectName(), u"");
}

TEST_F(OwnProject, ViewportOptionsThatWereDroppedStayAway) {
    run("ZIRNCHVM On D 3D\nVPORTS 2 Vertical\nVPORTS SIngle\nZIRNVPO\npress 2");
    // The double line is also what the undo test above finds once every change is taken back, so
    // nothing of the 3D setting has survived.
    EXPECT_EQ(ductPresentation(), Presentation::kDoubleLine);
}

TEST_F(OwnProject, AFollowerWithoutMainViewportTakesItsOwnNumbers) {
    run("VPORTS 2 Vertical\nZIRNVPO\ncheck 42\npress 1\nSETVAR CVPORT 3\nZIRNVPO\ncheck 41\npress "
        "1");
    // Viewport 2 loses its mark while viewport 3 keeps the one it was given. The number entered
    // next, with viewport 3 current again, must count there.
    run("SETVAR CVPORT 2\nZIRNVPO\nuncheck 42\npress 1");

    run("SETVAR CVPORT 3\nZIRNVPO\ntext 135 = 3.0\npress 1");

    ViewportOptions options;
    getCurrentViewportOptions(options, /*follow=*/false);
    EXPECT_EQ(options.main.symbolSize, 3.0f);
}

}  // namespace
