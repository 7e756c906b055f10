/*
 * Moves labels by the same offset as the parts they name. Places are noted before a change, and
 * follow() later compares them with the present positions and shifts the labels of each part that
 * has moved. Exceptions for labels have to be entered before follow() runs.
 */
#include "editing/repair/seated_labels.h"

#include <utility>

#include "annotations/dim_line/dim_line.h"
#include "drawing/text/text_ids.h"
#include "editing/repair/move_steps.h"
#include "editing/repair/relink.h"

using namespace MoveStep;

void takeLabelAlong(const ZIRNDimLine& label, const AcDbObject& owner, const AcGeVector3d& offset) {
    if (offset.isZeroLength(kInPlace)) {
        return;
    }
    ZIRNDimLine& line = mustChange(label);
    if (line.attachedCount() <= 1) {
        line.translateBy(offset.x, offset.y, offset.z);
    } else {
        line.setAttachPoint(owner.objectId(), line.getAttachPoint(owner.objectId()) + offset);
    }
}

void SeatedLabels::note(const ZIRNPart& part) {
    if (!referencesOf(part).isEmpty()) {
        // A part noted twice keeps its first place, so the offset spans the whole change.
        places_.try_emplace(part.objectId(), part.position());
    }
}

void SeatedLabels::noteAllOn(const ZIRNPathwaySegment& run) {
    for (const AcDbObjectId id : accessoriesAndGrillesOf(run)) {
        if (const AcDbObjectPointer<ZIRNPart> part{id}) {
            note(*part);
        }
    }
}

void SeatedLabels::noteAnew() {
    for (auto& [id, place] : places_) {
        if (const auto* part = readLive<ZIRNPart>(id)) {
            place = part->position();
        }
    }
}

std::optional<Refusal> SeatedLabels::follow() {
    for (auto& [id, place] : places_) {
        const auto* part = readLive<ZIRNPart>(id);
        if (!part || part->position().distanceTo(place) <= kLeastMove) {
            continue;
        }
        // The exchange stores the new place while the old one is subtracted. From x = 100 to 130
        // the offset is 30, and a second follow() finds no move.
        const AcGeVector3d offset = part->position() - std::exchange(place, part->position());
        for (const AcDbObjectId labelId : referencesOf(*part)) {
            const auto* label =
                leftAlone_.contains(labelId) ? nullptr : readLive<ZIRNDimLine>(labelId);
            // Trying the open here turns a locked label into a refusal, where takeLabelAlong()
            // would throw.
            if (label && writeLive<ZIRNDimLine>(labelId)) {
                takeLabelAlong(*label, *part, offset);
            } else if (label && !leavesLocked_) {
                return Refusal{labelId, TextId::kCannotChangeObject};
            }
        }
    }
    return std::nullopt;
}
