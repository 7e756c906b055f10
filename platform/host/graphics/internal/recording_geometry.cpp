/*
 * Turns the geometry calls that an entity makes while it draws itself into `DrawnPrimitive`
 * records and hands each to the shared `DrawState`. Points are recorded as the caller gave them,
 * while pushed transforms go to the state. Shorter forms of a call first work out the missing
 * values and then go through the fuller form, so its checks hold for both. Polylines draw their
 * segments back through this same object, and nested entities get a state of their own on top of
 * the current one.
 */
#include "platform/host/graphics/internal/recording_geometry.h"

#include <cmath>

#include "platform/host/database/entities/polyline.h"
#include "platform/host/geometry/arc.h"
#include "platform/host/graphics/text_style.h"

namespace {

// The points are copied, so the record does not depend on the caller's buffer after the call.
DrawnPrimitive primitiveOf(PrimitiveKind kind, AcGiGeometry::Points points) {
    return {.kind = kind, .modelPoints = {points.begin(), points.end()}};
}

// The centre is the only point kept; `direction` is the reference vector from which `sweep` is
// counted.
DrawnPrimitive primitiveOf(PrimitiveKind kind, const AcGeCircArc3d& arc) {
    return {.kind = kind,
            .modelPoints = {arc.center()},
            .normal = arc.normal(),
            .direction = arc.refVec(),
            .radius = arc.radius(),
            .sweep = arc.sweep()};
}

std::vector<std::uint8_t> visibilityOf(const AcGiEdgeData* edges) {
    // Without edge data the list stays empty, which keeps "nothing stated" apart from edges that
    // are stated as hidden.
    if (!edges) {
        return {};
    }
    return {edges->visibility.begin(), edges->visibility.end()};
}

}  // namespace

template <class Interface>
void RecordingGeometry<Interface>::getModelToWorldTransform(AcGeMatrix3d& matrix) const {
    matrix = state_.modelToWorld();
}

template <class Interface>
void RecordingGeometry<Interface>::getWorldToModelTransform(AcGeMatrix3d& matrix) const {
    matrix = state_.modelToWorld().inverse();
}

template <class Interface>
bool RecordingGeometry<Interface>::pushModelTransform(const AcGeMatrix3d& matrix) {
    state_.pushTransform(matrix);
    return true;
}

template <class Interface>
bool RecordingGeometry<Interface>::pushModelTransform(const AcGeVector3d& normal) {
    // Goes through the matrix form, so one `popModelTransform` undoes either kind of push.
    return pushModelTransform(AcGeMatrix3d::planeToWorld(normal));
}

template <class Interface>
bool RecordingGeometry<Interface>::popModelTransform() {
    return state_.popTransform();
}

template <class Interface>
bool RecordingGeometry<Interface>::circle(const AcGePoint3d& center, double radius,
                                          const AcGeVector3d& normal) {
    // The normal is tested first, so with a zero one no arc is built and nothing is recorded. A
    // negative radius counts by its size.
    return normal.length() > 0 &&
           state_.record(primitiveOf(PrimitiveKind::kCircle, {center, normal, std::abs(radius)}));
}

template <class Interface>
bool RecordingGeometry<Interface>::circle(const AcGePoint3d& first, const AcGePoint3d& second,
                                          const AcGePoint3d& third) {
    const auto arc = AcGeCircArc3d::through(first, second, third);
    // When no arc comes back for the three points, the answer is false and nothing is recorded.
    return arc && circle(arc->center(), arc->radius(), arc->normal());
}

template <class Interface>
bool RecordingGeometry<Interface>::circularArc(const AcGePoint3d& center, double radius,
                                               const AcGeVector3d& normal,
                                               const AcGeVector3d& startVector, double sweep,
                                               ArcType type) {
    AcGeCircArc3d arc(center, normal, startVector, std::abs(radius), 0, std::abs(sweep));
    // A recorded sweep is never negative. A clockwise arc is stored from its other end: with
    // normal Z, start vector X and a sweep of -90 degrees, it begins at -Y and runs +90 degrees to
    // X. The same curve is covered, but its start and end change places.
    if (sweep < 0) {
        arc = {center, normal, arc.evalPoint(sweep) - center, arc.radius(), 0, -sweep};
    }
    DrawnPrimitive primitive = primitiveOf(PrimitiveKind::kArc, arc);
    primitive.arcType = type;
    return normal.length() > 0 && state_.record(std::move(primitive));
}

template <class Interface>
bool RecordingGeometry<Interface>::circularArc(const AcGePoint3d& start, const AcGePoint3d& via,
                                               const AcGePoint3d& end, ArcType type) {
    const auto arc = AcGeCircArc3d::through(start, via, end);
    return arc && circularArc(arc->center(), arc->radius(), arc->normal(), arc->refVec(),
                              arc->sweep(), type);
}

