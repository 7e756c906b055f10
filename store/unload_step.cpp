/*
 * Gathers functions from constructors of file-scope objects, in a list built at first use, and
 * runs them together.
 */
#include "store/unload_step.h"

#include <vector>

namespace {

std::vector<void (*)()>& unloadSteps() {
    static std::vector<void (*)()> steps;
    return steps;
}

}  // namespace

UnloadStep::UnloadStep(void (*drop)()) {
    unloadSteps().push_back(drop);
}

void runUnloadSteps() {
    for (const auto drop : unloadSteps()) {
        drop();
    }
}
