/*
 * Replays the records of a geometry model as primitives of a flattener. draw() splits the records
 * into elements and sends each by its form to a function, which reads the records, has the line
 * kind started and then emits a polyline, circle, arc, mesh or shell. Starting the kind comes
 * first because it can refuse the primitive. Elements of the invisible kind are passed over, but a
 * polyline is judged stretch by stretch, as its kind can change from vertex to vertex.
 */
#include "gs/output/gm_model_drawer.h"

#include <cmath>
#include <numeric>

#include "gs/output/line_kind_start.h"
#include "gs/output/quad_mesh.h"
#include "platform/host/geometry/arc.h"
#include "platform/libraries/qgeom/elements.h"
#include "platform/libraries/qgeom/model.h"
#include "platform/records/line_kinds.h"
#include "store/product_error.h"

namespace {

using Records = std::span<const GeometryRecord>;

constexpr double kRoundWithin = 0.001;
constexpr double kFlattestRatio = 1e-5;
// Equals 22.5 degrees, so a full turn has 16 steps.
constexpr double kEllipseStep = AcGe::kPi / 8;

void drawPolyline(IFlattener& flattener, int16_t kind, IFlattener::Points points) {
    // A single point makes no line, and startLineKind would throw for it if a marker were due.
    if (kind != LineKind::kInvisible && points.size() >= 2 &&
        startLineKind(flattener, kind, points)) {
        flattener.polyline(points);
    }
}

/// One polyline for each stretch of one kind.
void drawPolylineRun(IFlattener& flattener, Records vertices) {
    // A vertex's attribute is the kind of the segment that leaves it. With kinds 1, 1, 2 at A, B,
    // C and the end at D, A-B-C is drawn in kind 1 and C-D in kind 2.
    std::vector<AcGePoint3d> stretch{vertices.front().point.get()};
    int16_t kind = vertices.front().attribute;
    for (const GeometryRecord& vertex : vertices.subspan(1)) {
        stretch.push_back(vertex.point);
        if (vertex.code == ElementCode::kPolylineEnd || vertex.attribute != kind) {
            drawPolyline(flattener, kind, stretch);
            // The shared vertex also opens the next stretch, so the two join without a gap.
            stretch = {vertex.point.get()};
            kind = vertex.attribute;
        }
    }
}

void drawCircle(IFlattener& flattener, int16_t kind, const ModelElement& element) {
    // The three records of a circle hold the centre, the normal as a vector, and the radius in the
    // x of a point.
    const AcGePoint3d centre = element.records[0].point;
    const AcGeVector3d normal = element.records[1].vector();
    const double radius = element.records[2].point.x;
    if (startLineKind(flattener, kind, AcGeCircArc3d(centre, normal, radius))) {
        flattener.circle(centre, radius, normal);
    }
}

void drawArc(IFlattener& flattener, int16_t kind, const ModelCurve& curve) {
    // Curves with a ratio of 0.00001 or less draw nothing. From there up to 0.999 the ellipse is
    // approximated by points, and around 1 it becomes a true arc.
    if (curve.ratio > kFlattestRatio && curve.ratio < 1 - kRoundWithin) {
        drawPolyline(flattener, kind, gm_ellipsePoints(curve, kEllipseStep));
    } else if (std::abs(curve.ratio - 1) < kRoundWithin) {
        const double radius = curve.majorAxis.length();
        // Lies a quarter turn counterclockwise from the major axis, seen with the normal pointing
        // at the viewer. It has the radius as its length, so a start angle of 90 degrees gives the
        // minor axis itself as start.
        const AcGeVector3d minorAxis = curve.normal.crossProduct(curve.majorAxis).normal() * radius;
        const AcGeVector3d start =
            curve.majorAxis * std::cos(curve.startAngle) + minorAxis * std::sin(curve.startAngle);
        if (startLineKind(flattener, kind,
                          AcGeCircArc3d(curve.centre, curve.normal, start, radius))) {
            flattener.arc(curve.centre, radius, curve.normal, start,
                          curve.endAngle - curve.startAngle);
        }
    }
}

void drawMesh(IFlattener& flattener, int16_t kind, const ModelElement& mesh) {
    const std::vector<AcGePoint3d> points = mesh.vertices();
    if (!startLineKind(flattener, kind, points)) {
        return;
    }
    // Null edge data stands for a mesh with all edges visible, which saves building the list.
    if (mesh.hiddenEdges() == 0) {
        flattener.mesh(mesh.rows(), mesh.columns(), points, nullptr);
        return;
    }
    std::vector<std::uint8_t> visibility;
    for (const ModelEdge& edge : mesh.edges()) {
        visibility.push_back(edge.lineKind == LineKind::kInvisible ? AcGiEdgeData::kHidden
                                                                   : AcGiEdgeData::kVisible);
    }
    const AcGiEdgeData edges{visibility};
    flattener.mesh(mesh.rows(), mesh.columns(), points, &edges);
}

void drawFace(IFlattener& flattener, int16_t kind, const ModelElement& face) {
    std::vector<AcGePoint3d> points = face.vertices();
    if (points.size() < 3 || !startLineKind(flattener, kind, points)) {
        return;
    }
    if (points.size() <= 4) {
        const auto isDrawn = [&](size_t edge) {
            return face.records[edge].attribute != LineKind::kInvisible;
        };
        // For a triangle, points.back() and edge size - 1 are both number 2, which gives the
        // repetition that QuadMesh expects.
        const QuadMesh quad({points[0], points[1], points[2], points.back()},
                            {isDrawn(0), isDrawn(1), isDrawn(2), isDrawn(points.size() - 1)});
        flattener.mesh(QuadMesh::kSide, QuadMesh::kSide, quad.points(), quad.edges());
        return;
    }
    // Closed by hand: an exploded shell is the chain of its points.
    points.push_back(points.front());
    // The face list is a count followed by that many indices: five corners, closed to six points,
    // give 6, 0, 1, 2, 3, 4, 5.
    FaceList faces(points.size() + 1, static_cast<std::int32_t>(points.size()));
    std::iota(faces.begin() + 1, faces.end(), 0);
    flattener.shell(points, faces);
}

void drawElement(IFlattener& flattener, const ModelElement& element) {
    const int16_t kind = element.lineKind();
    if (element.form != ElementForm::kPolyline && kind == LineKind::kInvisible) {
        return;
    }
    switch (element.form) {
        case ElementForm::kPolyline:
            return drawPolylineRun(flattener, element.records);
        case ElementForm::kCircle:
            return drawCircle(flattener, kind, element);
        case ElementForm::kArc:
            return drawArc(flattener, kind, element.curve());
        case ElementForm::kMesh:
            return drawMesh(flattener, kind, element);
        case ElementForm::kFace:
            return drawFace(flattener, kind, element);
        case ElementForm::kConnectionPoint:
            return;
    }
}

}  // namespace

void GmModelDrawer::draw() {
    if (!model_) {
        throw ProductError("No model to draw");
    }
    Records rest = gm_records(*model_);
    for (const ModelElement& element : gm_elements(rest)) {
        drawElement(flattener_, element);
        // Moves rest to just behind this element, so that after the loop it holds the records that
        // follow the last one. The pointers can be subtracted because an element is a view into
        // the same records. With elements at 0-2 and 3-6 of nine records, rest ends as 7 and 8.
        rest = rest.subspan(element.records.data() + element.records.size() - rest.data());
    }
    // Of a polyline that has lost its end, the stretches that are whole still show.
    if (!rest.empty() && rest.front().code == ElementCode::kPolylineStart) {
        // With no end record, the stretch still being gathered when the records run out is not
        // drawn.
        drawPolylineRun(flattener_, rest);
    }
}

void GmModelDrawer::drawPoint(const AcGePoint3d& position) {
    flattener_.point(position);
}
