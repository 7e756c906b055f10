#pragma once

#include <unordered_set>

#include "platform/host/database/types.h"

/// Ids in the order of their arrival, each once, and found in constant time.
class IdList {
public:
    /// False when it is there already.
    bool add(AcDbObjectId id) {
        const bool isNew = members_.insert(id).second;
        if (isNew) {
            ids_.append(id);
        }
        return isNew;
    }

    void add(const AcDbObjectIdArray& ids) {
        for (const AcDbObjectId id : ids) {
            add(id);
        }
    }

    bool contains(AcDbObjectId id) const { return members_.contains(id); }
    const AcDbObjectIdArray& ids() const { return ids_; }
    auto begin() const { return ids_.begin(); }
    auto end() const { return ids_.end(); }

private:
    AcDbObjectIdArray ids_;
    std::unordered_set<AcDbObjectId> members_;
};
