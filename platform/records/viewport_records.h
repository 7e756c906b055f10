#pragma once

#include "platform/records/packed_fields.h"

/// The values of za2optionstype::presentation and of the two stored presentation bytes.
namespace Presentation {
constexpr int16_t kSingleLine = 1;  ///< "1D"
constexpr int16_t kDoubleLine = 2;  ///< "2D"
constexpr int16_t kSolid = 3;       ///< "3D"
}  // namespace Presentation

/// The values of za2optionstype::insulationMode and of the two stored insulation bytes.
namespace InsulationMode {
constexpr int16_t kNone = 0;
constexpr int16_t kAlone = 4;
constexpr int16_t kWithPart = 8;
}  // namespace InsulationMode

/// The bits of za2optionstype::centreLines.
namespace CentreLines {
constexpr uint16_t kRoundDucts = 1 << 0;
constexpr uint16_t kRectangularDucts = 1 << 1;
constexpr uint16_t kPipes = 1 << 11;
}  // namespace CentreLines

/// The bits of za2optionstype::options. Only the first is stored; the others ask for a true body.
namespace DisplayOption {
constexpr uint8_t kValvesAsBodies = 1 << 0;
constexpr uint8_t kMeasuringLevels = 1 << 1;
constexpr uint8_t kShaded = 1 << 2;
}  // namespace DisplayOption

/// How covered lines are shown.
struct [[gnu::packed]] HiddenLineBlock {
    uint16_t lineKind = 0;  ///< hidden (dashed) or invisible
    uint16_t style = 0;
    double gap = 0;  ///< left free before a hidden stretch
    double shortestLine = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(HiddenLineBlock) == 20);
static_assert(offsetof(HiddenLineBlock, style) == 2);
static_assert(offsetof(HiddenLineBlock, gap) == 4);
static_assert(offsetof(HiddenLineBlock, shortestLine) == 12);

/// The display record: how the shape library is to draw a part. Fields marked "run" are set for
/// one drawing call only and must be 0 in a stored block.
struct [[gnu::packed]] za2optionstype {
    uint16_t centreLines = 0;    ///< CentreLines bits
    int16_t insulationMode = 0;  ///< run: an InsulationMode
    uint16_t choice1 = 0;        ///< 16, 512 or 1024
    uint32_t choice2 = 0;        ///< 4096 or 8192
    uint16_t choice3 = 0;        ///< 64 or 32
    uint16_t choice4 = 0;        ///< 256 or 128
    int16_t presentation = 0;    ///< run: a Presentation
    uint16_t openEndArrows = 0;
    float symbolSize = 0;           ///< coefficient 0.2 to 4.0
    uint8_t dragging = 0;           ///< run
    uint8_t bodyForHide = 0;        ///< run; the shapes are the same with it
    float accessorySymbolSize = 0;  ///< run
    uint8_t reserved28[4] = {};
    uint8_t ductPresentation = 0;
    uint8_t pipePresentation = 0;
    uint8_t ductInsulation = 0;
    uint8_t pipeInsulation = 0;
    float centreLineMinDiameter = 0;
    float realDiameterAbove = 0;
    uint16_t showFloorRectangle = 0;
    uint16_t drawSectionMarkBoundary = 0;
    uint16_t overrideColour = 0;    ///< 65535 for none
    NarrowText<1000> linetypeName;  ///< UTF-8
    uint8_t options = 0;            ///< DisplayOption bits
    uint8_t reserved1051[1] = {};
    int32_t bodyEnlargement = 0;  ///< run: clearance of a collision check

