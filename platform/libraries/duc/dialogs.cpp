#include "platform/libraries/duc/dialogs.h"

#include <optional>

#include "platform/libraries/duc/internal/library.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/records/exchange_record.h"
#include "platform/records/viewport_records.h"

namespace {

struct Progress {
    bool running = false;
    ProgressDisplay display;
    std::optional<int> positionsBeforeCancel;
} progress;

}  // namespace

int duc_chooseFromList(HWND /*parent*/, std::span<const ExchangeRecord> rows) {
    int row = 0;
    const int closingCode = LibraryDialog{kDucLibrary, "duc_chooseFromList", 150, IDCANCEL}.show({
        {"row", [&](const DialogEntry& entry) { row = entry.integer(); }},
    });
    return closingCode == IDOK && row >= 0 && row < std::ssize(rows) ? row : -1;
}

int za2_ductwork_options_dlg(HWND /*parent*/, za2optionstype& options, SymbolOptionsPage page) {
    using Entry = const DialogEntry&;
    const char* name = page == SymbolOptionsPage::Ducts ? "duct symbols" : "pipe symbols";
    return LibraryDialog{kDucLibrary, name, 0, IDCANCEL}.show({
        {"choice1", [&](Entry entry) { options.choice1 = entry.integer(); }},
        {"choice2", [&](Entry entry) { options.choice2 = entry.integer(); }},
        {"choice3", [&](Entry entry) { options.choice3 = entry.integer(); }},
        {"choice4", [&](Entry entry) { options.choice4 = entry.integer(); }},
        {"openEndArrows", [&](Entry entry) { options.openEndArrows = entry.integer(); }},
    });
}

void vyldlg_progress_start(HWND /*parent*/, std::u16string_view title) {
    enterDucCall("vyldlg_progress_start");
    progress.running = true;
    progress.display = {.title = title};
}

int vyldlg_progress_position(double percent) {
    progress.display.percent = percent;
    if (progress.positionsBeforeCancel && (*progress.positionsBeforeCancel)-- <= 0) {
        progress.positionsBeforeCancel.reset();
        return -1;
    }
    return 0;
}

void vyldlg_progress_end() {
    if (progress.running) {
        enterDucCall("vyldlg_progress_end", 140);
        progress.running = false;
    }
}

bool vyldlg_progress_isRunning() {
    return progress.running;
}

const ProgressDisplay& vyldlg_progress_display() {
    return progress.display;
}

void vyldlg_progress_cancelAfter(int positions) {
    progress.positionsBeforeCancel = positions;
}
