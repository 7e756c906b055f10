#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

/// A dimension of a cross-section with a clearance on both sides. A negative clearance leaves
/// something to draw, be it only the insulation.
inline std::uint16_t withClearance(int dimension, std::int64_t clearance, int insulation = 0) {
    const auto wanted = std::max<std::int64_t>(dimension + 2 * clearance, 1 - 2 * insulation);
    // Inside thick insulation the size may turn negative: the shape library reads it as signed.
    using Limits = std::numeric_limits<std::int16_t>;
    return static_cast<std::uint16_t>(
        std::clamp<std::int64_t>(wanted, Limits::min(), Limits::max()));
}
