/*
 * Splits a model's flat list of records into elements and reads their geometry back out.
 * gm_elements asks claim what the records at the front start and how many belong to it, then steps
 * on by that number. Each ModelElement is a view of its own records, and its methods decode them
 * by position according to `form`, so a method meant for one form would misread another.
 * ModelCurve and ConnectionPoint hold decoded values of their own.
 */
#include "platform/libraries/qgeom/elements.h"

#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/model.h"
#include "platform/records/line_kinds.h"

namespace {

using Records = std::span<const GeometryRecord>;

// In radians; absorbs rounding at the ends of a curve and in step counts.
constexpr double kAngleSlack = 1e-9;
constexpr size_t kMeshHeaderRecords = 4;

/// What the first of some records starts, and how many it claims: maybe more than there are.
struct Claim {
    std::optional<ElementForm> form;
    size_t length = 1;
};

size_t lengthUpTo(int16_t endCode, Records records) {
    const auto end = std::find_if(records.begin(), records.end(),
                                  [&](const GeometryRecord& r) { return r.code == endCode; });
    // The end record is counted in. If it is missing, the result is one more than there are
    // records, which makes gm_elements stop.
    return static_cast<size_t>(end - records.begin()) + 1;
}

// A mesh has no separate header: its first vertices also carry the sizes and flags in their
// attributes. The smallest mesh, 2 by 2, has just the four records this takes.
Claim claimMesh(Records records) {
    if (records.size() < kMeshHeaderRecords) {
        // Too few records to read the sizes, so it claims more than there are and ends the walk.
        return {ElementForm::kMesh, kMeshHeaderRecords};
    }
    const int rows = records[1].attribute;
    const int columns = records[2].attribute;
    if (rows < 2 || columns < 2) {
        // No form and a length of 1: the start record alone is passed over, and the walk goes on
        // with the next.
        return {};
    }
    return {ElementForm::kMesh, static_cast<size_t>(rows * columns)};
}

// Needs at least one record. The length returned is never 0, so the walk always moves on.
Claim claim(Records records) {
    switch (records.front().code) {
        case ElementCode::kPolylineStart:
            return {ElementForm::kPolyline, lengthUpTo(ElementCode::kPolylineEnd, records)};
        case ElementCode::kFaceStart:
            return {ElementForm::kFace, lengthUpTo(ElementCode::kFaceEnd, records)};
        case ElementCode::kArcCentre:
            return {ElementForm::kArc, 4};
        case ElementCode::kCircleCentre:
            return {ElementForm::kCircle, 3};
        case ElementCode::kConnectionPosition:
            return {ElementForm::kConnectionPoint, 4};
        case ElementCode::kMeshStart:
            return claimMesh(records);
        default:
            return {};
    }
}

// Lists the edges along the rows first, then those along the columns; 3 rows of 4 columns give 9 +
// 8 = 17. Vertices are stored row by row, so a vertex is at row * columns + column.
std::vector<ModelEdge> meshEdges(const ModelElement& mesh) {
    using namespace MeshHiddenEdges;
    const int rows = mesh.rows();
    const int columns = mesh.columns();
    std::vector<ModelEdge> edges;
    const auto add = [&](int from, int to, int16_t group) {
        edges.push_back(
            {mesh.records[from].point, mesh.records[to].point,
             (mesh.hiddenEdges() & group) != 0 ? LineKind::kInvisible : mesh.lineKind()});
    };
    for (int row = 0; row < rows; ++row) {
        const int16_t group = row == 0 ? kFirstRow : row == rows - 1 ? kLastRow : kInnerRows;
        for (int column = 0; column + 1 < columns; ++column) {
            add(row * columns + column, row * columns + column + 1, group);
        }
    }
    for (int column = 0; column < columns; ++column) {
        const int16_t group = column == 0             ? kFirstColumn
                              : column == columns - 1 ? kLastColumn
                                                      : kInnerColumns;
        for (int row = 0; row + 1 < rows; ++row) {
            add(row * columns + column, (row + 1) * columns + column, group);
        }
    }
    return edges;
}

}  // namespace

AcGeVector3d ModelCurve::minorAxis() const {
    // The normal is scaled to unit length first, so that its own length doesn't stretch the axis.
    return normal.normal().crossProduct(majorAxis) * ratio;
}

AcGePoint3d ModelCurve::pointAt(double angle) const {
    // On an ellipse the angle is a parameter, not the direction seen from the centre. With a major
    // axis of 10 and a ratio of 0.5, π/4 gives (7.07, 3.54), which is seen at about 27 degrees.
    return centre + majorAxis * std::cos(angle) + minorAxis() * std::sin(angle);
}

double ModelCurve::sweep() const {
    const double turn = endAngle - startAngle;
    if (!std::isfinite(turn)) {
        return 0;
    }
    // From 3π/2 to π/2 the turn is -π, which wraps to π. Turns that aren't negative are only
    // capped, so a full 2π isn't folded to nothing; equal angles give 0, not a whole circle.
    return turn < 0 ? AcGe::normalizedAngle(turn) : std::min(turn, AcGe::kTwoPi);
}

bool ModelCurve::covers(double angle) const {
    // The slack goes in before the angle is wrapped, or one just short of the start would land
    // near 2π and be refused. Having shifted the angle by one slack, the far end needs two.
    return AcGe::normalizedAngle(angle - startAngle + kAngleSlack) <= sweep() + 2 * kAngleSlack;
}

