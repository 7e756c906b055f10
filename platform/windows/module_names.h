#pragma once

#include <span>
#include <string_view>

/// Some modules go by several file names, from release to release and from caller to caller.
/// This is the one table of them: the host, the loader and `moduleByName` all read it.
namespace win {

enum class KnownModule {
    Main,
    Electrical,
    Common,
    ProjectLibrary,
    Architecture,
    ArchitectureExtension
};

/// All names of the module, the one that it has on disk first.
std::span<const std::string_view> namesOf(KnownModule module);

/// The name on disk of the module that goes by `name`, in any case; `name` itself for all others.
std::string_view fileNameOfModule(std::string_view name);

/// The names under which a loaded main module also answers while no module of that name is
/// loaded. They belong to the full design module, so they never lead to a file.
std::span<const std::string_view> designModuleNames();

}  // namespace win
