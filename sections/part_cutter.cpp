/*
 * Settles which parts a section shows and builds the record of each. The constructor breaks the
 * axis of every item at the volume and keeps what belongs, together with the transform it stands
 * under. After that cut() asks this set alone, for the part and for its neighbours, so a
 * neighbour's collar or fitting counts only when it belongs too. Runs go on to be cut along their
 * axis, as single lines or as outlines; any other part is built whole. Parts are read in the
 * coordinates of their block, but the volume lies in the world, so geometry is moved there before
 * it is broken.
 */
#include "sections/part_cutter.h"

#include <algorithm>

#include "parts/part_dwp.h"
#include "pathway/accessory/accessory.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/line.h"
#include "platform/libraries/a2d/part_drawing.h"
#include "platform/libraries/qgeom/section_outlines.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/part_types.h"
#include "project/viewports/viewport_options.h"
#include "sections/section_volume.h"

namespace {

/// Of unit vectors: a branch this near to the line of sight vanishes behind its fitting.
constexpr AcGeTol kAlongView(0.1);

za2optionstype currentViewportOptions() {
    ViewportOptions options;
    getCurrentViewportOptions(options, /*follow=*/true);
    return options.main;
}

bool isBranchFitting(const ZIRNPart& part) {
    const char type = part.partType();
    return ZIRNPathwayConnector::cast(&part) &&
           (type == PartType::kTee || type == PartType::kCross || type == PartType::kMultiBranch);
}

bool isCollar(const ZIRNPart& part) {
    if (!isBranchFitting(part)) {
        return false;
    }
    // The cast cannot be null here, as isBranchFitting() has already made it.
    const int subtype = ZIRNPathwayConnector::cast(&part)->subtype();
    return Classify::fittingIsCollar(subtype) || Classify::fittingIsOldStyleCollar(subtype);
}

bool isOpenEnd(const ZIRNPart& part) {
    return ZIRNPathwayConnector::cast(&part) && part.partType() == PartType::kOpenEnd;
}

/// Nothing for a part that stands by itself: a terminal, a box, a manifold.
std::optional<AcGeLineSeg3d> axisOf(const ZIRNPart& part) {
    if (const auto* run = ZIRNPathwaySegment::cast(&part)) {
        return AcGeLineSeg3d(run->startPoint(), run->endPoint());
    }
    // The carrier is opened as a run, so the call back into axisOf() ends at its first branch. If
    // it does not open there is no axis, and the part is treated like one that stands by itself.
    const auto axisOfCarrier = [](AcDbObjectId id) {
        const AcDbObjectPointer<ZIRNPathwaySegment> carrier(id);
        return carrier ? axisOf(*carrier) : std::nullopt;
    };
    if (const auto* accessory = ZIRNAccessory::cast(&part)) {
        return axisOfCarrier(accessory->hostId());
    }
    // This may be null for other classes of part, so the return below has to come before its first
    // use.
    const auto* object = ZIRNPathwayObject::cast(&part);
    const bool isInLine = ZIRNPathwayConnector::cast(&part) || ZIRNPathwayComponent::cast(&part);
    if (!isInLine || part.partType() == PartType::kManifold) {
        return std::nullopt;
    }
    // The first two ports give the main way through, so the branch of a tee has no say. A part
    // with fewer ports borrows the axis of the run it is connected to.
    return object->getPortCount() >= 2
               ? AcGeLineSeg3d(object->getPort(0).point, object->getPort(1).point)
               : axisOfCarrier(object->connections()[0]);
}

// The shape is asked before the system, so a rectangular run goes by its own flag whatever it
// carries. The least diameter holds for pipes alone: with 50 set, a pipe of 50 gets its line and
// one of 49 does not.
bool wantsCentreLine(const dwptype& run, const za2optionstype& options) {
    if (run.size.isRectangular()) {
        return (options.centreLines & CentreLines::kRectangularDucts) != 0;
    }
    if (Classify::systypeIsDuctwork(run.systemType)) {
        return (options.centreLines & CentreLines::kRoundDucts) != 0;
    }
    return (options.centreLines & CentreLines::kPipes) != 0 &&
           run.size.first >= options.centreLineMinDiameter;
}

}  // namespace

// Members are initialised in the order of their declaration: options_ must stay ahead of
// symbolSettings_, which is built from it, and breaker_ must be ready before the loop calls
// belongsToSection().
PartCutter::PartCutter(const SectionMarkData& mark, std::span<const SectionDrawItem> items)
    : breaker_(mark.outline, mark.lowerLevel, mark.upperLevel),
      viewDirection_(viewDirectionOf(mark)),
      isPolygon_(mark.isPolygon),
      options_(currentViewportOptions()),
      symbolSettings_(options_) {
    for (const SectionDrawItem& item : items) {
        if (belongsToSection(item)) {
            parts_.insert({item.transformEntry, item.objectId});
        }
    }
}

