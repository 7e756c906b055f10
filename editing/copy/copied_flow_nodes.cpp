#include "editing/copy/copied_flow_nodes.h"

#include <algorithm>
#include <limits>
#include <map>
#include <unordered_set>
#include <vector>

#include "annotations/dim_line/dim_line.h"
#include "drawing/appending.h"
#include "drawing/database_queries.h"
#include "drawing/text/messages.h"
#include "editing/repair/relink.h"
#include "pathway/accessory/accessory.h"
#include "pathway/connector/connector.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/util/classify.h"
#include "store/transaction.h"

namespace {

/// The flow of a node whose partner is yet to be named.
constexpr double kUnknownFlow = -1;

/// What nodes of the same meaning have in common.
struct NodeKey {
    std::int32_t nodeId;
    int type;
    int systemType;

    auto operator<=>(const NodeKey&) const = default;
};

NodeKey keyOf(const ZIRNPathwayFlowNode& node) {
    const int systemType =
        node.systemType() == SystemType::kExtractAir ? SystemType::kSupplyAir : node.systemType();
    return {node.nodeId(), node.flowNodeType(), systemType};
}

/// The media that run side by side with one, and so pass a floor under the same node id.
std::vector<int> relatedSystemTypes(int systemType) {
    using namespace SystemType;
    switch (systemType) {
        case kHeatingFlow:
            return {kHeatingReturn};
        case kHeatingReturn:
            return {kHeatingFlow};
        case kColdWater:
            return {kHotWater, kCirculationWater};
        case kHotWater:
            return {kColdWater, kCirculationWater};
        case kCirculationWater:
            return {kColdWater, kHotWater};
        default:
            return {};
    }
}

/// The node ids of model space, read in one walk. For nodes that lead out of the drawing it answers
/// as `ZIRNPathwayFlowNode::isNodeIdInUse` does, which walks at every call.
class NodeIdIndex {
public:
    NodeIdIndex() {
        AcDbObjectIdArray ids;
        collectModelSpaceIds(ids, ZIRNPathwayFlowNode::desc());
        for (const AcDbObjectId id : ids) {
            if (const AcDbObjectPointer<ZIRNPathwayFlowNode> node{id}) {
                add(*node);
                lastId_ = std::max(lastId_, node->nodeId());
            }
        }
    }

    void add(const ZIRNPathwayFlowNode& node) {
        ++users_[keyOf(node)];
        knownIds_.insert(node.nodeId());
    }
    void remove(const ZIRNPathwayFlowNode& node) { --users_[keyOf(node)]; }

    bool isInUse(NodeKey key) const {
        if (Classify::systypeIsDuctwork(key.systemType)) {
            key.systemType = SystemType::kSupplyAir;
        }
        const auto found = users_.find(key);
        return found != users_.end() && found->second > 0;
    }

    /// Above all others, while there is room.
    std::int32_t freshId() {
        do {
            lastId_ = lastId_ < std::numeric_limits<std::int32_t>::max() ? lastId_ + 1 : 1;
        } while (knownIds_.contains(lastId_));
        return lastId_;
    }

private:
    std::map<NodeKey, int> users_;
    std::unordered_set<std::int32_t> knownIds_;
    std::int32_t lastId_ = 0;
};

/// Numbers the flow nodes of one copy, in the order of the copy list.
class NodeRenumbering {
public:
    /// Every node is announced before the first is renumbered.
    void announce(const ZIRNPathwayFlowNode& node) { ++copiesByOldKey_[keyOf(node)]; }

    /// False for a node that has lost its partner.
    bool renumber(ZIRNPathwayFlowNode& node) {
        const NodeKey old = keyOf(node);
        const bool pairsHere = old.type == FlowNodeType::kThis;
        index_.remove(node);
        if (pairsHere && copiesByOldKey_[old] != 2) {
            node.setNodeId(0);
            node.setFlowNodeType(FlowNodeType::kNone);
            node.setFlow(0);
            return false;
        }
        node.setNodeId(pairsHere ? idOfPair(old) : idLeadingOut(old));
        if (!pairsHere) {
            node.setFlow(kUnknownFlow);
        }
        newIdsByOldKey_[old].push_back(node.nodeId());
        index_.add(node);
        return true;
    }

private:
    std::int32_t idOfPair(const NodeKey& old) {
        const std::vector<std::int32_t>& given = newIdsByOldKey_[old];
        return given.empty() ? index_.freshId() : given.front();
    }

    /// That of an earlier copy which shared its old id with this one; else the old id, if free.
    std::int32_t idLeadingOut(const NodeKey& old) {
        if (old.nodeId <= 0) {
            return index_.freshId();
        }
        const auto isFree = [&](std::int32_t id) {
            return !index_.isInUse({id, old.type, old.systemType});
        };
        for (const NodeKey& companion : companionsOf(old)) {
            const std::vector<std::int32_t>& given = newIdsByOldKey_[companion];
            if (const auto id = std::ranges::find_if(given, isFree); id != given.end()) {
                return *id;
            }
        }
        return isFree(old.nodeId) ? old.nodeId : index_.freshId();
    }

