// What kind of fitting a connector is, where it lies, and how it is picked and moved.

#include "pathway/connector/connector.h"

#include <algorithm>

#include "parts/connection_info.h"
#include "parts/part_pick.h"
#include "pathway/connector/manifold_ports.h"
#include "pathway/segment/proximity.h"
#include "platform/host/geometry/arc.h"
#include "project/viewports/viewports.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNPathwayConnector, ZIRNPathwayObject, "ZIRNPATHWAYCONNECTOR",
                        "\"Korvex\"");

namespace {

// Both picking and connection info report this name.
constexpr std::u16string_view kKindName = u"Connector";

/// How far the centre point of a bend lies from its position towards the middle of its ports.
constexpr double kCentreOfBend = 0.55;
// In drawing units, and the limit itself still counts as near enough.
constexpr double kNearEnoughToCentre = 0.5;

/// Two ports whose mean direction is shorter face opposite ways.
constexpr double kLeastBend = 0.1;

}  // namespace

ZIRNPathwayConnector::ZIRNPathwayConnector() = default;

ZIRNPathwayConnector::ZIRNPathwayConnector(const AcGePoint3d& position,
                                           const AcGeVector3d& direction, char partType,
                                           const SizeRecord* sizeRecord)
    : ZIRNPathwayObject(position, direction, partType) {
    // The class is named because a virtual call in a constructor does not reach the override of a
    // derived class.
    ZIRNPathwayConnector::setSizeRecord(sizeRecord);
}

ZIRNPathwayConnector::ZIRNPathwayConnector(const QVar2& variables) {
    ZIRNPathwayConnector::readVariables(variables);
}

// The kind of fitting.

std::int16_t ZIRNPathwayConnector::subtype() const {
    assertReadEnabled();
    return subtype_;
}

void ZIRNPathwayConnector::setSubtype(int subtype) {
    assertWriteEnabled();
    // The member has 16 bits, so a value must lie between -32768 and 32767 to come back unchanged.
    subtype_ = static_cast<std::int16_t>(subtype);
}

std::int16_t ZIRNPathwayConnector::reductionLength() const {
    assertReadEnabled();
    return reductionLength_;
}

void ZIRNPathwayConnector::setReductionLength(int length) {
    assertWriteEnabled();
    reductionLength_ = static_cast<std::int16_t>(length);
}

// The coefficient is kept among the variables, and kNotSet, -1, stands for one that is absent.
double ZIRNPathwayConnector::bendRdCoefficient() const {
    return variables().get(Var::kBendRd, kNotSet);
}

bool ZIRNPathwayConnector::setBendRdCoefficient(double coefficient) {
    return setVariableDouble(Var::kBendRd, coefficient);
}

bool ZIRNPathwayConnector::isTypeLocked() const {
    return variables().get(Var::kTypeLocked) != 0;
}

void ZIRNPathwayConnector::setTypeLocked(bool locked) {
    writableVariables().set(Var::kTypeLocked, locked);
}

SizeTriple ZIRNPathwayConnector::getDuctSize() const {
    assertReadEnabled();
    return size_;
}

void ZIRNPathwayConnector::setDuctSize(SizeTriple size) {
    assertWriteEnabled();
    size_ = size;
}

void ZIRNPathwayConnector::setSizeRecord(const SizeRecord* record) {
    ZIRNPathwayObject::setSizeRecord(record);
    subtype_ = 0;
}

// Geometry.

AcGeVector3d ZIRNPathwayConnector::getXDirection() const {
    assertReadEnabled();
    return xDirection_;
}

void ZIRNPathwayConnector::setXDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    xDirection_ = direction;
}

AcGeVector3d ZIRNPathwayConnector::getReferenceDirection() const {
    return (isTypeLocked() ? xDirection_ : getPort(0).direction).normal();
}

// Callers rely on this before they index ports_[0] and ports_[1].
bool ZIRNPathwayConnector::hasTwoLegs() const {
    return partType() == PartType::kBend && ports_.size() >= 2;
}

void ZIRNPathwayConnector::getLocalFrame(AcGePoint3d& origin, AcGeVector3d& xAxis,
                                         AcGeVector3d& yAxis, AcGeVector3d& zAxis) const {
    // The zero vector stands for no usable legs. Parallel legs give a zero cross product as well,
    // so both cases end in the base class's frame.
    const AcGeVector3d normal = hasTwoLegs() && !isTypeLocked()
                                    ? ports_[0].direction.crossProduct(ports_[1].direction)
                                    : AcGeVector3d();
    if (normal.isZeroLength()) {
        ZIRNPathwayObject::getLocalFrame(origin, xAxis, yAxis, zAxis);
        return;
    }
    origin = position();
    xAxis = ports_[0].direction.normal();
    yAxis = ports_[1].direction.normal();
    zAxis = normal.normal();
}

