#include "editing/copy/copied_network.h"

#include <algorithm>
#include <deque>

#include "annotations/dim_line/dim_line.h"
#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "editing/repair/id_list.h"
#include "editing/repair/relink.h"
#include "pathway/accessory/accessory.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/runs_to_ports.h"
#include "pathway/segment/grille_fix.h"
#include "pathway/segment/segment.h"
#include "store/transaction.h"

namespace {

IdList indexed(const AcDbObjectIdArray& ids) {
    IdList list;
    list.add(ids);
    return list;
}

void dropErased(AcDbObjectIdArray& ids) {
    AcDbObjectIdArray living;
    for (const AcDbObjectId id : ids) {
        if (!id.isErased()) {
            living.append(id);
        }
    }
    ids = std::move(living);
}

// Links that leave a set.

/// One of the lists in which a class of object names others.
template <class Owner>
struct LinkList {
    void (Owner::*get)(AcDbObjectIdArray&) const;
    bool (Owner::*remove)(AcDbObjectId);

    /// Empty for an object of another class.
    AcDbObjectIdArray leaving(const AcDbObject& object, const IdList& set) const {
        AcDbObjectIdArray links;
        if (const Owner* owner = Owner::cast(&object)) {
            (owner->*get)(links);
        }
        AcDbObjectIdArray outside;
        for (const AcDbObjectId id : links) {
            if (!set.contains(id)) {
                outside.append(id);
            }
        }
        return outside;
    }

    void cut(AcDbObject& object, const IdList& set) const {
        for (const AcDbObjectId id : leaving(object, set)) {
            (static_cast<Owner&>(object).*remove)(id);
        }
    }
};

constexpr LinkList<ZIRNPart> kReferencesOfPart{&ZIRNPart::getReferenceIds,
                                               &ZIRNPart::removeReference};
constexpr LinkList<ZIRNPathwayObject> kPathwayLinks[] = {
    {&ZIRNPathwayObject::getConnections, &ZIRNPathwayObject::removeConnection},
    {&ZIRNPathwayObject::getAttachedAccessories, &ZIRNPathwayObject::removeAttachedAccessory},
    {&ZIRNPathwayObject::getAttachedDevices, &ZIRNPathwayObject::removeAttachedDevice},
    {&ZIRNPathwayObject::getAttachedConnectors, &ZIRNPathwayObject::removeAttachedConnector},
};
constexpr LinkList<ZIRNDimLine> kMeasuredObjects{&ZIRNDimLine::getAttachedIds,
                                                 &ZIRNDimLine::removeAttached};
constexpr LinkList<ZIRNSectionPart> kReferencesOfSectionPart{&ZIRNSectionPart::getReferences,
                                                             &ZIRNSectionPart::removeReference};
constexpr LinkList<ZIRNVoidProvision> kReferencesOfVoid{&ZIRNVoidProvision::getReferences,
                                                        &ZIRNVoidProvision::removeReference};

bool hasHostOutside(const AcDbObject& object, const IdList& set) {
    const ZIRNAccessory* accessory = ZIRNAccessory::cast(&object);
    return accessory && !set.contains(accessory->hostId());
}

bool refersOutside(const AcDbObject& object, const IdList& set) {
    const auto leavesSet = [&](const auto& list) { return !list.leaving(object, set).isEmpty(); };
    return leavesSet(kReferencesOfPart) || std::ranges::any_of(kPathwayLinks, leavesSet) ||
           hasHostOutside(object, set) || leavesSet(kMeasuredObjects);
}

/// A block may hold a part of a package. Left in it, its copy would move and erase the originals.
void leaveUncopiedPackage(ZIRNPathwayObject& copy, const IdList& set) {
    const auto isOutside = [&](AcDbObjectId id) { return !set.contains(id); };
    if (isOutside(copy.packageMainPart())) {
        copy.setPackageMainPart({});
    }
    auto members = copy.variables().get(Var::kPackageParts);
    if (std::erase_if(members, isOutside) > 0) {
        copy.writableVariables().setUnlessBlank(Var::kPackageParts, std::move(members));
    }
}

void cutLoose(AcDbObject& copy, const IdList& set) {
    kReferencesOfPart.cut(copy, set);
    for (const auto& list : kPathwayLinks) {
        list.cut(copy, set);
    }
    if (auto* object = ZIRNPathwayObject::cast(&copy); object && object->isInPackage()) {
        leaveUncopiedPackage(*object, set);
    }
    if (hasHostOutside(copy, set)) {
        static_cast<ZIRNAccessory&>(copy).setHostId({});
    }
    kMeasuredObjects.cut(copy, set);
    kReferencesOfSectionPart.cut(copy, set);
    kReferencesOfVoid.cut(copy, set);
}

// Copies that cannot stand alone.

bool needsTwoNeighbours(const ZIRNPathwayObject& object) {
    const ZIRNPathwayDevice* device = ZIRNPathwayDevice::cast(&object);
    return object.entityKind() == EntityKind::kComponent || (device && device->isInLineEquipment());
}

bool lacksNeighbours(const ZIRNPathwayObject& object) {
    const int neighbours = object.connectionCount();
    if (const ZIRNPathwayConnector* connector = ZIRNPathwayConnector::cast(&object)) {
        return neighbours == 0 && !connector->isTypeLocked();
    }
    if (object.entityKind() == EntityKind::kFlowNode) {
        return neighbours == 0;
    }
    return neighbours < 2 && needsTwoNeighbours(object);
}

/// An open end is no fitting, and carries nothing.
bool isOpenEnd(AcDbObjectId id) {
    const AcDbObjectPointer<ZIRNPathwayConnector> connector(id);
    return connector && connector->connectionCount() < 2 &&
           connector->partType() != PartType::kPlug;
}

/// Finds the parts that must go, among copies that are cut loose, and unlinks them from the others.
/// Whoever loses a link by that is judged again.
class Discarder {
public:
    explicit Discarder(const AcDbObjectIdArray& copies) : pending_(copies.begin(), copies.end()) {}

