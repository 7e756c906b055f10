#pragma once

#include "platform/records/port_records.h"

/// What a fitting is connected to. All zero when the neighbour could not be opened.
struct [[gnu::packed]] NeighbourRecord {
    char kind = 0;  ///< always 'D'
    SizeTriple size;
    PackedPoint point;
    PackedVector direction;
    PackedVector second;  ///< normal, or the segment's direction
    uint8_t reserved79[24] = {};
    double length = 0;  ///< 10.0 for anything but a segment
    int16_t insulation = 0;
    NarrowText<10> productCode;

    void clear() { *this = {}; }
};
static_assert(sizeof(NeighbourRecord) == 123);

/// Question and answer of the fitting calculation. The connector fills what is marked "in" and
/// applies what is marked "out".
struct [[gnu::packed]] FittingCalculationRecord {
    SizeRecord sizeRecord;  ///< in
    SizeTriple size;        ///< in, out
    uint8_t reserved24[1] = {};
    char typeCode = 0;                            ///< in, out
    int16_t subtype = 0;                          ///< in, out
    int16_t systemType = 0;                       ///< in, base type
    int16_t serieSet = 0;                         ///< in, out: 1 when insulated
    SerieKey serieKey;                            ///< in, out
    NarrowText<20> productCode;                   ///< in, out
    int16_t lockFlags = 0;                        ///< in
    PackedPoint position;                         ///< in, out
    PackedVector direction;                       ///< in, out
    int32_t count = 0;                            ///< in: connections; out: ports
    PortEntry ports[kMaxRecordPorts];             ///< in when type-locked; out
    NeighbourRecord neighbours[kMaxRecordPorts];  ///< in, connection order
    int32_t reductionCount = 0;                   ///< in, out
    PortReduction reductions[kMaxRecordPorts];    ///< in, out
    double bendRd = 0;                            ///< in; 1.0 when absent
    int16_t reductionLength = 0;                  ///< in
    uint8_t attached = 0;                         ///< in: sits on a connected segment
    uint8_t typeLocked = 0;                       ///< in
    PackedArray<int16_t, kMaxShapeValues> shape;  ///< in, out
    int16_t shapeCount = 0;                       ///< in, out

    void clear() { *this = {}; }
};
static_assert(sizeof(FittingCalculationRecord) == 11350);

/// A fitting as the shape library draws it.
struct [[gnu::packed]] FittingGeometryRecord {
    char typeCode = 0;
    int16_t subtype = 0;  ///< collars +10 or +20
    int16_t systemType = 0;
    int16_t secondarySystemType = 0;
    SizeTriple size;
    uint16_t serieSet = 0;
    SerieKey serieKey;
    PackedPoint position;
    PackedVector direction;
    int32_t portCount = 0;
    PortEntry ports[kMaxRecordPorts];
    PackedArray<double, 150> referenceVectors;  ///< three per port
    int32_t reductionCount = 0;
    PortReduction reductions[kMaxRecordPorts];
    uint16_t continuous = 0;
    int32_t continuousSide = 0;  ///< 0, 1, 2
    int32_t endView = 0;
    int32_t typeLocked = 0;
    int32_t symbolSetting = 0;  ///< from the project's symbol settings

    void clear() { *this = {}; }
};
static_assert(sizeof(FittingGeometryRecord) == 6301);
