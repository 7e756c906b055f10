#include "platform/host/editor/editor_reactor.h"

#include "platform/host/barrier.h"
#include "platform/host/editor/internal/editor_state.h"

void AcEditor::addReactor(AcEditorReactor* reactor) {
    reactors_.add(reactor);
}

Acad::ErrorStatus AcEditor::removeReactor(AcEditorReactor* reactor) {
    return reactors_.remove(reactor) ? Acad::eOk : Acad::eKeyNotFound;
}

bool AcEditor::notify(const char* call, const std::function<void(AcEditorReactor&)>& send) {
    bool noneThrew = true;
    reactors_.notify([&](AcEditorReactor& reactor) {
        noneThrew &= behindBarrier(Callee::of(reactor), call, [&] { send(reactor); });
    });
    return noneThrew;
}

AcEditor* acedEditor() {
    return HostContext::current() ? &editorState().editor : nullptr;
}
