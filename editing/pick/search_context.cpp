/*
 * Applies a set of option bits to the candidates of a pick, in stages. The host's filter sorts
 * roughly by entity type, `acceptObject` then judges each object by kind and system, and
 * `filterCandidates` weighs the remaining ones against each other. `isConnectable` comes last and
 * compares with the wanted system type and with the first object picked, so the picks must be
 * reported in order. The functions at the end build contexts with ready-made options.
 */
#include "editing/pick/search_context.h"

#include <algorithm>
#include <array>
#include <unordered_set>
#include <utility>

#include "annotations/section/section_part.h"
#include "drawing/extended_data.h"
#include "drawing/modules/optional_modules.h"
#include "editing/pick/search_area.h"
#include "pathway/accessory/accessory.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/selection.h"
#include "platform/libraries/util/classify.h"

using namespace SearchOption;

namespace {

using IdSet = std::unordered_set<AcDbObjectId>;
using OpenObject = AcDbObjectPointer<ZIRNPathwayObject>;

constexpr std::uint32_t kOtherEntities = kElectricalObjects | kLabelledEntities | kPlainEntities;
constexpr std::uint32_t kSolidParts = kSegments | kConnectors | kDevices | kComponents | kBoxes;
constexpr std::uint32_t kNetworkParts = kSolidParts | kTypedFlowNodes | kUntypedFlowNodes;

// The most objects that a walk tests, the first step included; a reference further off is not
// found.
constexpr int kMostStepsToReference = 1000;

struct FilterEntry {
    std::uint32_t option;
    const char* entityType;
};

// Several options can share one type name, as the flow nodes do, since the host cannot tell them
// apart; `acceptObject` makes the finer distinction. The entries with "*" let every type through.
constexpr FilterEntry kFilterEntries[] = {
    {kConnectors, "ZIRNPATHWAYCONNECTOR"},
    {kDevices, "ZIRNPATHWAYDEVICE"},
    {kSegments, "ZIRNPATHWAYSEGMENT"},
    {kComponents, "ZIRNPATHWAYCOMPONENT"},
    {kTypedFlowNodes, "ZIRNPATHWAYFLOWNODE"},
    {kDirectedFlowNodes, "ZIRNPATHWAYFLOWNODE"},
    {kUntypedFlowNodes, "ZIRNPATHWAYFLOWNODE"},
    {kBoxes, "ZIRNPATHWAYBOX"},
    {kAccessories, "ZIRNACCESSORY"},
    {kDimLines, "ZIRNDIMLINE"},
    {kSectionParts, "ZIRNSECTIONPART"},
    {kOwnSectionParts, "ZIRNSECTIONPART"},
    {kSections, "ZIRNSECTION"},
    {kSectionMarks, "ZIRNSECTIONMARK"},
    {kVoidProvisions, "ZIRNVOIDPROVISION"},
    {kElectricalObjects, "*"},
    {kLabelledEntities, "*"},
    {kPlainEntities, "*"},
};

/// Stands for an entry that is not wanted, so that the alternatives are never empty.
constexpr char kFiller[] = "POINT";

// Where a run and a part connected to it were both hit, the part is preferred. The neighbours of
// all parts are gathered first, because a run may stand before its part in the list. A run beside
// a part stays only if its description along the line of sight has end points.
void dropRunsBesideTheirParts(AcDbObjectIdArray& ids, const ReferenceLine& sight) {
    IdSet neighbours;
    for (const AcDbObjectId id : ids) {
        if (const OpenObject object{id}; object && object->entityKind() != EntityKind::kSegment) {
            neighbours.insert(object->connections().begin(), object->connections().end());
        }
    }
    std::erase_if(ids, [&](AcDbObjectId id) {
        if (!neighbours.contains(id) || !AcDbObjectPointer<ZIRNPathwaySegment>(id)) {
            return false;
        }
        const std::optional<ConnectionInfoEx> run = describeAlong(sight, id);
        return !run || !run->hasEndPoints();
    });
}

/// The last object before the reference; null when the way branches, ends or comes back.
AcDbObjectId walkToReference(AcDbObjectId reference, AcDbObjectId start, AcDbObjectId firstStep) {
    AcDbObjectId previous = start;
    AcDbObjectId current = firstStep;
    for (int step = 0; step < kMostStepsToReference; ++step) {
        // Tested before the connections are counted, so that the reference itself may be a branch
        // or an end.
        if (current == reference) {
            return previous;
        }
        const OpenObject object{current};
        // Back at the start, not a pathway object, or no clear way on.
        if (current == start || !object || object->connectionCount() != 2) {
            break;
        }
        const AcDbObjectIdArray& ends = object->connections().ids();
        // Goes on to the end that it did not come from: arriving from A at an object with the ends
        // A and B, it moves to B. The index is worked out with the old `previous`, before the
        // assignment changes it.
        previous = std::exchange(current, ends[ends[0] == previous ? 1 : 0]);
    }
    return {};
}

// Replaces each candidate by the object next to the reference on the way to it. In a chain R, A,
// B, C with the reference R, a hit on A, B or C gives A, and hits on several of them give it once.
// Candidates from which no unbranched way leads to the reference drop out.
AcDbObjectIdArray neighboursLeadingTo(AcDbObjectId reference, const AcDbObjectIdArray& ids) {
    AcDbObjectIdArray neighbours;
    for (const AcDbObjectId id : ids) {
        const OpenObject object{id};
        if (!object) {
            continue;
        }
        for (const AcDbObjectId step : object->connections()) {
            if (const AcDbObjectId found = walkToReference(reference, id, step); !found.isNull()) {
                if (!neighbours.contains(found)) {
                    neighbours.append(found);
                }
                // One direction that arrives is enough; the other connections are not tried.
                break;
            }
        }
    }
    return neighbours;
}

/// Parts that join several lines of a trade, such as flow and return.
bool joinsHeatingLines(char letter) {
    using namespace PartType;
    return letter == kRadiatorStub || letter == kOtherPipeComponent || letter == kRadiator ||
           letter == kPipeEquipment;
}

/// Nothing for a part that lies in one water line only.
std::optional<bool> takesWaterLine(char letter, int systemType) {
    // True and false are answers for parts that join several lines. The empty answer is a third
    // case, for which the caller compares the system types exactly.
    switch (letter) {
        case PartType::kRadiator:
        case PartType::kHotCirculationStub:
            return systemType == SystemType::kHotWater ||
                   systemType == SystemType::kCirculationWater;
        case PartType::kWaterDevice:
        case PartType::kColdHotStub:
            return systemType == SystemType::kColdWater || systemType == SystemType::kHotWater;
        case PartType::kRadiatorStub:
        case PartType::kPipeEquipment:
            return true;
        default:
            return std::nullopt;
    }
}

// For heating and water, a part that lies in one line needs exactly the wanted type, while a part
// that joins lines may have another. The other families are compared as families only.
bool isSystemTypeCompatible(const ZIRNPathwayObject& object, int wanted) {
    using namespace Classify;
    const int own = object.systemType();
    const char letter = object.partType();
    if (systypeIsHeat(wanted)) {
        if (!joinsHeatingLines(letter)) {
            return own == wanted;
        }
        // A joining part that can be connected must itself belong to a heating system; one that
        // cannot is not held to that here.
        if (partCanBeConnected(letter) && !systypeIsHeat(own)) {
            return false;
        }
    } else if (systypeIsWater(wanted)) {
        const std::optional<bool> takesLine = takesWaterLine(letter, wanted);
        if (!takesLine) {
            return own == wanted;
        }
        if (!*takesLine || (partCanBeConnected(letter) && !systypeIsWater(own))) {
            return false;
        }
    }
    // For each family, if the wanted type belongs to it, the object's own type must too. A wanted
    // sewer type thus accepts another sewer type but no ductwork, and a wanted type outside these
    // families passes.
    return std::ranges::all_of(
        std::array{systypeIsSewer, systypeIsSprinkler, systypeIsDuctwork, systypeIsPipe},
        [&](auto isOfFamily) { return !isOfFamily(wanted) || isOfFamily(own); });
}

}  // namespace

