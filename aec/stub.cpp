// Stands in for the architecture extension on a plain R16 host: the main module runs ZIRNLOADAEC
// before it looks for the extension, and the command has to be known.

#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"

namespace {

/// The main module's too: its commands go when the stub is unloaded.
constexpr char kCommandGroup[] = "Korvex";

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        acedRegCmds()->addCommand(kCommandGroup, "ZIRNLOADAEC", "ZIRNLOADAEC", ACRX_CMD_TRANSPARENT,
                                  [] {});
        acrxUnlockApplication(packet);
        acrxRegisterAppMDIAware(packet);
    } else if (message == AcRx::kUnloadAppMsg) {
        acedRegCmds()->removeGroup(kCommandGroup);
    }
    return AcRx::kRetOK;
}

MODULE_EXPORT int acrxGetApiVersion() {
    return kHostApiVersion;
}

/// Part of the host's protocol. The same packet comes with every message, so it is not kept.
MODULE_EXPORT void _SetacrxPtp(void* /*packet*/) {}
