/*
 * Runs one dialog in two forms: without a part it describes a new manifold, with a part it shows
 * and edits the properties of an existing one. The choices live in description_, which every valid
 * edit or button press changes and from which both previews are then drawn again. The texts of a
 * part take another path: they stay in their controls until the dialog is closed by OK or the
 * index button, and are then written to the part. Outlets that already have pipes limit what may
 * be changed.
 */
#include "editing/dialogs/manifold_dialog.h"

#include <algorithm>
#include <initializer_list>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "drawing/text/text_ids.h"
#include "editing/dialogs/edit_fields.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/part_dialogs.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/util/list_window.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/settings.h"

namespace {

// Shared by both templates, though neither has all of these controls.
enum Control {
    kDeviceIdLabel = 53,
    kDimensionedPreview = 101,
    kIsometricPreview = 102,
    kDiameterEdit = 111,
    kDeviceIdEdit = 114,
    kCountEdit = 131,
    kDistanceEdit = 132,
    kDescriptionEdit = 163,
    kUserVariable1Edit = 166,
    kUserVariable2Edit = 167,
    kPropertyList = 199,
    kPropertyHeader = 200,
    kRotateMainButton = 221,
    kPreviousButton = 235,
    kRotateButton = 236,
    kNextButton = 237,
    kRotateAllButton = 240,
    kIndexButton = 250,
    kManifoldGroup = 910,
    kDiameterLabel = 911,
    kMainPipeGroup = 920,
    kTextsGroup = 921,
    kMinorPipesGroup = 930,
    kCountLabel = 931,
    kDistanceLabel = 932,
    kDescriptionLabel = 963,
    kUserVariable1Label = 966,
    kUserVariable2Label = 967,
};

constexpr char kCreateTemplateName[] = "MANIFOLD_CREATE_DLG";
constexpr char kPropertiesTemplateName[] = "MANIFOLD_PARTPROP_DLG";

// The buttons for turning the main pipe and for turning all minor pipes are in this template and
// not in the other, so they cannot act on a part that has connected pipes.
const win::Resource kCreateTemplate(win::ResourceType::Dialog, kCreateTemplateName, R"dialog(
    dialog "#Manifold dialog" 312 296
    font "MS Shell Dlg" 8
    text   101 "Preview w/ dim"           6   6 148 180
    text   102 "Preview, isometric"     158   6 148 180
    group  910 "#Manifold"                6 190 148  36
    text   911 "#Manifold diameter (D)"  12 206  90   8
    edit   111 ""                       107 204  40  12
    group  920 "#Main pipe"               6 230 148  38
    button 221 "#Rotate"                 12 245  50  14
    group  930 "#Minor pipes"           158 190 148  78
    text   931 "#Number of minor pipes" 165 206  90   8
    edit   131 ""                       260 204  40  12
    text   932 "#Pipe distance (L2)"    165 224  90   8
    edit   132 ""                       260 222  40  12
    button 235 "<-"                     165 245  18  14
    button 236 "#Rotate"                185 245  42  14
    button 237 "->"                     229 245  18  14
    button 240 "#Rotate all"            252 245  48  14
    button   1 "#OK"                      6 275  50  14 default
    button   2 "#Cancel"                256 275  50  14
)dialog");

// This form can be resized; onSize shares out the room between the list, the previews and the
// groups.
const win::Resource kPropertiesTemplate(win::ResourceType::Dialog, kPropertiesTemplateName,
                                        R"dialog(
    dialog "#Manifold dialog" 312 296 resizable
    font "MS Shell Dlg" 8
    GWLBHDR 200 ""                        6   6 300  10
    list   199 ""                         6  16 300  70
    text   101 "Preview w/ dim"           6  90 148  70
    text   102 "Preview, isometric"     158  90 148  70
    group  910 "#Manifold"                6 160 148  28
    text   911 "#Manifold diameter (D)"  12 173  90   8
    edit   111 ""                       107 171  40  12
    group  921 ""                         6 190 148  58
    text   963 "Description:"            12 201  54   8
    edit   163 ""                        68 199  79  12
    text   966 "#UserVar1"               12 217  54   8
    edit   166 ""                        68 215  79  12
    text   967 "#UserVar2"               12 233  54   8
    edit   167 ""                        68 231  79  12
    group  930 "#Minor pipes"           158 160 148  88
    text   931 "#Number of minor pipes" 165 176  90   8
    edit   131 ""                       260 174  40  12
    text   932 "#Pipe distance (L2)"    165 194  90   8
    edit   132 ""                       260 192  40  12
    button 235 "<-"                     165 215  18  14
    button 236 "#Rotate"                185 215  42  14
    button 237 "->"                     229 215  18  14
    text    53 "#DeviceId"               12 256  54   8
    edit   114 ""                        68 254 182  12
    button 250 "#Change RI"             256 253  50  14
    button   1 "#OK"                      6 275  50  14 default
    button   2 "#Cancel"                256 275  50  14
)dialog");

constexpr int kCreateCaptionText = 20466;
constexpr int kPropertiesCaptionText = 6902;
/// Of both templates.
constexpr QMDialog::ControlText kTexts[] = {
    {kManifoldGroup, 20458},    {kDiameterLabel, 20459},   {kMainPipeGroup, 20460},
    {kRotateMainButton, 20461}, {kMinorPipesGroup, 20462}, {kCountLabel, 20463},
    {kDistanceLabel, 20464},    {kRotateButton, 20461},    {kRotateAllButton, 20465},
    {kDeviceIdLabel, 36151},    {kIndexButton, 26115},
};

// These keep their distances to one another when the dialog is resized, as onSize moves them all
// by one shift.
constexpr Control kMinorPipeControls[] = {kCountLabel,   kCountEdit,      kDistanceLabel,
                                          kDistanceEdit, kPreviousButton, kRotateButton,
                                          kNextButton};

// Filling and reading both go through this table, so an edit control cannot be shown from one
// field and stored in another.
constexpr std::pair<Control, WideText<62> dwptype::*> kTextEdits[] = {
    {kDescriptionEdit, &dwptype::description},
    {kUserVariable1Edit, &dwptype::userVariable1},
    {kUserVariable2Edit, &dwptype::userVariable2},
};

constexpr int kLargestDiameter = 10000;
constexpr int kLargestPipeDistance = 1000;
// Filling and reading must use the same limit, or an untouched text would no longer be recognised
// as such.
constexpr std::size_t kLongestText = 40;
constexpr std::size_t kLongestManualDeviceId = 99;

// In pixels.
constexpr POINT kLeastSize{467, 481};
constexpr int kMargin = 9;
// Taken on each side of a dividing line, so neighbours end up 6 pixels apart.
constexpr int kHalfGap = 3;
constexpr int kInsetInGroup = 13;

// The line kinds of the previews.
constexpr std::int16_t kBodyLines = 1;
constexpr std::int16_t kMainPipeLines = 2;
constexpr std::int16_t kMinorPipeLines = 3;
constexpr std::int16_t kDimensionLines = 95;
constexpr std::int16_t kHiddenLines = 100;

/// A short piece of pipe on a port.
void addStub(gm_model& model, const PortRecord& port, std::int16_t kind, double diameter,
             double length) {
    constexpr int kFacets = 48;
    // The cylinder is placed by its centre, so half the length is added along the port's direction
    // to let the stub begin at the port: one of length 20 is centred 10 away from it.
    const AcGePoint3d centre =
        AcGePoint3d::kOrigin + port.offset + port.direction.get() * length / 2;
    gm_addCylinder(model, kind, centre, port.direction, diameter, length, kFacets);
}

// Builds the body, a stub on each port and a ring around the chosen minor pipe. It relies on the
// port data starting with the main pipe, followed by the minor pipes in order.
GeometryModel previewModel(const Manifold& manifold, int currentMinorPipe) {
    constexpr double kMainStubDiameter = 20;
    constexpr double kMainStubLength = 20;
    constexpr double kMinorStubDiameter = 10;
    constexpr double kMinorStubLength = 15;
    constexpr double kMarkRadius = 13;
    GeometryModel model;
    manifold.generateModel(model);
    const std::vector<PortRecord> ports = manifold.generatePortData();
    addStub(model, ports.front(), kMainPipeLines, kMainStubDiameter, kMainStubLength);
    for (const PortRecord& port : std::span(ports).subspan(1)) {
        addStub(model, port, kMinorPipeLines, kMinorStubDiameter, kMinorStubLength);
    }
    // Minor pipe 0 is port 1, because the main pipe comes first. An index past the last port makes
    // at() throw.
    const PortRecord& current = ports.at(currentMinorPipe + 1);
    // The ring's radius of 13 leaves it clear of the minor stub, whose radius is 5.
    gm_addCircle(model, kMainPipeLines, AcGePoint3d::kOrigin + current.offset, current.direction,
                 kMarkRadius);
    return model;
}

/// The overall length, and below it the distance between two outlets.
void addDimensions(gm_model& model, const Manifold& manifold) {
    constexpr double kSpacing = 40;
    const auto add = [&](double from, double length, int row) {
        // The rows lie below the body, counted from its lower edge: a diameter of 50 puts them at
        // -65 and -105. Dividing by 2.0 keeps the half of an odd diameter.
        const double y = -(manifold.diameter / 2.0 + row * kSpacing);
        gm_addLine(model, kDimensionLines, {from, y, 0}, {from + length, y, 0});
    };
    add(0, manifold.length, 1);
    add(manifold.endDistance, manifold.pipeDistance, 2);
}

// Lists the first size of each port in port order, with a dash for one that has none: sizes 50, 15
// and 0 give "50 / 15 / -". A part without ports gives an empty text.
std::string connectionSizes(const dwptype& part) {
    std::string sizes;
    for (const PortEntry& port : std::span(part.ports).first(+part.portCount)) {
        sizes += sizes.empty() ? "" : " / ";
        sizes += port.size.first > 0 ? std::to_string(port.size.first) : "-";
    }
    return sizes;
}

}  // namespace

