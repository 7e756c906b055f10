// The stand-in of the design module. Its commands ask, call the product and print; each family of
// them has a file of its own.

#include <algorithm>
#include <string_view>

#include "connect/add_dim_line.h"
#include "connect/add_marks.h"
#include "connect/collide_command.h"
#include "connect/connect_drawing.h"
#include "connect/create_dialogs.h"
#include "connect/itav_command.h"
#include "connect/picking_commands.h"
#include "connect/radiator_command.h"
#include "connect/section_commands.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"
#include "project/floor_origin.h"

namespace {

constexpr char kCommandGroup[] = "ZirnConnect";

struct Command {
    std::string_view name;
    AcRxFunctionPtr function;
};

// clang-format off
constexpr Command kCommands[] = {
    {"ITAV", itavCommand},
    {"ZIRNADDARROW", addFlowArrowCommand},
    {"ZIRNADDDIM", addDimLineCommand},
    {"ZIRNADDMARK", addSectionMarkCommand},
    {"ZIRNADDSECTION", addSectionCommand},
    {"ZIRNADDVOID", addVoidProvisionCommand},
    {"ZIRNCOLLIDE", collideCommand},
    {"ZIRNCONNECT", connectCommand},
    {"ZIRNEDITMARK", editSectionMarkCommand},
    {"ZIRNISSECTION", isSectionCommand},
    {"ZIRNLEVELS", levelsCommand},
    {"ZIRNMANIFOLDDLG", manifoldDialogCommand},
    {"ZIRNRADSIZE", radiatorSizeCommand},
    {"ZIRNRAISE", raiseCommand},
    {"ZIRNSELECT", selectCommand},
    {"ZIRNUPDSECTION", updateSectionCommand},
    {"ZIRNVOIDDLG", voidDialogCommand},
};
// clang-format on

/// Stands before each of them. Linking brings the main module's code, but does not start it.
void runCommand() {
    if (!acrxFindClass(ZIRNFloorOrigo::desc()->name())) {
        acedFailCommand("Load Korvex first.");
        return;
    }
    std::ranges::find(kCommands, acedRunningCommand(), &Command::name)->function();
}

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        acrxUnlockApplication(packet);
        acrxRegisterAppMDIAware(packet);
        for (const Command& command : kCommands) {
            acedRegCmds()->addCommand(kCommandGroup, command.name, command.name, ACRX_CMD_MODAL,
                                      runCommand);
        }
    } else if (message == AcRx::kUnloadAppMsg) {
        acedRegCmds()->removeGroup(kCommandGroup);
    }
    return AcRx::kRetOK;
}
