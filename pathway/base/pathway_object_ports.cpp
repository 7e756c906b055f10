// Ports, neighbours, what is attached, and the reductions that are built in.

#include "pathway/base/pathway_object.h"

#include <utility>

#include "parts/connection_info.h"
#include "pathway/base/serie_parts.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/duc/fitting_calculation.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/part_record.h"

namespace {

// Adds behind what ids already holds, without looking for duplicates.
void appendAll(const ZIRNConnection& list, AcDbObjectIdArray& ids) {
    for (const AcDbObjectId id : list) {
        ids.append(id);
    }
}

auto belongsTo(int port) {
    return [port](const PortReduction& reduction) { return reduction.portIndex == port; };
}

}  // namespace

// By default the nearest port is the one with index 0, wherever the point lies.
int ZIRNPathwayObject::findNearestPort(const AcGePoint3d& /*point*/, int /*systemType*/) const {
    assertReadEnabled();
    return 0;
}

// Returns the port together with its index, so that callers such as fitPortReduction can file a
// reduction under the same port that they measured.
NearestPort ZIRNPathwayObject::getPortNearestTo(const AcGePoint3d& point, bool withoutReduction,
                                                int systemType) const {
    const int index = findNearestPort(point, systemType);
    return {getPort(index, withoutReduction), index};
}

int ZIRNPathwayObject::getPortSystemType(int /*index*/) const {
    return baseSystemType();
}

int ZIRNPathwayObject::getSystemTypeAtPoint(const AcGePoint3d& /*point*/) const {
    return baseSystemType();
}

// Neighbours.

const ZIRNConnection& ZIRNPathwayObject::connections() const {
    assertReadEnabled();
    return connections_;
}

ZIRNConnection& ZIRNPathwayObject::writableConnections() {
    assertWriteEnabled();
    return connections_;
}

int ZIRNPathwayObject::connectionCount() const {
    return connections().count();
}

// Each neighbour is added once, and ids that the caller passes in are kept. The result can
// therefore be shorter than connectionCount() when a neighbour is listed twice.
void ZIRNPathwayObject::getConnections(AcDbObjectIdArray& ids) const {
    for (const AcDbObjectId id : connections()) {
        if (!ids.contains(id)) {
            ids.append(id);
        }
    }
}

bool ZIRNPathwayObject::addConnection(AcDbObjectId id) {
    return writableConnections().append(id);
}

bool ZIRNPathwayObject::removeConnection(AcDbObjectId id) {
    return writableConnections().remove(id);
}

// The count is taken after the removal, and it is given even if nothing was removed.
bool ZIRNPathwayObject::removeConnectionAndCount(AcDbObjectId id, int& remaining) {
    const bool removed = removeConnection(id);
    remaining = connectionCount();
    return removed;
}

bool ZIRNPathwayObject::replaceConnection(AcDbObjectId oldId, AcDbObjectId newId) {
    return writableConnections().replaceId(oldId, newId);
}

void ZIRNPathwayObject::forgetDroppedConnections() {
    const std::vector<int> dropped = connections_.droppedPositions();
    // Goes from the last position to the first, so that forgetting one cannot shift those still to
    // come. With positions 1 and 3, taking 1 first could move the one at 3 to 2.
    for (auto position = dropped.rbegin(); position != dropped.rend(); ++position) {
        forgetConnectionAt(*position);
    }
}

// Rebuilds the neighbours and the reductions from a full set of ports and returns the rest of each
// port as a placement, in the same order. What was held before is dropped, even if the ports have
// no neighbours at all.
std::vector<PortPlacement> ZIRNPathwayObject::takeConnections(const PortArray& ports) {
    writableConnections().clear();
    portReductions_.clear();

    std::vector<PortPlacement> placements;
    for (const PortRecord& record : ports) {
        PortPlacement placement = PortPlacement::fromRecord(record);
        if (const AcDbObjectId neighbour = record.connectedId(); !neighbour.isNull()) {
            connections_.append(neighbour);
            // The index is looked up by id after the append, so it is the place where the list
            // really holds the neighbour. A port without one keeps the index that fromRecord gave
            // it.
            placement.connectionIndex = static_cast<std::int16_t>(connections_.indexOf(neighbour));
        }
        if (record.hasReduction) {
            // The size of placements is the index of this port only as long as the placement has
            // not been added. For the third port it is 2; behind the push_back it would be 3.
            portReductions_.push_back({.portIndex = static_cast<std::int16_t>(placements.size()),
                                       .code = record.reductionCode,
                                       .offset = record.reductionOffset,
                                       .reducedSize = record.reducedSize,
                                       .value = record.reductionValue});
        }
        placements.push_back(placement);
    }
    return placements;
}

