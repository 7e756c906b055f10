/*
 * Gives names to the numbers by which the options pages and their templates refer to the same
 * control. The unnamed enums share one namespace, so a name can stand for one control only, while
 * a number may come back on another page: 56 is both `kValvesGroup` and `kOpenEndsGroup`. A number
 * therefore means something only together with its page, which is why `textsOfPage` hands out the
 * texts page by page.
 */
#pragma once

// The controls of the viewport options' four pages. Ids are unique within a page only.

#include <span>

#include "editing/dialogs/viewport_options_page.h"

namespace ViewportControl {

// Presentation options
enum : int {
    kPipesGroup = 48,
    kPipePresentationGroup = 50,
    kPipes1D = 101,
    kPipes2D = 102,
    kPipes3D = 103,
    kValvesGroup = 56,
    kValveSymbols = 151,
    kValveBodies = 152,
    kPipeInsulationGroup = 52,
    kPipeAlone = 131,
    kPipeInsulationAlone = 132,
    kPipeWithInsulation = 133,
    kPipeSymbolsGroup = 51,
    kSymbolSizeLabel = 61,
    kSymbolSize = 135,
    kRealDiameterLabel = 63,
    kRealDiameterAbove = 137,
    kPipeSymbolOptions = 203,
    kPipeCentreLineGroup = 58,
    kPipeCentreLines = 113,
    kCentreLineDiameterLabel = 62,
    kCentreLineMinDiameter = 136,
    kDuctsGroup = 59,
    kDuctPresentationGroup = 54,
    kDucts1D = 121,
    kDucts2D = 122,
    kDucts3D = 123,
    kDuctInsulationGroup = 53,
    kDuctAlone = 141,
    kDuctInsulationAlone = 142,
    kDuctWithInsulation = 143,
    kDuctSymbolsGroup = 55,
    kDuctSymbolOptions = 202,
    kDuctCentreLineGroup = 57,
    kRoundDuctCentreLines = 111,
    kRectangularDuctCentreLines = 112,
};

// Dimension texts
enum : int {
    kTextViewsGroup = 501,
    kTextsInAllViews = 511,
    kTextsInCurrentView = 512,
    kSelectedViewsLabel = 521,
    // The ten view ids run without a gap from 531 to 540. Keep them so, because the picture strip
    // below is described by this range.
    kTopView = 531,
    kBottomView = 532,
    kLeftView = 533,
    kRightView = 534,
    kFrontView = 535,
    kBackView = 536,
    kSouthWestView = 537,
    kSouthEastView = 538,
    kNorthEastView = 539,
    kNorthWestView = 540,
    kOrientationGroup = 502,
    kTextsAlongViewport = 513,
    kTextsAlongUcs = 514,
    kAutomaticTextsGroup = 503,
    kAutomaticOrientation = 541,
};

// Hide options
enum : int {
    kHiddenPipesGroup = 298,
    kPipeLinetypeGroup = 300,
    kPipeDashed = 301,
    kPipeInvisible = 302,
    kPipeDistancesGroup = 310,
    kPipeGapLabel = 313,
    kPipeGap = 311,
    kPipeShortestLineLabel = 314,
    kPipeShortestLine = 312,
    kAutoHideGroup = 339,
    kHideWhenSaving = 340,
    kHideWhenSavingLabel = 341,
    kAutoHideNote = 342,
    kHiddenDuctsGroup = 299,
    // From here on, a duct id is the matching pipe id plus 20: `kPipeGap` is 311 and `kDuctGap`
    // 331. The two outermost groups, 298 and 299, do not follow this.
    kDuctLinetypeGroup = 320,
    kDuctDashed = 321,
    kDuctInvisible = 322,
    kDuctDistancesGroup = 330,
    kDuctGapLabel = 333,
    kDuctGap = 331,
    kDuctShortestLineLabel = 334,
    kDuctShortestLine = 332,
};

// Misc
enum : int {
    kOpenEndsGroup = 56,
    kOpenEndArrows = 210,
    kFloorOriginGroup = 59,
    kFloorRectangle = 211,
    kSectionMarkGroup = 60,
    kSectionMarkBoundary = 212,
};

/// A strip with one picture for each of the buttons from `kTopView` to `kNorthWestView`.
inline constexpr int kViewPicturesBitmap = 1003;

}  // namespace ViewportControl

/// The ids of a page's language texts.
struct ViewportPageTexts {
    int title;
    // Only a view: the table behind it must outlive this struct.
    std::span<const QMDialog::ControlText> controls;
};

ViewportPageTexts textsOfPage(CViewPortOptionsDlgTab::Kind kind);
