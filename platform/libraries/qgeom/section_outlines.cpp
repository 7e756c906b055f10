/*
 * Builds what a section shows of cut runs: half of a round run with a square or slanted end, a
 * disc for a single line, and copies of surfaces that cover without being drawn. For a half run,
 * EndPlane::meets() tells how far each point of the rim slides along the axis; the mantle and the
 * cap share the points so moved and therefore close against each other.
 */
#include "platform/libraries/qgeom/section_outlines.h"

#include <algorithm>
#include <cmath>

#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/qgeom/model.h"

namespace {

/// Radians: what is nearer than this to square or parallel was meant to be so.
constexpr double kRounding = 1e-6;

// Negated so that a NaN counts as parallel, for which meets() gives 0.
bool isParallelToRun(const EndPlane& plane, const AcGeVector3d& axis) {
    return !(std::abs(plane.normal.normal().dotProduct(axis)) > kRounding);
}

}  // namespace

double EndPlane::meets(const AcGeVector3d& offset, const AcGeVector3d& inwards) const {
    if (isParallelToRun(*this, inwards)) {
        return 0;
    }
    // Solves (offset + t * inwards) . normal = 0, where the normal's length cancels out. For
    // normal (1, 0, 1), inwards (1, 0, 0) and offset (0, 0, 5), t is -5, or -3 with a reach of 3.
    return std::max(-offset.dotProduct(normal) / inwards.dotProduct(normal), -reach);
}

void gm_addHalfOutline(gm_model& model, int16_t kind, const CrossSection& end,
                       const EndPlane& plane, double length, int endCode) {
    std::vector<AcGePoint3d> rim = end.rim();
    for (AcGePoint3d& point : rim) {
        // The length caps the shift, so that no point passes the middle of the run.
        point += end.axis * std::min(plane.meets(point - end.centre, end.axis), length);
    }

    GeometryModel mantle;
    gm_addMantle(mantle, kind, std::array{end, end.advanced(length)});
    // Its first row moves into the plane. The last column repeats the first.
    const std::span<GeometryRecord> vertices = gm_resize(mantle, mantle.size());
    for (size_t column = 0; column <= rim.size(); ++column) {
        vertices[column].point = rim[column % rim.size()];
    }
    gm_append(model, mantle);
    gm_addFace(model, rim, std::vector(rim.size(), LineKind::kInvisible));

    // The centre line bit is masked out first: 193 is 65 + 128, and so an open end.
    if ((endCode & ~EndCode::kWithCentreLine) == EndCode::kOpen) {
        // In both cases the rim has stayed where it was and is still a circle.
        if (gm_isParallel(plane.normal, end.axis, kRounding) || isParallelToRun(plane, end.axis)) {
            gm_addCircle(model, kind, end.centre, end.axis, end.width / 2);
        } else {
            gm_addClosedPolyline(model, kind, rim);
        }
    }
    if ((endCode & EndCode::kWithCentreLine) != 0) {
        gm_addLine(model, LineKind::kEntity, end.centre, end.advanced(length).centre);
    }
}

void gm_addDisc(gm_model& model, const AcGePoint3d& centre, const AcGeVector3d& normal,
                double radius) {
    gm_addCircle(model, LineKind::kDetail, centre, normal, radius);
    gm_addCap(model, LineKind::kInvisible, CrossSection::round(centre, normal, 2 * radius));
}

void gm_addCover(gm_model& model, const gm_model& source) {
    // The source must be another model than the target, whose growth would end the spans read
    // here.
    for (const ModelElement& element : gm_elements(source)) {
        if (element.form == ElementForm::kMesh) {
            gm_addMesh(model, LineKind::kInvisible, element.columns(), element.vertices(),
                       element.hiddenEdges());
        } else if (element.form == ElementForm::kFace) {
            gm_addFace(model, element.vertices(),
                       std::vector(element.records.size(), LineKind::kInvisible));
        }
    }
}
