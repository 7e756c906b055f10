/*
 * Works out from a part's record where its ports lie, how far its body reaches, where a line meets
 * a well, and what collar length and grille angle it has. Ports and bodies are first found in the
 * part's own axes, from the stored model or else from other data in the record, and then turned
 * into the axes asked for. The well functions share one piercing routine and differ in which of
 * its two points they return. Collar length and grille angle may stand both in a record field and
 * in the whole-numbered shape values; the field is read first.
 */
#include "platform/libraries/a2d/part_queries.h"

#include <cmath>
#include <limits>

#include "platform/libraries/a2d/internal/part_shape.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/util/classify.h"

namespace {

constexpr CollarRange kTerminalCollarRange{0, 300};
// A stored 4500 thus means 45 degrees.
constexpr double kGrilleAngleUnit = 0.01;

// The matrix moves and turns the point but only turns the two vectors, so a frame with an origin
// leaves their length alone.
PartPort transformed(const PartPort& port, const AcGeMatrix3d& matrix) {
    return {matrix * port.point, matrix * port.direction, matrix * port.normal, port.typeCode};
}

// Keeps PartPort::typeCode above 0: a stored 0 or -3 becomes 1.
int16_t positive(int16_t typeCode) {
    return std::max<int16_t>(typeCode, 1);
}

// Gives the ports before any placement; za2_ports applies that afterwards. `elementNumber` selects
// among a model's connection points and has no effect on ports from the entries or the shape.
std::vector<PartPort> portsInPartAxes(const dwptype& part, int elementNumber) {
    std::vector<PartPort> ports;
    // A model with connection points decides alone: when none has the wanted id the result is
    // empty, and neither the port entries nor the shape are tried.
    if (const auto connections = gm_connectionPoints(part.model); !connections.empty()) {
        for (const ConnectionPoint& connection : connections) {
            if (elementNumber == kAnyElement || connection.id == elementNumber) {
                ports.push_back({connection.position, connection.direction.normal(),
                                 gm_perpendicular(connection.direction, connection.normal),
                                 positive(connection.typeCode)});
            }
        }
        // The cut comes after the selection, so ports with another id do not use up the limit.
        ports.resize(std::min<size_t>(ports.size(), kMaxRecordPorts));
        return ports;
    }
    if (part.portCount <= 0 || !Classify::partHasPredefinedPorts(part)) {
        return shapeOfPart(part).ports;
    }
    // Port entries are offsets in world axes, whereas this function answers in the part's axes.
    // The inverse undoes the turn that za2_ports will apply again.
    const AcGeMatrix3d toPartAxes = za2_placement(part, PartSpace::kOffset).inverse();
    for (const PortEntry& entry :
         std::span(part.ports).first(std::min<size_t>(part.portCount, kMaxRecordPorts))) {
        ports.push_back(transformed(
            {AcGePoint3d::kOrigin + entry.offset, entry.direction,
             za2_normal(entry.direction, entry.rotation), positive(entry.connectionCode)},
            toPartAxes));
    }
    return ports;
}

/// Around the part's body, turned by `matrix`.
std::optional<AcDbExtents> bodyExtents(const dwptype& part, const PartShape& shape,
                                       const AcGeMatrix3d& matrix) {
    // Works on a copy, since the outlines and the turn below must not reach the record. The solids
    // count only when the model has no extents.
    GeometryModel body(part.model);
    if (!gm_extents(body)) {
        for (const auto& [start, length] : shape.solids) {
            // A solid is straight, so its two end sections already reach as far as the whole of
            // it.
            for (const CrossSection& end : {start, start.advanced(length)}) {
                if (end.isRound) {
                    gm_addCircle(body, LineKind::kOutline, end.centre, end.axis, end.width / 2);
                } else {
                    gm_addCap(body, LineKind::kOutline, end);
                }
            }
        }
    }
    // The body is turned before it is measured. Turning a finished box instead would give a larger
    // one for a part that stands askew.
    gm_transform(body, matrix);
    return gm_extents(body);
}

VerticalExtents verticalExtents(const dwptype& part, const PartShape& shape,
                                const AcGeMatrix3d& axes) {
    const std::optional<AcDbExtents> extents = bodyExtents(part, shape, axes);
    return extents ? VerticalExtents{extents->maxPoint().z, extents->minPoint().z}
                   : VerticalExtents{};
}

/// The two points at which a line passes the well's walls, in the line's order.
std::optional<std::pair<AcGePoint3d, AcGePoint3d>> pierceWell(std::span<const int16_t> shape,
                                                              const AcGeMatrix3d& placement,
                                                              const AcGePoint3d& point,
                                                              const AcGeVector3d& direction,
                                                              double margin) {
    // A direction without length cannot be made a unit vector, so it is refused here.
    const std::optional<Prism> well = wellOf(shape);
    if (!well || direction.isZeroLength()) {
        return std::nullopt;
    }
    const AcGeVector3d along = direction.normal();
    // The section grows sideways and starts lower by the margin. A well 1000 high with a margin of
    // 50 is thus tested from -50 to 1050, which is why the length gets the margin twice.
    const CrossSection floor = well->start.transformed(placement).grown(margin).advanced(-margin);
    // Because `along` has length 1, the stretch is in drawing units. It belongs to the whole line,
    // not to a ray that starts at `point`.
    const std::optional<Stretch> inside = floor.pierce(point, along, well->length + 2 * margin);
    if (!inside) {
        return std::nullopt;
    }
    return std::pair(point + along * inside->from, point + along * inside->to);
}

int indexIn(const dwptype& part, int (*indexOf)(std::span<const int16_t>)) {
    return indexOf(part.shape.first(part.shapeCount));
}

// A field that the shape type lacks and one beyond the stored values both read as 0, so callers
// need no check of their own.
double valueAt(const dwptype& part, int index) {
    return index != kNoShapeField && index < part.shapeCount ? part.shape[index] : 0;
}

/// Values that the shape lacks before this one become 0.
void setValueAt(dwptype& part, int index, double value) {
    constexpr double kLargest = std::numeric_limits<int16_t>::max();
    std::vector<int16_t> shape = part.shape.first(part.shapeCount);
    shape.resize(std::max<size_t>(shape.size(), index + 1));
    // Fractions are dropped and the range is kept: 120.8 becomes 120, 40000 becomes 32767, and a
    // negative value or NaN becomes 0.
    shape[index] = static_cast<int16_t>(value > 0 ? std::min(value, kLargest) : 0);
    part.shapeCount = static_cast<int16_t>(part.shape.assign(shape));
}

}  // namespace

