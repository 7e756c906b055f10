#include "platform/host/editor/dynamic_linker.h"
#include "shell/application.h"
#include "shell/commands/commands.h"

namespace {

ZIRNApplication application;

void start(void* packet) {
    try {
        application.init();
    } catch (...) {
        // The host drops a module that fails to start, and sends it no further message.
        application.unload();
        throw;
    }
    acrxUnlockApplication(packet);
    acrxRegisterAppMDIAware(packet);
}

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    switch (message) {
        case AcRx::kInitAppMsg:
            start(packet);
            break;
        case AcRx::kUnloadAppMsg:
            application.unload();
            break;
        case AcRx::kLoadDwgMsg:
            application.loadDrawing();
            break;
        case AcRx::kInvkSubrMsg:
            invokeLispFunction();
            break;
        default:
            break;
    }
    return AcRx::kRetOK;
}

MODULE_EXPORT int acrxGetApiVersion() {
    return kHostApiVersion;
}

/// Part of the host's protocol. The same packet comes with every message, so it is not kept.
MODULE_EXPORT void _SetacrxPtp(void* /*packet*/) {}
