/*
 * Draws a section for display, as a drag preview and as the pieces of an explode, all through one
 * private draw method. That method hands its geometry to an AutoDrawer under three line kinds, and
 * the traits table gives each kind its layer, linetype, colour and lineweight, so moving a line to
 * another kind changes its look. The frame is built from the upper and lower outlines, and the
 * reference lines are then laid across the finished frame. The stored outlines stay as they are,
 * since the steps that trim, flatten or shift them work on copies.
 */
#include <utility>

#include "annotations/annotation_helpers.h"
#include "annotations/section/section.h"
#include "drawing/coordinates/geometry.h"
#include "drawing/styles/draw_traits_table.h"
#include "drawing/styles/symbol_tables.h"
#include "gs/explode/explode.h"
#include "gs/output/auto_drawer.h"
#include "platform/host/graphics/text_style.h"
#include "platform/records/line_kinds.h"
#include "project/project.h"

namespace {

constexpr std::u16string_view kReferenceLinetypeName = u"UnderCeiling";
constexpr double kNarrowestFrame = 0.1;
/// Forgives the rounding of a section that has been turned far from the origin.
constexpr AcGeTol kCrossingTolerance(1e-6, AcGeTol::kDefault);

/// The first of the pairs that lie farthest apart. There are at least two points.
std::pair<int, int> farthestPair(const AcGePoint3dArray& points) {
    std::pair farthest(0, 1);
    double greatest = 0;
    for (int first = 0; first < points.length(); ++first) {
        for (int second = first + 1; second < points.length(); ++second) {
            // The strict comparison keeps the first of several equal pairs. When all points
            // coincide nothing is greater than 0, and the pair stays (0, 1).
            if (const double distance = points[first].distanceTo(points[second]);
                distance > greatest) {
                greatest = distance;
                farthest = {first, second};
            }
        }
    }
    return farthest;
}

// Only the stretch from start to end is bounded, while the line runs on both ways. The result is
// empty when the line misses that stretch.
std::optional<AcGePoint3d> crossing(const AcGeLine3d& line, const AcGePoint3d& start,
                                    const AcGePoint3d& end) {
    return AcGeLineSeg3d(start, end).intersectWith(line, kCrossingTolerance);
}

}  // namespace

// Returning false makes the host call viewportDraw for each viewport instead. True means the
// drawing is done, also when the proxy graphics were skipped and nothing was added.
bool ZIRNSection::worldDraw(AcGiWorldDraw& context) {
    if (!drawsWithoutViewport(context)) {
        return false;
    }
    if (!skipsProxyGraphics(*this, context)) {
        draw(&context, nullptr, dragPreview_);
    }
    return true;
}

void ZIRNSection::viewportDraw(AcGiViewportDraw& context) {
    if (!skipsProxyGraphics(*this, context)) {
        draw(nullptr, &context, dragPreview_);
    }
}

// The preview is turned off here, so the pieces are those of the full section even while it is
// being dragged.
Acad::ErrorStatus ZIRNSection::explode(AcDbEntitySet& pieces) const {
    return explodeOwnEntity(*this, pieces, [this](AcGiWorldDraw& context) {
        draw(&context, nullptr, /*asPreview=*/false);
    });
}

void ZIRNSection::draw(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                       bool asPreview) const {
    assertReadEnabled();
    AutoDrawer scope(worldDraw, viewportDraw, this);
    // A preview is just the two outlines, shifted by the drag offset. The loop variable is a copy,
    // so the shift does not add up from one redraw to the next.
    if (asPreview) {
        for (AcGePoint3dArray outline : {upperOutline_, lowerOutline_}) {
            transformPoints(outline, AcGeMatrix3d::translation(dragOffset_));
            scope.drawer().addPolyline(LineKind::kEntity, std::move(outline));
        }
        return;
    }
    if (cornerCount() > 0 && showsFrame(viewportDraw)) {
        addFrame(scope.drawer());
    }
    if (!label_.empty()) {
        addLabel(scope.drawer());
    }
}

// A project saved by a version later than the stamp leaves the choice to the viewport. Without a
// project, or with one saved by the stamp's version or earlier, the annotation settings decide for
// all viewports alike. The viewport is null when the call comes from worldDraw or explode.
bool ZIRNSection::showsFrame(AcGiViewportDraw* viewportDraw) const {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    if (project && project->savedByVersion() > kSectionBoundariesPerViewportStamp) {
        return viewportShowsSectionBoundaries(viewportDraw);
    }
    ProjectDisplaySettings settings;
    getAnnotationSettings(database(), settings);
    return settings.drawSectionMarkBoundary != 0;
}

