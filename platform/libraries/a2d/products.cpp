// Boxes, components and devices: the parts whose form is that of a product.

#include <cmath>

#include "platform/libraries/a2d/internal/part_shape.h"
#include "platform/libraries/a2d/part_drawing.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/external_function.h"

namespace {

/// A symbol that shows the eye less than this share of itself cannot be read.
constexpr double kLeastFacing = 0.1;
/// How far behind its ports the lines of a stub meet.
constexpr double kStubDepth = 100;
// Stands for infinity along the symbol's normal: a lead that passes in front of the symbol or
// behind it counts as being in its room.
constexpr double kEndless = 1e7;

/// The space in which a symbol takes the place of the lines that lead to it.
Prism roomOf(const PartSymbol& symbol) {
    // The section lies across the length axis and is moved back by half the length, so that the
    // room is centred on the symbol.
    return {CrossSection::rectangular(symbol.centre, symbol.lengthAxis, symbol.normal(),
                                      symbol.width, kEndless)
                .advanced(-symbol.length / 2),
            symbol.length};
}

/// Where the way from `from` to `to` first lies in the room; `to` when it never does.
AcGePoint3d entryInto(const Prism& room, const AcGePoint3d& from, const AcGePoint3d& to) {
    // The direction is not made a unit vector, so the stretch counts in shares of the way: 0 is
    // `from` and 1 is `to`. For a way from 150 to 0 and a room from -100 to 100, it begins at 1/3,
    // which gives 100. A start inside the room gives `from` itself.
    const std::optional<Stretch> inside = room.start.pierce(from, to - from, room.length);
    return inside && inside->to >= 0 ? from + (to - from) * std::clamp(inside->from, 0.0, 1.0) : to;
}

// Leaves out the part of the distance along the normal, so the result lies in the symbol's plane.
// With a length of 200, a point 150 along from the centre is brought back to 100; one within the
// outline is merely projected.
AcGePoint3d nearestPointOf(const PartSymbol& symbol, const AcGePoint3d& point) {
    const auto along = [&](const AcGeVector3d& axis, double size) {
        // The absolute value keeps the lower bound of the clamp below the upper one, which
        // std::clamp requires.
        const double reach = std::abs(size) / 2;
        return axis * std::clamp((point - symbol.centre).dotProduct(axis), -reach, reach);
    };
    return symbol.centre + along(symbol.lengthAxis, symbol.length) +
           along(symbol.widthAxis, symbol.width);
}

/// Where a part grows with its insulation and its clearance. At a port of a component, both go on
/// with the run.
enum class Growth { kAwayFromPorts, kOnAllSides };

/// The factors along X, Y and Z that fit a product's symbol, of this size, to the part's.
AcGeScale3d scaleOf(const ProductSymbol& own, const AcGeVector3d& size, const PartSymbol& part) {
    // Without a usable size on either side the factor is 1, which also avoids a division by zero.
    // A part of 300 and a symbol of 150 give 2.
    const auto fit = [](double wanted, double actual) {
        return wanted > kNoLength && actual > kNoLength ? wanted / actual : 1.0;
    };
    switch (own.scaling) {
        case SymbolScaling::kNone:
            return AcGeScale3d(1);
        case SymbolScaling::kPerAxis:
            return {fit(part.length, size.x), fit(part.width, size.y), 1};
        case SymbolScaling::kByLength:
            // Here the part's own length plays no role: a symbol 70 long with the default length
            // is doubled.
            return AcGeScale3d(
                fit(own.length > 0 ? own.length : ProductSymbol::kDefaultLength, size.x));
        // Also catches values outside the enumeration, which then scale like kUniform.
        default:
            return AcGeScale3d(fit(part.length, size.x));
    }
}

// Draws one part in one sketch. The shape is kept in the part's axes and placed as it is drawn,
// because growth is decided by comparing directions in those axes. The drawer refers to the record
// without copying it, so the record must outlive the drawer.
class ProductDrawer {
public:
    ProductDrawer(const Sketch& sketch, const dwptype& part, PartShape shape, double insulation,
                  Growth growth = Growth::kOnAllSides)
        : sketch_(sketch),
          part_(part),
          shape_(std::move(shape)),
          placement_(za2_placement(part)),
          insulation_(insulation),
          clearance_(sketch.options().bodyEnlargement),
          growth_(growth) {}

