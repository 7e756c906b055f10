/*
 * Waits for threads, then resets each facility in turn, and last points settings and temporary
 * files into the scratch folder if one is given.
 */
#include "platform/windows/reset.h"

#include "platform/windows/files.h"
#include "platform/windows/internal/state.h"
#include "platform/windows/paths.h"
#include "platform/windows/threads.h"

namespace win {

void reset(std::string_view nativeScratchFolder) {
    waitForThreads();
    internal::resetWindows();
    internal::resetMouse();
    internal::resetCom();
    internal::resetPaths();
    internal::resetFiles();
    internal::resetClock();
    internal::resetBeeps();
    internal::resetUser();
    setAnsiCodePage(kCodePageWestern);

    if (!nativeScratchFolder.empty()) {
        // Must follow `resetPaths`, so that the folder is named by the initial drive table.
        const std::string scratch = windowsPath(nativeScratchFolder);
        setSettingsFolder(joinPath(scratch, "settings"));
        setTemporaryFolder(joinPath(scratch, "temp"));
        createFolder(temporaryFolder());
    }
}

}  // namespace win
