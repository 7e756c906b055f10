/*
 * Resolves the class name of a selection request once, in the constructor, to either a host class
 * or a range of electrical type codes, and `accepts` then tests each entity against that one
 * result. Host classes are tested by inheritance; electrical ones by asking the electrical module
 * for the entity's type code. A name found in neither table leaves a null class and no range, so
 * nothing passes.
 */
#include "api/requests/class_filter.h"

#include "annotations/dim_line/property_line.h"
#include "annotations/flow_arrow.h"
#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "api/error_codes.h"
#include "drawing/text/text_conversion.h"
#include "pathway/accessory/accessory.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/segment/segment.h"
#include "platform/windows/code_pages.h"
#include "project/floor_origin.h"

namespace {

struct ElectricalClass {
    std::string_view name;
    std::int32_t firstType;
    // A class with a single code leaves this out: `{"CQeCableEntity", 3011}` covers 3011 to 3011.
    std::int32_t lastType = firstType;
};

constexpr ElectricalClass kElectricalClasses[] = {
    {"CQeEntity", kFirstElectricalType, kLastElectricalType},
    {"CQeCableTraySegmentEntity", 3001},
    {"CQeCableTrayConnectorEntity", 3002},
    {"CQeConduitEntity", 3003},
    {"CQeCableEntity", 3011},
    {"CQeCablePacketEntity", 3012},
    {"CQeDeviceEntity", 3021},
    {"CQeSwitchboardEntity", 3022},
    {"CQeCombiboxEntity", 3023},
    {"CQeGeneralSymbolEntity", 3031},
    {"CQeGroupSymbolEntity", 3032},
    {"CQeArrowEntity", 3033},
    {"CQeDimSymbolEntity", 3034},
    {"CQeRevisionMarkEntity", 3035},
    {"CQeSwitchboardAreaEntity", 3036},
    {"CQeBorderEntity", 3037},
    {"CQeBorderArrowEntity", 3038},
    {"CQeDimTextEntity", 3051},
};

const AcRxClass* findSelectableClass(std::string_view name) {
    for (const AcRxClass* each :
         {AcDbEntity::desc(), ZIRNPart::desc(), ZIRNAccessory::desc(), ZIRNPathwayObject::desc(),
          ZIRNPathwayBox::desc(), ZIRNPathwayComponent::desc(), ZIRNPathwayConnector::desc(),
          ZIRNPathwayDevice::desc(), ZIRNPathwayFlowNode::desc(), ZIRNPathwaySegment::desc(),
          ZIRNDimLine::desc(), ZIRNPropertyLine::desc(), ZIRNFloorOrigo::desc(),
          ZIRNFlowArrow::desc(), ZIRNSection::desc(), ZIRNSectionMark::desc(),
          ZIRNSectionPart::desc()}) {
        if (win::equalsIgnoringCase(each->name(), name)) {
            return each;
        }
    }
    // Also the answer for an electrical name, which the constructor looks up separately.
    return nullptr;
}

}  // namespace

ClassFilter::ClassFilter(std::u16string_view name) {
    const astr wanted = wideToAstr(name);
    // An empty name skips the search and takes the base class of all entities, so `isKindOf` holds
    // for whatever is tested.
    class_ = wanted.empty() ? AcDbEntity::desc() : findSelectableClass(wanted);
    for (const ElectricalClass& each : kElectricalClasses) {
        if (win::equalsIgnoringCase(each.name, wanted)) {
            isElectrical_ = true;
            firstType_ = each.firstType;
            lastType_ = each.lastType;
        }
    }
}

bool ClassFilter::accepts(const AcDbEntity& entity) {
    if (!isElectrical_) {
        return class_ && entity.isKindOf(class_);
    }
    // An entity whose type the module cannot tell is turned down, whatever the range.
    std::int32_t type = 0;
    return electrical_.getEntityType(entity, type) == ApiError::kNone && type >= firstType_ &&
           type <= lastType_;
}
