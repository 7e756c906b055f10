/*
 * Turns the primitives of an entity into world coordinates and passes them to the handler as
 * curves, polylines or faces. The matrix set last applies to every primitive, so it must be set
 * before the entity draws. Meshes and shells are split into single faces, each with its own edge
 * flags where the host supplies visibility. Polygons and polyline entities are brought down to
 * plain polylines. Input that can't be used is skipped without a failure.
 */
#include "gs/chain/section_geometry.h"

#include <algorithm>
#include <cmath>

#include "gs/chain/thickness_handler.h"
#include "platform/host/database/entities/polyline.h"

namespace GS {

namespace {

// Decides whether a face gets a flag map at all; without one all its edges are visible.
bool hasVisibility(const AcGiEdgeData* edges) {
    return edges && !edges->visibility.empty();
}

// An edge is hidden only if the list says so. Without a list, or past the end of a short one, it
// is visible.
bool isVisible(const AcGiEdgeData* edges, size_t edge) {
    return !edges || edge >= edges->visibility.size() ||
           edges->visibility[edge] != AcGiEdgeData::kHidden;
}

/// The flags of the facet whose first corner is at `row` and `column`.
EdgeFlagMap facetFlags(const AcGiEdgeData* edges, size_t rows, size_t columns, size_t row,
                       size_t column) {
    // The host numbers all edges along the rows first, then those along the columns. With 3 rows
    // and 4 columns the rows take 0 to 8 and the columns 9 to 16. The facet at row 1, column 2
    // thus has edges 5, 16, 8 and 14, in the order of its corners.
    const auto alongRow = [&](size_t atRow) {
        return isVisible(edges, atRow * (columns - 1) + column);
    };
    const auto alongColumn = [&](size_t atColumn) {
        return isVisible(edges, rows * (columns - 1) + atColumn * (rows - 1) + row);
    };
    return {{0, alongRow(row)},
            {1, alongColumn(column + 1)},
            {2, alongRow(row + 1)},
            {3, alongColumn(column)}};
}

}  // namespace

bool SectionGeometry::circle(const AcGePoint3d& first, const AcGePoint3d& second,
                             const AcGePoint3d& third) {
    // The points are transformed before the circle is laid through them, so centre, radius and
    // normal are already in the world. If no circle is found, nothing is drawn.
    if (const auto arc =
            AcGeCircArc3d::through(toWorld_ * first, toWorld_ * second, toWorld_ * third)) {
        handler_.curve({arc->center(), arc->normal(), arc->radius()}, arc->normal());
    }
    return true;
}

bool SectionGeometry::circle(const AcGePoint3d& center, double radius, const AcGeVector3d& normal) {
    const AcGeVector3d axis = toWorld_ * normal;
    handler_.curve({toWorld_ * center, axis, radiusInWorld(radius)}, axis);
    return true;
}

bool SectionGeometry::circularArc(const AcGePoint3d& start, const AcGePoint3d& via,
                                  const AcGePoint3d& end) {
    if (const auto arc = AcGeCircArc3d::through(toWorld_ * start, toWorld_ * via, toWorld_ * end)) {
        handler_.curve(*arc, arc->normal());
    }
    return true;
}

bool SectionGeometry::circularArc(const AcGePoint3d& center, double radius,
                                  const AcGeVector3d& normal, const AcGeVector3d& startVector,
                                  double sweep) {
    // In a mirror the arc turns the other way, but its thickness still goes where the normal went.
    const AcGeVector3d extrusion = toWorld_ * normal;
    // A mirror and a negative sweep each reverse the turn, and together they cancel out. A sweep
    // of -90 degrees about Z without a mirror becomes one of +90 degrees about -Z, which is the
    // same arc.
    const bool turnsBack = (toWorld_.det() < 0) != (sweep < 0);
    handler_.curve({toWorld_ * center, turnsBack ? -extrusion : extrusion, toWorld_ * startVector,
                    radiusInWorld(radius), 0, std::abs(sweep)},
                   extrusion);
    return true;
}

bool SectionGeometry::polyline(Points points, const AcGeVector3d* normal) {
    if (!points.empty()) {
        // Without a normal the vector has no length, which keeps the handler from extruding the
        // polyline.
        handler_.polyline(inWorld(points), normal ? toWorld_ * *normal : AcGeVector3d());
    }
    return true;
}

bool SectionGeometry::polygon(Points points) {
    if (!points.empty()) {
        AcGePoint3dArray outline = inWorld(points);
        // Closes the outline: three points become four. The empty check above protects `first`.
        outline.append(outline.first());
        handler_.polyline(outline, {});
    }
    return true;
}

bool SectionGeometry::mesh(int rows, int columns, Points vertices, const AcGiEdgeData* edges) {
    // The first tests also keep the division from meeting zero or a negative number. Dividing
    // avoids a product that could overflow: 3 rows of 4 columns pass with 12 vertices (12 / 3 = 4)
    // but not with 11 (3).
    if (rows < 2 || columns < 2 || vertices.size() / rows < static_cast<size_t>(columns)) {
        return true;
    }
    const AcGePoint3dArray points = inWorld(vertices);
    const auto at = [&](size_t row, size_t column) { return points[row * columns + column]; };
    for (int row = 0; row + 1 < rows; ++row) {
        for (int column = 0; column + 1 < columns; ++column) {
            // The corners run around the facet and end on the first again, so edges 0 to 3 match
            // the flags.
            const AcGePoint3dArray facet{at(row, column), at(row, column + 1),
                                         at(row + 1, column + 1), at(row + 1, column),
                                         at(row, column)};
            if (hasVisibility(edges)) {
                const EdgeFlagMap flags = facetFlags(edges, rows, columns, row, column);
                // The map lives only during this call, so whoever receives it must not keep the
                // pointer.
                handler_.face(facet, &flags);
            } else {
                handler_.face(facet, nullptr);
            }
        }
    }
    return true;
}

bool SectionGeometry::shell(Points vertices, std::span<const std::int32_t> faceList,
                            const AcGiEdgeData* edges) {
    size_t firstEdge = 0;
    while (!faceList.empty()) {
        // Widened first, because the absolute value of the smallest 32-bit number doesn't fit into
        // 32 bits.
        const std::int64_t signedCount = faceList.front();
        const auto count = static_cast<size_t>(std::abs(signedCount));
        // The count itself takes one entry, so it must be smaller than what remains. A rest of {4,
        // 0, 1, 2} ends the loop, and faces already passed on stay.
        if (count >= faceList.size()) {
            break;
        }
        if (signedCount > 0) {
            shellFace(vertices, faceList.subspan(1, count), edges, firstEdge);
        }
        // Holes, with a negative count, are not drawn but still use up edge numbers. With counts
        // 4, -3 and 3 the last face starts at edge 7.
        firstEdge += count;
        faceList = faceList.subspan(1 + count);
    }
    return true;
}

void SectionGeometry::shellFace(Points vertices, std::span<const std::int32_t> indices,
                                const AcGiEdgeData* edges, size_t firstEdge) {
    AcGePoint3dArray points;
    EdgeFlagMap flags;
    for (const std::int32_t index : indices) {
        // One bad index drops the whole face rather than leaving it with a missing corner. The
        // caller still counts its edges, so later faces keep their flags.
        if (index < 0 || static_cast<size_t>(index) >= vertices.size()) {
            return;
        }
        const int edge = points.append(toWorld_ * vertices[index]);
        if (hasVisibility(edges)) {
            flags[edge] = isVisible(edges, firstEdge + edge);
        }
    }
    handler_.face(points, hasVisibility(edges) ? &flags : nullptr);
}

bool SectionGeometry::pline(const AcDbPolyline& entity, unsigned fromIndex, unsigned segments) {
    // Zero segments means the whole polyline, and the starting index is then ignored.
    const unsigned first = segments == 0 ? 0 : fromIndex;
    if (entity.numVerts() == 0 || (segments > 0 && first >= entity.numSegments())) {
        return true;
    }
    // A closed polyline may run past its last vertex, an open one may not. With 4 closed segments,
    // 2 from index 3 give vertices 3, 0, 1; with 4 open ones, 10 from index 2 give only 2, 3, 4.
    const unsigned available = entity.numSegments() - (entity.isClosed() ? 0 : first);
    const unsigned count = segments == 0 ? available : std::min(segments, available);
    AcGePoint3dArray points;
    for (unsigned step = 0; step <= count; ++step) {
        points.append(entity.pointAt((first + step) % entity.numVerts()));
    }
    const AcGeVector3d normal = entity.normal();
    // Points and normal are still in model coordinates; `polyline` transforms both, so doing it
    // here would apply the matrix twice.
    return polyline(points, &normal);
}

AcGePoint3dArray SectionGeometry::inWorld(Points points) const {
    AcGePoint3dArray transformed(static_cast<int>(points.size()));
    for (const AcGePoint3d& point : points) {
        transformed.append(toWorld_ * point);
    }
    return transformed;
}

// Only the X axis counts: with scales of 2 in X and 3 in Y, a radius of 5 becomes 10.
double SectionGeometry::radiusInWorld(double radius) const {
    return (toWorld_.xAxis() * radius).length();
}

}  // namespace GS
