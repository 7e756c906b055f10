/*
 * Shows the data of a void provision in one of two dialogs, whose templates are put together from
 * a shared block of controls, and writes the input back to `data`. `run` picks the template by
 * mode, `onInitDialog` fills the controls, `onCommand` keeps height and owner in step with the
 * user's clicks, and `onOK` checks the lengths before it takes over the rest. The control numbers
 * in the template texts, in `Control`, in `kDisciplineBoxes` and in `kTexts` must agree, since
 * nothing ties them together at compile time.
 */
#include "editing/dialogs/void_provision_dialog.h"

#include <string>
#include <utility>

#include "drawing/text/text_ids.h"
#include "editing/dialogs/edit_fields.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/settings.h"

namespace {

enum Control {
    kWidthEdit = 100,
    kHeightEdit = 101,
    kLengthEdit = 102,
    kOwnerEdit = 103,
    kNoteEdit = 104,
    kStatusEdit = 105,
    kFeedbackEdit = 106,
    kTopEdit = 107,
    kCentreEdit = 108,
    kBottomEdit = 109,
    kCircleButton = 130,
    kRectangularButton = 131,
    kNewButton = 132,
    kExistingButton = 133,
};

// The check box for each discipline bit. A further discipline needs an entry here, a check box in
// the shared template block and a text in `kTexts`.
constexpr std::pair<int, std::uint32_t> kDisciplineBoxes[] = {
    {140, VoidDiscipline::kVentilation}, {141, VoidDiscipline::kPiping},
    {142, VoidDiscipline::kPlumbing},    {143, VoidDiscipline::kSprinkler},
    {144, VoidDiscipline::kElectrical},
};

constexpr int kCreateTemplateId = 235;
constexpr int kPropertiesTemplateId = 237;

constexpr char kControlsOfBothModes[] = R"(
    font "MS Shell Dlg" 8
    group   50 "#Geometry"                       7   7 246  72
    radio  130 "#Circle"                        14  19  80  10 first
    radio  131 "#Rectangular"                   14  33  80  10
    text  1000 "#Diameter/width [mm]:"         110  20  80   8
    edit   100 ""                              196  18  50  12
    text  1001 "#Height [mm]:"                 110  38  80   8
    edit   101 ""                              196  36  50  12
    text  1002 "#Length [mm]:"                 110  56  80   8
    edit   102 ""                              196  54  50  12
    group   51 "#Building service information"   7  84 246 118
    radio  132 "#New provision"                 14  96  90  10 first
    radio  133 "#Existing provision"            14 110  90  10
    check  140 "#Provision is for ventilation" 110  96 136  10
    check  141 "#Provision is for piping"      110 109 136  10
    check  142 "#Provision is for plumping"    110 122 136  10
    check  143 "#Provision is for sprinkler"   110 135 136  10
    check  144 "#Provision is for electrical"  110 148 136  10
    text  1003 "#Owner"                         14 166  90   8
    edit   103 ""                              110 164 136  12
    text  1004 "#Note"                          14 184  90   8
    edit   104 ""                              110 182 136  12
    group   52 "#Constructor information"        7 207 246  50
    text  1005 "#Status from constructor"       14 221  94   8
    edit   105 ""                              110 219 136  12 readonly
    text  1006 "#Feedback from constructor"     14 239  94   8
    edit   106 ""                              110 237 136  12 readonly
)";

// Must stay below the shared block and above the resource that is built from it: within a source
// file, such objects are initialised in the order of their definitions.
const std::string kCreateText =
    std::string(R"(dialog "#Provision for void" 260 285)") + kControlsOfBothModes + R"(
    button   1 "#OK"                             7 264  50  14 default
    button   2 "#Cancel"                       203 264  50  14
)";
const win::Resource kCreateTemplate(win::ResourceType::Dialog, kCreateTemplateId, kCreateText);

