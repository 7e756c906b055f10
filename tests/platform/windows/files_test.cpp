#include "platform/windows/files.h"

#include <sys/resource.h>

#include <csignal>

#include "platform/windows/registry.h"
#include "platform/windows/ui/user.h"
#include "tests/support/windows_fixture.h"

namespace {

using namespace testing;
using Paths = WindowsTest;
using Files = WindowsTest;

TEST_F(Paths, FindTheirFileWhateverTheCaseAndSlash) {
    writeWholeFile(folder / "proj/plan.dwg", "");

    EXPECT_EQ(win::nativePath("c:/PROJ/Plan.DWG"), folder / "proj/plan.dwg");
    EXPECT_EQ(win::nativePath(u"C:\\Proj\\New.dwg"), folder / "proj/New.dwg");
    EXPECT_EQ(win::nativePath("C:\\..\\..\\proj\\x\\..\\plan.dwg"), folder / "proj/plan.dwg");
    EXPECT_EQ(win::nativePath("D:\\proj\\plan.dwg"), std::nullopt);
    EXPECT_TRUE(win::isSamePath("C:\\PROJ\\PLAN.DWG", (folder / "proj/plan.dwg").native()));
}

TEST_F(Paths, AnAmbiguousNameIsRefusedAndAnExactOneIsNot) {
    writeWholeFile(folder / "plan.dwg", "");
    writeWholeFile(folder / "Plan.dwg", "");

    EXPECT_EQ(win::nativePath("C:\\PLAN.DWG"), std::nullopt);
    EXPECT_EQ(win::nativePath("C:\\Plan.dwg"), folder / "Plan.dwg");
    EXPECT_FALSE(win::isSamePath("C:\\Plan.dwg", "C:\\plan.dwg"));
}

TEST_F(Paths, NativeFilesGetTheNearestDriveAndComeBack) {
    win::mapDrive("\\\\Server\\Plans", (folder / "shared").native());
    const std::pair<std::string, std::string> cases[] = {
        {folder / "a/b.dwg", "C:\\a\\b.dwg"},
        {folder / "shared/b.dwg", "\\\\Server\\Plans\\b.dwg"},
        {folder / "shared2/b.dwg", "C:\\shared2\\b.dwg"},
        {folder.path(), "C:\\"},
        {"/elsewhere/b.dwg", "\\\\localhost\\root\\elsewhere\\b.dwg"},
    };
    for (const auto& [native, windows] : cases) {
        EXPECT_EQ(win::windowsPath(native), windows);
        EXPECT_EQ(win::nativePath(windows), native);
    }
}

TEST_F(Paths, APathByWayOfAFolderLeadsOnFromWhereThatHasGone) {
    const struct {
        const char* path;
        const char* remembered;
        const char* seenFromCopy;
    } cases[] = {
        {R"(C:\job\vent\plan.dwg)", R"(C:\job\vent\.\plan.dwg)", R"(D:\copy\vent\plan.dwg)"},
        {R"(C:\JOB\heat\plan.dwg)", R"(C:\job\vent\.\..\heat\plan.dwg)",
         R"(D:\copy\heat\plan.dwg)"},
        {R"(C:\plan.dwg)", R"(C:\job\vent\.\..\..\plan.dwg)", R"(D:\plan.dwg)"},
    };
    for (const auto& [path, remembered, seenFromCopy] : cases) {
        EXPECT_EQ(win::pathByWayOf("C:\\job\\vent\\", path), remembered);
        EXPECT_TRUE(win::equalsIgnoringCase(win::fullPath(remembered), path));
        EXPECT_EQ(win::pathSeenFrom("D:\\copy\\vent", remembered), seenFromCopy);
    }
    EXPECT_EQ(win::pathByWayOf("C:\\", "C:\\plan.dwg"), "C:\\.\\plan.dwg");
    EXPECT_EQ(win::pathByWayOf("C:\\job", "D:\\job\\plan.dwg"), "D:\\job\\plan.dwg");
    EXPECT_EQ(win::pathSeenFrom("C:\\job", "D:\\job\\plan.dwg"), std::nullopt);
    EXPECT_EQ(win::pathSeenFrom("Z:\\vent", R"(C:\job\vent\.\..\..\plan.dwg)"), std::nullopt);
}

TEST_F(Paths, TheSearchPathIsWalkedInOrder) {
    writeWholeFile(folder / "b/base.dbx", "");
    writeWholeFile(folder / "c/base.dbx", "");
    win::setSearchPath({"C:\\a", "C:\\b", "C:\\c"});

    EXPECT_EQ(win::findOnSearchPath("BASE.dbx"), "C:\\b\\BASE.dbx");
    for (const char* name : {"other.dbx", "./base.dbx", "C:\\c\\base.dbx"}) {
        EXPECT_EQ(win::findOnSearchPath(name), std::nullopt) << name;
    }
}

TEST_F(Files, AFailedWriteLeavesTheOldFileAndNothingElse) {
    ASSERT_TRUE(win::writeFile("C:\\a.txt", "old"));
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit small{100, usual.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const bool written = win::writeFile("C:\\a.txt", std::string(1000, 'x'));
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);

    EXPECT_FALSE(written);
    EXPECT_EQ(win::readFile("C:\\A.TXT"), "old");
    EXPECT_THAT(win::listFiles("C:\\"), ElementsAre("C:\\a.txt"));
}

TEST_F(Files, TemporaryFilesExistAndDiffer) {
    const auto first = win::createTemporaryFile("qmpb");
    EXPECT_THAT(first, Optional(StartsWith("C:\\temp\\qmpb")));
    EXPECT_NE(first, win::createTemporaryFile("qmpb"));
    EXPECT_EQ(win::fileSize(*first), 0u);
    EXPECT_EQ(win::createTemporaryFile("qmpb", "C:\\missing"), std::nullopt);
}

TEST_F(Files, ClaimsConflictBothWaysUntilTheyEnd) {
    using enum win::FileAccess;
    using enum win::ShareMode;
    writeWholeFile(folder / "plan.dwg", "");
    auto document = win::FileClaim::take("C:\\plan.dwg", Write, DenyWrite);

    EXPECT_TRUE(win::FileClaim::take("C:\\PLAN.DWG", Read, DenyNone));
    EXPECT_FALSE(win::FileClaim::take("C:\\PLAN.DWG", Read, DenyWrite));
    EXPECT_FALSE(win::FileClaim::take("C:\\PLAN.DWG", Write, DenyNone));
    document.reset();
    EXPECT_TRUE(win::FileClaim::take("C:\\PLAN.DWG", Write, Exclusive));
}

class Registry : public WindowsTest {
protected:
    static constexpr auto kUser = win::RegistryRoot::CurrentUser;
};

TEST_F(Registry, ValuesComeBackUnderAnyCaseAndOnlyAsTheirType) {
    const std::string awkward = "a \"b\"\\\nend\n";
    const auto key = win::RegistryKey::create(kUser, "SOFTWARE\\Maker\\Product");
    ASSERT_TRUE(key->setText("Name", awkward) && key->setDword("Count", 0xFFFFFFFF));

    const auto again = win::RegistryKey::open(kUser, "software\\MAKER\\product");
    EXPECT_EQ(again->text("NAME"), awkward);
    EXPECT_EQ(again->dword("count"), 0xFFFFFFFF);
    EXPECT_EQ(again->dword("Name"), std::nullopt);
    EXPECT_FALSE(win::RegistryKey::open(win::RegistryRoot::LocalMachine, "SOFTWARE"));
    EXPECT_FALSE(win::RegistryKey::open(kUser, "SOFT"));
}

TEST_F(Registry, RemovingAKeyTakesThoseBelowIt) {
    for (const char* path : {"A\\B\\C", "A\\BB"}) {
        win::RegistryKey::create(kUser, path);
    }
    EXPECT_THAT(win::RegistryKey::open(kUser, "a")->subkeys(), ElementsAre("B", "BB"));
    EXPECT_TRUE(win::RegistryKey::open(kUser, "a\\b")->remove());
    EXPECT_THAT(win::RegistryKey::open(kUser, "a")->subkeys(), ElementsAre("BB"));
}

TEST_F(Registry, ADamagedFileIsNamedAndNeverOverwritten) {
    const auto file = folder / "settings/current-user.registry";
    for (const char* damaged : {"key \"A\"\ndword \"N\" 1x\nend\n", "key \"A\"\ndword \"N\" 1"}) {
        writeWholeFile(file, damaged);
        win::clearTranscript();

        EXPECT_FALSE(win::RegistryKey::create(kUser, "B"));
        EXPECT_FALSE(win::RegistryKey::open(kUser, "A"));
        EXPECT_THAT(win::transcript(), ElementsAre(HasSubstr("current-user.registry, line 2")));
        EXPECT_EQ(readWholeFile(file), damaged);
    }
}

}  // namespace
