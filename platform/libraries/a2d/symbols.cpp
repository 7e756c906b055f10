/*
 * Draws the flat symbols that stand for parts and the marks on the casings of valves and dampers.
 * For a symbol, drawSymbol sets up a pen that maps a square from -1 to 1 onto the part's
 * rectangle, adds a frame in single-line pictures, and then draws the marks of its kind. Casing
 * marks are instead loops taken from the casing's real cross section, so they have depth. Both end
 * in the Sketch's polyline or circle, so a cover sketch shows none of them.
 */
#include "platform/libraries/a2d/internal/part_shape.h"

namespace {

/// Draws on a symbol's rectangle, whose corners are (-1, -1) and (1, 1).
class SymbolPen {
public:
    // Keeps references, so the pen must not outlive the sketch or the symbol.
    SymbolPen(const Sketch& sketch, const PartSymbol& symbol) : sketch_(sketch), symbol_(symbol) {}

    void stroke(int16_t kind, std::initializer_list<AcGePoint2d> places) const {
        std::vector<AcGePoint3d> points;
        for (const AcGePoint2d& place : places) {
            // Half the length and half the width are the units. On a symbol of 400 by 200 the
            // place (0.5, -1) lies 100 along the length and 100 against the width axis.
            points.push_back(symbol_.centre + symbol_.lengthAxis * (place.x * symbol_.length / 2) +
                             symbol_.widthAxis * (place.y * symbol_.width / 2));
        }
        sketch_.polyline(kind, points);
    }

    void mark(std::initializer_list<AcGePoint2d> places) const {
        stroke(LineKind::kDetail, places);
    }

    void cross(double reach) const {
        mark({{-reach, -reach}, {reach, reach}});
        mark({{-reach, reach}, {reach, -reach}});
    }

    /// `share` of the largest circle that fits.
    void ring(int16_t kind, double share) const {
        // The shorter side sets the size, so the ring stays round and inside. A share of 0.6 on
        // 400 by 200 gives a radius of 60.
        sketch_.circle(kind, symbol_.centre, symbol_.normal(),
                       share * std::min(symbol_.length, symbol_.width) / 2);
    }

private:
    const Sketch& sketch_;
    const PartSymbol& symbol_;
};

// A valve gets no frame because its mark is an outline in itself.
void drawFrame(const SymbolPen& pen, SymbolKind kind) {
    if (kind == SymbolKind::kOutlet) {
        pen.ring(LineKind::kOutline, 1);
    } else if (kind != SymbolKind::kValve) {
        pen.stroke(LineKind::kOutline, {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}});
    }
}

void drawMarks(const SymbolPen& pen, SymbolKind kind) {
    switch (kind) {
        case SymbolKind::kPlain:
            break;
        case SymbolKind::kValve:
            // One closed stroke: the two diagonals cross in the middle and the ends join them,
            // which gives two triangles tip to tip.
            pen.stroke(LineKind::kOutline, {{-1, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}});
            break;
        case SymbolKind::kFlowDamper:
            pen.mark({{-0.6, -0.8}, {0.6, 0.8}});
            pen.ring(LineKind::kDetail, 0.15);
            break;
        case SymbolKind::kFireDamper:
            pen.mark({{-1, -1}, {1, 1}});
            // A notch in one long edge tells this damper from the flow damper, which also has a
            // slanting blade and a small ring.
            pen.mark({{-0.3, 1}, {0, 0.6}, {0.3, 1}});
            pen.ring(LineKind::kDetail, 0.15);
            break;
        case SymbolKind::kSilencer:
            for (const double y : {-0.5, 0.5}) {
                // A flat hexagon around y. With y at 0.5 it reaches from 0.3 to 0.7, so the two
                // bodies leave a gap between them.
                pen.mark({{-0.8, y},
                          {-0.6, y + 0.2},
                          {0.6, y + 0.2},
                          {0.8, y},
                          {0.6, y - 0.2},
                          {-0.6, y - 0.2},
                          {-0.8, y}});
            }
            break;
        case SymbolKind::kComponent:
            pen.ring(LineKind::kDetail, 0.6);
            break;
        case SymbolKind::kSupplyTerminal:
            pen.cross(1);
            break;
        case SymbolKind::kExtractTerminal:
        case SymbolKind::kEquipment:
            pen.mark({{-1, -1}, {1, 1}});
            break;
        case SymbolKind::kGrille:
            for (const double y : {-0.5, 0.0, 0.5}) {
                pen.mark({{-1, y}, {1, y}});
            }
            break;
        case SymbolKind::kRadiator:
            pen.mark({{-1, 0}, {1, 0}});
            break;
        case SymbolKind::kOutlet:
            // On a square symbol the arms end at 0.99 of the ring's radius, just inside the circle
            // that drawFrame draws.
            pen.cross(0.7);
            break;
    }
}

// Needs at least one point, which it repeats at the end to close the loop.
void drawLoop(const Sketch& sketch, std::vector<AcGePoint3d> points) {
    points.push_back(points.front());
    sketch.polyline(LineKind::kDetail, points);
}

/// The line in which an upright plane cuts the casing: from above it is a slanting stroke. At the
/// casing's sides it lies `slant` of the way from the middle to the ends.
void drawSlantingLoop(const Sketch& sketch, const Prism& casing, double slant) {
    const CrossSection middle = casing.start.advanced(casing.length / 2);
    // The width is a divisor below, so a casing without one gets no loop.
    if (!(middle.width > kNoLength)) {
        return;
    }
    std::vector<AcGePoint3d> loop = middle.rim();
    for (AcGePoint3d& point : loop) {
        // Runs from -0.5 on one side to 0.5 on the other. With a casing of 400 and a slant of 0.75
        // the outermost points move by 150 of the 200 that lie between the middle and an end.
        const double aside = (point - middle.centre).dotProduct(middle.side()) / middle.width;
        point += middle.axis * (aside * slant * casing.length);
    }
    drawLoop(sketch, std::move(loop));
}

}  // namespace

void drawCasingMarks(const Sketch& sketch, SymbolKind kind, const Prism& casing) {
    constexpr double kSlantOfBlade = 0.75;
    if (kind == SymbolKind::kValve) {
        // Opposite slants give two loops that cross in the middle, like the diagonals of the
        // valve's symbol.
        drawSlantingLoop(sketch, casing, 1);
        drawSlantingLoop(sketch, casing, -1);
    } else if (kind == SymbolKind::kFlowDamper || kind == SymbolKind::kFireDamper) {
        drawSlantingLoop(sketch, casing, kSlantOfBlade);
    } else {
        return;
    }
    // Where faces are filled, the runs cover the edges of the casing's own ends.
    for (const double distance : {0.0, casing.length}) {
        drawLoop(sketch, casing.start.advanced(distance).rim());
    }
}

void drawSymbol(const Sketch& sketch, const PartSymbol& symbol) {
    const SymbolPen pen(sketch, symbol);
    // The frame belongs to single lines alone; the marks are drawn in other presentations too.
    if (sketch.isSingleLine()) {
        drawFrame(pen, symbol.kind);
    }
    drawMarks(pen, symbol.kind);
}
