// What a part is, which product it carries, its texts and its status.

#include "annotations/dim_line/property_line.h"
#include "annotations/flow_arrow.h"
#include "annotations/labels/label_data.h"
#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "api/attributes/attribute_context.h"
#include "api/attributes/part_attributes.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "parts/part_dwp.h"
#include "pathway/accessory/accessory.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/segment/segment.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/logging.h"
#include "platform/libraries/zor/project_data.h"
#include "project/floor_origin.h"

using enum AttributeId;

namespace {

// Reads and changes what an entity is: its class, type, product, texts and status. Each public
// function finds the entity through the context as the class it needs, then passes on a value or,
// in the setters, applies context.value(). Most work needs a ZIRNPart, but class requests scan a
// table that also covers other entities, and status requests fall back to the label data kept on
// an entity. Each ClassRow ties a class descriptor to the number reported for it, and the first
// matching row wins, so the order of the table matters.
struct ClassRow {
    // Kept as a function and called at lookup, so that the table can be constexpr although
    // descriptors exist only at run time.
    AcRxClass* (*descriptor)();
    int id;
};

/// Each class stands before its base.
constexpr ClassRow kClasses[] = {
    {ZIRNAccessory::desc, 2501},
    {ZIRNPathwayBox::desc, 2401},
    {ZIRNPathwayComponent::desc, 2402},
    {ZIRNPathwayConnector::desc, 2403},
    {ZIRNPathwayDevice::desc, 2404},
    {ZIRNPathwayFlowNode::desc, 2405},
    {ZIRNPathwaySegment::desc, 2406},
    {ZIRNPathwayObject::desc, 2301},
    {ZIRNPart::desc, 2201},
    {ZIRNPropertyLine::desc, 2602},
    {ZIRNDimLine::desc, 2601},
    {ZIRNFloorOrigo::desc, 2603},
    {ZIRNFlowArrow::desc, 2604},
    {ZIRNSection::desc, 2701},
    {ZIRNSectionMark::desc, 2702},
    {ZIRNSectionPart::desc, 2703},
    {AcDbEntity::desc, 2101},
};

ustr typeNameOf(const ZIRNPart& part) {
    // A pathway object is named from its whole record, any other part from its type number alone.
    return ZIRNPathwayObject::cast(&part) ? duc_typeName(PartDwp(part, RecordMode::kReport))
                                          : duc_typeName(part.partType());
}

void getOwner(AttributeAccessContext& context) {
    // getTypeAttribute lets any part through, but only an accessory has a host, so the class is
    // narrowed here.
    const ZIRNAccessory* accessory = context.require<ZIRNAccessory>();
    if (!accessory) {
        return;
    }
    if (accessory->hostId().isValid()) {
        context.setValue(api::handleTextOfId(accessory->hostId()));
    } else {
        setLastErrorObject(ApiError::kInternal, context.objectId());
    }
}

void getProductClass(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    // The result is optional: an object whose record yields no product class ends in
    // kAttributeNotInObject. The class name is looked up from this same id, so id and name agree.
    if (const auto classId = duc_productClassId(PartDwp(*object, RecordMode::kGeneral))) {
        context.setValue(context.id() == kProductClassId ? narrowToUstr(*classId)
                                                         : zpkb_zpkclassclearname(*classId));
    } else {
        setLastErrorText(ApiError::kAttributeNotInObject, context.path());
    }
}

/// Null unless the entity is one of the host's that stands for a part.
std::unique_ptr<CQmLabeledObject> labelOf(const AcDbEntity* entity) {
    // A null entity is allowed and gives no label, so callers need not test for it.
    std::unique_ptr<CQmLabel> label = entity ? readLabelData(entity) : nullptr;
    if (!label || label->kind() != LabelKind::kLabeledObject) {
        return nullptr;
    }
    // The kind tested above is what makes this static cast valid. The release hands ownership over
    // to the returned pointer, so the label is freed once.
    return std::unique_ptr<CQmLabeledObject>(static_cast<CQmLabeledObject*>(label.release()));
}

// Empty both for an entity that carries no status and for a status id that the lookup does not
// find; getStatusAttribute refuses the two alike.
std::optional<vypstatusdatatype> statusOf(const AcDbEntity* entity) {
    if (const ZIRNPart* part = ZIRNPart::cast(entity)) {
        return vyp_status_find(part->statusId());
    }
    const std::unique_ptr<CQmLabeledObject> label = labelOf(entity);
    return label ? vyp_status_find(label->getStatusID()) : std::nullopt;
}

}  // namespace

void getClassAttribute(AttributeAccessContext& context) {
    if (!context.entity()) {
        return;
    }
    for (const ClassRow& row : kClasses) {
        // isKindOf also accepts derived classes. A box matches its own row and those of
        // ZIRNPathwayObject, ZIRNPart and AcDbEntity; its own comes first, so the answer is 2401.
        // An entity of an unlisted class gets the row of its nearest listed base.
        if (context.entity()->isKindOf(row.descriptor())) {
            // The name is that of the matched row and not of the entity's own class, so it belongs
            // to the number given for kClassId.
            return context.setValue(context.id() == kClassId
                                        ? api::integerText(row.id)
                                        : narrowToUstr(row.descriptor()->name()));
        }
    }
}

