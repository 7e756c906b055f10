/*
 * Finds what a check has to compare and turns each object into a record with its category, its
 * small-pipe mark and its neighbours. The window selection has to be made before the records are
 * collected: it keeps the drawing's own objects in one list and notes the external references in
 * another. Collecting then sorts the own objects and walks the model space of each noted
 * reference. Records from a reference point into that second list, so another selection must not
 * change it while they are in use.
 */
#include "editing/collision/collision_collector.h"

#include <algorithm>
#include <utility>

#include "drawing/modules/optional_modules.h"
#include "drawing/styles/layers.h"
#include "drawing/walkers.h"
#include "editing/repair/relink.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/editor/selection.h"

namespace {

/// A minimum pipe size up to this one stands for none.
constexpr int kNoMinimumPipeSize = 5;

// The position alone would miss a long segment that crosses the volume with its ends outside, so a
// segment is tested along its axis too.
bool partLiesIn(const CheckVolume& volume, const ZIRNPart& part) {
    const auto* run = ZIRNPathwaySegment::cast(&part);
    return volume.contains(part.position()) ||
           (run && volume.meetsAxis(run->startPoint(), run->endPoint()));
}

/// The architecture extension must have been given the volume.
bool liesIn(const CheckVolume& volume, AcDbEntity& entity, CollisionCategory category) {
    // Asked only of objects in references, since the host's selection has already placed the
    // drawing's own. The default branch serves the network groups, which categoryOf gives only to
    // pathway objects, so the cast is used without a test.
    switch (category) {
        case CollisionCategory::kElectrical:
            return qmeInterface().entityInside(&entity, volume.block());
        case CollisionCategory::kArchitecture:
            return aecCollision().intersects(&entity);
        case CollisionCategory::kOther:
            return true;  // Its body is cut to the window.
        default:
            return partLiesIn(volume, *ZIRNPart::cast(&entity));
    }
}

}  // namespace

bool CollisionCollector::selectWindow() {
    const AcGePoint3d corners[] = {window_.corner, window_.opposite};
    // "_C" is a crossing selection, which takes objects that the window's edge cuts as well as
    // those inside.
    if (acedSSGet("_C", corners, nullptr, selected_) != RTNORM) {
        return false;
    }
    // References leave the selection, or they would be sorted like single objects on top of having
    // their contents checked.
    AcDbObjectIdArray own;
    for (const AcDbObjectId id : selected_) {
        if (!noteExternalReference(id)) {
            own.append(id);
        }
    }
    selected_ = std::move(own);
    return true;
}

bool CollisionCollector::noteExternalReference(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbBlockReference> reference(id);
    // For anything but a block reference the id stays null and no block opens, so the one test of
    // the block covers both cases.
    const AcDbObjectPointer<AcDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                  : AcDbObjectId());
    if (!block || !block->isFromExternalReference()) {
        return false;
    }
    const XRefCheckInfo info{block->xrefDatabase(), reference->blockTransform()};
    // Without a database there is no model space to walk. Comparing databases means that a drawing
    // attached twice within the window is checked at one of its two places only.
    if (info.database && !info.toWorld.isSingular() &&
        std::ranges::count(references_, info.database, &XRefCheckInfo::database) == 0) {
        references_.push_back(info);
    }
    // Also true for a reference that was not noted, which therefore drops out of the check
    // altogether.
    return true;
}

std::vector<CollisionRecord> CollisionCollector::collect() const {
    std::vector<CollisionRecord> records;
    classifySelection(records);
    if (settings_.withExternalReferences) {
        collectExternalReferences(records);
    }
    return records;
}

void CollisionCollector::classifySelection(std::vector<CollisionRecord>& records) const {
    for (const AcDbObjectId id : selected_) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        if (const auto category = entity ? categoryOf(*entity) : std::nullopt) {
            addRecord(records, *entity, *category, nullptr);
        }
    }
}

void CollisionCollector::collectExternalReferences(std::vector<CollisionRecord>& records) const {
    // Bound by reference because the records keep the address of this element; the address of a
    // copy would dangle after the loop.
    for (const XRefCheckInfo& reference : references_) {
        const AcDbObjectPointer<AcDbBlockTableRecord> space(reference.database->modelSpaceId());
        if (!space) {
            continue;
        }
        const CheckVolume volume(window_, reference.toWorld);
        // The extension holds the volume itself, and liesIn does not pass it on. It must be set
        // anew for each reference before the walk starts.
        aecCollision().setReferenceVolume(volume.corners());
        for (const auto entity : BlockRecordWrapperEx(*space)) {
            const auto category = entity ? categoryOf(*entity) : std::nullopt;
            if (category && liesIn(volume, *entity, *category)) {
                addRecord(records, *entity, *category, &reference);
            }
        }
    }
}

std::optional<CollisionCategory> CollisionCollector::categoryOf(AcDbEntity& entity) const {
    if (!isLayerShown(entity.layerId())) {
        return std::nullopt;
    }
    // The answer for a pathway object is final: one whose group is left out gives nothing and does
    // not fall through to kOther.
    if (const auto* part = ZIRNPathwayObject::cast(&entity)) {
        return categoryOfSystemType(settings_, part->systemType());
    }
    // With architecture off and other objects on, a wall is not caught here and ends up as kOther,
    // unless the electrical module claims it.
    if (settings_.withArchitecture && aecCollision().isAecEntity(entity.objectId())) {
        return CollisionCategory::kArchitecture;
    }
    if (qmeInterface().isCarrierOrSwitchboard(&entity)) {
        return CollisionCategory::kElectrical;
    }
    return settings_.withOther ? std::optional(CollisionCategory::kOther) : std::nullopt;
}

void CollisionCollector::addRecord(std::vector<CollisionRecord>& records, const AcDbEntity& entity,
                                   CollisionCategory category,
                                   const XRefCheckInfo* reference) const {
    CollisionRecord record{.category = category, .id = entity.objectId(), .reference = reference};
    if (const auto* part = ZIRNPathwayObject::cast(&entity)) {
        record.isSmallPipe = category == CollisionCategory::kPipeLow && isSmallPipe(*part);
        // The comparison uses these to skip parts that are joined or share a neighbour. Records of
        // other objects keep an empty list.
        record.connections = partsJoinedTo(*part);
    }
    records.push_back(std::move(record));
}

bool CollisionCollector::isSmallPipe(const ZIRNPathwayObject& pipe) const {
    // Segments and connectors with two ports count as plain pipe; a branch with three ports is
    // compared whatever its size.
    const bool isPlainPipe =
        pipe.entityKind() == EntityKind::kSegment ||
        (pipe.entityKind() == EntityKind::kConnector && pipe.getPortCount() == 2);
    // With a minimum of 20, a pipe of 15 is small and one of 20 is not. With a minimum of 5, none
    // is.
    return isPlainPipe && settings_.minimumPipeSize > kNoMinimumPipeSize &&
           pipe.getDuctSize().first < settings_.minimumPipeSize;
}
