/*
 * Runs a modal dialog whose messages reach a C++ object. The object's address travels as the
 * creation parameter of the dialog, is stored in the window at WM_INITDIALOG, and is read back for
 * each later message to call the virtual handlers.
 */
#include "cleanup/modal_dialog.h"

#include "platform/windows/ui/dialog.h"

bool ModalDialog::run(HINSTANCE module, int templateId, HWND owner) {
    return DialogBoxParamW(module, templateId, owner, procedure, reinterpret_cast<LPARAM>(this)) ==
           IDOK;
}

void ModalDialog::end(int result) const {
    EndDialog(window_, result);
}

HWND ModalDialog::item(int id) const {
    return win::dialogItem(window_, id);
}

LRESULT ModalDialog::procedure(HWND window, unsigned message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        win::setWindowData(window, win::WindowSlot::DialogUser, lParam);
    }
    auto* dialog =
        reinterpret_cast<ModalDialog*>(win::windowData(window, win::WindowSlot::DialogUser));
    // Messages sent before WM_INITDIALOG find no object yet and are left to the default handling.
    if (!dialog) {
        return false;
    }
    if (message == WM_INITDIALOG) {
        dialog->window_ = window;
        dialog->onOpen();
    } else if (message == WM_DRAWITEM) {
        dialog->onDrawItem(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
    } else if (message == WM_COMMAND && !dialog->isBusy_) {
        // A handler can cause further commands, as when it opens another dialog; those fall
        // through to the last branch.
        dialog->isBusy_ = true;
        dialog->onCommand(win::lowWord(wParam), win::highWord(wParam));
        dialog->isBusy_ = false;
    } else {
        return false;
    }
    return true;
}