ManifoldDlg::ManifoldDlg() : QMDialog(adsw_acadMainWnd()) {}

// The part is kept by pointer and written to by readTexts, so it must outlive the dialog. If its
// shape is not that of a manifold, the default description stays.
ManifoldDlg::ManifoldDlg(dwptype& part, bool isEditable) : ManifoldDlg() {
    part_ = &part;
    isEditable_ = isEditable;
    if (const auto manifold = Manifold::fromShape(part.shape.first(part.shapeCount))) {
        description_ = ManifoldDescription::fromManifold(*manifold);
    }
    // Port 0 is the main pipe's.
    for (int port = 1; port < std::min<int>(part.portCount, Manifold::kMaxOutlets + 1); ++port) {
        // A negative index means that nothing is connected. Ports are visited in rising order, so
        // the last connected one sets the least count: with pipes on ports 1 and 3, outlets 0 and
        // 2 are marked and the count may not go below 3.
        if (part.ports[port].connectionIndex >= 0) {
            connectedOutlets_.set(port - 1);
            leastMinorPipeCount_ = port;
        }
    }
    // Raises a count that is too low for the connected outlets, so that the dialog does not open
    // with a value it would itself refuse.
    description_.minorPipeCount =
        static_cast<std::int16_t>(std::max<int>(description_.minorPipeCount, leastMinorPipeCount_));
}

