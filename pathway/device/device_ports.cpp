// Where runs meet a device, which run is at which port, and how a device is picked.

#include <algorithm>
#include <limits>

#include "parts/connection_info.h"
#include "parts/part_classify.h"
#include "parts/part_dwp.h"
#include "parts/part_pick.h"
#include "pathway/device/device.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/a2d/part_queries.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/windows/code_pages.h"

namespace {

constexpr char16_t kKindName[] = u"Device";
// Serves as the port count where getPortCount() asks neither stored ports nor geometry, and as the
// limit in isEditable() for devices that have no fixed one.
constexpr int kFlowAndReturn = 2;
// Two ports closer than this count as one place when getPortSystemType() compares them.
constexpr AcGeTol kSamePort(0.01);

/// In the order in which a port is tried for them.
constexpr std::array kServedSystemTypes{
    SystemType::kSupplyAir,        SystemType::kExtractAir, SystemType::kHeatingFlow,
    SystemType::kHeatingReturn,    SystemType::kColdWater,  SystemType::kHotWater,
    SystemType::kCirculationWater, SystemType::kSewer,      SystemType::kSprinkler};

/// `SystemType::kNone` for a neighbour that does not open.
int systemTypeOf(AcDbObjectId neighbourId) {
    // Opened for reading and closed again on return, so the neighbour is no longer held here when
    // a visitor runs.
    const AcDbObjectPointer<ZIRNPathwayObject> neighbour{neighbourId};
    return neighbour ? neighbour->baseSystemType() : SystemType::kNone;
}

/// Calls `visit` with the port and the place in the list of each neighbour that has a port.
template <class Visit>
void forEachServedNeighbour(const ZIRNPathwayDevice& device, int portCount, Visit visit) {
    // The port follows from the neighbour's system type, not from where it lies. With a cold and
    // hot stub whose list is hot, cold, the visits are (1, 0) and (0, 1). Two neighbours of the
    // same type both visit the same port, so a visitor that assigns keeps the later one. A port
    // beyond portCount is passed over.
    for (int index = 0; index < device.connectionCount(); ++index) {
        if (const int type = systemTypeOf(device.connections()[index]); type != SystemType::kNone) {
            if (const int port = device.portForSystemType(type); port >= 0 && port < portCount) {
                visit(port, index);
            }
        }
    }
}

/// As they are filed: with an index into the connection list in place of the neighbour.
std::vector<PortRecord> storedPorts(const ZIRNPathwayDevice& device) {
    // A copy: changes to it count only once they are written back with setRecords().
    return device.variables().getRecords<PortRecord>(Var::kPredefinedPorts);
}

double distanceToLine(const AcGePoint3d& point, const AcGePoint3d& origin,
                      const AcGeVector3d& direction) {
    return point.distanceTo(gm_projectOntoLine(point, origin, direction));
}

/// The first of equally near ones; there must be a port.
AcGePoint3d portNearestToLine(const std::vector<PartPort>& ports, const AcGePoint3d& origin,
                              const AcGeVector3d& direction) {
    const auto distance = [&](const PartPort& port) {
        return distanceToLine(port.point, origin, direction);
    };
    return std::ranges::min(ports, {}, distance).point;
}

}  // namespace

// The sources are asked in a fixed order: a custom device has no ports, stored ports come before
// any rule by part type, and the geometry is consulted last because it needs a record with its
// model.
int ZIRNPathwayDevice::getPortCount() const {
    if (isCustom()) {
        return 0;
    }
    if (PartClassify::hasPredefinedPorts(*this)) {
        return static_cast<int>(storedPorts(*this).size());
    }
    const char type = partType();
    // Two ports are reported here whatever the geometry would yield. Pipe equipment with a product
    // code is left out and gets its count from its geometry.
    if (type == PartType::kRadiator || (type == PartType::kPipeEquipment && !hasProductCode()) ||
        (type == PartType::kWaterDevice && shapeValue(0) == ShapeCode::kMixerTap)) {
        return kFlowAndReturn;
    }
    const PartDwp record = recordWithModel(*this);
    return static_cast<int>(za2_ports(record, PartSpace::kPart, record.elementNumber).size());
}

