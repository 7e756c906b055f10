/*
 * Picks the product's objects out of the id mapping of a deep clone and gives the copies an
 * identity of their own. One loop does all the collecting, and each collector only chooses the
 * test for it. The collectors work in any clone context; renewing guids and clearing running
 * indexes first ask whether the context is a copying one.
 */
#include "editing/copy/cloned_objects.h"

#include "annotations/labels/label_data.h"
#include "drawing/extended_data.h"
#include "parts/part.h"
#include "parts/running_index.h"
#include "platform/host/database/clone/id_mapping.h"
#include "store/transaction.h"

namespace {

// The test looks at the source, not at the clone. Both lists grow together, so if they start at
// equal length, the same index names a source and its clone.
void collect(const AcDbIdMapping& mapping, bool (*isWanted)(const AcDbEntity*),
             AcDbObjectIdArray* sources, AcDbObjectIdArray* clones) {
    for (const AcDbIdPair& pair : mapping) {
        const AcDbObjectPointer<AcDbEntity> source(pair.key());
        // A mapping may also hold pairs that were only translated and not cloned, and objects that
        // are no entities.
        if (!pair.isCloned() || !source || !isWanted(source.get())) {
            continue;
        }
        if (sources) {
            sources->append(pair.key());
        }
        if (clones) {
            clones->append(pair.value());
        }
    }
}

bool isProductObject(const AcDbEntity* entity) {
    const EntityKind kind = entityKindOf(entity);
    return isPartKind(kind) || kind == EntityKind::kFloorOrigin ||
           kind == EntityKind::kSectionPart || kind == EntityKind::kDimLine;
}

bool isVoidProvision(const AcDbEntity* entity) {
    return entityKindOf(entity) == EntityKind::kVoidProvision;
}

// Outside the copying contexts the list is empty, which is what makes both callers do nothing
// there.
AcDbObjectIdArray clonesNeedingIdentity(const AcDbIdMapping& mapping) {
    AcDbObjectIdArray clones;
    if (isCopyingContext(mapping)) {
        collectClonedObjects(mapping, nullptr, &clones);
    }
    return clones;
}

}  // namespace

bool isCopyingContext(const AcDbIdMapping& mapping) {
    switch (mapping.deepCloneContext()) {
        case AcDb::kDcCopy:
        case AcDb::kDcExplode:
        case AcDb::kDcBlock:
        case AcDb::kDcInsert:
        case AcDb::kDcWblock:
        case AcDb::kDcObjects:
            return true;
        // In all other contexts the clones keep the guid and running index they came with.
        default:
            return false;
    }
}

bool isLabelledEntity(const AcDbEntity* entity) {
    // Label data is read only where the product's extended data exists; without it the pointer
    // stays null and the answer is false.
    const std::unique_ptr<CQmLabel> label = hasZirnXData(entity) ? readLabelData(entity) : nullptr;
    return label && label->kind() == LabelKind::kLabeledObject;
}

void collectClonedObjects(const AcDbIdMapping& mapping, AcDbObjectIdArray* sources,
                          AcDbObjectIdArray* clones) {
    collect(mapping, isProductObject, sources, clones);
}

void collectClonedLabelledEntities(const AcDbIdMapping& mapping, AcDbObjectIdArray& clones) {
    collect(mapping, isLabelledEntity, nullptr, &clones);
}

void collectClonedVoidProvisions(const AcDbIdMapping& mapping, AcDbObjectIdArray* sources,
                                 AcDbObjectIdArray* clones) {
    collect(mapping, isVoidProvision, sources, clones);
}

void renewClonedGuids(const AcDbIdMapping& mapping) {
    for (const AcDbObjectId id : clonesNeedingIdentity(mapping)) {
        // The list also holds floor origins, section parts and dimension lines; whatever does not
        // open as a ZIRNPart is passed over.
        if (const auto part = openCopy<ZIRNPart>(id)) {
            part->renewGuid();
        }
    }
}

void clearClonedRunningIndexes(const AcDbIdMapping& mapping) {
    for (const AcDbObjectId id : clonesNeedingIdentity(mapping)) {
        // Opened as a plain entity, so this is not limited to parts. The opened object lives to
        // the end of the statement, and so through the call.
        clearEntityRunningIndex(openCopy<AcDbEntity>(id).get());
    }
}
