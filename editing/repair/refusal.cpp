/*
 * Reports a refused change in the warning list as two entries: first the general abort, then the
 * reason, whose entry gets a number that the later calls use to fill in part, place and text one
 * by one.
 */
#include "editing/repair/refusal.h"

#include "drawing/coordinates/floor_frame.h"
#include "parts/part.h"
#include "parts/part_dwp.h"
#include "parts/warnings.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/duc/warnings.h"

void enterAborted() {
    warn_setTypeMsgDwp(kNewWarning, WarningType::kAborted, TextId::kCommandAborted.text(), nullptr);
}

int enterReason(const Refusal& refusal, std::optional<AcGePoint3d> place) {
    const int number = warn_setType(kNewWarning, WarningType::kPart);
    if (const AcDbObjectPointer<ZIRNPart> part{refusal.part}) {
        // A place given by the caller wins over the part's own position, but the record still
        // names the position of the part.
        place = place.value_or(part->position());
        PartDwp record(*part, RecordMode::kGeneral);
        record.position = toFloorPoint(part->position());
        warn_setDwp(number, record);
    }
    if (place) {
        warn_setPosition(number, toFloorPoint(*place));
    }
    if (refusal.reason.id != 0) {
        warn_setMsgID(number, refusal.reason.id);
    }
    if (refusal.reason.english) {
        warn_setMsg(number, refusal.reason.english);
    }
    return number;
}

void enterRefusal(const Refusal& refusal) {
    enterAborted();
    enterReason(refusal);
}
