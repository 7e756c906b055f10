/*
 * Loads and unloads test modules and checks what the host takes over from them, cleans up after
 * them or refuses. Most tests drive LOAD and UNLOAD through script text, then look at the printed
 * lines, the registered commands and classes, and the class names of the entities in model space.
 * They run twice, once for each way of treating freed modules, because stale code or data may
 * behave differently when it is still mapped.
 */
#include "platform/windows/modules.h"
#include "platform/host/classes/class_registry.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/host/editor/services.h"
#include "tests/support/host/editor_fixture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// Every test runs with freed modules kept mapped, and with them unmapped.
class Modules : public EditorFixture, public testing::WithParamInterface<bool> {
protected:
    Modules() { win::keepFreedModulesMapped(GetParam()); }

    static std::vector<std::string> classesInModelSpace() {
        std::vector<std::string> names;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            names.emplace_back(id.objectClass()->name());
        }
        return names;
    }
};

INSTANTIATE_TEST_SUITE_P(KeptMapped, Modules, testing::Values(false, true));

TEST_P(Modules, HearOfTheirStartAndThenOfEachDrawing) {
    run("NEW");

    // Probe hears of its start, then of the two drawings already open, then of the one NEW adds.
    // The second LOAD names the same module without extension and in capitals, and nothing is
    // announced again.
    EXPECT_THAT(linesOf(run("LOAD Probe.arx LOAD PROBE NEW")),
                ElementsAre("probe 1", "probe 3 Drawing1.dwg", "probe 3 Drawing2.dwg",
                            "probe 3 Drawing3.dwg"));
}

TEST_P(Modules, ObjectsAreProxiesWhileTheirModuleIsAway) {
    run("LOAD HostTest.arx\n_tstmake 0,0 10 one\nTestMake 50,0 10 two\nSAVEAS C:/plan.dwg");

    EXPECT_THAT(runFailing("UNLOAD HostTest.arx"), HasSubstr("C:\\plan.dwg holds its objects"));
    EXPECT_EQ(run("CLOSE UNLOAD hosttest.ARX"), "");
    EXPECT_EQ(win::moduleByName("HostTest.arx"), nullptr);

    // Saves the drawing while its objects are proxies, so the module's data must survive being
    // read and written without its code.
    run("OPEN C:/plan.dwg QSAVE CLOSE OPEN C:/plan.dwg");
    EXPECT_THAT(classesInModelSpace(), ElementsAre("AcDbProxyEntity", "AcDbProxyEntity"));

    // The drawing stays open during the load; its proxies turn into real objects in place.
    run("LOAD HostTest.arx");
    EXPECT_THAT(classesInModelSpace(), ElementsAre("TstNode", "TstNode"));
}

TEST_P(Modules, ObjectsOnTheClipboardDoNotKeepAModule) {
    // The drawing is closed, so only the clipboard still holds the object. The unload goes ahead
    // and empties the clipboard.
    run("LOAD HostTest.arx\nTSTMAKE 0,0 10 one\nCOPYCLIP ALL \"\" CLOSE UNLOAD HostTest.arx NEW");

    EXPECT_THAT(runFailing("PASTEORIG"), HasSubstr("The clipboard is empty"));
}

TEST_P(Modules, ClassMismatchFailsTheLoadAndCostsNoDrawing) {
    run("LOAD HostTest.arx\nTSTMAKE 0,0 10 one");
    // Kept to show that the failed load leaves the very same class object in place, not an equal
    // new one.
    const AcRxClass* node = acrxFindClass("TstNode");

    EXPECT_THAT(runFailing("LOAD Clashing.arx"), HasSubstr("Class mismatch"));

    // Nothing of the refused module stays: no entry among the loaded ones, no command and no
    // class, while the existing object keeps its class.
    EXPECT_THAT(acrxDynamicLinker()->loadedModules(), ElementsAre("HostTest.arx"));
    EXPECT_EQ(acedRegCmds()->lookup("CLASH"), nullptr);
    EXPECT_EQ(acrxClassDictionary()->at("Harmless"), nullptr);
    EXPECT_EQ(acrxFindClass("TstNode"), node);
    EXPECT_THAT(classesInModelSpace(), ElementsAre("TstNode"));
}

