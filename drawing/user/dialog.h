#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/windows/ui/controls.h"
#include "platform/windows/ui/resources.h"

/// The base of the main module's dialogs. It makes the window from a template of the module, hands
/// its messages to virtual handlers, and keeps anchored controls in place while the user resizes.
class QMDialog {
public:
    explicit QMDialog(HWND parent);
    /// Ends a dialog that is still open. The handlers of derived classes are gone by then.
    virtual ~QMDialog();
    QMDialog(const QMDialog&) = delete;
    QMDialog& operator=(const QMDialog&) = delete;

    /// Both answer what `endDialog` was given, or -1 when the window cannot be made.
    virtual int doModalById(int templateId);
    virtual int doModal(const win::ResourceName& dialogTemplate);
    /// Modeless. False when the window cannot be made.
    virtual bool createById(int templateId, HWND parent);
    virtual bool create(const win::ResourceName& dialogTemplate, HWND parent);
    /// Afterwards no message reaches the object.
    virtual void endDialog(int result);
    virtual void cancel() { onCancel(); }

    /// Null while the dialog is not open.
    HWND window() const { return window_; }
    /// Null when there is no such control; the calls below then do nothing.
    HWND item(int id) const;
    void showItem(int id, bool show) const;
    void enableItem(int id, bool enable) const;
    void checkItem(int id, bool check) const;
    bool isItemChecked(int id) const;
    void show(bool show) const;
    static void focusItem(HWND dialog, int id);

    struct ControlText {
        int control;
        int textId;
    };
    /// Where the user's language lacks a text, the control keeps the English one of its template.
    void translateItems(std::span<const ControlText> texts) const;

    /// Says which edges of a control follow the dialog's right and bottom edges. A second call
    /// changes only that. The dialog itself must be anchored too. False for a null window.
    bool anchor(HWND window, bool keepLeft, bool keepTop, bool moveRight, bool moveBottom);
    bool anchorItem(int id, bool keepLeft, bool keepTop, bool moveRight, bool moveBottom);
    /// In pixels; 0 sets no limit.
    void setMinTrackSize(int width, int height) { minTrackSize_ = {width, height}; }
    void setMaxTrackSize(int width, int height) { maxTrackSize_ = {width, height}; }

protected:
    /// Runs `initTexts`, `initLayout` and `initControls`. True gives the first control the focus.
    virtual bool onInitDialog();
    /// Translates OK and Cancel.
    virtual void initTexts();
    /// Anchors the dialog, OK at its bottom left and Cancel at its bottom right.
    virtual void initLayout();
    virtual void initControls() {}
    /// From `endDialog`, while the controls still exist.
    virtual void onDestroy() {}

    /// Leads OK and Cancel to their handlers.
    virtual bool onCommand(WPARAM wParam, LPARAM lParam);
    virtual void onOK() { endDialog(IDOK); }
    /// Also for the close box.
    virtual void onCancel() { endDialog(IDCANCEL); }
    virtual bool onNotify(WPARAM /*id*/, LPARAM /*header*/) { return false; }

    virtual void onSize(unsigned sizeType, int width, int height);
    virtual bool onSizing(WPARAM /*edge*/, LPARAM /*rect*/) { return true; }
    virtual void onGetMinMaxInfo(MINMAXINFO& limits);

    virtual void onDrawItem(int /*itemId*/, const DRAWITEMSTRUCT& /*item*/) {}
    virtual void onMeasureItem(int /*itemId*/, MEASUREITEMSTRUCT& /*item*/) {}
    virtual void onLButtonDown(WPARAM /*keys*/, LPARAM /*point*/) {}
    virtual void onLButtonDblClk(WPARAM /*keys*/, LPARAM /*point*/) {}
    virtual void onContextMenu(HWND /*clicked*/, int /*screenX*/, int /*screenY*/) {}

    HINSTANCE module_;  ///< Holds the template.

private:
    struct Anchor {
        HWND window;
        bool keepLeft;
        bool keepTop;
        bool moveRight;
        bool moveBottom;
        RECT rect;  ///< In the dialog; that of the dialog itself is on the screen.

        void follow(POINT growth);
    };

    static LRESULT procedure(HWND window, unsigned message, WPARAM wParam, LPARAM lParam);
    bool route(unsigned message, WPARAM wParam, LPARAM lParam);
    Anchor* findAnchor(HWND window);

    HWND window_ = nullptr;
    HWND parent_;
    bool modal_ = false;
    std::vector<Anchor> anchors_;
    POINT minTrackSize_;
    POINT maxTrackSize_;
    std::string templateName_;
    int templateId_ = -1;
};
