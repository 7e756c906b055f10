/*
 * Holds two tables, one of commands and one of Lisp functions, and the loops that make them known
 * to the host. Commands are registered with a function pointer that the host calls directly. Lisp
 * functions are registered with a number only; the host then calls the module, and
 * invokeLispFunction finds the function by that number.
 */
#include "shell/commands/commands.h"

#include "editing/hide/clip_rotate.h"
#include "editing/hide/explode_commands.h"
#include "editing/hide/hide.h"
#include "editing/properties/part_property.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/lisp_functions.h"
#include "shell/commands/drawing_commands.h"
#include "shell/commands/viewport_commands.h"

namespace {

// Used both for adding and for removing, as removeGroup finds the commands by this name alone.
constexpr std::string_view kCommandGroup = "Korvex";

struct Command {
    std::string_view globalName;
    std::string_view localName;
    AcRxFunctionPtr function;
    // Entries that give no flags are modal. The last two in the table are transparent, so they can
    // also run while another command is active.
    int flags = ACRX_CMD_MODAL;
};

/// Other modules run it to make the host load this one.
void loadOnDemandCommand() {}

// The lambdas capture nothing, which lets them convert to the plain function pointer the host
// takes; they serve to fix the argument of a shared command.
constexpr Command kCommands[] = {
    {"ZIRNVER", "QMVER", versionCommand},
    {"ZIRNSKIPOPENMSG", "SKIPOPENMSG", skipOpenMessageCommand},
    {"ZIRNDSB", "DWGSAVEDBY", savedByCommand},
    {"ZIRNHID", "MHIDE", hideCommand},
    {"ZIRNRHI", "RHIDE", unhideCommand},
    {"ZIRNDWGPREF", "ZIRNTAVDWGPREF", drawingPreferencesCommand},
    {"ZIRNVPO", "ZIRNTAVVPORTOPTIONS", viewportOptionsCommand},
    {"ZIRNEXP", "ZirnExplode", explodeCommand},
    {"ZIRNWRN", "WARNINGS", warningsCommand},
    {"ZIRNCHVM", "ZIRNCHANGEVIEWMODE", changeViewModeCommand},
    {"ZIRNFNV", "ZIRNFLOWNODEVIEW", flowNodeViewCommand},
    {"ZIRNEXPS", "ZirnExplodeScript", explodeScriptCommand},
    {"ZIRNDPRJ", "ZIRNDISCONNECTPROJECT", disconnectProjectCommand},
    {"ZIRNPPR", "PARTPROPERTY", [] { partPropertyCommand(/*preselected=*/false); }},
    {"ZIRNETAVPPR", "PARTPROPERTYOFTAVOBJECTS", [] { partPropertyCommand(/*preselected=*/false); }},
    {"ZIRNPPX", "PARTPROPERTYPRESELECTED", [] { partPropertyCommand(/*preselected=*/true); }},
    {"ZIRNPPX2", "PARTPROPERTYPRESELECTED2", [] { partPropertyCommand(/*preselected=*/true); }},
    {"ZIRNLOADH", "ZirnLoadH", loadOnDemandCommand, ACRX_CMD_TRANSPARENT},
    {"ZIRNUNZIPPROJECT", "ZirnRestorePrj", restoreProjectCommand, ACRX_CMD_TRANSPARENT},
};

struct LispFunction {
    std::string_view name;
    // Has to be unique in the table: invokeLispFunction runs every entry whose code matches.
    int code;
    void (*function)();
};

// The "C:" prefix is what lets a Lisp function be typed at the command line like a command.
constexpr LispFunction kLispFunctions[] = {
    {"C:ZIRNCLR", 123, clipViewCommand},
    {"C:ZIRNUCLR", 124, unclipViewCommand},
};

}  // namespace

void registerCommands() {
    for (const Command& command : kCommands) {
        acedRegCmds()->addCommand(kCommandGroup, command.globalName, command.localName,
                                  command.flags, command.function);
    }
}

void unregisterCommands() {
    acedRegCmds()->removeGroup(kCommandGroup);
    for (const LispFunction& function : kLispFunctions) {
        acedUndef(function.name);
    }
}

void defineLispFunctions() {
    for (const LispFunction& function : kLispFunctions) {
        acedDefun(function.name, function.code);
    }
}

void invokeLispFunction() {
    // The host tells which function it is calling only through this number: 123 leads to
    // clipViewCommand, and a number that is not in the table runs nothing.
    const int code = acedGetFunCode();
    for (const LispFunction& function : kLispFunctions) {
        if (function.code == code) {
            function.function();
        }
    }
}
