// What is recorded of an edit, how it is taken back, and how a refusal is told.

#include "editing/repair/move_information.h"

#include <algorithm>
#include <array>
#include <span>

#include "annotations/dim_line/dim_line.h"
#include "drawing/database_queries.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/repair/move_steps.h"
#include "parts/warnings.h"
#include "pathway/accessory/accessory.h"
#include "pathway/device/device.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/zor/messages.h"

using namespace MoveStep;

namespace {

/// The planner must unlock a layer, or mend the drawing, before he tries again.
constexpr std::array kAlwaysInBox = {TextId::kCannotChangeObject.id,
                                     TextId::kCannotOpenAccessoryHost.id};
/// What the product's own moves show in a message box. The other reasons they print.
constexpr std::array kOwnMovesInBox = {
    TextId::kObjectsInsideEachOther.id, TextId::kRunTurnedOrTooShort.id,
    TextId::kUnidentifiedPart.id,       TextId::kRunOfBoxRotated.id,
    TextId::kRunOfFlowNodeRotated.id,   TextId::kConnectorNotRedimensioned.id,
    TextId::kConnectorTypeUndefined.id, TextId::kBranchTooShortOrLong.id,
    TextId::kBoxNotRedimensioned.id,
};

// Only the ids are compared; the English wording of `text` plays no part.
bool contains(std::span<const int> textIds, const LanguageText& text) {
    return std::ranges::find(textIds, text.id) != textIds.end();
}

}  // namespace

// Only callers from outside are stopped by `recording_`. The pass's own steps, such as
// `drawAlong`, call `record` directly, so a part they move still gets its saved state and its row.
bool ZIRNMoveInformation::recordObject(const AcDbObject& object) {
    return recording_ && record(object);
}

bool ZIRNMoveInformation::record(const AcDbObject& object) {
    // One lookup both tests and inserts. An id that is there already keeps its first state, the
    // one from before the edit; writing it a second time would make `restoreObjects` bring back a
    // half-edited object.
    const auto [state, isNew] = savedStates_.try_emplace(object.objectId());
    if (!isNew) {
        return false;
    }
    object.dwgOut(state->second);
    const ZIRNPathwayObject* host = ZIRNPathwayObject::cast(&object);
    if (host) {
        check_.watch(*host);
    }

    // Dimension lines, section parts and void provisions are sorted out first, so they never get a
    // row in `parts_`, and `rowOf` answers `kNoRow` for them.
    const EntityKind kind = entityKindOf(&object);
    if (kind == EntityKind::kDimLine) {
        recordDimensionLine(*ZIRNDimLine::cast(&object));
    } else if (kind == EntityKind::kSectionPart) {
        sectionParts_.addObject(&object);
    } else if (kind == EntityKind::kVoidProvision) {
        voids_.addObject(&object);
    } else if (const ZIRNPart* part = ZIRNPart::cast(&object)) {
        parts_.addPart(part);
        // Pushed together with the row in `parts_`, so that the same row number finds both the
        // pose and the frame of a part. Adding to one without the other would shift all later
        // rows.
        frames_.push_back(frameOfPart(*part));
    }
    if (host) {
        recordAttached(*host);
    }
    return true;
}

void ZIRNMoveInformation::recordDimensionLine(const ZIRNDimLine& line) {
    dimensionLines_.append(line.objectId());
    check_.labels().leaveAlone(line.objectId());
    AcDbObjectIdArray measured;
    line.getAttachedIds(measured);
    for (const AcDbObjectId id : measured) {
        // A line that measures several objects gets one entry for each. The pose comes from
        // `poseBefore`, since the measured object may have been recorded and moved ahead of the
        // line.
        attachPoints_.push_back({line.objectId(), id, line.getAttachPoint(id), poseBefore(id)});
    }
}

// The recorded pose wins, whichever of the three arrays holds it. An object recorded in none of
// them counts as unmoved, so its present pose is taken; what is no product entity gets a default
// pose.
EntityPose ZIRNMoveInformation::poseBefore(AcDbObjectId id) const {
    for (const ZIRNObjRefArray* rows : {&parts_, &sectionParts_, &voids_}) {
        if (int row = kNoRow; rows->find(id, row)) {
            return rows->poseAt(row);
        }
    }
    const AcDbObjectPointer<AcDbObject> object(id);
    const ProductEntity* entity = ProductEntity::of(object.get());
    return entity ? entity->pose() : EntityPose();
}

