#pragma once

#include "platform/host/geometry/arrays.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/host/geometry/matrix.h"

/// The rectangle that the user has picked.
struct CheckWindow {
    AcGePoint3d corner;  ///< Both in user coordinates.
    AcGePoint3d opposite;
    AcGeMatrix3d ucsToWorld;

    bool hasArea() const;
    /// In user coordinates, at the level of the first corner.
    AcGePoint3dArray outline() const;
};

/// All that lies before and behind a window, as a drawing with some place in the world sees it.
/// Points and results are in that drawing's coordinates.
class CheckVolume {
public:
    /// `drawingToWorld` must have an inverse.
    CheckVolume(const CheckWindow& window, const AcGeMatrix3d& drawingToWorld);

    const AcGeBoundBlock3d& block() const { return block_; }
    /// The four at the back, then the four at the front.
    AcGePoint3dArray corners() const;

    bool contains(const AcGePoint3d& point) const { return block_.contains(point); }
    /// Whether the axis of a run lies in it or passes through it.
    bool meetsAxis(const AcGePoint3d& start, const AcGePoint3d& end) const;

private:
    AcGeMatrix3d drawingToUcs_;
    AcGePoint3dArray outline_;  ///< In user coordinates.
    AcGeBoundBlock3d block_;
};
