#pragma once

#include <cstdint>

#include "platform/libraries/qgeom/model.h"

class ZIRNPart;

/// In three dimensions and with its insulation, whatever a viewport shows.
GeometryModel solidBodyOf(const ZIRNPart& part, std::int32_t enlargement = 0);

// A part of a reference changes in its own drawing, where nobody forgets the hidden lines that it
// has here. So these tell where its body was when they were made.

/// Adds a few records that nobody draws.
void markBody(gm_model& hiddenLines, const ZIRNPart& part);
/// Also true for hidden lines without a mark.
bool belongToBody(const gm_model& hiddenLines, const ZIRNPart& part);
