#pragma once

#include "platform/windows/ui/controls.h"
#include "platform/windows/ui/resources.h"

/// What the utility's dialogs share: an object that gets the messages of its window.
class ModalDialog {
public:
    virtual ~ModalDialog() = default;

protected:
    /// Whether the dialog was ended with OK.
    bool run(HINSTANCE module, int templateId, HWND owner);
    void end(int result) const;

    HWND window() const { return window_; }
    HWND item(int id) const;

private:
    virtual void onOpen() = 0;
    /// Never while another command is being handled.
    virtual void onCommand(int id, int notification) = 0;
    virtual void onDrawItem(const DRAWITEMSTRUCT&) {}

    static LRESULT procedure(HWND window, unsigned message, WPARAM wParam, LPARAM lParam);

    HWND window_ = nullptr;
    bool isBusy_ = false;
};
