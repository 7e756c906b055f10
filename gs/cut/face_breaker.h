#pragma once

#include "gs/cut/line_breaker.h"
#include "gs/output/edge_flag_map.h"

class AcGePlane;
class BrokenOutline;

/// Cuts planar faces at a prism. Both may be concave, and their corners and edges may coincide.
///
/// What meets what is decided against a prism that is a hair smaller than the true one and a
/// little askew, so that every meeting is a plain crossing and a face that only touches from
/// outside leaves nothing. The points are then put on the true prism.
class FaceBreaker : public LineBreaker {
public:
    /// Throws "Invalid bounds" for a boundary of fewer than three points.
    FaceBreaker(const AcGePoint3dArray& boundary, double bottom, double top);

    /// Appends one piece for each inside polygon, in the sense of the face. Edges along the skin
    /// are visible, the others keep their flags; `flags` may be null. A face that lies in the skin
    /// is kept; one without a plane gives nothing.
    void breakFace(const AcGePoint3dArray& points, const EdgeFlagMap* flags,
                   std::vector<PolyPiece>& pieces) const;

private:
    using Outlines = std::vector<FaceOutline>;

    Outlines cutAtLevels(FaceOutline outline, const AcGePlane& plane) const;
    void cutAtSides(const FaceOutline& outline, const AcGePlane& plane, Outlines& inside) const;
    void cutUpright(const FaceOutline& outline, const AcGePlane& plane, const AcGePoint2d& from,
                    const AcGePoint2d& to, Outlines& inside) const;
    void cutInPlan(const FaceOutline& outline, std::span<const AcGePoint2d> plan,
                   const AcGePlane& plane, Outlines& inside) const;
    BrokenOutline breakAtSides(const FaceOutline& outline, bool startsInside) const;
    AcGePoint3d passagePoint(const AcGePoint3d& a, const AcGePoint3d& b, size_t side,
                             double insetShare) const;
    std::vector<AcGePoint3d> cornerPoints(const FaceOutline& outline, const AcGePlane& plane) const;

    /// The corners of the smaller prism, numbered as the volume's.
    std::vector<AcGePoint2d> inset_;
};