    /// Runs end on a box's very walls, so it keeps its true outline among single lines too.
    void drawBox() const {
        // A stored model replaces both the solids and the symbol.
        if (!drawModel()) {
            drawSolids();
            if (const auto symbol = placedSymbol(); symbol && sketch_.hasSymbols()) {
                drawSymbol(sketch_.outlined(), *symbol);
            }
        }
    }

    void drawWithPorts(const ProductSymbol& ownSymbol) const {
        // The mouths keep the order of za2_ports, since the reductions below find theirs by index.
        std::vector<Mouth> mouths;
        for (const PartPort& port : za2_ports(part_, PartSpace::kWorld)) {
            mouths.push_back({sectionOfSize(part_.size, port.point, port.direction, port.normal)
                                  .grown(clearance_),
                              insulation_});
        }
        // The order is one of precedence: the product's symbol, the stored model, then the shape.
        // Each of the first two reports false when it has drawn nothing.
        if (!drawOwnSymbol(ownSymbol, mouths) && !drawModel()) {
            drawShape(mouths);
        }
        // Both the count and the port index come from the record, so each is held within bounds
        // before it is used.
        const int count = std::clamp<int>(part_.reductionCount, 0, kMaxRecordPorts);
        for (const PortReduction& reduction : std::span(part_.reductions).first(count)) {
            if (reduction.portIndex >= 0 && reduction.portIndex < std::ssize(mouths)) {
                drawReduction(sketch_, mouths[reduction.portIndex], reduction, part_.systemType,
                              clearance_);
            }
        }
    }

private:
    /// In world coordinates and at its true size; nothing when the eye sees only its edge.
    std::optional<PartSymbol> placedSymbol() const {
        PartSymbol symbol = shape_.symbol;
        symbol.centre = placement_ * symbol.centre;
        symbol.lengthAxis = placement_ * symbol.lengthAxis;
        symbol.widthAxis = placement_ * symbol.widthAxis;
        if (symbol.isInLine) {
            // An in-line symbol may turn about its run, so its width axis is laid across the view.
            // The width must then be measured anew for a rectangular casing, which is not equally
            // wide in every direction; a round one keeps its width.
            symbol.widthAxis = sketch_.across(symbol.lengthAxis);
            if (const CrossSection casing = shape_.solids[0].start.transformed(placement_);
                !casing.isRound) {
                // Measures from the centre to the outermost point and doubles it: a casing of 200
                // by 100 whose 100 side lies across the view gets 100.
                symbol.width = 2 * (casing.outermost(symbol.widthAxis) - casing.centre)
                                       .dotProduct(symbol.widthAxis);
            }
        }
        // Both vectors are taken as unit length, so this is a cosine; 0.1 rules out planes within
        // about 6 degrees of the line of sight.
        const double facing = std::abs(symbol.normal().dotProduct(sketch_.view().direction));
        return facing >= kLeastFacing ? std::optional(symbol) : std::nullopt;
    }

    /// From each port to the edge of a symbol, which is seldom as large as the part.
    void drawLeads(const std::vector<Mouth>& mouths, const PartSymbol& symbol) const {
        // The room hides the inner end of each lead, so the leads can be drawn up to the centre
        // and still stop at the symbol's edge.
        const Sketch visible = sketch_.outside({roomOf(symbol)});
        for (const Mouth& mouth : mouths) {
            const CrossSection& port = mouth.section;
            // The point on the port's own axis that is closest to the symbol's centre. The lead
            // therefore stays straight even when the port lies to one side of the symbol.
            const AcGePoint3d foot = gm_projectOntoLine(symbol.centre, port.centre, port.axis);
            visible.tube(LineKind::kOutline, port, port.movedTo(foot));
            sketch_.rim(LineKind::kOutline, port);
            if (sketch_.isSingleLine()) {
                // A port seldom lies in the symbol's plane.
                const AcGePoint3d end = entryInto(roomOf(symbol), port.centre, foot);
                const AcGePoint3d goal = nearestPointOf(symbol, end);
                const CrossSection link = CrossSection::round(end, goal - end, port.width);
                sketch_.tube(LineKind::kOutline, link, link.movedTo(goal));
            }
        }
    }