// Besides the usual results this can return kChangeRunningIndex, when the user leaves by the index
// button.
int ManifoldDlg::run() {
    return doModal(part_ ? kPropertiesTemplateName : kCreateTemplateName);
}

bool ManifoldDlg::onInitDialog() {
    QMDialog::onInitDialog();
    attachPreviews();
    isValid_ = true;
    // Setting the text of an edit control sends EN_CHANGE, which would make onCommand read the
    // numbers while some controls are still empty. The flag makes it ignore commands until all are
    // filled.
    isFilling_ = true;
    fillControls();
    isFilling_ = false;
    // Both need the finished state: enabling looks at isValid_ and the current pipe, and drawing
    // needs the previews attached above.
    updateEnabling();
    drawPreviews();
    setMinTrackSize(kLeastSize.x, kLeastSize.y);
    return true;
}

void ManifoldDlg::initTexts() {
    QMDialog::initTexts();
    vyp_setWindowText(window(), part_ ? kPropertiesCaptionText : kCreateCaptionText);
    translateItems(kTexts);
    // These labels come from the user variable names and not from a text id, so they cannot be
    // part of kTexts.
    win::setWindowText(item(kUserVariable1Label), Qlg::textUserVar(1) + u':');
    win::setWindowText(item(kUserVariable2Label), Qlg::textUserVar(2) + u':');
}

