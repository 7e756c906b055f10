#pragma once

#include <algorithm>
#include <initializer_list>
#include <vector>

/// The host's array: a `std::vector` that also speaks the host's words and counts in `int`.
template <class T>
class AcArray : public std::vector<T> {
public:
    AcArray() = default;
    /// An empty array with room for `physicalLength` elements.
    explicit AcArray(int physicalLength, int growLength = kDefaultGrowLength)
        : growLength_(growLength) {
        this->reserve(static_cast<std::size_t>(std::max(physicalLength, 0)));
    }
    AcArray(std::initializer_list<T> values) : std::vector<T>(values) {}
    AcArray(std::vector<T> values) : std::vector<T>(std::move(values)) {}

    int length() const { return static_cast<int>(this->size()); }
    bool isEmpty() const { return this->empty(); }
    void setLogicalLength(int length) {
        this->resize(static_cast<std::size_t>(std::max(length, 0)));
    }

    /// The least by which `append` enlarges the array; a long one doubles.
    int growLength() const { return growLength_; }

    /// Answers the index of the new element.
    int append(T value) {
        if (this->size() == this->capacity()) {
            this->reserve(this->size() + static_cast<std::size_t>(std::max(growLength_, length())));
        }
        this->push_back(std::move(value));
        return length() - 1;
    }
    void append(const AcArray& other) {
        for (int index = 0, count = other.length(); index < count; ++index) {
            append(other[index]);
        }
    }
    void insertAt(int index, T value) { this->insert(this->begin() + index, std::move(value)); }

    const T& first() const { return this->front(); }
    const T& last() const { return this->back(); }

    /// The index of the first equal element, or -1.
    int find(const T& value) const {
        const auto found = std::find(this->begin(), this->end(), value);
        return found == this->end() ? -1 : static_cast<int>(found - this->begin());
    }
    bool contains(const T& value) const { return find(value) >= 0; }

    void removeAt(int index) { this->erase(this->begin() + index); }
    /// Removes the first equal element; false when there is none.
    bool remove(const T& value) {
        const int index = find(value);
        if (index >= 0) {
            removeAt(index);
        }
        return index >= 0;
    }
    void removeAll() { this->clear(); }

private:
    static constexpr int kDefaultGrowLength = 8;

    int growLength_ = kDefaultGrowLength;
};
