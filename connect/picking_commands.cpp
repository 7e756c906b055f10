/*
 * Asks for objects and values at the command line, passes them to the functions that measure,
 * select or move, and prints one line with the result. The level and selection commands run
 * directly, while raising holds a CommandScope from the selection until its result is printed. A
 * selection is reduced to a single id here, and a null id stands for none as well as for several.
 */
#include "connect/picking_commands.h"

#include <string>

#include "api/flat/picking_exports.h"
#include "editing/stretch_operation.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/prompts.h"
#include "platform/host/editor/selection.h"
#include "platform/libraries/util/strings.h"
#include "project/command_scope.h"

namespace {

bool askAndRaise(AcDbObjectId id) {
    double difference = 0;
    // A bare Enter is refused, which leaves a number, the keyword or a cancel, and a cancel moves
    // nothing.
    acedInitGet(RSG_NONULL, "Ask");
    const int answer = acedGetReal("\nDifference or [Ask]: ", difference);
    if (answer == RTKWORD) {
        return ZirncStretch(true, 0).start(id);
    }
    return answer == RTNORM && changeObjZ(AcDbObjectPointer<AcDbEntity>(id).get(), difference);
}

}  // namespace

AcDbObjectId askOneObject() {
    AcDbObjectIdArray ids;
    acedSSGet({"\nSelect one object: "}, ids);
    return ids.length() == 1 ? ids.first() : AcDbObjectId();
}

void levelsCommand() {
    // Enter at the prompt keeps this default, so a cancel alone ends the command early.
    std::string system = "World";
    if (acedInitGet(0, "World Floor");
        acedGetKword("\nLevels in [World/Floor] <World>: ", system) == RTCAN) {
        return;
    }
    const auto measure = system == "World" ? getCenterTopBottomWorld : getCenterTopBottomFloor;
    double centre = 0;
    double top = 0;
    double bottom = 0;
    if (measure(&centre, &top, &bottom)) {
        printLine(formatText("centre %.9g top %.9g bottom %.9g", centre, top, bottom));
    } else {
        printLine("No levels.");
    }
}

void selectCommand() {
    // The earlier selection goes first, because the ids read back with _I are whatever is selected
    // once selectQMObjects has ended.
    acedSSSetFirst({});
    selectQMObjects();
    AcDbObjectIdArray ids;
    acedSSGet("_I", {}, nullptr, ids);
    std::string handles;
    for (const AcDbObjectId id : ids) {
        handles += (handles.empty() ? "" : " ") + id.handle().ascii();
    }
    printLine(ids.empty() ? "No parts." : handles);
}

void raiseCommand() {
    if (const CommandScope command({}); command) {
        const AcDbObjectId id = askOneObject();
        // The null test comes first, so a failed selection leads to no question about the
        // difference.
        printLine(!id.isNull() && askAndRaise(id) ? "Moved." : "Not moved.");
    }
}
