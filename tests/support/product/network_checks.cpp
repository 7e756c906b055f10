// The half of the network builder that looks at a drawing. It judges by what it sees, and asks none
// of the product's own checks.

#include <algorithm>
#include <cmath>
#include <limits>

#include "pathway/accessory/accessory.h"
#include "pathway/box/box.h"
#include "platform/host/database/block_record.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/line.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/stream.h"

namespace network {
namespace {

using Flaws = std::vector<std::string>;

/// A box ends its runs this far outside its wall.
constexpr double kGapAtBox = 0.5;
/// A radiator and a flow node stay where they are when a pipe has moved by next to nothing, so more
/// times the tolerance is allowed there.
constexpr double kShareOfRadiator = 10;
// At a tolerance of 1e-6 a flow node may be missed by 5e-6.
constexpr double kShareOfFlowNode = 5;
/// The sine of the angle.
constexpr double kLeanToRadiator = 0.2;
/// Two runs that leave a fitting as close to each other lie in one another.
constexpr double kSmallestFork = AcGe::toRadians(1);
/// A collar is found on its main as long as it lies so near to the axis.
constexpr double kCollarOffAxis = 1;
/// Bodies are measured with less precision than ports.
constexpr double kGapOfDrawnEnd = 0.1;
/// What sits on a run may miss its axis or its ends by this much.
constexpr double kRounding = 1e-6;

std::string nameOf(const ZIRNPathwayObject& part) {
    return std::string("'") + part.partType() + "' " + part.objectId().handle().ascii() + " at " +
           testing::PrintToString(part.position());
}

// Small gaps stay readable this way: std::to_string would print 4e-7 as 0.000000.
std::string text(double value) {
    return testing::PrintToString(value);
}

/// A grille, a collar or a label: its run does not end at it.
bool sitsOn(const ZIRNPathwayObject& part, const ZIRNPathwayObject& carrier) {
    // Counts on both getters adding to the array, so that the second keeps what the first has
    // found.
    AcDbObjectIdArray attached;
    carrier.getAttachedDevices(attached);
    carrier.getAttachedConnectors(attached);
    return attached.contains(part.objectId());
}

// Links.

bool hasPortsInStep(const ZIRNPathwayConnector& fitting) {
    PortArray ports;
    // The number of ports is compared first, so that the loop cannot run past the end of the
    // connections. After that, port and neighbour of the same index must agree, and the first
    // mismatch ends the loop.
    bool inStep = fitting.getConnectionInfos(ports) == fitting.connectionCount();
    for (int index = 0; inStep && index < ports.count(); ++index) {
        inStep = ports[index].connectedId() == fitting.connections()[index];
    }
    return inStep;
}

void checkNeighbour(const ZIRNPathwayObject& part, AcDbObjectId id, Flaws& found) {
    const AcDbObjectPointer<ZIRNPathwayObject> neighbour(id);
    // The pointer is empty when the id no longer leads to a pathway object. A neighbour in another
    // drawing counts as missing too.
    if (!neighbour || neighbour->database() != part.database()) {
        found.push_back(nameOf(part) + " names a neighbour that is not in its drawing");
    } else if (!sitsOn(part, *neighbour) && !neighbour->connections().contains(part.objectId())) {
        found.push_back(nameOf(part) + " is unknown to its neighbour " + nameOf(*neighbour));
    }
}

// The opposite direction of checkNeighbour: from the carrier to what it claims to carry, each of
// which must name the carrier among its connections.
void checkAttached(const ZIRNPathwayObject& carrier, Flaws& found) {
    AcDbObjectIdArray attached;
    carrier.getAttachedDevices(attached);
    carrier.getAttachedConnectors(attached);
    for (const AcDbObjectId id : attached) {
        const AcDbObjectPointer<ZIRNPathwayObject> part(id);
        if (!part || !part->connections().contains(carrier.objectId())) {
            found.push_back(nameOf(carrier) + " carries a part that is gone or sits elsewhere");
        }
    }
}

// Joints.

double allowedGap(const ZIRNPathwayObject& neighbour, double tolerance) {
    switch (neighbour.entityKind()) {
        case EntityKind::kBox:
            return tolerance + kGapAtBox;
        case EntityKind::kFlowNode:
            return tolerance * kShareOfFlowNode;
        default:
            return tolerance * (neighbour.partType() == PartType::kRadiator ? kShareOfRadiator : 1);
    }
}

/// The port at which a run belongs, however far from it the run has ended up.
Port portFor(const ZIRNPathwaySegment& run, const ZIRNPathwayObject& neighbour) {
    // Of a component's two ports, the one that faces the middle of the run is taken. With ports
    // looking along +X and -X and the middle 500 away in +X, the products are 500 and -500, so the
    // first wins, even if the run's end has slid past the component.
    if (neighbour.entityKind() == EntityKind::kComponent) {
        const AcGeVector3d side = run.position() - neighbour.position();
        const Port ports[] = {neighbour.getPort(0), neighbour.getPort(1)};
        return ports[0].direction.dotProduct(side) >= ports[1].direction.dotProduct(side)
                   ? ports[0]
                   : ports[1];
    }
    // Other parts keep one record for each connection, and a record's index is also that of its
    // port.
    PortArray records;
    neighbour.getConnectionInfos(records);
    for (int index = 0; index < records.count(); ++index) {
        if (records[index].connectedId() == run.objectId()) {
            return neighbour.getPort(index);
        }
    }
    // Reached when the neighbour has no record of the run; then the port nearest to the run's
    // closer end has to do, looked for with the run's system type.
    return neighbour.getPortNearestTo(run.nearerEnd(neighbour.position()), false, run.systemType());
}

bool liesInside(const AcGePoint3d& point, const ZIRNPathwayBox& box) {
    const BoxFrame frame = box.getBoxFrame();
    const AcGeVector3d offset = point - frame.centre;
    const AcGeVector3d across = frame.up.crossProduct(frame.xDirection);
    // The comparisons are strict, so a point on the wall itself is not inside.
    return std::abs(offset.dotProduct(frame.xDirection)) < frame.length / 2 &&
           std::abs(offset.dotProduct(across)) < frame.width / 2 &&
           std::abs(offset.dotProduct(frame.up)) < frame.height / 2;
}

/// To one side at most: a pipe may run down right beside its radiator, and in a piece that was
/// inserted smaller it leans towards that. A box takes the directions of its ports from its runs,
/// so there the body tells.
bool leadsAway(const AcGePoint3d& end, const AcGePoint3d& farEnd, const Port& port,
               const ZIRNPathwayObject& neighbour) {
    if (const auto* box = ZIRNPathwayBox::cast(&neighbour)) {
        // Looks 1 mm along the run from its end. As the end stands 0.5 outside the wall, a run
        // that heads inwards is by then 0.5 inside, and one that heads away is 1.5 outside. A step
        // of only 0.5 would stop at the wall, which does not count as inside.
        return !liesInside(end + (farEnd - end).normal() * (2 * kGapAtBox), *box);
    }
    const double leastWay =
        neighbour.partType() == PartType::kRadiator ? -kLeanToRadiator : -kRounding;
    // The product is the cosine between port and run. Ordinary parts allow up to a right angle; at
    // a radiator -0.2 lets the pipe lean back by about 11.5 degrees more.
    return port.direction.dotProduct((farEnd - end).normal()) > leastWay;
}

void checkEnds(const ZIRNPathwaySegment& run, double tolerance, Flaws& found) {
    std::vector<AcDbObjectPointer<ZIRNPathwayObject>> neighbours;
    std::vector<Port> ports;
    for (const AcDbObjectId id : run.connections()) {
        if (AcDbObjectPointer<ZIRNPathwayObject> neighbour(id); neighbour) {
            // Ports and neighbours are filled together, since the checks below use one index for
            // both.
            ports.push_back(portFor(run, *neighbour));
            neighbours.push_back(std::move(neighbour));
        }
    }
    // Without neighbours both ends are free, which is no flaw. More than two are already reported
    // by brokenLinks.
    if (ports.empty() || ports.size() > 2) {
        return;
    }
    // Of the two ways to share out the ends, the one with the smaller gaps.
    AcGePoint3d ends[] = {run.startPoint(), run.endPoint()};
    // The argument is the index of the end that goes to port 0; port 1, if there is one, gets the
    // other end. For a run from 0 to 1000 with its ports at 1000 and 0, gaps(0) is 2000 and
    // gaps(1) is 0, so the ends are swapped.
    const auto gaps = [&](int first) {
        const double gap = ports[0].point.distanceTo(ends[first]);
        return ports.size() == 1 ? gap : gap + ports[1].point.distanceTo(ends[1 - first]);
    };
    if (gaps(1) < gaps(0)) {
        std::swap(ends[0], ends[1]);
    }
    for (std::size_t index = 0; index < ports.size(); ++index) {
        const ZIRNPathwayObject& neighbour = *neighbours[index];
        const double gap = ports[index].point.distanceTo(ends[index]);
        // Written as a negation so that a gap that is not a number is reported as well.
        if (!(gap <= allowedGap(neighbour, tolerance))) {
            found.push_back(nameOf(run) + " misses " + nameOf(neighbour) + " by " + text(gap));
        }
        if (!leadsAway(ends[index], ends[1 - index], ports[index], neighbour)) {
            found.push_back(nameOf(run) + " leads back through " + nameOf(neighbour));
        }
    }
}

/// Of two parts without a run between them.
void checkContact(const ZIRNPathwayObject& part, const ZIRNPathwayObject& neighbour,
                  double tolerance, Flaws& found) {
    // A part without ports leaves the gap infinite, and so is reported.
    double gap = std::numeric_limits<double>::infinity();
    for (int index = 0; index < part.getPortCount(); ++index) {
        const AcGePoint3d point = part.getPort(index).point;
        gap = std::min(gap, point.distanceTo(neighbour.getPortNearestTo(point).point));
    }
    // The more generous allowance of the two holds, so a connector right at a box gets the half
    // millimetre whichever of them is being looked at.
    if (!(gap <= std::max(allowedGap(part, tolerance), allowedGap(neighbour, tolerance)))) {
        found.push_back(nameOf(part) + " misses " + nameOf(neighbour) + " by " + text(gap));
    }
}

void checkForks(const ZIRNPathwayConnector& fitting, Flaws& found) {
    std::vector<AcGeVector3d> ways;
    for (const AcDbObjectId id : fitting.connections()) {
        const AcDbObjectPointer<ZIRNPathwaySegment> run(id);
        // Neighbours that are no runs leave the pointer empty. The main under a collar is passed
        // over, as it runs on through that place and has no end there.
        if (run && !sitsOn(fitting, *run)) {
            const AcGePoint3d end = run->nearerEnd(portFor(*run, fitting).point);
            // Points from the fitting along the run, so two runs in a straight line are 180
            // degrees apart and only those on the same side come near 0.
            ways.push_back(run->farEnd(end) - end);
        }
    }
    for (std::size_t first = 0; first < ways.size(); ++first) {
        for (std::size_t second = first + 1; second < ways.size(); ++second) {
            if (ways[first].angleTo(ways[second]) < kSmallestFork) {
                found.push_back("Two runs leave " + nameOf(fitting) + " on one line");
            }
        }
    }
}

/// An end piece is drawn where its run ends, also when that is not where it stands.
void checkDrawnEnd(const ZIRNPathwayConnector& end, Flaws& found) {
    // The caller has made sure that there is exactly one connection.
    const AcDbObjectPointer<ZIRNPathwaySegment> run(end.connections()[0]);
    AcGePoint3d low;
    AcGePoint3d high;
    if (!run || sitsOn(end, *run) || !end.bodyExtents(low, high)) {
        return;
    }
    const AcGePoint3d runEnd = run->nearerEnd(end.getPort(0).point);
    const AcGeVector3d below = low - runEnd;
    const AcGeVector3d above = runEnd - high;
    // The largest of the six values is how far the run's end lies outside the body's extents along
    // an axis; inside, all are negative. With a body from 0 to 100 in x and the end at 130,
    // above.x is 30.
    if (std::max({below.x, below.y, below.z, above.x, above.y, above.z}) > kGapOfDrawnEnd) {
        found.push_back(nameOf(end) + " is not drawn where its run ends");
    }
}

// What sits on a run.

/// How far a point lies beyond the ends of the run; 0 or less between them.
double beyondEnds(const ZIRNPathwaySegment& run, const AcGePoint3d& point) {
    const AcGeVector3d axis = run.endPoint() - run.startPoint();
    // Position is the middle of the run. For a run from 0 to 1000, a point at 1020 gives 520 - 500
    // = 20, and one at 900 gives 400 - 500 = -100.
    return std::abs((point - run.position()).dotProduct(axis.normal())) - axis.length() / 2;
}

double distanceFromAxis(const ZIRNPathwaySegment& run, const AcGePoint3d& point) {
    // The line has no ends, so a point past the end of the run is not counted as lying aside as
    // well; beyondEnds deals with that.
    return AcGeLine3d(run.startPoint(), run.endPoint()).distanceTo(point);
}

double distanceFromWall(const ZIRNPathwaySegment& run, const AcGePoint3d& point) {
    // The X direction is the run's axis here, and direction() its up side. Side and up span the
    // cross-section, in which width and height are measured.
    const AcGeVector3d side = run.direction().crossProduct(run.getXDirection()).normal();
    const AcGeVector3d up = run.getXDirection().crossProduct(side).normal();
    const AcGeVector3d offset = point - run.position();
    const SizeTriple size = run.getDuctSize();
    // Inside a rectangular duct both differences are negative, and the larger belongs to the
    // nearest wall. At 400 x 200, a point 200 aside and 50 up gives max(0, -50), so 0, while the
    // centre gives 100. The absolute value makes a place too deep count like one too far out.
    return size.isRectangular()
               ? std::abs(std::max(std::abs(offset.dotProduct(side)) - size.first / 2.0,
                                   std::abs(offset.dotProduct(up)) - size.second / 2.0))
               : std::abs(distanceFromAxis(run, point) - size.first / 2.0);
}

void checkSeats(const ZIRNPathwaySegment& run, double tolerance, Flaws& found) {
    const auto check = [&](AcDbObjectId id, const AcGePoint3d& place, double aside,
                           double mostAside) {
        const double beyond = beyondEnds(run, place);
        const std::string name = std::string("What sits as ") + id.handle().ascii() + " on ";
        // The limit never falls below kRounding, so a tolerance of 0 does not turn rounding into a
        // flaw.
        if (!(beyond <= std::max(tolerance, kRounding))) {
            found.push_back(name + nameOf(run) + " lies " + text(beyond) + " beyond its end");
        }
        if (!(aside <= mostAside)) {
            found.push_back(name + nameOf(run) + " lies " + text(aside) + " beside its place");
        }
    };
    AcDbObjectIdArray grilles;
    run.getAttachedDevices(grilles);
    for (const AcDbObjectId id : grilles) {
        const AcGePoint3d port = openForRead<ZIRNPathwayObject>(id)->getPort(0).point;
        // A grille is measured by its port, which belongs on the wall, and not by its position.
        check(id, port, distanceFromWall(run, port), std::max(tolerance, kRounding));
    }
    AcDbObjectIdArray collars;
    run.getAttachedConnectors(collars);
    for (const AcDbObjectId id : collars) {
        const AcGePoint3d place = openForRead<ZIRNPart>(id)->position();
        // A collar is held to a fixed distance from the axis, whatever the tolerance.
        check(id, place, distanceFromAxis(run, place), kCollarOffAxis);
    }
    AcDbObjectIdArray accessories;
    run.getAttachedAccessories(accessories);
    for (const AcDbObjectId id : accessories) {
        // Two zeros switch off the sideways check: an accessory only has to lie between the ends.
        check(id, openForRead<ZIRNPart>(id)->position(), 0, 0);
    }
}

}  // namespace

std::vector<AcDbObjectId> partsOfClass(const AcRxClass* wanted, const AcDbDatabase* drawing) {
    std::vector<AcDbObjectId> parts;
    const auto space = openForRead<AcDbBlockTableRecord>(drawing->modelSpaceId());
    for (const AcDbObjectId id : space->memberIds()) {
        const AcDbObjectPointer<ZIRNPathwayObject> part(id);
        // The pointer is empty for whatever else stands in model space, so the class is asked only
        // of pathway objects.
        if (part && part->isKindOf(wanted)) {
            parts.push_back(id);
        }
    }
    return parts;
}

AcGePoint3d endNear(AcDbObjectId run, const AcGePoint3d& point) {
    return openForRead<ZIRNPathwaySegment>(run)->nearerEnd(point);
}

char typeOf(AcDbObjectId part) {
    return openForRead<ZIRNPart>(part)->partType();
}

std::map<AcDbObjectId, std::string> filedParts(const AcDbDatabase* drawing) {
    std::map<AcDbObjectId, std::string> filed;
    for (const AcDbObjectId id : partsOfClass(ZIRNPathwayObject::desc(), drawing)) {
        filed[id] = filedFields(*openForRead(id));
    }
    return filed;
}

std::vector<std::string> brokenLinks(const AcDbDatabase* drawing) {
    Flaws found;
    for (const AcDbObjectId id : partsOfClass(ZIRNPathwayObject::desc(), drawing)) {
        const auto part = openForRead<ZIRNPathwayObject>(id);
        const auto* fitting = ZIRNPathwayConnector::cast(part.get());
        // Connectors with a locked type are left out: the order of their ports need not be that of
        // their connections.
        if (fitting && !fitting->isTypeLocked() && !hasPortsInStep(*fitting)) {
            found.push_back(nameOf(*part) + " has its ports out of step with its neighbours");
        }
        // Grilles, collars and accessories are kept in lists of their own and do not count here.
        if (ZIRNPathwaySegment::cast(part.get()) && part->connectionCount() > 2) {
            found.push_back(nameOf(*part) + " has more neighbours than ends");
        }
        for (const AcDbObjectId neighbour : part->connections()) {
            checkNeighbour(*part, neighbour, found);
        }
        checkAttached(*part, found);
    }
    return found;
}

std::vector<std::string> flaws(const AcDbDatabase* drawing, double tolerance) {
    Flaws found = brokenLinks(drawing);
    // The checks below open neighbours without asking whether they are there, so the links have to
    // hold first. One broken link therefore means that no flaw of place or direction is listed.
    if (!found.empty()) {
        return found;
    }
    for (const AcDbObjectId id : partsOfClass(ZIRNPathwayObject::desc(), drawing)) {
        const auto part = openForRead<ZIRNPathwayObject>(id);
        if (const auto* run = ZIRNPathwaySegment::cast(part.get())) {
            checkEnds(*run, tolerance, found);
            checkSeats(*run, tolerance, found);
            continue;
        }
        for (const AcDbObjectId other : part->connections()) {
            const auto neighbour = openForRead<ZIRNPathwayObject>(other);
            // Where the neighbour is a run, checkEnds measures the gap from the run's side when
            // its turn comes.
            if (!ZIRNPathwaySegment::cast(neighbour.get())) {
                checkContact(*part, *neighbour, tolerance, found);
            }
        }
        const auto* fitting = ZIRNPathwayConnector::cast(part.get());
        if (fitting && !fitting->isTypeLocked()) {
            checkForks(*fitting, found);
        }
        // A single neighbour makes it an end piece, and checkDrawnEnd relies on there being that
        // one.
        if (fitting && fitting->connectionCount() == 1) {
            checkDrawnEnd(*fitting, found);
        }
    }
    return found;
}

}  // namespace network
