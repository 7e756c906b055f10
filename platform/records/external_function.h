#pragma once

#include <cstdint>

/// What a stub stands for: equipment that another application has put into a network. The numbers
/// are filed in drawings.
namespace ExternalFunction {

inline constexpr std::int16_t kNone = 0;  ///< The part is no stub.
inline constexpr std::int16_t kFan = 1;
inline constexpr std::int16_t kPump = 2;
inline constexpr std::int16_t kTerminalDevice = 3;
inline constexpr std::int16_t kRadiator = 4;
inline constexpr std::int16_t kBranch = 5;  ///< Also a component with two ports.
inline constexpr std::int16_t kJoint = 6;
inline constexpr std::int16_t kOtherPipeDevice = 7;
inline constexpr std::int16_t kWaterDevice = 8;

constexpr bool isKnown(int function) {
    return function >= kFan && function <= kWaterDevice;
}

/// Whether the stub's ports are given as data, and not found from its shape.
constexpr bool hasPredefinedPorts(int function) {
    return function >= kRadiator && function <= kWaterDevice;
}

/// Whether it gives or takes heat and keeps that power in a variable. A radiator has a member.
constexpr bool hasPowerVariable(int function) {
    return function == kPump || function == kJoint || function == kOtherPipeDevice;
}

}  // namespace ExternalFunction
