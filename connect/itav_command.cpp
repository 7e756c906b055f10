/*
 * Calls an export of the main module by its name, with arguments asked for at the command line,
 * and prints what it answers. The table pairs each name with an instance of call() or
 * callWithCode(), whose template argument is the declared type of the export. From that type
 * askAndCall() builds one argument object per parameter, and these ask, pass and report in turn.
 * The result travels back as an Outcome, which print() shows and itavCommand() can keep under a
 * name for a script.
 */
#include "connect/itav_command.h"

#include <algorithm>
#include <optional>
#include <tuple>
#include <type_traits>

#include "annotations/section/section_boundaries.h"
#include "api/error_codes.h"
#include "api/exports.h"
#include "api/flat/collision_exports.h"
#include "api/flat/entity_exports.h"
#include "api/flat/index_exports.h"
#include "api/flat/picking_exports.h"
#include "api/flat/project_exports.h"
#include "api/flat/section_exports.h"
#include "api/last_error.h"
#include "connect/export_arguments.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/prompts.h"
#include "platform/windows/module_names.h"
#include "platform/windows/modules.h"

namespace {

// For an export without a result, succeeded keeps its initial true. So whenever it is false,
// result holds a value, and print() relies on this when it looks up the error message.
struct Outcome {
    std::optional<int> result;  ///< Nothing for an export that answers nothing.
    bool succeeded = true;
    Answers answers;
};

/// `Hint` says what the types of an export leave open: the record that its array holds, or that
/// its short number is a field code.
template <class Type, class Hint>
struct ArgumentFor : Argument<Type> {};
// The hint becomes the record type of the array, which fixes the size of its elements and how they
// turn into text. Without a hint it would be void, of which no record can be made, so each export
// with an array must name its record in the table.
template <class Record>
struct ArgumentFor<gwarraytype*, Record> : ArrayOutput<Record> {};
template <class Record>
struct ArgumentFor<const gwarraytype*, Record> : ArrayInput<Record> {};
// With this hint, every parameter of type PropertyCode in that export is asked for as two letters.
// Without it the same type is asked for as a plain number.
template <>
struct ArgumentFor<PropertyCode, FieldCodeInput> : FieldCodeInput {};

template <class Function, class... Values>
Outcome invoke(Function* function, Values&&... values) {
    using Result = std::invoke_result_t<Function, Values...>;
    Outcome outcome;
    if constexpr (std::is_void_v<Result>) {
        function(values...);
    } else {
        outcome.result = function(values...);
        // A bool export succeeds with true, any other with 0. So a bool result of 1 is a success,
        // while an integer result of 1 is a failure.
        outcome.succeeded = outcome.result == (std::is_same_v<Result, bool> ? 1 : 0);
    }
    return outcome;
}

/// Nothing when an input is not given.
template <class Hint, class Result, class... Types>
std::optional<Outcome> askAndCall(Result (*function)(Types...)) {
    // The argument objects own the buffers, strings, records and open entities whose addresses go
    // to the export. They live until this function returns, so the pointers hold during the call
    // and the outputs can still be read after it. The answers are copied out as strings and do not
    // depend on them.
    std::tuple<ArgumentFor<Types, Hint>...> arguments;
    return std::apply(
        [function](auto&... argument) -> std::optional<Outcome> {
            // The fold asks from left to right, in the order of the export's parameters, and stops
            // at the first input that is cancelled or refused. Outputs answer true without a
            // prompt, so a script gives the inputs alone.
            if (!(argument.ask() && ...)) {
                return std::nullopt;
            }
            // The order in which the pass() calls run is not fixed by the language, so each may
            // touch its own argument only. The reports below do run in parameter order, which
            // gives the answers their order.
            Outcome outcome = invoke(function, argument.pass()...);
            (argument.report(outcome.answers), ...);
            return outcome;
        },
        arguments);
}

template <class Function, class Hint = void>
std::optional<Outcome> call(void* address) {
    // The cast cannot check anything: the declaration from which Function is taken must match the
    // export in parameters, result and calling convention.
    return askAndCall<Hint>(reinterpret_cast<Function*>(address));
}

/// For the exports whose last output is their result once more.
template <class Function>
std::optional<Outcome> callWithCode(void* address) {
    std::optional<Outcome> outcome = call<Function>(address);
    if (outcome) {
        // The code is already in result and would otherwise be printed twice. This needs a last
        // parameter that is an output with exactly one answer, as an array output adds two.
        outcome->answers.pop_back();
    }
    return outcome;
}

// Gives all instances of call() and callWithCode() one signature, so that exports of different
// types fit in one table.
struct Export {
    std::string_view name;
    std::optional<Outcome> (*call)(void* address);
};

// The name serves both to find the entry and to find the address in the module, so it must be
// spelled as it is exported. A new entry needs callWithCode() if its last output repeats the
// result, and a hint if it has an array or a field code.
constexpr Export kExports[] = {
    {"ITAVGetVersion", call<decltype(ITAVGetVersion)>},
    {"ITAVGetLastError", call<decltype(ITAVGetLastError)>},
    {"ITAVCreatePart", callWithCode<decltype(ITAVCreatePart)>},
    {"ITAVCreateConnectionStub", callWithCode<decltype(ITAVCreateConnectionStub)>},
    {"ITAVSelectPart", callWithCode<decltype(ITAVSelectPart)>},
    {"ITAVErasePart", callWithCode<decltype(ITAVErasePart)>},
    {"ITAVMovePart", callWithCode<decltype(ITAVMovePart)>},
    {"ITAVManageProductData", callWithCode<decltype(ITAVManageProductData)>},
    {"ITAVGetPartAtt", callWithCode<decltype(ITAVGetPartAtt)>},
    {"ITAVSetPartAtt", callWithCode<decltype(ITAVSetPartAtt)>},
    {"ITAVGetPartAttDouble", callWithCode<decltype(ITAVGetPartAttDouble)>},
    {"ITAVSetPartAttDouble", callWithCode<decltype(ITAVSetPartAttDouble)>},
    {"ITAVGetPartAttPoint", callWithCode<decltype(ITAVGetPartAttPoint)>},
    {"ITAVSetPartAttPoint", callWithCode<decltype(ITAVSetPartAttPoint)>},
    {"ITAVSetBinVariableSize", callWithCode<decltype(ITAVSetBinVariableSize)>},
    {"ITAVSetBinVariableData", callWithCode<decltype(ITAVSetBinVariableData)>},
    {"ITAVFreeBinVariable", callWithCode<decltype(ITAVFreeBinVariable)>},

    {"tavGetEntityType", call<decltype(tavGetEntityType)>},
    {"tavGetEntityTypeById", call<decltype(tavGetEntityTypeById)>},
    {"tavGetDimValueU", call<decltype(tavGetDimValueU), FieldCodeInput>},
    {"tavGetDimValueA", call<decltype(tavGetDimValueA), FieldCodeInput>},
    {"tavDimlineDefaultRefPoint", call<decltype(tavDimlineDefaultRefPoint)>},
    {"tavEraseDimLine", call<decltype(tavEraseDimLine)>},
    {"tavDisconnectDimLine", call<decltype(tavDisconnectDimLine)>},
    {"tavPartProperties", call<decltype(tavPartProperties)>},
    {"tavVoidDimensions", call<decltype(tavVoidDimensions)>},
    {"showKTProperties", call<decltype(showKTProperties)>},
    {"doCollisionCheckU", call<decltype(doCollisionCheckU)>},
    {"doCollisionCheckA", call<decltype(doCollisionCheckA)>},
    {"getCenterTopBottomWorld", call<decltype(getCenterTopBottomWorld)>},
    {"getCenterTopBottomFloor", call<decltype(getCenterTopBottomFloor)>},
    {"changeObjZ", call<decltype(changeObjZ)>},
    {"selectQMObjects", call<decltype(selectQMObjects)>},

    {"makeNewSectionMarkU", call<decltype(makeNewSectionMarkU)>},
    {"makeNewSectionMarkA", call<decltype(makeNewSectionMarkA)>},
    {"makeNewSectionU", call<decltype(makeNewSectionU)>},
    {"makeNewSectionA", call<decltype(makeNewSectionA)>},
    {"updateSection", call<decltype(updateSection)>},
    {"updateOldSectionU", call<decltype(updateOldSectionU)>},
    {"updateOldSectionA", call<decltype(updateOldSectionA)>},
    {"isZirnSection", call<decltype(isZirnSection)>},
    {"isZirnSectionMark", call<decltype(isZirnSectionMark)>},
    {"editSectionMark", call<decltype(editSectionMark)>},
    {"setSectionBoundaryDrawState", call<decltype(setSectionBoundaryDrawState)>},

    {"prj_getAppIcon", call<decltype(prj_getAppIcon)>},
    {"prj_startExternalCommand", call<decltype(prj_startExternalCommand)>},
    {"prj_endExternalCommand", call<decltype(prj_endExternalCommand)>},
    {"prj_getSystemsInfo", call<decltype(prj_getSystemsInfo), SystemInfoC>},
    {"prj_getSystemGroupsInfo", call<decltype(prj_getSystemGroupsInfo), SystemGroupInfoC>},
    {"prj_getPrjFilePath", call<decltype(prj_getPrjFilePath)>},
    {"prj_getModelDrawingList", call<decltype(prj_getModelDrawingList), DrawingPathC>},
    {"prj_isActiveDrawingConnectedToProject",
     call<decltype(prj_isActiveDrawingConnectedToProject)>},
    {"prj_objGetSystemID", call<decltype(prj_objGetSystemID)>},

    {"ri_getComponentTypes", call<decltype(ri_getComponentTypes), RI_ComponentTypeC>},
    {"ri_getTextDefinitions", call<decltype(ri_getTextDefinitions), RI_TextDefinitionC>},
    {"ri_setTextDefinitions", call<decltype(ri_setTextDefinitions), RI_TextDefinitionC>},
    {"ri_getTextGroupDefinitions",
     call<decltype(ri_getTextGroupDefinitions), RI_TextGroupDefinitionC>},
    {"ri_setTextGroupDefinitions",
     call<decltype(ri_setTextGroupDefinitions), RI_TextGroupDefinitionC>},
    {"ri_selectObject", call<decltype(ri_selectObject)>},
    {"ri_objHasRI", call<decltype(ri_objHasRI)>},
    {"ri_objGetRI", call<decltype(ri_objGetRI)>},
    {"ri_objSetRI", call<decltype(ri_objSetRI)>},
    {"ri_objClearRI", call<decltype(ri_objClearRI)>},
    {"ri_objGetComponentType", call<decltype(ri_objGetComponentType)>},
    {"ri_objAddPPL", call<decltype(ri_objAddPPL)>},
    {"ri_getInstalledIndexesInActiveDrawing",
     call<decltype(ri_getInstalledIndexesInActiveDrawing), RI_InstalledIndexC>},
    {"ri_getInstalledIndexesInDrawing",
     call<decltype(ri_getInstalledIndexesInDrawing), RI_InstalledIndexC>},

    {"dwg_clearGarbage", call<decltype(dwg_clearGarbage)>},
    {"dwg_getLatestRIOptions", call<decltype(dwg_getLatestRIOptions)>},
    {"dwg_setLatestRIOptions", call<decltype(dwg_setLatestRIOptions)>},
};

void* findInMainModule(const std::string& name) {
    // The address is looked up at run time in the module that is already loaded; nothing is loaded
    // here. Null stands both for a missing module and for a name that it does not export.
    const HMODULE mainModule = win::moduleByName(win::namesOf(win::KnownModule::Main).front());
    return mainModule ? win::procAddress(mainModule, name.c_str()) : nullptr;
}

void refuseExport(const std::string& name) {
    std::string message = "Unknown export \"" + name + "\". There are:";
    for (const Export& known : kExports) {
        message += ' ' + std::string(known.name);
    }
    acedFailCommand(message + '.');
}

/// With blanks between those that are not empty.
std::string lineOf(Answers pieces) {
    // The list is taken by value, so the caller's answers stay whole. For example
    // "tavEraseDimLine", "0" and "" give "tavEraseDimLine 0", without a blank at the end. Line
    // breaks inside an answer become blanks too, so that one call gives one line.
    std::erase(pieces, "");
    std::string line = joinWith(' ', pieces);
    std::ranges::replace(line, '\n', ' ');
    return line;
}

void print(const std::string& name, const Outcome& outcome) {
    printLine(
        lineOf({name, outcome.result ? textOf(*outcome.result) : "", lineOf(outcome.answers)}));
    // From the table of errors: asking for the last error would clear it.
    if (name.starts_with("ITAV") && !outcome.succeeded) {
        printLine(apiErrorMessage(*outcome.result));
    }
    // What goes wrong in the placement is left in the last error alone.
    if (name == "ITAVCreatePart" && outcome.succeeded && lastErrorCode() != ApiError::kNone) {
        printLine("Made, but not connected.");
    }
}

}  // namespace