// Starts from the device's own place, axes and size, which remain the answer when the geometry has
// no port of this index. With stored ports the index must lie within their list, since it is used
// unchecked.
Port ZIRNPathwayDevice::getPort(int index, bool withoutReduction) const {
    Port port{position(), xDirection_, direction(), size_};
    if (PartClassify::hasPredefinedPorts(*this)) {
        PortArray ports;
        getConnectionInfos(ports);
        const PortRecord& own = ports[index];
        // Stored offsets are relative to the device's position, so they are moved to the world
        // here. They are not turned with the device's axes.
        port = {position() + own.offset.get(), own.direction, own.normal, own.size};
    } else if (const auto own = za2_port(recordWithModel(*this), PartSpace::kWorld, index)) {
        port = {own->point, own->direction, own->normal, size_};
    }
    // A reduction shifts the point alone; direction and size stay those of the bare port. Searches
    // and comparisons pass true to leave the shift out.
    if (const PortReduction* reduction = withoutReduction ? nullptr : findPortReduction(index)) {
        port.point += reduction->offset.get();
    }
    return port;
}

// With fewer than two ports the answer is 0, even when there is none, so 0 does not prove that a
// port exists. Otherwise a port found by system type wins over a nearer one, and distance decides
// only when the type is negative, the device does not sort by type, or the type has no port.
int ZIRNPathwayDevice::findNearestPort(const AcGePoint3d& point, int systemType) const {
    const int count = getPortCount();
    if (count < 2) {
        return 0;
    }
    if (systemType >= 0 && PartClassify::canBeConnectedToNSystems(*this)) {
        if (const int port = portForSystemType(systemType); port != kNoPort) {
            return port;
        }
    }
    int nearest = 0;
    double leastDistance = std::numeric_limits<double>::infinity();
    for (int index = 0; index < count; ++index) {
        // The strict comparison keeps the lower index when two ports are equally near.
        if (const double distance = getPort(index, true).point.distanceTo(point);
            distance < leastDistance) {
            nearest = index;
            leastDistance = distance;
        }
    }
    return nearest;
}

// Stored ports and computed ones end in the same record form, with offsets from the device and
// neighbours as ids. Callers change the ids and hand the array to rebuildConnections(), which
// turns them back into list indices.
int ZIRNPathwayDevice::getConnectionInfos(PortArray& ports) const {
    ports.clear();
    if (PartClassify::hasPredefinedPorts(*this)) {
        for (PortRecord port : storedPorts(*this)) {
            port.setConnectedId(connections()[port.connected]);
            ports.append(port);
        }
        return ports.count();
    }

    for (const PartPort& port : za2_ports(recordWithModel(*this), PartSpace::kOffset)) {
        PortRecord record =
            portRecordOf({port.point, port.direction, port.normal, size_}, AcGePoint3d::kOrigin);
        // The type code travels in value2, the field from which fillRecordPorts() takes the
        // connection code of a stored port.
        record.value2 = port.typeCode;
        ports.append(record);
    }
    forEachServedNeighbour(*this, ports.count(), [&](int port, int index) {
        ports[port].setConnectedId(connections()[index]);
    });
    // Comes last, when the ports already carry their neighbours.
    addPortReductions(ports);
    return ports.count();
}

// Returns -1 and changes nothing for a device without stored ports, 0 once the list is written.
int ZIRNPathwayDevice::rebuildConnections(const PortArray& ports) {
    if (!PartClassify::hasPredefinedPorts(*this)) {
        return -1;
    }
    std::vector<PortRecord> stored;
    for (const PortPlacement& placement : takeConnections(ports)) {
        // Placements are matched to ports by order alone. The size before the push is the index of
        // the current one: at the third placement it is 2, so ports[2] is copied.
        stored.push_back(ports[static_cast<int>(stored.size())]);
        stored.back().connected = placement.connectionIndex;
    }
    writableVariables().setRecords(Var::kPredefinedPorts, stored);
    return 0;
}

