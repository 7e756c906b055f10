#include "platform/siblings/com_server/com_server.h"

#include "platform/windows/modules.h"
#include "platform/windows/registry.h"

namespace {

bool isSwitchedOff() {
    const auto key =
        win::RegistryKey::open(win::RegistryRoot::CurrentUser, "SOFTWARE\\Saldera\\Korvex");
    return key && key->dword("RegisterComClasses") == 0u;
}

}  // namespace

MODULE_EXPORT int DllMain(HINSTANCE, unsigned reason, void*) {
    for (const ComServerClass& served : kComServerClasses) {
        if (reason == DLL_PROCESS_DETACH) {
            win::revokeComClass(served.progId);
        } else if (!isSwitchedOff()) {
            // No code of this module is in the object, so it may outlive the module.
            win::registerComClass(served.progId, served.classId, [] { return new IUnknown; });
        }
    }
    return true;
}
