/*
 * Answers what lies under a click, within a polygon or along a fence by comparing line segments
 * flattened into the view's picture plane. Both searches flatten the given points, take candidates
 * near their box from the database's place index, then draw each candidate into a Figure and
 * measure that. A Figure keeps the edges of its fills among its lines as well, so most tests look
 * at segments and ask the fills only about points in their interior. UnaskedChange is held for the
 * whole search, because making a Figure draws the entity.
 */
#include "platform/host/graphics/picking.h"

#include <algorithm>
#include <limits>

#include "platform/host/database/unasked_change.h"
#include "platform/host/geometry/line.h"
#include "platform/host/graphics/internal/outline.h"
#include "platform/host/graphics/internal/place_index.h"
#include "platform/host/graphics/pipeline.h"

namespace {

/// How exactly arcs are followed.
constexpr double kDeviationPixels = 0.05;
/// What lies this near to a line touches it.
constexpr double kTouching = 1e-7;

using Segments = std::vector<AcGeLineSeg3d>;

/// Into picture coordinates, with every Z at 0.
AcGeMatrix3d flattening(const GraphicsView& view) {
    // The right factor applies first: points turn into the picture before Z is dropped.
    return AcGeMatrix3d::scaling(AcGeScale3d(1, 1, 0)) * worldToPicture(view);
}

/// A single point counts as a segment without length.
void appendSegments(Segments& segments, const Stroke& stroke, bool close) {
    for (std::size_t i = 1; i < stroke.size(); ++i) {
        segments.emplace_back(stroke[i - 1], stroke[i]);
    }
    // Four closed points get three sides from the loop and the fourth here. A lone point becomes a
    // segment from itself to itself, so it can still be hit.
    if (stroke.size() == 1 || (close && !stroke.empty())) {
        segments.emplace_back(stroke.back(), stroke.front());
    }
}

double distanceBetween(const Segments& segments, const AcGePoint3d& point) {
    // Stays infinite without segments, so an entity that draws nothing never comes within the pick
    // aperture.
    double nearest = std::numeric_limits<double>::infinity();
    for (const AcGeLineSeg3d& segment : segments) {
        nearest = std::min(nearest, segment.distanceTo(point));
    }
    return nearest;
}

/// By the even-odd rule, so holes are outside. The rim is inside.
bool encloses(const Segments& rim, const AcGePoint3d& point) {
    bool inside = false;
    for (const AcGeLineSeg3d& side : rim) {
        const AcGePoint3d& a = side.startPoint();
        const AcGePoint3d& b = side.endPoint();
        // Follows a ray towards greater X and flips at each side it crosses. The unequal
        // comparisons count a corner once where the rim passes through the point's height, and
        // skip level sides, which would divide by zero. In a square from 0 to 10, the point (3, 5)
        // meets only the side at X 10 and is inside.
        if ((a.y > point.y) != (b.y > point.y) &&
            point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y)) {
            inside = !inside;
        }
    }
    return inside || distanceBetween(rim, point) <= kTouching;
}

/// A segment may leave a concave area between its ends: every piece between two meetings with the
/// rim must lie inside.
bool encloses(const Segments& rim, const AcGeLineSeg3d& segment) {
    if (!encloses(rim, segment.startPoint()) || !encloses(rim, segment.endPoint())) {
        return false;
    }
    // Parameters along the segment. Meetings at 0.4 and 0.6 give three pieces, tested at 0.2, 0.5
    // and 0.8; a piece cannot change sides between meetings, so its middle speaks for all of it.
    std::vector<double> cuts{0, 1};
    for (const AcGeLineSeg3d& side : rim) {
        if (const auto meeting = segment.intersectWith(side, AcGeTol(kTouching))) {
            cuts.push_back(segment.paramOf(*meeting));
        }
    }
    std::ranges::sort(cuts);
    const auto leaves = [&](double from, double to) {
        return !encloses(rim, segment.evalPoint((from + to) / 2));
    };
    return std::ranges::adjacent_find(cuts, leaves) == cuts.end();
}

/// What the user sees of an entity, flat in the picture.
class Figure {
public:
    Figure(AcDbObjectId id, const GraphicsView& view, const AcGeMatrix3d& flatten) {
        for (const DrawnPrimitive& primitive : recordEntity(id, view)) {
            add(outlineOf(primitive, flatten, kDeviationPixels * view.pixelSize()));
        }
    }

    double distanceTo(const AcGePoint3d& point) const {
        return covers(point) ? 0 : distanceBetween(lines_, point);
    }

    bool liesWithin(const Segments& rim) const {
        // all_of holds for an empty list, so an entity that draws nothing would otherwise lie in
        // every window.
        return !lines_.empty() &&
               std::ranges::all_of(lines_, [&](const auto& line) { return encloses(rim, line); });
    }

    bool reachesInto(const Segments& rim) const {
        // Start points suffice: a line that starts outside and ends inside crosses the rim, which
        // touches() finds.
        return std::ranges::any_of(
                   lines_, [&](const auto& line) { return encloses(rim, line.startPoint()); }) ||
               touches(rim);
    }

