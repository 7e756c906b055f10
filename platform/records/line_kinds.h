#pragma once

#include <cstdint>

/// The attribute of a drawn element. An entity's draw-traits table turns it into layer, colour,
/// linetype and lineweight.
namespace LineKind {

constexpr int16_t kOutline = 1;  ///< of annotations: leader, markers, frames, label
constexpr int16_t kDetail = 2;   ///< of annotations: rules and reference lines
constexpr int16_t kInsulation = 3;
constexpr int16_t kAxis = 15;         ///< axis segments, and the marker of an empty or small object
constexpr int16_t kEntity = 97;       ///< the entity's own style: centre lines, texts
constexpr int16_t kHidden = 98;       ///< dashed: hidden lines, edges inside an attached body
constexpr int16_t kInvisible = 99;    ///< covers what lies behind it, and is never drawn
constexpr int16_t kDefaultRow = 199;  ///< the table's row for every kind without one of its own

}  // namespace LineKind
