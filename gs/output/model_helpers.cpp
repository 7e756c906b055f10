/*
 * Sets up views for geometry models, adds lines to the models and answers object snaps on them.
 * The setters pass their direction and up vector through look(), which has the library prepare
 * them. Snapping projects the model into the lines seen in the view and asks the library for a
 * point. If that gives none, temporary host entities are built from the lines and answer for
 * themselves.
 */
#include "gs/output/model_helpers.h"

#include "drawing/coordinates/user_coordinates.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/ellipse.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/graphics/draw.h"
#include "platform/libraries/qgeom/building.h"

namespace {

void look(ModelView& view, const AcGeVector3d& direction, const AcGeVector3d& up) {
    // Preparing a separate view and copying two fields out of it keeps the other settings of the
    // caller's view, which assigning the whole result would overwrite.
    const ModelView prepared = gm_makeView(direction, up);
    view.direction = prepared.direction;
    view.up = prepared.up;
}

std::optional<ModelSnap> librarySnapOf(AcDb::OsnapMode mode) {
    switch (mode) {
        case AcDb::kOsModeEnd:
            return ModelSnap::kEnd;
        case AcDb::kOsModeCen:
            return ModelSnap::kCentre;
        case AcDb::kOsModeQuad:
            return ModelSnap::kQuadrant;
        case AcDb::kOsModeNear:
            return ModelSnap::kNearest;
        default:
            // Other modes, such as midpoint, are left to the temporary entities.
            return std::nullopt;
    }
}

bool isSnappable(int16_t kind) {
    return kind != LineKind::kHidden && kind != LineKind::kInvisible;
}

/// Shows each line and curve of the model to `visit`, as a temporary entity of the host.
template <class Visit>
void visitAsEntities(const gm_model& model, Visit visit) {
    for (const ModelElement& element : gm_elements(model)) {
        // Edges and curves are filtered apart: an edge carries a kind of its own, while a curve
        // has that of its element.
        for (const ModelEdge& edge : element.edges()) {
            if (isSnappable(edge.lineKind)) {
                visit(AcDbLine(edge.start, edge.end));
            }
        }
        if (!element.isCurve() || !isSnappable(element.lineKind())) {
            continue;
        }
        const ModelCurve curve = element.curve();
        if (element.form == ElementForm::kCircle) {
            // The major axis of a circle has the radius as its length.
            visit(AcDbCircle(curve.centre, curve.normal, curve.majorAxis.length()));
        } else {
            visit(AcDbEllipse(curve.centre, curve.normal, curve.majorAxis, curve.ratio,
                              curve.startAngle, curve.endAngle));
        }
    }
}

}  // namespace

void setPlanView(ModelView& view) {
    look(view, -AcGeVector3d::kZAxis, AcGeVector3d::kYAxis);
}

void setViewFromViewport(ModelView& view, AcGiViewportDraw& draw) {
    const AcGiViewport& camera = draw.viewport();
    look(view, camera.getCameraTarget() - camera.getCameraLocation(), camera.getCameraUpVector());
}

void setViewDirection(ModelView& view, const AcGeVector3d& direction) {
    look(view, direction, direction.crossProduct(AcGeVector3d::kXAxis));
}

void setCurrentViewDirection(ModelView& view) {
    AcGeVector3d towardsViewer;
    getViewDirection(towardsViewer);
    if (towardsViewer.isZeroLength()) {
        setPlanView(view);
    } else {
        // setViewDirection wants the direction from the eye inwards, so the vector is reversed.
        setViewDirection(view, -towardsViewer);
    }
}

ModelView viewInBlock(ModelView view, const AcGeMatrix3d& worldToBlock) {
    // The view comes by value, so the caller's stays as it is. Directions ignore the translation
    // in the matrix; the block's turn matters here, not its place.
    look(view, worldToBlock * view.direction, worldToBlock * view.up);
    return view;
}

ModelView viewOf(const AcGeMatrix3d& worldToEye) {
    const auto axis = [&](int row) {
        // The rows of a world-to-eye rotation are the eye's axes in world coordinates. Row 2
        // points at the viewer and is negated to look into the drawing; row 1 is up. The identity
        // gives direction (0, 0, -1) and up (0, 1, 0), which is the plan view.
        return AcGeVector3d(worldToEye(row, 0), worldToEye(row, 1), worldToEye(row, 2));
    };
    return gm_makeView(-axis(2), axis(1));
}

void addModelSegment(gm_model& model, const AcGePoint3d& start, const AcGeVector3d& along) {
    addModelElement(model, LineKind::kAxis, start, start + along);
}

void addModelElement(gm_model& model, std::int16_t kind, const AcGePoint3d& start,
                     const AcGePoint3d& end) {
    gm_addLine(model, kind, start, end);
}

Acad::ErrorStatus osnapPointsOfModel(const gm_model& model, AcDb::OsnapMode mode, int marker,
                                     const AcGePoint3d& pickPoint, const AcGePoint3d& lastPoint,
                                     const AcGeMatrix3d& viewTransform,
                                     AcGePoint3dArray& snapPoints, AcDbIntArray& geometryIds) {
    const ModelView view = viewOf(viewTransform);
    GeometryModel lines;
    // Snaps work on the projection, since which lines are hidden depends on the view.
    gm_project(lines, model, view);

    if (const std::optional<ModelSnap> snap = librarySnapOf(mode)) {
        // A mode that the library knows can still find no point and then falls through to the
        // entities, as an unmapped mode does. A point found here leaves geometryIds untouched.
        if (const auto point = gm_snapPoint(lines, *snap, pickPoint, view)) {
            snapPoints.append(*point);
            return Acad::eOk;
        }
    }
    visitAsEntities(lines, [&](const AcDbEntity& entity) {
        entity.getOsnapPoints(mode, marker, pickPoint, lastPoint, viewTransform, snapPoints,
                              geometryIds);
    });
    return Acad::eOk;
}