CircleSearchContext::CircleSearchContext(std::uint32_t options, int systemId,
                                         AcDbObjectId reference, AcDbObjectIdArray exclusions)
    : options_(options),
      systemId_(systemId),
      reference_(reference),
      exclusions_(std::move(exclusions)) {}

// The chain belongs to `filter_`, so the pointer holds only until the next call or the end of the
// context. Null means that the host filters nothing.
const resbuf* CircleSearchContext::buildFilter() {
    if (has(kEverything)) {
        return nullptr;
    }
    ResultChainBuilder chain;
    chain.add({kFilterOperator, "<or"});
    for (const auto& [option, entityType] : kFilterEntries) {
        // Unwanted options put the filler in their place, so the host may return points that
        // nobody asked for; `acceptObject` still has to judge them.
        chain.add({kFilterEntityType, has(option) ? entityType : kFiller});
    }
    chain.add({kFilterOperator, "or>"});
    filter_ = chain.take();
    return filter_.get();
}

// Parts have to pass by kind and by system, other entities by kind alone. An id that cannot be
// opened is refused, except under `kEverything`, which does not look.
bool CircleSearchContext::acceptObject(AcDbObjectId id) const {
    if (has(kEverything)) {
        return true;
    }
    const AcDbObjectPointer<AcDbEntity> entity{id};
    if (const ZIRNPart* part = ZIRNPart::cast(entity.get())) {
        return acceptsKindOf(*part) && acceptsSystemOf(*part);
    }
    return entity && acceptsOther(*entity);
}

