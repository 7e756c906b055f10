/*
 * Ties the working drawing to the project that the libraries have open. The usual way in drops
 * what was cached about the drawing, then lets its binding follow the path it is saved under and
 * copies project name and number into the loaded record. Choosing a project runs the same look-up
 * before and after the dialog, which appears only when the first finds no project and no damage.
 * The rest opens other drawings, also those the editor already holds, and takes the product's data
 * out of a drawing.
 */
#include "project/working_drawing.h"

#include <utility>

#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/command_environment.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_link.h"
#include "project/database_record.h"
#include "project/dwg_project.h"
#include "project/floor_origin.h"
#include "project/xrefs.h"

namespace {

bool skipsNextOpenMessage = false;

/// Project files have the same stem. Their extensions are found in any case.
bool hasSiblingFile(const ustr& projectFile, const ustr& extension) {
    // Folder and stem stay and only the extension is swapped. A file counts as present when it has
    // a time of last change.
    FileNameParts parts = FileNameSplitLocal(projectFile);
    parts.extension = extension;
    return GetFileLastUpdate(FileNameCombineLocal(parts)).has_value();
}

// Falls back on the document that the editor has for this file. Without one, the status of the
// failed read comes back; if the lock is refused, the status of the lock does. In both cases the
// two outputs keep what they held, so only a granted lock redirects `database`.
Acad::ErrorStatus lockOpenDrawing(const astr& path, Acad::ErrorStatus readStatus,
                                  AcDbDatabase*& database, AcApDocument*& lockedDocument) {
    AcApDocument* document = acDocManager()->documentOfFile(path);
    if (!document) {
        return readStatus;
    }
    const Acad::ErrorStatus status =
        acDocManager()->lockDocument(document, AcAp::kWrite, {}, {}, true);
    if (status == Acad::eOk) {
        database = document->database();
        lockedDocument = document;
    }
    return status;
}

void showCannotOpen(std::u16string_view path) {
    const ustr name = win::toUpper(fileBaseName(path, false)) + u".DWG";
    vyp_msgbox(adsw_acadMainWnd(), MessageKind::kWarning,
               formatText(u"%s %s.\n%s", TextId::kCannotOpen.text(), name,
                          TextId::kDrawingUnreadable.text()));
}

/// Empty for one that was never saved.
std::string savedPathOf(const AcApDocument& document) {
    return document.isNamed() ? document.fileName() : std::string();
}

DrawingOfProject describeDocument(const AcApDocument& document) {
    return describeDrawing(*document.database(), savedPathOf(document));
}

}  // namespace

ustr getDrawingFullName() {
    return getDrawingPathName();
}

void followWorkingDrawing() {
    // What other drawings have read of this one may change from now on.
    XRefProjectCache::forget(acdbWorkingDatabase());
    if (!acdbWorkingDatabase()) {
        vyp_closeProject();
    } else if (acDocManager()->document(acdbWorkingDatabase())) {
        warn_setDrawing(acdbWorkingDatabase()->modelSpaceId());
        ZIRNProject::ofDatabase()->lookupProjectDrawing();
    }
}

void ZIRNProject::lookupProjectDrawing() {
    const AcApDocument* document = acDocManager()->document(drawing());
    DatabaseRecord* record = findDatabaseRecord(drawing());
    if (!document || !record) {
        return;
    }
    ProjectBinding& binding = record->binding;
    // Taken before follow(), which can change the open project. If the drawing's own project was
    // open and stays so, the paths are equal and the system table is kept. If another was open,
    // this is empty, differs from the path found afterwards, and the table is rebuilt.
    const ustr openBefore = binding.isOpenProject() ? vyp_projectFilePath() : ustr();
    binding.follow(savedPathOf(*document), [&] { return describeDocument(*document); });
    if (binding.hasProject() && vyp_projectFilePath() != openBefore && loaded_) {
        buildSystemTable();
    }
    // The entry overrules the name and number in the record; without one they stay as they were.
    if (const auto entry = binding.entry(); entry && loaded_) {
        record_.projectName = entry->projectName;
        record_.drawingNumber = entry->number;
    }
}

// False also while it is not known: before the project is loaded, or when the database has no
// record.
bool ZIRNProject::isNotInProject() const {
    const DatabaseRecord* record = findDatabaseRecord(drawing());
    return loaded_ && record && !record->binding.hasProject();
}

