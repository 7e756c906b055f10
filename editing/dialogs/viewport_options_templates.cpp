/*
 * Holds the layouts of the four option pages, the pictures of the view buttons, and the message
 * numbers with which the pages replace their built-in English. A page finds its layout by its
 * `Kind`, whose number is the template id, and its texts through `textsOfPage`. Controls are tied
 * together only by their ids, so an id in a layout must agree with the `ViewportControl` constant
 * that the text tables and the page code use.
 */
#include "editing/dialogs/viewport_options_templates.h"

namespace {

using namespace ViewportControl;
using Kind = CViewPortOptionsDlgTab::Kind;

// The cubes must stand in the order of the view buttons, because a button takes the picture at its
// distance from `kTopView`. At 160 by 16 each of the ten is 16 wide, so the third button takes the
// part from 32 to 48.
const win::Resource kViewPictures(win::ResourceType::Bitmap, kViewPicturesBitmap,
                                  "160 16 ten cubes, each with the side of one view shaded");

// The four numbers after a text are left, top, width and height, counted from the corner of the
// page and not of the group around it. Whoever moves a group must move its contents too: the pipe
// insulation group starts at 93 and is 43 high, so it ends at 136, and the next group starts at
// 138. The edit fields 135 to 137 have no text here; `fill` writes their numbers. The valve
// buttons 151 and 152 are usable only while 102 is chosen.
const win::Resource kPresentationTemplate(win::ResourceType::Dialog, int(Kind::kPresentation), R"(
    dialog "Presentation options" 435 246 child
    font "MS Shell Dlg" 8
    group   48 "#PIPES"                                       2   2 214 238
    group   50 "#PRESENTATION"                                6  13 206  43
    radio  101 "1D"                                          11  24 196  10
    radio  102 "2D"                                          11  34 196  10
    radio  103 "3D"                                          11  44 196  10
    group   56 "#2D PRESENTATION"                             6  58 206  33
    radio  151 "#Use symbols for valves and other pipe components in 2D"  11  69 196  10
    radio  152 "#Use 3D-geometry for valves and other pipe components in 2D"  11  79 196  10
    group   52 "#INSULATION"                                  6  93 206  43
    radio  131 "#Insulation invisible"                       11 104 196  10
    radio  132 "#Pipe invisible"                             11 114 196  10
    radio  133 "#Draw both"                                  11 124 196  10
    group   51 "#1D - SYMBOLS"                                6 138 206  57
    text    61 "#Size coefficient:"                          11 151 154   8
    edit   135 ""                                           167 149  40  12
    text    63 "#Use real diameter with bigger pipes than:"  11 165 154   8
    edit   137 ""                                           167 163  40  12
    button 203 "#Symbol options..."                          11 177 196  14
    group   58 "#CENTERLINE"                                  6 197 206  39
    check  113 "#Pipes"                                      11 208 196  10
    text    62 "#Minimum diameter"                           11 222 154   8
    edit   136 ""                                           167 220  40  12
    group   59 "#DUCTS"                                     219   2 214 173
    group   54 "#PRESENTATION"                              223  13 206  43
    radio  121 "1D"                                         228  24 196  10
    radio  122 "2D"                                         228  34 196  10
    radio  123 "3D"                                         228  44 196  10
    group   53 "#INSULATION"                                223  58 206  43
    radio  141 "#Insulation invisible"                      228  69 196  10
    radio  142 "#Duct invisible"                            228  79 196  10
    radio  143 "#Draw both"                                 228  89 196  10
    group   55 "#1D - SYMBOLS"                              223 103 206  29
    button 202 "#Symbol options..."                         228 114 196  14
    group   57 "#CENTERLINE"                                223 134 206  37
    check  111 "#Circular ducts"                            228 145 196  10
    check  112 "#Rectangular ducts"                         228 157 196  10
)");

// The buttons 1D, 2D and 3D are absent, for pipes and for ducts, so they keep the text of the
// template. The edit fields are absent because they hold numbers. The message numbers follow no
// fixed step: 35512 is followed by 36085, and the duct symbols group has 37704 between 35546 and
// 35550. Each pair must therefore be written out.
constexpr QMDialog::ControlText kPresentationTexts[] = {
    {kPipesGroup, 35510},
    {kPipePresentationGroup, 35512},
    {kValvesGroup, 36085},
    {kValveSymbols, 36086},
    {kValveBodies, 36087},
    {kPipeInsulationGroup, 35514},
    {kPipeAlone, 35516},
    {kPipeInsulationAlone, 35518},
    {kPipeWithInsulation, 35520},
    {kPipeSymbolsGroup, 35522},
    {kSymbolSizeLabel, 35524},
    {kRealDiameterLabel, 35526},
    {kPipeSymbolOptions, 35534},
    {kPipeCentreLineGroup, 35528},
    {kPipeCentreLines, 35530},
    {kCentreLineDiameterLabel, 35532},
    {kDuctsGroup, 35536},
    {kDuctPresentationGroup, 35538},
    {kDuctInsulationGroup, 35540},
    {kDuctAlone, 35542},
    {kDuctInsulationAlone, 35544},
    {kDuctWithInsulation, 35546},
    {kDuctSymbolsGroup, 37704},
    {kDuctSymbolOptions, 35550},
    {kDuctCentreLineGroup, 35552},
    {kRoundDuctCentreLines, 35554},
    {kRectangularDuctCentreLines, 35556},
};

// The ids 531 to 540 must stay consecutive and in this order, from top view to NW isometric. The
// page code loops over them, and the distance from the first one picks both the picture of a
// button and its bit in `textViewMask`. Changing places would give stored masks another meaning.
// The boxes stand 18 apart and are 16 wide, so the tenth starts at 17 + 9 * 18 = 179 and ends at
// 195, inside the group that ends at 216.
const win::Resource kDimensionTextsTemplate(win::ResourceType::Dialog, int(Kind::kDimensionTexts),
                                            R"(
    dialog "Dimension texts" 435 246 child
    font "MS Shell Dlg" 8
    group  501 "#SHOW"                                        2   2 214  59
    radio  511 "#all"                                         7  13 204  10
    radio  512 "#in current view only"                        7  23 204  10
    text   521 "#also in selected views"                      7  33 204   8
    check  531 "#Top view"                                   17  43  16  14
    check  532 "#Bottom view"                                35  43  16  14
    check  533 "#Left view"                                  53  43  16  14
    check  534 "#Right view"                                 71  43  16  14
    check  535 "#Front view"                                 89  43  16  14
    check  536 "#Back view"                                 107  43  16  14
    check  537 "#SW Isometric view"                         125  43  16  14
    check  538 "#SE Isometric view"                         143  43  16  14
    check  539 "#NE Isometric view"                         161  43  16  14
    check  540 "#NW Isometric view"                         179  43  16  14
    group  502 "#ORIENTATION"                                 2  64 214  33
    radio  513 "#Viewport"                                    7  75 204  10
    radio  514 "#UCS"                                         7  85 204  10
    group  503 "#AUTOMATIC DIMENSION TEXTS"                   2 100 214  25
    check  541 "#Use orientation by automatic dimension text settings"   7 111 204  10
)");

// The view buttons get their translated names here, besides the pictures that `onInitDialog` gives
// them. The numbers mostly rise by 2, but the last two controls have 35747 and 35748, so they
// cannot be computed from the ids.
constexpr QMDialog::ControlText kDimensionTextsTexts[] = {
    {kTextViewsGroup, 35714},
    {kTextsInAllViews, 35716},
    {kTextsInCurrentView, 35718},
    {kSelectedViewsLabel, 35720},
    {kTopView, 35722},
    {kBottomView, 35724},
    {kLeftView, 35726},
    {kRightView, 35728},
    {kFrontView, 35730},
    {kBackView, 35732},
    {kSouthWestView, 35734},
    {kSouthEastView, 35736},
    {kNorthEastView, 35738},
    {kNorthWestView, 35740},
    {kOrientationGroup, 35742},
    {kTextsAlongViewport, 35744},
    {kTextsAlongUcs, 35746},
    {kAutomaticTextsGroup, 35747},
    {kAutomaticOrientation, 35748},
};

// The raw string needs the delimiter `page`, because the note about Drawing Preferences ends in a
// bracket followed by a quotation mark, which would close a plain one. The hide when saving box
// 340 has no text of its own; label 341 stands beside it, so that the label can be greyed while
// the box stays enabled. The duct controls repeat the pipe controls with ids 20 higher, as 331 for
// 311, except for the outer groups 298 and 299.
const win::Resource kHideTemplate(win::ResourceType::Dialog, int(Kind::kHide), R"page(
    dialog "Hide options" 435 246 child
    font "MS Shell Dlg" 8
    group  298 "#PIPES"                                       2   2 214  91
    group  300 "#HIDDEN LINETYPE"                             6  13 206  33
    radio  301 "#Dashed"                                     11  24 196  10
    radio  302 "#Invisible"                                  11  34 196  10
    group  310 "#DISTANCES"                                   6  48 206  41
    text   313 "#Invisible before hidden [mm]:"              11  61 154   8
    edit   311 ""                                           167  59  40  12
    text   314 "#Minimum length of line [mm]:"               11  75 154   8
    edit   312 ""                                           167  73  40  12
    group  339 "#AUTO HIDE"                                   2  96 214  34
    check  340 ""                                             7 107  10  10
    text   341 "#Hide this viewport when saving"             19 108 192   8
    text   342 "#(Hides only if auto hide is enabled in Drawing Preferences)"   7 118 204   8
    group  299 "#DUCTS"                                     219   2 214  91
    group  320 "#HIDDEN LINETYPE"                           223  13 206  33
    radio  321 "#Dashed"                                    228  24 196  10
    radio  322 "#Invisible"                                 228  34 196  10
    group  330 "#DISTANCES"                                 223  48 206  41
    text   333 "#Invisible before hidden [mm]:"             228  61 154   8
    edit   331 ""                                           384  59  40  12
    text   334 "#Minimum length of line [mm]:"              228  75 154   8
    edit   332 ""                                           384  73  40  12
)page");

// The box `kHideWhenSaving` needs no entry, as its text is the separate label. The four edit
// fields are filled with numbers by `fill`.
constexpr QMDialog::ControlText kHideTexts[] = {
    {kHiddenPipesGroup, 35562},
    {kPipeLinetypeGroup, 35564},
    {kPipeDashed, 35566},
    {kPipeInvisible, 35568},
    {kPipeDistancesGroup, 35570},
    {kPipeGapLabel, 35572},
    {kPipeShortestLineLabel, 35574},
    {kAutoHideGroup, 35590},
    {kHideWhenSavingLabel, 35592},
    {kAutoHideNote, 42000},
    {kHiddenDuctsGroup, 35576},
    {kDuctLinetypeGroup, 35578},
    {kDuctDashed, 35580},
    {kDuctInvisible, 35582},
    {kDuctDistancesGroup, 35584},
    {kDuctGapLabel, 35586},
    {kDuctShortestLineLabel, 35588},
};

// The group ids 56 and 59 also occur in the presentation layout. That works because each page
// looks up its controls in its own window. The check boxes 210 to 212 must not be reused in the
// same way: a click is matched to its field by id alone, whichever page it came from. The two
// lower groups and their boxes are greyed unless the dialog was opened with a hide flag.
const win::Resource kMiscTemplate(win::ResourceType::Dialog, int(Kind::kMisc), R"(
    dialog "Misc" 435 246 child
    font "MS Shell Dlg" 8
    group   56 "#OPEN ENDS"                    2   2 214  25
    check  210 "#Draw arrow"                   7  13 204  10
    group   59 "#FLOOR ORIGO"                  2  30 214  25
    check  211 "#Show floor rectangle"         7  41 204  10
    group   60 "#SECTION MARK"                 2  58 214  25
    check  212 "#Draw section mark boundary"   7  69 204  10
)");

constexpr QMDialog::ControlText kMiscTexts[] = {
    {kOpenEndsGroup, 35598},  {kOpenEndArrows, 35600},    {kFloorOriginGroup, 35602},
    {kFloorRectangle, 35604}, {kSectionMarkGroup, 35606}, {kSectionMarkBoundary, 35608},
};

}  // namespace

// The title goes to the page's window, and from there `addTo` takes it as the caption of the tab,
// so one message number serves both. A new kind of page needs a case here, a layout under its
// number, and a place in the outer dialog's `pages`.
ViewportPageTexts textsOfPage(Kind kind) {
    switch (kind) {
        case Kind::kPresentation:
            return {35508, kPresentationTexts};
        case Kind::kDimensionTexts:
            return {35712, kDimensionTextsTexts};
        case Kind::kHide:
            return {35560, kHideTexts};
        case Kind::kMisc:
            return {35596, kMiscTexts};
    }
    // Reached only by a value that is none of the named kinds. As the switch has no default, a
    // compiler can warn when a new kind is not handled.
    return {};
}