    bool drawOwnSymbol(const ProductSymbol& own, const std::vector<Mouth>& mouths) const {
        const std::optional<AcDbExtents> extents = gm_extents(own.model);
        // The symbol lies in the part's XY plane, so its Z axis tells how far the symbol faces the
        // eye.
        const double facing = std::abs(placement_.zAxis().dotProduct(sketch_.view().direction));
        if (!extents || !sketch_.hasSymbols() || facing < kLeastFacing) {
            return false;
        }
        const AcGeVector3d size = extents->maxPoint() - extents->minPoint();
        // The product is applied from the right: first the fit to the part, then the sketch's
        // scale. Both work about the part's origin, so the symbol's insertion point stays where it
        // is.
        const AcGeMatrix3d scaling = AcGeMatrix3d::scaling(sketch_.symbolScale()) *
                                     AcGeMatrix3d::scaling(scaleOf(own, size, shape_.symbol));
        GeometryModel placed = own.model;
        gm_transform(placed, placement_ * scaling);
        sketch_.body(placed);
        // The leads need the symbol's outline as it was really drawn, so the centre and the size
        // go through the same scaling.
        drawLeads(mouths,
                  {SymbolKind::kPlain, placement_ * (scaling * extents->center()),
                   (scaling * size).x, (scaling * size).y, placement_.xAxis(), placement_.yAxis()});
        return true;
    }

    /// How far a surface moves out that faces this way, in the part's axes.
    double growthTowards(const AcGeVector3d& outwards, double margin) const {
        // Compares in the part's axes, so `outwards` must not have been placed yet.
        const auto isHere = [&](const PartPort& port) {
            return port.direction.isCodirectionalTo(outwards);
        };
        // One port that faces this way is enough to hold every surface with that direction,
        // whichever solid the port belongs to.
        const bool staysAtPort = growth_ == Growth::kAwayFromPorts &&
                                 std::ranges::any_of(za2_ports(part_, PartSpace::kPart), isHere);
        return staysAtPort ? 0 : margin;
    }

    /// A clearance may be negative, but takes away no more than there is.
    AcDbExtents grown(const AcDbExtents& box, double margin) const {
        AcGePoint3d low = box.minPoint();
        AcGePoint3d high = box.maxPoint();
        for (const AcGeVector3d& axis :
             {AcGeVector3d::kXAxis, AcGeVector3d::kYAxis, AcGeVector3d::kZAxis}) {
            const double half = (box.maxPoint() - box.minPoint()).dotProduct(axis) / 2;
            // A side of 40 with a margin of -30 moves in by 20 on either side and ends as a plane
            // in its middle, rather than inside out.
            const double growth = std::max(margin, -half);
            high += axis * growthTowards(axis, growth);
            low -= axis * growthTowards(-axis, growth);
        }
        return {low, high};
    }

    /// A model cannot be drawn larger, so the box round it takes insulation and clearance.
    bool drawModel() const {
        const std::optional<AcDbExtents> extents = gm_extents(part_.model);
        if (!extents) {
            return false;
        }
        for (const Skin& skin : sketch_.skins(insulation_)) {
            // Without clearance the model itself can serve as the outline. The insulation around
            // it is still drawn as a box.
            if (skin.kind == LineKind::kOutline && clearance_ == 0) {
                GeometryModel placed(part_.model);
                gm_transform(placed, placement_);
                sketch_.body(placed);
                continue;
            }
            const AcDbExtents box = grown(*extents, skin.margin(insulation_) + clearance_);
            const AcGeVector3d size = box.maxPoint() - box.minPoint();
            // X is the tube's direction, so Y gives the section's width and Z its height. The tube
            // is laid from the middle, half the X size each way.
            const CrossSection middle = CrossSection::rectangular(
                placement_ * box.center(), placement_.xAxis(), placement_.zAxis(), size.y, size.z);
            sketch_.outlined().closedTube(skin.kind, middle.advanced(-size.x / 2),
                                          middle.advanced(size.x / 2));
        }
        return true;
    }

