// Making, opening, saving and closing drawings. The document manager prints why it refuses.

#include "platform/host/commands/automatic_save.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/windows/paths.h"

namespace {

constexpr std::string_view kDrawingExtension = ".dwg";

void failUnlessOk(Acad::ErrorStatus status) {
    if (status != Acad::eOk) {
        // The message is left empty so that the reason is not given twice.
        failCommand({});
    }
}

void saveTo(const std::string& path, SaveKind kind) {
    failUnlessOk(saveCurrentDrawing(path, kind));
}

void newDrawing() {
    tellOfAutomaticSaves(*acDocManager()->newDocument());
}

void openDrawing() {
    const std::string path = askFileName("Drawing to open: ", kDrawingExtension);
    // Must be found out before the opening, after which the file has a document in either case.
    const bool isOpenAlready = acDocManager()->documentOfFile(path);
    failUnlessOk(acDocManager()->openDocument(path));
    // A drawing that was open already has not just been opened, so it is not reported on again.
    if (!isOpenAlready) {
        tellOfAutomaticSaves(*curDoc());
    }
}

void closeDrawing() {
    AcApDocument* document = acDocManager()->document(&currentDrawing());
    // Comes before the closing, because a person who declines cancels the command here and the
    // drawing stays open.
    confirmDroppingChanges({document});
    failUnlessOk(acDocManager()->closeDocument(document));
}

void saveAs() {
    const std::string answer = askWord("Save as [Previous]: ");
    if (answer.empty()) {
        failCommand("A file name is needed.");
    }
    // Only these spellings are the option, since any shorter one may well be a file name.
    const std::string option = win::toUpper(answer);
    // The answer is compared in capitals: `_p` is the option, while `p` saves to a file named p.
    // The option then asks for its file name in a second question.
    if (option == "PREVIOUS" || option == "_PREVIOUS" || option == "_P") {
        saveTo(askFileName("Save for the previous release as: ", kDrawingExtension),
               SaveKind::kPreviousRelease);
    } else {
        // The answer itself is the name here, completed with the extension where the option's
        // branch asks for one.
        saveTo(fullFileName(answer, kDrawingExtension), SaveKind::kRename);
    }
}

void quickSave() {
    // A drawing without a name has no file to go to, so it takes the way of SAVEAS, with its
    // questions. A named one is saved under its own name without a question for it.
    if (curDoc()->isNamed()) {
        saveTo(curDoc()->fileName(), SaveKind::kRename);
    } else {
        saveAs();
    }
}

void saveCopy() {
    saveTo(askFileName("Save a copy as: ", kDrawingExtension), SaveKind::kCopy);
}

const BuiltInCommands kCommands{
    {"NEW", newDrawing, BuiltInCommand::kNeedsNoDrawing},
    {"OPEN", openDrawing, BuiltInCommand::kNeedsNoDrawing},
    {"CLOSE", closeDrawing, BuiltInCommand::kNeedsNoDrawing},
    {"QSAVE", quickSave},
    {"SAVE", saveCopy},
    {"SAVEAS", saveAs},
    {"AUTOSAVE", saveAutomatically, BuiltInCommand::kUnannounced},
};

}  // namespace
