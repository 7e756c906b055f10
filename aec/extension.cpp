// The architecture extension as an application of the framework.

#include <memory>
#include <string>
#include <vector>

#include "platform/architecture/application.h"
#include "platform/host/editor/services.h"

namespace {

// Registers the extension as a host application and runs its start and stop. DllMain creates the
// single application object on attach, and acrxEntryPoint passes the host's messages on to it. The
// framework base takes them from there, with the overrides here filling in names, modules,
// commands and texts.
constexpr char kCompany[] = "Saldera";
constexpr int kCompanyNumber = 12;
constexpr char kRelease[] = "172";

/// ZIRNLOADAEC. Its work is done once the host has loaded the module to find it.
class QmAECPlgCmd : public AecUiCmd {
public:
    Acad::ErrorStatus onRegister(std::string_view group) override {
        return acedRegCmds()->addCommand(group, "ZIRNLOADAEC", "ZIRNLOADAEC", ACRX_CMD_TRANSPARENT,
                                         [] {});
    }
};

class QmAECPlgApp : public AecAppArx {
public:
    ACRX_DECLARE_MEMBERS(QmAECPlgApp)

    explicit QmAECPlgApp(HINSTANCE instance)
        : AecAppArx(std::string("QmAECExtApp") + kRelease, instance) {}

private:
    AcRx::AppRetCode onInitialise(void* packet) override {
        // The class is made known to the host's runtime here; deleteAcRxClass in onStop is the
        // counterpart, without which the entry would outlive the module's code.
        rxInit();
        acrxRegisterAppMDIAware(packet);
        return AecAppArx::onInitialise(packet);
    }

    void getCompany(std::string& name, int& number) const override {
        name = kCompany;
        number = kCompanyNumber;
    }

    void getRequiredModules(std::vector<std::string>& modules) const override {
        modules.insert(modules.end(), {"AecBase50", "AecUiBase50"});
    }

    AcRx::AppRetCode onStart() override {
        const AcRx::AppRetCode answer = startDatabaseSide();
        // The user side is tried only after the database side has started; otherwise the failing
        // answer goes back unchanged.
        return answer == AcRx::kRetOK ? startUserSide() : answer;
    }

    void onStop() override {
        stopDatabaseSide();
        stopUserSide();
        deleteAcRxClass(desc());
    }

    void onAddCommands() override { addCommand(std::make_unique<QmAECPlgCmd>()); }

    /// There are English texts only.
    void onLoadLanguage() override {
        if (acrxServiceIsRegistered(kAecSettingsService)) {
            // The release follows the stem, so the file name ends in 172Enu.dll.
            loadLanguageLibrary("Language\\English\\" + resourceStem() + kRelease + "Enu.dll");
        }
    }
};

ACRX_NO_CONS_DEFINE_MEMBERS(QmAECPlgApp, AecAppArx);

/// From attach to detach. While the main module holds the extension, that may span several starts.
std::unique_ptr<QmAECPlgApp> application;

}  // namespace

MODULE_EXPORT int DllMain(HINSTANCE instance, unsigned reason, void* /*reserved*/) {
    if (reason == DLL_PROCESS_ATTACH) {
        // Has to exist before the first host message, since acrxEntryPoint relies on it.
        application = std::make_unique<QmAECPlgApp>(instance);
    } else if (reason == DLL_PROCESS_DETACH) {
        application.reset();
    }
    // Zero on attach would make the system give up loading the module.
    return 1;
}

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    return application->entryPoint(message, packet);
}

MODULE_EXPORT int acrxGetApiVersion() {
    return kHostApiVersion;
}
