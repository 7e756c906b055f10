/*
 * Keeps the clipboard's content in the editor state, which owns it; setting new content destroys
 * what was there before.
 */
#include "platform/host/editor/clipboard.h"

#include "platform/host/database/database.h"
#include "platform/host/editor/internal/editor_state.h"

#include <utility>

AcDbDatabase* clipboardDatabase() {
    return editorState().clipboard.get();
}

void setClipboard(std::unique_ptr<AcDbDatabase> content) {
    editorState().clipboard = std::move(content);
}

void emptyClipboard() {
    setClipboard(nullptr);
}
