#include "platform/host/barrier.h"
#include "platform/host/commands/automatic_save.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/script.h"
#include "platform/host/host_context.h"
#include "platform/windows/faults.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "platform/windows/ui/keyboard.h"
#include "platform/windows/ui/menus.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <istream>
#include <string_view>

namespace {

enum ExitCode { kSucceeded = 0, kFailed = 1, kWrongUsage = 2 };

constexpr const char* kUsage =
    "usage: achost FILE.scr   plays a script; the first command that fails ends it\n"
    "       achost -i         asks for commands in the terminal\n";

constexpr const char* kGreeting =
    "LOAD Korvex17.arx loads Korvex, ? lists the commands, Ctrl-C cancels one, and QUIT leaves.";

/// A product is installed by laying its files beside the host, its menus among them.
void loadInstalledMenus() {
    for (const std::string& folder : win::searchPath()) {
        for (const std::string& file : win::listFiles(folder, ".mnu")) {
            if (const std::optional<std::string> refusal = win::loadMenuFile(file)) {
                printLine(*refusal);
            }
        }
    }
}

/// For what no barrier could catch, such as a fault in a `noexcept` function of a module.
[[noreturn]] void saveAndEnd() {
    std::set_terminate(std::abort);  // If the save ends here too.
    const std::string command = acedRunningCommand();
    printLine((command.empty() ? "A module" : command) + " ends the host: " +
              (std::current_exception() ? currentExceptionText() : "it gave no reason"));
    saveChangedDrawings();
    std::_Exit(kFailed);
}

}  // namespace

int main(int count, char* arguments[]) {
    const std::string_view argument = count == 2 ? arguments[1] : "";
    if (argument == "--help" || argument == "-h") {
        std::fputs(kUsage, stdout);
        return kSucceeded;
    }
    if (argument.empty() || (argument.starts_with('-') && argument != "-i")) {
        std::fputs(kUsage, stderr);
        return kWrongUsage;
    }

    // A write beyond the limit on file sizes is to fail that save, not to end the process.
    std::signal(SIGXFSZ, SIG_IGN);

    // A module's null pointer is to fail its command, and not to take unsaved drawings along.
    const win::FaultTranslator faults;
    std::set_terminate(saveAndEnd);

    const HostContext host;
    connectCommandLine(stdout);
    loadInstalledMenus();
    acDocManager()->newDocument();
    if (argument == "-i") {
        printLine(kGreeting);
        tellOfAutomaticSaves(*curDoc());
        win::Keyboard keyboard;
        std::istream typed(&keyboard);
        runTerminal(typed);
        return kSucceeded;
    }
    return runScriptFile(argument) ? kSucceeded : kFailed;
}
