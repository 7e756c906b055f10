#pragma once

/// Angles are in radians throughout.
namespace AcGe {

inline constexpr double kPi = 3.14159265358979323846;
inline constexpr double kHalfPi = kPi / 2;
inline constexpr double kTwoPi = kPi * 2;

constexpr double toRadians(double degrees) {
    return degrees * kPi / 180;
}

constexpr double toDegrees(double radians) {
    return radians * 180 / kPi;
}

/// The same direction, from 0 up to but without 2π.
double normalizedAngle(double angle);

}  // namespace AcGe
