#pragma once

#include "platform/host/error_status.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class AcDbDatabase;
class AcDbTransactionManager;
struct DocumentState;

namespace AcAp {
enum DocLockMode { kWrite = 4 };
}

/// A drawing that is open in the editor. It owns its database.
class AcApDocument {
public:
    AcApDocument(std::unique_ptr<AcDbDatabase> database, std::string fileName, bool named);
    ~AcApDocument();

    AcDbDatabase* database() const { return database_.get(); }
    AcDbTransactionManager* transactionManager() const;

    /// The full Windows path; "Drawing1.dwg" in the working folder while it has not been saved.
    const std::string& fileName() const { return fileName_; }
    bool isNamed() const { return named_; }
    /// The file has this drawing's name, and what somebody else has saved there since the drawing
    /// was read or written. An automatic save also has the name of the drawing beside it.
    bool isOvertakenBy(const std::string& file) const;

    /// Locked by `lockDocument` or held by a running command.
    bool isLocked() const { return lockCount_ > 0 || commandCount_ > 0; }
    bool isInCommand() const { return commandCount_ > 0; }
    /// Counts the locks of `lockDocument` alone.
    int lockCount() const { return lockCount_; }
    /// Makes `lockDocument` fail, so that a test reaches its caller's error path.
    void refuseLocks(bool refuse) { refusesLocks_ = refuse; }

    /// The editor's own: viewports, variables, functions.
    DocumentState& state() const { return *state_; }

private:
    friend class AcApDocManager;
    friend class CommandBracket;

    std::unique_ptr<AcDbDatabase> database_;
    std::unique_ptr<DocumentState> state_;
    std::string fileName_;
    bool named_;
    bool refusesLocks_ = false;
    int lockCount_ = 0;
    int commandCount_ = 0;
};

/// What a save is for.
enum class SaveKind {
    kRename,           ///< The document takes the name of the file.
    kCopy,             ///< The document keeps its name.
    kPreviousRelease,  ///< As `kRename`, in the layout that the modules' last release reads.
};

/// Owns the open drawings. Paths may be relative to the working folder and have either slash.
/// A failure is reported on the command line with file and reason, and changes nothing.
class AcApDocManager {
public:
    /// Null while no drawing is open.
    AcApDocument* curDocument() const { return current_; }
    /// In the order of opening.
    std::vector<AcApDocument*> documents() const;
    /// Null for a side database.
    AcApDocument* document(const AcDbDatabase* database) const;
    /// The document that has this file open, however the path is spelt.
    AcApDocument* documentOfFile(std::string_view path) const;

    /// Makes the document current and its database the working one.
    Acad::ErrorStatus activateDocument(AcApDocument* document);

    /// Locks nest. Only the current document can be written to without one.
    Acad::ErrorStatus lockDocument(AcApDocument* document, AcAp::DocLockMode mode = AcAp::kWrite,
                                   std::string_view globalCommand = {},
                                   std::string_view localCommand = {}, bool prompt = false);
    Acad::ErrorStatus unlockDocument(AcApDocument* document);
    int totalLockCount() const;

    /// Both make the drawing current. A file that is open already is only activated.
    AcApDocument* newDocument();
    Acad::ErrorStatus openDocument(std::string_view path);

    Acad::ErrorStatus saveDocument(AcApDocument* document, std::string_view path,
                                   SaveKind kind = SaveKind::kRename);
    /// Drops unsaved changes without asking. Refused while the document is locked.
    Acad::ErrorStatus closeDocument(AcApDocument* document);
    /// For the host's exit: closes locked documents too.
    void closeAll();
    bool hasUnsavedChanges() const;

private:
    friend class CommandBracket;
    class Hold;

    AcApDocument* adopt(std::unique_ptr<AcApDocument> document);
    void present(AcApDocument& document);
    Acad::ErrorStatus write(AcApDocument& document, const std::string& fileName, SaveKind kind);
    void discard(AcApDocument* document, AcApDocument* nextCurrent);
    bool holds(const AcApDocument* document) const;

    std::vector<std::unique_ptr<AcApDocument>> documents_;
    AcApDocument* current_ = nullptr;
    int unnamedCount_ = 0;
};

AcApDocManager* acDocManager();

/// Null while no drawing is open.
AcApDocument* curDoc();

/// Holds a write lock on a document for a scope.
class DocumentLock {
public:
    explicit DocumentLock(AcApDocument* document = curDoc());
    ~DocumentLock();
    DocumentLock(const DocumentLock&) = delete;
    DocumentLock& operator=(const DocumentLock&) = delete;

    Acad::ErrorStatus status() const { return status_; }
    explicit operator bool() const { return status_ == Acad::eOk; }

private:
    AcApDocument* document_;
    Acad::ErrorStatus status_;
};
