/*
 * Counts entities and refuses from the 500,000th on, so 499,999 pass; the equality test prints the
 * message once.
 */
#include "gs/walker/nesting_budget.h"

#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"

bool NestingBudget::take() {
    constexpr std::int64_t kMostEntities = 500'000;
    if (++taken_ == kMostEntities) {
        printMessage("\n%s\n", TextId::kBlockNestsTooMuch.text());
    }
    return taken_ < kMostEntities;
}
