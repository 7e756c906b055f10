#include <gmock/gmock.h>

#include "gs/filters/transform_stack.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/services.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/callbacks.h"
#include "platform/libraries/util/logging.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/windows/com.h"
#include "platform/windows/modules.h"
#include "platform/windows/threads.h"
#include "platform/windows/ui/message_box.h"
#include "project/database_record.h"
#include "project/working_drawing.h"
#include "shell/versions.h"
#include "tests/support/host/host_process.h"
#include "tests/support/product/product_fixture.h"

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

using Module = LoadedProductFixture;

TEST_F(Module, StartsSilentlyAndTellsItsVersion) {
    EXPECT_EQ(takePrintedText(), "");
    EXPECT_FALSE(drawing().isModified());
    EXPECT_TRUE(acrxServiceIsRegistered("Korvex"));
    EXPECT_THAT(win::runningObjectNames(),
                Contains("!ZirnComSrv.Drawing-proc-" + std::to_string(GetCurrentProcessId())));

    EXPECT_EQ(run("QMVER"),
              "\nApplication version: Korvex-TAV 2008.5\nDrawing is saved by version 2008.05\n");
}

TEST_F(Module, LeavesNothingBehindAndStartsAgain) {
    TransformStack::instance().push({});

    EXPECT_EQ(run(std::string("UNLOAD ") + kMainModule), "");

    runFailing("ZIRNVER");
    EXPECT_EQ(TransformStack::instance().size(), 0u);
    EXPECT_EQ(findDatabaseRecord(), nullptr);
    EXPECT_EQ(acrxFindClass("ZIRNDwgProject"), nullptr);
    EXPECT_THAT(win::runningObjectNames(), IsEmpty());
    EXPECT_FALSE(ser_storeActiveDimFormat({}));
    takePrintedText();
    Logging::getGlobal() << "not echoed\n";
    EXPECT_EQ(takePrintedText(), "");

    EXPECT_THAT(run("ZIRNLOADH\nZIRNVER"), HasSubstr("2008.5"));
    EXPECT_NE(findDatabaseRecord(), nullptr);
}

TEST_F(Module, ConnectedDrawingKeepsItsProject) {
    EXPECT_FALSE(project().storeToDrawing(true));
    connect();
    EXPECT_TRUE(project().storeToDrawing(true));

    EXPECT_EQ(saveAndRestart(), "");

    EXPECT_THAT(takeBoxes(), IsEmpty());
    EXPECT_EQ(project().projectName(), u"office");
    EXPECT_EQ(project().drawingNumber(), 1);
    EXPECT_EQ(project().record().referencePointB.z, 2800);
    EXPECT_EQ(isConnectedToCurrentProject(), ProjectConnection::kConnected);
}

TEST_F(Module, AllLibrariesAreOfTheExpectedVersion) {
    std::vector<HMODULE> uncalled;
    for (const char* file : {"ZirnQbase.dll", "ZirnQdraw.dll", "Tobrel2D.dll", "ZirnVent.dll"}) {
        uncalled.push_back(win::loadLibrary(file));
        EXPECT_NE(uncalled.back(), nullptr) << file;
    }

    checkLibraryVersions();

    EXPECT_EQ(takePrintedText(), "");
    for (const HMODULE module : uncalled) {
        win::freeLibrary(module);
    }
}

TEST_F(Module, StartsInSpiteOfALibraryOfAnotherRelease) {
    restartWithoutProduct();
    std::filesystem::copy(binaryFolder() / "NewerLibrary.dll", driveC() / "Tobrel2D.dll");
    const HMODULE newer = win::loadLibrary("C:\\Tobrel2D.dll");

    loadProduct();

    EXPECT_THAT(takePrintedText(),
                HasSubstr("\nError in Tobrel2D.dll : version conflict (2008.05 <> 2008.06)\n"));
    EXPECT_THAT(run("NEW\nZIRNVER"), HasSubstr("2008.5"));
    win::freeLibrary(newer);
}

TEST_F(Module, TellsOfVersionsThatDoNotFit) {
    const int beeps = win::beepCount();

    EXPECT_TRUE(checkModuleVersion("ZIRNUTIL.DLL", 20080600));
    EXPECT_EQ(takePrintedText(),
              "\nError in ZIRNUTIL.DLL : version conflict (2008.06 <> 2008.05)\n");
    EXPECT_FALSE(checkModuleVersion("ZirnConnect.arx", 20080500));
    EXPECT_EQ(takePrintedText(),
              "\nError in ZirnConnect.arx: module version number not available\n");
    EXPECT_FALSE(checkModuleVersion("Absent.dll", 20080500));
    EXPECT_EQ(takePrintedText(), "");

    EXPECT_EQ(win::beepCount(), beeps + 2);
    EXPECT_EQ(qmtavenabler_version_nmb(20080500), 20080500);
    EXPECT_EQ(qmtav16_version_nmb(20071100), -20080500);
}

TEST(Loader, BringsUpTheWholeProduct) {
    const TemporaryFolder folder;

    const HostRun run = runHostScript("LOAD Korvex17.arx\npress 200\nZIRNVER\n", folder.path());

    EXPECT_EQ(run.exitCode, 0) << run.output;
    EXPECT_THAT(run.output, HasSubstr("\nEnvironment: R17.2 | Korvex enabler\nLoading Korvex..."));
    EXPECT_THAT(run.output, HasSubstr("\nApplication version: Korvex-TAV 2008.5"));
    EXPECT_THAT(run.output, Not(HasSubstr("Error")));
}

TEST(VersionText, ReadsBothFormsOfAVersion) {
    const std::pair<int, ustr> cases[] = {
        {20080500, u"2008.05"}, {20080501, u"2008.05b"}, {2005090, u"2005.09"},
        {124, u"0000.12e"},     {-20080500, u"2008.05"}, {30000000, u"0000.00"},
    };
    for (const auto& [version, text] : cases) {
        EXPECT_EQ(versionText(version), text) << version;
    }
}

}  // namespace
