/*
 * Shows a dialog that edits a copy of the cleaning options and hands the copy back only after OK.
 * A click first changes the copy and then the controls are set from it again, so the copy holds
 * the state and the controls only show it.
 */
#include "cleanup/options_dialog.h"

#include <algorithm>

#include "cleanup/color_dialog.h"
#include "cleanup/colors.h"
#include "cleanup/modal_dialog.h"
#include "platform/windows/ui/user_actions.h"

namespace {

using Range = CleaningOptions::Range;

constexpr int kTemplateId = 1001;

enum Control {
    kRangeGroup = 34,
    kColorText = 101,
    kChangeColorsBox = 121,
    kAuditBox = 122,
    kPurgeBox = 123,
    kFixBox = 124,
    kSelectionButton = 131,
    kDrawingButton = 132,
    kByLayerBox = 151,
    kColorButton = 201,
};

// The number before each text is an id from Control, except 1 and 2, which are IDOK and IDCANCEL.
const win::Resource kTemplate(win::ResourceType::Dialog, kTemplateId, R"(
    dialog "QMUtilities - Cleaning Options" 200 144
    font "MS Shell Dlg" 8
    check  123 "Purge"                     8   8 100 10
    check  122 "Audit"                     8  22 100 10
    check  124 "Fix any errors detected"  20  34 100 10
    check  121 "Change colors"             8  50 100 10
    text   101 ""                         20  65  70  8
    button 201 "..."                      94  62  16 14
    check  151 "By layer"                120  64  60 10
    group   34 "Range"                    20  80 172 38
    radio  131 "Select objects"           28  91 100 10  first
    radio  132 "Current drawing"          28 103 100 10
    button   1 "OK"                       88 124  50 14  default
    button   2 "Cancel"                  142 124  50 14
)");

void centreOnMouse(HWND dialog) {
    constexpr int kNearMargin = 10;
    constexpr int kFarMargin = 2;
    constexpr int kTaskBarHeight = 20;
    const auto placed = [&](int centre, int size, int screen) {
        // Keeps the dialog around the mouse but on the screen. With a size of 300 on a screen of
        // 1920, a mouse at 100 gives -50, which is raised to 10, and a mouse at 1900 gives 1750,
        // which is lowered to 1618. The far limit is applied last, so it wins when the dialog is
        // too large for both.
        return std::min(std::max(centre - size / 2, kNearMargin), screen - kFarMargin - size);
    };
    const POINT mouse = win::mousePosition();
    const POINT screen = win::screenSize();
    const RECT size = win::clientRect(dialog);
    win::moveWindow(dialog,
                    size.movedBy({placed(mouse.x, size.width(), screen.x),
                                  placed(mouse.y, size.height(), screen.y - kTaskBarHeight)}));
}

class OptionsDialog final : public ModalDialog {
public:
    explicit OptionsDialog(const CleaningOptions& options) : options_(options) {}

    bool ask(HWND owner) { return run(kTemplate.module(), kTemplateId, owner); }
    const CleaningOptions& options() const { return options_; }

private:
    void onOpen() override {
        centreOnMouse(window());
        showOptions();
    }

    void onCommand(int id, int notification) override {
        // Enter and Escape send these ids too. The id becomes the dialog's result, which run
        // compares with IDOK.
        if (id == IDOK || id == IDCANCEL) {
            end(id);
        } else if (notification == BN_CLICKED) {
            takeClick(id);
            showOptions();
        }
    }

    void takeClick(int id) {
        // The state of the box at the click is taken as the new value of its option.
        const bool isChecked = win::isChecked(item(id));
        if (id == kAuditBox) {
            options_.audits = isChecked;
        } else if (id == kFixBox) {
            options_.fixesErrors = isChecked;
        } else if (id == kPurgeBox) {
            options_.purges = isChecked;
        } else if (id == kChangeColorsBox) {
            options_.changesColors = isChecked;
        } else if (id == kSelectionButton || id == kDrawingButton) {
            options_.range = id == kDrawingButton ? Range::kModelSpace : Range::kSelection;
        } else if (id == kByLayerBox && !isByLayer()) {
            // Only a click that finds another colour set ends here. When the colour is BYLAYER
            // already, the same box goes on to the next branch and asks for a colour.
            options_.color = AcDb::kColorByLayer;
        } else if (id == kByLayerBox || id == kColorButton) {
            // Without a choice the old colour stays, and showOptions then checks "By layer" again
            // if that was the colour.
            options_.color = selectColor(window(), options_.color, /*allowsByLayer=*/true)
                                 .value_or(options_.color);
        }
    }

    void showOptions() const {
        win::setChecked(item(kAuditBox), options_.audits);
        win::setChecked(item(kFixBox), options_.fixesErrors);
        win::setChecked(item(kPurgeBox), options_.purges);
        win::setChecked(item(kChangeColorsBox), options_.changesColors);
        win::setChecked(
            item(options_.range == Range::kModelSpace ? kDrawingButton : kSelectionButton), true);
        win::setChecked(item(kByLayerBox), isByLayer());
        win::setWindowText(item(kColorText), isByLayer() ? "BYLAYER" : colorName(options_.color));

        // Disabling the box does not clear its option, so fixesErrors can still be true in the
        // confirmed options while audits is false.
        win::enableWindow(item(kFixBox), options_.audits);
        for (const int id : {kColorText, kColorButton, kByLayerBox, kRangeGroup, kSelectionButton,
                             kDrawingButton}) {
            // The range belongs to the colour change alone and is disabled with it. Colour and
            // range keep their values meanwhile.
            win::enableWindow(item(id), options_.changesColors);
        }
    }

    bool isByLayer() const { return options_.color == AcDb::kColorByLayer; }

    CleaningOptions options_;
};

}  // namespace

bool editCleaningOptions(HWND owner, CleaningOptions& options) {
    OptionsDialog dialog(options);
    const bool isConfirmed = dialog.ask(owner);
    if (isConfirmed) {
        options = dialog.options();
    }
    return isConfirmed;
}