bool CircleSearchContext::acceptsKindOf(const ZIRNPart& part) const {
    const bool isOpenEnd = part.partType() == PartType::kOpenEnd;
    // Comes before the kinds, so an open end passes with `kOpenEnds` even when connectors are not
    // wanted or `kWithoutOpenEnds` is set.
    if (isOpenEnd && has(kOpenEnds)) {
        return true;
    }
    switch (part.entityKind()) {
        case EntityKind::kConnector:
            return has(kConnectors) && !(isOpenEnd && has(kWithoutOpenEnds));
        case EntityKind::kFlowNode:
            return acceptsFlowNode(ZIRNPathwayFlowNode::cast(&part)->flowNodeType());
        case EntityKind::kDevice:
            return has(kDevices);
        case EntityKind::kComponent:
            return has(kComponents);
        case EntityKind::kBox:
            return has(kBoxes);
        case EntityKind::kSegment:
            return has(kSegments);
        case EntityKind::kAccessory:
            return has(kAccessories);
        default:
            return false;
    }
}

bool CircleSearchContext::acceptsFlowNode(int nodeType) const {
    // This option overrides the other two: with it, the typed and untyped options no longer count.
    // The comparison relies on the numeric order of the node types.
    if (has(kDirectedFlowNodes)) {
        return nodeType > FlowNodeType::kThis;
    }
    return has(nodeType == FlowNodeType::kNone ? kUntypedFlowNodes : kTypedFlowNodes);
}

bool CircleSearchContext::acceptsSystemOf(const ZIRNPart& part) const {
    const auto acceptsTypeOf = [this](const ZIRNPathwayObject& object) {
        // System types from `kOffset` upwards need an option of their own.
        return object.systemType() < SystemType::kOffset || has(kOffsetSystemTypes);
    };
    if (const auto* object = ZIRNPathwayObject::cast(&part)) {
        // A system id below 1 stands for any system.
        return (systemId_ < 1 || object->systemId() == systemId_) && acceptsTypeOf(*object);
    }
    if (const auto* accessory = ZIRNAccessory::cast(&part)) {
        // An accessory is judged by the system type of its host, whose system id is not compared.
        // If the host cannot be opened, the accessory is refused.
        const OpenObject host{accessory->hostId()};
        return host && acceptsTypeOf(*host);
    }
    return true;
}

bool CircleSearchContext::acceptsOther(const AcDbEntity& entity) const {
    switch (entityKindOf(&entity)) {
        case EntityKind::kDimLine:
            return has(kDimLines);
        case EntityKind::kSectionPart:
            // `kOwnSectionParts` narrows the choice and takes precedence over `kSectionParts` when
            // both are set.
            return has(kOwnSectionParts) ? ZIRNSectionPart::cast(&entity)->fromTav()
                                         : has(kSectionParts);
        case EntityKind::kSection:
            return has(kSections);
        case EntityKind::kSectionMark:
            return has(kSectionMarks);
        case EntityKind::kVoidProvision:
            return has(kVoidProvisions);
        default:
            // Asked first, so that an electrical object counts as neither a labelled nor a plain
            // entity.
            if (qmeInterface().isCarrierOrEquipment(entity.objectId())) {
                return has(kElectricalObjects);
            }
            return has(hasZirnXData(&entity) ? kLabelledEntities : kPlainEntities);
    }
}

