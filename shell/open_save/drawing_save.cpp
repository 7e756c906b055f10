#include "shell/open_save/drawing_save.h"

#include <utility>

#include "annotations/dim_line/dim_line.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/drawing_paths.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/hide/clip_rotate.h"
#include "editing/hide/hide.h"
#include "gs/hide/hide_model_store.h"
#include "platform/host/database/database.h"
#include "platform/host/graphics/proxy_graphics.h"
#include "platform/libraries/zor/project_data.h"
#include "project/database_record.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"
#include "project/working_drawing.h"
#include "sections/files_with_marks.h"
#include "shell/open_save/project_backup.h"
#include "shell/open_save/remembered_project.h"

namespace {

/// A drawing that is away from its project keeps the backup that it came with, and so does one
/// whose project is damaged: it may be the last whole copy.
void updateBackup(const ProjectBinding& binding) {
    if (binding.isDamaged()) {
        printMessage("\n%s\n", TextId::kOldBackupKept.text());
        return;
    }
    if (!binding.isOpenProject()) {
        return;
    }
    if (vyp_can_backup_project_to_dwg()) {
        backupProjectToDrawing();
    } else {
        removeProjectBackup();
    }
}

void renewOutdatedPictures(ZIRNProject& project) {
    PictureSettings now;
    getCurrentViewportOptions(now.options, /*follow=*/true, &project);
    project.copyPreferences(now.preferences);
    getViewDirection(now.viewDirection);
    const int shown = getCurrentViewportRecord(/*follow=*/true, /*create=*/false, &project);
    if (project.hideModelStore().hasModelsIn(shown)) {
        now.hiddenLinesRecord = shown;
        now.hiddenLinesRevision = project.hiddenLinesRevision();
    }

    // Of the save before the drawing was opened nothing is known.
    AcDbDatabase& drawing = *acdbWorkingDatabase();
    if (std::exchange(findDatabaseRecord()->savedPictures, now) != now) {
        discardProxyGraphics(drawing);
        return;
    }
    // What a label shows of its objects changes without it, as by an undo.
    discardProxyGraphics(drawing, ZIRNDimLine::desc());
}

}  // namespace

void prepareDrawingForSave(std::string_view fileName) {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return;
    }
    const bool isFullSave = !isAutomaticSave(fileName);

    followWorkingDrawing();
    if (isFullSave) {
        // The last command may have loaded a system's linetype, or a planner edited the project.
        project->buildSystemTable();
    }
    rememberProjectIn(std::string(fileName));
    storeFilesWithMarks(std::string(fileName));
    project->setSavedBy();
    project->raiseDataStamp();
    trimHideModels(project);
    if (isFullSave && project->options().autoHide) {
        QMHide().refreshAllViewports();
    }
    renewOutdatedPictures(*project);
    project->storeToDrawing(/*create=*/isFullSave);
    if (isFullSave) {
        updateBackup(findDatabaseRecord()->binding);
    }
    if (isFullSave && isOnlySliceVisible()) {
        printMessage("\n%s\n", TextId::kOnlySliceIsVisible.text());
    }
}
