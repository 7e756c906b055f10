#include "loader/environment.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "loader/messages.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/windows/modules.h"

namespace {

using Flavour = Environment::Flavour;

struct ReleaseEntry {
    // The first three are looked for in the product key.
    std::string_view release;
    std::string_view architectureKey;
    std::string_view mepKey;
    int code;
    std::string_view architectureBaseModule;
    std::string_view buildingSystemsModule;
};

constexpr ReleaseEntry kReleases[] = {
    {"R17.2", "ACAD-7004", "ACAD-7006", 172, "AecArchbase.dbx", "AecBldSrv.dbx"},
    {"R17.1", "ACAD-6004", "ACAD-6006", 171, "AecArchbase.dbx", "AecBldSrv.dbx"},
    {"R17.0", "ACAD-5004", "ACAD-5006", 170, "AecArchbase50.dbx", "AecBldSrv50.dbx"},
    {"R16.2", "ACAD-4004", "ACAD-4006", 162, "AecArchbase47.dbx", "AecBldSrv47.dbx"},
    {"R16.1", "ACAD-304", "ACAD-306", 161, "AecArchbase45.dbx", "AecBldSrv45.dbx"},
    {"R16.0", "ACAD-204", "ACAD-206", 160, "AecArchbase40.dbx", "AecBldSrv40.dbx"},
    {"R15.0", "ACAD-12", "ACAD-12", 150, "AecArchbase.dbx", "AecBldSrv.dbx"},
};

/// After this release the host's architecture and building-systems products were renamed.
constexpr int kLastReleaseWithOldNames = 170;
constexpr std::size_t kLongestProductKey = 99;

bool holds(std::string_view key, std::string_view fragment) {
    return key.find(fragment) != std::string_view::npos;
}

Flavour flavourOf(const ReleaseEntry& entry, std::string_view key) {
    if (holds(key, entry.architectureKey)) {
        return Flavour::kArchitecture;
    }
    if (holds(key, entry.mepKey)) {
        return Flavour::kMep;
    }
    if (win::moduleByName(entry.architectureBaseModule)) {
        return Flavour::kArchitectureEnabler;
    }
    return win::moduleByName(entry.buildingSystemsModule) ? Flavour::kMepEnabler : Flavour::kPlain;
}

std::string flavourSuffix(const Environment& environment) {
    const bool hasOldNames = environment.code <= kLastReleaseWithOldNames;
    const std::string architecture = hasOldNames ? " | ADT" : " | ACA";
    const std::string mep = hasOldNames ? " | ABS" : " | MEP";
    switch (environment.flavour) {
        case Flavour::kArchitecture:
            return architecture;
        case Flavour::kMep:
            return mep;
        case Flavour::kArchitectureEnabler:
            return architecture + " enabler";
        case Flavour::kMepEnabler:
            return mep + " enabler";
        case Flavour::kPlain:
            break;
    }
    return {};
}

std::string describe(const Environment& environment, bool enablerMode) {
    const auto* entry = std::ranges::find(kReleases, environment.code, &ReleaseEntry::code);
    if (entry == std::end(kReleases)) {
        return "Unknown environment";
    }
    return std::string(entry->release) + flavourSuffix(environment) +
           (enablerMode ? " | Korvex enabler" : "");
}

}  // namespace

Environment detectEnvironment() {
    const std::string key = acrxProductKey().substr(0, kLongestProductKey);
    for (const ReleaseEntry& entry : kReleases) {
        if (holds(key, entry.release)) {
            return {entry.code, flavourOf(entry, key)};
        }
    }
    return {};
}

void printEnvironment(const Environment& environment, bool enablerMode) {
    printLoaderMessage("\nEnvironment: %s\n", describe(environment, enablerMode).c_str());
}
