// Which of extension and stub a host gets. Each case is a process, in which modules really go.

#include <gmock/gmock.h>

#include <string>

#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"

namespace {

using namespace testing;

// Loaded ahead of the product where a case wants an Architecture host; the plain-host cases leave
// it out.
constexpr char kFramework[] = "LOAD architecture/AecArchbase.dbx\n";
constexpr char kProduct[] = "LOAD Korvex17.arx\npress 200\n";
constexpr char kCheck[] =
    "LOAD ZirnConnect.arx SAVEAS a.dwg ZIRNCONNECT a.epj 1 0,0,0 1,0,0\n"
    "ZIRNCOLLIDE \"\"\nbutton OK\n0,0 1,1\n";

struct Release {
    std::string name;
    std::string architectureKey;
    std::string mepKey;
    // Whether a host with no Architecture or MEP key gets QmA2004.arx, which holds for R16.1 and
    // R16.0 alone.
    bool hasStub = false;
};

const Release kReleases[] = {
    {"R17.2", "ACAD-7004", "ACAD-7006"},     {"R17.1", "ACAD-6004", "ACAD-6006"},
    {"R17.0", "ACAD-5004", "ACAD-5006"},     {"R16.2", "ACAD-4004", "ACAD-4006"},
    {"R16.1", "ACAD-304", "ACAD-306", true}, {"R16.0", "ACAD-204", "ACAD-206", true},
    {"R15.0", "ACAD-12", "ACAD-12"},
};

class Loading : public Test {
protected:
    /// Whether the module is there to be unloaded after these lines.
    bool brings(const std::string& lines, const std::string& module) {
        // The UNLOAD comes last, since unloading a module that is not there ends the script with
        // exit code 1.
        const HostRun run = play(lines + "UNLOAD " + module + '\n');
        const bool isMissing = run.output.find(module + ": it is not loaded") != std::string::npos;
        // A script that breaks off earlier also ends with 1, but without the message for this
        // module. It fails here and does not pass for a loaded module.
        EXPECT_EQ(run.exitCode, isMissing ? 1 : 0) << run.output;
        return !isMissing;
    }

    HostRun play(const std::string& lines) {
        // The folder is destroyed after runHostScript has returned, so it outlasts the host
        // process.
        const TemporaryFolder folder;
        return runHostScript("SETVAR CMDECHO 0\n" + lines, folder.path());
    }
};

TEST_F(Loading, EveryArchitectureHostGetsTheExtensionAndNoStub) {
    for (const Release& release : kReleases) {
        // Seven releases with three keys make 21 host processes.
        for (const std::string& key : {release.architectureKey, release.mepKey, std::string()}) {
            // The second UNLOAD is only reached when the first has worked.
            const std::string lines = "PRODUCTKEY " + release.name + '\\' + key + '\n' +
                                      kFramework + kProduct + "UNLOAD QmAECExt172.arx\n";
            EXPECT_FALSE(brings(lines, "QmA2004.arx")) << lines;
        }
    }
}

TEST_F(Loading, APlainHostGetsAtMostTheStub) {
    for (const Release& release : kReleases) {
        const std::string lines = "PRODUCTKEY " + release.name + '\n' + kProduct + kCheck;
        // Two runs, because the first UNLOAD of a missing module would end the script before a
        // second one. The check in kCheck comes before both, so a module that it brought in would
        // be found too.
        EXPECT_EQ(brings(lines, "QmA2004.arx"), release.hasStub) << release.name;
        EXPECT_FALSE(brings(lines, "QmAECExt172.arx")) << release.name;
    }
}

TEST_F(Loading, TheStubsCommandIsSilentAndItsGroupIsTheMainModules) {
    const std::string start = std::string("PRODUCTKEY R16.1\n") + kProduct;
    // Comparing the whole output with that of a run without the command shows that it prints
    // nothing, not even an error.
    EXPECT_EQ(play(start + "ZIRNLOADAEC\n").output, play(start).output);
    // With the stub unloaded, ZIRNVER must be unknown as well.
    EXPECT_THAT(play(start + "UNLOAD QmA2004.arx ZIRNVER\n").output, HasSubstr("Unknown command"));
    EXPECT_THAT(play(std::string(kProduct) + kCheck).output, HasSubstr("Unknown command"));
}

TEST_F(Loading, TheExtensionDoesNotStartWithoutTheFramework) {
    const HostRun run = play("LOAD QmAECExt172.arx\n");
    EXPECT_EQ(run.exitCode, 1);
    EXPECT_THAT(run.output, HasSubstr("needs AecBase50"));
}

TEST_F(Loading, ACheckNeedsTheProduct) {
    const HostRun run = play("LOAD ZirnConnect.arx ZIRNCOLLIDE\n");
    EXPECT_EQ(run.exitCode, 1);
    EXPECT_THAT(run.output, HasSubstr("Load Korvex first."));
}

}  // namespace
