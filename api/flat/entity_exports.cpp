/*
 * Tells sibling modules what kind of entity they hold; the form by id keeps the entity open just
 * until the answer is known.
 */
#include "api/flat/entity_exports.h"

#include "api/flat_call.h"
#include "drawing/product_entity.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"

std::int32_t tavGetEntityType(const AcDbObject* object) {
    return static_cast<std::int32_t>(
        api::runFlat(EntityKind::kForeign, [&] { return entityKindOf(object); }));
}

std::int32_t tavGetEntityTypeById(AcDbObjectId id) {
    return tavGetEntityType(AcDbObjectPointer<AcDbEntity>(id).get());
}