// The point is input as well as output: it is compared with the centre first. When it already lies
// near enough it stays untouched and the answer is false.
bool ZIRNPathwayConnector::getCenterPoint(AcGePoint3d& point) const {
    AcGePoint3d centre = position();
    if (hasTwoLegs()) {
        // Offsets of (100, 0, 0) and (0, 100, 0) have their middle at (50, 50, 0), which puts the
        // centre point (27.5, 27.5, 0) from the position.
        centre += (ports_[0].offset + ports_[1].offset) / 2 * kCentreOfBend;
    }
    if (point.distanceTo(centre) <= kNearEnoughToCentre) {
        return false;
    }
    point = centre;
    return true;
}

// Rebuilds the arc of the bend from its two ports and takes the closest point on it. The output
// starts as the given point, so it holds a usable value even when the answer is false.
bool ZIRNPathwayConnector::snapPoint(const AcGePoint3d& point, AcGePoint3d& snapped) const {
    snapped = point;
    if (getPortCount() != 2 || size_.shape != SizeShape::kRound) {
        return false;
    }
    const Port first = getPort(0, true);
    const Port second = getPort(1, true);
    // Unit directions at right angles have a mean of length 0.71. The mean falls below 0.1 when
    // they are more than about 168 degrees apart, which counts as straight and has no arc to snap
    // to.
    const bool isStraight = ((first.direction + second.direction) / 2).length() < kLeastBend;
    // The cross product with the fitting's direction turns each port direction into the line of
    // the arc's radius at that port.
    const AcGeVector3d firstRadius = first.direction.crossProduct(direction());
    const AcGeVector3d secondRadius = second.direction.crossProduct(direction());
    const bool radiiMeet = !firstRadius.crossProduct(secondRadius).isZeroLength();
    if (isStraight || !radiiMeet) {
        return false;
    }
    // Ports at (100, 0) and (0, 100) that face along X and Y have radii meeting at (100, 100), so
    // the arc's radius is 100. Taking the closest points gives a centre even when the two lines
    // pass each other slightly in space.
    const AcGePoint3d centre = AcGeLine3d(first.point, firstRadius)
                                   .closestPointsTo(AcGeLine3d(second.point, secondRadius))
                                   .onThis;
    const AcGeVector3d start = first.point - centre;
    const AcGeVector3d end = second.point - centre;
    const AcGeVector3d normal = start.crossProduct(end);
    // Start and end on one line through the centre define no plane for the arc.
    if (normal.isZeroLength()) {
        return false;
    }
    // Angles count from the start vector around start x end, so the sweep from 0 to the angle
    // between them runs the short way from the first port to the second.
    snapped = AcGeCircArc3d(centre, normal, start, start.length(), 0, start.angleTo(end))
                  .closestPointTo(point);
    return true;
}

// Picking.

bool ZIRNPathwayConnector::isEditable(AcGePoint3d& point, double tolerance,
                                      const AcGeVector3d& direction, PartPick& pick,
                                      bool takePosition, bool testDistance) const {
    if (!ZIRNPathwayObject::isEditable(point, tolerance, direction, pick, takePosition,
                                       testDistance)) {
        return false;
    }
    // Cleared before the test below, because the result is read again afterwards to decide where
    // the picked point lies.
    pick.parallel = false;
    pick.name = kKindName;
    if (!testDistance && connectionCount() >= kMaxRecordPorts) {
        return false;
    }
    const AcGePoint3d centre = position();
    // The caller wants the position itself, so the legs are not tested against the line of sight.
    if (takePosition) {
        point = centre;
        return true;
    }

    const auto meets = [&](const AcGePoint3d& from, const AcGePoint3d& to) {
        return segmentLineMeet(from, to, tolerance, direction, point, pick);
    };
    const bool isBranch = connectionCount() > 2;
    // Without ports a unit vector stands in, so that the tested line still has a length.
    const AcGeVector3d reach = ports_.empty() ? AcGeVector3d::kXAxis : ports_[0].offset;
    // A bend is tested leg by leg, and the second leg is tried when the first is missed.
    // Everything else is tested along a line through the centre, from the first port to its mirror
    // image; for a branch that is the main when the straight pair comes first.
    const bool hit = !isBranch && hasTwoLegs()
                         ? meets(centre + reach, centre) || meets(centre + ports_[1].offset, centre)
                         : meets(centre + reach, centre - reach);
    // Only a branch can be picked anywhere along its main.
    if (!isBranch || pick.parallel) {
        point = centre;
    }
    pick.parallel = pick.parallel && isBranch;
    return hit;
}

