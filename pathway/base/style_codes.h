#pragma once

// The values in a style that stand for another one, to be looked up when it is applied or drawn.

namespace ColourCode {
constexpr int kKeep = 256;  ///< When the insulation style is applied again; else "by layer".
constexpr int kOfSystem = 300;
constexpr int kOfInsulation = 302;
constexpr int kOfOutline = 303;
constexpr int kNoOverride = 65535;
}  // namespace ColourCode

namespace LineweightCode {
constexpr int kKeep = -1;  ///< As `ColourCode::kKeep`.
constexpr int kOfOutline = -5;
constexpr int kOfInsulation = -6;
}  // namespace LineweightCode

/// Which linetype the insulation takes when its definition names none.
namespace InsulationLinetypeMode {
constexpr int kByLayer = 3;
constexpr int kOfInsulation = 5;
constexpr int kOfOutline = 6;
}  // namespace InsulationLinetypeMode

/// From this mode of `invalidateCaches` on, layers, colours and lineweights stay.
constexpr int kLinetypesOnly = 2;
