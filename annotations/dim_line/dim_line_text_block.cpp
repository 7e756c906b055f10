// The block of text at the end of a dimension line's leader: its size and place, its frame, its
// rules and the texts themselves.

#include <algorithm>
#include <cmath>

#include "annotations/dim_line/dim_line.h"
#include "annotations/dim_line/dim_line_draw.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/graphics/text_style.h"
#include "platform/records/line_kinds.h"

namespace {

/// Fonts may lack these two signs, so texts have control characters for them, which are drawn.
constexpr char16_t kPerMille = 0x89;
constexpr char16_t kDiameter = 0x98;

constexpr double kUnitAxisTolerance = 0.1;

/// Draws in a box that is as wide as a space and as high as a capital.
class SymbolPen {
public:
    // The origin is the lower left corner of the box, and x_ and y_ are one drawing unit each. The
    // corner (66, 104) thus lies 66/130 of the width to the right and 104/175 of the height up.
    SymbolPen(GeometryDrawer& drawer, const AcGePoint3d& origin, const AcGeVector3d& width,
              const AcGeVector3d& height)
        : drawer_(drawer), origin_(origin), x_(width / kUnitsWide), y_(height / kUnitsHigh) {}

    void drawPerMille() {
        stroke({{11, 0}, {66, 104}});
        rectangle({0, 55}, {32, 102});
        rectangle({45, 2}, {77, 49});
        rectangle({86, 2}, {118, 49});
    }

    // The outline has eight corners and repeats the first to close itself; the second stroke
    // crosses it.
    void drawDiameter() {
        stroke({{0, 39},
                {0, 97},
                {21, 127},
                {66, 127},
                {87, 97},
                {87, 39},
                {66, 10},
                {21, 10},
                {0, 39}});
        stroke({{0, 10}, {87, 126}});
    }

private:
    static constexpr double kUnitsWide = 130;
    static constexpr double kUnitsHigh = 175;

    void stroke(std::initializer_list<AcGePoint2d> corners) {
        AcGePoint3dArray points;
        for (const AcGePoint2d& corner : corners) {
            points.append(origin_ + x_ * corner.x + y_ * corner.y);
        }
        drawer_.addPolyline(LineKind::kEntity, std::move(points));
    }

    void rectangle(const AcGePoint2d& low, const AcGePoint2d& high) {
        stroke({low, {low.x, high.y}, high, {high.x, low.y}, low});
    }

    GeometryDrawer& drawer_;
    AcGePoint3d origin_;
    AcGeVector3d x_;
    AcGeVector3d y_;
};

// Draws each special sign as lines and puts a space in its place, then draws the remaining text in
// one piece. The item keeps its own text, as only a copy is changed.
void drawTextLine(ZIRNDimLineDraw& draw, const DimTextItem& item, const AcGiTextStyle& style) {
    const AcGeVector3d up = draw.textNormal.crossProduct(draw.lineX);
    ustr text = item.text;
    for (std::size_t index = 0; index < text.size(); ++index) {
        if (text[index] != kPerMille && text[index] != kDiameter) {
            continue;
        }
        // Signs further left have become spaces by now, so the measured width is that of the text
        // as it will be drawn.
        const double indent = style.extents(wideToAstr(text.slice(0, index))).x;
        SymbolPen pen(draw.geometry(), item.anchor + draw.lineX * indent,
                      draw.lineX * style.extents(" ").x, up * style.extents("M").y);
        // Reads the sign and blanks it in one step. The pen's box is as wide as the space that is
        // left, so the text behind it does not shift.
        if (std::exchange(text[index], u' ') == kPerMille) {
            pen.drawPerMille();
        } else {
            pen.drawDiameter();
        }
    }
    draw.geometry().addText(LineKind::kEntity, item.anchor, draw.textNormal, draw.lineX,
                            wideToAstr(text), kWholeText, draw.textStyle, style, false);
}

// The tolerance is for the squared length, so lengths from about 0.95 to 1.05 pass.
bool isAboutUnitLength(const AcGeVector3d& axis) {
    return std::abs(axis.lengthSqrd() - 1) <= kUnitAxisTolerance;
}

void drawTextRule(ZIRNDimLineDraw& draw, const DimTextItem& item, bool over) {
    if (!isAboutUnitLength(draw.lineX) || !isAboutUnitLength(draw.lineY)) {
        return;
    }
    // With a spacing of 1 and a line height of 2.5, the rule over a text lies 2.75 above its base
    // line, and the one under it 0.25 below. The anchor and the width must have been set by
    // placeTexts and measureTexts.
    const double gap = draw.lineSpacing() / 4;
    const AcGePoint3d start = item.anchor + draw.lineY * (over ? draw.lineHeight + gap : -gap);
    draw.geometry().addPolyline(LineKind::kDetail, {start, start + draw.lineX * item.width});
}

/// How much of a column's spare width lies to the left of a line.
double indentShare(std::uint32_t flags) {
    // Right alignment wins when both flags are set.
    if (flags & DimLineFlag::kRightAligned) {
        return 1;
    }
    return flags & DimLineFlag::kCentred ? 0.5 : 0;
}

}  // namespace

