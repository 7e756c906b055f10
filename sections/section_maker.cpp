/*
 * Cuts what lies in a mark's volume and turns it into section parts in two phases. First a line
 * filter collects the objects, which are cut as product parts or as other entities, and addRecord
 * gathers the results in records_, already in the view. Only then are the parts appended, within
 * one transaction. A cancel or an exception in the first phase thus leaves no parts in the
 * drawing. The parts stay about the origin until adoptParts gives them to a section and shifts
 * them by its placement.
 */
#include "sections/section_maker.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "annotations/section/section.h"
#include "drawing/appending.h"
#include "drawing/coordinates/geometry.h"
#include "drawing/database_queries.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/text/text_ids.h"
#include "gs/cut/volume_breaker.h"
#include "gs/filters/line_filter.h"
#include "gs/filters/section_drawer.h"
#include "gs/output/auto_drawer.h"
#include "parts/part.h"
#include "parts/running_index.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/geometry/polygon.h"
#include "platform/records/identity_records.h"
#include "sections/paint_order.h"
#include "sections/part_cutter.h"
#include "sections/section_volume.h"
#include "store/transaction.h"

namespace {

bool isPart(const SectionDrawItem& item) {
    return static_cast<bool>(AcDbObjectPointer<ZIRNPart>(item.objectId));
}

bool isFinite(const SectionCutRecord& record) {
    return AcGe::isFinite(record.dimLinePosition) &&
           std::ranges::all_of(record.model.records(), [](const GeometryRecord& element) {
               return AcGe::isFinite(element.point);
           });
}

/// Nothing for what is no object of the electrical module, or has no colour to be found.
std::optional<std::int16_t> electricalColourOf(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    if (!entity || !qmeInterface().isSectionEntity(entity.get())) {
        return std::nullopt;
    }
    if (entity->colorIndex() != AcDb::kColorByLayer) {
        return static_cast<std::int16_t>(entity->colorIndex());
    }
    // The part is put on a layer chosen by newPart, where ByLayer may mean another colour, so the
    // colour is taken from the source's layer here.
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(entity->layerId());
    return layer ? std::optional(static_cast<std::int16_t>(layer->color().colorIndex()))
                 : std::nullopt;
}

}  // namespace

SectionMaker::SectionMaker(SectionMarkData mark, Settings settings)
    : mark_(std::move(mark)), settings_(std::move(settings)) {
    if (mark_.outline.length() < 3) {
        throw ProductError("Invalid bounds");
    }
    toView_ = worldToView(mark_, settings_.drawingAngle);
}

SectionOutcome SectionMaker::make(AcDbObjectIdArray& partIds) {
    const unsigned unfinishedBefore = AutoDrawer::unfinishedCount();
    try {
        const SectionOutcome outcome = cutVolume();
        // The counter is compared, not reset, so a change shows that a drawer was left unfinished
        // during this run. Nothing is appended then, whatever cutVolume has answered.
        if (AutoDrawer::unfinishedCount() != unfinishedBefore) {
            return SectionOutcome::kFailed;
        }
        return outcome == SectionOutcome::kDone ? appendParts(partIds) : outcome;
    } catch (const SectionProgressException&) {
        return SectionOutcome::kCancelled;
    } catch (const std::exception&) {
        return SectionOutcome::kFailed;
    }
}

SectionOutcome SectionMaker::cutVolume() {
    Items items;
    {
        // There is one progress window at a time, and the filter has it for as long as it lives.
        GS::LineFilter filter(mark_.outline, mark_.lowerLevel, mark_.upperLevel, settings_.database,
                              settings_.filterFlags, /*testVolume=*/true);
        if (!filter.run(items)) {
            return filter.wasCancelled() ? SectionOutcome::kCancelled : SectionOutcome::kEmpty;
        }
    }
    buildRecords(items);
    return records_.empty() ? SectionOutcome::kEmpty : SectionOutcome::kDone;
}

AcGePoint3d SectionMaker::amongParts(const AcGePoint3d& point) const {
    // A point at (1500, 700, 300) in the view, with the outline's first point at (1000, 500, 0),
    // gives (500, 200, 0). The height is dropped so that shifting the section by this offset keeps
    // it at its level.
    const AcGeVector3d offset = toView_ * point - mark_.outline.first();
    return {offset.x, offset.y, 0};
}

void SectionMaker::buildRecords(const Items& items) {
    // PartCutter is given all the parts at once, while the others are drawn one batch at a time,
    // hence two lists. Splitting them does not decide what covers what, as farToNear settles that
    // later.
    Items parts;
    Items others;
    for (const SectionDrawItem& item : items) {
        (isPart(item) ? parts : others).push_back(item);
    }
    SectionProgress progress(TextId::kMakingSection.id);
    buildEntityRecords(others, progress);
    buildPartRecords(parts, progress);
}

