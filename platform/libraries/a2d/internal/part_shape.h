#pragma once

#include "platform/libraries/a2d/internal/sketch.h"
#include "platform/libraries/a2d/part_queries.h"

enum class SymbolKind {
    kPlain,
    kValve,
    kFlowDamper,
    kFireDamper,
    kSilencer,
    kComponent,
    kSupplyTerminal,
    kExtractTerminal,
    kGrille,
    kRadiator,
    kEquipment,
    kOutlet,
};

/// What a part is known by in a plan, and the rectangle that this fills.
struct PartSymbol {
    SymbolKind kind = SymbolKind::kPlain;
    AcGePoint3d centre;
    double length = 0;
    double width = 0;
    AcGeVector3d lengthAxis = AcGeVector3d::kXAxis;
    AcGeVector3d widthAxis = AcGeVector3d::kYAxis;
    /// It turns about its length to face the eye.
    bool isInLine = false;

    AcGeVector3d normal() const { return lengthAxis.crossProduct(widthAxis); }
};

/// A box, a component or a device, in its own axes.
struct PartShape {
    std::vector<Prism> solids;
    std::vector<PartPort> ports;
    PartSymbol symbol;
};

PartShape shapeOfComponent(const dwptype& component);
PartShape shapeOfDevice(const dwptype& device);
PartShape shapeOfBox(const dwptype& box);
/// For a record that may be of either a component or a device.
PartShape shapeOfPart(const dwptype& part);

/// The well that these shape values describe, standing on the Z axis; nothing for other shapes.
std::optional<Prism> wellOf(std::span<const int16_t> shape);

/// The symbol is in world coordinates. Single lines get its frame too; among double lines the
/// part's outline is that.
void drawSymbol(const Sketch& sketch, const PartSymbol& symbol);
/// What tells a valve or a damper from a piece of its run among solids: lines on its casing.
void drawCasingMarks(const Sketch& sketch, SymbolKind kind, const Prism& casing);
