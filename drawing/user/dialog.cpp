#include "drawing/user/dialog.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "drawing/user/module_instance.h"
#include "platform/libraries/zor/messages.h"
#include "platform/windows/ui/dialog.h"

namespace {

bool isNumber(const win::ResourceName& name) {
    return name.text.find_first_not_of("0123456789") == std::string::npos;
}

void applyLimit(POINT limit, POINT& size) {
    size = {limit.x > 0 ? limit.x : size.x, limit.y > 0 ? limit.y : size.y};
}

}  // namespace

QMDialog::QMDialog(HWND parent) : module_(getModuleInstance()), parent_(parent) {}

QMDialog::~QMDialog() {
    QMDialog::endDialog(IDCANCEL);
}

int QMDialog::doModalById(int templateId) {
    templateId_ = templateId;
    return doModal(templateId);
}

int QMDialog::doModal(const win::ResourceName& dialogTemplate) {
    if (!isNumber(dialogTemplate)) {
        templateName_ = dialogTemplate.text;
    }
    modal_ = true;
    const auto result = DialogBoxParamW(module_, dialogTemplate, parent_, procedure,
                                        reinterpret_cast<LPARAM>(this));
    window_ = nullptr;
    return static_cast<int>(result);
}

bool QMDialog::createById(int templateId, HWND parent) {
    return create(templateId, parent);
}

bool QMDialog::create(const win::ResourceName& dialogTemplate, HWND parent) {
    modal_ = false;
    parent_ = parent;
    window_ = CreateDialogParamW(module_, dialogTemplate, parent_, procedure,
                                 reinterpret_cast<LPARAM>(this));
    return window_ != nullptr;
}

void QMDialog::endDialog(int result) {
    // A page's window goes with its parent, without a word to us.
    if (win::isWindow(window_)) {
        win::setWindowData(window_, win::WindowSlot::UserData, 0);
        onDestroy();
        if (modal_) {
            EndDialog(window_, result);
        } else {
            DestroyWindow(window_);
        }
    }
    window_ = nullptr;
}

HWND QMDialog::item(int id) const {
    return win::dialogItem(window_, id);
}

void QMDialog::showItem(int id, bool show) const {
    win::showWindow(item(id), show);
}

void QMDialog::enableItem(int id, bool enable) const {
    win::enableWindow(item(id), enable);
}

void QMDialog::checkItem(int id, bool check) const {
    win::setChecked(item(id), check);
}

bool QMDialog::isItemChecked(int id) const {
    return win::isChecked(item(id));
}

void QMDialog::show(bool show) const {
    win::showWindow(window_, show);
}

void QMDialog::focusItem(HWND dialog, int id) {
    if (const HWND control = win::dialogItem(dialog, id)) {
        win::setFocus(control);
    }
}

void QMDialog::translateItems(std::span<const ControlText> texts) const {
    for (const ControlText& text : texts) {
        vyp_setWindowText(item(text.control), text.textId);
    }
}

bool QMDialog::anchor(HWND window, bool keepLeft, bool keepTop, bool moveRight, bool moveBottom) {
    if (!window) {
        return false;
    }
    Anchor* record = findAnchor(window);
    if (!record) {
        record = &anchors_.emplace_back();
        const POINT origin = window == window_ ? POINT{} : win::screenToClient(window_, {});
        record->rect = win::windowRect(window).movedBy(origin);
    }
    *record = {window, keepLeft, keepTop, moveRight, moveBottom, record->rect};
    return true;
}

bool QMDialog::anchorItem(int id, bool keepLeft, bool keepTop, bool moveRight, bool moveBottom) {
    return anchor(item(id), keepLeft, keepTop, moveRight, moveBottom);
}

QMDialog::Anchor* QMDialog::findAnchor(HWND window) {
    const auto found = std::ranges::find(anchors_, window, &Anchor::window);
    return found == anchors_.end() ? nullptr : &*found;
}

