#include "loader/module_lists.h"

#include "platform/windows/modules.h"
#include "platform/windows/paths.h"

namespace {

using Hosts = ModuleEntry::Hosts;

constexpr bool kRequired = true;
constexpr bool kOptional = false;

std::string applicationFile(const std::string& stem, int release) {
    return stem + std::to_string(release) + ".arx";
}

ModuleEntry extension(std::string fileName, int environmentCode, std::string searchFile,
                      Hosts hosts = Hosts::kAll) {
    return {.fileName = std::move(fileName),
            .environmentCode = environmentCode,
            .hosts = hosts,
            .searchFile = std::move(searchFile)};
}

}  // namespace

bool ModuleEntry::appliesTo(const Environment& environment) const {
    const Hosts excluded = environment.isPlain() ? Hosts::kNotPlain : Hosts::kPlainOnly;
    return (environmentCode == kAnyEnvironment || environmentCode == environment.code) &&
           hosts != excluded && (searchFile.empty() || win::findModuleFile(searchFile));
}

bool ModuleEntry::isApplication() const {
    return win::equalsIgnoringCase(win::extensionOf(fileName), ".arx");
}

ModuleList libraryList() {
    return {
        {"msvcr70.dll", kRequired},    {"msvcp70.dll", kRequired},    {"ZirnSpace.dll", kOptional},
        {"ZirnQbase.dll", kRequired},  {"ZirnQgeom.dll", kRequired},  {"ZirnQdraw.dll", kRequired},
        {"ZirnQmodel.dll", kRequired}, {"Zpk124.DLL", kRequired},     {"QmeUi.dll", kRequired},
        {"ZirnMrp.dll", kOptional},    {"ZirnUtil.dll", kRequired},   {"ZirnZor.dll", kRequired},
        {"Tobrel2D.dll", kRequired},   {"ZirnA2D.dll", kRequired},    {"ZirnPmv.dll", kRequired},
        {"ZirnSer.dll", kRequired},    {"ZirnDuc.dll", kRequired},    {"ZirnVent.dll", kRequired},
        {"ZirnPipe.dll", kRequired},   {"ZirnComSrv.dll", kRequired},
    };
}

ModuleList siblingModuleList(int release) {
    return {
        {applicationFile("Qmr", release), kOptional},
        {applicationFile("Qme", release), kRequired},
        {applicationFile("QMCommon", release), kOptional},
        {applicationFile("QMHeatEx", release), kOptional},
    };
}

ModuleEntry designModule(int release) {
    return {applicationFile("QmTav", release), kRequired};
}

ModuleEntry enablerModule(int release) {
    return {applicationFile("ZovazArorere", release), kOptional};
}

ModuleList architectureExtensionList() {
    // On a plain R16.0 or R16.1 a small module only keeps the extension's loading command known.
    return {
        extension("QMAECEXT.ARX", 150, "AECARCHBASE30.dbx"),
        extension("QMA2004.ARX", 160, {}, Hosts::kPlainOnly),
        extension("QMA2004.ARX", 161, {}, Hosts::kPlainOnly),
        extension("QMAECEXT16.ARX", 160, "AECARCHBASE40.dbx", Hosts::kNotPlain),
        extension("QMAECEXT161.ARX", 161, "AECARCHBASE45.dbx", Hosts::kNotPlain),
        extension("QMAECEXT162.ARX", 162, "AECARCHBASE47.dbx"),
        extension("QMAECEXT17.ARX", 170, "AECARCHBASE50.dbx"),
        extension("QMAECEXT171.ARX", 171, "AECARCHBASE.dbx"),
        extension("QMAECEXT172.ARX", 172, "AECARCHBASE.dbx"),
    };
}

ModuleEntry cleanUpUtility(int release) {
    return {applicationFile("QmUtilities", release), kOptional};
}
