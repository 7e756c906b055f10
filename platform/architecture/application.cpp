/*
 * Carries an application through loading and unloading. `entryPoint` turns the host's messages
 * into `onInitialise` and `onStop`; the start and stop functions for the database side and the
 * user side are there for derived classes to call from their hooks.
 */
#include "platform/architecture/application.h"

#include <algorithm>

#include "platform/host/editor/command_line.h"
#include "platform/host/editor/services.h"
#include "platform/windows/paths.h"

ACRX_NO_CONS_DEFINE_MEMBERS(AcRxService, AcRxObject);
ACRX_NO_CONS_DEFINE_MEMBERS(AecAppDbx, AcRxService);
ACRX_NO_CONS_DEFINE_MEMBERS(AecAppArx, AecAppDbx);

AcRx::AppRetCode AecAppDbx::entryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        return onInitialise(packet);
    }
    if (message == AcRx::kUnloadAppMsg) {
        onStop();
    }
    return AcRx::kRetOK;
}

AcRx::AppRetCode AecAppDbx::onInitialise(void* packet) {
    std::vector<std::string> required;
    getRequiredModules(required);
    for (const std::string& module : required) {
        if (!acrxDynamicLinker()->isLoaded(module + ".dbx")) {
            printLine(name() + " needs " + module + ", which is not loaded.");
            return AcRx::kRetError;
        }
    }
    acrxUnlockApplication(packet);
    const AcRx::AppRetCode answer = onStart();
    if (answer != AcRx::kRetOK) {
        // A failed start is undone by the same hook as a finished one, so `onStop` must cope with
        // a start that got only part of the way.
        onStop();
    }
    return answer;
}

AcRx::AppRetCode AecAppDbx::startDatabaseSide() {
    return acrxRegisterService(serviceName()) ? AcRx::kRetOK : AcRx::kRetError;
}

void AecAppDbx::stopDatabaseSide() {
    acrxDeleteService(serviceName());
}

std::string AecAppDbx::serviceName() const {
    std::string company;
    int number = 0;
    getCompany(company, number);
    return company + '/' + std::to_string(number) + '/' + name();
}

AcRx::AppRetCode AecAppArx::startUserSide() {
    onLoadLanguage();
    onAddCommands();
    // Stops at the first command that fails; those entered before it stay until `stopUserSide`
    // removes the group.
    const bool areRegistered = std::ranges::all_of(
        commands_, [&](const auto& command) { return command->onRegister(name()) == Acad::eOk; });
    return areRegistered ? AcRx::kRetOK : AcRx::kRetError;
}

// Takes the group off the command stack before it destroys the command objects.
void AecAppArx::stopUserSide() {
    acedRegCmds()->removeGroup(name());
    commands_.clear();
    languageLibrary_.reset();
}

void AecAppArx::addCommand(std::unique_ptr<AecUiCmd> command) {
    commands_.push_back(std::move(command));
}

std::string AecAppArx::resourceStem() const {
    // "Sample12" gives "Sample". For a name of digits alone the search finds nothing, and adding 1
    // to `npos` wraps to 0, which gives an empty stem.
    return name().substr(0, name().find_last_not_of("0123456789") + 1);
}

void AecAppArx::loadLanguageLibrary(const std::string& path) {
    languageLibrary_.reset(win::loadLibrary(win::joinPath(win::moduleFolder(instance()), path)));
}
