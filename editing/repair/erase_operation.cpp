/*
 * Erases a list of entities and has the networks repaired after it, or brings back what it has
 * erased. Void provisions are recorded apart, so the repair does not get to see them.
 */
#include "editing/repair/erase_operation.h"

#include <algorithm>

#include "drawing/product_entity.h"
#include "editing/pick/copy_jig.h"
#include "editing/repair/erase_information.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"

ZIRNErase::ZIRNErase(AcDbObjectIdArray ids) : ids_(std::move(ids)) {
    setJig(std::make_unique<ZIRNCopyJig>());
}

bool ZIRNErase::eraseObjects() {
    ZIRNEraseInformation erased;
    // These get no repair, but come back with the others.
    ZIRNEraseInformation voidProvisions;

    const auto erase = [&](AcDbObjectId id) {
        const AcDbObjectPointer<AcDbEntity> entity(id, AcDb::kForWrite);
        if (!entity) {
            return false;
        }
        // Recorded before the erase, so that both undo calls know of what went before a later
        // entity failed.
        const bool isVoidProvision = entityKindOf(entity.get()) == EntityKind::kVoidProvision;
        (isVoidProvision ? voidProvisions : erased).recordObject(*entity);
        return entity->erase() == Acad::eOk;
    };
    if (std::ranges::all_of(ids_, erase) && erased.apply(false)) {
        return true;
    }
    erased.undoErase();
    voidProvisions.undoErase();
    return false;
}
