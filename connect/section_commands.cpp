/*
 * Puts the section functions at the command line: a command collects the arguments, then call runs
 * the function and prints its name and answer. The questions are chained with &&, so the first one
 * that returns false ends the asking and the function is not called. The CommandScope is opened in
 * call, after the questions, and not while the user is still answering.
 */
#include "connect/section_commands.h"

#include "api/flat/section_exports.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/prompts.h"
#include "project/command_scope.h"
#include "sections/section_mark_creation.h"
#include "sections/section_update.h"

namespace {

// These are false after a cancel, and after an answer that has failed the command.

bool askName(std::string_view caption, ustr& name) {
    // Spaces are not allowed in the answer, so a name containing one cannot be typed here. Enter
    // gives an empty name and still counts as an answer, which askStyle relies on.
    std::string typed;
    const int answer = acedGetString(/*allowSpaces=*/false, formatText("\n%s: ", caption), typed);
    name = narrowToUstr(typed);
    return answer == RTNORM;
}

bool askColour(std::string_view caption, std::uint16_t& colour) {
    int number = AcDb::kColorWhite;
    const int answer = acedGetInt(formatText("\n%s <%d>: ", caption, number), number);
    // The range is tested before the cast, so the 16-bit colour never holds a cut-off number: 256
    // passes as the colour by layer, while 300 fails the command.
    if (number < 0 || number > AcDb::kColorByLayer) {
        acedFailCommand(formatText("A number from 0 to %d is needed.", AcDb::kColorByLayer));
        return false;
    }
    colour = static_cast<std::uint16_t>(number);
    // Enter comes back as RTNONE and leaves the default, white, in number.
    return answer == RTNORM || answer == RTNONE;
}

/// Nothing more is asked when the layer is left to the project.
bool askStyle(SectionStyle& style) {
    return askName("Layer <project>", style.layer) &&
           (style.layer.empty() ||
            (askName("Linetype", style.linetype) && askColour("Colour", style.colour)));
}

// Unlike askStyle, this has no short way out: an empty layer name is taken as it is and the next
// question follows.
bool askPartLayers(SectionPartLayers& layers) {
    return askName("Layer of plain parts", layers.plain) &&
           askName("Layer of electrical parts", layers.electrical) &&
           askName("Layer of Korvex parts", layers.design) &&
           askColour("Colour of plain parts", layers.colour);
}

// Writes the id only on success. None or several selected objects fail the command, so callers
// just stop on false.
bool askOneEntity(AcDbObjectId& id) {
    const std::vector<AcDbObjectId> selection = askSelection(LockedLayers::kInclude);
    if (selection.size() != 1) {
        acedFailCommand("Select one object.");
        return false;
    }
    id = selection.front();
    return true;
}

// The answer is converted to int, so a function that returns bool prints as 1 or 0. Without a
// valid scope the function does not run and nothing is printed.
template <class Function>
void call(std::string_view name, const Function& function) {
    if (const CommandScope command({}); command) {
        const int answer = function();
        printLine(formatText("%s %d", name, answer));
    }
}

}  // namespace

void addSectionMarkCommand() {
    SectionStyle style;
    if (!askStyle(style)) {
        return;
    }
    // An empty layer selects a different function, one that takes no style at all; its outcome is
    // reduced to 1 for kDone and 0 for anything else.
    if (style.layer.empty()) {
        AcDbObjectId mark;
        call("makeNewSectionMark",
             [&] { return makeNewSectionMark(mark) == SectionOutcome::kDone; });
        return;
    }
    call("makeNewSectionMarkU", [&] {
        return makeNewSectionMarkU(style.layer.c_str(), style.linetype.c_str(), style.colour);
    });
}

void addSectionCommand() {
    SectionStyle style;
    SectionPartLayers parts;
    if (!askStyle(style)) {
        return;
    }
    // With an empty layer the remaining questions are skipped and the same function is called with
    // the style and part layers as they were constructed.
    if (style.layer.empty() ||
        (askColour("Colour of the label", style.labelColour) && askPartLayers(parts))) {
        call("makeNewSectionU", [&] {
            return makeNewSectionU(style.layer.c_str(), style.linetype.c_str(), style.colour,
                                   style.labelColour, parts.plain.c_str(), parts.electrical.c_str(),
                                   parts.design.c_str(), parts.colour);
        });
    }
}

void updateSectionCommand() {
    // Enter leaves this word in place, so it takes the same branch as a typed Select.
    std::string way = "Select";
    acedInitGet(0, "Select Pick Layers");
    if (const int answer = acedGetKword("\nUpdate [Select/Pick/Layers] <Select>: ", way);
        answer != RTNORM && answer != RTNONE) {
        return;
    }
    AcDbObjectId section;
    SectionPartLayers parts;
    if (way == "Pick") {
        call("ZIRNSectionUpdateEx::update", [] { return ZIRNSectionUpdateEx().update(); });
    } else if (way == "Select" && askOneEntity(section)) {
        call("updateSection", [&] { return updateSection(section); });
    } else if (way == "Layers" && askOneEntity(section) && askPartLayers(parts)) {
        call("updateOldSectionU", [&] {
            return updateOldSectionU(section, parts.plain.c_str(), parts.electrical.c_str(),
                                     parts.design.c_str(), parts.colour);
        });
    }
}

void editSectionMarkCommand() {
    if (AcDbObjectId mark; askOneEntity(mark)) {
        call("editSectionMark", [&] { return editSectionMark(mark); });
    }
}

// One selection serves both tests, and each runs in a CommandScope of its own and prints its own
// line.
void isSectionCommand() {
    if (AcDbObjectId id; askOneEntity(id)) {
        call("isZirnSection", [&] { return isZirnSection(id); });
        call("isZirnSectionMark", [&] { return isZirnSectionMark(id); });
    }
}
