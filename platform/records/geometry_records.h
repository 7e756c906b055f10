#pragma once

#include "platform/records/packed_fields.h"

/// The values of GeometryRecord::code. An element is a run of records; readers go by its first
/// code.
namespace ElementCode {

// A vertex's attribute is the line kind of the segment that starts there. A line has two vertices.
constexpr int16_t kPolylineStart = 1001;
constexpr int16_t kPolylineVertex = 1002;
constexpr int16_t kPolylineEnd = 1003;

constexpr int16_t kArcCentre = 1011;  ///< attribute: line kind
constexpr int16_t kArcNormal = 1012;
constexpr int16_t kArcMajorAxis = 1013;  ///< as long as the radius
constexpr int16_t kArcAngles = 1014;     ///< start and end in radians, and minor over major axis

constexpr int16_t kCircleCentre = 1021;  ///< attribute: line kind
constexpr int16_t kCircleNormal = 1022;
constexpr int16_t kCircleRadius = 1023;  ///< in x

constexpr int16_t kConnectionPosition = 1980;   ///< attribute: id of the connection point
constexpr int16_t kConnectionDirection = 1981;  ///< attribute: type code
constexpr int16_t kConnectionNormal = 1982;
constexpr int16_t kConnectionDimensions = 1983;

// A plane polygon, not closed. A vertex's attribute is the line kind of the edge that starts there.
constexpr int16_t kFaceStart = 2001;
constexpr int16_t kFaceVertex = 2002;
constexpr int16_t kFaceEnd = 2003;

// Row by row. The first four attributes are line kind, rows, columns and MeshHiddenEdges.
constexpr int16_t kMeshStart = 3001;
constexpr int16_t kMeshVertex = 3002;
constexpr int16_t kMeshEnd = 3003;

}  // namespace ElementCode

/// The bits of a mesh's edge flags: which of its edges are not drawn.
namespace MeshHiddenEdges {
constexpr int16_t kFirstRow = 1 << 0;
constexpr int16_t kInnerRows = 1 << 1;
constexpr int16_t kLastRow = 1 << 2;
constexpr int16_t kFirstColumn = 1 << 3;
constexpr int16_t kInnerColumns = 1 << 4;
constexpr int16_t kLastColumn = 1 << 5;
}  // namespace MeshHiddenEdges

/// The unit of which geometry models are made. Counts and indexes of "elements" count these.
struct [[gnu::packed]] GeometryRecord {
    int16_t code = 0;       ///< an ElementCode
    int16_t attribute = 0;  ///< a LineKind, unless the code says otherwise
    PackedPoint point;

    /// For the records that hold a direction.
    AcGeVector3d vector() const { return {point.x, point.y, point.z}; }
    void clear() { *this = {}; }
};
static_assert(sizeof(GeometryRecord) == 28);
static_assert(offsetof(GeometryRecord, attribute) == 2);
static_assert(offsetof(GeometryRecord, point) == 4);

/// A geometry model. The geometry library owns the array and keeps its capacity in front of it.
struct [[gnu::packed]] gm_model {
    GeometryRecord* elements = nullptr;
    int32_t count = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(gm_model) == 12);

/// What stands in front of the elements of one stored hide model.
struct [[gnu::packed]] HideModelHeader {
    uint32_t handleHigh = 0;
    uint32_t handleLow = 0;
    int32_t viewport = 0;  ///< viewport record number
    PackedVector viewDirection;
    PackedArray<double, 16> inverse;  ///< inverse transform, row by row
    uint32_t count = 0;               ///< of the geometry records that follow

    void clear() { *this = {}; }
};
static_assert(sizeof(HideModelHeader) == 168);
static_assert(offsetof(HideModelHeader, handleLow) == 4);
static_assert(offsetof(HideModelHeader, viewport) == 8);
static_assert(offsetof(HideModelHeader, viewDirection) == 12);
static_assert(offsetof(HideModelHeader, inverse) == 36);
static_assert(offsetof(HideModelHeader, count) == 164);
