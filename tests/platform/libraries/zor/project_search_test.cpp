// Which project a drawing belongs to.

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/zor/project_binding.h"
#include "platform/windows/files.h"
#include "tests/support/windows_fixture.h"

namespace {

struct Project {
    std::string file;
    /// The first one's number is 1.
    std::vector<std::string> drawings;
    bool isRefused = false;
};

struct Situation {
    const char* name;
    /// All are known to the user, the first one best.
    std::vector<Project> projects;
    DrawingOfProject drawing;
    std::string expected;
    bool isColleagues = false;  ///< Who has worked with none of them.
};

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
    ~ProjectsTest() override { Catalogue::close(); }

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
        ASSERT_TRUE(Catalogue::current().change([&](CatalogueContent& content) {
            content.drawings.clear();
            for (const std::string& path : project.drawings) {
                const int number = static_cast<int>(content.drawings.size()) + 1;
                content.drawings.push_back({number, /*floor=*/1, path});
            }
        }));
        if (project.isRefused) {
            std::string text = win::readFile(project.file).value();
            ASSERT_TRUE(win::writeFile(project.file, text.replace(text.find("998.2"), 5, "998,2")));
        }
    }
};

class ProjectSearches : public ProjectsTest, public testing::WithParamInterface<Situation> {};

TEST_P(ProjectSearches, FindItsOwnAndNoOther) {
    const auto& [name, projects, drawing, expected, isColleagues] = GetParam();
    makeAll(projects);
    if (isColleagues) {
        win::setSettingsFolder("C:\\colleague");
    }
    ProjectBinding binding;
    binding.follow(drawing.path, [&] { return drawing; });
    EXPECT_EQ(describe(binding), expected);
    EXPECT_EQ(vyp_isProjectOpen(), binding.hasProject());
}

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
    {"ADisconnectedDrawing",
     {{"C:\\job\\house.epj", {"a.dwg"}}, {"C:\\job\\mill.epj", {}, true}},
     {"C:\\job\\b.dwg", "", 0},
     "none; proposed: "},
};

INSTANTIATE_TEST_SUITE_P(Table, ProjectSearches, testing::ValuesIn(kSituations),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(ProjectsTest, ASaveInAnotherFolderFindsThatOfTheNewPlace) {
    makeAll({{"C:\\job\\house.epj", {"a.dwg", "C:\\next\\listed.dwg"}},
             {"C:\\job\\old\\house.epj", {"a.dwg"}},
             {"C:\\next\\house.epj", {"a.dwg"}},
             {"C:\\other\\mill.epj", {"a.dwg"}},
             {"C:\\damaged\\house.epj", {}, true},
             {"C:\\trades\\project\\house.epj", {"C:\\trades\\dwg\\a.dwg"}},
             {"C:\\trades 2\\project\\house.epj", {"C:\\trades\\dwg\\a.dwg"}}});
    win::mapDrive("J:", (folder / "job").native());
    const struct {
        const char* drawing;
        const char* savedAs;
        const char* expected;
    } cases[] = {
        {"C:\\job\\a.dwg", "C:\\next\\b.dwg", "C:\\next\\house.epj, off its list"},
        {"C:\\job\\a.dwg", "C:\\next\\a.dwg", "C:\\next\\house.epj"},
        {"C:\\job\\a.dwg", "C:\\next\\listed.dwg", "C:\\job\\house.epj"},
        {"C:\\job\\a.dwg", "C:\\next\\plans\\b.dwg", "C:\\job\\house.epj, off its list"},
        {"C:\\job\\a.dwg", "C:\\job\\old\\b.dwg", "C:\\job\\house.epj, off its list"},
        {"C:\\job\\a.dwg", "J:\\old\\b.dwg", "C:\\job\\house.epj, off its list"},
        {"C:\\job\\a.dwg", "C:\\other\\b.dwg", "C:\\job\\house.epj, off its list"},
        {"C:\\job\\a.dwg", "C:\\damaged\\b.dwg", "damaged: C:\\damaged\\house.epj"},
        {"C:\\trades\\dwg\\a.dwg", "C:\\trades 2\\dwg\\b.dwg",
         "C:\\trades 2\\project\\house.epj, off its list"},
        {"C:\\trades\\dwg\\a.dwg", "C:\\trades\\revision\\b.dwg",
         "C:\\trades\\project\\house.epj, off its list"},
    };
    for (const auto& [drawing, savedAs, expected] : cases) {
        SCOPED_TRACE(std::string(drawing) + " as " + savedAs);
        const auto describeAt = [](const char* path) {
            return [path] { return DrawingOfProject{path, "C:\\gone\\house.epj", 1}; };
        };
        ProjectBinding binding;
        binding.follow(drawing, describeAt(drawing));
        const std::string own = binding.projectFile();

        const auto copy = binding.followCopy(savedAs, describeAt(savedAs));
        binding.follow(drawing, describeAt(drawing));
        EXPECT_EQ(describe(binding), own) << "a copy may be all that was saved";

        binding.follow(savedAs, describeAt(savedAs));
        EXPECT_EQ(describe(binding), expected);
        EXPECT_EQ(copy ? copy->projectFile() : own, binding.projectFile());
    }
}

}  // namespace
