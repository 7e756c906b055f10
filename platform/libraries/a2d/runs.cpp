// Straight runs, the flow nodes at their ends and the labels on them.

#include <cmath>

#include "platform/libraries/a2d/internal/sketch.h"
#include "platform/libraries/a2d/zirn_a2d.h"
#include "platform/libraries/frame/version_protocol.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/part_types.h"
#include "platform/records/system_types.h"

// Draws runs, flow nodes and accessories into a model and answers two questions about how they
// look. Each public draw function makes a picture Sketch and each cover function a cover Sketch,
// and both hand it to the same private function, so a part and its cover share one geometry. That
// function takes a CrossSection from the part's record, moves it along its axis and passes the
// ends to the sketch, which tells whether symbols, centre lines or single lines apply. Nothing is
// kept between calls.
LIBRARY_VERSION(zirna2d, kLibraryRelease)

namespace {

// A shorter or zero length in the record is drawn as 1, so that the two ends of a run never
// coincide.
constexpr double kShortestRun = 1;
constexpr double kUprightTolerance = 1e-6;

// The rings of a flexible duct.
constexpr double kRingDistance = 60;
constexpr double kRingHeight = 5;
// Reached at a length of about 60000; a longer duct keeps this count and its rings move further
// apart.
constexpr double kMaxRings = 1000;

/// What a connector's record may have added to the subtype of a collar.
constexpr int kRaisedSubtype = 10;

/// Of the circle that stands for a thin pipe among single lines.
constexpr double kPipeSymbolDiameter = 50;

constexpr double kLeastNodeSize = 100;
constexpr double kDefaultAccessorySize = 70;
constexpr double kLabelThickness = 2;

CrossSection sectionOf(const dwptype& part) {
    CrossSection section = sectionOfSize(part.size, part.position, part.xDirection, part.direction);
    // A round riser has no top, and its cross would lie along the world's axes on a turned floor.
    if (section.isRound &&
        section.axis.isParallelTo(AcGeVector3d::kZAxis, AcGeTol(kUprightTolerance))) {
        // The parallel test also holds for an axis that points down, so risers of both directions
        // take their top from the part's own direction.
        section.up = gm_perpendicular(section.axis, part.direction);
    }
    return section;
}

/// The diameter that a thin pipe has among single lines; nothing for a run that has its own.
std::optional<double> symbolicDiameter(const dwptype& run, const za2optionstype& options) {
    // A pipe exactly as high as the limit still counts as thin. With a symbol size of 2 it gets
    // 100; a size of 0 or less counts as 1 and gives 50.
    if (!Classify::systypeIsPipe(run.systemType) ||
        sectionOf(run).height > options.realDiameterAbove) {
        return std::nullopt;
    }
    return kPipeSymbolDiameter * (options.symbolSize > 0 ? options.symbolSize : 1);
}

bool isCollarSubtype(int subtype) {
    return Classify::fittingIsCollar(subtype) || Classify::fittingIsOldStyleCollar(subtype);
}

/// A run that a collar sits on is one piece to the eye, though it is two in the network.
bool hidesSeam(const dwptype& neighbour) {
    // The subtype is tried as it stands and again with 10 taken off, so a collar is found whether
    // or not its number was raised.
    const char type = neighbour.typeCode;
    return (type == PartType::kTee || type == PartType::kCross || type == PartType::kMultiBranch) &&
           (isCollarSubtype(neighbour.subtype) ||
            isCollarSubtype(neighbour.subtype - kRaisedSubtype));
}

void drawCross(const Sketch& sketch, const CrossSection& section) {
    const std::vector<AcGePoint3d> rim = section.rim(8);
    sketch.lines(LineKind::kDetail, {rim[1], rim[5]});
    sketch.lines(LineKind::kDetail, {rim[3], rim[7]});
}

void drawRings(const Sketch& sketch, const CrossSection& start, double length) {
    // Rounding fits whole gaps into the run: a length of 200 gives a count of 3 and rings at about
    // 67 and 133. The loop leaves out both ends, so a duct shorter than 90 gets no ring.
    const double count = std::min(kMaxRings, std::round(length / kRingDistance));
    for (int ring = 1; ring < count; ++ring) {
        sketch.rim(LineKind::kDetail, start.grown(kRingHeight).advanced(length * ring / count));
    }
}

void drawRun(const Sketch& sketch, const dwptype& run, bool hasStartSeam, bool hasEndSeam) {
    const double length = std::max<double>(kShortestRun, run.dimensions[0]);
    const CrossSection start = sectionOf(run).advanced(-length / 2);
    const CrossSection end = start.advanced(length);

    for (const Skin& skin : sketch.skins(run.serieKey.thickness)) {
        const double margin = skin.margin(run.serieKey.thickness);
        sketch.tube(skin.kind, start.grown(margin), end.grown(margin));
        // The rim of a hidden seam is still passed on, but as an invisible line.
        sketch.rim(hasStartSeam ? skin.kind : LineKind::kInvisible, start.grown(margin));
        sketch.rim(hasEndSeam ? skin.kind : LineKind::kInvisible, end.grown(margin));
    }
    if (!sketch.hasSymbols()) {
        return;
    }
    if (sketch.isSeenEndOn(start.axis)) {
        // The view direction leads away from the viewer, so the start is the nearer end when the
        // axis runs along it.
        const CrossSection& nearer =
            start.axis.dotProduct(sketch.view().direction) > 0 ? start : end;
        if (sketch.isSingleLine()) {
            const std::optional<double> diameter = symbolicDiameter(run, sketch.options());
            sketch.outlined().rim(
                LineKind::kOutline,
                diameter ? CrossSection::round(nearer.centre, nearer.axis, *diameter) : nearer);
        } else {
            drawCross(sketch, nearer);
        }
        // Seen end on, a centre line would shrink to a point and the rings would fall on one
        // another.
        return;
    }
    if (sketch.hasCentreLine(start, run.systemType)) {
        sketch.centreLine(start.centre, end.centre);
    }
    if (run.continuous != 0 && Classify::systypeIsDuctwork(run.systemType)) {
        drawRings(sketch, start, length);
    }
}

/// The run's end with a ring and an arrow beyond it; among solids, a cone.
void drawFlowNode(const Sketch& sketch, const dwptype& node) {
    const CrossSection end = sectionOf(node);
    const double size = std::max(kLeastNodeSize, end.width) * sketch.symbolScale();
    if (!sketch.hasSymbols()) {
        // A round section of diameter 0 serves as the tip, so the tube narrows to a cone and only
        // its base gets a rim.
        const CrossSection tip = CrossSection::round(end.centre + end.axis * size, end.axis, 0);
        sketch.tube(LineKind::kOutline, end, tip);
        sketch.rim(LineKind::kOutline, end);
        return;
    }
    const AcGePoint3d centre = end.centre + end.axis * (size / 2);
    const bool isEndOn = sketch.isSeenEndOn(end.axis);
    // Seen end on, an arrow along the axis would be a point, so it follows the view's up instead.
    // The sign turns it round for a system that does not flow outwards. With a size of 250 it
    // reaches 100 to either side of the centre.
    const AcGeVector3d flow = (isEndOn ? sketch.view().up : end.axis) *
                              (flowsOutwards(node.systemType) ? 0.4 * size : -0.4 * size);
    sketch.rim(LineKind::kOutline, end);
    sketch.circle(LineKind::kOutline, centre,
                  isEndOn ? end.axis : end.axis.crossProduct(sketch.across(end.axis)), size / 2);
    sketch.arrow(centre - flow, centre + flow);
}

/// A sleeve round a round duct, else a plate that lies on the duct.
void drawAccessory(const Sketch& sketch, const dwptype& accessory) {
    const float wanted = sketch.options().accessorySymbolSize;
    const double size = wanted >= 1 ? wanted : kDefaultAccessorySize;
    const int16_t shape = accessory.shapeCount > 0 ? accessory.shape[0] : ShapeCode::kPlain;
    const bool isPlate =
        shape == ShapeCode::kRectangularLabel || shape == ShapeCode::kOtherRectangularLabel;
    const double given = accessory.shapeCount > 1 ? accessory.shape[1] : 0;

    // A sleeve for a diameter of 200 is 204 across, 2 more on each side. A round label without a
    // diameter falls through to the flat section, 4 high and as wide as the symbol size.
    const CrossSection middle =
        shape == ShapeCode::kRoundLabel && given > 0
            ? CrossSection::round(accessory.position, accessory.xDirection,
                                  given + 2 * kLabelThickness)
            : CrossSection::rectangular(accessory.position, accessory.xDirection,
                                        accessory.direction, isPlate && given > 0 ? given : size,
                                        2 * kLabelThickness);
    const CrossSection start = middle.advanced(-size / 2);
    const CrossSection end = middle.advanced(size / 2);
    sketch.closedTube(LineKind::kOutline, start, end);
    if (sketch.hasSymbols()) {
        const AcGeVector3d side = sketch.across(middle.axis);
        // Two lines from the sides of the start meet at the centre of the end and so point along
        // the axis.
        sketch.lines(LineKind::kOutline,
                     {start.outermost(side), end.centre, start.outermost(-side)});
    }
}

}  // namespace

