#include "shell/classes.h"

#include <vector>

#include "annotations/dim_line.h"
#include "annotations/flow_arrow.h"
#include "annotations/property_line.h"
#include "annotations/section.h"
#include "annotations/section_mark.h"
#include "annotations/section_part.h"
#include "annotations/void_provision.h"
#include "pathway/accessory.h"
#include "pathway/box.h"
#include "pathway/component.h"
#include "pathway/connector.h"
#include "pathway/device.h"
#include "pathway/flow_node.h"
#include "pathway/segment.h"
#include "project/dwg_project.h"
#include "project/floor_origin.h"
#include "project/legacy/legacy_objects.h"
#include "store/data_object.h"

namespace {

/// Every class that drawings hold, parents before children.
std::vector<AcRxClass*> productClasses() {
    // clang-format off
    return {
        ZIRNPart::desc(),
        ZIRNPathwayObject::desc(),
        ZIRNPathwaySegment::desc(),
        ZIRNPathwayConnector::desc(),
        ZIRNPathwayDevice::desc(),
        ZIRNPathwayComponent::desc(),
        ZIRNPathwayFlowNode::desc(),
        ZIRNPathwayBox::desc(),
        ZIRNFloorOrigo::desc(),
        ZIRNDWG::desc(),
        DataObject::desc(),
        DataObject2::desc(),
        ZIRNDimLine::desc(),
        ZIRNAccessory::desc(),
        ZIRNFlowArrow::desc(),
        ZIRNPropertyLine::desc(),
        ZIRNDW2::desc(),
        ZIRNDWSYS::desc(),
        ZIRN2001::desc(),
        ZIRNSectionPart::desc(),
        ZIRNSectionMark::desc(),
        ZIRNSection::desc(),
        ZIRNDwgProject::desc(),
        ZIRNVoidProvision::desc(),
    };
    // clang-format on
}

}  // namespace

void registerClasses() {
    for (AcRxClass* descriptor : productClasses()) {
        acrxRegisterClass(descriptor);
    }
}

void unregisterClasses() {
    const std::vector<AcRxClass*> classes = productClasses();
    for (auto descriptor = classes.rbegin(); descriptor != classes.rend(); ++descriptor) {
        deleteAcRxClass(*descriptor);
    }
}
