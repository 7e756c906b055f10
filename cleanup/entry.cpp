/*
 * Connects the module to the host: loading registers the cleaning command and a service under one
 * name, and unloading removes both.
 */
#include "cleanup/clean.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/services.h"

namespace {

/// Of the command group and the service.
constexpr char kName[] = "QMUtilities";

// Chosen when the module is compiled, by the host release it is built for.
constexpr ProductFiles kProductFiles = KORVEX_HOST_RELEASE == 16
                                           ? ProductFiles{"QmTav16.arx", "Rod16.ude"}
                                           : ProductFiles{"QmTav17.arx", "Qme17.arx"};

// Passed by reference to each run, so the next dialog starts from the last choices; loading resets
// it.
CleaningOptions savedOptions;

void cleanCommand() {
    runClean(savedOptions, kProductFiles);
}

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        acrxUnlockApplication(packet);
        acrxRegisterAppMDIAware(packet);
        acedRegCmds()->addCommand(kName, "ZIRNUCLEAN", "QMUCLEAN", ACRX_CMD_MODAL, cleanCommand);
        acrxRegisterService(kName);
        savedOptions = {};
    } else if (message == AcRx::kUnloadAppMsg) {
        // The command points to a function in this module, so it has to go before the code does.
        acedRegCmds()->removeGroup(kName);
        acrxDeleteService(kName);
    }
    return AcRx::kRetOK;
}

MODULE_EXPORT int acrxGetApiVersion() {
    return kHostApiVersion;
}
