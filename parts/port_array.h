#pragma once

#include <deque>
#include <new>
#include <vector>

#include "platform/records/port_records.h"
#include "store/product_error.h"

/// A short list whose elements keep their addresses until it is cleared. Elements are never taken
/// out one by one: a list that has changed is built anew.
///
/// An index outside the list throws a `BoundsError`, and leaves the list as it was.
template <class T>
class PooledArray {
public:
    /// Walks the elements, not the pointers to them.
    template <class Element>
    class Iterator {
    public:
        explicit Iterator(T* const* item) : item_(item) {}
        Element& operator*() const { return **item_; }
        Iterator& operator++() {
            ++item_;
            return *this;
        }
        bool operator==(const Iterator&) const = default;

    private:
        T* const* item_;
    };

    PooledArray() = default;
    PooledArray(const PooledArray& other) { *this = other; }
    PooledArray(PooledArray&&) = default;
    PooledArray& operator=(PooledArray&&) = default;
    PooledArray& operator=(const PooledArray& other) {
        if (this != &other) {
            clear();
            for (const T& element : other) {
                append(element);
            }
        }
        return *this;
    }

    int count() const { return static_cast<int>(items_.size()); }
    bool isEmpty() const { return items_.empty(); }

    T& operator[](int index) { return *at(index); }
    const T& operator[](int index) const { return *at(index); }

    Iterator<T> begin() { return Iterator<T>(items_.data()); }
    Iterator<T> end() { return Iterator<T>(items_.data() + items_.size()); }
    Iterator<const T> begin() const { return Iterator<const T>(items_.data()); }
    Iterator<const T> end() const { return Iterator<const T>(items_.data() + items_.size()); }

    /// From 0 to `count`.
    void insertAt(int index, const T& element) {
        if (index < 0 || index > count()) {
            throw BoundsError("insert() out of bounds");
        }
        try {
            pool_.push_back(element);
            items_.insert(items_.begin() + index, &pool_.back());
        } catch (const std::bad_alloc&) {
            throw ProductError("ALLOCATION FAILED");
        }
    }
    void append(const T& element) { insertAt(count(), element); }

    void clear() {
        items_.clear();
        pool_.clear();
    }

private:
    T* at(int index) const {
        if (index < 0 || index >= count()) {
            throw BoundsError();
        }
        return items_[index];
    }

    std::deque<T> pool_;
    std::vector<T*> items_;
};

/// The ports of one object, in port order.
using PortArray = PooledArray<PortRecord>;
