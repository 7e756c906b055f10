// A module that tells the transcript of its life, and refuses to be loaded after a beep.

#include "platform/windows/clock.h"
#include "platform/windows/modules.h"
#include "platform/windows/threads.h"
#include "platform/windows/ui/message_box.h"
#include "platform/windows/ui/resources.h"
#include "platform/windows/ui/user.h"
#include "platform/windows/ui/window.h"

namespace {

const win::Resource kLogo(win::ResourceType::Bitmap, 99, "40 30 a logo");

}  // namespace

extern "C" {
MODULE_SHARED int attaches = 0;
}

// Returning 0 on attach makes Windows give up the load, so one counted beep is enough to refuse
// it; by then the attempt has already been added to attaches and recorded.
MODULE_EXPORT int DllMain(HINSTANCE, unsigned reason, void*) {
    attaches += reason == DLL_PROCESS_ATTACH;
    win::record(reason == DLL_PROCESS_ATTACH ? "attach" : "detach");
    return win::beepCount() == 0;
}

MODULE_EXPORT int attachCount() {
    return attaches;
}

MODULE_EXPORT HWND leaveThreadAndWindowBehind() {
    // Nothing here waits for the thread, so its code may still be due to run when the caller
    // unloads the library. After 30 ms it records which case it finds.
    win::startThread(kLogo.module(), [] {
        win::sleep(30);
        win::record(win::moduleByName("WindowsTest.dll") ? "thread ends" : "module is gone");
    });
    win::registerWindowClass("LEFT", [](HWND, unsigned, WPARAM, LPARAM) { return LRESULT(); });
    return win::createWindow({.className = "LEFT"});
}
