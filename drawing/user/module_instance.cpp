#include "drawing/user/module_instance.h"

#include "platform/libraries/util/list_window.h"
#include "platform/windows/modules.h"
#include "platform/windows/ui/resources.h"

namespace {

const win::Resource kIcon(win::ResourceType::Icon, kApplicationIcon, "32 32 a bend of a duct");

}  // namespace

HINSTANCE getModuleInstance() {
    return kIcon.module();
}

/// The module's templates name window classes of the utility library.
MODULE_EXPORT int DllMain(HINSTANCE /*module*/, unsigned reason, void* /*reserved*/) {
    if (reason == DLL_PROCESS_ATTACH) {
        util_registerListWindowClasses();
    } else if (reason == DLL_PROCESS_DETACH) {
        util_releaseListWindowClasses();
    }
    return true;
}
