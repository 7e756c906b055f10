/*
 * Tests the loader at two levels. The Installation tests link the product's files into a temporary
 * folder, run a scripted host process on them and judge its exit code and printed output. The
 * LoaderInHost tests call the loader's functions directly in the test's own process, under a
 * product key, drive and clock that they set themselves, and read back the printed text, beeps and
 * windows.
 */
#include "loader/loader.h"

#include <gmock/gmock.h>

#include "loader/compatibility_warning.h"
#include "loader/splash.h"
#include "loader/versions.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/windows/clock.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"
#include "platform/windows/registry.h"
#include "platform/windows/ui/message_box.h"
#include "platform/windows/ui/user.h"
#include "platform/windows/ui/user_actions.h"
#include "tests/support/host/editor_fixture.h"
#include "tests/support/host/host_process.h"

namespace {

namespace fs = std::filesystem;
using namespace testing;

/// The product's files in a folder of their own, without the main module, started in new processes.
class Installation : public Test {
protected:
    Installation() {
        fs::create_directory(files);
        // Links whatever the loader's own list names, so a library added to that list must also
        // exist in the binary folder, or install fails here.
        for (const ModuleEntry& library : libraryList()) {
            install(library.fileName);
        }
        for (const char* name : {"Korvex16.arx", "Korvex17.arx", "Qme17.arx", "libcatalogue.so",
                                 "liblibrary_frame.so"}) {
            install(name);
        }
    }

    void install(const std::string& name, const std::string& as = {}) {
        // A failed assertion leaves this helper only; the caller goes on with its next file.
        ASSERT_TRUE(fs::exists(binaryFolder() / name)) << name;
        fs::create_symlink(binaryFolder() / name, files / (as.empty() ? name : as));
    }

    HostRun start(const std::string& loader, const std::string& then = "press 200\n",
                  const std::string& key = "R17.2") {
        // The key goes before LOAD so that it is in force when the loader runs. With the defaults
        // and "Korvex17.arx" the script reads PRODUCTKEY R17.2, then LOAD with the full path, then
        // press 200.
        return runHostScript(
            "PRODUCTKEY " + key + "\nLOAD " + (files / loader).native() + '\n' + then,
            folder.path());
    }

