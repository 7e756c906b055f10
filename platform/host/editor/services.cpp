/*
 * Keeps service names in a dictionary, each pointing to an entry held in the editor state;
 * deleting a service removes the name and leaves the entry where it is.
 */
#include "platform/host/editor/services.h"

#include "platform/host/editor/internal/editor_state.h"

AcRxObject* acrxRegisterService(std::string_view name) {
    if (name.empty()) {
        return nullptr;
    }
    AcRxObject* entry = &editorState().serviceEntries[std::string(name)];
    editorState().services.atPut(name, entry);
    return entry;
}

bool acrxServiceIsRegistered(std::string_view name) {
    return editorState().services.at(name) != nullptr;
}

bool acrxDeleteService(std::string_view name) {
    return editorState().services.remove(name) != nullptr;
}
