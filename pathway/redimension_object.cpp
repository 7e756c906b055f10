/*
 * Redimensions one object; returning before the commit discards whatever the object had already
 * changed on itself or its runs.
 */
#include "pathway/redimension_object.h"

#include "pathway/base/pathway_object.h"
#include "store/transaction.h"

bool redimensionObject(AcDbObjectId id, bool align) {
    Transaction transaction;
    const actrWrite<ZIRNPathwayObject> object(id);
    if (!object || !object->redimension(align)) {
        return false;
    }
    transaction.commit();
    return true;
}
