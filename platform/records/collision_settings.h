/*
 * Holds the choices for a collision check in a packed record of fixed size, whose fields all start
 * at 0.
 */
#pragma once

#include "platform/records/packed_fields.h"

/// Which groups a collision check tests against each other, and with what clearance.
struct [[gnu::packed]] CollisionSettings {
    // A mixed pair has one field, under the group that comes first: ductwork against low pipes is
    // here, not among the pipes.
    int16_t ductworkDuctwork = 0;
    int16_t ductworkPipeLow = 0;
    int16_t ductworkPipeHigh = 0;
    int16_t ductworkElectrical = 0;
    int16_t pipeLowPipeLow = 0;
    int16_t pipeLowPipeHigh = 0;
    int16_t pipeLowElectrical = 0;
    int16_t pipeHighPipeHigh = 0;
    int16_t pipeHighElectrical = 0;
    int16_t electricalElectrical = 0;
    int16_t otherOther = 0;
    int16_t architectureArchitecture = 0;
    int16_t architectureOther = 0;
    int16_t withArchitecture = 0;
    int16_t withExternalReferences = 0;
    int16_t withOther = 0;
    int16_t useMarkerLayer = 0;
    int32_t minimumPipeSize = 0;
    int32_t ductworkClearance = 0;
    int32_t pipeLowClearance = 0;
    int32_t pipeHighClearance = 0;
    int32_t electricalClearance = 0;

    void clear() { *this = {}; }
};
// Seventeen 16-bit and five 32-bit fields without padding: 34 + 20 = 54 bytes.
static_assert(sizeof(CollisionSettings) == 54);
