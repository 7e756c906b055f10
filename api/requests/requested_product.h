#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/libraries/util/strings.h"

class XmlRequestReader;
class ZIRNPathwayObject;

struct RequestedClass {
    astr id;
    int number;
};

/// The product class that a request with this root names, by name or by id. Nothing, with the last
/// error set, for none, both, and one that the project lacks.
std::optional<RequestedClass> readProductClass(const XmlRequestReader& request,
                                               std::string_view root);

/// Finds the product that a creation request names in the project's lists, and gives the part its
/// key, texts, size, shape and symbol. Whether it suits the part's type is the caller's business.
/// Answers 0, or the last error, which it has set.
std::int32_t applyProductData(const XmlRequestReader& request, ZIRNPathwayObject& part);
