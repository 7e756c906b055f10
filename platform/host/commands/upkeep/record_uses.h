#pragma once

#include <map>
#include <set>
#include <span>
#include <vector>

#include "platform/host/database/object_id.h"

struct GraphicsView;

/// Who uses the records of some tables of the current drawing. A record is used by whatever files
/// its id or that of an object in it, names it in extended data, or draws with it. What a block's
/// entities use, the block uses.
class RecordUses {
public:
    /// Reads every object once. Fails the command when one cannot be filed, since it might use
    /// anything.
    explicit RecordUses(std::span<const AcDbObjectId> tables);

    bool isUsed(AcDbObjectId record) const;
    /// The record has gone, and uses nothing any more. Answers those of which it was the last user.
    std::vector<AcDbObjectId> release(AcDbObjectId record);

private:
    /// The record that is or owns the object; null when there is none.
    AcDbObjectId recordAround(AcDbObjectId id) const;

    void keepFixtures();
    void keepRestorable(std::span<const GraphicsView> views);
    void note(AcDbObjectId user, std::span<const AcDbObjectId> used);

    std::span<const AcDbObjectId> tables_;
    /// By user. The null id is the drawing itself, which never goes.
    std::map<AcDbObjectId, std::set<AcDbObjectId>> usedBy_;
    std::map<AcDbObjectId, int> userCounts_;
};
