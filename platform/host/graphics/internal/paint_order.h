#pragma once

#include <map>

#include "platform/host/geometry/plane.h"
#include "platform/host/graphics/internal/outline.h"

/// In pixels. Of pieces that are no farther apart, the one that was drawn later is in front.
inline constexpr double kSameDepth = 1e-4;

/// The unit normal of a face that need not be quite flat; zero when it has no area.
AcGeVector3d normalOf(const Stroke& face);

/// Nothing of such a face shows but its edges.
bool isEdgeOn(const Stroke& face);

/// What lies on the side of the plane's normal, of a loop or of a line of two points.
Stroke partBefore(const AcGePlane& plane, const Stroke& points);

// Below, a piece is a face, or with two points a line. Coordinates are pixels, with Z towards the
// viewer.

/// The planes to cut a piece at, by its index.
using Cuts = std::map<std::size_t, std::vector<AcGePlane>>;

/// Pieces that pierce each other have no right order until one of them is cut.
Cuts cutsAtPiercings(std::span<const Stroke> pieces);

struct PaintOrder {
    std::vector<std::size_t> farToNear;
    Cuts cuts;  ///< With them there is a better order.
};

/// The order in which near pieces cover far ones.
///
/// Distance alone would not do, since the side of a long duct is both nearer and farther than what
/// lies beside it. So pieces are compared where they overlap. Those that cover each other in a ring
/// have no right order until one of them is cut: the two that are least apart in it are the wrong
/// way round.
PaintOrder paintOrderOf(std::span<const Stroke> pieces);
