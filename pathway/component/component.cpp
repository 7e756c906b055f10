// The geometry of a component, its ports, and how it is picked and moved.

#include "pathway/component/component.h"

#include "drawing/coordinates/view_transformation.h"
#include "drawing/text/messages.h"
#include "parts/connection_info.h"
#include "parts/part_dwp.h"
#include "parts/part_pick.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/a2d/zirn_a2d.h"

// Works out where the two ports of a component lie, how high it reaches and how it answers a pick,
// from its position, flow axis, up direction, size and shape values. The ports are derived on
// demand: getDimensions asks the library for the length, getPort places a port with it, and
// getConnectionInfos matches the ports to the neighbours by distance. This arithmetic counts on a
// flow axis of unit length. transformBy and redimension drop the cached geometry, which would
// otherwise show the old state.
ACRX_DXF_DEFINE_MEMBERS(ZIRNPathwayComponent, ZIRNPathwayObject, "ZIRNPATHWAYCOMPONENT",
                        "\"Korvex\"");

namespace {

constexpr std::u16string_view kKindName = u"Component";
/// What an angle component without any shape value measures.
constexpr double kDefaultAngleSize = 100;

}  // namespace

// The qualified call passes by this class's own override, which would read xDirection_ before it
// has a value.
ZIRNPathwayComponent::ZIRNPathwayComponent() : xDirection_(ZIRNPart::getReferenceDirection()) {}

// The defaults come first, so a store that the base refuses leaves axis, size and setting at them.
ZIRNPathwayComponent::ZIRNPathwayComponent(const QVar2& variables) : ZIRNPathwayComponent() {
    ZIRNPathwayComponent::readVariables(variables);
}

// Geometry.

AcGeVector3d ZIRNPathwayComponent::getXDirection() const {
    assertReadEnabled();
    return xDirection_;
}

AcGeVector3d ZIRNPathwayComponent::getReferenceDirection() const {
    return getXDirection();
}

// Callers must pass a unit vector, since getPort multiplies it by the length: with an axis of
// length 2, a straight component 100 long would get its ports 100 from the centre instead of 50.
void ZIRNPathwayComponent::setXDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    xDirection_ = direction;
}

SizeTriple ZIRNPathwayComponent::getDuctSize() const {
    assertReadEnabled();
    return size_;
}

void ZIRNPathwayComponent::setDuctSize(SizeTriple size) {
    assertWriteEnabled();
    size_ = size;
}

ComponentDimensions ZIRNPathwayComponent::getDimensions() const {
    // A full part record asks for the dimensions itself and would lead back here, so the shape
    // alone is filled in.
    dwptype record;
    fillRecordShape(record);
    return duc_componentDimensions(record);
}

bool ZIRNPathwayComponent::isAngleComponent() const {
    return !shape().empty() &&
           (shape()[0] == ShapeCode::kRoundAngle || shape()[0] == ShapeCode::kRectangularAngle);
}

AngleDimensions ZIRNPathwayComponent::angleDimensions() const {
    if (shape().empty()) {
        constexpr std::array kBoth{kDefaultAngleSize, kDefaultAngleSize};
        return {kDefaultAngleSize, kBoth, kBoth};
    }
    // Values missing at the end read as 0, and the cast keeps large ones positive: -25536 reads as
    // 40000.
    const auto value = [this](std::size_t index) -> double {
        return index < shape().size() ? static_cast<std::uint16_t>(shape()[index]) : 0;
    };
    switch (shape()[0]) {
        case ShapeCode::kRoundAngle:
            return {.legs = {value(2), value(2)}};
        case ShapeCode::kRectangularAngle:
            // The widths stand in the reverse order of the ports: the code followed by 300, 200,
            // 250, 400, 450 gives height 300, widths 250 and 200, legs 400 and 450.
            return {
                .height = value(1), .widths = {value(3), value(2)}, .legs = {value(4), value(5)}};
        default:
            return {};
    }
}

// Levels.

ZIRNPathwayComponent::VerticalReach ZIRNPathwayComponent::getVerticalExtents(
    const IViewTransformationHelper& view) const {
    PartDwp record(*this, RecordMode::kGeometry);
    // A plan view, from above or below, keeps the record's axes; another view needs them turned
    // into its own space first.
    if (!view.zAxis().isParallelTo(AcGeVector3d::kZAxis)) {
        AcGeVector3d along = xDirection_;
        AcGeVector3d up = direction();
        record.xDirection = view.vectorToView(along);
        record.direction = view.vectorToView(up);
    }
    const VerticalExtents extents = za2_componentVerticalExtents(record);
    return {extents.upper, extents.lower};
}

double ZIRNPathwayComponent::getCenterLevel(const AcGePoint3d& /*point*/,
                                            const IViewTransformationHelper& view) const {
    AcGePoint3d centre = position();
    return view.pointToView(centre).z;
}

double ZIRNPathwayComponent::getTopLevel(const AcGePoint3d& point,
                                         const IViewTransformationHelper& view) const {
    return getCenterLevel(point, view) + getVerticalExtents(view).above;
}

double ZIRNPathwayComponent::getBottomLevel(const AcGePoint3d& point,
                                            const IViewTransformationHelper& view) const {
    return getCenterLevel(point, view) - getVerticalExtents(view).below;
}

// Ports and neighbours.

