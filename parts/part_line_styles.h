#pragma once

#include <array>
#include <cstdint>

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/viewport_records.h"

/// What a part's line kinds are drawn with, gathered before they enter a draw-traits table.
struct PartLineStyles {
    static constexpr std::int16_t kDefaultLineweight = -3;
    /// The extra value of hidden lines, by which an explosion gives them a layer of their own.
    static constexpr std::int32_t kHiddenExtra = 5;

    // The places in the arrays below. These three serve all arrays but the layers.
    static constexpr int kEntity = 0;
    static constexpr int kOutline = 1;
    static constexpr int kDetail = 2;
    // Linetypes and colours.
    static constexpr int kSecondOutline = 3;
    static constexpr int kSymbol = 4;
    static constexpr int kHidden = 5;
    static constexpr int kInsulation = 6;
    static constexpr int kSystem = 7;  ///< The system's own linetype.
    static constexpr int kSpare = 8;
    // Colours only.
    static constexpr int kFirstMedium = 9;
    static constexpr int kSecondMedium = 10;
    // Lineweights and extras only.
    static constexpr int kInsulationWeight = 3;

    std::array<AcDbObjectId, 9> linetypes{};
    std::array<std::uint16_t, 11> colours{};
    /// Of layer kinds 1 to 4.
    std::array<AcDbObjectId, 4> layers{};
    std::array<std::int16_t, 5> lineweights{kDefaultLineweight, kDefaultLineweight,
                                            kDefaultLineweight, kDefaultLineweight,
                                            kDefaultLineweight};
    std::array<std::int32_t, 5> extras{};
};

/// How a part looks in one display kind, told with its variables to a section that is to show it.
struct PartStyleRecord {
    std::int16_t displayKind = Presentation::kDoubleLine;  ///< Set by the one who asks.
    std::array<std::uint16_t, 5> colours{};
    ustr linetypeName;
    std::array<std::int16_t, 5> lineweights{};
};
