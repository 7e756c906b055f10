// Making, opening, saving and closing drawings. The document manager prints why it refuses.

#include "platform/host/database/database.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

#include <new>
#include <utility>

namespace {

constexpr std::string_view kDrawingExtension = ".dwg";
constexpr std::string_view kAutosaveExtension = ".sv$";

void failUnlessOk(Acad::ErrorStatus status) {
    if (status != Acad::eOk) {
        failCommand({});
    }
}

void saveTo(const std::string& path, SaveKind kind) {
    if (win::fileExists(path) && acDocManager()->documentOfFile(path) != curDoc()) {
        confirm("Replace " + path + "?");
    }
    failUnlessOk(acDocManager()->saveDocument(curDoc(), path, kind));
}

void newDrawing() {
    acDocManager()->newDocument();
}

void openDrawing() {
    failUnlessOk(acDocManager()->openDocument(askFileName("Drawing to open: ", kDrawingExtension)));
}

void closeDrawing() {
    if (currentDrawing().isModified()) {
        confirm("Drop the changes to " + curDoc()->fileName() + "?");
    }
    failUnlessOk(acDocManager()->closeDocument(curDoc()));
}

void saveAs() {
    const std::string answer = askWord("Save as [Previous]: ");
    if (answer.empty()) {
        failCommand("A file name is needed.");
    }
    // Only these spellings are the option, since any shorter one may well be a file name.
    const std::string option = win::toUpper(answer);
    if (option == "PREVIOUS" || option == "_PREVIOUS" || option == "_P") {
        saveTo(askFileName("Save for the previous release as: ", kDrawingExtension),
               SaveKind::kPreviousRelease);
    } else {
        saveTo(fullFileName(answer, kDrawingExtension), SaveKind::kRename);
    }
}

void quickSave() {
    if (curDoc()->isNamed()) {
        saveTo(curDoc()->fileName(), SaveKind::kRename);
    } else {
        saveAs();
    }
}

void saveCopy() {
    saveTo(askFileName("Save a copy as: ", kDrawingExtension), SaveKind::kCopy);
}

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

/// A new file, which goes again unless it is kept.
class AutosaveFile {
public:
    AutosaveFile(const std::string& stem, const std::string& folder)
        : path_(win::createTemporaryFile(autosavePrefix(stem), folder, kAutosaveExtension)) {}
    ~AutosaveFile() {
        try {
            if (path_) {
                win::deleteFile(*path_);
            }
        } catch (const std::bad_alloc&) {}  // Then it stays.
    }
    AutosaveFile(const AutosaveFile&) = delete;
    AutosaveFile& operator=(const AutosaveFile&) = delete;

    const std::optional<std::string>& path() const { return path_; }
    std::string keep() { return *std::exchange(path_, std::nullopt); }

private:
    std::optional<std::string> path_;
};

/// Spares a file that somebody has opened or changed since: it may hold what is nowhere else.
void deleteAutosave(const AutomaticSave& save) {
    if (win::stampOfFile(save.path) == save.stamp && !win::FileLock::isHeld(save.path)) {
        win::deleteFile(save.path);
    }
}

/// Others may write into the folder too. So each save makes a file of its own, under a name that
/// nobody can foresee, and never writes to one that it finds.
bool autosaveIn(const std::string& folder) {
    AutosaveFile file(win::stemOf(curDoc()->fileName()), folder);
    if (!file.path()) {
        printLine("Cannot make a file in " + folder);
        return false;
    }
    if (acDocManager()->saveDocument(curDoc(), *file.path(), SaveKind::kCopy) != Acad::eOk) {
        return false;
    }
    const std::string path = file.keep();
    printLine("Automatic save to " + path);
    const auto earlier =
        std::exchange(curDoc()->state().automaticSave, AutomaticSave{path, win::stampOfFile(path)});
    if (earlier) {
        deleteAutosave(*earlier);
    }
    return true;
}

/// The temporary folder may be full or gone, and this save may be the last that there is.
void autosave() {
    if (!autosaveIn(win::temporaryFolder()) && !autosaveIn(win::folderOf(curDoc()->fileName()))) {
        failCommand({});
    }
}

const BuiltInCommands kCommands{
    {"NEW", newDrawing, BuiltInCommand::kNeedsNoDrawing},
    {"OPEN", openDrawing, BuiltInCommand::kNeedsNoDrawing},
    {"CLOSE", closeDrawing, BuiltInCommand::kNeedsNoDrawing},
    {"QSAVE", quickSave},
    {"SAVE", saveCopy},
    {"SAVEAS", saveAs},
    {"AUTOSAVE", autosave, BuiltInCommand::kUnannounced},
};

}  // namespace
