#include "platform/host/editor/lisp_functions.h"

#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/windows/code_pages.h"

int acedDefun(std::string_view name, int code) {
    const HMODULE module = editorState().calledModule;
    if (!curDoc() || !module || name.empty() || code < 0) {
        return RTERROR;
    }
    curDoc()->state().functions[win::toUpper(name)] = {module, code};
    return RTNORM;
}

void acedUndef(std::string_view name) {
    for (const AcApDocument* document : acDocManager()->documents()) {
        std::erase_if(document->state().functions, [&](const auto& function) {
            return function.first == win::toUpper(name) &&
                   function.second.module == editorState().calledModule;
        });
    }
}

int acedGetFunCode() {
    return editorState().functionCode.value_or(RTERROR);
}
