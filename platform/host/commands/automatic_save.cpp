#include "platform/host/commands/automatic_save.h"

#include <algorithm>
#include <functional>
#include <string>

#include "platform/host/database/database.h"
#include "platform/host/database/file/drawing_file.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/autosave_names.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "platform/windows/temporary_file.h"

namespace {

bool isOlder(const std::string& path, const std::string& other) {
    return win::lastChangeTime(path) < win::lastChangeTime(other);
}

/// The drawing's file, if that has what the document lacks.
std::optional<std::string> drawingSavedSince(const AcApDocument& document) {
    const std::string& file = document.fileName();
    const std::optional<std::string> drawing = isAutosave(file) ? drawingOf(file) : file;
    return drawing && document.isOvertakenBy(*drawing) ? drawing : std::nullopt;
}

/// Spares a file that somebody has changed since: it may hold what is nowhere else. One that is
/// open, perhaps as this very document, waits for the next save.
void deleteAutomaticSaves(AcApDocument& document) {
    std::vector<AutomaticSave>& saves = document.state().automaticSaves;
    for (AutomaticSave& save : saves) {
        if (save.path == document.fileName()) {
            save.stamp = document.state().fileStamp;
        }
    }
    std::erase_if(saves, [](const AutomaticSave& save) {
        if (win::stampOfFile(save.path) != save.stamp) {
            return true;
        }
        return !win::FileLock::isHeld(save.path) && win::deleteFile(save.path);
    });
}

/// Of what the document was saved to: it must not pass for newer than that drawing, or it would be
/// saved over what it lacks.
void dateBefore(const std::optional<std::string>& drawing, const std::string& autosave) {
    if (const auto time = drawing ? win::lastChangeTime(*drawing) : std::nullopt) {
        win::setLastChangeTime(autosave, *time - 1);
    }
}

/// Others may write into the folder too. So each save makes a file of its own, under a name that
/// nobody can foresee, and never writes to one that it finds.
bool autosaveIn(const std::string& folder) {
    AcApDocument& document = *curDoc();
    win::TemporaryFile file(autosavePrefix(document.fileName()), folder, kAutosaveExtension);
    if (!file) {
        printLine("Cannot make a file in " + folder);
        return false;
    }
    if (acDocManager()->saveDocument(&document, file.path(), SaveKind::kCopy) != Acad::eOk) {
        return false;
    }
    const std::string path = file.keep();
    printLine("Automatic save to " + path);
    dateBefore(drawingSavedSince(document), path);
    deleteAutomaticSaves(document);
    document.state().automaticSaves.push_back({path, win::stampOfFile(path)});
    return true;
}

/// "Drawing_" for "Drawing2_".
std::string withoutNumber(std::string prefix) {
    std::erase_if(prefix, [](char character) { return '0' <= character && character <= '9'; });
    return prefix;
}

bool isKeptHere(const std::string& autosave) {
    return std::ranges::any_of(acDocManager()->documents(), [&](const AcApDocument* document) {
        return std::ranges::count(document->state().automaticSaves, autosave, &AutomaticSave::path);
    });
}

/// A new drawing has those of all that never had a file: its own number says nothing of theirs.
bool belongsTo(const AcApDocument& document, const std::string& autosave) {
    if (document.isNamed()) {
        return isOfSameDrawing(autosave, document.fileName());
    }
    return win::equalsIgnoringCase(withoutNumber(autosavePrefix(autosave)),
                                   withoutNumber(autosavePrefix(document.fileName()))) &&
           !drawingOf(autosave) && !isKeptHere(autosave);
}

/// The newest first. A host that has died while it made one leaves an empty file.
std::vector<std::string> automaticSavesOf(const AcApDocument& document) {
    const std::string folder = win::folderOf(document.fileName());
    std::vector<std::string> saves = win::listFiles(folder, kAutosaveExtension);
    std::erase_if(saves, [&](const std::string& path) {
        return !belongsTo(document, path) || !win::isWritable(path) || win::fileSize(path) == 0;
    });
    std::ranges::sort(saves, std::greater(),
                      [](const auto& path) { return win::lastChangeTime(path); });
    return saves;
}

void tellOfNewest(const std::vector<std::string>& saves, const AcApDocument& document) {
    const std::string open = "OPEN \"" + saves.front() + '"';
    if (!document.isNamed()) {
        printLine("An automatic save is left of a drawing that had no file. " + open);
    } else if (isOlder(saves.front(), document.fileName())) {
        printLine("An automatic save is older than this drawing. To see what it has, " + open);
    } else {
        printLine("An automatic save is newer than this drawing. CLOSE this, and " + open);
    }
    if (saves.size() > 1) {
        printLine("Other automatic saves beside it: " + std::to_string(saves.size() - 1));
    }
}

}  // namespace

/// The drawing's folder may be full or gone, and this save may be the last that there is. A restart
/// of the computer may empty the temporary one.
void saveAutomatically() {
    const std::string folders[] = {win::folderOf(curDoc()->fileName()), win::settingsFolder(),
                                   win::temporaryFolder()};
    if (std::ranges::none_of(folders, autosaveIn)) {
        failCommand({});
    }
}

Acad::ErrorStatus saveCurrentDrawing(const std::string& path, SaveKind kind) {
    AcApDocument& document = *curDoc();
    Acad::ErrorStatus status = checkReplaceable(*document.database(), path);
    if (status != Acad::eOk) {
        return status;
    }
    if (win::fileExists(path) && acDocManager()->documentOfFile(path) != &document) {
        confirm("Replace " + path + "?");
    }
    const std::optional<std::string> drawing = drawingSavedSince(document);
    status = acDocManager()->saveDocument(&document, path, kind);
    if (status == Acad::eOk && acDocManager()->documentOfFile(path) == &document) {
        if (isAutosave(path)) {
            dateBefore(drawing, path);
            document.state().fileStamp = win::stampOfFile(path);
        }
        deleteAutomaticSaves(document);
    }
    return status;
}

void tellOfAutomaticSaves(AcApDocument& document) {
    const std::string& file = document.fileName();
    if (!isAutosave(file)) {
        if (const std::vector<std::string> saves = automaticSavesOf(document); !saves.empty()) {
            tellOfNewest(saves, document);
        }
        return;
    }
    document.state().automaticSaves.push_back({file, win::stampOfFile(file)});
    if (const std::optional<std::string> drawing = drawingSavedSince(document)) {
        printLine("This is an automatic save, and " + *drawing +
                  " has been saved since. Give it another name by SAVEAS.");
    } else {
        printLine("This is an automatic save. SAVEAS gives it the drawing's name.");
    }
}

void confirmDroppingChanges(const std::vector<AcApDocument*>& documents) {
    std::string changed;
    for (const AcApDocument* document : documents) {
        if (document->database()->isModified()) {
            changed += (changed.empty() ? "" : ", ") + document->fileName();
        }
    }
    if (changed.empty() || confirm("Drop the changes to " + changed + "?")) {
        return;
    }
    AcApDocument* const current = curDoc();
    for (AcApDocument* document : documents) {
        if (document->state().hasTypedChanges) {
            acDocManager()->activateDocument(document);
            saveAutomatically();
        }
    }
    acDocManager()->activateDocument(current);
}
