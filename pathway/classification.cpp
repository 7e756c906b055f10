/*
 * Answers what an entity is, which system it belongs to and which display settings suit it. Class
 * questions rest on runtime casts, so a null entity simply matches no class. The system of an
 * accessory is that of the object which finally carries it, found by following the hosts. The
 * three by-layer checks share one test, which asks displayKindApplies before it looks for a layer.
 */
#include "pathway/classification.h"

#include <set>

#include "drawing/extended_data.h"
#include "drawing/styles/symbol_tables.h"
#include "pathway/accessory/accessory.h"
#include "pathway/base/class_code.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/project.h"

namespace {

bool isUsable(bool isByLayer, int displayKind, const AcDbEntity* entity) {
    const bool isDisplayKind =
        displayKind >= LayerKind::kSingleLine && displayKind <= LayerKind::kSolid;
    // The order matters: displayKindApplies refuses a null entity, so the cast behind it is not
    // followed for one. A setting that is not by layer needs no layer of this kind, but the
    // display kind must still be in range and suit the entity.
    return isDisplayKind && displayKindApplies(displayKind, entity) &&
           (!isByLayer || !ZIRNPart::cast(entity)->layerIdOfKind(displayKind).isNull());
}

/// The object itself, or the one that carries it. In a damaged drawing accessories may carry each
/// other.
AcDbObjectPointer<ZIRNPathwayObject> openCarrierOf(AcDbObjectId id) {
    std::set<AcDbObjectId> passed;
    // Climbs from accessory to host until the id names no accessory. If A sits on B and B on A,
    // the second visit to A fails to enter the set, and an empty pointer is answered instead of
    // looping for ever.
    while (const AcDbObjectPointer<ZIRNAccessory> accessory{id}) {
        if (!passed.insert(id).second) {
            return {};
        }
        id = accessory->hostId();
    }
    return AcDbObjectPointer<ZIRNPathwayObject>(id);
}

}  // namespace

bool isPathwayObject(const AcDbEntity* entity) {
    return ZIRNPathwayObject::cast(entity) != nullptr;
}

bool isProductEntity(const AcDbEntity* entity) {
    const EntityKind kind = entityKindOf(entity);
    // An entity of none of these kinds still counts when it bears the extended data.
    return isPartKind(kind) || kind == EntityKind::kDimLine || kind == EntityKind::kSection ||
           kind == EntityKind::kSectionMark || kind == EntityKind::kVoidProvision ||
           (entity && hasZirnXData(entity));
}

bool isProductEntityId(AcDbObjectId id) {
    // The temporary pointer lives to the end of the whole expression, so the entity is still open
    // while it is examined.
    return isProductEntity(AcDbObjectPointer<AcDbEntity>(id).get());
}

bool classifyPathwayObject(AcDbObject* object, ZIRNPathwayConnector*& connector,
                           ZIRNPathwayDevice*& device, ZIRNPathwayComponent*& component,
                           ZIRNPathwayFlowNode*& flowNode, ZIRNPathwayBox*& box) {
    // Each pointer is overwritten, with null where the class does not match, so nothing the caller
    // had in them survives.
    connector = ZIRNPathwayConnector::cast(object);
    device = ZIRNPathwayDevice::cast(object);
    component = ZIRNPathwayComponent::cast(object);
    flowNode = ZIRNPathwayFlowNode::cast(object);
    box = ZIRNPathwayBox::cast(object);
    return connector || device || component || flowNode || box;
}

bool displayKindApplies(int displayKind, const AcDbEntity* entity) {
    // An accessory has the single line display alone; a pathway object accepts any kind here,
    // since isUsable checks the range.
    return ZIRNAccessory::cast(entity) ? displayKind == LayerKind::kSingleLine
                                       : isPathwayObject(entity);
}

bool checkByLayerLinetype(std::u16string_view linetype, int displayKind, const AcDbEntity* entity) {
    // An empty name passes at once, whatever the entity or display kind. Otherwise by-layer is
    // recognised without regard to case.
    return linetype.empty() ||
           isUsable(qm_wcsicmp(linetype, kByLayerLinetypeName) == 0, displayKind, entity);
}

bool checkByLayerColour(int colour, int displayKind, const AcDbEntity* entity) {
    return isUsable(colour == AcDb::kColorByLayer, displayKind, entity);
}

bool checkByLayerLineweight(int lineweight, int displayKind, const AcDbEntity* entity) {
    return isUsable(lineweight == AcDb::kLnWtByLayer, displayKind, entity);
}

std::uint16_t partSystemId(AcDbObjectId id) {
    const auto carrier = openCarrierOf(id);
    return carrier ? static_cast<std::uint16_t>(carrier->systemId()) : kNoSystem;
}

std::uint16_t partSystemType(AcDbObjectId id) {
    const auto carrier = openCarrierOf(id);
    return carrier ? static_cast<std::uint16_t>(carrier->systemType()) : kNoSystem;
}

std::span<const std::int16_t> companionSystemTypes(int systemType) {
    using namespace SystemType;
    // The arrays are static because the answer is a span that merely points to them. No type lists
    // itself, and the relation holds both ways: a type added to one list belongs in its partner's
    // as well.
    static constexpr std::int16_t kOfFlow[] = {kHeatingReturn};
    static constexpr std::int16_t kOfReturn[] = {kHeatingFlow};
    static constexpr std::int16_t kOfCold[] = {kHotWater, kCirculationWater};
    static constexpr std::int16_t kOfHot[] = {kColdWater, kCirculationWater};
    static constexpr std::int16_t kOfCirculation[] = {kColdWater, kHotWater};
    switch (systemType) {
        case kHeatingFlow:
            return kOfFlow;
        case kHeatingReturn:
            return kOfReturn;
        case kColdWater:
            return kOfCold;
        case kHotWater:
            return kOfHot;
        case kCirculationWater:
            return kOfCirculation;
        default:
            return {};
    }
}

bool isSystemUndefined(int systemId) {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    // Without a project there is no list to look in, so any system counts as undefined.
    return !project || std::ranges::none_of(project->systems(), [systemId](const auto& system) {
        return system.code == systemId;
    });
}

char partSymbolLetter(char partType, int systemType) {
    if (partType == PartType::kLabel) {
        return LayerClass::kLabel;
    }
    if (partType == PartType::kDimensionLine) {
        // A negative system type is replaced by supply air, so -1 gives the same letter as
        // kSupplyAir.
        return classCodeOf(partType, systemType < 0 ? SystemType::kSupplyAir : systemType);
    }
    // In no system, every part but the floor origin has the default class.
    return classCodeOf(partType == PartType::kFloorOrigin ? partType : PartType::kSegment,
                       SystemType::kNone);
}

DisplayOverrides getDisplayOverrides(AcDbDatabase* database) {
    if (!database) {
        return {};
    }
    ProjectDisplaySettings settings = ProjectDisplaySettings::builtIn();
    // Both ways start from the built-in settings, which therefore remain when the working database
    // has no project. Another drawing's settings are read from its database, because the open
    // project speaks for the working one alone.
    if (database != acdbWorkingDatabase()) {
        getAnnotationSettings(database, settings);
    } else if (const ZIRNProject* project = ZIRNProject::ofDatabase()) {
        project->getAnnotationSettings(settings);
    }
    return {settings.overrideColour, settings.overrideLinetypeId};
}
