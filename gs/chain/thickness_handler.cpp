/*
 * Passes world primitives to the sink, turning polylines and curves into upright faces when the
 * current traits have a thickness. Faces go through unchanged. The thickness is read as each
 * primitive arrives, so the traits must be set before it.
 */
#include "gs/chain/thickness_handler.h"

#include <algorithm>
#include <cmath>

#include "gs/chain/section_traits.h"

namespace GS {

namespace {

constexpr double kLeastThickness = 0.1;
constexpr double kShortestNormal = 0.1;
constexpr AcGeTol kClosedCurve(0.01);

constexpr double kFacetWidth = 10;
constexpr double kFewestFacets = 10;
constexpr double kMostFacets = 100;
constexpr double kNarrowestFacet = 0.1;

AcGePoint3dArray facetCorners(const AcGeCircArc3d& curve) {
    const double wanted = curve.length() / kFacetWidth;
    // Between 10 and 100 facets, about 10 units wide: a length of 785 gives 78, 50 gives 10 and
    // 2000 gives 100. There is one more corner than facets.
    const double facets = wanted > kFewestFacets ? std::min(wanted, kMostFacets) : kFewestFacets;
    AcGePoint3dArray corners = curve.samplePoints(static_cast<int>(facets) + 1);
    if (corners.last().distanceTo(corners[corners.size() - 2]) <= kNarrowestFacet) {
        corners.pop_back();
    }
    return corners;
}

}  // namespace

void ThicknessHandler::face(const AcGePoint3dArray& points, const EdgeFlagMap* flags) {
    sink_.face(points, flags);
}

void ThicknessHandler::polyline(const AcGePoint3dArray& points, const AcGeVector3d& normal) {
    // Polygons come with a normal of no length and so stay flat outlines.
    if (hasThickness() && normal.length() >= kShortestNormal) {
        extrude(points, normal);
    } else {
        sink_.polyline(points);
    }
}

void ThicknessHandler::curve(const AcGeCircArc3d& curve, const AcGeVector3d& normal) {
    if (hasThickness()) {
        extrude(facetCorners(curve), normal);
    } else if (curve.isClosed(kClosedCurve) && curve.sweep() > AcGe::kPi) {
        sink_.circle(curve);
    } else {
        sink_.arc(curve);
    }
}

bool ThicknessHandler::hasThickness() const {
    return std::abs(traits_.thickness()) > kLeastThickness;
}

void ThicknessHandler::extrude(const AcGePoint3dArray& points, const AcGeVector3d& normal) {
    // The normal gives only the direction; a negative thickness goes the other way.
    const AcGeVector3d rise = normal.normal() * traits_.thickness();
    for (size_t index = 1; index < points.size(); ++index) {
        const AcGePoint3d& from = points[index - 1];
        const AcGePoint3d& to = points[index];
        sink_.face({from, to, to + rise, from + rise}, nullptr);
    }
}

}  // namespace GS
