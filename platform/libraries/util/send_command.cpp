#include "platform/libraries/util/send_command.h"

#include "platform/host/editor/command_line.h"
#include "platform/host/editor/script.h"

bool zirnproSendCommand(HWND window, std::string_view lines) {
    return window && window == adsw_acadMainWnd() && runScriptText(lines).succeeded;
}
