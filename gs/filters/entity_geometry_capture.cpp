/*
 * Sends one object down one of two ways: blocks are walked recursively with the matrices
 * multiplied on the way, other entities are drawn through the chain and the breaker into
 * `holder_`. That is emptied before each capture and appended to the caller's model afterwards.
 */
#include "gs/filters/entity_geometry_capture.h"

#include <algorithm>

#include "gs/cut/volume_breaker.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/block_reference.h"

EntityGeometryCapture::EntityGeometryCapture(VolumeBreaker& breaker) : chain_(breaker) {
    breaker.setModelHolder(&holder_);
}

bool EntityGeometryCapture::capture(AcDbObjectId id, gm_model& result, const AcGeMatrix3d& matrix) {
    holder_.reset();
    Path path;
    if (!captureObject(id, matrix, path)) {
        return false;
    }
    gm_append(result, *holder_.heldPointer()->heldPointer());
    return !gm_records(result).empty();
}

bool EntityGeometryCapture::captureObject(AcDbObjectId id, const AcGeMatrix3d& matrix, Path& path) {
    const AcDbObjectPointer<AcDbObject> object(id);
    if (!object) {
        return false;
    }
    // Asked first, because a block reference is an entity too.
    if (const auto* reference = AcDbBlockReference::cast(object.get())) {
        captureBlock(reference->blockTableRecord(), matrix * reference->blockTransform(), path);
    } else if (auto* entity = AcDbEntity::cast(object.get())) {
        chain_.setModelMatrix(matrix);
        // Only what does not finish its world drawing is drawn for a view, from above.
        if (!chain_.worldDraw(*entity, id.database())) {
            chain_.viewportDraw(*entity, id.database(), AcGeVector3d::kZAxis);
        }
    } else {
        captureBlock(id, matrix, path);
    }
    return true;
}

void EntityGeometryCapture::captureBlock(AcDbObjectId blockId, const AcGeMatrix3d& matrix,
                                         Path& path) {
    const AcDbObjectPointer<AcDbBlockTableRecord> block(blockId);
    // A block inside itself ends here; two references side by side are both walked, as the path is
    // popped in between.
    if (!block || block->isFromExternalReference() ||
        std::find(path.begin(), path.end(), blockId) != path.end()) {
        return;
    }
    // One budget serves the outermost block and all that is nested in it.
    if (path.empty()) {
        budget_ = {};
    }
    path.push_back(blockId);
    for (const AcDbObjectId id : block->newIterator()) {
        if (!budget_.take()) {
            break;
        }
        captureObject(id, matrix, path);
    }
    path.pop_back();
}
