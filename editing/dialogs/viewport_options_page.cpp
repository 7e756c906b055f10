/*
 * Runs one tab page of the viewport options, and holds the rules that tie its controls to the
 * fields of the record. Buttons go through `exchangeChoices` in both directions: `fill` passes it
 * `ToControls` to show a record, and `onCommand` passes it `FromClick` to write one click into the
 * shared options. Numbers go through the table `kNumberFields`, which `fill` prints and
 * `readNumbers` checks and stores. All pages use the same function and the same table, so a
 * control that belongs to another page must be passed over, and a button's id may occur on one
 * page only.
 */
#include "editing/dialogs/viewport_options_page.h"

#include <algorithm>

#include "editing/dialogs/viewport_options_templates.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/libraries/zor/messages.h"
#include "platform/records/line_kinds.h"
#include "platform/windows/text.h"
#include "project/project_record.h"

namespace {

using namespace ViewportControl;

/// Inside the tab control, below its tabs.
constexpr POINT kPageCorner = {2, 22};

/// A radio button, and the value that it stands for.
struct Choice {
    int control;
    int value;
};
using Choices = std::initializer_list<Choice>;

/// Ties every check box and radio button to its field. Each field goes through the `exchange`,
/// which answers its new value; packed fields cannot be handed out by reference.
template <class Exchange>
void exchangeChoices(ViewportOptions& options, const Exchange& exchange) {
    using namespace Presentation;
    using namespace InsulationMode;
    using LineKind::kHidden;
    using LineKind::kInvisible;
    za2optionstype& main = options.main;

    // With `FromClick`, a click on `kPipes2D` is found in this list and gives `kDoubleLine`. The
    // other lists do not contain that id, so their fields get back the value they had.
    main.pipePresentation =
        exchange.choice({{kPipes1D, kSingleLine}, {kPipes2D, kDoubleLine}, {kPipes3D, kSolid}},
                        main.pipePresentation);
    main.ductPresentation =
        exchange.choice({{kDucts1D, kSingleLine}, {kDucts2D, kDoubleLine}, {kDucts3D, kSolid}},
                        main.ductPresentation);
    main.pipeInsulation = exchange.choice(
        {{kPipeAlone, kNone}, {kPipeInsulationAlone, kAlone}, {kPipeWithInsulation, kWithPart}},
        main.pipeInsulation);
    main.ductInsulation = exchange.choice(
        {{kDuctAlone, kNone}, {kDuctInsulationAlone, kAlone}, {kDuctWithInsulation, kWithPart}},
        main.ductInsulation);

    constexpr int kBodies = DisplayOption::kValvesAsBodies;
    // The choice covers one bit of a shared field. It is cleared and then put back as 0 or
    // `kBodies`, so that the other options in the field survive.
    main.options =
        (main.options & ~kBodies) |
        exchange.choice({{kValveSymbols, 0}, {kValveBodies, kBodies}}, main.options & kBodies);

    main.centreLines = exchange.bit(kPipeCentreLines, CentreLines::kPipes, main.centreLines);
    // The three boxes share one field, so each call must start from the result of the one before.
    main.centreLines =
        exchange.bit(kRoundDuctCentreLines, CentreLines::kRoundDucts, main.centreLines);
    main.centreLines =
        exchange.bit(kRectangularDuctCentreLines, CentreLines::kRectangularDucts, main.centreLines);

    options.textViews =
        exchange.choice({{kTextsInAllViews, 0}, {kTextsInCurrentView, 1}}, options.textViews);
    for (int button = kTopView; button <= kNorthWestView; ++button) {
        // The ids of the view buttons must be consecutive and in the order of the bits: the third
        // button has the bit 1 << 2 = 4.
        options.textViewMask = exchange.bit(button, 1 << (button - kTopView), options.textViewMask);
    }
    options.textOrientation =
        exchange.choice({{kTextsAlongViewport, 0}, {kTextsAlongUcs, 1}}, options.textOrientation);
    // The box says the opposite of the field. It is turned round on the way in and again on the
    // way out, so a tick stores false.
    options.noAutoOrientation = !exchange.flag(kAutomaticOrientation, !options.noAutoOrientation);

    // A line kind that is neither of the two leaves both buttons unticked.
    options.pipeHidden.lineKind = exchange.choice(
        {{kPipeDashed, kHidden}, {kPipeInvisible, kInvisible}}, options.pipeHidden.lineKind);
    options.ductHidden.lineKind = exchange.choice(
        {{kDuctDashed, kHidden}, {kDuctInvisible, kInvisible}}, options.ductHidden.lineKind);
    options.hideWhenSaving = exchange.flag(kHideWhenSaving, options.hideWhenSaving);

    main.openEndArrows = exchange.flag(kOpenEndArrows, main.openEndArrows);
    // Only the lowest bit counts, here and in the next field. Any click on a page stores both as 0
    // or 1, since the masked value is written back.
    main.showFloorRectangle = exchange.flag(kFloorRectangle, main.showFloorRectangle & 1);
    main.drawSectionMarkBoundary =
        exchange.flag(kSectionMarkBoundary, main.drawSectionMarkBoundary & 1);
}

/// Sets the controls that a page has, and changes no field.
struct ToControls {
    const QMDialog& page;

