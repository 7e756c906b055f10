// The pictures of a run. The shape library draws them from its record and those of its neighbours.

#include <algorithm>

#include "drawing/styles/symbol_tables.h"
#include "gs/output/model_helpers.h"
#include "parts/part_dwp.h"
#include "pathway/base/serie_parts.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/a2d/zirn_a2d.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/line_kinds.h"

namespace {

// The marks by which a run that shows nothing can still be picked.
constexpr double kMarkDistance = 250;
// A tenth over the mark distance, so that a run of 250 with some rounding error is still marked by
// the base. At 250.05 the loop in addAxisToModel would otherwise set a mark 0.05 before the end.
constexpr double kLongestWithOneMark = 250.1;
/// Ten kilometres of them: only a damaged drawing has a longer run.
constexpr int kMostMarks = 40'000;

// Pieces up to this length are dropped. A hidden stretch that begins right at the start of a line
// would otherwise leave a visible piece of no length before it.
constexpr double kShortestLegacyLine = 0.1;

// A mode of the object's own wins. Zero means that it has none, and the options then decide by the
// kind of system.
int presentationOf(const ZIRNPathwayObject& object, const za2optionstype& options) {
    if (object.presentationMode() != 0) {
        return object.presentationMode();
    }
    return Classify::systypeIsDuctwork(object.systemType()) ? options.ductPresentation
                                                            : options.pipePresentation;
}

// The record comes from the caller, who may have changed it first, as buildBodyModel does with the
// size. A neighbour record that nothing fills goes to the library as it was constructed, which is
// the case at an open end.
void drawRun(const ZIRNPathwaySegment& run, const dwptype& record, gm_model& model,
             const ModelView& view, const za2optionstype& options) {
    PartDwp atStart;
    PartDwp atEnd;
    run.fillNeighbourRecords(atStart, atEnd, options);
    za2_drawSegment(model, view, atStart, record, atEnd, options);
}

/// Hides the stretches of the run's lines that its collars cover.
void mergeCollars(const ZIRNPathwaySegment& run, gm_model& model, const ModelView& view) {
    AcDbObjectIdArray collars;
    run.getAttachedConnectors(collars);
    ModelMerge merge(model, view);
    for (const AcDbObjectId id : collars) {
        const AcDbObjectPointer<ZIRNPathwayObject> collar(id);
        if (!collar) {
            continue;
        }
        za2optionstype display;
        // Collars are taken in double-line presentation whatever the run itself is drawn in, since
        // the run's options do not reach this function.
        collar->getDisplayTraits(display, Presentation::kDoubleLine);
        GeometryModel cover;
        collar->buildViewModel(cover, view, display);
        // The first cover that cannot be added ends the merge, and the collars after it are not
        // built at all.
        if (!merge.add(cover)) {
            return;
        }
    }
}

void addLegacyLine(gm_model& model, std::int16_t kind, const AcGePoint3d& from,
                   const AcGePoint3d& to) {
    if (from.distanceTo(to) > kShortestLegacyLine) {
        addModelElement(model, kind, from, to);
    }
}

}  // namespace

// Resolves ByLayer to the linetype of the layer. Any other linetype comes back unchanged, and so
// does ByLayer when there is no valid layer to ask. The result is null when the layer does not
// open.
AcDbObjectId effectiveLinetypeId(AcDbObjectId layerId, AcDbObjectId linetypeId) {
    if (layerId.isNull() || !layerId.isValid()) {
        return linetypeId;
    }
    AcDbObjectId byLayer;
    getLinetypeId(kByLayerLinetypeName, byLayer);
    // If the lookup left byLayer null, there is nothing to compare with, and the layer's linetype
    // is taken whatever was passed in.
    if (!byLayer.isNull() && linetypeId != byLayer) {
        return linetypeId;
    }
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(layerId);
    return layer ? layer->linetypeObjectId() : AcDbObjectId();
}

bool ZIRNPathwaySegment::isDrawnContinuous() const {
    return variables().get(Var::kDrawnContinuous) != 0;
}

void ZIRNPathwaySegment::getDrawLinetype(PartLineStyles& styles) const {
    applyContinuousFlag(*this, styles);
}

// The side is decided by isAtStart and not by the port index, so the order of the connections says
// nothing about the ends. When two neighbours stand at one end, the later one overwrites the
// record of the earlier. A neighbour that does not open leaves the records as they are.
void ZIRNPathwaySegment::fillNeighbourRecords(PartDwp& atStart, PartDwp& atEnd,
                                              const za2optionstype& options) const {
    for (int index = 0; index < getPortCount(); ++index) {
        const AcDbObjectPointer<ZIRNPathwayObject> neighbour(connections()[index]);
        if (!neighbour) {
            continue;
        }
        PartDwp& record = isAtStart(*neighbour) ? atStart : atEnd;
        gm_free(record.model);  // Both neighbours may stand at one end.
        neighbour->fillPartRecord(record, RecordMode::kGeometry);
        neighbour->getGeometryModel(record.model);
        // The neighbour is released at the end of this pass, while the record lives on until the
        // library has drawn. It must not carry the object along.
        record.object = nullptr;
        record.neighbourPresentation =
            static_cast<std::int16_t>(presentationOf(*neighbour, options));

        // The place of this run among the neighbour's own connections, which is not the index of
        // this loop. It is negative when the neighbour does not list the run, and the record then
        // keeps the index it had.
        const int ownIndex = neighbour->connections().indexOf(objectId());
        if (neighbour->entityKind() == EntityKind::kConnector && ownIndex >= 0) {
            record.connectionIndex = static_cast<std::int16_t>(ownIndex);
        }
    }
}

