// The ports of a box, and how it fits its runs.

#include <algorithm>

#include "pathway/box/box.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/records/part_record.h"
#include "store/product_error.h"
#include "store/transaction.h"

namespace {

constexpr int kEquipmentConnections = 2;
/// A run that ends this near to its place is not moved, so that a second pass changes nothing.
constexpr double kInPlace = 1e-7;
/// A fitted run ends half of this outside the wall.
constexpr double kOffTheWall = 1;

/// The end of the run that is nearer to `point`, facing along the run.
Port mouthOf(const ZIRNPathwaySegment& run, const AcGePoint3d& point) {
    Port mouth = run.getPortNearestTo(point, true);
    // The run's port looks out of its end towards the box; turned round and made a unit vector, it
    // leads from the box along the run, as fitPointToBox expects.
    mouth.direction = -mouth.direction.normal();
    return mouth;
}

/// Keeps the connection index and code.
void takeFromRun(PortPlacement& port, const ZIRNPathwaySegment& run, const Port& mouth,
                 const AcGePoint3d& centre) {
    port.offset = mouth.point - centre;
    port.direction = mouth.direction;
    port.setNormal(mouth.normal);
    port.size = mouth.size;
    port.insulation = run.serieKey().thickness;
}

/// False, with the port as it was, when the id names no run.
bool takeFromRun(PortPlacement& port, AcDbObjectId id, const AcGePoint3d& centre) {
    const AcDbObjectPointer<ZIRNPathwaySegment> run(id);
    if (run) {
        takeFromRun(port, *run, mouthOf(*run, centre), centre);
    }
    return static_cast<bool>(run);
}

}  // namespace

int ZIRNPathwayBox::getPortCount() const {
    assertReadEnabled();
    return static_cast<int>(ports_.size());
}

Port ZIRNPathwayBox::getPort(int index, bool /*withoutReduction*/) const {
    if (getPortCount() == 0) {
        return {position(), xDirection_, direction(), {}};
    }
    if (index < 0 || index >= getPortCount()) {
        throw BoundsError();
    }
    return ports_[index].toPort(position());
}

int ZIRNPathwayBox::findNearestPort(const AcGePoint3d& point, int /*systemType*/) const {
    return nearestPlacement(ports_, position(), point);
}

int ZIRNPathwayBox::getConnectionInfos(PortArray& ports) const {
    ports.clear();
    for (int index = 0; index < getPortCount(); ++index) {
        // Pairs by place in both lists, so ports_[i] has to belong to connections()[i];
        // resizePorts, rebuildConnections and forgetConnectionAt work to keep it so.
        ports.append(ports_[index].toRecord(connections()[index]));
    }
    addPortReductions(ports);
    return ports.count();
}

int ZIRNPathwayBox::rebuildConnections(const PortArray& ports) {
    // A port without an entry in the list would hand each later port the wrong neighbour.
    PortArray ordered;
    AcDbObjectIdArray neighbours;
    for (const PortRecord& record : ports) {
        const AcDbObjectId id = record.connectedId();
        // Null and repeated ids bring no entry of their own. Records with the ids null, 1, 1, 2
        // come out as 1, 2, null, 1, because each new neighbour goes in front of the records
        // appended so far.
        if (id.isNull() || neighbours.contains(id)) {
            ordered.append(record);
        } else {
            ordered.insertAt(static_cast<int>(neighbours.size()), record);
            neighbours.append(id);
        }
    }
    ports_ = takeConnections(ordered);
    return ports.count();
}

void ZIRNPathwayBox::resizePorts(int count) {
    // Reductions of ports that are about to go are dropped first, or they would name ports that no
    // longer exist.
    std::erase_if(writablePortReductions(),
                  [count](const PortReduction& reduction) { return reduction.portIndex >= count; });
    ports_.resize(count);
    std::int16_t number = 0;
    for (PortPlacement& port : ports_) {
        port.connectionIndex = number++;
    }
}

bool ZIRNPathwayBox::canAcceptConnection() const {
    // A part record has room for kMaxRecordPorts ports, and fillRecordPorts cuts off any beyond
    // that, so a box that has reached its limit refuses the next run.
    return connectionCount() <
           (partType() == PartType::kPipeEquipment ? kEquipmentConnections : kMaxRecordPorts);
}

