/*
 * Holds the tests by which a search accepts objects: by entity kind, by module, or by component
 * type and running index. The component test is one function, so that a search in references and a
 * pick in the drawing choose alike.
 */
#include "editing/pick/search_classifiers.h"

#include "drawing/modules/optional_modules.h"
#include "drawing/product_entity.h"
#include "parts/running_index.h"
#include "pathway/component_type.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"

bool PartProSearchClassifier::acceptsOwnPart(const AcDbEntity* entity) const {
    const EntityKind kind = entityKindOf(entity);
    return isPartKind(kind) && kind != EntityKind::kOtherPathwayObject &&
           kind != EntityKind::kOtherPart;
}

bool SurfPosSearchClassifier::acceptsOutsideObject(AcDbObjectId id) const {
    return qmeInterface().isCarrierOrEquipment(id);
}

bool componentTypeMatches(AcDbObjectId id, int componentType, int mode) {
    const AcDbObjectPointer<AcDbEntity> entity{id};
    int type = ComponentType::kNone;
    // `type` is filled in by the call and compared only after it. Even `kAny` requires that the
    // object has some component type.
    if (!entity || classifyComponentType(*entity, type) == kHasNoComponentType ||
        (componentType != ComponentType::kAny && type != componentType)) {
        return false;
    }
    if (mode == IndexMode::kWithIndex || mode == IndexMode::kWithoutIndex) {
        // Without an index, the object passes for `kWithoutIndex` as false == false and fails for
        // `kWithIndex`.
        return hasObjectRunningIndex(id) == (mode == IndexMode::kWithIndex);
    }
    return true;
}

bool ComponentSearchClassifier::acceptsOwnPart(const AcDbEntity* entity) const {
    return entity && componentTypeMatches(entity->objectId(), componentType_, mode_);
}
