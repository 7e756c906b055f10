#include "pathway/redimension_object.h"

#include "pathway/base/pathway_object.h"
#include "store/open_guards.h"

bool redimensionObject(AcDbObjectId id, bool align) {
    TransactionGuard transaction;
    transaction.setAbortOnFinish();
    transaction.start();
    const actrWrite<ZIRNPathwayObject> object(id);
    if (!object || !object->redimension(align)) {
        return false;
    }
    transaction.commit();
    return true;
}
