/*
 * Brings a block into the current space, either as one reference or as copies of its entities.
 * Both ways begin with the block at its own origin and leave the placing to transformBy, so the
 * matrix from askPlacement suits either. Copies are made by one deep clone and transformed one by
 * one afterwards; those that refuse are erased and counted. Proxies are taken out beforehand if
 * their copies would have to move or might repeat one in the drawing.
 */
#include "platform/host/commands/placing.h"

#include <algorithm>
#include <cmath>

#include "platform/host/barrier.h"
#include "platform/host/commands/entity_edits.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/write_block.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/proxy.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/viewports.h"

namespace {

double askScale(std::string_view prompt, double preset) {
    const double scale = askReal(prompt, preset);
    // A scale of 0 would flatten the block and give a matrix without an inverse. Negative scales
    // are allowed and mirror it.
    if (scale == 0) {
        failCommand("The scale must not be 0.");
    }
    return scale;
}

/// A copy that stayed where its original is would be in the wrong place, so it goes again. Its
/// layer may be locked: it came with the copy.
bool transformOrErase(AcDbObjectId copy, const AcGeMatrix3d& matrix) {
    const AcDbObjectPointer<AcDbEntity> entity(copy, AcDb::kForWrite, false, true);
    // A copy that does not open as an entity also gives true: there is nothing to transform, so it
    // is not counted as refused.
    if (!entity || statusBehindBarrier(Callee::of(*entity), "transformBy",
                                       [&] { return entity->transformBy(matrix); }) == Acad::eOk) {
        return true;
    }
    entity->erase();
    return false;
}

// Erased ones do not count, so a proxy that was deleted from the drawing does not keep its like
// from being inserted.
bool isProxy(AcDbObjectId id) {
    return id.objectClass() == AcDbProxyEntity::desc() && !id.isErased();
}

}  // namespace

AcGeMatrix3d askPlacement() {
    const AcGePoint3d point = askPoint("Insertion point: ");
    const double x = askScale("X scale <1>: ", 1);
    const double y = askScale("Y scale <as X>: ", x);
    const double angle = askAngle("Rotation <0>: ", 0);

    // Works from right to left: scale, turn, move. With the point (10,0), both scales 2 and 90
    // degrees, (1,0) becomes (2,0), then (0,2), then (10,2). Z takes the X scale without its sign,
    // so that mirroring in X does not also turn heights upside down.
    return AcGeMatrix3d::translation(point.asVector()) *
           AcGeMatrix3d::rotation(angle, AcGeVector3d::kZAxis) *
           AcGeMatrix3d::scaling(AcGeScale3d(x, y, std::abs(x)));
}

void placeReference(AcDbObjectId block, const AcGeMatrix3d& placement) {
    auto reference = std::make_unique<AcDbBlockReference>(AcGePoint3d::kOrigin, block);
    // Done before the reference joins the drawing, so a refused placement leaves nothing behind
    // there.
    require(reference->transformBy(placement), "Cannot place the block");
    addToCurrentSpace(std::move(reference));
}

void placeContentOf(AcDbObjectId block, const AcGeMatrix3d& matrix) {
    AcDbObjectIdArray entities = entitiesOfBlock(block);
    // The copy of one that stands here already would be its twin, with the same identity.
    if (std::ranges::any_of(entities, isProxy) &&
        (matrix != AcGeMatrix3d::kIdentity ||
         std::ranges::any_of(currentDrawing().objects().ids(), isProxy))) {
        entities = withoutProxies(std::move(entities));
    }
    AcDbIdMapping mapping(AcDb::kDcInsert);
    require(block.database()->deepCloneObjects(entities, currentSpaceId(), mapping),
            "Cannot insert");

    int refused = 0;
    for (const AcDbObjectId copy : mapping.primaryClones()) {
        // transformOrErase gives false for a refusal, which the negation counts as 1.
        refused += !transformOrErase(copy, matrix);
    }
    if (refused > 0) {
        printLine("Left out, since they cannot be placed like that: " + std::to_string(refused) +
                  ".");
    }
}

// The class is read from the id, without opening the object. Erased proxies are dropped and
// counted too, unlike in isProxy.
std::vector<AcDbObjectId> withoutProxies(std::vector<AcDbObjectId> ids) {
    const std::size_t proxies = std::erase_if(
        ids, [](AcDbObjectId id) { return id.objectClass() == AcDbProxyEntity::desc(); });
    if (proxies > 0) {
        printLine("Proxies left out: " + std::to_string(proxies) + ".");
    }
    return ids;
}
