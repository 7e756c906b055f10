#pragma once

#include <span>
#include <vector>

#include "platform/windows/ui/window.h"

/// Lays out the controls of a plain dialog while the user resizes it.
class DialogPositionService {
public:
    /// In per cent of the size that the template gives.
    struct Limits {
        int leastWidth;
        int mostWidth;
        int leastHeight;
        int mostHeight;
    };

    /// What a control does when the dialog grows.
    enum Following {
        kMovesRight = 1,
        kMovesDown = 2,
        kWidens = 4,
        kHeightens = 8,
        kMoves = kMovesRight | kMovesDown,
        kResizes = kWidens | kHeightens,
    };

    struct Control {
        int id;
        int following;
    };

    /// The controls must outlive the service.
    DialogPositionService(const Limits& limits, std::span<const Control> controls)
        : limits_(limits), controls_(controls) {}

    /// Notes where everything lies. Call it when the dialog opens, before it is moved.
    void take(HWND dialog);
    /// For every message of the dialog; true for those that it has dealt with.
    bool handle(unsigned message, WPARAM wParam, LPARAM lParam) const;

private:
    void placeControls() const;

    Limits limits_;
    std::span<const Control> controls_;
    HWND dialog_ = nullptr;
    RECT templateArea_;
    std::vector<RECT> templateRects_;  ///< One for each control.
};
