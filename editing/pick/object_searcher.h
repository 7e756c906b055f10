#pragma once

#include "platform/host/database/types.h"
#include "platform/records/system_types.h"

class ISearchArea;
class ISearchContext;

enum class PickResult {
    kFound,
    kNothing,
    kCancelled,  ///< The user has left a choice or a request.
};

/// Finds the object of the working drawing that the user means. It asks each object of model
/// space, and when that gives nothing, the host for what is drawn there. Among several the user
/// chooses from a list, in which the nearest come first.
class ObjectSearcher {
public:
    /// Both must outlive the searcher.
    ObjectSearcher(const ISearchArea& area, ISearchContext& context)
        : area_(area), context_(context) {}

    /// The object must be connectable to that `SystemType`. The context is told what was picked.
    PickResult pick(int systemType = SystemType::kNone);
    /// Null unless the last pick has found something.
    AcDbObjectId resultId() const { return resultId_; }

private:
    void screenCandidates(AcDbObjectIdArray& candidates) const;
    PickResult chooseAmong(AcDbObjectIdArray candidates, int systemType);
    void sortByViewDistance(AcDbObjectIdArray& ids) const;
    /// Null when the user cancels.
    AcDbObjectId chooseOne(const AcDbObjectIdArray& ids) const;

    const ISearchArea& area_;
    ISearchContext& context_;
    AcDbObjectId resultId_;
};
