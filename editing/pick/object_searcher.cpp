/*
 * Finds the picked object in two rounds over one list of candidates: first by the objects' own
 * tests, then with what the host finds across the area. Both rounds screen the list through the
 * context, then keep what is connectable and settle on one object. The second round runs only when
 * the first has nothing to offer. The choice is stored in `resultId_` and reported to the context,
 * which may compare later candidates with it.
 */
#include "editing/pick/object_searcher.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>
#include <vector>

#include "editing/pick/object_choice.h"
#include "editing/pick/search_area.h"
#include "editing/pick/search_context.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/viewports.h"

PickResult ObjectSearcher::pick(int systemType) {
    resultId_.setNull();
    const AcDbDatabase* drawing = acdbWorkingDatabase();
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace{drawing ? drawing->modelSpaceId()
                                                                     : AcDbObjectId()};
    // Also covers a missing working drawing, whose null id cannot be opened.
    if (!modelSpace) {
        return PickResult::kNothing;
    }
    AcDbObjectIdArray candidates;
    // A point on the paper means nothing in model space.
    if (currentSpaceId() == drawing->modelSpaceId()) {
        for (const AcDbObjectId id : modelSpace->newIterator()) {
            if (area_.containsObject(id)) {
                candidates.append(id);
            }
        }
    }
    screenCandidates(candidates);
    // A cancel returns here too, so that leaving the list does not start the second round.
    if (const PickResult result = chooseAmong(candidates, systemType);
        result != PickResult::kNothing) {
        return result;
    }
    // The host's finds are added to what the first round left over. Repeated ids are taken out by
    // the screening that follows.
    area_.crossingPolygon(candidates, context_.buildFilter());
    screenCandidates(candidates);
    return chooseAmong(candidates, systemType);
}

// Keeps the first occurrence of each id that the context accepts. The filter at the end needs the
// whole list, because it weighs candidates against each other.
void ObjectSearcher::screenCandidates(AcDbObjectIdArray& candidates) const {
    std::unordered_set<AcDbObjectId> seen;
    std::erase_if(candidates, [&](AcDbObjectId id) {
        return !seen.insert(id).second || !context_.acceptObject(id);
    });
    context_.filterCandidates(candidates, area_);
}

// Works on a copy, so that candidates dropped for their system type stay in the caller's list.
PickResult ObjectSearcher::chooseAmong(AcDbObjectIdArray candidates, int systemType) {
    std::erase_if(candidates,
                  [&](AcDbObjectId id) { return !context_.isConnectable(id, systemType); });
    if (candidates.empty()) {
        return PickResult::kNothing;
    }
    if (candidates.size() == 1) {
        resultId_ = candidates.first();
    } else {
        sortByViewDistance(candidates);
        resultId_ = chooseOne(candidates);
    }
    if (resultId_.isNull()) {
        return PickResult::kCancelled;
    }
    context_.addPicked(resultId_);
    return PickResult::kFound;
}

void ObjectSearcher::sortByViewDistance(AcDbObjectIdArray& ids) const {
    struct PickRecord {
        double depth;
        AcDbObjectId id;
    };
    std::vector<PickRecord> records;
    for (const AcDbObjectId id : ids) {
        if (const AcDbObjectPointer<AcDbEntity> entity{id}) {
            // The direction points towards the viewer, so the larger product is the nearer object,
            // and the minus sign puts it first. Seen along (0, 0, 1), heights of 0 and 3000 give
            // depths of 0 and -3000, and the higher object leads. One that cannot be opened leaves
            // the list.
            records.push_back(
                {-referencePointOf(*entity).asVector().dotProduct(area_.direction()), id});
        }
    }
    // Objects at equal depth keep the order in which they were found.
    std::ranges::stable_sort(records, {}, &PickRecord::depth);
    ids.clear();
    std::ranges::transform(records, std::back_inserter(ids), &PickRecord::id);
}

AcDbObjectId ObjectSearcher::chooseOne(const AcDbObjectIdArray& ids) const {
    return chooseObject(ids, [this](AcDbObjectId) { return area_.referenceLine(); });
}
