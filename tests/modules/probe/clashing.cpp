// A module whose second class has the name of one in HostTest.arx.

#include "platform/host/database/object.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"

namespace {

class Harmless : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(Harmless)
};

// The anonymous namespace keeps this C++ type apart from the other TstNode; what collides is the
// runtime name given to the host.
class TstNode : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(TstNode)
};

ACRX_DXF_DEFINE_MEMBERS(Harmless, AcDbObject, "HARMLESS", "Clashing");
ACRX_DXF_DEFINE_MEMBERS(TstNode, AcDbObject, "TSTNODE", "Clashing");

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void*) {
    if (message == AcRx::kInitAppMsg) {
        // Registered ahead of the classes, so the command and Harmless are already in place when
        // TstNode meets the clash.
        acedRegCmds()->addCommand("Clashing", "CLASH", "CLASH", ACRX_CMD_MODAL, [] {});
        Harmless::rxInit();
        TstNode::rxInit();
    }
    return AcRx::kRetOK;
}
