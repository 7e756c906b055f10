#pragma once

#include "gs/output/edge_flag_map.h"
#include "platform/host/geometry/arc.h"
#include "platform/host/geometry/arrays.h"

namespace GS {

/// The end of the section draw chain: all that an entity draws arrives here in these four forms,
/// in world coordinates.
class IPrimitive {
public:
    virtual ~IPrimitive() = default;

    /// At least one point.
    virtual void polyline(const AcGePoint3dArray& points) = 0;
    virtual void arc(const AcGeCircArc3d& arc) = 0;
    virtual void circle(const AcGeCircArc3d& circle) = 0;
    /// One planar face, which may or may not repeat its first point. `flags` may be null.
    virtual void face(const AcGePoint3dArray& points, const EdgeFlagMap* flags) = 0;
};

}  // namespace GS