    bool touches(const Segments& fence) const {
        return std::ranges::any_of(fence, [&](const AcGeLineSeg3d& piece) {
            const auto meets = [&](const AcGeLineSeg3d& line) {
                return line.distanceTo(piece) <= kTouching;
            };
            // A piece can lie deep in a fill and meet none of its edges. Its start is enough to
            // tell, since a piece that enters from outside crosses an edge.
            return std::ranges::any_of(lines_, meets) || covers(piece.startPoint());
        });
    }

private:
    void add(const Outline& outline) {
        for (const Stroke& stroke : outline.strokes) {
            appendSegments(lines_, stroke, false);
        }
        for (const OutlineFace& face : outline.faces) {
            if (face.filled) {
                addFill(face);
                continue;
            }
            for (const Stroke& edge : face.edges) {
                appendSegments(lines_, edge, false);
            }
        }
    }

    void addFill(const OutlineFace& face) {
        // All loops share one rim, so that the even-odd count leaves holes uncovered.
        Segments& rim = fills_.emplace_back();
        for (const Stroke& loop : face.loops) {
            appendSegments(rim, loop, true);
        }
        lines_.insert(lines_.end(), rim.begin(), rim.end());
    }

    bool covers(const AcGePoint3d& point) const {
        return std::ranges::any_of(fills_,
                                   [&](const Segments& rim) { return encloses(rim, point); });
    }

    Segments lines_;
    std::vector<Segments> fills_;
};

Segments segmentsOf(std::span<const AcGePoint3d> outline, const AcGeMatrix3d& flatten, bool close) {
    Stroke stroke;
    for (const AcGePoint3d& point : outline) {
        stroke.push_back(flatten * point);
    }
    Segments segments;
    appendSegments(segments, stroke, close);
    return segments;
}

std::vector<AcDbObjectId> entitiesNear(AcDbDatabase& database, const GraphicsView& view,
                                       AcDbExtents box, double margin) {
    // expandBy joins the box with a copy moved by the vector, so growing both ways takes two
    // calls: with margin 2, 5..5 becomes 5..7, then 3..7.
    box.expandBy({margin, margin, 0});
    box.expandBy({-margin, -margin, 0});
    return database.attachment<PlaceIndex>().entitiesNear(view, box);
}

}  // namespace

AcDbObjectId pickEntity(AcDbDatabase& database, const GraphicsView& view,
                        const AcGePoint3d& point) {
    const UnaskedChange unasked(database);
    const AcGeMatrix3d flatten = flattening(view);
    const AcGePoint3d click = flatten * point;
    double nearest = kPickAperturePixels * view.pixelSize();
    AcDbObjectId picked;
    for (const AcDbObjectId id : entitiesNear(database, view, {click, click}, nearest)) {
        const double distance = Figure(id, view, flatten).distanceTo(click);
        // Accepting equal distances lets the later entity, drawn on top, replace the earlier one;
        // the allowance keeps rounding from deciding between them.
        if (distance <= nearest + kTouching) {
            nearest = distance;
            picked = id;
        }
    }
    return picked;
}

std::vector<AcDbObjectId> entitiesInArea(AcDbDatabase& database, const GraphicsView& view,
                                         std::span<const AcGePoint3d> outline, AreaMode mode) {
    const UnaskedChange unasked(database);
    const AcGeMatrix3d flatten = flattening(view);
    const Segments rim = segmentsOf(outline, flatten, mode != AreaMode::kFence);
    AcDbExtents box;
    for (const AcGePoint3d& point : outline) {
        box.addPoint(flatten * point);
    }
    if (box.isEmpty()) {
        return {};
    }
    const auto matches = mode == AreaMode::kWindow     ? &Figure::liesWithin
                         : mode == AreaMode::kCrossing ? &Figure::reachesInto
                                                       : &Figure::touches;
    std::vector<AcDbObjectId> ids = entitiesNear(database, view, box, kTouching);
    std::erase_if(ids, [&](AcDbObjectId id) { return !(Figure(id, view, flatten).*matches)(rim); });
    return ids;
}

std::vector<AcGePoint3d> windowOutline(const GraphicsView& view, const AcGePoint3d& corner,
                                       const AcGePoint3d& opposite) {
    const AcGeVector3d right = view.eyeToWorld().xAxis();
    // The diagonal's part along the screen's horizontal is the width, the rest the height. In an
    // unturned plan, (0, 0) and (4, 3) give (0, 0), (4, 0), (4, 3), (0, 3).
    const AcGeVector3d width = right * (opposite - corner).dotProduct(right);
    return {corner, corner + width, opposite, opposite - width};
}

bool appearsInside(const GraphicsView& view, std::span<const AcGePoint3d> outline,
                   const AcGePoint3d& point) {
    const AcGeMatrix3d flatten = flattening(view);
    return encloses(segmentsOf(outline, flatten, true), flatten * point);
}
