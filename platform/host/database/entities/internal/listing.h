/*
 * Prints the values of an entity one per line on the command line, with labels padded to 18
 * characters so that the colons line up.
 */
#pragma once

#include <string>

#include "platform/host/editor/command_line.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/point.h"

// The lines that LIST prints below an entity's header.

inline void listValue(const char* label, const std::string& text) {
    acutPrintf("%18s: %s\n", label, text.c_str());
}

inline void listValue(const char* label, double number) {
    acutPrintf("%18s: %.10g\n", label, number);
}

inline void listValue(const char* label, const AcGePoint3d& point) {
    acutPrintf("%18s: %.10g, %.10g, %.10g\n", label, point.x, point.y, point.z);
}

// Radians come in, degrees go out: π/2 is listed as 90.
inline void listAngle(const char* label, double radians) {
    listValue(label, AcGe::toDegrees(radians));
}
