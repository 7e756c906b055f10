#pragma once

#include <optional>

#include "platform/host/database/types.h"
#include "platform/host/geometry/point.h"

class AcDbEntity;

/// Turns the current viewport into an elevation of one slice of the floor, and back. All that this
/// needs later lies in the drawing: invisible entities, and a named view and UCS for the viewport.
class ClipRotate {
public:
    ClipRotate();
    virtual ~ClipRotate() = default;

    /// Asks for the slice. Nothing changes until both points are given and make one.
    void run();
    /// Also shows what was invisible for other reasons.
    void unclip();

private:
    bool pickPosition();
    /// Null when there is none at the position.
    AcDbObjectId findObjectAt(double radius) const;
    void fromEntity(const AcDbEntity& entity);
    /// Answers the point that gave the depth.
    std::optional<AcGePoint3d> pickArea();
    void orientDirection(const AcGePoint3d& end);
    /// Where the camera looks.
    AcGeVector3d sight() const;

    AcDbObjectIdArray collectInArea() const;
    void lookIntoSlice() const;
    void zoomWindow() const;

    AcGePoint3d position_;  ///< The target, in the middle of the slice.
    /// Along the slice and horizontal: to the right in the elevation.
    AcGeVector3d direction_ = AcGeVector3d::kXAxis;
    double depth_ = 0;  ///< Half the thickness of the slice.
    double halfWidth_;
    bool directionFixed_ = false;
    /// The slice reaches from the first point to the second, and not to both sides of an object.
    bool centred_ = true;
};

/// Whether the working drawing hides what lies outside a slice. References show it so too.
bool isOnlySliceVisible();

/// C:ZIRNCLR and C:ZIRNUCLR.
void clipViewCommand();
void unclipViewCommand();
