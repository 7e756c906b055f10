/*
 * Registers the module's object classes with the host and removes them again, both from the one
 * list that productClasses builds. Registration walks the list forwards, so a parent is known
 * before a child refers to it, and removal walks it backwards. A new class therefore needs a
 * single entry, placed somewhere after its parent.
 */
#include "shell/classes.h"

#include <vector>

#include "annotations/dim_line/dim_line.h"
#include "annotations/dim_line/property_line.h"
#include "annotations/flow_arrow.h"
#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "pathway/accessory/accessory.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/segment/segment.h"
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
    // Kept in a local because each call of productClasses builds a new vector, and rbegin and rend
    // must belong to the same one.
    const std::vector<AcRxClass*> classes = productClasses();
    for (auto descriptor = classes.rbegin(); descriptor != classes.rend(); ++descriptor) {
        // ZIRNPathwaySegment goes before ZIRNPathwayObject, and ZIRNPart goes last, so no parent
        // is deleted while a child still depends on it.
        deleteAcRxClass(*descriptor);
    }
}