void ManifoldDlg::initLayout() {
    QMDialog::initLayout();
    // The property list and the two previews get no anchors here, because onSize works out their
    // edges itself.
    anchorItem(kPropertyHeader, true, true, true, false);
    for (const int control : {kManifoldGroup, kDiameterLabel, kDiameterEdit, kTextsGroup,
                              kDescriptionLabel, kDescriptionEdit, kUserVariable1Label,
                              kUserVariable1Edit, kUserVariable2Label, kUserVariable2Edit}) {
        anchorItem(control, true, false, false, true);
    }
    for (const int control : kMinorPipeControls) {
        anchorItem(control, false, false, true, true);
    }
    anchorItem(kMinorPipesGroup, false, false, true, true);
    anchorItem(kIndexButton, false, false, true, true);
    anchorItem(kDeviceIdLabel, true, false, true, true);
    anchorItem(kDeviceIdEdit, true, false, true, true);
}

// List and previews share the height above the groups; left and right share the width.
void ManifoldDlg::onSize(unsigned sizeType, int width, int height) {
    // The base class goes first, since the positions read below must be those it leaves for the
    // new size.
    QMDialog::onSize(sizeType, width, height);
    // A minimized window has no useful size to lay out, and the form without a part has no
    // property list.
    if (sizeType == SIZE_MINIMIZED || !part_) {
        return;
    }
    const auto rectOf = [this](int control) { return win::rectInParent(item(control)); };
    // Moves one edge and leaves the other three, so the control is resized, not shifted. The
    // rectangle is read afresh each time, which lets later calls build on earlier ones.
    const auto setEdge = [&](std::initializer_list<int> controls, int RECT::*edge, int at) {
        for (const int control : controls) {
            RECT rect = rectOf(control);
            rect.*edge = at;
            win::moveWindow(item(control), rect);
        }
    };
    const int middle = width / 2;
    const int groupsTop = rectOf(kManifoldGroup).top;
    // Gives the list and the previews equal heights. With the list starting at 20 and the groups
    // at 320, halfway is 170: the list ends at 167 and the previews run from 173 to 320, 147 each.
    const int halfway = (rectOf(kPropertyList).top + groupsTop) / 2;

    setEdge({kPropertyList, kIsometricPreview}, &RECT::right, width - kMargin);
    setEdge({kPropertyList}, &RECT::bottom, halfway - kHalfGap);
    setEdge({kDimensionedPreview, kIsometricPreview}, &RECT::top, halfway + kHalfGap);
    setEdge({kDimensionedPreview, kIsometricPreview}, &RECT::bottom, groupsTop);
    setEdge({kDimensionedPreview, kManifoldGroup, kTextsGroup}, &RECT::right, middle - kHalfGap);
    setEdge({kDescriptionEdit, kUserVariable1Edit, kUserVariable2Edit}, &RECT::right,
            middle - kInsetInGroup);
    setEdge({kIsometricPreview, kMinorPipesGroup}, &RECT::left, middle + kHalfGap);
    // Worked out once, before the loop, because the count label it is measured from is itself
    // among the controls moved. With the middle at 300 and the label at 340, the label goes to 313
    // and all shift by -27.
    const POINT shift{middle + kInsetInGroup - rectOf(kCountLabel).left, 0};
    for (const int control : kMinorPipeControls) {
        win::moveWindow(item(control), rectOf(control).movedBy(shift));
    }
}

// The two forms differ in size and in whether they can be resized, so each remembers its own
// position.
const char* ManifoldDlg::positionKey() const {
    return part_ ? "Window/ManifoldPartPropertiesDialog" : "Window/ManifoldDialog";
}

void ManifoldDlg::initControls() {
    vyp_restoreWindowPosition(window(), positionKey());
}

void ManifoldDlg::onDestroy() {
    vyp_saveWindowPosition(window(), positionKey());
}