AcGeMatrix3d za2_placement(const dwptype& part, PartSpace space) {
    if (space == PartSpace::kPart) {
        return {};
    }
    // The origin is the one difference between the world space and the offset space; the axes are
    // the same.
    return gm_frame(space == PartSpace::kWorld ? part.position.get() : AcGePoint3d::kOrigin,
                    part.xDirection, part.direction);
}

std::vector<PartPort> za2_ports(const dwptype& part, PartSpace space, int elementNumber) {
    const AcGeMatrix3d placement = za2_placement(part, space);
    std::vector<PartPort> ports = portsInPartAxes(part, elementNumber);
    for (PartPort& port : ports) {
        port = transformed(port, placement);
    }
    return ports;
}

std::optional<PartPort> za2_port(const dwptype& part, PartSpace space, int index,
                                 int elementNumber) {
    const std::vector<PartPort> ports = za2_ports(part, space, elementNumber);
    // The index counts within the ports selected by `elementNumber`, not within all ports of the
    // part.
    return index >= 0 && index < std::ssize(ports) ? std::optional(ports[index]) : std::nullopt;
}

VerticalExtents za2_componentVerticalExtents(const dwptype& component) {
    const auto [upper, lower] = verticalExtents(component, shapeOfComponent(component),
                                                za2_placement(component, PartSpace::kOffset));
    // Turns the lower offset into a distance. A body from -40 to 60 gives 60 and 40; one from 10
    // to 60 gives 60 and 0.
    return {std::max(upper, 0.0), std::max(-lower, 0.0)};
}

