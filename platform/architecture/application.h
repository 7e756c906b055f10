#pragma once

// The frame of a module that builds on the framework. It makes one application object, and hands
// it the host's messages; the object calls the module's hooks.

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/windows/modules.h"

/// Registered while the framework runs.
inline constexpr std::string_view kAecSettingsService = "AecSettings";

/// Something that a module offers under a name.
class AcRxService : public AcRxObject {
public:
    ACRX_DECLARE_MEMBERS(AcRxService)

    const std::string& name() const { return name_; }

protected:
    explicit AcRxService(std::string name) : name_(std::move(name)) {}

private:
    std::string name_;
};

/// An application without commands or texts.
class AecAppDbx : public AcRxService {
public:
    ACRX_DECLARE_MEMBERS(AecAppDbx)

    /// For the module's `acrxEntryPoint`.
    AcRx::AppRetCode entryPoint(AcRx::AppMsgCode message, void* packet);

protected:
    AecAppDbx(std::string name, HINSTANCE instance)
        : AcRxService(std::move(name)), instance_(instance) {}

    HINSTANCE instance() const { return instance_; }

    /// An override calls this last: it refuses while a required module does not run, and else
    /// starts the application.
    virtual AcRx::AppRetCode onInitialise(void* packet);
    virtual void getCompany(std::string& name, int& number) const = 0;
    /// Appends the names of modules of the framework, without ".dbx".
    virtual void getRequiredModules(std::vector<std::string>& modules) const = 0;
    virtual AcRx::AppRetCode onStart() = 0;
    virtual void onStop() = 0;

    /// Enters the application among the host's services, as "company/number/name".
    AcRx::AppRetCode startDatabaseSide();
    void stopDatabaseSide();

private:
    std::string serviceName() const;

    HINSTANCE instance_;
};

/// A command of an application.
class AecUiCmd {
public:
    virtual ~AecUiCmd() = default;

    /// Enters it in that group of the host's command stack.
    virtual Acad::ErrorStatus onRegister(std::string_view group) = 0;
};

/// An application that also faces the user.
class AecAppArx : public AecAppDbx {
public:
    ACRX_DECLARE_MEMBERS(AecAppArx)

protected:
    using AecAppDbx::AecAppDbx;

    /// Calls `addCommand` for each of the application's.
    virtual void onAddCommands() = 0;
    virtual void onLoadLanguage() = 0;

    AcRx::AppRetCode startUserSide();
    void stopUserSide();

    void addCommand(std::unique_ptr<AecUiCmd> command);
    /// The application's name without its release number.
    std::string resourceStem() const;
    /// By a path from the module's folder. An application can do without.
    void loadLanguageLibrary(const std::string& path);

private:
    std::vector<std::unique_ptr<AecUiCmd>> commands_;
    win::HeldModule languageLibrary_;
};
