/*
 * Shows a modal dialog for picking a numbered colour from nine buttons, a palette or a list. The
 * choice lives in one field: onOpen shows it in the list, the command handler routes clicks to
 * choose, and the sample is painted from it. OK goes through confirm, which wants an entry
 * selected in the list, while the by-layer button closes the dialog directly.
 */
#include "cleanup/color_dialog.h"

#include <string>

#include "cleanup/colors.h"
#include "cleanup/modal_dialog.h"
#include "cleanup/palette_control.h"
#include "platform/host/database/color.h"
#include "platform/windows/ui/message_box.h"
#include "platform/windows/ui/painter.h"

namespace {

constexpr int kTemplateId = 2001;

// These numbers have to agree with the ids in the template below.
enum Control {
    kStandardButtonBase = 100,  ///< Plus the colour.
    kSample = 120,
    kNumberList = 130,
    kByLayerButton = 201,
};

constexpr int kFirstColor = 1;

const win::Resource kTemplate(win::ResourceType::Dialog, kTemplateId, R"(
    dialog "Korvex-E - Select color" 216 184
    font "MS Shell Dlg" 8
    button     101 ""                               12   8  16 16  ownerdraw
    button     102 ""                               34   8  16 16  ownerdraw
    button     103 ""                               56   8  16 16  ownerdraw
    button     104 ""                               78   8  16 16  ownerdraw
    button     105 ""                              100   8  16 16  ownerdraw
    button     106 ""                              122   8  16 16  ownerdraw
    button     107 ""                              144   8  16 16  ownerdraw
    button     108 ""                              166   8  16 16  ownerdraw
    button     109 ""                              188   8  16 16  ownerdraw
    group       -1 "OTHER COLORS"                    6  28 204 98
    ACCPALETTE 190 ""                               12  40 192 80
    text        -1 "Selected AutoCAD colornumber:"  12 138 108  8
    combo      130 ""                              124 136  40 12
    text       120 ""                              172 136  32 16  ownerdraw
    button     201 "&By Layer"                      12 162  50 14
    button       1 "&Ok"                           100 162  50 14  default
    button       2 "&Cancel"                       154 162  50 14
)");

// Button 103 stands for colour 3. OK and Cancel, with ids 1 and 2, come out negative and are ruled
// out by the lower bound.
bool isStandardButton(int id) {
    const int color = id - kStandardButtonBase;
    return color >= kFirstColor && color < kFirstPaletteColor;
}

bool isPaletteCommand(int id) {
    const int color = id - kPaletteCommandBase;
    return color >= kFirstPaletteColor && color <= kLastPaletteColor;
}

/// Filled, and framed as if sunk into the dialog.
void drawSwatch(const win::Painter& painter, const RECT& area, int color) {
    // The right and bottom of a RECT lie just outside it: an area from 0 to 16 has its last pixel
    // at 15. Shadow on the left and top with highlight on the right and bottom gives the sunken
    // look.
    const int right = area.right - 1;
    const int bottom = area.bottom - 1;
    painter.fillRectangle(area, aciToRgb(color));
    painter.drawLine({area.left, bottom}, {area.left, area.top}, win::SystemColor::kButtonShadow);
    painter.drawLine({area.left, area.top}, {right, area.top}, win::SystemColor::kButtonShadow);
    painter.drawLine({right, area.top}, {right, bottom}, win::SystemColor::kButtonHighlight);
    painter.drawLine({right, bottom}, {area.left, bottom}, win::SystemColor::kButtonHighlight);
}

class ColorDialog final : public ModalDialog {
public:
    ColorDialog(int color, bool allowsByLayer) : color_(color), allowsByLayer_(allowsByLayer) {}

    std::optional<int> ask(HWND owner) {
        // The template contains a control of the palette's window class, so the class has to exist
        // before the dialog is created.
        registerPaletteClass();
        return run(kTemplate.module(), kTemplateId, owner) ? std::optional(color_) : std::nullopt;
    }

private:
    void onOpen() override {
        const HWND list = item(kNumberList);
        // Adds 1 to 255 in order, so a colour's index in the list is the colour less 1.
        for (int color = kFirstColor; color < AcDb::kColorByLayer; ++color) {
            win::addItem(list, {std::to_string(color)});
        }
        // Colour 7 selects index 6. By layer, 256, gives index 255, one past the last entry, so
        // the list has no entry to show for it.
        win::selectItem(list, color_ - kFirstColor);
        if (!allowsByLayer_) {
            DestroyWindow(item(kByLayerButton));
        }
    }

    // Standard buttons show their own colour; any other owner-drawn control, here the sample,
    // shows the current choice.
    void onDrawItem(const DRAWITEMSTRUCT& request) override {
        const int id = request.CtlID;
        drawSwatch(win::Painter(request.hwndItem), request.rcItem,
                   isStandardButton(id) ? id - kStandardButtonBase : color_);
    }

    void onCommand(int id, int notification) override {
        if (isStandardButton(id)) {
            choose(id - kStandardButtonBase);
        } else if (isPaletteCommand(id)) {
            choose(id - kPaletteCommandBase);
        } else if (id == kNumberList && notification == CBN_SELCHANGE) {
            choose(win::selectedItem(item(kNumberList)) + kFirstColor);
        } else if (id == kByLayerButton && allowsByLayer_) {
            // Ends without confirm, which would refuse because the list has no entry for by layer.
            color_ = AcDb::kColorByLayer;
            end(IDOK);
        } else if (id == IDOK) {
            confirm();
        } else if (id == IDCANCEL) {
            end(IDCANCEL);
        }
    }

    // Keeps field, list and sample in step, whichever control the choice came from. The field is
    // set first because painting the sample reads it.
    void choose(int color) {
        color_ = color;
        win::selectItem(item(kNumberList), color - kFirstColor);
        win::updateWindow(item(kSample));
    }

    // With nothing selected in the list, as when the dialog opened on by layer, OK only beeps and
    // moves the focus there; the dialog stays open.
    void confirm() const {
        if (win::selectedItem(item(kNumberList)) == win::kNoItem) {
            win::setFocus(item(kNumberList));
            win::beep();
        } else {
            end(IDOK);
        }
    }

    int color_;  ///< The list shows it, if it is among its entries.
    bool allowsByLayer_;
};

}  // namespace

std::optional<int> selectColor(HWND owner, int current, bool allowsByLayer) {
    return ColorDialog(current, allowsByLayer).ask(owner);
}
