#include "platform/host/geometry/angle.h"

#include <cmath>

double AcGe::normalizedAngle(double angle) {
    const double rest = std::fmod(angle, kTwoPi);
    if (rest >= 0) {
        return rest;
    }
    // A tiny negative angle plus a full turn rounds to the full turn.
    return rest + kTwoPi < kTwoPi ? rest + kTwoPi : 0;
}
