#include "platform/host/editor/internal/command_runner.h"

#include "platform/host/barrier.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/command_bracket.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/module_messages.h"
#include "platform/windows/code_pages.h"

#include <algorithm>
#include <functional>

namespace {

constexpr std::string_view kNamePrefixes = "_.'";

/// A command of the host, a command of a module or a function of a module.
struct Runnable {
    std::string name;
    std::function<void()> run;
    int flags = 0;  ///< Those of `BuiltInCommand`.
    Callee callee = Callee::named("achost");
};

std::string_view prefixOf(std::string_view typedName) {
    return typedName.substr(0, typedName.find_first_not_of(kNamePrefixes));
}

bool hasPrefix(std::string_view typedName, char prefix) {
    return prefixOf(typedName).find(prefix) != std::string_view::npos;
}

std::optional<Runnable> findFunction(const std::string& name) {
    if (!curDoc()) {
        return std::nullopt;
    }
    const bool isCall = name.starts_with('(') && name.ends_with(')');
    const auto& functions = curDoc()->state().functions;
    const auto found = functions.find(isCall ? name.substr(1, name.size() - 2) : "C:" + name);
    if (found == functions.end()) {
        return std::nullopt;
    }
    return Runnable{found->first, [function = found->second] { ModuleMessages::invoke(function); },
                    BuiltInCommand::kUnannounced};
}

/// A module's command hides the host's of the same name, unless a "." asks for that.
std::optional<Runnable> findRunnable(std::string_view typedName) {
    const std::string name = bareCommandName(typedName);
    const BuiltInCommand* builtIn = findBuiltInCommand(name);
    const AcEdCommand* command = acedRegCmds()->lookup(name);
    if (builtIn && (!command || hasPrefix(typedName, '.'))) {
        return Runnable{name, builtIn->run, builtIn->flags};
    }
    if (command) {
        return Runnable{command->globalName, command->function,
                        command->flags & ACRX_CMD_TRANSPARENT ? BuiltInCommand::kTransparent : 0,
                        Callee::at(reinterpret_cast<const void*>(command->function))};
    }
    return findFunction(name);
}

bool isRunning(const Runnable& command) {
    return std::ranges::count(editorState().running, command.name, &RunningCommand::name) > 0;
}

void runBody(const Runnable& command) {
    try {
        command.run();
    } catch (const CommandCancelled&) {
        noteCancel();
    } catch (const CommandFailure& failure) {
        acedFailCommand(failure.reason);
    } catch (...) {
        reportCurrentException(command.callee, command.name);
        acedFailCommand({});
    }
}

/// False when a reactor threw.
bool announce(const Runnable& command, const char* call,
              void (AcEditorReactor::*notification)(std::string_view)) {
    return (command.flags & BuiltInCommand::kUnannounced) ||
           acedEditor()->notify(
               call, [&](AcEditorReactor& reactor) { (reactor.*notification)(command.name); });
}

bool announceEnd(const Runnable& command, CommandOutcome outcome) {
    if (outcome == CommandOutcome::kEnded) {
        return announce(command, "commandEnded", &AcEditorReactor::commandEnded);
    }
    if (outcome == CommandOutcome::kCancelled) {
        return announce(command, "commandCancelled", &AcEditorReactor::commandCancelled);
    }
    return announce(command, "commandFailed", &AcEditorReactor::commandFailed);
}

CommandOutcome run(const Runnable& command) {
    const bool needsDrawing = !(command.flags & BuiltInCommand::kNeedsNoDrawing);
    if (needsDrawing && !curDoc()) {
        printLine(command.name + " needs an open drawing.");
        return CommandOutcome::kFailed;
    }
    const CommandBracket bracket(command.name, needsDrawing ? curDoc() : nullptr);
    announce(command, "commandWillStart", &AcEditorReactor::commandWillStart);
    runBody(command);
    bracket.releaseLeftovers();
    const CommandOutcome outcome = editorState().running.back().outcome;
    announceEnd(command, outcome);
    // The host does not undo it unasked: that needs memory too, and may be what has run out.
    if (bracket.hasThrown() && bracket.hasChangedDrawing()) {
        printLine(command.name + " stopped halfway. U takes back what it has done.");
    }
    bracket.resolveReferences();
    return outcome;
}

}  // namespace

std::string bareCommandName(std::string_view typedName) {
    return win::toUpper(typedName.substr(prefixOf(typedName).size()));
}

CommandOutcome runCommand(std::string_view typedName) {
    std::optional<Runnable> command = findRunnable(typedName);
    if (!command && ModuleMessages::loadForCommand(bareCommandName(typedName))) {
        command = findRunnable(typedName);
    }
    if (!command) {
        printLine("Unknown command \"" + bareCommandName(typedName) + "\".");
        return CommandOutcome::kUnknown;
    }
    return run(*command);
}

CommandOutcome runTransparentCommand(std::string_view typedName) {
    const std::optional<Runnable> command = findRunnable(typedName);
    if (command && (!(command->flags & BuiltInCommand::kTransparent) || isRunning(*command))) {
        printLine(command->name + " cannot run inside another command.");
        return CommandOutcome::kUnknown;
    }
    return runCommand(typedName);
}

void noteCancel() {
    std::vector<RunningCommand>& running = editorState().running;
    if (!running.empty() && running.back().outcome == CommandOutcome::kEnded) {
        running.back().outcome = CommandOutcome::kCancelled;
    }
}
