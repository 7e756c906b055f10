/*
 * Carries a line of sight from the working drawing into the drawings that it references. The climb
 * starts at the block by which a drawing is attached, gathers the transforms up to the working
 * drawing, and the inverse of their product takes the sight inwards.
 */
#include "editing/pick/xref_searchers.h"

#include <unordered_set>

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/xref/xref.h"
#include "project/xrefs.h"

namespace {

/// From a block's coordinates to the working drawing's, up through the first reference of each
/// block on the way. A block without references stands where its drawing stands.
AcGeMatrix3d placementOf(AcDbObjectId blockId) {
    AcGeMatrix3d placement;
    std::unordered_set<AcDbObjectId> passed;
    // A block met a second time ends the climb, so references that form a ring cannot loop
    // forever.
    while (passed.insert(blockId).second) {
        const AcDbObjectPointer<AcDbBlockTableRecord> block{blockId};
        if (!block) {
            break;
        }
        AcDbObjectIdArray references;
        block->getBlockReferenceIds(references);
        const AcDbObjectPointer<AcDbBlockReference> first{references.empty() ? AcDbObjectId()
                                                                             : references.first()};
        if (first) {
            // The climb goes from the inside out, so each outer transform belongs on the left.
            placement.preMultBy(first->blockTransform());
        }
        blockId = first ? first->ownerId() : block->database()->xrefBlockId();
    }
    return placement;
}

}  // namespace

std::vector<const AcDbDatabase*> referencedDrawings() {
    XRefLister lister;
    lister.collect();
    std::vector<const AcDbDatabase*> drawings;
    for (const AcDbObjectId block : lister.blockIds()) {
        if (const AcDbDatabase* drawing = xrefDatabaseOf(block)) {
            drawings.push_back(drawing);
        }
    }
    return drawings;
}

std::optional<LineOfSight> sightInDrawing(const LineOfSight& sight, const AcDbDatabase& drawing) {
    const AcGeMatrix3d placement = placementOf(drawing.xrefBlockId());
    if (placement.isSingular()) {
        return std::nullopt;
    }
    const AcGeMatrix3d inwards = placement.inverse();
    // The inverse also scales the direction, hence `normal()`. The length of the x axis serves as
    // the scale: at an insertion scale of 2, a radius of 10 becomes 5.
    return LineOfSight{inwards * sight.point, (inwards * sight.direction).normal(),
                       sight.radius / placement.xAxis().length()};
}
