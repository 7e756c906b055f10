// The geometry of a run, its ports, and how its ends move.

#include "pathway/segment/segment.h"

#include <algorithm>
#include <cmath>

#include "drawing/coordinates/geometry.h"
#include "drawing/coordinates/view_transformation.h"
#include "parts/part_dwp.h"
#include "pathway/connector/connector.h"
#include "pathway/runs_to_ports.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/util/classify.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNPathwaySegment, ZIRNPathwayObject, "ZIRNPATHWAYSEGMENT", "\"Korvex\"");

namespace {

/// Ends that are no farther apart give no direction.
constexpr double kLeastSpan = 0.01;

// Of the Z of a run's direction.
constexpr double kHorizontal = 1e-8;
// Reached at about 78.5 degrees from the horizontal.
constexpr double kTooSteepForPlan = 0.98;

/// Behind the ends of its runs. A device, or a fitting that keeps its shape, may have its centre
/// anywhere beside them, and they may pass it on the way to its ports.
bool standsInLine(const ZIRNPathwayObject& part) {
    const auto* fitting = ZIRNPathwayConnector::cast(&part);
    return part.entityKind() != EntityKind::kDevice && !(fitting && fitting->isTypeLocked());
}

AcGePoint3d placeBehindEnd(const ZIRNPathwayObject& neighbour, const ZIRNPathwaySegment& run) {
    // A part that stands in line is represented by its centre, any other by the port that belongs
    // to this run, or by its centre when no such port is found.
    const std::optional<Port> port =
        standsInLine(neighbour) ? std::nullopt : portOfRun(neighbour, run);
    return port ? port->point : neighbour.position();
}

}  // namespace

ZIRNPathwaySegment::ZIRNPathwaySegment() {
    setPartType(PartType::kSegment);
}

ZIRNPathwaySegment::ZIRNPathwaySegment(const AcGePoint3d& from, const AcGePoint3d& to,
                                       const AcGeVector3d& normal)
    : ZIRNPathwayObject(midpoint(from, to), normal, PartType::kSegment),
      runDirection_((to - from).normal()),
      length_(from.distanceTo(to)),
      size_{SizeShape::kRound, 1, 1} {
    // The middle stays at the midpoint. A span from 0.01 up to the shortest length is stored as it
    // is, and only `startPoint` and `endPoint` stretch it.
    if (length_ < kLeastSpan) {
        runDirection_ = AcGeVector3d::kXAxis;
        length_ = kShortestLength;
    }
}

ZIRNPathwaySegment::ZIRNPathwaySegment(const QVar2& variables) : ZIRNPathwaySegment() {
    ZIRNPathwaySegment::readVariables(variables);
}

EntityPose ZIRNPathwaySegment::pose() const {
    return {partType(), startPoint(), endPoint(), runDirection_, direction()};
}

// Geometry.

double ZIRNPathwaySegment::lengthFactor() const {
    assertReadEnabled();
    return length_;
}

AcGePoint3d ZIRNPathwaySegment::startPoint() const {
    // A stored length of 0.4 is treated as 1 here, so the ends lie 0.5 from the middle.
    return position() - runDirection_ * (std::max(length_, kShortestLength) / 2);
}

AcGePoint3d ZIRNPathwaySegment::endPoint() const {
    return position() + runDirection_ * (std::max(length_, kShortestLength) / 2);
}

AcGeLine3d ZIRNPathwaySegment::axis() const {
    return {startPoint(), endPoint()};
}

bool ZIRNPathwaySegment::isNearerToStart(const AcGePoint3d& point) const {
    return offsetAlongRun(point) <= 0;
}

double ZIRNPathwaySegment::offsetAlongRun(const AcGePoint3d& point) const {
    // This is a distance only while `runDirection_` is a unit vector, which `setXDirection` does
    // not enforce. The sign, and so the choice of the nearer end, holds for any length but zero.
    return (point - position()).dotProduct(runDirection_);
}

AcGePoint3d ZIRNPathwaySegment::nearerEnd(const AcGePoint3d& point) const {
    return isNearerToStart(point) ? startPoint() : endPoint();
}

AcGePoint3d ZIRNPathwaySegment::farEnd(const AcGePoint3d& point) const {
    return isNearerToStart(point) ? endPoint() : startPoint();
}

AcGeVector3d ZIRNPathwaySegment::getXDirection() const {
    assertReadEnabled();
    return runDirection_;
}

AcGeVector3d ZIRNPathwaySegment::getReferenceDirection() const {
    return getXDirection();
}

