#pragma once

#include "platform/host/graphics/internal/outline.h"

/// The unit normal of a face that need not be quite flat; zero when it has no area.
AcGeVector3d normalOf(const Stroke& face);

/// The order in which to paint pieces so that near ones cover far ones. A piece is a face, or with
/// two points a line; coordinates are pixels, with Z towards the viewer.
///
/// Distance alone would not do, since the side of a long duct is both nearer and farther than what
/// lies beside it. So pieces are compared where they overlap. Those that pierce each other, or
/// overlap in a ring, have no right order and get a plausible one.
std::vector<std::size_t> farToNear(std::span<const Stroke> pieces);
