#include "drawing/product_entity.h"

#include "platform/host/database/database.h"
#include "platform/host/database/object.h"

ProductEntity* ProductEntity::of(AcDbObject* object) {
    return dynamic_cast<ProductEntity*>(object);
}

const ProductEntity* ProductEntity::of(const AcDbObject* object) {
    return dynamic_cast<const ProductEntity*>(object);
}

EntityKind entityKindOf(const AcDbObject* object) {
    const ProductEntity* entity = ProductEntity::of(object);
    return entity ? entity->entityKind() : EntityKind::kForeign;
}

bool isInModelSpace(const AcDbObject& object) {
    const AcDbDatabase* database = object.database();
    return database && object.ownerId() == database->modelSpaceId();
}
