#include "editing/hide/hide_reset.h"

#include "gs/hide/hide_model_store.h"
#include "project/project.h"
#include "project/viewport_options.h"

void resetViewportHide(bool regenerate, bool /*sectionParts*/) {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    const int viewport = getCurrentViewportRecord(/*follow=*/false, /*create=*/false, project);
    if (!project || viewport == 0) {
        return;
    }
    project->hideModelStore().forgetViewport(viewport);

    if (regenerate && isMainViewportNumber(viewport, project)) {
        refreshProductGraphics(/*reloadXrefs=*/true);
    } else if (regenerate) {
        ::regenerate();
    }
}

void resetAllViewportsHide(bool regenerate, bool /*sectionParts*/) {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return;
    }
    project->hideModelStore().clear();
    if (regenerate) {
        markAllGraphicsModified();
    }
}