bool ZIRNPathwayBox::connectInDirection(AcDbObjectId id, const AcGeVector3d& direction) {
    const int index = connectionCount();
    if (!addConnection(id)) {
        return false;
    }
    // Brings the ports level with the earlier connections, so that the new port lands at its own
    // number: with 3 connections and 2 ports, one is added here and the new port becomes number 3.
    resizePorts(index);
    ports_.push_back({.direction = direction, .connectionIndex = static_cast<std::int16_t>(index)});
    return true;
}

bool ZIRNPathwayBox::removeConnection(AcDbObjectId id) {
    // The place has to be found while the id is still in the list; the base takes it out next.
    const int index = connections().indexOf(id);
    if (!ZIRNPathwayObject::removeConnection(id)) {
        return false;
    }
    forgetConnectionAt(index);
    return true;
}

void ZIRNPathwayBox::forgetConnectionAt(int position) {
    if (position >= getPortCount()) {
        return;
    }
    ports_.erase(ports_.begin() + position);
    removePortReduction(position);
    // Closes the gap in the numbering: with port 1 gone, 0, 2, 3 become 0, 1, 2.
    for (PortPlacement& port : ports_) {
        if (port.connectionIndex > position) {
            --port.connectionIndex;
        }
    }
}

bool ZIRNPathwayBox::portsFitBox() const {
    return std::ranges::all_of(ports_, [this](const PortPlacement& placement) {
        // A copy is fitted, so nothing moves and only the answer counts; a box without ports fits.
        Port port = placement.toPort(position());
        return fitPointToBox(port.point, port.direction, port.normal, port.size.first,
                             port.size.second);
    });
}

bool ZIRNPathwayBox::redimension(bool /*align*/) {
    assertWriteEnabled();
    dropCachedGeometry();
    Transaction transaction;

    bool allFit = true;
    resizePorts(connectionCount());
    for (PortPlacement& port : ports_) {
        // A neighbour that does not open as a run keeps its port as it is and does not spoil the
        // answer.
        const auto* run = readLive<ZIRNPathwaySegment>(connections()[port.connectionIndex]);
        if (!run) {
            continue;
        }
        const Port mouth = mouthOf(*run, position());
        AcGePoint3d place = mouth.point;
        if (!fitPointToBox(place, mouth.direction, mouth.normal, mouth.size.first,
                           mouth.size.second)) {
            allFit = false;
        } else if (place.distanceTo(mouth.point) > kInPlace) {
            if (auto* writable = writeLive<ZIRNPathwaySegment>(run->objectId())) {
                writable->moveNearerEnd(mouth.point, place);
            } else {
                // The run could not be opened for write. It still counts as fitted when it ends
                // less than 1 from its place: a gap of 0.4 passes, one of 1.5 makes the answer
                // false.
                allFit &= place.distanceTo(mouth.point) < kOffTheWall;
            }
        }
        // Read again, as the run may have moved. Searching from its place rather than from the
        // centre finds the end just fitted; a run that does not fit gives its end as it stands.
        takeFromRun(port, *run, mouthOf(*run, place), position());
    }
    refreshSerieName();
    // The runs that do fit stay fitted.
    transaction.commit();
    return allFit;
}

ZIRNPathwayObject::KeptPorts ZIRNPathwayBox::presentPorts() const {
    // Works on copies, so that a const box can answer full ports while ports_ stays bare. A port
    // whose run does not open keeps what the copy held.
    KeptPorts kept{ports_, getPortReductions()};
    if (!hasBarePorts()) {
        return kept;
    }
    const int count = std::max(getPortCount(), connectionCount());
    kept.ports.resize(count);
    for (int index = 0; index < count; ++index) {
        kept.ports[index].connectionIndex = static_cast<std::int16_t>(index);
        takeFromRun(kept.ports[index], connections()[index], position());
    }
    return kept;
}

void ZIRNPathwayBox::takePorts(KeptPorts kept) {
    ports_ = std::move(kept.ports);
    ZIRNPathwayObject::takePorts(std::move(kept));
}

void ZIRNPathwayBox::fillRecordPorts(dwptype& record, int mode) const {
    const std::vector<PortPlacement> ports = presentPorts().ports;
    const std::size_t count = std::min<std::size_t>(ports.size(), kMaxRecordPorts);
    std::transform(ports.begin(), ports.begin() + count, record.ports,
                   [](const PortPlacement& port) { return port.toEntry(); });
    // In other modes the entries are filled but the count is left as it was.
    if (mode == RecordMode::kGeometry) {
        record.portCount = static_cast<std::int16_t>(count);
    }
}