// The collars come last because their covers are merged into lines that must already be in the
// model. Only the record's copy of the size is enlarged, so the run itself stays as it is.
void ZIRNPathwaySegment::buildBodyModel(gm_model& model, const ModelView& view,
                                        const za2optionstype& options) const {
    PartDwp record(*this, RecordMode::kGeometry);
    record.size = enlargedSize(record.size, options.bodyEnlargement, record.serieKey.thickness);
    drawRun(*this, record, model, view, options);
    mergeCollars(*this, model, view);
}

// Gives the area that the run covers, not its picture, and so needs neither neighbours nor
// collars. The same method on a collar supplies the cover in mergeCollars.
void ZIRNPathwaySegment::buildViewModel(gm_model& model, const ModelView& view,
                                        const za2optionstype& options) const {
    // The library itself makes a single line cover no more than its width.
    za2_coverSegment(model, view, PartDwp(*this, RecordMode::kGeometry), options);
}

// Takes the same way as the body but with the size as stored, and without hiding what lies under
// collars.
void ZIRNPathwaySegment::drawSymbol(gm_model& model, const AcGeVector3d& viewDirection,
                                    int presentation, const SymbolSettings& settings) const {
    drawRun(*this, PartDwp(*this, RecordMode::kGeometry), model, gm_makeView(viewDirection),
            symbolDisplay(presentation, settings));
}

void ZIRNPathwaySegment::addAxisToModel(gm_model& model, const AcGeVector3d& axis) const {
    if (lengthFactor() <= kLongestWithOneMark) {
        ZIRNPathwayObject::addAxisToModel(model, axis);
        return;
    }
    const AcGePoint3d start = startPoint();
    // The comparison is strict, so no mark falls on the far end: a length of 1000 gets marks at
    // 250, 500 and 750. The direction is not normalised here, and the spacing holds only while it
    // has unit length.
    for (int mark = 1; mark <= kMostMarks && mark * kMarkDistance < length_; ++mark) {
        addModelSegment(model, start + runDirection_ * (mark * kMarkDistance), axis);
    }
}

// Turns the hidden stretches of an old drawing into a cached outline. Direction, length and size
// must have been read before, which is why dwgInFields calls this after its last field. Without
// blocks nothing is built and the update is not marked as finished.
void ZIRNPathwaySegment::applyPendingUpdate() {
    if (!hasPendingUpdate() || legacyBlocks().empty()) {
        return;
    }
    const AcGeVector3d along = runDirection_.normal();
    const AcGeVector3d side = direction().crossProduct(along).normal();
    // Offsets are measured from the axis, so the width is halved. A width of 200 with 30 of
    // insulation gives walls at 100 and -100 and insulation lines at 130 and -130.
    const double wall = size_.first / 2.0;
    const double insulation = wall + serieKey().thickness;

    // The blocks number the lines in this order.
    const struct {
        double offset;
        std::int16_t kind;
    } lines[] = {{wall, LineKind::kOutline},
                 {-wall, LineKind::kOutline},
                 {insulation, LineKind::kInsulation},
                 {-insulation, LineKind::kInsulation}};
    // The insulation lines stand last in the table, so a run without insulation just stops after
    // the walls.
    const int lineCount = serieKey().isInsulated() ? 4 : 2;

    GeometryModel outline;
    for (int line = 0; line < lineCount; ++line) {
        const AcGePoint3d base = startPoint() + side * lines[line].offset;
        // How far along the line the pieces have come. With a length of 1000 and one block from
        // 300 to 500, the line is visible from 0 to 300, hidden between 300 and 500, and visible
        // from 500 to 1000. This counts on the blocks of one line following each other in
        // ascending order.
        AcGePoint3d reached = base;
        for (const LegacyBlock& hidden : legacyBlocks()) {
            if (hidden.line == line) {
                addLegacyLine(outline, lines[line].kind, reached, base + along * hidden.from);
                reached = base + along * hidden.to;
                addLegacyLine(outline, LineKind::kHidden, reached, base + along * hidden.from);
            }
        }
        addLegacyLine(outline, lines[line].kind, reached, base + along * length_);
    }
    // Only a run that is not rectangular gets its axis as a line in the outline.
    if (!size_.isRectangular()) {
        addModelElement(outline, LineKind::kEntity, startPoint(), endPoint());
    }
    // The outline is stored for the view along negative Z in double-line presentation, and for no
    // other.
    setCachedOutline(-AcGeVector3d::kZAxis, Presentation::kDoubleLine, OutlineState::kComplete,
                     outline);
    finishPendingUpdate();
}
