/*
 * Builds lines, surfaces and simple bodies by appending GeometryRecords to a model. An element is
 * a run of records: `addVertices` writes point lists whose codes mark the first, inner and last
 * point, and `addValues` writes single records that hold three numbers in place of a point. Larger
 * shapes are made of smaller ones: a box of quadrilaterals, which are meshes of one facet, and
 * cylinders and corners of cross sections joined by a mantle and closed by caps. The order of the
 * records within an element carries meaning and must be kept.
 */
#include "platform/libraries/qgeom/building.h"

#include <limits>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/cross_section.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/qgeom/model.h"

namespace {

// Rows and columns are stored in 16-bit attributes, so a longer side could not be written down.
constexpr size_t kMaxMeshSide = std::numeric_limits<int16_t>::max();
constexpr int kMaxFacets = 360;

struct VertexCodes {
    int16_t first;
    int16_t inner;
    int16_t last;
};

/// Answers the new records, for their attributes to be set.
std::span<GeometryRecord> addVertices(gm_model& model, const VertexCodes& codes, int16_t attribute,
                                      std::span<const AcGePoint3d> points) {
    // The old count marks where the new records begin in the span of the resized model. That span
    // looks into the model's storage, so use it before appending again.
    const size_t before = gm_records(model).size();
    const std::span<GeometryRecord> added =
        gm_resize(model, before + points.size()).subspan(before);
    for (size_t index = 0; index < points.size(); ++index) {
        added[index] = {codes.inner, attribute, points[index]};
    }
    // Needs at least one point, which the callers make sure of. With two points, these lines
    // replace both inner codes.
    added.front().code = codes.first;
    added.back().code = codes.last;
    return added;
}

void addValues(gm_model& model, int16_t code, int16_t attribute, const AcGeVector3d& values) {
    gm_append(model, GeometryRecord{code, attribute, {values.x, values.y, values.z}});
}

void addClosedTube(gm_model& model, int16_t kind, std::span<const CrossSection> sections,
                   int facets) {
    gm_addMantle(model, kind, sections, facets);
    // The first section looks along the tube, into it; reversed, its cap faces outwards like the
    // one at the other end.
    gm_addCap(model, kind, sections.front().reversed(), facets);
    gm_addCap(model, kind, sections.back(), facets);
}

}  // namespace

void gm_addLine(gm_model& model, int16_t kind, const AcGePoint3d& start, const AcGePoint3d& end) {
    gm_addPolyline(model, kind, std::array{start, end});
}

void gm_addPolyline(gm_model& model, int16_t kind, std::span<const AcGePoint3d> points) {
    using namespace ElementCode;
    if (points.size() >= 2) {
        addVertices(model, {kPolylineStart, kPolylineVertex, kPolylineEnd}, kind, points);
    }
}

void gm_addClosedPolyline(gm_model& model, int16_t kind, std::span<const AcGePoint3d> points) {
    if (points.size() >= 2) {
        // A copy, since a span cannot grow. A triangle becomes four vertices, the last equal to
        // the first.
        std::vector<AcGePoint3d> loop(points.begin(), points.end());
        loop.push_back(points.front());
        gm_addPolyline(model, kind, loop);
    }
}

void gm_addCircle(gm_model& model, int16_t kind, const AcGePoint3d& centre,
                  const AcGeVector3d& normal, double radius) {
    addValues(model, ElementCode::kCircleCentre, kind, centre.asVector());
    addValues(model, ElementCode::kCircleNormal, kind, normal.normal());
    // The radius travels as the x of its record.
    addValues(model, ElementCode::kCircleRadius, kind, {radius, 0, 0});
}

void gm_addArc(gm_model& model, int16_t kind, const AcGePoint3d& centre, const AcGeVector3d& normal,
               const AcGePoint3d& start, const AcGePoint3d& end) {
    // Equal ends would measure an angle of zero, so they are taken as the full circle.
    const double sweep =
        start == end ? AcGe::kTwoPi : (start - centre).angleTo(end - centre, normal);
    // Angles count from the major axis, here the line from the centre to `start`, so the arc runs
    // from 0 to `sweep`. About Z, from (1, 0, 0) to (0, 1, 0), that is a quarter turn.
    gm_addCurve(model, kind, {centre, normal, start - centre, 0, sweep});
}

void gm_addCurve(gm_model& model, int16_t kind, const ModelCurve& curve) {
    addValues(model, ElementCode::kArcCentre, kind, curve.centre.asVector());
    addValues(model, ElementCode::kArcNormal, kind, curve.normal.normal());
    // Not normalised, unlike the normal: the length of the axis carries the radius.
    addValues(model, ElementCode::kArcMajorAxis, kind, curve.majorAxis);
    addValues(model, ElementCode::kArcAngles, kind,
              {curve.startAngle, curve.endAngle, curve.ratio});
}

void gm_addFace(gm_model& model, std::span<const AcGePoint3d> points,
                std::span<const int16_t> edgeKinds) {
    using namespace ElementCode;
    if (points.size() < 3) {
        return;
    }
    const std::span<GeometryRecord> vertices =
        addVertices(model, {kFaceStart, kFaceVertex, kFaceEnd}, LineKind::kOutline, points);
    // Points beyond the given kinds stay outlines, and kinds beyond the points are ignored.
    for (size_t index = 0; index < std::min(vertices.size(), edgeKinds.size()); ++index) {
        vertices[index].attribute = edgeKinds[index];
    }
}

