// How a connector keeps its ports, its neighbours and its type in step.

#include <algorithm>
#include <cmath>

#include "pathway/connector/connector.h"
#include "platform/host/geometry/angle.h"
#include "store/product_error.h"

namespace {

/// Directions that differ less are one, and so are planes.
constexpr double kSameLine = AcGe::toRadians(5);

bool areOpposite(const PortPlacement& a, const PortPlacement& b) {
    return a.direction.angleTo(b.direction) > AcGe::kPi - kSameLine;
}

// A wye has three legs in one plane, no two of them on one line, whichever way they face. Legs at
// 0, 120 and 240 degrees pass; legs at 0, 90 and 180 fail, because the first and third are
// opposite.
bool isWye(const AcGeVector3d& a, const AcGeVector3d& b, const AcGeVector3d& c) {
    const auto diverge = [](const AcGeVector3d& first, const AcGeVector3d& second) {
        const double angle = first.angleTo(second);
        return angle > kSameLine && angle < AcGe::kPi - kSameLine;
    };
    // The cross product stands square to a and b, so c lies in their plane when it is square to
    // the product: 93 degrees passes, 96 does not.
    const bool inOnePlane = std::abs(a.crossProduct(b).angleTo(c) - AcGe::kHalfPi) <= kSameLine;
    return inOnePlane && diverge(a, b) && diverge(a, c) && diverge(b, c);
}

// A plug or a collar cannot be told from the count, so it lasts only while the present letter says
// so: a plug with one connection, a collar with two. Once the count changes, that letter is lost.
char typeFor(int connections, char present, const std::vector<PortPlacement>& ports) {
    switch (connections) {
        case 0:
            return PartType::kOpenEnd;
        case 1:
            return present == PartType::kPlug ? present : PartType::kOpenEnd;
        case 2:
            return present == PartType::kCollar ? present : PartType::kBend;
        case 3:
            return ports.size() >= 3 &&
                           isWye(ports[0].direction, ports[1].direction, ports[2].direction)
                       ? PartType::kWye
                       : PartType::kTee;
        case 4:
            return PartType::kCross;
        default:
            return PartType::kMultiBranch;
    }
}

}  // namespace

// Queries.

int ZIRNPathwayConnector::getPortCount() const {
    assertReadEnabled();
    return static_cast<int>(ports_.size());
}

Port ZIRNPathwayConnector::getPort(int index, bool withoutReduction) const {
    // With no ports, any index gets a port at the position, so port 0 can be asked for unchecked.
    // Once there are ports, an index outside them throws.
    if (getPortCount() == 0) {
        return {position(), AcGeVector3d::kXAxis, direction(), size_};
    }
    if (index < 0 || index >= getPortCount()) {
        throw BoundsError();
    }
    Port port = ports_[index].toPort(position());
    if (const PortReduction* reduction = withoutReduction ? nullptr : findPortReduction(index)) {
        port.point += reduction->offset.get();
    }
    return port;
}

int ZIRNPathwayConnector::findNearestPort(const AcGePoint3d& point, int /*systemType*/) const {
    return nearestPlacement(ports_, position(), point);
}

int ZIRNPathwayConnector::getConnectionInfos(PortArray& ports) const {
    ports.clear();
    for (int port = 0; port < getPortCount(); ++port) {
        ports.append(ports_[port].toRecord(neighbourAtPort(port)));
    }
    addPortReductions(ports);
    return ports.count();
}

int ZIRNPathwayConnector::portReach(int index) const {
    if (index < 0 || index >= getPortCount()) {
        return 0;
    }
    const PortPlacement& port = ports_[index];
    double reach = port.offset.length();
    if (const PortReduction* reduction = findPortReduction(index)) {
        // Only the share along the port counts, cut to whole units: an offset of (120.7, 30, 0) on
        // a port along X adds 120.
        reach += std::trunc(reduction->offset.get().dotProduct(port.direction.normal()));
    }
    // A double beyond the range of int has no defined conversion, so such a reach answers 0.
    return std::abs(reach) < std::numeric_limits<int>::max() ? static_cast<int>(reach) : 0;
}

// Finds the port for a place in the connection list, or -1. A locked type may have free ports, so
// each port stores its place; otherwise port and connection share one number.
int ZIRNPathwayConnector::portOfConnection(int connectionIndex) const {
    if (!isTypeLocked()) {
        // By place, since stored drawings have such ports with stale indexes.
        return connectionIndex < getPortCount() ? connectionIndex : -1;
    }
    const auto port = std::ranges::find(ports_, connectionIndex, &PortPlacement::connectionIndex);
    return port == ports_.end() ? -1 : static_cast<int>(port - ports_.begin());
}

AcDbObjectId ZIRNPathwayConnector::neighbourAtPort(int port) const {
    return connections()[isTypeLocked() ? ports_[port].connectionIndex : port];
}

// Connecting.

bool ZIRNPathwayConnector::canAcceptConnection() const {
    return connectionCount() < (isTypeLocked() ? getPortCount() : kMaxRecordPorts);
}

int ZIRNPathwayConnector::rebuildConnections(const PortArray& ports) {
    ports_ = takeConnections(ports);
    return ports.count();
}

