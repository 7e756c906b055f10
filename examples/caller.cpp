// A module that asks Korvex for a duct, by its command DUCT.

#include "api/exports.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/windows/automation_string.h"
#include "platform/windows/modules.h"

namespace {

// The request names one part with two connection points, which differ only in their first
// coordinate, 0 and 4000.
constexpr char16_t kDuct[] =
    uR"(<CreatePart><Part> <Type><ID>68</ID></Type>
    <System><ID>1</ID></System> <Serie><ID>SPIRO</ID></Serie> <Diameter>250</Diameter>
    <Connection><Position><WCS>0 0 2500</WCS></Position></Connection>
    <Connection><Position><WCS>4000 0 2500</WCS></Position></Connection> </Part></CreatePart>)";

void drawDuct() {
    const HMODULE korvex = win::moduleByName("ZovazArorere17.arx");
    // Looked up by name on each run instead of being linked, so this module can load without the
    // other one. A failed lookup gives null and ends the command with a message.
    const auto createPart = win::findExport<decltype(ITAVCreatePart)>(korvex, "ITAVCreatePart");
    if (!createPart) {
        return printLine("Load Korvex first.");
    }
    // Null until the call fills it, so the wrapper below never receives an uninitialised pointer.
    char16_t* handle = nullptr;
    std::int32_t code = 0;
    createPart(kDuct, &handle, &code);
    const win::AutomationString owned(handle);
    printLine("ITAVCreatePart answers " + std::to_string(code));
}

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        // Without this the host would keep the module locked in memory and refuse to unload it.
        acrxUnlockApplication(packet);
        acedRegCmds()->addCommand("Caller", "DUCT", "DUCT", ACRX_CMD_MODAL, drawDuct);
    } else if (message == AcRx::kUnloadAppMsg) {
        // The command points at code in this module, so it must go before the module does.
        acedRegCmds()->removeGroup("Caller");
    }
    return AcRx::kRetOK;
}
