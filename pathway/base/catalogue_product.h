#pragma once

#include <optional>
#include <string_view>

#include "platform/libraries/util/strings.h"
#include "platform/records/product_records.h"

/// The product of a family that has this key, in any case; nothing when there is none.
std::optional<ProductRecord> findProduct(std::string_view classId, std::string_view familyKey,
                                         std::string_view productKey);

/// Without the blanks that fill the record.
astr productKeyOf(const ProductRecord& product);