Port ZIRNPathwayComponent::getPort(int index, bool withoutReduction) const {
    // With X as axis, Z up and length 200, a straight component at the origin has its ports at x =
    // -100 and x = 100, an angle component at x = 200 and z = 200.
    const double length = getDimensions().length;
    Port port{.size = size_};
    if (isAngleComponent()) {
        port.direction = index == 0 ? xDirection_ : direction();
        port.point = position() + port.direction * length;
        port.normal = xDirection_.crossProduct(direction());
    } else {
        port.direction = index == 0 ? -xDirection_ : xDirection_;
        port.point = position() + port.direction * (length / 2);
        port.normal = direction();
    }
    if (const PortReduction* reduction = findPortReduction(index); reduction && !withoutReduction) {
        port.point += reduction->offset.get();
    }
    return port;
}

int ZIRNPathwayComponent::findNearestPort(const AcGePoint3d& point, int /*systemType*/) const {
    // The side decides, not the distance. For a straight component a point level with the centre
    // goes to port 1; for an angle component the larger projection wins and a tie goes to port 0.
    const AcGeVector3d offset = point - position();
    const double along = offset.dotProduct(xDirection_);
    if (isAngleComponent()) {
        return offset.dotProduct(direction()) > along ? 1 : 0;
    }
    return along < 0 ? 0 : 1;
}

int ZIRNPathwayComponent::getConnectionInfos(PortArray& ports) const {
    // Bare ports, because addPortReductions brings in the reductions once the neighbours are
    // matched.
    const std::array own{getPort(0, true), getPort(1, true)};
    ports.clear();
    for (const Port& port : own) {
        ports.append(portRecordOf(port, position()));
    }

    const AcDbObjectPointer<ZIRNPathwayObject> first(connections()[0]);
    const AcDbObjectPointer<ZIRNPathwayObject> second(connections()[1]);
    if (first && second) {
        const AcGePoint3d place = first->position();
        // The first neighbour takes the nearer port and the second gets the other untested, so
        // they cannot share one. With ports at x = -100 and 100 and the first neighbour at x =
        // 500, the distances are 600 and 400, which gives it port 1.
        const int portOfFirst =
            place.distanceTo(own[0].point) < place.distanceTo(own[1].point) ? 0 : 1;
        ports[portOfFirst].setConnectedId(first->objectId());
        ports[1 - portOfFirst].setConnectedId(second->objectId());
    }
    addPortReductions(ports);
    return ports.count();
}

int ZIRNPathwayComponent::rebuildConnections(const PortArray& ports) {
    return ports.count();
}

bool ZIRNPathwayComponent::canAcceptConnection() const {
    return connectionCount() < getPortCount();
}

bool ZIRNPathwayComponent::connectInDirection(AcDbObjectId id, const AcGeVector3d& direction) {
    // The setter keeps whatever length it is given, hence normal(). The axis stays turned even
    // when addConnection answers false.
    setXDirection(direction.normal());
    return addConnection(id);
}

bool ZIRNPathwayComponent::removeConnection(AcDbObjectId id) {
    clearPortReductions();
    return ZIRNPathwayObject::removeConnection(id);
}

bool ZIRNPathwayComponent::redimension(bool /*align*/) {
    assertWriteEnabled();
    dropCachedGeometry();
    return false;
}

// Picking.

bool ZIRNPathwayComponent::isEditable(AcGePoint3d& point, double tolerance,
                                      const AcGeVector3d& direction, PartPick& pick,
                                      bool takePosition, bool testDistance) const {
    if (!ZIRNPathwayObject::isEditable(point, tolerance, direction, pick, takePosition,
                                       testDistance)) {
        return false;
    }
    pick.name = kKindName;
    pick.parallel = false;
    if (!testDistance && !canAcceptConnection()) {
        return false;
    }
    // What counts is how far the line of sight passes from the position. With tolerance 5 a miss
    // of exactly 5 is refused; takePosition skips the test.
    const AcGePoint3d onSight = AcGeLine3d(point, direction).closestPointTo(position());
    if (!takePosition && onSight.distanceTo(position()) >= tolerance) {
        return false;
    }
    point = position();
    return true;
}

bool ZIRNPathwayComponent::getConnectionInfo(const AcGePoint3d& point,
                                             const AcGeVector3d& direction,
                                             ConnectionInfoEx& info) const {
    if (!ZIRNPathwayObject::getConnectionInfo(point, direction, info)) {
        return false;
    }
    info.setName(kKindName);
    info.setDuctSize(size_);
    return true;
}

// The host's edits.

Acad::ErrorStatus ZIRNPathwayComponent::transformBy(const AcGeMatrix3d& matrix) {
    if (isDrawingScaling()) {
        return Acad::eOk;
    }
    ZIRNPathwayObject::transformBy(matrix);
    // A reflection reverses the handedness of the axes, and turning up over makes up for it.
    // Mirroring y with axis X and up Z makes up -Z, so the cross product of up and axis goes from
    // +Y to -Y, just as the body's side does.
    const bool turnsOver =
        isDrawingMirroring() && !isAngleComponent() && partType() != PartType::kLabel;
    setPosition(matrix * position());
    setDirection(matrix * (turnsOver ? -direction() : direction()));
    // The matrix may scale, and the ports need a unit axis.
    xDirection_ = (matrix * xDirection_).normal();

    if (const AcGeVector3d* drawnUp = variables().find(Var::kDrawnUpDirection)) {
        writableVariables().set(Var::kDrawnUpDirection, matrix * *drawnUp);
    }
    transformPortReductions(matrix);
    dropCachedGeometry();
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPathwayComponent::getGripPoints(AcGePoint3dArray& gripPoints,
                                                      AcDbIntArray& /*snapModes*/,
                                                      AcDbIntArray& /*geometryIds*/) const {
    gripPoints.append(position());
    return Acad::eOk;
}

void ZIRNPathwayComponent::list() const {
    ZIRNPathwayObject::list();
    listPosition();
    printMessage("\n");
}
