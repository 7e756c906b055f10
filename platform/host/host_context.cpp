#include "platform/host/host_context.h"

#include <cstdio>
#include <new>
#include <stdexcept>

#include "platform/host/classes/class_registry.h"
#include "platform/host/editor/internal/editor_state.h"

namespace {

HostContext* currentContext = nullptr;

}  // namespace

HostContext::HostContext() {
    if (currentContext) {
        throw std::logic_error("There is a host context already");
    }
    // The areas use the API while they come and go, so the context is current all that time.
    currentContext = this;
    classes = std::make_unique<ClassRegistry>();
    editor = std::make_unique<EditorState>(*this);
}

HostContext::~HostContext() {
    editor->shutDown();
    editor.reset();
    classes.reset();
    currentContext = nullptr;
}

HostContext* HostContext::current() {
    return currentContext;
}

HostContext& hostContext() {
    if (!currentContext) {
        throw std::logic_error("There is no host context");
    }
    return *currentContext;
}

void hostReport(std::string_view message) {
    try {
        if (currentContext && !currentContext->observers.empty()) {
            currentContext->observers.notify(
                [&](HostObserver& observer) { observer.hostReported(message); });
            return;
        }
    } catch (const std::bad_alloc&) {
        // Destructors report too, and often because the memory has run out.
    }
    std::fprintf(stderr, "%.*s\n", static_cast<int>(message.size()), message.data());
}
