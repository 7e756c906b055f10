#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/windows/code_pages.h"
#include "platform/windows/exports.h"
#include "platform/windows/handles.h"

// A module may export `int DllMain(HINSTANCE, unsigned reason, void*)`. It is called with these
// reasons at the first load and the last free; answering 0 to the attach refuses the load.
constexpr unsigned DLL_PROCESS_DETACH = 0;
constexpr unsigned DLL_PROCESS_ATTACH = 1;

/// Modules are shared objects under their Windows file names. Look-ups may come from any thread.
namespace win {

/// The full path of a module's file. A relative name is looked for along the search path first, so
/// that nothing in the working folder takes the place of an installed module. Where no file has the
/// name, the module's name on disk is tried (module_names.h).
std::optional<std::string> findModuleFile(const Text& path);

/// Loads a module with local symbol scope, or counts one more use of it. A bare file name is
/// looked for among the loaded modules first. Null on failure, with the reason in `error`.
HMODULE loadLibrary(const Text& path, std::string* error = nullptr);

/// Counts one use less. The last waits for the module's threads, detaches and unmaps it.
/// False for a module that `loadLibrary` does not hold.
bool freeLibrary(HMODULE module);

struct ModuleFreer {
    void operator()(HMODULE module) const { freeLibrary(module); }
};

/// One use of a module: its code stays, whoever else lets go of it.
using HeldModule = std::unique_ptr<ModuleHandleTag, ModuleFreer>;

/// Holds the module that `moduleByName` finds; null when there is none.
HeldModule holdModule(const Text& name);

/// Whether freed modules stay mapped, though they count as gone. At first true in sanitizer
/// builds, whose reports need the code. Answers what held before.
bool keepFreedModulesMapped(bool keep);

/// A loaded module by its bare file name or an alias, in any case; libraries that came in as
/// dependencies too. A name without extension means ".dll". Null when there is none.
HMODULE moduleByName(const Text& name);

/// The module whose code or static data lies at `address`.
HMODULE moduleAt(const void* address);

/// The full Windows path of the module's file, and its folder with the closing backslash.
/// Null stands for the program. Empty for a module that is gone.
std::string moduleFileName(HMODULE module);
std::string moduleFolder(HMODULE module);

/// The function that the module itself exports under a plain name; never one of its dependencies.
void* procAddress(HMODULE module, const char* name);

/// `findExport<int(int)>(module, "zirnutil_version_nmb")`
template <class Function>
Function* findExport(HMODULE module, const char* name) {
    return reinterpret_cast<Function*>(procAddress(module, name));
}

}  // namespace win
