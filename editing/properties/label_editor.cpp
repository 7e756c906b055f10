// The editor of entities of the host that carry the product's extended data.

#include <memory>

#include "annotations/labels/label_data.h"
#include "annotations/labels/revision_mark.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/extended_data.h"
#include "drawing/styles/text_style_handler.h"
#include "drawing/text/text_conversion.h"
#include "editing/properties/part_dialog.h"
#include "editing/properties/part_editors.h"
#include "editing/properties/record_edit.h"
#include "parts/running_index.h"
#include "platform/host/database/entity.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/part_dialogs.h"
#include "platform/records/part_types.h"
#include "store/transaction.h"

namespace {

// Fills a part record from the entity and its label, so that a labelled entity can use the same
// dialog as a part. The entity is open only while this runs, and is closed again before the dialog
// appears.
PartDwp recordOfLabelled(AcDbObjectId id, const CQmLabeledObject& label) {
    const AcDbObjectPointer<AcDbEntity> entity{id};
    PartDwp record;
    record.typeCode = PartType::kLabelledEntity;
    record.handle = entity->handle().ascii();
    record.floorId = static_cast<std::int16_t>(label.floorId);
    record.systemId = static_cast<std::int16_t>(label.systemId);
    record.systemType = static_cast<std::int16_t>(label.systemTypeId);
    record.statusId = getXDataStatusId(entity.get());
    record.hasRunningIndex = getEntityRunningIndex(entity.get(), record.runningIndex);
    record.description = label.description;
    record.userVariable1 = label.userVariable1;
    record.userVariable2 = label.userVariable2;
    record.shownProductCode = label.productCode;
    record.productKey = wideToAstr(label.productCode);
    record.nationalCode = label.nationalCode;
    record.serieId = label.userCode;
    // The first stretch point stands for the position. An entity that yields none leaves the
    // record's position as it was constructed.
    if (AcGePoint3dArray points;
        entity->getStretchPoints(points) == Acad::eOk && !points.isEmpty()) {
        AcGePoint3d position;
        toFloorCoordinates(points[0], position, entity->database());
        record.position = position;
    }
    return record;
}

// Of what the dialog leaves in the record, only the description and the two user variables go back
// to the extended data.
EditOutcome editLabelled(AcDbObjectId id, const CQmLabeledObject& label, bool inXref) {
    RecordEdit edit(recordOfLabelled(id, label));
    if (runPartDialog(edit.edited, id, inXref) == PartDialogCode::kCancelled) {
        return EditOutcome::kCancelled;
    }
    for (const auto& [field, key] :
         {std::pair(&dwptype::description, XDataKey::kDescription),
          std::pair(&dwptype::userVariable1, XDataKey::kUserVariable1),
          std::pair(&dwptype::userVariable2, XDataKey::kUserVariable2)}) {
        // An unchanged text does not open the entity for writing. Where writeLive gives nothing
        // the text is skipped, and the edit still counts as confirmed.
        if (auto* entity = edit.changed(field) ? writeLive<AcDbEntity>(id) : nullptr) {
            setXDataText(entity, key, (edit.edited.*field).str().c_str());
        }
    }
    return EditOutcome::kConfirmed;
}

// One difference is enough for a new mark: a text height going from 2.5 to 3.5 with the rest equal
// answers false, and the mark is replaced.
bool looksAlike(const CQmRevisionMark& first, const CQmRevisionMark& second) {
    return first.revisionVariable == second.revisionVariable && first.markType == second.markType &&
           first.textHeight == second.textHeight && first.textStyle == second.textStyle;
}

bool isConfirmed(CQmRevisionObject& label, bool inXref) {
    return vyldlg_part_properties_qmobject(adsw_acadMainWnd(), label, !inXref) == IDOK;
}

// When replaceRevisionMark answers false, the old mark stays with the smart pointer, which closes
// it on return.
void replaceMark(AcDbObjectId id, const CQmRevisionMark& mark) {
    AcDbObjectPointer<AcDbEntity> old(id, AcDb::kForWrite);
    if (AcDbEntity* entity = old.get(); replaceRevisionMark(entity, mark)) {
        old.release();  // It is closed already, and its successor is open instead.
        entity->close();
    }
}

EditOutcome editRevisionMark(AcDbObjectId id, const CQmRevisionMark& shown, bool inXref) {
    createTextStyleHandler()->publishToSeriesLibrary();
    CQmRevisionMark mark = shown;
    if (!isConfirmed(mark, inXref)) {
        return EditOutcome::kCancelled;
    }
    if (!looksAlike(mark, shown)) {
        replaceMark(id, mark);
    }
    return EditOutcome::kConfirmed;
}

EditOutcome editRevisionCloud(AcDbObjectId id, CQmRevisionObject& cloud, bool inXref) {
    // The dialog changes the cloud in place, so the old variable has to be copied first. It alone
    // decides whether the label is written.
    const ustr shown = cloud.revisionVariable;
    if (!isConfirmed(cloud, inXref)) {
        return EditOutcome::kCancelled;
    }
    if (auto* entity = cloud.revisionVariable != shown ? writeLive<AcDbEntity>(id) : nullptr) {
        writeLabelData(entity, cloud);
    }
    return EditOutcome::kConfirmed;
}

}  // namespace

EditOutcome editLabeledObjectProperties(AcDbObjectId id, bool inXref) {
    // The pointer is a temporary and closes the entity at the end of this statement, so that the
    // editors can open it for writing later.
    const std::unique_ptr<CQmLabel> label = readLabelData(AcDbObjectPointer<AcDbEntity>(id).get());
    if (const auto* labelled = dynamic_cast<CQmLabeledObject*>(label.get())) {
        return editLabelled(id, *labelled, inXref);
    }
    if (const auto* mark = dynamic_cast<CQmRevisionMark*>(label.get())) {
        return editRevisionMark(id, *mark, inXref);
    }
    // A revision mark is also a CQmRevisionObject, so this cast must come after the one for marks;
    // before it, marks would be edited as clouds. A null label fails all three casts and counts as
    // cancelled.
    auto* cloud = dynamic_cast<CQmRevisionObject*>(label.get());
    return cloud ? editRevisionCloud(id, *cloud, inXref) : EditOutcome::kCancelled;
}
