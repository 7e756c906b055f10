#pragma once

#include <optional>

#include "platform/libraries/util/strings.h"
#include "platform/windows/handles.h"

/// Shows the progress of a long operation, from its construction to its end, and lets the user
/// cancel. There is only one such window at a time.
class ZirnProgress {
public:
    /// An empty title gives way to the language text `titleTextId`, if that is above 0.
    ZirnProgress(HWND parent, const ustr& title, int titleTextId, int total);
    virtual ~ZirnProgress() { end(); }

    ZirnProgress(const ZirnProgress&) = delete;
    ZirnProgress& operator=(const ZirnProgress&) = delete;

    /// Opens the window anew, at position 0. A cancel that it meets is told by a later step.
    void start(const std::optional<ustr>& newTitle = std::nullopt);
    /// Shows every fifth count, and only those tell that the user has cancelled: then the answer is
    /// true, the window is closed, and later steps answer false.
    bool step(int count);
    void end();

protected:
    static ustr titleText(int textId);

private:
    HWND parent_;
    ustr title_;
    double total_;
    bool running_ = false;
    bool cancelPending_ = false;
};
