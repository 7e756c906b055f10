// ZIRNCONNECT asks for the project file, the floor, its origin and its X direction.

#include "connect/add_dim_line.h"
#include "connect/add_marks.h"
#include "connect/connect_drawing.h"
#include "connect/itav_command.h"
#include "drawing/coordinates/user_coordinates.h"
#include "platform/host/database/database.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/prompts.h"
#include "project/floor_origin.h"

namespace {

constexpr char kCommandGroup[] = "ZirnConnect";

/// Enter takes the default.
bool isAnswered(int answer) {
    return answer == RTNORM || answer == RTNONE;
}

void connectCommand() {
    if (!acrxFindClass(ZIRNFloorOrigo::desc()->name())) {
        acedFailCommand("Load Korvex first.");
        return;
    }
    std::string projectFile;
    int floorId = 1;
    AcGePoint3d position;
    AcGePoint3d direction(1, 0, 0);
    if (acedGetLongString("\nProject file: ", projectFile) != RTNORM || projectFile.empty() ||
        !isAnswered(acedGetInt("\nFloor <1>: ", floorId)) ||
        !isAnswered(acedGetPoint(nullptr, "\nFloor origin <0,0,0>: ", position)) ||
        !isAnswered(acedGetPoint(nullptr, "\nX direction <1,0,0>: ", direction))) {
        return;
    }
    AcGeVector3d xDirection = direction.asVector();
    ucsToWcs(position);
    ucsToWcsVector(xDirection);
    if (!xDirection.isZeroLength()) {
        xDirection = xDirection.normal();
    }
    const ConnectResult result =
        connectDrawing(acdbWorkingDatabase(), projectFile, floorId, position, xDirection);
    if (result == ConnectResult::kConnected) {
        printLine(describe(result));
    } else {
        acedFailCommand(describe(result));
    }
}

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        acrxUnlockApplication(packet);
        acrxRegisterAppMDIAware(packet);
        acedRegCmds()->addCommand(kCommandGroup, "ZIRNCONNECT", "ZIRNCONNECT", ACRX_CMD_MODAL,
                                  connectCommand);
        acedRegCmds()->addCommand(kCommandGroup, "ZIRNADDDIM", "ZIRNADDDIM", ACRX_CMD_MODAL,
                                  addDimLineCommand);
        acedRegCmds()->addCommand(kCommandGroup, "ZIRNADDARROW", "ZIRNADDARROW", ACRX_CMD_MODAL,
                                  addFlowArrowCommand);
        acedRegCmds()->addCommand(kCommandGroup, "ZIRNADDVOID", "ZIRNADDVOID", ACRX_CMD_MODAL,
                                  addVoidProvisionCommand);
        acedRegCmds()->addCommand(kCommandGroup, "ITAV", "ITAV", ACRX_CMD_MODAL, itavCommand);
    } else if (message == AcRx::kUnloadAppMsg) {
        acedRegCmds()->removeGroup(kCommandGroup);
    }
    return AcRx::kRetOK;
}