// The part fills in the info first, and its refusal ends the call. The system is set afterwards
// and so stands over what the part may have entered. The text is touched only if the object has a
// custom part type.
bool ZIRNPathwayObject::getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                                          ConnectionInfoEx& info) const {
    if (!ZIRNPart::getConnectionInfo(point, direction, info)) {
        return false;
    }
    info.setSystemType(systemType());
    info.setSystemId(systemId());
    if (const ustr* customType = variables_.find(Var::kCustomPartType)) {
        info.setText(customType->c_str());
    }
    return true;
}

// What is attached.

bool ZIRNPathwayObject::addAttachedAccessory(AcDbObjectId id) {
    assertWriteEnabled();
    return attachedAccessories_.append(id);
}

bool ZIRNPathwayObject::removeAttachedAccessory(AcDbObjectId id) {
    assertWriteEnabled();
    return attachedAccessories_.remove(id);
}

void ZIRNPathwayObject::getAttachedAccessories(AcDbObjectIdArray& ids) const {
    assertReadEnabled();
    appendAll(attachedAccessories_, ids);
}

bool ZIRNPathwayObject::addAttachedDevice(AcDbObjectId id) {
    assertWriteEnabled();
    return attachedDevices_.append(id);
}

bool ZIRNPathwayObject::removeAttachedDevice(AcDbObjectId id) {
    assertWriteEnabled();
    return attachedDevices_.remove(id);
}

void ZIRNPathwayObject::getAttachedDevices(AcDbObjectIdArray& ids) const {
    assertReadEnabled();
    appendAll(attachedDevices_, ids);
}

bool ZIRNPathwayObject::addAttachedConnector(AcDbObjectId id) {
    assertWriteEnabled();
    return attachedConnectors_.append(id);
}

bool ZIRNPathwayObject::removeAttachedConnector(AcDbObjectId id) {
    assertWriteEnabled();
    return attachedConnectors_.remove(id);
}

bool ZIRNPathwayObject::hasAttachedConnector(AcDbObjectId id) const {
    assertReadEnabled();
    return attachedConnectors_.contains(id);
}

void ZIRNPathwayObject::getAttachedConnectors(AcDbObjectIdArray& ids) const {
    assertReadEnabled();
    appendAll(attachedConnectors_, ids);
}

// Reductions.

const std::vector<PortReduction>& ZIRNPathwayObject::getPortReductions() const {
    assertReadEnabled();
    return portReductions_;
}

std::vector<PortReduction>& ZIRNPathwayObject::writablePortReductions() {
    assertWriteEnabled();
    return portReductions_;
}

void ZIRNPathwayObject::transformPortReductions(const AcGeMatrix3d& matrix) {
    for (PortReduction& reduction : writablePortReductions()) {
        // An offset is a vector, so the matrix turns and scales it but its translation has no
        // effect. The reduced sizes are not scaled along.
        reduction.offset = matrix * reduction.offset.get();
    }
}

// The pointer leads into the vector and is good only until reductions are added, removed or
// replaced. Null means that the port has none.
const PortReduction* ZIRNPathwayObject::findPortReduction(int port) const {
    const auto found = std::ranges::find_if(getPortReductions(), belongsTo(port));
    return found == portReductions_.end() ? nullptr : &*found;
}

void ZIRNPathwayObject::clearPortReductions() {
    writablePortReductions().clear();
}

// For when the port itself goes away: its reduction is removed and the ports behind it move down
// by one. With reductions at 0, 2 and 3, removing port 2 leaves them at 0 and 2.
void ZIRNPathwayObject::removePortReduction(int port) {
    std::erase_if(writablePortReductions(), belongsTo(port));
    for (PortReduction& reduction : portReductions_) {
        if (reduction.portIndex > port) {
            --reduction.portIndex;
        }
    }
}

void ZIRNPathwayObject::setPortReductionCodes(std::int16_t code) {
    for (PortReduction& reduction : writablePortReductions()) {
        reduction.code = code;
    }
}

// Measures the reduction between this object and one neighbour without storing it. The code keeps
// its default, and there is no result if the neighbour does not open.
std::optional<PortReduction> ZIRNPathwayObject::makePortReduction(int connectionIndex) const {
    const AcDbObjectPointer<ZIRNPathwayObject> neighbour{connections()[connectionIndex]};
    if (!neighbour) {
        return std::nullopt;
    }
    // The neighbour's position picks the own port, and that port then picks the one of the
    // neighbour. Both are asked for without reductions, as the offset must run from the bare port.
    const NearestPort own = getPortNearestTo(neighbour->position(), true);
    const Port other = neighbour->getPortNearestTo(own.point, true);
    return PortReduction{.portIndex = static_cast<std::int16_t>(own.index),
                         .offset = other.point - own.point,
                         .reducedSize = sizeSeenFrom(own.normal, other),
                         .value = neighbour->serieKey().thickness};
}

