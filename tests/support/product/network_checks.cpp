// The half of the network builder that looks at a drawing.

#include <algorithm>
#include <limits>

#include "platform/host/database/block_record.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/stream.h"

namespace network {
namespace {

/// A box ends its runs this far outside its wall.
constexpr double kGapAtBox = 0.5;
/// Bodies are measured with less precision than ports.
constexpr double kGapOfDrawnEnd = 0.1;

std::string nameOf(const ZIRNPathwayObject& part) {
    return std::string("'") + part.partType() + "' at " + testing::PrintToString(part.position());
}

/// A grille, a collar or a label: its run does not end at it.
bool sitsOn(const ZIRNPathwayObject& part, const ZIRNPathwayObject& carrier) {
    AcDbObjectIdArray attached;
    carrier.getAttachedDevices(attached);
    carrier.getAttachedConnectors(attached);
    return attached.contains(part.objectId());
}

/// From the port that names the neighbour, or from any port where none does, as of runs and valves.
double gapBetween(const ZIRNPathwayObject& part, const ZIRNPathwayObject& neighbour) {
    PortArray ports;
    part.getConnectionInfos(ports);
    double gap = std::numeric_limits<double>::infinity();
    for (int index = 0; index < ports.count(); ++index) {
        const AcGePoint3d point = part.getPort(index).point;
        const double distance = point.distanceTo(neighbour.getPortNearestTo(point).point);
        if (ports[index].connectedId() == neighbour.objectId() &&
            !ZIRNPathwaySegment::cast(&part)) {
            return distance;
        }
        gap = std::min(gap, distance);
    }
    return gap;
}

bool hasPortsInStep(const ZIRNPathwayConnector& fitting) {
    PortArray ports;
    bool inStep = fitting.getConnectionInfos(ports) == fitting.connectionCount();
    for (int index = 0; inStep && index < ports.count(); ++index) {
        inStep = ports[index].connectedId() == fitting.connections()[index];
    }
    return inStep;
}

void checkNeighbour(const ZIRNPathwayObject& part, AcDbObjectId id, double tolerance,
                    std::vector<std::string>& found) {
    const AcDbObjectPointer<ZIRNPathwayObject> neighbour(id);
    if (!neighbour || neighbour->database() != part.database()) {
        found.push_back(nameOf(part) + " names a neighbour that is not in its drawing");
    } else if (sitsOn(part, *neighbour)) {
        return;
    } else if (!neighbour->connections().contains(part.objectId())) {
        found.push_back(nameOf(part) + " is unknown to its neighbour " + nameOf(*neighbour));
    } else {
        const bool atBox =
            part.entityKind() == EntityKind::kBox || neighbour->entityKind() == EntityKind::kBox;
        const double gap = gapBetween(part, *neighbour);
        if (!(gap <= tolerance + (atBox ? kGapAtBox : 0))) {
            found.push_back(nameOf(part) + " misses " + nameOf(*neighbour) + " by " +
                            testing::PrintToString(gap));
        }
    }
}

/// An end piece is drawn where its run ends, also when that is not where it stands.
void checkDrawnEnd(const ZIRNPathwayConnector& end, std::vector<std::string>& found) {
    const AcDbObjectPointer<ZIRNPathwaySegment> run(end.connections()[0]);
    AcGePoint3d low;
    AcGePoint3d high;
    if (!run || sitsOn(end, *run) || !end.bodyExtents(low, high)) {
        return;
    }
    const AcGePoint3d runEnd = run->nearerEnd(end.getPort(0).point);
    const AcGeVector3d below = low - runEnd;
    const AcGeVector3d above = runEnd - high;
    if (std::max({below.x, below.y, below.z, above.x, above.y, above.z}) > kGapOfDrawnEnd) {
        found.push_back(nameOf(end) + " is not drawn where its run ends");
    }
}

void checkAttached(const ZIRNPathwayObject& carrier, std::vector<std::string>& found) {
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

}  // namespace

std::vector<AcDbObjectId> partsOfClass(const AcRxClass* wanted, const AcDbDatabase* drawing) {
    std::vector<AcDbObjectId> parts;
    const auto space = openForRead<AcDbBlockTableRecord>(drawing->modelSpaceId());
    for (const AcDbObjectId id : space->memberIds()) {
        const AcDbObjectPointer<ZIRNPathwayObject> part(id);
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

std::vector<std::string> flaws(const AcDbDatabase* drawing, double tolerance) {
    std::vector<std::string> found;
    for (const AcDbObjectId id : partsOfClass(ZIRNPathwayObject::desc(), drawing)) {
        const auto part = openForRead<ZIRNPathwayObject>(id);
        const auto* fitting = ZIRNPathwayConnector::cast(part.get());
        if (fitting && !fitting->isTypeLocked() && !hasPortsInStep(*fitting)) {
            found.push_back(nameOf(*part) + " has its ports out of step with its neighbours");
        }
        if (fitting && fitting->connectionCount() == 1) {
            checkDrawnEnd(*fitting, found);
        }
        if (ZIRNPathwaySegment::cast(part.get()) && part->connectionCount() > 2) {
            found.push_back(nameOf(*part) + " has more neighbours than ends");
        }
        for (const AcDbObjectId neighbour : part->connections()) {
            checkNeighbour(*part, neighbour, tolerance, found);
        }
        checkAttached(*part, found);
    }
    return found;
}

}  // namespace network