bool ZIRNPathwayConnector::connectAtPoint(AcDbObjectId id, const AcGeVector3d& direction) {
    assertWriteEnabled();
    const AcGeVector3d unit = direction.normal();
    if (isTypeLocked() || !appendPort(id, {.offset = unit, .direction = unit, .size = size_})) {
        return false;
    }
    updateTypeLetter();
    return true;
}

bool ZIRNPathwayConnector::connectInDirection(AcDbObjectId id, const AcGePoint3d& point,
                                              const AcGeVector3d& direction, SizeTriple size) {
    assertWriteEnabled();
    if (isTypeLocked()) {
        fillNearestFreePort(id, point);
        return false;
    }
    return appendPort(
        id, {.offset = point - position(), .direction = direction.normal(), .size = size});
}

bool ZIRNPathwayConnector::appendPort(AcDbObjectId id, const PortPlacement& port) {
    // The neighbour goes in first, so that a refusal leaves no port without one.
    if (!addConnection(id)) {
        return false;
    }
    setBendRdCoefficient(kNotSet);
    ports_.push_back(port);
    renumberPorts();
    orderTeePorts();
    return true;
}

void ZIRNPathwayConnector::fillNearestFreePort(AcDbObjectId id, const AcGePoint3d& point) {
    if (connections().contains(id) || connectionCount() >= ZIRNConnection::kMaxCount) {
        return;
    }
    PortArray ports;
    getConnectionInfos(ports);
    const auto distance = [&](const PortRecord& port) {
        return point.distanceTo(position() + port.offset.get());
    };
    PortRecord* nearest = nullptr;
    for (PortRecord& port : ports) {
        // Strictly nearer wins, so of two free ports at the same distance the lower number is
        // filled.
        if (port.connectedId().isNull() && (!nearest || distance(port) < distance(*nearest))) {
            nearest = &port;
        }
    }
    if (nearest) {
        setBendRdCoefficient(kNotSet);
        nearest->setConnectedId(id);
        rebuildConnections(ports);
    }
}

// Disconnecting.

bool ZIRNPathwayConnector::removeConnection(AcDbObjectId id) {
    // Must be looked up before the base takes the id out, as forgetConnectionAt needs its old
    // place.
    const int index = connections().indexOf(id);
    const bool removed = ZIRNPathwayObject::removeConnection(id);
    if (removed) {
        forgetConnectionAt(index);
    }
    // A cross that loses a leg may keep a straight run, which then has to lie at ports 0 and 1.
    orderTeePorts();
    updateTypeLetter();
    return removed;
}

void ZIRNPathwayConnector::forgetConnectionAt(int position) {
    setBendRdCoefficient(kNotSet);
    const int port = portOfConnection(position);
    if (!isTypeLocked()) {
        if (port >= 0) {
            // Counted before the erase: of three ports, two are about to be left.
            hasLegsOfBranch_ = getPortCount() == 3;
            ports_.erase(ports_.begin() + port);
            removePortReduction(port);
        }
        renumberPorts();
        return;
    }

    // The port stays, so the other reductions keep their numbers.
    std::erase_if(writablePortReductions(),
                  [port](const PortReduction& reduction) { return reduction.portIndex == port; });
    // The list has closed up behind the removed place: with place 1 gone, a port on place 2 now
    // belongs to 1, and one on place 0 stays.
    for (PortPlacement& each : ports_) {
        if (each.connectionIndex == position) {
            each.connectionIndex = PortPlacement::kFree;
        } else if (each.connectionIndex > position) {
            --each.connectionIndex;
        }
    }
}

// Order and type.

void ZIRNPathwayConnector::renumberPorts() {
    std::int16_t number = 0;
    for (PortPlacement& port : ports_) {
        port.connectionIndex = number++;
    }
}

// Neighbour, port and reduction move together; swapping one alone would give a neighbour another's
// port.
void ZIRNPathwayConnector::exchangePorts(int first, int second) {
    writableConnections().swap(first, second);
    std::swap(ports_[first], ports_[second]);
    renumberPorts();
    for (PortReduction& reduction : writablePortReductions()) {
        if (reduction.portIndex == first || reduction.portIndex == second) {
            // The sum less one number gives the other: for ports 1 and 2, a reduction at 1 goes to
            // 3 - 1 = 2.
            reduction.portIndex = static_cast<std::int16_t>(first + second - reduction.portIndex);
        }
    }
}

// Puts a tee's straight run at ports 0 and 1 and its branch at 2. Ports A, B, C with B and C
// opposite become B, A, C and then B, C, A; with A and C opposite the second exchange alone gives
// A, C, B. A wye has no such pair and stays as it is.
bool ZIRNPathwayConnector::orderTeePorts() {
    if (getPortCount() != 3 || isTypeLocked() || areOpposite(ports_[0], ports_[1])) {
        return false;
    }
    if (!areOpposite(ports_[0], ports_[2])) {
        if (!areOpposite(ports_[1], ports_[2])) {
            return false;
        }
        exchangePorts(0, 1);
    }
    exchangePorts(1, 2);
    return true;
}

void ZIRNPathwayConnector::updateTypeLetter() {
    if (!isTypeLocked()) {
        setPartType(typeFor(connectionCount(), partType(), ports_));
    }
}
