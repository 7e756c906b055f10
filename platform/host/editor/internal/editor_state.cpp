#include "platform/host/editor/internal/editor_state.h"

#include "platform/host/database/database.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/editor/clipboard.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/module_messages.h"

EditorState::EditorState(HostContext& context) : context_(context) {
    context.observers.add(this);
    AcRxDictionary& registry = context.classes->systemRegistry();
    registry.atPut("ServiceDictionary", &services);
    registry.atPut("DynamicLinker", &linker);
    registry.atPut("ACAD_REGISTERED_COMMANDS", &commands);
    registry.atPut("AcEditor", &editor);
}

EditorState::~EditorState() {
    context_.observers.remove(this);
}

void EditorState::shutDown() {
    const bool dropsChanges = documents.hasUnsavedChanges();
    documents.closeAll();
    emptyClipboard();
    ModuleMessages::unloadAll(dropsChanges ? AcRx::kQuitMsg : AcRx::kEndMsg);
}

void EditorState::hostReported(std::string_view message) {
    console.printLine(message);
}

void EditorState::databaseToBeDestroyed(AcDbDatabase& database) {
    editor.notify("databaseToBeDestroyed",
                  [&](AcEditorReactor& reactor) { reactor.databaseToBeDestroyed(&database); });
    // Those who hear of the references may still ask about this drawing.
    database.objects().dropXrefs();
    editor.notify("databaseLeaves",
                  [&](AcEditorReactor& reactor) { reactor.databaseLeaves(&database); });
}

EditorState& editorState() {
    return *hostContext().editor;
}
