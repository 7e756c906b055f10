#include "loader/loader.h"

#include <algorithm>
#include <utility>

#include "loader/compatibility_warning.h"
#include "loader/messages.h"
#include "loader/splash.h"
#include "loader/versions.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"

namespace {

constexpr unsigned kSplashMilliseconds = 2000;
/// Earlier hosts take narrow text only, which cannot be relied on to show other alphabets.
constexpr int kFirstReleaseWithWideText = 17;

/// Whether the start-up goes on without a file. The user hears only of those that stop it.
bool canDoWithout(const ModuleEntry& entry) {
    if (entry.required) {
        beepTwice();
        printLoaderMessage("\nerror - cannot load %s\n", entry.fileName.c_str());
    }
    return !entry.required;
}

}  // namespace

std::string loaderFolder(HMODULE module) {
    const std::string file = module ? win::moduleFileName(module) : std::string();
    return file.substr(0, file.rfind('\\'));
}

bool Loader::loadAll() {
    if (!initLoader()) {
        return false;
    }
    printLoaderMessage("Loading Korvex...");
    if (!loadLists()) {
        return false;
    }
    showSplash(module_, adsw_acadMainWnd(), kSplashMilliseconds);
    showCompatibilityWarning(adsw_acadMainWnd(), release_ >= kFirstReleaseWithWideText);
    return true;
}

bool Loader::initLoader() {
    module_ = win::moduleByName("Korvex" + std::to_string(release_) + ".arx");
    folder_ = loaderFolder(module_);
    enablerMode_ = !win::fileExists(folder_ + '\\' + designModule(release_).fileName);
    environment_ = detectEnvironment();
    printEnvironment(environment_, enablerMode_);
    return environment_.isKnown();
}

bool Loader::loadLists() {
    ModuleList applications[] = {
        siblingModuleList(release_),
        {enablerMode_ ? enablerModule(release_) : designModule(release_)},
        architectureExtensionList(),
        {cleanUpUtility(release_)},
    };
    return loadModuleList(libraries_) && std::ranges::all_of(applications, [&](ModuleList& list) {
               return loadModuleList(list);
           });
}

bool Loader::loadModuleList(ModuleList& list) {
    for (ModuleEntry& entry : list) {
        if (entry.appliesTo(environment_) && !loadModule(entry, folder_)) {
            freeLoadedLibraries();
            return false;
        }
    }
    return true;
}

bool Loader::loadModule(ModuleEntry& entry, const std::string& folder) const {
    const std::string path = win::toUpper(folder + '\\' + entry.fileName);
    return entry.isApplication() ? loadApplication(entry, path) : loadLibrary(entry, path);
}

bool Loader::loadApplication(ModuleEntry& entry, const std::string& path) const {
    entry.handle = acedArxLoad(path) > 0 ? win::moduleByName(entry.fileName) : nullptr;
    if (!entry.handle) {
        return canDoWithout(entry);
    }
    if (hasExpectedVersion(entry)) {
        return true;
    }
    if (entry.required) {
        return false;
    }
    acedArxUnload(entry.fileName);
    entry.handle = nullptr;
    return true;
}

bool Loader::loadLibrary(ModuleEntry& entry, const std::string& path) const {
    entry.handle = win::loadLibrary(path);
    if (!entry.handle) {
        return canDoWithout(entry);
    }
    return !entry.required || hasExpectedVersion(entry);
}

bool Loader::hasExpectedVersion(ModuleEntry& entry) const {
    return entry.expectedVersion == ModuleEntry::kAnyVersion ||
           checkModuleVersion(entry, enablerMode_);
}

void Loader::freeLoadedLibraries() {
    for (ModuleEntry& library : libraries_) {
        if (library.handle) {
            win::freeLibrary(std::exchange(library.handle, nullptr));
        }
    }
}