    // Has to be declared before files, whose initialiser uses it; members are built in the order
    // of declaration.
    TemporaryFolder folder;
    // A folder's name must not make its libraries pass for applications.
    fs::path files = folder / "korvex.arx";
};

TEST_F(Installation, StartsAndWarnsUntilTheUserHasHadEnough) {
    // The three starts are separate processes given the same folder, so the silence expected of
    // the third rests on something kept between runs.
    const HostRun first = start("Korvex17.arx");
    EXPECT_EQ(first.exitCode, 0) << first.output;
    EXPECT_THAT(first.output,
                HasSubstr("\nEnvironment: R17.2 | Korvex enabler\nLoading Korvex..."));

    // Ticks control 100 before pressing 200, after which the next start should show no dialog.
    EXPECT_THAT(start("Korvex17.arx", "check 100\npress 200\n").output,
                HasSubstr("dialog \"Korvex\" -> 200"));

    // No press line here: the script only unloads the two modules, and the output must not mention
    // a dialog.
    const HostRun third = start("Korvex17.arx", "UNLOAD Korvex17.arx\nUNLOAD Qme17.arx\n");
    EXPECT_EQ(third.exitCode, 0) << third.output;
    EXPECT_THAT(third.output, Not(HasSubstr("dialog")));
}

TEST_F(Installation, EachBuildLoadsTheMainModuleInEnablerMode) {
    install("QMCommon17.arx", "ZovazArorere17.arx");  // Any application will do.
    for (const char* loader : {"Korvex16.arx", "Korvex17.arx"}) {
        // Both builds run under the same R16.2 key, the 17 build included. The script unloads the
        // module under the name it was installed as, not the name of the file behind the link.
        const HostRun run = start(loader, "press 200\nUNLOAD ZovazArorere17.arx\n", "R16.2");
        EXPECT_EQ(run.exitCode, 0) << run.output;
    }
}

TEST_F(Installation, TheDesignModuleEndsEnablerModeAndIsRequired) {
    // The text is no loadable module. Its presence alone is expected to take the enabler part out
    // of the environment line, while loading it gives the error.
    writeWholeFile(files / "QmTav17.arx", "damaged");
    EXPECT_THAT(start("Korvex17.arx", "").output,
                AllOf(HasSubstr("\nEnvironment: R17.2\n"),
                      HasSubstr("\nerror - cannot load QmTav17.arx\n")));
}

TEST_F(Installation, OnlyARequiredLibraryStopsTheStart) {
    // Removes the link in the test's folder; the library it points to stays for other tests.
    fs::remove(files / "ZirnMrp.dll");
    EXPECT_EQ(start("Korvex17.arx").exitCode, 0);

    // ZirnMrp.dll is still absent in this second start, yet the error must name QmeUi.dll, the one
    // that is required.
    fs::remove(files / "QmeUi.dll");
    const HostRun run = start("Korvex17.arx", "");
    EXPECT_NE(run.exitCode, 0);
    EXPECT_THAT(run.output, AllOf(HasSubstr("beep\nbeep\n\nerror - cannot load QmeUi.dll\n"),
                                  HasSubstr("initialisation failed"), Not(HasSubstr("dialog"))));
}

TEST_F(Installation, AnUnknownHostIsRefused) {
    const HostRun run = start("Korvex17.arx", "", "R18.0");
    EXPECT_NE(run.exitCode, 0);
    // The environment line is printed even for a refused host, but the start must end before the
    // line that announces loading.
    EXPECT_THAT(run.output, AllOf(HasSubstr("\nEnvironment: Unknown environment\n"),
                                  Not(HasSubstr("Loading"))));
}

using LoaderInHost = EditorFixture;

TEST_F(LoaderInHost, NamesItsEnvironment) {
    // The number after ACAD- is read together with the release: 7004 gives ACA under R17.2 but
    // adds nothing under R16.0, and ADT is 5004 in R17.0 but 12 in R15.0.
    const std::pair<const char*, const char*> cases[] = {
        {"R17.2\\ACAD-7004:409", "R17.2 | ACA"}, {"R17.1\\ACAD-6006", "R17.1 | MEP"},
        {"R17.0\\ACAD-5004", "R17.0 | ADT"},     {"R16.1\\ACAD-306", "R16.1 | ABS"},
        {"R15.0\\ACAD-12", "R15.0 | ADT"},       {"R16.0\\ACAD-7004", "R16.0"},
    };
    for (const auto& [key, line] : cases) {
        setProductKey(key);
        // With false the expected line lacks the "Korvex enabler" part, which the next test gets
        // by passing true.
        printEnvironment(detectEnvironment(), false);
        EXPECT_EQ(takePrintedText(), "\nEnvironment: " + std::string(line) + '\n');
    }
}

TEST_F(LoaderInHost, ALoadedArchitectureBaseMakesTheHostAnEnabler) {
    // Only the file name matters to the detection, so any loadable library can play the base.
    fs::copy_file(binaryFolder() / "QmeUi.dll", driveC() / "AecArchbase.dbx");
    const HMODULE base = win::loadLibrary("C:\\AecArchbase.dbx");
    // Has to run before freeLibrary, while the base is still loaded.
    printEnvironment(detectEnvironment(), true);
    win::freeLibrary(base);
    EXPECT_EQ(takePrintedText(), "\nEnvironment: R17.2 | ACA enabler | Korvex enabler\n");
}

TEST_F(LoaderInHost, ChoosesTheArchitectureExtensionOfItsHost) {
    // Detects the environment anew under the given key and collects every row that applies, so a
    // second matching row would fail ElementsAre.
    const auto chosenIn = [](const char* key) {
        setProductKey(key);
        std::vector<std::string> names;
        for (const ModuleEntry& entry : architectureExtensionList()) {
            if (entry.appliesTo(detectEnvironment())) {
                names.push_back(entry.fileName);
            }
        }
        return names;
    };
    // Asked before the base files exist. The same key yields QMAECEXT161.ARX below, once they can
    // be found on the search path.
    EXPECT_THAT(chosenIn("R16.1 ACAD-304"), IsEmpty());

    win::setSearchPath({"C:\\"});
    win::writeFile("C:\\AecArchBase45.dbx", "");
    win::writeFile("C:\\AecArchBase.dbx", "");
    EXPECT_THAT(chosenIn("R16.1 ACAD-304"), ElementsAre("QMAECEXT161.ARX"));
    EXPECT_THAT(chosenIn("R16.1"), ElementsAre("QMA2004.ARX"));
    EXPECT_THAT(chosenIn("R17.2"), ElementsAre("QMAECEXT172.ARX"));
}

TEST_F(LoaderInHost, ChecksVersionsWhereARowExpectsOne) {
    const auto load = [](const char* name, int version) {
        ModuleEntry entry{name, true, version};
        return Loader(17).loadModule(entry, win::windowsPath(binaryFolder().native()));
    };
    EXPECT_TRUE(load("ZirnVent.dll", 20080500));
    // No beep shows that 20080500 is the version the library reports.
    EXPECT_EQ(win::beepCount(), 0);

    // The message puts the expected version first and the library's second. 20071112 is shown as
    // 2007.11bc and 20080500 as 2008.5: the month loses its leading zero and a final 00 is left
    // out.
    EXPECT_FALSE(load("ZirnVent.dll", 20071112));
    EXPECT_THAT(takePrintedText(),
                EndsWith("\nZirnVent.dll version error (2007.11bc <> 2008.5)\n"));

    // A version that cannot be read is reported but does not stop the load, unlike one that
    // differs.
    EXPECT_TRUE(load("QmeUi.dll", 20080500));
    EXPECT_THAT(takePrintedText(),
                EndsWith("\nerror - cannot read version number (qmeui_version_nmb) \n"));
    // The count runs on through the test: none for the match, then four for the two complaints.
    EXPECT_EQ(win::beepCount(), 4);
    EXPECT_EQ(formatVersionNumber(123), std::nullopt);
}

TEST_F(LoaderInHost, TheSplashPaintsItselfAndGoesInTime) {
    // Searches afresh at each call, since the window is expected to vanish during the test.
    const auto splash = [] { return win::windowFindByClass(nullptr, "LOGOWND", false); };
    // Stopped before the splash appears, so that time moves by advanceClock alone: at 1999 of the
    // 2000 the window must still be there, and one step later it must be gone.
    win::stopClock();
    showSplash(win::moduleAt(reinterpret_cast<void*>(&showSplash)), win::mainWindow(), 2000);

    EXPECT_EQ(win::clientRect(splash()), (RECT{0, 0, 402, 267}));
    EXPECT_THAT(win::transcript(), Contains(HasSubstr("Korvex 2008.5")));
    win::advanceClock(1999);
    EXPECT_NE(splash(), nullptr);
    win::advanceClock(1);
    EXPECT_EQ(splash(), nullptr);
}

TEST_F(LoaderInHost, TheWarningSpeaksRussianAndYieldsOnlyToItsButton) {
    win::RegistryKey::create(win::RegistryRoot::LocalMachine, "SOFTWARE\\Saldera\\Korvex")
        ->setDword("InterfaceLng", 0x70000 + 1528);
    // Queued before the calls, which the script has to answer while their dialogs are up. Enter,
    // Escape and dismiss must leave the first one open, for the line after them still expects its
    // button 200. The last two lines belong to the second call, whose button reads Close.
    win::queueScript({"key enter", "key escape", "dismiss", "expect 200 = Закрыть", "press 200",
                      "expect 200 = Close", "press 200"});

    showCompatibilityWarning(win::mainWindow(), true);
    showCompatibilityWarning(win::mainWindow(), false);

    EXPECT_THAT(win::scriptFailures(), IsEmpty());
    // An empty queue proves that both dialogs appeared and used up their lines.
    EXPECT_EQ(win::queuedScriptLines(), 0u);
}

}  // namespace
