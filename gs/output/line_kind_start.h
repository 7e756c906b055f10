#pragma once

// What the drawers do before each primitive: select its line kind, apply it, and draw the start
// marker if the draw target asks for one. False: the primitive is not to be drawn.

#include "gs/output/flattener.h"

class AcGeCircArc3d;

/// The marker runs along the first segment. Throws when one is needed and there is no segment.
bool startLineKind(IFlattener& flattener, std::int16_t kind, IFlattener::Points points);
/// The marker starts where the curve's angles do.
bool startLineKind(IFlattener& flattener, std::int16_t kind, const AcGeCircArc3d& curve);
