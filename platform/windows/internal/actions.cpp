#include "platform/windows/internal/actions.h"

#include "platform/windows/internal/window_table.h"

namespace win::internal {
namespace {

void command(HWND control, int notification) {
    sendMessage(parentOf(control), WM_COMMAND, makeParam(controlId(control), notification),
                reinterpret_cast<LPARAM>(control));
}

void notify(HWND control, int code, int index) {
    NMHDR header{control, controlId(control), code, index};
    const HWND receiver = find(control)->kind == Kind::Registered ? control : parentOf(control);
    sendMessage(receiver, WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

}  // namespace

bool click(HWND button) {
    if (!isReachable(button) || !find(button)->isClickable()) {
        return false;
    }
    setFocus(button);
    setChecked(button, find(button)->kind == Kind::Radio || !isChecked(button));
    command(button, BN_CLICKED);
    return true;
}

bool clickToState(HWND button, bool checked) {
    if (!isReachable(button) || !find(button)->isCheckable()) {
        return false;
    }
    if (isChecked(button) == checked) {
        return true;
    }
    return (checked || find(button)->kind == Kind::Check) && click(button);
}

bool typeOver(HWND edit, std::string_view text) {
    if (!isReachable(edit) || !find(edit)->takesText() || find(edit)->has(kReadOnly)) {
        return false;
    }
    const int limit = find(edit)->textLimit;
    setFocus(edit);
    setWindowText(edit, limit > 0 ? Text(toUtf16(text).substr(0, limit)) : Text(text));
    return true;
}

bool choose(HWND control, int index) {
    if (!isReachable(control) || index < 0 || index >= std::ssize(itemsOf(control))) {
        return false;
    }
    setFocus(control);
    selectItem(control, index);
    switch (find(control)->kind) {
        case Kind::Combo:
            command(control, CBN_SELCHANGE);
            break;
        case Kind::List:
            command(control, LBN_SELCHANGE);
            break;
        case Kind::Tab:
            notify(control, TCN_SELCHANGE, index);
            break;
        case Kind::Tree:
            notify(control, TVN_SELCHANGED, index);
            break;
        default:
            notify(control, LVN_ITEMCHANGED, index);
    }
    return true;
}

bool clickHeader(HWND control, int column) {
    if (!isReachable(control) || column < 0 || column >= std::ssize(columnsOf(control))) {
        return false;
    }
    notify(control, LVN_COLUMNCLICK, column);
    return true;
}

int indexOfItem(HWND control, std::string_view text) {
    const auto items = itemsOf(control);
    for (int index = 0; index < std::ssize(items); ++index) {
        const std::string_view cells = items[index].text;
        if (cells == text || cells.substr(0, cells.find('\t')) == text) {
            return index;
        }
    }
    return kNoItem;
}

}  // namespace win::internal
