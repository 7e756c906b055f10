#include "platform/siblings/common/common_module.h"

#include "platform/host/editor/dynamic_linker.h"
#include "platform/siblings/common/running_index_commands.h"
#include "platform/windows/registry.h"

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        acrxUnlockApplication(packet);
        acrxRegisterAppMDIAware(packet);
        forgetRunningIndexCommand();
    }
    return AcRx::kRetOK;
}

int commonPrj_selectApp(int* application) {
    const auto key =
        win::RegistryKey::open(win::RegistryRoot::CurrentUser, "SOFTWARE\\Saldera\\Korvex");
    const std::uint32_t chosen =
        (key ? key->dword("ActiveApplication") : std::nullopt).value_or(kDesignApplication);
    if (!application || chosen > kElectricalApplication) {
        return -1;
    }
    *application = chosen;
    return 0;
}