void getTypeAttribute(AttributeAccessContext& context) {
    const ZIRNPart* part = context.as<ZIRNPart>();
    if (!part) {
        return context.refuseAttribute();
    }
    switch (context.id()) {
        case kTypeName:
            return context.setValue(typeNameOf(*part));
        case kTypeId:
            // The cast fixes the sign, since plain char may be signed or unsigned: a byte of 255
            // reads as -1 on every platform.
            return context.setValue(api::integerText(static_cast<signed char>(part->partType())));
        case kTypeDefine:
            return context.setValue(narrowToUstr(dwp_class_define(part->partType())));
        case kOwner:
            return getOwner(context);
        case kProductClassId:
        case kProductClassName:
            return getProductClass(context);
        default:
            return context.refuseAttribute();
    }
}

void setTypeAttribute(AttributeAccessContext& context) {
    ZIRNPart* part = context.as<ZIRNPart>();
    if (!part) {
        return context.refuseAttribute();
    }
    const bool byNumber = context.id() == kTypeId;
    // The type comes either as a number or as the define text that kTypeDefine answers; both end
    // as a number and share the check below.
    const int type = byNumber ? api::toInteger(context.value())
                              : dwp_class_ID_from_define(wideToAstr(context.value()));
    // A type exists if it has a define text. Negative numbers are stopped first and never reach
    // that lookup.
    if (type < 0 || dwp_class_define(type).empty()) {
        setLastErrorText(ApiError::kUnknownPartType,
                         byNumber ? api::integerText(type) : context.value());
    } else {
        part->setPartType(static_cast<char>(type));
    }
}

void getProductAttribute(AttributeAccessContext& context) {
    const ZIRNPart* part = context.require<ZIRNPart>();
    if (!part) {
        return;
    }
    const ustr key = narrowToUstr(part->productKey());
    switch (context.id()) {
        case kProductKey:
            return context.setValue(key);
        case kShownProductCode:
            // The shown code takes precedence; while it is empty, the product key answers in its
            // place.
            return context.setValue(part->shownProductCode().empty() ? key
                                                                     : part->shownProductCode());
        case kProductCode:
            return context.setValue(part->projectProductCode());
        // A part's serie id is also the user code of its family.
        case kUserCode:
        case kSerieId:
            return context.setValue(part->serieId());
        default:
            return context.refuseAttribute();
    }
}

void setProductCodeAttribute(AttributeAccessContext& context) {
    if (ZIRNPart* part = context.require<ZIRNPart>()) {
        // Only the shown code is set here; the product key and the project's code are not touched.
        part->setShownProductCode(context.value());
    }
}

void getPartTextAttribute(AttributeAccessContext& context) {
    const ZIRNPart* part = context.require<ZIRNPart>();
    if (!part) {
        return;
    }
    switch (context.id()) {
        case kManufacturer:
            return context.setValue(part->manufacturer());
        case kProductNationalCode:
            return context.setValue(part->getProductText());
        case kDescription:
            return context.setValue(part->description());
        case kUserVariable1:
            return context.setValue(part->userVariable1());
        case kUserVariable2:
            return context.setValue(part->userVariable2());
        case kConsecutiveIndex:
            return context.setValue(api::integerText(part->guidCounter()));
        case kUniqueId:
            return context.setValue(narrowToUstr(part->guidText()));
        default:
            return context.refuseAttribute();
    }
}

// Of the texts that getPartTextAttribute reads, only the description and the two user variables
// can be written; the others are refused.
void setPartTextAttribute(AttributeAccessContext& context) {
    ZIRNPart* part = context.require<ZIRNPart>();
    if (!part) {
        return;
    }
    switch (context.id()) {
        case kDescription:
            return part->setDescription(context.value());
        case kUserVariable1:
            Logging::getGlobal() << "Set(/Part/UserVar1, " << context.value() << ")\n";
            return part->setUserVariable1(context.value());
        case kUserVariable2:
            return part->setUserVariable2(context.value());
        default:
            return context.refuseAttribute();
    }
}

void getStatusAttribute(AttributeAccessContext& context) {
    // Looked up once for all status fields, so they come from one and the same status record.
    const std::optional<vypstatusdatatype> status = statusOf(context.entity());
    if (!status) {
        return context.refuseAttribute();
    }
    switch (context.id()) {
        case kStatusId:
            return context.setValue(api::integerText(status->id));
        case kStatusName:
            return context.setValue(status->name);
        case kStatusDescription:
            return context.setValue(status->description);
        case kStatusLayerVariable:
            return context.setValue(status->layerVariable);
        case kStatusAddsToReports:
            return context.setValue(api::integerText(status->inReports));
        case kStatusLocksSizes:
            return context.setValue(api::integerText(status->sizesLocked));
        default:
            return context.refuseAttribute();
    }
}

void setStatusAttribute(AttributeAccessContext& context) {
    const int id = api::toInteger(context.value());
    // Only ids above 0 must be in the status list. 0 and negative ids skip the lookup and are
    // stored as they are, so an unlisted 7 is refused while 0 passes.
    if (id > 0 && vyp_status_find_index(id) < 0) {
        setLastErrorText(ApiError::kIllegalValue, context.path());
    } else if (ZIRNPart* part = context.as<ZIRNPart>()) {
        part->setStatusId(id);
        // Must follow setStatusId, because the layer belongs to the status and the move has to see
        // the new one.
        moveToItsLayer(*part);
    } else if (const std::unique_ptr<CQmLabeledObject> label = labelOf(context.entity())) {
        label->setStatusID(id);
        // The label is an object of its own, read from the entity, so the new status would be lost
        // without writing it back.
        if (!writeLabelData(context.entity(), *label)) {
            setLastErrorText(ApiError::kSetFailed, context.path());
        }
    }
}
