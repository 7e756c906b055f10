/*
 * Opens, saves, locks and closes the editor's drawings and keeps one of them current together with
 * the working database. A drawing is first adopted into the list, then filled from its file, then
 * presented to reactors and modules. These may call back into the manager, so a hold that counts
 * like a running command keeps the document from being closed meanwhile. Closing, a failed reading
 * and the host's exit all end in the same discard step.
 */
#include "platform/host/editor/documents.h"

#include "platform/host/database/file/drawing_file.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/autosave_names.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/module_messages.h"
#include "platform/windows/paths.h"

#include <algorithm>
#include <utility>

namespace {

std::optional<win::FileClaim> claimForDocument(const std::string& path) {
    return win::FileClaim::take(path, win::FileAccess::Write, win::ShareMode::DenyWrite);
}

std::optional<win::FileLock> lockForDocument(const std::string& path) {
    return win::FileLock::take(path, win::FileLock::Kind::Shared);
}

Acad::ErrorStatus refuse(std::string_view action, const std::string& path,
                         Acad::ErrorStatus status) {
    printLine("Cannot " + std::string(action) + " " + path + ": " + acadErrorStatusText(status) +
              ".");
    return status;
}

}  // namespace

AcApDocument::AcApDocument(std::unique_ptr<AcDbDatabase> database, std::string fileName, bool named)
    : database_(std::move(database)),
      state_(std::make_unique<DocumentState>()),
      fileName_(std::move(fileName)),
      named_(named) {
    // Evaluated when it is called, so it follows later changes of the current document and of the
    // locks. It keeps the document's address, which stays the same because the manager holds
    // documents by pointer.
    database_->setWriteGate(
        [this] { return curDoc() == this || isLocked() ? Acad::eOk : Acad::eLockViolation; });
}

// Defined here because the unique_ptr can delete a DocumentState only where that type is complete.
AcApDocument::~AcApDocument() = default;

AcDbTransactionManager* AcApDocument::transactionManager() const {
    return database_->transactionManager();
}

bool AcApDocument::isOvertakenBy(const std::string& file) const {
    const std::optional<win::FileStamp> present = win::stampOfFile(file);
    if (!isNamed() || !present) {
        return false;
    }
    if (win::isSamePath(file, fileName())) {
        // Without a stored stamp the file counts as overtaken as soon as it exists, since an empty
        // optional differs from a filled one.
        return present != state().fileStamp;
    }
    // An open automatic save is also compared with the drawing it belongs to. That one counts when
    // it changed later than the save and its stamp is not among the copies: a save of 10:00 is
    // overtaken by a drawing of 10:05, not by one of 9:55.
    const std::optional<std::string> drawing =
        isAutosave(fileName()) ? drawingOf(fileName()) : std::nullopt;
    return drawing && win::isSamePath(file, *drawing) &&
           win::lastChangeTime(fileName()) < win::lastChangeTime(file) &&
           !std::ranges::count(state().copies, *present);
}

/// Keeps a document from being closed by the modules that are called about it.
class AcApDocManager::Hold {
public:
    // A count rather than a flag, so holds nest with each other and with running commands.
    explicit Hold(AcApDocument& document) : document_(document) { ++document_.commandCount_; }
    ~Hold() { --document_.commandCount_; }
    Hold(const Hold&) = delete;
    Hold& operator=(const Hold&) = delete;

private:
    AcApDocument& document_;
};

std::vector<AcApDocument*> AcApDocManager::documents() const {
    std::vector<AcApDocument*> all;
    for (const auto& document : documents_) {
        all.push_back(document.get());
    }
    return all;
}

AcApDocument* AcApDocManager::document(const AcDbDatabase* database) const {
    for (const auto& document : documents_) {
        if (document->database() == database) {
            return document.get();
        }
    }
    return nullptr;
}

AcApDocument* AcApDocManager::documentOfFile(std::string_view path) const {
    for (const auto& document : documents_) {
        // An unnamed drawing only has a proposed name, which must not be taken for a real file at
        // that path.
        if (document->isNamed() && win::isSamePath(document->fileName(), path)) {
            return document.get();
        }
    }
    return nullptr;
}

// Compares addresses without reading the document, so a pointer to one that was closed meanwhile,
// or null, can be asked about.
bool AcApDocManager::holds(const AcApDocument* document) const {
    return std::any_of(documents_.begin(), documents_.end(),
                       [&](const auto& each) { return each.get() == document; });
}

Acad::ErrorStatus AcApDocManager::activateDocument(AcApDocument* document) {
    if (!holds(document)) {
        return Acad::eNoDocument;
    }
    // Exchanged before the notification, so a reactor that asks for the current document gets the
    // new one.
    const bool isAnother = std::exchange(current_, document) != document;
    // Done even when the document was current already, since the working database can be set apart
    // from it.
    acdbSetWorkingDatabase(document->database());
    if (isAnother) {
        const Hold hold(*document);
        acedEditor()->notify("documentActivated", [&](AcEditorReactor& reactor) {
            reactor.documentActivated(document->database());
        });
    }
    return Acad::eOk;
}

