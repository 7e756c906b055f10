// Questions to a section part's model: snap points, nearest points, and bodies for hidden lines.

#include "annotations/annotation_helpers.h"
#include "annotations/section/section_part.h"
#include "gs/output/model_helpers.h"
#include "parts/connection_info.h"
#include "parts/part.h"
#include "platform/host/geometry/arc.h"
#include "platform/libraries/qgeom/building.h"
#include "store/variable_ids.h"

namespace {

// Within this distance two points count as the same when a nearest point or a foot is compared
// with an end or a middle.
constexpr AcGeTol kSnapTolerance(0.001);
/// Of the bodies that stand for single lines.
constexpr double kThinDiameter = 1.0;
// Measured straight from end to end, not along the arc.
constexpr double kShortestCoveringBend = 5.0;

// The major axis serves twice: its length is the radius, and its direction is the one from which
// both angles count. It must therefore not be normalised beforehand.
AcGeCircArc3d arcOf(const ModelCurve& curve) {
    return {curve.centre,     curve.normal,  curve.majorAxis, curve.majorAxis.length(),
            curve.startAngle, curve.endAngle};
}

/// Collects the snap points of one mode.
class Snapper {
public:
    /// With `flatten`, all points lie at level 0.
    Snapper(AcDb::OsnapMode mode, const AcGeLine3d& pickLine, const AcGePoint3dArray& pipePoints,
            bool flatten, AcGePoint3dArray& snapPoints)
        : mode_(mode), pickLine_(pickLine), flatten_(flatten), snapPoints_(snapPoints) {
        // Only exactly two points make an axis. The ends are flattened like the vertices, so that
        // both are compared at the same level.
        if (pipePoints.length() == 2) {
            axis_.emplace(placed(pipePoints[0]), placed(pipePoints[1]));
        }
    }

    void snapTo(const ModelElement& element) {
        if (element.isCurve()) {
            snapToArc(arcOf(element.curve()));
            return;
        }
        std::vector<AcGePoint3d> vertices = element.vertices();
        for (AcGePoint3d& vertex : vertices) {
            vertex = placed(vertex);
        }
        // Each line between successive vertices gives its own nearest point, so a polyline of four
        // vertices offers three. Hidden lines take part here, but not in the modes for ends and
        // middles.
        if (mode_ == AcDb::kOsModeNear) {
            for (std::size_t index = 1; index < vertices.size(); ++index) {
                add(nearestOn(AcGeLineSeg3d(vertices[index - 1], vertices[index])));
            }
        } else if ((mode_ == AcDb::kOsModeEnd || mode_ == AcDb::kOsModeMid) &&
                   element.lineKind() != LineKind::kHidden) {
            snapToEndsOrMiddles(vertices);
        }
    }

private:
    AcGePoint3d placed(const AcGePoint3d& point) const {
        return {point.x, point.y, flatten_ ? 0 : point.z};
    }
    // Nearest to the whole line of sight through the picked point, so the depth at which the user
    // picked does not matter.
    AcGePoint3d nearestOn(const AcGeCurve3d& curve) const {
        return curve.closestPointsTo(pickLine_).onThis;
    }
    // Vertices arrive here already flattened; points on arcs do not, and are flattened only now.
    void add(const AcGePoint3d& point) { snapPoints_.append(placed(point)); }

    void snapToArc(const AcGeCircArc3d& arc) {
        if (mode_ == AcDb::kOsModeCen) {
            add(arc.center());
        } else if (mode_ == AcDb::kOsModeNear) {
            add(nearestOn(arc));
        } else if (mode_ == AcDb::kOsModeEnd) {
            // Offers an end only if the pick line passes nearest to the arc there. Elsewhere along
            // the arc this mode gives no point.
            const AcGePoint3d nearest = nearestOn(arc);
            if (nearest.isEqualTo(arc.endPoint(), kSnapTolerance)) {
                add(arc.endPoint());
            } else if (nearest.isEqualTo(arc.startPoint(), kSnapTolerance)) {
                add(arc.startPoint());
            }
        }
    }

