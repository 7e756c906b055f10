#include "loader/loader.h"
#include "loader/splash.h"
#include "platform/host/editor/dynamic_linker.h"

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    switch (message) {
        case AcRx::kInitAppMsg:
            if (!Loader(KORVEX_HOST_RELEASE).loadAll()) {
                return AcRx::kRetError;
            }
            acrxUnlockApplication(packet);
            acrxRegisterAppMDIAware(packet);
            break;
        case AcRx::kEndMsg:
        case AcRx::kQuitMsg:
            destroySplash();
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
