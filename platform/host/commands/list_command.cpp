/*
 * Has each selected entity that opens, on locked layers too, describe itself through its own
 * list(), and ends the command at the first call that fails behind the barrier.
 */
#include "platform/host/barrier.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/internal/built_in_command.h"

namespace {

void list() {
    for (const AcDbObjectId id : askSelection(LockedLayers::kInclude)) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        if (entity && !behindBarrier(Callee::of(*entity), "list", [&] { entity->list(); })) {
            failCommand({});
        }
    }
}

const BuiltInCommands kCommands{{"LIST", list}};

}  // namespace
