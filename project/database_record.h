#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/host/database/handle.h"
#include "platform/libraries/util/strings.h"
#include "platform/libraries/zor/project_binding.h"
#include "project/command_settings.h"
#include "project/edit_collectors.h"
#include "project/viewports/picture_settings.h"

class AcDbDatabase;
class ZIRNDatabaseReactor;
class ZIRNProject;

/// A file under another name than the drawing's, until the command that has written it ends. The
/// drawing may have taken that name by then, or goes on under its own.
struct OtherFile {
    std::string name;
    ustr formerProjectFile;  ///< `Var::kProjectFile` as it was before.
};

/// A name under which the drawing was opened or saved, and the section marks that it had then.
struct FileWithMarks {
    ustr file;
    std::vector<AcDbHandle> marks;
};

/// What lives exactly as long as an open drawing: its live project, the binding to its project
/// files, and the state of running edits. A collector is null unless its command runs.
struct DatabaseRecord {
    /// Attaches the reactor, which stays until the record goes.
    explicit DatabaseRecord(AcDbDatabase& database);
    ~DatabaseRecord();

    /// While it holds, pathway objects ignore transforms and nothing may be cloned.
    bool isScaling() const { return !scalingCommand.empty(); }
    bool isMirroring() const { return mirroring; }
    void setWarningsPending(bool pending) { warningsPending = pending; }
    /// For the first transform of a copied pathway object: see `ICloneTracker`.
    void transformClonedPackageMembers(const AcGeMatrix3d& matrix);

    ProjectBinding binding;
    std::unique_ptr<ZIRNProject> project;
    std::unique_ptr<ZIRNDatabaseReactor> reactor;

    std::unique_ptr<IEraseCollector> eraseInfo;
    std::unique_ptr<IMoveCollector> stretchInfo;
    std::unique_ptr<IMoveCollector> moveInfo;
    std::unique_ptr<IMoveCollector> mirrorInfo;
    std::unique_ptr<ICopyCollector> copyInfo;
    std::unique_ptr<IOopsCollector> oopsInfo;
    /// Fed by the exploding entities themselves.
    std::unique_ptr<IEraseCollector> explodeInfo;
    std::unique_ptr<ICloneTracker> cloneTracker;

    /// As of the last host command that ended, or product command that began, without another
    /// product command running.
    CommandSettings usersSettings;
    std::optional<PictureSettings> savedPictures;  ///< As of the last save.
    bool takenIn = false;  ///< The project is loaded and the conversions have run, or never will.
    /// How many steps of U know the parts without the project that was restored since.
    std::optional<std::size_t> stepsWithoutProject;
    bool wasAskedForProject = false;
    std::optional<OtherFile> otherFile;
    /// The drawing's names, the last first. No undo reaches them.
    std::vector<FileWithMarks> filesWithMarks;
    std::optional<FileWithMarks> fileBeingWritten;
    /// It counts once the drawing has that name.
    std::optional<FileWithMarks> lastSave;
    std::string settledProject;  ///< Its file, as of the end of the last command.
    std::string scalingCommand;  ///< SCALE or MOCORO while one of them runs.
    bool copyLinkRunning = false;
    bool gripOrDropRunning = false;
    bool pasteRunning = false;
    bool mirroring = false;
    bool explodePending = false;  ///< `explodeInfo` has not been applied yet.
    bool productExplodeRunning = false;
    bool warningsPending = false;  ///< The warnings are shown when the command ends.
};

// In all three, null is the working database.

/// Nothing happens when the drawing has one. A new record turns the command echo off.
void createDatabaseRecord(AcDbDatabase* database = nullptr);
/// Never creates one.
DatabaseRecord* findDatabaseRecord(const AcDbDatabase* database = nullptr);
/// For every database that the host destroys: drops its record, and its project if it was an
/// external reference.
void destroyDatabaseRecord(const AcDbDatabase* database = nullptr);

/// For the module's unloading, while the drawings are still there: waits for the warning
/// indicator, and drops all records, cached projects, makers and viewport lists.
void shutDownProjects();