void ManifoldDlg::attachPreviews() {
    constexpr int kDotted = 2;
    dimensionedPreview_.attach(item(kDimensionedPreview));
    isometricPreview_.attach(item(kIsometricPreview));
    for (QmGmPreviewCtrl* preview : {&dimensionedPreview_, &isometricPreview_}) {
        preview->setPen(kBodyLines, {0x00A000});
        preview->setPen(kMainPipeLines, {0xA00000});
        preview->setPen(kMinorPipeLines, {0xA000A0});
    }
    // Each of these pens is set on one preview alone: dimensions are drawn in the flat view,
    // hidden lines in the isometric one.
    dimensionedPreview_.setPen(kDimensionLines, {0xF00000});
    isometricPreview_.setPen(kHiddenLines, {0xA0A0A0, kDotted});
}

void ManifoldDlg::fillControls() {
    showNumber(item(kDiameterEdit), description_.diameter);
    showNumber(item(kCountEdit), description_.minorPipeCount);
    showNumber(item(kDistanceEdit), description_.pipeDistance);
    // The remaining controls exist only in the properties form.
    if (!part_) {
        return;
    }
    for (const auto& [edit, field] : kTextEdits) {
        showText(item(edit), (part_->*field).str(), kLongestText);
        win::setReadOnly(item(edit), !isEditable_);
    }
    // An id that was not entered by hand is limited to its own length, so it is shown in full. It
    // is read-only and readTexts skips it.
    showText(item(kDeviceIdEdit), part_->deviceId.str(),
             part_->deviceIdManual ? kLongestManualDeviceId : part_->deviceId.str().size());
    win::setReadOnly(item(kDeviceIdEdit), !isEditable_ || !part_->deviceIdManual);
    fillPropertyList();
}

void ManifoldDlg::fillPropertyList() const {
    const HWND list = item(kPropertyList);
    // Precedes the rows, which are lines of text whose columns are divided by tabs.
    listHeader_setColumns(item(kPropertyHeader), TextId::kPropertyColumns.text(), {17, 30});
    win::clearItems(list);
    propdlg_fillList(list, *part_);

    const auto addRow = [&](const LanguageText& name, const win::Text& value) {
        win::addItem(list, {formatText("%s\t%s", name.text(), value)});
    };
    const double centre = part_->position.z;
    // The part's z is taken as the height of the axis: at 2500 with a diameter of 50, the top is
    // 2525 and the bottom 2475. The division is a whole one, so an odd diameter loses its half.
    const int radius = description_.diameter / 2;
    addRow(TextId::kTopOfPart, formatText("H = %.0f", centre + radius));
    addRow(TextId::kCentreOfPart, formatText("H = %.0f", centre));
    addRow(TextId::kBottomOfPart, formatText("H = %.0f", centre - radius));
    addRow(TextId::kConnectionSize, connectionSizes(*part_));
    // One of the two is enough for the row to appear.
    if (!part_->roomCode.empty() || !part_->roomName.empty()) {
        addRow(TextId::kRoomInfo,
               formatText("%s %s", part_->roomCode.str(), part_->roomName.str()));
    }
    propdlg_status_posrows(list, 0);
}

void ManifoldDlg::readValues() {
    // Each result is stored before they are combined. Chaining the calls with && would skip the
    // later controls after the first bad one. A refused number leaves its field at the last good
    // value, so the previews can still be drawn.
    const bool hasDiameter =
        readNumber(item(kDiameterEdit), description_.diameter, 1, kLargestDiameter);
    // The lower limit protects connected outlets, which would otherwise be cut off the end.
    const bool hasCount = readNumber(item(kCountEdit), description_.minorPipeCount,
                                     leastMinorPipeCount_, Manifold::kMaxOutlets);
    const bool hasDistance =
        readNumber(item(kDistanceEdit), description_.pipeDistance, 1, kLargestPipeDistance);
    isValid_ = hasDiameter && hasCount && hasDistance;
    // Must follow the reading of the count: going from 6 pipes to 4 with pipe 5 chosen moves the
    // choice to pipe 3.
    currentMinorPipe_ = std::min(currentMinorPipe_, description_.minorPipeCount - 1);
}

