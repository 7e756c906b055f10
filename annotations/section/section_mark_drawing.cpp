/*
 * Draws a section mark, either as the outline of a polygon section or as a broken section line
 * with an arrow, and a label if there is one, at both ends. The host tries worldDraw() first and
 * turns to viewportDraw() when that returns false; both lead to draw(), with the other context
 * null. draw() hands one GeometryDrawer to the add functions, which read the mark's stored points
 * and directions and change none of them. Arrows, labels and end pieces grow with textHeight_,
 * whereas the reference cross has a fixed size.
 */
#include "annotations/annotation_helpers.h"
#include "annotations/section/section_mark.h"
#include "drawing/styles/draw_traits_table.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "gs/output/auto_drawer.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/graphics/text_style.h"
#include "platform/records/line_kinds.h"
#include "project/project.h"

namespace {

// In text heights.
constexpr double kLegLength = 2.4;  ///< Also that of the end pieces.
// Serves both as the length of the head along the leg and as its reach to one side.
constexpr double kHeadSize = 1.2;
// Measured along the section line, from its end to the nearer end of the label.
constexpr double kLabelInset = 1.6;
constexpr double kLabelGap = 0.6;

/// In drawing units.
constexpr double kCrossArm = 50.0;

void addLine(GeometryDrawer& drawer, const AcGePoint3d& start, const AcGePoint3d& end) {
    drawer.addPolyline(LineKind::kEntity, {start, end});
}

AcGePoint3d atLevel(const AcGePoint3d& point, double level) {
    return {point.x, point.y, level};
}

}  // namespace

bool ZIRNSectionMark::worldDraw(AcGiWorldDraw& context) {
    // With false the host goes on to call viewportDraw() for the viewports, where the view is
    // known.
    if (!drawsWithoutViewport(context)) {
        return false;
    }
    // Even when the graphics are skipped the answer is true, so that no viewport pass follows.
    if (!skipsProxyGraphics(*this, context)) {
        draw(&context, nullptr);
    }
    return true;
}

void ZIRNSectionMark::viewportDraw(AcGiViewportDraw& context) {
    if (!skipsProxyGraphics(*this, context)) {
        draw(nullptr, &context);
    }
}

void ZIRNSectionMark::fillDrawTraits(DrawTraitsTable& table) {
    table.setEntry(LineKind::kEntity, {}, linetypeId(), colorIndex(), lineWeight());
}

void ZIRNSectionMark::draw(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) const {
    assertReadEnabled();
    AutoDrawer scope(worldDraw, viewportDraw, this);
    GeometryDrawer& drawer = scope.drawer();
    if (isPolygon_) {
        if (showsPolygonBoundary()) {
            addBoundary(drawer);
        }
        return;
    }
    const AcGePoint3dArray& line = sectionLinePoints_;
    // Arrows and labels need a second point to tell which way the line runs from its end.
    if (line.length() < 2) {
        return;
    }
    if (viewportShowsSectionBoundaries(viewportDraw)) {
        addBoundary(drawer);
        addReferenceCross(drawer);
    }
    addSectionLine(drawer);
    // Each end goes with its neighbour, so that the same functions serve both ends and find
    // "inwards" for themselves.
    const AcGePoint3d& lastButOne = line[line.size() - 2];
    addArrow(drawer, line.first(), line[1]);
    addArrow(drawer, line.last(), lastButOne);
    if (!label_.empty()) {
        addLabel(drawer, line.first(), line[1]);
        addLabel(drawer, line.last(), lastButOne);
    }
}

bool ZIRNSectionMark::showsPolygonBoundary() const {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    ProjectDisplaySettings settings;
    // The mark's own flag decides when no settings are found, or when the project was saved at or
    // after the stamp. Otherwise the one setting of the project holds for its polygon marks.
    if (!getAnnotationSettings(database(), settings) ||
        (project && project->savedByVersion() >= kSectionBoundariesPerViewportStamp)) {
        return isBoundaryDrawn();
    }
    return settings.drawSectionMarkBoundary != 0;
}

void ZIRNSectionMark::addBoundary(GeometryDrawer& drawer) const {
    if (boundaryPoints_.isEmpty()) {
        return;
    }
    for (const double level : {lowerLevel_, upperLevel_}) {
        AcGePoint3dArray ring;
        for (const AcGePoint3d& point : boundaryPoints_) {
            ring.append(atLevel(point, level));
        }
        // The first point is repeated to close the ring: 4 boundary points give a polyline of 5.
        ring.append(ring.first());
        drawer.addPolyline(LineKind::kEntity, std::move(ring));
    }
    for (const AcGePoint3d& point : boundaryPoints_) {
        addLine(drawer, atLevel(point, upperLevel_), atLevel(point, lowerLevel_));
    }
}

