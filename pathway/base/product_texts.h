#pragma once

// A part may carry product texts of its own, which then hold over those of the catalogue.

#include "platform/libraries/util/strings.h"

class ZIRNPart;

/// Of an own text, in characters.
inline constexpr std::size_t kLongestProductText = 31;

// Both are for parts that have a variable store.

ustr productVariable1Of(const ZIRNPart& part, std::size_t longest = kLongestProductText);
/// The national code, else the part's product text.
ustr descriptionTextOf(const ZIRNPart& part, std::size_t longest = kLongestProductText);

/// Where the catalogue keeps radiator valves, be they components or built into a radiator.
inline constexpr int kValveProductIndex = 11;
inline constexpr std::string_view kValveTable = "HVR";
