#pragma once

#include "platform/host/classes/rx_object.h"
#include "platform/windows/exports.h"
#include "platform/windows/handles.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// A module exports its entry point, and may export `acrxGetApiVersion` and `_SetacrxPtp`:
//
//     MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet);
//     MODULE_EXPORT int acrxGetApiVersion();        // kHostApiVersion
//     MODULE_EXPORT void _SetacrxPtp(void* packet);  // before the first message
//
// A module that was unloaded may stay mapped, so it sets all its static state at `kInitAppMsg`.

namespace AcRx {

enum AppMsgCode : int {
    kInitAppMsg = 1,
    kUnloadAppMsg = 2,
    kLoadDwgMsg = 3,  ///< For every new or opened drawing, and at load for those already open.
    kInvkSubrMsg = 5,
    kEndMsg = 7,   ///< The host exits, and all drawings were saved.
    kQuitMsg = 8,  ///< The host exits, and changes were dropped.
};

enum AppRetCode : int {
    kRetOK = 0,
    kRetError = 3,  ///< To `kInitAppMsg`: the host unloads the module.
};

}  // namespace AcRx

/// A module that answers another version is not loaded.
constexpr int kHostApiVersion = 1;

struct LoadedModule;

/// Loads and unloads modules. "DynamicLinker" in the system registry. Modules are named by file
/// name or alias, in any case. Failures are printed with their reason.
class AcRxDynamicLinker : public AcRxObject {
public:
    AcRxDynamicLinker();
    ~AcRxDynamicLinker() override;

    /// A bare file name is looked for along the search path. True also when it was loaded before.
    bool loadModule(std::string_view path, bool reportMissingFile = true);
    /// Refused for a module that is locked or running, and while a database holds its objects.
    bool unloadModule(std::string_view name);
    bool isLoaded(std::string_view name) const;
    /// File names, in the order of loading.
    std::vector<std::string> loadedModules() const;

    bool unlockApplication(void* packet);
    bool registerAppMDIAware(void* packet);

    /// Typing `command` while it is unknown loads the module and tries again.
    void loadOnCommand(std::string_view command, std::string_view moduleFile);

private:
    friend class ModuleMessages;

    LoadedModule* find(std::string_view name) const;
    LoadedModule* moduleOfPacket(const void* packet) const;
    std::string start(LoadedModule& module);
    void stop(LoadedModule& module);
    void drop(LoadedModule& module);

    std::vector<std::unique_ptr<LoadedModule>> modules_;
    std::map<std::string, std::string> demandLoads_;
};

AcRxDynamicLinker* acrxDynamicLinker();

/// Allows the module that got `packet` to be unloaded on request.
bool acrxUnlockApplication(void* packet);
bool acrxRegisterAppMDIAware(void* packet);

/// Load by path and unload by file name, without a message for a missing file. RTNORM, which is
/// positive, or RTERROR.
int acedArxLoad(std::string_view path);
int acedArxUnload(std::string_view name);

/// Names release and product: "SOFTWARE\Host\R17.2\ACAD-7001:409" until it is set.
std::string acrxProductKey();
void setProductKey(std::string_view key);