void ZIRNSection::addFrame(GeometryDrawer& drawer) const {
    AcGePoint3dArray upper = upperOutline_;
    AcGePoint3dArray lower = lowerOutline_;
    upper.setLogicalLength(cornerCount());
    lower.setLogicalLength(cornerCount());
    // Outside plan sections both outlines are brought to the height of the first upper corner. The
    // crossings looked for later need the frame to lie in one plane.
    if (!planSection_) {
        for (int corner = 0; corner < cornerCount(); ++corner) {
            upper[corner].z = lower[corner].z = upperOutline_[0].z;
        }
    }
    if (cornerCount() >= 2) {
        drawer.addPolyline(LineKind::kEntity, upper);
        drawer.addPolyline(LineKind::kEntity, lower);
        // A polyline leaves its ends unjoined, so a plan section gets one more line from first to
        // last corner to close each outline.
        if (planSection_) {
            drawer.addPolyline(LineKind::kEntity, {upper.first(), upper.last()});
            drawer.addPolyline(LineKind::kEntity, {lower.first(), lower.last()});
        }
    }
    for (int corner = 0; corner < cornerCount(); ++corner) {
        drawer.addPolyline(LineKind::kEntity, {upper[corner], lower[corner]});
    }
    if (!planSection_ && cornerCount() >= 2 && upperOutline_.length() == lowerOutline_.length()) {
        addReferenceLines(drawer, upper, lower);
    }
}

// Lays a level and a plumb line through the reference point. Take upper corners at x = 0, 4 and 10
// with y = 5, lower ones at y = 0, the direction along x, the normal along z and the reference at
// (3, 2). The level line meets the edges at (0, 2), (4, 2) and (10, 2) and is drawn from x = 0 to
// x = 10; the plumb line is drawn from (3, 5) to (3, 0).
void ZIRNSection::addReferenceLines(GeometryDrawer& drawer, const AcGePoint3dArray& upper,
                                    const AcGePoint3dArray& lower) const {
    AcGePoint3d reference;
    const auto [left, right] = farthestPair(upper);
    if (!getReferencePoint(reference) || upper[left].distanceTo(upper[right]) < kNarrowestFrame) {
        return;
    }
    const AcGeLine3d level(reference, direction_);
    AcGePoint3dArray onEdges;
    for (int corner = 0; corner < upper.length(); ++corner) {
        if (const auto point = crossing(level, upper[corner], lower[corner])) {
            onEdges.append(*point);
        }
    }
    // left and right are corner numbers. They fit onEdges only when no edge was missed, since a
    // miss would move the later points up.
    if (onEdges.length() == upper.length()) {
        drawer.addPolyline(LineKind::kDetail, {onEdges[left], onEdges[right]});
    }

    const AcGeLine3d plumb(reference, normal_.crossProduct(direction_));
    // The plumb line is cut off at the straight lines between the outermost corners, not at the
    // outline's own segments.
    const auto top = crossing(plumb, upper[left], upper[right]);
    const auto bottom = crossing(plumb, lower[left], lower[right]);
    if (top && bottom) {
        drawer.addPolyline(LineKind::kDetail, {*top, *bottom});
    }
}

void ZIRNSection::addLabel(GeometryDrawer& drawer) const {
    AcGiTextStyle style;
    AcDbObjectId styleId;
    findTextStyle(textStyleName_, database(), style, styleId);
    // Set after the lookup, so that the section's own text height holds whatever the style brings.
    style.setTextSize(textHeight_);
    drawer.addText(LineKind::kOutline, labelPosition_, AcGeVector3d::kZAxis, direction_,
                   labelText(), kWholeText, styleId, style, /*raw=*/false);
}

void ZIRNSection::fillDrawTraits(DrawTraitsTable& table) {
    AcDbObjectId referenceLinetype;
    // A drawing without the reference linetype falls back to the section's own, so the reference
    // lines are still drawn.
    if (getLinetypeId(kReferenceLinetypeName, referenceLinetype) != Acad::eOk) {
        referenceLinetype = linetypeId();
    }
    table.setEntry(LineKind::kEntity, frameLayer_, linetypeId(), colorIndex(), lineWeight());
    table.setEntry(LineKind::kOutline, {}, linetypeId(), labelColour_, labelLineWeight_);
    table.setEntry(LineKind::kDetail, referenceLineLayer_, referenceLinetype, colorIndex(),
                   referenceLineLineWeight_);
}
