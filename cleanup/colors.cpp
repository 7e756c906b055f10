/*
 * Turns a colour number into screen RGB by way of the host's palette, and into a name.
 */
#include "cleanup/colors.h"

#include <cmath>
#include <iterator>

#include "platform/host/graphics/palette.h"

win::Rgb aciToRgb(int index) {
    constexpr double kFull = 255;
    const auto scaled = [](double unit) {
        // Rounds to the nearest step: 0.5 becomes 127.5, then 128.
        return static_cast<int>(std::floor(unit * kFull + 0.5));
    };
    const UnitRgb color = paletteColor(index);
    return {scaled(color.red), scaled(color.green), scaled(color.blue)};
}

std::string colorName(int index) {
    constexpr const char* kNames[] = {"BLACK", "RED",  "YELLOW",  "GREEN",
                                      "CYAN",  "BLUE", "MAGENTA", "WHITE/BLACK"};
    // Names cover 0 to 7; 8 becomes "Acad-8".
    return index >= 0 && index < std::ssize(kNames) ? kNames[index]
                                                    : "Acad-" + std::to_string(index);
}
