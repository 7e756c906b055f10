// Which project a drawing belongs to.

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/zor/project_binding.h"
#include "platform/windows/files.h"
#include "tests/support/windows_fixture.h"

namespace {

// A project file that make puts on the disk before the search. Its drawings are written as they
// stand here, so a name without a folder is stored without one.
struct Project {
    std::string file;
    /// The first one's number is 1.
    std::vector<std::string> drawings;
    // Spoils the finished file, so that the binding finds it but reports it as damaged.
    bool isRefused = false;
};

// One row of the table: the projects that exist, the drawing that is opened, and the text that
// describe must return for the binding that results.
struct Situation {
    // Becomes part of the test's name, so it must be unique and consist of letters, digits and
    // underscores.
    const char* name;
    /// All are known to the user, the first one best.
    std::vector<Project> projects;
    // Holds, in this order, the drawing's path, the project file it remembers, its number and its
    // floor. Some rows add a folder relative to the drawing, such as ..\project\.
    DrawingOfProject drawing;
    std::string expected;
    bool isColleagues = false;  ///< Who has worked with none of them.
};

// Puts the state of a binding into one line, so that a row can give its expectation as text. An
// empty proposal leaves "none; proposed: " with nothing after it. A project without an entry for
// the drawing is marked as off its list, which is how a_B.dwg appears in a project that lists only
// a.dwg.
std::string describe(const ProjectBinding& binding) {
    if (binding.isDamaged()) {
        return "damaged: " + binding.projectFile();
    }
    if (!binding.hasProject()) {
        return "none; proposed: " + binding.proposal();
    }
    return binding.projectFile() + (binding.entry() ? "" : ", off its list");
}

class ProjectsTest : public WindowsTest {
protected:
    // The current catalogue is shared by all tests, so a project left open would still be open in
    // the next one.
    ~ProjectsTest() override { Catalogue::close(); }

