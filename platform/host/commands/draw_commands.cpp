/*
 * Asks for points and sizes, builds one entity from them and hands it to `addToCurrentSpace`,
 * which gives it the drawing's current properties. Points arrive in world coordinates, and the
 * user plane supplies the normal. Where an entity keeps its data relative to its own plane, as
 * polylines and texts do, points or angles are converted first. Arcs and the curved parts of
 * polylines share `arcThrough`, which ends the command when three points give no arc.
 */
#include <cmath>

#include "platform/host/commands/entity_edits.h"
#include "platform/host/commands/user_plane.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/polyline.h"
#include "platform/host/database/entities/solid.h"
#include "platform/host/database/entities/text.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/internal/built_in_command.h"

// The commands that draw plain entities, parallel to the XY plane of the user coordinates.

namespace {

constexpr double kUsualTextHeight = 2.5;

void addLine(const AcGePoint3d& start, const AcGePoint3d& end) {
    auto line = std::make_unique<AcDbLine>(start, end);
    // Two points do not fix a normal, so the line takes the Z axis of the user plane.
    line->setNormal(userPlane().zAxis());
    addToCurrentSpace(std::move(line));
}

void drawLines() {
    const AcGePoint3d first = askPoint("First point: ");
    AcGePoint3d last = first;
    while (true) {
        const auto answer = askPointOrKeyword("Next point or [Close]: ", "Close", &last);
        const auto* next = std::get_if<AcGePoint3d>(&answer);
        if (!next) {
            // Enter just stops, while Close draws back to the first point. After (0, 0), (4, 0)
            // and (4, 3) it adds the line from (4, 3) to (0, 0). When the last point is the first
            // one, that line would have no length and is left out.
            if (!std::holds_alternative<Enter>(answer) && last != first) {
                addLine(last, first);
            }
            return;
        }
        // Each line is added as soon as its end is known, not gathered until the end of the
        // command.
        addLine(last, *next);
        last = *next;
    }
}

void drawCircle() {
    const AcGePoint3d centre = askPoint("Centre point: ");
    const double radius = askPositiveReal("Radius: ");
    addToCurrentSpace(std::make_unique<AcDbCircle>(centre, userPlane().zAxis(), radius));
}

AcGeCircArc3d arcThrough(const AcGePoint3d& start, const AcGePoint3d& via, const AcGePoint3d& end) {
    const auto arc = AcGeCircArc3d::through(start, via, end);
    if (!arc) {
        failCommand("The three points of the arc lie on one line.");
    }
    return *arc;
}

void drawArc() {
    const AcGePoint3d start = askPoint("Start point: ");
    const AcGePoint3d via = askPoint("Point on the arc: ", &start);
    const AcGePoint3d end = askPoint("End point: ", &via);
    const AcGeCircArc3d arc = arcThrough(start, via, end);
    // An arc runs counterclockwise about its normal, so points given clockwise yield a normal
    // against the user's Z. Swapping the ends gives the same curve with the normal turned over:
    // (1, 0), (0, -1), (-1, 0) run clockwise, and read backwards they run counterclockwise.
    const bool isClockwise = arc.normal().dotProduct(userPlane().zAxis()) < 0;
    addToCurrentSpace(std::make_unique<AcDbArc>(isClockwise ? arcThrough(end, via, start) : arc));
}

/// Of the arc through three points, as seen along Z.
double bulgeThrough(const AcGePoint2d& start, const AcGePoint2d& via, const AcGePoint2d& end) {
    // The points are laid at height 0, so the normal is Z or its opposite, and its sign tells the
    // direction. The bulge is the tangent of a quarter of the sweep: a half circle gives tan(45°)
    // = 1, or -1 when it runs clockwise.
    const AcGeCircArc3d arc =
        arcThrough({start.x, start.y, 0}, {via.x, via.y, 0}, {end.x, end.y, 0});
    return std::copysign(std::tan(arc.sweep() / 4), arc.normal().z);
}

void drawPolyline() {
    const AcGeVector3d normal = userPlane().zAxis();
    // A polyline keeps flat vertices in the plane coordinates that follow from its normal alone.
    // These are not the user coordinates, whose origin and X axis may differ.
    const AcGeMatrix3d toPlane = AcGeMatrix3d::worldToPlane(normal);
    const auto flat = [&](const AcGePoint3d& point) { return (toPlane * point).convert2d(); };

    AcGePoint3d last = askPoint("Start point: ");
    // The first point sets the height for the whole polyline; `flat` drops that of the others.
    // After a start at height 3, a point at height 5 ends up at 3.
    const double elevation = (toPlane * last).z;
    std::vector<PolylineVertex> vertices{{flat(last)}};
    bool closed = false;
    while (!closed) {
        const auto answer = askPointOrKeyword("Next point or [Arc/Close]: ", "Arc Close", &last);
        if (std::holds_alternative<Enter>(answer)) {
            break;
        }
        if (const auto* point = std::get_if<AcGePoint3d>(&answer)) {
            last = *point;
            vertices.push_back({flat(last)});
        } else if (std::get<std::string>(answer) == "Arc") {
            const AcGePoint3d via = askPoint("Point on the arc: ", &last);
            last = askPoint("End point: ", &via);
            // A bulge belongs to the vertex where its segment starts, so it is set on the last
            // vertex before the end point is added.
            vertices.back().bulge = bulgeThrough(vertices.back().point, flat(via), flat(last));
            vertices.push_back({flat(last)});
        } else {
            // Closing is a flag of the polyline; the first vertex is not added a second time.
            closed = true;
        }
    }
    // Enter or Close straight after the start point leaves a single vertex.
    if (vertices.size() < 2) {
        failCommand("A polyline needs two points.");
    }

    auto polyline = std::make_unique<AcDbPolyline>(std::move(vertices), closed);
    polyline->setNormal(normal);
    polyline->setElevation(elevation);
    addToCurrentSpace(std::move(polyline));
}

void drawBox() {
    const AcGePoint3d corner = askPoint("First corner: ");
    const AcGePoint3d opposite = askPoint("Opposite corner: ", &corner);
    const AcGeMatrix3d plane = userPlane();
    auto solid = std::make_unique<AcDb3dSolid>();
    // The box is built along the axes of the user coordinates and then carried into the world by
    // `transformBy`. Corners at (1, 1, 0) and (4, 3, 2) there make it 3 by 2 by 2. Two corners at
    // the same height leave it without one, and the command fails.
    if (solid->createBox(plane.inverse() * corner, plane.inverse() * opposite) != Acad::eOk) {
        failCommand("A box needs a length, a width and a height.");
    }
    solid->transformBy(plane);
    addToCurrentSpace(std::move(solid));
}

void askTextPlace(AcDbText& text) {
    const auto answer =
        askPointOrKeyword("Start point or [Centre/Middle/Right]: ", "Centre Middle Right");
    if (const auto* keyword = std::get_if<std::string>(&answer)) {
        text.setHorizontalMode(*keyword == "Centre"   ? AcDb::kTextCenter
                               : *keyword == "Middle" ? AcDb::kTextMid
                                                      : AcDb::kTextRight);
    }
    // Null after a keyword, and after Enter too, which leaves the alignment as it was; the point
    // is then asked for separately.
    const auto* point = std::get_if<AcGePoint3d>(&answer);
    text.setPosition(point ? *point : askPoint("Point: "));
    // Both points are set alike, so the place is right whichever of them the alignment goes by.
    text.setAlignmentPoint(text.position());
}

void drawText() {
    auto text = std::make_unique<AcDbText>();
    text->setHeight(kUsualTextHeight);
    // If the style cannot be opened, the usual height set above stands. The style is open only
    // within this block, so it is closed again before the questions start.
    if (const AcDbObjectPointer<AcDbTextStyleTableRecord> style{currentDrawing().textstyle()}) {
        text->setTextStyle(style->objectId());
        // A size of 0 means that the style fixes no height, and the usual one is offered.
        text->setHeight(style->textSize() > 0 ? style->textSize() : kUsualTextHeight);
        text->setWidthFactor(style->xScale());
        text->setOblique(style->obliquingAngle());
    }

    askTextPlace(*text);
    text->setHeight(askPositiveReal("Height or <the style's>: ", text->height()));
    const AcGeMatrix3d plane = userPlane();
    // A text's rotation counts from the X axis that follows from its normal, but a person types it
    // from the user's X axis. This is the angle between the two: with user coordinates turned by
    // 30° about the world's Z, a typed 15° is stored as 45°.
    const double planeTurn = plane.zAxis().perpVector().angleTo(plane.xAxis(), plane.zAxis());
    text->setNormal(plane.zAxis());
    text->setRotation(AcGe::normalizedAngle(planeTurn + askAngle("Rotation angle <0>: ", 0.0)));
    text->setTextString(askText("Text: "));
    // An empty text would be an entity that nobody can see, so none is added.
    if (!text->textString().empty()) {
        addToCurrentSpace(std::move(text));
    }
}

const BuiltInCommands kCommands{
    {"LINE", drawLines},     {"CIRCLE", drawCircle}, {"ARC", drawArc},
    {"PLINE", drawPolyline}, {"TEXT", drawText},     {"BOX", drawBox},
};

}  // namespace