    // With an axis, the mode is judged in liesAbreastOfSnap, and only vertices are offered.
    // Without one, three vertices give three ends, or two midpoints, as the first vertex has none
    // before it.
    void snapToEndsOrMiddles(const std::vector<AcGePoint3d>& vertices) {
        for (std::size_t index = 0; index < vertices.size(); ++index) {
            if (axis_) {
                if (liesAbreastOfSnap(vertices[index])) {
                    add(vertices[index]);
                }
            } else if (mode_ == AcDb::kOsModeEnd) {
                add(vertices[index]);
            } else if (index > 0) {
                add(midpoint(vertices[index - 1], vertices[index]));
            }
        }
    }

    /// A run offers the vertices at its own ends or middle, not those of each line of its outline.
    bool liesAbreastOfSnap(const AcGePoint3d& vertex) const {
        // The foot is the nearest point on the bounded axis. For an axis from (0, 0) to (100, 0),
        // the vertex (100, 25) has its foot at an end and (50, 25) at the middle, while (30, 25)
        // serves neither mode.
        const AcGePoint3d foot = axis_->closestPointTo(vertex);
        if (mode_ == AcDb::kOsModeMid) {
            return foot.isEqualTo(axis_->midPoint(), kSnapTolerance);
        }
        return foot.isEqualTo(axis_->startPoint(), kSnapTolerance) ||
               foot.isEqualTo(axis_->endPoint(), kSnapTolerance);
    }

    AcDb::OsnapMode mode_;
    AcGeLine3d pickLine_;
    bool flatten_;
    std::optional<AcGeLineSeg3d> axis_;
    // Belongs to the caller and must outlive the snapper. Points are appended to what it holds.
    AcGePoint3dArray& snapPoints_;
};

// Keeps the order of the records, so that a start and the end that follows it form a pair.
// closestPointOnRun relies on this.
AcGePoint3dArray polylineEnds(const GeometryModel& model) {
    AcGePoint3dArray ends;
    for (const GeometryRecord& record : model.records()) {
        if (record.code == ElementCode::kPolylineStart ||
            record.code == ElementCode::kPolylineEnd) {
            ends.append(record.point);
        }
    }
    return ends;
}

void addThinRun(gm_model& model, const AcGePoint3d& start, const AcGePoint3d& end) {
    // Two equal points have no direction to normalise. The cylinder is placed by its middle: from
    // (0, 0, 0) to (0, 0, 200) it lies about (0, 0, 100) with length 200.
    if (start != end) {
        gm_addCylinder(model, LineKind::kOutline, midpoint(start, end), (end - start).normal(),
                       kThinDiameter, start.distanceTo(end));
    }
}

void addThinBend(gm_model& model, const AcGeCircArc3d& arc) {
    const AcGePoint3d start = arc.startPoint();
    const AcGePoint3d end = arc.endPoint();
    if (start.distanceTo(end) < kShortestCoveringBend) {
        return;
    }
    // Both vectors are tangents that point from the corner to the ends of the arc. About the
    // origin with the normal along Z, a quarter arc from (100, 0) to (0, 100) gives (0, -1) and
    // (-1, 0), the corner (100, 100) and a leg of 100.
    const AcGeVector3d toStart = (start - arc.center()).crossProduct(arc.normal()).normal();
    const AcGeVector3d toEnd = arc.normal().crossProduct(end - arc.center()).normal();
    // Asks for the nearest points rather than a crossing, so tangents that miss each other
    // slightly still give a corner.
    const AcGePoint3d corner =
        AcGeLine3d(start, toStart).closestPointsTo(AcGeLine3d(end, toEnd)).onThis;
    gm_addCorner(model, LineKind::kOutline, corner, toStart, toEnd, kThinDiameter,
                 corner.distanceTo(start));
}

}  // namespace

// Projects the stored model into the current view and lets a Snapper go over each element of the
// result. Finding no point is not an error: the array then stays as it was.
Acad::ErrorStatus ZIRNSectionPart::getOsnapPoints(AcDb::OsnapMode mode, int,
                                                  const AcGePoint3d& pickPoint, const AcGePoint3d&,
                                                  const AcGeMatrix3d& viewTransform,
                                                  AcGePoint3dArray& snapPoints,
                                                  AcDbIntArray&) const {
    assertReadEnabled();
    const ModelView view = viewOf(viewTransform);
    GeometryModel lines;  // Without surfaces, and without what is never drawn.
    gm_project(lines, model_, view);

    Snapper snapper(mode, AcGeLine3d(pickPoint, view.direction), pipePoints_, isVertical(),
                    snapPoints);
    for (const ModelElement& element : gm_elements(lines)) {
        snapper.snapTo(element);
    }
    return Acad::eOk;
}