void SectionMaker::buildEntityRecords(const Items& items, SectionProgress& progress) {
    VolumeBreaker breaker(mark_.outline, mark_.lowerLevel, mark_.upperLevel);
    // The filter walks one drawing after the other, so each is one batch.
    for (auto first = items.begin(); first != items.end();) {
        // Items of the drawings A, A, B make two batches. The first item matches its own database,
        // so a batch is never empty and the loop moves on.
        const auto last = std::find_if(first, items.end(), [&](const SectionDrawItem& item) {
            return item.database != first->database;
        });
        SectionDrawer drawer({first, last}, first->database, viewDirectionOf(mark_), breaker,
                             &progress);
        for (const auto& [sourceId, model] : drawer.drawItems()) {
            addRecord({sourceId, model, {}, {}});
        }
        first = last;
    }
}

void SectionMaker::buildPartRecords(const Items& items, SectionProgress& progress) {
    const PartCutter cutter(mark_, items);
    for (const SectionDrawItem& item : items) {
        if (progress.step()) {
            throw SectionProgressException{SectionProgressException::kWhileMakingParts};
        }
        if (std::optional<SectionCutRecord> record = cutter.cut(item)) {
            addRecord(std::move(*record));
        }
    }
}

void SectionMaker::addRecord(SectionCutRecord record) {
    // One coordinate that is not a finite number costs the section this object only, not the whole
    // picture.
    if (record.model.empty() || !isFinite(record)) {
        return;
    }
    // Model, pipe points and dimension position go through the matrix together and once, since
    // later steps take the whole record to be in the view.
    gm_transform(record.model, toView_);
    transformPoints(record.cut.pipePoints, toView_);
    record.dimLinePosition.transformBy(toView_);
    records_.push_back(std::move(record));
}

SectionOutcome SectionMaker::appendParts(AcDbObjectIdArray& partIds) {
    Transaction transaction;
    // Collected apart, so that the caller's list gets no ids of parts that a failure has taken
    // back.
    AcDbObjectIdArray created;
    // The host paints later entities over earlier ones.
    for (const std::size_t index : farToNear(records_)) {
        const AcDbObjectPointer<ZIRNSectionPart> part = newPart(records_[index]);
        AcDbObjectId id;
        if (appendToModelSpace(id, part.get()) != Acad::eOk) {
            return SectionOutcome::kFailed;
        }
        created.append(id);
    }
    transaction.commit();
    partIds.append(created);
    return SectionOutcome::kDone;
}

AcDbObjectPointer<ZIRNSectionPart> SectionMaker::newPart(const SectionCutRecord& record) {
    const SectionPartSource source{.referencePoint = mark_.outline.first(),
                                   .id = record.sourceId,
                                   .file = sourceFileOf(record.sourceId.database()),
                                   .dimLinePosition = record.dimLinePosition,
                                   .vertical = !mark_.isPolygon};
    const std::optional<std::int16_t> colour = electricalColourOf(record.sourceId);
    // A colour found for an electrical object takes the place of the cut's data: the part is given
    // one or the other.
    auto part = colour ? acdbNewObject<ZIRNSectionPart>(record.model, source, *colour)
                       : acdbNewObject<ZIRNSectionPart>(record.model, source, record.cut);

    if (RunningIndexRecord index; getObjectRunningIndex(record.sourceId, index)) {
        part->setRunningIndex(index);
    }
    if (const SectionPartLayers& layers = settings_.layers; layers.areNamed()) {
        part->setLayerByNames(layers.plain, layers.electrical, layers.design, layers.colour);
    } else {
        part->setLayerByProduct();
    }
    return part;
}

const ustr& SectionMaker::sourceFileOf(const AcDbDatabase* database) {
    const auto [entry, isNew] = sourceFiles_.try_emplace(database);
    // The cut drawing itself keeps an empty name. Other names are looked up once per database, and
    // the returned reference holds because a map does not move its entries.
    if (isNew && database != settings_.database) {
        entry->second = getDrawingOriginalFileName(database);
    }
    return entry->second;
}

void adoptParts(AcDbObjectId sectionId, const AcDbObjectIdArray& partIds) {
    const AcGeMatrix3d placement = mustChange(*actrRead<ZIRNSection>(sectionId)).placementMatrix();
    for (const AcDbObjectId id : partIds) {
        // A locked part throws midway, when earlier ones may already be shifted. It is the
        // caller's transaction, left uncommitted, that puts those back.
        ZIRNSectionPart& part = mustChange(*actrRead<ZIRNSectionPart>(id));
        part.transformBy(placement);
        part.setSection(sectionId);
    }
}
