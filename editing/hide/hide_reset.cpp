/*
 * Drops hidden lines from two places: the project's hide model store, by viewport record or as a
 * whole, and the caches that section parts hold themselves. The reset of one viewport goes through
 * `forgetHiddenLines` and then redraws if asked to. The reset of all viewports clears the store
 * directly and only marks the graphics.
 */
#include "editing/hide/hide_reset.h"

#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "gs/hide/hide_model_store.h"
#include "platform/host/database/open_object.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

void clearViewCachesOfSectionParts() {
    AcDbObjectIdArray ids;
    collectModelSpaceIds(ids, ZIRNSectionPart::desc());
    for (const AcDbObjectId id : ids) {
        // A part that cannot be opened for write is skipped and keeps its cache.
        if (const AcDbObjectPointer<ZIRNSectionPart> part{id, AcDb::kForWrite}) {
            part->clearViewCache();
        }
    }
}

}  // namespace

void forgetHiddenLines(int viewportRecord, bool sectionParts) {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project || viewportRecord == 0) {
        return;
    }
    if (sectionParts) {
        clearViewCachesOfSectionParts();
    }
    project->hideModelStore().forgetViewport(viewportRecord);
}

void resetViewportHide(bool regenerate, bool sectionParts) {
    const int viewport = getCurrentViewportRecord(/*follow=*/true, /*create=*/false);
    // Must come before the regeneration, which would otherwise still find the old lines.
    forgetHiddenLines(viewport, sectionParts);
    if (viewport == 0) {
        return;
    }
    if (regenerate && isMainViewportNumber(viewport)) {
        refreshProductGraphics(/*reloadXrefs=*/true);
    } else if (regenerate) {
        ::regenerate();
    }
}

void resetAllViewportsHide(bool regenerate, bool sectionParts) {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return;
    }
    if (sectionParts) {
        clearViewCachesOfSectionParts();
    }
    project->hideModelStore().clear();
    if (regenerate) {
        markAllGraphicsModified();
    }
}
