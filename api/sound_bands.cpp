/*
 * Reads a text into eight sound levels, all or nothing.
 */
#include "api/sound_bands.h"

#include <algorithm>

#include "api/value_text.h"

std::optional<SoundBands> scanSoundBands(std::u16string_view text) {
    constexpr double kLoudest = 150;
    std::array<double, SoundBands().size()> levels{};
    // A nan fails the range test, as comparisons with it are false. A ninth number is not looked
    // at.
    if (api::scanNumbers(text, levels) != levels.size() ||
        !std::ranges::all_of(levels,
                             [](double level) { return level >= 0 && level <= kLoudest; })) {
        return std::nullopt;
    }
    SoundBands bands;
    std::ranges::copy(levels, bands.begin());
    return bands;
}
