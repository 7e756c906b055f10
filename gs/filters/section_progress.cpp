/*
 * Shows the advance of work of unknown length in runs of 1000 steps, each with its own range in
 * the title.
 */
#include "gs/filters/section_progress.h"

#include "platform/host/editor/command_line.h"

namespace {

constexpr int kRun = 1000;
constexpr const char16_t* kBlankTitle = u" ";

ustr titleWithRange(const ustr& title, int thousands) {
    return formatText(u"%s: %d-%d", title, thousands * kRun, (thousands + 1) * kRun);
}

}  // namespace

SectionProgress::SectionProgress(int titleTextId)
    : ZirnProgress(adsw_acadMainWnd(), kBlankTitle, 0, kRun), title_(titleText(titleTextId)) {
    start(titleWithRange(title_, 0));
    if (title_.empty()) {
        title_ = kBlankTitle;
    }
}

bool SectionProgress::step() {
    // Step 1000 fills the bar; step 1001 starts it again as 1000-2000 and reports 1.
    if (count_ == kRun) {
        count_ = 0;
        start(titleWithRange(title_, ++thousands_));
    }
    return ZirnProgress::step(++count_);
}
