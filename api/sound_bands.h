#pragma once

#include <array>
#include <optional>
#include <string_view>

/// A part's sound generation or attenuation, in dB for each octave band.
using SoundBands = std::array<float, 8>;

/// Nothing unless the text begins with eight numbers from 0 to 150.
std::optional<SoundBands> scanSoundBands(std::u16string_view text);
