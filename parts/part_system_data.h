#pragma once

#include "platform/records/size_records.h"

/// The system of a part, and what a run that continues it would be made of.
struct PartSystemData {
    std::int16_t systemId = 0;
    bool insulated = false;
    SerieKey serieKey;
    // Runs only.
    SizeTriple firstSize;
    SizeTriple secondSize;
    NarrowText<10> productCode;
};