bool PartCutter::belongsToSection(const SectionDrawItem& item) const {
    const AcDbObjectPointer<ZIRNPart> part(item.objectId);
    const std::optional<AcGeLineSeg3d> axis = part ? axisOf(*part) : std::nullopt;
    if (!axis) {
        // Without an axis there is nothing to break, so being among the items is enough. A part
        // that does not open is left out.
        return static_cast<bool>(part);
    }
    // The entry leads from the world into the block, hence the inverse for points of the part.
    const AcGeMatrix3d toWorld = item.transformEntry->inverse();
    // A slight bend is too short to be judged by its axis.
    return (!ZIRNPathwaySegment::cast(part.get()) && axis->length() < kShortestPiece) ||
           !drawnPieces(breaker_, toWorld * axis->startPoint(), toWorld * axis->endPoint()).empty();
}

std::optional<SectionCutRecord> PartCutter::cut(const SectionDrawItem& item) const {
    // The view is turned the other way, from the world into the block. It is made a unit vector
    // again because a scaled block would change its length.
    const Placement placement{item.transformEntry, item.transformEntry->inverse(),
                              (*item.transformEntry * viewDirection_).normal()};
    const AcDbObjectPointer<ZIRNPart> part(ifInSection(item.objectId, placement));
    if (!part || (isOpenEnd(*part) && options_.openEndArrows == 0)) {
        return std::nullopt;
    }
    SectionCutRecord record;
    record.sourceId = item.objectId;
    // A value of Presentation is stored here and compared with those of CutKind from now on, so
    // both must keep the same numbering.
    record.cut.kind = displayModeOf(*part);
    record.cut.flat = record.cut.kind == CutKind::kOutlineWithoutCentreLines;
    // cutRun() puts this back to the origin for a run drawn as an outline; a single line keeps it.
    record.dimLinePosition = placement.toWorld * part->position();
    if (const auto* run = ZIRNPathwaySegment::cast(part.get())) {
        cutRun(*run, placement, record);
    } else {
        record.model = buildSymbol(*part, placement, record.cut.kind);
    }
    return record.model.empty() ? std::nullopt : std::optional(std::move(record));
}

// A part that is no pathway object goes by the pipe setting. A stored value out of range is
// replaced first and limited afterwards, so in a section along a line even the fallback to solid
// ends as a double line. That limit relies on kDoubleLine being less than kSolid.
std::int16_t PartCutter::displayModeOf(const ZIRNPart& part) const {
    const auto* object = ZIRNPathwayObject::cast(&part);
    const bool isDuct = object && Classify::systypeIsDuctwork(object->systemType());
    std::int16_t mode = isDuct ? options_.ductPresentation : options_.pipePresentation;
    if (mode < Presentation::kSingleLine || mode > Presentation::kSolid) {
        mode = isDuct ? Presentation::kDoubleLine : Presentation::kSolid;
    }
    // A section along a line is a flat picture, in which nothing is solid.
    return isPolygon_ ? mode : std::min(mode, Presentation::kDoubleLine);
}

za2optionstype PartCutter::drawOptionsFor(int systemType) const {
    za2optionstype options;
    fillSymbolRecord(options, symbolSettings_, systemType);
    // With solid parts the insulation takes the place of the run inside it, and skinsOf() then
    // gives one skin instead of two.
    if (options.presentation == Presentation::kSolid &&
        options.insulationMode != InsulationMode::kNone) {
        options.insulationMode = InsulationMode::kAlone;
    }
    return options;
}

// Symbol and cover are both built in the block's coordinates, so the move into the world comes
// last and takes them together. An empty symbol gets no cover, or cut() would no longer see that
// there is nothing to draw.
GeometryModel PartCutter::buildSymbol(const ZIRNPart& part, const Placement& placement,
                                      std::int16_t mode) const {
    GeometryModel model;
    part.drawSymbol(model, placement.viewDirection, mode, symbolSettings_);
    if (mode == CutKind::kOutline && !model.empty()) {
        // Such a symbol is lines alone, and would hide nothing.
        za2optionstype display;
        fillSymbolRecord(display, symbolSettings_, part.baseSystemType());
        display.presentation = mode;
        GeometryModel body;
        part.buildViewModel(body, gm_makeView(placement.viewDirection), display);
        gm_addCover(model, body);
    }
    gm_transform(model, placement.toWorld);
    return model;
}