// Writes into the part although the method is const, as only the pointer belongs to the dialog.
// Read-only controls do no harm here, since an unchanged text is given back as it was.
void ManifoldDlg::readTexts() const {
    if (!part_) {
        return;
    }
    for (const auto& [edit, field] : kTextEdits) {
        part_->*field = readText(item(edit), (part_->*field).str(), kLongestText);
    }
    if (part_->deviceIdManual) {
        part_->deviceId =
            readText(item(kDeviceIdEdit), part_->deviceId.str(), kLongestManualDeviceId);
    }
}

// Tells whether the button was one of its own; on false nothing has changed and onCommand passes
// the command on.
bool ManifoldDlg::turnOrChoosePipe(int button) {
    const int count = description_.minorPipeCount;
    const auto turn = [](std::int16_t& position) {
        position = Manifold::nextPipePos(position, /*isMainPipe=*/false);
    };
    switch (button) {
        case kRotateMainButton:
            description_.mainPipePosition =
                Manifold::nextPipePos(description_.mainPipePosition, /*isMainPipe=*/true);
            return true;
        case kPreviousButton:
            // The count is added first so that the remainder cannot be negative: with 4 pipes,
            // going back from 0 gives 3. Both directions need at least one pipe.
            currentMinorPipe_ = (currentMinorPipe_ + count - 1) % count;
            return true;
        case kNextButton:
            currentMinorPipe_ = (currentMinorPipe_ + 1) % count;
            return true;
        case kRotateButton:
            turn(description_.minorPipePositions[currentMinorPipe_]);
            return true;
        case kRotateAllButton:
            // Each pipe turns on from its own position. Those beyond the count turn too, so they
            // are in step if the count is raised later.
            std::ranges::for_each(description_.minorPipePositions, turn);
            return true;
        default:
            return false;
    }
}

bool ManifoldDlg::onCommand(WPARAM wParam, LPARAM lParam) {
    if (isFilling_) {
        return true;
    }
    const int control = win::lowWord(wParam);
    if (control == IDOK || control == kIndexButton) {
        // Has to happen before the dialog ends, while the controls can still be read. Both buttons
        // store the texts, and the result tells the caller which one was pressed.
        readTexts();
        endDialog(control == IDOK ? IDOK : kChangeRunningIndex);
        return true;
    }
    const bool isNumber =
        control == kDiameterEdit || control == kCountEdit || control == kDistanceEdit;
    // Other notifications from the number fields, such as a change of focus, fall through to the
    // base class.
    if (isNumber && win::highWord(wParam) == EN_CHANGE) {
        readValues();
    } else if (!turnOrChoosePipe(control)) {
        return QMDialog::onCommand(wParam, lParam);
    }
    // Reached after a number was edited or a pipe was turned or chosen. A new choice matters here
    // as well, since the rotate button depends on the current pipe and the ring has to move.
    updateEnabling();
    drawPreviews();
    return true;
}

void ManifoldDlg::updateEnabling() const {
    // Both would move the ports that have pipes.
    enableItem(kDiameterEdit, isEditable_ && connectedOutlets_.none());
    enableItem(kDistanceEdit, isEditable_ && connectedOutlets_.none());
    // Stays open with pipes connected, because readValues refuses a count that would drop one of
    // them.
    enableItem(kCountEdit, isEditable_);
    // Turning a connected outlet would move its port away from the pipe, so this follows the pipe
    // now chosen.
    enableItem(kRotateButton, isEditable_ && !connectedOutlets_[currentMinorPipe_]);
    enableItem(kIndexButton, isEditable_);
    // While a number is missing or out of range the dialog cannot be confirmed, though the
    // previews go on showing the last good values.
    enableItem(IDOK, isValid_);
}

void ManifoldDlg::drawPreviews() {
    const Manifold manifold = description_.toManifold();
    GeometryModel model = previewModel(manifold, currentMinorPipe_);
    // The isometric view is given the model before the dimensions are added to it, since both
    // previews share one model and the dimensions belong in the flat view.
    isometricPreview_.showModel(model, gm_makeView({1, 1, -1}));
    addDimensions(model, manifold);
    dimensionedPreview_.showModel(model, ModelView());
}
