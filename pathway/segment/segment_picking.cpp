// Where a line of sight meets a run.

#include <cmath>

#include "parts/connection_info.h"
#include "parts/part_pick.h"
#include "pathway/segment/proximity.h"
#include "pathway/segment/segment.h"

namespace {

// Decides whether a line of sight touches a run and at which point. The tests start from the axis
// between start and end; the cross-section comes in when nearness is judged and when a connection
// looks for the wall of a rectangular run. isEditable moves the caller's point onto the axis or a
// free end, isNearLine only answers yes or no, and getConnectionInfo hands over the point met
// together with the ends and the size. Both isEditable and getConnectionInfo give up at once if
// the base refuses.
constexpr std::u16string_view kKindName = u"Segment";

/// A line of sight whose direction differs no more from the run's looks along it.
constexpr AcGeTol kAlongRun(AcGeTol::kDefault, 0.1);
constexpr double kBoxMargin = 1;
/// A hit on the wall counts as one on the axis while eye, wall and axis are level within this.
constexpr double kSameLevel = 5.1;

/// Where the eye sees the wall of a rectangular run, looking at `point` or else along `sight`.
std::optional<AcGePoint3d> hitOnWall(const ZIRNPathwaySegment& run, const AcGePoint3d& eye,
                                     const AcGePoint3d& point, const AcGeLine3d& sight) {
    const SizeTriple size = run.getDuctSize();
    // The line from the eye through the point has precedence. The given sight is tried only if
    // that one misses the box.
    for (const AcGeLine3d& line : {AcGeLine3d(eye, point), sight}) {
        AcGePoint3d first;
        AcGePoint3d second;
        if (lineBoxHits(run.position(), run.getXDirection(), run.direction(), run.lengthFactor(),
                        size.first, size.second, line, kBoxMargin, first, second)) {
            // A line enters and leaves the box, and the hit nearer to the eye is the side that is
            // seen.
            return first.distanceTo(eye) < second.distanceTo(eye) ? first : second;
        }
    }
    return std::nullopt;
}

bool areLevel(const AcGePoint3d& a, const AcGePoint3d& b) {
    return std::abs(a.z - b.z) < kSameLevel;
}

}  // namespace

bool ZIRNPathwaySegment::isEditable(AcGePoint3d& point, double tolerance,
                                    const AcGeVector3d& direction, PartPick& pick,
                                    bool takePosition, bool testDistance) const {
    if (!ZIRNPathwayObject::isEditable(point, tolerance, direction, pick, takePosition,
                                       testDistance)) {
        return false;
    }
    pick.parallel = false;
    pick.name = kKindName;
    // Here any point is brought to the nearest place on the axis, with no test of tolerance by the
    // run.
    if (takePosition) {
        point = axis().closestPointTo(point);
        return true;
    }

    // A copy, because the original point is still needed below to lay the line of sight.
    AcGePoint3d onAxis = point;
    if (!segmentLineMeet(startPoint(), endPoint(), tolerance, direction, onAxis, pick)) {
        return false;
    }
    // A sight along the run meets it at no single place, so its position stands in. A distance
    // test takes the point on the axis without regard to the ends.
    if (pick.parallel || testDistance) {
        point = pick.parallel ? position() : onAxis;
        return true;
    }

    // The ends are compared with the sight where it passes the axis hit, not with the hit itself.
    // With a tolerance of 5, a sight 3 from a free end snaps to that end, and one 8 away keeps the
    // point on the axis.
    const AcGePoint3d onSight = AcGeLine3d(point, direction).closestPointTo(onAxis);
    for (const int port : {kStartPort, kEndPort}) {
        const AcGePoint3d end = port == kStartPort ? startPoint() : endPoint();
        if (end.distanceTo(onSight) < tolerance) {
            // An end that is taken refuses the pick, even though the sight meets the run.
            if (hasNeighbourAtEnd(port)) {
                return false;
            }
            point = end;
            return true;
        }
    }
    point = onAxis;
    return true;
}

bool ZIRNPathwaySegment::isNearLine(const AcGePoint3d& point, double tolerance,
                                    const AcGeVector3d& direction) const {
    const AcGeLineSeg3d run(startPoint(), endPoint());
    const AcGeLine3d sight(point, direction);
    // The parameter hides the method of the same name, hence this->. A rectangular section needs
    // that direction to know how it is turned, while a circular one needs only its first size.
    return size_.isRectangular() ? curveNearSegment(run, sight, tolerance, size_, this->direction())
                                 : curveNearCircularSegment(run, sight, tolerance, size_.first);
}

bool ZIRNPathwaySegment::getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                                           ConnectionInfoEx& info) const {
    if (!ZIRNPathwayObject::getConnectionInfo(point, direction, info)) {
        return false;
    }
    const AcGeLineSeg3d run(startPoint(), endPoint());
    const AcGeLine3d sight(point, direction);
    // Closest points of two nearly parallel lines are ill defined, so a sight along the run is
    // measured from the run's position instead.
    AcGePoint3d met = direction.isParallelTo(run.span(), kAlongRun)
                          ? run.closestPointTo(sight.closestPointTo(position()))
                          : run.closestPointsTo(sight).onThis;

    if (size_.isRectangular() && info.referenceData()) {
        const AcGePoint3d eye = info.referenceData()->point;
        const std::optional<AcGePoint3d> wall = hitOnWall(*this, eye, point, sight);
        // Levels are compared in pairs, eye with wall and wall with axis. With heights 0, 3 and 6
        // both pairs pass and the axis point stays; an eye at 3000 above a wall at 100 takes the
        // wall.
        if (wall && !(areLevel(eye, *wall) && areLevel(*wall, met))) {
            met = *wall;
        }
    }
    info.setName(kKindName);
    info.setEndPoints(met, run.startPoint(), run.endPoint());
    info.setDuctSize(size_);
    return true;
}
