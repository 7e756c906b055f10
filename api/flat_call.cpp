#include "api/flat_call.h"

#include "platform/windows/faults.h"
#include "project/working_drawing.h"

namespace {

/// A frame of its own, so that a fault anywhere in it unwinds to the caller's handler.
[[gnu::noinline]] void runTranslated(const std::function<void()>& work) {
    const win::FaultTranslator translator;
    followWorkingDrawing();
    work();
}

}  // namespace

bool api::runFlat(const std::function<void()>& work) {
    try {
        runTranslated(work);
        return true;
    } catch (...) {
        return false;
    }
}
