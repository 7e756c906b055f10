/*
 * Builds part records and display options from a few values and turns a drawn model into plain
 * lines that a test can measure. The path from a model runs through linesOf, which projects,
 * tessellates and filters by line kind, and both extentsOf and hasOutlineThrough rest on it.
 * Points are compared in all three coordinates, since edges keep their height even in the plan
 * view.
 */
#pragma once

// Records filled by hand, and ways to look at what is drawn of them.

#include "platform/libraries/a2d/zirn_a2d.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "platform/records/part_types.h"
#include "tests/support/geometry_matchers.h"

inline constexpr AcGeVector3d kX = AcGeVector3d::kXAxis;
inline constexpr AcGeVector3d kY = AcGeVector3d::kYAxis;
inline constexpr AcGeVector3d kZ = AcGeVector3d::kZAxis;
inline constexpr ModelView kPlan;

inline SizeTriple roundSize(uint16_t diameter) {
    return {SizeShape::kRound, diameter, diameter};
}

inline SizeTriple rectangularSize(uint16_t width, uint16_t height) {
    return {SizeShape::kRectangular, width, height};
}

inline dwptype partAt(const AcGePoint3d& position, char type, SizeTriple size,
                      const std::vector<int16_t>& shape = {}) {
    dwptype part;
    part.typeCode = type;
    part.position = position;
    part.xDirection = kX;
    part.direction = kZ;
    part.size = size;
    // The count comes from what assign() returns, which keeps it in step with the stored codes.
    part.shapeCount = static_cast<int16_t>(part.shape.assign(shape));
    return part;
}

// With the default axes its port lies at x = -400 from the position, 150 of which is collar. Many
// expected values depend on this.
inline dwptype airTerminalAt(const AcGePoint3d& position) {
    return partAt(position, PartType::kSupplyAirDevice, roundSize(125),
                  {102, 300, 100, 500, 400, 200, 125, 150});
}

inline za2optionstype shownAs(int16_t presentation,
                              int16_t insulation = InsulationMode::kWithPart) {
    za2optionstype options;
    options.presentation = presentation;
    options.insulationMode = insulation;
    return options;
}

/// The lines of one kind that the eye sees, curves as fine chords.
inline std::vector<ModelEdge> linesOf(const gm_model& model, int16_t kind,
                                      const ModelView& view = kPlan) {
    GeometryModel seen;
    gm_project(seen, model, view);
    // From here on curves consist of straight edges, so a start and an end describe each line
    // fully.
    gm_tessellate(seen, 2);
    std::vector<ModelEdge> lines;
    for (const ModelElement& element : gm_elements(seen)) {
        for (const ModelEdge& edge : element.edges()) {
            if (edge.lineKind == kind) {
                lines.push_back(edge);
            }
        }
    }
    return lines;
}

inline AcDbExtents extentsOf(const gm_model& model, int16_t kind) {
    AcDbExtents extents;
    for (const ModelEdge& line : linesOf(model, kind)) {
        extents.addPoint(line.start);
        extents.addPoint(line.end);
    }
    return extents;
}

/// Within a tenth of a millimetre.
inline bool touches(const ModelEdge& line, const AcGePoint3d& point) {
    const AcGeVector3d along = (line.end - line.start).normal();
    // The foot is clamped to the segment. For a line from x = 0 to 10, a point at x = 12 gets the
    // foot 10 and a distance of 2, so a mere extension of the line does not count.
    const double foot =
        std::clamp((point - line.start).dotProduct(along), 0.0, line.start.distanceTo(line.end));
    return point.distanceTo(line.start + along * foot) < 0.1;
}

inline bool hasOutlineThrough(const gm_model& model, const AcGePoint3d& point) {
    return std::ranges::any_of(linesOf(model, LineKind::kOutline),
                               [&](const ModelEdge& line) { return touches(line, point); });
}
