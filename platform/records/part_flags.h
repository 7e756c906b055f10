#pragma once

// Bits of a pathway object that its part record carries too. They stand in drawings.

#include <cstdint>

/// The bits of its lock flags.
namespace LockFlag {
constexpr std::uint8_t kSize = 1 << 0;
}  // namespace LockFlag

/// The bits of its flag word.
namespace PathwayFlag {
constexpr std::uint16_t kPercentageSet = 0x10;              ///< Of a zone or radiator valve.
constexpr std::uint16_t kPressureDropSet = kPercentageSet;  ///< What the bit says of a stub.
constexpr std::uint16_t kZoneValvePartner = 0x200;
constexpr std::uint16_t kAutomaticZoneValve = 0x400;
}  // namespace PathwayFlag