std::vector<AcGePoint3d> gm_ellipsePoints(const ModelCurve& curve, double step) {
    constexpr double kMaxSteps = kMaxEllipsePoints - 1;
    // A quarter turn in steps of 15 degrees gives 6 steps and 7 points, and the slack prevents a
    // seventh step caused by rounding. A step that isn't positive asks for the most points.
    const double wanted = step > 0 ? std::ceil(curve.sweep() / step - kAngleSlack) : kMaxSteps;
    // Clamped while still a double, since a tiny step could give a number too large for an int. At
    // least one step remains, so a curve without sweep yields the same point twice.
    const int steps = static_cast<int>(std::clamp(wanted, 1.0, kMaxSteps));
    std::vector<AcGePoint3d> points;
    for (int index = 0; index <= steps; ++index) {
        points.push_back(curve.pointAt(curve.startAngle + curve.sweep() * index / steps));
    }
    return points;
}

int16_t ModelElement::lineKind() const {
    if (form == ElementForm::kFace) {
        for (const GeometryRecord& vertex : records) {
            if (vertex.attribute != LineKind::kInvisible) {
                return vertex.attribute;
            }
        }
    }
    // Also reached by a face with no drawn edge, whose first record is then invisible as well.
    return records.front().attribute;
}

std::vector<AcGePoint3d> ModelElement::vertices() const {
    std::vector<AcGePoint3d> points;
    // The other forms keep vectors and sizes in their records, which would make no sense as
    // vertices.
    if (form == ElementForm::kPolyline || isSurface()) {
        points.reserve(records.size());
        for (const GeometryRecord& vertex : records) {
            points.push_back(vertex.point);
        }
    }
    return points;
}

std::vector<ModelEdge> ModelElement::edges() const {
    if (form == ElementForm::kMesh) {
        return meshEdges(*this);
    }
    // A face has as many edges as vertices, because the last one leads back to the first; a
    // polyline has one fewer and never wraps round. Each edge takes its line kind from the vertex
    // it starts at.
    const size_t count = form == ElementForm::kFace       ? records.size()
                         : form == ElementForm::kPolyline ? records.size() - 1
                                                          : 0;
    std::vector<ModelEdge> result;
    for (size_t index = 0; index < count; ++index) {
        result.push_back({records[index].point, records[(index + 1) % records.size()].point,
                          records[index].attribute});
    }
    return result;
}

std::vector<std::vector<AcGePoint3d>> ModelElement::rings() const {
    if (form == ElementForm::kFace) {
        return {vertices()};
    }
    std::vector<std::vector<AcGePoint3d>> facets;
    if (form == ElementForm::kMesh) {
        const auto at = [&](int row, int column) {
            return records[row * columns() + column].point.get();
        };
        for (int row = 0; row + 1 < rows(); ++row) {
            for (int column = 0; column + 1 < columns(); ++column) {
                // The corners go round the quadrilateral; taking both rows in the same direction
                // would make it cross itself.
                facets.push_back({at(row, column), at(row, column + 1), at(row + 1, column + 1),
                                  at(row + 1, column)});
            }
        }
    }
    return facets;
}

ModelCurve ModelElement::curve() const {
    const AcGeVector3d normal = records[1].vector();
    if (form == ElementForm::kCircle) {
        // The radius is the x of the third record. Any direction across the normal will do as the
        // major axis, since a whole circle has no particular start.
        return {records[0].point, normal, normal.perpVector() * records[2].point.x, 0,
                AcGe::kTwoPi};
    }
    // The last record of an arc packs three numbers into one vector: start angle, end angle and
    // ratio.
    const AcGeVector3d angles = records[3].vector();
    return {records[0].point, normal, records[2].vector(), angles.x, angles.y, angles.z};
}

ConnectionPoint ModelElement::connectionPoint() const {
    const AcGeVector3d dimensions = records[3].vector();
    // The id and the type code come from the attributes of the first two records, the rest from
    // the points and vectors of all four.
    return {records[0].attribute, records[1].attribute, records[0].point,
            records[1].vector(),  records[2].vector(),  {dimensions.x, dimensions.y, dimensions.z}};
}

std::vector<ModelElement> gm_elements(std::span<const GeometryRecord> records) {
    std::vector<ModelElement> elements;
    while (!records.empty()) {
        const auto [form, length] = claim(records);
        // Checked before the element is made, because first() and subspan() must not reach past
        // the end.
        if (length > records.size()) {
            break;
        }
        if (form) {
            elements.push_back({*form, records.first(length)});
        }
        records = records.subspan(length);
    }
    return elements;
}

std::vector<ModelElement> gm_elements(const gm_model& model) {
    return gm_elements(gm_records(model));
}

// The results are copies, so unlike elements they stay valid when the model changes.
std::vector<ConnectionPoint> gm_connectionPoints(const gm_model& model) {
    std::vector<ConnectionPoint> connections;
    for (const ModelElement& element : gm_elements(model)) {
        if (element.form == ElementForm::kConnectionPoint) {
            connections.push_back(element.connectionPoint());
        }
    }
    return connections;
}

std::optional<ConnectionPoint> gm_findConnectionPoint(const gm_model& model, int id) {
    for (const ConnectionPoint& connection : gm_connectionPoints(model)) {
        // If several points share an id, the first in the model is taken.
        if (connection.id == id) {
            return connection;
        }
    }
    return std::nullopt;
}
