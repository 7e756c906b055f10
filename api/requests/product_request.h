#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/libraries/util/strings.h"
#include "platform/libraries/zpk/product_source.h"

class XmlRequestReader;

namespace ProductPath {
inline constexpr std::string_view kSerieId = "/ManageProductData/Serie/ID";
inline constexpr std::string_view kUserCode = "/ManageProductData/UserCode";
inline constexpr std::string_view kFamilyKey = "/ManageProductData/ProductFamilyKey";
}  // namespace ProductPath

/// What a caller wants done to the open project's product data.
struct ProductDataRequest {
    enum class Operation { kAdd, kModify, kDelete };

    /// Throws `api::Refusal` at the first value that is no good.
    static ProductDataRequest read(XmlRequestReader& reader);

    Operation operation = Operation::kAdd;
    std::optional<ProductSource> source;  ///< An addition has one.
    astr classId;
    int classIndex = -1;
    astr userCode;
    astr familyKey;
    astr productKey;
    astr serieId;
    // Each of these is there when the request has its element, be that empty.
    std::optional<astr> productVariable1;
    std::optional<astr> nationalCode;
    std::optional<int> deviceIdFormat;  ///< 0 for none.
    std::optional<SymbolRow> symbol;    ///< It has no name yet.
};