void ZIRNPathwaySegment::setXDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    runDirection_ = direction;
}

bool ZIRNPathwaySegment::isVertical() const {
    return std::abs(getXDirection().z) >= kVerticalCosine;
}

std::optional<AcGePoint3d> ZIRNPathwaySegment::axisPointUnder(const AcGePoint3d& point) const {
    const double rise = std::abs(getXDirection().z);
    if (rise <= kHorizontal) {
        // The axis is an endless line, so the answer may lie beyond the run's ends.
        return axis().closestPointTo(point);
    }
    if (rise >= kTooSteepForPlan) {
        return std::nullopt;
    }
    // An upright plane through the point, square to the run as the plan shows it. For an axis
    // through the origin along (0.8, 0, 0.6), the point (4, 3, 0) gives (4, 0, 3), whereas the
    // nearest point in space would be (2.56, 0, 1.92).
    const AcGePlane across(point, {runDirection_.x, runDirection_.y, 0});
    // Between the two limits above, the axis is never parallel to this plane, so the fallback is
    // not expected.
    return across.intersectWith(axis()).value_or(AcGePoint3d::kOrigin);
}

bool ZIRNPathwaySegment::clampPointToBody(AcGePoint3d& point) const {
    // The up side of a run that was tilted need not be at right angles to it.
    const AcGeVector3d along = getXDirection().normal();
    // A true right-angled frame is needed here: with skewed axes, the three offsets would not add
    // up to the point again.
    const AcGeVector3d up = gm_perpendicular(along, direction());
    const AcGeVector3d side = up.crossProduct(along);
    const AcGeVector3d offset = point - position();
    AcGeVector3d local(offset.dotProduct(along), offset.dotProduct(side), offset.dotProduct(up));
    // The first size lies across the run and the second along its height. Insulation is not
    // included.
    const AcGeVector3d half(std::abs(length_) / 2, size_.first / 2.0, size_.second / 2.0);
    bool wasOutside = false;
    // Each axis is limited by itself. In a run 1000 long and 400 by 200, a point at (600, 50, 150)
    // from the middle ends at (500, 50, 100).
    for (int axis = 0; axis < 3; ++axis) {
        if (std::abs(local[axis]) > half[axis]) {
            local[axis] = std::copysign(half[axis], local[axis]);
            wasOutside = true;
        }
    }
    // A point inside is not rebuilt from its offsets, so it keeps its exact coordinates.
    if (wasOutside) {
        point = position() + along * local.x + side * local.y + up * local.z;
    }
    return wasOutside;
}

AcGePoint3d ZIRNPathwaySegment::clampAlongAxis(const AcGePoint3d& point) const {
    const AcGeVector3d along = getXDirection().normal();
    const double offset = (point - position()).dotProduct(along);
    const double reach = std::abs(length_) / 2;
    // Only the excess along the axis is taken off, and the distance from the axis stays. With a
    // reach of 500, an offset of 620 moves the point back by 120.
    return point + along * (std::clamp(offset, -reach, reach) - offset);
}

SizeTriple ZIRNPathwaySegment::getDuctSize() const {
    assertReadEnabled();
    return size_;
}

void ZIRNPathwaySegment::setDuctSize(SizeTriple size) {
    assertWriteEnabled();
    size_ = size;
}

bool ZIRNPathwaySegment::hasSameSize(const ZIRNPathwaySegment* other) const {
    return other && other->getDuctSize() == getDuctSize();
}

// Levels.

AcGePoint3d ZIRNPathwaySegment::levelReferencePoint(const AcGePoint3d& point) const {
    // A segment, unlike `axis()`, stops at the ends, so a point beyond the run gets the level of
    // the end.
    const AcGeLineSeg3d run(startPoint(), endPoint());
    const AcGeLine3d plumbLine(point, AcGeVector3d::kZAxis);
    // In the plan, all points of a riser are equally near.
    return run.isParallelTo(plumbLine) ? run.closestPointTo(point)
                                       : run.closestPointsTo(plumbLine).onThis;
}

double ZIRNPathwaySegment::getCenterLevel(const AcGePoint3d& point,
                                          const IViewTransformationHelper& view) const {
    AcGePoint3d reference = levelReferencePoint(point);
    // The level is the height in the view's own coordinates, not the Z of the drawing.
    return view.pointToView(reference).z;
}

double ZIRNPathwaySegment::getTopLevel(const AcGePoint3d& point,
                                       const IViewTransformationHelper& view) const {
    // The insulation counts in full on each side. With a centre at 1000, a half height of 100 and
    // a thickness of 30, the top is at 1130 and the bottom at 870.
    return getCenterLevel(point, view) + halfHeightOf(getPort(kEndPort), view.zAxis()) +
           serieKey().thickness;
}