// Stored ports are entered twice. The first pass gives the record their sizes and codes before
// za2_ports() is asked; the second overwrites offset, direction, rotation and neighbour with what
// that call returns, but leaves size and code alone. This needs the returned ports to be in stored
// order.
void ZIRNPathwayDevice::fillRecordPorts(dwptype& record) const {
    const bool arePredefined = PartClassify::hasPredefinedPorts(*this);
    if (arePredefined) {
        std::vector<PortRecord> ports = storedPorts(*this);
        // Cut to what the record's port list holds; later ones are dropped.
        ports.resize(std::min<std::size_t>(ports.size(), kMaxRecordPorts));
        record.portCount = 0;
        for (const PortRecord& port : ports) {
            PortEntry entry = PortPlacement::fromRecord(port).toEntry();
            entry.connectionCode = port.value2;
            record.ports[record.portCount++] = entry;
        }
    }

    // The record only borrows the model: its caller may be one who frees none.
    GeometryModel model;
    getGeometryModel(model);
    model.swap(record.model);
    const std::vector<PartPort> ports = za2_ports(record, PartSpace::kOffset);
    // Must follow the query at once: it gives the record its own model back and leaves the built
    // one to be freed with the local variable.
    model.swap(record.model);

    record.portCount = 0;
    for (const PartPort& port : ports) {
        PortEntry& entry = record.ports[record.portCount++];
        entry.offset = port.point.asVector();
        entry.direction = port.direction;
        entry.rotation = static_cast<float>(za2_rotationAngle(port.direction, port.normal));
        // Free until the visit below, for stored ports too: the index from the first pass is
        // replaced by one found through the system type.
        entry.connectionIndex = PortPlacement::kFree;
        if (!arePredefined) {
            entry.size = size_;
            entry.connectionCode = port.typeCode;
        }
    }
    forEachServedNeighbour(*this, record.portCount, [&](int port, int index) {
        record.ports[port].connectionIndex = static_cast<std::int16_t>(index);
    });
}

// Ports and system types.

int ZIRNPathwayDevice::portForSystemType(int systemType) const {
    // Port 0 is the default and port 1 the hot, circulating or returning side, depending on the
    // part. A radiator answers 0 for heating flow, 1 for heating return and kNoPort for cold
    // water. An unlisted part type answers 0 for any system type, even one it does not serve.
    const bool isHot = systemType == SystemType::kHotWater;
    const bool circulates = systemType == SystemType::kCirculationWater;
    const bool returns = circulates || systemType == SystemType::kHeatingReturn;
    const auto secondIf = [](bool condition) { return condition ? 1 : 0; };

    switch (partType()) {
        case PartType::kColdHotStub:
            return secondIf(isHot);
        case PartType::kHotCirculationStub:
            return secondIf(circulates);
        case PartType::kBranchStub:
            // The system type cannot tell these ports apart, so findNearestPort() falls back on
            // distance.
            return kNoPort;
        case PartType::kRadiator:
        case PartType::kRadiatorStub:
            return systemType == SystemType::kColdWater ? kNoPort : secondIf(returns);
        case PartType::kPipeEquipment:
            // Without a product code or a listed shape code, flow and return share port 0.
            return secondIf(returns && (hasProductCode() ||
                                        std::ranges::count(ShapeCode::kEquipment, shapeValue(0))));
        case PartType::kWaterDevice:
            // A tap has a single port and takes only its own system type. The other water devices
            // part hot from the rest, provided they have a shape.
            if (shapeValue(0) == ShapeCode::kTap) {
                return systemType == baseSystemType() ? 0 : kNoPort;
            }
            return shape().empty() ? kNoPort : secondIf(isHot);
        default:
            return 0;
    }
}

