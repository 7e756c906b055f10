/*
 * Converts the pathway objects in the model space of the working drawing, one after the other. The
 * three style conversions share a walk that raises each object from read to write and calls one
 * member function on it; the import of hide models copies shapes out under read access and asks
 * for write only to drop them. The result tells whether model space opened, not whether each
 * object was changed.
 */
#include "pathway/older_drawings.h"

#include "drawing/walkers.h"
#include "gs/hide/hide_model_store.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/database/database.h"

namespace {

/// Each is open for read.
template <class Visit>
bool forEachPathwayObject(Visit visit) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    // Without a working drawing a null id is opened, which fails, so both cases end in the same
    // false.
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace{database ? database->modelSpaceId()
                                                                      : AcDbObjectId()};
    if (!modelSpace) {
        return false;
    }
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        if (ZIRNPathwayObject* object = ZIRNPathwayObject::cast(entity.get())) {
            visit(*object);
        }
    }
    return true;
}

bool changeEachPathwayObject(void (ZIRNPathwayObject::*change)()) {
    return forEachPathwayObject([change](ZIRNPathwayObject& object) {
        if (object.upgradeOpen() == Acad::eOk) {
            (object.*change)();
        }
    });
}

}  // namespace

bool applyKindStylesInModelSpace() {
    return changeEachPathwayObject(&ZIRNPathwayObject::copyKindStyles);
}

bool applyStatusStylesInModelSpace() {
    return changeEachPathwayObject(&ZIRNPathwayObject::reapplyInsulationStyle);
}

bool defaultZeroColoursInModelSpace() {
    return changeEachPathwayObject(&ZIRNPathwayObject::defaultZeroColours);
}

bool importPartModels(HideModelStore& store) {
    return forEachPathwayObject([&store](ZIRNPathwayObject& object) {
        // Also of an object on a locked layer: the next save writes its shapes no more.
        for (const CachedShapeRecord& shape : object.cachedShapes()) {
            store.storeModel(&object, shape.viewport, shape.viewDirection, shape.model,
                             AcGeMatrix3d::kIdentity);
        }
        if (!object.cachedShapes().empty() && object.upgradeOpen() == Acad::eOk) {
            object.dropCachedShapes();
        }
    });
}
