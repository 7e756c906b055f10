#pragma once

#include "pathway/flow_node.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

/// A connected drawing in which flow nodes stand at the ends of runs.
class RunFixture : public ProductFixture {
protected:
    /// Of supply air, along X.
    static AcDbObjectId addNode(const AcGePoint3d& position, int id = 0,
                                int type = FlowNodeType::kNone, const ustr& destination = {}) {
        auto node = std::make_unique<ZIRNPathwayFlowNode>();
        node->setPartType(PartType::kFlowNode);
        node->setPosition(position);
        node->setDirection(AcGeVector3d::kZAxis);
        node->setNodeDirection(AcGeVector3d::kXAxis);
        node->setNodeId(id);
        node->setFlowNodeType(type);
        network::putInSystem(*node, network::spiro(250));
        const AcDbObjectId placed = network::add(std::move(node));
        openForWrite<ZIRNPathwayFlowNode>(placed)->setDestination(destination, 0);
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

    static std::string field(AcDbObjectId id, const char (&code)[3],
                             const PropertyFormat& format = {}) {
        ustr text;
        openForRead<ZIRNPart>(id)->formatPropertyValue(propertyCode(code), text, format);
        return TCHAR2utf8(text);
    }

    /// The entity that was appended last, for use after the drawing has been opened anew.
    static AcDbObjectId lastEntity() { return modelSpaceEntities().last(); }
};
