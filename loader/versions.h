#pragma once

#include <cstdint>
#include <optional>
#include <string>

struct ModuleEntry;

/// Asks a loaded module whether it has the row's expected version, and tells the user when it has
/// not. A module that cannot be asked is reported too, but passes.
bool checkModuleVersion(ModuleEntry& entry, bool enablerMode);

/// Year, month and two revision digits for the user: 20080500 is "2008.5", 20081112 "2008.11bc".
/// Nothing for a number without a whole year.
std::optional<std::string> formatVersionNumber(std::int64_t number);