// The point and direction are filled in even when the result is -1: they then come from port 0,
// with its direction as it is. A port that was found has its direction reversed, so that it points
// against the way the port faces.
int ZIRNPathwayDevice::getSystemConnection(int systemType, AcGePoint3d& point,
                                           AcGeVector3d& direction) const {
    const int index = portForSystemType(systemType);
    const Port port = getPort(index == kNoPort ? 0 : index, true);
    point = port.point;
    direction = index == kNoPort ? port.direction : -port.direction;
    return index == kNoPort ? -1 : 0;
}

// Inverts portForSystemType() by trying the served types in order and returning the first whose
// port lies at the same point. Points are compared, not indices, so ports that coincide share an
// answer.
int ZIRNPathwayDevice::getPortSystemType(int index) const {
    const AcGePoint3d portPoint = getPort(index, true).point;
    const int ownType = baseSystemType();
    const bool knowsItsTrade = std::ranges::count(kServedSystemTypes, ownType) > 0;
    for (const int type : kServedSystemTypes) {
        // Only a device whose own type is listed is held to its discipline. For any other, the
        // order of the list decides: a part that answers 0 for every type reports supply air at
        // port 0.
        if (knowsItsTrade && disciplineOf(type) != disciplineOf(ownType)) {
            continue;
        }
        const int port = portForSystemType(type);
        if (port != kNoPort && getPort(port, true).point.isEqualTo(portPoint, kSamePort)) {
            return type;
        }
    }
    return SystemType::kNone;
}

int ZIRNPathwayDevice::getSystemTypeAtPoint(const AcGePoint3d& point) const {
    return getPortSystemType(findNearestPort(point));
}

// Only a tap is choosy; other shapes take every system type.
bool ZIRNPathwayDevice::acceptsSystemTypeBySide(int systemType) const {
    if (shapeValue(0) != ShapeCode::kTap) {
        return true;
    }
    const std::string side = win::toUpper(ser_connectionSide(productKey()));
    if (side == "NC" || side == "F" || side == "CC") {
        return systemType == SystemType::kColdWater;
    }
    // A side text outside both groups, an empty one included, refuses every system type.
    return (side == "NW" || side == "CW") && systemType == SystemType::kHotWater;
}

// Neighbours.

std::optional<int> ZIRNPathwayDevice::fixedConnectionLimit() const {
    // An empty result means that no fixed number applies: canAcceptConnection() then counts the
    // ports, while isEditable() assumes two.
    if (partType() == PartType::kWaterDevice) {
        return shapeValue(0) == ShapeCode::kMixerTap ? 2 : 1;
    }
    return PartClassify::isAirDevice(*this) ? std::optional(1) : std::nullopt;
}

bool ZIRNPathwayDevice::canAcceptConnection() const {
    const std::optional<int> limit = fixedConnectionLimit();
    // Written as a condition rather than value_or(), which would run getPortCount(), and with it
    // possibly the building of a model, even when a limit is known.
    return connectionCount() < (limit ? *limit : getPortCount());
}

// Does not ask canAcceptConnection() itself. With stored ports the chosen port takes the new
// neighbour in place of any it had, and the result is true.
bool ZIRNPathwayDevice::connectAtPoint(AcDbObjectId neighbour, const AcGeVector3d& direction,
                                       const AcGePoint3d& point) {
    assertWriteEnabled();
    if ((PartClassify::isAirDevice(*this) || partType() == PartType::kSprinkler) &&
        !hasProductCode()) {
        // Without a product these devices have no orientation of their own to keep, so they turn
        // to face along the new run. The cached geometry was built for the old direction and has
        // to go.
        setXDirection(direction.normal());
        dropCachedGeometry();
    }
    if (!PartClassify::hasPredefinedPorts(*this)) {
        return addConnection(neighbour);
    }
    PortArray ports;
    getConnectionInfos(ports);
    ports[findNearestPort(point, systemTypeOf(neighbour))].setConnectedId(neighbour);
    rebuildConnections(ports);
    return true;
}

// With the device's own position as the point, stored ports that the system type cannot tell apart
// are judged by their distance from the origin.
bool ZIRNPathwayDevice::connectInDirection(AcDbObjectId neighbour, const AcGeVector3d& direction) {
    return connectAtPoint(neighbour, direction, position());
}

