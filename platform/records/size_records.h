#pragma once

#include "platform/records/packed_fields.h"

/// The values of SizeTriple::shape.
namespace SizeShape {
constexpr uint16_t kRound = 0;
constexpr uint16_t kRectangular = 1;
}  // namespace SizeShape

/// A cross-section, in millimetres. A round duct has its diameter in both dimensions, a pipe its
/// DN and its outer diameter.
struct [[gnu::packed]] SizeTriple {
    uint16_t shape = 0;   ///< a SizeShape
    uint16_t first = 0;   ///< diameter, DN or width
    uint16_t second = 0;  ///< diameter, outer diameter or height

    bool isRectangular() const { return shape == SizeShape::kRectangular; }
    bool operator==(const SizeTriple&) const = default;
    void clear() { *this = {}; }
};
static_assert(sizeof(SizeTriple) == 6);
static_assert(offsetof(SizeTriple, first) == 2);
static_assert(offsetof(SizeTriple, second) == 4);

/// An insulation. All zero means none. Stored keys are copied whole and never re-interpreted.
struct [[gnu::packed]] SerieKey {
    NarrowText<10> id;  ///< of the insulation serie
    int16_t thickness = 0;

    bool isInsulated() const { return thickness > 0; }
    bool operator==(const SerieKey&) const = default;
    void clear() { *this = {}; }
};
static_assert(sizeof(SerieKey) == 12);
static_assert(offsetof(SerieKey, thickness) == 10);

/// The series library's own form of a size, opaque to the product. All zero: the project's default.
struct [[gnu::packed]] SizeRecord {
    uint8_t bytes[18] = {};

    bool operator==(const SizeRecord&) const = default;
    void clear() { *this = {}; }
};
static_assert(sizeof(SizeRecord) == 18);
