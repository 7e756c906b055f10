#pragma once

#include <vector>

#include "tests/support/product/network_builder.h"

/// One level duct from the origin that zigzags along X: about that many runs and bends.
inline network::Route zigzag(int parts, double level = 0) {
    std::vector<AcGePoint3d> corners;
    for (int corner = 0; corner <= parts / 2; ++corner) {
        corners.emplace_back((corner + 1) / 2 * 2000.0, corner / 2 % 2 * 2000.0, level);
    }
    return network::route(corners);
}
