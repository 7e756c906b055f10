#pragma once

#include "gs/cut/pieces.h"
#include "gs/cut/vertical_volume.h"

/// Cuts lines and polylines at a prism: first at its levels, then at its side faces.
class LineBreaker {
public:
    /// Throws "Invalid bounds" for a boundary of fewer than three points.
    LineBreaker(const AcGePoint3dArray& boundary, double bottom, double top);
    virtual ~LineBreaker() = default;

    /// Both append what lies inside or on the skin.
    void breakLine(const AcGePoint3d& start, const AcGePoint3d& end,
                   std::vector<LinePiece>& pieces) const;
    /// Where a polyline leaves through a level and comes back, it is joined along the level.
    void breakPolyline(const AcGePoint3dArray& points, std::vector<PolyPiece>& pieces) const;

protected:
    const VerticalVolume& volume() const { return volume_; }

private:
    AcGePoint3dArray clipToLevels(const AcGePoint3dArray& chain) const;
    brokenPointArray_t classifyChain(const AcGePoint3dArray& chain) const;
    void classifySegment(const AcGePoint3d& a, const AcGePoint3d& b,
                         brokenPointArray_t& result) const;

    VerticalVolume volume_;
};
