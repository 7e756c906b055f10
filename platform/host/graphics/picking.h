#pragma once

// Finds entities by what they draw in a view, as seen along its direction. All points are in
// world coordinates. The first search in a view builds a spatial index; later ones draw only the
// entities that have changed or lie near.

#include <span>

#include "platform/host/graphics/view.h"

enum class AreaMode {
    kWindow,    ///< Entities that lie wholly inside the polygon.
    kCrossing,  ///< Those too that reach into it.
    kFence,     ///< Entities that an open polyline crosses.
};

/// How far from a picked point an entity may be drawn.
inline constexpr double kPickAperturePixels = 3;

/// The entity drawn nearest to the point within the aperture, of equally near ones the topmost;
/// null when there is none.
AcDbObjectId pickEntity(AcDbDatabase& database, const GraphicsView& view, const AcGePoint3d& point);

/// In drawing order.
std::vector<AcDbObjectId> entitiesInArea(AcDbDatabase& database, const GraphicsView& view,
                                         std::span<const AcGePoint3d> outline, AreaMode mode);

/// The outline of the window with two opposite corners, upright on the screen.
std::vector<AcGePoint3d> windowOutline(const GraphicsView& view, const AcGePoint3d& corner,
                                       const AcGePoint3d& opposite);

/// Whether a point appears inside the outline or on it.
bool appearsInside(const GraphicsView& view, std::span<const AcGePoint3d> outline,
                   const AcGePoint3d& point);
