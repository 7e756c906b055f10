#pragma once

#include <stdexcept>

/// What the product throws where an operation cannot go on. It stays inside the module: commands,
/// exports and the host's calls are barriers, which show or record the text.
class ProductError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// An index beyond the ports of a part, as a damaged file may hold one.
class BoundsError : public ProductError {
public:
    explicit BoundsError(const char* text = "[]-operator out of bounds") : ProductError(text) {}
};
