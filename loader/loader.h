#pragma once

#include <string>

#include "loader/module_lists.h"

/// One start-up of the product. What it loads stays loaded when it goes, and when its module does.
class Loader {
public:
    /// `release` is the host release that the build is for: 16 or 17.
    explicit Loader(int release) : release_(release) {}

    /// Loads all lists from the folder of the loader's own file, then greets the user. False in an
    /// unknown host, and when a required file fails; the user has been told.
    bool loadAll();

    /// Loads one row from a folder. False only for a required row, when its file cannot be loaded
    /// or has another version.
    bool loadModule(ModuleEntry& entry, const std::string& folder) const;

private:
    bool initLoader();
    bool loadLists();
    bool loadModuleList(ModuleList& list);
    bool loadApplication(ModuleEntry& entry, const std::string& path) const;
    bool loadLibrary(ModuleEntry& entry, const std::string& path) const;
    bool hasExpectedVersion(ModuleEntry& entry) const;
    void freeLoadedLibraries();

    int release_;
    HMODULE module_ = nullptr;
    std::string folder_;
    /// The full design module is not installed, so the main module takes its place.
    bool enablerMode_ = false;
    Environment environment_;
    ModuleList libraries_ = libraryList();
};

/// The folder of a loaded module, without closing backslash. Empty when there is no such module.
std::string loaderFolder(HMODULE module);
