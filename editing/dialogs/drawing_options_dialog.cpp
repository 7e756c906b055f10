/*
 * Lets the user set an override colour, an override linetype and two check box options, and writes
 * each change straight into the preferences of the caller's context. Setting up first puts the
 * translated texts over those of the template, then shows, enables and ticks the controls from the
 * two flags and the preferences. After that onCommand hands each button to a helper or to another
 * dialog, and leaves OK, Cancel and everything else to the base class. The context is held by
 * reference, so it must outlive the dialog.
 */
#include "editing/dialogs/drawing_options_dialog.h"

#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "platform/libraries/a2d/linetype_dialog.h"
#include "platform/libraries/ser/systems_dialog.h"
#include "platform/libraries/util/colour_dialog.h"
#include "platform/libraries/zor/messages.h"

namespace {

enum Control {
    kSystemsGroup = 64,
    kOverridesGroup = 65,
    kAutoHideGroup = 66,
    kXrefGroup = 67,
    kLinetypeButton = 204,
    kColourButton = 205,
    kResetButton = 206,
    kSystemsButton = 207,
    kAutoHideBox = 208,
    kXrefsAsSavedBox = 209,
};

// The ids here must agree with Control, which the code uses to find the items; 1 and 2 are the
// standard IDOK and IDCANCEL.
const win::Resource kTemplate(win::ResourceType::Dialog, CDrawingOptionsDlg::kTemplateId, R"(
    dialog "Drawing preferences" 190 208
    font "MS Shell Dlg" 8
    group   65 "#ENABLER OPTIONS"                        7   7 176 68
    button 204 "#Change all linetypess..."              14  19 162 14
    button 205 "#Change all colors..."                  14  37 162 14
    button 206 "#Retain settings..."                    14  55 162 14
    group   64 "#SYSTEMS"                                7  80 176 32
    button 207 "#Systems in this Drawing..."            14  92 162 14
    group   66 "#AUTO HIDE"                              7 117 176 28
    check  208 "#Enable auto hide when saving"          14 129 162 10
    group   67 "#TAV OBJECTS IN XREFS"                   7 150 176 28
    check  209 "#Show objects as saved in model space"  14 162 162 10
    button   1 "#OK"                                     7 187  50 14 default
    button   2 "#Cancel"                               133 187  50 14
)");

constexpr int kCaptionText = 35504;
constexpr QMDialog::ControlText kTexts[] = {
    {kOverridesGroup, 35614},  {kLinetypeButton, 35616}, {kColourButton, 35618},
    {kResetButton, 35620},     {kSystemsGroup, 35622},   {kSystemsButton, 35624},
    {kAutoHideGroup, 35626},   {kAutoHideBox, 35628},    {kXrefGroup, 42027},
    {kXrefsAsSavedBox, 42028},
};

}  // namespace

CDrawingOptionsDlg::CDrawingOptionsDlg(HWND parent, DrawingOptionsContext& context,
                                       bool systemsLocked, bool fullOptions)
    : QMDialog(parent),
      context_(context),
      systemsLocked_(systemsLocked),
      fullOptions_(fullOptions) {}

void CDrawingOptionsDlg::initTexts() {
    QMDialog::initTexts();
    vyp_setWindowText(window(), kCaptionText);
    translateItems(kTexts);
}

bool CDrawingOptionsDlg::onInitDialog() {
    QMDialog::onInitDialog();
    enableItem(kSystemsButton, !systemsLocked_);
    // With systemsLocked these four are shown whatever fullOptions says, though the button is
    // greyed; with fullOptions alone they are shown and the button can be pressed.
    for (const int control : {kSystemsGroup, kSystemsButton, kAutoHideGroup, kAutoHideBox}) {
        showItem(control, systemsLocked_ || fullOptions_);
    }
    checkItem(kAutoHideBox, context_.preferences.autoHide);
    checkItem(kXrefsAsSavedBox, context_.preferences.xrefObjectsAsSaved);
    return true;
}

bool CDrawingOptionsDlg::onCommand(WPARAM wParam, LPARAM lParam) {
    switch (win::lowWord(wParam)) {
        case kLinetypeButton:
            chooseLinetype();
            return true;
        case kColourButton:
            chooseColour();
            return true;
        case kResetButton:
            resetOverrides();
            return true;
        case kSystemsButton:
            ser_showSystemsDialog(window(), context_.table);
            return true;
        case kAutoHideBox:
            // The box is read back instead of the stored flag being flipped, so the preference
            // follows what the user sees.
            context_.preferences.autoHide = isItemChecked(kAutoHideBox);
            return true;
        case kXrefsAsSavedBox:
            context_.preferences.xrefObjectsAsSaved = isItemChecked(kXrefsAsSavedBox);
            return true;
        default:
            return QMDialog::onCommand(wParam, lParam);
    }
}

void CDrawingOptionsDlg::chooseLinetype() {
    std::vector<std::string> offered;
    for (const LinetypeEntry& linetype : context_.linetypes) {
        offered.push_back(wideToAstr(linetype.name));
    }
    za2optionstype options;
    // The present name goes in through the same field that carries the answer out, so the field
    // may be copied back only when the dialog reports success.
    options.linetypeName = wideToAstr(context_.preferences.linetypeName);
    if (za2_change_all_linetypes(window(), options, offered)) {
        context_.preferences.linetypeName = narrowToUstr(options.linetypeName.str());
    }
}

void CDrawingOptionsDlg::chooseColour() {
    std::uint16_t& colour = context_.preferences.colour;
    // The marker for "no override" is not passed to the colour dialog; 0 stands in for it there.
    const int chosen =
        QmColor::GetAcadColorIndexDlg(window(), colour == kNoOverrideColour ? 0 : colour);
    // Compared as an int, before the value is narrowed to 16 bits. Cancelling leaves the
    // preference untouched, including a "no override" marker.
    if (chosen != QmColor::kCancelled) {
        colour = static_cast<std::uint16_t>(chosen);
    }
}

// Takes back the colour and the linetype, the latter by an empty name. The two check box options
// stay as they are, and the message comes after the change, so it does not ask for consent.
void CDrawingOptionsDlg::resetOverrides() {
    context_.preferences.colour = kNoOverrideColour;
    context_.preferences.linetypeName.clear();
    vyp_msgbox(window(), MessageKind::kWarning, TextId::kOverridesReset.text());
}