void PartCutter::cutRun(const ZIRNPathwaySegment& run, const Placement& placement,
                        SectionCutRecord& record) const {
    // Set for each run, ducts included.
    record.cut.isPipe = true;
    // The symbol is already in the world when it is broken. The diameter sets the size of the
    // discs that mark its cuts.
    if (record.cut.kind == CutKind::kSingleLine) {
        const PartDwp part(run, RecordMode::kGeneral);
        record.model =
            buildSingleLine(buildSymbol(run, placement, record.cut.kind), breaker_,
                            za2_real_vertical_diameter_1D(part, drawOptionsFor(part.systemType)));
        return;
    }
    // describeRun() has moved the run into the world, so the view has to be the world's too, not
    // that of the placement.
    RunOutline outline =
        buildRunOutline(describeRun(run, placement, record.cut.kind), breaker_, viewDirection_);
    record.model = std::move(outline.model);
    record.cut.pipePoints = std::move(outline.pipePoints);
    record.dimLinePosition = AcGePoint3d::kOrigin;
}

CutRun PartCutter::describeRun(const ZIRNPathwaySegment& run, const Placement& placement,
                               std::int16_t mode) const {
    const PartDwp part(run, RecordMode::kGeometry);
    const za2optionstype options = drawOptionsFor(part.systemType);
    const bool isSolid = mode == CutKind::kOutlineWithoutCentreLines;
    const bool isDuct = Classify::systypeIsDuctwork(part.systemType);
    // The measures given here are in the world, but the questions about neighbours are asked with
    // the run's own points, since the neighbours' positions are in the block as well. A thickness
    // of 0 makes skinsOf() leave the insulation out.
    return {
        .start = placement.toWorld * run.startPoint(),
        .end = placement.toWorld * run.endPoint(),
        .up = placement.toWorld * run.direction(),
        .size = part.size,
        .insulation = options.insulationMode == InsulationMode::kNone ? 0 : part.serieKey.thickness,
        .insulationAlone = options.insulationMode == InsulationMode::kAlone,
        .hasCentreLine = !isSolid && wantsCentreLine(part, options),
        .isRinged = run.isDrawnContinuous() && !Classify::systypeIsPipe(part.systemType),
        .isSolid = isSolid,
        .collarAtStart = hasCollarAt(run, placement, run.startPoint(), run.endPoint()),
        .collarAtEnd = hasCollarAt(run, placement, run.endPoint(), run.startPoint()),
        .isOutlined = isOutlined(run, placement),
        .flow =
            isDuct ? za2_convert_to_incoming_outgoing(part.secondarySystemType) : part.systemType};
}

bool PartCutter::hasCollarAt(const ZIRNPathwaySegment& run, const Placement& placement,
                             const AcGePoint3d& end, const AcGePoint3d& otherEnd) const {
    // A neighbour counts for the end that it is nearer to. For a run from 0 to 1000, a fitting at
    // -50 is 50 from the start and 1050 from the end, so it belongs to the start. The first one
    // found for an end decides.
    for (const AcDbObjectId id : run.connections().ids()) {
        const AcDbObjectPointer<ZIRNPart> neighbour(ifInSection(id, placement));
        if (neighbour &&
            neighbour->position().distanceTo(end) < neighbour->position().distanceTo(otherEnd)) {
            return isCollar(*neighbour);
        }
    }
    return false;
}

/// A branch that leaves its fitting away from the eye would draw its rim over that fitting.
bool PartCutter::isOutlined(const ZIRNPathwaySegment& run, const Placement& placement) const {
    const AcGeVector3d& viewDirection = placement.viewDirection;
    // False leaves only the axis to be drawn, which seen from its end is hardly more than a point.
    // This is for views along the run only.
    if (isPolygon_ || !run.getXDirection().normal().isParallelTo(viewDirection, kAlongView)) {
        return true;
    }
    return std::ranges::none_of(run.connections().ids(), [&](AcDbObjectId id) {
        const AcDbObjectPointer<ZIRNPart> fitting(ifInSection(id, placement));
        const auto liesBehind = [&](const AcGePoint3d& point) {
            return (point - fitting->position()).dotProduct(viewDirection) > 0;
        };
        // The fitting is tested first, as liesBehind() reads its position. Both ends must lie
        // behind: at depths of 100 and 900 the rim is dropped, at -900 and -100 the run stands
        // before its fitting and keeps it.
        return fitting && isBranchFitting(*fitting) && liesBehind(run.startPoint()) &&
               liesBehind(run.endPoint());
    });
}

AcDbObjectId PartCutter::ifInSection(AcDbObjectId id, const Placement& placement) const {
    // The transform is part of the key, so a neighbour must belong in the same insertion of the
    // block.
    return parts_.contains({placement.fromWorld, id}) ? id : AcDbObjectId();
}
