/*
 * Builds bodies and convex hulls and tells whether they share space. Everything rests on the
 * direction of the loops: prism() lays its faces counter-clockwise as seen from outside,
 * transformBy() restores that after a mirror, and contains() reads inside and outside from it.
 * interferesWith() clips each face by the planes of the hull and falls back on contains() for a
 * hull that no face reaches. Distances below kOnPlane and areas up to kLeastArea count as mere
 * contact.
 */
#include "platform/architecture/modeler.h"

#include <algorithm>
#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/polygon.h"

namespace AModeler {

namespace {

using Polygon = std::vector<Point3d>;

/// A point this near to a plane lies in it. The hulls that are asked for are kilometres long.
constexpr double kOnPlane = 1e-4;
constexpr double kLeastArea = 1e-4;

/// That plane, facing outwards, if it has all points behind it and not all in it.
std::optional<AcGePlane> asSideOf(const AcGePlane& plane, std::span<const Point3d> points) {
    const auto anyLies = [&](double side) {
        return std::ranges::any_of(points, [&](const Point3d& point) {
            return side * plane.signedDistanceTo(point) > kOnPlane;
        });
    };
    const bool anyBefore = anyLies(1);
    // Equal answers mean either points on both sides, so that the plane cuts through them, or none
    // on either, so that all lie in it. Neither makes a side.
    if (anyBefore == anyLies(-1)) {
        return std::nullopt;
    }
    return anyBefore ? AcGePlane(plane.pointOnPlane(), -plane.normal()) : plane;
}

/// Of a concave polygon several pieces may be left, joined by edges that enclose nothing.
Polygon partBehind(const AcGePlane& plane, const Polygon& polygon) {
    Polygon kept;
    for (std::size_t index = 0; index < polygon.size(); ++index) {
        const Point3d& from = polygon[index];
        const Point3d& to = polygon[(index + 1) % polygon.size()];
        // Both heights are raised by the tolerance, so a corner is kept if it lies more than
        // kOnPlane behind the plane. A face that lies in a side of the hull therefore vanishes
        // instead of counting as shared space.
        const double fromHeight = plane.signedDistanceTo(from) + kOnPlane;
        const double toHeight = plane.signedDistanceTo(to) + kOnPlane;
        if (fromHeight < 0) {
            kept.push_back(from);
        }
        if ((fromHeight < 0) != (toHeight < 0)) {
            // The point where the edge meets the shifted plane. From height -3 to height 1 the
            // fraction is -3 / (-3 - 1), or 0.75 of the way.
            kept.push_back(from + (to - from) * (fromHeight / (fromHeight - toHeight)));
        }
    }
    return kept;
}

// What is left after all planes is the part of the face inside the hull. Its area decides, since
// clipping may leave a sliver or edges that enclose nothing.
bool reachesInto(const Face& face, const Hull& hull) {
    Polygon piece = face.points();
    for (const AcGePlane& plane : hull.planes) {
        piece = partBehind(plane, piece);
    }
    return AcGe::areaVector(piece).length() > kLeastArea;
}

/// Under which a triangle is seen from where the vectors start; positive from its inner side.
double solidAngle(const AcGeVector3d& toFirst, const AcGeVector3d& toSecond,
                  const AcGeVector3d& toThird) {
    const AcGeVector3d a = toFirst.normal();
    const AcGeVector3d b = toSecond.normal();
    const AcGeVector3d c = toThird.normal();
    // atan2 keeps the right quadrant when the second term is negative, as it is for wide
    // triangles. Three unit vectors at right angles give 2 * atan2(1, 1), a quarter turn, which is
    // an eighth of the full sphere of 4 pi.
    return 2 * std::atan2(a.dotProduct(b.crossProduct(c)),
                          1 + a.dotProduct(b) + b.dotProduct(c) + c.dotProduct(a));
}

Face levelFace(const std::vector<AcGePoint2d>& outline, double level) {
    Face face;
    for (const AcGePoint2d& corner : outline) {
        face.edgeLoop.push_back({{corner.x, corner.y, level}});
    }
    return face;
}

}  // namespace

std::vector<Point3d> Face::points() const {
    std::vector<Point3d> result;
    result.reserve(edgeLoop.size());
    for (const Edge& edge : edgeLoop) {
        result.push_back(edge.point);
    }
    return result;
}

Face reversed(const Face& face) {
    const std::vector<Edge>& loop = face.edgeLoop;
    Face result;
    for (std::size_t index = loop.size(); index-- > 0;) {
        // An edge belongs to its starting point, so the reversed edge starts at the old end and
        // keeps its own seam mark. A loop A, B, C becomes A, C, B, and the mark of C to A now
        // stands at A.
        result.edgeLoop.push_back({loop[(index + 1) % loop.size()].point, loop[index].isSeam});
    }
    return result;
}

std::optional<Hull> Body::convexHull(std::span<const Point3d> points) {
    // A NaN distance compares false on both sides and would pass for a point in the plane.
    if (!std::ranges::all_of(points, AcGe::isFinite)) {
        return std::nullopt;
    }
    Hull hull;
    // Tries the plane through every three points against all points, so the work grows with the
    // fourth power of their number. The 8 corners of a box make 56 triples.
    for (std::size_t c = 2; c < points.size(); ++c) {
        for (std::size_t b = 1; b < c; ++b) {
            for (std::size_t a = 0; a < b; ++a) {
                const auto side =
                    asSideOf(AcGePlane::through(points[a], points[b], points[c]), points);
                // A convex shape has one side for each outward direction, so an equal normal means
                // a side already found. Each side of a box turns up four times, once for every
                // three of its corners.
                if (side && std::ranges::none_of(hull.planes, [&](const AcGePlane& known) {
                        return known.normal() == side->normal();
                    })) {
                    hull.planes.push_back(*side);
                }
            }
        }
    }
    if (hull.planes.empty()) {
        return std::nullopt;
    }
    hull.innerPoint = AcGe::middleOf(points);
    return hull;
}

Body Body::prism(std::vector<AcGePoint2d> outline, double bottom, double top) {
    // A negative area means that the outline runs clockwise seen from above. The lid and the sides
    // would then face inwards.
    if (AcGe::areaVector(levelFace(outline, 0).points()).z < 0) {
        std::ranges::reverse(outline);
    }
    const Face base = levelFace(outline, bottom);
    const Face lid = levelFace(outline, top);
    Body body;
    // Both levels are laid out facing up, so the base has to be turned over. This holds as long as
    // bottom lies below top.
    body.addFace(reversed(base));
    body.addFace(lid);
    for (std::size_t from = 0; from < outline.size(); ++from) {
        const std::size_t to = (from + 1) % outline.size();
        body.addFace(
            {{base.edgeLoop[from], base.edgeLoop[to], lid.edgeLoop[to], lid.edgeLoop[from]}});
    }
    return body;
}

void Body::transformBy(const AcGeMatrix3d& matrix) {
    const bool mirrors = matrix.det() < 0;
    for (Face& face : faces_) {
        for (Edge& edge : face.edgeLoop) {
            edge.point.transformBy(matrix);
        }
        // A mirror makes a counter-clockwise loop run clockwise, which would turn the sign of the
        // angles in contains().
        if (mirrors) {
            face = reversed(face);
        }
    }
}

bool Body::contains(const Point3d& point) const {
    // The faces fill the whole sphere of a point inside, and cancel out for one outside.
    double seen = 0;
    for (const Face& face : faces_) {
        const std::vector<Edge>& loop = face.edgeLoop;
        // Each face is cut into a fan of triangles from its first corner. The angles carry a sign,
        // so triangles that reach outside a concave face are cancelled by others.
        for (std::size_t index = 2; index < loop.size(); ++index) {
            seen += solidAngle(loop[0].point - point, loop[index - 1].point - point,
                               loop[index].point - point);
        }
    }
    // The sum is close to 4 pi inside and to 0 outside, and the limit lies halfway, well clear of
    // rounding.
    return seen > AcGe::kTwoPi;
}

bool Body::interferesWith(const Hull& hull) const {
    // A hull wholly inside the body is touched by no face, and its inner point has to answer for
    // it. An empty body has no faces and interferes with nothing.
    return std::ranges::any_of(faces_, [&](const Face& face) { return reachesInto(face, hull); }) ||
           contains(hull.innerPoint);
}

}  // namespace AModeler