    void clear() { *this = {}; }
};
static_assert(sizeof(za2optionstype) == 1056);
static_assert(offsetof(za2optionstype, insulationMode) == 2);
static_assert(offsetof(za2optionstype, choice1) == 4);
static_assert(offsetof(za2optionstype, choice2) == 6);
static_assert(offsetof(za2optionstype, choice3) == 10);
static_assert(offsetof(za2optionstype, choice4) == 12);
static_assert(offsetof(za2optionstype, presentation) == 14);
static_assert(offsetof(za2optionstype, openEndArrows) == 16);
static_assert(offsetof(za2optionstype, symbolSize) == 18);
static_assert(offsetof(za2optionstype, dragging) == 22);
static_assert(offsetof(za2optionstype, bodyForHide) == 23);
static_assert(offsetof(za2optionstype, accessorySymbolSize) == 24);
static_assert(offsetof(za2optionstype, ductPresentation) == 32);
static_assert(offsetof(za2optionstype, pipePresentation) == 33);
static_assert(offsetof(za2optionstype, ductInsulation) == 34);
static_assert(offsetof(za2optionstype, pipeInsulation) == 35);
static_assert(offsetof(za2optionstype, centreLineMinDiameter) == 36);
static_assert(offsetof(za2optionstype, realDiameterAbove) == 40);
static_assert(offsetof(za2optionstype, showFloorRectangle) == 44);
static_assert(offsetof(za2optionstype, drawSectionMarkBoundary) == 46);
static_assert(offsetof(za2optionstype, overrideColour) == 48);
static_assert(offsetof(za2optionstype, linetypeName) == 50);
static_assert(offsetof(za2optionstype, options) == 1050);
static_assert(offsetof(za2optionstype, bodyEnlargement) == 1052);

using PartDisplayRecord = za2optionstype;

/// The options of one viewport.
struct [[gnu::packed]] ViewportOptions {
    za2optionstype main;
    HiddenLineBlock ductHidden;
    HiddenLineBlock pipeHidden;
    uint8_t hideWhenSaving = 0;
    uint8_t reserved1097[1] = {};
    uint8_t textViews = 0;  ///< 0 all, 1 current only
    uint8_t reserved1099[1] = {};
    uint16_t textViewMask = 0;    ///< bits 0 to 9
    uint8_t textOrientation = 0;  ///< 0 viewport, 1 UCS
    uint8_t noAutoOrientation = 0;
    uint8_t reserved1104[20] = {};
    uint8_t followMain = 0;
    uint8_t reserved1125[99] = {};

    void clear() { *this = {}; }
};
static_assert(sizeof(ViewportOptions) == 1224);
static_assert(offsetof(ViewportOptions, ductHidden) == 1056);
static_assert(offsetof(ViewportOptions, pipeHidden) == 1076);
static_assert(offsetof(ViewportOptions, hideWhenSaving) == 1096);
static_assert(offsetof(ViewportOptions, textViews) == 1098);
static_assert(offsetof(ViewportOptions, textViewMask) == 1100);
static_assert(offsetof(ViewportOptions, textOrientation) == 1102);
static_assert(offsetof(ViewportOptions, noAutoOrientation) == 1103);
static_assert(offsetof(ViewportOptions, followMain) == 1124);

/// A viewport with its options.
struct [[gnu::packed]] ViewportRecord {
    int32_t number = 0;  ///< -1 for the default record
    uint8_t reserved4[4] = {};
    uint8_t modelSpace = 0;  ///< 1 tiled, 0 paper space
    uint8_t reserved9[3] = {};
    PackedId viewport;  ///< null where the record is filed whole
    PackedArray<double, 2> lowerLeft;
    PackedArray<double, 2> upperRight;
    ViewportOptions options;

    void clear() { *this = {}; }
};
static_assert(sizeof(ViewportRecord) == 1272);
static_assert(offsetof(ViewportRecord, modelSpace) == 8);
static_assert(offsetof(ViewportRecord, viewport) == 12);
static_assert(offsetof(ViewportRecord, lowerLeft) == 16);
static_assert(offsetof(ViewportRecord, upperRight) == 32);
static_assert(offsetof(ViewportRecord, options) == 48);

/// The project library's shorter form of ViewportOptions.
struct [[gnu::packed]] vypviewportoptionstype {
    za2optionstype main;
    HiddenLineBlock ductHidden;
    HiddenLineBlock pipeHidden;
    uint8_t hideWhenSaving = 0;
    uint8_t followMain = 0;
    uint8_t textViews = 0;
    uint16_t textViewMask = 0;
    uint8_t textOrientation = 0;
    uint8_t noAutoOrientation = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(vypviewportoptionstype) == 1103);
