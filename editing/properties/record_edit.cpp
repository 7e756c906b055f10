/*
 * Builds the record that a part's dialog starts from, and writes confirmed entries back to the
 * part. The write methods ask whether a field has changed before they call its setter, so
 * untouched values are not written again. They expect a part that is already open for writing.
 */
#include "editing/properties/record_edit.h"

#include "drawing/coordinates/floor_frame.h"
#include "pathway/base/pathway_object.h"

PartDwp recordForDialog(const ZIRNPart& part) {
    PartDwp record(part, RecordMode::kReport);
    // The record outlives the opened part, so it must not keep a pointer to it.
    record.object = nullptr;
    AcGePoint3d position;
    toFloorCoordinates(part.position(), position, part.database());
    record.position = position;
    if (const auto* object = ZIRNPathwayObject::cast(&part)) {
        object->getGeometryModel(record.model);
        if (object->entityKind() == EntityKind::kDevice) {
            record.userPressureDrop = static_cast<float>(object->getUserPressureDrop());
        }
    }
    return record;
}

void RecordEdit::writeTexts(ZIRNPart& part) const {
    if (changed(&dwptype::description)) {
        part.setDescription(edited.description.str());
    }
    if (changed(&dwptype::userVariable1)) {
        part.setUserVariable1(edited.userVariable1.str());
    }
    if (changed(&dwptype::userVariable2)) {
        part.setUserVariable2(edited.userVariable2.str());
    }
    // The id has to be manual both in the dialog and on the part; otherwise the entry is dropped.
    if (changed(&dwptype::deviceId) && edited.deviceIdManual && part.isDeviceIdManual()) {
        part.setDeviceIdFormat({.deviceId = edited.deviceId});
    }
}

void RecordEdit::writeSizingFlow(ZIRNPathwayObject& part) const {
    if (changed(&dwptype::sizingFlow)) {
        part.setSizingFlow(edited.sizingFlow);
    }
}

void RecordEdit::writePressureDrop(ZIRNPathwayObject& part) const {
    if (changed(&dwptype::userPressureDrop)) {
        part.setUserPressureDrop(edited.userPressureDrop);
    }
}