TEST_P(Modules, WhatAModuleLeavesBehindIsRemovedButItsServiceStays) {
    run("LOAD Probe.arx");

    // The module's own farewell comes first; then the host names what it had to remove.
    EXPECT_THAT(
        linesOf(run("UNLOAD Probe.arx")),
        ElementsAre("probe 2", HasSubstr("the command PROBESIZE"),
                    HasSubstr("the command PROBEUNLOAD"), HasSubstr("the command PROBEWORK"),
                    HasSubstr("an editor reactor"), HasSubstr("the function C:PROBED")));
    EXPECT_THAT(runFailing("PROBED"), HasSubstr("Unknown command"));
    EXPECT_TRUE(acrxServiceIsRegistered("Probe"));
    EXPECT_NE(acrxRegisterService("Probe"), nullptr);
}

TEST_P(Modules, AFailedStartIsTakenBack) {
    // The unknown product key makes the module's start fail, after which its commands and reactors
    // must be gone as well.
    EXPECT_THAT(runFailing("PRODUCTKEY unknown\nLOAD Probe.arx"),
                HasSubstr("Cannot load Probe.arx: its initialisation failed."));

    EXPECT_EQ(win::moduleByName("Probe.arx"), nullptr);
    EXPECT_THAT(acedRegCmds()->commands(), IsEmpty());
    EXPECT_TRUE(acedEditor()->reactors().empty());
}

TEST_P(Modules, LockedAndRunningModulesStay) {
    // PROBEUNLOAD tries to unload the module whose code is running at that moment.
    EXPECT_THAT(run("LOAD Probe.arx PROBEUNLOAD"), HasSubstr("it is running"));

    // Under this key the module loads but does not permit unloading.
    run("UNLOAD Probe.arx PRODUCTKEY R16.2\nLOAD Probe.arx");
    EXPECT_THAT(runFailing("UNLOAD Probe.arx"), HasSubstr("it does not allow that"));
}

TEST_P(Modules, FilesThatAreNoModulesAreRefused) {
    writeWholeFile(driveC() / "Text.arx", "no code");

    EXPECT_THAT(runFailing("LOAD Missing.arx"), HasSubstr("Missing.arx: file not found"));
    EXPECT_THAT(runFailing("LOAD C:/Text.arx"), HasSubstr("Cannot load C:/Text.arx"));
    EXPECT_THAT(runFailing("LOAD libwindows.so"), HasSubstr("no entry point"));
    // The function reports failure only through its result; it prints nothing, unlike LOAD.
    EXPECT_EQ(acedArxLoad("Missing.arx"), RTERROR);
    EXPECT_EQ(takePrintedText(), "");
}

TEST_P(Modules, AListedCommandLoadsItsModule) {
    // Only the command's name is made known here; the module is loaded when the command is first
    // used.
    acrxDynamicLinker()->loadOnCommand("TSTMAKE", "HostTest.arx");

    run("_.tstmake 0,0 10 one");

    EXPECT_THAT(classesInModelSpace(), ElementsAre("TstNode"));
}

TEST_P(Modules, FunctionsAreInvokedWithTheirCode) {
    run("LOAD Probe.arx");

    // Called as a function in parentheses or typed as a command, it reaches the module with the
    // same code.
    EXPECT_THAT(linesOf(run("(C:PROBED) probed")),
                ElementsAre("probe 5 code 123", "probe 5 code 123"));
}

// Uses the plain fixture, so it runs once and not for both module settings.
TEST_F(HostFixture, SystemRegistryNamesTheEditorsServices) {
    EXPECT_EQ(acrxSysRegistry()->at("DynamicLinker"), acrxDynamicLinker());
    EXPECT_EQ(acrxSysRegistry()->at("ACAD_REGISTERED_COMMANDS"), acedRegCmds());
    EXPECT_EQ(acrxSysRegistry()->at("AcEditor"), acedEditor());
    // Registering creates the service, and the dictionary must hand out that same object.
    const AcRxObject* service = acrxRegisterService("Korvex");
    EXPECT_EQ(AcRxDictionary::cast(acrxSysRegistry()->at("ServiceDictionary"))->at("Korvex"),
              service);
}

}  // namespace
