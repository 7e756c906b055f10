#pragma once

class AcGePoint3d;
class AcGeVector3d;
class GeometryDrawer;

struct FloorOriginArrowFlags {
    bool small = false;     ///< 100 long instead of 500.
    bool reversed = false;  ///< Starts at the far end and points back at the base.
};

/// Adds the closed outline of a direction arrow, in the entity's own style. `direction` is a unit
/// vector.
void addFloorOriginArrowOutline(GeometryDrawer& drawer, const AcGePoint3d& base,
                                const AcGeVector3d& direction, FloorOriginArrowFlags flags);
