#include "gs/walker/nesting_budget.h"

#include "drawing/text/messages.h"

bool NestingBudget::take() {
    constexpr std::int64_t kMostEntities = 500'000;
    if (++taken_ == kMostEntities) {
        printText("\nA block nests too much to be taken in full.\n");
    }
    return taken_ < kMostEntities;
}
