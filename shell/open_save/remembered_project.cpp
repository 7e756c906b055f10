#include "shell/open_save/remembered_project.h"

#include <optional>
#include <utility>

#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "platform/host/database/unasked_change.h"
#include "platform/libraries/util/file_names.h"
#include "platform/windows/paths.h"
#include "project/database_record.h"
#include "project/dwg_project.h"
#include "project/project.h"
#include "project/working_drawing.h"
#include "store/variable_ids.h"

namespace {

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
void rememberProject(const DatabaseRecord& record, const std::string& fileName) {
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

    QVar2& variables = record.project->variables();
    if (!variables.exists(Var::kProjectFolder)) {
        const ustr* known = variables.find(Var::kProjectFile);
        variables.set(Var::kProjectFolder,
                      narrowToUstr(win::folderOf(known ? wideToAstr(*known) : wayFrom(ownFile))));
    }
    // Beside the drawing or above it may lie what was unpacked there while the drawing is away.
    const std::string folder = win::folderOf(wayFrom(ownFile));
    if (record.binding.entry() && !foldersNamedBy(folder).empty()) {
        variables.set(Var::kProjectFolder, narrowToUstr(folder));
    }
    const std::string way = wayFrom(fileName);
    // No project lists an automatic save.
    const bool mayBeListed = record.otherFile && !isAutomaticSave(fileName);
    variables.set(Var::kProjectFile,
                  narrowToUstr(mayBeListed ? wayToProjectOf(fileName, way) : way));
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
    if (!describeDrawing(drawing, ownFile).projectFile.empty()) {
        const UnaskedChange unasked(drawing);
        rememberProject(record, ownFile);
        record.project->storeChanges();
    }
}

}  // namespace

void rememberProjectIn(const std::string& fileName) {
    DatabaseRecord& record = *findDatabaseRecord();
    std::optional<OtherFile>& other = record.otherFile;
    if (FileNamesAreSame(fileName, getDrawingFileName(acdbWorkingDatabase()))) {
        other.reset();
    } else if (other) {
        other->name = fileName;
    } else {
        other = {fileName, record.project->variables().get(Var::kProjectFile)};
    }
    rememberProject(record, fileName);
}

void settleProject(bool afterUndo) {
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
    if (afterUndo) {
        record->settledProject.clear();
    }
    rememberPresentProject(*record);
    if (isRenamed && hadProject) {
        printMessage("\n%s\n",
                     formatText(TextId::kProjectOfNewName.text(), record->binding.projectFile()));
    }
}