    void drawShape(const std::vector<Mouth>& mouths) const {
        // The symbol replaces the solids only in a single-line sketch and when it can be seen.
        // Otherwise the solids are drawn, with the symbol on them or, in a solid sketch without a
        // symbol, with casing marks.
        std::optional<PartSymbol> symbol = placedSymbol();
        if (!symbol || !sketch_.isSingleLine()) {
            drawSolids();
            if (symbol && sketch_.hasSymbols()) {
                drawSymbol(sketch_, *symbol);
            } else if (sketch_.isSolid()) {
                markCasing();
            }
            return;
        }
        // Must come before the leads, which end at the symbol's edge. A length of 100 at scale 2
        // makes them stop 100 from the centre instead of 50.
        symbol->length *= sketch_.symbolScale();
        symbol->width *= sketch_.symbolScale();
        drawLeads(mouths, *symbol);
        drawSymbol(sketch_, *symbol);
        // A cover must hide the whole area of the symbol, so its bounding rectangle is added to
        // the lines.
        if (sketch_.isCover()) {
            sketch_.outlined().rim(
                LineKind::kOutline,
                CrossSection::rectangular(symbol->centre, symbol->normal(), symbol->widthAxis,
                                          symbol->length, symbol->width));
        }
    }

    /// On the outermost skin, since that hides the others.
    void markCasing() const {
        // Needs at least one solid, and marks the first when there are more.
        const auto& [start, length] = shape_.solids.front();
        const double margin = sketch_.skins(insulation_).back().margin(insulation_) + clearance_;
        drawCasingMarks(sketch_, shape_.symbol.kind,
                        {start.transformed(placement_).grown(margin), length});
    }

    void drawSolids() const {
        for (const Skin& skin : sketch_.skins(insulation_)) {
            const double margin = skin.margin(insulation_) + clearance_;
            for (const auto& [start, length] : shape_.solids) {
                const CrossSection section = start.transformed(placement_).grown(margin);
                // In line, the ends are those of the runs, and the insulation goes on with these.
                const bool endsStay = shape_.symbol.isInLine;
                // Takes the axis before placement, as growthTowards expects. With a margin of 20
                // and no ports at its ends, a solid of 300 runs from -20 to 320.
                const double before = endsStay ? 0 : growthTowards(-start.axis, margin);
                const double behind = endsStay ? 0 : growthTowards(start.axis, margin);
                sketch_.outlined().closedTube(skin.kind, section.advanced(-before),
                                              section.advanced(length + behind));
            }
        }
    }

