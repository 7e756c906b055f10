#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/libraries/qgeom/directions.h"
#include "platform/records/part_record.h"

/// In which coordinates a question about a component or a device is answered.
enum class PartSpace {
    kOffset,  ///< "PORT": in world axes, from the part's position.
    kWorld,   ///< "WCS"
    kPart,    ///< "ECS": X is the part's X direction, Z its direction.
};

struct PartPort {
    AcGePoint3d point;       ///< Without the port's reduction.
    AcGeVector3d direction;  ///< Out of the part.
    AcGeVector3d normal;
    int16_t typeCode = 1;  ///< Above 0; of a radiator the connection code.
};

inline constexpr int kAnyElement = -1;

/// The ports of a component or a device, at most kMaxRecordPorts. They are the connection points
/// of the record's model when that has some (all, or those with the id `elementNumber`); else the
/// port entries of a record whose external function says that they are predefined; else those of
/// the shape. A collar length of the record overrides that of the shape: fill it in first.
std::vector<PartPort> za2_ports(const dwptype& part, PartSpace space,
                                int elementNumber = kAnyElement);
/// One of them; nothing from the port count on.
std::optional<PartPort> za2_port(const dwptype& part, PartSpace space, int index,
                                 int elementNumber = kAnyElement);  // 98

/// The frame that does not move with the collar: the part's position and axes.
AcGeMatrix3d za2_placement(const dwptype& part, PartSpace space = PartSpace::kWorld);

inline double za2_rotationAngle(const AcGeVector3d& direction, const AcGeVector3d& normal) {  // 61
    return gm_rotationAngleAboutAxis(direction, normal);
}

inline AcGeVector3d za2_normal(const AcGeVector3d& direction, double rotationAngle) {  // 62
    return gm_rotationVectorAboutAxis(direction, rotationAngle);
}

/// How far a body reaches from its position along world Z. Insulation does not count.
struct VerticalExtents {
    double upper = 0;
    double lower = 0;
};

/// Two distances, 0 or more.
VerticalExtents za2_componentVerticalExtents(const dwptype& component);  // 29
/// Two offsets: the lower is negative when the body reaches below the position. The axes stand in
/// for the record's.
VerticalExtents za2_deviceVerticalExtents(const dwptype& device, const AcGeVector3d& xDirection,
                                          const AcGeVector3d& direction);

/// Along a part's X, Y and Z axis.
struct PartDimensions {
    double length = 0;
    double width = 0;
    double height = 0;
};

/// Of the body of a component or a device; nothing for a part that has no size.
std::optional<PartDimensions> za2_dimensions(const dwptype& part);  // 54

/// Of a component's casing. Its ports lie half the length to either side of the position; those of
/// an angle component the whole length away, one along X and one along Z.
PartDimensions za2_componentDimensions(const SizeTriple& size, std::span<const int16_t> shape);

struct WellSize {
    double diameter = 0;  ///< Of a square one, the side.
    double height = 0;
};

// A well is the box or device of a sewer whose outline its shape values give. `placement` is its
// gm_frame. All three answer nothing for other shapes.

std::optional<WellSize> za2_wellSize(std::span<const int16_t> shape);  // 58
/// Where a line first meets the well, enlarged by `margin` on every side.
std::optional<AcGePoint3d> za2_hitWell(std::span<const int16_t> shape,
                                       const AcGeMatrix3d& placement, const AcGePoint3d& point,
                                       const AcGeVector3d& direction, double margin);  // 59
/// Where a run through `point` meets the wall; `outwards` leads from the well along the run.
std::optional<AcGePoint3d> za2_fitRunToWell(std::span<const int16_t> shape,
                                            const AcGeMatrix3d& placement, const AcGePoint3d& point,
                                            const AcGeVector3d& outwards);  // 60

struct CollarRange {
    double minimum = 0;
    double maximum = 0;
};

/// Nothing when the collar cannot be adjusted.
std::optional<CollarRange> za2_collarRange(const dwptype& device);  // 92
/// The record's own value when that is set, else the shape's.
double za2_collarLength(const dwptype& device);  // 88
/// Sets both; the port moves with it.
void za2_setCollarLength(dwptype& device, double length);  // 94
/// In degrees; the record's own value when that is set, else the shape's.
double za2_grilleAngle(const dwptype& device);  // 89

/// An in-line casing whose shape values leave its length open takes that of its symbol.
void za2_updateShapeWith1DSymbolLen(dwptype& part, double symbolLength);