double ZIRNPathwaySegment::getBottomLevel(const AcGePoint3d& point,
                                          const IViewTransformationHelper& view) const {
    return getCenterLevel(point, view) - halfHeightOf(getPort(kEndPort), view.zAxis()) -
           serieKey().thickness;
}

// Moving the ends.

void ZIRNPathwaySegment::setEnds(const AcGePoint3d& start, const AcGePoint3d& end) {
    assertWriteEnabled();
    const AcGeVector3d span = end - start;
    setPosition(midpoint(start, end));
    // Ends that nearly coincide leave the old direction in place, since their span gives no usable
    // one.
    if (span.length() > kLeastSpan) {
        runDirection_ = span.normal();
    }
    // The run grows about its new middle. Ends at 0 and 0.4 give a middle of 0.2, so they are
    // drawn at -0.3 and 0.7.
    length_ = std::max(span.length(), kShortestLength);
    dropCachedGeometry();
    recheckWarning();
}

void ZIRNPathwaySegment::setStartPoint(const AcGePoint3d& point) {
    setEnds(point, endPoint());
}

void ZIRNPathwaySegment::setEndPoint(const AcGePoint3d& point) {
    setEnds(startPoint(), point);
}

void ZIRNPathwaySegment::moveNearerEnd(const AcGePoint3d& reference, const AcGePoint3d& point) {
    // The end is chosen before anything moves, and only by the side of the middle on which
    // `reference` lies.
    if (isNearerToStart(reference)) {
        setStartPoint(point);
    } else {
        setEndPoint(point);
    }
}

void ZIRNPathwaySegment::moveNearerEndAlongAxis(const AcGePoint3d& reference,
                                                const AcGePoint3d& point) {
    // The foot is taken on the endless axis, so the end can move outwards as well as inwards. A
    // foot beyond the kept end reverses the run's direction.
    moveNearerEnd(reference, axis().closestPointTo(point));
}

void ZIRNPathwaySegment::recheckWarning() {
    assertWriteEnabled();
    // Without a stored warning there is nothing to take away, and the check is spared.
    if (variables().get(Var::kWarningCode) == 0) {
        return;
    }
    PartDwp record(*this, RecordMode::kGeneral);
    duc_recheckWarning(record);
    // Only the all-clear is written back. If the check still answers a code, the stored one stays,
    // even when the two differ.
    if (record.warningCode == 0) {
        writableVariables().set(Var::kWarningCode, 0);
    }
}

// Ports and neighbours.

Port ZIRNPathwaySegment::getPort(int index, bool /*withoutReduction*/) const {
    // Any index but `kStartPort` gives the end. The ports use the stored length, so below the
    // shortest length they lie nearer to the middle than `startPoint` and `endPoint`.
    const AcGeVector3d outwards = index == kStartPort ? -runDirection_ : runDirection_;
    return {position() + outwards * (length_ / 2), outwards, direction(), size_};
}

int ZIRNPathwaySegment::findNearestPort(const AcGePoint3d& point, int /*systemType*/) const {
    // The exact middle goes to the end here, whereas `isNearerToStart` gives it to the start.
    return offsetAlongRun(point) < 0 ? kStartPort : kEndPort;
}

int ZIRNPathwaySegment::getConnectionInfos(PortArray& ports) const {
    ports.clear();
    ports.append(portRecordOf(getPort(kStartPort), position()));
    ports.append(portRecordOf(getPort(kEndPort), position()));

    const AcDbObjectPointer<ZIRNPathwayObject> first(connections()[0]);
    const AcDbObjectPointer<ZIRNPathwayObject> second(connections()[1]);
    if (first && second) {
        // Only the first neighbour is asked, and the second gets the port that is left. Asking
        // both could put them at the same port.
        const bool firstIsAtStart = isAtStart(*first);
        ports[firstIsAtStart ? kStartPort : kEndPort].setConnectedId(first->objectId());
        ports[firstIsAtStart ? kEndPort : kStartPort].setConnectedId(second->objectId());
    }
    addPortReductions(ports);
    return ports.count();
}

int ZIRNPathwaySegment::rebuildConnections(const PortArray& /*ports*/) {
    return getPortCount();
}

