/*
 * Turns the items of a line filter into geometry models. Each entity is drawn through the chain
 * into the breaker, which writes to the model that the holder has at that moment. The list is cut
 * into runs of one group; the holder is reset before a run, and a copy of its result is filed
 * under the run's first reference.
 */
#include "gs/filters/section_drawer.h"

#include "drawing/product_entity.h"
#include "gs/cut/volume_breaker.h"
#include "gs/filters/section_progress.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"

SectionDrawer::SectionDrawer(std::vector<SectionDrawItem> items, AcDbDatabase* database,
                             const AcGeVector3d& viewDirection, VolumeBreaker& breaker,
                             SectionProgress* progress)
    : chain_(breaker),
      items_(std::move(items)),
      database_(database),
      viewDirection_(viewDirection),
      progress_(progress) {
    breaker.setModelHolder(&holder_);
}

const SectionDrawer::Models& SectionDrawer::drawItems() {
    for (auto item = items_.begin(); item != items_.end();) {
        const SectionDrawItem& first = *item++;
        const bool isGroup = first.group != SectionDrawItem::kNoGroup;
        holder_.reset();
        const bool drawn = drawItem(first);
        // Only neighbours are joined: groups 1, 1, 2, 1 make three runs, and the multimap can keep
        // two results under one reference.
        while (isGroup && item != items_.end() && item->group == first.group) {
            drawItem(*item++);
        }
        const GeometryModel& model = *holder_.heldPointer()->heldPointer();
        if (isGroup ? !model.empty() && !first.referenceId.isNull() : drawn) {
            // A copy has no room to spare, and there may be very many of these.
            results_.emplace_hint(results_.end(), first.referenceId, model);
        }
    }
    return results_;
}

bool SectionDrawer::drawItem(const SectionDrawItem& item) {
    if (progress_ && progress_->step()) {
        throw SectionProgressException{SectionProgressException::kWhileDrawing};
    }
    const AcDbObjectPointer<AcDbEntity> entity(item.objectId);
    if (!entity) {
        return false;
    }
    // The entry leads from the world into the block, so the model matrix is its inverse, while the
    // view direction below is multiplied by the entry itself.
    chain_.setModelMatrix(item.transformEntry->inverse());
    // A round provision for a void shows the sides that this view finds.
    const bool isVoid = entityKindOf(entity.get()) == EntityKind::kVoidProvision;
    if (isVoid || !chain_.sectionDraw(*entity, database_)) {
        chain_.viewportDraw(*entity, database_, *item.transformEntry * viewDirection_);
    }
    return true;
}
