#pragma once

#include <cstdint>
#include <span>

#include "api/attributes/attribute_ids.h"

class AttributeAccessContext;

/// Reads an attribute into the context's value, or writes it from there. It stops at its first
/// failure, which it records in the last error; an id that it does not serve is one.
using AttributeHandler = void (*)(AttributeAccessContext& context);

/// Who serves the ids from `first` to `last`. Null refuses.
struct AttributeOwner {
    std::int32_t first;
    std::int32_t last;
    AttributeHandler get;
    AttributeHandler set = nullptr;

    constexpr bool owns(AttributeId id) const {
        return first <= static_cast<std::int32_t>(id) && static_cast<std::int32_t>(id) <= last;
    }
};

constexpr AttributeOwner ownerOfRange(AttributeId first, AttributeId last, AttributeHandler get,
                                      AttributeHandler set = nullptr) {
    return {static_cast<std::int32_t>(first), static_cast<std::int32_t>(last), get, set};
}

constexpr AttributeOwner ownerOf(AttributeId id, AttributeHandler get,
                                 AttributeHandler set = nullptr) {
    return ownerOfRange(id, id, get, set);
}

/// Hand the context to the first owner of its id. Without one the attribute is refused.
void routeGet(std::span<const AttributeOwner> owners, AttributeAccessContext& context);
void routeSet(std::span<const AttributeOwner> owners, AttributeAccessContext& context);
