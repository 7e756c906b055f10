#pragma once

#include <cstdint>

class XmlRequestReader;
class ZIRNPathwayObject;

/// Finds the product that a creation request names in the project's lists, and gives the part its
/// key, texts, size, shape and symbol. Whether it suits the part's type is the caller's business.
/// Answers 0, or the last error, which it has set.
std::int32_t applyProductData(const XmlRequestReader& request, ZIRNPathwayObject& part);
