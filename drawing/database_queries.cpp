#include "drawing/database_queries.h"

#include "drawing/drawing_paths.h"
#include "drawing/product_entity.h"
#include "drawing/styles/layers.h"
#include "drawing/text/text_conversion.h"
#include "drawing/walkers.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/curve.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/viewports.h"

namespace {

constexpr int kMostOpensLeft = 100;

/// Null without a drawing.
AcDbObjectPointer<AcDbBlockTableRecord> workingModelSpace() {
    const AcDbDatabase* working = acdbWorkingDatabase();
    return AcDbObjectPointer<AcDbBlockTableRecord>(working ? working->modelSpaceId()
                                                           : AcDbObjectId());
}

}  // namespace

AcDbHandle handleOf(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    return entity ? entity->handle() : AcDbHandle(kNoEntityHandle);
}

AcGePoint3d entityBasePoint(const AcDbEntity& entity) {
    if (const auto* reference = AcDbBlockReference::cast(&entity)) {
        return reference->position();
    }
    if (const auto* curve = AcDbCurve::cast(&entity)) {
        return curve->startPoint();
    }
    AcGePoint3dArray grips;
    AcDbIntArray snapModes;
    AcDbIntArray geometryIds;
    const bool hasGrips =
        entity.getGripPoints(grips, snapModes, geometryIds) == Acad::eOk && !grips.isEmpty();
    return hasGrips ? grips[0] : AcGePoint3d();
}

ustr getDrawingFileName(const AcDbDatabase* database) {
    if (!database) {
        return {};
    }
    const AcApDocument* document = acDocManager()->document(database);
    return narrowToUstr(document ? document->fileName() : database->getFilename());
}

ustr getDrawingOriginalFileName(const AcDbDatabase* database) {
    const bool isSideDrawing =
        database && database != acdbWorkingDatabase() && !acDocManager()->document(database);
    return isSideDrawing && !database->originalFileName().empty()
               ? narrowToUstr(database->originalFileName())
               : getDrawingFileName(database);
}

ustr getObjectDrawingFileName(const AcDbObject* object) {
    return getDrawingFileName(object ? object->database() : nullptr);
}

ustr currentDrawingRelativePath() {
    return toProjectRelativePath(getDrawingFileName(acdbWorkingDatabase()));
}

void collectModelSpaceIds(AcDbObjectIdArray& ids, const AcRxClass* wanted, bool skipOff,
                          bool skipFrozen, const AcDbDatabase* database) {
    database = database ? database : acdbWorkingDatabase();
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(database ? database->modelSpaceId()
                                                                      : AcDbObjectId());
    if (!modelSpace) {
        return;
    }
    const AcDbObjectPointer<AcDbViewport> viewport(
        skipFrozen && !database->tilemode() ? acedGetCurViewportObjectId() : AcDbObjectId());
    const auto isSkipped = [&](AcDbObjectId layerId) {
        const AcDbObjectPointer<AcDbLayerTableRecord> layer(layerId);
        return !layer || (skipOff && layer->isOff()) || (skipFrozen && layer->isFrozen()) ||
               (viewport && viewport->isLayerFrozenInViewport(layerId));
    };
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        if (entity && (!wanted || entity->isKindOf(wanted)) &&
            !((skipOff || skipFrozen) && isSkipped(entity->layerId()))) {
            ids.append(entity->objectId());
        }
    }
}

void clearGarbageEntities() {
    const auto modelSpace = workingModelSpace();
    AcDbObjectId garbageLayer;
    if (!modelSpace || getLayerId(kGarbageLayerName, garbageLayer) != Acad::eOk) {
        return;
    }
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        if (entity && entity->layerId() == garbageLayer && entity->upgradeOpen() == Acad::eOk) {
            entity->erase();
        }
    }
}

bool modelSpaceHasProductObjects(bool includeFloorOrigins) {
    const auto modelSpace = workingModelSpace();
    if (!modelSpace) {
        return false;
    }
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        const EntityKind kind = entityKindOf(entity.get());
        if (isPartKind(kind) || kind == EntityKind::kDimLine || kind == EntityKind::kFlowArrow ||
            (includeFloorOrigins && kind == EntityKind::kFloorOrigin)) {
            return true;
        }
    }
    return false;
}

void closeLeftOpenObjects(const AcDbObjectIdArray& ids) {
    for (const AcDbObjectId id : ids) {
        const AcDbObjectPointer<AcDbObject> object(id, AcDb::kForRead, true);
        for (int closed = 0; object && !object->isReallyClosing() && closed < kMostOpensLeft;
             ++closed) {
            object->close();
        }
    }
}
