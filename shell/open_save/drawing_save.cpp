#include "shell/open_save/drawing_save.h"

#include <optional>
#include <utility>

#include "annotations/dim_line/dim_line.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/database_queries.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "editing/hide/clip_rotate.h"
#include "editing/hide/hide.h"
#include "gs/hide/hide_model_store.h"
#include "platform/host/database/database.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/graphics/proxy_graphics.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/windows/paths.h"
#include "project/database_record.h"
#include "project/dwg_project.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"
#include "project/working_drawing.h"
#include "sections/own_sections.h"
#include "shell/open_save/project_backup.h"
#include "store/variable_ids.h"

namespace {

constexpr std::string_view kAutosaveExtension = ".sv$";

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

/// A project that lists the file and lies beside its folder, as seen from there: only who has
/// worked with that would find it by its list. Else the given way to the drawing's own project.
std::string wayToProjectOf(const std::string& otherFile, const std::string& wayToOwn) {
    ProjectBinding there;
    there.find(otherFile, [&] { return DrawingOfProject{otherFile, wayToOwn}; });
    if (!there.entry()) {
        return wayToOwn;
    }
    const std::string way = win::wayFrom(win::folderOf(otherFile), there.projectFile());
    return foldersNamedBy(win::folderOf(way)).empty() ? wayToOwn : way;
}

/// The project file as seen from the file that is being written, so that both can be moved
/// together; and its folder as seen from the drawing's own place, so that whatever comes back there
/// finds it.
void rememberProject(ZIRNProject& project, const DatabaseRecord& record,
                     const std::string& fileName) {
    const AcDbDatabase& drawing = *acdbWorkingDatabase();
    const std::string ownFile = wideToAstr(getDrawingFileName(&drawing));
    std::string projectFile = record.binding.projectFile();
    if (projectFile.empty() && record.otherFile) {
        // It may only be away for now.
        projectFile = rememberedProjectFile(describeDrawing(drawing, ownFile));
    }
    if (projectFile.empty()) {
        return;
    }
    const auto wayFrom = [&](const std::string& file) {
        return win::wayFrom(win::folderOf(file), projectFile);
    };

    QVar2& variables = project.variables();
    if (!variables.exists(Var::kProjectFolder)) {
        variables.set(Var::kProjectFolder,
                      narrowToUstr(win::folderOf(variables.get(Var::kProjectFile))));
    }
    // Beside the drawing or above it may lie what was unpacked there while the drawing is away.
    const std::string folder = win::folderOf(wayFrom(ownFile));
    if (record.binding.entry() && !foldersNamedBy(folder).empty()) {
        variables.set(Var::kProjectFolder, narrowToUstr(folder));
    }
    const std::string way = wayFrom(fileName);
    variables.set(Var::kProjectFile,
                  narrowToUstr(record.otherFile ? wayToProjectOf(fileName, way) : way));
}

/// For `settleProject`.
void noteOtherFile(const ZIRNProject& project, std::string_view fileName) {
    std::optional<OtherFile>& other = findDatabaseRecord()->otherFile;
    if (FileNamesAreSame(fileName, getDrawingFileName(acdbWorkingDatabase()))) {
        other.reset();
    } else if (other) {
        other->name = fileName;
    } else {
        other = {std::string(fileName), project.variables().get(Var::kProjectFile)};
    }
}

/// The drawing goes on under its own name.
void forgetCopy(DatabaseRecord& record, const OtherFile& copy) {
    QVar2& variables = record.project->variables();
    // An automatic save is followed by any command, such as ZIRNDPRJ.
    if (variables.exists(Var::kProjectFile)) {
        const UnaskedChange unasked(*acdbWorkingDatabase());
        variables.setUnlessBlank(Var::kProjectFile, copy.formerProjectFile);
        record.project->storeChanges();
    }
}

/// Of a drawing that has gone over to another project, an undo of ZIRNDPRJ is to bring back that.
void rememberPresentProject(DatabaseRecord& record) {
    const std::string projectFile = record.binding.projectFile();
    if (std::exchange(record.settledProject, projectFile) == projectFile || projectFile.empty()) {
        return;
    }
    AcDbDatabase& drawing = *acdbWorkingDatabase();
    const std::string ownFile = wideToAstr(getDrawingFileName(&drawing));
    const std::string remembered = rememberedProjectFile(describeDrawing(drawing, ownFile));
    if (!remembered.empty() && !win::isSamePath(remembered, projectFile)) {
        const UnaskedChange unasked(drawing);
        rememberProject(*record.project, record, ownFile);
        record.project->storeChanges();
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
    const bool isFullSave = win::extensionOf(fileName) != kAutosaveExtension;

    followWorkingDrawing();
    const bool getsAnotherName =
        isFullSave && !FileNamesAreSame(fileName, getDrawingFileName(acdbWorkingDatabase()));
    if (isFullSave) {
        listOwnSections(getsAnotherName);
        // The last command may have loaded a system's linetype, or a planner edited the project.
        project->buildSystemTable();
    }
    noteOtherFile(*project, fileName);
    rememberProject(*project, *findDatabaseRecord(), std::string(fileName));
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

void settleProject() {
    DatabaseRecord* record = findDatabaseRecord();
    if (!record) {
        return;
    }
    const std::optional<OtherFile> other = std::exchange(record->otherFile, {});
    const bool isRenamed =
        other && FileNamesAreSame(other->name, getDrawingFileName(acdbWorkingDatabase()));
    if (other && !isRenamed) {
        forgetCopy(*record, *other);
    }
    const bool hadProject = !record->binding.projectFile().empty();
    if (isRenamed) {
        followWorkingDrawing();
    }
    rememberPresentProject(*record);
    if (isRenamed && hadProject) {
        printMessage("\n%s\n",
                     formatText(TextId::kProjectOfNewName.text(), record->binding.projectFile()));
    }
}
