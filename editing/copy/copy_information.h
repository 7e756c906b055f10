#pragma once

#include <memory>
#include <vector>

#include "platform/host/database/types.h"
#include "project/edit_collectors.h"

class SectionCloneMap;

/// What the deep clones of one host command have copied. At the command's end the copies are either
/// erased again or made a network of their own.
class ZIRNCopyInformation : public ICopyCollector {
public:
    /// Whether the originals are linked to nothing but each other.
    static bool copySourcesAreClosed(const AcDbIdMapping& mapping);

    /// Cuts the clones loose from what was not cloned. Those that go into a block definition or a
    /// file are done with that; the others are kept for the end of the command.
    void onEndDeepClone(AcDbIdMapping& mapping) override;

    /// Judged by the first original; false when nothing was cloned.
    bool sourceErased() const override;
    const AcDbObjectIdArray& copies() const override { return copies_; }

    /// Provisions for voids and labelled entities stay, without their IFC GUIDs.
    void eraseCopies() override;
    /// Repairs the copied networks, and takes from the copies what belongs to their originals
    /// alone.
    void finishCopy() override;
    /// The same, unless the clone was that of a block definition.
    void finishCopyInModelSpace() override;

private:
    void renewIdentities() const;
    void relabelCopies() const;
    void clearCopiedHoleGuids() const;

    AcDbObjectIdArray sources_;
    AcDbObjectIdArray copies_;  ///< With the provisions for voids.
    AcDbObjectIdArray labelledCopies_;
    AcDbObjectIdArray copiedHoles_;
    std::vector<std::shared_ptr<SectionCloneMap>> sectionCloneMaps_;  ///< One for each clone.
};