// Only a run answers according to the given point; another part taken from a source gives its
// dimension line position. In a vertical section the result is then dropped onto the drawing
// plane, if there is one.
AcGePoint3d ZIRNSectionPart::closestPointTo(const AcGePoint3d& point) const {
    AcGePoint3d closest;
    if (fromTav()) {
        closest = isPipe_ ? closestPointOnRun(point) : dimLinePosition_;
    }
    AcGePlane plane;
    return isVertical() && getDrawingPlane(plane) ? plane.closestPointTo(closest) : closest;
}

AcGePoint3d ZIRNSectionPart::closestPointOnRun(const AcGePoint3d& point) const {
    // A run drawn as a single line is measured by the polylines of its model, as is one without
    // pipe points.
    const bool hasAxis = cutKind_ != CutKind::kSingleLine && !pipePoints_.isEmpty();
    AcGePoint3dArray ends = hasAxis ? pipePoints_ : polylineEnds(model_);
    // The loop below takes the points in pairs, so an odd number cannot be used.
    if (ends.isEmpty() || ends.length() % 2 != 0) {
        return dimLinePosition_;
    }
    // With all lines at one level, the height of the given point adds the same to each comparison
    // and cannot change which line is nearest.
    const double level = basePoint().z;
    for (AcGePoint3d& end : ends) {
        end.z = level;
    }
    AcGePoint3d closest;
    for (int index = 0; index < ends.length(); index += 2) {
        const AcGePoint3d foot = AcGeLineSeg3d(ends[index], ends[index + 1]).closestPointTo(point);
        // The first foot is taken without comparison, because `closest` holds no result yet. Of
        // equally near lines the first one wins.
        if (index == 0 || foot.distanceTo(point) < closest.distanceTo(point)) {
            closest = foot;
        }
    }
    return closest;
}

bool ZIRNSectionPart::isNearLine(const AcGePoint3d& point, double distance,
                                 const AcGeVector3d& direction) const {
    // Measures from the endless line through the point to the part's nearest point. A distance
    // equal to the limit is already too far.
    return fromTav() && isPickable(*this) &&
           AcGeLine3d(point, direction).distanceTo(closestPointTo(point)) < distance;
}

bool ZIRNSectionPart::fillConnectionInfo(const AcGePoint3d& point, ConnectionInfoEx& info) const {
    info.setPartType(PartType::kSectionPart);
    info.setPosition(closestPointTo(point));
    return true;
}

bool ZIRNSectionPart::getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d&,
                                        ConnectionInfoEx& info) const {
    return fillConnectionInfo(point, info);
}

void ZIRNSectionPart::copyModel(gm_model& model) const {
    assertReadEnabled();
    gm_assign(model, model_.records());
}

void ZIRNSectionPart::getHideModel(gm_model& model) const {
    copyModel(model);
    const int sourceClass = sourceVariables_.get(Var::kClassCode);
    const bool isFitting = sourceClass == PartClassCode::kConnector;
    // All other parts keep the plain copy of their model. The single lines of runs and connectors
    // get thin bodies in addition.
    if (cutKind_ != CutKind::kSingleLine ||
        (sourceClass != PartClassCode::kSegment && !isFitting)) {
        return;
    }
    // Goes over the part's own model and not over `model`, which grows inside the loop.
    for (const ModelElement& element : gm_elements(model_)) {
        // Two records make one straight line; longer polylines get no body. Arcs get one only if
        // the source is a connector.
        if (element.form == ElementForm::kPolyline && element.records.size() == 2) {
            addThinRun(model, element.records[0].point, element.records[1].point);
        } else if (element.form == ElementForm::kArc && isFitting) {
            addThinBend(model, arcOf(element.curve()));
        }
    }
}