// Higher than the create dialog by 358 - 285 = 73 units, and the buttons lie lower by the same 337
// - 264 = 73, which makes room for the location group. The level fields 107 to 109 exist in this
// template only.
const std::string kPropertiesText =
    std::string(R"(dialog "#Provision for void" 260 358)") + kControlsOfBothModes + R"(
    group   53 "#Location"                       7 262 246  68
    text  1007 "#Top of part:"                  14 276  90   8
    edit   107 ""                              110 274  50  12 readonly
    text  1008 "#Center of part:"               14 294  90   8
    edit   108 ""                              110 292  50  12 readonly
    text  1009 "#Bottom of part:"               14 312  90   8
    edit   109 ""                              110 310  50  12 readonly
    button   1 "#OK"                             7 337  50  14 default
    button   2 "#Cancel"                       203 337  50  14
)";
const win::Resource kPropertiesTemplate(win::ResourceType::Dialog, kPropertiesTemplateId,
                                        kPropertiesText);

constexpr int kCaptionText = 39302;
/// Each control of the templates, with the id of its text.
constexpr QMDialog::ControlText kTexts[] = {
    {51, 39304},   {132, 39306},  {133, 39308},  {140, 39310},  {141, 39312},  {142, 39314},
    {143, 39316},  {144, 39318},  {1003, 39320}, {1004, 39322}, {50, 39324},   {130, 39326},
    {131, 39328},  {1000, 39330}, {1001, 39332}, {1002, 39334}, {52, 39336},   {1005, 39338},
    {1006, 39340}, {53, 24085},   {1007, 24086}, {1008, 24087}, {1009, 24088},
};

// Both modes share the key, so each dialog opens where the last one of either mode was closed.
constexpr char kPositionKey[] = "Window/VoidProvisionDialog";

// The limits for showing a text and for reading it back. `fillControls` and `onOK` must use the
// same one for a field, or a long text that was shown cut could no longer be told from an edited
// one.
constexpr std::size_t kLongestOwner = 40;
constexpr std::size_t kLongestNote = 200;
constexpr double kLargestLength = 99999;

// A status outside the four known values gives an empty field rather than an error.
ustr statusText(int status) {
    switch (status) {
        case ConstructorStatus::kNotSet:
            return TextId::kStatusNotSet.text();
        case ConstructorStatus::kAccepted:
            return TextId::kStatusAccepted.text();
        case ConstructorStatus::kAcceptedButChanged:
            return TextId::kStatusAcceptedButChanged.text();
        case ConstructorStatus::kNotAccepted:
            return TextId::kStatusNotAccepted.text();
        default:
            return {};
    }
}

}  // namespace

VoidProvisionDlg::VoidProvisionDlg(Mode mode) : QMDialog(adsw_acadMainWnd()), mode_(mode) {}

int VoidProvisionDlg::run() {
    if (mode_ == Mode::kCreate) {
        // `data` starts as a copy of what was last confirmed, which may have been an existing
        // provision; a newly created one always begins as new. This also overrides what the caller
        // has set.
        data.existing = 0;
    }
    return doModalById(mode_ == Mode::kCreate ? kCreateTemplateId : kPropertiesTemplateId);
}

void VoidProvisionDlg::initTexts() {
    QMDialog::initTexts();
    vyp_setWindowText(window(), kCaptionText);
    translateItems(kTexts);
}

void VoidProvisionDlg::initControls() {
    vyp_restoreWindowPosition(window(), kPositionKey);
}

void VoidProvisionDlg::onDestroy() {
    // Saved here because the window still exists and has its place while it is being destroyed.
    vyp_saveWindowPosition(window(), kPositionKey);
}

bool VoidProvisionDlg::onInitDialog() {
    QMDialog::onInitDialog();
    // Filling the controls can itself send commands to the dialog. The flag lets `onCommand` tell
    // these from the user's own.
    filling_ = true;
    fillControls();
    filling_ = false;
    return true;
}

void VoidProvisionDlg::fillControls() {
    showShape();
    showNumber(item(kWidthEdit), data.diameterOrWidth);
    showNumber(item(kHeightEdit), data.height);
    showNumber(item(kLengthEdit), data.length);
    // Any value other than 1 is shown as new; `onOK` takes care not to flatten such a value.
    checkItem(data.existing == 1 ? kExistingButton : kNewButton, true);
    for (const auto& [box, discipline] : kDisciplineBoxes) {
        checkItem(box, (data.disciplines & discipline) != 0);
    }
    showText(item(kOwnerEdit), data.owner, kLongestOwner);
    showText(item(kNoteEdit), data.note, kLongestNote);
    showText(item(kStatusEdit), statusText(data.constructorStatus), kLongestNote);
    showText(item(kFeedbackEdit), data.constructorFeedback, kLongestNote);
    showNumber(item(kTopEdit), data.topLevel);
    showNumber(item(kCentreEdit), data.centerLevel);
    showNumber(item(kBottomEdit), data.bottomLevel);
}

