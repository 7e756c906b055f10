/*
 * Keeps the list of names under which a drawing had section marks, in its database record while it
 * is open and as texts in the project's variables. Opening reads the texts and enters the present
 * name. Before a write the texts are made anew from a copy of the list, and the file being written
 * is noted in the record. After the write that note becomes the last save, which enters the
 * record's list only once the drawing bears that name.
 */
#include "sections/files_with_marks.h"

#include <algorithm>
#include <sstream>
#include <utility>

#include "annotations/section/section_mark.h"
#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/database.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/drawing_of_project.h"
#include "platform/windows/paths.h"
#include "project/project.h"
#include "project/xrefs.h"
#include "store/variable_ids.h"

namespace {

/// Stands in no path.
constexpr char kBehindMarks = '|';

std::vector<AcDbHandle> marksInWorkingDrawing() {
    AcDbObjectIdArray ids;
    collectModelSpaceIds(ids, ZIRNSectionMark::desc());
    std::vector<AcDbHandle> marks;
    std::ranges::transform(ids, std::back_inserter(marks), &AcDbObjectId::handle);
    return marks;
}

/// The drawing now has this name, and it goes first.
void enter(std::vector<FileWithMarks>& files, FileWithMarks latest) {
    // An automatic save leaves the list as it was, even if it holds the same marks.
    if (isAutomaticSave(wideToAstr(latest.file))) {
        return;
    }
    // The old entry goes even when the new one has no marks. A drawing whose marks were all erased
    // thus loses its name from the list, and no name stands there twice.
    std::erase_if(files, [&](const FileWithMarks& known) {
        return FileNamesAreSame(known.file, latest.file);
    });
    if (!latest.marks.empty()) {
        files.insert(files.begin(), std::move(latest));
    }
}

/// SAVEAS gives a drawing its new name only after the save, and SAVE gives it none.
void enterLastSave(DatabaseRecord& record, const AcDbDatabase& drawing) {
    if (record.lastSave && FileNamesAreSame(record.lastSave->file, getDrawingFileName(&drawing))) {
        // The exchange empties the last save, so it is entered once. One whose name does not fit
        // stays there and waits until the drawing is renamed or the next save replaces it.
        enter(record.filesWithMarks, *std::exchange(record.lastSave, {}));
    }
}

std::vector<FileWithMarks> storedIn(const QVar2& variables, const AcDbDatabase* drawing) {
    std::vector<FileWithMarks> files;
    for (const ustr& text : variables.get(Var::kFilesWithMarks)) {
        std::istringstream stored(wideToAstr(text));
        std::string handles;
        std::string path;
        std::getline(std::getline(stored, handles, kBehindMarks), path);
        FileWithMarks file{fileOfStoredPath(narrowToUstr(path), drawing), {}};
        std::istringstream marks(handles);
        for (std::string handle; marks >> handle;) {
            file.marks.emplace_back(handle);
        }
        files.push_back(std::move(file));
    }
    return files;
}

// Handles with blanks between them, then the separator, then the path as seen from the given
// folder. Any change here must be made in storedIn too, and drawings already stored must still be
// readable.
ustr storedForm(const FileWithMarks& file, const ustr& projectFolder) {
    std::string handles;
    for (const AcDbHandle mark : file.marks) {
        handles += (handles.empty() ? "" : " ") + mark.ascii();
    }
    return narrowToUstr(handles + kBehindMarks) + toProjectFolder(projectFolder, file.file);
}

}  // namespace

std::vector<FileWithMarks> filesWithMarksOf(AcDbDatabase& drawing) {
    if (DatabaseRecord* record = findDatabaseRecord(&drawing)) {
        // A save may be waiting for its new name, and nothing else tells the record that the name
        // has changed.
        enterLastSave(*record, drawing);
        return record->filesWithMarks;
    }
    const ZIRNProject* project = XRefProjectCache::get(&drawing);
    return project ? storedIn(project->variables(), &drawing) : std::vector<FileWithMarks>();
}

// Needs the database record and its project to be there already. The marks are counted afresh, as
// the file may have been renamed or copied since its texts were written.
void noteMarksAtOpen() {
    DatabaseRecord& record = *findDatabaseRecord();
    const AcDbDatabase* drawing = acdbWorkingDatabase();
    record.filesWithMarks = storedIn(record.project->variables(), drawing);
    enter(record.filesWithMarks, {getDrawingFileName(drawing), marksInWorkingDrawing()});
}

void storeFilesWithMarks(const std::string& fileName) {
    // This is a copy, and the record's own list stays untouched: the write may yet fail, or go to
    // a name that the drawing does not take.
    std::vector<FileWithMarks> files = filesWithMarksOf(*acdbWorkingDatabase());
    DatabaseRecord& record = *findDatabaseRecord();
    record.fileBeingWritten = {narrowToUstr(fileName), marksInWorkingDrawing()};
    enter(files, *record.fileBeingWritten);

    QVar2& variables = record.project->variables();
    // The paths must count from the project that the written file will belong to. With SAVEAS into
    // another folder that may differ from the one in use now.
    const std::string project =
        rememberedProjectFile({fileName, wideToAstr(variables.get(Var::kProjectFile))});
    const ustr folder = narrowToUstr(win::folderOf(project));
    std::vector<ustr> texts;
    std::ranges::transform(files, std::back_inserter(texts),
                           [&](const FileWithMarks& file) { return storedForm(file, folder); });
    variables.setUnlessBlank(Var::kFilesWithMarks, std::move(texts));
}

void noteMarksAtSave() {
    if (DatabaseRecord* record = findDatabaseRecord()) {
        // Must come before the next line, which overwrites the last save. An earlier SAVEAS that
        // nobody has asked about since would otherwise be lost.
        enterLastSave(*record, *acdbWorkingDatabase());
        record->lastSave = std::exchange(record->fileBeingWritten, {});
    }
}
