#pragma once

// What the loader loads, list by list. `release` is that of the loader's build: 16 or 17.

#include <string>
#include <vector>

#include "loader/environment.h"
#include "platform/windows/handles.h"

struct ModuleEntry {
    enum class Hosts { kAll, kPlainOnly, kNotPlain };

    static constexpr int kAnyVersion = 0;
    static constexpr int kAnyEnvironment = 0;

    std::string fileName;   ///< In the loader's folder.
    bool required = false;  ///< The start-up fails without it.
    int expectedVersion = kAnyVersion;

    // Where the row applies.
    int environmentCode = kAnyEnvironment;
    Hosts hosts = Hosts::kAll;
    std::string searchFile = {};  ///< Must lie on the search path, unless empty.

    // Written while it is loaded.
    int reportedVersion = 0;
    HMODULE handle = nullptr;

    bool appliesTo(const Environment& environment) const;
    /// The host loads its applications; the system loads all else.
    bool isApplication() const;
};

using ModuleList = std::vector<ModuleEntry>;

ModuleList libraryList();
ModuleList siblingModuleList(int release);
/// The full design module.
ModuleEntry designModule(int release);
/// The main module, which takes the design module's place where that is not installed.
ModuleEntry enablerModule(int release);
ModuleList architectureExtensionList();
ModuleEntry cleanUpUtility(int release);
