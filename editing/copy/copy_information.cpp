#include "editing/copy/copy_information.h"

#include <deque>

#include "annotations/labels/label_data.h"
#include "annotations/section/section_clone_map.h"
#include "annotations/void_provision/void_provision.h"
#include "drawing/styles/layers.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/copy/cloned_objects.h"
#include "editing/copy/copied_flow_nodes.h"
#include "editing/copy/copied_network.h"
#include "editing/repair/relink.h"
#include "pathway/accessory/accessory.h"
#include "pathway/by_id.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/util/logging.h"
#include "project/project.h"
#include "store/transaction.h"

namespace {

void refreshProjectDefaults() {
    if (ZIRNProject* project = ZIRNProject::ofDatabase()) {
        project->refreshDefaults();
    }
}

/// Leaves out the content of block definitions that came along, whose caps would land in model
/// space.
AcDbObjectIdArray placedAmong(const AcDbObjectIdArray& copies) {
    AcDbObjectIdArray placed;
    for (const AcDbObjectId id : copies) {
        if (const AcDbObjectPointer<AcDbEntity> copy{id}) {
            const AcDbObjectPointer<AcDbBlockTableRecord> owner(copy->ownerId());
            if (owner && owner->isLayout()) {
                placed.append(id);
            }
        }
    }
    return placed;
}

/// Lifts every layer's lock for a scope in which only new copies are changed. Their own layers
/// would not do: the caps that they get take theirs from the catalogue.
class LocksLifted {
public:
    LocksLifted() {
        const AcDbObjectPointer<AcDbLayerTable> layers(acdbWorkingDatabase()->layerTableId());
        for (const AcDbObjectId id : layers ? layers->memberIds() : AcDbObjectIdArray()) {
            if (isLocked(id)) {
                guards_.emplace_back(id);
            }
        }
    }

private:
    static bool isLocked(AcDbObjectId id) {
        const AcDbObjectPointer<AcDbLayerTableRecord> layer(id);
        return layer && layer->isLocked();
    }

    std::deque<LayerUnlockGuard> guards_;
};

void makeOwnNetwork(AcDbObjectIdArray copies) {
    if (copies.isEmpty()) {
        return;
    }
    const LocksLifted locksLifted;
    eraseCopiedFloorOrigins(copies);
    repairCopiedNetwork(copies);

    AcDbObjectIdArray unpaired;
    updateCopiedFlowNodes(copies, unpaired);
    replaceFlowNodesByConnectors(unpaired);
}

}  // namespace

bool ZIRNCopyInformation::copySourcesAreClosed(const AcDbIdMapping& mapping) {
    AcDbObjectIdArray sources;
    collectClonedObjects(mapping, &sources, nullptr);
    collectClonedVoidProvisions(mapping, &sources, nullptr);
    return !refersOutsideSet(sources);
}

void ZIRNCopyInformation::onEndDeepClone(AcDbIdMapping& mapping) {
    AcDbDatabase* destination = nullptr;
    if (!isCopyingContext(mapping) || mapping.destDb(destination) != Acad::eOk) {
        return;
    }
    sectionCloneMaps_.push_back(beginSectionCloneMap(mapping));

    AcDbObjectIdArray clones;
    AcDbObjectIdArray holes;
    collectClonedObjects(mapping, &sources_, &clones);
    collectClonedVoidProvisions(mapping, nullptr, &holes);
    clones.append(holes);
    detachFromUncopied(clones);

    switch (mapping.deepCloneContext()) {
        case AcDb::kDcObjects:
            break;
        case AcDb::kDcBlock:
        case AcDb::kDcWblock:
            clearDrawTraitsOf(clones, destination);
            reloadProductData(clones);
            break;
        default:
            reloadProductData(clones);
            copies_.append(clones);
            copiedHoles_.append(holes);
            collectClonedLabelledEntities(mapping, labelledCopies_);
            break;
    }
}

bool ZIRNCopyInformation::sourceErased() const {
    return !sources_.isEmpty() && !AcDbObjectPointer<AcDbObject>(sources_[0]);
}

void ZIRNCopyInformation::eraseCopies() {
    AcDbObjectIdArray lines;
    AcDbObjectIdArray allButHoles;
    for (const AcDbObjectId id : copies_) {
        const EntityKind kind = entityKindOf(AcDbObjectPointer<AcDbObject>(id).get());
        if (kind == EntityKind::kDimLine) {
            lines.append(id);
        }
        if (kind != EntityKind::kVoidProvision) {
            allButHoles.append(id);
        }
    }
    if (!allButHoles.isEmpty()) {
        // The provisions that stay must forget their lines.
        const LocksLifted locksLifted;
        eraseDimLines(lines);
        eraseIdList(allButHoles);
        printMessage("\n%s\n", TextId::kCopiesTakenBack.text());
    }

    relabelCopies();
    clearCopiedHoleGuids();
}

void ZIRNCopyInformation::finishCopy() {
    refreshProjectDefaults();
    makeOwnNetwork(placedAmong(copies_));
    renewIdentities();
    for (const auto& cloneMap : sectionCloneMaps_) {
        cloneMap->fixSectionParts();
    }
    relabelCopies();
    clearCopiedHoleGuids();
}

void ZIRNCopyInformation::finishCopyInModelSpace() {
    if (firstLiesInModelSpace(copies_)) {
        finishCopy();
    } else {
        refreshProjectDefaults();
    }
}

void ZIRNCopyInformation::renewIdentities() const {
    for (const AcDbObjectId id : copies_) {
        const auto part = openCopy<ZIRNPart>(id);
        if (!part) {
            continue;
        }
        part->renewGuid();
        part->updateRoom(true, false);
        part->updateDeviceId();
        part->clearTextOfOriginalOnly();
        if (ZIRNAccessory* accessory = ZIRNAccessory::cast(part.get())) {
            accessory->updateFromHost();
        }
    }
}

void ZIRNCopyInformation::relabelCopies() const {
    Logging& log = Logging::getGlobal();
    log << "Found " << labelledCopies_.length() << " labeled copied entities\n";
    for (const AcDbObjectId id : labelledCopies_) {
        const auto copy = openCopy<AcDbEntity>(id);
        const auto label = isLabelledEntity(copy.get()) ? readLabeledObject(copy.get()) : nullptr;
        if (!label) {
            continue;
        }
        log << "Found guid: " << label->ifcGuid << "\n";
        label->ifcGuid.clear();
        if (!writeLabelData(copy.get(), *label)) {
            copy->erase();
            writeObjectIdToLog(log << "Could not update: ", id) << "\n";
        }
    }
}

void ZIRNCopyInformation::clearCopiedHoleGuids() const {
    Logging& log = Logging::getGlobal();
    log << "Found " << copiedHoles_.length() << " copied holes\n";
    for (const AcDbObjectId id : copiedHoles_) {
        if (const auto hole = openCopy<ZIRNVoidProvision>(id)) {
            log << "Found guid: " << hole->getGuid() << "\n";
            hole->clearGuid();
        }
    }
}
