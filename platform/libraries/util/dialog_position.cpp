/*
 * Keeps a dialog's controls in place while its size changes. take() records the client area and
 * each control's rectangle, and handle() then answers the size limits and moves the controls on
 * WM_SIZE. Positions are worked out from the recorded layout rather than the previous one, so
 * repeated resizing adds up no error.
 */
#include "platform/libraries/util/dialog_position.h"

#include "platform/windows/ui/dialog.h"

namespace {

POINT scaled(const RECT& area, int widthPerCent, int heightPerCent) {
    return {area.width() * widthPerCent / 100, area.height() * heightPerCent / 100};
}

}  // namespace

void DialogPositionService::take(HWND dialog) {
    dialog_ = dialog;
    templateArea_ = win::clientRect(dialog);
    templateRects_.clear();
    for (const Control& control : controls_) {
        templateRects_.push_back(win::rectInParent(win::dialogItem(dialog, control.id)));
    }
}

bool DialogPositionService::handle(unsigned message, WPARAM wParam, LPARAM lParam) const {
    // Before take() there is no layout to compare with, so the message is left to others.
    if (!dialog_) {
        return false;
    }
    if (message == WM_GETMINMAXINFO) {
        *reinterpret_cast<MINMAXINFO*>(lParam) = {
            scaled(templateArea_, limits_.leastWidth, limits_.leastHeight),
            scaled(templateArea_, limits_.mostWidth, limits_.mostHeight)};
        return true;
    }
    if (message == WM_SIZE && wParam != SIZE_MINIMIZED) {
        placeControls();
        return true;
    }
    return false;
}

void DialogPositionService::placeControls() const {
    const RECT area = win::clientRect(dialog_);
    const int wider = area.width() - templateArea_.width();
    const int higher = area.height() - templateArea_.height();
    for (std::size_t index = 0; index < controls_.size(); ++index) {
        const auto [id, following] = controls_[index];
        // With the client area 40 wider, a control at 10 to 60 goes to 50 to 100 with kMovesRight,
        // but to 10 to 100 with kWidens.
        RECT rect = templateRects_[index].movedBy(
            {following & kMovesRight ? wider : 0, following & kMovesDown ? higher : 0});
        rect.right += following & kWidens ? wider : 0;
        rect.bottom += following & kHeightens ? higher : 0;
        win::moveWindow(win::dialogItem(dialog_, id), rect);
    }
}