Acad::ErrorStatus AcApDocManager::lockDocument(AcApDocument* document, AcAp::DocLockMode,
                                               std::string_view, std::string_view, bool) {
    if (!holds(document)) {
        return Acad::eNoDocument;
    }
    if (document->refusesLocks_) {
        return Acad::eLockViolation;
    }
    // Only the first lock on a document that is not current opens an undo record. The flag
    // remembers this, because the document may have become current by the time of the last unlock.
    // With two nested locks, 0 to 1 opens the record, 1 to 2 does not.
    if (document->lockCount_++ == 0 && document != current_) {
        document->state().lockHoldsRecord = true;
        document->database()->undoHistory().beginRecord();
    }
    return Acad::eOk;
}

Acad::ErrorStatus AcApDocManager::unlockDocument(AcApDocument* document) {
    if (!holds(document)) {
        return Acad::eNoDocument;
    }
    if (document->lockCount_ == 0) {
        return Acad::eLockViolation;
    }
    // The flag is looked at and cleared only when the count reaches zero, so an inner unlock
    // leaves the record open and the last one ends it once.
    if (--document->lockCount_ == 0 && std::exchange(document->state().lockHoldsRecord, false)) {
        document->database()->undoHistory().endRecord();
    }
    return Acad::eOk;
}

int AcApDocManager::totalLockCount() const {
    int count = 0;
    for (const auto& document : documents_) {
        count += document->lockCount();
    }
    return count;
}

AcApDocument* AcApDocManager::newDocument() {
    // The number is not given back: when Drawing1.dwg has been closed, the next new drawing is
    // still Drawing2.dwg.
    const std::string name = win::fullPath("Drawing" + std::to_string(++unnamedCount_) + ".dwg");
    AcApDocument* document =
        adopt(std::make_unique<AcApDocument>(std::make_unique<AcDbDatabase>(), name, false));
    present(*document);
    return document;
}

Acad::ErrorStatus AcApDocManager::openDocument(std::string_view path) {
    const std::string fileName = win::fullPath(path);
    if (AcApDocument* open = documentOfFile(fileName)) {
        return activateDocument(open);
    }
    std::optional<win::FileLock> lock = lockForDocument(fileName);
    // Taken before the load, so that what somebody else saves during or after it differs from the
    // stamp and is noticed by isOvertakenBy.
    const std::optional<win::FileStamp> stamp = win::stampOfFile(fileName);
    DrawingFile file;
    // A return here or at the claim leaves the manager as it was: nothing has been adopted, and
    // the lock ends with its scope.
    if (const Acad::ErrorStatus status = file.load(fileName); status != Acad::eOk) {
        return status;
    }
    std::optional<win::FileClaim> claim = claimForDocument(fileName);
    if (!claim) {
        return refuse("open", fileName, Acad::eFileAccessErr);
    }

    // Made without default contents, since the file brings its own.
    auto made =
        std::make_unique<AcApDocument>(std::make_unique<AcDbDatabase>(false), fileName, true);
    // Still needed after the owning pointer has been moved into adopt.
    AcApDocument* const document = made.get();
    document->state().claim = std::move(claim);
    document->state().lock = std::move(lock);
    document->state().fileStamp = stamp;
    document->database()->setFilename(fileName);
    document->database()->setOriginalFileName(fileName);

    // Adopting makes the new document current, so the one to go back to after a failure is noted
    // first.
    AcApDocument* const previous = current_;
    try {
        adopt(std::move(made));
        const Acad::ErrorStatus status = file.readInto(*document->database());
        if (status == Acad::eOk) {
            present(*document);
        } else {
            discard(document, previous);
        }
        return status;
    } catch (...) {
        // Half a drawing under the file's name would be saved over the whole.
        if (holds(document)) {
            discard(document, previous);
        }
        throw;
    }
}

AcApDocument* AcApDocManager::adopt(std::unique_ptr<AcApDocument> document) {
    documents_.push_back(std::move(document));
    // Has to follow the insertion, because activateDocument refuses a document that is not in the
    // list.
    activateDocument(documents_.back().get());
    return current_;
}

/// Undo starts only afterwards, or the first U would take back what the modules have converted.
void AcApDocManager::present(AcApDocument& document) {
    AcDbDatabase& database = *document.database();
    const Hold hold(document);
    if (document.isNamed()) {
        acedEditor()->notify("dwgFileOpened", [&](AcEditorReactor& reactor) {
            reactor.dwgFileOpened(&database, document.fileName());
        });
        // References are resolved before the modules hear of the drawing, so they find it with its
        // references already dealt with.
        resolveXrefs(database);
    }
    ModuleMessages::announceDrawing(document);
    acedRegen();
    database.undoHistory().setEnabled(true);
    // Comes last, so that what reactors, references and modules have changed up to here is not
    // taken for unsaved work.
    database.setModified(false);
}

