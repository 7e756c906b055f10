/*
 * Lets the user edit a private copy of one viewport's options on up to four tab pages, and say
 * whether the viewport follows the main one or is itself the main one. The pages share `options_`
 * by reference: clicks reach it at once, typed numbers only when `validate` reads them on OK, on
 * saving defaults and on starting to follow. While the viewport follows, the pages show
 * `mainOptions_`, greyed, and their numbers are not read. `fillPages` decides which of the two
 * records is shown, and needs the pages to have been added first.
 */
#include "editing/dialogs/viewport_options_dialog.h"

#include <algorithm>

#include "drawing/text/text_ids.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/windows/ui/message_box.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

enum Control {
    kLoadDefaultsButton = 11,
    kSaveDefaultsButton = 12,
    kDefaultsGroup = 30,
    kMainViewportGroup = 32,
    kFollowBox = 41,
    kIsMainBox = 42,
    kTabs = 101,
};

const win::Resource kTemplate(win::ResourceType::Dialog, CViewPortOptionsDlg::kTemplateId, R"(
    dialog "Viewport preferences" 452 352
    font "MS Shell Dlg" 8
    tab    101 ""                               7   7 438 262
    group   32 "#Main viewport"                 7 274 215  50
    check   41 "#Follow main viewport"         14 288 200  10
    check   42 "#Is main viewport"             14 305 200  10
    group   30 "#Defaults"                    230 274 215  50
    button  11 "#Load default preferences"    237 286 200  14
    button  12 "#Save as default preferences" 237 304 200  14
    button   1 "#OK"                            7 331  50  14 default
    button   2 "#Cancel"                      395 331  50  14
)");

constexpr int kCaptionText = 35502;
constexpr int kSaveInProjectText = 37625;
constexpr int kSaveInDrawingText = 37626;
// The save button is absent because its text depends on where the defaults go; `initTexts` chooses
// it.
constexpr QMDialog::ControlText kTexts[] = {
    {kMainViewportGroup, 36160}, {kFollowBox, 36161},          {kIsMainBox, 36162},
    {kDefaultsGroup, 36064},     {kLoadDefaultsButton, 35802},
};

}  // namespace

CViewPortOptionsDlg::CViewPortOptionsDlg(HWND parent, const ViewportOptions* options,
                                         bool isMainViewport, bool mainChoiceEnabled,
                                         bool withHideOptions, bool withHideOptionsToo,
                                         int initialTab)
    : QMDialog(parent),
      options_(options ? *options : ViewportOptions()),
      isMainViewport_(isMainViewport),
      mainChoiceEnabled_(mainChoiceEnabled),
      withHideOptions_(withHideOptions || withHideOptionsToo),
      initialTab_(initialTab) {
    getMainViewportOptions(mainOptions_);
    copyDrawingPreferences(drawingPreferences_);
}

// Answers the copy as it stands, however the dialog ended. Clicks are in it even after Cancel, so
// the caller must go by IDOK.
bool CViewPortOptionsDlg::getOptions(ViewportOptions* out) const {
    if (out) {
        *out = options_;
    }
    return out != nullptr;
}

std::array<CViewPortOptionsDlgTab*, 4> CViewPortOptionsDlg::pages() {
    return {&presentationPage_, &dimensionTextPage_, &hidePage_, &miscPage_};
}

bool CViewPortOptionsDlg::onInitDialog() {
    if (initialTab_ < 0 || initialTab_ >= std::ssize(pages())) {
        return false;
    }
    for (Page* page : pages()) {
        if (page != &hidePage_ || withHideOptions_) {
            page->addTo(item(kTabs));
        }
    }
    // Without the hide page the misc page moves up: it is entry 3 of `pages` but tab 2. An initial
    // tab of 2 then opens misc, and 3 passes the check above but selects nothing here.
    if (initialTab_ < std::ssize(win::itemsOf(item(kTabs)))) {
        win::selectItem(item(kTabs), initialTab_);
    }
    showSelectedPage();
    QMDialog::onInitDialog();
    fillControls();
    return true;
}

void CViewPortOptionsDlg::initTexts() {
    QMDialog::initTexts();
    vyp_setWindowText(window(), kCaptionText);
    translateItems(kTexts);

    // The template cannot say where the defaults go, so the library's English comes before it.
    const int saveText =
        zor_getdefvppreferenciesfromprj() ? kSaveInProjectText : kSaveInDrawingText;
    if (const ustr text = vyp_text(saveText); !text.empty()) {
        win::setWindowText(item(kSaveDefaultsButton), text);
    } else {
        vyp_setWindowText(item(kSaveDefaultsButton), saveText);
    }
}

void CViewPortOptionsDlg::showSelectedPage() {
    const int selected = win::selectedItem(item(kTabs));
    if (selected == win::kNoItem) {
        return;
    }
    // Each tab carries the address of its page, so the match holds even when the hide page has no
    // tab and positions differ from those in `pages`.
    const LPARAM wanted = win::itemsOf(item(kTabs))[selected].data;
    for (Page* page : pages()) {
        page->show(reinterpret_cast<LPARAM>(page) == wanted);
    }
}

