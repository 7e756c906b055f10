/*
 * Computes the colour of a palette number from three ranges: a short table, a wheel of hues worked
 * out by formula, and a row of greys at the end. Numbers outside them give white.
 */
#include "platform/host/graphics/palette.h"

#include <iterator>

namespace {

constexpr UnitRgb kStandardColors[] = {{0, 0, 0},       {1, 0, 0},         {1, 1, 0}, {0, 1, 0},
                                       {0, 1, 1},       {0, 0, 1},         {1, 0, 1}, {0, 0, 0},
                                       {0.5, 0.5, 0.5}, {0.75, 0.75, 0.75}};

// The wheel starts right after the table, at 10, and ends at 249: 24 hues of 10 shades.
constexpr int kFirstOfWheel = std::size(kStandardColors);
constexpr int kFirstGrey = 250;
constexpr int kLastGrey = 255;
constexpr double kDarkestGrey = 0.33;
// Five steps lead from 0.33 at 250 to 1 at 255.
constexpr double kGreyStep = 0.134;

/// The wheel has 24 hues, and of each five brightnesses in full and in half saturation.
UnitRgb wheelColor(int place) {
    constexpr int kShadesOfHue = 10;
    constexpr int kHuesOfSector = 4;
    constexpr double kBrightness[] = {1, 0.65, 0.5, 0.3, 0.15};

    // Index 43 is place 33: hue 3, shade 3, so half saturation and brightness 0.65. Progress is
    // 0.75 in the first sector, which gives (0.65, 0.56875, 0.325).
    const int hue = place / kShadesOfHue;
    const int shade = place % kShadesOfHue;
    const double saturation = shade % 2 == 0 ? 1 : 0.5;
    const double progress = static_cast<double>(hue % kHuesOfSector) / kHuesOfSector;

    const double high = kBrightness[shade / 2];
    const double low = high * (1 - saturation);
    const double rising = high * (1 - saturation * (1 - progress));
    const double falling = high * (1 - saturation * progress);
    const UnitRgb sectors[] = {{high, rising, low},  {falling, high, low}, {low, high, rising},
                               {low, falling, high}, {rising, low, high},  {high, low, falling}};
    return sectors[hue / kHuesOfSector];
}

}  // namespace

UnitRgb paletteColor(int index) {
    if (index < 0 || index > kLastGrey) {
        return {1, 1, 1};
    }
    if (index >= kFirstGrey) {
        const double grey = kDarkestGrey + kGreyStep * (index - kFirstGrey);
        return {grey, grey, grey};
    }
    return index < kFirstOfWheel ? kStandardColors[index] : wheelColor(index - kFirstOfWheel);
}