void za2_drawSegment(gm_model& model, const ModelView& view, const dwptype& atStart,
                     const dwptype& run, const dwptype& atEnd, const za2optionstype& options) {
    drawRun(Sketch::picture(model, view, options), run, !hidesSeam(atStart), !hidesSeam(atEnd));
}

void za2_coverSegment(gm_model& model, const ModelView& view, const dwptype& run,
                      const za2optionstype& options) {
    // The cover is given no neighbours, so neither end hides its seam.
    drawRun(Sketch::cover(model, view, options), run, true, true);
}

void za2_drawFlowNode(gm_model& model, const ModelView& view, const dwptype& node,
                      const za2optionstype& options) {
    drawFlowNode(Sketch::picture(model, view, options), node);
}

void za2_coverFlowNode(gm_model& model, const ModelView& view, const dwptype& node,
                       const za2optionstype& options) {
    drawFlowNode(Sketch::cover(model, view, options), node);
}

void za2_drawAccessory(gm_model& model, const ModelView& view, const dwptype& accessory,
                       const za2optionstype& options) {
    drawAccessory(Sketch::picture(model, view, options).outlined(), accessory);
}

void za2_coverAccessory(gm_model& model, const ModelView& view, const dwptype& accessory,
                        const za2optionstype& options) {
    drawAccessory(Sketch::cover(model, view, options).outlined(), accessory);
}

int16_t za2_convert_to_incoming_outgoing(int secondarySystemType) {
    const bool isDrawnIn = secondarySystemType == SystemType::kExtractAir ||
                           secondarySystemType == SystemType::kOutdoorAir;
    return isDrawnIn ? SystemType::kExtractAir : SystemType::kSupplyAir;
}

int za2_real_vertical_diameter_1D(const dwptype& run, const za2optionstype& options) {
    // A thin pipe returns its symbolic size alone, even when it is insulated.
    if (const std::optional<double> diameter = symbolicDiameter(run, options)) {
        return static_cast<int>(std::lround(*diameter));
    }
    const bool showsInsulation =
        run.serieKey.isInsulated() && options.insulationMode != InsulationMode::kNone;
    // The height loses its fraction before the insulation is added on both sides: 125.8 with a
    // thickness of 30 gives 185.
    return static_cast<int>(sectionOf(run).height) +
           (showsInsulation ? 2 * run.serieKey.thickness : 0);
}
