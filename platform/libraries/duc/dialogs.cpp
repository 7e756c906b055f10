#include "platform/libraries/duc/dialogs.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/libraries/duc/internal/library.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/ser/part_fields.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/exchange_record.h"
#include "platform/records/part_record.h"
#include "platform/records/viewport_records.h"
#include "platform/windows/ui/keyboard.h"

namespace {

struct Progress {
    bool running = false;
    ProgressDisplay display;
    std::optional<int> positionsBeforeCancel;
} progress;

ustr describeRow(const ExchangeRecord& row) {
    const auto part = std::make_unique<dwptype>();
    part->typeCode = row.typeCode;
    part->systemType = row.systemType;
    const bool isRun = row.point1.get() != row.point2.get();
    const std::string place =
        ser_pointText(row.point1) + (isRun ? " to " + ser_pointText(row.point2) : std::string());
    const ustr cells[] = {duc_typeName(*part),
                          ser_systemName(row.systemId),
                          win::toUtf16(ser_sizeText(row.size)),
                          row.value != 0 ? formatText(u"%d", +row.value) : ustr(),
                          row.longText.str(),
                          row.text.str(),
                          win::toUtf16(place)};
    ustr text;
    for (const ustr& cell : cells) {
        text += (text.empty() || cell.empty() ? u"" : u" | ") + cell;
    }
    return text;
}

/// The two requests for one value between bounds. `addOwn` lays out what only one of them has.
int requestValue(LibraryDialog dialog, double& value, double oneBound, double otherBound,
                 const std::function<void(DialogForm&, double)>& addOwn) {
    dialog.okCode = ValueRequest::kAccepted;
    dialog.cancelCode = ValueRequest::kCancelled;
    const auto [lowest, highest] = std::minmax(oneBound, otherBound);
    double entered = value;
    const int closingCode = dialog.show([&](DialogForm& form) {
        entered = std::clamp(form.number("value", entered), lowest, highest);
        form.shown("lowest", lowest);
        form.shown("highest", highest);
        addOwn(form, entered);
    });
    if (closingCode != ValueRequest::kCancelled) {
        value = std::clamp(entered, lowest, highest);
    }
    return closingCode;
}

}  // namespace

int duc_chooseFromList(HWND /*parent*/, std::span<const ExchangeRecord> rows) {
    constexpr LibraryDialog kDialog{kDucLibrary, "duc_chooseFromList", 150, "Select object"};
    std::vector<DialogChoice> choices;
    for (const ExchangeRecord& row : rows) {
        choices.push_back({std::to_string(choices.size()), win::toUtf8(describeRow(row))});
    }
    int chosen = 0;
    const int closingCode = kDialog.show([&](DialogForm& form) {
        form.shown("rows", std::to_string(rows.size()));
        chosen = form.choice("row", chosen, choices);
    });
    return closingCode == IDOK && !rows.empty() ? chosen : -1;
}

int duc_requestDistance(HWND /*parent*/, double& value, double oneBound, double otherBound) {
    return requestValue({kDucLibrary, "duc_requestDistance", 128, "Distance"}, value, oneBound,
                        otherBound,
                        [](DialogForm& form, double) { form.button("Pick", ValueRequest::kPick); });
}

int duc_requestElevation(HWND /*parent*/, double& value, double oneBound, double otherBound,
                         double height) {
    return requestValue({kDucLibrary, "duc_requestElevation", 136, "Elevation"}, value, oneBound,
                        otherBound, [&](DialogForm& form, double centre) {
                            form.shown("top", centre + height / 2);
                            form.shown("bottom", centre - height / 2);
                            form.button("Bottom", ValueRequest::kAlignBottom);
                            form.button("Centre", ValueRequest::kAlignCentre);
                            form.button("Top", ValueRequest::kAlignTop);
                        });
}

bool duc_explodeOptions(HWND /*parent*/, bool& lineSpecificLayers, bool& setZToZero) {
    constexpr LibraryDialog kDialog{kDucLibrary, "duc_explodeOptions", 0, "Explode options"};
    bool layers = lineSpecificLayers;
    bool flatten = setZToZero;
    const int closingCode = kDialog.show([&](DialogForm& form) {
        layers = form.flag("lineSpecificLayers", layers);
        flatten = form.flag("setZToZero", flatten);
    });
    if (closingCode == IDOK) {
        lineSpecificLayers = layers;
        setZToZero = flatten;
    }
    return closingCode == IDOK;
}

void duc_clipWidth(HWND /*parent*/, double& width) {
    constexpr LibraryDialog kDialog{kDucLibrary, "duc_clipWidth", 0, "Clip width"};
    double edited = width;
    if (kDialog.show([&](DialogForm& form) { edited = form.number("width", edited); }) == IDOK) {
        width = edited;
    }
}

int za2_ductwork_options_dlg(HWND /*parent*/, za2optionstype& options, SymbolOptionsPage page) {
    const char* name = page == SymbolOptionsPage::Ducts ? "duct symbols" : "pipe symbols";
    za2optionstype edited = options;
    const int closingCode =
        LibraryDialog{kDucLibrary, name, 0, "Symbol options"}.show([&](DialogForm& form) {
            edited.choice1 = form.choice("choice1", edited.choice1, {{"16"}, {"512"}, {"1024"}});
            edited.choice2 = form.choice("choice2", edited.choice2, {{"4096"}, {"8192"}});
            edited.choice3 = form.choice("choice3", edited.choice3, {{"32"}, {"64"}});
            edited.choice4 = form.choice("choice4", edited.choice4, {{"128"}, {"256"}});
            edited.openEndArrows = form.number("openEndArrows", edited.openEndArrows);
        });
    if (closingCode == IDOK) {
        options = edited;
    }
    return closingCode;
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
    return win::takeInterrupt() ? -1 : 0;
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
