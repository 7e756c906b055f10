/*
 * Turns the host's notices about one drawing into calls on its record and project. When an object
 * is opened for a change, the active collector may take it, and the project's hide model store
 * hears of it in any case. When a viewport or layout is erased, option records are cleared out.
 * The record must outlive the reactor, which holds a plain reference to it.
 */
#include "project/database_reactor.h"

#include "drawing/product_entity.h"
#include "gs/hide/hide_model_store.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/layout.h"
#include "platform/host/database/entities/viewport.h"
#include "project/database_record.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

/// Every collector takes the parts of model space, and its own choice of the other kinds.
template <class Collector>
void offer(Collector& collector, const AcDbObject& object,
           std::initializer_list<EntityKind> otherKinds) {
    const EntityKind kind = entityKindOf(&object);
    // The caller's list matters only for kinds that are no parts; model space is required of both.
    const bool isWanted = isPartKind(kind) || std::ranges::count(otherKinds, kind) > 0;
    if (isWanted && isInModelSpace(object)) {
        collector.recordObject(object);
    }
}

}  // namespace

ZIRNDatabaseReactor::ZIRNDatabaseReactor(AcDbDatabase& database, DatabaseRecord& record)
    : database_(database), record_(record) {
    database_.addReactor(this);
}

ZIRNDatabaseReactor::~ZIRNDatabaseReactor() {
    database_.removeReactor(this);
}

void ZIRNDatabaseReactor::objectOpenedForModify(const AcDbDatabase*, const AcDbObject* object) {
    using enum EntityKind;
    // At most one collector gets the object: a move comes before a mirror, then stretch, erase and
    // oops. A later one in this order gets nothing while an earlier one is set.
    if (const auto& mover = record_.moveInfo ? record_.moveInfo : record_.mirrorInfo) {
        offer(*mover, *object, {kDimLine, kSection, kSectionPart, kSectionMark, kVoidProvision});
    } else if (record_.stretchInfo) {
        offer(*record_.stretchInfo, *object, {kDimLine, kSectionPart, kVoidProvision});
    } else if (record_.eraseInfo) {
        offer(*record_.eraseInfo, *object, {kDimLine, kSectionPart, kFloorOrigin, kVoidProvision});
    } else if (record_.oopsInfo) {
        offer(*record_.oopsInfo, *object, {kDimLine, kFlowArrow});
    }
    record_.project->hideModelStore().noteBeforeChange(*object);
}

void ZIRNDatabaseReactor::objectErased(const AcDbDatabase*, const AcDbObject* object, bool erased) {
    // The host also calls this when an erased object comes back, with `erased` false; option
    // records dropped before are not restored then.
    if (!erased) {
        return;
    }
    ZIRNProject* project = record_.project.get();
    if (AcDbViewport::cast(object)) {
        removeViewportRecord({ViewportSpace::kPaper, 0, object->objectId()}, false, project);
    } else if (AcDbLayout::cast(object)) {
        // Pruning alone would spare them while model space is active.
        dropVanishedPaperViewports(false, project);
        if (&database_ == acdbWorkingDatabase()) {
            pruneViewportRecords(false, project);
        }
    }
}