    // Works from the last project to the first, because the one entered most recently is the one
    // the user knows best. The order in a row therefore matters wherever several projects could
    // fit. Closing at the end makes the search begin with no project open.
    static void makeAll(const std::vector<Project>& projects) {
        std::for_each(projects.rbegin(), projects.rend(), make);
        Catalogue::close();
    }

private:
    static void make(const Project& project) {
        win::createFolder(win::folderOf(project.file));
        ASSERT_TRUE(vyp_createProject(project.file));
        // Only who enters a drawing knows a project.
        ASSERT_TRUE(vyp_enterDrawing(project.file, "C:\\any.dwg", 1));
        // The entry any.dwg has served its purpose once the project is known, and must not appear
        // in the list. The row's drawings replace it without passing through vyp_enterDrawing, so
        // their paths need not exist or belong to the project's folder.
        ASSERT_TRUE(Catalogue::current().change([&](CatalogueContent& content) {
            content.drawings.clear();
            for (const std::string& path : project.drawings) {
                // The size is taken before the new entry is added, so the numbers run 1, 2, 3 in
                // the order of the row.
                const int number = static_cast<int>(content.drawings.size()) + 1;
                content.drawings.push_back({number, /*floor=*/1, path});
            }
        }));
        if (project.isRefused) {
            // A decimal comma in place of the point is enough to have the file refused, while the
            // rest of it stays as created. The new project must contain 998.2: otherwise find
            // returns npos and replace throws.
            std::string text = win::readFile(project.file).value();
            ASSERT_TRUE(win::writeFile(project.file, text.replace(text.find("998.2"), 5, "998,2")));
        }
    }
};

class ProjectSearches : public ProjectsTest, public testing::WithParamInterface<Situation> {};

TEST_P(ProjectSearches, FindItsOwnAndNoOther) {
    const auto& [name, projects, drawing, expected, isColleagues] = GetParam();
    // Some rows keep their project on J:, so the drive must be there before makeAll creates
    // folders on it.
    win::mapDrive("J:", (folder / "his").native());
    makeAll(projects);
    // The projects are made under the first settings folder. Changing it only afterwards leaves
    // files on the disk that this user has never worked with, so they can be found only through
    // the paths at hand.
    if (isColleagues) {
        win::setSettingsFolder("C:\\colleague");
    }
    ProjectBinding binding;
    binding.follow(drawing.path, [&] { return drawing; });
    EXPECT_EQ(describe(binding), expected);
    // A project that is merely proposed or found damaged must not be left open behind a binding
    // that has none.
    EXPECT_EQ(vyp_isProjectOpen(), binding.hasProject());
}

// Each row sets the project a drawing remembers against those that list it. In ALoneCopy the
// remembered file is absent, and C:\job\house.epj, which lists a.dwg in its own folder, is only
// proposed. In OnAPartnersDriveWithFewerFoldersAbove, two folders up from J:\in would pass the
// root; dropping the surplus step would lead to J:\adm\project\house.epj, and the row demands that
// this project is not taken.
const Situation kSituations[] = {
    {"ASafetyCopyComesFirstInTheAlphabet",
     {{"C:\\job\\house - Copy.epj", {"a.dwg"}}, {"C:\\job\\house.epj", {"a.dwg"}}},
     {"C:\\job\\a.dwg", "C:\\job\\house.epj", 1},
     "C:\\job\\house.epj"},
    {"ASafetyCopyWhileTheProjectIsRefused",
     {{"C:\\job\\house_old.epj", {"a.dwg"}}, {"C:\\job\\house.epj", {"a.dwg"}, true}},
     {"C:\\job\\a.dwg", "C:\\job\\house.epj", 1},
     "damaged: C:\\job\\house.epj"},
    {"ANewJobBeganWithTheFilesOfThisOne",
     {{"C:\\new\\mill.epj", {"C:\\job\\dwg\\a.dwg"}},
      {"C:\\job\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}},
     {"C:\\job\\dwg\\a.dwg", "C:\\job\\project\\house.epj", 1},
     "C:\\job\\project\\house.epj"},
    {"TheProjectLiesBesideTheDrawingsOfAColleague",
     {{"C:\\job\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}},
     {"C:\\job\\dwg\\a.dwg", "C:\\job\\project\\house.epj", 1},
     "C:\\job\\project\\house.epj",
     true},
    {"AColleagueHasUnpackedItBesideTheDrawing",
     {{"C:\\job\\dwg\\house.epj", {"a.dwg"}},
      {"C:\\job\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}},
     {"C:\\job\\dwg\\a.dwg", "C:\\job\\project\\house.epj", 1},
     "C:\\job\\project\\house.epj"},
    {"ARevisionBesideTheProject",
     {{"C:\\job\\house.epj", {"a.dwg"}}},
     {"C:\\job\\a_B.dwg", "C:\\job\\house.epj", 1},
     "C:\\job\\house.epj, off its list",
     true},
    {"AnOldRevisionBelowItsProjectAndAnotherOfThatName",
     {{"C:\\other\\house.epj", {"x.dwg"}}, {"C:\\job\\house.epj", {"plans\\a.dwg"}}},
     {"C:\\job\\plans\\a_B.dwg", "C:\\job\\plans\\house.epj", 1},
     "C:\\job\\house.epj, off its list"},
    {"AnOldRevisionBesideItsOriginal",
     {{"C:\\other\\house.epj", {"x.dwg"}},
      {"C:\\job\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}},
     {"C:\\job\\dwg\\a_B.dwg", "C:\\job\\dwg\\house.epj", 1},
     "C:\\job\\project\\house.epj, off its list"},
    {"ARevisionThatAnotherProjectLists",
     {{"C:\\other\\mill.epj", {"C:\\job\\a_B.dwg"}}, {"C:\\job\\house.epj", {"a.dwg"}}},
     {"C:\\job\\a_B.dwg", "C:\\job\\house.epj", 1},
     "C:\\other\\mill.epj"},
    {"ALoneCopy",
     {{"C:\\job\\house.epj", {"a.dwg"}}, {"C:\\other\\house.epj", {"x.dwg"}}},
     {"C:\\mail\\a.dwg", "C:\\mail\\house.epj", 1},
     "none; proposed: C:\\job\\house.epj"},
    {"AMovedJob",
     {{"C:\\archive\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}},
     {"C:\\archive\\dwg\\a.dwg", "C:\\archive\\project\\house.epj", 1},
     "C:\\archive\\project\\house.epj, off its list"},
    {"ACopiedJob",
     {{"C:\\job\\house.epj", {"a.dwg"}}, {"C:\\next\\house.epj", {"a.dwg"}}},
     {"C:\\next\\a.dwg", "C:\\next\\house.epj", 1},
     "C:\\next\\house.epj"},
    {"ADrawingCopiedIntoAnotherJobOfThatName",
     {{"C:\\job\\house.epj", {"a.dwg"}}, {"C:\\next\\house.epj", {"x.dwg"}}},
     {"C:\\next\\plans\\a.dwg", "C:\\next\\plans\\house.epj", 1},
     "C:\\next\\house.epj, off its list"},
    {"AnotherOfThatNameIsRefusedFirst",
     {{"C:\\other\\house.epj", {"x.dwg"}, true},
      {"C:\\job\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}},
     {"C:\\job\\dwg\\a.dwg", "C:\\job\\dwg\\house.epj", 1},
     "C:\\job\\project\\house.epj"},
    {"AnOlderDrawingsProjectElsewhereIsRefused",
     {{"C:\\job\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}, true}},
     {"C:\\job\\dwg\\a.dwg", "C:\\job\\dwg\\house.epj", 1},
     "damaged: C:\\job\\project\\house.epj"},
    {"AnotherOfThatNameIsRefusedAndItsOwnIsAway",
     {{"C:\\other\\house.epj", {"x.dwg"}, true}},
     {"C:\\mail\\a.dwg", "C:\\mail\\house.epj", 1},
     "none; proposed: "},
    {"AnotherOfThatNameIsRefusedAndItsOwnWasRenamed",
     {{"C:\\other\\house.epj", {"x.dwg"}, true}, {"C:\\job\\mill.epj", {"a.dwg"}}},
     {"C:\\job\\a.dwg", "C:\\job\\house.epj", 1},
     "C:\\job\\mill.epj"},
    {"ACopiedJobThatGotItsOwnNumber",
     {{"C:\\2431\\2431.epj", {"2431_a.dwg"}},
      {"C:\\2500\\2500.epj", {"2431_a.dwg"}},
      {"C:\\2500\\plans\\empty.epj", {}}},
     {"C:\\2500\\plans\\2500_a.dwg", "C:\\2500\\2431.epj", 1},
     "none; proposed: C:\\2500\\2500.epj"},
    {"ACopiedJobThatGotItsOwnNumberWithTheProjectBesideTheDrawings",
     {{"C:\\2431\\project\\2431.epj", {"C:\\2431\\dwg\\a.dwg"}},
      {"C:\\2500\\project\\2500.epj", {"C:\\2431\\dwg\\a.dwg"}, true}},
     {"C:\\2500\\dwg\\a.dwg", "C:\\2500\\project\\2431.epj", 1},
     "none; proposed: C:\\2500\\project\\2500.epj"},
    {"ADrawingBesideAProjectOfAnotherName",
     {{"C:\\2500\\2500.epj", {"x.dwg"}}},
     {"C:\\2500\\a.dwg", "C:\\2500\\2431.epj", 1},
     "none; proposed: "},
    {"BackFromAnOfficeThatHasUnpackedItsProject",
     {{"C:\\job\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}},
     {"C:\\job\\dwg\\a.dwg", "house.epj", 1, 1, "..\\project\\"},
     "C:\\job\\project\\house.epj",
     true},
    {"BackBesideFilesThatAColleagueHasUnpackedSince",
     {{"C:\\job\\dwg\\house.epj", {"x.dwg"}},
      {"C:\\job\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}},
     {"C:\\job\\dwg\\a.dwg", "house.epj", 1, 1, "..\\project\\"},
     "C:\\job\\project\\house.epj",
     true},
    {"ARevisionCopiedBackOverItsDrawingInACopiedJob",
     {{"C:\\copy\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}},
     {"C:\\copy\\dwg\\a.dwg", "..\\..\\project\\house.epj", 1, 1, "..\\project\\"},
     "C:\\copy\\project\\house.epj, off its list",
     true},
    {"SentAndStillBesideAnOldCopyOfItsProject",
     {{"C:\\job\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}}, {"C:\\mail\\house.epj", {"a.dwg"}}},
     {"C:\\mail\\a.dwg", "..\\job\\project\\house.epj", 1, 1, "..\\project\\"},
     "C:\\mail\\house.epj"},
    {"InAPartnersFolderBelowTheOneBesideHisProject",
     {{"C:\\his\\project\\house.epj", {"C:\\his\\dwg\\x.dwg"}}},
     {"C:\\his\\in\\march\\a.dwg", "..\\project\\house.epj", 1, 1, "..\\project\\"},
     "none; proposed: ",
     true},
    {"OnAPartnersDriveWithFewerFoldersAbove",
     {{"J:\\adm\\project\\house.epj", {"J:\\dwg\\x.dwg"}}},
     {"J:\\in\\a.dwg", "..\\..\\adm\\project\\house.epj", 1, 1, "..\\..\\adm\\project\\"},
     "none; proposed: ",
     true},
    {"ADisconnectedDrawing",
     {{"C:\\job\\house.epj", {"a.dwg"}}, {"C:\\job\\mill.epj", {}, true}},
     {"C:\\job\\b.dwg", "", 0},
     "none; proposed: "},
};

// The generator puts the row's name in place of a running index, so a failure names its situation
// and rows can be moved without renaming tests.
INSTANTIATE_TEST_SUITE_P(Table, ProjectSearches, testing::ValuesIn(kSituations),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(ProjectsTest, ADrawingUnderANewNameLooksForItWhereItIsNow) {
    // Four projects share the name house.epj beside or near the drawings below, and a fifth is
    // damaged. A case can thus tell apart the remembered path, the drawing's own folder and the
    // list of entries.
    makeAll({{"C:\\job\\house.epj", {"a.dwg"}},
             {"C:\\job\\old\\house.epj", {"a.dwg"}},
             {"C:\\next\\house.epj", {"a.dwg"}},
             {"C:\\next\\project\\house.epj", {"C:\\job\\dwg\\a.dwg"}},
             {"C:\\mill\\mill.epj", {"a.dwg"}},
             {"C:\\damaged\\house.epj", {}, true}});
    // The first case remembers C:\job\house.epj but takes C:\next\house.epj, which lies beside it.
    // The third differs only in leaving out the last field and goes to the remembered path. An
    // entry outweighs the name: C:\mill\a.dwg is listed in mill.epj and goes there, while
    // C:\mill\b.dwg is not and stays with C:\job\house.epj. The last two have no project of their
    // own within reach and end with C:\job\house.epj as well.
    const struct {
        DrawingOfProject drawing;
        const char* expected;
    } cases[] = {
        {{"C:\\next\\b.dwg", "..\\job\\house.epj", 1, 1, ""}, "C:\\next\\house.epj, off its list"},
        {{"C:\\next\\a.dwg", "..\\job\\house.epj", 1, 1, ""}, "C:\\next\\house.epj"},
        {{"C:\\next\\b.dwg", "..\\job\\house.epj", 1, 1}, "C:\\job\\house.epj, off its list"},
        {{"C:\\next\\plans\\b.dwg", "..\\..\\job\\house.epj", 1, 1, ""},
         "C:\\job\\house.epj, off its list"},
        {{"C:\\next\\dwg\\b.dwg", "..\\..\\job\\project\\house.epj", 1, 1, "..\\project\\"},
         "C:\\next\\project\\house.epj, off its list"},
        {{"C:\\job\\old\\b.dwg", "..\\house.epj", 1, 1, ""}, "C:\\job\\house.epj, off its list"},
        {{"C:\\job\\old\\a.dwg", "..\\house.epj", 1, 1, ""}, "C:\\job\\old\\house.epj"},
        {{"C:\\mill\\b.dwg", "..\\job\\house.epj", 1, 1, ""}, "C:\\job\\house.epj, off its list"},
        {{"C:\\mill\\a.dwg", "..\\job\\house.epj", 1, 1, ""}, "C:\\mill\\mill.epj"},
        {{"C:\\damaged\\b.dwg", "..\\job\\house.epj", 1, 1, ""}, "damaged: C:\\damaged\\house.epj"},
        {{"C:\\far\\b.dwg", "..\\gone\\house.epj", 1, 1, ""}, "C:\\job\\house.epj, off its list"},
        {{"C:\\far\\b.dwg", "", 0, 1}, "C:\\job\\house.epj, off its list"},
    };
    for (const auto& [drawing, expected] : cases) {
        SCOPED_TRACE(drawing.path + " remembers " + drawing.projectFile);
        ProjectBinding binding;
        // Every case starts from a binding that already follows another drawing with a project, so
        // it also tests the change from one drawing to the next.
        binding.follow("C:\\job\\a.dwg", [] {
            return DrawingOfProject{"C:\\job\\a.dwg", "house.epj", 1, 1, ""};
        });
        // Hides the function of the same name within the loop, which is why the expectations call
        // ::describe.
        const auto describe = [&drawing] { return drawing; };
        binding.follow(drawing.path, describe);
        EXPECT_EQ(::describe(binding), expected);
        // A project that was taken puts the drawing's floor 1 in force even when the drawing is
        // off its list. A damaged one leaves no floor, which is 0.
        EXPECT_EQ(Catalogue::current().currentFloorId(), binding.isDamaged() ? 0 : 1);
        // Following the same drawing again must not wander on to another project, although the
        // first call has changed what is open and known.
        binding.follow(drawing.path, describe);
        EXPECT_EQ(::describe(binding), expected) << "the next time";
    }
}

}  // namespace
