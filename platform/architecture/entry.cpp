// Loading this module makes the host an architecture host, until it exits.

#include <string>
#include <utility>
#include <vector>

#include "platform/architecture/application.h"
#include "platform/architecture/commands.h"
#include "platform/architecture/prisms.h"
#include "platform/architecture/wall.h"
#include "platform/host/editor/services.h"
#include "platform/windows/module_names.h"
#include "platform/windows/paths.h"

namespace {

/// Parents first.
std::vector<AcRxClass*> classes() {
    return {AcRxService::desc(), AecAppDbx::desc(), AecAppArx::desc(), AecEntity::desc(),
            AecWall::desc(),     AecSlab::desc(),   AecColumn::desc(), AecSpace::desc()};
}

std::string ownFolder() {
    // The address of a class descriptor serves to find the module that this code was loaded from.
    return win::moduleFolder(win::moduleAt(AecEntity::desc()));
}

void start() {
    for (AcRxClass* descriptor : classes()) {
        // All classes must be registered before the hierarchy is built, since that step links each
        // one to its parent.
        acrxRegisterClass(descriptor);
    }
    acrxBuildClassHierarchy();
    addArchitectureCommands();
    acrxRegisterService(kAecSettingsService);
    acrxDynamicLinker()->loadOnCommand(
        "ZIRNLOADAEC", win::namesOf(win::KnownModule::ArchitectureExtension).front());

    std::vector<std::string> folders = win::searchPath();
    folders.push_back(ownFolder());
    win::setSearchPath(std::move(folders));
}

void stop() {
    std::vector<std::string> folders = win::searchPath();
    // Takes out every entry equal to this folder, not just the one that start() appended.
    std::erase(folders, ownFolder());
    win::setSearchPath(std::move(folders));

    acrxDeleteService(kAecSettingsService);
    // The commands go before the classes, so that none can make an object whose class is already
    // gone.
    removeArchitectureCommands();
    const std::vector<AcRxClass*> descriptors = classes();
    // Children first, the reverse of start(), so that no class loses its parent while it is still
    // registered.
    for (auto descriptor = descriptors.rbegin(); descriptor != descriptors.rend(); ++descriptor) {
        deleteAcRxClass(*descriptor);
    }
}

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        // The host must hear this during the initial message, before the module is used with
        // several drawings open.
        acrxRegisterAppMDIAware(packet);
        start();
    } else if (message == AcRx::kUnloadAppMsg) {
        stop();
    }
    return AcRx::kRetOK;
}

MODULE_EXPORT int acrxGetApiVersion() {
    return kHostApiVersion;
}
