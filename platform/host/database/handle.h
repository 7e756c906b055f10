#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

/// Names an object within its database. Stable over a save and never reused; 0 is null.
class [[gnu::packed]] AcDbHandle {
public:
    constexpr AcDbHandle() = default;
    constexpr explicit AcDbHandle(std::uint64_t value) : value_(value) {}
    constexpr AcDbHandle(std::uint32_t low, std::uint32_t high)
        : value_(std::uint64_t{high} << 32 | low) {}
    /// From hexadecimal text; null when the text is anything else.
    explicit AcDbHandle(std::string_view hexadecimal);

    constexpr std::uint64_t value() const { return value_; }
    constexpr std::uint32_t low() const { return static_cast<std::uint32_t>(value_); }
    constexpr std::uint32_t high() const { return static_cast<std::uint32_t>(value_ >> 32); }
    constexpr bool isNull() const { return value_ == 0; }
    constexpr void setNull() { value_ = 0; }

    /// Hexadecimal, in capitals, without leading zeros.
    std::string ascii() const;

    friend constexpr bool operator==(AcDbHandle a, AcDbHandle b) { return a.value() == b.value(); }
    friend constexpr std::strong_ordering operator<=>(AcDbHandle a, AcDbHandle b) {
        return a.value() <=> b.value();
    }

private:
    std::uint64_t value_ = 0;
};
