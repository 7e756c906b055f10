#include "platform/host/barrier.h"
#include "platform/host/commands/entity_edits.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/internal/pieces.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/viewports.h"

namespace {

/// Entities that keep asking to be exploded again are not followed further than this.
constexpr int kDeepestExplosion = 16;

void addAll(AcDbEntitySet pieces) {
    for (auto& piece : pieces) {
        addToBlock(currentSpaceId(), std::move(piece));
    }
}

/// Appends what stands for the entity in the end; false when it will not be exploded.
bool collectPieces(const AcDbEntity& entity, AcDbEntitySet& result, int depth = 0) {
    AcDbEntitySet pieces;
    const Acad::ErrorStatus status =
        statusBehindBarrier(Callee::of(entity), "explode", [&] { return entity.explode(pieces); });
    if (status == Acad::eModuleFailed) {
        failCommand({});
    }
    if (status != Acad::eOk && status != Acad::eExplodeAgain) {
        return false;
    }
    const bool again = status == Acad::eExplodeAgain && depth < kDeepestExplosion;
    for (auto& piece : pieces) {
        if (piece && !(again && collectPieces(*piece, result, depth + 1))) {
            result.push_back(std::move(piece));
        }
    }
    return true;
}

bool explodeByItself(AcDbObjectId id) {
    AcDbEntitySet pieces;
    if (const AcDbObjectPointer<AcDbEntity> entity{id};
        !entity || !collectPieces(*entity, pieces)) {
        return false;
    }
    addAll(std::move(pieces));
    return true;
}

/// Carries a fresh clone from the block's coordinates to its place. It is not opened for that:
/// reactors take whatever EXPLODE opens for write as exploded.
void place(AcDbEntity& clone, const AcGeMatrix3d& matrix) {
    ObjectTable& objects = clone.database()->objects();
    AcDbEntitySet substitutes;
    {
        const HostAccess access(clone);
        if (statusBehindBarrier(Callee::of(clone), "transformBy",
                                [&] { return clone.transformBy(matrix); }) == Acad::eOk) {
            objects.announceChanged(clone);
            return;
        }
        // As a circle becomes an ellipse.
        require(appendTransformed(clone, matrix, substitutes), "Cannot place the block's content");
    }
    objects.setErased(clone, true);
    addAll(std::move(substitutes));
}

bool canBeTakenApart(const AcDbBlockReference& reference) {
    const AcDbObjectPointer<AcDbBlockTableRecord> block(reference.blockTableRecord());
    if (!block || block->isFromExternalReference() || AcDbMInsertBlock::cast(&reference)) {
        return false;
    }
    AcDbEntitySet trial;
    return reference.blockTransform().isUniScaledOrtho() || reference.explode(trial) == Acad::eOk;
}

/// By a deep clone, so that modules hear of the new objects and their references are translated.
bool explodeReference(AcDbObjectId id) {
    AcDbObjectPointer<AcDbBlockReference> reference(id);
    if (!reference || !canBeTakenApart(*reference)) {
        return false;
    }
    const AcGeMatrix3d matrix = reference->blockTransform();
    const AcDbObjectIdArray content = reference->contentIds();
    reference.close();

    AcDbIdMapping mapping(AcDb::kDcExplode);
    require(currentDrawing().deepCloneObjects(content, currentSpaceId(), mapping),
            "Cannot explode the block");
    for (const AcDbObjectId original : content) {
        AcDbEntity* clone = AcDbEntity::cast(ObjectTable::peek(mapping.valueOf(original)));
        if (clone && !clone->isErased()) {
            place(*clone, matrix);
        }
    }
    return true;
}

void explode() {
    const auto selection = askSelection();
    std::vector<AcDbObjectId> exploded;
    try {
        for (const AcDbObjectId id : selection) {
            const bool isReference = id.objectClass()->isDerivedFrom(AcDbBlockReference::desc());
            if (isReference ? explodeReference(id) : explodeByItself(id)) {
                exploded.push_back(id);
            }
        }
    } catch (const CommandFailure&) {
        eraseEachWithoutOops(exploded);  // Their pieces are in the drawing already.
        throw;
    }
    eraseEachWithoutOops(exploded);
    reportCount(selection.size() - exploded.size(), "could not be exploded");
}

const BuiltInCommands kCommands{{"EXPLODE", explode}};

}  // namespace
