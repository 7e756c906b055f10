#pragma once

#include "platform/host/database/types.h"
#include "project/edit_collectors.h"

class AcDbBlockTableRecord;

/// A package is copied whole. This clones the members that a deep clone has left out, and moves
/// them with the copies, since the host transforms only what it was asked to copy.
class PackageCloneCompleter : public ICloneTracker {
public:
    explicit PackageCloneCompleter(AcDbIdMapping& mapping) : mapping_(mapping) {}

    /// Before the host translates the ids of the clones. Nothing else uses the mapping, so the
    /// completer may outlive it.
    void completePackages();

    void markCloneEnded() { ended_ = true; }
    /// Acts once, after the clone has ended; only then the answer is true.
    bool transformExtraClones(const AcGeMatrix3d& matrix);

private:
    void finish() override { markCloneEnded(); }
    bool applyTransform(const AcGeMatrix3d& matrix) override {
        return transformExtraClones(matrix);
    }

    void collectMissingMembers();
    void cloneMissingMembers();

    AcDbIdMapping& mapping_;
    AcDbObjectIdArray missingMembers_;
    AcDbObjectIdArray extraClones_;
    AcDbObjectId destinationOwner_;
    bool ended_ = false;
};

/// Appends a plain copy of a pathway object to a block that is open for write. Null on failure.
AcDbObjectId cloneIntoBlock(AcDbObjectId id, AcDbBlockTableRecord& owner);
