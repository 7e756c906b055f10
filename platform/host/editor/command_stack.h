#pragma once

#include "platform/host/classes/rx_object.h"
#include "platform/host/error_status.h"

#include <string>
#include <string_view>
#include <vector>

using AcRxFunctionPtr = void (*)();

constexpr int ACRX_CMD_MODAL = 0;
/// May be typed with "'" before it at the prompt of another command.
constexpr int ACRX_CMD_TRANSPARENT = 1;

struct AcEdCommand {
    std::string group;
    std::string globalName;  ///< In capitals, as reactors get it.
    std::string localName;   ///< In capitals.
    int flags = ACRX_CMD_MODAL;
    AcRxFunctionPtr function = nullptr;
};

/// The commands of the modules. "ACAD_REGISTERED_COMMANDS" in the system registry. Names compare
/// without case.
class AcEdCommandStack : public AcRxObject {
public:
    /// Refused when the group has a command of one of these names.
    Acad::ErrorStatus addCommand(std::string_view group, std::string_view globalName,
                                 std::string_view localName, int flags, AcRxFunctionPtr function);
    Acad::ErrorStatus removeCmd(std::string_view group, std::string_view globalName);
    Acad::ErrorStatus removeGroup(std::string_view group);

    /// By either name; of several, the one added last. Valid until the stack changes.
    const AcEdCommand* lookup(std::string_view name) const;
    const std::vector<AcEdCommand>& commands() const { return commands_; }

private:
    std::vector<AcEdCommand> commands_;
};

AcEdCommandStack* acedRegCmds();

/// Prints the reason and makes the running command end as failed when it returns, which also ends
/// a script.
void acedFailCommand(std::string_view reason);

/// The global name of the innermost running command; empty outside commands.
std::string acedRunningCommand();
