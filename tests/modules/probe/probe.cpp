// A careless module. It prints every message, fails to start on an unknown host, and takes back
// nothing of what it has registered.

#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/host/editor/lisp_functions.h"
#include "platform/host/editor/services.h"
#include "platform/windows/paths.h"
#include "platform/windows/ui/controls.h"
#include "platform/windows/ui/dialog.h"
#include "platform/windows/ui/keyboard.h"

#include <chrono>
#include <thread>

namespace {

constexpr int kSizeDialogId = 100;
constexpr int kSizeEdit = 111;

const win::Resource kSizeDialog(win::ResourceType::Dialog, kSizeDialogId, R"(
    dialog "Size" 120 40
    edit   111 "200"    8  4 40 12
    button 1   "OK"     8 20 50 14 default
    button 2   "Cancel" 62 20 50 14
)");

LRESULT sizeProcedure(HWND dialog, unsigned message, WPARAM wParam, LPARAM) {
    // Zero for messages other than WM_COMMAND, so these fall through and return false, which
    // leaves them to the dialog manager.
    const int button = message == WM_COMMAND ? win::lowWord(wParam) : 0;
    if (button == IDOK) {
        // Read before EndDialog, while the edit control still exists.
        printLine("size " + win::windowText(win::dialogItem(dialog, kSizeEdit)));
    }
    // EndDialog runs only for OK or Cancel, and the button passed to it becomes the result that
    // askSize prints: 1 for OK, 2 for Cancel.
    return (button == IDOK || button == IDCANCEL) && EndDialog(dialog, button);
}

void askSize() {
    const auto result =
        DialogBoxParamW(kSizeDialog.module(), kSizeDialogId, adsw_acadMainWnd(), sizeProcedure);
    printLine("dialog ended with " + std::to_string(result));
}

void workUntilInterrupted() {
    printLine("working");
    // Polls about once a millisecond and has no other way out than an interrupt.
    while (!win::takeInterrupt()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

// Overrides nothing; it merely gives the host a reactor that lives in this module's memory.
class Listener : public AcEditorReactor {
} listener;

AcRx::AppRetCode start(void* packet) {
    acedEditor()->addReactor(&listener);
    acedRegCmds()->addCommand("Probe", "PROBESIZE", "Size", ACRX_CMD_MODAL, askSize);
    // Asks for the module to be unloaded while its own command is still running.
    acedRegCmds()->addCommand("Probe", "PROBEUNLOAD", "Leave", ACRX_CMD_MODAL,
                              [] { acedArxUnload("Probe.arx"); });
    acedRegCmds()->addCommand("Probe", "PROBEWORK", "Work", ACRX_CMD_MODAL, workUntilInterrupted);
    acrxRegisterService("Probe");
    // Under other keys the module stays locked, and the host refuses to unload it.
    if (acrxProductKey().find("R17") != std::string::npos) {
        acrxUnlockApplication(packet);
    }
    // Decided last, so a start that fails has already added the reactor, the commands and the
    // service.
    return acrxProductKey() == "unknown" ? AcRx::kRetError : AcRx::kRetOK;
}

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    std::string line = "probe " + std::to_string(message);
    if (message == AcRx::kLoadDwgMsg) {
        line += " " + win::fileNameOf(curDoc()->fileName());
        // Evaluating C:PROBED later arrives as kInvkSubrMsg, and the line then ends in "code 123".
        acedDefun("C:PROBED", 123);
    } else if (message == AcRx::kInvkSubrMsg) {
        line += " code " + std::to_string(acedGetFunCode());
    }
    // Printed before start runs, so the init line precedes whatever start causes.
    printLine(line);
    return message == AcRx::kInitAppMsg ? start(packet) : AcRx::kRetOK;
}
