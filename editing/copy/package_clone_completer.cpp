#include "editing/copy/package_clone_completer.h"

#include <set>
#include <unordered_set>
#include <utility>

#include "editing/repair/id_list.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "store/transaction.h"

namespace {

using PathwayPointer = AcDbObjectPointer<ZIRNPathwayObject>;

/// Null for what is in no package.
AcDbObjectId mainPartOf(AcDbObjectId id) {
    const PathwayPointer object(id);
    if (!object || !object->isInPackage()) {
        return {};
    }
    return object->packageMainPart().isNull() ? id : object->livePackageMainPart();
}

std::set<AcDbObjectId> packageOf(AcDbObjectId mainPart) {
    const PathwayPointer object(mainPart);
    const AcDbObjectIdArray parts = object ? object->livePackageParts() : AcDbObjectIdArray();
    return {parts.begin(), parts.end()};
}

}  // namespace

void PackageCloneCompleter::completePackages() {
    collectMissingMembers();
    cloneMissingMembers();
}

void PackageCloneCompleter::collectMissingMembers() {
    std::set<AcDbObjectId> sources;
    for (const AcDbIdPair& pair : mapping_) {
        sources.insert(pair.key());
    }

    std::unordered_set<AcDbObjectId> seenPackages;
    IdList missing;
    for (const AcDbObjectId source : sources) {
        const AcDbObjectId mainPart = mainPartOf(source);
        if (mainPart.isNull() || !seenPackages.insert(mainPart).second) {
            continue;
        }
        const PathwayPointer clone(mapping_.valueOf(source));
        if (clone && destinationOwner_.isNull()) {
            destinationOwner_ = clone->ownerId();
        }
        for (const AcDbObjectId member : packageOf(mainPart)) {
            if (!sources.contains(member)) {
                missing.add(member);
            }
        }
    }
    missingMembers_ = missing.ids();
}

void PackageCloneCompleter::cloneMissingMembers() {
    if (missingMembers_.isEmpty()) {
        return;
    }
    Transaction transaction;
    auto* owner = writeLive<AcDbBlockTableRecord>(destinationOwner_);
    if (!owner) {
        return;
    }
    for (const AcDbObjectId member : missingMembers_) {
        const AcDbObjectId clone = cloneIntoBlock(member, *owner);
        if (!clone.isNull() && mapping_.assign({member, clone, /*isCloned=*/true})) {
            extraClones_.append(clone);
        }
    }
    transaction.commit();
}

bool PackageCloneCompleter::transformExtraClones(const AcGeMatrix3d& matrix) {
    // Cleared first, since the transform of each extra clone asks for this one again.
    if (!std::exchange(ended_, false)) {
        return false;
    }
    for (const AcDbObjectId id : extraClones_) {
        if (const auto clone = openCopy<ZIRNPathwayObject>(id)) {
            clone->transformBy(matrix);
        }
    }
    return true;
}

AcDbObjectId cloneIntoBlock(AcDbObjectId id, AcDbBlockTableRecord& owner) {
    const PathwayPointer original(id);
    if (!original) {
        return {};
    }
    const PathwayPointer copy(static_cast<ZIRNPathwayObject*>(original->clone()));
    if (!copy || owner.appendAcDbEntity(copy.get()) != Acad::eOk) {
        return {};
    }
    copy->appendedToDrawing();
    return copy->objectId();
}
