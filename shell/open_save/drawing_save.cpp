#include "shell/open_save/drawing_save.h"

#include "platform/libraries/zor/project_data.h"
#include "platform/windows/paths.h"
#include "project/project.h"
#include "project/project_link.h"
#include "project/viewports/viewport_options.h"
#include "shell/open_save/project_backup.h"

namespace {

constexpr std::string_view kAutosaveExtension = ".sv$";

/// A drawing that is away from its project keeps the backup that it came with.
void updateBackup() {
    if (isConnectedToCurrentProject() != ProjectConnection::kConnected) {
        return;
    }
    if (vyp_can_backup_project_to_dwg()) {
        backupProjectToDrawing();
    } else {
        removeProjectBackup();
    }
}

}  // namespace

void prepareDrawingForSave(std::string_view fileName) {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return;
    }
    const bool isFullSave = win::extensionOf(fileName) != kAutosaveExtension;

    project->setSavedBy();
    project->raiseDataStamp();
    trimHideModels(project);
    project->storeToDrawing(/*create=*/isFullSave);
    if (isFullSave) {
        updateBackup();
    }
}
