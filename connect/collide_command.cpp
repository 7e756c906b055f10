/*
 * Asks for a layer and, when one was typed, a colour, then hands both to doCollisionCheckU() and
 * prints its answer as 1 or 0; without a layer the colour stays ByLayer.
 */
#include "connect/collide_command.h"

#include <cstdint>
#include <string>

#include "api/flat/collision_exports.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/color.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/prompts.h"
#include "project/command_scope.h"

namespace {

bool askColour(int& colour) {
    acedInitGet(RSG_NONEG);
    const int answer = acedGetInt(formatText("\nColour <%d>: ", colour), colour);
    // acedInitGet() has ruled out negative numbers, so just the upper bound is tested. With
    // kColorByLayer at 256, 256 passes and 257 fails the command; the later cast to 16 bits
    // therefore loses nothing.
    if (colour > AcDb::kColorByLayer) {
        acedFailCommand(formatText("A number from 0 to %d is needed.", AcDb::kColorByLayer));
        return false;
    }
    return answer == RTNORM || answer == RTNONE;
}

}  // namespace

void collideCommand() {
    const CommandScope command({});
    std::string layer;
    int colour = AcDb::kColorByLayer;
    if (!command || acedGetString(false, "\nMarker layer <none>: ", layer) != RTNORM ||
        (!layer.empty() && !askColour(colour))) {
        return;
    }
    const bool hasRun =
        doCollisionCheckU(narrowToUstr(layer).c_str(), static_cast<std::int16_t>(colour));
    printLine(formatText("doCollisionCheckU %d", hasRun ? 1 : 0));
}