    IdList run() {
        for (; !pending_.empty(); pending_.pop_front()) {
            const AcDbObjectId id = pending_.front();
            const AcDbObjectPointer<ZIRNPart> part(id);
            if (!part || discarded_.contains(id)) {
                continue;
            }
            if (const ZIRNAccessory* accessory = ZIRNAccessory::cast(part.get())) {
                judge(*accessory);
            } else if (const ZIRNPathwayObject* object = ZIRNPathwayObject::cast(part.get())) {
                judge(*object);
            }
        }
        return std::move(discarded_);
    }

private:
    void judge(const ZIRNAccessory& accessory) {
        const AcDbObjectId hostId = accessory.hostId();
        if (!hostId.isNull() && !discarded_.contains(hostId) && !isOpenEnd(hostId)) {
            return;
        }
        discarded_.add(accessory.objectId());
        if (const auto host = openCopy<ZIRNPathwayObject>(hostId)) {
            host->removeAttachedAccessory(accessory.objectId());
        }
    }

    void judge(const ZIRNPathwayObject& object) {
        if (!lacksNeighbours(object)) {
            return;
        }
        discarded_.add(object.objectId());
        judgeAgain(object);
        for (const AcDbObjectId id : object.connections()) {
            if (const auto neighbour = openCopy<ZIRNPathwayObject>(id)) {
                neighbour->removeConnection(object.objectId());
                judgeAgain(*neighbour);
            }
        }
    }

    void judgeAgain(const ZIRNPathwayObject& object) {
        AcDbObjectIdArray ids;
        ids.append(object.objectId());
        object.getAttachedAccessories(ids);
        pending_.insert(pending_.end(), ids.begin(), ids.end());
    }