// Reductions go first and for the whole device, even if the id turns out not to be connected.
bool ZIRNPathwayDevice::removeConnection(AcDbObjectId id) {
    clearPortReductions();
    if (!PartClassify::hasPredefinedPorts(*this)) {
        return ZIRNPathwayObject::removeConnection(id);
    }
    PortArray ports;
    getConnectionInfos(ports);
    bool found = false;
    for (PortRecord& port : ports) {
        port.hasReduction = 0;
        // Only the first port with this neighbour is freed, so one that is connected twice keeps
        // its second port.
        if (!found && port.connectedId() == id) {
            port.setConnectedId({});
            found = true;
        }
    }
    rebuildConnections(ports);
    return found;
}

// Here position is a place in the connection list, not a point. Stored ports refer to neighbours
// by that place, so each one behind the removed entry moves up: with ports at 0, 1 and 2,
// forgetting 1 leaves 0, free and 1.
void ZIRNPathwayDevice::forgetConnectionAt(int position) {
    if (!PartClassify::hasPredefinedPorts(*this)) {
        if (position == 0) {
            clearPortReductions();  // Only the first neighbour is given one.
        }
        return;
    }
    std::vector<PortRecord> ports = storedPorts(*this);
    for (int index = 0; index < std::ssize(ports); ++index) {
        PortRecord& port = ports[index];
        // kFree has to lie below every list place, or the branch for later places would count free
        // ports down as well.
        if (port.connected == position) {
            port.connected = PortPlacement::kFree;
            port.hasReduction = 0;
            std::erase_if(writablePortReductions(), [index](const PortReduction& reduction) {
                return reduction.portIndex == index;
            });
        } else if (port.connected > position) {
            --port.connected;
        }
    }
    writableVariables().setRecords(Var::kPredefinedPorts, ports);
}

// Picking.

bool ZIRNPathwayDevice::isEditable(AcGePoint3d& point, double tolerance,
                                   const AcGeVector3d& direction, PartPick& pick, bool takePosition,
                                   bool ignoreLimit) const {
    if (!ZIRNPathwayObject::isEditable(point, tolerance, direction, pick, takePosition,
                                       ignoreLimit)) {
        return false;
    }
    // Filled before the remaining tests, so the caller may find the name set although the result
    // is false.
    pick = {};
    pick.name = kKindName;
    if (!ignoreLimit && connectionCount() >= fixedConnectionLimit().value_or(kFlowAndReturn)) {
        return false;
    }
    // The point and direction describe the line of sight. A distance equal to the tolerance is
    // already a miss.
    if (!takePosition && distanceToLine(position(), point, direction) >= tolerance) {
        return false;
    }
    // The picked point snaps to the device's origin, not to a port.
    point = position();
    return true;
}

bool ZIRNPathwayDevice::isNearLine(const AcGePoint3d& point, double tolerance,
                                   const AcGeVector3d& direction) const {
    // Ports are judged only when there are at least two; with one or none, the device's position
    // stands for it.
    const auto ports = za2_ports(recordWithModel(*this, RecordMode::kPicking), PartSpace::kWorld);
    const AcGePoint3d nearest =
        ports.size() > 1 ? portNearestToLine(ports, point, direction) : position();
    return distanceToLine(nearest, point, direction) < tolerance;
}

bool ZIRNPathwayDevice::getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                                          ConnectionInfoEx& info) const {
    if (!ZIRNPathwayObject::getConnectionInfo(point, direction, info)) {
        return false;
    }
    const auto ports = za2_ports(recordWithModel(*this), PartSpace::kWorld);
    // Unlike in isNearLine(), a single port is used here too. The position steps in only when
    // there is none, which portNearestToLine() could not handle.
    info.setPosition(ports.empty() ? position() : portNearestToLine(ports, point, direction));
    info.setName(kKindName);
    info.setDuctSize(size_);
    return true;
}