Acad::ErrorStatus AcApDocManager::saveDocument(AcApDocument* document, std::string_view path,
                                               SaveKind kind) {
    if (!holds(document)) {
        return Acad::eNoDocument;
    }
    const std::string fileName = win::fullPath(path);
    const AcApDocument* owner = documentOfFile(fileName);
    // The document may write over its own file, but not over one that another open document stands
    // for.
    if (owner && owner != document) {
        return refuse("save", fileName, Acad::eFileAccessErr);
    }
    const Acad::ErrorStatus status = write(*document, fileName, kind);
    // A copy written to the document's own file is in effect a plain save and clears the change
    // marks. A copy to another path leaves name and marks alone.
    if (status == Acad::eOk && (kind != SaveKind::kCopy || owner)) {
        document->fileName_ = fileName;
        document->named_ = true;
        if (!owner) {
            document->state().fileStamp = win::stampOfFile(fileName);
        }
        document->database()->setFilename(fileName);
        document->database()->setModified(false);
        document->state().hasTypedChanges = false;
    }
    if (document->isNamed()) {
        // Renewed after a failed save as well. The old claim has to go first, because it denies
        // others the write access that the new one asks for.
        document->state().claim.reset();
        document->state().claim = claimForDocument(document->fileName());
        document->state().lock = lockForDocument(document->fileName());
    }
    return status;
}

/// The document is current meanwhile, because the modules prepare only that one for saving.
Acad::ErrorStatus AcApDocManager::write(AcApDocument& document, const std::string& fileName,
                                        SaveKind kind) {
    AcApDocument* previous = current_;
    activateDocument(&document);
    const Hold hold(document);
    const UnaskedChange unasked(*document.database());
    // Brings the editor's viewports into the drawing's table, or the file would get the views of
    // an earlier moment.
    Acad::ErrorStatus status = acedVports2VportTableRecords();
    if (status != Acad::eOk) {
        refuse("save", fileName, status);
    } else {
        const bool isForPreviousRelease = kind == SaveKind::kPreviousRelease;
        status =
            saveDrawing(*document.database(), fileName,
                        isForPreviousRelease ? ReleaseLayout::Previous : ReleaseLayout::Current);
    }
    // Does nothing if that document was closed meanwhile, as activateDocument first looks for it
    // in the list.
    activateDocument(previous);
    return status;
}

Acad::ErrorStatus AcApDocManager::closeDocument(AcApDocument* document) {
    if (!holds(document)) {
        return Acad::eNoDocument;
    }
    if (document->isLocked()) {
        printLine("Cannot close " + document->fileName() + ": it is in use.");
        return Acad::eLockViolation;
    }
    discard(document, current_);
    return Acad::eOk;
}

void AcApDocManager::closeAll() {
    // Goes from the last opened to the first and does not ask for locks. Each round makes the last
    // remaining drawing current, which is the next to go.
    while (!documents_.empty()) {
        discard(documents_.back().get(), nullptr);
    }
}

bool AcApDocManager::hasUnsavedChanges() const {
    return std::any_of(documents_.begin(), documents_.end(),
                       [](const auto& document) { return document->database()->isModified(); });
}

void AcApDocManager::discard(AcApDocument* document, AcApDocument* nextCurrent) {
    // Handlers that run while the database is destroyed thus find its own document current.
    activateDocument(document);
    {
        // In a scope of its own, because its destructor writes to the document, which is erased
        // further down.
        const Hold hold(*document);
        // Not `reset`: the handlers of `databaseToBeDestroyed` still ask the document for it.
        delete document->database_.get();
        // The database is deleted already; this only clears the pointer, so that it is not deleted
        // a second time.
        static_cast<void>(document->database_.release());
    }
    // Cleared before the erasing, so that current_ does not point to a dead document. The next
    // activation then counts as a change and notifies the reactors.
    current_ = nullptr;
    acdbSetWorkingDatabase(nullptr);
    // Asked after the handlers have run, since they may have closed that document too. With A, B
    // and C open, closing C goes back to A if A was current, but to B, the last in the list, if C
    // itself was.
    const bool nextStays = nextCurrent != document && holds(nextCurrent);
    std::erase_if(documents_, [&](const auto& each) { return each.get() == document; });
    if (!documents_.empty()) {
        activateDocument(nextStays ? nextCurrent : documents_.back().get());
    }
}

AcApDocManager* acDocManager() {
    return &editorState().documents;
}

AcApDocument* curDoc() {
    return acDocManager()->curDocument();
}

// Null, as when no drawing is open, gives eNoDocument, so callers have to look at the status
// before they write.
DocumentLock::DocumentLock(AcApDocument* document)
    : document_(document), status_(acDocManager()->lockDocument(document)) {}

DocumentLock::~DocumentLock() {
    // Unlocking after a refusal would take away a lock that somebody else holds.
    if (status_ == Acad::eOk) {
        acDocManager()->unlockDocument(document_);
    }
}
