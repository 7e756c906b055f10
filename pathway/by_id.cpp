/*
 * Carries out work on objects named by their ids, inside transactions. One accessory is opened
 * through the transaction already running, whereas each of the list functions wraps its whole loop
 * in a single transaction and commits it at the end.
 */
#include "pathway/by_id.h"

#include "pathway/accessory/accessory.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/database/database.h"
#include "store/transaction.h"

Acad::ErrorStatus getAccessoryInTransaction(ZIRNAccessory*& accessory, AcDbObjectId id,
                                            AcDb::OpenMode mode, bool openErased) {
    return actrPtr<ZIRNAccessory>::openObject(accessory, id, mode, openErased);
}

void clearDrawTraitsOf(const AcDbObjectIdArray& ids, AcDbDatabase* database) {
    // Ids have to be opened by the transaction manager of their own database; without a manager
    // nothing is done.
    AcDbTransactionManager* transactions =
        database ? database->transactionManager() : currentTransactionManager();
    if (!transactions) {
        return;
    }
    Transaction transaction(transactions);
    for (const AcDbObjectId id : ids) {
        ZIRNPathwayObject* object = nullptr;
        if (transactions->getObject(object, id, AcDb::kForWrite) == Acad::eOk) {
            object->dropCachedShapes();
        }
    }
    transaction.commit();
}

int reloadProductData(const AcDbObjectIdArray& ids) {
    Transaction transaction;
    for (const AcDbObjectId id : ids) {
        if (const actrWrite<ZIRNPathwayObject> object(id); object && object->hasProductCode()) {
            object->productChanged();
        }
    }
    transaction.commit();
    return 0;
}
