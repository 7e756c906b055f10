#pragma once

#include <cstdint>

#include "project/project_record.h"

class AcDbDatabase;
class ZIRNProject;

/// Keeps a drawing's live project in step with its stored one.
///
/// Viewport options and the option for references also lie in *data records*, which are all that a
/// drawing without a stored project has.
class ProjectKeeper {
public:
    explicit ProjectKeeper(ZIRNProject& live);

    /// False when the drawing has no stored project that this release understands.
    bool load(AcDbDatabase* database);
    /// See `ZIRNProject::storeToDrawing`.
    bool store(bool create);
    /// Costs next to nothing when there are none.
    void storeChanges();
    /// False after an undo of the stored project, or of its making or removal.
    bool isRecordAsLeft() const;
    void followUndo();
    /// Empties name and number in the stored project, unless that has been removed.
    void disconnect();
    /// The live project is as good as new, and stems from no stored one.
    void forgetRecord();
    void markConverted() { converted_ = true; }

private:
    bool mayStore() const;
    void noteInStep();
    ProjectRecord withChanges(ProjectRecord stored) const;
    bool differsFrom(const ProjectRecord& record) const;
    void keepOnlyUsersSettings();
    void takeDataRecords();
    void storeDataRecords() const;
    bool createRecord();
    bool updateRecord(AcDbObjectId recordId, bool forSaving);

    ZIRNProject& live_;
    bool converted_ = false;

    // As of the last load or store.
    ProjectRecord recordInStep_;
    ustr secondNameInStep_;
    std::uint64_t storedRevision_ = 0;  ///< 0 without a stored project.
};