    Sketch sketch_;
    const dwptype& part_;
    PartShape shape_;
    AcGeMatrix3d placement_;
    double insulation_;
    double clearance_;
    Growth growth_;
};

// The picture and the cover share this path; the kind of sketch makes the difference.
void drawBox(const Sketch& sketch, const dwptype& box) {
    ProductDrawer(sketch, box, shapeOfBox(box), box.serieKey.thickness).drawBox();
}

// All three must hold: a double-line sketch, a pipe system and the display option.
bool showsValvesAsBodies(const Sketch& sketch, int systemType) {
    return sketch.isDoubleLine() && Classify::systypeIsPipe(systemType) &&
           (sketch.options().options & DisplayOption::kValvesAsBodies) != 0;
}

/// The insulation of its runs passes over a component that has none of its own.
void drawComponent(const Sketch& sketch, const dwptype& component, const ProductSymbol& symbol) {
    // The thicker of the first two ports counts: 30 and 50 give 50. It is used only when the
    // component's own series is not insulated.
    const int ofRuns = std::max<int>(component.ports[0].insulation, component.ports[1].insulation);
    const int insulation = component.serieKey.isInsulated() ? component.serieKey.thickness : ofRuns;
    // A component shown as a body loses both of its symbols: the kind from its shape becomes
    // kPlain, and the product's own is replaced by an empty one.
    const bool isBodyAlone = showsValvesAsBodies(sketch, component.systemType);
    PartShape shape = shapeOfComponent(component);
    if (isBodyAlone) {
        shape.symbol.kind = SymbolKind::kPlain;
    }
    const ProductSymbol none;
    // Runs join a component at its ports, so its surfaces there must stay in place while the
    // others grow.
    ProductDrawer(sketch, component, std::move(shape), insulation, Growth::kAwayFromPorts)
        .drawWithPorts(isBodyAlone ? none : symbol);
}

/// The body is another application's to draw. All that shows is where runs may join it.
void drawStub(const Sketch& sketch, const dwptype& stub) {
    const std::vector<PartPort> ports = za2_ports(stub, PartSpace::kWorld);
    AcGePoint3d hub;
    for (const PartPort& port : ports) {
        // Each term is already divided by the number of ports, so the sum is their mean. Ports at
        // (200, 0) and (0, 200) that face away along X and Y give (100, 0) and (0, 100), hence a
        // hub at (50, 50). Without ports nothing is divided or drawn.
        hub += (port.point - port.direction * kStubDepth).asVector() / ports.size();
    }
    for (std::size_t index = 0; index < ports.size(); ++index) {
        const PartPort& port = ports[index];
        sketch.lines(LineKind::kOutline, {hub, port.point});
        // Each rim has the size of its own port entry, so ports of different sizes show as such.
        sketch.outlined().rim(LineKind::kOutline, sectionOfSize(stub.ports[index].size, port.point,
                                                                port.direction, port.normal)
                                                      .grown(sketch.options().bodyEnlargement));
    }
}

void drawDevice(const Sketch& sketch, const dwptype& device, const ProductSymbol& symbol) {
    // Decided before the shape is looked at, so neither the shape nor the product's symbol has any
    // influence on a stub.
    if (ExternalFunction::hasPredefinedPorts(device.externalFunction)) {
        return drawStub(sketch, device);
    }
    // Unlike a component, a device grows on all sides, also where its ports are.
    ProductDrawer(sketch, device, shapeOfDevice(device), device.serieKey.thickness)
        .drawWithPorts(symbol);
}

}  // namespace

void za2_drawBox(gm_model& model, const ModelView& view, const dwptype& box,
                 const za2optionstype& options) {
    drawBox(Sketch::picture(model, view, options), box);
}

void za2_coverBox(gm_model& model, const ModelView& view, const dwptype& box,
                  const za2optionstype& options) {
    drawBox(Sketch::cover(model, view, options), box);
}

void za2_drawComponent(gm_model& model, const ModelView& view, const dwptype& component,
                       const za2optionstype& options, const ProductSymbol& symbol) {
    drawComponent(Sketch::picture(model, view, options), component, symbol);
}

void za2_coverComponent(gm_model& model, const ModelView& view, const dwptype& component,
                        const za2optionstype& options) {
    // The empty symbol makes drawOwnSymbol give way, so a cover follows the stored model or the
    // shape and not the product's symbol.
    drawComponent(Sketch::cover(model, view, options), component, {});
}

void za2_drawDevice(gm_model& model, const ModelView& view, const dwptype& device,
                    const za2optionstype& options, const ProductSymbol& symbol) {
    drawDevice(Sketch::picture(model, view, options), device, symbol);
}

void za2_coverDevice(gm_model& model, const ModelView& view, const dwptype& device,
                     const za2optionstype& options) {
    drawDevice(Sketch::cover(model, view, options), device, {});
}
