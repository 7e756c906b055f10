#pragma once

#include "platform/records/size_records.h"

/// No record holds more ports, neighbours or reductions than this.
constexpr int kMaxRecordPorts = 50;
constexpr int kMaxShapeValues = 32;

/// A port as the libraries see it.
struct [[gnu::packed]] PortEntry {
    PackedVector offset;     ///< from the part's position
    PackedVector direction;  ///< out of the part
    float rotation = 0;      ///< of the normal about the direction, in radians
    SizeTriple size;
    int16_t insulation = 0;       ///< thickness
    int16_t connectionIndex = 0;  ///< into the connection list; -1 when free
    int16_t connectionCode = 0;   ///< written by devices only

    void clear() { *this = {}; }
};
static_assert(sizeof(PortEntry) == 64);

/// A port with its neighbour and reduction. Devices file these as they are.
struct [[gnu::packed]] PortRecord {
    /// Filed: index into the connection list, negative when free; in memory: the neighbour.
    int32_t connected = 0;
    PackedVector offset;
    PackedVector direction;
    PackedVector normal;
    SizeTriple size;
    int16_t value1 = 0;  ///< insulation thickness
    int16_t value2 = 0;  ///< connection or type code
    uint8_t hasReduction = 0;
    int16_t reductionCode = 0;
    PackedVector reductionOffset;
    SizeTriple reducedSize;
    int16_t reductionValue = 0;

    AcDbObjectId connectedId() const { return std::bit_cast<AcDbObjectId>(int32_t{connected}); }
    void setConnectedId(AcDbObjectId id) { connected = std::bit_cast<int32_t>(id); }
    void clear() { *this = {}; }
};
static_assert(sizeof(PortRecord) == 121);
static_assert(offsetof(PortRecord, offset) == 4);
static_assert(offsetof(PortRecord, direction) == 28);
static_assert(offsetof(PortRecord, normal) == 52);
static_assert(offsetof(PortRecord, size) == 76);
static_assert(offsetof(PortRecord, value1) == 82);
static_assert(offsetof(PortRecord, value2) == 84);
static_assert(offsetof(PortRecord, hasReduction) == 86);
static_assert(offsetof(PortRecord, reductionCode) == 87);
static_assert(offsetof(PortRecord, reductionOffset) == 89);
static_assert(offsetof(PortRecord, reducedSize) == 113);
static_assert(offsetof(PortRecord, reductionValue) == 119);

/// A taper between a port and a run of another size. Every pathway object files these as they are.
struct [[gnu::packed]] PortReduction {
    int16_t portIndex = 0;
    int16_t code = 0;     ///< the class of the reduction
    PackedVector offset;  ///< from the port to the run's end
    SizeTriple reducedSize;
    int16_t value = 0;  ///< insulation thickness

    void clear() { *this = {}; }
};
static_assert(sizeof(PortReduction) == 36);
static_assert(offsetof(PortReduction, code) == 2);
static_assert(offsetof(PortReduction, offset) == 4);
static_assert(offsetof(PortReduction, reducedSize) == 28);
static_assert(offsetof(PortReduction, value) == 34);

/// One place at which a pipe can join a radiator.
struct [[gnu::packed]] RadiatorConnection {
    int16_t code = 0;  ///< connection code
    int32_t valid = 0;
    PackedPoint point;  ///< radiator's own coordinates
    PackedVector direction;
    PackedVector normal;

    void clear() { *this = {}; }
};
static_assert(sizeof(RadiatorConnection) == 78);