// Selecting a tab from code sends no TCN_SELCHANGE, so the page has to be shown here. The page
// must have a tab, or the search ends one past the last index.
void CViewPortOptionsDlg::selectPage(const Page& page) {
    const auto tabs = win::itemsOf(item(kTabs));
    const auto tab = std::ranges::find(tabs, reinterpret_cast<LPARAM>(&page), &win::Item::data);
    win::selectItem(item(kTabs), static_cast<int>(tab - tabs.begin()));
    showSelectedPage();
}

bool CViewPortOptionsDlg::onNotify(WPARAM id, LPARAM header) {
    if (id == kTabs && reinterpret_cast<const NMHDR*>(header)->code == TCN_SELCHANGE) {
        showSelectedPage();
    }
    return QMDialog::onNotify(id, header);
}

// The boxes are set before the pages, because the enabling at the end of `fillPages` reads the
// state of the main box.
void CViewPortOptionsDlg::fillControls() {
    checkItem(kFollowBox, options_.followMain);
    checkItem(kIsMainBox, isMainViewport_);
    fillPages();
}

void CViewPortOptionsDlg::fillPages() {
    // The main viewport can itself carry `followMain`, since `mainBoxClicked` ticks both boxes;
    // its own options must still be the ones shown.
    showsMainOptions_ = !isMainViewport_ && followsMainViewport(options_);
    for (Page* page : pages()) {
        page->fill(showsMainOptions_ ? mainOptions_ : options_);
    }
    enableControls(!showsMainOptions_);
}

void CViewPortOptionsDlg::enableControls(bool on) {
    // Does not depend on `on`: unticking this box is the way back from the greyed pages to the
    // viewport's own options.
    enableItem(kFollowBox, !isMainViewport_ && !isItemChecked(kIsMainBox));
    enableItem(kIsMainBox, on && mainChoiceEnabled_);
    for (const int control : {kDefaultsGroup, kLoadDefaultsButton, kSaveDefaultsButton}) {
        enableItem(control, on);
    }
    for (Page* page : pages()) {
        if (on) {
            page->enableControls(drawingPreferences_, withHideOptions_);
        } else {
            page->disableControls();
        }
    }
}

bool CViewPortOptionsDlg::onCommand(WPARAM wParam, LPARAM lParam) {
    switch (win::lowWord(wParam)) {
        case kLoadDefaultsButton:
            loadDefaults();
            break;
        case kSaveDefaultsButton:
            saveAsDefaults();
            break;
        case kFollowBox:
            followBoxClicked();
            break;
        case kIsMainBox:
            mainBoxClicked();
            break;
    }
    return QMDialog::onCommand(wParam, lParam);
}

/// Whether the viewport follows another, or is the one that others follow, is no preference.
void CViewPortOptionsDlg::loadDefaults() {
    const auto followMain = options_.followMain;
    getViewportOptions(options_);
    options_.followMain = followMain;
    // Rewrites the number fields too, so numbers typed but not yet read are lost.
    fillPages();
}

void CViewPortOptionsDlg::saveAsDefaults() {
    const ustr question = TextId::kSaveAsDefaultsQuestion.text();
    if (vyp_msgbox(window(), MessageKind::kYesNo, question) == IDYES && validate()) {
        setDefaultViewportOptions(options_);
    }
}

// Ticking needs a main viewport; without one the tick is taken back. `validate` is what stores the
// tick in `followMain`. If it refuses a number, such as a gap of 600 where 500 is the most,
// `followMain` keeps its old value and `fillControls` shows that again.
void CViewPortOptionsDlg::followBoxClicked() {
    if (!isItemChecked(kFollowBox)) {
        options_.followMain = false;
        fillControls();
    } else if (requireMainViewport(true, window())) {
        validate();  // Keeps the viewport's own numbers before the main one's replace them.
        fillControls();
    } else {
        checkItem(kFollowBox, false);
    }
}

// Ticking this box also ticks and locks the follow box; unticking clears it. Both reach the
// members only through `validate`.
void CViewPortOptionsDlg::mainBoxClicked() {
    const bool isMain = isItemChecked(kIsMainBox);
    enableItem(kFollowBox, !isMain && !isMainViewport_);
    checkItem(kFollowBox, isMain);
}

void CViewPortOptionsDlg::onOK() {
    if (validate()) {
        QMDialog::onOK();
    }
}

bool CViewPortOptionsDlg::validate() {
    // No page exists when `initialTab_` was out of range, so OK is refused.
    if (!presentationPage_.window()) {
        return false;
    }
    // Only these two pages have number fields. The boxes below are taken over only once the
    // numbers have passed.
    if (!showsMainOptions_ && !(readNumbers(hidePage_) && readNumbers(presentationPage_))) {
        return false;
    }
    isMainViewport_ = isItemChecked(kIsMainBox);
    options_.followMain = isItemChecked(kFollowBox);
    return true;
}

bool CViewPortOptionsDlg::readNumbers(Page& page) {
    const std::optional<int> refusedField = page.readNumbers();
    if (refusedField) {
        win::beep();
        // The page must be visible before its field can take the focus.
        selectPage(page);
        focusItem(page.window(), *refusedField);
        win::selectAllText(page.item(*refusedField));
    }
    return !refusedField;
}
