#pragma once

// The field types of packed records. Records are little-endian and have no gaps, so their fields
// lie at any address. These types hand out values, never references or pointers.

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"
#include "platform/host/geometry/vector.h"

static_assert(std::endian::native == std::endian::little,
              "records are filed as they lie in memory");

/// Three doubles that stand for a point or a vector of the host.
template <class Value>
struct [[gnu::packed]] PackedTriple {
    double x = 0.0;
    double y = 0.0;
    double z = 0.0;

    PackedTriple() = default;
    PackedTriple(double x, double y, double z) : x(x), y(y), z(z) {}
    PackedTriple(const Value& value) : x(value.x), y(value.y), z(value.z) {}

    Value get() const { return Value(x, y, z); }
    operator Value() const { return get(); }
};

using PackedPoint = PackedTriple<AcGePoint3d>;
using PackedVector = PackedTriple<AcGeVector3d>;

/// An object id. Ids live for one process: what a filed record holds here means nothing later.
struct [[gnu::packed]] PackedId {
    uint32_t bits = 0;

    PackedId() = default;
    PackedId(AcDbObjectId id) : bits(std::bit_cast<uint32_t>(id)) {}

    AcDbObjectId get() const { return std::bit_cast<AcDbObjectId>(bits); }
    operator AcDbObjectId() const { return get(); }
};

/// A fixed number of numbers. Reading outside gives 0, writing outside does nothing.
template <class Number, size_t N>
struct [[gnu::packed]] PackedArray {
    Number values[N] = {};

    static constexpr size_t size() { return N; }

    Number operator[](size_t index) const { return index < N ? values[index] : Number{}; }

    void set(size_t index, Number value) {
        if (index < N) {
            values[index] = value;
        }
    }

    /// Takes as many of the values as fit, zeroes the rest, and answers how many it took.
    template <class Range>
    int assign(const Range& source) {
        *this = {};
        size_t taken = 0;
        for (auto next = std::begin(source); next != std::end(source) && taken < N; ++next) {
            values[taken++] = static_cast<Number>(*next);
        }
        return static_cast<int>(taken);
    }

    /// The first `count` values; a count from a file may be negative or too large.
    std::vector<Number> first(int count) const {
        std::vector<Number> result(std::clamp(count, 0, static_cast<int>(N)));
        for (size_t index = 0; index < result.size(); ++index) {
            result[index] = values[index];
        }
        return result;
    }
};

/// The longest start of a UTF-8 text that has at most `limit` bytes and ends on a whole character.
inline std::string_view cutAtCharacter(std::string_view text, size_t limit) {
    if (text.size() <= limit) {
        return text;
    }
    while (limit > 0 && (static_cast<unsigned char>(text[limit]) & 0xC0) == 0x80) {
        --limit;
    }
    return text.substr(0, limit);
}

/// The same for 16-bit text: a surrogate pair stays whole or goes.
inline std::u16string_view cutAtCharacter(std::u16string_view text, size_t limit) {
    if (text.size() <= limit) {
        return text;
    }
    const bool splitsPair = limit > 0 && (text[limit] & 0xFC00) == 0xDC00;
    return text.substr(0, splitsPair ? limit - 1 : limit);
}

/// A text field of N characters, its terminator included. A longer text is cut at a whole
/// character; a stored field without terminator is read up to its width.
template <class Char, size_t N>
struct [[gnu::packed]] PackedText {
    using View = std::basic_string_view<Char>;

    Char characters[N] = {};

    PackedText& operator=(View text) {
        const View kept = cutToFit(text);
        for (size_t index = 0; index < N; ++index) {
            characters[index] = index < kept.size() ? kept[index] : Char{};
        }
        return *this;
    }

    /// What the field would hold of this text.
    static View cutToFit(View text) { return cutAtCharacter(text, N - 1); }

    std::basic_string<Char> str() const {
        std::basic_string<Char> text;
        for (size_t index = 0; index < N && characters[index] != Char{}; ++index) {
            text.push_back(characters[index]);
        }
        return text;
    }

    bool empty() const { return characters[0] == Char{}; }
    bool operator==(const PackedText&) const = default;
};

template <size_t N>
using NarrowText = PackedText<char, N>;

template <size_t N>
using WideText = PackedText<char16_t, N>;

/// The bytes of a record, as they are filed.
template <class Record>
std::span<const uint8_t> bytesOfRecord(const Record& record) {
    static_assert(alignof(Record) == 1 && std::is_trivially_copyable_v<Record>);
    return {reinterpret_cast<const uint8_t*>(&record), sizeof record};
}

/// Copies stored bytes into a record. False, with the record unchanged, when their number differs.
template <class Record>
bool readRecord(std::span<const uint8_t> bytes, Record& record) {
    static_assert(alignof(Record) == 1 && std::is_trivially_copyable_v<Record>);
    if (bytes.size() != sizeof record) {
        return false;
    }
    std::copy(bytes.begin(), bytes.end(), reinterpret_cast<uint8_t*>(&record));
    return true;
}
