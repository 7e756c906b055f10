#pragma once

#include <cstdint>

namespace AcDb {

constexpr std::uint16_t kColorByBlock = 0;
constexpr std::uint16_t kColorWhite = 7;
constexpr std::uint16_t kColorByLayer = 256;

/// In hundredths of a millimetre, or one of these.
enum LineWeight : std::int16_t {
    kLnWt000 = 0,
    kLnWtByLayer = -1,
    kLnWtByBlock = -2,
    kLnWtByLwDefault = -3,
};

}  // namespace AcDb

/// A colour of the palette, 1 to 255, or by block or by layer.
class AcCmColor {
public:
    constexpr AcCmColor() = default;
    constexpr explicit AcCmColor(std::uint16_t index) : index_(index) {}

    constexpr std::uint16_t colorIndex() const { return index_; }
    constexpr void setColorIndex(std::uint16_t index) { index_ = index; }
    constexpr bool isByLayer() const { return index_ == AcDb::kColorByLayer; }
    constexpr bool isByBlock() const { return index_ == AcDb::kColorByBlock; }

    constexpr bool operator==(const AcCmColor&) const = default;

private:
    std::uint16_t index_ = AcDb::kColorByLayer;
};