    int choice(Choices choices, int value) const {
        for (const Choice& choice : choices) {
            // Sets each button of the list, so the one chosen before is cleared as well.
            page.checkItem(choice.control, choice.value == value);
        }
        return value;
    }
    int bit(int box, int mask, int bits) const {
        page.checkItem(box, bits & mask);
        return bits;
    }
    int flag(int box, int value) const {
        page.checkItem(box, value != 0);
        return value;
    }
};

/// Changes only the field of the control that was clicked.
struct FromClick {
    int clicked;
    bool isChecked;

    int choice(Choices choices, int value) const {
        const Choice* chosen = std::ranges::find(choices, clicked, &Choice::control);
        // A radio button that is clicked is thereby chosen, so `isChecked` plays no part here.
        return chosen == choices.end() ? value : chosen->value;
    }
    int bit(int box, int mask, int bits) const {
        if (box != clicked) {
            return bits;
        }
        // With a mask of 4, ticking turns 3 into 7, and unticking turns 7 back into 3.
        return isChecked ? bits | mask : bits & ~mask;
    }
    int flag(int box, int value) const { return box == clicked ? isChecked : value; }
};

struct NumberField {
    int control;
    // Also decides the precision that is kept: a symbol size of 1.256 is shown as 1.26, and
    // `readNumbers` then stores 1.26 even if nobody touched the field.
    const char* format;
    double least;
    double most;
    // Getter and setter pass a double whatever the type of the field, so one table serves them
    // all.
    double (*get)(const ViewportOptions&);
    void (*set)(ViewportOptions&, double);
    /// A radio button that must be chosen for the field to count; 0 for none.
    int onlyWith = 0;
};

// In the order in which they are checked.
constexpr NumberField kNumberFields[] = {
    {kPipeGap, "%.15g", 0, 500, [](const ViewportOptions& from) { return from.pipeHidden.gap; },
     [](ViewportOptions& to, double value) { to.pipeHidden.gap = value; }},
    {kPipeShortestLine, "%.15g", 0, 1000,
     [](const ViewportOptions& from) { return from.pipeHidden.shortestLine; },
     [](ViewportOptions& to, double value) { to.pipeHidden.shortestLine = value; }, kPipeInvisible},
    {kDuctGap, "%.15g", 0, 500, [](const ViewportOptions& from) { return from.ductHidden.gap; },
     [](ViewportOptions& to, double value) { to.ductHidden.gap = value; }},
    {kDuctShortestLine, "%.15g", 0, 1000,
     [](const ViewportOptions& from) { return from.ductHidden.shortestLine; },
     [](ViewportOptions& to, double value) { to.ductHidden.shortestLine = value; }, kDuctInvisible},
    {kSymbolSize, "%.2f", 0.2, 4.0,
     [](const ViewportOptions& from) -> double { return from.main.symbolSize; },
     [](ViewportOptions& to, double value) { to.main.symbolSize = value; }},
    {kCentreLineMinDiameter, "%.0f", 0, 99999,
     [](const ViewportOptions& from) -> double { return from.main.centreLineMinDiameter; },
     [](ViewportOptions& to, double value) { to.main.centreLineMinDiameter = value; }},
    {kRealDiameterAbove, "%.0f", 0, 9999,
     [](const ViewportOptions& from) -> double { return from.main.realDiameterAbove; },
     [](ViewportOptions& to, double value) { to.main.realDiameterAbove = value; }},
};

/// Blanks may stand around it, and nothing else.
std::optional<double> numberIn(std::string_view text) {
    return win::strictNumber<double>(win::trimmed(text));
}

void enableItems(const QMDialog& page, std::initializer_list<int> controls, bool enable) {
    for (const int control : controls) {
        page.enableItem(control, enable);
    }
}

void enableAllItems(const QMDialog& page, bool enable) {
    // A hide page that was not offered has no window and so no children to switch.
    if (page.window()) {
        for (const HWND control : win::childrenOf(page.window())) {
            win::enableWindow(control, enable);
        }
    }
}

}  // namespace

CViewPortOptionsDlgTab::CViewPortOptionsDlgTab(Kind kind, ViewportOptions& options)
    : QMDialog(nullptr), kind_(kind), options_(options) {}

// The page's kind is also the id of its template. The window title becomes the caption of the tab,
// so it must be set by the time the window has been made. The tab keeps the address of this
// object, which must therefore stay where it is. If the window cannot be made, no tab appears.
void CViewPortOptionsDlgTab::addTo(HWND tabControl) {
    if (createById(static_cast<int>(kind_), tabControl)) {
        win::moveWindow(window(), win::clientRect(window()).movedBy(kPageCorner));
        win::addItem(tabControl, {win::windowText(window()), reinterpret_cast<LPARAM>(this)});
    }
}