bool ZIRNPathwayConnector::isNearLine(const AcGePoint3d& point, double tolerance,
                                      const AcGeVector3d& direction) const {
    const AcGeLine3d sight(point, direction);
    const AcGePoint3d centre = position();
    if (ports_.empty()) {
        return sight.distanceTo(centre) < tolerance;
    }
    return std::ranges::any_of(ports_, [&](const PortPlacement& port) {
        // A single port offset by 100 is tested from -100 to +100, so the far side of the fitting
        // can be hit too. With more ports each leg runs from the centre.
        const AcGePoint3d from = ports_.size() == 1 ? centre - port.offset : centre;
        return curvesWithin(AcGeLineSeg3d(from, centre + port.offset), sight, tolerance);
    });
}

bool ZIRNPathwayConnector::getConnectionInfo(const AcGePoint3d& point,
                                             const AcGeVector3d& direction,
                                             ConnectionInfoEx& info) const {
    if (!ZIRNPathwayObject::getConnectionInfo(point, direction, info)) {
        return false;
    }
    info.setName(ustr(kKindName));
    info.setDuctSize(size_);
    // An ordinary connector is described by its own size; the search for a port below is for
    // predefined ports.
    if (!isTypeLocked()) {
        return true;
    }

    // The distance is measured across the line of sight, so depth does not count: a port straight
    // behind the point is at 0.
    const auto offSight = [&](const PortPlacement& port) {
        return (position() + port.offset - point).orthoProject(direction).length();
    };
    const PortPlacement* nearest = nullptr;
    for (const PortPlacement& port : ports_) {
        // Ports already taken are considered only while the info is not valid.
        const bool isOffered = port.isFree() || !info.isValid();
        // The strict comparison keeps the first of equally near ports.
        if (isOffered && (!nearest || offSight(port) < offSight(*nearest))) {
            nearest = &port;
        }
    }
    if (nearest) {
        info.setDuctSize(nearest->size);
        info.setPosition(position() + nearest->offset);
    }
    // With no port on offer the answer is false, although name and size have already been written
    // to the info.
    return nearest != nullptr;
}

// The host's edits.

Acad::ErrorStatus ZIRNPathwayConnector::transformBy(const AcGeMatrix3d& matrix) {
    // Reports success and leaves the connector as it is while the drawing is being scaled.
    if (isDrawingScaling()) {
        return Acad::eOk;
    }
    ZIRNPathwayObject::transformBy(matrix);
    setPosition(matrix * position());
    setDirection(matrix * direction());
    // Made a unit vector again, since a matrix that scales would change its length.
    xDirection_ = (matrix * xDirection_).normal();
    for (PortPlacement& port : ports_) {
        port.transformBy(matrix);
    }
    transformPortReductions(matrix);
    // A negative determinant means a mirroring, as with a factor of -1 on one axis. The other
    // steps carry points and directions over, but the manifold's shape has to be mirrored
    // separately.
    if (partType() == PartType::kManifold && matrix.det() < 0) {
        mirrorManifoldShape(*this);
    }
    // Comes last, so that geometry computed from the old placement is not used again.
    dropCachedGeometry();
    return Acad::eOk;
}

// The position comes first and the ports follow in their order, so port 0 has the second grip.
Acad::ErrorStatus ZIRNPathwayConnector::getGripPoints(AcGePoint3dArray& gripPoints,
                                                      AcDbIntArray& /*snapModes*/,
                                                      AcDbIntArray& /*geometryIds*/) const {
    gripPoints.append(position());
    for (const PortPlacement& port : ports_) {
        gripPoints.append(position() + port.offset);
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwayConnector::getGripPoints(AcDbGripDataArray& grips,
                                                      double /*viewUnitSize*/, int /*gripSize*/,
                                                      const AcGeVector3d& /*viewDirection*/,
                                                      int /*flags*/) const {
    grips.append(AcDbGripData{position()});
    // Outside model space the fitting offers just the grip at its position.
    if (isModelSpaceActive()) {
        for (const PortPlacement& port : ports_) {
            grips.append(AcDbGripData{position() + port.offset});
        }
    }
    return Acad::eOk;
}
