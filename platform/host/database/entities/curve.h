#pragma once

#include "platform/host/database/entities/built_in_entity.h"

class AcGePlane;

/// Lines, circles, arcs, ellipses and polylines.
class AcDbCurve : public PlanarEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbCurve)

    /// In world coordinates. A closed curve ends where it starts.
    virtual AcGePoint3d startPoint() const = 0;
    virtual AcGePoint3d endPoint() const = 0;

    /// A new curve with the same properties: a circle may give an ellipse, or a line when it
    /// stands upright on the plane. Null when the shadow is no single curve, as for a tilted
    /// polyline with arcs.
    std::unique_ptr<AcDbCurve> getOrthoProjectedCurve(const AcGePlane& plane) const;

protected:
    using PlanarEntity::PlanarEntity;
};
