// Commands about the host itself: modules, variables, scripts and the exit.

#include "platform/host/commands/automatic_save.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/typed_values.h"
#include "platform/host/editor/script.h"
#include "platform/host/editor/system_variables.h"
#include "platform/windows/paths.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

std::string askModuleName() {
    const std::string name = askWord("Module: ");
    return win::extensionOf(name).empty() ? name + ".arx" : name;
}

void load() {
    if (!acrxDynamicLinker()->loadModule(askModuleName())) {
        failCommand({});
    }
}

void unload() {
    if (!acrxDynamicLinker()->unloadModule(askModuleName())) {
        failCommand({});
    }
}

void productKey() {
    const std::string key = askText("Product key <" + acrxProductKey() + ">: ");
    if (!key.empty()) {
        setProductKey(key);
    }
}

ResultChain readVariable(const std::string& name) {
    ResultChain value(acutNewRb(RTNONE));
    if (acedGetVar(name, *value) != RTNORM) {
        failCommand("There is no variable \"" + name + "\".");
    }
    return value;
}

std::string textOf(const resbuf& value) {
    const auto& point = value.resval.rpoint;
    switch (value.restype) {
        case RTSHORT:
            return typedText(value.resval.rint);
        case RTREAL:
            return typedText(value.resval.rreal);
        case RTPOINT:
            return typedText(point[0]) + "," + typedText(point[1]);
        case RT3DPOINT:
            return typedText(AcGePoint3d(point[0], point[1], point[2]));
        default:
            return value.resval.rstring;
    }
}

void printVariable(const std::string& name) {
    printLine(name + " = " + textOf(*readVariable(name)));
}

ResultChain askNewValue(const std::string& name, const resbuf& old) {
    const std::string prompt = "New value for " + name + " <" + textOf(old) + ">: ";
    if (old.restype == RTSHORT) {
        const int value = askInteger(prompt, old.resval.rint);
        return acutBuildList({{RTSHORT, std::clamp(value, INT16_MIN, INT16_MAX)}});
    }
    if (old.restype == RTREAL) {
        return acutBuildList({{RTREAL, askReal(prompt, old.resval.rreal)}});
    }
    const std::string text = askWord(prompt);
    return acutBuildList({{RTSTR, text.empty() ? textOf(old) : text}});
}

void setVariable() {
    const std::string name = win::toUpper(askWord("Variable [?]: "));
    if (name == "?") {
        for (const std::string& each : systemVariableNames()) {
            printVariable(each);
        }
    } else if (isVariableReadOnly(name)) {
        printVariable(name);
    } else if (const ResultChain value = askNewValue(name, *readVariable(name));
               acedSetVar(name, *value) != RTNORM) {
        failCommand(name + " cannot be " + textOf(*value) + ".");
    }
}

void snap() {
    const bool isOn = askKeyword("Snap [ON/OFF]: ", "ON OFF") == "ON";
    acedSetVar("SNAPMODE", *acutBuildList({{RTSHORT, isOn ? 1 : 0}}));
}

void script() {
    if (!runScriptFile(askFileName("Script: ", ".scr"))) {
        failCommand({});
    }
}

void printNames(const std::string& heading, const std::vector<std::string>& names) {
    constexpr std::size_t kLineLength = 100;
    std::string line = heading + ":";
    for (const std::string& name : names) {
        if (line.size() + 1 + name.size() > kLineLength) {
            printLine(std::exchange(line, " "));
        }
        line += " " + name;
    }
    printLine(line);
}

void listCommands() {
    printNames("achost", builtInCommandNames());
    std::map<std::string, std::vector<std::string>> groups;
    for (const AcEdCommand& command : acedRegCmds()->commands()) {
        groups[command.group].push_back(command.globalName);
    }
    if (curDoc()) {
        for (const auto& [name, function] : curDoc()->state().functions) {
            groups["Functions"].push_back(name.starts_with("C:") ? name.substr(2) : name);
        }
    }
    for (auto& [group, names] : groups) {
        std::ranges::sort(names);
        printNames(group, names);
    }
}

void quit() {
    confirmDroppingChanges(acDocManager()->documents());
    editorState().quitRequested = true;
}

const BuiltInCommands kCommands{
    {"LOAD", load, BuiltInCommand::kNeedsNoDrawing},
    {"UNLOAD", unload, BuiltInCommand::kNeedsNoDrawing},
    {"PRODUCTKEY", productKey, BuiltInCommand::kNeedsNoDrawing},
    {"SETVAR", setVariable, BuiltInCommand::kTransparent},
    {"SNAP", snap, BuiltInCommand::kTransparent},
    {"SCRIPT", script, BuiltInCommand::kNeedsNoDrawing},
    {"?", listCommands, BuiltInCommand::kNeedsNoDrawing | BuiltInCommand::kUnannounced},
    {"QUIT", quit, BuiltInCommand::kNeedsNoDrawing},
};

}  // namespace