// All or nothing: if the project file, its .LIN or its .ZPK is missing, the answer is kUnknown,
// otherwise all three flags are set together.
int ZIRNProject::checkProjectFiles() const {
    const ustr file = vyp_projectFilePath();
    if (file.empty() || !GetFileLastUpdate(file) || !hasSiblingFile(file, u".LIN") ||
        !hasSiblingFile(file, u".ZPK")) {
        return ProjectFileChange::kUnknown;
    }
    return ProjectFileChange::kProject | ProjectFileChange::kLinetypes |
           ProjectFileChange::kProducts;
}

int selectProject() {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    const AcApDocument* document = acDocManager()->document(acdbWorkingDatabase());
    if (!project || !document) {
        return -1;
    }
    project->lookupProjectDrawing();
    if (ProjectBinding& binding = findDatabaseRecord()->binding; !binding.hasProject()) {
        // Another project would give its own series, layers and systems.
        if (binding.isDamaged()) {
            return -1;
        }
        DrawingOfProject drawing = describeDocument(*document);
        drawing.projectFile = binding.proposal();
        if (vyp_selectProject(adsw_acadMainWnd(), drawing) == 0) {
            project->record().drawingNumber = static_cast<std::int16_t>(drawing.number);
            binding.keepOpenProject();
        }
        // Done after a cancel as well. This look-up, not the dialog's answer, decides whether the
        // drawing now has a project.
        project->lookupProjectDrawing();
        if (!binding.hasProject()) {
            return -1;
        }
    }
    // Reached without a dialog too, when the drawing already had its project.
    duc_reset();
    duc_refreshProject();
    return 0;
}

void selectProjectOnce() {
    // The order matters: the mark is set only for a drawing that is not connected, so a connected
    // one does not use up its single question. Without a project object the first test fails, and
    // the record is not touched.
    if (isConnectedToCurrentProject() == ProjectConnection::kOtherOrNone &&
        !std::exchange(findDatabaseRecord()->wasAskedForProject, true)) {
        selectProject();
    }
}

const LanguageText& reasonForNoProject() {
    const DatabaseRecord* record = findDatabaseRecord();
    return record && record->binding.isDamaged() ? TextId::kProjectIsDamaged
                                                 : TextId::kNoProjectForDrawing;
}

int isConnectedToCurrentProject() {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return ProjectConnection::kNoDrawing;
    }
    return !project->projectName().empty() && findDatabaseRecord()->binding.isOpenProject()
               ? ProjectConnection::kConnected
               : ProjectConnection::kOtherOrNone;
}

Acad::ErrorStatus openProjectDrawing(std::u16string_view path, AcDbDatabase*& database,
                                     AcApDocument*& lockedDocument, bool showMessage) {
    // Cleared before any return, so that null afterwards tells the caller there is nothing to
    // unlock.
    lockedDocument = nullptr;
    if (path.empty() || !database) {
        return Acad::eInvalidInput;
    }
    const astr narrowPath = wideToAstr(path);
    Acad::ErrorStatus status = database->readDwgFile(narrowPath, AcDb::kDenyWrite);
    // Only these two errors can mean that the editor itself holds the file; any other failure goes
    // straight back.
    if (status == Acad::eFileAccessErr || status == Acad::eFileSharingViolation) {
        status = lockOpenDrawing(narrowPath, status, database, lockedDocument);
    }
    if (status != Acad::eOk && showMessage) {
        showCannotOpen(path);
    }
    return status;
}

bool hasFloorOrigin() {
    return ZIRNFloorOrigo::existsInModelSpace();
}

void eraseFloorOrigin() {
    ZIRNFloorOrigo::removeFromModelSpace();
}

bool removeProjectDataFromDrawing() {
    const AcDbDatabase* database = acdbWorkingDatabase();
    if (!database) {
        return false;
    }
    eraseFloorOrigin();
    // Remaining product objects keep the dictionary, and a drawing without one needs no more work.
    // Both count as success.
    if (modelSpaceHasProductObjects(false) || findProjectDictionary().isNull()) {
        return true;
    }
    const AcDbObjectPointer<AcDbDictionary> namedObjects{database->namedObjectsDictionaryId(),
                                                         AcDb::kForWrite};
    return namedObjects && namedObjects->remove(kProjectDictionaryKey) == Acad::eOk;
}

void setSkipOpenMessage(bool skip) {
    skipsNextOpenMessage = skip;
}

bool takeSkipOpenMessage() {
    return std::exchange(skipsNextOpenMessage, false);
}
