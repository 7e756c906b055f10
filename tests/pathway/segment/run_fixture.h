#pragma once

#include "pathway/flow_node/flow_node.h"
#include "tests/support/product/network_office.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/property_text.h"

/// A connected drawing in which flow nodes stand at the ends of runs.
class RunFixture : public ProductFixture {
protected:
    /// Of supply air, along X.
    static AcDbObjectId addNode(const AcGePoint3d& position, int id = 0,
                                int type = FlowNodeType::kNone, const ustr& destination = {}) {
        const AcDbObjectId placed = network::flowNode(position, AcGeVector3d::kXAxis);
        const auto node = openForWrite<ZIRNPathwayFlowNode>(placed);
        node->setNodeId(id);
        node->setFlowNodeType(type);
        node->setDestination(destination, 0);
        return placed;
    }

    static void link(AcDbObjectId first, AcDbObjectId second) {
        openForWrite<ZIRNPathwayObject>(first)->addConnection(second);
        openForWrite<ZIRNPathwayObject>(second)->addConnection(first);
    }

    static auto readRun(AcDbObjectId id) { return openForRead<ZIRNPathwaySegment>(id); }
    static auto writeRun(AcDbObjectId id) { return openForWrite<ZIRNPathwaySegment>(id); }

    static AcDbObjectIdArray neighboursOf(AcDbObjectId id) {
        return openForRead<ZIRNPathwayObject>(id)->connections().ids();
    }

    /// The entity that was appended last, for use after the drawing has been opened anew.
    static AcDbObjectId lastEntity() { return modelSpaceEntities().last(); }
};
