/*
 * Turns the rings of a model's elements into flat polygons, each with its plane and box. gm_facets
 * passes a ring to facetOf, which rejects too small an area, then measures the corners against the
 * plane just found. A ring that strays from it is cut up ear by ear, and the triangles go through
 * facetOf again to get planes and boxes of their own.
 */
#include "platform/libraries/qgeom/facets.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "platform/host/geometry/polygon.h"
#include "platform/libraries/qgeom/elements.h"

namespace {

using Ring = std::vector<AcGePoint3d>;

constexpr double kLeastArea = 1e-6;
/// How far a corner may lie off the plane of a facet that is not twisted.
constexpr double kFlatness = 0.01;

std::optional<Facet> facetOf(Ring corners, int16_t lineKind) {
    const AcGeVector3d area = AcGe::areaVector(corners);
    // NaN needs the first test: it compares false with everything and would pass the second.
    if (!std::isfinite(area.length()) || area.length() < kLeastArea) {
        return std::nullopt;
    }
    Facet facet{.plane = {AcGe::middleOf(corners), area}, .lineKind = lineKind};
    for (const AcGePoint3d& corner : corners) {
        facet.box.addPoint(corner);
    }
    facet.corners = std::move(corners);
    return facet;
}

bool isTwisted(const Facet& facet) {
    return std::ranges::any_of(facet.corners, [&](const AcGePoint3d& corner) {
        return facet.plane.distanceTo(corner) > kFlatness;
    });
}

Ring triangleAt(const Ring& ring, size_t tip) {
    // Adding the size before taking off 1 keeps the unsigned index from wrapping: tip 0 in a ring
    // of 5 has neighbours 4 and 1.
    return {ring[(tip + ring.size() - 1) % ring.size()], ring[tip], ring[(tip + 1) % ring.size()]};
}

/// Whether the corner can be cut off: it bulges outwards, and holds no other corner.
bool isEar(const Ring& ring, size_t tip, const AcGeVector3d& normal) {
    const Ring ear = triangleAt(ring, tip);
    const auto turnsLeft = [&](const AcGePoint3d& a, const AcGePoint3d& b, const AcGePoint3d& c) {
        return (b - a).crossProduct(c - a).dotProduct(normal) > kLeastArea;
    };
    // The ear's own corners need no exception: each gives a zero product with a side that it ends.
    return turnsLeft(ear[0], ear[1], ear[2]) &&
           std::ranges::none_of(ring, [&](const AcGePoint3d& corner) {
               return turnsLeft(ear[0], ear[1], corner) && turnsLeft(ear[1], ear[2], corner) &&
                      turnsLeft(ear[2], ear[0], corner);
           });
}

void addTriangles(std::vector<Facet>& facets, Facet twisted) {
    Ring& ring = twisted.corners;
    while (ring.size() >= 3) {
        // A ring that crosses itself may have no ear: then its last corner goes.
        size_t tip = 0;
        while (tip + 1 < ring.size() && !isEar(ring, tip, twisted.plane.normal())) {
            ++tip;
        }
        if (auto triangle = facetOf(triangleAt(ring, tip), twisted.lineKind)) {
            facets.push_back(std::move(*triangle));
        }
        // Done even when the triangle was rejected, so that the ring shrinks and the loop ends.
        ring.erase(ring.begin() + static_cast<std::ptrdiff_t>(tip));
    }
}

}  // namespace

bool Facet::covers(const AcGePoint3d& point) const {
    const AcGeVector3d right = plane.normal().perpVector();
    const AcGeVector3d up = plane.normal().crossProduct(right);
    const auto seen = [&](const AcGePoint3d& corner) {
        return AcGeVector2d((corner - point).dotProduct(right), (corner - point).dotProduct(up));
    };
    bool isInside = false;
    AcGeVector2d from = seen(corners.back());
    for (const AcGePoint3d& corner : corners) {
        const AcGeVector2d to = seen(corner);
        // Counts edges that cross the ray from the point along `right`; an odd count means inside.
        // The edge from (2, -1) to (2, 1) goes up with a product of 4 and counts; at x = -2 the
        // product is -4 and it does not. Height 0 belongs to the lower side, so an outline passing
        // through the ray at a corner is counted once.
        if ((from.y > 0) != (to.y > 0) && (from.crossProduct(to) > 0) == (to.y > 0)) {
            isInside = !isInside;
        }
        from = to;
    }
    return isInside;
}

std::vector<Facet> gm_facets(const gm_model& model) {
    std::vector<Facet> facets;
    for (const ModelElement& element : gm_elements(model)) {
        for (Ring& ring : element.rings()) {
            std::optional<Facet> facet = facetOf(std::move(ring), element.lineKind());
            if (facet && isTwisted(*facet)) {
                addTriangles(facets, std::move(*facet));
            } else if (facet) {
                facets.push_back(std::move(*facet));
            }
        }
    }
    return facets;
}