void gm_addMesh(gm_model& model, int16_t kind, int columns, std::span<const AcGePoint3d> points,
                int16_t hiddenEdges) {
    using namespace ElementCode;
    // Zero or negative columns become 1, which avoids a division by zero and is turned away by the
    // check below.
    const size_t width = static_cast<size_t>(std::max(columns, 1));
    // Points that do not fill a last row are dropped: seven points in three columns make two rows
    // of six.
    const size_t rows = points.size() / width;
    // The lower limit also guarantees the four vertices whose attributes are set below.
    if (std::min(rows, width) < 2 || std::max(rows, width) > kMaxMeshSide) {
        return;
    }
    const std::span<GeometryRecord> vertices =
        addVertices(model, {kMeshStart, kMeshVertex, kMeshEnd}, kind, points.first(rows * width));
    // The first vertex keeps the kind, and the next three carry the mesh's own data. The smallest
    // mesh, two by two, has just enough vertices for it.
    vertices[1].attribute = static_cast<int16_t>(rows);
    vertices[2].attribute = static_cast<int16_t>(columns);
    vertices[3].attribute = hiddenEdges;
}

void gm_addQuadrilateral(gm_model& model, const std::array<AcGePoint3d, 4>& corners,
                         const std::array<int16_t, 4>& edgeKinds) {
    using namespace MeshHiddenEdges;
    // In the order of the edges: edge 0 runs from corner 0 to corner 1, which is the first row,
    // and edge 1 from corner 1 to corner 2, the last column.
    constexpr std::array kGroups{kFirstRow, kLastColumn, kLastRow, kFirstColumn};
    int16_t kind = LineKind::kInvisible;
    int16_t hiddenEdges = 0;
    for (size_t edge = 0; edge < edgeKinds.size(); ++edge) {
        if (edgeKinds[edge] == LineKind::kInvisible) {
            hiddenEdges |= kGroups[edge];
        } else {
            // A mesh has a single kind, so among different visible kinds the last one wins; with
            // none visible it stays invisible.
            kind = edgeKinds[edge];
        }
    }
    // The corners go round the facet but a mesh goes row by row, so the last two change places:
    // the rows are 0, 1 and 3, 2.
    gm_addMesh(model, kind, 2, std::array{corners[0], corners[1], corners[3], corners[2]},
               hiddenEdges);
}

void gm_addBox(gm_model& model, int16_t kind, const AcGePoint3d& centre, const AcGeVector3d& xAxis,
               const AcGeVector3d& zAxis, double length, double width, double height) {
    // The section stands across `xAxis` at the centre; moving it half the length either way gives
    // both ends.
    const CrossSection middle = CrossSection::rectangular(centre, xAxis, zAxis, width, height);
    const std::vector<AcGePoint3d> back = middle.advanced(-length / 2).rim();
    const std::vector<AcGePoint3d> front = middle.advanced(length / 2).rim();
    const std::array kinds{kind, kind, kind, kind};
    // The reversed order makes this end face the opposite way from the front one.
    gm_addQuadrilateral(model, {back[3], back[2], back[1], back[0]}, kinds);
    gm_addQuadrilateral(model, {front[0], front[1], front[2], front[3]}, kinds);
    for (size_t corner = 0; corner < 4; ++corner) {
        // The remainder leads from corner 3 back to corner 0, so the fourth side closes the box.
        const size_t next = (corner + 1) % 4;
        gm_addQuadrilateral(model, {back[corner], back[next], front[next], front[corner]}, kinds);
    }
}

void gm_addBoxAtCorner(gm_model& model, int16_t kind, const AcGePoint3d& corner,
                       const AcGeVector3d& xAxis, const AcGeVector3d& zAxis, double length,
                       double width, double height) {
    // Half of each size, measured in the box's own axes: a box of 4 by 2 by 6 has its centre at
    // (2, 1, 3) from the corner.
    const AcGePoint3d centre =
        gm_frame(corner, xAxis, zAxis) * AcGePoint3d(length / 2, width / 2, height / 2);
    gm_addBox(model, kind, centre, xAxis, zAxis, length, width, height);
}

void gm_addCylinder(gm_model& model, int16_t kind, const AcGePoint3d& centre,
                    const AcGeVector3d& axis, double diameter, double length, int facets) {
    const CrossSection middle = CrossSection::round(centre, axis, diameter);
    // Fewer than three facets would enclose nothing, so such counts are raised to 3; large ones
    // are cut to `kMaxFacets`.
    addClosedTube(model, kind,
                  std::array{middle.advanced(-length / 2), middle.advanced(length / 2)},
                  std::clamp(facets, 3, kMaxFacets));
}

void gm_addCorner(gm_model& model, int16_t kind, const AcGePoint3d& corner,
                  const AcGeVector3d& first, const AcGeVector3d& second, double diameter,
                  double leg) {
    // The bend starts `leg` away along `first` and looks back towards the corner. Normalising
    // makes the distance independent of the length of `first`.
    const CrossSection start = CrossSection::round(corner + first.normal() * leg, -first, diameter);
    addClosedTube(model, kind, gm_bendSections(start, corner, second), kRoundFacets);
}

void gm_addConnectionPoint(gm_model& model, const ConnectionPoint& connection) {
    using namespace ElementCode;
    const auto& [first, second, third] = connection.dimensions;
    // The attributes here hold the connection's id and type code, not a line kind as in the drawn
    // elements.
    addValues(model, kConnectionPosition, connection.id, connection.position.asVector());
    addValues(model, kConnectionDirection, connection.typeCode, connection.direction);
    addValues(model, kConnectionNormal, 0, connection.normal);
    addValues(model, kConnectionDimensions, 0, {first, second, third});
}
