#include "gs/filters/transform_stack.h"

#include <optional>

namespace {

std::optional<TransformStack> moduleStack;

}  // namespace

TransformStack& TransformStack::instance() {
    return moduleStack ? *moduleStack : moduleStack.emplace();
}

void TransformStack::destroy() {
    moduleStack.reset();
}
