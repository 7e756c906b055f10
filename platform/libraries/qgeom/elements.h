#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "platform/records/geometry_records.h"

/// A circle, an ellipse or a piece of one. It runs counter-clockwise about its normal.
struct ModelCurve {
    AcGePoint3d centre;
    AcGeVector3d normal;
    AcGeVector3d majorAxis;  ///< As long as the radius; angles count from it.
    double startAngle = 0;
    double endAngle = 0;
    double ratio = 1;  ///< Minor over major axis.

    AcGeVector3d minorAxis() const;
    AcGePoint3d pointAt(double angle) const;
    /// From start to end, 0 to 2π.
    double sweep() const;
    /// Whether the curve passes `angle`, give or take whole turns.
    bool covers(double angle) const;
};

inline constexpr size_t kMaxEllipsePoints = 51;

/// Points from the curve's start to its end in even steps of at most `step` radians, or in
/// larger ones where that would take more than kMaxEllipsePoints.
std::vector<AcGePoint3d> gm_ellipsePoints(const ModelCurve& curve, double step);  // 88

/// Where a run can join a product, in the coordinates of its model.
struct ConnectionPoint {
    int16_t id = 0;
    int16_t typeCode = 0;
    AcGePoint3d position;
    AcGeVector3d direction;  ///< Out of the product.
    AcGeVector3d normal;
    std::array<double, 3> dimensions{};
};

struct ModelEdge {
    AcGePoint3d start;
    AcGePoint3d end;
    int16_t lineKind = 0;
};

enum class ElementForm { kPolyline, kArc, kCircle, kFace, kMesh, kConnectionPoint };

/// One whole run of records. It looks into its model and must not outlive a change of it.
struct ModelElement {
    ElementForm form = ElementForm::kPolyline;
    std::span<const GeometryRecord> records;

    bool isCurve() const { return form == ElementForm::kArc || form == ElementForm::kCircle; }
    bool isSurface() const { return form == ElementForm::kFace || form == ElementForm::kMesh; }

    /// Of a polyline that of its first segment; of a face that of its first edge that is drawn.
    int16_t lineKind() const;

    /// Of a polyline, a face or a mesh; none of the other forms.
    std::vector<AcGePoint3d> vertices() const;
    /// The same forms' straight edges, those that are not drawn with LineKind::kInvisible.
    std::vector<ModelEdge> edges() const;
    /// The polygons of a surface, not closed: a face's one, a mesh's quadrilaterals row by row.
    std::vector<std::vector<AcGePoint3d>> rings() const;

    /// Of an arc or a circle only.
    ModelCurve curve() const;
    /// Of a connection point only.
    ConnectionPoint connectionPoint() const;

    // Of a mesh only.
    int rows() const { return records[1].attribute; }
    int columns() const { return records[2].attribute; }
    int16_t hiddenEdges() const { return records[3].attribute; }
};

/// The model's elements in order. Records that start no element are passed over one by one, and
/// an element that is cut off by the end of the model ends the walk.
std::vector<ModelElement> gm_elements(const gm_model& model);
std::vector<ModelElement> gm_elements(std::span<const GeometryRecord> records);

std::vector<ConnectionPoint> gm_connectionPoints(const gm_model& model);
std::optional<ConnectionPoint> gm_findConnectionPoint(const gm_model& model, int id);
