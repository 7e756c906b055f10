/*
 * Notes the direction of each live run connected to a part and, after the part has been fitted,
 * refuses the first run that now points the other way.
 */
#include "editing/repair/run_directions.h"

#include "drawing/text/text_ids.h"
#include "pathway/segment/segment.h"
#include "store/transaction.h"

RunDirections::RunDirections(const ZIRNPathwayObject& part) {
    for (const AcDbObjectId id : part.connections()) {
        if (const auto* run = readLive<ZIRNPathwaySegment>(id)) {
            before_.emplace_back(id, run->getXDirection());
        }
    }
}

std::optional<Refusal> RunDirections::refuseReversed() const {
    return firstRefusal(before_, [](const auto& before) -> std::optional<Refusal> {
        const auto& [id, direction] = before;
        const auto* run = readLive<ZIRNPathwaySegment>(id);
        // The product is negative beyond a right angle: (1,0,0) against (-1,0,0) gives -1 and is
        // refused, against (0,1,0) it gives 0 and passes.
        return run && run->getXDirection().dotProduct(direction) < 0
                   ? std::optional(Refusal{id, TextId::kRunTurnedOrTooShort})
                   : std::nullopt;
    });
}
