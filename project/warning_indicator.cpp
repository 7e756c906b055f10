/*
 * Blinks a toolbar button of the host and leaves it showing whether there are new warnings. A
 * refresh claims the running flag, finds the button through the host's automation object and hands
 * both button and answer to a worker, which clears the flag at its end. Refreshes that come while
 * the flag is set are dropped, so no two workers change the pictures at once.
 */
#include "project/warning_indicator.h"

#include <atomic>

#include "drawing/user/module_instance.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/util/file_names.h"
#include "platform/windows/clock.h"
#include "platform/windows/modules.h"
#include "platform/windows/threads.h"

namespace {

constexpr int kBlinks = 6;
constexpr unsigned kBlinkMilliseconds = 150;
/// The button's pictures lie beside it.
constexpr char kProjectLibrary[] = "ZIRNEPJ.DLL";

/// A worker runs, or is being started.
std::atomic<bool> indicatorRunning = false;

BSTR makeBitmapPath(const ustr& folder, std::u16string_view fileName) {
    return BSTR(folder).append(fileName);
}

void showWarningState(win::ToolbarItem& button, const ustr& folder, bool hasNewWarnings) {
    const auto show = [&](bool error) {
        button.SetBitmaps(makeBitmapPath(folder, error ? u"ErrorSmall.bmp" : u"NoErrorSmall.bmp"),
                          makeBitmapPath(folder, error ? u"ErrorLarge.bmp" : u"NoErrorLarge.bmp"));
    };
    // Six rounds of two pictures at 150 ms each take 1.8 seconds. Without new warnings the loop is
    // skipped and the plain picture is set at once.
    for (int blink = 0; hasNewWarnings && blink < kBlinks; ++blink) {
        show(true);
        win::sleep(kBlinkMilliseconds);
        show(false);
        win::sleep(kBlinkMilliseconds);
    }
    show(hasNewWarnings);
}

/// Touches nothing of the drawings, which may be closed meanwhile.
void warningIndicatorThread(win::ToolbarItem& button, bool hasNewWarnings) {
    const HMODULE library = win::moduleByName(kProjectLibrary);
    if (const std::optional<ustr> folder = library ? GetModuleDirectory(library) : std::nullopt) {
        showWarningState(button, *folder, hasNewWarnings);
    }
    // Reached without a folder too: a flag left set would turn away every later refresh.
    indicatorRunning = false;
}

}  // namespace

ComPtr<win::ToolbarItem> findToolbarButton(std::u16string_view tag) {
    CLSID classId;
    ComPtr<IUnknown> running;
    // Attaches to a host that is already running and registered; it does not start one.
    if (CLSIDFromProgID(win::kHostApplicationProgId, classId) != S_OK ||
        GetActiveObject(classId, running) != S_OK) {
        return {};
    }
    const ComPtr<win::HostApplication> application = running.query<win::HostApplication>();
    if (!application) {
        return {};
    }
    for (const win::MenuGroup& group : application->menuGroups) {
        for (const win::Toolbar& toolbar : group.toolbars) {
            for (const ComPtr<win::ToolbarItem>& item : toolbar.items) {
                if (toolbar.visible && item->TagString() == tag) {
                    return item;
                }
            }
        }
    }
    return {};
}

void refreshWarningIndicator() {
    // Test and claim are one step, so two callers cannot both start a worker.
    if (indicatorRunning.exchange(true)) {
        return;
    }
    const ComPtr<win::ToolbarItem> button = findToolbarButton(kWarningButtonTag);
    // Asked here, since a script's next command may empty the list before the worker has started.
    const auto work = [button, hasNewWarnings = warn_hasNewWarnings()] {
        warningIndicatorThread(*button.get(), hasNewWarnings);
    };
    // No worker will run in either case, so the claim is given back here.
    if (!button || !win::startThread(getModuleInstance(), work)) {
        indicatorRunning = false;
    }
}

void waitForWarningIndicator() {
    win::waitForThreads(getModuleInstance());
}
