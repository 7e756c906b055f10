/*
 * Edits, erases, restores, copies and adds entities for the commands. Changes to existing entities
 * go through `editThose`, which takes either living or erased ones, goes on past those that refuse
 * and reports their number at the end. What `eraseEach` has erased is kept with the drawing, where
 * `restoreErased` takes it out. Copying and adding work differently: there, one failure ends the
 * command.
 */
#include "platform/host/commands/entity_edits.h"

#include <utility>

#include "platform/host/barrier.h"
#include "platform/host/commands/placing.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/viewports.h"

namespace {

// Attached to a database, so each drawing has its own memory and OOPS in one does not touch what
// was erased in another.
struct LastErased : DatabaseAttachment {
    explicit LastErased(AcDbDatabase&) {}

    std::vector<AcDbObjectId> ids;
};

enum class Which { kLiving, kErased };

std::vector<AcDbObjectId> editThose(Which which, EntityIds ids, const char* call,
                                    const std::function<Acad::ErrorStatus(AcDbEntity&)>& edit) {
    const bool erased = which == Which::kErased;
    std::vector<AcDbObjectId> changed;
    std::size_t refusals = 0;
    Acad::ErrorStatus reason = Acad::eOk;
    for (const AcDbObjectId id : ids) {
        // An entity in the other state is skipped without being counted: an edit of one may have
        // erased another further down the list, and OOPS may find some restored already.
        if (id.isErased() != erased) {
            continue;
        }
        // An erased entity opens only when that is asked for, which is what the last argument
        // does.
        const AcDbObjectPointer<AcDbEntity> entity(id, AcDb::kForWrite, erased);
        const Acad::ErrorStatus status =
            entity ? statusBehindBarrier(Callee::of(*entity), call, [&] { return edit(*entity); })
                   : entity.openStatus();
        // A failure inside a module is no mere refusal: it ends the command at once, and the
        // remaining entities are not tried.
        if (status == Acad::eModuleFailed) {
            failCommand({});
        }
        if (status == Acad::eOk) {
            changed.push_back(id);
        } else {
            ++refusals;
            // Only the last reason is kept, so the message gives one for all refusals even if they
            // differ.
            reason = status;
        }
    }
    reportCount(refusals, std::string("could not be changed: ") + acadErrorStatusText(reason));
    return changed;
}

Acad::ErrorStatus erase(AcDbEntity& entity) {
    return entity.erase();
}

}  // namespace

std::vector<AcDbObjectId> editEach(EntityIds ids, const char* call,
                                   const std::function<Acad::ErrorStatus(AcDbEntity&)>& edit) {
    return editThose(Which::kLiving, ids, call, edit);
}

void transformEach(EntityIds ids, const AcGeMatrix3d& matrix) {
    editEach(ids, "transformBy", [&](AcDbEntity& entity) { return entity.transformBy(matrix); });
}

void eraseEach(EntityIds ids) {
    // Remembers only what was really erased. If nothing was, the earlier memory stays, so a
    // fruitless attempt does not cost a person their OOPS.
    if (std::vector<AcDbObjectId> erased = editEach(ids, "erase", erase); !erased.empty()) {
        currentDrawing().attachment<LastErased>().ids = std::move(erased);
    }
}

void eraseEachWithoutOops(EntityIds ids) {
    editEach(ids, "erase", erase);
}

void restoreErased() {
    // The memory is emptied as it is read, so a second call finds nothing to do.
    const std::vector<AcDbObjectId> ids =
        std::exchange(currentDrawing().attachment<LastErased>().ids, {});
    editThose(Which::kErased, ids, "erase", [](AcDbEntity& entity) { return entity.erase(false); });
}

std::vector<AcDbObjectId> restorableEntities() {
    return currentDrawing().attachment<LastErased>().ids;
}

std::vector<AcDbObjectId> copyEntities(EntityIds originals) {
    const std::vector<AcDbObjectId> ids = withoutProxies({originals.begin(), originals.end()});
    if (ids.empty()) {
        return {};
    }
    AcDbIdMapping mapping(AcDb::kDcCopy);
    // All go into one clone, so that references among them lead from copy to copy. Cloning one by
    // one would leave them pointing at the originals.
    require(currentDrawing().deepCloneObjects(ids, currentSpaceId(), mapping),
            "Cannot copy the objects");

    // What reactors have cloned besides is theirs to move.
    std::vector<AcDbObjectId> copies;
    for (const AcDbObjectId id : ids) {
        // An entity without a copy, or one mapped to itself, is left out; otherwise a caller that
        // moves the copies would move an original. The result can therefore be shorter than the
        // input.
        if (const AcDbObjectId copy = mapping.valueOf(id); !copy.isNull() && copy != id) {
            copies.push_back(copy);
        }
    }
    return copies;
}

AcDbObjectId addToBlock(AcDbObjectId block, std::unique_ptr<AcDbEntity> entity) {
    // Ownership leaves the `unique_ptr` here. The id is read only after the append, since an
    // entity gets one when it joins a database.
    const AcDbObjectPointer<AcDbEntity> added(entity.release());
    const AcDbObjectPointer<AcDbBlockTableRecord> owner(block, AcDb::kForWrite);
    require(owner ? owner->appendAcDbEntity(added.get()) : owner.openStatus(),
            "Cannot add the object");
    return added->objectId();
}

AcDbObjectId addToCurrentSpace(std::unique_ptr<AcDbEntity> entity) {
    // Overwrites the layer, colour, linetype and lineweight that the entity came with;
    // `addToBlock` alone keeps them.
    entity->setDatabaseDefaults(&currentDrawing());
    return addToBlock(currentSpaceId(), std::move(entity));
}

void reportCount(std::size_t count, const std::string& what) {
    if (count > 0) {
        printLine(std::to_string(count) + (count == 1 ? " object " : " objects ") + what + ".");
    }
}