    std::deque<AcDbObjectId> pending_;
    IdList discarded_;
};

/// Those that measure nothing any more, and those of the parts that go.
AcDbObjectIdArray strandedDimLines(const AcDbObjectIdArray& copies, const IdList& discarded) {
    AcDbObjectIdArray lines;
    for (const AcDbObjectId id : copies) {
        const AcDbObjectPointer<ZIRNDimLine> line(id);
        if (line && !line->hasPropertyLineFlag() && line->attachedCount() == 0) {
            lines.append(id);
        }
    }
    for (const AcDbObjectId id : discarded) {
        if (const AcDbObjectPointer<ZIRNPart> part{id}) {
            part->getReferenceIds(lines);
        }
    }
    return indexed(lines).ids();
}

void reseatGrilles(const AcDbObjectIdArray& devices) {
    Transaction transaction;
    for (const AcDbObjectId id : devices) {
        auto* grille = writeLive<ZIRNPathwayDevice>(id);
        if (!grille || !grille->isSegmentMounted()) {
            continue;
        }
        if (const auto* run = readLive<ZIRNPathwaySegment>(grille->connections()[0])) {
            pullGrilleOntoRun(*grille, *run);
        }
    }
    transaction.commit();
}

/// A run that would have to turn round to reach the part is no longer joined to it.
void bringOrReleaseRuns(ZIRNPathwayObject& part) {
    if (bringRunsToPorts(part)) {
        return;
    }
    const AcDbObjectIdArray ids = part.connections().ids();
    for (const AcDbObjectId id : ids) {
        auto* run = writeLive<ZIRNPathwaySegment>(id);
        if (run && !bringRunToPort(*run, part)) {
            run->removeConnection(part.objectId());
            part.removeConnection(id);
        }
    }
}

/// The runs' ends come to lie on the ports of their neighbours, which keep their sizes in a piece
/// that is inserted at another scale.
void refitAllButRuns(const AcDbObjectIdArray& copies, bool dropCaches) {
    AcDbObjectIdArray connectors;
    AcDbObjectIdArray components;
    AcDbObjectIdArray devices;
    Transaction transaction;
    for (const AcDbObjectId id : copies) {
        auto* object = writeLive<ZIRNPathwayObject>(id);
        if (!object || object->entityKind() == EntityKind::kSegment) {
            continue;
        }
        if (dropCaches) {
            object->invalidateCaches();
        }
        switch (object->entityKind()) {
            case EntityKind::kConnector:
                connectors.append(id);
                break;
            case EntityKind::kComponent:
                components.append(id);
                bringOrReleaseRuns(*object);
                break;
            case EntityKind::kDevice:
                devices.append(id);
                bringOrReleaseRuns(*object);
                break;
            case EntityKind::kBox:
                object->redimension();
                break;
            default:
                break;
        }
    }
    transaction.commit();

    redimensionConnectors(connectors);
    redimensionComponents(components);
    redimensionDevices(devices);
    reseatGrilles(devices);
}

}  // namespace

void detachFromUncopied(const AcDbObjectIdArray& copies) {
    const IdList set = indexed(copies);
    for (const AcDbObjectId id : copies) {
        if (const auto copy = openCopy<AcDbObject>(id)) {
            cutLoose(*copy, set);
        }
    }
}

bool refersOutsideSet(const AcDbObjectIdArray& ids) {
    const IdList set = indexed(ids);
    return std::any_of(ids.begin(), ids.end(), [&](AcDbObjectId id) {
        const AcDbObjectPointer<AcDbObject> object(id);
        return object && refersOutside(*object, set);
    });
}

void repairCopiedNetwork(AcDbObjectIdArray& copies, bool dropCaches) {
    // A copy that the host could not place is gone already, and counts as not copied.
    dropErased(copies);
    detachFromUncopied(copies);

    const IdList discarded = Discarder(copies).run();
    eraseDimLines(strandedDimLines(copies, discarded));
    eraseIdList(discarded.ids());
    dropErased(copies);

    refitAllButRuns(copies, dropCaches);
    refitCopiedSegments(copies);
}

void eraseCopiedFloorOrigins(AcDbObjectIdArray& copies) {
    AcDbObjectIdArray origins;
    AcDbObjectIdArray others;
    for (const AcDbObjectId id : copies) {
        const AcDbObjectPointer<AcDbObject> copy(id);
        (entityKindOf(copy.get()) == EntityKind::kFloorOrigin ? origins : others).append(id);
    }
    eraseIdList(origins);
    copies = std::move(others);
}

void refitCopiedSegments(const AcDbObjectIdArray& copies) {
    Transaction transaction;
    for (const AcDbObjectId id : copies) {
        if (auto* run = writeLive<ZIRNPathwaySegment>(id)) {
            run->capOpenEnds();
        }
    }
    transaction.commit();
}

void eraseIdList(const AcDbObjectIdArray& copies) {
    for (const AcDbObjectId id : copies) {
        if (const auto copy = openCopy<AcDbObject>(id)) {
            copy->erase();
        }
    }
}

bool firstLiesInModelSpace(const AcDbObjectIdArray& ids) {
    if (ids.isEmpty()) {
        return false;
    }
    const AcDbObjectPointer<AcDbEntity> first(ids[0]);
    return first && isInModelSpace(*first);
}
