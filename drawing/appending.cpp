/*
 * Adds new entities to a space of the working drawing. Every route ends in appendTo, which appends
 * the entity and then notifies it if it is one of the product's own; the closing variants pass the
 * status on through closedIfAppended. The returned status decides who is responsible next: after
 * eOk the entity belongs to the drawing, otherwise the caller still has to dispose of it.
 */
#include "drawing/appending.h"

#include "drawing/product_entity.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/editor/viewports.h"

namespace {

Acad::ErrorStatus appendTo(AcDbObjectId spaceId, AcDbEntity* entity, AcDbObjectId& id) {
    // Cleared before anything can fail, so an id from an earlier call does not survive a null
    // entity.
    id.setNull();
    if (!entity) {
        return Acad::eNullObjectPointer;
    }
    AcDbObjectPointer<AcDbBlockTableRecord> space(spaceId, AcDb::kForWrite);
    const Acad::ErrorStatus status =
        space ? space->appendAcDbEntity(id, entity) : space.openStatus();
    // The space is closed before the entity is told, so code run by appendedToDrawing does not
    // find it still open for write from here.
    space.close();
    if (ProductEntity* own = ProductEntity::of(entity); own && status == Acad::eOk) {
        own->appendedToDrawing();
    }
    return status;
}

Acad::ErrorStatus closedIfAppended(AcDbEntity* entity, Acad::ErrorStatus status) {
    // A null entity arrives with an error status and is therefore not touched.
    if (status == Acad::eOk) {
        entity->close();
    }
    return status;
}

}  // namespace

Acad::ErrorStatus appendToModelSpace(AcDbObjectId& id, AcDbEntity* entity) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    // Without a working database a null space id is passed on, and the failed opening supplies the
    // status.
    return appendTo(database ? database->modelSpaceId() : AcDbObjectId(), entity, id);
}

Acad::ErrorStatus appendToModelSpaceAndClose(AcDbEntity* entity, AcDbObjectId& id) {
    return closedIfAppended(entity, appendToModelSpace(id, entity));
}

Acad::ErrorStatus postToModelSpace(AcDbEntity* entity) {
    AcDbObjectId id;
    return appendToModelSpaceAndClose(entity, id);
}

Acad::ErrorStatus appendToCurrentSpace(AcDbEntity* entity, AcDbObjectId& id) {
    // The editor knows the space of its own drawing only, and another database may be working.
    const AcDbObjectId space = currentSpaceId();
    if (space.isNull() || space.database() != acdbWorkingDatabase()) {
        return appendToModelSpaceAndClose(entity, id);
    }
    return closedIfAppended(entity, appendTo(space, entity, id));
}

Acad::ErrorStatus appendToCurrentSpaceAndClose(AcDbEntity* entity) {
    AcDbObjectId id;
    return appendToCurrentSpace(entity, id);
}