VerticalExtents za2_deviceVerticalExtents(const dwptype& device, const AcGeVector3d& xDirection,
                                          const AcGeVector3d& direction) {
    return verticalExtents(device, shapeOfDevice(device), gm_frame({}, xDirection, direction));
}

std::optional<PartDimensions> za2_dimensions(const dwptype& part) {
    const std::optional<AcDbExtents> extents = bodyExtents(part, shapeOfPart(part), {});
    // A body that shrinks to one point counts as having no size, but a flat one is still measured.
    if (!extents || extents->minPoint() == extents->maxPoint()) {
        return std::nullopt;
    }
    const AcGeVector3d size = extents->maxPoint() - extents->minPoint();
    return PartDimensions{size.x, size.y, size.z};
}

std::optional<WellSize> za2_wellSize(std::span<const int16_t> shape) {
    const std::optional<Prism> well = wellOf(shape);
    return well ? std::optional(WellSize{well->start.width, well->length}) : std::nullopt;
}

std::optional<AcGePoint3d> za2_hitWell(std::span<const int16_t> shape,
                                       const AcGeMatrix3d& placement, const AcGePoint3d& point,
                                       const AcGeVector3d& direction, double margin) {
    // The margin is for near misses: a true hit lies on the true wall.
    for (const double tried : {0.0, margin}) {
        if (const auto hits = pierceWell(shape, placement, point, direction, tried)) {
            return hits->first;
        }
    }
    return std::nullopt;
}

std::optional<AcGePoint3d> za2_fitRunToWell(std::span<const int16_t> shape,
                                            const AcGeMatrix3d& placement, const AcGePoint3d& point,
                                            const AcGeVector3d& outwards) {
    const auto hits = pierceWell(shape, placement, point, outwards, 0);
    // `outwards` leads away from the well, so the second crossing is the wall through which the
    // run leaves.
    return hits ? std::optional(hits->second) : std::nullopt;
}

std::optional<CollarRange> za2_collarRange(const dwptype& device) {
    // What counts is whether the shape type has a collar field, not the value in it.
    if (indexIn(device, vylshape_collarlength_index) == kNoShapeField) {
        return std::nullopt;
    }
    return kTerminalCollarRange;
}

double za2_collarLength(const dwptype& device) {
    if (device.collarLength > 0) {
        return device.collarLength;
    }
    return std::max(valueAt(device, indexIn(device, vylshape_collarlength_index)), 0.0);
}

void za2_setCollarLength(dwptype& device, double length) {
    // The field keeps the exact length while the shape value is rounded down, so a later
    // za2_collarLength returns 85.5 and not 85.
    device.collarLength = length;
    if (const int index = indexIn(device, vylshape_collarlength_index); index != kNoShapeField) {
        setValueAt(device, index, length);
    }
}

double za2_grilleAngle(const dwptype& device) {
    // 0 stands for unset, so a negative angle in the record still overrides the shape's.
    if (device.grilleAngle != 0) {
        return device.grilleAngle;
    }
    return valueAt(device, indexIn(device, vylshape_grilleangle_index)) * kGrilleAngleUnit;
}

void za2_updateShapeWith1DSymbolLen(dwptype& part, double symbolLength) {
    const int index = util_getShapeFieldIndex(ShapeCode::kCasing, "L");
    // The first shape value is the shape code. A length that is already above 0 stays, so a
    // repeated call does not change it.
    if (valueAt(part, 0) == ShapeCode::kCasing && valueAt(part, index) <= 0) {
        setValueAt(part, index, symbolLength);
    }
}
