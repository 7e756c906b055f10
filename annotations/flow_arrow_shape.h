#pragma once

#include <cstdint>
#include <vector>

#include "platform/host/geometry/point.h"

/// The style word of a flow arrow. 0 to 5 name the classic styles, whose odd ones point backwards;
/// from 8 on, these bits compose one.
namespace ArrowStyle {
constexpr int kShortShaft = 1 << 3;
constexpr int kLongShaft = 1 << 4;
constexpr int kMediumShaft = 1 << 5;
constexpr int kVariableShaft = 1 << 13;
/// Alone, each is what it says. The first with one of the others makes that head long and narrow.
constexpr int kOpenHead = 1 << 6;
constexpr int kClosedHead = 1 << 7;
constexpr int kFilledHead = 1 << 8;
constexpr int kMiddleMark = 1 << 9;
constexpr int kTailMark = 1 << 10;
constexpr int kNoMark = 1 << 11;
/// Else the head sits at the start and points back.
constexpr int kHeadAtEnd = 1 << 12;
}  // namespace ArrowStyle

/// A polyline or a filled triangle. X runs along the arrow from its start, Y to its left.
struct ArrowStroke {
    std::vector<AcGePoint2d> points;
    bool filled = false;
};

/// Shaft, head and mark, in this order; none for a word that is no style. Only a variable shaft
/// takes the length.
std::vector<ArrowStroke> flowArrowShape(std::int16_t style, double shaftLength);