void QMDialog::Anchor::follow(POINT growth) {
    rect.left += keepLeft ? 0 : growth.x;
    rect.right += moveRight ? growth.x : 0;
    rect.top += keepTop ? 0 : growth.y;
    rect.bottom += moveBottom ? growth.y : 0;
    win::moveWindow(window, rect);
}

bool QMDialog::onInitDialog() {
    // Tools that drive the dialog from outside tell by this which one it is.
    const LPARAM identity =
        templateId_ > 0 ? templateId_ : reinterpret_cast<LPARAM>(templateName_.c_str());
    win::setWindowData(window_, win::WindowSlot::DialogUser, identity);
    initTexts();
    initLayout();
    initControls();
    return true;
}

void QMDialog::initTexts() {
    static constexpr ControlText kButtons[] = {{IDOK, kTextOk}, {IDCANCEL, kTextCancel}};
    translateItems(kButtons);
}

void QMDialog::initLayout() {
    anchor(window_, true, true, true, true);
    anchorItem(IDOK, true, false, false, true);
    anchorItem(IDCANCEL, false, false, true, true);
}

bool QMDialog::onCommand(WPARAM wParam, LPARAM /*lParam*/) {
    if (win::lowWord(wParam) == IDOK) {
        onOK();
    } else if (win::lowWord(wParam) == IDCANCEL) {
        onCancel();
    }
    return true;
}

void QMDialog::onSize(unsigned sizeType, int /*width*/, int /*height*/) {
    if (sizeType == SIZE_MINIMIZED) {
        return;
    }
    const RECT now = win::windowRect(window_);
    Anchor* own = findAnchor(window_);
    const RECT before = own ? std::exchange(own->rect, now) : RECT{};
    for (Anchor& record : anchors_) {
        if (&record != own) {
            record.follow({now.width() - before.width(), now.height() - before.height()});
        }
    }
}

void QMDialog::onGetMinMaxInfo(MINMAXINFO& limits) {
    applyLimit(minTrackSize_, limits.ptMinTrackSize);
    applyLimit(maxTrackSize_, limits.ptMaxTrackSize);
}

LRESULT QMDialog::procedure(HWND window, unsigned message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        win::setWindowData(window, win::WindowSlot::UserData, lParam);
    }
    auto* dialog = reinterpret_cast<QMDialog*>(win::windowData(window, win::WindowSlot::UserData));
    if (!dialog) {
        return false;
    }
    dialog->window_ = window;
    return dialog->route(message, wParam, lParam);
}

bool QMDialog::route(unsigned message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_INITDIALOG:
            anchors_.clear();  // Those of an earlier showing.
            return onInitDialog();
        case WM_COMMAND:
            onCommand(wParam, lParam);
            return true;
        case WM_NOTIFY:
            return onNotify(wParam, lParam);
        case WM_CLOSE:
            onCancel();
            return true;
        case WM_SIZE:
            onSize(wParam, win::lowWord(lParam), win::highWord(lParam));
            return true;
        case WM_SIZING:
            return onSizing(wParam, lParam);
        case WM_GETMINMAXINFO:
            onGetMinMaxInfo(*reinterpret_cast<MINMAXINFO*>(lParam));
            return false;
        case WM_DRAWITEM: {
            const auto& drawn = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
            onDrawItem(drawn.itemID, drawn);
            return true;
        }
        case WM_MEASUREITEM: {
            auto& measured = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
            onMeasureItem(measured.itemID, measured);
            return true;
        }
        case WM_CONTEXTMENU:
            onContextMenu(reinterpret_cast<HWND>(wParam),
                          static_cast<std::int16_t>(win::lowWord(lParam)),
                          static_cast<std::int16_t>(win::highWord(lParam)));
            return true;
        case WM_LBUTTONDOWN:
            onLButtonDown(wParam, lParam);
            return false;
        case WM_LBUTTONDBLCLK:
            onLButtonDblClk(wParam, lParam);
            return false;
        default:
            return false;
    }
}
