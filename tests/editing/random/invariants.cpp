#include "tests/editing/random/invariants.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>

#include "annotations/dim_line/dim_line.h"
#include "pathway/box/box.h"
#include "tests/support/product/network_devices.h"

namespace {

constexpr double kLargestGap = 0.1;
constexpr double kBoxAllowance = 0.5;
/// A move may leave a pipe this far beside a radiator's port, since a radiator stays where it is.
constexpr double kLargestGapAtRadiator = 1;

double largestGapAt(const ZIRNPathwayObject& neighbour) {
    if (neighbour.partType() == PartType::kRadiator) {
        return kLargestGapAtRadiator;
    }
    return kLargestGap + (neighbour.entityKind() == EntityKind::kBox ? kBoxAllowance : 0);
}

std::vector<std::string> flawsOfJoints() {
    std::vector<std::string> found = network::flaws(network::workingDrawing(), kLargestGap);
    std::erase_if(found, [](const std::string& flaw) { return flaw.find("'r' at") != flaw.npos; });
    return found.empty() ? network::flaws(network::workingDrawing(), kLargestGapAtRadiator) : found;
}

std::string nameOf(AcDbObjectId id) {
    return "handle " + id.handle().ascii();
}

template <class Triple>
bool isFinite(const Triple& value) {
    return std::isfinite(value.x) && std::isfinite(value.y) && std::isfinite(value.z);
}

bool hasFiniteValues(const ZIRNPart& part) {
    const EntityPose pose = part.pose();
    bool finite = isFinite(pose.firstPoint) && isFinite(pose.secondPoint) &&
                  isFinite(pose.firstVector) && isFinite(pose.secondVector) &&
                  isFinite(part.getXDirection());
    const ZIRNPathwayObject* object = ZIRNPathwayObject::cast(&part);
    for (int index = 0; object && index < object->getPortCount(); ++index) {
        const Port port = object->getPort(index);
        finite &= isFinite(port.point) && isFinite(port.direction) && isFinite(port.normal);
    }
    return finite;
}

bool hasFiniteValues(const ZIRNDimLine& line) {
    return isFinite(line.position()) &&
           std::ranges::all_of(line.attachPoints(), isFinite<AcGePoint3d>);
}

double largestSizeAt(const ZIRNPathwayObject& part) {
    double largest = 0;
    for (int index = 0; index < part.getPortCount(); ++index) {
        for (const bool withoutReduction : {false, true}) {
            const SizeTriple size = part.getPort(index, withoutReduction).size;
            largest = std::max<double>({largest, 1.0 * size.first, 1.0 * size.second});
        }
    }
    return largest;
}

double distanceFromWall(const AcGePoint3d& point, const ZIRNPathwaySegment& run) {
    const AcGeVector3d along = run.getXDirection().normal();
    const AcGeVector3d side = run.direction().crossProduct(along).normal();
    const AcGeVector3d offset = point - run.position();
    const double aside = std::abs(offset.dotProduct(side));
    const double above = std::abs(offset.dotProduct(along.crossProduct(side)));
    const SizeTriple size = run.getDuctSize();
    const double outside = size.isRectangular()
                               ? std::max(aside - size.first / 2.0, above - size.second / 2.0)
                               : std::hypot(aside, above) - size.first / 2.0;
    return std::max(std::abs(outside), std::abs(offset.dotProduct(along)) - run.lengthFactor() / 2);
}

}  // namespace

AcDbObjectIdArray linksOf(AcDbObjectId id) {
    AcDbObjectIdArray links;
    const auto entity = openForRead(id);
    if (const auto* line = ZIRNDimLine::cast(entity.get())) {
        line->getAttachedIds(links);
    }
    if (const auto* part = ZIRNPart::cast(entity.get())) {
        part->getReferenceIds(links);
    }
    if (const auto* accessory = ZIRNAccessory::cast(entity.get())) {
        links.append(accessory->hostId());
    }
    if (const auto* object = ZIRNPathwayObject::cast(entity.get())) {
        links.append(object->connections().ids());
        object->getAttachedAccessories(links);
        object->getAttachedDevices(links);
        object->getAttachedConnectors(links);
    }
    return links;
}

std::vector<std::string> flawsOfData(const AcDbObjectIdArray& entities) {
    std::vector<std::string> found =
        network::flaws(network::workingDrawing(), std::numeric_limits<double>::infinity());
    const std::set<AcDbObjectId> living(entities.begin(), entities.end());
    std::set<std::string> guids{""};
    for (const AcDbObjectId id : entities) {
        for (const AcDbObjectId other : linksOf(id)) {
            if (!living.contains(other)) {
                found.push_back(nameOf(id) + " names " + nameOf(other) + ", which is gone");
            } else if (!linksOf(other).contains(id)) {
                found.push_back(nameOf(id) + " is unknown to " + nameOf(other));
            }
        }
        const auto entity = openForRead(id);
        const auto* part = ZIRNPart::cast(entity.get());
        const auto* line = ZIRNDimLine::cast(entity.get());
        if ((part && !hasFiniteValues(*part)) || (line && !hasFiniteValues(*line))) {
            found.push_back(nameOf(id) + " holds a value that is not finite");
        }
        if (part && !guids.insert(part->guidText()).second) {
            found.push_back(nameOf(id) + " has no GUID of its own");
        }
    }
    return found;
}

std::vector<std::string> gaps() {
    std::vector<std::string> found = flawsOfJoints();
    for (const AcDbObjectId id : network::runs()) {
        const auto run = openForRead<ZIRNPathwaySegment>(id);
        for (const AcGePoint3d& end : {run->startPoint(), run->endPoint()}) {
            const auto holdsEnd = [&](AcDbObjectId neighbour) {
                const auto part = openForRead<ZIRNPathwayObject>(neighbour);
                return part->getPortNearestTo(end).point.distanceTo(end) <= largestGapAt(*part);
            };
            if (std::ranges::none_of(run->connections(), holdsEnd)) {
                found.push_back(nameOf(id) + " ends on no port at " + testing::PrintToString(end));
            }
        }
        AcDbObjectIdArray grilles;
        run->getAttachedDevices(grilles);
        for (const AcDbObjectId grille : grilles) {
            if (const double off = distanceFromWall(network::portOf(grille), *run);
                off > kLargestGap) {
                found.push_back(nameOf(grille) + " lies " + std::to_string(off) +
                                " off the wall of " + nameOf(id));
            }
        }
    }
    return found;
}

bool hasCrampedRun() {
    return std::ranges::any_of(network::runs(), [](AcDbObjectId id) {
        const auto run = openForRead<ZIRNPathwaySegment>(id);
        return std::ranges::any_of(run->connections(), [&](AcDbObjectId neighbour) {
            return run->lengthFactor() <
                   2 * largestSizeAt(*openForRead<ZIRNPathwayObject>(neighbour));
        });
    });
}
