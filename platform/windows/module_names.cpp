#include "platform/windows/module_names.h"

#include "platform/windows/code_pages.h"

namespace win {
namespace {

constexpr std::string_view kMain[] = {"ZovazArorere17.arx", "ZovazArorere16.arx",
                                      "QmtavEnabler16.arx"};
constexpr std::string_view kElectrical[] = {"Qme17.arx", "Qme16.arx", "Rod16.ude"};
constexpr std::string_view kCommon[] = {"QMCommon17.arx", "QMCommon16.arx", "DEVurize16.ved"};
constexpr std::string_view kProjectLibrary[] = {"ZirnZor.dll", "ZIRNEPJ.DLL"};
constexpr std::string_view kArchitecture[] = {
    "AecArchbase.dbx",   "AecArchbase30.dbx", "AecArchbase40.dbx", "AecArchbase45.dbx",
    "AecArchbase47.dbx", "AecArchbase50.dbx", "AecBase50.dbx",     "AecUiBase50.dbx"};
constexpr std::string_view kArchitectureExtension[] = {
    "QmAECExt172.arx", "QmAECExt171.arx", "QmAECExt17.arx", "QmAECExt162.arx",
    "QmAECExt161.arx", "QmAECExt16.arx",  "QmAECExt.arx"};
constexpr std::string_view kDesignModule[] = {"QmTav17.arx", "QmTav16.arx"};

/// In the order of `KnownModule`.
constexpr std::span<const std::string_view> kModules[] = {
    kMain, kElectrical, kCommon, kProjectLibrary, kArchitecture, kArchitectureExtension};

}  // namespace

std::span<const std::string_view> namesOf(KnownModule module) {
    return kModules[static_cast<int>(module)];
}

std::string_view fileNameOfModule(std::string_view name) {
    for (const auto names : kModules) {
        for (const std::string_view alias : names) {
            if (equalsIgnoringCase(alias, name)) {
                return names.front();
            }
        }
    }
    return name;
}

std::span<const std::string_view> designModuleNames() {
    return kDesignModule;
}

}  // namespace win