bool ZIRNPathwaySegment::isAtStart(const ZIRNPathwayObject& neighbour) const {
    if (!standsInLine(neighbour)) {
        // Its own port may be about to move.
        for (const AcDbObjectId id : connections()) {
            const AcDbObjectPointer<ZIRNPathwayObject> other(id);
            if (other && id != neighbour.objectId()) {
                // The first other neighbour that opens decides, and this one stands at the
                // opposite end. Without another, its own port has to do.
                return !isNearerToStart(placeBehindEnd(*other, *this));
            }
        }
    }
    return isNearerToStart(placeBehindEnd(neighbour, *this));
}

AcGePoint3d ZIRNPathwaySegment::endAt(const ZIRNPathwayObject& neighbour) const {
    return isAtStart(neighbour) ? startPoint() : endPoint();
}

bool ZIRNPathwaySegment::hasNeighbourAtEnd(int port) const {
    for (const AcDbObjectId id : connections()) {
        const AcDbObjectPointer<ZIRNPathwayObject> neighbour(id);
        if (!neighbour) {
            return false;
        }
        // Matches a neighbour at the start when the start is asked for, and one at the end
        // otherwise.
        if (isAtStart(*neighbour) == (port == kStartPort)) {
            return true;
        }
    }
    return false;
}

// The host's edits.

Acad::ErrorStatus ZIRNPathwaySegment::transformBy(const AcGeMatrix3d& matrix) {
    // While the drawing is being scaled, the run reports success and stays as it is.
    if (isDrawingScaling()) {
        return Acad::eOk;
    }
    ZIRNPathwayObject::transformBy(matrix);
    // Taken from the old direction and length before both are replaced. As a vector it is turned
    // and scaled by the matrix, but not shifted.
    const AcGeVector3d span = matrix * (runDirection_ * length_);
    setPosition(matrix * position());
    setDirection(matrix * direction());
    // A scaling matrix changes the length too: 1000 becomes 2000 at a factor of 2. The
    // cross-section in `size_` is not touched here.
    length_ = span.length();
    runDirection_ = span.normal();
    dropCachedGeometry();
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwaySegment::getGripPoints(AcGePoint3dArray& gripPoints,
                                                    AcDbIntArray& /*snapModes*/,
                                                    AcDbIntArray& /*geometryIds*/) const {
    gripPoints.append(startPoint());
    gripPoints.append(position());
    gripPoints.append(endPoint());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwaySegment::getGripPoints(AcDbGripDataArray& grips,
                                                    double /*viewUnitSize*/, int /*gripSize*/,
                                                    const AcGeVector3d& /*viewDirection*/,
                                                    int /*flags*/) const {
    grips.append(AcDbGripData{position()});
    // Other part types that share this class get the middle grip only.
    if (Classify::partIsDuctPipeObject(partType())) {
        grips.append(AcDbGripData{getPort(kStartPort).point});
        grips.append(AcDbGripData{getPort(kEndPort).point});
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwaySegment::getStretchPoints(AcGePoint3dArray& stretchPoints) const {
    // The order is a contract: `moveStretchPointsAt` gets indices into this list and reads 0 as
    // the start and 1 as the end.
    stretchPoints.append(startPoint());
    stretchPoints.append(endPoint());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwaySegment::moveStretchPointsAt(const AcDbIntArray& indices,
                                                          const AcGeVector3d& offset) {
    assertWriteEnabled();
    const bool movesStart = indices.contains(kStartPort);
    const bool movesEnd = indices.contains(kEndPort);
    if (movesStart || movesEnd) {
        // Both at once: one after the other, the first might land on the second and push it away.
        const AcGeVector3d oldDirection = runDirection_;
        setEnds(movesStart ? startPoint() + offset : startPoint(),
                movesEnd ? endPoint() + offset : endPoint());
        // The up side turns by the same rotation as the run, so it keeps its angle to the axis.
        // When both ends move, the direction is unchanged and so is the up side.
        setDirection(oldDirection.rotateTo(runDirection_) * direction());
    }
    return Acad::eOk;
}

void ZIRNPathwaySegment::addOwnSnapPoints(AcDb::OsnapMode mode, int marker,
                                          const AcGePoint3d& pickPoint,
                                          const AcGePoint3d& lastPoint,
                                          const AcGeMatrix3d& viewTransform,
                                          AcGePoint3dArray& snapPoints,
                                          AcDbIntArray& geometryIds) const {
    // A temporary line between the drawn ends lets the host work out the snap points as it does
    // for its own lines.
    AcDbLine(startPoint(), endPoint())
        .getOsnapPoints(mode, marker, pickPoint, lastPoint, viewTransform, snapPoints, geometryIds);
}