void ZIRNSectionMark::addReferenceCross(GeometryDrawer& drawer) const {
    AcGePoint3d reference;
    if (!getReferencePoint(reference)) {
        return;
    }
    // Each arm runs 50 units to both sides of the reference point, so a stroke is 100 long. The
    // two stand at right angles, 45 degrees either side of the view direction.
    for (const double degrees : {45.0, -45.0}) {
        AcGeVector3d arm = viewDirection_.normal() * kCrossArm;
        arm.rotateBy(AcGe::toRadians(degrees), AcGeVector3d::kZAxis);
        addLine(drawer, reference + arm, reference - arm);
    }
}

/// The points come in pairs. Of each pair only the ends are drawn, of the jogs between them all.
void ZIRNSectionMark::addSectionLine(GeometryDrawer& drawer) const {
    const AcGePoint3dArray& line = sectionLinePoints_;
    // With points 0 to 3, the ends of 0-1 and of 2-3 are drawn, and the jog 2-1 in full. At a text
    // height of 2.5 an end piece is 6 long, so a pair 20 apart shows 0 to 6 and 14 to 20; in a
    // pair less than 12 apart the pieces overlap.
    for (int index = 0; index + 1 < line.length(); index += 2) {
        const AcGePoint3d& start = line[index];
        const AcGePoint3d& end = line[index + 1];
        const AcGeVector3d piece = (end - start).normal() * (kLegLength * textHeight_);
        addLine(drawer, start, start + piece);
        addLine(drawer, end, end - piece);
        if (index + 2 < line.length()) {
            addLine(drawer, line[index + 2], end);
        }
    }
}

void ZIRNSectionMark::addArrow(GeometryDrawer& drawer, const AcGePoint3d& end,
                               const AcGePoint3d& next) const {
    const double headSize = kHeadSize * textHeight_;
    // The cross product gives a direction square to the view, but on an arbitrary side. The test
    // against the neighbour point turns it towards the rest of the line.
    AcGeVector3d inwards = viewDirection_.crossProduct(AcGeVector3d::kZAxis).normal() * headSize;
    if (inwards.dotProduct(next - end) < 0) {
        inwards.negate();
    }
    const AcGePoint3d tip = end + viewDirection_ * (kLegLength * textHeight_);
    const AcGePoint3d neck = tip - viewDirection_ * headSize;

    addLine(drawer, end, tip);
    // This outer barb belongs to all styles. With height 2.5, the end at (0,0), its neighbour at
    // (20,0) and the view along (0,1), the tip is (0,6), the neck (0,3), and the barb ends at
    // (-3,3).
    addLine(drawer, tip, neck - inwards);
    if (arrowStyle_ == SectionArrowStyle::kOpen || arrowStyle_ == SectionArrowStyle::kFilled) {
        addLine(drawer, tip, neck + inwards);
    }
    if (arrowStyle_ == SectionArrowStyle::kFilled) {
        addLine(drawer, neck + inwards, neck - inwards);
        // Only the outer half of the head is filled. The face list holds the number of corners,
        // then their indices.
        drawer.addShell(LineKind::kEntity, {tip, neck - inwards, neck}, {3, 0, 1, 2});
    }
}

/// The label lies beside the line, on the side to which the section looks, and reads upright.
void ZIRNSectionMark::addLabel(GeometryDrawer& drawer, const AcGePoint3d& end,
                               const AcGePoint3d& next) const {
    AcGiTextStyle style;
    AcDbObjectId styleId;
    findTextStyle(textStyleName_, database(), style, styleId);
    // Comes after the lookup, so that the mark's own height holds, and before labelWidth(), which
    // measures with this style.
    style.setTextSize(textHeight_);
    const astr text = wideToAstr(label_);

    const AcGeVector3d inwards = (next - end).normal();
    const bool looksLeft = inwards.crossProduct(viewDirection_).z >= 0;
    const double upright = inwards.crossProduct(upDirection_).z;
    // When the line runs parallel to the up direction, upright is 0 and either way of reading
    // would do. The differing comparisons then make readsInwards equal to looksLeft, so the base
    // line faces the section line.
    const bool readsInwards = looksLeft ? upright >= 0 : upright > 0;
    // Then it is the text's top, and not its base line, that faces the section line.
    const bool hangs = looksLeft != readsInwards;

    // Text that reads outwards starts at its far end and runs back, so its width is added to keep
    // the same inset.
    const double along = kLabelInset * textHeight_ + (readsInwards ? 0 : labelWidth(style, text));
    // Text is placed by its base line. At height 2.5 that lies 1.5 from the section line, or 4
    // when the top faces it, which leaves the same gap of 1.5.
    const double aside = (kLabelGap + (hangs ? 1 : 0)) * textHeight_;
    const AcGeVector3d left = AcGeVector3d::kZAxis.crossProduct(inwards);
    drawer.addText(LineKind::kEntity, end + inwards * along + left * (looksLeft ? aside : -aside),
                   AcGeVector3d::kZAxis, readsInwards ? inwards : -inwards, text, kWholeText,
                   styleId, style, /*raw=*/false);
}
