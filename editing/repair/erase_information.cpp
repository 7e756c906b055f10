/*
 * Collects the objects that a command erases or brings back, and acts on them when it ends: one
 * collector has the networks repaired, the other erases again. Both stop recording before they do
 * anything else, so that their own changes do not get into the list that they walk through. Then
 * they end leftover opens and refresh the project's defaults. After a refused repair, `undoErase`
 * uses the same list to bring the objects back.
 */
#include "editing/repair/erase_information.h"

#include <algorithm>

#include "drawing/product_entity.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/repair/erase_repair.h"
#include "editing/repair/refusal.h"
#include "platform/host/barrier.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/zor/messages.h"
#include "project/project.h"
#include "project/working_drawing.h"
#include "store/transaction.h"

namespace {

/// Ends the opens that a command may have left behind.
void closeAll(const IdList& ids) {
    for (const AcDbObjectId id : ids) {
        // Opens erased objects too. The loop ends the other opens and leaves the last one to
        // `object`, which closes it itself.
        const AcDbObjectPointer<AcDbObject> object(id, AcDb::kForRead, true);
        while (object && !object->isReallyClosing()) {
            object->close();
        }
    }
}

}  // namespace

void ZIRNEraseInformation::recordObject(const AcDbObject& object) {
    if (recording_) {
        recorded_.add(object.objectId());
    }
}

// Asks at the moment of the call, so an object that has come back since it was recorded is left
// out.
AcDbObjectIdArray ZIRNEraseInformation::erased() const {
    AcDbObjectIdArray erased;
    for (const AcDbObjectId id : recorded_) {
        if (id.isErased()) {
            erased.append(id);
        }
    }
    return erased;
}

bool ZIRNEraseInformation::apply(bool skipFloorOrigo) {
    recording_ = false;
    closeAll(recorded_);
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        enterRefusal({.reason = reasonForNoProject()});
        return false;
    }

    // Refused until the repair says otherwise: if the barrier stops it midway, the answer is still
    // false.
    EraseOutcome outcome = EraseOutcome::kRefused;
    const bool isDone = behindBarrier(Callee::of(*this), "repair after erasing", [&] {
        project->refreshDefaultsUnasked();
        outcome = repairAfterErase(recorded_.ids(), skipFloorOrigo);
    });
    if (!isDone) {
        enterRefusal({.reason = TextId::kUnknownError});
    }
    if (outcome == EraseOutcome::kRefusedWithMessage) {
        vyp_msgboxById(nullptr, MessageKind::kWarning, TextId::kCannotChangeObject.id);
    }
    return outcome == EraseOutcome::kRepaired;
}

// Opens with `writeEvenErased`, since `writeLive` gives null for what is erased. Objects that do
// not open are passed over.
void ZIRNEraseInformation::undoErase() {
    Transaction transaction;
    for (const AcDbObjectId id : recorded_) {
        if (AcDbObject* object = writeEvenErased<AcDbObject>(id)) {
            object->erase(false);
        }
    }
    transaction.commit();
}

void ZIRNOopsInformation::recordObject(const AcDbObject& object) {
    const EntityKind kind = entityKindOf(&object);
    const bool isWatched = isPartKind(kind) || kind == EntityKind::kFloorOrigin ||
                           kind == EntityKind::kFlowArrow || kind == EntityKind::kDimLine;
    if (recording_ && isWatched && object.isErased()) {
        revived_.add(object.objectId());
    }
}

void ZIRNOopsInformation::apply() {
    recording_ = false;
    closeAll(revived_);
    if (ZIRNProject* project = ZIRNProject::ofDatabase()) {
        project->refreshDefaultsUnasked();
    }

    Transaction transaction;
    for (const AcDbObjectId id : revived_) {
        // What has been erased again in the meantime gives null here and is skipped.
        if (AcDbObject* object = writeLive<AcDbObject>(id)) {
            object->erase();
        }
    }
    transaction.commit();
    if (!revived_.ids().isEmpty()) {
        printMessage("\n%s\n", TextId::kOopsBringsNothingBack.text());
    }
}