ZIRNPathwayObject::KeptPorts ZIRNPathwayObject::presentPorts() const {
    return {.reductions = getPortReductions()};
}

// Replaces the reductions and marks them as no longer bare. From then on, undo streams get them
// through presentPorts as well.
void ZIRNPathwayObject::takePorts(KeptPorts kept) {
    writablePortReductions() = std::move(kept.reductions);
    hasBarePorts_ = false;
}

// Makes or renews the reduction at the port nearest to the neighbour and returns its index in the
// list, or -1 if there is none. runEnd is set in both cases: to the far end of the reduction, or
// to the bare port.
int ZIRNPathwayObject::fitPortReduction(std::int16_t code, const ZIRNPathwayObject& neighbour,
                                        AcGePoint3d& runEnd) {
    assertWriteEnabled();
    const NearestPort own = getPortNearestTo(neighbour.position(), true);
    const Port other = neighbour.getPortNearestTo(own.point, true);
    const bool isDuct = Classify::systypeIsDuctwork(systemType_);
    const ReductionRequest request{.portIndex = own.index,
                                   .portDirection = own.direction,
                                   .portSize = own.size,
                                   .neighbourSize = sizeSeenFrom(own.normal, other),
                                   .insulation = serieKey_.thickness,
                                   .isPipe = !isDuct};

    PortReduction reduction;
    // Ducts and sprinkler pipes are the only systems that get reductions. Sprinklers are then
    // calculated as pipes, since isPipe is simply the opposite of duct.
    const bool takesReductions = isDuct || Classify::systypeIsSprinkler(systemType_);
    if (!takesReductions || duc_makeReduction(request, reduction) <= 0) {
        // An earlier reduction at this port no longer fits the neighbour, so it must not stay
        // behind.
        std::erase_if(portReductions_, belongsTo(own.index));
        runEnd = own.point;
        return -1;
    }

    // A code of zero or less keeps the one that the calculation chose.
    if (code > 0) {
        reduction.code = code;
    }
    // A port has at most one reduction here: the present one is overwritten in place and keeps its
    // index. A new one goes to the end, and the iterator is taken anew because emplace can move
    // the vector's storage.
    auto place = std::ranges::find_if(portReductions_, belongsTo(own.index));
    if (place == portReductions_.end()) {
        place = portReductions_.emplace(place);
    }
    *place = reduction;
    runEnd = own.point + reduction.offset.get();
    return static_cast<int>(place - portReductions_.begin());
}

// Enters the reductions into ports that have been made already. Each port index must be within the
// array, as it is used directly. Ports without a reduction are not reset.
void ZIRNPathwayObject::addPortReductions(PortArray& ports) const {
    for (const PortReduction& reduction : getPortReductions()) {
        PortRecord& port = ports[reduction.portIndex];
        port.hasReduction = 1;
        port.reductionCode = reduction.code;
        port.reductionOffset = reduction.offset;
        port.reducedSize = reduction.reducedSize;
        port.reductionValue = reduction.value;
    }
}

void ZIRNPathwayObject::fillRecordReductions(dwptype& record, int mode) const {
    // To measure bare ones, a part asks for its ports, and so for a record of another mode.
    const std::vector<PortReduction> reductions =
        mode == RecordMode::kGeometry ? presentPorts().reductions : portReductions_;
    // The record has room for kMaxRecordPorts reductions. Those beyond are left out, and the count
    // states only what was copied.
    const std::size_t count = std::min<std::size_t>(reductions.size(), kMaxRecordPorts);
    std::copy_n(reductions.begin(), count, record.reductions);
    record.reductionCount = static_cast<std::int16_t>(count);
}

void ZIRNPathwayObject::applyRecordReductions(const dwptype& record) {
    const int count = record.reductionCount;
    // A count outside the record's range changes nothing, while a count of 0 removes all
    // reductions.
    if (count >= 0 && count <= kMaxRecordPorts) {
        std::vector<PortReduction> reductions(record.reductions, record.reductions + count);
        for (PortReduction& reduction : reductions) {
            // The own reductions are still in place during this loop and serve as the reference
            // for the sizes. They may be replaced only after it. A port that had none takes the
            // size as the record gives it.
            if (const PortReduction* own = findPortReduction(reduction.portIndex)) {
                reduction.reducedSize =
                    sizeFromRecord(reduction.reducedSize, own->reducedSize, baseSystemType());
            }
        }
        writablePortReductions() = std::move(reductions);
    }
}
