/*
 * Drives the library's progress window for one long operation. Construction opens it, steps feed
 * it percentages, and a negative answer from the library means that the user has cancelled.
 * running_ pairs each start of the window with one end, so end() may be called repeatedly.
 */
#include "drawing/user/progress.h"

#include <utility>

#include "platform/libraries/duc/dialogs.h"
#include "platform/libraries/util/texts.h"

namespace {

constexpr int kCountsPerUpdate = 5;

}  // namespace

ZirnProgress::ZirnProgress(HWND parent, const ustr& title, int titleTextId, int total)
    : parent_(parent),
      title_(title.empty() && titleTextId > 0 ? titleText(titleTextId) : title),
      total_(total) {
    start();
}

void ZirnProgress::start(const std::optional<ustr>& newTitle) {
    if (newTitle) {
        title_ = *newTitle;
    }
    end();
    vyldlg_progress_start(parent_, title_);
    cancelPending_ |= vyldlg_progress_position(0) < 0;
    running_ = true;
}

bool ZirnProgress::step(int count) {
    if (!running_ || count % kCountsPerUpdate != 0) {
        return false;
    }
    // total_ is a double, so 5 of 20 gives 25 and not the 0 of an integer division.
    const double percent = total_ == 0 ? 0 : count / total_ * 100;
    const bool cancelled =
        std::exchange(cancelPending_, false) || vyldlg_progress_position(percent) < 0;
    if (cancelled) {
        end();
    }
    return cancelled;
}

void ZirnProgress::end() {
    if (running_) {
        vyldlg_progress_end();
        running_ = false;
    }
}

ustr ZirnProgress::titleText(int textId) {
    // Asked with a default at once, the library would prefer that to its own English text.
    const ustr text = Qlg::text(textId);
    return text.empty() ? Qlg::text(textId, u"Title") : text;
}