// Must run before placeTexts and drawTextFrame, which use the sizes found here. Widths are
// appended and totals added up, so it may run only once for a draw object.
void ZIRNDimLine::measureTexts(ZIRNDimLineDraw& draw) const {
    const double height = textHeight();
    for (DimTextTable::Row& column : draw.table) {
        double width = 0;
        for (DimTextItem& item : column) {
            textExtents(item.text, item.height, item.width, height, draw.textStyle);
            // The tallest line of all columns sets the height, which keeps the lines of
            // neighbouring columns level.
            draw.lineHeight = std::max(draw.lineHeight, item.height);
            width = std::max(width, item.width);
        }
        draw.columnWidths.push_back(width);
        draw.totalWidth += width;
    }
    // Gaps lie only between columns, so three columns have two. In the same way the height leaves
    // out the spacing after the last line.
    draw.totalWidth += (draw.table.rowCount() - 1) * draw.columnGap();
    draw.totalHeight = draw.table.columnCount() * draw.linePitch() - draw.lineSpacing();
}

// With a spacing of 1, a line height of 2 and a pitch of 3, two lines are 5 high. Above the
// leader's end their base lines are at 3.5 and 0.5; below it, without a stem, at -2.5 and -5.5.
void ZIRNDimLine::placeTexts(ZIRNDimLineDraw& draw) const {
    // An underline always carries the top line; so does a stem that grows downwards.
    double topBaseLine = draw.lineSpacing() / 2;
    if (!hasFlag(DimLineFlag::kUnderline)) {
        if (!draw.blockLiesBelow) {
            topBaseLine += draw.totalHeight - draw.lineHeight;
        } else if (!hasFlag(DimLineFlag::kStem)) {
            topBaseLine -= draw.linePitch();
        }
    }
    const double margin = draw.columnGap() / 2;
    // Also on the left side the columns run from left to right, so the start is moved back by the
    // full width.
    double left = draw.blockLiesLeft ? -margin - draw.totalWidth : margin;

    for (int column = 0; column < draw.table.rowCount(); ++column) {
        const double width = draw.columnWidths[column];
        double baseLine = topBaseLine;
        for (DimTextItem& item : draw.table[column]) {
            // In a column 10 wide, a line of 6 is moved by 2 when centred and by 4 when
            // right-aligned.
            const double indent = (width - item.width) * indentShare(flags_);
            item.anchor = position_ + draw.lineX * (left + indent) + draw.lineY * baseLine;
            baseLine -= draw.linePitch();
        }
        left += width + draw.columnGap();
    }
}

// The first flag found decides, in the order underline, stem, rectangle, circle; without any of
// them nothing is drawn.
void ZIRNDimLine::drawTextFrame(ZIRNDimLineDraw& draw) const {
    if (draw.lineHeight == 0) {
        return;
    }
    // Leaves half a column gap at either side and half a line spacing above and below, the same
    // margins that placeTexts uses.
    const double width = draw.totalWidth + draw.columnGap();
    const double height = draw.totalHeight + draw.lineSpacing();
    const auto at = [&](double across, double up) {
        return position_ + draw.textX() * across + draw.textY() * up;
    };
    GeometryDrawer& drawer = draw.geometry();

    if (hasFlag(DimLineFlag::kUnderline)) {
        drawer.addPolyline(LineKind::kOutline, {position_, at(width, 0)});
    } else if (hasFlag(DimLineFlag::kStem)) {
        const int lines = draw.table.columnCount();
        for (int line = 0; line < lines; ++line) {
            const double level = line * draw.linePitch();
            drawer.addPolyline(LineKind::kOutline, {at(0, level), at(width, level)});
        }
        // The upright ends at the level of the last line, as the height less one pitch is (lines -
        // 1) pitches. A single line needs no upright.
        if (lines > 1) {
            drawer.addPolyline(LineKind::kOutline, {position_, at(0, height - draw.linePitch())});
        }
    } else if (hasFlag(DimLineFlag::kRectangle)) {
        drawer.addPolyline(LineKind::kOutline,
                           {position_, at(0, height), at(width, height), at(width, 0), position_});
    } else if (hasFlag(DimLineFlag::kCircle)) {
        // The leader ends on the circle, and the texts move into it.
        const double radius = std::hypot(width, height) / 2;
        AcGeVector3d away =
            attachPoints_.empty() ? AcGeVector3d() : position_ - attachPoints_.back();
        const AcGeVector3d normal = draw.textNormal.normal();
        // Takes out the part along the normal, so that the centre stays in the plane of the text.
        away -= normal * away.dotProduct(normal);
        const AcGePoint3d centre = position_ + away.normal() * radius;
        // Moves the middle of the block to the centre of the circle. This changes the anchors, so
        // the texts must be drawn afterwards.
        draw.table.translate(centre - at(width / 2, height / 2));
        drawer.addCircle(LineKind::kOutline, centre, radius, normal);
    }
}

void ZIRNDimLine::drawTexts(ZIRNDimLineDraw& draw) const {
    AcGiTextStyle style;
    fromAcDbTextStyle(style, draw.textStyle);
    style.setTextSize(textHeight());
    for (const DimTextTable::Row& column : draw.table) {
        for (const DimTextItem& item : column) {
            drawTextLine(draw, item, style);
            if (item.ruleUnder) {
                drawTextRule(draw, item, false);
            }
            if (item.ruleOver) {
                drawTextRule(draw, item, true);
            }
        }
    }
}
