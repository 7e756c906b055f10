#pragma once

#include <cstdint>

struct za2optionstype;

/// The viewport options that decide how parts look in a section.
struct SymbolSettings {
    SymbolSettings() = default;
    explicit SymbolSettings(const za2optionstype& viewportOptions);

    std::uint8_t ductPresentation = 0;
    std::uint8_t pipePresentation = 0;
    std::uint8_t ductInsulation = 0;
    std::uint8_t pipeInsulation = 0;
    std::uint16_t centreLines = 0;
    float centreLineMinDiameter = 0;
    std::uint32_t choice2 = 0;
    std::uint16_t choice1 = 0;
    float symbolSize = 0;
    float realDiameterAbove = 0;
    std::uint8_t options = 0;
};

/// Lays the settings over a display record, with the presentation and insulation of ducts or of
/// pipes as the system type asks.
void fillSymbolRecord(za2optionstype& display, const SymbolSettings& settings, int systemType);
