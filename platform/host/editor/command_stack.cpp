/*
 * Keeps the registered commands in the order of their adding and finds them by group and name.
 * Names pass through bareCommandName before they are stored or looked up, so they can be compared
 * exactly, while groups keep their spelling and are compared without case. The running commands
 * are a separate list in the editor state, with the innermost at its end.
 */
#include "platform/host/editor/command_stack.h"

#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/windows/code_pages.h"

#include <algorithm>

namespace {

bool isNamed(const AcEdCommand& command, std::string_view upperCaseName) {
    return command.globalName == upperCaseName || command.localName == upperCaseName;
}

bool isInGroup(const AcEdCommand& command, std::string_view group) {
    return win::equalsIgnoringCase(command.group, group);
}

}  // namespace

Acad::ErrorStatus AcEdCommandStack::addCommand(std::string_view group, std::string_view globalName,
                                               std::string_view localName, int flags,
                                               AcRxFunctionPtr function) {
    AcEdCommand added{std::string(group), bareCommandName(globalName), bareCommandName(localName),
                      flags, function};
    // Tested on the bare names, so a name of which nothing remains is refused too.
    if (group.empty() || added.globalName.empty() || added.localName.empty() || !function) {
        return Acad::eInvalidInput;
    }
    // Both new names are held against both names of a command: beside LINE/LINIE, a new
    // LINIE/STRICH is refused in the same group but accepted in another.
    const auto clashes = [&](const AcEdCommand& command) {
        return isInGroup(command, group) &&
               (isNamed(command, added.globalName) || isNamed(command, added.localName));
    };
    if (std::any_of(commands_.begin(), commands_.end(), clashes)) {
        return Acad::eDuplicateRecordName;
    }
    commands_.push_back(std::move(added));
    return Acad::eOk;
}

Acad::ErrorStatus AcEdCommandStack::removeCmd(std::string_view group, std::string_view globalName) {
    const std::string name = bareCommandName(globalName);
    const auto removed = std::erase_if(commands_, [&](const AcEdCommand& command) {
        // A local name alone does not remove a command.
        return isInGroup(command, group) && command.globalName == name;
    });
    return removed > 0 ? Acad::eOk : Acad::eKeyNotFound;
}

Acad::ErrorStatus AcEdCommandStack::removeGroup(std::string_view group) {
    const auto removed = std::erase_if(
        commands_, [&](const AcEdCommand& command) { return isInGroup(command, group); });
    return removed > 0 ? Acad::eOk : Acad::eKeyNotFound;
}

const AcEdCommand* AcEdCommandStack::lookup(std::string_view name) const {
    const std::string bare = bareCommandName(name);
    // Searched from the back, so a later group's command hides an earlier one of the same name
    // until it is removed.
    const auto found =
        std::find_if(commands_.rbegin(), commands_.rend(),
                     [&](const AcEdCommand& command) { return isNamed(command, bare); });
    return found == commands_.rend() ? nullptr : &*found;
}

AcEdCommandStack* acedRegCmds() {
    return &editorState().commands;
}

void acedFailCommand(std::string_view reason) {
    if (!reason.empty()) {
        printLine(reason);
    }
    // Outside commands there is nothing to mark, and the reason is only printed.
    if (!editorState().running.empty()) {
        editorState().running.back().outcome = CommandOutcome::kFailed;
    }
}

std::string acedRunningCommand() {
    return editorState().running.empty() ? std::string() : editorState().running.back().name;
}
