#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string_view>
#include <type_traits>

static_assert(std::endian::native == std::endian::little, "Numbers are filed as memory holds them");

using ByteView = std::span<const std::uint8_t>;

inline ByteView bytesOf(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

inline std::string_view textOf(ByteView bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// A growing block of bytes. Unlike a vector it does not clear what is about to be overwritten,
/// which counts when a drawing of some hundred megabytes passes through it.
class ByteWriter {
public:
    void reserve(std::size_t moreBytes) {
        if (moreBytes > capacity_ - size_) {
            grow(moreBytes);
        }
    }

    /// Makes room for `count` more bytes and answers where they begin.
    std::uint8_t* extend(std::size_t count) {
        reserve(count);
        size_ += count;
        return data_.get() + size_ - count;
    }

    void putBytes(ByteView bytes) {
        if (!bytes.empty()) {
            std::memcpy(extend(bytes.size()), bytes.data(), bytes.size());
        }
    }

    template <typename T>
    requires std::is_trivially_copyable_v<T>
    void put(const T& value) { std::memcpy(extend(sizeof value), &value, sizeof value); }

    /// A 32-bit length and the bytes.
    void putText(std::string_view text) {
        put(static_cast<std::uint32_t>(text.size()));
        putBytes(bytesOf(text));
    }

    void clear() { size_ = 0; }
    std::size_t size() const { return size_; }
    ByteView bytes() const { return {data_.get(), size_}; }

private:
    void grow(std::size_t count) {
        capacity_ = std::max(size_ + count, 2 * capacity_);
        auto larger = std::make_unique_for_overwrite<std::uint8_t[]>(capacity_);
        std::copy_n(data_.get(), size_, larger.get());
        data_ = std::move(larger);
    }

    std::unique_ptr<std::uint8_t[]> data_;
    std::size_t size_ = 0;
    std::size_t capacity_ = 0;
};

/// Reads from bytes that it does not own. Past their end it answers zeros and empty views and
/// stays failed, so a caller reads a whole block and asks once.
class ByteReader {
public:
    explicit ByteReader(ByteView bytes) : rest_(bytes) {}

    ByteView getBytes(std::uint64_t count) {
        if (count > rest_.size()) {
            failed_ = true;
            rest_ = {};
            return {};
        }
        const ByteView bytes = rest_.first(count);
        rest_ = rest_.subspan(count);
        return bytes;
    }

    template <typename T>
    requires std::is_trivially_copyable_v<T> T get() {
        T value{};
        if (const ByteView bytes = getBytes(sizeof value); !bytes.empty()) {
            std::memcpy(&value, bytes.data(), sizeof value);
        }
        return value;
    }

    std::string_view getText() { return textOf(getBytes(get<std::uint32_t>())); }

    ByteView rest() const { return rest_; }
    bool failed() const { return failed_; }

private:
    ByteView rest_;
    bool failed_ = false;
};
