/*
 * Lets the user pick objects, or moves a given one to another height, with the work of each export
 * behind the barrier of runFlat. Both level exports share pickLevels and differ only in the getter
 * they hand it. An exception ends as false, or for selectQMObjects without any answer.
 */
#include "api/flat/picking_exports.h"

#include "api/flat_call.h"
#include "drawing/text/messages.h"
#include "editing/pick/select.h"
#include "editing/pick/surf_pos.h"
#include "editing/stretch_operation.h"
#include "pathway/classification.h"
#include "platform/host/database/entity.h"
#include "platform/host/editor/selection.h"

namespace {

bool pickLevels(std::optional<Levels> (ZIRNSurfPos::*getter)() const, double* centre, double* top,
                double* bottom) {
    // Null pointers are refused before the user is asked to pick.
    return centre && top && bottom && api::runFlat(false, [&] {
               ZIRNSurfPos query;
               if (!query.run()) {
                   return false;
               }
               const Levels levels = *(query.*getter)();
               *centre = levels.centre;
               *top = levels.top;
               *bottom = levels.bottom;
               return true;
           });
}

}  // namespace

bool getCenterTopBottomWorld(double* centre, double* top, double* bottom) {
    return pickLevels(&ZIRNSurfPos::getWorldLevels, centre, top, bottom);
}

bool getCenterTopBottomFloor(double* centre, double* top, double* bottom) {
    return pickLevels(&ZIRNSurfPos::getFloorLevels, centre, top, bottom);
}

bool changeObjZ(AcDbEntity* entity, double difference) {
    return api::runFlat(false, [&] {
        // The class test comes first, so no other entity reaches the stretch.
        return isPathwayObject(entity) && ZirncStretch(false, difference).start(entity->objectId());
    });
}

void selectQMObjects() {
    api::runFlat([] {
        ZIRNSelect selection(SelectMask::kParts);
        selection.runSelection();
        AcDbObjectIdArray ids;
        // An empty selection leaves the present pickfirst set alone; only a set that is refused is
        // reported.
        if (selection.getResult(ids) && !ids.empty() && acedSSSetFirst(ids) != RTNORM) {
            printText("\nDidn't succeed in setting pickfirst selection set!\n");
        }
    });
}