// Takes the shape from `data`, not from the buttons, so `data.shape` must be set before the call.
// A circle needs just the diameter, hence the disabled height.
void VoidProvisionDlg::showShape() {
    const bool isRectangular = data.shape == VoidShape::kRectangular;
    checkItem(isRectangular ? kRectangularButton : kCircleButton, true);
    enableItem(kHeightEdit, isRectangular);
}

std::uint32_t VoidProvisionDlg::tickedDisciplines() const {
    // Starts from the stored bits, so that a bit without a box survives. If `data` holds
    // ventilation and such a bit, unticking ventilation leaves that bit alone.
    std::uint32_t disciplines = data.disciplines;
    for (const auto& [box, discipline] : kDisciplineBoxes) {
        disciplines = isItemChecked(box) ? disciplines | discipline : disciplines & ~discipline;
    }
    return disciplines;
}

bool VoidProvisionDlg::onCommand(WPARAM wParam, LPARAM lParam) {
    if (filling_) {
        return true;
    }
    const int control = win::lowWord(wParam);
    if (control == kCircleButton || control == kRectangularButton) {
        // Written at once because `showShape` reads it. `data` can thus change before the dialog
        // is confirmed, so its content counts only after IDOK.
        data.shape = control == kCircleButton ? VoidShape::kRound : VoidShape::kRectangular;
        showShape();
    }
    for (const auto& [box, discipline] : kDisciplineBoxes) {
        if (control == box) {
            const std::uint32_t ticked = tickedDisciplines();
            // `data.disciplines` stays as it was on opening until `onOK`, so this compares with
            // the original ticks. Ticking a box and unticking it again offers the original owner
            // once more; with any other choice the old owner would no longer fit, and an empty
            // text is passed.
            const ustr whenUnknown = ticked == data.disciplines ? data.owner : ustr();
            showText(item(kOwnerEdit), formatVoidProvisionText(ticked, whenUnknown), kLongestOwner);
        }
    }
    return QMDialog::onCommand(wParam, lParam);
}

bool VoidProvisionDlg::readLength(int control, double& length) const {
    // Lengths are in millimetres, as the labels say, and must lie between 1 and 99999, so 0 or 0.5
    // is refused.
    const bool isRead = readNumber(item(control), length, 1, kLargestLength);
    if (!isRead) {
        focusItem(window(), control);
    }
    return isRead;
}

void VoidProvisionDlg::onOK() {
    data.shape = isItemChecked(kCircleButton) ? VoidShape::kRound : VoidShape::kRectangular;
    // The checks stop at the first bad length, which gets the focus, and the dialog stays open.
    // The height is read for a rectangle only: with a circle its field is disabled, so a bad
    // number there must not block the OK, and `data.height` keeps its value.
    if (!readLength(kWidthEdit, data.diameterOrWidth) ||
        (data.shape == VoidShape::kRectangular && !readLength(kHeightEdit, data.height)) ||
        !readLength(kLengthEdit, data.length)) {
        return;
    }
    // Written only if the choice differs from what was shown. A stored 2, say, appears as new and
    // remains 2 unless the user chooses existing, which makes it 1.
    if (isItemChecked(kExistingButton) != (data.existing == 1)) {
        data.existing = isItemChecked(kExistingButton);
    }
    data.disciplines = tickedDisciplines();
    data.owner = readText(item(kOwnerEdit), data.owner, kLongestOwner);
    data.note = readText(item(kNoteEdit), data.note, kLongestNote);
    // Editing the properties of a provision must not change what the next new one starts with.
    if (mode_ == Mode::kCreate) {
        lastVoidProvisionData() = data;
    }
    QMDialog::onOK();
}
