#pragma once

#include "platform/records/size_records.h"

/// One row of the lists from which the user chooses an object.
struct [[gnu::packed]] ExchangeRecord {
    char typeCode = 0;
    int16_t systemId = 0;
    int16_t systemType = 0;
    SizeTriple size;
    PackedPoint point1;      ///< floor coordinates
    PackedPoint point2;      ///< floor coordinates
    int32_t value = 0;       ///< flow-node id
    WideText<261> longText;  ///< flow node's destination
    WideText<64> text;

    void clear() { *this = {}; }
};
static_assert(sizeof(ExchangeRecord) == 713);