    /// The other end of the same riser, then the related media.
    static std::vector<NodeKey> companionsOf(const NodeKey& key) {
        std::vector<NodeKey> companions;
        if (key.type == FlowNodeType::kUp) {
            companions.push_back({key.nodeId, FlowNodeType::kDown, key.systemType});
        } else if (key.type == FlowNodeType::kDown) {
            companions.push_back({key.nodeId, FlowNodeType::kUp, key.systemType});
        }
        for (const int systemType : relatedSystemTypes(key.systemType)) {
            companions.push_back({key.nodeId, key.type, systemType});
        }
        return companions;
    }

    NodeIdIndex index_;
    std::map<NodeKey, int> copiesByOldKey_;
    std::map<NodeKey, std::vector<std::int32_t>> newIdsByOldKey_;
};

/// Those that have a partner. They stay open in the caller's transaction.
std::vector<const ZIRNPathwayFlowNode*> partneredNodesAmong(const AcDbObjectIdArray& copies) {
    std::vector<const ZIRNPathwayFlowNode*> nodes;
    for (const AcDbObjectId id : copies) {
        const auto* copy = readLive<AcDbObject>(id);
        const ZIRNPathwayFlowNode* node = ZIRNPathwayFlowNode::cast(copy);
        if (!copy) {
            printText("WARNING:Cannot update flownode (read)\n");
        } else if (node && node->flowNodeType() != FlowNodeType::kNone) {
            nodes.push_back(node);
        }
    }
    return nodes;
}

bool handOverNeighbours(const ZIRNPathwayObject& node, ZIRNPathwayConnector& end) {
    for (const AcDbObjectId id : node.connections()) {
        auto* neighbour = writeLive<ZIRNPathwayObject>(id);
        if (!neighbour) {
            return false;
        }
        if (!neighbour->replaceConnection(node.objectId(), end.objectId())) {
            neighbour->addConnection(end.objectId());
        }
        end.connectAtPoint(id, neighbour->position() - node.position());
    }
    return true;
}

/// False when one of them lies on a locked layer, and so would keep naming the node.
bool handOverAttachments(const ZIRNPathwayObject& node, ZIRNPathwayConnector& end) {
    AcDbObjectIdArray ids;
    node.getReferenceIds(ids);
    node.getAttachedAccessories(ids);
    for (const AcDbObjectId id : ids) {
        AcDbObject* object = writeLive<AcDbObject>(id);
        if (!object && readLive<AcDbObject>(id)) {
            return false;
        }
        if (ZIRNDimLine* line = ZIRNDimLine::cast(object)) {
            line->replaceAttached(node.objectId(), end.objectId());
            end.addReference(id);
        } else if (ZIRNAccessory* accessory = ZIRNAccessory::cast(object)) {
            accessory->setHostId(end.objectId());
            end.addAttachedAccessory(id);
        }
    }
    return true;
}

/// Null on failure, after which the caller must abort its transaction.
AcDbObjectId replaceByOpenEnd(AcDbObjectId nodeId) {
    auto* node = writeLive<ZIRNPathwayObject>(nodeId);
    if (!node) {
        return {};
    }
    const auto end = acdbNewObject<ZIRNPathwayConnector>(node->position(), node->direction(),
                                                         PartType::kOpenEnd);
    AcDbObjectId endId;
    if (appendToModelSpace(endId, end.get()) != Acad::eOk || !handOverNeighbours(*node, *end) ||
        !handOverAttachments(*node, *end)) {
        return {};
    }
    end->setSystemType(node->systemType());
    end->setSystemId(node->systemId());
    node->erase();
    return endId;
}

}  // namespace

void updateCopiedFlowNodes(const AcDbObjectIdArray& copies, AcDbObjectIdArray& unpaired) {
    closeLeftOpenObjects(copies);
    unpaired.clear();
    Transaction transaction;
    const std::vector<const ZIRNPathwayFlowNode*> nodes = partneredNodesAmong(copies);
    if (nodes.empty()) {
        return;
    }

    NodeRenumbering renumbering;
    for (const ZIRNPathwayFlowNode* node : nodes) {
        renumbering.announce(*node);
    }
    for (const ZIRNPathwayFlowNode* copy : nodes) {
        auto* node = writeLive<ZIRNPathwayFlowNode>(copy->objectId());
        if (!node) {
            printText("WARNING:Cannot update flownodes (write)\n");
            continue;
        }
        node->setDestination({}, 0);
        node->setUserPressureDrop(0);
        if (!renumbering.renumber(*node)) {
            unpaired.append(node->objectId());
        }
    }
    transaction.commit();
}

bool replaceFlowNodesByConnectors(const AcDbObjectIdArray& nodes) {
    Transaction transaction;

    AcDbObjectIdArray ends;
    for (const AcDbObjectId node : nodes) {
        ends.append(replaceByOpenEnd(node));
        if (ends.last().isNull()) {
            return false;
        }
    }
    dropPathwayCaches(ends);
    redimensionConnectors(ends);
    transaction.commit();
    return true;
}
