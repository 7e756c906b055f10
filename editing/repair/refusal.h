#pragma once

#include <optional>

#include "drawing/text/text_ids.h"
#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"

/// Why a change of a network cannot stand, and the part at which that shows; null where no part is
/// to blame. Whatever may refuse a change answers a `std::optional<Refusal>`: nothing is good.
struct Refusal {
    AcDbObjectId part;
    LanguageText reason;
};

/// Enters "Command aborted" in the warning list. The reason comes behind it.
void enterAborted();
/// Marks the place, or else that of the part. Answers the warning's number.
int enterReason(const Refusal& refusal, std::optional<AcGePoint3d> place = std::nullopt);

/// Both.
void enterRefusal(const Refusal& refusal);

/// Asks `check` about each item until one is refused. The rest is not asked.
template <class Items, class Check>
std::optional<Refusal> firstRefusal(const Items& items, Check check) {
    for (const auto& item : items) {
        if (std::optional<Refusal> refusal = check(item)) {
            return refusal;
        }
    }
    return std::nullopt;
}
