#pragma once

#include <cstdint>

#include "project/project_record.h"

class AcDbDatabase;
class ZIRNProject;

/// Keeps a live project in step with the records of its drawing.
///
/// The *project record* holds all of it. Viewport options and the option for references also lie
/// in *data records*, which are all that a drawing without a project record has.
class ProjectKeeper {
public:
    explicit ProjectKeeper(ZIRNProject& live);

    /// False when the drawing has no project record that this release understands.
    bool load(AcDbDatabase* database);
    /// See `ZIRNProject::storeToDrawing`.
    bool store(bool create);
    /// Costs next to nothing when there are none.
    void storeChanges();
    /// False after an undo of the project record, or of its making or removal.
    bool isRecordAsLeft() const;
    void followUndo();
    /// Empties name and number in the project record, unless that has been removed.
    void disconnect();
    /// The live project is as good as new, and stems from no record.
    void forgetRecord();
    void markConverted() { converted_ = true; }

private:
    bool mayStore() const;
    void noteInStep();
    ProjectRecord withChanges(ProjectRecord stored) const;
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
    std::uint64_t storedRevision_ = 0;  ///< 0 without a project record.
};