template <class Interface>
bool RecordingGeometry<Interface>::polyline(Points points, const AcGeVector3d* normal, int marker) {
    // A marker that is given goes into the traits before the record is made, and nothing here puts
    // the former one back afterwards. `kNoSelectionMarker` leaves the traits as they are.
    if (marker != kNoSelectionMarker) {
        state_.traits().setSelectionMarker(marker);
    }
    DrawnPrimitive primitive = primitiveOf(PrimitiveKind::kPolyline, points);
    // A missing normal is no error: a default vector is recorded in its place.
    primitive.normal = normal ? normal->normal() : AcGeVector3d();
    return state_.record(std::move(primitive));
}

template <class Interface>
bool RecordingGeometry<Interface>::polygon(Points points) {
    return state_.record(primitiveOf(PrimitiveKind::kPolygon, points));
}

template <class Interface>
bool RecordingGeometry<Interface>::mesh(int rows, int columns, Points vertices,
                                        const AcGiEdgeData* edges, const AcGiFaceData*,
                                        const AcGiVertexData*) {
    DrawnPrimitive primitive = primitiveOf(PrimitiveKind::kMesh, vertices);
    primitive.rows = rows;
    primitive.columns = columns;
    // Only the visibility of edges is kept; face and vertex data are ignored, here and in `shell`.
    primitive.edgeVisibility = visibilityOf(edges);
    return state_.record(std::move(primitive));
}

template <class Interface>
bool RecordingGeometry<Interface>::shell(Points vertices, std::span<const std::int32_t> faceList,
                                         const AcGiEdgeData* edges, const AcGiFaceData*,
                                         const AcGiVertexData*) {
    DrawnPrimitive primitive = primitiveOf(PrimitiveKind::kShell, vertices);
    // The face list is stored as it comes, without being split into faces, so whoever uses the
    // record has to decode it.
    primitive.faceList.assign(faceList.begin(), faceList.end());
    primitive.edgeVisibility = visibilityOf(edges);
    return state_.record(std::move(primitive));
}

template <class Interface>
bool RecordingGeometry<Interface>::text(const AcGePoint3d& position, const AcGeVector3d& normal,
                                        const AcGeVector3d& direction, std::string_view message,
                                        int length, bool raw, const AcGiTextStyle& style) {
    // The product is zero when either vector is zero or both are parallel; the text would then
    // have no direction within its plane.
    if (normal.crossProduct(direction).length() == 0) {
        return false;
    }
    // The direction is laid into the text's plane before it is brought to unit length: with normal
    // (0,0,1), a direction of (1,0,1) becomes (1,0,0). In the other order its length would fall
    // short of 1.
    return state_.record({.kind = PrimitiveKind::kText,
                          .modelPoints = {position},
                          .normal = normal.normal(),
                          .direction = direction.orthoProject(normal).normal(),
                          .text = shownText(message, length, raw),
                          .styleName = style.styleName(),
                          .textHeight = style.textSize(),
                          .widthFactor = style.xScale(),
                          .oblique = style.obliquingAngle()});
}

template <class Interface>
bool RecordingGeometry<Interface>::text(const AcGePoint3d& position, const AcGeVector3d& normal,
                                        const AcGeVector3d& direction, double height,
                                        double widthFactor, double oblique,
                                        std::string_view message) {
    // Only size, width and slant are set, so the style name is that of a default style.
    AcGiTextStyle style;
    style.setTextSize(height);
    style.setXScale(widthFactor);
    style.setObliquingAngle(oblique);
    return text(position, normal, direction, message, kWholeText, false, style);
}

template <class Interface>
bool RecordingGeometry<Interface>::xline(const AcGePoint3d& first, const AcGePoint3d& second) {
    return state_.record({.kind = PrimitiveKind::kXline, .modelPoints = {first, second}});
}

template <class Interface>
bool RecordingGeometry<Interface>::ray(const AcGePoint3d& start, const AcGePoint3d& through) {
    return state_.record({.kind = PrimitiveKind::kRay, .modelPoints = {start, through}});
}

template <class Interface>
bool RecordingGeometry<Interface>::pline(const AcDbPolyline& polyline, unsigned fromIndex,
                                         unsigned segments) {
    // With `segments` at zero, `fromIndex` is dropped and both go in as zero. The polyline calls
    // back into this object, and the answer is true whatever those calls return.
    polyline.drawSegments(*this, segments == 0 ? 0 : fromIndex, segments);
    return true;
}

template <class Interface>
bool RecordingGeometry<Interface>::draw(AcDbEntity& nested) {
    // The nested state refers to the current one and lives only for this call.
    DrawState state(nested, state_);
    return drawEntity(state);
}

// The bodies are in this file, so both interfaces must be instantiated here. Another interface
// needs a line here and its `extern` partner in the header, or it will not link.
template class RecordingGeometry<AcGiWorldGeometry>;
template class RecordingGeometry<AcGiViewportGeometry>;
