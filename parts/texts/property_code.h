#pragma once

#include <cstdint>

#include "platform/host/geometry/point.h"

/// Names a field of a property text: two letters, the first in the high byte.
using PropertyCode = std::int16_t;

constexpr PropertyCode propertyCode(char first, char second) {
    return static_cast<PropertyCode>(static_cast<std::uint8_t>(first) << 8 |
                                     static_cast<std::uint8_t>(second));
}

/// For case labels: `case propertyCode("DI"):`.
constexpr PropertyCode propertyCode(const char (&letters)[3]) {
    return propertyCode(letters[0], letters[1]);
}

/// How a field's number is to be written, and for which place on the object.
struct PropertyFormat {
    double scale = 1;
    int width = 0;
    int precision = 0;
    AcGePoint3d referencePoint;
    bool useReferencePoint = false;
};
