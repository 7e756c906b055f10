/*
 * Stores label records in an entity's extended data and builds them again from there. Writing goes
 * by the label's class, reading by the kind that the entity holds, and both sides work through the
 * small write and read helpers, one field per call. writeLabelDataById opens the entity,
 * writeLabelDataChecked refuses invalid labels, and writeLabelData does the writing. A failed
 * write stops the chain but leaves the earlier fields in place.
 */
#include "annotations/labels/label_data.h"

#include "drawing/extended_data.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/symbol_table.h"

namespace {

using namespace XDataKey;

constexpr std::size_t kLongestText = 500;

bool write(AcDbEntity* entity, const char* key, int number) {
    // The setter's 0 means success; as a bool it lets the writers chain their fields with &&.
    return setXDataInt(entity, key, number) == 0;
}

bool write(AcDbEntity* entity, const char* key, const ustr& text) {
    return setXDataText(entity, key, text.c_str()) == 0;
}

bool writeKindAndSystem(AcDbEntity* entity, const CQmLabel& label) {
    return write(entity, kKind, static_cast<int>(label.kind())) &&
           write(entity, kSystemType, label.systemTypeId) &&
           write(entity, kSubsystemType, label.subsystemTypeId) &&
           write(entity, kSystemId, label.systemId);
}

bool writeLabeledObject(AcDbEntity* entity, const CQmLabeledObject& label) {
    return writeKindAndSystem(entity, label) && write(entity, kUserCode, label.userCode) &&
           write(entity, kProductCode, label.productCode) &&
           write(entity, kNationalCode, label.nationalCode) &&
           write(entity, kDescription, label.description) &&
           write(entity, kUserVariable1, label.userVariable1) &&
           write(entity, kUserVariable2, label.userVariable2) &&
           write(entity, kFloorId, label.floorId) && write(entity, kIfcGuid, label.ifcGuid) &&
           write(entity, kStatusId, label.statusId);
}

bool writeRevisionObject(AcDbEntity* entity, const CQmRevisionObject& label) {
    const auto* mark = dynamic_cast<const CQmRevisionMark*>(&label);
    // Only a mark has a type. For a cloud the cast gives null, and the chain goes on without that
    // field.
    return (!mark || write(entity, kMarkType, mark->markType)) &&
           writeKindAndSystem(entity, label) &&
           write(entity, kSystemTypeName, label.systemTypeName) &&
           write(entity, kSystemName, label.systemName) &&
           write(entity, kRevisionVariable, label.revisionVariable);
}

// Both leave the value alone, and answer false, when the entity has no such field.

bool read(const AcDbEntity* entity, const char* key, int& number) {
    std::int32_t stored = 0;
    // 1 is the one answer that counts as found here, unlike for texts below, where only a negative
    // one means failure.
    if (getXDataInt(entity, key, stored) != 1) {
        return false;
    }
    number = stored;
    return true;
}

bool read(const AcDbEntity* entity, const char* key, ustr& text) {
    ustr stored;
    if (getXDataText(entity, key, stored, kLongestText + 1) < 0) {
        return false;
    }
    text = std::move(stored);
    return true;
}

LabelKind kindOf(const AcDbEntity* entity) {
    // A number without an enumerator survives the cast; it matches none of the kinds tested below,
    // and readLabelData ends with null.
    return static_cast<LabelKind>(getXDataObjectKind(entity));
}

}  // namespace

bool writeLabelData(AcDbEntity* entity, const CQmLabel& label) {
    // The label's class decides, not its kind(). A label of neither class is not written, and the
    // answer is false.
    if (const auto* labeled = dynamic_cast<const CQmLabeledObject*>(&label)) {
        return writeLabeledObject(entity, *labeled);
    }
    const auto* revision = dynamic_cast<const CQmRevisionObject*>(&label);
    return revision && writeRevisionObject(entity, *revision);
}

bool writeLabelDataChecked(AcDbEntity* entity, const CQmLabel& label) {
    return label.isValid() && writeLabelData(entity, label);
}

bool writeLabelDataById(AcDbObjectId id, const CQmLabel& label) {
    const AcDbObjectPointer<AcDbEntity> entity(id, AcDb::kForWrite);
    // The pointer tests false when the entity could not be opened, and closes an opened one on
    // return.
    return entity && writeLabelDataChecked(entity.get(), label);
}

std::unique_ptr<CQmLabel> readLabelData(const AcDbEntity* entity) {
    if (kindOf(entity) == LabelKind::kLabeledObject) {
        return readLabeledObject(entity);
    }
    // Other kinds go here too; those that are no revision come back as null.
    return readRevisionObject(entity);
}

std::unique_ptr<CQmLabeledObject> readLabeledObject(const AcDbEntity* entity) {
    auto label = std::make_unique<CQmLabeledObject>();
    // Type and system id are what makes a label: if one is missing, there is none. The fields read
    // below may be missing and then keep their defaults.
    if (!read(entity, kSystemType, label->systemTypeId) ||
        !read(entity, kSystemId, label->systemId)) {
        return nullptr;
    }
    label->subsystemTypeId = getXDataSystemType(entity);
    read(entity, kUserCode, label->userCode);
    read(entity, kProductCode, label->productCode);
    read(entity, kNationalCode, label->nationalCode);
    read(entity, kDescription, label->description);
    read(entity, kUserVariable1, label->userVariable1);
    read(entity, kUserVariable2, label->userVariable2);
    read(entity, kIfcGuid, label->ifcGuid);
    read(entity, kFloorId, label->floorId);
    read(entity, kStatusId, label->statusId);
    return label;
}

std::unique_ptr<CQmRevisionObject> readRevisionObject(const AcDbEntity* entity) {
    std::unique_ptr<CQmRevisionObject> label;
    const LabelKind kind = kindOf(entity);
    if (kind == LabelKind::kRevisionMark) {
        label = readRevisionMark(entity);
    } else if (kind == LabelKind::kRevisionCloud) {
        label = std::make_unique<CQmRevisionCloud>();
    }
    // Null for an unknown kind, and for a mark that is not a block reference. No field is required
    // here, so a label comes back even with all of them missing.
    if (label) {
        read(entity, kSystemType, label->systemTypeId);
        read(entity, kSubsystemType, label->subsystemTypeId);
        read(entity, kSystemId, label->systemId);
        read(entity, kSystemTypeName, label->systemTypeName);
        read(entity, kSystemName, label->systemName);
        read(entity, kRevisionVariable, label->revisionVariable);
    }
    return label;
}

std::unique_ptr<CQmRevisionMark> readRevisionMark(const AcDbEntity* entity) {
    const AcDbBlockReference* reference = AcDbBlockReference::cast(entity);
    if (!reference) {
        return nullptr;
    }
    auto mark = std::make_unique<CQmRevisionMark>();
    for (const AcDbObjectId id : reference->contentIds()) {
        // Height and style are not written to the extended data; they come from the first text in
        // the block. The pointer fails for an object of another class, so the loop passes over
        // lines and the like.
        if (const AcDbObjectPointer<AcDbText> text{id}) {
            mark->textHeight = text->height();
            if (!text->textStyle().isNull()) {
                mark->textStyle = narrowToUstr(acdbSymbolName(text->textStyle()));
            }
            break;
        }
    }
    read(entity, kMarkType, mark->markType);
    return mark;
}