// The order matters. Runs are dropped while excluded parts are still in the list, so an excluded
// part also displaces the runs beside it. The walk to the reference comes last, because it
// replaces the candidates by neighbours of the reference.
void CircleSearchContext::filterCandidates(AcDbObjectIdArray& ids, const ISearchArea& area) const {
    dropRunsBesideTheirParts(ids, area.referenceLine());
    const IdSet excluded(exclusions_.begin(), exclusions_.end());
    std::erase_if(ids, [&](AcDbObjectId id) { return excluded.contains(id); });
    if (!reference_.isNull()) {
        ids = neighboursLeadingTo(reference_, ids);
    }
}

bool CircleSearchContext::isConnectable(AcDbObjectId id, int systemType) const {
    if (has(kEverything)) {
        return true;
    }
    const AcDbObjectPointer<AcDbEntity> entity{id};
    if (const ZIRNPart* part = ZIRNPart::cast(entity.get())) {
        const auto* object = ZIRNPathwayObject::cast(part);
        // A system type below 1 skips the comparison, as does a part that is no pathway object,
        // but the first pick is compared in either case.
        return (!object || systemType < 1 || isSystemTypeCompatible(*object, systemType)) &&
               isSameKindAsFirstPick(*part);
    }
    switch (entityKindOf(entity.get())) {
        case EntityKind::kDimLine:
        case EntityKind::kSection:
        case EntityKind::kSectionPart:
        case EntityKind::kSectionMark:
        case EntityKind::kVoidProvision:
            return true;
        default:
            // A block reference passes without any option for other entities.
            return entity && (AcDbBlockReference::cast(entity.get()) || has(kOtherEntities));
    }
}

bool CircleSearchContext::isSameKindAsFirstPick(const ZIRNPart& candidate) const {
    // Before the first pick the id is null and nothing opens, so every candidate passes. The same
    // holds when the first object can no longer be opened.
    const AcDbObjectPointer<ZIRNPart> first{picked_.empty() ? AcDbObjectId() : picked_.first()};
    if (!first) {
        return true;
    }
    if (first->isA() != candidate.isA()) {
        return false;
    }
    // An open end goes only with another open end, although both may share a class with other
    // connectors.
    if (first->partType() == PartType::kOpenEnd || candidate.partType() == PartType::kOpenEnd) {
        return first->partType() == candidate.partType();
    }
    if (const auto* run = ZIRNPathwaySegment::cast(&candidate)) {
        // Both are runs, since their classes were found equal above, so the second cast cannot
        // give null. Vertical runs go with vertical ones and the rest with the rest.
        return run->isVertical() == ZIRNPathwaySegment::cast(first.get())->isVertical();
    }
    // A device matches only itself; for the other kinds the tests above are enough.
    return candidate.entityKind() != EntityKind::kDevice || &candidate == first.get();
}

SearchContextPtr newPathwayAndModuleSearchContext() {
    return std::make_unique<CircleSearchContext>(kSolidParts | kElectricalObjects);
}

SearchContextPtr newPartSearchContext() {
    return std::make_unique<CircleSearchContext>(kNetworkParts | kAccessories | kVoidProvisions |
                                                 kLabelledEntities);
}

SearchContextPtr newDrawingObjectSearchContext() {
    return std::make_unique<CircleSearchContext>(kNetworkParts | kAccessories | kDimLines |
                                                 kSectionParts | kSections | kSectionMarks);
}

SearchContextPtr newNetworkPartSearchContext() {
    return std::make_unique<CircleSearchContext>(kNetworkParts);
}

// If the object cannot be opened as a pathway object, parts of any system are accepted.
SearchContextPtr newSameSystemSearchContext(AcDbObjectId id) {
    const OpenObject object{id};
    return std::make_unique<CircleSearchContext>(
        kNetworkParts, object ? object->systemId() : CircleSearchContext::kAnySystem);
}

SearchContextPtr newSectionMarkSearchContext() {
    return std::make_unique<CircleSearchContext>(kSectionMarks);
}

SearchContextPtr newSectionSearchContext() {
    return std::make_unique<CircleSearchContext>(kSections);
}

SearchContextPtr newConnectorSearchContext() {
    return std::make_unique<CircleSearchContext>(kConnectors);
}

// The object serves as the reference, so a run picked further along the line is led back to the
// neighbour of that object.
SearchContextPtr newAdjacentSegmentSearchContext(AcDbObjectId id) {
    return std::make_unique<CircleSearchContext>(kSegments, CircleSearchContext::kAnySystem, id);
}

// Neither the host's filter nor the tests of single objects restrict this context, but runs beside
// a part that was hit are still dropped.
SearchContextPtr newUnfilteredSearchContext() {
    return std::make_unique<CircleSearchContext>(kEverything);
}