void ZIRNMoveInformation::recordAttached(const ZIRNPathwayObject& host) {
    const ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(&host);
    for (const AcDbObjectId id : accessoriesAndGrillesOf(host)) {
        const AcDbObjectPointer<ZIRNPart> part{id};
        if (!ZIRNAccessory::cast(part.get()) && !asGrille(part.get())) {
            continue;
        }
        // One that was recorded before its host may have been moved by now.
        const EntityPose* recorded = recordedPose(id);
        const EntityPose pose = recorded ? *recorded : part->pose();
        if (run) {
            // In the run's own coordinates the place and both directions no longer depend on where
            // the run lies or how it is turned. For other hosts only the point is kept.
            const AcGeMatrix3d toLocal = frameOfRun(*run).inverse();
            attached_.add(id, toLocal * pose.firstPoint, toLocal * pose.firstVector,
                          toLocal * pose.secondVector);
        } else {
            attached_.add(id, host.toLocalPoint(pose.firstPoint));
        }
    }
}

int ZIRNMoveInformation::rowOf(AcDbObjectId id) const {
    int row = kNoRow;
    return parts_.find(id, row) ? row : kNoRow;
}

const EntityPose* ZIRNMoveInformation::recordedPose(AcDbObjectId id) const {
    const int row = rowOf(id);
    return row == kNoRow ? nullptr : &parts_.poseAt(row);
}

void ZIRNMoveInformation::restoreObjects() {
    Transaction transaction;
    for (auto& [id, state] : savedStates_) {
        if (AcDbObject* object = writeLive<AcDbObject>(id)) {
            // The filer was last used for writing, or for an earlier restore, so reading must
            // start again from its beginning.
            state.rewind();
            object->dwgIn(state);
        }
    }
    // Section parts and void provisions may have stayed where the edit has put them, but no part.
    std::erase_if(attachPoints_, [](const AttachPoint& start) {
        return readLive<ZIRNPart>(start.measured) != nullptr;
    });
    // This must come after the loop, because `dwgIn` has just put the dimension lines back with
    // their old leaders. The entries still left are the ones whose measured object may not stand
    // where that leader expects it.
    returnAttachPoints();
    transaction.commit();
}

void ZIRNMoveInformation::refreshGraphics() {
    // The rows include parts that the pass itself has moved, not just those that were edited.
    for (const AcDbObjectId id : parts_.ids()) {
        if (const AcDbObjectPointer<ZIRNPart> part{id, AcDb::kForWrite}) {
            part->recordGraphicsModified();
        }
    }
}

void ZIRNMoveInformation::closeRecordedObjects() {
    closeLeftOpenObjects(parts_.ids());
    closeLeftOpenObjects(dimensionLines_);
}

// Reporting.

int ZIRNMoveInformation::reportWarning(const dwptype& part, const ustr& text) const {
    if (!useWarnings_) {
        showStretchError(TextId::kConnectorCannotBeMoved.id, text.c_str());
        return -1;
    }
    return warn_setTypeMsgDwp(kNewWarning, WarningType::kPart, text, &part);
}

int ZIRNMoveInformation::reportPartWarning(AcDbObjectId id, int textId,
                                           const char16_t* english) const {
    if (!useWarnings_) {
        showStretchError(textId, english);
        return -1;
    }
    const EntityPose* before = recordedPose(id);
    // The mark is halfway between the old ends: a part that ran from (0, 0, 0) to (4000, 0, 0) is
    // marked at (2000, 0, 0), wherever it is now. A part without a row gets no place.
    return enterReason(
        {id, {textId, english}},
        before ? std::optional(midpoint(before->firstPoint, before->secondPoint)) : std::nullopt);
}

int ZIRNMoveInformation::reportObjectWarning(const AcDbObject* object, int textId,
                                             const char16_t* english) const {
    return object ? reportPartWarning(object->objectId(), textId, english) : -1;
}

// With warnings on, each reason goes into the list, and those in `kAlwaysInBox` are shown in a box
// as well. With warnings off, `kCannotChangeObject` gets its box and is also printed, while
// `kRunTurnedOrTooShort` is only shown in a box, by way of `reportPartWarning`.
void ZIRNMoveInformation::report(const Refusal& refusal) const {
    const LanguageText& reason = refusal.reason;
    enterAborted();
    if (contains(kAlwaysInBox, reason)) {
        vyp_msgbox(nullptr, MessageKind::kWarning, reason.text());
    }
    if (useWarnings_ || contains(kOwnMovesInBox, reason)) {
        reportPartWarning(refusal.part, reason.id, reason.english);
    } else {
        printMessage("\n%s.\n", reason.text());
    }
}

bool showStretchError(int textId, const char16_t* english) {
    if (textId == 0 && !english) {
        return false;
    }
    ustr text = TextId::kStretchError.text();
    text += u": ";
    if (textId != 0) {
        // A null English text is replaced by an empty one, so the lookup is never handed null.
        text += Qlg::text(textId, english ? english : u"");
    }
    vyp_msgbox(adsw_acadMainWnd(), MessageKind::kInformation, text);
    return true;
}
