/*
 * Finds out how objects of a given drawing are to be shown. The working drawing is answered by its
 * live project, another one by the project cached for external references. If that project is
 * missing or not loaded, the callers get the built-in settings and false.
 */
#include "project/viewports/display_settings.h"

#include "platform/host/database/database.h"
#include "project/project.h"
#include "project/xrefs.h"

namespace {

constexpr float kUsualFloorHeight = 2800;

const ZIRNProject* loadedProjectOf(AcDbDatabase* database) {
    // Null never counts as the working drawing, even when there is none.
    const bool isWorking = database && database == acdbWorkingDatabase();
    const ZIRNProject* project =
        isWorking ? ZIRNProject::ofDatabase(database) : XRefProjectCache::get(database);
    return project && project->isLoaded() ? project : nullptr;
}

}  // namespace

ProjectDisplaySettings ProjectDisplaySettings::builtIn() {
    ProjectDisplaySettings settings;
    ZIRNProject().getAnnotationSettings(settings);
    settings.floorHeight = kUsualFloorHeight;
    settings.showFloorRectangle = false;
    settings.drawSectionMarkBoundary = false;
    // A fresh project has 1 for ducts and 2 for pipes; here both get 1.
    settings.pipeInsulation = settings.ductInsulation;
    return settings;
}

bool getAnnotationSettings(AcDbDatabase* database, ProjectDisplaySettings& settings) {
    if (const ZIRNProject* project = loadedProjectOf(database)) {
        project->getAnnotationSettings(settings);
        return true;
    }
    settings = ProjectDisplaySettings::builtIn();
    return false;
}

bool getSystemDrawInfo(AcDbDatabase* database, int systemCode, ProjectDisplaySettings& settings,
                       SystemDrawInfo& system) {
    if (const ZIRNProject* project = loadedProjectOf(database)) {
        return project->getSystemInfo(systemCode, settings, system);
    }
    settings = ProjectDisplaySettings::builtIn();
    system = {};
    return false;
}