void itavCommand() {
    std::string word;
    if (acedGetString(false, "\nExport, or name=export to keep its answer: ", word) != RTNORM) {
        return;
    }
    // For "kept=ITAVGetVersion" the sign is at index 4: the name of the export starts at 5, and
    // the first four characters are the name for the answer. Without a sign the whole word is the
    // export.
    const std::size_t equals = word.find('=');
    const bool keeps = equals != std::string::npos;
    const std::string name = keeps ? word.substr(equals + 1) : word;

    const Export* known = std::ranges::find(kExports, name, &Export::name);
    // The table is asked first, since without an entry the types of the arguments are unknown. A
    // name that is missing from the table or from the module is refused before any argument is
    // asked for.
    void* address = known == std::end(kExports) ? nullptr : findInMainModule(name);
    if (!address) {
        return refuseExport(name);
    }
    const std::optional<Outcome> outcome = known->call(address);
    // An input was cancelled or refused, so the export was not called and there is nothing to
    // print.
    if (!outcome) {
        return;
    }
    print(name, *outcome);
    if (!keeps) {
        return;
    }
    // What is kept are the answers alone, without the export's name and result that stand before
    // them in the printed line.
    const std::string keptName = word.substr(0, equals);
    if (!outcome->succeeded) {
        // The answer of an earlier call would pass for that of this one.
        acedForgetText(keptName);
    } else if (!acedKeepText(keptName, lineOf(outcome->answers))) {
        acedFailCommand("An answer is kept under a name of letters, digits and \"_\".");
    }
}
