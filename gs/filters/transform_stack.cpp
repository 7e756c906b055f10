/*
 * Holds the module's one stack, built on first use and again on the first use after it was
 * destroyed.
 */
#include "gs/filters/transform_stack.h"

#include <optional>

#include "store/unload_step.h"

namespace {

std::optional<TransformStack> moduleStack;

}  // namespace

TransformStack& TransformStack::instance() {
    return moduleStack ? *moduleStack : moduleStack.emplace();
}

void TransformStack::destroy() {
    moduleStack.reset();
}

const UnloadStep dropAtUnload(TransformStack::destroy);
