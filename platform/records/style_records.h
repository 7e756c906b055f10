#pragma once

#include "platform/records/packed_fields.h"

/// Layers and line styles of one class of object. Three styles (outline, details, insulation)
/// come in variants; a trailing digit names the display kind.
struct [[gnu::packed]] vyllayerinfotype {
    WideText<512> layerName;       ///< main layer; empty stands for "ZIRN_0"
    WideText<256> linetype;        ///< entity
    uint16_t colour = 0;           ///< entity; 300 = system colour
    WideText<256> firstLinetype1;  ///< display kind 1
    WideText<256> firstLinetype2;
    uint16_t firstColour1 = 0;
    uint16_t firstColour2 = 0;  ///< dimension lines: text colour
    uint16_t firstColour3 = 0;
    WideText<256> secondLinetype1;
    WideText<256> secondLinetype2;
    WideText<256> secondLinetype3;
    uint16_t secondColour1 = 0;
    uint16_t secondColour2 = 0;  ///< dimension lines: rule colour
    uint16_t secondColour3 = 0;
    WideText<256> thirdLinetype;  ///< insulation
    uint16_t thirdColour = 0;     ///< 302 = colour of the serie
    uint16_t thirdColour3 = 0;
    int32_t thirdLinetypeMode = 0;  ///< 3, 4, 5, 6
    uint8_t reserved4630[518] = {};
    WideText<512> layerName1;
    WideText<512> layerName3;
    int16_t lineweight = 0;  ///< entity
    int16_t firstLineweight1 = 0;
    int16_t firstLineweight2 = 0;  ///< dimension lines: text
    int16_t firstLineweight3 = 0;
    int16_t secondLineweight1 = 0;
    int16_t secondLineweight2 = 0;  ///< dimension lines: rules
    int16_t secondLineweight3 = 0;
    int16_t thirdLineweight = 0;  ///< -6 = of the serie
    int16_t thirdLineweight3 = 0;
    WideText<512> layerName2;
    WideText<512> layerName4;
    uint8_t reserved9262[12] = {};

    void clear() { *this = {}; }
};
static_assert(sizeof(vyllayerinfotype) == 9274);

using DimFormatRecord = vyllayerinfotype;

/// How a dimension line frames and arranges its texts.
struct [[gnu::packed]] DimDisplayOptions {
    uint8_t ruleUnder = 0;
    uint8_t ruleOver = 0;
    uint8_t leaderMode = 0;
    uint8_t columnPerObject = 0;
    uint8_t alignment = 0;
    uint8_t frameStyle = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(DimDisplayOptions) == 6);

/// A format for dimension lines.
struct [[gnu::packed]] vyldimformattype {
    WideText<1024> text;
    uint8_t reserved2048[64] = {};
    double textHeight = 0;
    uint8_t reserved2120[1] = {};
    WideText<256> textStyle;
    uint8_t reserved2633[1] = {};
    uint16_t textColour = 0;
    uint8_t reserved2636[2] = {};
    DimDisplayOptions display;
    uint8_t endMarker = 0;
    uint8_t reserved2645[7] = {};
    double endMarkerScale = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(vyldimformattype) == 2660);

/// The style of one line kind of a custom device. Its ids are filed in two arrays beside it.
struct [[gnu::packed]] DeviceLineStyle {
    int32_t size = 0;       ///< of this record
    int32_t regenType = 0;  ///< 0 for all
    int32_t lineKind = 0;
    PackedId layer;          ///< not relied on when filed
    PackedId linetype;       ///< not relied on when filed
    int32_t colour = 0;      ///< 256 by layer
    int32_t lineweight = 0;  ///< -1 by layer
    uint8_t reserved28[32] = {};

    void clear() { *this = {}; }
};
static_assert(sizeof(DeviceLineStyle) == 60);
static_assert(offsetof(DeviceLineStyle, regenType) == 4);
static_assert(offsetof(DeviceLineStyle, lineKind) == 8);
static_assert(offsetof(DeviceLineStyle, layer) == 12);
static_assert(offsetof(DeviceLineStyle, linetype) == 16);
static_assert(offsetof(DeviceLineStyle, colour) == 20);
static_assert(offsetof(DeviceLineStyle, lineweight) == 24);

using LineTypeDefinition = DeviceLineStyle;
