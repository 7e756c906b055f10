#pragma once

#include <vector>

#include "platform/host/geometry/plane.h"
#include "platform/libraries/qgeom/model.h"

/// One plane polygon of a model's surfaces. It has an area, may be concave, and faces either way.
struct Facet {
    std::vector<AcGePoint3d> corners;
    AcGePlane plane;  ///< Through the middle of the corners.
    AcDbExtents box;
    int16_t lineKind = 0;

    /// For a point in the facet's plane. One on the rim may count either way.
    bool covers(const AcGePoint3d& point) const;
};

/// The facets of all faces and meshes, twisted ones split into triangles. Those without area, or
/// with a value that is not finite, are left out.
std::vector<Facet> gm_facets(const gm_model& model);
