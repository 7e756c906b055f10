#include "platform/host/commands/automatic_save.h"

#include <string>
#include <utility>

#include "platform/host/database/database.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "platform/windows/temporary_file.h"

namespace {

constexpr std::string_view kAutosaveExtension = ".sv$";
/// Between the drawing's name and the extension; `win::createTemporaryFile` draws them.
constexpr std::size_t kChanceCharacters = 6;

/// The drawing's name, cut short where a file's name would have no room for what is added to it.
std::string autosavePrefix(std::string stem) {
    constexpr std::size_t kMostBytes = 200;
    const auto isInsideCharacter = [&](std::size_t at) { return (stem[at] & 0xC0) == 0x80; };
    if (stem.size() > kMostBytes) {
        std::size_t end = kMostBytes;
        while (end > 0 && isInsideCharacter(end)) {
            --end;
        }
        stem.resize(end);
    }
    return stem + '_';
}

/// Others may write into the folder too. So each save makes a file of its own, under a name that
/// nobody can foresee, and never writes to one that it finds.
bool autosaveIn(const std::string& folder) {
    win::TemporaryFile file(autosavePrefix(win::stemOf(curDoc()->fileName())), folder,
                            kAutosaveExtension);
    if (!file) {
        printLine("Cannot make a file in " + folder);
        return false;
    }
    if (acDocManager()->saveDocument(curDoc(), file.path(), SaveKind::kCopy) != Acad::eOk) {
        return false;
    }
    const std::string path = file.keep();
    printLine("Automatic save to " + path);
    deleteAutomaticSave(*curDoc());
    curDoc()->state().automaticSave = {path, win::stampOfFile(path)};
    return true;
}

bool isAutosave(const std::string& path) {
    return win::equalsIgnoringCase(win::extensionOf(path), kAutosaveExtension);
}

bool isAutosaveOf(const std::string& drawing, const std::string& path) {
    const std::string stem = win::stemOf(path);
    return stem.size() > kChanceCharacters &&
           win::equalsIgnoringCase(stem.substr(0, stem.size() - kChanceCharacters),
                                   autosavePrefix(win::stemOf(drawing)));
}

}  // namespace

/// Beside the drawing it outlives a restart of the computer, which may empty the temporary folder.
/// But the drawing's may be full or gone, and this save may be the last that there is.
void saveAutomatically() {
    if (!autosaveIn(win::folderOf(curDoc()->fileName())) && !autosaveIn(win::temporaryFolder())) {
        failCommand({});
    }
}

/// Spares a file that somebody has opened or changed since: it may hold what is nowhere else.
void deleteAutomaticSave(AcApDocument& document) {
    const auto save = std::exchange(document.state().automaticSave, std::nullopt);
    if (save && win::stampOfFile(save->path) == save->stamp && !win::FileLock::isHeld(save->path)) {
        win::deleteFile(save->path);
    }
}

void tellOfAutomaticSaves(AcApDocument& document) {
    const std::string& drawing = document.fileName();
    for (const std::string& path : win::listFiles(win::folderOf(drawing), kAutosaveExtension)) {
        if (isAutosaveOf(drawing, path) && win::isWritable(path) &&
            win::lastChangeTime(path) >= win::lastChangeTime(drawing)) {
            printLine("An automatic save is newer than this drawing. CLOSE this, and OPEN " + path);
        }
    }
    if (isAutosave(drawing)) {
        printLine("This is an automatic save. SAVEAS gives it the drawing's name.");
        document.state().automaticSave = {drawing, win::stampOfFile(drawing)};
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
