/*
 * Checks the working drawing around an edit and describes what is wrong as lines of text, where an
 * empty list means that nothing was found. The data and shape checks look at the present state
 * alone. The others compare two snapshots: a caller takes directions or leader gaps before the
 * edit, takes them again after it, and passes both on. Snapshots are keyed by object id, so
 * whatever stands in just one of them is passed over. The link lists built here serve the data
 * check and can also be followed from part to part to gather a whole network.
 */
#include "tests/editing/random/invariants.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "annotations/dim_line/dim_line.h"
#include "pathway/accessory/accessory.h"
#include "pathway/device/device.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/line.h"
#include "tests/support/product/network_builder.h"

namespace {

/// Ends of runs may lie this far from their ports after an edit.
constexpr double kLargestGap = 0.1;
// In radians, since it is compared with differences of `angleTo`: a tenth of a degree, which
// leaves room for rounding.
constexpr double kLargestTurnAtCollar = AcGe::toRadians(0.1);
/// A fitting may move a little when it takes another shape.
constexpr double kLargestDriftOfLeader = 10;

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
    // For a part that is no pathway object the cast gives null, and the loop ends before it asks
    // for ports.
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

}  // namespace

// The casts are tried one after another, not as alternatives, so an entity that passes several of
// them gets the links of all. An id may therefore come up more than once. An entity that passes
// none yields an empty list.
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

// `entities` has to hold everything that a link may lead to, because a target outside it is
// reported as gone.
std::vector<std::string> flawsOfData(const AcDbObjectIdArray& entities) {
    std::vector<std::string> found = network::brokenLinks(network::workingDrawing());
    const std::set<AcDbObjectId> living(entities.begin(), entities.end());
    // The empty text is there from the start, so a part without a GUID fails to insert just as a
    // second part with the same GUID does.
    std::set<std::string> guids{""};
    for (const AcDbObjectId id : entities) {
        for (const AcDbObjectId other : linksOf(id)) {
            if (!living.contains(other)) {
                // A dead target is reported without being opened. Just a living one is asked for
                // its own links, which have to lead back.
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

std::vector<std::string> flawsOfShape() {
    std::vector<std::string> found = network::flaws(network::workingDrawing(), kLargestGap);
    for (const AcDbObjectId id : network::runs()) {
        // Two connections are one for each end, so a run with a single fitting is reported here.
        if (openForRead<ZIRNPathwaySegment>(id)->connectionCount() != 2) {
            found.push_back(nameOf(id) + " has an end without an end piece");
        }
    }
    return found;
}

Ways waysOfRuns() {
    Ways ways;
    for (const AcDbObjectId id : network::runs()) {
        ways[id] = openForRead<ZIRNPathwaySegment>(id)->getXDirection();
    }
    return ways;
}

// A dot product of zero counts as turned too. A run along (1,0,0) that now leads along (0,1,0) is
// reported, while one that has swung by 60 degrees gives 0.5 and is not.
std::vector<std::string> turnedRuns(const Ways& before, const Ways& after) {
    std::vector<std::string> found;
    for (const auto& [id, way] : after) {
        const auto old = before.find(id);
        if (old != before.end() && way.dotProduct(old->second) <= 0) {
            found.push_back(nameOf(id) + " has turned round");
        }
    }
    return found;
}

// The collars are read from the drawing as it stands, so `after` must have been taken since the
// last edit. Otherwise `at` may throw for a branch that the map does not know.
std::vector<std::string> turnedBranches(const Ways& before, const Ways& after) {
    const auto angle = [](const Ways& ways, AcDbObjectId main, AcDbObjectId branch) {
        const double turn = ways.at(main).angleTo(ways.at(branch));
        // Folds the angle into 0 to 90 degrees, so a run that merely swaps its ends does not
        // count: 100 degrees and 80 degrees both give 80.
        return std::min(turn, AcGe::kPi - turn);
    };
    std::vector<std::string> found;
    for (const auto& [main, way] : after) {
        AcDbObjectIdArray collars;
        openForRead<ZIRNPathwaySegment>(main)->getAttachedConnectors(collars);
        for (const AcDbObjectId collar : collars) {
            for (const AcDbObjectId branch :
                 openForRead<ZIRNPathwayObject>(collar)->connections()) {
                // The collar names the main as well, which is skipped. Runs that are new since
                // `before` have no earlier angle to compare with.
                if (branch != main && before.contains(main) && before.contains(branch) &&
                    std::abs(angle(before, main, branch) - angle(after, main, branch)) >
                        kLargestTurnAtCollar) {
                    found.push_back(nameOf(branch) + " leaves its main at another angle");
                }
            }
        }
    }
    return found;
}

LeaderGaps leaderGaps(const AcDbObjectIdArray& entities) {
    LeaderGaps gaps;
    for (const AcDbObjectId id : entities) {
        // The pointer stays empty for an entity that is no dimension line, so `measured` stays
        // empty as well and the entity adds no gaps.
        const AcDbObjectPointer<ZIRNDimLine> line(id);
        AcDbObjectIdArray measured;
        if (line) {
            line->getAttachedIds(measured);
        }
        for (const AcDbObjectId partId : measured) {
            const EntityPose pose = openForRead<ZIRNPart>(partId)->pose();
            const AcGePoint3d start = line->getAttachPoint(partId);
            // Measured to the nearest point of the segment between the two points of the pose, not
            // to its endless line, so a leader that begins beyond an end has a gap.
            gaps[{id, partId}] = AcGeLineSeg3d(pose.firstPoint, pose.secondPoint)
                                     .closestPointTo(start)
                                     .distanceTo(start);
        }
    }
    return gaps;
}

std::vector<std::string> strayLeaders(const LeaderGaps& before, const LeaderGaps& after) {
    std::vector<std::string> found;
    for (const auto& [ends, gap] : after) {
        const auto old = before.find(ends);
        // Just growth counts. With 40 before the edit, 50 still passes and 51 is reported, while a
        // leader that comes closer never is.
        if (old != before.end() && gap > old->second + kLargestDriftOfLeader) {
            found.push_back(nameOf(ends.first) + " has lost " + nameOf(ends.second));
        }
    }
    return found;
}
