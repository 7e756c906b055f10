#include "platform/windows/modules.h"

#include <dlfcn.h>
#include <link.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/windows/files.h"
#include "platform/windows/internal/state.h"
#include "platform/windows/module_names.h"
#include "platform/windows/paths.h"
#include "platform/windows/threads.h"
#include "platform/windows/ui/window.h"

/// What is known of one shared object. The record outlives the module, so that an old handle can
/// be told from a live one.
struct ModuleHandleTag {
    std::string linkerName;  ///< As the dynamic linker lists it; empty for the program.
    void* held = nullptr;    ///< Our one reference at the dynamic linker.
    int uses = 0;
    bool wasFreed = false;
};

namespace win {
namespace {

#ifdef __SANITIZE_ADDRESS__
constexpr bool kKeepMappedAtFirst = true;
#else
constexpr bool kKeepMappedAtFirst = false;
#endif

struct ModuleTable {
    std::recursive_mutex mutex;  // Modules call in while they are being loaded.
    std::map<std::string, ModuleHandleTag> modules;
    bool keepMapped = kKeepMappedAtFirst;
};

ModuleTable& table() {
    return internal::the<ModuleTable>();
}

HMODULE moduleFor(const std::string& linkerName) {
    return &table().modules.try_emplace(linkerName, linkerName).first->second;
}

std::string_view bareName(std::string_view linkerName) {
    return linkerName.substr(linkerName.rfind('/') + 1);
}

/// The first mapped object that `matches`.
template <class Predicate>
HMODULE findMapped(Predicate matches) {
    HMODULE found = nullptr;
    auto visit = [&](const dl_phdr_info& object) {
        found = matches(object) ? moduleFor(object.dlpi_name) : nullptr;
        return found != nullptr;
    };
    dl_iterate_phdr(
        [](dl_phdr_info* object, std::size_t, void* visitor) -> int {
            return (*static_cast<decltype(visit)*>(visitor))(*object);
        },
        &visit);
    return found;
}

bool dependsOn(const dl_phdr_info& object, std::string_view fileName) {
    const std::span headers(object.dlpi_phdr, object.dlpi_phnum);
    const auto dynamic = std::ranges::find(headers, PT_DYNAMIC, &ElfW(Phdr)::p_type);
    if (dynamic == headers.end()) {
        return false;
    }
    ElfW(Addr) strings = 0;
    std::vector<ElfW(Addr)> needed;
    for (auto* entry = reinterpret_cast<const ElfW(Dyn)*>(object.dlpi_addr + dynamic->p_vaddr);
         entry->d_tag != DT_NULL; ++entry) {
        if (entry->d_tag == DT_STRTAB) {
            strings = entry->d_un.d_ptr;
        } else if (entry->d_tag == DT_NEEDED) {
            needed.push_back(entry->d_un.d_val);
        }
    }
    if (strings < object.dlpi_addr) {  // Not every platform relocates the table in place.
        strings += object.dlpi_addr;
    }
    return std::ranges::any_of(needed, [&](ElfW(Addr) offset) {
        return reinterpret_cast<const char*>(strings + offset) == fileName;
    });
}

/// A freed module may still be mapped. It counts as loaded only while another depends on it.
bool countsAsLoaded(HMODULE mapped) {
    return !mapped->wasFreed || findMapped([&](const dl_phdr_info& object) {
        return !moduleFor(object.dlpi_name)->wasFreed &&
               dependsOn(object, bareName(mapped->linkerName));
    });
}

bool isLoaded(HMODULE module) {
    return module && countsAsLoaded(module) && findMapped([&](const dl_phdr_info& object) {
               return object.dlpi_name == module->linkerName;
           });
}

HMODULE loadedWithFileName(std::string_view name) {
    return findMapped([&](const dl_phdr_info& object) {
        return equalsIgnoringCase(bareName(object.dlpi_name), name) &&
               countsAsLoaded(moduleFor(object.dlpi_name));
    });
}

HMODULE loadedWithNameOrAlias(std::string_view name) {
    const HMODULE module = loadedWithFileName(name);
    return module ? module : loadedWithFileName(fileNameOfModule(name));
}

std::string withDefaultExtension(const Text& name) {
    return extensionOf(name).empty() ? name + ".dll" : std::string(name);
}

std::optional<std::string> nativeFileToLoad(const std::string& path) {
    if (const HMODULE loaded = folderOf(path).empty() ? loadedWithNameOrAlias(path) : nullptr) {
        return loaded->linkerName;
    }
    const std::optional<std::string> found = findModuleFile(path);
    return found ? nativePath(*found) : std::nullopt;
}

/// Calling a variable would be a fault that nobody can catch.
bool isVariable(const void* address) {
    Dl_info ignored;
    ElfW(Sym)* symbol = nullptr;
    return dladdr1(address, &ignored, reinterpret_cast<void**>(&symbol), RTLD_DL_SYMENT) != 0 &&
           symbol && ELF64_ST_TYPE(symbol->st_info) == STT_OBJECT;
}

/// False when the module refuses, which throwing counts as.
bool callDllMain(HMODULE module, unsigned reason) {
    auto* dllMain = findExport<int(HINSTANCE, unsigned, void*)>(module, "DllMain");
    try {
        return !dllMain || dllMain(module, reason, nullptr) != 0;
    } catch (...) {
        return false;
    }
}

void release(HMODULE module) {
    dropWindowsOf(module);
    module->uses = 0;
    module->wasFreed = true;
    if (!table().keepMapped) {
        dlclose(std::exchange(module->held, nullptr));
    }
}

}  // namespace

std::optional<std::string> findModuleFile(const Text& path) {
    const std::string names[] = {path,
                                 folderOf(path) + std::string(fileNameOfModule(fileNameOf(path)))};
    for (const std::string& name : names) {
        if (std::optional<std::string> installed = findOnSearchPath(name)) {
            return installed;
        }
    }
    const auto named =
        std::ranges::find_if(names, [](const auto& name) { return fileExists(name); });
    return named == std::end(names) ? std::nullopt : std::optional(fullPath(*named));
}

HMODULE loadLibrary(const Text& path, std::string* error) {
    const auto refuse = [&](const std::string& reason) -> HMODULE {
        if (error) {
            *error = reason;
        }
        return nullptr;
    };
    const std::lock_guard lock(table().mutex);
    const auto file = nativeFileToLoad(withDefaultExtension(path));
    if (!file) {
        return refuse("file not found");
    }
    void* handle = dlopen(file->c_str(), RTLD_LAZY | RTLD_LOCAL);
    link_map* linked = nullptr;
    if (!handle || dlinfo(handle, RTLD_DI_LINKMAP, &linked) != 0) {
        return refuse(dlerror());
    }
    const HMODULE module = moduleFor(linked->l_name);
    if (std::exchange(module->held, handle)) {
        dlclose(handle);
    }
    module->wasFreed = false;
    if (module->uses++ == 0 && !callDllMain(module, DLL_PROCESS_ATTACH)) {
        release(module);
        return refuse("the module refused to be loaded");
    }
    return module;
}

bool freeLibrary(HMODULE module) {
    std::unique_lock lock(table().mutex);
    if (!module || module->uses == 0) {
        return false;
    }
    if (module->uses > 1) {
        --module->uses;
        return true;
    }
    lock.unlock();  // Its threads may be looking modules up.
    waitForThreads(module);
    lock.lock();
    callDllMain(module, DLL_PROCESS_DETACH);
    release(module);
    return true;
}

HeldModule holdModule(const Text& name) {
    const HMODULE module = moduleByName(name);
    return HeldModule(module ? loadLibrary(fileNameOf(moduleFileName(module))) : nullptr);
}

bool keepFreedModulesMapped(bool keep) {
    const std::lock_guard lock(table().mutex);
    return std::exchange(table().keepMapped, keep);
}

HMODULE moduleByName(const Text& name) {
    const std::string fileName = withDefaultExtension(fileNameOf(name));
    const std::lock_guard lock(table().mutex);
    if (const HMODULE module = loadedWithNameOrAlias(fileName)) {
        return module;
    }
    const bool asksForDesignModule = std::ranges::any_of(
        designModuleNames(), [&](auto design) { return equalsIgnoringCase(design, fileName); });
    return asksForDesignModule ? loadedWithFileName(namesOf(KnownModule::Main).front()) : nullptr;
}

HMODULE moduleAt(const void* address) {
    Dl_info ignored;
    link_map* linked = nullptr;
    if (!dladdr1(address, &ignored, reinterpret_cast<void**>(&linked), RTLD_DL_LINKMAP)) {
        return nullptr;
    }
    const std::lock_guard lock(table().mutex);
    return moduleFor(linked->l_name);
}

std::string moduleFileName(HMODULE module) {
    if (!module || module->linkerName.empty()) {
        std::error_code ignored;
        return windowsPath(std::filesystem::read_symlink("/proc/self/exe", ignored).native());
    }
    const std::lock_guard lock(table().mutex);
    return isLoaded(module) ? windowsPath(module->linkerName) : std::string();
}

std::string moduleFolder(HMODULE module) {
    return folderOf(moduleFileName(module));
}

void* procAddress(HMODULE module, const char* name) {
    const std::lock_guard lock(table().mutex);
    if (!name || !isLoaded(module)) {
        return nullptr;
    }
    const char* file = module->linkerName.empty() ? nullptr : module->linkerName.c_str();
    void* handle = dlopen(file, RTLD_LAZY | RTLD_NOLOAD);
    if (!handle) {
        return nullptr;
    }
    void* address = dlsym(handle, name);
    dlclose(handle);
    return address && moduleAt(address) == module && !isVariable(address) ? address : nullptr;
}

}  // namespace win
