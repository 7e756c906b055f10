// A valve or damper that was moved slides along the line of its two runs.

#include <algorithm>
#include <optional>

#include "editing/repair/move_information.h"
#include "editing/repair/move_steps.h"
#include "pathway/accessory/accessory.h"
#include "pathway/component/component.h"
#include "pathway/device/device.h"
#include "platform/host/geometry/line.h"

using namespace MoveStep;

namespace {

constexpr AcGeTol kInLine(0.001);
/// Keeps what is left of a run clear of its least length.
constexpr double kSpare = 0.01;

/// The edge of a grille, or an accessory, on one of the two runs.
struct Obstacles {
    std::vector<AcGePoint3d> points;
    /// To be kept from any of them: the least length of the first run that has a grille.
    std::optional<double> clearance;

    void addThoseOf(const ZIRNPathwaySegment& run) {
        AcDbObjectIdArray ids;
        run.getAttachedDevices(ids);
        run.getAttachedAccessories(ids);
        const AcGeLine3d axis(run.startPoint(), run.endPoint());
        for (const AcDbObjectId id : ids) {
            if (const ZIRNPathwayDevice* grille = readLive<ZIRNPathwayDevice>(id)) {
                const AcGePoint3d foot = axis.closestPointTo(grille->position());
                const SizeTriple size = grille->getDuctSize();
                const AcGeVector3d reach =
                    axis.direction() * std::max<double>(size.first, size.second);
                points.push_back(foot - reach);
                points.push_back(foot + reach);
                clearance = clearance.value_or(run.minimumLength());
            } else if (const ZIRNAccessory* accessory = readLive<ZIRNAccessory>(id)) {
                points.push_back(accessory->position());
            }
        }
    }

    std::optional<AcGePoint3d> nearest(const AcGePoint3d& from, const AcGeVector3d& way) const {
        std::optional<AcGePoint3d> found;
        for (const AcGePoint3d& point : points) {
            if ((point - from).isCodirectionalTo(way, kInLine) &&
                (!found || point.distanceTo(from) < found->distanceTo(from))) {
                found = point;
            }
        }
        return found;
    }
};

/// One of the two runs, as seen from the gap between them.
struct Side {
    const ZIRNPathwaySegment& run;
    AcGePoint3d facingEnd;
    AcGePoint3d farEnd;

    Side(const ZIRNPathwaySegment& ofRun, const AcGePoint3d& opposite)
        : run(ofRun), facingEnd(run.nearerEnd(opposite)), farEnd(run.farEnd(opposite)) {}
};

bool touches(const ZIRNPathwayComponent& component, const ZIRNPathwaySegment& run) {
    const auto isOnPort = [&](const AcGePoint3d& end) {
        return component.getPort(0).point.distanceTo(end) <= kLeastMove ||
               component.getPort(1).point.distanceTo(end) <= kLeastMove;
    };
    return isOnPort(run.startPoint()) || isOnPort(run.endPoint());
}

/// With its reduction.
std::optional<Port> portFacing(const ZIRNPathwayComponent& component, const AcGeVector3d& way,
                               const AcGeTol& tolerance) {
    for (int index = 0; index < component.getPortCount(); ++index) {
        if (const Port port = component.getPort(index);
            port.direction.isCodirectionalTo(way, tolerance)) {
            return port;
        }
    }
    return std::nullopt;
}

/// The places that a component may take when it slides `way` into that side's run: from its
/// start to its end, at which the component stops. `reach` is that of its leading port.
AcGeLineSeg3d roomIn(const Side& side, const AcGeVector3d& way, double reach,
                     const Obstacles& obstacles, const AcGePoint3d& seenFrom) {
    AcGePoint3d limit = side.farEnd;
    double clearance = side.run.minimumLength();
    const std::optional<AcGePoint3d> ahead = obstacles.nearest(seenFrom, way);
    if (ahead && !ahead->isEqualTo(side.facingEnd, kInPlace) &&
        (*ahead - side.facingEnd).isCodirectionalTo(side.farEnd - side.facingEnd, kInLine)) {
        limit = *ahead;
        clearance = obstacles.clearance.value_or(0);
    }
    const AcGeVector3d back = -way * (reach + clearance + kSpare);
    return {obstacles.nearest(seenFrom, -way).value_or(side.facingEnd + back), limit + back};
}

}  // namespace

ZIRNMoveInformation::Verdict ZIRNMoveInformation::recentreComponent(
    const ZIRNPathwayComponent& component, const AcDbObjectIdArray& connections) const {
    std::vector<const ZIRNPathwaySegment*> runs;
    Obstacles obstacles;
    for (const AcDbObjectId id : connections) {
        if (const ZIRNPathwaySegment* run = readLive<ZIRNPathwaySegment>(id)) {
            runs.push_back(run);
            obstacles.addThoseOf(*run);
        }
    }
    const auto touched = [&](const ZIRNPathwaySegment* run) { return touches(component, *run); };
    const auto movedWith = [&](const ZIRNPathwaySegment* run) {
        return parts_.contains(run->objectId()) && touched(run);
    };
    if (runs.size() != 2 || std::ranges::all_of(runs, touched) ||
        std::ranges::any_of(runs, movedWith)) {
        return std::nullopt;
    }

    const Side first(*runs[0], runs[1]->startPoint());
    const Side second(*runs[1], first.facingEnd);
    const AcGeVector3d towardsFirst = (first.facingEnd - second.facingEnd).normal();
    const std::optional<Port> firstPort = portFacing(component, towardsFirst, kInLine);
    if (!firstPort) {
        return Refusal{component.objectId(), TextId::kOffItsRun};
    }
    const AcGePoint3d centre = component.position();
    const AcGePoint3d home =
        first.facingEnd - firstPort->direction * firstPort->point.distanceTo(centre);
    const double slide = (centre - home).dotProduct(towardsFirst);
    // A component that was moved together with the first run is at home, but for rounding.
    const bool intoSecond = slide < -kInPlace.equalPoint();
    const AcGeVector3d way = intoSecond ? -towardsFirst : towardsFirst;
    const std::optional<Port> leadingPort = portFacing(component, way, kInPlace);
    if (!leadingPort) {
        return std::nullopt;
    }

    const AcGeLineSeg3d room =
        roomIn(intoSecond ? second : first, way, leadingPort->point.distanceTo(centre), obstacles,
               second.facingEnd);
    const AcGePoint3d wanted = home + towardsFirst * slide;
    const AcGePoint3d place = room.isOn(wanted, kInLine) ? wanted : room.endPoint();
    if (!place.isEqualTo(centre, kInPlace)) {
        mustChange(component).setPosition(place);
    }
    return std::nullopt;
}
