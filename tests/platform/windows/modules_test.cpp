#include "platform/windows/modules.h"

#include "platform/windows/faults.h"
#include "platform/windows/ui/message_box.h"
#include "platform/windows/ui/resources.h"
#include "platform/windows/ui/user.h"
#include "platform/windows/ui/window.h"
#include "tests/support/windows_fixture.h"

namespace {

using namespace testing;

class Modules : public WindowsTest {
protected:
    /// The test module under another name.
    std::string install(std::string_view name) {
        std::filesystem::copy(binaryFolder() / "WindowsTest.dll", folder / name);
        return win::joinPath("C:", name);
    }
};

TEST_F(Modules, AreAttachedOnceAndGoneAfterTheLastFree) {
    const HMODULE module = win::loadLibrary("WINDOWSTEST.DLL");
    ASSERT_TRUE(module);
    EXPECT_EQ(win::loadLibrary("WindowsTest"), module);
    EXPECT_EQ(win::nativePath(win::moduleFolder(module)), binaryFolder());
    EXPECT_EQ(win::loadBitmap(module, 99)->width, 40);
    EXPECT_FALSE(win::loadBitmap(win::moduleByName("libwindows.so"), 99));
    EXPECT_TRUE(win::procAddress(module, "attachCount"));
    EXPECT_FALSE(win::procAddress(module, "attaches")) << "a variable";
    EXPECT_FALSE(win::procAddress(module, "malloc"));

    EXPECT_TRUE(win::freeLibrary(module));
    EXPECT_EQ(win::moduleByName("windowstest.dll"), module);
    EXPECT_TRUE(win::freeLibrary(module));

    EXPECT_THAT(win::transcript(), ElementsAre("attach", "detach"));
    EXPECT_FALSE(win::moduleByName("WindowsTest.dll"));
    EXPECT_FALSE(win::procAddress(module, "attachCount"));
    EXPECT_FALSE(win::freeLibrary(module));
}

TEST_F(Modules, StaticStateOutlivesAFreeOnlyWhenTheyStayMapped) {
    const std::string path = install("Counting.dll");
    for (const auto& [keep, attaches] : {std::pair(false, 1), {true, 1}, {true, 2}}) {
        win::keepFreedModulesMapped(keep);
        const HMODULE module = win::loadLibrary(path);
        EXPECT_EQ(win::findExport<int()>(module, "attachCount")(), attaches);
        win::freeLibrary(module);
    }
}

TEST_F(Modules, ALibraryThatOthersNeedStaysLoadedWhenFreed) {
    const HMODULE library = win::loadLibrary("libwindows.so");
    EXPECT_TRUE(win::freeLibrary(library));
    EXPECT_EQ(win::moduleByName("LIBWINDOWS.SO"), library);
}

TEST_F(Modules, FailedLoadsGiveTheirReason) {
    std::string reason;
    EXPECT_FALSE(win::loadLibrary("Missing.dll", &reason));
    EXPECT_EQ(reason, "file not found");

    writeWholeFile(folder / "Text.dll", "no code");
    EXPECT_FALSE(win::loadLibrary("C:\\Text.dll", &reason));
    EXPECT_THAT(reason, HasSubstr("Text.dll"));

    win::beep();
    EXPECT_FALSE(win::loadLibrary("WindowsTest.dll", &reason));
    EXPECT_THAT(reason, HasSubstr("refused"));
    EXPECT_FALSE(win::moduleByName("WindowsTest.dll"));
}

TEST_F(Modules, TheMainModuleAnswersForTheDesignModuleButIsNeverLoadedAsIt) {
    install("ZovazArorere17.arx");
    EXPECT_FALSE(win::loadLibrary("C:\\QmTav17.arx"));

    const HMODULE module = win::loadLibrary("C:\\QMTAVENABLER16.ARX");
    ASSERT_TRUE(module);
    EXPECT_EQ(win::moduleByName("zovazarorere16.arx"), module);
    EXPECT_EQ(win::moduleByName("QmTav17.arx"), module);

    const HMODULE design = win::loadLibrary(install("QmTav17.arx"));
    EXPECT_NE(design, module);
    EXPECT_EQ(win::moduleByName("QmTav17.arx"), design);
    win::freeLibrary(design);
    win::freeLibrary(module);
}

TEST_F(Modules, NothingOfAFreedModuleRunsOn) {
    const HMODULE module = win::loadLibrary("WindowsTest.dll");
    const HWND window = win::findExport<HWND()>(module, "leaveThreadAndWindowBehind")();
    ASSERT_TRUE(win::isWindow(window));

    win::freeLibrary(module);

    EXPECT_THAT(win::transcript(), ElementsAre("attach", "thread ends", "detach"));
    EXPECT_FALSE(win::isWindow(window));
    EXPECT_FALSE(win::createWindow({.className = "LEFT"}));
}

TEST(Faults, BecomeExceptionsAgainAndAgainWhileATranslatorLives) {
    const win::FaultTranslator outer;
    { const win::FaultTranslator inner; }
    for (int round = 0; round < 2; ++round) {
        EXPECT_THAT(win::provokeAccessViolation,
                    Throws<win::ProcessorFault>(
                        Property(&win::ProcessorFault::code, win::FaultCode::AccessViolation)));
    }
}

TEST(FaultsDeathTest, EndTheProcessOnceTheTranslatorHasGone) {
    { const win::FaultTranslator translator; }
    EXPECT_DEATH(win::provokeAccessViolation(), "");
}

}  // namespace