bool CViewPortOptionsDlgTab::onInitDialog() {
    QMDialog::onInitDialog();
    for (int button = kTopView; button <= kNorthWestView; ++button) {
        // The pictures lie in one strip in the order of the buttons, so the first button takes
        // picture 0. The loop runs for each page, though only the dimension text page has these
        // buttons.
        win::setButtonPicture(item(button), kViewPicturesBitmap, button - kTopView);
    }
    return false;  // The focus is the outer dialog's to give.
}

void CViewPortOptionsDlgTab::initTexts() {
    const ViewportPageTexts texts = textsOfPage(kind_);
    vyp_setWindowText(window(), texts.title);
    translateItems(texts.controls);
}

void CViewPortOptionsDlgTab::fill(const ViewportOptions& shown) const {
    // `exchangeChoices` assigns to the record it is given, even when it only shows it; the copy
    // takes those assignments and is dropped.
    ViewportOptions copy = shown;
    exchangeChoices(copy, ToControls{*this});
    for (const NumberField& field : kNumberFields) {
        // Setting the text of an edit field sends notifications, but not BN_CLICKED, so
        // `onCommand` writes nothing to the options.
        win::setWindowText(item(field.control), formatText(field.format, field.get(shown)));
    }
}

void CViewPortOptionsDlgTab::disableControls() const {
    enableAllItems(*this, false);
}

void CViewPortOptionsDlgTab::enableControls(const DrawingPreferences& preferences,
                                            bool withFloorAndSections) const {
    // Everything is switched on first, and the calls below then switch off what does not apply. In
    // the other order their work would be undone.
    enableAllItems(*this, true);
    enableDependentControls();
    if (kind_ == Kind::kDimensionTexts) {
        enableItems(*this, {kTextViewsGroup, kTextsInAllViews, kTextsInCurrentView},
                    !preferences.viewAlignedTexts);
    } else if (kind_ == Kind::kHide) {
        // Label and note are opposites: without auto hide the label is greyed and the note stands
        // out. The check box itself is left enabled.
        enableItem(kHideWhenSavingLabel, preferences.autoHide);
        enableItem(kAutoHideNote, !preferences.autoHide);
    } else if (kind_ == Kind::kMisc) {
        enableItems(*this,
                    {kFloorOriginGroup, kFloorRectangle, kSectionMarkGroup, kSectionMarkBoundary},
                    withFloorAndSections);
    }
}

// Goes by the buttons as they are shown, so it must run after `fill` has set them, and again after
// each click.
void CViewPortOptionsDlgTab::enableDependentControls() const {
    if (kind_ == Kind::kPresentation) {
        enableItems(*this, {kValvesGroup, kValveSymbols, kValveBodies}, isItemChecked(kPipes2D));
    } else if (kind_ == Kind::kDimensionTexts) {
        const bool viewsAreChosen = isItemChecked(kTextsInCurrentView);
        enableItem(kSelectedViewsLabel, viewsAreChosen);
        for (int button = kTopView; button <= kNorthWestView; ++button) {
            enableItem(button, viewsAreChosen);
        }
    } else if (kind_ == Kind::kHide) {
        enableItem(kPipeShortestLine, isItemChecked(kPipeInvisible));
        enableItem(kDuctShortestLine, isItemChecked(kDuctInvisible));
    }
}

bool CViewPortOptionsDlgTab::onCommand(WPARAM wParam, LPARAM /*lParam*/) {
    const int control = win::lowWord(wParam);
    // These two buttons send BN_CLICKED as well, so they are sorted out before the general case.
    if (control == kPipeSymbolOptions || control == kDuctSymbolOptions) {
        editSymbolOptions(control);
    } else if (win::highWord(wParam) == BN_CLICKED) {
        exchangeChoices(options_, FromClick{control, isItemChecked(control)});
        enableDependentControls();
    }
    return true;
}

void CViewPortOptionsDlgTab::editSymbolOptions(int button) {
    za2_ductwork_options_dlg(
        window(), options_.main,
        button == kPipeSymbolOptions ? SymbolOptionsPage::Pipes : SymbolOptionsPage::Ducts);
}

std::optional<int> CViewPortOptionsDlgTab::readNumbers() {
    for (const NumberField& field : kNumberFields) {
        // Passes over fields of other pages, and those whose radio button is not chosen. With
        // dashed pipes the shortest line may hold any text; it is neither checked nor stored, and
        // the record keeps its old value.
        if (!item(field.control) || (field.onlyWith && !isItemChecked(field.onlyWith))) {
            continue;
        }
        const std::optional<double> value = numberIn(win::windowText(item(field.control)));
        // Both bounds are allowed: for the pipe gap 500 passes and 500.5 does not. Written as a
        // negated range, the test also refuses a NaN, for which each comparison is false.
        if (!value || !(*value >= field.least && *value <= field.most)) {
            return field.control;
        }
        // Fields before a refused one have been stored by then, so a refusal does not leave the
        // options untouched.
        field.set(options_, *value);
    }
    return std::nullopt;
}
